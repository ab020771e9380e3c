// Records and callbacks that callers of the imaging library fill in or get back.
#pragma once

#include "platform/base/types.h"

using KblYield = void (*)();                                  // called now and then while the library works
using KblProgress = int (*)(int done, int total, void* user); // the result is not looked at

// Pixels of an image that are transparent. An image keeps up to 10 of these.
struct KblTransparencyEntry {
    enum Kind : int32_t { color, index, region };
    int32_t red = 0, green = 0;
    int32_t blue = 0;      // of the kind index: the palette index
    int32_t tolerance = 0; // in each channel
    int32_t kind = color;  // region: what a fill from the seed point reaches
    int32_t seedX = -1, seedY = -1;
    bool operator==(const KblTransparencyEntry&) const = default;
};

// Format and options of a file. An image remembers all but the last two of the file that it came from.
struct tagKxlFormatInfo {
    enum Flags : uint32_t {
        preferStored = 0x1, // on save: what the image remembers wins over this record
        interlaced = 0x80,  // PNG, GIF
        animated = 0x100,   // came with frames or an alpha channel
        severalFrames = 0x200,
        optimized = 0x400, // JPEG: Huffman tables made for the picture
        progressive = 0x800,
        samePicture = 0x1000, // on save: it was only turned, so the date of its last change stays
        incomplete = 0x2000   // came from a damaged file, of which only a part could be read
    };
    // How the file holds its colours. To save greys, both modes of them are the same.
    enum ColorMode : int32_t {
        unknownColors,
        greyFromWhite, // 0 is white
        grey,
        palette,
        rgb,
        cmyk,
        yCbCr,
        lab,
        ituLab,
        logLuminance,
        logLuv
    };
    enum TiffCompression : int32_t { plain = 1, packBits = 2, lzw = 4, group4 = 16, jpeg = 32, deflate = 4096 };

    int32_t format = 0;    // a PictureFormat; 0 = none
    int32_t options = 1;   // TIFF: a TiffCompression
    double quality = 0;    // 1 to 100; anything else stands for the default quality
    int32_t colorMode = 0; // a ColorMode
    uint32_t flags = 0;
    int32_t subsampling = 0; // JPEG: 0 default, 1 = 2 x 1, 2 = 1 x 2, 3 = none
    int32_t reserved = 0;
};

// A stream of the caller's own. The callbacks get the record itself, whose handle is the caller's.
struct tagSTREAMCB {
    int (*read)(tagSTREAMCB* stream, void* buffer, int count);        // the bytes read, negative for an error
    int (*write)(tagSTREAMCB* stream, const void* buffer, int count); // the bytes written
    int (*seek)(tagSTREAMCB* stream, int64_t offset, int origin);     // origin as for fseek; negative for an error
    int64_t (*tell)(tagSTREAMCB* stream);
    void* handle;
};
