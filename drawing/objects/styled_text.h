// Texts in the structure of the document's styles: a text style refers to the styles of its paragraphs and characters.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "drawing/document/style.h"
#include "drawing/document/text_and_table_data.h"

struct TextRun { // characters of one style
    std::string text;
    int32_t font = IVnxStyleList::noStyle; // -1: the paragraph's font
};
struct TextParagraph {
    int32_t style = IVnxStyleList::noStyle;
    std::vector<TextRun> runs; // never empty, but a run may be
};
using StyledText = std::vector<TextParagraph>; // never empty

StyledText readText(IVnxStyleList* styles, int32_t id); // returns an empty text if there is none with this id
#pragma GCC visibility push(default)
Holder<IVnxStyle> makeText(const StyledText& text); // can be added to the same document only
TextBlock packText(const StyledText& text);         // in the format of records
#pragma GCC visibility pop

// The resulting look of characters, after evaluating all styles.
struct TextLook {
    std::string face;
    uint32_t flags = 0; // FontFlags
    float size = 12;    // in points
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

// Changes the font of all letters. Keep the result until the text has been added to the document, as it holds the new
// styles.
class AddedStyle;
std::vector<AddedStyle> changeFonts(IVnxStyleList* styles, StyledText& text,
                                    const std::function<void(TextLook&)>& change);

// Returns the text with other characters, which all get the font of the first one. Each line becomes a paragraph.
StyledText replaceText(const StyledText& old, std::string_view characters);
