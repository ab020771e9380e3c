// The pixels of an image as planes of samples, and the conversion from one such header to another. The image must not
// be deleted or get other pixels while a header lies over it, and only one thread may write.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "imaging/core/image_types.h"

struct KblPlane {
    enum Kind : int { red = 1, green, blue, grey, index = 6, opaqueBits, transparentBits };
    int kind = 0;
    int rowStride = 0;  // bytes to the next row in memory; the first one is the picture's bottom
    int sampleStep = 0; // bytes to the next sample; of 1-bit planes to the next eight
    uint8_t* first = nullptr;
};

struct KblPaletteColor {
    BYTE red = 0, green = 0, blue = 0;
    bool operator==(const KblPaletteColor&) const = default;
};

struct tagKblImageHeader {
    enum PaletteKind : int { none, colors, greyRamp, invertedRamp };

    int width = 0, height = 0;
    int paletteKind = none;
    int paletteCount = 0;                 // entries in use
    int transparentIndex = -1;            // shown as transparent; -1 = none
    std::vector<KblPaletteColor> palette; // 2, 16 or 256; changes go into the image with the header's end
    bool writesPalette = false;
    int bitsPerSample = 8; // or 1, packed from the high end
    std::vector<KblPlane> planes;
    std::unique_ptr<tagKblImageHeader> mask;

    HIMAGE image = 0;
    std::vector<uint8_t> unpacked; // the pixels of a 4-bit image, one a byte; packed again with the header's end
};

#pragma GCC visibility push(default)

extern "C" {
tagKblImageHeader* KblCreateImageHeader(HIMAGE image); // null for other than 1, 4, 8 and 24 bits
void KblDeleteImageHeader(tagKblImageHeader* header);
int KblCreateSubImage(int a, int b); // always 0

// depth: 1, 4, 8, 15, 16, 24 or 35 (8-bit greys); the target's image has the depth that holds it. 4 and 8 make the best
// palette of so many colours (0: as many as fit), in which the target's first paletteCount entries keep their places
// and its transparentIndex is for transparent pixels. dither: 2 Floyd-Steinberg, 3 Burkes, 5 ordered; to 1 bit also 4
// random and 6 to 8 other patterns; else none. options: 1 = the palette only. The result is 1, or 0 when the two don't
// go together.
int KblQuantize(tagKblImageHeader* source, tagKblImageHeader* target, unsigned depth, unsigned paletteSize,
                unsigned char dither, unsigned char options, void (*progress)(int done, int total, unsigned long user),
                unsigned long user);
HIMAGE KblMakeTrueColor(HIMAGE image); // a copy in 24 bits with what the image knows of its file

// Into an 8-bit image of the same size, whose first presetCount colours stay. Source 24 or 8 bits; where a mask is
// given its set bits are opaque. dither: 1 ordered, 2 Floyd-Steinberg, 3 Burkes. Transparent pixels get an entry of
// their own.
int KBLFineColorConvert(HIMAGE target, HIMAGE source, HIMAGE mask, int paletteSize, int dither, int presetCount,
                        void (*progress)(int done, int total), int options);
int KBLRGB2GrayScaleRGB(HIMAGE target, HIMAGE source);
HIMAGE KBLGetPaletteAsImage(const void* palette); // 256 entries: red, green, blue, flags; 3 pixels wide each
}

#pragma GCC visibility pop
