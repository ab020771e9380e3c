/*
 * Draws a frame in the highlight colour over the bar, as a child window cut to that shape. It is
 * created hidden, and Move() cuts, places and shows it.
 */
#include "photo_browser/docking/drop_mark.h"

#include "photo_browser/base/skin.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"

namespace {
constexpr int lineWidth = 2;
}

DropMark::DropMark(HWND bar, const RECT& place) {
    Create(bar, 0, {}, WS_CHILD | WS_CLIPSIBLINGS);
    Move(place);
}

const MessageMap& DropMark::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<WM_PAINT>(&DropMark::OnPaint)};
    return map;
}

// The window's region contains only the outline, so everything inside stays visible.
void DropMark::Move(const RECT& place) {
    const int width = place.width(), height = place.height(), line = px(lineWidth);
    // A region is relative to its window, so it starts at 0 instead of at `place`.
    HRGN shape = CreateRectRgn(0, 0, width, height);
    const CRgn inside = CreateRectRgn(line, line, width - line, height - line);
    CombineRgn(shape, shape, inside, RGN_DIFF);
    // The system owns the region from here on, so it must not be deleted or used again.
    SetWindowRgn(*this, shape);
    SetWindowPos(*this, HWND_TOP, place.left, place.top, width, height, SWP_SHOWWINDOW | SWP_NOACTIVATE);
}

void DropMark::OnPaint() {
    const CPaintDC dc(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_HIGHLIGHT));
}
