/*
 * Changes a single path, in which segment i leads from node i to next(i) and takes its control
 * points from `behind` of the one and `before` of the other. Each edit therefore has to keep two
 * neighbouring nodes consistent. The edits of selected nodes are built on SplitSegment, MakeCurve
 * and removeNode, which take an index and ignore the selection. After segments were straightened,
 * removed or merged, openFlat opens a path that would only lead there and back.
 */
#include <algorithm>

#include "drawing/geometry/bezier.h"
#include "drawing_tools/base/quadrilateral.h"
#include "drawing_tools/curves/node_list.h"
#include "platform/geometry/plane.h"

namespace {} // namespace

int CNodePath::selected() const {
    return int(std::count_if(nodes.begin(), nodes.end(), [](const CurveNode& node) { return node.isSelected; }));
}

// ---- building -------------------------------------------------------------------------------------------------------

void CNodePath::AppendLine(POINT start, POINT end) {
    if (nodes.empty()) nodes.push_back({.at = start});
    // The flag describes the segment that is added now, so whatever the former end held is
    // replaced.
    nodes.back().startsCurve = false;
    nodes.push_back({.at = end});
}
void CNodePath::AppendCurve(POINT start, POINT control1, POINT control2, POINT end) {
    if (nodes.empty()) nodes.push_back({.at = start});
    nodes.back().startsCurve = true;
    nodes.back().behind = control1;
    nodes.push_back({.at = end, .before = control2});
}

void CNodePath::Reverse() {
    // Collected in advance, because the loop below overwrites the flags. Afterwards a node begins
    // the segment that ended there: with a curve from A to B and a line from B to C, the values
    // are false, true, false, and C, B, A has a line and then a curve.
    std::vector<bool> endsCurve;
    for (int i = 0; i < count(); ++i)
        endsCurve.push_back(hasSegmentBefore(i) && nodes[size_t(previous(i))].startsCurve);
    for (int i = 0; i < count(); ++i) {
        CurveNode& node = nodes[size_t(i)];
        std::swap(node.before, node.behind);
        node.startsCurve = endsCurve[size_t(i)];
    }
    // Leaving out node 0 of a closed path turns A, B, C into A, C, B, which is the same ring in
    // the other direction.
    if (!nodes.empty()) std::reverse(nodes.begin() + (isClosed ? 1 : 0), nodes.end());
}

void CNodePath::Join(const CNodePath& other) {
    if (other.nodes.empty()) return;
    if (nodes.empty()) return void(*this = other);
    const CurveNode& first = other.nodes.front();
    // The joint keeps its own `before` and takes over what describes the segment behind it. The
    // reference is used up before the insertion, which may move the nodes in memory. For the same
    // reason `other` must be a different object.
    CurveNode& joint = nodes.back();
    joint.behind = first.behind;
    joint.startsCurve = first.startsCurve;
    joint.isSelected = joint.isSelected || first.isSelected;
    nodes.insert(nodes.end(), other.nodes.begin() + 1, other.nodes.end());
}

int CNodePath::SplitSegment(int segment, double part) {
    CurveNode& start = nodes[size_t(segment)];
    CurveNode& end = nodes[size_t(next(segment))];
    // Both halves are of the same kind as the segment that is split.
    CurveNode added{.startsCurve = start.startsCurve};
    if (start.startsCurve) {
        POINT first, last;
        added.at =
            BreakBezier(start.at, start.behind, end.before, end.at, first, added.before, added.behind, last, part);
        // The outer control points move closer to their nodes, or the halves would bulge more than
        // the whole did. Both are written before the insertion, which makes `start` and `end`
        // invalid.
        start.behind = first;
        end.before = last;
    } else {
        added.at = part == 0.5 ? halfway(start.at, end.at) : DilateLine(start.at, end.at, part);
    }
    // For the closing segment of a closed path this is the end of the list, so node 0 keeps its
    // index.
    nodes.insert(nodes.begin() + segment + 1, added);
    return segment + 1;
}

// ---- what is done to selected nodes ---------------------------------------------------------------------------------

bool CNodePath::SetNodeType(NodeKind kind) {
    // A cusp asks for no alignment, and with fewer than two segments no node lies between two of
    // them.
    if (kind == NodeKind::cusp || segments() < 2) return false;
    const CNodePath old = *this;
    for (int i = 0; i < count(); ++i) {
        CurveNode& node = nodes[size_t(i)];
        if (!node.isSelected || !hasSegmentBefore(i) || !hasSegmentBehind(i)) continue;
        // Positions don't change in this loop, so the direction to a neighbour is the same whether
        // that was handled before or not.
        const CurveNode &last = nodes[size_t(previous(i))], &following = nodes[size_t(next(i))];
        if (last.startsCurve && node.startsCurve) {
            // Higher kinds are less strict: a node that already meets the wish or exceeds it is
            // left alone.
            const NodeKind now = ClassifyNodeSmoothness(node.before, node.at, node.behind);
            if (now > kind) MakeNodeSmooth(kind, node.at, node.before, node.behind);
        } else if (node.startsCurve) {
            // The direction of the straight segment is given by its nodes, so only the control
            // point of the curve can yield.
            node.behind = MirrorControlPoint(kind, node.behind, node.at, last.at);
        } else if (last.startsCurve) {
            node.before = MirrorControlPoint(kind, node.before, node.at, following.at);
        }
    }
    return *this != old;
}

bool CNodePath::ToLines() {
    bool hasChanged = false;
    for (int i = 0; i < segments(); ++i) {
        // The last node of an open path begins no segment, so selecting it stands for the segment
        // that ends there.
        const bool isLastOfOpen = !isClosed && i + 1 == segments() && nodes.back().isSelected;
        // The exchange stands to the left of ||, otherwise it would be skipped after the first
        // change and later segments would remain curves.
        if (nodes[size_t(i)].isSelected || isLastOfOpen)
            hasChanged = std::exchange(nodes[size_t(i)].startsCurve, false) || hasChanged;
    }
    openFlat();
    return hasChanged;
}

void CNodePath::MakeCurve(int segment) {
    CurveNode &start = nodes[size_t(segment)], &end = nodes[size_t(next(segment))];
    // Control points at a third and two thirds keep the line straight: from 0,0 to 30,0 they are
    // 10,0 and 20,0.
    SplitInThirds(start.at, end.at, start.behind, end.before);
    start.startsCurve = true;
}

bool CNodePath::ToCurves() {
    bool hasChanged = false;
    for (int i = 0; i < segments(); ++i) {
        const bool isLastOfOpen = !isClosed && i + 1 == segments() && nodes.back().isSelected;
        // Existing curves are skipped because MakeCurve would flatten them.
        if (nodes[size_t(i)].startsCurve || !(nodes[size_t(i)].isSelected || isLastOfOpen)) continue;
        MakeCurve(i);
        hasChanged = true;
    }
    return hasChanged;
}

// Selects the new node instead of the node `from`.
bool CNodePath::splitSelected(int segment, int from) {
    if (!nodes[size_t(from)].isSelected) return false;
    // Deselected before the split, as the insertion shifts `from` if it is the end of the segment.
    nodes[size_t(from)].isSelected = false;
    nodes[size_t(SplitSegment(segment, 0.5))].isSelected = true;
    return true;
}

bool CNodePath::InsertNodes() {
    bool hasChanged = false, hasSplitLast = false;
    for (int i = 0; i < segments(); ++i) {
        hasSplitLast = splitSelected(i, i);
        // The new node is selected and would otherwise be split again, without end.
        if (hasSplitLast) ++i; // skips the new node
        hasChanged = hasChanged || hasSplitLast;
    }
    // The end of an open path splits the last segment too, unless the node at its beginning has
    // just done so.
    if (isClosed || hasSplitLast || segments() == 0) return hasChanged;
    return splitSelected(segments() - 1, count() - 1) || hasChanged;
}

void CNodePath::removeNode(int node) {
    const CurveNode removed = nodes[size_t(node)];
    const bool isInner = hasSegmentBefore(node) && hasSegmentBehind(node);
    // If a straight segment and a curve are merged, the curve keeps its control point.
    if (isInner && !removed.startsCurve) nodes[size_t(next(node))].before = removed.before;
    nodes.erase(nodes.begin() + node);
    // Whichever node is last now begins no segment.
    if (!isClosed && !nodes.empty()) nodes.back().startsCurve = false;
}

// A closed path of two straight segments becomes one open line.
void CNodePath::openFlat() {
    if (isClosed && count() == 2 && !nodes[0].startsCurve && !nodes[1].startsCurve) isClosed = false;
}

bool CNodePath::DeleteNodes(bool mayEmpty) {
    bool hasChanged = false;
    // Advances only past nodes that stay, since after a removal the next node has moved to index
    // i.
    for (int i = 0; i < count();) {
        if (!nodes[size_t(i)].isSelected) {
            ++i;
            continue;
        }
        // Tried on a copy, so that a removal that leaves no segment can be dropped.
        CNodePath less = *this;
        less.removeNode(i);
        less.openFlat();
        // A closed path with one node still has a segment, from the node to itself, which is
        // visible only as a curve.
        const bool isEmpty = less.segments() == 0 || (less.count() == 1 && !less.nodes[0].startsCurve);
        if (isEmpty && !mayEmpty) break;
        if (isEmpty) less.nodes.clear();
        *this = less;
        hasChanged = true;
    }
    return hasChanged;
}

std::vector<CNodePath> CNodePath::BreakAtNodes() const {
    CNodePath open = *this;
    if (isClosed) {
        const auto first =
            std::find_if(open.nodes.begin(), open.nodes.end(), [](auto& node) { return node.isSelected; });
        if (first == open.nodes.end()) return {*this};
        // Starts the ring at a selected node and repeats that node at the end, so that the closing
        // segment becomes an ordinary one and the loop below can treat the path as open.
        std::rotate(open.nodes.begin(), first, open.nodes.end());
        open.nodes.push_back(open.nodes.front());
        open.nodes.back().startsCurve = false;
        open.isClosed = false;
    }
    std::vector<CNodePath> pieces(1);
    for (int i = 0; i < open.count(); ++i) {
        const CurveNode& node = open.nodes[size_t(i)];
        pieces.back().nodes.push_back(node);
        if (!node.isSelected || i == 0 || i + 1 == open.count()) continue;
        // The piece ends here, while the copy that begins the next piece keeps the flag and the
        // control point of the segment behind.
        pieces.back().nodes.back().startsCurve = false;
        pieces.emplace_back().nodes.push_back(node);
    }
    return pieces;
}

// ---- closing --------------------------------------------------------------------------------------------------------

bool CNodePath::Close(bool withSegment) {
    if (isClosed || segments() == 0) return false;
    CurveNode &first = nodes.front(), &last = nodes.back();
    const bool endsInCurve = nodes[nodes.size() - 2].startsCurve;
    // If the ends already meet, no segment is needed and they are merged below even if one was
    // asked for.
    if (last.at != first.at && withSegment) return CloseWithSegment();
    // A single line would shrink to a point, whereas a single curve becomes a loop.
    if (segments() == 1 && !endsInCurve) return false;
    first.before = moved(last.before, last.at, first.at);
    first.isSelected = first.isSelected || last.isSelected;
    // `last` is invalid from here on, so its control point and selection had to be passed on
    // before.
    nodes.pop_back();
    isClosed = true;
    // Three nodes with two straight segments have become two nodes, which would lead there and
    // back.
    openFlat();
    return true;
}

bool CNodePath::CloseWithSegment() {
    const bool isStraight = segments() == 1 && !nodes[0].startsCurve; // would lead back on itself
    if (isClosed || segments() == 0 || isStraight) return false;
    CurveNode &first = nodes.front(), &last = nodes.back();
    last.startsCurve = nodes[nodes.size() - 2].startsCurve;
    if (last.startsCurve) {
        // Mirroring continues both ends smoothly: 9,5 at 9,0 gives 9,-5, and 0,5 at 0,0 gives
        // 0,-5. If the path begins with a line, its middle takes the place of the missing control
        // point.
        last.behind = mirrored(last.before, last.at);
        first.before = mirrored(first.startsCurve ? first.behind : halfway(first.at, nodes[1].at), first.at);
    }
    first.isSelected = first.isSelected || last.isSelected;
    last.isSelected = false;
    isClosed = true;
    return true;
}
