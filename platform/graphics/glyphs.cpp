/*
 * Paints glyph images in one colour, weighted by their coverage, within a clip region. Each image
 * is cut against the region's rectangles, and each part goes to a fast path for 32-bit pixels or
 * to a general one that works through the bitmap's own pixel access.
 */
#include "platform/graphics/glyphs.h"

#include <cstring>

namespace {

// a + (b - a) * part / 255 for the bytes of a pixel, rounded.
uint32_t mixed(uint32_t a, uint32_t b, uint32_t part) {
    auto twoBytes = [part](uint32_t from, uint32_t to) {
        // Each byte has 16 bits of room, and 255 * 255 + 128 = 65153 fits, so nothing carries into
        // its neighbour. The next line divides by 255 with shifts: from 0 to 255 with part 128,
        // the sum is 32768 and the result 128.
        uint32_t sum = from * (255 - part) + to * part + 0x00800080;
        return (sum + (sum >> 8 & 0x00FF00FF)) >> 8 & 0x00FF00FF;
    };
    return twoBytes(a & 0x00FF00FF, b & 0x00FF00FF) | twoBytes(a >> 8 & 0x00FF00FF, b >> 8 & 0x00FF00FF) << 8;
}

struct Letter {
    const GlyphImage& image;
    uint32_t color; // as a 32-bit pixel
    uint32_t pixel; // as stored in the target

    // The point must lie within the image.
    const uint8_t* coverage(int x, int y) const {
        return image.coverage + image.rowBytes * size_t(y - image.top) + (x - image.left);
    }

    void drawWords(const Bitmap& target, const RECT& part) const {
        for (int y = part.top; y < part.bottom; ++y) {
            uint8_t* to = target.row(y) + 4 * ptrdiff_t(part.left);
            const uint8_t* from = coverage(part.left, y);
            for (int count = part.width(); count > 0; --count, ++from, to += 4) {
                // Uncovered pixels are skipped and fully covered ones replaced; only those between
                // need the old value.
                if (!*from) continue;
                uint32_t value = color;
                if (*from != 255) {
                    std::memcpy(&value, to, 4);
                    value = mixed(value, color, *from);
                }
                std::memcpy(to, &value, 4);
            }
        }
    }

    // Bitmaps with a colour table: pixels that are covered by at least half are set, without blending.
    void drawPixels(const Bitmap& target, const RECT& part) const {
        for (int y = part.top; y < part.bottom; ++y)
            for (int x = part.left; x < part.right; ++x) {
                uint32_t covered = *coverage(x, y);
                if (covered == 0 || (target.depth <= 8 && covered < 128)) continue;
                if (target.depth <= 8 || covered == 255) {
                    target.setPixel(x, y, pixel);
                    continue;
                }
                // `wanted` is the colour as the target stores it, so partly covered pixels blend
                // towards the same colour that full coverage sets.
                COLORREF old = target.color(target.pixel(x, y)), wanted = target.color(pixel);
                target.setPixel(x, y, target.pixelFor(mixed(old, wanted, covered)));
            }
    }
};

} // namespace

void drawGlyphs(const Bitmap& target, const Region& clip, std::span<const GlyphImage> images, COLORREF color) {
    uint32_t pixel = target.pixelFor(color);
    // Swaps red and blue and makes the pixel opaque: COLORREF 0x0000FF, red, becomes 0xFFFF0000.
    uint32_t word = uint32_t(GetRValue(color)) << 16 | uint32_t(GetGValue(color)) << 8 | GetBValue(color) | 0xFF000000;
    for (const GlyphImage& image : images) {
        if (!image.coverage) continue;
        RECT box{image.left, image.top, image.left + image.width, image.top + image.height};
        for (const RECT& visible : clip.from(box.top)) {
            // Relies on the region's rectangles being ordered by their top.
            if (visible.top >= box.bottom) break;
            RECT part = intersection(visible, box);
            if (part.empty()) continue;
            Letter letter{image, word, pixel};
            if (target.depth == 32)
                letter.drawWords(target, part);
            else
                letter.drawPixels(target, part);
        }
    }
}
