// Changes the nodes of lines, of the paths that texts follow, and of those along which blends run.
#pragma once

#include "v3_engine/editing/handle_editor.h"
#include "v3_engine/editing/node_drag.h"

class CV3Polyline;

class V3NodeEditor : public V3HandleEditor {
public:
    using V3HandleEditor::V3HandleEditor;

    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    bool IsOver() const override;

protected:
    virtual const CV3Polyline* GetLine() const; // null: another object stands there
    virtual void Change(std::vector<PathNode> nodes, bool closed);
    virtual bool IsPathSeen() const;                 // else it is shown while it is edited
    virtual bool JoinsLines() const { return true; } // an end that is dropped on another line's takes that in

private:
    std::optional<int> FindHandle(POINT pixel) const override;
    void Grab(int node) override;
    void Pull(const V3Mouse& mouse) override;
    void Apply() override;
    bool join(PathEnd end);
    void drawNodes(HDC dc, const CV3Mapper& mapper) const;
    void drawDragged(HDC dc, const CV3Mapper& mapper) const;

    size_t current = 0; // the node that was last dragged
    std::optional<V3NodeDrag> drag;
    POINT target = {}; // where the dragged node is
    V3NodeDrag::Companions companions = V3NodeDrag::Companions::follow;
};
