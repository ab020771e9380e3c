// For tests: a document with a text in a frame, whose letters are all equally wide.
#pragma once

#include <gtest/gtest.h>

#include "v3_engine/document/document_data.h"
#include "v3_engine/texts/para_text.h"

class FrameText : public testing::Test {
protected:
    FrameText() {
        place.page = document.pages.GetAt(1)->shared_from_this();
        place.layer = place.page->object->layers.GetFirst()->shared_from_this();
        text = std::make_shared<CV3ParaText>();
        place.object = document.InsertObject(place, text, nullptr, false).shared_from_this();
        plain.fontName = "Courier New"; // all letters are equally wide
        // A line is broken as soon as its width reaches the limit. Without indents, "a b"
        // therefore doesn't fit into a width of 3 * letter, and shownLines() gives "a |b|".
        letter = measured(plain).GetAdvance('a');
        height = measured(plain).height;
    }

    CV3CharMeasure measured(const CV3TextStyle& style) const { return {style, mapper}; }
    CV3TextStyleUse use(const CV3TextStyle& style) { return addTextStyle(document.GetTextStyles(), style); }
    // Turns every byte of `codes` into one character with the same style use. It fills in no
    // paragraphs: set() adds its own, and Replace() derives them from the paragraph ends among the
    // characters.
    CV3TextContent letters(std::string_view codes, const CV3TextStyle& style) {
        const CV3TextStyleUse used = use(style);
        CV3TextContent made;
        for (const char code : codes)
            made.characters.push_back({uint8_t(code), used});
        return made;
    }
    void setFrame(const RECT& to) {
        text->SetCorners({POINT{to.left, to.top}, {to.right, to.top}, {to.right, to.bottom}, {to.left, to.bottom}},
                         nullptr);
    }
    void set(std::string_view codes, const CV3TextStyle& style, int width) {
        setFrame({0, 0, width, 1000000});
        CV3TextContent content = letters(codes, style);
        content.paragraphs = {{use(style), use(style), 0}};
        text->SetContent(std::move(content), nullptr);
    }
    const std::vector<CV3TextLine>& lines() const { return text->GetLayout().GetLines(); }
    // Puts '|' behind each line and shows the end of a paragraph as '$'. In a wide frame "ab\rc"
    // gives "ab$|c|", and "a\r" gives "a$||" because an empty line follows the last end.
    std::string shownLines() const {
        std::string shown;
        for (const CV3TextLine& line : lines()) {
            for (size_t i = line.first; i < line.End(); ++i)
                shown += text->GetContent().characters[i].EndsParagraph() ? '$'
                                                                          : char(text->GetContent().characters[i].code);
            shown += '|';
        }
        return shown;
    }

    CV3DocData document{CV3PageSetup()};
    // Must be declared behind `document`: members are initialized in the order of declaration, and
    // this one reads the document's measure.
    const CV3Mapper mapper{document.GetMeasure(), CV3Unit::Of(CV3Unit::points)};
    CV3Place place;
    std::shared_ptr<CV3ParaText> text;
    CV3TextStyle plain;
    int letter = 0, height = 0;
};
