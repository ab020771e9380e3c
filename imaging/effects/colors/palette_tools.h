// Colour tables of images and of the library. Results are 1 or 0 unless said otherwise.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

// How often a palette index occurs, and its colour.
struct KblIndexCount {
    uint32_t count = 0;
    BYTE red = 0, green = 0, blue = 0, spare = 0;
};

#pragma GCC visibility push(default)

extern "C" {
// ---- the library's own
const PALETTEENTRY* KBLGetHardPalette();          // 256: a cube of 8 x 8 x 4 levels
const PALETTEENTRY* KBLGetWindows16Palette();     // 16
const PALETTEENTRY* KBLGetFinePalette();          // 256: greys, then hues from light to dark
HPALETTE KBLGetHPalette();                        // of the first; not to be deleted
int KBLSet256PaletteToDC(HDC dc, int background); // the entries realised; 0 where devices show all colours

// ---- an image's
int KBLFillDIBColorTable(HIMAGE image); // after changes in the header: the bitmap takes them over; always 0
int KBLSetNewPalette(HIMAGE image, const PALETTEENTRY* entries, int count);
int KBLSetColorToPalette(HIMAGE image, int index, COLORREF color);
COLORREF KBLGetColorFromPalette(HIMAGE image, int index);      // CLR_INVALID without such an entry
int KBLGetColorIndexFromPalette(HIMAGE image, COLORREF color); // exactly this colour, or -1
int KBLGetNearestColorIndex(HIMAGE image, COLORREF color);
int KBLSetNewColorPaletteFrom(HIMAGE target, HIMAGE source);

// ---- palettes matched and reduced
// 24 to 8 bits on a grid of 64 levels. The three colours stay exact where the picture has them; the count tells how
// many cells of the grid were needed, of which 254 get an entry.
HIMAGE KBLColorConvert24to8(HIMAGE image, COLORREF a, COLORREF b, COLORREF c, int* colorCount);
// 256 entries for an image or all frames of an animation; entry 0 is for transparent pixels. 0 = done, -1 = failed.
int KBLCalculateOptimPalette256(HIMAGE image, PALETTEENTRY* palette);
int KBLConvertImageOnNewPalette(HIMAGE image, const PALETTEENTRY* palette, int transparentIndex);
int KBLConvertPaletteTable(const BITMAPINFO* target, const BITMAPINFO* source, int* map); // 256 indices
int KBLReducePalette256(PALETTEENTRY* palette, int count); // keeps count - 1 colours; the rest repeats the first
int KBLGenerateHistogramIndexImage(HIMAGE image, KblIndexCount* counts, int skipTransparent); // the palette's size
}

#pragma GCC visibility pop
