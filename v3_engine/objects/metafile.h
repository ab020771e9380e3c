// Windows metafiles. The bits are kept as they came; the picture fills the frame.
#pragma once

#include "platform/classes/gdi_objects.h"
#include "v3_engine/objects/picture_shape.h"

class CV3Metafile final : public CV3PictureShape {
public:
    static constexpr uint16_t typeCode = 29;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    // The window in which its coordinates count, unless it sets one itself.
    const RECT& GetExtent() const { return extent; }
    Owned<HMETAFILE> GetMetafile() const; // null without one, and for a damaged one
    void SetMetafile(Owned<HMETAFILE> metafile, const RECT& extent);

    // Breaks it up into what it draws.
    std::vector<std::shared_ptr<CV3Object>> ConvertToCurves() const override;
    void AddLinesTo(Lines& lines) const override;
    bool ConvertToTransport(V3Conversion& to) const override;
    bool Draw(CV3Painter& painter) const override;

private:
    Owned<HENHMETAFILE> getEnhanced() const;

    RECT extent = {0, 0, 1000, 1000};
    std::vector<uint8_t> bits;
};
