// An image of a skin, prepared for drawing with its transparency.
#pragma once

#include "platform/classes/device_contexts.h"

class SkinPicture {
public:
    SkinPicture() = default;
    explicit SkinPicture(HIMAGE image); // takes ownership of the image
    SkinPicture(SkinPicture&& other) noexcept;
    SkinPicture& operator=(SkinPicture other) noexcept;
    ~SkinPicture();

    HIMAGE handle() const { return image; }
    SIZE size() const { return extent; }
    bool isGood() const { return image && bitmap; }

    void draw(HDC dc, const RECT& target) const; // stretches the image if the sizes differ
    // Draws the part of the image that `part` selects.
    void drawPart(HDC dc, const RECT& target, const RECT& part, int opacity = 255) const;
    void tile(HDC dc, const RECT& area) const; // repeats the image, aligned to the origin

private:
    void copy(HDC dc, const RECT& target, HDC source, const RECT& part, int opacity) const;

    HIMAGE image = 0;
    SIZE extent;
    CBitmap bitmap; // 32 bits, premultiplied alpha
    bool opaque = true;
};
