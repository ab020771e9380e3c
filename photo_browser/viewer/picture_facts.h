// Size, colour depth and format of a picture, read from its file or, if that isn't possible, from the loaded image.
#pragma once

#include <string>

#include "platform/base/types.h"

struct PictureFacts {
    int width = 0, height = 0, bitsPerPixel = 0;
    int xDpi = 0, yDpi = 0; // 0 if unknown
    std::string format;     // "" if unknown
    static PictureFacts Of(const std::string& path, HIMAGE image);
    bool IsKnown() const { return width && height && bitsPerPixel; }
    std::string GetPixelText() const; // for example "6000 x 4000 x 24"
};
