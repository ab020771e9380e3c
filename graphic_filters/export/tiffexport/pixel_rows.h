// A picture whose rows can be asked for, from top to bottom. Stages that change it stand one behind the other.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/base/types.h"

class PixelRows {
public:
    virtual ~PixelRows() = default;
    virtual SIZE size() const = 0;
    virtual int pixelBytes() const { return 3; }  // red, green and blue; 1: an index or gray
    virtual const uint8_t* row(int y) = 0;        // until the next call
    virtual int rowsFrom(int) const { return 1; } // that lie behind each other, the last one asked for among them
};

// Repeats or leaves out pixels.
class ScaledRows : public PixelRows {
public:
    ScaledRows(PixelRows& source, SIZE wanted);
    SIZE size() const override { return wanted; }
    int pixelBytes() const override { return source.pixelBytes(); }
    const uint8_t* row(int y) override;

private:
    PixelRows& source;
    const SIZE wanted;
    int lastRow = -1; // of the source
    std::vector<uint8_t> pixels;
};

// Smaller, each pixel the mean of those that it stands for.
class AveragedRows : public PixelRows {
public:
    AveragedRows(PixelRows& source, SIZE wanted);
    SIZE size() const override { return wanted; }
    const uint8_t* row(int y) override;

private:
    PixelRows& source;
    const SIZE wanted;
    std::vector<int> columns; // where each pixel begins in the source, and where the last one ends
    std::vector<uint64_t> sums;
    std::vector<uint8_t> pixels;
};
