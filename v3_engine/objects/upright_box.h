// The base class of texts and tables, whose frames are always upright: they can't be rotated, slanted or mirrored.
#pragma once

#include "v3_engine/objects/box_shape.h"

class CV3UprightBox : public CV3BoxShape {
public:
    void Exchange(CV3Archive& archive, uint32_t version) override;
    RECT GetFrame() const;
    void AddLinesTo(Lines&) const override {}

    void Mirror(POINT, POINT, const CV3Place*) override {}
    void Rotate(POINT, float, const CV3Place*) override {}
    void Skew(SkewSide, const RECT&, const Frame&, const CV3Place*) override {}
    void Distort(const Frame&, const Frame&, const CV3Place*) override {}

protected:
    void WriteGeometry(const Geometry& geometry) override;
};
