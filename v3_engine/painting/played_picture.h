// What a program or a metafile draws, as a picture with its own transparency.
#pragma once

#include <functional>

#include "drawing/painting/draw_context.h"
#include "platform/graphics/pixels.h"

class PlayedPicture {
public:
    // The sides of the rectangle may be exchanged, which mirrors the picture.
    PlayedPicture(const RECT& pixels, const std::function<void(HDC dc, const RECT& pixels)>& play);
    explicit operator bool() const { return colors && opacity; } // false: there is no room or no memory
    LaidPicture laid() const;                                    // without its corners; looks at this

private:
    Pixels colors, opacity;
};
