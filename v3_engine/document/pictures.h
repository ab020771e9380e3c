// The pictures of a document. Bitmap objects and fills share them by their handles.
#pragma once

#include <vector>

#include "drawing/painting/picture.h"
#include "v3_engine/base/shared_pool.h"

// An image as it is stored in the file. It is decoded when it is needed first.
class CV3Image {
public:
    CV3Image() = default;
    explicit CV3Image(std::vector<uint8_t> packed);
    explicit CV3Image(std::shared_ptr<const Picture> stored)
        : stored(std::move(stored)) {}
    explicit CV3Image(OwnedImage image); // converts to false if the image can't be stored
    explicit operator bool() const { return stored != nullptr; }

    HIMAGE GetImage() const; // owned by this object; 0 if it can't be decoded. Can be called on any thread
    const std::shared_ptr<const Picture>& GetStored() const { return stored; } // for painting

private:
    std::shared_ptr<const Picture> stored; // null if there is no image
    mutable OwnedImage image;
};

class CV3Picture final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 513;
    static constexpr bool zeroIsLast = false;
    uint16_t GetTypeCode() const override { return typeCode; }
    // Only the number of uses; the images are in streams of their own.
    void Exchange(CV3Archive& archive, uint32_t version) override;
    bool Equals(const CV3Image& image) const;

    uint32_t uses = 0;
    CV3Image value;
};

using CV3Pictures = CV3SharedPool<CV3Picture>;
using CV3PictureUse = CV3PoolUse<CV3Picture>;

// Copies the picture to those of another document if it isn't there yet.
CV3PictureUse movePicture(CV3PictureUse picture, const std::shared_ptr<CV3Pictures>& to);
// Returns an empty use if the image can't be stored.
CV3PictureUse addPicture(const std::shared_ptr<CV3Pictures>& pictures, OwnedImage image);
