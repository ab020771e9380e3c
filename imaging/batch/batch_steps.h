// What is done with pictures in a batch. Steps give 1, new images belong to the caller, and 0 is a failure: then
// neither a half-done image nor a changed source remains. Nothing is saved here.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"

// For few colours.
struct tagKblConvertColorsStruct {
    uint32_t colors = 0; // 2 to 256
    uint32_t method = 0; // of spreading errors, as for KblQuantize
    uint32_t paletteCount = 0;
    const PALETTEENTRY* palette = nullptr; // fixed colours; without them the best are found
};

enum ResizeType : unsigned {
    resizeToBox = 1, // as large as the box allows
    resizeToWidth,
    resizeToHeight,
    resizeExactly,
    resizeReserved,
    resizeToArea,    // the width is a number of pixels
    resizeByPercent, // the width is the percentage
    resizeToFill,    // covers the box, and is cut to it
    resizeToWidthCut,
    resizeToHeightCut
};

#pragma GCC visibility push(default)

extern "C" {
// Computes the new size and puts it into width and height; with a target of 24 bits also resamples into its upper left
// corner. The alignment of cuts: 1 top, 2 bottom; 4 left, 8 right; else the middle. With alphaMode the source is levels
// of 8 bits, and so is the target.
int KblConvertResize(HIMAGE source, HIMAGE target, uint32_t& width, uint32_t& height, unsigned type,
                     unsigned interpolation, unsigned alignment, int alphaMode);
int KblConvertResizeTransparent(HIMAGE source, HIMAGE target, uint32_t& width, uint32_t& height, unsigned type,
                                unsigned interpolation, unsigned alignment, int alphaMode); // with its transparency

// Into a target of the same size. Type: 1 black and white, 4, 8, 24 bits, 35 greys. Pixels that the mask marks are left
// out.
int KblConvertColors(HIMAGE source, HIMAGE target, HIMAGE mask, unsigned type, unsigned option,
                     const tagKblConvertColorsStruct* colors, void (*progress)(int, int, unsigned long),
                     unsigned long userData);

// On a picture of 24 bits. Positions: 1 to 3 top, 4 to 6 bottom, each left, middle, right; 7 left, 8 right, else the
// middle. x and y move it from there. Rotation in quarter turns clockwise. The opacity has 8 bits and the overlay's
// size, or is 0.
int KblConvertAddOverlayImage(HIMAGE base, HIMAGE overlay, int useOverlayAlpha, HIMAGE opacity, int x, int y,
                              unsigned position, unsigned rotation, int shrinkToFit);
int KblConvertAddOverlayText(HIMAGE base, const char* text, const LOGFONT* font, int opacityPercent, int x, int y,
                             unsigned position, unsigned rotation, COLORREF color, int kerning, int antialias,
                             int boxed, COLORREF boxColor);

// Each side of a rectangle is a width. From the outside: outer, the rest of total, inner.
HIMAGE KblConvertAddBorder(HIMAGE image, RECT total, RECT outer, RECT inner, COLORREF middleColor, COLORREF innerColor,
                           COLORREF outerColor);
int KblFillRectMask(HIMAGE mask, RECT rect, int value); // right and bottom included

// A file name without folder from patterns such as "IMG_{C}" and "{E}"; null when nothing remains. The data source is
// the file whose date and Exif data count, when it isn't the path's.
char* KblConvertRename(const char* path, const char* namePattern, const char* extensionPattern, int counter, int digits,
                       int useFileTime, const char* dataSource);
void KblDelete(char* text);

// The picture as it comes back from a file, and the size of that file.
HIMAGE KblGetJPGQualityPreview(HIMAGE image, int quality, int* fileSize);
HIMAGE KblGetFormatPreview(HIMAGE image, const tagKxlFormatInfo* info, int* fileSize, int load);

// Without the empty corners of a picture of width x height that was turned by the angle.
HIMAGE KblAutoCropRotatedImage(HIMAGE rotated, double angle, int width, int height);
}

#pragma GCC visibility pop
