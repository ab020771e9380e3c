#include "v3_engine/objects/ellipse.h"

#include <cmath>
#include <numbers>

#include "platform/geometry/plane.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/objects/polyline.h"

namespace {
const PersistentClass<CV3Ellipse> ellipses("ellipse");
}

void CV3Ellipse::Exchange(CV3Archive& archive, uint32_t version) {
    CV3BoxShape::Exchange(archive, version);
    archive.Values(arc.angle1, arc.angle2);
    archive.Flag(arc.isSlice);
}

void CV3Ellipse::SetArc(const Arc& to, const CV3Place* undo) {
    FileUndo(undo, &CV3Ellipse::SetArc, arc);
    arc = to;
    Invalidate();
}

void CV3Ellipse::ReadGeometry(Geometry& geometry) const {
    CV3BoxShape::ReadGeometry(geometry);
    geometry.degrees.push_back(int32_t(arc.angle1));
    geometry.degrees.push_back(int32_t(arc.angle2));
}
void CV3Ellipse::WriteGeometry(const Geometry& geometry) {
    CV3BoxShape::WriteGeometry(geometry);
    arc.angle1 = uint32_t(geometry.degrees[Geometry::ownDegrees]);
    arc.angle2 = uint32_t(geometry.degrees[Geometry::ownDegrees + 1]);
}

std::vector<std::shared_ptr<CV3Object>> CV3Ellipse::ConvertToCurves() const {
    return CV3Polyline::Create(GetPart(), *this);
}
std::vector<POINT> CV3Ellipse::BuildPath() const { return flattened(GetPart().nodes); }

namespace {
// The drawing library counts angles from the middle of the second side towards that of the first. Each quarter is a
// right angle, whatever the proportions and the slant of the frame are.
double degreesInFrame(const Frame& frame, uint32_t degrees) {
    const double direction = degrees % 360 * std::numbers::pi / 180, x = std::cos(direction), y = -std::sin(direction);
    const POINT center = halfway(frame[0], frame[2]), across = halfway(frame[1], frame[2]),
                up = halfway(frame[0], frame[1]);
    const double acrossX = across.x - center.x, acrossY = across.y - center.y;
    const double upX = up.x - center.x, upY = up.y - center.y;
    const double area = acrossX * upY - acrossY * upX;
    if (area == 0) return degrees % 360;
    return std::atan2((acrossX * y - acrossY * x) / area, (x * upY - y * upX) / area) * 180 / std::numbers::pi;
}
} // namespace

bool CV3Ellipse::ConvertToTransport(V3Conversion& to) const {
    CV3Pen pen = GetPen();
    if (HasLineEnds()) std::swap(pen.startArrow, pen.endArrow); // the drawing library runs along the arc backwards
    CV3Shadow shadow = GetShadow();
    if (IsPart() && shadow.kind == CV3Shadow::percent) {
        // The drawing library measures the visible part.
        const POINT offset = shadow.GetOffset(GetShapeBounds());
        shadow.kind = CV3Shadow::units;
        shadow.offsetX = offset.x;
        shadow.offsetY = offset.y;
    }
    return to.Put(makeShapeRecord(recordEllipse, to.Place(GetCorners()), GetTransportBody(),
                                  to.StylesOf(*this, pen, shadow).references()));
}

// Arcs of the drawing library have whole degrees, and two equal ones mean the whole ellipse. Slices that would have no
// width there get one degree.
EllipseBody CV3Ellipse::GetTransportBody() const {
    const double start = degreesInFrame(GetCorners(), arc.angle2), end = degreesInFrame(GetCorners(), arc.angle1);
    const double first = std::round(start), last = std::round(end);
    const bool isSlim = IsPart() && std::fmod(last - first, 360) == 0 && std::fmod(end - start + 360, 360) < 180;
    const auto radians = [](double degrees) { return float(degrees * std::numbers::pi / 180); };
    return {radians(first), radians(isSlim ? first + 1 : last), !arc.isSlice};
}
