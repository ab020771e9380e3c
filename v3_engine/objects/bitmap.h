// Photographs and other images. The images are stored in the document's pictures, where equal ones are shared.
#pragma once

#include <span>

#include "imaging/core/image_types.h"
#include "v3_engine/objects/picture_shape.h"

class CV3Bitmap final : public CV3PictureShape {
public:
    static constexpr uint16_t typeCode = 9;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    void SetDocument(CV3DocData* to) override;

    uint32_t GetImageHandle() const { return picture.GetHandle(); }
    HIMAGE GetImage() const; // 0 if there is none
    bool SetImage(OwnedImage image);
    // Takes packed bitmaps, as on a clipboard; the caller keeps the ownership of both blocks. The mask may be null.
    // After an error the old image stays.
    HRESULT SetImageFromBlocks(HGLOBAL image, HGLOBAL mask, std::span<const KblTransparencyEntry> transparent);

    // These mirror the image itself if necessary.
    void Reshape(const Frame& to, const CV3Place* undo) override;
    void MapRect(const RECT& from, const RECT& to, const CV3Place* undo) override;
    void Mirror(POINT a, POINT b, const CV3Place* undo) override;
    void Rotate(POINT center, float degrees, const CV3Place* undo) override;

    bool ConvertToTransport(V3Conversion& to) const override;
    bool Draw(CV3Painter& painter) const override;

private:
    void turnOver(Geometry geometry, Flip flip, const CV3Place* undo);
    void turnOverMirrored(Geometry geometry, Flip flip, const CV3Place* undo);
    void setPicture(const Geometry& geometry, const CV3PictureUse& with, const CV3Place* undo);

    CV3PictureUse picture;
    int32_t keptValue = 0; // unknown, stored for other programs
};
