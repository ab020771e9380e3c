/*
 * Keeps a text as one string of bytes with two parallel lists: a font for each byte and for the
 * end, and a style for each paragraph. The constructor flattens the paragraphs and runs into this
 * form, and text() builds them again by joining neighbouring bytes of equal font. insert() and
 * erase() must change the string and both lists together, or places would no longer match their
 * styles. Changes of the look don't alter existing styles but add new ones, which the editor holds
 * for as long as it lives.
 */
#include "drawing/objects/text_editor.h"

#include <algorithm>
#include <cstring>

#include "platform/base/text.h"

namespace {
constexpr char paragraphEnd = '\n';

// The end of a paragraph counts as blank, so moving by words passes from one paragraph to the
// next.
bool isBlank(char c) { return c == ' ' || c == '\t' || c == paragraphEnd; }

// Converts the different line ends of word processors, web pages and old files into line feeds. They can't be omitted,
// as words would be joined.
std::string withOwnLineEnds(std::string_view typed) {
    // The pair has to come before the single "\r", or "a\r\nb" would get two line feeds instead of
    // one.
    constexpr std::string_view others[] = {"\r\n", "\r", "\v", "\f", "\u0085", "\u2028", "\u2029"};
    std::string clean;
    while (!typed.empty()) {
        const auto* const end = std::ranges::find_if(others, [&](auto each) { return typed.starts_with(each); });
        const bool isOther = end != std::end(others);
        clean += isOther ? paragraphEnd : typed.front();
        typed.remove_prefix(isOther ? end->size() : 1);
    }
    return clean;
}
} // namespace

TextEditor::TextEditor(IVnxStyleList* styles, const StyledText& text)
    : styles(styles) {
    for (const TextParagraph& paragraph : text) {
        if (!paragraphs.empty()) all += paragraphEnd;
        paragraphs.push_back(paragraph.style);
        for (const TextRun& run : paragraph.runs) {
            // Drops the extra entry of the previous run in the same paragraph. After a line feed
            // was added nothing is dropped, as that entry now belongs to the line feed.
            fonts.resize(all.size());
            all += run.text;
            fonts.resize(all.size() + 1, run.font); // includes the line feed at the end of the paragraph
        }
    }
}

StyledText TextEditor::text() const {
    StyledText out;
    size_t at = 0;
    for (const int32_t style : paragraphs) {
        TextParagraph& paragraph = out.emplace_back();
        paragraph.style = style;
        // The last paragraph has no line feed, so the search fails and the size of the text is
        // used.
        const size_t last = std::min(all.find(paragraphEnd, at), all.size());
        while (at < last) {
            const auto from = fonts.begin() + ptrdiff_t(at), to = fonts.begin() + ptrdiff_t(last);
            const auto other = std::find_if(from, to, [&](int32_t font) { return font != *from; });
            const auto count = size_t(other - from);
            paragraph.runs.push_back({all.substr(at, count), *from});
            at += count;
        }
        // An empty paragraph keeps an empty run, so the font stored at its end survives and can be
        // used for typing.
        if (paragraph.runs.empty()) paragraph.runs.push_back({{}, fonts[last]});
        at = last + 1;
    }
    return out;
}

// ---- places ---------------------------------------------------------------------------------------------------------

void TextEditor::moveTo(size_t place, Selection selection) {
    caret = std::min(place, all.size());
    if (selection == Selection::ends) anchor = caret;
    // A look chosen for the next letter is forgotten as soon as the caret is moved.
    typedNext = IVnxStyleList::noStyle;
}

size_t TextEditor::previousCharacter(size_t place) const { return place > 0 ? previousBorder(all, place) : 0; }
size_t TextEditor::nextCharacter(size_t place) const { return place < all.size() ? nextBorder(all, place) : place; }

size_t TextEditor::previousWord(size_t place) const {
    while (place > 0 && isBlank(all[place - 1]))
        --place;
    // Blanks are skipped first, so in "ab cd" the places 5, 3 and 0 follow each other.
    while (place > 0 && !isBlank(all[place - 1]))
        --place;
    return place;
}
size_t TextEditor::nextWord(size_t place) const {
    while (place < all.size() && !isBlank(all[place]))
        ++place;
    while (place < all.size() && isBlank(all[place]))
        ++place;
    return place;
}
std::pair<size_t, size_t> TextEditor::wordAt(size_t place) const {
    // The end of the text counts as blank. Line feeds never belong to the result, so it stays
    // within a paragraph.
    const bool blanks = place == all.size() || isBlank(all[place]);
    const auto belongs = [&](size_t at) { return all[at] != paragraphEnd && isBlank(all[at]) == blanks; };
    size_t start = place, end = place;
    while (start > 0 && belongs(start - 1))
        --start;
    while (end < all.size() && belongs(end))
        ++end;
    return {start, end};
}

size_t TextEditor::paragraphStart(size_t place) const {
    // Searching from the byte before the place keeps a caret in front of a line feed in the
    // paragraph that it ends.
    const size_t before = place > 0 ? all.rfind(paragraphEnd, place - 1) : std::string::npos;
    return before == std::string::npos ? 0 : before + 1;
}
size_t TextEditor::nextParagraph(size_t place) const {
    const size_t last = all.find(paragraphEnd, place);
    return last == std::string::npos ? all.size() : last + 1;
}
size_t TextEditor::paragraphAt(size_t place) const {
    // The number of line feeds before a place is the index of its paragraph.
    return size_t(std::count(all.begin(), all.begin() + ptrdiff_t(place), paragraphEnd));
}

// ---- changes --------------------------------------------------------------------------------------------------------

// Typed letters get the style of the previous one. At the beginning of a paragraph they get that of the next one.
int32_t TextEditor::fontForTyping() const {
    if (typedNext != IVnxStyleList::noStyle) return typedNext;
    const size_t place = start();
    return fonts[hasSelection() || place == paragraphStart(place) ? place : place - 1];
}

void TextEditor::insert(std::string_view typed) {
    const std::string clean = withOwnLineEnds(typed);
    // Must be read before the selection is erased, as replaced letters pass their font on to the
    // new ones.
    const int32_t font = fontForTyping();
    erase(start(), end());
    const size_t paragraph = paragraphAt(caret);
    const auto ends = size_t(std::ranges::count(clean, paragraphEnd));
    // Each line feed adds a paragraph, and both parts of a divided paragraph keep its style.
    paragraphs.insert(paragraphs.begin() + ptrdiff_t(paragraph), ends, paragraphs[paragraph]);
    all.insert(caret, clean);
    fonts.insert(fonts.begin() + ptrdiff_t(caret), clean.size(), font);
    caret = anchor = caret + clean.size();
}

void TextEditor::erase(size_t from, size_t to) {
    if (from >= to || to > all.size()) return;
    // Paragraphs are counted while the line feeds still exist. Erasing place 1 of "a\nb" removes
    // the second style, so the joined paragraph keeps the first.
    const size_t first = paragraphAt(from), last = paragraphAt(to);
    const auto after = paragraphs.begin() + ptrdiff_t(first) + 1;
    paragraphs.erase(after, after + ptrdiff_t(last - first));
    all.erase(from, to - from);
    fonts.erase(fonts.begin() + ptrdiff_t(from), fonts.begin() + ptrdiff_t(to));
    caret = anchor = from;
}

int32_t TextEditor::add(const Holder<IVnxStyle>& style) {
    added.emplace_back(styles, style);
    return added.back().id();
}

TextLook TextEditor::lookAt(size_t place) const {
    return lookOf(styles, {{}, fonts[place]}, {paragraphs[paragraphAt(place)], {}});
}

TextLook TextEditor::lookForTyping() const {
    if (hasSelection()) return lookAt(start());
    // Needs no paragraph, as this style was made from a complete look. The order of cases
    // otherwise matches fontForTyping().
    if (typedNext != IVnxStyleList::noStyle) return lookOf(styles, {{}, typedNext}, {{}, {}});
    return lookAt(caret == paragraphStart(caret) ? caret : caret - 1);
}
ParagraphLook TextEditor::paragraphLook() const {
    return lookOf(styles, TextParagraph{paragraphs[paragraphAt(start())], {}});
}

void TextEditor::changeFont(const std::function<void(TextLook&)>& change) {
    if (!hasSelection()) {
        TextLook look = lookForTyping();
        change(look);
        typedNext = add(makeFont(look));
        return;
    }
    // Each pass handles a stretch of letters with the same old font and gives it one new style, so
    // other differences within the selection remain.
    for (size_t at = start(); at < end();) {
        const int32_t old = fonts[at];
        const size_t paragraph = paragraphAt(at);
        TextLook look = lookAt(at);
        change(look);
        const int32_t font = add(makeFont(look));
        // Letters without a font of their own have that of their paragraph, so they are changed for each paragraph
        // separately.
        while (at < end() && fonts[at] == old && (old != IVnxStyleList::noStyle || paragraphAt(at) == paragraph))
            fonts[at++] = font;
    }
    // The entry for the end follows the last letter, so an empty last paragraph also gets the new
    // look.
    if (end() == all.size()) fonts.back() = fonts[end() - 1];
}

void TextEditor::changeParagraphs(const std::function<void(ParagraphLook&)>& change) {
    for (size_t i = paragraphAt(start()), last = paragraphAt(end()); i <= last; ++i) {
        ParagraphLook look = lookOf(styles, TextParagraph{paragraphs[i], {}});
        change(look);
        const TextParagraph like = {paragraphs[i], {}};
        // The new paragraph style gets a copy of the old paragraph's font, so letters without a
        // font of their own keep their look.
        paragraphs[i] = add(makeParagraph(look, add(makeFont(lookOf(styles, {}, like)))));
    }
}
