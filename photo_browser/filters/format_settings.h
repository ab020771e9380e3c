// In which format converted pictures are saved, and with which colours. Values without a window, so that pictures are
// made with them on any thread.
#pragma once

#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/owned_image.h"

constexpr int greyDepth = 35; // 8 bits, all grey; else a depth is its number of bits

struct FormatSettings {
    int format = jpegFormat;
    int depth = 24;
    int palette = 0;   // 1: the usual colours, else those that fit the picture
    int dithering = 2; // as KblQuantize() counts it

    bool interlaced = false; // GIF and PNG; TIFF: prepared for photographs
    bool progressive = false, optimized = false;
    int quality = KblGetDefaultJpegQuality();
    int sampling = 0; // of the colours in a JPEG file, as in tagKxlFormatInfo
    int tiffCompression = tagKxlFormatInfo::plain;
    bool printColors = false;
    bool dropsData = false; // all but the picture

    void Load();
    void Save() const;
    tagKxlFormatInfo GetRecord() const;
    OwnedImage WithColors(HIMAGE source) const; // a new image; empty: it failed
};
