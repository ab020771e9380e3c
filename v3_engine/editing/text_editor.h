// Writes in a frame text: caret, selection, letters and their looks.
#pragma once

#include "v3_engine/editing/editor.h"
#include "v3_engine/texts/para_text.h"
#include "v3_engine/texts/text_block.h"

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
    defaultFace = 20, // as that of the document's default text style
    defaultSize = 21,
    defaultLook = 22, // of paragraphs and their letters; from 40 to 49 as well
    copy = 30,
    cut = 31,
    paste = 32,
    selectAll = 34,
    hardSpace = 50,
};

class V3TextEditor final : public V3Editor, private CV3TextWriter {
public:
    V3TextEditor(CV3DocData& document, V3EditView& view, const CV3Place& place);
    ~V3TextEditor() override;

    // Of the selection's first letter; without one, of what is typed next.
    const CV3TextStyle& GetStyle() const;

    void ExecuteCommand(V3TextCommand command);
    bool IsCommandEnabled(V3TextCommand command) const;
    // Of V3LookPart, for what is selected, or for what is typed next.
    void ApplyStyle(const CV3TextStyle& like, uint32_t parts);
    void ApplyToParagraphs(const CV3TextStyle& like, uint32_t parts);

    void Start() override;
    bool Press(const V3Mouse& mouse) override;
    bool DoublePress(const V3Mouse& mouse) override;
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse&) override { isDragging = false; }
    void Drop() override { isDragging = false; }
    bool Key(WPARAM key, bool shift, bool control) override;
    bool TakesLetters() const override { return true; }
    void Letter(char32_t letter) override;
    bool Run(V3EditCommand command) override;
    void Blink() override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse& mouse) const override;
    bool IsOver() const override;
    void Finish() override;

private:
    enum class Step { other, typing, deletion };
    struct Part {
        size_t from, to;
        bool isEmpty() const { return from == to; }
    };

    void OnColor(const CV3Color& color) override;
    CV3TextContent insertable(std::span<const CV3LooseText> texts) const;
    bool copy() const;
    void paste();
    void OnChanged(const CV3PageNode*, const CV3Bounds&) override;
    Part selected() const { return {std::min(anchor, caret), std::max(anchor, caret)}; }
    void select(size_t from, size_t to);
    void moveTo(size_t place, bool extends) { select(extends ? anchor : place, place); }
    void typeLetter(char32_t letter);
    void replace(Part part, std::span<const CV3LooseText> with, Step next);
    void keepSelection();
    void showPlace();
    bool isInFrame(const V3Mouse& mouse) const;
    POINT inFrame(const V3Mouse& mouse) const;
    RECT caretBox() const; // document units
    void scrollToCaret() const;

    const CV3Place place;
    const std::shared_ptr<CV3ParaText> text;
    size_t anchor = 0, caret = 0;          // places in the text
    std::optional<CV3TextStyle> nextStyle; // chosen for what is typed next
    bool isCaretShown = true, isDragging = false;
    Step step = Step::other;
    uint32_t stepNumber = 0, stepTime = 0;
};
