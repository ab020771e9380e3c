/*
 * Lets the user lay a line along something that should be level or upright, and derives from it
 * the angle for the correction. The line is kept in pixels of the picture and converted to the
 * screen for painting and grabbing. A press stores it in `before` and finds the grip; moves then
 * build a new line from both, and setLine() stores it and repaints.
 */
#include "photo_browser/editor_views/straighten_tool.h"

#include <cmath>
#include <numbers>

#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_views_ids.h"
#include "photo_browser/editor_views/bitmap_view.h"
#include "photo_browser/editor_views/tool_feedback.h"
#include "platform/classes/win_app.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"

using enum MouseButton;
namespace ids = KPX5Res_ids;

std::optional<double> CStraightenTool::GetAngle() const {
    if (!line) return {};
    const double x = line->to.x - line->from.x, y = line->from.y - line->to.y; // y points upwards
    double angle = std::atan2(y, x) * 180 / std::numbers::pi;
    if (angle > 90) angle -= 180;
    if (angle < -90) angle += 180;
    // Steep lines should become vertical.
    return std::abs(angle) <= 45 ? angle : angle - std::copysign(90, angle);
}

void CStraightenTool::setLine(std::optional<Line> next) {
    // A line without length has no direction, so it counts as none.
    if (next && next->from == next->to) next.reset();
    if (next == line) return;
    line = next;
    if (view) InvalidateRect(view, nullptr, false);
}

void CStraightenTool::Activate() {
    const SIZE size = view.GetGeometry().size;
    // Offers a level line over the middle half, 75, 100 to 225, 100 in a picture of 300 x 200. Its
    // angle is 0, so GetOpenStep() reports nothing to apply until it is changed.
    if (!line) setLine(Line{{size.cx / 4, size.cy / 2}, {size.cx / 4 + size.cx / 2, size.cy / 2}});
}

void CStraightenTool::OnImageChanged(bool sizeChanged) {
    if (!sizeChanged) return;
    cancelDrag(); // the drag refers to the previous size
    ClearLine();
}

UINT CStraightenTool::GetOpenStep() const { return GetAngle().value_or(0) != 0 ? ids::ApplyTool : 0; }

void CStraightenTool::Paint(HDC dc) {
    if (!line) return;
    const CImageGeometry geometry = view.GetGeometry();
    const POINT from = geometry.ImageToScreenPoint(line->from), to = geometry.ImageToScreenPoint(line->to);
    if (const auto whole = ExtendedLine(from, to, geometry.display)) DrawDottedLine(dc, whole->first, whole->second);
    DrawHandle(dc, from);
    DrawHandle(dc, to);
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

CStraightenTool::Grip CStraightenTool::gripAt(POINT point) const {
    const CImageGeometry geometry = view.GetGeometry();
    if (!line || geometry.IsEmpty()) return Grip::None;
    const POINT from = geometry.ImageToScreenPoint(line->from), to = geometry.ImageToScreenPoint(line->to);
    const int handle = px(6), near = px(4);
    // The ends are tested before the line, which passes through them and would otherwise hide
    // them.
    if (DistanceSquared(point, from) <= handle * handle) return Grip::From;
    if (DistanceSquared(point, to) <= handle * handle) return Grip::To;
    return DistanceSquared(point, NearestOnLine(point, from, to)) <= near * near ? Grip::Whole : Grip::None;
}

bool CStraightenTool::OnSetCursor(POINT point) {
    const Grip found = gripAt(point);
    SetCursor(found == Grip::None    ? LoadCursor(StockCursor::Cross)
              : found == Grip::Whole ? LoadCursor(StockCursor::SizeAll)
                                     : LoadCursor(GetResourceModule(), ids::EndPointCursor));
    return true;
}

void CStraightenTool::OnButtonDown(MouseButton button, POINT point) {
    if (button != Left) return;
    before = line;
    grip = gripAt(point);
    // A press away from the line removes it at once, so a mere click leaves none; Escape can still
    // bring `before` back during the drag.
    if (grip == Grip::None) ClearLine();
}

void CStraightenTool::OnMouseMove(POINT point) {
    const CImageGeometry geometry = view.GetGeometry();
    if (!isDragging() || geometry.IsEmpty()) return;
    const POINT start = geometry.ScreenToPixel(pressed(Left).point), end = geometry.ScreenToPixel(point);
    if (grip == Grip::None) {
        setLine(isClick(point) ? std::nullopt : std::optional(Line{start, end}));
    } else if (grip == Grip::Whole) {
        const RECT box = boxBetween(before->from, before->to);
        const int x = end.x - start.x, y = end.y - start.y;
        // The ends are pixels, while a RECT excludes its right and bottom, hence the added 1.
        // Without it an end could land one pixel outside.
        const RECT moved =
            MovedInside({box.left + x, box.top + y, box.right + x + 1, box.bottom + y + 1}, geometry.GetBounds());
        // Both ends shift by the way that was possible, which keeps the angle. If 75, 100 to 225,
        // 100 is pulled right by 100 in a picture 300 wide, it moves by 74 and ends at 299.
        const POINT way{moved.left - box.left, moved.top - box.top};
        setLine(Line{{before->from.x + way.x, before->from.y + way.y}, {before->to.x + way.x, before->to.y + way.y}});
    } else {
        setLine(grip == Grip::From ? Line{end, before->to} : Line{before->from, end});
    }
    view.ShowPlace(point);
}

bool CStraightenTool::OnKeyDown(int key) {
    if (key != VK_ESCAPE || (!isDragging() && !line)) return false;
    // Has to ask isDragging() before the drag is cancelled: a drag is taken back, a resting line
    // is removed.
    setLine(isDragging() ? before : std::nullopt);
    cancelDrag();
    return true;
}
