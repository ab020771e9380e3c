// Editors that draw new rectangles and ellipses.
#pragma once

#include "v3_engine/editing/frame_maker.h"

class V3RectangleMaker final : public V3FrameMaker {
public:
    using V3FrameMaker::V3FrameMaker;

private:
    std::shared_ptr<CV3Object> Make(const Frame& frame) override;
};

class V3EllipseMaker final : public V3FrameMaker {
public:
    using V3FrameMaker::V3FrameMaker;

private:
    std::shared_ptr<CV3Object> Make(const Frame& frame) override;
    NodePath GetOutline(const Frame& pixels) const override { return ellipsePath(pixels); }
    void ShowSize(SIZE size) const override; // also shows the radius of a circle
};
