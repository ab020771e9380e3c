/*
 * Paints the removal of red along a stroke and shows the brush as a ring-shaped cursor. Press,
 * moves and release all go through applyAt(), which changes a working copy held by the view and
 * repaints the touched part. The release or a lost drag commits that copy, while Escape discards
 * it, so a stroke is kept or dropped as a whole.
 */
#include "photo_browser/editor_views/red_eye_tool.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "imaging/effects/pixel_effects.h"
#include "photo_browser/editor_views/bitmap_view.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/scale.h"

using enum MouseButton;

namespace {
constexpr int smallestCircle = 4;

// A ring of the brush's size, light inside and dark outside, so that it is visible on every picture.
HCURSOR circleCursor(int radius) {
    static std::map<int, HCURSOR> kept;
    HCURSOR& cursor = kept[radius];
    if (cursor) return cursor;
    const int middle = radius + 2, side = 2 * middle + 1;
    BITMAPINFO info{};
    // A negative height stores the rows from the top, in the order of the loops below.
    info.bmiHeader = {.biWidth = side, .biHeight = -side, .biBitCount = 32};
    void* bits = nullptr;
    const CBitmap bitmap = CreateDIBSection(info, &bits);
    if (!bitmap) return LoadCursor(StockCursor::Cross);
    auto* pixel = static_cast<uint8_t*>(bits);
    for (int y = -middle; y <= middle; ++y) {
        for (int x = -middle; x <= middle; ++x, pixel += 4) {
            const double distance = std::hypot(x, y) - radius;
            // Full up to 0.25 pixels from a ring, fading to nothing at 1.25. On the outer ring,
            // light is 0.25 and dark 0.75: a colour of 63, fully opaque.
            const auto covered = [&](double ring) { return std::clamp(1.25 - std::abs(distance - ring), 0.0, 1.0); };
            const double light = covered(0), dark = covered(1) * (1 - light);
            std::fill_n(pixel, 3, uint8_t(255 * light)); // premultiplied by the alpha
            pixel[3] = uint8_t(255 * (light + dark));
        }
    }
    return cursor = CreateCursor(bitmap, {middle, middle});
}
} // namespace

void CRedEyeTool::SetRadius(int pixels) { radius = std::max(pixels, 1); }

bool CRedEyeTool::OnSetCursor(POINT) {
    SetCursor(radius < smallestCircle ? LoadCursor(StockCursor::Cross) : circleCursor(radius));
    return true;
}

void CRedEyeTool::OnButtonDown(MouseButton button, POINT point) {
    if (button == Left) applyAt(point);
}

void CRedEyeTool::OnMouseMove(POINT point) {
    if (isDragging()) applyAt(point);
}

void CRedEyeTool::OnButtonUp(MouseButton button, POINT point) {
    if (button != Left) return;
    applyAt(point);
    view.CommitWorkingCopy();
}

void CRedEyeTool::OnDragLost() { view.CommitWorkingCopy(); }

bool CRedEyeTool::OnKeyDown(int key) {
    if (key != VK_ESCAPE || !isDragging()) return false;
    cancelDrag();
    view.DiscardWorkingCopy();
    return true;
}

void CRedEyeTool::applyAt(POINT point) {
    const CImageGeometry geometry = view.GetGeometry();
    if (geometry.IsEmpty()) return;
    const POINT centre = geometry.ScreenToImage(point);
    // Converts the radius from the screen to the picture: 10 on a picture 3000 wide and shown 600
    // wide becomes 50.
    const int reach = std::max(int(int64_t(radius) * geometry.size.cx / geometry.display.width()), 1);
    const RECT touched{std::max(centre.x - reach - 1, 0), std::max(centre.y - reach - 1, 0),
                       std::min(centre.x + reach + 2, geometry.size.cx),
                       std::min(centre.y + reach + 2, geometry.size.cy)};
    // Off the picture the clipped area is empty, and no working copy is begun.
    const HIMAGE image = touched.empty() ? HIMAGE(0) : view.BeginWorkingCopy();
    if (!image) return;
    RedEyeRemoval(image, image, centre, reach);
    view.RepaintPixels(touched);
}
