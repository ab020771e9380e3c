// Changes the nodes of lines, of the paths of texts, and of the paths of blends.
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
    virtual const CV3Polyline* GetLine() const; // null if the object was replaced by one of another kind
    virtual void Change(std::vector<PathNode> nodes, bool closed);
    virtual bool IsPathSeen() const; // false: the editor draws the path itself
    // An end that is dropped on the end of another line is joined with it.
    virtual bool JoinsLines() const { return true; }

private:
    std::optional<int> FindHandle(POINT pixel) const override;
    void Grab(int node) override;
    void Pull(const V3Mouse& mouse) override;
    void Apply() override;
    bool join(PathEnd end);
    void drawNodes(HDC dc, const CV3Mapper& mapper) const;
    void drawDragged(HDC dc, const CV3Mapper& mapper) const;

    size_t current = 0; // index of the node that was dragged last
    std::optional<V3NodeDrag> drag;
    POINT target = {}; // new position of the dragged node
    V3NodeDrag::Companions companions = V3NodeDrag::Companions::follow;
};
