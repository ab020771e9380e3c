/*
 * Paints a node list, or a drag in progress, by converting document positions to pixels and
 * drawing segments, tangents and handles in them. Handles are first collected and then drawn
 * together, so that equal ones can be dropped before they cancel each other out. Segments use the
 * pen that is selected in the device, so a caller that wants another one has to select it first.
 * The three entry points share these helpers and keep no state between calls.
 */
#include "drawing_tools/curves/node_marks.h"

#include <algorithm>

#include "common/drawing/mapper.h"
#include "drawing_tools/base/handles.h"
#include "platform/classes/gdi_objects.h"

namespace {
// Draws each handle only once: where two nodes have the same position, inverting twice would remove it.
class Handles {
public:
    // The style is stored as a number so that whole entries can be compared. Two handles at one
    // pixel with different styles both remain.
    void add(POINT at, HandleStyle style) { all.push_back({at.x, at.y, int(style)}); }
    void draw(HDC dc) {
        // std::unique removes neighbours only, so equal entries must be sorted together first. As
        // these are pixels, nodes at different document positions can also coincide here.
        std::sort(all.begin(), all.end());
        all.erase(std::unique(all.begin(), all.end()), all.end());
        for (const auto& [x, y, style] : all)
            DrawHandle(dc, {x, y}, HandleStyle(style));
    }

private:
    std::vector<std::array<int, 3>> all;
};

// Keeps a reference to the mapper, so it must not outlive it.
class ToView {
public:
    explicit ToView(IVnxMapper& mapper)
        : mapper(mapper) {}
    POINT operator()(POINT point) const {
        mapper.TransformPoints(&point, &point, 1);
        return point;
    }

private:
    IVnxMapper& mapper;
};

void drawSegment(HDC dc, const ToView& pixel, const CurveNode& from, const CurveNode& to) {
    const POINT ends[] = {pixel(from.at), pixel(to.at)};
    if (from.startsCurve)
        DrawBezierPolyline(dc, {ends[0], pixel(from.behind), pixel(to.before), ends[1]});
    else
        Polyline(dc, ends);
}

void drawControls(HDC dc, const ToView& pixel, const CCurveNodeList& nodes) {
    const CPen dotted = CreatePen(PS_DOT, 0, RGB(0, 0, 255));
    // A control point is given as node and member pointer, so the same line draws `before` and
    // `behind`, also those that belong to a neighbour of the selected node.
    for (const ControlPlace& control : nodes.ShownControls())
        DrawTangent(dc, pixel(nodes[control.node].at), pixel(nodes[control.node].*control.point), dotted,
                    NodeMark::none);
}

void markSegment(HDC dc, const ToView& pixel, const CCurveNodeList& nodes) {
    const auto selected = nodes.SingleSelected();
    if (!selected) return;
    const CNodePath& path = nodes.paths[size_t(selected->path)];
    // The last node of an open path begins no segment, so the one that ends there is marked: with
    // 3 nodes and 2 segments, node 2 gives min(2, 1) = 1. In a closed path the index stays the
    // same. A single node gives -1 and nothing is marked.
    const int segment = std::min(selected->node, path.segments() - 1);
    if (segment < 0) return;
    const CPen green = CreatePen(PS_SOLID, 3, RGB(0, 255, 0));
    // Declared after `green`, so it is destroyed before the pen that it refers to.
    const Selected pen(dc, green);
    drawSegment(dc, pixel, path.nodes[size_t(segment)], path.nodes[size_t(path.next(segment))]);
}
} // namespace

void PaintNodes(HDC dc, IVnxMapper& mapper, const CCurveNodeList& nodes, bool withControls) {
    const ToView pixel(mapper);
    if (withControls) {
        markSegment(dc, pixel, nodes);
        drawControls(dc, pixel, nodes);
    }
    Handles handles;
    for (const CNodePath& path : nodes.paths)
        for (int n = 0; n < path.count(); ++n) {
            const CurveNode& node = path.nodes[size_t(n)];
            // A closed path has no beginning that the user could see, so its node 0 looks like the
            // others.
            const bool isStart = n == 0 && !path.isClosed;
            const auto plain = isStart ? HandleStyle::orangeSquare : HandleStyle::largeSquare;
            const auto filled = isStart ? HandleStyle::filledOrangeSquare : HandleStyle::largeFilledSquare;
            handles.add(pixel(node.at), node.isSelected ? filled : plain);
        }
    handles.draw(dc);
}

void PaintUnfinished(HDC dc, IVnxMapper& mapper, const CCurveNodeList& nodes, bool withNextCurve) {
    const ToView pixel(mapper);
    Handles handles;
    for (const CNodePath& path : nodes.paths)
        for (const CurveNode& node : path.nodes) {
            // Compares addresses and not positions, so an inner node that lies on an end still
            // counts as inner.
            const bool isEnd = &node == &path.nodes.front() || &node == &path.nodes.back();
            handles.add(pixel(node.at), isEnd ? HandleStyle::largeSquare : HandleStyle::smallSquare);
        }
    handles.draw(dc);
    // Needs at least one path, and the last one must have a node.
    const CNodePath& path = nodes.paths.back();
    const CurveNode& last = path.nodes.back();
    const CPen dotted = CreatePen(PS_DOT, 0, RGB(0, 0, 255));
    // `before` of the last node has a meaning only if the segment that leads there is a curve,
    // which the node before it knows.
    if (path.segments() > 0 && path.nodes[size_t(path.count()) - 2].startsCurve)
        DrawTangent(dc, pixel(last.at), pixel(last.before), dotted, NodeMark::none);
    // No segment begins at the last node yet, so the caller must have put the next control point
    // into `behind`.
    if (withNextCurve) DrawTangent(dc, pixel(last.at), pixel(last.behind), dotted, NodeMark::none);
}

void PaintNodeDrag(HDC dc, IVnxMapper& mapper, const CCurveNodeList& nodes, const NodeDrag& drag) {
    const ToView pixel(mapper);
    if (!drag.isActive()) return;
    if (!drag.editsCurve()) {
        const CPen dotted = CreatePen(PS_DOT, 0, RGB(0, 0, 255));
        const Selected pen(dc, dotted);
        const POINT a = pixel(drag.start), b = pixel(drag.current);
        // The first corner is repeated because Polyline doesn't close the figure.
        const POINT corners[] = {a, {b.x, a.y}, b, {a.x, b.y}, a};
        Polyline(dc, corners);
        return;
    }
    Handles handles;
    const CCurveNodeList& changed = drag.result();
    // Old and new nodes are compared by index, so a drag may move nodes but must not add or remove
    // any in these paths.
    for (size_t p = 0; p < changed.paths.size() && p < nodes.paths.size(); ++p) {
        const CNodePath &path = changed.paths[p], &old = nodes.paths[p];
        for (int s = 0; s < path.count(); ++s) {
            const CurveNode &from = path.nodes[size_t(s)], &to = path.nodes[size_t(path.next(s))];
            const CurveNode &oldFrom = old.nodes[size_t(s)], &oldTo = old.nodes[size_t(old.next(s))];
            if (from.at != oldFrom.at) handles.add(pixel(from.at), HandleStyle::largeFilledSquare);
            // The loop runs over nodes, so that the last node of an open path gets its handle,
            // too; no segment begins there. next() has wrapped to node 0 for it, which keeps the
            // references above valid.
            if (s >= path.segments()) continue;
            // Control points are compared only for curves, since those of straight segments are
            // unused and may hold anything.
            const bool bends = from.startsCurve &&
                               (!oldFrom.startsCurve || from.behind != oldFrom.behind || to.before != oldTo.before);
            if (bends || from.at != oldFrom.at || to.at != oldTo.at) drawSegment(dc, pixel, from, to);
        }
    }
    drawControls(dc, pixel, changed);
    handles.draw(dc);
}
