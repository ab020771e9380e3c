// How finely a JPEG file keeps its picture. A picture that was decoded and is written in the same way again loses
// almost nothing.
#pragma once

#include <array>

#include "imaging/codecs/announced_pictures.h"
#include "imaging/core/codec.h"

struct JpegCoding {
    std::array<unsigned, 64> light, colors; // the steps of the coefficients, row by row
    int across = 1, down = 1;               // pixels that share a colour
    void exchange();                        // for a picture that lies on its side now
};

JpegCoding readJpegCoding(ByteStream& jpeg); // from its beginning
void writeJpeg(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings, const JpegCoding& coding,
               const Transfer& transfer, Behind behind); // which the caller writes
