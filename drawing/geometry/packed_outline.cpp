/*
 * Stores an outline of several polylines in one contiguous block that refers to its parts by
 * offsets from its own start, so it can be copied or written out as plain bytes. The header is
 * followed by a table with an entry per polyline, then the points of all polylines, then their
 * flags. Building a block means initializing it for the total counts and then assigning the
 * polylines in ascending order, since each assignment places the arrays of the next one. Blocks
 * from elsewhere are validated before their offsets are followed. A further conversion rewrites
 * quadratic curves as cubic ones in a new block.
 */
#include "drawing/geometry/packed_outline.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <span>
#include <utility>

#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
// Both point types have the same size, so the templates below can copy either as raw bytes and
// share the offset calculations.
constexpr uint64_t pointSize = 8, flagSize = 4;
static_assert(sizeof(POINT) == pointSize && sizeof(tagFPOINT) == pointSize);

// The table directly follows the header. validate() rejects a block whose `lines` says otherwise,
// so that field needn't be read here.
tagMEGAPACKLINE* tableOf(mpplMegaPack* block) { return reinterpret_cast<tagMEGAPACKLINE*>(block + 1); }

// Returns 0 for a null outline or one whose block would exceed INT32_MAX bytes. The sum has 64
// bits because many valid counts can together exceed an int.
template <typename Set>
int sizeFor(const Set* outline) {
    if (!outline) return 0;
    int64_t points = 0;
    for (const auto& line : *outline)
        points += line.count;
    return points <= INT32_MAX ? mpplMegaPackCalcSize(outline->count, int(points)) : 0;
}

// Needs the offsets of this entry to be set already, by the initialization for index 0 or by
// assigning the previous index.
template <typename Line>
void assignFrom(mpplMegaPack* block, int index, const Line* source) {
    if (!block || !source || index < 0 || index >= block->count) return;
    mpplMegaPackAlloc_AssignPline(block, index, source->count);
    tagMEGAPACKLINE& line = tableOf(block)[index];
    line.closed = source->closed;
    // An empty polyline still gets its count and `closed`, but its source arrays aren't touched,
    // so they may be null.
    if (source->count <= 0) return;
    char* bytes = reinterpret_cast<char*>(block);
    std::memcpy(bytes + line.points, source->points, size_t(source->count) * pointSize);
    std::memcpy(bytes + line.flags, source->flags, size_t(source->count) * flagSize);
}

// The caller provides at least sizeFor(outline) bytes.
template <typename Set>
void initFrom(mpplMegaPack* block, const Set* outline) {
    if (!block || !outline) return;
    // Recovers the number of points from the size: 16 bytes for the header, 16 per polyline, 12
    // per point with its flag. For two polylines and 108 bytes this is (108 - 16 - 32) / 12 = 5.
    int points = (sizeFor(outline) - 16 - 16 * outline->count) / 12;
    mpplMegaPackInit(block, outline->count, points);
    for (int i = 0; i < outline->count; ++i)
        assignFrom(block, i, &outline->lines[i]);
}

// An outline without polylines gives a block with just a header, unlike mpplMegaPackAlloc, which
// returns null for it.
template <typename Set>
mpplMegaPack* allocFrom(const Set* outline) {
    int size = sizeFor(outline);
    auto* block = size > 0 ? static_cast<mpplMegaPack*>(std::malloc(size_t(size))) : nullptr;
    initFrom(block, outline);
    return block;
}

// Validates a block with arbitrary contents. Computes in 64 bits to avoid overflows.
bool validate(mpplMegaPack& block, uint32_t room) {
    // The room is compared first, so that the header is read only if it fits.
    if (room < sizeof block || block.size > room || block.count < 0) return false;
    const uint64_t dataStart = sizeof block + uint64_t(block.count) * sizeof(tagMEGAPACKLINE);
    if (dataStart > block.size) return false;
    const std::span table(tableOf(&block), size_t(block.count));
    // Older documents contain addresses instead of offsets. `base` is the former address of the block.
    if (const uint32_t base = std::exchange(block.base, 0)) {
        // Unsigned subtraction: an address below `base` wraps to a huge offset, which the checks
        // below reject. Because `base` was set to 0, validating the block again doesn't subtract
        // twice. With base 4096, 4112 becomes 16.
        block.lines -= base;
        for (tagMEGAPACKLINE& line : table) {
            line.points -= base;
            line.flags -= base;
        }
    }
    if (block.lines != sizeof block) return false;
    uint64_t used = dataStart; // the arrays mustn't overlap, else a small block could contain a huge outline
    auto inside = [&](uint32_t start, uint64_t bytes) {
        // Points and flags are accessed in place as 32-bit values, hence the alignment to 4.
        return start >= dataStart && start % 4 == 0 && start + bytes <= block.size;
    };
    for (const tagMEGAPACKLINE& line : table) {
        if (line.count < 0) return false;
        const uint64_t count = uint64_t(line.count);
        // Limits the total number of points by the block size, even if several entries refer to
        // the same array.
        used += count * (pointSize + flagSize);
        if (count > 0 && !(inside(line.points, count * pointSize) && inside(line.flags, count * flagSize)))
            return false;
    }
    return used <= block.size;
}

// A quadratic curve equals the cubic one whose control points lie two thirds of the way from each
// end to the quadratic control point. From 0 towards 30 this gives 20. Division truncates towards
// zero.
POINT third(POINT near, POINT control) {
    return {LONG((int64_t(near.x) + 2 * int64_t(control.x)) / 3), LONG((int64_t(near.y) + 2 * int64_t(control.y)) / 3)};
}

// Writes the polyline with cubic curves instead of quadratic ones. With null arrays it only counts the points.
int reconvertLine(const tagMEGAPLINE& line, POINT* points, int32_t* flags) {
    int written = 0;
    POINT last;
    auto add = [&](POINT point, int32_t flag) {
        if (points) {
            points[written] = point;
            flags[written] = flag;
        }
        ++written;
        last = point;
    };
    // The first and last points never count as control points. So a control point has a neighbour
    // on both sides, and `last` is set before it is used.
    auto isControl = [&](int i) { return i > 0 && i + 1 < line.count && line.flags[i] == nodeQuadraticControl; };
    for (int i = 0; i < line.count; ++i) {
        const POINT point = line.points[i];
        const int32_t flag = line.flags[i];
        if (!isControl(i)) {
            const bool quadratic = flag == nodeQuadratic || flag == nodeQuadraticControl;
            // The flag of a point on the curve tells what starts there, so a quadratic flag is
            // replaced according to the next point. Other flags are kept.
            add(point, !quadratic ? flag : isControl(i + 1) ? nodeCurve : i + 1 < line.count ? nodeLine : nodeEnd);
            continue;
        }
        const bool chained = isControl(i + 1); // the next point on the curve is halfway between two control points
        const POINT end = chained ? halfway(point, line.points[i + 1]) : line.points[i + 1];
        // Copied before the calls of add(), which change `last`.
        const POINT start = last;
        add(third(start, point), nodeControl1);
        add(third(end, point), nodeControl2);
        // Without chaining, the end is an existing point, which the next round adds with its own
        // flag.
        if (chained) add(end, nodeCurve);
    }
    return written;
}
} // namespace

// Returns 0 for negative counts or a result above INT32_MAX. Two polylines with five points need
// 16 + 32 + 60 = 108 bytes.
int mpplMegaPackCalcSize(int lines, int points) {
    if (lines < 0 || points < 0) return 0;
    return int((CheckedSize(16) + CheckedSize(16) * uint64_t(lines) + CheckedSize(12) * uint64_t(points))
                   .upTo(INT32_MAX)
                   .value_or(0));
}

int mpplMegaPackCalcSizeFromMPPL(const tagMEGAPPLINE* outline) { return sizeFor(outline); }

// Sets the offsets of the first entry only. For two polylines with five points, the points start
// at 48 and the flags at 48 + 40 = 88.
tagMEGAPACKLINE* mpplMegaPackInit(mpplMegaPack* block, int lines, int points) {
    if (!block) return nullptr;
    *block = {uint32_t(mpplMegaPackCalcSize(lines, points)), 0, sizeof(mpplMegaPack), lines};
    tagMEGAPACKLINE* table = tableOf(block);
    if (lines > 0) {
        std::fill_n(table, lines, tagMEGAPACKLINE{});
        table[0].points = uint32_t(16 + 16 * lines);
        table[0].flags = uint32_t(table[0].points + pointSize * uint64_t(points));
    }
    return table;
}

mpplMegaPack* mpplMegaPackAlloc(int lines, int points) {
    const int size = lines > 0 && points > 0 ? mpplMegaPackCalcSize(lines, points) : 0;
    // Initialized with zeros, since blocks are written to files.
    auto* block = size > 0 ? static_cast<mpplMegaPack*>(std::calloc(1, size_t(size))) : nullptr;
    mpplMegaPackInit(block, lines, points);
    return block;
}

// Continuing that example, a count of 3 for index 0 puts the second polyline's points at 72 and
// its flags at 100. Changing a count later moves only the next entry's offsets, not the ones after
// it or data already copied.
void mpplMegaPackAlloc_AssignPline(mpplMegaPack* block, int index, int count) {
    if (!block || index < 0 || index >= block->count) return;
    tagMEGAPACKLINE* line = tableOf(block) + index;
    line->count = count;
    // The last entry has no successor; writing one would overwrite the point data.
    if (index + 1 == block->count) return;
    line[1].points = uint32_t(line->points + pointSize * uint64_t(count));
    line[1].flags = uint32_t(line->flags + flagSize * uint64_t(count));
}

void mpplMegaPackAlloc_AssignPlineFromMPL(mpplMegaPack* block, int index, const tagMEGAPLINE* source) {
    assignFrom(block, index, source);
}

mpplMegaPack* mpplMegaPackAllocFromMPPL(const tagMEGAPPLINE* outline) { return allocFrom(outline); }

// The last parameter is ignored; the number of points is taken from the outline.
void mpplMegaPackInitFromMPPL(mpplMegaPack* block, const tagMEGAPPLINE* outline, int) { initFrom(block, outline); }

mpplMegaPack* mpplMegaPackDuplicate(const mpplMegaPack* block) {
    if (!block || block->size < sizeof *block) return nullptr;
    auto* copy = static_cast<mpplMegaPack*>(std::malloc(block->size));
    if (!copy) return nullptr;
    std::memcpy(static_cast<void*>(copy), block, block->size);
    // Validates the copy, since validation may convert addresses to offsets and the source is
    // const.
    if (validate(*copy, copy->size)) return copy;
    std::free(copy);
    return nullptr;
}

// Works in place and returns the same block, or null if it is rejected. Even a rejected block may
// have been changed by the conversion of its addresses.
mpplMegaPack* mpplMegaPackValidate(mpplMegaPack* block, uint32_t room) {
    return block && validate(*block, room) ? block : nullptr;
}

mpplMegaPack* mpplMegaPackReconvert(mpplMegaPack* block) {
    return exported([&]() -> mpplMegaPack* {
        if (!mpplMegaPackValidate(block)) return nullptr;
        PackedOutline input(block);
        // The first pass adds up the points, because the flags start after all points and their
        // place depends on the total. An outline without points gives null.
        int64_t points = 0;
        for (const tagMEGAPLINE& line : *input.get())
            points += reconvertLine(line, nullptr, nullptr);
        mpplMegaPack* result = points <= INT32_MAX ? mpplMegaPackAlloc(input->count, int(points)) : nullptr;
        if (!result) return nullptr;
        for (int i = 0; i < input->count; ++i) {
            const tagMEGAPLINE& line = input->lines[i];
            // Must precede the writing: it also sets the offsets used in the next round.
            mpplMegaPackAlloc_AssignPline(result, i, reconvertLine(line, nullptr, nullptr));
            tagMEGAPACKLINE& target = tableOf(result)[i];
            target.closed = line.closed;
            char* bytes = reinterpret_cast<char*>(result);
            reconvertLine(line, reinterpret_cast<POINT*>(bytes + target.points),
                          reinterpret_cast<int32_t*>(bytes + target.flags));
        }
        return result;
    });
}

void mpplMegaPackFree(void* block) { std::free(block); }

// The functions for the other point type use the same layout and code; only those that read an
// outline differ in its type.
int fmpplFMegaPackCalcSize(int lines, int points) { return mpplMegaPackCalcSize(lines, points); }
int fmpplFMegaPackCalcSizeFromFMPPL(const tagFMEGAPPLINE* outline) { return sizeFor(outline); }
mpplMegaPack* fmpplFMegaPackAlloc(int lines, int points) { return mpplMegaPackAlloc(lines, points); }
tagMEGAPACKLINE* fmpplFMegaPackInit(mpplMegaPack* block, int lines, int points) {
    return mpplMegaPackInit(block, lines, points);
}
void fmpplFMegaPackAlloc_AssignPline(mpplMegaPack* block, int index, int count) {
    mpplMegaPackAlloc_AssignPline(block, index, count);
}
void fmpplFMegaPackAlloc_AssignPlineFromFMPL(mpplMegaPack* block, int index, const tagFMEGAPLINE* source) {
    assignFrom(block, index, source);
}
mpplMegaPack* fmpplFMegaPackAllocFromFMPPL(const tagFMEGAPPLINE* outline) { return allocFrom(outline); }
void fmpplFMegaPackInitFromFMPPL(mpplMegaPack* block, const tagFMEGAPPLINE* outline, int) { initFrom(block, outline); }
mpplMegaPack* fmpplFMegaPackDuplicate(const mpplMegaPack* block) { return mpplMegaPackDuplicate(block); }
mpplMegaPack* fmpplFMegaPackValidate(mpplMegaPack* block, uint32_t room) { return mpplMegaPackValidate(block, room); }
void fmpplFMegaPackFree(void* block) { std::free(block); }
