// Changes the nodes of lines, of the paths that texts follow, and of those along which blends run.
#pragma once

#include "v3_engine/editing/editor.h"
#include "v3_engine/editing/node_drag.h"

class CV3Polyline;

class V3NodeEditor : public V3Editor {
public:
    V3NodeEditor(CV3DocData& document, V3EditView& view, const CV3Place& place)
        : V3Editor(document, view, place.object)
        , place(place) {}

    void Start() override { document.selection.edited = CV3Selection::Edited::shape; }
    bool Press(const V3Mouse& mouse) override;
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse& mouse) override;
    void Drop() override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse& mouse) const override;
    bool IsOver() const override;
    // Whoever else changes the document has the last word.
    void OnChanging() override { Drop(); }

protected:
    virtual const CV3Polyline* GetLine() const; // null: another object stands there
    virtual void Change(std::vector<PathNode> nodes, bool closed);
    virtual bool JoinsLines() const { return true; } // an end that is dropped on another line's takes that in

    const CV3Place place;

private:
    std::optional<size_t> findNode(POINT pixel) const;
    void follow(const V3Mouse& mouse);
    bool join(PathEnd end);
    void drawNodes(HDC dc, const CV3Mapper& mapper) const;
    void drawDragged(HDC dc, const CV3Mapper& mapper) const;

    size_t current = 0; // the node that was last dragged
    POINT pressed = {}; // pixels
    std::optional<V3NodeDrag> drag;
    bool hasMoved = false;
    POINT target = {}; // where the dragged node is
    V3NodeDrag::Companions companions = V3NodeDrag::Companions::follow;
};

std::shared_ptr<V3Editor> editNodes(CV3DocData& document, V3EditView& view, const CV3Place& line);
