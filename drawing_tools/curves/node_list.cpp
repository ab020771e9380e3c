/*
 * Keeps curves as paths of nodes and converts them from and to the document's outlines. A segment
 * belongs to the node where it starts: `startsCurve` tells a curve from a line, and the curve's
 * control points are `behind` of that node and `before` of the next. The selection is a flag in
 * the nodes, and it decides which control points are shown, which commands are enabled and what
 * many of the edits affect. Places and hits are indices into `paths`, so edits that add, remove or
 * join nodes or paths make them obsolete.
 */
#include "drawing_tools/curves/node_list.h"

#include <algorithm>
#include <functional>

#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/path.h"
#include "drawing_tools/base/tool_commands.h"

// ---- outlines -------------------------------------------------------------------------------------------------------

void CCurveNodeList::Load(const tagMEGAPPLINE& outline) {
    paths.clear();
    for (const tagMEGAPLINE& line : outline) {
        CNodePath& path = paths.emplace_back();
        // Consecutive segments share a point, so a step by the segment's length leads to the point
        // where the next one starts. A length of 0 ends the loop.
        for (int i = 0; const int length = segmentLength(line, i); i += length) {
            const POINT* points = line.points + i;
            if (length == 1)
                path.AppendLine(points[0], points[1]);
            else
                path.AppendCurve(points[0], points[1], points[2], points[3]);
        }
        if (!line.closed || path.segments() == 0) continue;
        // In closed outlines, the last point can repeat the first one.
        if (path.nodes.back().at == path.nodes.front().at) {
            // The repeated point holds the control point of the segment that arrives at the first
            // node. It must be saved before the node is removed. A triangle stored as A, B, C, A
            // becomes three nodes.
            path.nodes.front().before = path.nodes.back().before;
            path.nodes.pop_back();
        }
        path.isClosed = true;
    }
}

OutlineHolder CCurveNodeList::Store() const {
    std::vector<Path> lines;
    for (const CNodePath& path : paths) {
        Path& line = lines.emplace_back();
        line.closed = path.isClosed;
        for (int i = 0; i < path.segments(); ++i) {
            // In a closed path, the last segment leads back to the first node. End points aren't
            // added here, since they are the start of the next segment or the final point below.
            const CurveNode &start = path.nodes[size_t(i)], &end = path.nodes[size_t(path.next(i))];
            if (start.startsCurve)
                line.addCurve(start.at, start.behind, end.before);
            else
                line.add(start.at, nodeLine);
        }
        // A closed path repeats its first point, which Load removes again. A path without segments
        // gets no points.
        if (path.segments() > 0) line.add((path.isClosed ? path.nodes.front() : path.nodes.back()).at, nodeEnd);
    }
    return toOutline(lines);
}

// ---- selection ------------------------------------------------------------------------------------------------------

void CCurveNodeList::SelectAll(bool selected) {
    for (CNodePath& path : paths)
        for (CurveNode& node : path.nodes)
            node.isSelected = selected;
}

void CCurveNodeList::SelectFirstNode() {
    // Adds to the selection without clearing it, and does nothing if there is no first node.
    if (!paths.empty() && !paths.front().nodes.empty()) paths.front().nodes.front().isSelected = true;
}

int CCurveNodeList::CountSelected() const {
    int sum = 0;
    for (const CNodePath& path : paths)
        sum += path.selected();
    return sum;
}

// Empty if no node or more than one is selected, counted over all paths.
std::optional<NodePlace> CCurveNodeList::SingleSelected() const {
    if (CountSelected() != 1) return std::nullopt;
    for (int p = 0; p < int(paths.size()); ++p)
        for (int n = 0; n < paths[size_t(p)].count(); ++n)
            if (paths[size_t(p)].nodes[size_t(n)].isSelected) return NodePlace{p, n};
    return std::nullopt;
}

// Gives both control points of each curve that touches the single selected node, so there are up
// to four. If node 0 of a closed path of three curves is selected, these are `behind` of 2,
// `before` of 0, `behind` of 0 and `before` of 1.
std::vector<ControlPlace> CCurveNodeList::ShownControls() const {
    const auto place = SingleSelected();
    if (!place) return {};
    const CNodePath& path = paths[size_t(place->path)];
    const auto startsCurve = [&](int node) { return path.nodes[size_t(node)].startsCurve; };
    const int node = place->node, last = path.previous(node), next = path.next(node);
    std::vector<ControlPlace> controls;
    const auto add = [&](int start, int end) {
        controls.push_back({{place->path, start}, &CurveNode::behind});
        controls.push_back({{place->path, end}, &CurveNode::before});
    };
    if (path.hasSegmentBefore(node) && startsCurve(last)) add(last, node);
    // In a closed path with one node, the segments before and behind it are the same, and its
    // control points would be listed twice.
    const bool isSameSegment = path.count() == 1;
    if (path.hasSegmentBehind(node) && startsCurve(node) && !isSameSegment) add(node, next);
    return controls;
}

// A kind exists just for a single selected node between two segments of which at least one is a
// curve. Ends of open paths and corners between two lines have none.
std::optional<NodeKind> CCurveNodeList::SingleNodeType() const {
    const auto place = SingleSelected();
    if (!place) return std::nullopt;
    const CNodePath& path = paths[size_t(place->path)];
    if (!path.hasSegmentBefore(place->node) || !path.hasSegmentBehind(place->node)) return std::nullopt;
    const CurveNode& node = path.nodes[size_t(place->node)];
    const CurveNode& last = path.nodes[size_t(path.previous(place->node))];
    const CurveNode& next = path.nodes[size_t(path.next(place->node))];
    if (!last.startsCurve && !node.startsCurve) return std::nullopt;
    // A straight side has no control point in use, so the neighbouring node gives its direction.
    return ClassifyNodeSmoothness(last.startsCurve ? node.before : last.at, node.at,
                                  node.startsCurve ? node.behind : next.at);
}

void CCurveNodeList::PublishState(IVnxUIManager* commands) {
    using namespace ObjectCommands;
    int state = -1;
    if (!commands || FAILED(commands->FindState(&UIStates::document, &state))) return;
    const auto kind = SingleNodeType();
    // Marks the following call as coming from here, so that it can be told apart from a command
    // the user has chosen.
    publishes = true;
    // The item is computed from the kind, so the values of NodeKind and the order of these items
    // must match.
    commands->InvokeItem(state, kind ? noNodeKind + int(*kind) : noNodeKind);
    publishes = false;

    const auto enable = [&](int item, bool on) {
        constexpr int bit = IVnxUIManager::enabled;
        // Changes just the `enabled` bit and leaves the item's other bits alone.
        on ? commands->SetItemBits(state, item, bit, true) : commands->ClearItemBits(state, item, bit, true);
    };
    const bool hasSelection = CountSelected() > 0;
    for (const int item :
         {insertNodes, deleteNodes, toLines, toCurves, breakAtNodes, symmetricNode, smoothNode, cuspNode})
        enable(item, hasSelection);
    // Uses the same condition as ClosePaths: a single path needs no selection, but among several,
    // an open one must have a selected node.
    const bool canClose = std::any_of(paths.begin(), paths.end(), [&](const CNodePath& path) {
        return !path.isClosed && (hasSelection ? path.selected() > 0 : paths.size() == 1);
    });
    enable(closePaths, canClose);
}

// ---- places ---------------------------------------------------------------------------------------------------------

std::optional<SegmentHit> CCurveNodeList::HitTestSegments(POINT point, int tolerance) const {
    // Searches backwards like hitCurve, so the later path wins where two overlap.
    for (int p = int(paths.size()) - 1; p >= 0; --p) {
        const CNodePath& path = paths[size_t(p)];
        for (int s = path.segments() - 1; s >= 0; --s) {
            const CurveNode &start = path.nodes[size_t(s)], &end = path.nodes[size_t(path.next(s))];
            SegmentHit hit{p, s, 0, {}};
            if (start.startsCurve) {
                float part = 0;
                if (!IsOnBezier(start.at, start.behind, end.before, end.at, point, tolerance, &part, &hit.place))
                    continue;
                hit.part = part;
                return hit;
            }
            if (!IsOnLine(start.at, end.at, point, tolerance, &hit.place)) continue;
            const double x = double(end.at.x) - start.at.x, y = double(end.at.y) - start.at.y;
            // Projects the place onto the line to get its part of the length. From 10,10 to 50,10,
            // a hit at 20,10 gives 10 * 40 / 1600 = 0.25. The products are computed as double
            // because they could overflow an integer.
            const double along = (double(hit.place.x) - start.at.x) * x + (double(hit.place.y) - start.at.y) * y;
            // A line without length would lead to a division by zero, so its part is 0. Rounding
            // of the place can lead slightly beyond an end, hence the clamp.
            hit.part = x == 0 && y == 0 ? 0 : std::clamp(along / (x * x + y * y), 0.0, 1.0);
            return hit;
        }
    }
    return std::nullopt;
}

std::optional<NodePlace> CCurveNodeList::FindOpenEnd(POINT point, int tolerance, int exceptPath) const {
    const auto isNear = [&](const CurveNode& node) {
        // The wider type keeps the difference of two distant coordinates from overflowing.
        return std::abs(int64_t(node.at.x) - point.x) <= tolerance &&
               std::abs(int64_t(node.at.y) - point.y) <= tolerance;
    };
    for (int p = 0; p < int(paths.size()); ++p) {
        const CNodePath& path = paths[size_t(p)];
        // A negative `exceptPath` excludes nothing, because no index equals it.
        if (p == exceptPath || path.isClosed || path.nodes.empty()) continue;
        if (isNear(path.nodes.front())) return NodePlace{p, 0};
        if (isNear(path.nodes.back())) return NodePlace{p, path.count() - 1};
    }
    return std::nullopt;
}

// ---- edits ----------------------------------------------------------------------------------------------------------

namespace {
template <typename Edit>
bool forPaths(std::vector<CNodePath>& paths, Edit edit) {
    bool hasChanged = false;
    // The edit must be on the left of ||. The other way round, paths after the first changed one
    // would be skipped.
    for (CNodePath& path : paths)
        hasChanged = edit(path) || hasChanged;
    return hasChanged;
}
} // namespace

bool CCurveNodeList::SetNodeType(NodeKind kind) {
    return forPaths(paths, [kind](CNodePath& path) { return path.SetNodeType(kind); });
}
bool CCurveNodeList::ToLines() { return forPaths(paths, std::mem_fn(&CNodePath::ToLines)); }
bool CCurveNodeList::ToCurves() { return forPaths(paths, std::mem_fn(&CNodePath::ToCurves)); }
bool CCurveNodeList::InsertNodes() { return forPaths(paths, std::mem_fn(&CNodePath::InsertNodes)); }

bool CCurveNodeList::DeleteNodes(bool mayEmpty) {
    bool hasChanged = false;
    for (size_t i = 0; i < paths.size();) {
        // Unless `mayEmpty` is set, the last remaining path may not lose all its nodes. The size
        // is read again for each path: if two are fully selected, the first can go, but the second
        // is then the last.
        hasChanged = paths[i].DeleteNodes(mayEmpty || paths.size() > 1) || hasChanged;
        // After the removal, the next path is at the same index, so `i` must not advance.
        if (paths[i].nodes.empty())
            paths.erase(paths.begin() + ptrdiff_t(i));
        else
            ++i;
    }
    return hasChanged;
}

bool CCurveNodeList::BreakAtNodes() {
    std::vector<CNodePath> broken;
    for (const CNodePath& path : paths)
        for (CNodePath& piece : path.BreakAtNodes())
            broken.push_back(std::move(piece));
    // Without a break, the pieces equal the old paths, and the selection is kept.
    if (broken == paths) return false;
    paths = std::move(broken);
    SelectAll(false);
    return true;
}

bool CCurveNodeList::ClosePaths(bool withSegment) {
    return forPaths(
        paths, [&](CNodePath& path) { return (path.selected() > 0 || paths.size() == 1) && path.Close(withSegment); });
}

void CCurveNodeList::InsertNodeAt(const SegmentHit& hit) {
    CNodePath& path = paths[size_t(hit.path)];
    for (CurveNode& node : path.nodes)
        node.isSelected = false;
    // The hit must come from the current paths, because its indices are used unchecked.
    CurveNode& added = path.nodes[size_t(path.SplitSegment(hit.segment, hit.part))];
    // On a line, the node goes exactly where the hit was found. On a curve it stays where the
    // split has put it, since moving it would change the shape.
    if (!added.startsCurve) added.at = hit.place;
    added.isSelected = true;
}

void CCurveNodeList::JoinEnds(NodePlace end, NodePlace other) {
    CNodePath &path = paths[size_t(end.path)], &added = paths[size_t(other.path)];
    if (end.path == other.path) return void(path.Close(false));
    // Join needs the end of `path` to meet the beginning of `added`. If both places are first
    // nodes or both are last ones, `added` is reversed. If the joint is at the beginning of
    // `path`, the two are swapped. Joining A of A-B to C of C-D thus turns C-D into D-C and gives
    // D-C-A-B.
    const bool goesOn = end.node > 0, otherBegins = other.node == 0;
    if (goesOn != otherBegins) added.Reverse();
    if (!goesOn) std::swap(path, added);
    path.Join(added);
    // The result is in the slot of `end`, which moves down by one if `other` came before it.
    paths.erase(paths.begin() + other.path);
}

void CCurveNodeList::OffsetSelected(SIZE way, bool keepControls) {
    const auto move = [way](POINT& point) { point = {point.x + way.cx, point.y + way.cy}; };
    for (CNodePath& path : paths)
        for (CurveNode& node : path.nodes) {
            if (!node.isSelected) continue;
            move(node.at);
            // The control points then stay in place, so the adjoining curves change their shape.
            if (keepControls) continue;
            move(node.before);
            move(node.behind);
        }
}
