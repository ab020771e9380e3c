/*
 * Keeps the file of a picture open and decodes it on request, upright. The constructor finds the
 * format and, for JPEG and TIFF files, the orientation; a JPEG file also tells its size there.
 * Methods that return images go through read(), which rewinds the shared stream, runs their work
 * in the coordinates of the stored picture and then turns the result. Sizes from callers are
 * therefore converted by turned() before decoding. For other formats, size() becomes known when
 * within() or withTransparency() has decoded the picture.
 */
#include "imaging/metadata/photograph.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "imaging/animation/frames.h"
#include "imaging/core/codec.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/effects/previews.h"
#include "imaging/effects/processing.h"
#include "imaging/metadata/turned_image.h"

namespace {
::File opened(const char* path) {
    // Throws, so that it can be used in the initializer list of KblPhotograph::File; errorOf() in
    // the constructor of KblPhotograph then leaves `open` null.
    Result<::File> file = ::File::open(path);
    if (!file) throw KxlError::cannotOpen;
    return std::move(*file);
}

SIZE sizeOf(const OwnedImage& image) { return {KBLWidth(image.get()), KBLHeight(image.get())}; }

// Returns the largest size with the same proportions that fits, but never more than `size`.
SIZE sizeWithin(SIZE room, SIZE size) {
    // A room without width or height means no limit, so within({}) gives the full size.
    if (room.cx < 1 || room.cy < 1 || (size.cx <= room.cx && size.cy <= room.cy)) return size;
    // For 10000 x 10 in a room of 100 x 100, the scale is 0.01 and the height would be 0.1; it
    // becomes 1, since an image can't have a side of 0.
    const double scale = std::min(double(room.cx) / size.cx, double(room.cy) / size.cy);
    return {std::max(1, int(std::lround(size.cx * scale))), std::max(1, int(std::lround(size.cy * scale)))};
}

// Returns the image itself if there isn't enough memory for a smaller one.
OwnedImage reduced(OwnedImage image, SIZE size) {
    constexpr int meanOfArea = 3;
    const SIZE now = sizeOf(image);
    if (!image || (now.cx <= size.cx && now.cy <= size.cy)) return image;
    if (KBLbpp(image.get()) != 24) {
        OwnedImage smaller;
        errorOf([&] { smaller = averaged(ReadLock(image.get()).pixels(), size); });
        return smaller ? std::move(smaller) : std::move(image);
    }
    OwnedImage smaller(KBLCreateImageFast(size.cx, size.cy, 24, 0));
    return IPLResize(image.get(), smaller.get(), size.cx, size.cy, meanOfArea) ? std::move(smaller) : std::move(image);
}
} // namespace

// The host's file lock is held only while the file is read, so one thread may open the file, and another one read and
// close it.
struct KblPhotograph::File {
    explicit File(const char* path)
        : file(opened(path))
        , stream(file) {
        const FileAccess access(FileAccess::read);
        kind.format = formatOfContent(stream, formatOfExtension(path));
        // If this fails for a JPEG file, isReducible stays false, and within() decodes the full
        // size and takes the size from the image.
        errorOf([&] { lookInside(); }); // a damaged file may still contain a picture
        stream.seek(0);
    }
    void lookInside() {
        if (kind.format == tiffFormat) turn = turnOfOrientation(readTiffExif(stream).get());
        if (kind.format != jpegFormat) return;
        KblLoadRequest facts;
        facts.request = requestFormat | requestInfo | requestExif;
        findCodec(jpegFormat)->reader->read(stream, facts, Transfer(Transfer::load));
        turn = turnOfOrientation(facts.exif.get());
        isReducible = true;
        whole = {facts.width, facts.height};
    }
    // Converts between the stored and the displayed size, in both directions.
    SIZE turned(SIZE size) const { return isQuarter(turn) ? SIZE{size.cy, size.cx} : size; }

    ::File file;
    // Must be declared after `file`, from which it is constructed.
    FileStream stream;
    NamedFile kind;
    Turn turn = Turn::none;
    bool isReducible = false;
    SIZE whole{}; // the size before rotation
};

KblPhotograph::KblPhotograph(const char* path) {
    errorOf([&] {
        if (path) open = std::make_unique<File>(path);
    });
}

// Defined here because unique_ptr can only delete a File where that type is complete.
KblPhotograph::~KblPhotograph() = default;

int KblPhotograph::format() const { return open ? open->kind.format : 0; }
bool KblPhotograph::isReducible() const { return open && open->isReducible; }
bool KblPhotograph::isOnItsSide() const { return open && isQuarter(open->turn); }
SIZE KblPhotograph::size() const { return open ? open->turned(open->whole) : SIZE(); }

// work() should return a reduced picture, since it is rotated afterwards, which is faster for small ones.
template <typename Read>
HIMAGE KblPhotograph::read(Read work) {
    return kxlExported([&]() -> HIMAGE {
        // Also covers a null `open`, for which format() returns 0.
        if (format() == 0) return 0;
        const FileAccess access(FileAccess::read);
        open->stream.seek(0);
        OwnedImage image = work(*open);
        if (image && open->turn != Turn::none) turnImage(image.get(), open->turn);
        return image.release();
    });
}

HIMAGE KblPhotograph::preview(int maxWidth, int maxHeight) {
    if (maxWidth < 1 || maxHeight < 1) return 0;
    return read([&](File& file) {
        const SIZE box = file.turned({maxWidth, maxHeight});
        return previewWithin(readForPreview(file.stream, file.kind, box, Transfer(Transfer::load)), box.cx, box.cy);
    });
}

HIMAGE KblPhotograph::within(SIZE room, std::stop_token stop) {
    return read([&](File& file) {
        // For a photograph stored as 640 x 480 and shown as 480 x 640, a room of 1000 x 160
        // becomes 160 x 1000. The scale is then 0.25, the image is reduced to 160 x 120, and
        // read() turns it to 120 x 160.
        const SIZE lying = file.turned(room), least = file.isReducible ? sizeWithin(lying, file.whole) : SIZE();
        OwnedImage image = readAtLeast(file.stream, file.kind, least, Transfer(Transfer::load, {.stop = stop}));
        // With `least` at 0 x 0 the image has its full size here, which must be noted before it is
        // reduced.
        if (!file.isReducible) file.whole = sizeOf(image);
        return reduced(std::move(image), sizeWithin(lying, file.whole));
    });
}

HIMAGE KblPhotograph::atLeast(int width, int height, std::stop_token stop) {
    return read([&](File& file) {
        return readAtLeast(file.stream, file.kind, file.turned({width, height}),
                           Transfer(Transfer::load, {.stop = stop}));
    });
}

HIMAGE KblPhotograph::withTransparency() {
    return read([&](File& file) {
        OwnedImage image = readWithTransparency(file.stream, file.kind, file.kind.format, 0, Transfer(Transfer::load));
        file.whole = sizeOf(image);
        return image;
    });
}

bool KblPhotograph::isAnimation() {
    KblLoadRequest facts;
    facts.request = requestInfo | requestCount;
    errorOf([&] {
        // Locks and rewinds on its own, since read() can only return images.
        if (format() != gifFormat) return;
        const FileAccess access(FileAccess::read);
        open->stream.seek(0);
        findCodec(gifFormat)->reader->read(open->stream, facts, Transfer(Transfer::load));
    });
    return facts.count > 1;
}

HIMAGE KblPhotograph::frames() {
    return read([](File& file) { return OwnedImage(loadFrames(file.stream, nullptr, nullptr)); });
}

int KblGetShownInfo(const char* path, tagKblFileInfo* info) {
    if (!KBLGetInfoFile(path, info)) return 0;
    if (KblPhotograph(path).isOnItsSide()) {
        std::swap(info->width, info->height);
        // The resolution belongs to the sides, so it has to change places with them.
        std::swap(info->xDpi, info->yDpi);
    }
    return 1;
}

bool KblIsTooLarge(const char* path) {
    // Returns false as well if the information can't be read, so false doesn't mean that the
    // picture can be loaded.
    tagKblFileInfo info{};
    return KBLGetInfoFile(path, &info) &&
           (std::max(info.width, info.height) > maxSide || info.imageSize == std::numeric_limits<int32_t>::max());
}
