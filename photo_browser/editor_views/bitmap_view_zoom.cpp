// Zooming, scrolling and painting of the picture view.
#include <algorithm>
#include <utility>

#include "interface/lines_and_frames.h"
#include "interface/picture_bars.h"
#include "photo_browser/editor_views/bitmap_view.h"
#include "photo_browser/editor_views/editor_tool.h"
#include "platform/classes/device_contexts.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"

namespace {
// Both are scaled by px() before use, so they grow with the resolution of the screen.
constexpr int fitMargin = 2, lineScroll = 15;
}

const MessageMap& CKpxEditorViewBmp::GetMessageMap() const {
    static const MessageMap map{
        CKpxEditorView::GetMessageMap(),
        on<WM_PAINT>(&CKpxEditorViewBmp::OnPaint),
        on<WM_SIZE>(&CKpxEditorViewBmp::OnSize),
        on<WM_HSCROLL>(&CKpxEditorViewBmp::OnScroll<SB_HORZ>),
        on<WM_VSCROLL>(&CKpxEditorViewBmp::OnScroll<SB_VERT>),
        on<WM_MOUSEMOVE>(&CKpxEditorViewBmp::OnMouseMove),
    };
    return map;
}

Answer CKpxEditorViewBmp::OnMouseMove(UINT, POINT point) {
    Default();
    // While a drag holds the mouse in this window, the place under the pointer isn't reported.
    if (GetCapture() != *this) ShowPlace(point);
    return 0;
}

// ---- painting -------------------------------------------------------------------------------------------------------

ZoomedView CKpxEditorViewBmp::zoomedView() const {
    ZoomedView view{.display = place.GetDisplay(), .area = GetClientRect(*this)};
    if (host) {
        view.ground = host->GetAppContext().GetEditorBkColor();
        view.mode = host->GetAppContext().GetEditorImageMode();
    }
    return view;
}

void CKpxEditorViewBmp::OnPaint() {
    const CPaintDC dc(*this);
    const ZoomedView view = zoomedView();
    // The kept pixels fit only the place, area and mode they were made for. If one of these
    // changed, PaintZoomedBitmap() must not reuse them. Scrolling avoids this by updating keptView
    // itself.
    if (view.display != keptView.display || view.area != keptView.area || view.mode != keptView.mode) kept.stale = true;
    keptView = view;
    PaintZoomedBitmap(dc, paintedImage(), view, kept);
    if (tool && !GetGeometry().IsEmpty()) tool->Paint(dc);
    // The whole file is requested only after the reduced picture has been painted, so reading it
    // doesn't delay the first sight.
    if (loading && reduced->IsReady() && !request.isWaiting()) loadWhole();
}

// UpdateWindow() paints now instead of when the message queue is empty, so the picture keeps up
// with the mouse.
void CKpxEditorViewBmp::Repaint() {
    if (!*this) return;
    InvalidateRect(*this, nullptr, false);
    UpdateWindow(*this);
}

void CKpxEditorViewBmp::RepaintPixels(const RECT& pixels) {
    const CImageGeometry geometry = GetGeometry();
    if (geometry.IsEmpty()) return;
    RECT changed = geometry.ImageToScreenRect(pixels);
    changed = grown(changed, 2); // includes neighbours that are interpolated from these pixels
    if (flat) prepareShown();    // of the stroke
    // Works with the kept view, not a new one, because the kept pixels were made for it. Only the
    // changed rectangle is computed again, so the cost depends on the stroke and not on the
    // window.
    RenewZoomedPart(paintedImage(), keptView, kept, changed);
    InvalidateRect(*this, &changed, false);
    UpdateWindow(*this);
}

// ---- scrolling ------------------------------------------------------------------------------------------------------

void CKpxEditorViewBmp::updateRoom() {
    const int margin = host && host->IsFullScreen() ? 0 : px(fitMargin);
    place.SetRoom(GetPictureRoom(*this), GetSystemMetrics(SM_CXVSCROLL), margin);
}

void CKpxEditorViewBmp::OnSize() {
    // This call comes from within updateBars(), which is still setting the bars. Going on would
    // start that again.
    if (isSettingBars) return;
    // The room comes first, since the bars are shown from the place that it updates.
    updateRoom();
    updateBars();
    InvalidateRect(*this, nullptr, false);
}

// Showing or hiding a scroll bar resizes the client area, which calls OnSize().
void CKpxEditorViewBmp::updateBars() {
    if (isSettingBars || !*this) return;
    isSettingBars = true;
    ShowPictureBars(*this, place);
    isSettingBars = false;
}

void CKpxEditorViewBmp::scrollTo(POINT next) {
    // Ends here if the position doesn't change, for example at the edge.
    if (!place.ScrollTo(next)) return;
    const POINT scroll = place.GetScroll();
    SetScrollPos(*this, SB_HORZ, scroll.x, true);
    SetScrollPos(*this, SB_VERT, scroll.y, true);
    const ZoomedView view = zoomedView();
    // Hands over the old view while keptView becomes the new one. The kept pixels are moved from
    // one to the other, and OnPaint() then finds equal views and doesn't mark them as stale.
    ScrollZoomedPart(paintedImage(), std::exchange(keptView, view), view, kept);
    Repaint();
}

void CKpxEditorViewBmp::ScrollBy(POINT distance) {
    const POINT scroll = place.GetScroll();
    scrollTo({scroll.x + distance.x, scroll.y + distance.y});
}

template <int bar>
void CKpxEditorViewBmp::OnScroll(int code) {
    // Both coordinates are read, but only the one of this bar is replaced, so the other direction
    // stays.
    POINT scroll = place.GetScroll();
    (bar == SB_HORZ ? scroll.x : scroll.y) = GetScrolledPosition(*this, bar, code, px(lineScroll));
    scrollTo(scroll);
}

// ---- zooming --------------------------------------------------------------------------------------------------------

void CKpxEditorViewBmp::zoomTo(float zoom, POINT anchor, POINT target) {
    // The point of the picture at the anchor comes to lie at the target. If both are the same,
    // that point stays where it is, as for the wheel.
    if (!place.SetZoom(zoom, anchor, target)) return;
    updateBars();
    if (*this) InvalidateRect(*this, nullptr, false);
    if (host) host->SetZoomValue(place.GetZoom());
}

void CKpxEditorViewBmp::zoomAbout(float zoom, const POINT* point) {
    const SIZE client = place.GetClient();
    const POINT about = point ? *point : POINT{client.cx / 2, client.cy / 2};
    zoomTo(zoom, about, about);
}

void CKpxEditorViewBmp::SetZoom(float zoom) { zoomAbout(zoom, nullptr); }
void CKpxEditorViewBmp::ZoomIn(const POINT* point) { zoomAbout(place.GetLargerZoom(), point); }

void CKpxEditorViewBmp::ZoomOut(const POINT* point) {
    // The smallest zoom has no smaller one and gives the value for fitting instead. Without this
    // check, zooming out would suddenly fit the picture to the window.
    if (const float smaller = place.GetSmallerZoom(); smaller != PicturePlace::fitted) zoomAbout(smaller, point);
}

void CKpxEditorViewBmp::ToggleFitToWindow() {
    if (IsFitToWindow()) return SetZoom(previousZoom);
    // Remembered before fitting, so the next call can return to it: from 4 to fitted and back to
    // 4.
    previousZoom = place.GetZoom();
    SetZoom(PicturePlace::fitted);
}

void CKpxEditorViewBmp::ZoomToRect(const RECT& rect) {
    const RECT display = place.GetDisplay(), client = GetClientRect(*this);
    // Cuts the rectangle to the visible part of the picture. If the picture begins at 50, a drag
    // from 20 to 100 counts from 50 to 100; one wholly beside it is empty and changes nothing.
    const RECT part{std::max({rect.left, display.left, client.left}), std::max({rect.top, display.top, client.top}),
                    std::min({rect.right, display.right, client.right}),
                    std::min({rect.bottom, display.bottom, client.bottom})};
    if (part.empty()) return;
    // Brings the middle of the part to the middle of the window.
    zoomTo(place.GetZoomFor(part), {(part.left + part.right) / 2, (part.top + part.bottom) / 2},
           {client.right / 2, client.bottom / 2});
}
