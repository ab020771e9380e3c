// Small pictures for tests, and functions to read and write them with a single codec.
#pragma once

#include <cmath>
#include <string>

#include "imaging/core/codec.h"

#include <gtest/gtest.h>

// A smooth gradient with a different colour in each corner.
inline Pixels gradient(int width, int height) {
    const Pixels pixels = newPixels(width, height, 24);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            uint8_t* pixel = pixels->row(y) + x * 3;
            // Blue grows to the right, green grows downwards and red shrinks in both directions.
            // At x = 3 of width 4, blue is 191 and red has lost 95. Red loses less than 127 per
            // direction, so it can't wrap below 0.
            pixel[0] = uint8_t(255 * x / width);
            pixel[1] = uint8_t(255 * y / height);
            pixel[2] = uint8_t(255 - 127 * x / width - 127 * y / height);
        }
    return pixels;
}

// Returns the similarity in decibels; higher means more alike. The loops use the size of `a`, and
// the checks don't stop the function, so `b` must not be smaller. Pixels need at least 8 bits, or
// the count of bytes would be 0.
inline double psnr(const PixelMemory& a, const PixelMemory& b) {
    EXPECT_EQ(a.width, b.width);
    EXPECT_EQ(a.height, b.height);
    EXPECT_EQ(a.bitsPerPixel, b.bitsPerPixel);
    // Not 0, so that equal images give a very high number instead of a division by zero.
    double sum = 1e-9;
    for (int y = 0; y < a.height; ++y)
        for (int x = 0; x < a.width * a.bitsPerPixel / 8; ++x)
            sum += std::pow(a.row(y)[x] - b.row(y)[x], 2);
    // 65025 is 255 squared. If each byte differs by 1, the sum equals the number of bytes and the
    // result is about 48.1.
    return 10 * std::log10(65025.0 * a.width * a.height * (a.bitsPerPixel / 8) / sum);
}

inline std::vector<uint8_t> written(int format, HIMAGE image, tagKxlFormatInfo settings = {}) {
    settings.format = format;
    // The writer is called directly, so a missing quality is filled in here. The format must have
    // a writer, as the lookup isn't checked.
    if (settings.quality == 0) settings.quality = 90;
    MemoryStream stream;
    findCodec(format)->writer->write(stream, image, settings, Transfer(Transfer::save));
    return stream.take();
}

inline KblLoadRequest readBack(int format, std::span<const uint8_t> file,
                               uint32_t bits = requestAll | requestTransparency, int width = 0, int height = 0) {
    MemoryStream stream(file);
    KblLoadRequest request;
    request.request = bits;
    request.width = width;
    request.height = height;
    findCodec(format)->reader->read(stream, request, Transfer(Transfer::load));
    return request;
}

// The colour of a pixel as 0xRRGGBB; 0, 0 is the top left one.
inline uint32_t colorAt(HIMAGE image, int x, int y) {
    const ReadLock reading(image);
    const PixelMemory& pixels = reading.pixels();
    const uint8_t* row = pixels.row(y);
    if (pixels.bitsPerPixel >= 24) {
        const uint8_t* pixel = row + x * (pixels.bitsPerPixel / 8);
        return uint32_t(pixel[2] << 16 | pixel[1] << 8 | pixel[0]);
    }
    const int bits = pixels.bitsPerPixel;
    // For 4 bits, x = 2 reads byte 1 shifted by 4, its upper half, and x = 3 reads the same byte
    // shifted by 0. The mask removes the pixels to the left.
    const RGBQUAD& color = pixels.colors[size_t(row[x * bits / 8] >> (8 - bits - x * bits % 8) & ((1 << bits) - 1))];
    return uint32_t(color.rgbRed << 16 | color.rgbGreen << 8 | color.rgbBlue);
}
