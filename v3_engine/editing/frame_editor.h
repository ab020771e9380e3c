// Changes the frame of an object by handles at its four corners, the middles of its sides, and its centre. With Shift
// the sides keep their directions; those of pictures always do.
#pragma once

#include "v3_engine/editing/handle_editor.h"
#include "v3_engine/objects/box_shape.h"

class V3FrameEditor final : public V3HandleEditor {
public:
    using V3HandleEditor::V3HandleEditor;

    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse& mouse) const override;
    bool IsOver() const override { return V3Editor::IsOver() || !shape(); }

private:
    std::optional<int> FindHandle(POINT pixel) const override; // numbered as for handlePoint()
    void Grab(int handle) override;
    void Pull(const V3Mouse& mouse) override;
    void Apply() override;
    // Null if the object was replaced by one of another kind.
    CV3BoxShape* shape() const { return dynamic_cast<CV3BoxShape*>(object->object.get()); }

    int held = 0;
    Frame frame = {}; // the frame that the current drag would result in
};
