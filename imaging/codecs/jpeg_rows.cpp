/*
 * Prepares the library's output and decodes rows into pixels. setOutput() has to run before
 * decompression starts, since the colour space it chooses decides the path in decodeRows(): greys
 * and BGR go straight into the pixels, up to eight rows per call, while inks pass through a buffer
 * row by row.
 */
#include "imaging/codecs/jpeg_rows.h"

#include <algorithm>
#include <vector>

// JPEG files store inverted inks: 255 is no ink.
static void convertInks(const uint8_t* inks, uint8_t* out, int width) {
    // An ink of 200 with a black of 100 gives 200 + 100 - 255 = 45.
    for (int x = 0; x < width; ++x, inks += 4, out += 3)
        for (int i = 0; i < 3; ++i)
            out[2 - i] = uint8_t(std::max(0, inks[i] + inks[3] - 255));
}

void setOutput(jpeg_decompress_struct& info, unsigned scale) {
    info.scale_num = 1;
    info.scale_denom = scale;
    info.dct_method = JDCT_FLOAT;
    info.do_fancy_upsampling = FALSE; // it uses the rows above and below, so bands couldn't be decoded separately
    info.do_block_smoothing = FALSE;
    const bool inks = info.jpeg_color_space == JCS_CMYK || info.jpeg_color_space == JCS_YCCK;
    info.out_color_space = info.jpeg_color_space == JCS_GRAYSCALE ? JCS_GRAYSCALE : inks ? JCS_CMYK : JCS_EXT_BGR;
}

void decodeRows(JpegDecoder& jpeg, PixelMemory& pixels, int top, int bottom) {
    const bool inks = jpeg.info.out_color_space == JCS_CMYK;
    std::vector<uint8_t> inkRow(inks ? size_t(pixels.width) * 4 : 0);
    for (int y = top; y < bottom;) {
        JSAMPROW rows[8];
        const int count = inks ? 1 : std::min(8, bottom - y);
        for (int i = 0; i < count; ++i)
            rows[i] = inks ? inkRow.data() : pixels.row(y + i);
        JDIMENSION done = 0;
        jpeg.errors.run([&] { done = jpeg_read_scanlines(&jpeg.info, rows, JDIMENSION(count)); });
        // Without this, y would stay the same and the loop would never end.
        if (done == 0) throw KxlError::failed;
        if (inks) convertInks(inkRow.data(), pixels.row(y), pixels.width);
        y += int(done);
    }
}
