/*
 * Splits a picture into two cairo surfaces: colours with the transparency divided out, and a mask
 * of the alpha values times the opacity. Transparent pixels take their colour from the same row in
 * fillRow(), while the constructor copies whole rows into rows that are entirely transparent. A
 * picture without a visible pixel leaves the colours as cairo created them, under a mask of zeros.
 */
#include "platform/graphics/print_service/masked_picture.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {
constexpr uint32_t opaque = 255;

// Undoes the premultiplication, rounded to the nearest: a channel of 64 with alpha 128 becomes (64
// * 255 + 64) / 128 = 128. The alpha must not be 0; a channel above its alpha is cut to 255.
uint32_t ownColor(uint32_t pixel) {
    const uint32_t alpha = pixel >> 24;
    uint32_t color = 0;
    for (int shift = 0; shift < 24; shift += 8)
        color |= std::min(((pixel >> shift & 0xFF) * opaque + alpha / 2) / alpha, opaque) << shift;
    return color;
}

// Transparent pixels get the colour of the previous opaque pixel, those at the start that of the next one. False if the
// whole row is transparent.
bool fillRow(const uint32_t* from, uint32_t* to, int width) {
    const uint32_t* const end = from + width;
    const uint32_t* const first = std::find_if(from, end, [](uint32_t pixel) { return pixel >> 24 != 0; });
    if (first == end) return false;
    uint32_t color = ownColor(*first);
    // `color` outlives each step, so a transparent pixel repeats what the pixel before it got.
    std::transform(from, end, to, [&](uint32_t pixel) { return color = pixel >> 24 ? ownColor(pixel) : color; });
    return true;
}
} // namespace

MaskedPicture::MaskedPicture(const PagePicture& picture, double opacity)
    : colors(cairo_image_surface_create(CAIRO_FORMAT_RGB24, picture.width, picture.height))
    , mask(cairo_image_surface_create(CAIRO_FORMAT_A8, picture.width, picture.height)) {
    uint8_t* const colorRows = cairo_image_surface_get_data(colors);
    uint8_t* const maskRows = cairo_image_surface_get_data(mask);
    if (!colorRows || !maskRows) return; // cairo remembers the error and reports it at the end
    const int colorBytes = cairo_image_surface_get_stride(colors), maskBytes = cairo_image_surface_get_stride(mask);
    const auto colorRow = [&](int y) { return colorRows + ptrdiff_t(y) * colorBytes; };
    int filled = -1; // the last row that contains colours
    for (int y = 0; y < picture.height; ++y) {
        const auto* from = reinterpret_cast<const uint32_t*>(picture.pixels.get() + ptrdiff_t(y) * picture.rowBytes);
        std::transform(from, from + picture.width, maskRows + ptrdiff_t(y) * maskBytes,
                       [=](uint32_t pixel) { return uint8_t(std::lround((pixel >> 24) * opacity)); });
        if (fillRow(from, reinterpret_cast<uint32_t*>(colorRow(y)), picture.width)) {
            // The first row with colours also fills the transparent rows above it: if that is row
            // 3, rows 0 to 2 become copies. Later the loop is empty, since it starts at y.
            for (int above = filled < 0 ? 0 : y; above < y; ++above)
                std::memcpy(colorRow(above), colorRow(y), size_t(colorBytes));
            filled = y;
        } else if (filled >= 0) {
            std::memcpy(colorRow(y), colorRow(filled), size_t(colorBytes));
        }
    }
    cairo_surface_mark_dirty(colors);
    cairo_surface_mark_dirty(mask);
}

MaskedPicture::~MaskedPicture() {
    cairo_surface_destroy(colors);
    cairo_surface_destroy(mask);
}
