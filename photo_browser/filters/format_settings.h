// The format and the colours in which converted pictures are saved. Independent of windows, so that it can be used on
// any thread.
#pragma once

#include <string_view>

#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/owned_image.h"

struct OpacityRange {
    uint8_t least = 255, most = 255;
};
OpacityRange OpacityOf(HIMAGE image); // of all pixels; images may have an alpha without using it
constexpr uint8_t halfOpaque = 128;   // pixels below that are hidden in formats with a single transparent colour

constexpr int greyDepth = 35; // value of `depth` for 8 bits of grey; otherwise it is the number of bits

struct FormatSettings {
    int format = jpegFormat;
    int depth = 24;
    int palette = 0;   // 1: the standard palette, 0: one that fits the picture
    int dithering = 2; // a method of KblQuantize()

    bool interlaced = false; // for GIF and PNG; for TIFF: prepared for photographs
    bool progressive = false, optimized = false;
    int quality = KblGetDefaultJpegQuality();
    int sampling = 0; // chroma subsampling in a JPEG file, as in tagKxlFormatInfo
    int tiffCompression = tagKxlFormatInfo::plain;
    bool printColors = false;
    bool dropsData = false; // saves no metadata

    void Load(std::string_view section);
    void Save(std::string_view section) const;
    tagKxlFormatInfo GetRecord() const;
    void TakeRecord(const tagKxlFormatInfo& record); // the reverse; only the depth isn't in the record
    OwnedImage WithColors(HIMAGE source) const;      // returns a new image; empty if it failed

private:
    bool hasTransparentEntry() const; // whether one of the colours can be transparent; TIFF palettes have none
};
