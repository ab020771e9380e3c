/*
 * Places the letters of one or several lines along a path and turns them into contours. Text is
 * split by linesOf(), placeLine() finds the place of each letter in a line, and Place() and
 * PlaceWithEnds() collect the lines. Their Placed letters are what GetCell() and GetOutlines()
 * take, and both map a letter to the document through Placing. Lengths are cut to whole units at
 * several steps, so changing the order of the arithmetic moves letters.
 */
#include "v3_engine/texts/path_letters.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "drawing/objects/glyph_paths.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "v3_engine/geometry/polylines.h"

namespace {
// The letters of stored texts were placed with these numbers. Font sizes are those of the em, which is smaller than the
// measured cell.
// Document units per measured pixel, for a font of one point.
constexpr double cellOfEm = 87.0 / 77, unitsOfPoint = 0.8166152;
constexpr LONG outlineHeight = 398; // with this height, a pixel is a document unit for a font of one point

double radians(double degrees) { return degrees * std::numbers::pi / 180; }

// Rotates an outline around its origin, and moves it to its place.
struct Placing {
    // The scale is multiplied into the cosine and sine, so that one step rotates and scales.
    // Callers whose lengths are already in document units pass 1.
    Placing(const CV3PathLetters::Placed& letter, double scale)
        : origin(letter.origin)
        , cosine(std::cos(radians(letter.degrees)) * scale)
        , sine(std::sin(radians(letter.degrees)) * scale) {}
    // In a letter y grows upwards, in the document downwards, hence the signs. At 90 degrees the
    // point (10, 0) lands 10 units above the origin, so positive angles turn counterclockwise.
    POINT operator()(double x, double y) const {
        return {roundHalfAway(origin.x + x * cosine - y * sine), roundHalfAway(origin.y - x * sine - y * cosine)};
    }
    POINT origin;
    double cosine, sine;
};

// Works on the last contour only, which must have a node. It returns to its first point if it ends
// elsewhere, and is removed again if it then has no more than two nodes.
void close(std::vector<NodePath>& contours) {
    if (contours.empty()) return;
    NodePath& contour = contours.back();
    if (contour.nodes.front().point != contour.nodes.back().point) contour.lineTo(contour.nodes.front().point);
    contour.closed = contour.nodes.size() > 2;
    if (!contour.closed) contours.pop_back();
}

std::vector<NodePath> placed(const Outline& letter, const Placing& place) {
    const auto at = [&](const RealPoint& point) { return place(point.x, point.y); };
    std::vector<NodePath> contours;
    for (const Outline::Contour& contour : letter.contours()) {
        contours.push_back(nodePathOf(contour, at, EmptyLines::Dropped));
        close(contours);
    }
    return contours;
}
} // namespace

// Splits at \r, so "ab\r\ncd" gives "ab" and "cd". An empty text gives one empty line, and a line
// end at the very end gives an empty last line. The views point into the text of the caller, which
// has to outlive them.
std::vector<std::string_view> linesOf(std::string_view text) {
    std::vector<std::string_view> lines;
    while (true) {
        const size_t end = text.find('\r');
        lines.push_back(text.substr(0, end));
        if (end == std::string_view::npos) return lines;
        // The minimum keeps the prefix within the text if \r is its last character.
        text.remove_prefix(std::min(end + 2, text.size())); // also skips the \n
    }
}

// Cuts twice: first the cell width at measuring size, then the result for the font size. A total
// of 100 becomes 112 (from 112.99), and with size 10 this gives 914 (from 914.6); without the
// first cut it would be 922. The cast keeps bytes above 127 from becoming negative indices.
int CV3PathLetters::GetWidth(char letter) const {
    const int width = cut(metrics->widths[uint8_t(letter)].Total() * cellOfEm);
    return cut(double(style.size) * (width * unitsOfPoint));
}

int CV3PathLetters::GetLongestLine(std::string_view text) const {
    double longest = 0;
    for (const std::string_view line : linesOf(text)) {
        double length = 0;
        for (const char letter : line)
            length += GetWidth(letter);
        longest = std::max(longest, length);
    }
    return cut(longest);
}

// The line spacing is a percentage. A height of 100 with a spacing of 120 gives 135, cut from
// 135.58.
int CV3PathLetters::GetLinePitch() const {
    const int height = cut(metrics->height * unitsOfPoint * double(style.size));
    return cut(height * double(style.lineSpacing) / 100 * cellOfEm);
}

// Uses the direction from the first point that differs from the start, since equal points would
// make the length zero. For a path from (0, 0) to (100, 0) the offset is (0, pitch), so lines
// follow below. If no point differs, the offset also goes straight down.
POINT CV3PathLetters::GetLineOffset(std::span<const POINT> path, size_t lines) const {
    const double pitch = double(lines) * GetLinePitch();
    const auto next = std::ranges::find_if(path, [&](POINT point) { return point != path.front(); });
    if (next == path.end()) return {0, cut(pitch)};
    const double x = double(path.front().x) - next->x, y = double(path.front().y) - next->y, length = std::hypot(x, y);
    return {cut(pitch * y / length), cut(-pitch * x / length)};
}

std::vector<int> CV3PathLetters::getWidths(std::string_view line) const {
    std::vector<int> widths;
    std::ranges::transform(line, std::back_inserter(widths), [this](char letter) { return GetWidth(letter); });
    return widths;
}

// The places are the middles of the letters, so each origin is moved back by half a width along
// the path. With a width of 40 and an angle of 90 degrees, it lies 20 units below the place. With
// a fixed angle only x is moved. The offset of one line, already cut, is multiplied by the line
// number.
std::vector<CV3PathLetters::Placed> CV3PathLetters::placeLine(std::string_view line, std::span<const int> widths,
                                                              size_t number, std::span<const POINT> path,
                                                              const int* fixedAngle) const {
    std::vector<Placed> letters;
    const POINT offset = GetLineOffset(path);
    const auto places = placeGlyphsOnPath(path, widths, PathAlignment(style.GetAlignment()));
    for (size_t i = 0; i < places.size(); ++i) {
        const double direction = radians(places[i].angle), half = widths[i] / 2.0;
        const double x = double(places[i].point.x) + cut(-half * std::cos(direction)) + double(number) * offset.x;
        const double y =
            double(places[i].point.y) + (fixedAngle ? 0 : cut(half * std::sin(direction))) + double(number) * offset.y;
        letters.push_back({line[i], {cut(x), cut(y)}, fixedAngle ? *fixedAngle : places[i].angle});
    }
    return letters;
}

std::vector<CV3PathLetters::Placed> CV3PathLetters::Place(std::string_view text, std::span<const POINT> path,
                                                          const int* fixedAngle) const {
    std::vector<Placed> letters;
    if (path.size() < 2) return letters;
    // Empty lines are counted too, so they leave a gap.
    size_t number = 0;
    for (const std::string_view line : linesOf(text))
        std::ranges::move(placeLine(line, getWidths(line), number++, path, fixedAngle), std::back_inserter(letters));
    return letters;
}

std::vector<CV3PathLetters::Placed> CV3PathLetters::PlaceWithEnds(std::string_view text, std::span<const POINT> path,
                                                                  const int* fixedAngle) const {
    constexpr int noWidth = 0;
    std::vector<Placed> places;
    if (path.size() < 2) return places;
    size_t number = 0;
    for (const std::string_view line : linesOf(text)) {
        std::vector<Placed> letters = placeLine(line, getWidths(line), number, path, fixedAngle);
        if (letters.empty()) {
            // An empty line has no letter to take its end from, so a single letter of width zero
            // is placed instead, which follows the alignment like others.
            std::ranges::move(placeLine("\r", {&noWidth, 1}, number, path, fixedAngle), std::back_inserter(places));
        } else {
            Placed end = letters.back();
            // The end lies one letter width further along the baseline of the last letter. This
            // must come before the letter becomes \r, because its width is needed.
            end.origin = Placing(end, 1)(GetWidth(end.letter), 0);
            end.letter = '\r';
            letters.push_back(end);
            std::ranges::move(letters, std::back_inserter(places));
        }
        ++number;
    }
    return places;
}

CV3PathLetters::Cell CV3PathLetters::GetCell(const Placed& letter) const {
    const double scale = unitsOfPoint * double(style.size) * cellOfEm;
    // Heights are measured from the baseline. With a scale of 1, a height of 100 and a descent of
    // 20, the cell reaches from -20 to 80.
    const double bottom = -metrics->descent * scale, top = bottom + metrics->height * scale;
    const double width = GetWidth(letter.letter == '\r' ? ' ' : letter.letter);
    const Placing place(letter, 1);
    return {place(0, top), place(width, top), place(width, bottom), place(0, bottom)};
}

std::vector<std::vector<NodePath>> CV3PathLetters::GetOutlines(std::span<const Placed> letters) const {
    const CV3MeasuringFont font(style, outlineHeight);
    const double scale = cut(double(style.size)); // truncated to whole points, as in old versions
    std::vector<std::vector<NodePath>> outlines;
    for (const Placed& letter : letters) {
        Outline outline;
        const std::string text = style.ToLetters({&letter.letter, 1});
        size_t at = 0;
        GLYPHMETRICS metrics;
        const char32_t code = nextCodePoint(text, at);
        // Control characters, blanks and letters without an outline get an empty entry, so that
        // the result keeps one entry for each letter, in the same order.
        const bool isSeen = code > ' ' && GetGlyphOutline(font.GetDC(), code, &metrics, &outline);
        outlines.push_back(isSeen ? placed(wholeLetter(outline), Placing(letter, scale)) : std::vector<NodePath>());
    }
    return outlines;
}

std::string CV3PathLetters::Wrap(std::string_view text, double length) const {
    constexpr std::string_view lineEnd = "\r\n";
    std::string wrapped;
    for (const std::string_view line : linesOf(text)) {
        // The lines are views into the text, so only the first one starts at its address.
        if (line.data() != text.data()) wrapped += lineEnd;
        size_t start = 0, blank = std::string_view::npos;
        double width = 0;
        for (size_t i = 0; i < line.size(); ++i) {
            width += GetWidth(line[i]);
            if (line[i] == ' ') blank = i;
            // A blank never causes a break, so blanks may stick out. The first letter of a line
            // doesn't either, so each line gets at least one letter even if the length is smaller
            // than that letter.
            if (width <= length || line[i] == ' ' || i == start) continue;
            const bool atBlank = blank != std::string_view::npos && blank > start;
            // With letters and blanks 10 wide and a length of 50, "ab cdef" exceeds it at e and
            // breaks at the blank, giving "ab" and "cdef"; "abcdefgh" has none and gives "abcde"
            // and "fgh". A blank at or before the start of the line doesn't count.
            const size_t end = atBlank ? blank : i;
            wrapped.append(line.substr(start, end - start)).append(lineEnd);
            start = end + atBlank;
            width = 0;
            // The letters from the new start up to this one have been passed already, so their
            // widths are added up again.
            for (size_t j = start; j <= i; ++j)
                width += GetWidth(line[j]);
        }
        wrapped.append(line.substr(start));
    }
    return wrapped;
}
