// How large letters are, as texts of old drawings are laid out: all rests on fonts with cells 432 pixels high.
#pragma once

#include <array>
#include <memory>

#include "v3_engine/document/text_style.h"

// A font that is ready to be measured, for the thread that made it.
class CV3MeasuringFont {
public:
    CV3MeasuringFont(const CV3TextStyle& style, LONG height);
    ~CV3MeasuringFont();
    CV3MeasuringFont(const CV3MeasuringFont&) = delete;
    HDC GetDC() const { return dc; }

private:
    HDC dc;
    HFONT font;
};

struct CV3FontMetrics {
    static constexpr int32_t measuringHeight = 432;

    struct Width {
        int32_t before = 0, box = 0, after = 0; // the outer ones are negative where letters reach out
        int32_t Total() const { return before + box + after; }
    };
    std::array<Width, 256> widths; // by the bytes of old texts
    int32_t height = 0, descent = 0;

    // Each font is measured once. On any thread.
    static std::shared_ptr<const CV3FontMetrics> Of(const CV3TextStyle& style);
};
