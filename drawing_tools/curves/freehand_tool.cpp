/*
 * Collects the points of a drag in `stroke` and, when it ends, replaces them with a smoothed curve
 * that is added as one undo step. SetStartPoint() begins a new stroke, TrackPoint() extends it and
 * Commit() turns it into an outline. During the drag only the newest pieces are painted, for which
 * `shown` and `isGrowing` are shared by the mouse and feedback methods.
 */
#include "drawing_tools/curves/freehand_tool.h"

#include "KVect5Res_tools_ids.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/bezier.h"
#include "drawing/geometry/path.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/dialog_settings.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/base/tool_classes.h"
#include "drawing_tools/base/tool_server.h"
#include "platform/windows/resources.h"

namespace ids = KVect5Res_ids;

namespace {
const ServedClass served(toolServer(), CLSID_FreehandTool, makeTool<CFreehandTool>);

// Points after these are dropped, so a longer stroke ends at the last one kept.
constexpr size_t mostPoints = 2500;

// Maximum distance between the curve and the path of the mouse, in document units.
int tolerance(IVnxMapper& mapper) {
    constexpr int usual = 2; // pixels
    const int chosen = dialogSetting(freehandTolerance);
    // A setting of 0 or less means the usual distance. The result is at least 1 unit, even if the
    // pixels come to less.
    return std::max(inDocument(mapper, chosen > 0 ? chosen : usual), 1);
}
} // namespace

CFreehandTool::CFreehandTool() { cursor = LoadCursor(KmfGetResourceInstExt(), ids::CornerCursor); }

// ---- the stroke -----------------------------------------------------------------------------------------------------

void CFreehandTool::SetStartPoint(POINT& start) {
    host->SendEvent(this, ToolMessage::panningBegan, nullptr); // stops automatic scrolling
    // Only the start snaps. Later points are kept as the mouse gives them, or the stroke would
    // become jagged.
    start = snapped(dragMapper(), dragPage, start);
    stroke = {start};
    shown = 0;
}

void CFreehandTool::TrackPoint(POINT& current) {
    // A mouse at rest adds nothing, nor does a release at the last point. back() relies on
    // SetStartPoint(), which leaves one point in the stroke.
    if (current != stroke.back() && stroke.size() < mostPoints) stroke.push_back(current);
    ShowPositionReadout(current);
    ClearSizeReadout();
    SetRulerStartMarker(current);
    ClearRulerEndMarker();
}

void CFreehandTool::EndFeedback() { host->SendEvent(this, ToolMessage::panningEnded, nullptr); }

HRESULT CFreehandTool::Commit(IVnxMapper& mapper, POINT, POINT) {
    constexpr int meeting = 5; // ends within this distance are joined, in pixels
    // A click leaves one point and the shortest movement two, and neither is a stroke.
    if (stroke.size() <= 2) return S_FALSE;
    auto outline = newOutline<tagMEGAPPLINE>(1);
    tagMEGAPLINE& line = outline->lines[0];
    SmoothIt(stroke.data(), int(stroke.size()), tolerance(mapper), &line);
    if (line.count < 2) return S_FALSE;
    POINT &first = line.points[0], &last = line.points[line.count - 1];
    const bool meets = IsNearPoint(mapper, first, last, meeting);
    // Two points that meet would enclose nothing.
    if (meets && line.count == 2) return S_FALSE;
    // The ends can still be some pixels apart, so the last is put exactly on the first before the
    // path is closed.
    if (meets) last = first;
    line.closed = meets;

    const ShapeImport import(*document);
    const UndoStep step(document, uint32_t(ids::DrawFreehandStep));
    auto record = makeCurveRecord(*outline, defaultStyles(import).references());
    return record ? import.add(dragPage, record->header()) : E_FAIL;
}

// ---- drawing: each movement adds a piece ----------------------------------------------------------------------------

HRESULT CFreehandTool::OnMouseMove(IVnxView& over, POINT at) {
    // Set before the call, since the feedback methods read it while the base class handles the
    // movement. With nothing shown yet, the whole stroke is drawn the usual way.
    isGrowing = isDragging() && shown > 0;
    const HRESULT result = CTrackTool::OnMouseMove(over, at);
    isGrowing = false;
    return result;
}

void CFreehandTool::HideFeedback() {
    // The pieces on the screen stay valid while the stroke grows.
    if (!isGrowing) CTrackTool::HideFeedback();
}
void CFreehandTool::ShowFeedback() {
    if (!isGrowing)
        CTrackTool::ShowFeedback();
    else if (isFeedbackShown())
        paintOver(dragView(), [this](IVnxMapper& mapper, HDC dc) {
            const Selected pen(dc, feedbackPen);
            // Starts at the last point already drawn, to connect the new piece: with 5 of 7 points
            // shown, it draws from index 4. `shown` is above 0 whenever isGrowing is set.
            drawFrom(shown - 1, dc, mapper);
        });
    shown = stroke.size();
}
void CFreehandTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT, POINT) { drawFrom(0, dc, mapper); }

void CFreehandTool::drawFrom(size_t first, HDC dc, IVnxMapper& mapper) const {
    // A copy, because the points are converted to pixels in place.
    std::vector<POINT> pixels(stroke.begin() + ptrdiff_t(first), stroke.end());
    mapper.TransformPoints(pixels.data(), pixels.data(), uint32_t(pixels.size()));
    // Separate lines, so that crossings look the same as when all pieces are drawn at once.
    for (size_t i = 0; i + 1 < pixels.size(); ++i)
        Polyline(dc, std::span(&pixels[i], 2));
}
