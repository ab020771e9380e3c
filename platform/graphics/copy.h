// Block copies between bitmaps of any depths.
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
// The table of an operation that ignores the source.
constexpr BinaryTable withoutSource(TernaryTable table) { return BinaryTable((table & 3) | (table >> 2 & 12)); }

struct BlockCopy {
    Bitmap source;
    RECT from; // where it reaches outside of the source, nothing is drawn
    RECT to;
    bool mirrorX = false, mirrorY = false;
    TernaryTable table = 0xCC;
    std::optional<COLORREF> ones;         // for plain monochrome targets: pixels of this colour become 1, all others 0
    int opacity = 255;                    // only for blendBlock()
    std::recursive_mutex* lock = nullptr; // guards the source's pixels
};

// `pattern` is needed only for operations that use one. It must be made with R2_COPYPEN.
void copyBlock(const Bitmap& target, const Region& clip, BlockCopy copy, const Ink* pattern);

// The source must have 32 bits per pixel and premultiplied alpha.
void blendBlock(const Bitmap& target, const Region& clip, BlockCopy copy);
