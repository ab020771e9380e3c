/*
 * Turns recorded block copies into pixels with a transparency byte, and brush patterns into 32-bit
 * tiles. A copy is first converted to 32 bits, then changed in place: inverted if its raster
 * operation asks for it, and given its alpha from the source and the opacity, or from whether its
 * colour would leave the background as it is.
 */
#include "platform/graphics/metafiles/layered_picture.h"

#include "platform/graphics/copy.h"

namespace {
// Pictures with transparent parts are often drawn in two steps: a mask is combined with the background, then the
// colours are added. Pixels that don't change the background are made transparent.
void hideNeutral(uint8_t* pixel, TernaryTable table) {
    constexpr TernaryTable sourceAnd = tableOf(SRCAND), sourcePaint = tableOf(SRCPAINT),
                           sourceInvert = tableOf(SRCINVERT);
    // White is neutral when combined by AND, black by OR and XOR. No byte equals -1, so with other
    // operations the pixels all become opaque.
    const int level = table == sourceAnd ? 255 : table == sourcePaint || table == sourceInvert ? 0 : -1;
    pixel[3] = pixel[0] == level && pixel[1] == level && pixel[2] == level ? 0 : 255;
}

void divideByAlpha(uint8_t* pixel, int opacity) {
    const int alpha = pixel[3];
    // Undoes the premultiplication: 64 with alpha 128 becomes 64 * 255 / 128 = 127. Alpha 0 would
    // divide by zero, so those colours stay. The opacity then scales only the alpha.
    for (int i = 0; alpha && i < 3; ++i)
        pixel[i] = uint8_t(std::min(pixel[i] * 255 / alpha, 255));
    pixel[3] = uint8_t(alpha * opacity / 255);
}
} // namespace

std::optional<LayeredPicture> layeredPictureOf(const RecordedCopy& copy) {
    auto picture = pictureOf(copy, 32, true);
    if (!picture) return std::nullopt;
    const TernaryTable table = tableOf(copy.rop);
    const bool inverts = table == tableOf(NOTSRCCOPY);
    LayeredPicture layered{std::move(picture->pixels), false, picture->to};
    PixelMemory& pixels = *layered.pixels;
    for (int y = 0; y < pixels.height; ++y)
        for (uint8_t *pixel = pixels.row(y), *end = pixel + pixels.width * 4; pixel != end; pixel += 4) {
            for (int i = 0; inverts && i < 3; ++i)
                pixel[i] = uint8_t(~pixel[i]);
            if (copy.blends)
                divideByAlpha(pixel, copy.opacity);
            else
                hideNeutral(pixel, table);
            layered.hasAlpha |= pixel[3] != 255;
        }
    return layered;
}

Pixels patternPixels(const BitmapObject& pattern, const PatternColors& colors) {
    const PixelMemory& from = *pattern.pixels;
    const Pixels tile = createPixels({from.width, from.height, 32, true});
    if (!tile) return nullptr;
    Bitmap source = viewOf(*pattern.pixels);
    const auto quad = [](COLORREF color) { return RGBQUAD{GetBValue(color), GetGValue(color), GetRValue(color)}; };
    // Index 0 of a monochrome pattern takes the text colour, index 1 the background colour.
    const RGBQUAD two[] = {quad(colors.text), quad(colors.background)};
    if (pattern.monochrome) source.colors = two;
    const Bitmap target = viewOf(*tile);
    copyBlock(target, Region(target.bounds), BlockCopy{source, source.bounds, target.bounds}, nullptr);
    return tile;
}
