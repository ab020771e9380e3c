// Size, depth and format of a picture, as its file tells them, else as the loaded image has them.
#pragma once

#include <string>

#include "platform/base/types.h"

struct PictureFacts {
    int width = 0, height = 0, bitsPerPixel = 0;
    int xDpi = 0, yDpi = 0; // 0: unknown
    std::string format;     // "" unknown
    static PictureFacts Of(const std::string& path, HIMAGE image);
    bool IsKnown() const { return width && height && bitsPerPixel; }
    std::string GetPixelText() const; // "6000 x 4000 x 24"
};
