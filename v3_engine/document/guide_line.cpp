#include "v3_engine/document/guide_line.h"

#include <cstdlib>

#include "v3_engine/base/archive.h"

namespace {
const PersistentClass<CV3GuideBase> bases("guide");
const PersistentClass<CV3GuideLine> lines("guide line");
} // namespace

void CV3GuideBase::Exchange(CV3Archive& archive, uint32_t) {
    archive.Unused(); // once the address of an object
    archive.Flag(isFixed);
    archive.Flag(isHighlighted);
}

CV3GuideLine::CV3GuideLine(bool horizontal, LONG position, LONG from, LONG to)
    : isLimited(true) {
    Set(horizontal, position, from, to);
}

void CV3GuideLine::Exchange(CV3Archive& archive, uint32_t version) {
    CV3GuideBase::Exchange(archive, version);
    archive.Flag(isLimited);
    archive.Flag(isHorizontal);
    archive.Lengths(position, from, to);
}

void CV3GuideLine::Set(bool horizontal, LONG at, LONG first, LONG last) {
    isHorizontal = horizontal;
    position = at;
    if (!isLimited) return;
    from = first;
    to = last;
}

CV3GuideLine::Placement CV3GuideLine::GetPlacement(POINT moved) const {
    const LONG across = isHorizontal ? moved.y : moved.x, along = isHorizontal ? moved.x : moved.y;
    return {(isLimited ? Placement::limited : 0) + (isHorizontal ? Placement::horizontal : 0), position + across,
            from + along, to + along};
}

bool CV3GuideLine::SnapTest(POINT point, POINT& snapped, POINT& distance, LONG tolerance) const {
    const LONG POINT::*axis = isHorizontal ? &POINT::y : &POINT::x;
    const int64_t apart = std::abs(int64_t(point.*axis) - position);
    if (apart >= tolerance || apart >= distance.*axis) return false;
    (isHorizontal ? distance.y : distance.x) = LONG(apart);
    (isHorizontal ? snapped.y : snapped.x) = position;
    return true;
}
