// Rectangles, which can have rounded or cut corners.
#pragma once

#include "v3_engine/objects/box_shape.h"

// Adds only the style and size of the corners to the frame of the base class. The outline isn't
// stored but calculated from them for the frame that is passed, so it can be asked for other
// frames than the current one.
class CV3Rectangle final : public CV3BoxShape {
public:
    static constexpr uint16_t typeCode = 8;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    NodePath GetOutline(const Frame& frame) const override { return rectanglePath(frame, style, radius); }
    void SetCornerStyle(CornerStyle to, int32_t size, const CV3Place* undo);
    std::vector<std::shared_ptr<CV3Object>> ConvertToCurves() const override;
    bool ConvertToTransport(V3Conversion& to) const override;

private:
    CornerStyle style = CornerStyle::sharp;
    int32_t radius = 0; // document units
};
