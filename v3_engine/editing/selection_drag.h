// Selects objects with the mouse, moves them, and scales them by the handles around the selection. It is started for
// each press that no other editor takes, and ends with the release.
#pragma once

#include "v3_engine/editing/drag_picture.h"
#include "v3_engine/editing/editor.h"

class V3SelectionDrag final : public V3Editor {
public:
    V3SelectionDrag(CV3DocData& document, V3EditView& view)
        : V3Editor(document, view) {}

    // Selects the object under the pointer, with Shift in addition to the others.
    bool Press(const V3Mouse& mouse) override;
    // Ctrl limits movements to steps of 15 degrees, and keeps the proportions of scaled objects. With Shift they are
    // scaled around their centre.
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse& mouse) override;
    void Drop() override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse& mouse) const override;
    bool IsOver() const override { return isOver; }
    void OnChanging() override { // cancels the drag, since something else is changing the document
        if (isMoved) Drop();
    }
    bool IsOnEmptyPage(const V3Mouse& mouse) const;

private:
    RECT box() const;                // the bounds of the selected shapes
    int handleAt(POINT pixel) const; // numbered as for handlePoint(); 0: none
    RECT scaled(const V3Mouse& mouse) const;
    POINT way() const { return {to.left - from.left, to.top - from.top}; }
    V3Pointer pointerAt(POINT point) const;

    enum class Drag { nothing, selection, handle, emptyPage } drag = Drag::nothing;
    int handle = 0;
    V3Mouse pressed = {};
    std::optional<V3DragPicture> picture; // of the objects that are being moved
    RECT from, to;                        // the bounds of the selection, or a selection rectangle on the page
    bool isMoved = false, isOver = false;
    bool deselects = false; // a release without a movement deselects the object
};
