// Rows of a picture that go on beyond its border, for filters that look at neighbours.
#pragma once

#include <vector>

#include "imaging/effects/image_view.h"

enum class Beyond { wrapped, nearest, zero };

class BorderedRows {
public:
    // The source may be a part of a larger picture, whose size then tells where the border is; a neighbour between the
    // two is taken from the part's opposite side.
    BorderedRows(const ImageView& source, int margin, Beyond beyond, int wholeWidth, int wholeHeight);
    BorderedRows(const ImageView& source, int margin, Beyond beyond)
        : BorderedRows(source, margin, beyond, source.w, source.h) {}

    // The samples side by side, with the margin before the first pixel. y goes from -margin to h - 1 + margin. A row
    // stays until one is asked for that lies 2 * margin + 1 further.
    const uint8_t* row(int y);

private:
    int placeOf(int position, int whole, int part) const;
    void fill(int y, uint8_t* out) const;

    const ImageView source;
    const int margin;
    const Beyond beyond;
    const int wholeHeight;
    std::vector<int> sides; // where the pixels of both margins come from; -1 is nowhere
    struct Row {
        int y;
        std::vector<uint8_t> samples;
    };
    std::vector<Row> rows;
};
