// The pictures of a document: bitmap objects and fills share them by their handles.
#pragma once

#include "imaging/core/owned_image.h"
#include "v3_engine/base/shared_pool.h"

class CV3Picture final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 513;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override; // the count alone; images have streams of their own
    bool Equals(const OwnedImage& image) const;

    uint32_t uses = 0;
    OwnedImage value;
};

using CV3Pictures = CV3SharedPool<CV3Picture>;
using CV3PictureUse = CV3PoolUse<CV3Picture>;
