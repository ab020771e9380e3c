// A text while somebody types: a caret, a selection, and looks for what lies between. It knows no screen.
#pragma once

#include <functional>
#include <utility>

#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"

class TextEditor {
public:
    TextEditor(IVnxStyleList* styles, const StyledText& text);
    StyledText text() const;

    // Places are bytes of all characters; between paragraphs stands a line feed.
    const std::string& characters() const { return all; }
    size_t caret = 0, anchor = 0; // the selection lies between them
    size_t start() const { return std::min(caret, anchor); }
    size_t end() const { return std::max(caret, anchor); }
    bool hasSelection() const { return caret != anchor; }
    std::string selected() const { return all.substr(start(), end() - start()); }

    enum class Selection { ends, extends };
    void moveTo(size_t place, Selection selection);
    size_t previousCharacter(size_t place) const;
    size_t nextCharacter(size_t place) const;
    size_t previousWord(size_t place) const; // the beginning of a word, as the next
    size_t nextWord(size_t place) const;
    std::pair<size_t, size_t> wordAt(size_t place) const; // its start and end; between words the blanks
    size_t paragraphStart(size_t place) const;
    size_t nextParagraph(size_t place) const; // the end of the text behind the last one

    void insert(std::string_view typed); // in place of the selection
    void erase(size_t from, size_t to);

    TextLook lookForTyping() const; // of the selection's first letter; without one, of what is typed next
    ParagraphLook paragraphLook() const;
    // These change that, for the whole selection.
    void changeFont(const std::function<void(TextLook&)>& change);
    void changeParagraphs(const std::function<void(ParagraphLook&)>& change);

private:
    int32_t add(const Holder<IVnxStyle>& style);
    TextLook lookAt(size_t place) const;
    size_t paragraphAt(size_t place) const;
    int32_t fontForTyping() const;

    IVnxStyleList* const styles;
    std::string all;
    std::vector<int32_t> fonts;      // of each byte, and of the end
    std::vector<int32_t> paragraphs; // their styles
    int32_t typedNext = IVnxStyleList::noStyle;
    std::vector<AddedStyle> added; // they live as long as the text can name them
};
