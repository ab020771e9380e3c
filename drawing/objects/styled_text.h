// Texts as the document's styles keep them: a text style names its paragraphs' and its characters' styles.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "drawing/document/style.h"
#include "drawing/document/text_and_table_data.h"

struct TextRun { // characters that look alike
    std::string text;
    int32_t font = IVnxStyleList::noStyle; // none: that of the paragraph
};
struct TextParagraph {
    int32_t style = IVnxStyleList::noStyle;
    std::vector<TextRun> runs; // at least one, which may be empty
};
using StyledText = std::vector<TextParagraph>; // at least one

StyledText readText(IVnxStyleList* styles, int32_t id); // an empty one when there is no such text
#pragma GCC visibility push(default)
Holder<IVnxStyle> makeText(const StyledText& text); // to be added to the same document
TextBlock packText(const StyledText& text);         // as records carry it
#pragma GCC visibility pop

// How characters look when all styles have been asked.
struct TextLook {
    std::string face;
    uint32_t flags = 0; // FontFlags
    float size = 12;    // points
    uint32_t charSet = 1;
    int32_t fill = IVnxStyleList::noStyle, pen = IVnxStyleList::noStyle;
    bool operator==(const TextLook&) const = default;
};
struct ParagraphLook {
    uint32_t alignment = 0; // tagVNXPARAGRAPHSTYLEDATA::Alignment
    float lineSpacing = 1;
};
TextLook lookOf(IVnxStyleList* styles, const TextRun& run, const TextParagraph& paragraph);
#pragma GCC visibility push(default)
Holder<IVnxStyle> makeFont(const TextLook& look);
#pragma GCC visibility pop
Holder<IVnxStyle> makeParagraph(const ParagraphLook& look, int32_t font);
ParagraphLook lookOf(IVnxStyleList* styles, const TextParagraph& paragraph);

// Other looks for all of its letters. The styles live as long as the result, or until the text uses them.
class AddedStyle;
std::vector<AddedStyle> changeFonts(IVnxStyleList* styles, StyledText& text,
                                    const std::function<void(TextLook&)>& change);

// The same text with other characters: all of them look like the first ones. Line ends part paragraphs.
StyledText replaceText(const StyledText& old, std::string_view characters);
