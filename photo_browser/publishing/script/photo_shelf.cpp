/*
 * Keeps a sliding window of decoded photographs, filled by orders to a PictureWorkshop. load()
 * finds the place of a path in the gallery, drops what lies outside the new window, orders what is
 * missing and waits for the one photograph that was asked for. The sizes reported through used()
 * become the requests by which later photographs are decoded smaller. setFiles() has to come
 * first, since a path that isn't in its list is decoded afresh at each load and never put on the
 * shelf.
 */
#include "photo_browser/publishing/script/photo_shelf.h"

#include <algorithm>

#include "imaging/core/image_sources.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/transparency.h"
#include "imaging/metadata/photograph.h"
#include "photo_browser/publishing/script/pictures.h"
#include "platform/base/numbers.h"

namespace {
constexpr size_t mostShelfBytes = size_t(768) << 20;

SIZE sizeOf(HIMAGE image) { return {KBLWidth(image), KBLHeight(image)}; }

// Converts to 24 bits, with any transparency as an alpha channel.
OwnedImage inTrueColor(OwnedImage image) {
    if (!image || KBLbpp(image.get()) == 24) return image;
    OwnedImage colors = convertColors(image.get(), 24);
    int owned = 0;
    const HIMAGE alpha = colors ? KblGetTransparencyAsAlpha(image.get(), owned) : HIMAGE(0);
    // The new image takes ownership of its alpha channel. One that still belongs to the old image
    // is therefore copied, as the old image is destroyed on return.
    if (alpha) KBLSetImageTransparentEx(colors.get(), owned ? alpha : KBLCreateImageFrom(alpha, 0));
    return withProfile(std::move(colors), image.get());
}

// Drops the metadata, which may tell more than the user wants to publish. Keeps the colour profile.
OwnedImage decoded(const std::string& path, const std::vector<PhotoRequest>& requests, LoadedPhoto& about) {
    KblPhotograph photograph(path.c_str());
    about.format = photograph.format();
    if (!photograph.isReducible()) {
        OwnedImage image(photograph.withTransparency());
        about.whole = sizeOf(image.get());
        return inTrueColor(std::move(image));
    }
    about.whole = photograph.size();
    // Without requests the full size is wanted. Otherwise the maximum grows from 1 x 1, separately
    // for width and height, so that the result is large enough for each request.
    SIZE wanted = requests.empty() ? about.whole : SIZE{1, 1};
    for (const PhotoRequest& request : requests) {
        const SIZE size = fittedSize(request, about.whole);
        wanted = {std::max(wanted.cx, size.cx), std::max(wanted.cy, size.cy)};
    }
    const OwnedImage image(photograph.atLeast(wanted.cx, wanted.cy));
    return image ? withProfile(inTrueColor(OwnedImage(KBLCreateImageFrom(image.get(), 0))), image.get()) : OwnedImage();
}
} // namespace

// Fits the photograph into the requested box. For 6000 x 4000 the aspect is 1.5: a box of 900 x
// 400 gives a fitting width of 600, so 600 x 400; in a box of 300 x 300 the fitting width of 450
// is too large, so the width decides and the result is 300 x 200.
SIZE fittedSize(const PhotoRequest& request, SIZE size) {
    if (!request.keepsAspect || size.cx < 1 || size.cy < 1) return {request.width, request.height};
    const double aspect = double(size.cx) / size.cy;
    const int fitting = cutHalf(aspect * request.height);
    return request.width < fitting ? SIZE{request.width, cutHalf(request.width / aspect)}
                                   : SIZE{fitting, request.height};
}

void PhotoShelf::setFiles(const std::vector<std::string>& paths) {
    files = paths;
    places.clear();
    // emplace() keeps the first index if a path occurs several times; placeOf() relies on the
    // current place to tell the later ones apart.
    for (size_t i = 0; i < files.size(); ++i)
        places.emplace(files[i], i);
    shelf.clear();
    seen.clear();
    // No file is current. Adding 1 wraps around to 0, so placeOf() tries the first file first.
    current = SIZE_MAX;
}

LoadedPhotoRef PhotoShelf::begin(const std::string& path, bool ahead) {
    const auto photo = std::make_shared<LoadedPhoto>();
    photo->picture = std::make_shared<PictureWorkshop::Picture>();
    photo->path = path;
    std::vector<PhotoRequest> wanted;
    // An empty list makes decoded() keep the full size. Otherwise the requests of the previous
    // photograph count as well, because those for the current one may still be incomplete.
    if (!wantsWhole) {
        wanted = lastRequests;
        wanted.insert(wanted.end(), requests.begin(), requests.end());
    }
    // The work holds its own reference to the photograph and a copy of the requests. So it can
    // finish after the shelf has dropped the entry, and doesn't touch members from another thread.
    workshop.order({.changes = photo->picture, .ahead = ahead, .work = [photo, wanted] {
                        photo->picture->image = decoded(photo->path, wanted, *photo);
                        photo->decoded = sizeOf(photo->picture->image.get());
                        return std::string();
                    }});
    return photo;
}

// If a file was chosen several times, returns the current or next place.
size_t PhotoShelf::placeOf(const std::string& path) const {
    for (const size_t likely : {current, current + 1})
        if (likely < files.size() && files[likely] == path) return likely;
    const auto known = places.find(path);
    return known == places.end() ? files.size() : known->second;
}

size_t PhotoShelf::lookahead() const {
    // With 8 workers the most is 10. Photographs of 4000 x 3000 take 36,000,000 bytes, of which 22
    // would fit, so 10 remain; at 12000 x 9000 only 2 fit.
    const size_t most = size_t(workshop.workers()) + 2;
    return lastBytes == 0 ? most : std::clamp<size_t>(mostShelfBytes / lastBytes, 1, most);
}

LoadedPhotoRef PhotoShelf::load(const std::string& path) {
    const size_t index = placeOf(path);
    if (index == files.size()) { // a small picture of the template, which may be needed again and again
        const LoadedPhotoRef photo = begin(path, false);
        workshop.settle(photo->picture);
        return photo;
    }
    // Loading the same photograph again keeps collecting its requests; only a change of place
    // makes them those of the previous one.
    if (index != current) {
        lastRequests = std::exchange(requests, {});
        current = index;
    }
    const size_t behind = std::min(files.size(), index + 1 + lookahead());
    // Going back in the gallery also drops entries, those beyond the new window, and decodes the
    // earlier photograph again.
    std::erase_if(shelf, [&](const auto& entry) { return entry.first < index || entry.first >= behind; });
    for (size_t i = index; i < behind; ++i)
        if (!shelf.contains(i)) shelf[i] = begin(files[i], i != index);
    const LoadedPhotoRef photo = shelf[index];
    workshop.settle(photo->picture);
    // At least 1, because 0 means in lookahead() that no size is known yet.
    lastBytes = std::max<size_t>(photo->bytes(), 1);
    seen[index] = true;
    return photo;
}

void PhotoShelf::used(const PhotoRequest& request) { requests.push_back(request); }

OwnedImage PhotoShelf::wholeImage(const std::string& path) {
    LoadedPhoto about;
    return decoded(path, {}, about);
}
