// Editing the nodes of a curve with the mouse: a press selects, a drag moves nodes, control points or a segment, or
// draws a frame to select nodes. Points are in document units.
#pragma once

#include <functional>

#include "drawing_tools/curves/node_list.h"

enum class CurvePart { none, line, curve, control, node };
struct CurveHit {
    CurvePart part = CurvePart::none;
    ControlPlace point{{}, &CurveNode::at}; // for CurvePart::node and control
    SegmentHit segment;                     // for CurvePart::line and curve
};
CurveHit hitCurve(const CCurveNodeList& nodes, POINT at, double pixel);

struct NodeDragRules {
    double pixel = 1; // size of a pixel in document units
    // Snaps a point. If `around` isn't null, its direction from there can be constrained.
    std::function<POINT(POINT point, const POINT* around)> snap;
    bool keepsControls = false;     // doesn't move the control points of the node and its neighbours
    bool joinsEnds = false;         // joins the ends of paths if one is dragged onto the other
    NodeKind kind = NodeKind::cusp; // the kind of the node whose control point is dragged
};

class NodeDrag {
public:
    // Returns true if the selection has changed. `extends`: keeps the previous selection.
    bool Press(CCurveNodeList& nodes, POINT at, double pixel, bool extends, bool bendsLines);
    bool Leaves(POINT at, double pixel) const; // true if the pointer is far enough from the press to begin a drag
    void Track(const CCurveNodeList& nodes, POINT at, const NodeDragRules& rules);
    bool Release(CCurveNodeList& nodes, bool extends); // applies the drag; returns false if nothing has changed

    bool isActive() const { return hasLeft; }
    bool editsCurve() const { return hasLeft && kind != Kind::frame; }
    const CCurveNodeList& result() const { return changed; } // valid during a drag that changes the curve
    // The previous and the current position of what is dragged: a node, a control point or a point on a segment. For a
    // selection frame, its corners. `around` is the centre if the direction is constrained.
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
    std::optional<NodePlace> joint; // the end of a path onto which the dragged end was moved
};
