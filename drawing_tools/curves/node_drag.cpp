/*
 * Turns a press, pointer moves and a release into a selection or an edit of curve nodes. Press
 * finds what lies under the pointer and chooses the kind of drag, Track computes a preview, and
 * Release writes it to the node list. Each Track starts again from the list it is given, so
 * movements don't add up and the list stays as it was until the release. The hit holds indices, so
 * paths and nodes must not be added or removed between the press and the release.
 */
#include "drawing_tools/curves/node_drag.h"

#include <cmath>

#include "drawing/geometry/bezier.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/quadrilateral.h"

namespace {
constexpr int pointReach = 5, segmentReach = 3; // in pixels

// At least one unit, or the reach would vanish at a high zoom: 3 pixels of 0.1 units round to 0
// and become 1.
int units(int pixels, double pixel) { return std::max(1, int(std::lround(pixels * pixel))); }
SIZE way(POINT from, POINT to) { return {to.x - from.x, to.y - from.y}; }
void move(POINT& point, SIZE by) { point = {point.x + by.cx, point.y + by.cy}; }
} // namespace

// Nodes come first, so a node wins over a control point or a segment at the same place. Paths and
// nodes are searched backwards, which prefers the later ones. Control points count just while they
// are shown, which takes a single selected node.
CurveHit hitCurve(const CCurveNodeList& nodes, POINT at, double pixel) {
    const int reach = units(pointReach, pixel);
    for (int p = int(nodes.paths.size()) - 1; p >= 0; --p)
        for (int n = nodes.paths[size_t(p)].count() - 1; n >= 0; --n)
            if (isNear(nodes[{p, n}].at, at, reach)) return {CurvePart::node, {{p, n}, &CurveNode::at}, {}};
    for (const ControlPlace& control : nodes.ShownControls())
        if (isNear(nodes[control.node].*control.point, at, reach)) return {CurvePart::control, control, {}};
    const auto segment = nodes.HitTestSegments(at, units(segmentReach, pixel));
    if (!segment) return {};
    const bool isCurve = nodes[{segment->path, segment->segment}].startsCurve;
    return {isCurve ? CurvePart::curve : CurvePart::line, {{}, &CurveNode::at}, *segment};
}

// ---- press and release ----------------------------------------------------------------------------------------------

bool NodeDrag::Press(CCurveNodeList& nodes, POINT at, double pixel, bool extends, bool bendsLines) {
    const auto before = nodes.paths;
    *this = {};
    hit = hitCurve(nodes, at, pixel);
    pressed = start = current = at;
    bends = bendsLines;
    // Relies on the order of CurvePart: none, line and curve come before control and node.
    if (hit.part < CurvePart::control) {
        if (!extends) nodes.SelectAll(false);
        kind = hit.part == CurvePart::none ? Kind::frame : Kind::segment;
        return nodes.paths != before;
    }
    CurveNode& node = nodes[hit.point.node];
    // A control point doesn't toggle its node, even when the selection is extended.
    const bool toggles = extends && hit.part == CurvePart::node;
    if (toggles) {
        node.isSelected = !node.isSelected;
    } else if (!node.isSelected) {
        // A node that is already selected keeps the others selected, so that the whole group can
        // be dragged.
        nodes.SelectAll(false);
        node.isSelected = true;
    }
    // Starts at the exact point instead of the pointer, which can be some pixels beside it.
    // Otherwise the point would jump by that distance.
    start = node.*hit.point.point;
    // A node that was just deselected can't be dragged.
    kind = node.isSelected ? Kind::points : Kind::none;
    return nodes.paths != before;
}

bool NodeDrag::Release(CCurveNodeList& nodes, bool extends) {
    // The drag is over before its result is applied. The copy also keeps alive the coordinates
    // that std::minmax refers to below.
    const NodeDrag ended = std::exchange(*this, {});
    const auto before = nodes.paths;
    if (ended.editsCurve()) nodes.paths = ended.changed.paths;
    // The places in `joint` and `hit` refer to the changed paths, so these must be in the list
    // before the ends are joined.
    if (ended.joint) nodes.JoinEnds(ended.hit.point.node, *ended.joint);
    // Applies to a plain click on a segment too: the node at which the segment starts becomes
    // selected.
    if (ended.kind == Kind::segment) nodes[{ended.hit.segment.path, ended.hit.segment.segment}].isSelected = true;
    if (ended.kind == Kind::frame && ended.hasLeft) {
        // The frame can be drawn in any direction, so its corners are sorted first.
        const auto [left, right] = std::minmax(ended.start.x, ended.current.x);
        const auto [top, bottom] = std::minmax(ended.start.y, ended.current.y);
        for (CNodePath& path : nodes.paths)
            for (CurveNode& node : path.nodes) {
                const POINT at = node.at;
                const bool isInside = at.x >= left && at.x <= right && at.y >= top && at.y <= bottom;
                node.isSelected = isInside || (extends && node.isSelected);
            }
    }
    return nodes.paths != before;
}

// ---- the drag -------------------------------------------------------------------------------------------------------

bool NodeDrag::Leaves(POINT at, double pixel) const {
    constexpr int still = 2;
    // Measured from the pointer's position at the press, not from `start`, which can already be
    // farther away than this limit.
    return kind != Kind::none && !isNear(at, pressed, units(still, pixel));
}

void NodeDrag::Track(const CCurveNodeList& nodes, POINT at, const NodeDragRules& rules) {
    // Once begun, a drag continues even if the pointer returns to where it was pressed.
    hasLeft = hasLeft || Leaves(at, rules.pixel);
    if (!hasLeft) return;
    around.reset();
    // A joint from an earlier move would otherwise still join the ends on release, although the
    // node has been moved away.
    joint.reset();
    current = kind == Kind::frame ? at : rules.snap(at, nullptr);
    if (kind == Kind::frame) return;
    changed.paths = nodes.paths;
    if (kind == Kind::segment) return dragSegment(rules.keepsControls);
    if (hit.part == CurvePart::control) return dragControl(at, rules);
    if (changed.CountSelected() == 1) return dragNode(at, rules);
    changed.OffsetSelected(way(start, current), false);
}

void NodeDrag::dragNode(POINT at, const NodeDragRules& rules) {
    const auto [p, n] = hit.point.node;
    CNodePath& path = changed.paths[size_t(p)];
    CurveNode& node = path.nodes[size_t(n)];
    const CurveNode &last = path.nodes[size_t(path.previous(n))], &next = path.nodes[size_t(path.next(n))];
    // The direction is constrained along an adjoining straight line. The line before the node
    // takes precedence over the one behind it.
    if (path.hasSegmentBefore(n) && !last.startsCurve)
        around = last.at;
    else if (path.hasSegmentBehind(n) && !node.startsCurve)
        around = next.at;
    if (around) current = rules.snap(at, &*around);

    const bool isEnd = !path.isClosed && (n == 0 || n + 1 == path.count());
    if (isEnd && rules.joinsEnds) {
        const int reach = units(pointReach, rules.pixel);
        const NodePlace opposite{p, n == 0 ? path.count() - 1 : 0};
        // A path with one straight line can't close, as the closing line would cover it. A single
        // curve can.
        const bool canClose = path.segments() > 1 || path.nodes[0].startsCurve;
        // Tests the pointer itself, so snapping can't pull the node out of reach. The opposite end
        // of the same path takes precedence over other paths.
        joint = canClose && isNear(changed[opposite].at, at, reach) ? opposite : changed.FindOpenEnd(at, reach, p);
        if (joint) current = changed[*joint].at;
    }
    const SIZE moved = way(node.at, current);
    move(node.at, moved);
    if (rules.keepsControls) return;
    move(node.before, moved);
    move(node.behind, moved);
}

void NodeDrag::dragControl(POINT at, const NodeDragRules& rules) {
    const auto [p, n] = hit.point.node;
    const CNodePath& path = changed.paths[size_t(p)];
    CurveNode& node = changed[hit.point.node];
    // False: it belongs to the segment that ends at the node.
    const bool leaves = hit.point.point == &CurveNode::behind;
    const bool hasNeighbour = leaves ? path.hasSegmentBefore(n) : path.hasSegmentBehind(n);
    const CurveNode& neighbour = path.nodes[size_t(leaves ? path.previous(n) : path.next(n))];
    const bool isCurve = leaves ? neighbour.startsCurve : node.startsCurve;
    around = node.at;
    // Next to a straight line, the control point stays on the extension of that line, so that the
    // node remains smooth.
    const bool followsLine = hasNeighbour && !isCurve && rules.kind != NodeKind::cusp && !rules.keepsControls;
    current = followsLine ? ProjectPointOnLine(neighbour.at, node.at, current) : rules.snap(at, &node.at);
    node.*hit.point.point = current;
    // The facing control point matters just if the segment on the other side is a curve.
    if (!hasNeighbour || !isCurve || rules.keepsControls) return;
    POINT& facing = leaves ? node.before : node.behind;
    facing = MirrorControlPoint(rules.kind, facing, node.at, current);
}

void NodeDrag::dragSegment(bool keepsControls) {
    const auto [p, s, part, place] = hit.segment;
    CNodePath& path = changed.paths[size_t(p)];
    CurveNode &from = path.nodes[size_t(s)], &to = path.nodes[size_t(path.next(s))];
    // Measures from the place on the segment that was hit, replacing the pointer position from
    // Press.
    start = place;
    const SIZE moved = way(start, current);
    if (!from.startsCurve && !bends) {
        move(from.at, moved);
        move(to.at, moved);
        if (keepsControls) return;
        // These two control points shape the neighbouring segments, and moving them along keeps
        // the tangents there.
        move(from.before, moved);
        move(to.behind, moved);
        return;
    }
    if (!from.startsCurve) path.MakeCurve(s);
    // Both kinds must be determined before DragBezier moves the control points on which they
    // depend.
    const NodeKind kindBefore = ClassifyNodeSmoothness(from.before, from.at, from.behind);
    const NodeKind kindBehind = ClassifyNodeSmoothness(to.before, to.at, to.behind);
    DragBezier(from.behind, to.before, float(part), {moved.cx, moved.cy});
    // With one node, both control points belong to this curve. Mirroring one would overwrite what
    // the drag has just done to the other.
    if (keepsControls || path.count() == 1) return;
    const bool followsCurve = path.hasSegmentBefore(s) && path.nodes[size_t(path.previous(s))].startsCurve;
    if (followsCurve) from.before = MirrorControlPoint(kindBefore, from.before, from.at, from.behind);
    if (path.hasSegmentBehind(path.next(s)) && to.startsCurve)
        to.behind = MirrorControlPoint(kindBehind, to.behind, to.at, to.before);
}
