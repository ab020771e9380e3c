#include "graphic_filters/framework/picture_frame.h"

#include <cmath>
#include <vector>

#include "platform/base/reader.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
constexpr size_t boundsAt = 8, deviceAt = 72; // offsets in the header; the frame follows the bounds

void put(std::vector<uint8_t>& bytes, size_t at, int value) {
    for (int shift = 0; shift < 32 && at < bytes.size(); shift += 8)
        bytes[at++] = uint8_t(uint32_t(value) >> shift);
}

// The offset of the origin in the first record that sets the window's origin; 0: there is none.
size_t findWindowOrigin(const std::vector<uint8_t>& bytes) {
    constexpr uint32_t setWindowOrigin = 10, head = 8;
    ByteReader in(bytes);
    while (in.left() > head) {
        const size_t start = in.position();
        const uint32_t function = in.u32(), size = in.u32();
        if (function == setWindowOrigin) return start + head;
        if (size < head || !in.seek(start + size)) break;
    }
    return 0;
}
} // namespace

HENHMETAFILE withFrame(HENHMETAFILE metafile, const PictureFrame& frame) {
    std::vector<uint8_t> bytes = TakeEnhMetaFileBits(metafile);
    const size_t originAt = findWindowOrigin(bytes);
    if (!originAt) return SetEnhMetaFileBits(std::move(bytes));
    ByteReader device(bytes);
    device.seek(deviceAt);
    const double width = device.i32(), height = device.i32(), millimetersWide = device.i32(),
                 millimetersHigh = device.i32();
    // The bounds contain the whole page, even if parts of it are empty: other programs take their corner for that of
    // the page.
    const int header[] = {0,
                          0,
                          int(std::ceil(frame.hundredths.cx / 100.0 * width / millimetersWide)) - 1,
                          int(std::ceil(frame.hundredths.cy / 100.0 * height / millimetersHigh)) - 1,
                          0,
                          0,
                          frame.hundredths.cx,
                          frame.hundredths.cy};
    for (size_t i = 0; i < std::size(header); ++i)
        put(bytes, boundsAt + i * 4, header[i]);
    put(bytes, originAt, frame.origin.x);
    put(bytes, originAt + 4, frame.origin.y);
    return SetEnhMetaFileBits(std::move(bytes));
}
