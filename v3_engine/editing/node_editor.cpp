/*
 * Lets the nodes and control points of a polyline be dragged. Grab() copies the nodes into `drag`,
 * Pull() updates `target` and `companions` while the document stays unchanged, and Apply() then
 * stores the result or joins the line to another. The marks during a drag come from the same
 * MoveTo() call that Apply() uses, so they show what would be stored.
 */
#include "v3_engine/editing/node_editor.h"

#include <algorithm>

#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/editing/snapping.h"
#include "v3_engine/objects/polyline.h"

const CV3Polyline* V3NodeEditor::GetLine() const { return dynamic_cast<CV3Polyline*>(object->object.get()); }
// The order matters: GetLine() is null for an object of another kind. Once this is false, there is
// at least one node, which drawNodes() needs.
bool V3NodeEditor::IsOver() const { return V3Editor::IsOver() || !GetLine() || GetLine()->GetNodes().empty(); }

bool V3NodeEditor::IsPathSeen() const { return GetLine()->GetPen().style != CV3Pen::noOutline; }

void V3NodeEditor::Change(std::vector<PathNode> nodes, bool closed) {
    static_cast<CV3Polyline&>(*object->object).SetNodes(std::move(nodes), closed, &place);
}

std::optional<int> V3NodeEditor::FindHandle(POINT pixel) const {
    if (IsOver()) return std::nullopt;
    const std::vector<PathNode>& nodes = GetLine()->GetNodes();
    // The distance is measured in pixels, so the reach is the same at any zoom. The first match
    // wins: where the ends of a closed shape meet this is 0, and V3NodeDrag moves both.
    const auto found = std::ranges::find_if(
        nodes, [&](const PathNode& node) { return isNearPixel(view.GetMapper().DocToDevicePoint(node.point), pixel); });
    if (found == nodes.end()) return std::nullopt;
    return int(found - nodes.begin());
}

void V3NodeEditor::Grab(int node) {
    const CV3Polyline& line = *GetLine();
    drag.emplace(line.GetNodes(), line.IsClosedShape(), size_t(node));
    // `drag` gets the control point itself, but `current` its node, because only nodes are marked
    // as chosen.
    current = anchorOf(line.GetNodes(), size_t(node));
}

void V3NodeEditor::Pull(const V3Mouse& mouse) {
    const std::optional<POINT> pivot = drag->GetPivot(), closing = drag->GetClosingPlace();
    target = aimedPoint(document, view, mouse, pivot);
    // Takes over the exact coordinates, since Apply() closes the line only if `target` equals the
    // closing place.
    if (closing && isNearPixel(view.GetMapper(), target, *closing, closingReach)) target = *closing;
    companions = mouse.shift ? V3NodeDrag::Companions::stay : V3NodeDrag::Companions::follow;
    showPointing(document, view, target, pivot.value_or(drag->GetPlace()));
}

void V3NodeEditor::Apply() {
    const std::optional<PathEnd> end = drag->GetEnd();
    // Joining is tried first. If no other line ends there, the drag goes on as a plain move.
    if (end && JoinsLines() && join(*end)) return;
    std::vector<PathNode> moved = drag->MoveTo(target, companions);
    // Without a closing place the comparison is false, so the line stays as it was.
    const bool isClosed = GetLine()->IsClosedShape() || target == drag->GetClosingPlace();
    // A node dropped where it was changes nothing in the document.
    if (moved != drag->GetNodes() || isClosed != GetLine()->IsClosedShape())
        changeObject(document, place, [&] { Change(std::move(moved), isClosed); });
}

bool V3NodeEditor::join(PathEnd end) {
    const std::optional<V3LineEnd> found = findLineEnd(view.GetPage(), view.GetMapper(), target, object.get());
    if (!found) return false;
    const auto& other = static_cast<const CV3Polyline&>(*found->line.object->object);
    // Counted before the other line is removed. Its nodes come before this line's when joined at
    // the start, and one is shared: with 4 nodes there, the dragged node moves from index 0 to 3.
    const size_t added = other.GetNodes().size() - 1;
    changeObject(document, place, [&] {
        const bool follows = companions == V3NodeDrag::Companions::follow;
        static_cast<CV3Polyline&>(*object->object)
            .Join(other, end, found->end, follows ? CV3Polyline::Control::follows : CV3Polyline::Control::stays,
                  &place);
        // Removed within the same change that adds its nodes.
        document.RemoveObject(found->line);
    });
    if (end == PathEnd::start) current = added;
    return true;
}

void V3NodeEditor::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (IsOver()) return;
    IsPulling() ? drawDragged(dc, mapper) : drawNodes(dc, mapper);
}

// Draws the dragged nodes, and the links that join them to the others.
void V3NodeEditor::drawDragged(HDC dc, const CV3Mapper& mapper) const {
    const V3DottedLines lines(dc);
    const std::vector<PathNode> moved = drag->MoveTo(target, companions);
    const std::vector<PathNode>& before = drag->GetNodes();
    for (size_t i = 0, next = 0; i + 1 < moved.size(); i = next) {
        // A curve reaches its next node after two control points, a straight link at once. In a
        // damaged line `next` can lie past the end, which stops the loop.
        next = i + (moved[i].out == NodeLink::firstLeg ? 3 : 1);
        if (next >= moved.size()) break;
        // Links with all their entries unmoved are skipped, so only the affected part is drawn.
        if (std::equal(&moved[i], &moved[next] + 1, &before[i])) continue;
        NodePath link{{moved.begin() + ptrdiff_t(i), moved.begin() + ptrdiff_t(next) + 1}};
        for (PathNode& node : link.nodes)
            node.point = mapper.DocToDevicePoint(node.point);
        // The last node was copied with the link that leaves it, which isn't part of this piece.
        link.nodes.back().out = NodeLink::none;
        drawShape(dc, link);
        const POINT start = link.nodes.front().point, end = link.nodes.back().point;
        if (next == i + 1) continue;
        drawHandleLine(dc, start, link.nodes[1].point, lines.pen, V3HandleStart::plain);
        drawHandleLine(dc, end, link.nodes[2].point, lines.pen, V3HandleStart::plain);
    }
    drawNodeMark(dc, mapper.DocToDevicePoint(moved[current].point), V3NodeMark::filledFirst);
}

void V3NodeEditor::drawNodes(HDC dc, const CV3Mapper& mapper) const {
    const std::vector<PathNode>& nodes = GetLine()->GetNodes();
    const V3DottedLines lines(dc);
    // Without an outline the path would be invisible, so it is drawn dotted here.
    if (!IsPathSeen()) Polyline(dc, mapper.DocToDevicePoints(GetLine()->GetPath()));
    // The empty brush and the inverting mode of `lines` stay in force, so the squares are hollow
    // and vanish when drawn again.
    const Selected black(dc, GetStockPen(StockPen::Black)); // dotted squares would be hard to see
    const bool isOpen = !GetLine()->IsClosedShape(), endsMeet = GetLine()->EndsMeet();
    const size_t last = nodes.size() - 1;
    // `current` may be invalid, since the line may have been changed by something else. If both ends meet, only the
    // first one has a mark.
    const size_t chosen =
        current > last || anchorOf(nodes, current) != current || (current == last && endsMeet) ? 0 : current;
    for (size_t i = 0; i < nodes.size(); ++i) {
        const POINT at = mapper.DocToDevicePoint(nodes[i].point);
        // A control point gets a line from its node and a small square, but can't be the chosen
        // node.
        if (const size_t node = anchorOf(nodes, i); node != i) {
            drawHandleLine(dc, mapper.DocToDevicePoint(nodes[node].point), at, lines.pen, V3HandleStart::plain);
            continue;
        }
        // A second square at the same pixels would invert the first one away.
        if (i == last && endsMeet) continue;
        const bool isEnd = isOpen && (i == 0 || i == last);
        if (isEnd)
            drawNodeMark(dc, at, i == chosen ? V3NodeMark::filledEnd : V3NodeMark::end);
        else if (i == chosen)
            drawNodeMark(dc, at, V3NodeMark::filledFirst);
        else
            drawMark(dc, at, V3Mark::node);
    }
}
