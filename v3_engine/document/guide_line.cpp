/*
 * Stores guide lines, moves them, draws them and finds them under a point. A line has one
 * coordinate across its direction, `position`, and two along it, `from` and `to`; isHorizontal
 * decides which of x and y is which, so nearly every method begins by choosing the axis. The ends
 * count only while isLimited is set.
 */
#include "v3_engine/document/guide_line.h"

#include <algorithm>
#include <cstdlib>

#include "drawing/document/dotted_lines.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/geometry/mapper.h"

namespace {
const PersistentClass<CV3GuideBase> bases("guide");
const PersistentClass<CV3GuideLine> lines("guide line");
} // namespace

void CV3GuideBase::Exchange(CV3Archive& archive, uint32_t) {
    // The value still has to be passed over, or the flags after it would be read from the wrong
    // place.
    archive.Unused(); // formerly the address of an object
    archive.Flag(isFixed);
    archive.Flag(isHighlighted);
}

CV3GuideLine::CV3GuideLine(bool horizontal, LONG position, LONG from, LONG to)
    : isLimited(true) {
    // isLimited is already true here; otherwise Set() would ignore the ends.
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
    // Only the part of the move across the line changes its position; the rest shifts the ends. A
    // horizontal line at 100 from 0 to 50, moved by (5, 10), is placed at 110 from 5 to 55. The
    // line itself stays unchanged.
    const LONG across = isHorizontal ? moved.y : moved.x, along = isHorizontal ? moved.x : moved.y;
    return {(isLimited ? Placement::limited : 0) + (isHorizontal ? Placement::horizontal : 0), position + across,
            from + along, to + along};
}

bool CV3GuideLine::SnapTest(POINT point, POINT& snapped, POINT& distance, LONG tolerance) const {
    const LONG POINT::*axis = isHorizontal ? &POINT::y : &POINT::x;
    // In 64 bits, since the difference of two LONGs can overflow.
    const int64_t apart = std::abs(int64_t(point.*axis) - position);
    if (apart >= tolerance || apart >= distance.*axis) return false;
    (isHorizontal ? distance.y : distance.x) = LONG(apart);
    (isHorizontal ? snapped.y : snapped.x) = position;
    return true;
}

void CV3GuideLine::Draw(HDC dc, const CV3Mapper& mapper, const RECT& clip, bool highlight) const {
    const bool isSeen =
        isHorizontal ? position > clip.top && position < clip.bottom : position > clip.left && position < clip.right;
    if (!isSeen) return;
    constexpr int spacing = 2;
    // Second row: limited lines; second column: highlighted ones.
    constexpr COLORREF colors[2][2] = {{0xFF0000, 0x00FF00}, {0xC0C0C0, 0xC000C0}};
    // The flags serve as indices 0 and 1. COLORREF has blue in its high byte, so a plain unlimited
    // line is blue, and green when highlighted.
    const COLORREF color = colors[isLimited][isHighlighted || highlight];
    // The lower limit in end() is rounded to the dot spacing: with a left edge of 5, a line that
    // begins further left starts at pixel 4.
    const RECT& device = mapper.GetDeviceRect();
    // Only the visible part, since a document is much larger than a window.
    const auto end = [&](LONG pixel, LONG low, LONG high) { return std::clamp(pixel, low - low % spacing, high); };
    if (isHorizontal) {
        const LONG first = isLimited ? end(mapper.DocToDeviceX(from), device.left, device.right) : device.left;
        const LONG last = isLimited ? end(mapper.DocToDeviceX(to), device.left, device.right) : device.right;
        HorizontalDottedLine(dc, first, last, mapper.DocToDeviceY(position), spacing, color);
    } else {
        const LONG first = isLimited ? end(mapper.DocToDeviceY(from), device.top, device.bottom) : device.top;
        const LONG last = isLimited ? end(mapper.DocToDeviceY(to), device.top, device.bottom) : device.bottom;
        VerticalDottedLine(dc, first, last, mapper.DocToDeviceX(position), spacing, color);
    }
}

std::optional<LONG> CV3GuideLine::HitDistance(POINT point, const CV3Mapper& mapper) const {
    constexpr int reach = 3; // pixels
    const int64_t away = std::abs(int64_t(isHorizontal ? point.y : point.x) - position);
    // The reach is fixed in pixels, so it covers less of the document the further the view is
    // zoomed in.
    if (isFixed || away >= (isHorizontal ? mapper.DeviceToDocLengthY(reach) : mapper.DeviceToDocLengthX(reach)))
        return std::nullopt;
    return LONG(away);
}
