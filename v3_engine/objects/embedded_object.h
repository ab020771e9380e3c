// Objects of other programs. They can't be opened here; the picture that their program has left in the object's storage
// is shown.
#pragma once

#include "platform/classes/gdi_objects.h"
#include "v3_engine/objects/picture_shape.h"

class CV3OleObject final : public CV3PictureShape {
public:
    static constexpr uint16_t typeCode = 21;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    void SetDocument(CV3DocData* to) override; // copies the object's storage to the other document

    // Mirrors the frame, but not the picture.
    void Reshape(const Frame& to, const CV3Place* undo) override;
    void MapRect(const RECT& from, const RECT& to, const CV3Place* undo) override;
    void Mirror(POINT a, POINT b, const CV3Place* undo) override;

    std::string GetStorageName() const override { return storageName; }
    // Returns an enhanced metafile that fills the frame, whatever format is stored; null if there is none. Can be
    // called on any thread.
    Owned<HENHMETAFILE> GetPicture() const;

    bool ConvertToTransport(V3Conversion& to) const override;
    bool Draw(CV3Painter& painter) const override;

    bool Create() { return false; }
    bool Activate() { return false; }

private:
    HENHMETAFILE getShown() const; // cached

    std::string storageName;
    std::array<uint8_t, 20> format = {}; // the format in which its program drew it, stored for other programs
    mutable Owned<HENHMETAFILE> shown;
    mutable bool isRead = false;
};
