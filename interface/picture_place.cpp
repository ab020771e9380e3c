/*
 * Derives the picture's rectangle from its size, the window's room, the zoom and the scroll
 * position. Only these are stored; scroll bars, client size and display are calculated anew on
 * each request, with GetDisplay() as the centre. A zoom of 0 means fitted, which has neither bars
 * nor scrolling.
 */
#include "interface/picture_place.h"

#include <algorithm>
#include <cmath>

#include "interface/geometry.h"

namespace {
constexpr float steps[] = {0.1F, 0.25F, 0.5F, 1, 2, 4, 8, 16};

// Halves go up for negative numbers too, so -1.5 becomes -1 and rounding doesn't change its
// direction at 0.
int rounded(double value) { return int(std::floor(value + 0.5)); }

// The position in one direction.
int placed(int length, int room, int scroll) {
    // A length of 400 in a room of 286 can scroll by at most 114, so a scroll of 200 gives -114.
    return length <= room ? (room - length) / 2 : -std::clamp(scroll, 0, length - room);
}
} // namespace

bool IsSameZoom(float a, float b) { return std::abs(a - b) < 0.01F; }

// The stored scroll position isn't limited here but whenever GetDisplay() uses it. A window that
// is enlarged and reduced again therefore shows the same part.
void PicturePlace::SetRoom(SIZE window, int newBarWidth, int newMargin) {
    room = window;
    barWidth = newBarWidth;
    margin = newMargin;
}

SIZE PicturePlace::zoomedSize() const {
    return {std::max(rounded(double(picture.cx) * zoom), 1), std::max(rounded(double(picture.cy) * zoom), 1)};
}

// Each scroll bar takes space, which may make the other one necessary.
PicturePlace::Bars PicturePlace::bars() const {
    if (zoom == fitted) return {};
    const SIZE size = zoomedSize();
    Bars bars{size.cx > room.cx, size.cy > room.cy};
    if (bars.down) bars.across = size.cx > room.cx - barWidth;
    // With bars of 14, a picture of 400 x 200 in a room of 300 x 200 needs the lower bar, which
    // leaves a height of 186 and so requires the other bar as well.
    if (bars.across) bars.down = size.cy > room.cy - barWidth;
    return bars;
}

SIZE PicturePlace::GetClient() const {
    const Bars shown = bars();
    return {std::max(room.cx - (shown.down ? barWidth : 0), 0), std::max(room.cy - (shown.across ? barWidth : 0), 0)};
}

RECT PicturePlace::GetDisplay() const {
    if (picture.cx < 1 || picture.cy < 1) return {};
    if (zoom == fitted) {
        RECT area{margin, margin, room.cx - margin, room.cy - margin};
        if (area.empty()) return {};
        FitSizeInRect(area, picture.cx, picture.cy);
        return area;
    }
    const SIZE size = zoomedSize(), client = GetClient();
    const int left = placed(size.cx, client.cx, scroll.x), top = placed(size.cy, client.cy, scroll.y);
    return {left, top, left + size.cx, top + size.cy};
}

float PicturePlace::GetScale() const {
    if (zoom != fitted || picture.cx < 1 || picture.cy < 1) return zoom == fitted ? 1 : zoom;
    const RECT display = GetDisplay();
    return std::max(float(display.width()) / float(picture.cx), float(display.height()) / float(picture.cy));
}

bool PicturePlace::SetZoom(float next, POINT anchor, POINT target) {
    next = std::abs(next) < 0.01F ? fitted : std::clamp(next, leastZoom, mostZoom);
    if (IsSameZoom(next, zoom)) return false;
    // Must be measured before the zoom changes, as the anchor refers to the old display.
    const RECT before = GetDisplay();
    zoom = next;
    if (zoom == fitted || before.empty()) return true;
    const SIZE size = zoomedSize();
    const auto scrolled = [](int at, int start, int length, int newLength, int wanted) {
        // Calculates with pixel centres: position 100 in a length of 400 that starts at 0 becomes
        // 201 in a length of 800. To have it at 100 again, the scroll position must be 101.
        return rounded((at + 0.5 - start) / length * newLength - 0.5) - wanted;
    };
    scroll = {scrolled(anchor.x, before.left, before.width(), size.cx, target.x),
              scrolled(anchor.y, before.top, before.height(), size.cy, target.y)};
    scroll = GetScroll();
    return true;
}

POINT PicturePlace::GetScroll() const {
    const RECT display = GetDisplay();
    return {std::max(-display.left, 0), std::max(-display.top, 0)};
}

bool PicturePlace::ScrollTo(POINT next) {
    const RECT before = GetDisplay();
    scroll = next;
    // Stores the limited position, so that scrolling past the end doesn't have to be undone before
    // the picture moves back.
    scroll = GetScroll();
    return GetDisplay() != before;
}

float PicturePlace::GetLargerZoom() const {
    // May exceed the largest zoom, which SetZoom() limits.
    if (zoom != fitted) return zoom < 0.2F ? 0.25F : zoom * 2;
    const float scale = GetScale();
    const float* step =
        std::ranges::find_if(steps, [&](float each) { return each > scale && !IsSameZoom(each, scale); });
    return step == std::end(steps) ? mostZoom : *step;
}

float PicturePlace::GetSmallerZoom() const {
    if (zoom != fitted) return IsSameZoom(zoom, 0.25F) ? leastZoom : zoom / 2;
    const float scale = GetScale();
    float smaller = fitted; // the fitted size may be smaller than the smallest step
    for (const float step : steps)
        if (step < scale && !IsSameZoom(step, scale)) smaller = step;
    return smaller;
}

float PicturePlace::GetZoomFor(const RECT& part) const {
    const float scale = GetScale();
    // The part is measured at the present scale. At scale 1, a part of 60 x 60 in a room of 304 x
    // 304 could grow 5.07 times, so the step 4 is chosen.
    const float largest = scale * std::min(float(room.cx) / float(part.width()), float(room.cy) / float(part.height()));
    float found = leastZoom;
    for (const float step : steps)
        if (step <= largest + 0.001F) found = step;
    return found;
}
