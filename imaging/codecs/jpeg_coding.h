// The quantisation and subsampling of a JPEG file. A decoded picture that is saved again with the same settings loses
// almost nothing.
#pragma once

#include <array>

#include "imaging/codecs/announced_pictures.h"
#include "imaging/core/codec.h"

struct JpegCoding {
    std::array<unsigned, 64> light, colors; // the quantisation tables of luminance and colours, row by row
    int across = 1, down = 1;               // the size of the block of pixels that share a colour
    void exchange();                        // swaps rows and columns, for a picture that was turned by a quarter
};

JpegCoding readJpegCoding(ByteStream& jpeg); // the stream must be at the beginning of the file
void writeJpeg(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings, const JpegCoding& coding,
               const Transfer& transfer, Behind behind); // behind: the data that the caller appends to the picture
