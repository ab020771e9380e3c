// Dithers greys to black and white. Every second row is processed from right to left.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/base/random.h"

class BilevelDither {
public:
    // kind: 2 Floyd-Steinberg, 3 Burkes, 4 random, 5 to 8 patterns, others without dithering.
    BilevelDither(int width, int kind);
    // Converts a row of greys to bits; 1 is white. `following` is the next row, or null at the end.
    void next(const uint8_t* row, const uint8_t* following, uint8_t* bits);

private:
    bool isWhite(int level, int x);
    void spread(int error, uint8_t* here, uint8_t* below, int step) const;

    const int width, kind;
    std::vector<uint8_t> pattern; // 16 x 16
    std::vector<uint8_t> current, under;
    Random random{23};
    int y = 0;
};
