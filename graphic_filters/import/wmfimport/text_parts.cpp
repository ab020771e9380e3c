/*
 * Cuts a recorded line into parts that a target can set by stretching alone. The constructor notes
 * where each code point begins, in bytes and along the line. The method cut then offers add the
 * whole line, next its words and last single letters, and goes on to smaller pieces only where add
 * refuses. Spaces between words get no part of their own, since a part carries its start.
 */
#include "graphic_filters/import/wmfimport/text_parts.h"

#include <cmath>

#include "platform/base/text.h"

namespace {
class Cutter {
public:
    Cutter(const DrawnText& line, const std::function<double(std::string_view)>& widthOf)
        : line(line)
        , widthOf(widthOf)
        , borders{0}
        , reaches{0} {
        // Both lists end up one entry longer than the number of letters, so letter i lies between
        // entries i and i + 1. A missing advance counts as 0.
        for (size_t at = 0; at < line.text.size();) {
            nextCodePoint(line.text, at);
            const size_t index = borders.size() - 1;
            borders.push_back(at);
            reaches.push_back(reaches.back() + (index < line.advances.size() ? line.advances[index] : 0));
        }
    }

    std::vector<TextPart> cut() {
        const size_t count = borders.size() - 1;
        if (!add(0, count))
            for (size_t first = 0; first < count;) {
                size_t last = first;
                while (last < count && line.text[borders[last]] != ' ')
                    ++last;
                if (last > first && !add(first, last))
                    for (size_t i = first; i < last; ++i)
                        add(i, i + 1);
                first = last + 1;
            }
        return std::move(parts);
    }

private:
    // False when its letters stand otherwise than a target would set them.
    bool add(size_t first, size_t last) {
        const auto part = [&](size_t end) {
            return std::string_view(line.text).substr(borders[first], borders[end] - borders[first]);
        };
        const double natural = widthOf(part(last)) * line.em, width = reaches[last] - reaches[first];
        // A longer piece without width is refused, so that cut tries smaller ones; a single letter
        // counts as done but leaves no part.
        if (!(natural > 0) || !(width > 0)) return last - first == 1; // nothing is seen of it
        constexpr double seen = 0.12;                                 // parts of the em
        const bool isSingle = last - first == 1;
        // Letters that are set apart keep their form.
        constexpr double mostStretch = 1.08;
        if (!isSingle && width > natural * line.stretch * mostStretch) return false;
        for (size_t i = first + 1; i < last; ++i) {
            // With em 10, natural 40 and width 42, a prefix of 0.5 em would be set at 5.25. A
            // recorded 6.5 is 1.25 off, more than the 1.2 allowed.
            const double set = widthOf(part(i)) * line.em * width / natural;
            if (std::abs(set - (reaches[i] - reaches[first])) > seen * line.em) return false;
        }
        // A letter with space behind it isn't wider.
        const double usual = natural * line.stretch;
        parts.push_back({part(last), reaches[first], isSingle && width > usual ? usual : width, natural});
        return true;
    }

    const DrawnText& line;
    const std::function<double(std::string_view)>& widthOf;
    std::vector<size_t> borders; // of the letters, in bytes
    std::vector<double> reaches; // where each begins
    std::vector<TextPart> parts;
};
} // namespace

std::vector<TextPart> partsOf(const DrawnText& line, const std::function<double(std::string_view)>& widthOf) {
    return Cutter(line, widthOf).cut();
}
