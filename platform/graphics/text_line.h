// A text laid out in a context's font: the position of each letter along the baseline, in device pixels. Drawing and
// measuring both use it, so they always agree.
#pragma once

#include <string_view>
#include <vector>

#include "platform/graphics/context.h"
#include "platform/graphics/sized_font.h"

struct TextLine {
    // A glyph. Places are stored in the order on the line.
    struct Place {
        SizedFont::Letter* letter = nullptr;
        size_t end = 0;     // byte position behind the characters that it shows
        double left = 0;    // from the start of the line
        float down = 0;     // measured downwards from the baseline
        uint32_t bytes = 0; // length of the text that it shows; 0 for further glyphs of the same characters
    };
    // A character, in the order of the text. Characters that can't be separated have the same edges; all but the first
    // have `continues` set.
    struct Character {
        size_t end = 0;             // byte position behind it
        double reach = 0;           // the width of the text up to and including this character
        double left = 0, right = 0; // from the start of the line
        bool rightToLeft = false, continues = false;
    };
    std::shared_ptr<SizedFont> font;
    std::shared_ptr<SizedFont::Letters> letters; // owns the letters that the places point to
    std::vector<Place> places;
    std::vector<Character> shaped; // empty if each place is one character, in the same order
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

// In the units of the font's description, as on a context without scaling.
TEXTMETRIC metricsOf(const LOGFONT& font);

// `advances` are in logical units, one for each character, and replace the font's own. The layout stops behind the
// first character that exceeds the width `stopAfter`.
TextLine setLine(const Context& context, std::string_view text, const int* advances = nullptr, double stopAfter = 1e12);
