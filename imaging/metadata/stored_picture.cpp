/*
 * Turns picture files held in memory into pixels or images, stores images as PNG, and finds out
 * whether a JPEG file can be embedded as it is. Both reading functions go through read, which
 * converts the wanted size to the file's orientation, decodes, and only then turns the image. The
 * check for embedding decodes no picture: it looks at the colour components, the end marker and
 * the orientation, and returns the latter as corner positions for the embedding program to apply.
 */
#include "imaging/metadata/stored_picture.h"

#include <algorithm>

#include "imaging/codecs/jpeg_library.h"
#include "imaging/core/byte_stream.h"
#include "imaging/core/codec.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/masks.h"
#include "imaging/core/saving.h"
#include "imaging/core/true_color.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/turned_image.h"

// The sides of an upright picture as the file has them. Only JPEG files are read in a smaller size.
static SIZE asStored(SIZE upright, MemoryStream& stream) {
    KblLoadRequest facts;
    facts.request = requestInfo | requestExif;
    // A square limit is the same in both orientations, so the header needn't be read for it.
    if (upright.cx == upright.cy || formatOfContent(stream, jpegFormat) != jpegFormat) return upright;
    // The result of errorOf is dropped, because this is only a preview of the header; the actual
    // reading follows in read.
    errorOf([&] { findCodec(jpegFormat)->reader->read(stream, facts, Transfer(Transfer::load)); });
    stream.seek(0);
    // Example: for an upright picture of at least 200 x 100 from a camera held sideways, the file
    // must be decoded in at least 100 x 200.
    return isQuarter(turnOfOrientation(facts.exif.get())) ? SIZE{upright.cy, upright.cx} : upright;
}

static OwnedImage read(std::span<const uint8_t> file, SIZE atLeast, KblTurning turning) {
    MemoryStream stream(file);
    if (turning == KblTurning::upright) atLeast = asStored(atLeast, stream);
    OwnedImage image = readFirstPicture(stream, atLeast);
    const Turn turn =
        image && turning == KblTurning::upright ? turnOfOrientation(KxlExifGetDataPtr(image.get())) : Turn::none;
    // Must come after decoding, since atLeast was converted to the sides of the unturned picture.
    if (turn != Turn::none) turnImage(image.get(), turn);
    return image;
}

// A single sample below 255 is enough for false. Only the first width bytes of each row count.
static bool isOpaque(const PixelMemory& opacity) {
    for (int y = 0; y < opacity.height; ++y)
        if (std::ranges::any_of(std::span(opacity.row(y), size_t(opacity.width)),
                                [](uint8_t part) { return part < 255; }))
            return false;
    return true;
}

// Searches the end marker after the tables. Before them, it can belong to a thumbnail; compressed data can't contain
// it.
static bool hasItsEnd(MemoryStream& jpeg, std::span<const uint8_t> file) {
    const JpegSegments segments = readSegments(jpeg);
    const uint64_t picture = segments.all.empty() ? 0 : segments.all.back().position + segments.all.back().size;
    constexpr uint8_t end[] = {0xFF, 0xD9};
    // The limit by file.size() keeps subspan valid if the last segment claims to reach beyond the
    // file.
    return !std::ranges::search(file.subspan(std::min<size_t>(picture, file.size())), end).empty();
}

KblStoredPicture KblReadStoredPicture(std::span<const uint8_t> file, SIZE atLeast, KblTurning turning) {
    return kxlExported([&]() -> KblStoredPicture {
        const OwnedImage image = read(file, atLeast, turning);
        if (!image) return {};
        const ReadLock reading(image.get());
        Pixels opacity = opacityOf(*reading);
        // Callers take a null opacity as opaque, so a mask of nothing but 255 is dropped here.
        if (opacity && isOpaque(*opacity)) opacity = nullptr;
        return {reading.pixels().bitsPerPixel == 24 ? sharedPixels(reading) : trueColor(reading.pixels()), opacity};
    });
}

HIMAGE KblLoadStoredPicture(std::span<const uint8_t> file) {
    // 0 x 0 is square, so asStored returns it at once and the picture is decoded in full size.
    return kxlExported([&] { return read(file, {}, KblTurning::upright).release(); });
}

std::optional<KblStoredPhotograph> KblFindPhotograph(std::span<const uint8_t> file) {
    constexpr uint8_t start[] = {0xFF, 0xD8};
    if (file.size() < sizeof start || !std::ranges::equal(file.first(sizeof start), start)) return {};
    return kxlExported([&]() -> std::optional<KblStoredPhotograph> {
        const Transfer transfer(Transfer::load);
        MemoryStream stream(file);
        {
            // The block ends the decoder's life before the same stream is read again below.
            JpegDecoder jpeg(stream, transfer);
            jpeg.readHeader();
            const int colors = jpeg.info.num_components;
            if (colors != 1 && colors != 3) return {}; // programs interpret CMYK colours differently
        }
        if (!hasItsEnd(stream, file)) return {}; // other programs don't display truncated files completely
        KblLoadRequest facts;
        facts.request = requestInfo | requestExif;
        findCodec(jpegFormat)->reader->read(stream, facts, transfer);
        KblStoredPhotograph found{{facts.width, facts.height}};
        struct Corners {
            POINT upperLeft, upperRight, lowerLeft;
        };
        // Sorted by the Turn that makes the picture upright.
        constexpr Corners corners[] = {{{0, 0}, {1, 0}, {0, 1}}, {{0, 1}, {1, 1}, {0, 0}}, {{1, 0}, {0, 0}, {1, 1}},
                                       {{1, 0}, {1, 1}, {0, 0}}, {{1, 1}, {0, 1}, {1, 0}}, {{0, 1}, {0, 0}, {1, 1}},
                                       {{0, 0}, {0, 1}, {1, 0}}, {{1, 1}, {1, 0}, {0, 1}}};
        // The value of Turn is the index, so the table must keep the order of that enumeration.
        // Example: the fourth row shows the file's upper left corner at the upper right and its
        // upper right corner at the lower right, a quarter turn clockwise.
        const Corners& at = corners[int(turnOfOrientation(facts.exif.get()))];
        found.upperLeft = at.upperLeft;
        found.upperRight = at.upperRight;
        found.lowerLeft = at.lowerLeft;
        return found;
    });
}

std::vector<uint8_t> KblStorePicture(HIMAGE image) {
    return kxlExported([&] {
        MemoryStream stream;
        writeImage(stream, image, {.format = pngFormat});
        return stream.take();
    });
}
