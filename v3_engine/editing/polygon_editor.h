// Changes polygons and stars by two handles: the middle moves them, a corner turns and sizes them.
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
    CV3PolygonShape* shape() const; // null: another object stands there

    Handle held = middle;
    POINT center = {}, vertex = {}; // where they are pulled to
};
