// Two lines along edges that should stand upright tell how the picture has to be drawn.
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

    bool IsNeeded() const; // false: both lines are upright already
    OwnedImage CorrectImage(HIMAGE image, bool cropsCorners) const;
    void Reset();

    void Paint(HDC dc) override;
    void OnImageChanged(bool sizeChanged) override;
    bool OnSetCursor(POINT point) override;
    bool OnKeyDown(int key) override;
    UINT GetOpenStep() const override;

private:
    using Guides = std::array<POINT, 4>; // the ends of the left line and those of the right one, in pixels

    void Activate() override;
    void OnButtonDown(MouseButton button, POINT point) override;
    void OnMouseMove(POINT point) override;

    int handleAt(POINT point) const; // -1: none
    void setGuides(const Guides& next);

    CKpxEditorViewBmp& view;
    Guides guides, before; // before: as they were when the button went down
    bool isPlaced = false;
    int dragged = -1;
};
