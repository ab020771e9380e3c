// A line of text at its place on a device, with the bars that lie behind, under and through it.
#pragma once

#include <array>
#include <optional>

#include "platform/graphics/letter_run.h"

struct TextBar {
    double top = 0, bottom = 0; // pixels below the baseline
    COLORREF color = 0;
    std::array<RealPoint, 4> corners;
};

class SetText {
public:
    SetText(const Context& context, TextLine line, POINT at); // in logical units, as the text alignment says

    TextLine line;
    LOGFONT font;    // as it was asked for
    RealPoint start; // on the baseline

    // A point of the line, counted from its start on the baseline and turned with the font.
    RealPoint along(double right, double down) const;
    std::optional<TextBar> background(const DrawState& state) const;
    std::vector<TextBar> rules(const DrawState& state) const; // of underlined and struck out text

private:
    TextBar bar(double top, double bottom, COLORREF color) const;
};
