// A line of text, placed on a device, with the bars of its background, underline and strike-out.
#pragma once

#include <array>
#include <optional>

#include "platform/graphics/letter_run.h"

struct TextBar {
    double top = 0, bottom = 0; // in pixels below the baseline
    COLORREF color = 0;
    std::array<RealPoint, 4> corners;
};

class SetText {
public:
    // `at` is in logical units and depends on the text alignment.
    SetText(const Context& context, TextLine line, POINT at);

    TextLine line;
    LOGFONT font;    // as requested by the caller
    RealPoint start; // on the baseline

    // A point relative to the start of the baseline, turned with the font.
    RealPoint along(double right, double down) const;
    std::optional<TextBar> background(const DrawState& state) const;
    std::vector<TextBar> rules(const DrawState& state) const; // the bars of underlined and struck out text

private:
    TextBar bar(double top, double bottom, COLORREF color) const;
};
