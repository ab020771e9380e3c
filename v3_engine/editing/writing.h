// The base class of editors for texts: caret and selection, keys, styles, clipboard. A place in a text is the index of
// the character behind the caret, or the number of characters at the end.
#pragma once

#include "v3_engine/editing/editor.h"
#include "v3_engine/texts/text_block.h"
#include "v3_engine/texts/text_layout.h"

// The values are part of the interface for other programs.
enum class V3TextCommand : int32_t {
    bold = 1,
    italic = 2,
    underlined = 3,
    struckOut = 4,
    alignLeft = 10, // for the paragraphs of the selection or the caret; also the next three
    center = 11,
    alignRight = 12,
    justify = 13,
    defaultFace = 20, // from the style of new texts
    defaultSize = 21,
    // The document's default style, for whole paragraphs and their letters; 40 to 49 have the same effect.
    defaultLook = 22,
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

    // The style of the first selected letter. Without a selection, that of the next typed letter.
    virtual CV3TextStyle GetStyle() const = 0;
    // Applies parts of a style (V3LookPart) to the selection. Without a selection, to the next typed letter.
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

    static bool IsText(char32_t letter); // false for characters that come from keys used as commands

protected:
    struct Part {
        size_t from, to;
        bool isEmpty() const { return from == to; }
    };
    enum class Step { other, typing, deletion };

    virtual size_t GetEnd() const = 0; // the place behind the last character
    virtual size_t GetPlaceAfter(CV3TextLayout::Step step, size_t place) const = 0;
    virtual size_t GetLineNumber(size_t place) const = 0;
    virtual bool IsOnText(const V3Mouse& mouse) const = 0;
    enum class Aim { caret, end, letter }; // for a press; while dragging; for a double click
    virtual size_t GetPlaceAt(POINT point, Aim aim) const = 0;
    virtual RECT GetCaretBox() const = 0; // document units
    virtual RECT GetTextBox() const = 0;

    virtual std::vector<CV3TextChar> GetCharacters(Part part) const = 0;
    // Returns nullopt if no character set contains this letter together with those that must have the same set.
    virtual std::optional<CV3LooseText> Encode(const std::string& letter) const;
    // Must be called within an undo step. Returns the area that looks different, and moves the caret behind the new
    // characters.
    virtual CV3Bounds Replace(Part part, std::span<const CV3LooseText> with) = 0;

    Part selected() const { return {std::min(anchor, caret), std::max(anchor, caret)}; }
    void keepSelection(); // adds an undo record that restores the selection
    virtual void ShowPlace();
    bool IsCaretShown() const { return isCaretShown && selected().isEmpty(); }

    const CV3Place place;
    size_t anchor = 0, caret = 0;
    std::optional<CV3TextStyle> nextStyle; // chosen by the user for the next typed letter at this place
    Step step = Step::other;               // the last change; another one of the same kind is added to its undo step
    uint32_t stepNumber = 0;               // CV3DocData::GetUndoNumber() after the last change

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
