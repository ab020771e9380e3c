/*
 * Finds out whether a file holds something that would be lost if it were loaded and saved again,
 * such as alpha, more than 8 bits per sample, animation or data of other programs.
 * KblHoldsMoreThanImages determines the format and holdsMoreThanImages opens the file for the
 * check that belongs to it. The checks read headers and tables, and for some bitmaps the stored
 * pixels, but don't decode a picture. Formats without a check count as holding nothing more.
 */
#include "imaging/metadata/larger_files.h"

#include <algorithm>
#include <set>

#include "imaging/codecs/gif_reader.h"
#include "imaging/codecs/tga_alpha.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/metadata/big_tiff.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/tiff_file.h"
#include "platform/base/reader.h"

namespace {
// Some programs store alpha in the fourth byte of each pixel without declaring it in the header.
bool fourthBytesDiffer(ByteStream& file, uint64_t at) {
    int first = -1;
    for (file.seek(at);;) {
        const std::vector<uint8_t> part = file.readBlock(64 << 10);
        // The block size is a multiple of 4, so each block begins with a new pixel. If all fourth
        // bytes are equal, they say nothing about transparency.
        for (size_t i = 3; i < part.size(); i += 4) {
            if (first < 0) first = part[i];
            if (part[i] != first) return true;
        }
        if (part.size() < 64 << 10) return false;
    }
}

bool bitmapHoldsMore(ByteStream& file) {
    // The alpha mask is at 66 to 69: 14 bytes of file header, then 52 bytes of the second header.
    // It therefore exists only if that header has at least 56 bytes.
    const std::vector<uint8_t> head = file.readBlock(70);
    ByteReader reader(head);
    reader.skip(10);
    const uint32_t pixelsAt = reader.u32(), headerSize = reader.u32();
    reader.skip(10);
    const int bits = reader.u16();
    const uint32_t compression = reader.u32();
    reader.skip(32);
    constexpr uint32_t none = 0, masked = 3; // for other compressions, the masks aren't used
    const bool hasAlpha = compression == masked && headerSize >= 56 && reader.u32() != 0;
    return hasAlpha || (bits == 32 && compression == none && fourthBytesDiffer(file, pixelsAt));
}

// Frames that exceed the canvas can't be placed on a rotated one.
bool gifHoldsMore(ByteStream& file) {
    GifReader gif(file, false);
    const auto reachesPast = [&](const GifReader::Frame& frame) {
        // A frame may touch the edge: with a canvas of 100, left 90 and width 10 fit, but width 20
        // doesn't.
        return frame.left + frame.width > gif.screenWidth() || frame.top + frame.height > gif.screenHeight();
    };
    while (gif.skipNext())
        if (reachesPast(gif.frame())) return true;
    return false;
}

// CMYK files would be converted to RGB and back, which changes printed colours.
bool jpegHoldsMore(ByteStream& file) {
    for (const JpegSegment& segment : readSegments(file).all) {
        // The codes C0 to CF begin a frame, except for C4, C8 and CC, which have other uses.
        const bool frame = segment.code >= 0xC0 && segment.code < 0xD0 && segment.code != 0xC4 &&
                           segment.code != 0xC8 && segment.code != 0xCC;
        // A frame begins with the bits per sample, two bytes each for height and width, and the
        // number of components at 5. CMYK has four.
        if (frame && segment.head.size() > 5) return segment.head[0] > 8 || segment.head[5] > 3;
    }
    return false;
}

bool pngHoldsMore(ByteStream& file) {
    const std::vector<uint8_t> head = file.readBlock(25);
    // The signature takes 8 bytes, length and kind of the first chunk 8, width and height 8, so
    // the bit depth is at 24.
    if (head.size() == 25 && head[24] > 8) return true;
    for (uint64_t at = 8;;) {
        file.seek(at);
        const std::vector<uint8_t> bytes = file.readBlock(8);
        ByteReader reader(bytes, true);
        const uint32_t length = reader.u32();
        const std::string_view kind = reader.text(4);
        if (kind == "acTL") return true; // animated PNG
        // acTL has to come before the first IDAT, so the search can end there. It also ends where
        // the file does.
        if (reader.failed() || kind == "IDAT") return false;
        // Length, kind and checksum take 12 bytes: the first chunk at 8 has 13 bytes of data, so
        // the next one is at 33. With 64 bits the sum can't wrap around.
        at += 12 + uint64_t(length);
    }
}

bool tiffHoldsMore(ByteStream& file) {
    constexpr int bitsPerSample = 258, photometric = 262, subDirectories = 330, extraSamples = 338, layers = 37724;
    constexpr uint32_t colors = 2, inks = 5;
    constexpr int placesOnMaps[] = {33550, 33922, 34264, 34735}; // of GeoTIFF files
    constexpr int microscopeSettings[] = {34118, 34680, 34682};  // with the size of a pixel
    if (isBigTiff(file)) return true;                            // this library can't write BigTIFF files
    TiffFile tiff(file);
    std::set<uint32_t> seen;
    // Ends at an offset that was seen before, since damaged directories can refer to each other in
    // a ring.
    for (uint32_t at = tiff.firstOffset(); at != 0 && seen.insert(at).second;) {
        const TiffFile::Directory page = tiff.directory(at);
        if (page.find(subDirectories) || page.find(layers) || page.value(photometric) == inks) return true;
        const auto has = [&](int tag) { return page.find(tag) != nullptr; };
        if (std::ranges::any_of(placesOnMaps, has) || std::ranges::any_of(microscopeSettings, has)) return true;
        const TiffFile::Entry* bits = page.find(bitsPerSample);
        if (bits && tiff.load(*bits).word() > 8) return true;
        const TiffFile::Entry* extra = page.find(extraSamples);
        // One extra sample is accepted for RGB pages, but none for others.
        if (extra && extra->count > (page.value(photometric) == colors ? 1u : 0u)) return true;
        at = page.next;
    }
    return false;
}
} // namespace

bool holdsMoreThanImages(const std::string& path, int format) {
    FileStream file(path);
    switch (format) {
    case 20: return gifHoldsMore(file);
    case 30: return tiffHoldsMore(file);
    case 40: return bitmapHoldsMore(file);
    case 80: return hasTargaAlpha(file);
    case 90: return jpegHoldsMore(file);
    case 100: return pngHoldsMore(file);
    default: return false;
    }
}

int heldFormat(const char* path) {
    const int held = KBLGetFormatFile(path);
    return held ? held : KblGetFileFormat(path, 0);
}

int KblHoldsMoreThanImages(const char* path) {
    // A null path gives 0 without opening anything.
    return kxlExported([&] { return int(path && holdsMoreThanImages(path, heldFormat(path))); });
}
