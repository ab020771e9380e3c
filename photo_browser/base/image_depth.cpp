/*
 * Turns a depth chosen by the user into settings for the general colour conversion, and recognises
 * the palette of a grey image. A fixed palette is passed where the choice has one; otherwise the
 * conversion gets a null palette.
 */
#include "photo_browser/base/image_depth.h"

#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/colors/palette_tools.h"

HIMAGE ConvertImageBitDepth(HIMAGE image, int depth, int dithering, Palette256 palette) {
    constexpr int greys = 35;
    constexpr PALETTEENTRY blackAndWhite[] = {{0, 0, 0}, {255, 255, 255}};
    // Nothing has to be converted here, but the caller still gets an image of its own to delete.
    if (depth == 24 && KBLbpp(image) == 24) return KBLCreateImageFrom(image, 0);
    const PALETTEENTRY* colors = depth == 1                                  ? blackAndWhite
                                 : depth == 4                                ? KBLGetWindows16Palette()
                                 : depth == 8 && palette == Palette256::fine ? KBLGetFinePalette()
                                                                             : nullptr;
    // True for depth 8 without the fine palette. Depth 35 also makes 8 bits, but is handled by the
    // grey flag instead.
    const bool fitted = depth == 8 && !colors;
    return convertColors(image, depth == greys ? 8 : depth,
                         {.dither = Dither(dithering), .ownPalette = fitted, .grey = depth == greys, .palette = colors})
        .release();
}

bool IsGrayRampPalette(std::span<const RGBQUAD> colors) {
    if (colors.size() != 256) return false;
    for (size_t i = 0; i < colors.size(); ++i)
        if (colors[i].rgbRed != i || colors[i].rgbGreen != i || colors[i].rgbBlue != i) return false;
    return true;
}
