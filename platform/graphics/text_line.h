// A text set in a context's font: where each letter stands along the baseline, in device pixels. Drawing and measuring
// both start here, so that they agree.
#pragma once

#include <string_view>
#include <vector>

#include "platform/graphics/context.h"
#include "platform/graphics/sized_font.h"

struct TextLine {
    struct Place {
        SizedFont::Letter* letter = nullptr;
        size_t end = 0;  // bytes of the text up to behind the character
        double left = 0; // from the start of the line
    };
    std::shared_ptr<SizedFont> font;
    std::shared_ptr<SizedFont::Letters> letters; // keeps what the places point to
    std::vector<Place> places;
    double width = 0;
};

DeviceScale scaleOf(const Context& context);
std::shared_ptr<SizedFont> fontOf(const Context& context);

// In units of the description, as on a context without scaling.
TEXTMETRIC metricsOf(const LOGFONT& font);

// Advances are in logical units, one for each character, and replace the font's own. Setting stops behind the first
// character that passes the width.
TextLine setLine(const Context& context, std::string_view text, const int* advances = nullptr, double stopAfter = 1e12);
