// Cameras store pictures as their sensor lies, with a tag that says how they were held.
#pragma once

#include <string>

#include "platform/base/types.h"

class Orientation {
public:
    static Orientation of(const std::string& path, int format);
    explicit Orientation(int tag = 1)
        : tag(tag) {}
    bool swapsSides() const { return tag >= 5; }
    HIMAGE apply(HIMAGE image) const; // uses the image up and gives the upright one

private:
    int tag; // as in Exif data: 1 upright to 8
};
