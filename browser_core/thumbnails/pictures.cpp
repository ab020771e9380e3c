#include "browser_core/thumbnails/pictures.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "browser_core/thumbnails/drawings.h"
#include "browser_core/thumbnails/file_kind.h"
#include "browser_core/thumbnails/file_sync_lock.h"
#include "browser_core/thumbnails/preview_block.h"
#include "browser_core/thumbnails/recent_previews.h"
#include "browser_core/thumbnails/upright.h"
#include "common/drawing/document.h"
#include "imaging/animation/flic.h"
#include "imaging/animation/frames.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/drawings/drawings.h"
#include "imaging/effects/previews.h"
#include "imaging/effects/processing.h"
#include "imaging/metadata/photograph.h"
#include "platform/graphics/scale.h"
#include "platform/media/player.h"

namespace {
constexpr int lastBitmapFormat = 999;

HIMAGE findKept(const std::string& path, const FileStamp& stamp, const Context::Previews& previews) {
    RecentPreviews& recent = RecentPreviews::shared();
    if (const HIMAGE image = recent.find(path, stamp)) return image;
    if (!previews.cache) return 0;
    const HIMAGE image = imageOfBlock(previews.cache->lookup(path, stamp));
    if (image) recent.store(path, stamp, image, previews.replaced);
    return image;
}

// Most files are photographs, which tell everything by one opening. Empty for others, whatever their names say.
std::unique_ptr<KblPhotograph> openPhotograph(const std::string& path) {
    if (KBLGetFormatFileNDA(path.c_str()) != jpegFormat) return nullptr;
    auto photograph = std::make_unique<KblPhotograph>(path.c_str());
    return *photograph ? std::move(photograph) : nullptr;
}

HIMAGE decodePreview(const std::string& path, SIZE box) {
    if (const auto photograph = openPhotograph(path)) {
        const Orientation orientation(photograph->orientation());
        if (orientation.swapsSides()) std::swap(box.cx, box.cy);
        return orientation.apply(photograph->preview(box.cx, box.cy));
    }
    const int format = KBLGetFormatFile(path.c_str());
    if (format == 0 && KVLGetFormatFile(path.c_str()))
        return KVLLoadImagePreviewOffset(path.c_str(), 0, box.cx, box.cy, nullptr);
    if (format < 1 || format > lastBitmapFormat) return 0;
    const Orientation orientation = Orientation::of(path, format);
    if (orientation.swapsSides()) std::swap(box.cx, box.cy);
    return orientation.apply(KBLLoadImagePreviewOffset(nullptr, path.c_str(), 0, box.cx, box.cy, nullptr));
}

void keep(const std::string& path, const FileStamp& stamp, HIMAGE image, const Context::Previews& previews) {
    RecentPreviews::shared().store(path, stamp, image, previews.replaced);
    if (!previews.cache) return;
    const int storage = previews.params.storage;
    const auto block = storage == 0            ? plainBlock(image)
                       : storage == jpegFormat ? jpegBlock(image, previews.params.quality)
                                               : std::vector<uint8_t>();
    previews.cache->insert(path, stamp, block);
}

// Never larger than it is.
SIZE sizeWithin(SIZE box, SIZE size) {
    if (box.cx < 1 || box.cy < 1 || (size.cx <= box.cx && size.cy <= box.cy)) return size;
    const double scale = std::min(double(box.cx) / size.cx, double(box.cy) / size.cy);
    return {std::max(1, int(std::lround(size.cx * scale))), std::max(1, int(std::lround(size.cy * scale)))};
}

SIZE sizeOf(HIMAGE image) { return {KBLWidth(image), KBLHeight(image)}; }

// Takes the image; without the memory for a smaller one it stays.
HIMAGE reduced(HIMAGE image, SIZE size) {
    constexpr int meanOfArea = 3;
    if (KBLbpp(image) != 24 || (KBLWidth(image) <= size.cx && KBLHeight(image) <= size.cy)) return image;
    HIMAGE smaller = KBLCreateImageFast(size.cx, size.cy, 24, 0);
    if (IPLResize(image, smaller, size.cx, size.cy, meanOfArea)) std::swap(image, smaller);
    KBLDeleteImage(smaller);
    return image;
}

// Takes the image.
void putUpright(HIMAGE image, SIZE whole, SIZE room, Orientation orientation, KpxLoadedImage& result) {
    if (!image) return;
    const auto turned = [&](SIZE size) { return orientation.swapsSides() ? SIZE{size.cy, size.cx} : size; };
    result.image = orientation.apply(reduced(image, sizeWithin(turned(room), whole)));
    result.wholeSize = turned(whole);
}

void readPhotograph(KblPhotograph& photograph, SIZE room, KpxLoadedImage& result, std::stop_token stop) {
    const Orientation orientation(photograph.orientation());
    const SIZE whole = photograph.size();
    const SIZE least = sizeWithin(orientation.swapsSides() ? SIZE{room.cy, room.cx} : room, whole);
    putUpright(photograph.atLeast(least.cx, least.cy, stop), whole, room, orientation, result);
}

void readBitmap(const std::string& path, KpxImageRoom room, KpxLoadedImage& result, std::stop_token stop) {
    const Orientation orientation = Orientation::of(path, KBLGetFormatFile(path.c_str()));
    const HIMAGE image = KblLoadImageAtLeast(path.c_str(), 0, 0, stop);
    putUpright(image, sizeOf(image), room.screen, orientation, result);
}
} // namespace

HIMAGE keptPreviewOf(const std::string& path, const Context::Previews& previews) {
    const auto stamp = FileStamp::of(path);
    return stamp ? findKept(path, *stamp, previews) : HIMAGE(0);
}

HIMAGE makePreviewOf(const std::string& path, const Context::Previews& previews) {
    const auto stamp = FileStamp::of(path); // before it is read: what changes meanwhile is made anew next time
    const SIZE box{px(previews.params.width), px(previews.params.height)};
    const HIMAGE image = stamp ? decodePreview(path, box) : HIMAGE(0);
    if (image) keep(path, *stamp, image, previews);
    return image;
}

HIMAGE previewOf(const std::string& path, const Context::Previews& previews) {
    const HIMAGE kept = keptPreviewOf(path, previews);
    return kept ? kept : makePreviewOf(path, previews);
}

bool readWhole(const std::string& path, KpxImageRoom room, KpxLoadedImage& result, std::stop_token stop) {
    result = {};
    if (!fileExists(path)) return false;
    std::optional<PictureReading> reading(std::in_place);
    if (const auto photograph = openPhotograph(path)) {
        result.type = KpxBitmap;
        readPhotograph(*photograph, room.place, result, stop);
        return true;
    }
    const KpxImageType type = imageTypeOf(path);
    result.type = type == KpxUnseenGif ? countFrames(path) : type;
    switch (result.type) {
    case KpxBitmap: readBitmap(path, room, result, stop); return true;
    case KpxAnimatedGif: result.image = KBLLoadImageFramesOffset(path.c_str(), 0, nullptr, nullptr); return true;
    case KpxDrawing:
        // Who has the drawing library may wait for a file, so that nobody may wait for the library with a file.
        reading.reset();
        result.object = Drawings::shared().load(path).release();
        return true;
    case KpxFlic: {
        FLICSTREAM* flic = nullptr;
        FLICFileOpen(&flic, path.c_str());
        result.flic = flic;
        return true;
    }
    case KpxAudio:
    case KpxVideo: {
        reading.reset(); // some take many seconds to open
        IMediaPlayer* player = nullptr;
        if (openMedia(path, &player)) {
            result.object = player;
            return true;
        }
        break;
    }
    default: break;
    }
    result = {};
    return false;
}

void freeLoaded(KpxLoadedImage& image) {
    if (image.image) KBLDeleteImage(image.image);
    if (image.object) {
        // A drawing belongs to the thread that frees it.
        if (const auto document = Holder<IVnxDocument>::query(image.object)) document->SetOwnerThread();
        image.object->Release();
    }
    if (image.flic) FLICFileRelease(static_cast<FLICSTREAM*>(image.flic));
    image.image = 0;
    image.object = nullptr;
    image.flic = nullptr;
}
