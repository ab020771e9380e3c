// Draws a standard shape by dragging. After a click, the host asks for the size. The tool stays active for further
// shapes. Its start data select the shape.
#pragma once

#include "drawing_tools/base/track_tool.h"
#include "drawing_tools/shapes/standard_shapes.h"
#include "drawing_tools/shapes/star_shape.h"

class CShapeDragTool final : public CTrackTool {
private:
    void OnInitData(void* record) override;
    HRESULT BeginFeedback() override;
    void SetStartPoint(POINT& start) override;
    void TrackPoint(POINT& current) override;
    void SetEndPoint(POINT& end) override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;
    HRESULT OnModifierDown(uint32_t key) override { return switchMode(key); }
    HRESULT OnModifierUp(uint32_t key) override { return switchMode(key); }
    HRESULT OnMouseWheel(IVnxView& view, POINT at, int delta) override;
    HRESULT OnCommand(const InvokedItem& command) override;

    enum class Mode { cornerToCorner, fromCenter, centerToCorner };
    bool isStar() const { return shape->family == StandardShape::star; }
    bool isOn(int item) const;
    HRESULT switchMode(uint32_t key);
    HRESULT setMode(Mode wanted);
    void readValues();
    ObjectFrame frameIn(const RECT& area) const;
    RECT span(POINT start, POINT to); // from the fixed corner to the dragged one
    void turn(POINT middle, POINT corner);
    bool askForSize(POINT start);
    OutlineHolder outline() const;
    RecordBlock record(StyleReferences styles) const;

    const StandardShape* shape = &standardShapes()[0];
    Mode mode = Mode::cornerToCorner;
    bool isRegular = false, isConstrained = false;
    ObjectFrame box;
    RectangleBody corners;
    int cornerSize = 0;
    EllipseBody arc;
    StarShape star;
};
