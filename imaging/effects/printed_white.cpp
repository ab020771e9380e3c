/*
 * Tests whether a printer's bitmaps show white equally when it is filled as a colour and when it
 * is copied from 24-bit pixels. Both ways draw on a Sample of their own, which is read back in 32
 * bits; the result is 1 if all bytes match.
 */
#include <vector>

#include "imaging/core/errors.h"
#include "imaging/effects/colors/depths.h"

namespace {
// A 24-bit row takes 32 * 3 = 96 bytes, a multiple of 4, so the white pixels need no padding.
constexpr int side = 32;

// A bitmap that is compatible with the printer, and a context to draw on it.
class Sample {
public:
    // The bitmap is made for the printer and not for dc, because a new memory context holds a
    // monochrome bitmap and would pass that format on.
    explicit Sample(HDC printer)
        : dc(CreateCompatibleDC(printer))
        , bitmap(CreateCompatibleBitmap(printer, side, side)) {
        SelectObject(dc, bitmap);
    }
    ~Sample() {
        // The context goes first: a bitmap can't be deleted while it is selected.
        DeleteDC(dc);
        DeleteObject(bitmap);
    }
    // A copy would delete the same handles twice.
    Sample(const Sample&) = delete;

    std::vector<uint8_t> pixels(HDC printer) const {
        BITMAPINFO info{{.biWidth = side, .biHeight = side, .biBitCount = 32}, {}};
        std::vector<uint8_t> bytes(side * side * 4);
        // Fewer rows than requested would leave zeros in the buffer and distort the comparison.
        if (GetDIBits(printer, bitmap, 0, side, bytes.data(), &info) != side) throw KxlError::failed;
        return bytes;
    }

    const HDC dc;

private:
    const HBITMAP bitmap;
};
} // namespace

int KBLIsPrintedColorWhite(HDC printer) {
    return kxlExported([&] {
        if (GetDeviceCaps(printer, TECHNOLOGY) != DT_RASPRINTER) return 0;
        const Sample brushed(printer), copied(printer);
        FillSolidRect(brushed.dc, {0, 0, side, side}, RGB(255, 255, 255));
        const std::vector<uint8_t> white(side * side * 3, 255);
        const BITMAPINFO info{{.biWidth = side, .biHeight = side, .biBitCount = 24}, {}};
        SetDIBitsToDevice(copied.dc, 0, 0, side, side, 0, 0, 0, side, white.data(), info);
        return int(brushed.pixels(printer) == copied.pixels(printer));
    });
}
