/*
 * Keeps polygons and stars as two points, the centre and the first corner, and builds the outline
 * from these for bounds and curves. Stretching that keeps the proportions leaves the object as it
 * is; skewing, distorting or uneven stretching first replaces it by a line, which then takes the
 * change. The subclasses supply the outline, the transport body and their own numbers.
 */
#include "v3_engine/objects/polygon_shape.h"

#include <algorithm>
#include <cmath>

#include "drawing/geometry/shapes.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/objects/polyline.h"

namespace {
const PersistentClass<CV3Polygon> polygons("polygon");
const PersistentClass<CV3Star> stars("star");

// Cast directly, a negative number would become huge: -1 would give 4294967295 corners.
uint32_t number(int32_t fromFile) { return uint32_t(std::max(fromFile, 0)); }

// Shapes that are stretched by up to 5 percent on one side still count as regular.
bool keepsShape(const RECT& from, const RECT& to) {
    // Compares the proportions by cross-multiplying, which avoids dividing by a side of 0. From
    // 100 by 100 to 104 by 100, 10000 and 10400 differ by 400, under the limit of 520; at 106 it
    // is 600 against 530. Mirroring in one direction gives opposite signs, so it never passes.
    const double before = (double(from.right) - from.left) * (double(to.bottom) - to.top);
    const double after = (double(to.right) - to.left) * (double(from.bottom) - from.top);
    return std::abs(before - after) < 0.05 * std::abs(after);
}
} // namespace

void CV3PolygonShape::Exchange(CV3Archive& archive, uint32_t version) {
    CV3Object::Exchange(archive, version);
    archive.Places(center, vertex);
}

void CV3PolygonShape::ReadGeometry(Geometry& geometry) const { geometry.points = {center, vertex}; }
void CV3PolygonShape::WriteGeometry(const Geometry& geometry) {
    center = geometry.points[0];
    vertex = geometry.points[1];
}

void CV3PolygonShape::SetPoints(POINT newCenter, POINT newVertex, const CV3Place* undo) {
    Geometry geometry = GetGeometry();
    geometry.points = {newCenter, newVertex};
    SetGeometry(std::move(geometry), undo);
}

CV3Bounds CV3PolygonShape::CalcShapeBounds() const {
    CV3Bounds bounds;
    // BuildPath() instead of GetPath(), which would cache the points and use much memory on pages with many large
    // polygons.
    for (const POINT point : BuildPath())
        bounds.AddPoint(point);
    return bounds;
}

std::vector<std::shared_ptr<CV3Object>> CV3PolygonShape::ConvertToCurves() const {
    return CV3Polyline::Create(GetOutline(center, vertex), *this);
}

std::shared_ptr<CV3Object> CV3PolygonShape::giveWayToCurves(const CV3Place* undo) {
    const CV3Place place = undo ? *undo : GetDocument() ? GetDocument()->FindPlace(*this) : CV3Place();
    // After the conversion the node holds the line instead of this object, so callers go on with
    // the returned line and use no member afterwards.
    return place.object && GetDocument()->ConvertToCurves(place) ? place.object->object : nullptr;
}

void CV3PolygonShape::MapRect(const RECT& from, const RECT& to, const CV3Place* undo) {
    if (keepsShape(from, to)) return CV3Object::MapRect(from, to, undo);
    // The line gets no undo place, since taking back the conversion brings back the whole object.
    if (const auto line = giveWayToCurves(undo)) line->MapRect(from, to, nullptr);
}
void CV3PolygonShape::Skew(SkewSide side, const RECT& box, const Frame& to, const CV3Place* undo) {
    if (const auto line = giveWayToCurves(undo)) line->Skew(side, box, to, nullptr);
}
void CV3PolygonShape::Distort(const Frame& from, const Frame& to, const CV3Place* undo) {
    if (const auto line = giveWayToCurves(undo)) line->Distort(from, to, nullptr);
}

void CV3Polygon::Exchange(CV3Archive& archive, uint32_t version) {
    CV3PolygonShape::Exchange(archive, version);
    archive.Value(corners);
}

void CV3Polygon::SetCornerCount(int32_t to, const CV3Place* undo) {
    // The record calls the same setter with the old number, so it has to be filed before the
    // change.
    FileUndo(undo, &CV3Polygon::SetCornerCount, corners);
    corners = to;
    Invalidate();
}

NodePath CV3Polygon::GetOutline(POINT middle, POINT corner) const {
    return polygonPath(middle, corner, number(corners));
}

void CV3Star::Exchange(CV3Archive& archive, uint32_t version) {
    CV3PolygonShape::Exchange(archive, version);
    archive.Values(tips, inner);
}

void CV3Star::SetStarParams(int32_t newTips, int32_t innerPercent, const CV3Place* undo) {
    FileUndo(undo, &CV3Star::SetStarParams, tips, inner);
    tips = newTips;
    inner = innerPercent;
    Invalidate();
}

NodePath CV3Star::GetOutline(POINT middle, POINT corner) const {
    return starPath(middle, corner, number(tips), number(inner));
}

// The first value is 1 for polygons and 0 for stars. A star's inner radius goes from percent to a
// fraction: 30 becomes 0.3.
SimpleStarBody CV3Polygon::GetTransportBody() const { return {1, number(corners)}; }
SimpleStarBody CV3Star::GetTransportBody() const { return {0, number(tips), float(inner) * 0.01f}; }

bool CV3PolygonShape::ConvertToTransport(V3Conversion& to) const {
    Frame frame;
    // The record takes a frame, so its four corners are worked out from the two points.
    mrCountRectFromCenterAndAngle(&center, &vertex, &frame[0], &frame[1], &frame[2], &frame[3]);
    return to.Put(
        makeShapeRecord(recordSimpleStar, to.Place(frame), GetTransportBody(), to.StylesOf(*this).references()));
}
