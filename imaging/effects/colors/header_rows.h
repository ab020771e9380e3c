// Reads and writes the rows of an image header as colours, indices or greys, independently of its planes. Rows are
// numbered in the order of the memory.
#pragma once

#include "imaging/effects/image_header.h"
#include "platform/graphics/pixels.h"

enum class HeaderKind { unknown, bits, indexed, grey, colors };

class HeaderRows {
public:
    explicit HeaderRows(tagKblImageHeader& header);
    HeaderKind kind() const { return what; }

    void colors(int y, uint8_t* out) const;  // blue, green, red
    void samples(int y, uint8_t* out) const; // indices, levels or bits, one per byte
    bool mayHide() const { return mask || (what != HeaderKind::colors && header.transparentIndex >= 0); }
    void addHidden(int y, uint8_t* hidden) const; // sets hidden[x] for transparent pixels, and leaves the others

    void putColors(int y, const uint8_t* colors);
    void putSamples(int y, const uint8_t* samples);
    void putHidden(int y, const uint8_t* hidden); // writes the mask, if there is one
    void becomeGrey();                            // from now on, the samples are treated as grey levels

private:
    KblPlane* find(int kind) const;
    uint8_t* rowOf(const KblPlane& plane, int y) const { return plane.first + ptrdiff_t(plane.rowStride) * y; }

    tagKblImageHeader& header;
    KblPlane *blue, *green, *red, *index, *mask;
    HeaderKind what = HeaderKind::unknown;
    RGBQUAD palette[256];
};
