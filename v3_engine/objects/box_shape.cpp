/*
 * Stores, changes, measures and outlines an object by the four corners of its frame.
 */
#include "v3_engine/objects/box_shape.h"

#include <algorithm>

#include "v3_engine/base/archive.h"

void CV3BoxShape::Exchange(CV3Archive& archive, uint32_t version) {
    CV3Object::Exchange(archive, version);
    for (POINT& corner : corners)
        archive.Places(corner);
}

void CV3BoxShape::SetCorners(const Frame& to, const CV3Place* undo) {
    // Starting from the present geometry keeps what derived classes add to it, such as the angles
    // of an ellipse.
    Geometry geometry = GetGeometry();
    geometry.points.assign(to.begin(), to.end());
    SetGeometry(std::move(geometry), undo);
}

void CV3BoxShape::ReadGeometry(Geometry& geometry) const { geometry.points.assign(corners.begin(), corners.end()); }
void CV3BoxShape::WriteGeometry(const Geometry& geometry) {
    // Takes four points unchecked, so the geometry must hold at least that many.
    std::copy_n(geometry.points.begin(), corners.size(), corners.begin());
}

CV3Bounds CV3BoxShape::CalcShapeBounds() const {
    CV3Bounds bounds;
    for (const POINT corner : corners)
        bounds.AddPoint(corner);
    return bounds;
}

std::vector<POINT> CV3BoxShape::BuildPath() const { return flattened(GetOutline(corners).nodes); }
