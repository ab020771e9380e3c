/*
 * Replaces the corners of a box by those of the upright rectangle around them whenever its
 * geometry is written. Loaded corners go through the same step.
 */
#include "v3_engine/objects/upright_box.h"

#include "v3_engine/base/archive.h"

void CV3UprightBox::Exchange(CV3Archive& archive, uint32_t version) {
    CV3BoxShape::Exchange(archive, version);
    if (archive.IsLoading()) WriteGeometry(GetGeometry());
}

RECT CV3UprightBox::GetFrame() const {
    // Corners 0 and 2 are the top left and bottom right, in the order that WriteGeometry sets.
    return {GetCorners()[0].x, GetCorners()[0].y, GetCorners()[2].x, GetCorners()[2].y};
}

void CV3UprightBox::WriteGeometry(const Geometry& geometry) {
    CV3Bounds box;
    for (size_t i = 0; i < GetCorners().size(); ++i)
        box.AddPoint(geometry.points[i]);
    Geometry upright = geometry;
    upright.points = {{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
    CV3BoxShape::WriteGeometry(upright);
}
