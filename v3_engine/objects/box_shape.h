// Objects in a frame of four corners, which may be turned and slanted.
#pragma once

#include "v3_engine/document/object.h"

class CV3BoxShape : public CV3Object {
public:
    static constexpr uint16_t typeCode = 6;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    // From the left upper one clockwise, while the frame stands upright.
    const Frame& GetCorners() const { return corners; }
    virtual void SetCorners(const Frame& to, const CV3Place* undo);

protected:
    void ReadGeometry(Geometry& geometry) const override;
    void WriteGeometry(const Geometry& geometry) override;
    CV3Bounds CalcShapeBounds() const override;
    std::vector<POINT> BuildPath() const override;

private:
    Frame corners = {};
};
