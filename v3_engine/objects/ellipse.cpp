#include "v3_engine/objects/ellipse.h"

#include "v3_engine/base/archive.h"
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
    return CV3Polyline::Create(GetOutline(), *this);
}
std::vector<POINT> CV3Ellipse::BuildPath() const { return flattened(GetOutline().nodes); }
