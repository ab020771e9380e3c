// Block copies between bitmaps of any two depths.
#pragma once

#include <mutex>
#include <optional>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/ink.h"
#include "platform/graphics/region.h"

// Truth table of a ternary raster operation: bit 4 * pattern + 2 * source + old is the result.
using TernaryTable = uint8_t;
constexpr TernaryTable tableOf(DWORD rop) { return TernaryTable(rop >> 16); }
constexpr bool readsPattern(TernaryTable table) { return ((table >> 4 ^ table) & 0x0F) != 0; }
constexpr bool readsSource(TernaryTable table) { return ((table >> 2 ^ table) & 0x33) != 0; }
constexpr bool readsTarget(TernaryTable table) { return ((table >> 1 ^ table) & 0x55) != 0; }
// For operations without a source.
constexpr BinaryTable withoutSource(TernaryTable table) { return BinaryTable((table & 3) | (table >> 2 & 12)); }

struct BlockCopy {
    Bitmap source;
    RECT from; // may reach outside of the source: nothing is read or drawn there
    RECT to;
    bool mirrorX = false, mirrorY = false;
    TernaryTable table = 0xCC;
    std::optional<COLORREF> ones;         // a plain monochrome target: this colour becomes 1, all others 0
    int opacity = 255;                    // blending only
    std::recursive_mutex* lock = nullptr; // of the source
};

// The pattern is an ink made with R2_COPYPEN, needed by operations that read one.
void copyBlock(const Bitmap& target, const Region& clip, BlockCopy copy, const Ink* pattern);

// The source has 32 bits and colours multiplied by their alpha.
void blendBlock(const Bitmap& target, const Region& clip, BlockCopy copy);
