// Converts what a program or a metafile draws to a picture with transparency.
#pragma once

#include <functional>

#include "drawing/painting/draw_context.h"
#include "platform/graphics/pixels.h"

class PlayedPicture {
public:
    // To mirror the picture, exchange the sides of the rectangle.
    PlayedPicture(const RECT& pixels, const std::function<void(HDC dc, const RECT& pixels)>& play);
    // False if the rectangle is empty or there is no memory.
    explicit operator bool() const { return colors && opacity; }
    LaidPicture laid() const; // without its corners; refers to this object's pixels
    Pixels withAlpha() const; // 32 bits, top row first; null if there is no memory

private:
    Pixels colors, opacity;
};
