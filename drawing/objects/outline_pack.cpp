/*
 * Copies packed outlines into memory that a Pack owns, either from another Pack or from a record.
 * For a record, the block's size is checked against the given range before it is duplicated. Its
 * points are then limited through an unpacked view of the copy, and any quadratic curves are
 * converted last.
 */
#include "drawing/objects/outline_pack.h"

#include <algorithm>
#include <new>

#include "drawing/geometry/reach.h"

static bool hasQuadraticCurves(const tagMEGAPPLINE& outline) {
    return std::any_of(outline.begin(), outline.end(), [](const tagMEGAPLINE& line) {
        return std::any_of(line.flags, line.flags + line.count,
                           [](int32_t flag) { return flag == nodeQuadratic || flag == nodeQuadraticControl; });
    });
}

Pack copyOf(const Pack& pack) {
    Pack copy(mpplMegaPackDuplicate(pack.get()));
    if (!copy) throw std::bad_alloc();
    return copy;
}

Pack readPack(const tagVNXTRANSPORTHEADER& record, uint32_t start, uint32_t end) {
    mpplMegaPack head;
    // The order matters, since the subtraction is unsigned: with start 40 and end 36 it would wrap
    // to 4294967292, and nearly any size would pass.
    if (!readRecord(record, start, head) || start > end || head.size > end - start) return {};
    // Else the style references that follow it in the object's own record would be misaligned.
    if (head.size % 4 != 0) return {};
    const auto* block = reinterpret_cast<const char*>(&record) + start;
    Pack read(mpplMegaPackDuplicate(reinterpret_cast<const mpplMegaPack*>(block)));
    if (!read) return {};
    PackedOutline outline(read.get());
    for (const tagMEGAPLINE& line : *outline.get())
        std::transform(line.points, line.points + line.count, line.points, [](POINT p) { return withinReach(p); });
    if (hasQuadraticCurves(*outline.get())) {
        read.reset(mpplMegaPackReconvert(read.get()));
        if (!read) throw std::bad_alloc();
    }
    return read;
}
