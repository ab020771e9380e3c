// Finds the positions of places in a text, and the places at positions.
#include <algorithm>

#include "platform/base/numbers.h"
#include "v3_engine/texts/text_layout.h"

// Maps places, which are indexes into the characters, to coordinates and back. GetPositions() is
// the base: it adds up the advances of a line to count + 1 x values, the left edge of each
// character and the end of the last one, with the stretch of the line added at blanks. Hits,
// carets, areas and steps up or down find a line first and then use these values. The lines must
// not be empty and must be sorted by first and by top, since they are found by binary search.
std::vector<int64_t> CV3TextLayout::GetPositions(const CV3TextLine& line) const {
    std::vector<int64_t> positions = {line.start};
    positions.reserve(line.count + 1);
    CV3CharMeasures measures(mapper);
    for (size_t i = line.first; i < line.End(); ++i) {
        const CV3TextChar& character = content.characters[i];
        const int64_t stretch = character.IsBlank() ? line.stretch : 0;
        positions.push_back(positions.back() + measures.For(character).GetAdvance(character.code) + stretch);
    }
    return positions;
}

// Where one line ends and the next starts, the place belongs to the next: with lines starting at
// 0, 5 and 9, place 5 is in the second.
const CV3TextLine& CV3TextLayout::GetLineOf(size_t place) const {
    return *std::prev(std::ranges::upper_bound(lines, place, {}, &CV3TextLine::first));
}

const CV3TextLine& CV3TextLayout::GetLineAtY(int64_t y) const {
    // With tops 0, 100 and 200, y = 150 gives the second line. Above all lines it is the first,
    // below them the last.
    const auto below = std::ranges::lower_bound(lines, y, {}, &CV3TextLine::top);
    return below == lines.begin() ? *below : *std::prev(below);
}

size_t CV3TextLayout::GetPlaceAt(POINT point, Behind behind) const {
    return placeAtX(GetLineAtY(point.y), point.x, behind);
}

// The place before the first character whose centre isn't to the left of x.
size_t CV3TextLayout::placeAtX(const CV3TextLine& line, int64_t x, Behind behind) const {
    const std::vector<int64_t> positions = GetPositions(line);
    // The place behind the last character is also the start of the next line, where GetLineOf()
    // would find it. So it is returned only for the last line, or on request within a paragraph.
    const bool mayPass = &line == &lines.back() || (behind == Behind::nextLine && !line.endsParagraph);
    const size_t last = line.count - !mayPass;
    size_t column = 0;
    while (column < last && (positions[column] + positions[column + 1]) / 2 < x)
        ++column;
    return line.first + column;
}

CV3TextLayout::Caret CV3TextLayout::GetCaret(size_t place) const {
    const CV3TextLine& line = GetLineOf(place);
    Caret caret = {GetPositions(line)[place - line.first], line.top, line.height};
    if (place == 0 || line.count == 0) return caret;
    CV3CharMeasures measures(mapper);
    const CV3CharMeasure& before = measures.For(content.characters[place - 1]);
    // The bottom is at the baseline minus the descent: baseline 1000, descent -200 and height 900
    // give a caret from 300 to 1200.
    caret.top = line.Baseline() - before.descent - before.height;
    caret.height = before.height;
    return caret;
}

std::vector<RECT> CV3TextLayout::GetAreas(size_t from, size_t to) const {
    std::vector<RECT> areas;
    // One rectangle per line: the first is cut at from, the last at to, which is exclusive.
    for (const CV3TextLine* line = &GetLineOf(from); line <= &lines.back() && line->first < to; ++line) {
        const std::vector<int64_t> positions = GetPositions(*line);
        const int64_t left = positions[std::max(from, line->first) - line->first];
        const int64_t right = positions[std::min(to, line->End()) - line->first];
        areas.push_back(
            {cut(double(left)), cut(double(line->top)), cut(double(right)), cut(double(line->top) + line->height)});
    }
    return areas;
}

// The end of a paragraph and the start of a line count too.
bool CV3TextLayout::isWordStart(size_t place) const {
    const auto& characters = content.characters;
    return place == 0 || place == characters.size() || GetLineOf(place).first == place ||
           characters[place].EndsParagraph() || (characters[place - 1].IsBlank() && !characters[place].IsBlank());
}

size_t CV3TextLayout::GetPlaceAfter(Step step, size_t place) const {
    const CV3TextLine& line = GetLineOf(place);
    const size_t end = content.characters.size();
    switch (step) {
    case Step::left: return place - (place > 0);
    case Step::right: return place + (place < end);
    case Step::wordLeft:
        // The place moves before each test, so a step from a word start doesn't stay there. Place
        // 0 counts as a start and ends the loop.
        while (place > 0 && !isWordStart(--place)) {
        }
        return place;
    case Step::wordRight:
        while (place < end && !isWordStart(++place)) {
        }
        return place;
    case Step::lineStart: return line.first;
    // Except in the last line, this is before the last character, because End() already belongs to
    // the next line.
    case Step::lineEnd: return line.End() - (&line != &lines.back());
    case Step::textStart: return 0;
    case Step::textEnd: return end;
    case Step::up:
    case Step::down: break;
    }
    const CV3TextLine* const neighbour = &line + (step == Step::up ? -1 : 1);
    const bool exists = step == Step::up ? line.first > 0 : &line != &lines.back();
    return exists ? placeAtX(*neighbour, GetPositions(line)[place - line.first]) : place;
}
