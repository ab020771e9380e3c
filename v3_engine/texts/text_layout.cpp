#include "v3_engine/texts/text_layout.h"

#include <algorithm>

namespace {
// The size of a line or of its beginning.
struct Extent {
    size_t count = 0;
    int64_t width = 0, blanks = 0;
    int32_t height = 0, descent = 0;
};
} // namespace

CV3TextLayout::CV3TextLayout(const CV3TextContent& content, const CV3Mapper& mapper, const Space& space)
    : content(content)
    , mapper(mapper)
    , space(space) {
    Update({.added = content.characters.size()});
}

// Lines that can't be affected by the change stay. From the first other one on, new lines are computed, until one ends
// where an old line did. All lines behind that are only moved.
CV3TextLayout::Rows CV3TextLayout::Update(const Change& change) {
    const size_t total = content.characters.size(), moved = change.added - change.removed;
    const auto isTouched = [&](const CV3TextLine& line) {
        // The last line also depends on text that is appended.
        return line.decided > change.at || (line.decided == total && change.at == total);
    };
    const auto first = size_t(std::ranges::find_if(lines, isTouched) - lines.begin());
    // The old line directly behind the change can't be reused if its paragraph may have changed.
    const size_t behind = change.at + change.removed + change.movesParagraphs;
    CV3CharMeasures measures(mapper);
    std::vector<CV3TextLine> made;
    size_t next = first; // index of the next old line that can be reused
    while (true) {
        const CV3TextLine* above = !made.empty() ? &made.back() : first > 0 ? &lines[first - 1] : nullptr;
        made.push_back(nextLine(above, measures));
        const CV3TextLine& line = made.back();
        if (line.End() == total && !line.endsParagraph) {
            next = lines.size();
            break;
        }
        while (next < lines.size() && (lines[next].first < behind || lines[next].first + moved < line.End()))
            ++next;
        const bool meets = next < lines.size() && lines[next].first + moved == line.End() &&
                           lines[next].startsParagraph == line.endsParagraph;
        if (meets && (line.endsParagraph || !change.movesParagraphs)) break;
    }
    Rows changed = {made.front().top, made.back().Bottom()};
    if (first < next)
        changed = {std::min(changed.top, lines[first].top), std::max(changed.bottom, lines[next - 1].Bottom())};
    if (next < lines.size()) {
        const int64_t down = topBelow(made.back()) - lines[next].top;
        const size_t paragraphs = made.back().paragraph + made.back().endsParagraph - lines[next].paragraph;
        if (down != 0) changed.bottom = lines.back().Bottom() + std::max<int64_t>(down, 0);
        for (size_t i = next; i < lines.size(); ++i) {
            lines[i].first += moved;
            lines[i].decided += moved;
            lines[i].paragraph += paragraphs;
            lines[i].top += down;
        }
    }
    replaceItems(lines, first, next - first, std::move(made));
    return changed;
}

const CV3TextStyle& CV3TextLayout::styleOf(size_t paragraph) const {
    const CV3TextStyleEntry* entry = content.paragraphs[paragraph].style.GetEntry();
    return entry && entry->value ? *entry->value : plainTextStyle();
}

CV3TextLine CV3TextLayout::nextLine(const CV3TextLine* above, CV3CharMeasures& measures) const {
    CV3TextLine line;
    if (above) {
        line.first = above->End();
        line.startsParagraph = above->endsParagraph;
        line.paragraph = above->paragraph + above->endsParagraph;
        line.top = topBelow(*above);
    } else {
        line.top = styleOf(0).spaceBefore;
    }
    fill(line, measures);
    return line;
}

int64_t CV3TextLayout::topBelow(const CV3TextLine& above) const {
    const CV3TextStyle& style = styleOf(above.paragraph);
    const int64_t top = above.top + int64_t(float(above.height) * style.lineSpacing * 0.01f);
    return above.endsParagraph ? top + style.spaceAfter + styleOf(above.paragraph + 1).spaceBefore : top;
}

// A line ends before the character that reaches its limit, or at the start of that word unless the line has no other.
// The blanks before that word belong to the line, but not to its width.
void CV3TextLayout::fill(CV3TextLine& line, CV3CharMeasures& measures) const {
    const CV3TextStyle& style = styleOf(line.paragraph);
    const int64_t left = int64_t(style.leftIndent) + (line.startsParagraph ? style.firstIndent : 0);
    const int64_t right = int64_t(space.width) - style.rightIndent;
    const std::vector<CV3TextChar>& characters = content.characters;

    Extent taken, beforeWord, letters; // letters: without the blanks at the end
    int64_t last = 0;
    size_t at = line.first;
    while (at < characters.size() && !line.endsParagraph && (at == line.first || taken.width < right - left)) {
        const CV3TextChar& character = characters[at];
        const CV3CharMeasure& measure = measures.For(character);
        const bool isWordStart = taken.count > letters.count && !character.IsBlank();
        if (isWordStart) beforeWord = {taken.count, letters.width, letters.blanks, taken.height, taken.descent};
        last = measure.GetAdvance(character.code);
        taken = {taken.count + 1, taken.width + last, taken.blanks + character.IsBlank(),
                 std::max(taken.height, measure.height), std::min(taken.descent, measure.descent)};
        if (!character.IsBlank()) letters = taken;
        line.endsParagraph = character.EndsParagraph();
        ++at;
    }
    line.decided = at + (at == characters.size()); // at the end of the text, letters can still be appended
    const bool isBroken = taken.width >= right - left && beforeWord.count > 0;
    if (isBroken) {
        taken = beforeWord;
        line.endsParagraph = false;
    }
    line.count = taken.count;
    line.height = taken.height;
    line.descent = taken.descent;
    if (line.height == 0 || line.descent == 0) {
        CV3TextStyle empty = style;
        empty.size = space.emptySize;
        const CV3CharMeasure measure(empty, mapper);
        line.height = measure.height;
        line.descent = measure.descent;
    }

    const int64_t rest = right - left - taken.width;
    const bool isOpenEnd = line.End() == characters.size() && !line.endsParagraph;
    line.start = left;
    switch (style.GetAlignment()) {
    case CV3TextStyle::right: // the character that ends the paragraph is beyond the limit
        line.start += rest + (isBroken || isOpenEnd ? 0 : last);
        break;
    case CV3TextStyle::centered: line.start += (rest + (line.endsParagraph ? last : 0)) / 2; break;
    case CV3TextStyle::justified: line.stretch = isBroken && taken.blanks > 0 ? rest / taken.blanks : 0; break;
    default: break;
    }
}
