// Collects what PicturePlayer needs to know before it begins: the fonts, the number of drawing calls, and whether
// objects mix with the background.
#pragma once

#include "graphic_filters/import/wmfimport/font_use.h"
#include "platform/graphics/metafiles/recorder.h"

class PictureScan : public Recorder {
public:
    explicit PictureScan(FontUse& fonts)
        : fonts(fonts) {}
    int calls = 0;
    bool seesThrough = false, inverts = false; // whether there are translucent objects, and raster operations

    void opened(HDC context) override { dc = context; }
    void numbers(DrawCall call, std::span<const int> values) override {
        ++calls;
        if (call == DrawCall::SetROP2 && values[0] != R2_COPYPEN) inverts = true;
    }
    void points(DrawCall, std::span<const POINT>, std::span<const int>) override { ++calls; }
    void select(const Pen&) override {}
    void select(const Brush&) override {}
    void select(const LOGFONT&) override {}
    void selectClip(std::span<const RECT>, int) override {}
    void fill(const RECT&, const Brush&, DWORD rop) override {
        ++calls;
        inverts |= rop != PATCOPY;
    }
    void fill(std::span<const RECT>, const Brush&) override { ++calls; }
    void gradient(std::span<const TRIVERTEX>, std::span<const DWORD>, UINT) override { ++calls; }
    void text(const RecordedText&) override {
        ++calls;
        LOGFONT font;
        if (GetFontInfo(CurrentFont(dc), &font)) fonts.add(font);
    }
    void copy(const RecordedCopy& copy) override {
        ++calls;
        seesThrough |= copy.blends;
        inverts |= copy.rop != SRCCOPY;
    }
    void comment(std::span<const uint8_t>) override {}

private:
    FontUse& fonts;
    HDC dc = nullptr;
};
