/*
 * Builds a rectangle or an ellipse from the drawn frame through one shared template, and shows a
 * radius while the frame of an ellipse is a square.
 */
#include "v3_engine/editing/shape_makers.h"

#include <cstdlib>

#include "v3_engine/editing/status_texts.h"
#include "v3_engine/objects/ellipse.h"
#include "v3_engine/objects/rectangle.h"

namespace {
template <typename Shape>
std::shared_ptr<CV3Object> makeShape(const Frame& frame) {
    auto shape = std::make_shared<Shape>();
    shape->SetCorners(frame, nullptr);
    return shape;
}
} // namespace

std::shared_ptr<CV3Object> V3RectangleMaker::Make(const Frame& frame) { return makeShape<CV3Rectangle>(frame); }
std::shared_ptr<CV3Object> V3EllipseMaker::Make(const Frame& frame) { return makeShape<CV3Ellipse>(frame); }

void V3EllipseMaker::ShowSize(SIZE size) const {
    V3FrameMaker::ShowSize(size);
    std::optional<LONG> radius;
    // Signs don't matter: 200 by -200 gives a radius of 100. Unequal sides leave it empty.
    if (std::abs(size.cx) == std::abs(size.cy)) radius = std::abs(size.cx) / 2;
    document.ShowStatus(V3StatusPane::radius, radiusText(radius, &view.GetMapper()));
}
