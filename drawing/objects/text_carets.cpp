/*
 * Relates byte positions of a text to the letters of its layout and to points of the document. The
 * constructor adds up the lengths of the runs, so the start of a run plus a letter's own offset
 * gives a position in the whole text. From a position, spotOf() finds a line and a distance along
 * it, which box() turns into document coordinates. From a point, placeAt() goes back through the
 * inverse matrix and then asks placeIn() or, for text along a path, placeOnPath(). Layout and
 * frame are kept as references, so both must outlive the object.
 */
#include "drawing/objects/text_carets.h"

#include <algorithm>
#include <cmath>

#include "drawing/geometry/measure.h"
#include "platform/base/numbers.h"

TextCarets::TextCarets(const TextLayout& layout, const StyledText& text, const tagTEXTPLACEMENT& frame)
    : layout(layout)
    , frame(frame)
    , isOnPath(!TextPlace::breaksLines(frame.flags) && frame.path) {
    textPrepareFrameMatrix(&frame, &toDocument);
    size_t at = 0;
    // Paragraphs with the runs "ab", "c" and then "d" give the starts {0, 2} and {4}, as position
    // 3 is the end of the first paragraph.
    for (const TextParagraph& paragraph : text) {
        auto& own = runs.emplace_back();
        for (const TextRun& run : paragraph.runs) {
            own.push_back(at);
            at += run.text.size();
        }
        ++at; // for the end of the paragraph
    }
}

size_t TextCarets::startOf(size_t index) const {
    const Line& line = layout.lines[index];
    // An empty line has no letter to ask, so it starts where its paragraph does. This needs at
    // least one run in the paragraph.
    if (line.letters.empty()) return runStart(line, 0);
    return runStart(line, line.letters.front().run) + line.letters.front().start;
}

size_t TextCarets::endOf(size_t index) const {
    const Line& line = layout.lines[index];
    if (line.letters.empty()) return startOf(index);
    const TextLayout::Letter& last = line.letters.back();
    // If the paragraph continues in the next line, the position after the last letter belongs to the next line.
    const bool goesOn = index + 1 < layout.lines.size() && layout.lines[index + 1].paragraph == line.paragraph;
    // If a wrapped line has letters at 0, 1 and 2, the result is 2, as 3 is already the start of
    // the next line.
    return runStart(line, last.run) + (goesOn ? last.start : last.end);
}

std::pair<size_t, size_t> TextCarets::borders(size_t place) const {
    const Line& line = layout.lines[spotOf(place).line];
    for (const TextLayout::Letter& letter : line.letters) {
        const size_t run = runStart(line, letter.run);
        // Both comparisons are strict. For a letter with the bytes 4 to 7, place 5 gives {4, 7},
        // but 4 gives {4, 4}.
        if (run + letter.start < place && place < run + letter.end) return {run + letter.start, run + letter.end};
    }
    return {place, place};
}

TextCarets::Spot TextCarets::spotOf(size_t place) const {
    size_t index = 0;
    // Takes the last line that starts at or before the place, so a place between two wrapped lines
    // belongs to the second one.
    while (index + 1 < layout.lines.size() && startOf(index + 1) <= place)
        ++index;
    const Line& line = layout.lines[index];
    // Remains the result for an empty line. Otherwise it follows the far side of each letter
    // passed, which is the left side for letters written from right to left.
    double x = line.start;
    for (const TextLayout::Letter& letter : line.letters) {
        if (place <= runStart(line, letter.run) + letter.start)
            return {index, letter.rightToLeft ? letter.right : letter.left};
        x = letter.rightToLeft ? letter.left : letter.right;
    }
    return {index, x};
}

size_t TextCarets::placeIn(size_t index, double x) const {
    const Line& line = layout.lines[index];
    const size_t last = endOf(index);
    size_t best = startOf(index);
    double least = HUGE_VAL;
    auto offer = [&](double at, size_t place) {
        // At equal distances the first offer wins. Places after `last` are refused because
        // spotOf() would put them on the next line.
        if (std::abs(at - x) >= least || place > last) return;
        least = std::abs(at - x);
        best = place;
    };
    for (const TextLayout::Letter& letter : line.letters) {
        const size_t run = runStart(line, letter.run);
        offer(letter.rightToLeft ? letter.right : letter.left, run + letter.start);
        offer(letter.rightToLeft ? letter.left : letter.right, run + letter.end);
    }
    return best;
}

std::optional<size_t> TextCarets::placeAt(POINT point) const {
    constexpr double reach = 500; // half a millimetre
    tagTRANSFORMMATRIX2D m;
    // A matrix without an inverse gives no place. The test for lines also protects the call of
    // back() below.
    if (!mtInvertMatrix(&m, &toDocument) || layout.lines.empty()) return {};
    const RealPoint at = m({double(point.x), double(point.y)});
    if (isOnPath) return placeOnPath(at);
    size_t index = 0;
    // Points above the first line stay with it, and points below the last one get the last line.
    while (index + 1 < layout.lines.size() && at.y >= layout.lines[index + 1].top)
        ++index;
    // The letters may extend beyond the frame.
    const Line& line = layout.lines[index];
    double left = 0, right = frame.width;
    for (const TextLayout::Letter& letter : line.letters) {
        left = std::min(left, letter.left);
        right = std::max(right, letter.right);
    }
    const double bottom = std::max(double(frame.height), layout.lines.back().bottom);
    if (at.x < left - reach || at.x > right + reach || at.y < -reach || at.y > bottom + reach) return {};
    return placeIn(index, at.x);
}

// ---- along a path ---------------------------------------------------------------------------------------------------

RealPoint TextCarets::onPath(const Line& line, double along, double down) {
    // The path function takes whole distances. At an angle of 0 the result lies `down` units
    // straight below the point on the path.
    const int distance = roundHalfAway(along);
    POINT at;
    float angle = 0;
    mpplGeneratePointsOnMPPL(line.path.get(), &distance, &at, &angle, 1);
    return {at.x + std::sin(angle) * down, at.y + std::cos(angle) * down};
}

std::optional<size_t> TextCarets::placeOnPath(RealPoint at) const {
    std::optional<size_t> best;
    double least = HUGE_VAL;
    for (const Line& line : layout.lines)
        for (const TextLayout::Letter& letter : line.letters)
            for (const bool behind : {false, true}) {
                const RealPoint border = onPath(line, behind != letter.rightToLeft ? letter.right : letter.left,
                                                (line.top + line.bottom) / 2);
                const double distance = std::hypot(border.x - at.x, border.y - at.y);
                // Distances are measured to the middle of the line's height. Anything farther away
                // than the line is high is no hit, so a point far from the path gives no value.
                if (distance >= least || distance > line.bottom - line.top) continue;
                least = distance;
                best = runStart(line, letter.run) + (behind ? letter.end : letter.start);
            }
    return best;
}

// ---- bounds of letters ----------------------------------------------------------------------------------------------

std::array<POINT, 4> TextCarets::box(size_t index, double left, double right) const {
    const Line& line = layout.lines[index];
    auto corner = [&](double along, double down) {
        const RealPoint at = isOnPath ? onPath(line, along, down) : RealPoint{along, down};
        const tagTRANSFORMMATRIX2D& m = toDocument;
        return POINT{roundHalfAway(m.m11 * at.x + m.m21 * at.y + m.dx),
                     roundHalfAway(m.m12 * at.x + m.m22 * at.y + m.dy)};
    };
    return {corner(left, line.top), corner(right, line.top), corner(right, line.bottom), corner(left, line.bottom)};
}

std::vector<std::array<POINT, 4>> TextCarets::boxes(size_t from, size_t to) const {
    std::vector<std::array<POINT, 4>> all;
    for (size_t index = 0; index < layout.lines.size(); ++index)
        for (const TextLayout::Letter& letter : layout.lines[index].letters) {
            const size_t run = runStart(layout.lines[index], letter.run);
            // Letters that are only partly in the range are left out.
            if (run + letter.start >= from && run + letter.end <= to)
                all.push_back(box(index, letter.left, letter.right));
        }
    return all;
}
