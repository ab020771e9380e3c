// What all have in common who write in a text by hand: caret and selection, keys, looks, clipboard. Places in a text
// are those before a character, or behind the last one.
#pragma once

#include "v3_engine/editing/editor.h"
#include "v3_engine/texts/text_block.h"
#include "v3_engine/texts/text_layout.h"

// The numbers are those by which callers know them.
enum class V3TextCommand : int32_t {
    bold = 1,
    italic = 2,
    underlined = 3,
    struckOut = 4,
    alignLeft = 10, // paragraphs in which something is selected, or that of the caret; so do the next ones
    center = 11,
    alignRight = 12,
    justify = 13,
    defaultFace = 20, // as new texts have it
    defaultSize = 21,
    defaultLook = 22, // of the document, for paragraphs and their letters; from 40 to 49 as well
    copy = 30,
    cut = 31,
    paste = 32,
    selectAll = 34,
    hardSpace = 50,
};

class V3Writing : public V3Editor {
public:
    V3Writing(CV3DocData& document, V3EditView& view, const CV3Place& place)
        : V3Editor(document, view, place.object)
        , place(place) {}

    void PlaceCaret(POINT near) { moveTo(GetPlaceAt(near, Aim::caret), false); }
    void ExecuteCommand(V3TextCommand command);
    virtual bool IsCommandEnabled(V3TextCommand command) const;

    // Of the selection's first letter; without one, of what is typed next.
    virtual CV3TextStyle GetStyle() const = 0;
    // Of V3LookPart, for what is selected, or for what is typed next.
    virtual void ApplyStyle(const CV3TextStyle& like, uint32_t parts) = 0;
    virtual void ApplyToParagraphs(const CV3TextStyle& like, uint32_t parts) = 0;

    bool Press(const V3Mouse& mouse) override;
    bool DoublePress(const V3Mouse& mouse) override;
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse&) override { isDragging = false; }
    void Drop() override { isDragging = false; }
    StockCursor GetCursor(const V3Mouse& mouse) const override;
    bool Key(WPARAM key, bool shift, bool control) override;
    bool TakesLetters() const override { return true; }
    void Letter(char32_t letter) override;
    bool Run(V3EditCommand command) override;
    void Blink() override;
    void OnChanged(const CV3PageNode*, const CV3Bounds&) override;
    void Finish() override;

    static bool IsText(char32_t letter); // which keys give as well when they are meant as commands

protected:
    struct Part {
        size_t from, to;
        bool isEmpty() const { return from == to; }
    };
    enum class Step { other, typing, deletion };

    virtual size_t GetEnd() const = 0; // the last place
    virtual size_t GetPlaceAfter(CV3TextLayout::Step step, size_t place) const = 0;
    virtual size_t GetLineNumber(size_t place) const = 0;
    virtual bool IsOnText(const V3Mouse& mouse) const = 0;
    enum class Aim { caret, end, letter }; // of a press, of a drag, of a double click
    virtual size_t GetPlaceAt(POINT point, Aim aim) const = 0;
    virtual RECT GetCaretBox() const = 0; // document units
    virtual RECT GetTextBox() const = 0;

    virtual std::vector<CV3TextChar> GetCharacters(Part part) const = 0;
    // Nothing: none of the character sets has this letter and those that it would stand with.
    virtual std::optional<CV3LooseText> Encode(const std::string& letter) const;
    // Within an undo step. Gives what looks different now, and moves the caret behind what is new.
    virtual CV3Bounds Replace(Part part, std::span<const CV3LooseText> with) = 0;

    Part selected() const { return {std::min(anchor, caret), std::max(anchor, caret)}; }
    void keepSelection(); // with the open undo step, which brings it back
    virtual void ShowPlace();
    bool IsCaretShown() const { return isCaretShown && selected().isEmpty(); }

    const CV3Place place;
    size_t anchor = 0, caret = 0;
    std::optional<CV3TextStyle> nextStyle; // chosen for what is typed next at this place
    Step step = Step::other;               // the last one; others of its kind continue it
    uint32_t stepNumber = 0;               // in the document

private:
    void select(size_t from, size_t to);
    void moveTo(size_t to, bool extends) { select(extends ? anchor : to, to); }
    void replace(Part part, std::span<const CV3LooseText> with, Step next);
    void typeLetter(char32_t letter);
    bool copy() const;
    void paste();
    void scrollToCaret() const;

    bool isCaretShown = true, isDragging = false;
    POINT pointer = {}; // pixels
};
