// A source of pixels that is read row by row, from top to bottom. Filters for the pixels are sources that read another
// one.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/base/types.h"

class PixelRows {
public:
    virtual ~PixelRows() = default;
    virtual SIZE size() const = 0;
    virtual int pixelBytes() const { return 3; } // 3: red, green and blue; 1: an index or grey
    virtual const uint8_t* row(int y) = 0;       // valid until the next call
    // The number of rows in memory directly behind each other, beginning with the row that was read last.
    virtual int rowsFrom(int) const { return 1; }
};

// Scales by repeating and omitting pixels.
class ScaledRows : public PixelRows {
public:
    ScaledRows(PixelRows& source, SIZE wanted);
    SIZE size() const override { return wanted; }
    int pixelBytes() const override { return source.pixelBytes(); }
    const uint8_t* row(int y) override;

private:
    PixelRows& source;
    const SIZE wanted;
    int lastRow = -1; // the row of the source that was read last
    std::vector<uint8_t> pixels;
};

// Reduces: each pixel becomes the mean of the pixels that it replaces.
class AveragedRows : public PixelRows {
public:
    AveragedRows(PixelRows& source, SIZE wanted);
    SIZE size() const override { return wanted; }
    const uint8_t* row(int y) override;

private:
    PixelRows& source;
    const SIZE wanted;
    std::vector<int> columns; // the first source column of each pixel, and the end of the last one
    std::vector<uint64_t> sums;
    std::vector<uint8_t> pixels;
};
