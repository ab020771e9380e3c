// Describes the pixels of an image as planes of samples, and converts between such headers. While a header exists, its
// image must not be deleted or get new pixels, and only one thread may write.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "imaging/core/image_types.h"

struct KblPlane {
    enum Kind : int { red = 1, green, blue, grey, index = 6, opaqueBits, transparentBits };
    int kind = 0;
    int rowStride = 0;  // bytes to the next row in memory; the first row is the bottom of the picture
    int sampleStep = 0; // bytes to the next sample; for planes of 1 bit, to the next eight samples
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
    int paletteCount = 0;      // number of entries in use
    int transparentIndex = -1; // the index of transparent pixels; -1 = none
    // 2, 16 or 256 entries; changes are copied to the image when the header is deleted.
    std::vector<KblPaletteColor> palette;
    bool writesPalette = false;
    int bitsPerSample = 8; // 8, or 1 with the first pixel at the high end
    std::vector<KblPlane> planes;
    std::unique_ptr<tagKblImageHeader> mask;

    HIMAGE image = 0;
    // The pixels of a 4-bit image, one per byte; written back when the header is deleted.
    std::vector<uint8_t> unpacked;
};

#pragma GCC visibility push(default)

extern "C" {
tagKblImageHeader* KblCreateImageHeader(HIMAGE image); // null if the image doesn't have 1, 4, 8 or 24 bits
void KblDeleteImageHeader(tagKblImageHeader* header);
int KblCreateSubImage(int a, int b); // returns always 0

// depth: 1, 4, 8, 15, 16, 24 or 35 (8-bit greys); the target image must have a suitable depth. For 4 and 8, creates the
// best palette of paletteSize colours (0: the maximum), in which the target's first paletteCount entries are preserved
// and its transparentIndex is reserved for transparent pixels. dither: 2 Floyd-Steinberg, 3 Burkes, 5 ordered; for
// depth 1 also 4 random and 6 to 8 other patterns; others: none. options: 1 = only creates the palette. Returns 1, or 0
// if source and target don't match.
int KblQuantize(tagKblImageHeader* source, tagKblImageHeader* target, unsigned depth, unsigned paletteSize,
                unsigned char dither, unsigned char options, void (*progress)(int done, int total, unsigned long user),
                unsigned long user);
HIMAGE KblMakeTrueColor(HIMAGE image); // returns a copy in 24 bits with the file data of the image

// Converts 24 or 8 bits to an 8-bit image of the same size, and preserves its first presetCount colours. If there is a
// mask, its set bits are opaque pixels; transparent ones get their own palette entry. dither: 1 ordered, 2
// Floyd-Steinberg, 3 Burkes.
int KBLFineColorConvert(HIMAGE target, HIMAGE source, HIMAGE mask, int paletteSize, int dither, int presetCount,
                        void (*progress)(int done, int total), int options);
int KBLRGB2GrayScaleRGB(HIMAGE target, HIMAGE source);
// `palette` has 256 entries of red, green, blue, flags; each is drawn 3 pixels wide.
HIMAGE KBLGetPaletteAsImage(const void* palette);
}

#pragma GCC visibility pop
