// Objects in a frame of four corners, which may be turned and slanted.
#pragma once

#include "v3_engine/document/object.h"
#include "v3_engine/geometry/node_path.h"

class CV3BoxShape : public CV3Object {
public:
    static constexpr uint16_t typeCode = 6;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    // From the left upper one clockwise, while the frame stands upright.
    const Frame& GetCorners() const { return corners; }
    virtual void SetCorners(const Frame& to, const CV3Place* undo);
    // Somebody has dragged its frame by hand: a picture is turned over with it.
    virtual void Reshape(const Frame& to, const CV3Place* undo) { SetCorners(to, undo); }
    virtual NodePath GetOutline(const Frame& frame) const { return rectanglePath(frame); } // shown until then

protected:
    void ReadGeometry(Geometry& geometry) const override;
    void WriteGeometry(const Geometry& geometry) override;
    CV3Bounds CalcShapeBounds() const override;
    std::vector<POINT> BuildPath() const override;

private:
    Frame corners = {};
};
