// The pictures of a document: bitmap objects and fills share them by their handles.
#pragma once

#include <vector>

#include "drawing/painting/picture.h"
#include "v3_engine/base/shared_pool.h"

// An image as a file holds it, decoded when somebody wants to see it.
class CV3Image {
public:
    CV3Image() = default;
    explicit CV3Image(std::vector<uint8_t> packed);
    explicit CV3Image(std::shared_ptr<const Picture> stored)
        : stored(std::move(stored)) {}
    explicit CV3Image(OwnedImage image); // false when it can't be stored
    explicit operator bool() const { return stored != nullptr; }

    HIMAGE GetImage() const; // belongs to this; 0 when it can't be decoded. On any thread
    const std::shared_ptr<const Picture>& GetStored() const { return stored; } // for painting

private:
    std::shared_ptr<const Picture> stored; // null without one
    mutable OwnedImage image;
};

class CV3Picture final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 513;
    static constexpr bool zeroIsLast = false;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override; // the count alone; images have streams of their own
    bool Equals(const CV3Image& image) const;

    uint32_t uses = 0;
    CV3Image value;
};

using CV3Pictures = CV3SharedPool<CV3Picture>;
using CV3PictureUse = CV3PoolUse<CV3Picture>;

// In the pictures of another document: a copy goes along.
CV3PictureUse movePicture(CV3PictureUse picture, const std::shared_ptr<CV3Pictures>& to);
// No use when the image can't be stored.
CV3PictureUse addPicture(const std::shared_ptr<CV3Pictures>& pictures, OwnedImage image);
