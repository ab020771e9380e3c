// A text set in a context's font: where each letter stands along the baseline, in device pixels. Drawing and measuring
// both start here, so that they agree.
#pragma once

#include <string_view>
#include <vector>

#include "platform/graphics/context.h"
#include "platform/graphics/sized_font.h"

struct TextLine {
    // A glyph, in the order on the line.
    struct Place {
        SizedFont::Letter* letter = nullptr;
        size_t end = 0;     // bytes of the text up to behind what it shows
        double left = 0;    // from the start of the line
        float down = 0;     // from the baseline
        uint32_t bytes = 0; // of the text that it shows; 0 for further glyphs of the same characters
    };
    // A character, in the text's order. Those that can't be parted share their edges; all but the first continue it.
    struct Character {
        size_t end = 0;             // bytes of the text up to behind it
        double reach = 0;           // the room that the text takes up to there
        double left = 0, right = 0; // from the start of the line
        bool rightToLeft = false, continues = false;
    };
    std::shared_ptr<SizedFont> font;
    std::shared_ptr<SizedFont::Letters> letters; // keeps what the places point to
    std::vector<Place> places;
    std::vector<Character> shaped; // empty where each place is a character, one behind the other
    double width = 0;

    size_t count() const { return shaped.empty() ? places.size() : shaped.size(); }
    Character character(size_t index) const {
        if (!shaped.empty()) return shaped[index];
        const double right = index + 1 < places.size() ? places[index + 1].left : width;
        return {places[index].end, right, places[index].left, right};
    }
};

DeviceScale scaleOf(const Context& context);
std::shared_ptr<SizedFont> fontOf(const Context& context);

// In units of the description, as on a context without scaling.
TEXTMETRIC metricsOf(const LOGFONT& font);

// Advances are in logical units, one for each character, and replace the font's own. Setting stops behind the first
// character that passes the width.
TextLine setLine(const Context& context, std::string_view text, const int* advances = nullptr, double stopAfter = 1e12);
