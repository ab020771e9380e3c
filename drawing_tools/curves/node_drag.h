// What the mouse does to the nodes of a curve: a press selects, a drag moves nodes, control points or a segment, or
// draws a frame around nodes. Everything in document units.
#pragma once

#include <functional>

#include "drawing_tools/curves/node_list.h"

enum class CurvePart { none, line, curve, control, node };
struct CurveHit {
    CurvePart part = CurvePart::none;
    ControlPlace point{{}, &CurveNode::at}; // of a node or a control point
    SegmentHit segment;                     // else
};
CurveHit hitCurve(const CCurveNodeList& nodes, POINT at, double pixel);

struct NodeDragRules {
    double pixel = 1;                                            // in document units
    std::function<POINT(POINT point, const POINT* around)> snap; // around: perhaps only in some directions from it
    bool keepsControls = false;                                  // of neighbours and of the node itself
    bool joinsEnds = false;                                      // that come to lie on each other
    NodeKind kind = NodeKind::cusp;                              // of the node whose control point is dragged
};

class NodeDrag {
public:
    // Tells whether it selected something else. Extending, it adds to what is selected.
    bool Press(CCurveNodeList& nodes, POINT at, double pixel, bool extends, bool bendsLines);
    bool Leaves(POINT at, double pixel) const; // it begins: the mouse is far enough from where it was pressed
    void Track(const CCurveNodeList& nodes, POINT at, const NodeDragRules& rules);
    bool Release(CCurveNodeList& nodes, bool extends); // takes over what it did; false: nothing

    bool isActive() const { return hasLeft; }
    bool editsCurve() const { return hasLeft && kind != Kind::frame; }
    const CCurveNodeList& result() const { return changed; } // while it edits the curve
    // Where what is dragged stood, and stands now: the corners of a frame, else a node, a control point or a place on a
    // segment; and around which point it turned.
    POINT start, current;
    std::optional<POINT> around;

private:
    enum class Kind { none, points, segment, frame };
    void dragNode(POINT at, const NodeDragRules& rules);
    void dragControl(POINT at, const NodeDragRules& rules);
    void dragSegment(bool keepsControls);

    Kind kind = Kind::none;
    CurveHit hit;
    POINT pressed;
    bool bends = false, hasLeft = false;
    CCurveNodeList changed;
    std::optional<NodePlace> joint; // the end on which the dragged one lies
};
