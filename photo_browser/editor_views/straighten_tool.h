// Rotates the picture: the user draws a line along something that should be horizontal or vertical.
#pragma once

#include "interface/image_geometry.h"
#include "photo_browser/editor_views/editor_tool.h"

class CKpxEditorViewBmp;

class CStraightenTool : public CEditorTool {
public:
    explicit CStraightenTool(CKpxEditorViewBmp& view)
        : view(view) {}

    bool HasLine() const { return line.has_value(); }
    std::optional<double> GetAngle() const; // clockwise, in degrees; none without a line
    void ClearLine() { setLine({}); }

    void Paint(HDC dc) override;
    void OnImageChanged(bool sizeChanged) override;
    bool OnSetCursor(POINT point) override;
    bool OnKeyDown(int key) override;
    UINT GetOpenStep() const override;

private:
    struct Line {
        POINT from, to; // in pixels of the picture
        bool operator==(const Line&) const = default;
    };
    enum class Grip { None, From, To, Whole };

    void Activate() override;
    void OnButtonDown(MouseButton button, POINT point) override;
    void OnMouseMove(POINT point) override;

    Grip gripAt(POINT point) const;
    void setLine(std::optional<Line> next);

    CKpxEditorViewBmp& view;
    std::optional<Line> line, before; // before: when the button was pressed
    Grip grip = Grip::None;
};
