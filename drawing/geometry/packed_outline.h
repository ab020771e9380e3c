// An outline in one block of bytes that can be copied, stored and sent. Places in it are offsets from its start.
//
//   mpplMegaPack | one tagMEGAPACKLINE for each polyline | all points | all node flags
//
// The arrays of a float outline have the same size, so both kinds share one layout.
#pragma once

#include <cstdint>
#include <memory>

#include "drawing/geometry/outline.h"

struct mpplMegaPack {
    uint32_t size = 0;   // of the whole block in bytes
    uint32_t base = 0;   // always 0
    uint32_t lines = 16; // where the table of polylines starts
    int32_t count = 0;   // of polylines
};
static_assert(sizeof(mpplMegaPack) == 16);

struct tagMEGAPACKLINE {
    uint32_t points = 0;
    uint32_t flags = 0;
    int32_t count = 0;
    int32_t closed = 0;
};
static_assert(sizeof(tagMEGAPACKLINE) == 16);

#pragma GCC visibility push(default)
extern "C" {

// 0 when the numbers are negative or the block would be too large for its own size field.
int mpplMegaPackCalcSize(int lines, int points);
int mpplMegaPackCalcSizeFromMPPL(const tagMEGAPPLINE* outline);

// A block for so many polylines and points. Give the polylines their point counts in order, from the first to the
// last; then fill them, through the table or a PackedOutline. Null for 0 polylines or points.
mpplMegaPack* mpplMegaPackAlloc(int lines, int points);
// The same in the caller's memory of at least mpplMegaPackCalcSize bytes; gives the table.
tagMEGAPACKLINE* mpplMegaPackInit(mpplMegaPack* block, int lines, int points);
void mpplMegaPackAlloc_AssignPline(mpplMegaPack* block, int index, int count);
void mpplMegaPackAlloc_AssignPlineFromMPL(mpplMegaPack* block, int index, const tagMEGAPLINE* source);

mpplMegaPack* mpplMegaPackAllocFromMPPL(const tagMEGAPPLINE* outline);
void mpplMegaPackInitFromMPPL(mpplMegaPack* block, const tagMEGAPPLINE* outline, int copy);
mpplMegaPack* mpplMegaPackDuplicate(const mpplMegaPack* block);

// The block itself when everything that it names lies inside it, else null. Ask once for each block that comes from
// outside, and give the bytes that are really there.
mpplMegaPack* mpplMegaPackValidate(mpplMegaPack* block, uint32_t room = UINT32_MAX);

// A new block with cubic curves in place of quadratic ones.
mpplMegaPack* mpplMegaPackReconvert(mpplMegaPack* block);

void mpplMegaPackFree(void* block);

int fmpplFMegaPackCalcSize(int lines, int points);
int fmpplFMegaPackCalcSizeFromFMPPL(const tagFMEGAPPLINE* outline);
mpplMegaPack* fmpplFMegaPackAlloc(int lines, int points);
tagMEGAPACKLINE* fmpplFMegaPackInit(mpplMegaPack* block, int lines, int points);
void fmpplFMegaPackAlloc_AssignPline(mpplMegaPack* block, int index, int count);
void fmpplFMegaPackAlloc_AssignPlineFromFMPL(mpplMegaPack* block, int index, const tagFMEGAPLINE* source);
mpplMegaPack* fmpplFMegaPackAllocFromFMPPL(const tagFMEGAPPLINE* outline);
void fmpplFMegaPackInitFromFMPPL(mpplMegaPack* block, const tagFMEGAPPLINE* outline, int copy);
mpplMegaPack* fmpplFMegaPackDuplicate(const mpplMegaPack* block);
mpplMegaPack* fmpplFMegaPackValidate(mpplMegaPack* block, uint32_t room = UINT32_MAX);
void fmpplFMegaPackFree(void* block);

} // extern "C"
#pragma GCC visibility pop

// Shows a validated block to every function that takes an outline. Points and flags are the block's own and may be
// changed; counts and closed marks are copies. Valid while the block stays where it is.
template <typename Set>
class BasicPackedOutline {
public:
    using Line = typename Set::Line;
    explicit BasicPackedOutline(const mpplMegaPack* block) {
        if (!block || block->count <= 0) return;
        auto* bytes = reinterpret_cast<char*>(const_cast<mpplMegaPack*>(block));
        auto* table = reinterpret_cast<const tagMEGAPACKLINE*>(bytes + block->lines);
        if (block->count > few) many = std::make_unique<Line[]>(size_t(block->count));
        outline = {many ? many.get() : lines, block->count};
        for (Line& line : outline) {
            line = {reinterpret_cast<typename Line::Point*>(bytes + table->points),
                    reinterpret_cast<int32_t*>(bytes + table->flags), table->count, table->closed};
            ++table;
        }
    }
    BasicPackedOutline(const BasicPackedOutline&) = delete;
    BasicPackedOutline& operator=(const BasicPackedOutline&) = delete;

    Set* get() { return &outline; }
    operator Set*() { return &outline; }
    Set* operator->() { return &outline; }

private:
    static constexpr int few = 4; // most outlines need no allocation
    Line lines[few];
    std::unique_ptr<Line[]> many;
    Set outline;
};
using PackedOutline = BasicPackedOutline<tagMEGAPPLINE>;
using FPackedOutline = BasicPackedOutline<tagFMEGAPPLINE>;
