/*
 * Turns the drag of a handle into a new frame for a box-shaped object. Pull() only computes a
 * trial frame, which DrawMarks() shows as an outline, and the object keeps its old corners until
 * Apply(). Grab() has to come first, since it stores the handle that Pull() moves.
 */
#include "v3_engine/editing/frame_editor.h"

#include "v3_engine/editing/drag_rule.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/objects/picture_shape.h"

namespace {
constexpr int centerHandle = 9;
}

std::optional<int> V3FrameEditor::FindHandle(POINT pixel) const {
    // The centre is tried last, so where handles overlap in a tiny frame, a corner or side wins
    // over it.
    for (int handle = 1; shape() && handle <= centerHandle; ++handle)
        if (isNearPixel(view.GetMapper().DocToDevicePoint(handlePoint(shape()->GetCorners(), handle)), pixel))
            return handle;
    return std::nullopt;
}

void V3FrameEditor::Grab(int handle) {
    held = handle;
    // Replaces the result of an earlier drag; otherwise Apply() could take that for a change.
    frame = shape()->GetCorners();
}

// Always starts from the original frame, so that rounding errors don't add up.
void V3FrameEditor::Pull(const V3Mouse& mouse) {
    const Frame& start = shape()->GetCorners();
    const POINT to = aimedPoint(document, view, mouse);
    const bool keepsDirections = mouse.shift || dynamic_cast<const CV3PictureShape*>(shape());
    const auto dragged = dragHandle(start, held, to, keepsDirections ? FrameDrag::parallel : FrameDrag::free);
    // If no frame results for this point, the last possible one stays.
    if (dragged) frame = *dragged;
    showPointing(document, view, to, handlePoint(start, held));
}

void V3FrameEditor::Apply() {
    if (frame != shape()->GetCorners()) changeObject(document, place, [&] { shape()->Reshape(frame, &place); });
}

void V3FrameEditor::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (!shape()) return;
    const V3DottedLines lines(dc);
    if (IsPulling()) {
        Polyline(dc, mapper.DocToDevicePoints(flattened(shape()->GetOutline(frame).nodes)));
        return;
    }
    for (int handle = 1; handle <= centerHandle; ++handle)
        drawNodeMark(dc, mapper.DocToDevicePoint(handlePoint(shape()->GetCorners(), handle)), V3NodeMark::filled);
}

StockCursor V3FrameEditor::GetCursor(const V3Mouse& mouse) const {
    return FindHandle(mouse.pixel) == centerHandle ? StockCursor::SizeAll : V3HandleEditor::GetCursor(mouse);
}
