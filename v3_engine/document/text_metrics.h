// The sizes of letters for the layout of texts in old drawings. All are measured with fonts whose cells are 432 pixels
// high.
#pragma once

#include <array>
#include <memory>

#include "v3_engine/document/text_style.h"

// A font that is selected into a device context, to be measured. Use it only on the thread that created it.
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
        int32_t before = 0, box = 0, after = 0; // before and after are negative if the letter extends beyond its box
        int32_t Total() const { return before + box + after; }
    };
    std::array<Width, 256> widths; // index: the byte of the letter in old texts
    int32_t height = 0, descent = 0;

    // Measures a font when it is used first. Can be called on any thread.
    static std::shared_ptr<const CV3FontMetrics> Of(const CV3TextStyle& style);
};
