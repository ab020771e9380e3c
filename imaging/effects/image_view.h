// Access to the samples of a picture, independent of how they are stored. All image processing works on views.
#pragma once

#include <cstddef>
#include <type_traits>

#include "platform/graphics/pixels.h"

struct ImageView {
    enum Type : uint8_t { byte, real };

    uint8_t* first = nullptr; // address of row 0
    ptrdiff_t strideY = 0;    // bytes from one row to the next; negative if the rows are stored in reverse order
    int stepX = 0;            // bytes from one pixel to the next
    int w = 0, h = 0;
    int channels = 0; // 1, or 3 in the order blue, green, red
    Type type = byte;

    template <typename Sample = uint8_t>
    Sample* row(int y) {
        return reinterpret_cast<Sample*>(first + strideY * y);
    }
    template <typename Sample = uint8_t>
    const Sample* row(int y) const {
        return reinterpret_cast<const Sample*>(first + strideY * y);
    }

    // Whether there are no unused bytes between the samples of a row.
    bool dense() const { return stepX == channels * (type == byte ? 1 : int(sizeof(float))); }

    ImageView flipped() const; // a view that starts at the last row
    ImageView part(int left, int top, int width, int height) const;
};

// Row 0 is the top of the picture. Supports 8, 24 and 32 bits; throws KxlError::unsupported for others.
ImageView viewOf(PixelMemory& pixels);
const ImageView viewOf(const PixelMemory& pixels);

// A plane of floats without padding.
ImageView viewOf(float* plane, int width, int height);

bool overlap(const ImageView& a, const ImageView& b);
