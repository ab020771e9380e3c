/*
 * Lets the user drag the ends of two lines over the picture and then warps it so that both become
 * vertical. The four ends, in pixels of the picture, are what everything shares: Reset places
 * them, a press picks one, moves change it, Paint draws them and CorrectImage computes the new
 * corners from them. Changes go through setGuides, which also repaints. The correction gives a new
 * image and leaves the lines as they are.
 */
#include "photo_browser/editor_views/perspective_tool.h"

#include <algorithm>

#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_views_ids.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/processing.h"
#include "photo_browser/editor_views/bitmap_view.h"
#include "photo_browser/editor_views/tool_feedback.h"
#include "photo_browser/editor_views/upright_guides.h"
#include "platform/classes/win_app.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"

using enum MouseButton;
namespace ids = KPX5Res_ids;

// Only the columns are compared, so a tilt of a single pixel counts. Lines at x = 300 and x = 600
// from top to bottom need nothing.
bool CPerspectiveTool::IsNeeded() const { return guides[0].x != guides[1].x || guides[2].x != guides[3].x; }

OwnedImage CPerspectiveTool::CorrectImage(HIMAGE image, bool cropsCorners) const {
    constexpr int cubic = 2;
    auto corners = UprightCorners(guides, {KBLWidth(image), KBLHeight(image)});
    if (!corners) return {};
    // These are copies, so the edges computed from them don't change when the corners are moved
    // below.
    const auto [topLeft, topRight, bottomRight, bottomLeft] = *corners;
    // With left corners at -40 and 10 and right ones at 650 and 600, cropping keeps columns 10 to
    // 600, which makes 591. Without it, -40 to 650 remain, which makes 691.
    const int left = cropsCorners ? std::max(topLeft.x, bottomLeft.x) : std::min(topLeft.x, bottomLeft.x);
    const int right = cropsCorners ? std::min(topRight.x, bottomRight.x) : std::max(topRight.x, bottomRight.x);
    // The result starts at column 0, so the corners must be moved by the same amount as its left
    // edge.
    for (POINT& corner : *corners)
        corner.x -= left;
    const OwnedImage source(KBLbpp(image) == 24 ? KBLCreateImageFrom(image, true) : KblMakeTrueColor(image));
    // Both edge columns belong to the picture, hence the 1 added. If cropping leaves nothing, the
    // width is still 1.
    OwnedImage result(KBLCreateImageFast(std::max(right - left + 1, 1), KBLHeight(image), 24, 0));
    // Shows where the warped picture doesn't reach, as in the corners that aren't cropped.
    KBLFillImageByRGBColor(result.get(), RGB(255, 255, 255));
    if (!IPLWarpPerspectiveQ(source.get(), result.get(), 0, corners->data(), cubic)) result.reset();
    return result;
}

// ---- the lines ------------------------------------------------------------------------------------------------------

void CPerspectiveTool::setGuides(const Guides& next) {
    // Saves repainting while the mouse moves within the same pixel. Without a window,
    // InvalidateRect would repaint all windows, so that is checked below.
    if (next == guides) return;
    guides = next;
    if (view) InvalidateRect(view, nullptr, false);
}

void CPerspectiveTool::Reset() {
    // In a picture of 900 x 600 the lines stand at x = 300 and x = 600, from y = 0 to 599.
    const SIZE size = view.GetGeometry().size;
    const int third = size.cx / 3, last = size.cy - 1;
    setGuides({POINT{third, 0}, POINT{third, last}, POINT{2 * third, 0}, POINT{2 * third, last}});
    isPlaced = true;
    dragged = -1;
}

void CPerspectiveTool::Activate() {
    // Lines placed earlier are kept when the tool is chosen again.
    if (!isPlaced) Reset();
    dragged = -1;
}

void CPerspectiveTool::OnImageChanged(bool sizeChanged) {
    // Positions are in pixels, so they only remain meaningful while the size is the same.
    if (sizeChanged) Reset();
}

UINT CPerspectiveTool::GetOpenStep() const { return IsNeeded() ? ids::ApplyTool : 0; }

void CPerspectiveTool::Paint(HDC dc) {
    const CImageGeometry geometry = view.GetGeometry();
    for (const size_t first : {0, 2}) {
        if (guides[first].y == guides[first + 1].y) continue; // if the picture is a single row high
        const auto line = GuideThroughPicture(guides[first], guides[first + 1], geometry.size);
        const POINT from = geometry.ImageToScreenPoint(line[0]), to = geometry.ImageToScreenPoint(line[1]);
        // The line is drawn across the visible area, beyond its ends. If no part of it is seen,
        // the handles are still drawn.
        if (const auto seen = ExtendedLine(from, to, geometry.display)) DrawDottedLine(dc, seen->first, seen->second);
        DrawHandle(dc, geometry.ImageToScreenPoint(guides[first]));
        DrawHandle(dc, geometry.ImageToScreenPoint(guides[first + 1]));
    }
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

// Returns the nearer end of a line that is close to the point.
int CPerspectiveTool::handleAt(POINT point) const {
    const CImageGeometry geometry = view.GetGeometry();
    if (geometry.IsEmpty()) return -1;
    // Distances stay squared, so no root is needed; the limit is 6 scaled pixels.
    int nearest = px(6) * px(6), found = -1;
    for (const int first : {0, 2}) {
        const POINT a = geometry.ImageToScreenPoint(guides[size_t(first)]),
                    b = geometry.ImageToScreenPoint(guides[size_t(first) + 1]);
        // Measured to the line, not to its ends, so pressing near the middle also takes hold of
        // the nearer end. The second line wins if both are equally close.
        const int distance = DistanceSquared(point, NearestOnLine(point, a, b));
        if (distance > nearest) continue;
        nearest = distance;
        found = first + (DistanceSquared(point, b) < DistanceSquared(point, a) ? 1 : 0);
    }
    return found;
}

bool CPerspectiveTool::OnSetCursor(POINT point) {
    SetCursor(handleAt(point) < 0 ? LoadCursor(StockCursor::Arrow)
                                  : LoadCursor(GetResourceModule(), ids::EndPointCursor));
    return true;
}

void CPerspectiveTool::OnButtonDown(MouseButton button, POINT point) {
    if (button != Left) return;
    // Kept so that Escape can take back this drag alone.
    before = guides;
    dragged = handleAt(point);
}

// Refuses positions that would make the lines cross. Then the end slides along its own line if possible.
void CPerspectiveTool::OnMouseMove(POINT point) {
    const CImageGeometry geometry = view.GetGeometry();
    if (!isDragging() || dragged < 0 || geometry.IsEmpty()) return;
    const POINT wished = geometry.ScreenToPixel(point);
    // Gives the other end of the same line: 0 and 1 belong together, as do 2 and 3.
    const size_t end = size_t(dragged), other = end ^ 1;
    // The second place is computed from the guides before any change. If both places are refused,
    // the end stays where it was.
    for (const POINT place : {wished, NearestOnLine(wished, guides[end], guides[other])}) {
        Guides next = guides;
        next[end] = place;
        if (!AreUsableGuides(next, geometry.size)) continue;
        setGuides(next);
        break;
    }
    view.ShowPlace(point);
}

bool CPerspectiveTool::OnKeyDown(int key) {
    // Must be read before cancelDrag. Escape during a drag restores the positions from before it;
    // otherwise it makes tilted lines vertical again. If there is neither, the key is left to
    // others.
    const bool isPulling = isDragging() && dragged >= 0;
    if (key != VK_ESCAPE || (!isPulling && !IsNeeded())) return false;
    cancelDrag();
    isPulling ? setGuides(before) : Reset();
    return true;
}
