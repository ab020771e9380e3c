/*
 * Holds 32-bit bitmaps in memory device contexts and works directly on their pixels. setAlpha
 * derives opacity from the same drawing made on black and on white. reduce shrinks a finer canvas
 * by averaging square blocks; it hands all rows to reduceRows, which can also do a band of them
 * and picks the loop compiled for the factor.
 */
#include "drawing/painting/canvas.h"

#include <algorithm>
#include <iterator>

Canvas::Canvas(int width, int height)
    : width(width)
    , height(height)
    , context(CreateCompatibleDC(nullptr)) {
    BITMAPINFO info;
    info.bmiHeader.biWidth = width;
    // A negative height puts the top row first in memory.
    info.bmiHeader.biHeight = -height;
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    void* memory = nullptr;
    bitmap = CreateDIBSection(info, &memory);
    if (!bitmap) return;
    old = SelectObject(context, bitmap);
    bits = static_cast<uint32_t*>(memory);
}

Canvas::~Canvas() {
    // GDI doesn't delete a bitmap that is still selected, so the old one goes back first.
    if (old) SelectObject(context, old);
    if (bitmap) DeleteObject(bitmap);
    DeleteDC(context);
}

bool isReadable(HDC dc) { return GetDeviceCaps(dc, TECHNOLOGY) == DT_RASDISPLAY; }

void setAlpha(const Canvas& onBlack, const Canvas& onWhite) {
    for (int y = 0; y < onBlack.height; ++y)
        for (int x = 0; x < onBlack.width; ++x) {
            uint32_t& pixel = onBlack.row(y)[x];
            int clear = 255;
            // Opacity a leaves 255 - a of the white visible, so the two drawings differ by that.
            // Half-opaque red gives 128 and 255, a difference of 127 and an alpha of 128. The
            // smallest difference decides, and colours stay as drawn on black, already multiplied
            // by alpha.
            for (int shift = 0; shift < 24; shift += 8)
                clear = std::min(clear, int(onWhite.row(y)[x] >> shift & 0xFF) - int(pixel >> shift & 0xFF));
            pixel = (pixel & 0xFFFFFF) | uint32_t(255 - std::max(clear, 0)) << 24;
        }
}

namespace {
// Two colour components in one number. The sums of all pixels of a block don't overflow.
constexpr uint32_t pair = 0x00FF00FF;

// Adding half the count rounds to nearest: a sum of 10 over 4 pixels gives 3. The largest sum, 64
// * 255 = 16320, fits into 16 bits.
uint32_t meanOf(uint32_t sum, uint32_t count) {
    const uint32_t half = count / 2;
    return ((sum >> 16) + half) / count << 16 | ((sum & 0xFFFF) + half) / count;
}

template <int factor>
uint32_t blockOf(const uint32_t* first, size_t rowLength) {
    uint32_t different = 0, even = 0, odd = 0;
    for (int v = 0; v < factor; ++v)
        for (int u = 0; u < factor; ++u)
            different |= first[size_t(v) * rowLength + size_t(u)] ^ *first;
    // Blocks of one colour are their own mean and skip the divisions.
    if (!different) return *first;
    for (int v = 0; v < factor; ++v)
        for (int u = 0; u < factor; ++u) {
            const uint32_t pixel = first[size_t(v) * rowLength + size_t(u)];
            even += pixel & pair;
            odd += pixel >> 8 & pair;
        }
    return meanOf(even, factor * factor) | meanOf(odd, factor * factor) << 8;
}

template <int factor>
void reduceBy(const Canvas& fine, const Canvas& out, int first, int end) {
    for (int y = first; y < end; ++y) {
        const uint32_t* from = fine.row(y * factor);
        uint32_t* to = out.row(y);
        for (int x = 0; x < out.width; ++x)
            to[x] = blockOf<factor>(from + x * factor, size_t(fine.width));
    }
}
} // namespace

void reduce(const Canvas& fine, const Canvas& out, int factor) { reduceRows(fine, out, factor, 0, out.height); }

// Fills the rows from first up to but not including end. With factor 4, rows 2 and 3 read the fine
// rows 8 to 15.
void reduceRows(const Canvas& fine, const Canvas& out, int factor, int first, int end) {
    constexpr void (*byFactor[])(const Canvas&, const Canvas&, int, int) = {
        reduceBy<1>, reduceBy<2>, reduceBy<3>, reduceBy<4>, reduceBy<5>, reduceBy<6>, reduceBy<7>, reduceBy<8>};
    static_assert(std::size(byFactor) == finestFactor);
    // The factor must lie between 1 and finestFactor, as it is the index into the table.
    byFactor[factor - 1](fine, out, first, end);
}
