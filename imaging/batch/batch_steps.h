// The steps of a batch conversion. They return 1 or a new image that the caller owns, and 0 after a failure, which
// changes no source and leaves no incomplete image. None of them saves files.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"

// Options for conversions to 256 colours or less.
struct tagKblConvertColorsStruct {
    uint32_t colors = 0; // 2 to 256
    uint32_t method = 0; // the dithering, numbered as for KblQuantize()
    uint32_t paletteCount = 0;
    const PALETTEENTRY* palette = nullptr; // fixed colours; null: the best colours for the picture
};

enum ResizeType : unsigned {
    resizeToBox = 1, // as large as fits into the box
    resizeToWidth,
    resizeToHeight,
    resizeExactly,
    resizeReserved,
    resizeToArea,    // width is the number of pixels in the whole picture
    resizeByPercent, // width is the percentage
    resizeToFill,    // covers the box; what protrudes is cut off
    resizeToWidthCut,
    resizeToHeightCut
};

#pragma GCC visibility push(default)

extern "C" {
// Computes the new size and stores it in width and height. With a target of 24 bits also resamples the picture into its
// upper left corner. alignment, for types that cut: 1 top, 2 bottom; 4 left, 8 right; otherwise centred. With
// alphaMode, source and target are levels of 8 bits.
int KblConvertResize(HIMAGE source, HIMAGE target, uint32_t& width, uint32_t& height, unsigned type,
                     unsigned interpolation, unsigned alignment, int alphaMode);
int KblConvertResizeTransparent(HIMAGE source, HIMAGE target, uint32_t& width, uint32_t& height, unsigned type,
                                unsigned interpolation, unsigned alignment, int alphaMode); // with transparency

// Converts into a target of the same size. type: 1 black and white, 4, 8, 24 bits, 35 greys. Pixels that are set in the
// mask are ignored.
int KblConvertColors(HIMAGE source, HIMAGE target, HIMAGE mask, unsigned type, unsigned option,
                     const tagKblConvertColorsStruct* colors, void (*progress)(int, int, unsigned long),
                     unsigned long userData);

// Draws on a picture of 24 bits. position: 1 to 3 top, 4 to 6 bottom, each left, centre, right; 7 left, 8 right,
// otherwise the centre; x and y are added to it. rotation: quarter turns clockwise. opacity: an image of 8 bits that
// has the overlay's size, or 0.
int KblConvertAddOverlayImage(HIMAGE base, HIMAGE overlay, int useOverlayAlpha, HIMAGE opacity, int x, int y,
                              unsigned position, unsigned rotation, int shrinkToFit);
int KblConvertAddOverlayText(HIMAGE base, const char* text, const LOGFONT* font, int opacityPercent, int x, int y,
                             unsigned position, unsigned rotation, COLORREF color, int kerning, int antialias,
                             int boxed, COLORREF boxColor);

// The sides of each rectangle are the widths of a border. From the outside in: outer, the rest of total, inner.
HIMAGE KblConvertAddBorder(HIMAGE image, RECT total, RECT outer, RECT inner, COLORREF middleColor, COLORREF innerColor,
                           COLORREF outerColor);
int KblFillRectMask(HIMAGE mask, RECT rect, int value); // right and bottom included

// Expands patterns such as "IMG_{C}" and "{E}" to a file name without folder; null if it would be empty. Date and Exif
// data are read from dataSource, or from the path if that is null. To be freed with KblDelete().
char* KblConvertRename(const char* path, const char* namePattern, const char* extensionPattern, int counter, int digits,
                       int useFileTime, const char* dataSource);
void KblDelete(char* text);

// The picture as it looks after saving and loading it, and the size of the saved file.
HIMAGE KblGetJPGQualityPreview(HIMAGE image, int quality, int* fileSize);
HIMAGE KblGetFormatPreview(HIMAGE image, const tagKxlFormatInfo* info, int* fileSize, int load);

// Cuts off the empty corners of a picture of width x height that was rotated by the angle.
HIMAGE KblAutoCropRotatedImage(HIMAGE rotated, double angle, int width, int height);
}

#pragma GCC visibility pop
