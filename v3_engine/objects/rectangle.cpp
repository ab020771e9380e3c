/*
 * Stores the corners' style and radius after the data of the box, and converts the rectangle to a
 * line or a transport record. The line has the same outline as the rectangle, while the record
 * gets the radius relative to the shortest side.
 */
#include "v3_engine/objects/rectangle.h"

#include <algorithm>
#include <cmath>

#include "v3_engine/base/archive.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/objects/polyline.h"

namespace {
const PersistentClass<CV3Rectangle> rectangles("rectangle");
}

void CV3Rectangle::Exchange(CV3Archive& archive, uint32_t version) {
    CV3BoxShape::Exchange(archive, version);
    archive.Value(style);
    archive.Lengths(radius);
}

void CV3Rectangle::SetCornerStyle(CornerStyle to, int32_t size, const CV3Place* undo) {
    FileUndo(undo, &CV3Rectangle::SetCornerStyle, style, radius);
    style = to;
    radius = size;
    Invalidate();
}

std::vector<std::shared_ptr<CV3Object>> CV3Rectangle::ConvertToCurves() const {
    return CV3Polyline::Create(GetOutline(GetCorners()), *this);
}

bool CV3Rectangle::ConvertToTransport(V3Conversion& to) const {
    const Frame& frame = GetCorners();
    double shortest = HUGE_VAL;
    for (size_t i = 0; i < frame.size(); ++i) {
        const POINT a = frame[i], b = frame[(i + 1) % frame.size()];
        shortest = std::min(shortest, std::hypot(double(b.x) - a.x, double(b.y) - a.y));
    }
    // The style is read from records without a check, so unknown values are sent as sharp corners.
    const bool isKnown = style >= CornerStyle::sharp && style <= CornerStyle::chamfered;
    RectangleBody body{uint32_t(isKnown ? style : CornerStyle::sharp)};
    // With a radius of 100 and a shortest side of 500 this is 0.4. From half the side on it stays
    // at 1.
    if (radius > 0) body.roundness = float(std::min(2.0 * radius / shortest, 1.0));
    return to.Put(makeShapeRecord(recordRectangle, to.Place(frame), body, to.StylesOf(*this).references()));
}
