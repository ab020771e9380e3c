// An outline in a single block of memory that can be copied, stored and sent. It contains offsets from its beginning
// instead of pointers.
//
//   mpplMegaPack | one tagMEGAPACKLINE for each polyline | all points | all node flags
//
// Integer and float outlines have the same layout, as their points have the same size.
#pragma once

#include <cstdint>
#include <memory>

#include "drawing/geometry/outline.h"

struct mpplMegaPack {
    uint32_t size = 0;   // size of the whole block in bytes
    uint32_t base = 0;   // always 0
    uint32_t lines = 16; // offset of the table of polylines
    int32_t count = 0;   // number of polylines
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

// Returns 0 if a number is negative or the size would exceed uint32_t.
int mpplMegaPackCalcSize(int lines, int points);
int mpplMegaPackCalcSizeFromMPPL(const tagMEGAPPLINE* outline);

// Allocates a block for the given numbers of polylines and points. Set the number of points of each polyline in order,
// from the first to the last; then fill in the points, through the table or a PackedOutline. Returns null if there
// would be no polylines or points.
mpplMegaPack* mpplMegaPackAlloc(int lines, int points);
// The same in memory of the caller, at least mpplMegaPackCalcSize() bytes. Returns the table.
tagMEGAPACKLINE* mpplMegaPackInit(mpplMegaPack* block, int lines, int points);
void mpplMegaPackAlloc_AssignPline(mpplMegaPack* block, int index, int count);
void mpplMegaPackAlloc_AssignPlineFromMPL(mpplMegaPack* block, int index, const tagMEGAPLINE* source);

mpplMegaPack* mpplMegaPackAllocFromMPPL(const tagMEGAPPLINE* outline);
void mpplMegaPackInitFromMPPL(mpplMegaPack* block, const tagMEGAPPLINE* outline, int copy);
mpplMegaPack* mpplMegaPackDuplicate(const mpplMegaPack* block);

// Returns the block if all its offsets and sizes are valid, else null. To be called once for each block from an
// untrusted source; `room` is the number of bytes that can be read.
mpplMegaPack* mpplMegaPackValidate(mpplMegaPack* block, uint32_t room = UINT32_MAX);

// Returns a new block in which cubic curves replace the quadratic ones.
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

// Presents a validated block as an outline. Points and flags are those of the block and may be changed; counts and
// closed flags are copies. Valid as long as the block isn't moved or freed.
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
    static constexpr int few = 4; // so many polylines need no allocation
    Line lines[few];
    std::unique_ptr<Line[]> many;
    Set outline;
};
using PackedOutline = BasicPackedOutline<tagMEGAPPLINE>;
using FPackedOutline = BasicPackedOutline<tagFMEGAPPLINE>;
