// Changes polygons and stars by two handles: the centre moves them, a corner rotates and resizes them.
#pragma once

#include "v3_engine/editing/handle_editor.h"

class CV3PolygonShape;

class V3PolygonEditor final : public V3HandleEditor {
public:
    using V3HandleEditor::V3HandleEditor;

    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse& mouse) const override;
    bool IsOver() const override { return V3Editor::IsOver() || !shape(); }

private:
    enum Handle { middle, corner };
    std::optional<int> FindHandle(POINT pixel) const override;
    void Grab(int handle) override { held = Handle(handle); }
    void Pull(const V3Mouse& mouse) override;
    void Apply() override;
    CV3PolygonShape* shape() const; // null if the object was replaced by one of another kind

    Handle held = middle;
    POINT center = {}, vertex = {}; // new positions during a drag
};
