// The rows of an image header as colours, indices and greys, whatever its planes are. Rows count as they lie in memory.
#pragma once

#include "imaging/effects/image_header.h"
#include "platform/graphics/pixels.h"

enum class HeaderKind { unknown, bits, indexed, grey, colors };

class HeaderRows {
public:
    explicit HeaderRows(tagKblImageHeader& header);
    HeaderKind kind() const { return what; }

    void colors(int y, uint8_t* out) const;  // blue, green, red
    void samples(int y, uint8_t* out) const; // indices, levels or bits, one a byte
    bool mayHide() const { return mask || (what != HeaderKind::colors && header.transparentIndex >= 0); }
    void addHidden(int y, uint8_t* hidden) const; // sets it for transparent pixels

    void putColors(int y, const uint8_t* colors);
    void putSamples(int y, const uint8_t* samples);
    void putHidden(int y, const uint8_t* hidden); // into the mask, when there is one
    void becomeGrey();                            // its samples are levels from now on

private:
    KblPlane* find(int kind) const;
    uint8_t* rowOf(const KblPlane& plane, int y) const { return plane.first + ptrdiff_t(plane.rowStride) * y; }

    tagKblImageHeader& header;
    KblPlane *blue, *green, *red, *index, *mask;
    HeaderKind what = HeaderKind::unknown;
    RGBQUAD palette[256];
};
