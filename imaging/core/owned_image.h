// A smart pointer for images, for use inside and outside of the imaging library.
#pragma once

#include <utility>

#include "imaging/core/images.h"

// Owns one reference to an image.
class OwnedImage {
public:
    OwnedImage() = default;
    explicit OwnedImage(HIMAGE image)
        : handle(image) {}
    OwnedImage(OwnedImage&& other) noexcept
        : handle(other.release()) {}
    OwnedImage& operator=(OwnedImage&& other) noexcept {
        reset(other.release());
        return *this;
    }
    ~OwnedImage() { reset(); }

    HIMAGE get() const { return handle; }
    explicit operator bool() const { return handle != 0; }
    HIMAGE release() { return std::exchange(handle, HIMAGE(0)); }
    void reset(HIMAGE image = 0) { KBLDeleteImage(std::exchange(handle, image)); }

private:
    HIMAGE handle = 0;
};
