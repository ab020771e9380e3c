// Selects the rectangle for cropping, copying, saving and filters. It is drawn with the mouse, resized at its sides and
// corners, and moved with the mouse or the arrow keys.
#pragma once

#include "interface/image_geometry.h"
#include "photo_browser/editor_views/editor_tool.h"
#include "photo_browser/widgets/editor_rebar.h"

class CKpxEditorViewBmp;

class CSelectionTool : public CEditorTool {
public:
    explicit CSelectionTool(CKpxEditorViewBmp& view)
        : view(view) {}

    const std::optional<RECT>& GetSelection() const { return selection; } // never an empty rectangle
    void SetShape(const CropSpec& shape);
    void SelectAll();
    void Clear() { select({}); }
    void NoteUse() { isUsed = true; } // it was copied, saved or changed, so Enter isn't meant for cropping to it

    void Paint(HDC dc) override;
    void OnImageChanged(bool sizeChanged) override;
    bool OnSetCursor(POINT point) override;
    bool OnKeyDown(int key) override;
    UINT GetOpenStep() const override;
    bool TakesEnter() const override { return selection && !isUsed; }

private:
    enum Side { NoSide = 0, LeftSide = 1, TopSide = 2, RightSide = 4, BottomSide = 8, AllSides = 15 };

    void Deactivate() override;
    void OnButtonDown(MouseButton button, POINT point) override;
    void OnMouseMove(POINT point) override;

    int sidesAt(POINT point) const; // the sides that a drag from this point moves
    RECT drawn(const CImageGeometry& geometry, POINT from, POINT to) const;
    RECT moved(const CImageGeometry& geometry, POINT from, POINT to) const;
    RECT resized(const CImageGeometry& geometry, POINT from, POINT to) const;
    bool moveByKey(int key);
    void shrinkToRatio();
    void select(const RECT& next); // an empty rectangle removes the selection
    void tell() const;

    CKpxEditorViewBmp& view;
    std::optional<RECT> selection, before; // before: when the button was pressed
    std::optional<RECT> unshrunk; // what the user had selected before it was fitted to a ratio; reset by select()
    bool isUsed = false;          // reset by select()
    int sides = NoSide;
    CropSpec shape;
};
