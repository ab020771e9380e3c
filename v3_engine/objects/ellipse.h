// Ellipses, and parts of them between two angles: slices, or open arcs.
#pragma once

#include "drawing/document/object_records.h"
#include "v3_engine/objects/box_shape.h"

class CV3Ellipse final : public CV3BoxShape {
public:
    static constexpr uint16_t typeCode = 16;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    // In whole degrees from +x towards -y, independent of the frame's rotation. Equal angles mean the whole ellipse.
    struct Arc {
        uint32_t angle1 = 0, angle2 = 0;
        bool isSlice = true;
    };
    // Of the whole ellipse, also if the object shows only a part of it.
    NodePath GetOutline(const Frame& frame) const override { return ellipsePath(frame); }
    void SetArc(const Arc& to, const CV3Place* undo);
    std::vector<std::shared_ptr<CV3Object>> ConvertToCurves() const override;
    bool ConvertToTransport(V3Conversion& to) const override;

protected:
    void ReadGeometry(Geometry& geometry) const override;
    void WriteGeometry(const Geometry& geometry) override;
    bool HasLineEnds() const override { return arc.angle1 != arc.angle2 && !arc.isSlice; }
    std::vector<POINT> BuildPath() const override;

private:
    bool IsPart() const { return arc.angle1 % 360 != arc.angle2 % 360; }
    EllipseBody GetTransportBody() const;
    NodePath GetPart() const { return ellipsePath(GetCorners(), arc.angle1, arc.angle2, arc.isSlice); }

    Arc arc;
};
