// The palettes of the library, and functions for the palettes of images. Functions return 1, or 0 after a failure,
// unless said otherwise.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

// A palette index with its number of pixels and its colour.
struct KblIndexCount {
    uint32_t count = 0;
    BYTE red = 0, green = 0, blue = 0, spare = 0;
};

#pragma GCC visibility push(default)

extern "C" {
// ---- built-in palettes
const PALETTEENTRY* KBLGetHardPalette();      // 256 entries: a cube of 8 x 8 x 4 levels
const PALETTEENTRY* KBLGetWindows16Palette(); // 16 entries
const PALETTEENTRY* KBLGetFinePalette();      // 256 entries: greys, then hues from light to dark
HPALETTE KBLGetHPalette();                    // a handle for the hard palette; must not be deleted
// Returns the number of realised entries; 0 if the device shows all colours.
int KBLSet256PaletteToDC(HDC dc, int background);

// ---- palettes of images
int KBLFillDIBColorTable(HIMAGE image); // takes over colours that a caller has changed in the header; returns always 0
int KBLSetNewPalette(HIMAGE image, const PALETTEENTRY* entries, int count);
int KBLSetColorToPalette(HIMAGE image, int index, COLORREF color);
COLORREF KBLGetColorFromPalette(HIMAGE image, int index);      // CLR_INVALID if there is no such entry
int KBLGetColorIndexFromPalette(HIMAGE image, COLORREF color); // returns the index of exactly this colour, or -1
int KBLGetNearestColorIndex(HIMAGE image, COLORREF color);
int KBLSetNewColorPaletteFrom(HIMAGE target, HIMAGE source);

// ---- comparing and reducing palettes
// Converts 24 to 8 bits on a grid of 64 levels. The colours a, b and c stay exact if they occur in the picture.
// colorCount receives the number of grid cells in use, of which 254 get an entry.
HIMAGE KBLColorConvert24to8(HIMAGE image, COLORREF a, COLORREF b, COLORREF c, int* colorCount);
// Creates 256 entries for an image or all frames of an animation. Entry 0 is for transparent pixels. Returns 0, or -1
// after a failure.
int KBLCalculateOptimPalette256(HIMAGE image, PALETTEENTRY* palette);
int KBLConvertImageOnNewPalette(HIMAGE image, const PALETTEENTRY* palette, int transparentIndex);
// Stores 256 indices in `map`.
int KBLConvertPaletteTable(const BITMAPINFO* target, const BITMAPINFO* source, int* map);
// Keeps count - 1 colours and sets all others to the first one.
int KBLReducePalette256(PALETTEENTRY* palette, int count);
// Returns the size of the palette.
int KBLGenerateHistogramIndexImage(HIMAGE image, KblIndexCount* counts, int skipTransparent);
}

#pragma GCC visibility pop
