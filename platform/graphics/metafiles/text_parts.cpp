#include "platform/graphics/metafiles/text_parts.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/base/text.h"

namespace {
// Uses only the positions where letters begin: the width that files store for the last letter is often arbitrary.
class Cutter {
public:
    Cutter(const DrawnText& line, std::span<const double> widths)
        : line(line)
        , borders{0}
        , places{0}
        , natural{0} {
        for (size_t at = 0; at < line.text.size();) {
            nextCodePoint(line.text, at);
            const size_t index = borders.size() - 1;
            borders.push_back(at);
            places.push_back(places.back() + (index < line.advances.size() ? line.advances[index] : 0));
            natural.push_back(index < widths.size() ? widths[index] * line.em : natural.back());
        }
        usual = stretchOfFont();
    }

    std::vector<TextPart> cut() {
        if (const auto whole = stretchFor(0, count())) {
            add(0, count(), *whole);
            return std::move(parts);
        }
        for (size_t first = wordFrom(0), last; first < count(); first = wordFrom(last)) {
            last = endOfWord(first);
            auto stretch = stretchFor(first, last);
            if (!stretch) {
                addLetters(first, last);
                continue;
            }
            // Limits the words that are tried as one part, since endless lines of damaged files would take long.
            constexpr size_t mostLetters = 200;
            for (size_t next = wordFrom(last); next < count() && next - first < mostLetters; next = wordFrom(last)) {
                const auto longer = stretchFor(first, endOfWord(next));
                if (!longer) break;
                stretch = longer;
                last = endOfWord(next);
            }
            add(first, last, *stretch);
        }
        return std::move(parts);
    }

private:
    // Below the usual stretch if the line was written with a narrower font than the installed one. Up to four letters
    // don't tell that, since pairs like "AV" are always closer. In other short lines, all letters must be closer than
    // usual.
    double stretchOfFont() const {
        constexpr double narrowest = 0.6;
        constexpr size_t fewLetters = 4, manyLetters = 12;
        if (count() <= fewLetters) return line.stretch;
        double stretch = count() > manyLetters ? fittingStretch(0, count()) : 0;
        for (size_t i = 0; i + 1 < count() && count() <= manyLetters; ++i)
            stretch = std::max(stretch, fittingStretch(i, i + 2));
        return stretch > narrowest * line.stretch ? std::min(stretch, line.stretch) : line.stretch;
    }

    size_t count() const { return borders.size() - 1; }
    bool isBlank(size_t index) const { return line.text[borders[index]] == ' '; }
    size_t wordFrom(size_t index) const {
        while (index < count() && isBlank(index))
            ++index;
        return index;
    }
    size_t endOfWord(size_t index) const {
        while (index < count() && !isBlank(index))
            ++index;
        return index;
    }

    // The stretch with which the last letter begins at its recorded position.
    double fittingStretch(size_t first, size_t last) const {
        const double own = last > first ? natural[last - 1] - natural[first] : 0;
        return own > 0 ? (places[last - 1] - places[first]) / own : line.stretch;
    }

    void add(size_t first, size_t last, double stretch) {
        const double own = natural[last] - natural[first];
        if (own > 0)
            parts.push_back({std::string_view(line.text).substr(borders[first], borders[last] - borders[first]),
                             places[first], own * stretch, own});
    }

    bool standWith(double stretch, size_t first, size_t last, double seen) const {
        constexpr double seenAtTheEnd = 0.04; // in parts of the em, like the other constant
        for (size_t i = first + 1; i < last; ++i) {
            const double off = (natural[i] - natural[first]) * stretch - (places[i] - places[first]);
            if (std::abs(off) > (i + 1 < last ? seen : seenAtTheEnd) * line.em) return false;
        }
        return true;
    }

    // The stretch with which these letters have their recorded positions, or nothing if none comes close. Differences
    // that rounding explains leave the usual stretch, others change it only slightly.
    std::optional<double> stretchFor(size_t first, size_t last) const {
        constexpr double mostChange = 0.08, rounded = 0.04, seen = 0.12;
        if (standWith(usual, first, last, rounded)) return usual;
        const double stretch =
            std::clamp(fittingStretch(first, last), usual * (1 - mostChange), usual * (1 + mostChange));
        return standWith(stretch, first, last, seen) ? std::optional(stretch) : std::nullopt;
    }

    void addLetters(size_t first, size_t last) {
        for (size_t next; first < last; first = next) {
            next = first + 1;
            while (next < last && natural[next + 1] == natural[next]) // accents belong to the letter before them
                ++next;
            add(first, next, usual);
        }
    }

    const DrawnText& line;
    std::vector<size_t> borders; // byte positions of the letters
    std::vector<double> places;  // recorded positions
    std::vector<double> natural; // natural positions
    double usual = 1;            // the usual stretch of the line's letters
    std::vector<TextPart> parts;
};
} // namespace

std::vector<TextPart> partsOf(const DrawnText& line, std::span<const double> widths) {
    return Cutter(line, widths).cut();
}
