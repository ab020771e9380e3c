// Provides the rows of a picture with pixels beyond its border, for filters that read neighbouring pixels.
#pragma once

#include <vector>

#include "imaging/effects/image_view.h"

enum class Beyond { wrapped, nearest, zero };

class BorderedRows {
public:
    // The source may be a part of a larger picture; pixels beyond the border are then those beyond the border of the
    // whole picture. Where a neighbour is inside the whole picture but outside the part, the pixel at the opposite side
    // of the part is used.
    BorderedRows(const ImageView& source, int margin, Beyond beyond, int wholeWidth, int wholeHeight);
    BorderedRows(const ImageView& source, int margin, Beyond beyond)
        : BorderedRows(source, margin, beyond, source.w, source.h) {}

    // Returns the samples of a row, beginning with the left margin. y ranges from -margin to h - 1 + margin. The
    // pointer is valid until a row is requested that is 2 * margin + 1 rows away.
    const uint8_t* row(int y);

private:
    int placeOf(int position, int whole, int part) const;
    void fill(int y, uint8_t* out) const;

    const ImageView source;
    const int margin;
    const Beyond beyond;
    const int wholeHeight;
    std::vector<int> sides; // the source columns of the pixels in both margins; -1: they are 0
    struct Row {
        int y;
        std::vector<uint8_t> samples;
    };
    std::vector<Row> rows;
};
