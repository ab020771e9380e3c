// The samples of a picture as plain rows of pixels, whatever they lie in. Everything that computes pictures works on
// it.
#pragma once

#include <cstddef>
#include <type_traits>

#include "platform/graphics/pixels.h"

struct ImageView {
    enum Type : uint8_t { byte, real };

    uint8_t* first = nullptr; // of row 0
    ptrdiff_t strideY = 0;    // bytes from a row to the next; negative where the memory runs the other way
    int stepX = 0;            // bytes from a pixel to the next
    int w = 0, h = 0;
    int channels = 0; // 1, or 3: blue, green, red
    Type type = byte;

    template <typename Sample = uint8_t>
    Sample* row(int y) {
        return reinterpret_cast<Sample*>(first + strideY * y);
    }
    template <typename Sample = uint8_t>
    const Sample* row(int y) const {
        return reinterpret_cast<const Sample*>(first + strideY * y);
    }

    // A pixel touches channels of its stepX bytes; here the samples of a row lie side by side.
    bool dense() const { return stepX == channels * (type == byte ? 1 : int(sizeof(float))); }

    ImageView flipped() const; // the last row first
    ImageView part(int left, int top, int width, int height) const;
};

// Row 0 is the top of the picture. 8, 24 and 32 bits; others throw KxlError::unsupported.
ImageView viewOf(PixelMemory& pixels);
const ImageView viewOf(const PixelMemory& pixels);

// A plane of numbers without gaps.
ImageView viewOf(float* plane, int width, int height);

bool overlap(const ImageView& a, const ImageView& b);
