// Corrects the perspective: the user moves two lines along edges that should be vertical.
#pragma once

#include <array>

#include "imaging/core/owned_image.h"
#include "interface/image_geometry.h"
#include "photo_browser/editor_views/editor_tool.h"

class CKpxEditorViewBmp;

class CPerspectiveTool : public CEditorTool {
public:
    explicit CPerspectiveTool(CKpxEditorViewBmp& view)
        : view(view) {}

    bool IsNeeded() const; // false if both lines are vertical
    OwnedImage CorrectImage(HIMAGE image, bool cropsCorners) const;
    void Reset();

    void Paint(HDC dc) override;
    void OnImageChanged(bool sizeChanged) override;
    bool OnSetCursor(POINT point) override;
    bool OnKeyDown(int key) override;
    UINT GetOpenStep() const override;

private:
    using Guides = std::array<POINT, 4>; // the ends of the left line, then those of the right one, in pixels

    void Activate() override;
    void OnButtonDown(MouseButton button, POINT point) override;
    void OnMouseMove(POINT point) override;

    int handleAt(POINT point) const; // index in `guides`, or -1
    void setGuides(const Guides& next);

    CKpxEditorViewBmp& view;
    Guides guides, before; // before: when the button was pressed
    bool isPlaced = false;
    int dragged = -1;
};
