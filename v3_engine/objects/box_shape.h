// Objects with a frame of four corners, which may be rotated and slanted.
#pragma once

#include "v3_engine/document/object.h"
#include "v3_engine/geometry/node_path.h"

class CV3BoxShape : public CV3Object {
public:
    static constexpr uint16_t typeCode = 6;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    // Clockwise from the upper left corner, if the frame is upright.
    const Frame& GetCorners() const { return corners; }
    virtual void SetCorners(const Frame& to, const CV3Place* undo);
    // Called when the user has dragged the frame. Pictures are mirrored with it.
    virtual void Reshape(const Frame& to, const CV3Place* undo) { SetCorners(to, undo); }
    // The outline to show during the drag.
    virtual NodePath GetOutline(const Frame& frame) const { return rectanglePath(frame); }

protected:
    void ReadGeometry(Geometry& geometry) const override;
    void WriteGeometry(const Geometry& geometry) override;
    CV3Bounds CalcShapeBounds() const override;
    std::vector<POINT> BuildPath() const override;

private:
    Frame corners = {};
};
