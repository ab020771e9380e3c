// Structures and callbacks for callers of the imaging library.
#pragma once

#include "platform/base/types.h"

using KblYield = void (*)();                                  // called repeatedly during long operations
using KblProgress = int (*)(int done, int total, void* user); // the return value is ignored

// Selects transparent pixels of an image, which can have up to 10 such entries.
struct KblTransparencyEntry {
    enum Kind : int32_t { color, index, region };
    int32_t red = 0, green = 0;
    int32_t blue = 0;      // for the kind `index`: the palette index
    int32_t tolerance = 0; // for each channel
    int32_t kind = color;  // region: the pixels that a flood fill from the seed point reaches
    int32_t seedX = -1, seedY = -1;
    bool operator==(const KblTransparencyEntry&) const = default;
};

// The format and options of a file. Images keep all members except the last two from the file that they were loaded
// from.
struct tagKxlFormatInfo {
    enum Flags : uint32_t {
        preferStored = 0x1, // when saving: the format that the image has kept takes precedence over this record
        interlaced = 0x80,  // PNG, GIF; for TIFF: the compression is prepared for photographs
        animated = 0x100,   // the file had frames or an alpha channel
        severalFrames = 0x200,
        optimized = 0x400, // JPEG: with Huffman tables optimised for the picture
        progressive = 0x800,
        samePicture = 0x1000, // when saving: the picture was only turned, so the date of its last change stays
        incomplete = 0x2000   // the file was damaged, and only a part of it could be loaded
    };
    // The colour space of the file. For saving, both grey modes have the same effect.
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
    double quality = 0;    // 1 to 100; other values mean the default quality
    int32_t colorMode = 0; // a ColorMode
    uint32_t flags = 0;
    int32_t subsampling = 0; // JPEG: 0 default, 1 = 2 x 1, 2 = 1 x 2, 3 = none
    int32_t reserved = 0;
};

// A stream that the caller implements. The callbacks receive this record; `handle` is for the caller's own use.
struct tagSTREAMCB {
    int (*read)(tagSTREAMCB* stream, void* buffer, int count);        // returns the bytes read, negative after an error
    int (*write)(tagSTREAMCB* stream, const void* buffer, int count); // returns the bytes written
    // `origin` as for fseek(); returns a negative number after an error.
    int (*seek)(tagSTREAMCB* stream, int64_t offset, int origin);
    int64_t (*tell)(tagSTREAMCB* stream);
    void* handle;
};
