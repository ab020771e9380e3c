// Selects with the mouse, moves what is selected, and scales it by the handles around it. Start it with each press that
// nobody else wants; it is over with the release.
#pragma once

#include "v3_engine/editing/drag_picture.h"
#include "v3_engine/editing/editor.h"

class V3SelectionDrag final : public V3Editor {
public:
    V3SelectionDrag(CV3DocData& document, V3EditView& view)
        : V3Editor(document, view) {}

    // On an object it selects that, with Shift beside the others.
    bool Press(const V3Mouse& mouse) override;
    // With Ctrl objects move in steps of 15 degrees, and keep their proportions when they are scaled. With Shift they
    // are scaled around their middle.
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse& mouse) override;
    void Drop() override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse& mouse) const override;
    bool IsOver() const override { return isOver; }
    void OnChanging() override { // whoever else changes the document has the last word
        if (isMoved) Drop();
    }
    bool IsOnEmptyPage(const V3Mouse& mouse) const;

private:
    RECT box() const;                // around the selected shapes
    int handleAt(POINT pixel) const; // as handlePoint() counts; 0: none
    RECT scaled(const V3Mouse& mouse) const;
    POINT way() const { return {to.left - from.left, to.top - from.top}; }
    V3Pointer pointerAt(POINT point) const;

    enum class Drag { nothing, selection, handle, emptyPage } drag = Drag::nothing;
    int handle = 0;
    V3Mouse pressed = {};
    std::optional<V3DragPicture> picture; // of what is moved
    RECT from, to;                        // the selection's box, or what is pulled open on the page
    bool isMoved = false, isOver = false;
    bool deselects = false; // when it isn't moved
};
