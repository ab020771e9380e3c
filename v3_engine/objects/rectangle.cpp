#include "v3_engine/objects/rectangle.h"

#include "v3_engine/base/archive.h"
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
    return CV3Polyline::Create(GetOutline(), *this);
}
std::vector<POINT> CV3Rectangle::BuildPath() const { return flattened(GetOutline().nodes); }
