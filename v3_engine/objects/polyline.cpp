/*
 * Keeps a path as a list of nodes, each with a point and the kinds of the links before and after
 * it. Close, Reverse and Join build a new list and pass it to SetNodes, which files the undo,
 * limits the points, settles `closedShape` and invalidates. Loading fills the nodes directly, so
 * Exchange settles `closedShape` itself. For sending, PutOutline gathers one or more lines into a
 * single curve record.
 */
#include "v3_engine/objects/polyline.h"

#include <algorithm>

#include "platform/geometry/plane.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/conversion/sent_line.h"

namespace {
const PersistentClass<CV3Polyline> polylines("line");

// The kinds of links depend on the direction of the path.
NodeLink swapped(NodeLink link) {
    if (link == NodeLink::firstLeg) return NodeLink::lastLeg;
    return link == NodeLink::lastLeg ? NodeLink::firstLeg : link;
}

// Going backwards, the link that left a node now arrives at it, so `in` and `out` change places
// too: {(0, 0), none, firstLeg} at the start becomes {(0, 0), lastLeg, none} at the end.
std::vector<PathNode> reversed(const std::vector<PathNode>& nodes) {
    std::vector<PathNode> turned(nodes.rbegin(), nodes.rend());
    for (PathNode& node : turned)
        node = {node.point, swapped(node.out), swapped(node.in)};
    return turned;
}

// The control point at `end` for a new curve that continues the direction of the link between `before` and `end`.
POINT onward(POINT before, POINT end, NodeLink link) {
    // For a curve, `before` is its control point and is mirrored as it is. A straight link counts
    // with half its length: from (10, 0) to (10, 10) the result is (10, 15).
    return mirrored(link == NodeLink::straight ? halfway(before, end) : before, end);
}
} // namespace

void CV3Polyline::Exchange(CV3Archive& archive, uint32_t version) {
    CV3Object::Exchange(archive, version);
    nodes.resize(archive.Count(nodes.size(), 4 * sizeof(int32_t)));
    for (PathNode& node : nodes) {
        archive.Places(node.point);
        archive.Values(node.in, node.out);
    }
    if (version >= 1) archive.Flag(closedShape);
    // Without a stored flag (version 0), meeting ends alone make a closed shape. With one, both
    // are needed.
    if (archive.IsLoading()) closedShape = EndsMeet() && (closedShape || version < 1);
}

void CV3Polyline::SetNodes(std::vector<PathNode> to, bool isClosed, const CV3Place* undo) {
    // Must come first, while `nodes` and `closedShape` still have the values to return to.
    FileUndo(undo, &CV3Polyline::SetNodes, nodes, closedShape);
    nodes = std::move(to);
    for (PathNode& node : nodes)
        node.point = withinReach(node.point);
    // Checked after the points are limited, since that can change whether the ends meet.
    closedShape = isClosed && EndsMeet();
    Invalidate();
}

std::vector<std::shared_ptr<CV3Object>> CV3Polyline::Create(NodePath path, const CV3Object& look) {
    if (path.nodes.empty()) return {};
    auto line = std::make_shared<CV3Polyline>();
    line->SetNodes(std::move(path.nodes), path.closed, nullptr);
    line->TakeLook(look);
    return {line};
}

bool CV3Polyline::EndsMeet() const { return nodes.size() > 2 && nodes.front().point == nodes.back().point; }

void CV3Polyline::Close(NodeLink with, const CV3Place* undo) {
    // Also guarantees the three nodes that the indexes below rely on.
    if (!CanClose()) return;
    NodePath path{nodes};
    const PathNode first = nodes.front(), last = nodes.back();
    if (with == NodeLink::straight)
        path.lineTo(first.point);
    else
        path.curveTo(onward(nodes[nodes.size() - 2].point, last.point, last.in),
                     onward(nodes[1].point, first.point, first.out), first.point);
    SetNodes(std::move(path.nodes), true, undo);
}

void CV3Polyline::Reverse(const CV3Place* undo) { SetNodes(reversed(nodes), closedShape, undo); }

// Both lines are turned so that the new link lies between the back of `joined` and the front of
// `added`; this leaves one case instead of four. If the own start was joined, the result is turned
// back to keep this line's direction.
void CV3Polyline::Join(const CV3Polyline& other, PathEnd own, PathEnd others, Control control, const CV3Place* undo) {
    if (nodes.empty() || other.nodes.empty()) return;
    std::vector<PathNode> joined = own == PathEnd::start ? reversed(nodes) : nodes;
    const std::vector<PathNode> added = others == PathEnd::end ? reversed(other.nodes) : other.nodes;
    PathNode& end = joined.back();
    // After a lastLeg the node before the end is the curve's control point, not a corner.
    if (end.in == NodeLink::lastLeg && joined.size() > 1 && control == Control::follows) {
        POINT& pulls = joined[joined.size() - 2].point;
        pulls = {pulls.x + added.front().point.x - end.point.x, pulls.y + added.front().point.y - end.point.y};
    }
    // The two ends become one node, which arrives by this line's link and leaves by the other's.
    // So the first node of `added` is skipped below.
    end = {added.front().point, end.in, added.front().out};
    joined.insert(joined.end(), added.begin() + 1, added.end());
    SetNodes(own == PathEnd::start ? reversed(joined) : std::move(joined), false, undo);
}

bool CV3Polyline::IsDegenerate() const {
    if (nodes.size() != 2) return nodes.size() < 2;
    // Two nodes in one place have no length, unless a curve starts at the first.
    return nodes[0].point == nodes[1].point && nodes[0].out != NodeLink::firstLeg;
}

void CV3Polyline::ReadGeometry(Geometry& geometry) const {
    std::ranges::transform(nodes, std::back_inserter(geometry.points), &PathNode::point);
}
// Only the points are replaced; `geometry` must hold at least one for each node.
void CV3Polyline::WriteGeometry(const Geometry& geometry) {
    for (size_t i = 0; i < nodes.size(); ++i)
        nodes[i].point = geometry.points[i];
}

// Control points are included, so the box can be larger than the visible curve.
CV3Bounds CV3Polyline::CalcShapeBounds() const {
    CV3Bounds bounds;
    for (const PathNode& node : nodes)
        bounds.AddPoint(node.point);
    return bounds;
}

bool CV3Polyline::ConvertToTransport(V3Conversion& to) const {
    const CV3Polyline* line = this;
    return PutOutline(to, {&line, 1}, *this);
}

bool CV3Polyline::PutOutline(V3Conversion& to, std::span<const CV3Polyline* const> lines, const CV3Object& look) {
    std::vector<SentLine> sent;
    std::vector<tagMEGAPLINE> outline;
    for (const CV3Polyline* line : lines)
        if (!line->IsDegenerate()) sent.emplace_back(line->nodes, to);
    // The outlines are only taken when `sent` is complete, because its elements can move in memory
    // while it grows.
    for (SentLine& line : sent)
        if (line.points.size() > 1) outline.push_back(line.get());
    if (outline.empty()) return false;
    const auto record = makeCurveRecord({outline.data(), int32_t(outline.size())}, to.StylesOf(look).references());
    return record && to.Put(*record);
}
