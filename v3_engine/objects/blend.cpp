/*
 * Turns one object into another, with the two as members of a group, and keeps the number of
 * steps, their rotation, a colour ramp and a path. The steps aren't stored: getSteps() collects
 * the values, and visitBlendSteps() computes the outlines again for Draw() and HitTest().
 * pathNodes is the path as it was set, while path is fitted to the present centres of the ends in
 * CalcBounds(). Code that needs the fitted path therefore asks for the bounds first, and changes
 * to the ends' order, the steps or the path call Invalidate().
 */
#include "v3_engine/objects/blend.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "drawing/geometry/styles.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/geometry/polylines.h"
#include "v3_engine/painting/painter.h"

namespace {
const PersistentClass<CV3Blend> blends("blend");

// No two points within the bounds are further apart, so this is enough for an outline at any
// rotation: 300 x 400 gives 500.
int diagonal(const CV3Bounds& bounds) { return cut(std::hypot(double(bounds.Width()), double(bounds.Height()))); }

// Moves a coordinate of the path to fit the new positions of its ends. If both ends had the same coordinate, the path
// is shifted instead of scaled.
LONG fitted(LONG at, LONG fromStart, LONG fromEnd, LONG toStart, LONG toEnd, double part) {
    const double moved = double(at) - fromStart, extent = double(fromEnd) - fromStart;
    const double across = double(toEnd) - toStart;
    // If the ends move from 0 and 100 to 10 and 60, a node at 30 goes to 10 + 30 * 50 / 100 = 25.
    // If both ends were at 0, a node at 0 halfway through the list goes to 10 + 50 * 0.5 = 35.
    return roundHalfAway(toStart + (extent == 0 ? moved + across * part : moved * across / extent));
}
} // namespace

void CV3Blend::Exchange(CV3Archive& archive, uint32_t version) {
    CV3Group::Exchange(archive, version);
    archive.Values(steps, rotation);
    archive.Record(ramp);
    if (!archive.IsLoading()) GetOwnBounds(); // adapts the path to the ends
    archive.Record(path);
    // The file holds the fitted path, so after loading that is the one later fits start from.
    if (archive.IsLoading()) pathNodes = path.GetNodes();
}

void CV3Blend::SetDocument(CV3DocData* to) {
    CV3Group::SetDocument(to);
    // The path isn't a member of the group, so the group doesn't pass the document on to it.
    path.SetDocument(to);
}

// The count is stored as given; visitBlendSteps() limits it when the steps are computed.
void CV3Blend::SetSteps(int32_t count, int32_t degrees, const CV3Place* undo) {
    FileUndo(undo, &CV3Blend::SetSteps, steps, rotation);
    steps = count;
    rotation = degrees;
    Invalidate();
}

void CV3Blend::SetRamp(std::vector<CV3ColorStop> stops, const CV3Place* undo) {
    FileUndo(undo, &CV3Blend::SetRamp, ramp.steps);
    ramp.steps = std::move(stops);
}

void CV3Blend::RefreshEndColours(const CV3Place* undo) {
    // Without a ramp there are no end stops to refresh, and solid colours are mixed directly from
    // the fills. An end that isn't solid leaves its stop alone. In a ramp with a single stop, the
    // colour of the end wins over that of the start.
    if (!IsWhole() || ramp.steps.empty()) return;
    std::vector<CV3ColorStop> stops = ramp.steps;
    if (GetStart().GetFill().kind == CV3Fill::solid) stops.front().color = GetStart().GetFill().color;
    if (GetEnd().GetFill().kind == CV3Fill::solid) stops.back().color = GetEnd().GetFill().color;
    SetRamp(std::move(stops), undo);
}

void CV3Blend::OnMemberFilled() {
    const CV3Place place = GetDocument()->FindPlace(*GetStart().GetOwner());
    // If the owner of the start has no place in the document, the colours still change, but
    // without undo.
    RefreshEndColours(place.object ? &place : nullptr);
}

void CV3Blend::SwapEnds(const CV3Place* undo) {
    if (!IsWhole()) return;
    // No values are filed, because swapping once more restores the old state.
    FileUndo(undo, &CV3Blend::SwapEnds);
    std::swap(members[0], members[1]);
    // Goes back to the nodes as they were set before reversing them. Otherwise the fitted nodes
    // would end up in pathNodes and the original path would be lost.
    path.SetNodes(pathNodes, path.IsClosedShape(), nullptr);
    path.Reverse(nullptr);
    pathNodes = path.GetNodes();
    ramp.Reverse();
    Invalidate();
}

const CV3Polyline& CV3Blend::GetPathObject() const {
    GetOwnBounds(); // adapts the path to the ends
    return path;
}

void CV3Blend::SetPath(std::vector<PathNode> nodes, bool closedShape, const CV3Place* undo) {
    FileUndo(undo, &CV3Blend::SetPath, pathNodes, path.IsClosedShape());
    pathNodes = std::move(nodes);
    path.SetNodes(pathNodes, closedShape, nullptr);
    Invalidate();
}

// The ends may have been moved since SetPath().
void CV3Blend::fitPathToEnds() const {
    // Each fit starts from the nodes as set, so rounding errors don't add up over many moves. If
    // there is nothing to fit, the path stays in this state.
    path.SetNodes(pathNodes, path.IsClosedShape(), nullptr);
    if (path.IsDegenerate() || GetStart().GetPath().empty() || GetEnd().GetPath().empty()) return;
    std::vector<PathNode> nodes = pathNodes;
    const POINT from = nodes.front().point, to = nodes.back().point;
    const POINT start = polygonCentroid(GetStart().GetPath()), end = polygonCentroid(GetEnd().GetPath());
    if (from == start && to == end) return;
    for (size_t i = 0; i < nodes.size(); ++i) {
        POINT& point = nodes[i].point;
        // The share of the nodes passed, not of the length: 0, 0.25, 0.5, 0.75 and 1 for five
        // nodes.
        const double part = double(i) / double(nodes.size() - 1);
        point = {fitted(point.x, from.x, to.x, start.x, end.x, part),
                 fitted(point.y, from.y, to.y, start.y, end.y, part)};
    }
    path.SetNodes(std::move(nodes), path.IsClosedShape(), nullptr);
}

CV3Bounds CV3Blend::CalcBounds() const {
    // Comes first, since GetStart() and GetEnd() rely on both members being there.
    if (!IsWhole()) return CV3Group::CalcBounds();
    fitPathToEnds();
    if (path.IsDegenerate()) return CV3Group::CalcBounds();
    CV3Bounds bounds = path.GetOwnBounds();
    // The centres of the steps lie on the path, so their outlines reach beyond it by up to half a
    // diagonal. With diagonals of 500 and 100 that is 250 on each side. Half the pen's width is
    // added below, as it lies outside the outline.
    bounds.Inflate(std::max(diagonal(GetStart().GetOwnBounds()), diagonal(GetEnd().GetOwnBounds())) / 2);
    bounds.Inflate(std::max(GetStart().GetPen().width, GetEnd().GetPen().width) / 2);
    return WithLook(bounds);
}

bool CV3Blend::ConvertToTransport(V3Conversion& to) const {
    if (!IsWhole()) return false;
    // Such an end gives no outline to blend, so only the other one is sent, as an object of its
    // own.
    if (GetStart().IsDegenerate() || GetEnd().IsDegenerate()) {
        for (const CV3Object* end : {&GetStart(), &GetEnd()})
            if (!end->IsDegenerate()) end->ConvertToTransport(to);
        return true;
    }
    std::vector<tagFILLSTOP> between; // without the first and last one, which are the colours of the ends
    // Adding to i instead of subtracting from the size keeps an empty ramp from wrapping round.
    // Positions change from percent to fractions, so 25 becomes 0.25.
    for (size_t i = 1; i + 1 < ramp.steps.size(); ++i)
        between.push_back({{0, ramp.steps[i].color.rgb, 0}, float(ramp.steps[i].position) * 0.01f});
    constexpr uint32_t start = sizeof(tagVNXTRANSPORTHEADER), head = sizeof(tagVNXBLENDDATA);
    const auto count = uint32_t(between.size());
    // The record consists of header, blend data, stops and style references. This size covers only
    // the data and the stops; the references are added to the whole below.
    const auto size = uint32_t(head + count * sizeof(tagFILLSTOP));
    const auto styles = to.StylesOf(*this).references();
    const uint32_t whole = start + size + uint32_t(styles.size()) * referenceSize;
    RecordBlock record(whole);
    RecordWriter writer(record.data(), recordBlendBegin, whole);
    // The offset of the stops counts from the start of the blend data and is 0 if there are none.
    // The rotation is sent in radians, so 90 degrees become about 1.57.
    writer.put(start,
               tagVNXBLENDDATA{size, 0, count, count ? head : 0, steps, float(rotation * std::numbers::pi / 180)});
    writer.putBytes(start + head, between.data(), count * sizeof(tagFILLSTOP));
    putReferences(writer, start + size, styles);
    // False if the values are invalid, from a damaged file; then only the ends are sent.
    const bool isBlend = to.Put(record);
    // The parts follow the opening record in the order start, path, end. The closing mark is sent
    // only if that record was accepted.
    GetStart().ConvertToTransport(to);
    if (isBlend) GetPathObject().ConvertToTransport(to);
    GetEnd().ConvertToTransport(to);
    return !isBlend || to.PutMark(recordContainerEnd);
}

V3BlendSteps CV3Blend::getSteps() const {
    const CV3Object &start = GetStart(), &end = GetEnd();
    return {{start.GetPath(), start.GetFill(), start.GetPen()},
            {end.GetPath(), end.GetFill(), end.GetPen()},
            steps,
            rotation,
            ramp.steps,
            GetPathObject().GetPath()};
}

bool CV3Blend::Draw(CV3Painter& painter) const {
    if (!IsWhole()) return true;
    painter.Draw(GetStart());
    visitBlendSteps(getSteps(), [&](std::span<const POINT> path, const CV3Fill& fill, const CV3Pen& pen) {
        painter.DrawShape({&path, 1}, fill, pen);
        // Asks for the next step; true would end the visit.
        return false;
    });
    painter.Draw(GetEnd());
    return true;
}

V3Hit CV3Blend::HitTest(const V3Pointer& pointer) const {
    // The end lies above the steps, so a hit on it hides them. The start lies below and needn't be
    // asked.
    if (!IsWhole() || !isAround(GetOwnBounds(), pointer) || GetEnd().HitTest(pointer) != V3Hit::nothing)
        return V3Hit::nothing;
    V3Hit hit = V3Hit::nothing;
    visitBlendSteps(getSteps(), [&](std::span<const POINT> path, const CV3Fill& fill, const CV3Pen& pen) {
        hit = hitShape(path, fill.kind != CV3Fill::none, pen, pointer);
        // Stops at the first step that is hit; otherwise the next one would overwrite the result.
        return hit != V3Hit::nothing;
    });
    return hit;
}
