// Objects of other programs. None can be started here; what is seen is the picture that the object left in its storage.
#pragma once

#include "platform/classes/gdi_objects.h"
#include "v3_engine/objects/picture_shape.h"

class CV3OleObject final : public CV3PictureShape {
public:
    static constexpr uint16_t typeCode = 21;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    void SetDocument(CV3DocData* to) override; // its storage goes along

    // The frame is turned over, the picture isn't.
    void Reshape(const Frame& to, const CV3Place* undo) override;
    void MapRect(const RECT& from, const RECT& to, const CV3Place* undo) override;
    void Mirror(POINT a, POINT b, const CV3Place* undo) override;

    std::string GetStorageName() const override { return storageName; }
    // An enhanced metafile that fills the frame, whatever form the object has left; null without one.
    Owned<HENHMETAFILE> GetPicture() const; // on any thread

    bool ConvertToTransport(V3Conversion& to) const override;
    bool Draw(CV3Painter& painter) const override;

    bool Create() { return false; }
    bool Activate() { return false; }

private:
    HENHMETAFILE getShown() const; // read once

    std::string storageName;
    std::array<uint8_t, 20> format = {}; // in which its program showed it
    mutable Owned<HENHMETAFILE> shown;
    mutable bool isRead = false;
};
