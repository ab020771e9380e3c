/*
 * Keeps one rectangle in pixels of the picture and changes it by mouse, keys and crop shape. A
 * press stores the selection in `before` and the grabbed sides in `sides`; each move then computes
 * a new rectangle from these and the press point through drawn(), moved() or resized(). Changes of
 * the selection pass through select(), which also resets what depends on it, and tell() writes the
 * result to the status bar. The crop shape decides whether proportions or a fixed size are
 * imposed.
 */
#include "photo_browser/editor_views/selection_tool.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_views_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/editor_views/bitmap_view.h"
#include "photo_browser/editor_views/tool_feedback.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"

using enum MouseButton;
namespace ids = KPX5Res_ids;

namespace {
// GetKeyState sets the highest bit for a key that is down, which makes its result negative.
bool isHeld(int key) { return GetKeyState(key) < 0; }

// Returns a rectangle with the proportions of `shape`, from a fixed corner towards another point and within the
// picture. `across`: the width follows the mouse, `down`: the height does; at a corner, both do.
RECT inProportion(POINT fixed, POINT to, SIZE shape, bool across, bool down, SIZE picture) {
    // The scale `times` turns the shape into the result. At a corner it is the projection of the
    // mouse onto the shape's diagonal: for 3:2, a pull of 90, 30 gives (270 + 60) / 13 = 25.4 and
    // thus 76 x 51.
    const double width = shape.cx, height = shape.cy;
    const double x = std::abs(to.x - fixed.x), y = std::abs(to.y - fixed.y);
    double times = !down     ? x / width
                   : !across ? y / height
                             : (x * width + y * height) / (width * width + height * height);
    const bool isLeft = to.x < fixed.x, isUp = to.y < fixed.y;
    // Both sides share one limit, so the proportions survive at the border. With 3:2 in a picture
    // 200 high, a pull downwards from y = 150 allows at most 50 / 2 = 25, which is 75 x 50.
    // `fixed` must lie within the picture, or the limit would be negative.
    times = std::min(
        {times, (isLeft ? fixed.x : picture.cx - fixed.x) / width, (isUp ? fixed.y : picture.cy - fixed.y) / height});
    const int w = int(std::lround(times * width)), h = int(std::lround(times * height));
    return boxBetween(fixed, {fixed.x + (isLeft ? -w : w), fixed.y + (isUp ? -h : h)});
}
} // namespace

void CSelectionTool::select(const RECT& next) {
    // An empty rectangle is stored as no selection, so code that finds a selection may divide by
    // its width and height.
    const std::optional<RECT> chosen = next.empty() ? std::nullopt : std::optional(next);
    // Selecting the same rectangle again keeps isUsed and `unshrunk` as they are.
    if (chosen == selection) return;
    selection = chosen;
    isUsed = false;
    unshrunk.reset();
    if (view) InvalidateRect(view, nullptr, false);
}

// select() doesn't write this text, so whoever changes the selection and wants it shown calls this
// afterwards.
void CSelectionTool::tell() const {
    if (!view.GetHost()) return;
    view.GetHost()->SetStatusText(2, selection ? FormatString(GetResourceModule(), ids::SelectionPlace, selection->left,
                                                              selection->top, selection->width(), selection->height())
                                               : GetAppText(ids::NoSelection));
}

void CSelectionTool::SelectAll() {
    select(view.GetGeometry().GetBounds());
    tell();
}

void CSelectionTool::SetShape(const CropSpec& next) {
    // The lower limit of 1 keeps inProportion() from dividing by zero.
    const CropSpec old = std::exchange(shape, {next.kind, std::max(next.first, 1), std::max(next.second, 1)});
    if (!selection || shape.kind == CropSpec::Free) return;
    if (shape.kind == CropSpec::Size) {
        // Keeps the upper left corner where there is room. With 120 x 90, a selection at 150, 100
        // becomes 150, 100 to 270, 190.
        const RECT sized{selection->left, selection->top, selection->left + shape.first, selection->top + shape.second};
        select(MovedInside(sized, view.GetGeometry().GetBounds()));
    } else if (shape != old) { // otherwise a selection drawn with Ctrl stays free
        shrinkToRatio();
    }
    tell();
}

// Begins with what the user has selected, so that it doesn't become smaller with each ratio that is tried.
void CSelectionTool::shrinkToRatio() {
    const RECT whole = unshrunk.value_or(*selection);
    const SIZE room{whole.width(), whole.height()};
    // Finds the largest rectangle of the ratio within the old one. The corner rule yields a
    // weighted mean of both scales, never below the smaller one, so the limit for the room
    // decides. For 100 x 80 and 3:2 that is 100 / 3, which gives 100 x 67, placed 6 pixels below
    // the top.
    const RECT fitted = inProportion({0, 0}, {room.cx, room.cy}, {shape.first, shape.second}, true, true, room);
    // An extreme ratio can round a side to zero, which would remove the selection: 1000:1 in 100 x
    // 80 gives a height of 0.1.
    const int width = std::max(fitted.width(), 1), height = std::max(fitted.height(), 1);
    const int left = whole.left + (room.cx - width) / 2, top = whole.top + (room.cy - height) / 2;
    select({left, top, left + width, top + height});
    // Has to come after select(), which resets it.
    unshrunk = whole;
}

void CSelectionTool::Deactivate() {
    // Only the text goes; the selection remains for when the tool is used again.
    if (view.GetHost()) view.GetHost()->SetStatusText(2, "");
}

void CSelectionTool::OnImageChanged(bool sizeChanged) {
    if (!sizeChanged) return;
    cancelDrag(); // the drag refers to the previous size
    Clear();
}

UINT CSelectionTool::GetOpenStep() const { return selection ? ids::CropToSelection : 0; }

void CSelectionTool::Paint(HDC dc) {
    if (selection) DrawDottedRect(dc, view.GetGeometry().ImageToScreenRect(*selection));
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

int CSelectionTool::sidesAt(POINT point) const {
    // Works in screen pixels, so the sides are equally easy to grab at any zoom. Close to a corner
    // two sides are combined, and inside, away from the sides, the result is AllSides, which means
    // moving. In a very narrow selection left wins over right and top over bottom.
    const CImageGeometry geometry = view.GetGeometry();
    if (!selection || geometry.IsEmpty()) return NoSide;
    const int near = px(3);
    const RECT shown = geometry.ImageToScreenRect(*selection);
    const RECT reach = grown(shown, near);
    if (!reach.contains(point)) return NoSide;
    int found = NoSide;
    if (std::abs(point.x - shown.left) <= near)
        found |= LeftSide;
    else if (std::abs(point.x - shown.right + 1) <= near)
        found |= RightSide;
    if (std::abs(point.y - shown.top) <= near)
        found |= TopSide;
    else if (std::abs(point.y - shown.bottom + 1) <= near)
        found |= BottomSide;
    // A selection of fixed size can only be moved.
    return found == NoSide || shape.kind == CropSpec::Size ? int(AllSides) : found;
}

bool CSelectionTool::OnSetCursor(POINT point) {
    const auto cursorOf = [](int found) {
        switch (found) {
        case NoSide: return StockCursor::Cross;
        case LeftSide:
        case RightSide: return StockCursor::SizeWE;
        case TopSide:
        case BottomSide: return StockCursor::SizeNS;
        case LeftSide | TopSide:
        case RightSide | BottomSide: return StockCursor::SizeNWSE;
        case AllSides: return StockCursor::SizeAll;
        // What is left are the other two corners, left with bottom and right with top.
        default: return StockCursor::SizeNESW;
        }
    };
    SetCursor(LoadCursor(cursorOf(sidesAt(point))));
    return true;
}

void CSelectionTool::OnButtonDown(MouseButton button, POINT point) {
    if (button != Left) return;
    // The moves and Escape need the state before the press, so it is stored before select() can
    // remove the selection.
    before = selection;
    sides = sidesAt(point);
    if (sides == NoSide) select({});
    // Handles the press like a move, so that a selection of fixed size appears with a mere click.
    OnMouseMove(point);
}

void CSelectionTool::OnMouseMove(POINT point) {
    const CImageGeometry geometry = view.GetGeometry();
    if (!isDragging() || geometry.IsEmpty()) return;
    const POINT from = pressed(Left).point;
    // Starts from the press and from `before` each time, not from the last result. Limits at the
    // border therefore don't add up, and moving back restores the earlier rectangle.
    select(sides == NoSide     ? drawn(geometry, from, point)
           : sides == AllSides ? moved(geometry, from, point)
                               : resized(geometry, from, point));
    tell();
}

RECT CSelectionTool::drawn(const CImageGeometry& geometry, POINT from, POINT to) const {
    const POINT a = geometry.ScreenToCorner(from), b = geometry.ScreenToCorner(to);
    // A fixed size follows the mouse with its upper left corner and doesn't depend on where the
    // drag began. This comes before the test for a click, because here a click is enough.
    if (shape.kind == CropSpec::Size)
        return MovedInside({b.x, b.y, b.x + shape.first, b.y + shape.second}, geometry.GetBounds());
    if (isClick(to)) return {};
    if (shape.kind == CropSpec::Ratio && !isHeld(VK_CONTROL))
        return inProportion(a, b, {shape.first, shape.second}, true, true, geometry.size);
    return boxBetween(a, b);
}

RECT CSelectionTool::moved(const CImageGeometry& geometry, POINT from, POINT to) const {
    const POINT a = geometry.ScreenToPixel(from), b = geometry.ScreenToPixel(to);
    const int x = b.x - a.x, y = b.y - a.y;
    // `before` has a value here, since sidesAt() finds sides only on an existing selection.
    return MovedInside({before->left + x, before->top + y, before->right + x, before->bottom + y},
                       geometry.GetBounds());
}

// Ctrl reverses the rule: a free selection keeps its proportions, one with fixed proportions becomes free.
RECT CSelectionTool::resized(const CImageGeometry& geometry, POINT from, POINT to) const {
    const bool across = sides & (LeftSide | RightSide), down = sides & (TopSide | BottomSide);
    const bool isLeft = sides & LeftSide, isTop = sides & TopSide;
    const POINT a = geometry.ScreenToCorner(from), b = geometry.ScreenToCorner(to);
    // The opposite corner stays. If just one side is pulled, the other coordinate of `pulled`
    // keeps its old value.
    const POINT fixed{isLeft ? before->right : before->left, isTop ? before->bottom : before->top};
    POINT pulled{isLeft ? before->left : before->right, isTop ? before->top : before->bottom};
    // Adds the way of the mouse instead of taking its position, so a side grabbed a few pixels off
    // doesn't jump. The right side at 120, grabbed at 119 and pulled to 139, goes to 140.
    if (across) pulled.x = std::clamp(pulled.x + b.x - a.x, 0, geometry.size.cx);
    if (down) pulled.y = std::clamp(pulled.y + b.y - a.y, 0, geometry.size.cy);
    const bool hasRatio = shape.kind == CropSpec::Ratio;
    // Equal means either a ratio with Ctrl or no ratio without it; in both cases the sides are
    // free.
    if (hasRatio == isHeld(VK_CONTROL)) return boxBetween(fixed, pulled);
    const SIZE proportion = hasRatio ? SIZE{shape.first, shape.second} : SIZE{before->width(), before->height()};
    return inProportion(fixed, pulled, proportion, across, down, geometry.size);
}

// ---- keys -----------------------------------------------------------------------------------------------------------

bool CSelectionTool::OnKeyDown(int key) {
    if (key == 'A' && isHeld(VK_CONTROL)) {
        SelectAll();
        return true;
    }
    if (key != VK_ESCAPE) return moveByKey(key);
    if (!isDragging() && !selection) return false;
    // Within a drag Escape goes back to the selection before the press, otherwise it removes the
    // selection. cancelDrag() must come later, because isDragging() is asked here.
    select(isDragging() && before ? *before : RECT{});
    cancelDrag();
    tell();
    return true;
}

bool CSelectionTool::moveByKey(int key) {
    const int step = isHeld(VK_CONTROL) ? 5 : 1;
    const int x = key == VK_RIGHT ? step : key == VK_LEFT ? -step : 0;
    const int y = key == VK_DOWN ? step : key == VK_UP ? -step : 0;
    if (!selection || isDragging() || (x == 0 && y == 0)) return false;
    const RECT bounds = view.GetGeometry().GetBounds(), old = *selection;
    RECT next = old;
    // Shift moves just the right and bottom sides, and at least one pixel remains in each
    // direction.
    if (isHeld(VK_SHIFT)) {
        next.right = std::clamp(old.right + x, old.left + 1, bounds.right);
        next.bottom = std::clamp(old.bottom + y, old.top + 1, bounds.bottom);
    } else {
        next = MovedInside(::moved(old, x, y), bounds);
    }
    // At the border nothing changes, and the key is reported as unused.
    if (next == old) return false;
    select(next);
    tell();
    return true;
}
