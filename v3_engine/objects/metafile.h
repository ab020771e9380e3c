// Windows metafiles. Their data are stored unchanged; the picture fills the frame.
#pragma once

#include "platform/classes/gdi_objects.h"
#include "v3_engine/objects/picture_shape.h"

class CV3Metafile final : public CV3PictureShape {
public:
    static constexpr uint16_t typeCode = 29;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    // The extent of its coordinates, unless the metafile sets one itself.
    const RECT& GetExtent() const { return extent; }
    Owned<HMETAFILE> GetMetafile() const; // null if there is none, or if it is damaged
    void SetMetafile(Owned<HMETAFILE> metafile, const RECT& extent);

    // Returns objects for everything that the metafile draws.
    std::vector<std::shared_ptr<CV3Object>> ConvertToCurves() const override;
    void AddLinesTo(Lines& lines) const override;
    bool ConvertToTransport(V3Conversion& to) const override;
    bool Draw(CV3Painter& painter) const override;

private:
    Owned<HENHMETAFILE> getEnhanced() const;

    RECT extent = {0, 0, 1000, 1000};
    std::vector<uint8_t> bits;
};
