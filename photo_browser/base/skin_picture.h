// One picture of a skin, ready to be drawn with its transparency.
#pragma once

#include "platform/classes/device_contexts.h"

class SkinPicture {
public:
    SkinPicture() = default;
    explicit SkinPicture(HIMAGE image); // takes the image
    SkinPicture(SkinPicture&& other) noexcept;
    SkinPicture& operator=(SkinPicture other) noexcept;
    ~SkinPicture();

    HIMAGE handle() const { return image; }
    SIZE size() const { return extent; }
    bool isGood() const { return image && bitmap; }

    void draw(HDC dc, const RECT& target) const; // stretched where the sizes differ
    void drawPart(HDC dc, const RECT& target, const RECT& part, int opacity = 255) const; // a part of the picture
    void tile(HDC dc, const RECT& area) const; // again and again, counted from the origin

private:
    void copy(HDC dc, const RECT& target, HDC source, const RECT& part, int opacity) const;

    HIMAGE image = 0;
    SIZE extent;
    CBitmap bitmap; // 32 bits, colours multiplied by their alpha
    bool opaque = true;
};
