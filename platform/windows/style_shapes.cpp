// Smooth corners: for each radius and colour, a disc is cached as a small picture with alpha, whose quarters are the
// corners.
#include <algorithm>
#include <cmath>
#include <map>

#include "platform/geometry/plane.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/style.h"

namespace {
// The cache owns the bitmap: callers must not delete it, nor keep it over another call, which may
// empty the cache.
HBITMAP disc(int diameter, COLORREF color) {
    static std::map<std::pair<int, COLORREF>, HBITMAP> kept;
    constexpr size_t mostKept = 256;
    auto found = kept.find({diameter, color});
    if (found != kept.end()) return found->second;
    // A full cache is emptied completely, which keeps the number of bitmaps bounded without
    // tracking their use.
    if (kept.size() >= mostKept) {
        for (auto& [key, bitmap] : kept)
            DeleteObject(bitmap);
        kept.clear();
    }
    Pixels pixels = createPixels({diameter, diameter, 32, true});
    if (!pixels) return nullptr;
    double middle = (diameter - 1) / 2.0, radius = diameter / 2.0;
    for (int y = 0; y < diameter; ++y)
        for (int x = 0; x < diameter; ++x) {
            // The distance to the edge gives the coverage, with a soft border one pixel wide. For
            // a diameter of 4, the middle is 1.5 and pixel (0,0) is 2.12 away: 2.5 - 2.12 = 0.38,
            // so its alpha is 97.
            double coverage = std::clamp(radius + 0.5 - std::hypot(x - middle, y - middle), 0.0, 1.0);
            uint8_t* pixel = pixels->row(y) + 4 * x;
            // Premultiplied and in the order blue, green, red, as AlphaBlend expects.
            pixel[0] = uint8_t(GetBValue(color) * coverage + 0.5);
            pixel[1] = uint8_t(GetGValue(color) * coverage + 0.5);
            pixel[2] = uint8_t(GetRValue(color) * coverage + 0.5);
            pixel[3] = uint8_t(255 * coverage + 0.5);
        }
    return kept[{diameter, color}] = bitmapFromPixels(pixels);
}
} // namespace

void Style::fillRounded(HDC dc, const RECT& rect, int radius, COLORREF color) {
    if (rect.empty()) return;
    // Two corners must fit on each side: 10 x 6 pixels reduce a radius of 5 to 3.
    radius = std::min({radius, int(rect.width() / 2), int(rect.height() / 2)});
    // Also reached from frameRounded(), whose inner radius can drop to 0 or below.
    if (radius <= 0) {
        FillSolidRect(dc, rect, color);
        return;
    }
    // These three rectangles spare the corners, whose soft pixels must blend with the old
    // background.
    FillSolidRect(dc, {rect.left + radius, rect.top, rect.right - radius, rect.bottom}, color);
    FillSolidRect(dc, {rect.left, rect.top + radius, rect.left + radius, rect.bottom - radius}, color);
    FillSolidRect(dc, {rect.right - radius, rect.top + radius, rect.right, rect.bottom - radius}, color);
    HDC memory = CreateCompatibleDC(dc);
    HBITMAP old = SelectObject(memory, disc(2 * radius, color));
    for (int corner = 0; corner < 4; ++corner) {
        // Bit 0 selects right and bit 1 bottom, for the target as well as for the quarter of the
        // disc.
        bool right = corner & 1, bottom = corner & 2;
        AlphaBlend(dc, right ? rect.right - radius : rect.left, bottom ? rect.bottom - radius : rect.top, radius,
                   radius, memory, right * radius, bottom * radius, radius, radius, 255);
    }
    // Deselects the disc, which stays in the cache.
    SelectObject(memory, old);
    DeleteDC(memory);
}

void Style::frameRounded(HDC dc, const RECT& rect, int radius, COLORREF line, COLORREF ground) {
    fillRounded(dc, rect, radius, line);
    int width = px(1);
    // Covers all but a border; the line colour shows through nowhere else if the ground is opaque.
    fillRounded(dc, grown(rect, -width), radius - width, ground);
}

void Style::fillCircle(HDC dc, const RECT& rect, COLORREF color) {
    HDC memory = CreateCompatibleDC(dc);
    // The width serves as diameter and the height is ignored, so the rectangle should be square.
    HBITMAP old = SelectObject(memory, disc(rect.width(), color));
    AlphaBlend(dc, rect.left, rect.top, rect.width(), rect.width(), memory, 0, 0, rect.width(), rect.width(), 255);
    SelectObject(memory, old);
    DeleteDC(memory);
}
