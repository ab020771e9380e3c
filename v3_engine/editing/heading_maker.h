// Draws the line for a new text along a path. The text is created when its first letter is typed. A click is enough
// instead of a line.
#pragma once

#include "v3_engine/editing/editor.h"

class V3HeadingEditor;

class V3HeadingMaker final : public V3Editor {
public:
    V3HeadingMaker(CV3DocData& document, V3EditView& view)
        : V3Editor(document, view) {}

    void Start() override;
    bool Press(const V3Mouse& mouse) override;
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse& mouse) override;
    void Drop() override;
    bool TakesLetters() const override { return line && !isDragging; }
    void Letter(char32_t letter) override;
    bool Run(V3EditCommand command) override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse&) const override { return StockCursor::Cross; }

private:
    std::shared_ptr<V3HeadingEditor> make() const;

    std::optional<std::pair<POINT, POINT>> line;
    POINT pressed = {}; // pixels
    bool isDragging = false;
};
