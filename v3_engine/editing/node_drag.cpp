/*
 * Computes the nodes of a path for a drag from a copy taken at its beginning. MoveTo() returns a
 * new list and leaves that copy alone, so repeated calls don't add up. A curve takes four entries,
 * a node, two control points and a node, and anchorOf() tells the two kinds apart. In a closed
 * shape the first and last entries stand for one node.
 */
#include "v3_engine/editing/node_drag.h"

#include "platform/geometry/plane.h"

// `in` is the link that arrives at an entry. For a single curve with entries 0 to 3, 1 belongs to
// 0 and 2 belongs to 3.
size_t anchorOf(std::span<const PathNode> nodes, size_t node) {
    // The checks of the index are for damaged lines with incomplete curves.
    if (nodes[node].in == NodeLink::firstLeg && node > 0) return node - 1;
    if (nodes[node].in == NodeLink::middleLeg && node + 1 < nodes.size()) return node + 1;
    return node;
}

V3NodeDrag::V3NodeDrag(std::vector<PathNode> nodes, bool closed, size_t dragged)
    : nodes(std::move(nodes))
    , closed(closed)
    , dragged(dragged) {}

std::vector<PathNode> V3NodeDrag::MoveTo(POINT place, Companions companions) const {
    std::vector<PathNode> moved = nodes;
    // Needs at least one node, or this would wrap around.
    const size_t last = nodes.size() - 1;
    const bool follows = companions == Companions::follow;
    const size_t node = anchorOf(nodes, dragged);
    if (node == dragged) {
        const POINT from = GetPlace();
        const auto move = [&](size_t index) {
            POINT& point = moved[index].point;
            point = ::moved(point, from, place);
        };
        const auto moveWithControls = [&](size_t index) {
            move(index);
            if (follows && index > 0 && nodes[index].in == NodeLink::lastLeg) move(index - 1);
            if (follows && index < last && nodes[index].out == NodeLink::firstLeg) move(index + 1);
        };
        moveWithControls(dragged);
        // last - dragged turns 0 into `last` and `last` into 0.
        if (isClosingNode()) moveWithControls(last - dragged);
        return moved;
    }
    moved[dragged].point = place;
    if (!follows) return moved;
    const bool comesAfter = dragged > node;
    // The node of a closed shape's other end, where the neighbouring curve begins or ends.
    const size_t other = closed && comesAfter && node == 0 ? last : closed && !comesAfter && node == last ? 0 : node;
    // The opposite control point is mirrored through the node, wherever it was before. In a closed
    // shape of two curves with entries 0 to 6, dragging 4 moves 2, and dragging 1 moves 5.
    if (comesAfter && other > 0 && nodes[other].in == NodeLink::lastLeg)
        moved[other - 1].point = mirrored(place, nodes[node].point);
    if (!comesAfter && other < last && nodes[other].out == NodeLink::firstLeg)
        moved[other + 1].point = mirrored(place, nodes[node].point);
    return moved;
}

std::optional<POINT> V3NodeDrag::GetPivot() const {
    if (const size_t node = anchorOf(nodes, dragged); node != dragged) return nodes[node].point;
    const size_t last = nodes.size() - 1;
    // A closing node has its arriving link at the end of the list and its leaving link at the
    // beginning.
    const size_t arrives = isClosingNode() ? last : dragged, leaves = isClosingNode() ? 0 : dragged;
    if (arrives > 0 && nodes[arrives].in == NodeLink::straight) return nodes[arrives - 1].point;
    if (leaves < last && nodes[leaves].out == NodeLink::straight) return nodes[leaves + 1].point;
    return std::nullopt;
}

std::optional<PathEnd> V3NodeDrag::GetEnd() const {
    if (closed) return std::nullopt;
    if (dragged == 0) return PathEnd::start;
    if (dragged + 1 == nodes.size()) return PathEnd::end;
    return std::nullopt;
}

std::optional<POINT> V3NodeDrag::GetClosingPlace() const {
    const std::optional<PathEnd> end = GetEnd();
    if (!end || nodes.size() < 3) return std::nullopt;
    return end == PathEnd::start ? nodes.back().point : nodes.front().point;
}
