// Rectangles, perhaps with corners that are rounded or cut off.
#pragma once

#include "v3_engine/geometry/node_path.h"
#include "v3_engine/objects/box_shape.h"

class CV3Rectangle final : public CV3BoxShape {
public:
    static constexpr uint16_t typeCode = 8;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    void SetCornerStyle(CornerStyle to, int32_t size, const CV3Place* undo);
    std::vector<std::shared_ptr<CV3Object>> ConvertToCurves() const override;
    bool ConvertToTransport(V3Conversion& to) const override;

protected:
    std::vector<POINT> BuildPath() const override;

private:
    NodePath GetOutline() const { return rectanglePath(GetCorners(), style, radius); }

    CornerStyle style = CornerStyle::sharp;
    int32_t radius = 0; // document units
};
