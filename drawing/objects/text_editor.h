// The editing state of a text: caret, selection and styles. Independent of the screen.
#pragma once

#include <functional>
#include <utility>

#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"

class TextEditor {
public:
    TextEditor(IVnxStyleList* styles, const StyledText& text);
    StyledText text() const;

    // Places are byte offsets into all characters. Paragraphs are separated by a line feed.
    const std::string& characters() const { return all; }
    size_t caret = 0, anchor = 0; // both ends of the selection
    size_t start() const { return std::min(caret, anchor); }
    size_t end() const { return std::max(caret, anchor); }
    bool hasSelection() const { return caret != anchor; }
    std::string selected() const { return all.substr(start(), end() - start()); }

    enum class Selection { ends, extends };
    void moveTo(size_t place, Selection selection);
    size_t previousCharacter(size_t place) const;
    size_t nextCharacter(size_t place) const;
    size_t previousWord(size_t place) const; // returns the beginning of a word, like nextWord()
    size_t nextWord(size_t place) const;
    std::pair<size_t, size_t> wordAt(size_t place) const; // start and end of a word or, between words, of the blanks
    size_t paragraphStart(size_t place) const;
    size_t nextParagraph(size_t place) const; // for the last paragraph the end of the text

    void insert(std::string_view typed); // replaces the selection
    void erase(size_t from, size_t to);

    // The look of the selection's first letter or, without a selection, of the next typed letter.
    TextLook lookForTyping() const;
    ParagraphLook paragraphLook() const;
    // These functions change the look for the whole selection, or for the next typed letter.
    void changeFont(const std::function<void(TextLook&)>& change);
    void changeParagraphs(const std::function<void(ParagraphLook&)>& change);

private:
    int32_t add(const Holder<IVnxStyle>& style);
    TextLook lookAt(size_t place) const;
    size_t paragraphAt(size_t place) const;
    int32_t fontForTyping() const;

    IVnxStyleList* const styles;
    std::string all;
    std::vector<int32_t> fonts;      // style of each byte, plus one for the end
    std::vector<int32_t> paragraphs; // style of each paragraph
    int32_t typedNext = IVnxStyleList::noStyle;
    std::vector<AddedStyle> added; // keeps these styles while the text may refer to them
};
