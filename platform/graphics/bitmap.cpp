/*
 * Reads and writes single pixels in memory of 1 to 32 bits per pixel, and translates between
 * stored values and colours. pixel() and setPixel() handle only the stored form, color() and
 * pixelFor() only its meaning, which up to 8 bits depends on the colour table. Coordinates aren't
 * checked against the bounds, so callers must cut them first.
 */
#include "platform/graphics/bitmap.h"

#include <climits>
#include <cstring>

Bitmap viewOf(PixelMemory& pixels) {
    ptrdiff_t stride = ptrdiff_t(pixels.rowBytes);
    return {pixels.row(0),
            pixels.topDown ? stride : -stride,
            {0, 0, pixels.width, pixels.height},
            pixels.bitsPerPixel,
            pixels.fiveSixFive,
            pixels.colors};
}

Bitmap Bitmap::shifted(int x, int y) const {
    Bitmap moved = *this;
    // The bounds move the opposite way, so they still describe the same memory: after shifted(3,
    // 2), old pixel (3,2) is (0,0) and a left bound of 0 becomes -3. Below 8 bits, depth / 8 is 0
    // and x would have no effect.
    moved.origin += stride * y + ptrdiff_t(x) * (depth / 8);
    moved.bounds = {bounds.left - x, bounds.top - y, bounds.right - x, bounds.bottom - y};
    return moved;
}

uint32_t Bitmap::pixel(int x, int y) const {
    const uint8_t* at = row(y);
    switch (depth) {
    // The leftmost pixel is in the highest bit: x = 10 reads bit 5 of byte 1.
    case 1: return at[x >> 3] >> (7 - (x & 7)) & 1;
    case 4: return at[x >> 1] >> (x & 1 ? 0 : 4) & 15;
    case 8: return at[x];
    case 16: return uint32_t(at[2 * x] | at[2 * x + 1] << 8);
    case 24: at += 3 * ptrdiff_t(x); return uint32_t(at[0] | at[1] << 8 | at[2] << 16);
    default:
        uint32_t value;
        // Copied, since a row address needn't be aligned for a 32-bit read.
        std::memcpy(&value, at + 4 * ptrdiff_t(x), 4);
        return value;
    }
}

void Bitmap::setPixel(int x, int y, uint32_t value) const {
    uint8_t* at = row(y);
    switch (depth) {
    case 1: {
        int bit = 128 >> (x & 7);
        at[x >> 3] = uint8_t(value & 1 ? at[x >> 3] | bit : at[x >> 3] & ~bit);
        break;
    }
    case 4: {
        int shift = x & 1 ? 0 : 4;
        at[x >> 1] = uint8_t((at[x >> 1] & ~(15 << shift)) | (value & 15) << shift);
        break;
    }
    case 8: at[x] = uint8_t(value); break;
    // A constant size compiles to a single store, a variable one to a function call.
    case 16: std::memcpy(at + 2 * ptrdiff_t(x), &value, 2); break;
    // Exactly three bytes, as a fourth would overwrite the start of the next pixel.
    case 24: std::memcpy(at + 3 * ptrdiff_t(x), &value, 3); break;
    default: std::memcpy(at + 4 * ptrdiff_t(x), &value, 4);
    }
}

int nearestColor(std::span<const RGBQUAD> colors, int red, int green, int blue) {
    // An empty table gives 0 as well, so the result isn't always a valid index.
    int best = 0, bestDistance = INT_MAX;
    for (size_t i = 0; i < colors.size(); ++i) {
        int r = colors[i].rgbRed - red, g = colors[i].rgbGreen - green, b = colors[i].rgbBlue - blue;
        int distance = r * r + g * g + b * b;
        if (distance < bestDistance) {
            bestDistance = distance;
            best = int(i);
        }
    }
    return best;
}

COLORREF Bitmap::color(uint32_t pixel) const {
    if (depth <= 8) {
        if (pixel >= colors.size()) return 0;
        return RGB(colors[pixel].rgbRed, colors[pixel].rgbGreen, colors[pixel].rgbBlue);
    }
    if (depth > 16) return RGB(int(pixel >> 16), int(pixel >> 8), int(pixel));
    // Repeats the top bits at the bottom, so that the full range is reached: of 5 bits, 31 becomes
    // 248 | 7 = 255 and 16 becomes 128 | 4 = 132.
    auto spread = [](uint32_t value, int bits) { return int(value << (8 - bits) | value >> (2 * bits - 8)); };
    if (fiveSixFive) return RGB(spread(pixel >> 11 & 31, 5), spread(pixel >> 5 & 63, 6), spread(pixel & 31, 5));
    return RGB(spread(pixel >> 10 & 31, 5), spread(pixel >> 5 & 31, 5), spread(pixel & 31, 5));
}

// At 16 bits the low bits are cut off, not rounded, so colours may change on the way back through
// color(): with 6 bits, green 128 is stored as 32 and returns as 130.
uint32_t Bitmap::pixelFor(COLORREF color) const {
    uint32_t r = GetRValue(color), g = GetGValue(color), b = GetBValue(color);
    if (depth <= 8) return uint32_t(nearestColor(colors, int(r), int(g), int(b)));
    if (depth == 16)
        return fiveSixFive ? (r >> 3) << 11 | (g >> 2) << 5 | b >> 3 : (r >> 3) << 10 | (g >> 3) << 5 | b >> 3;
    return r << 16 | g << 8 | b | (depth == 32 ? 0xFF000000 : 0);
}
