/*
 * Shows a picture that can be scrolled, and zoomed with the mouse or a menu. `place` holds the
 * zoom and the scroll position; each change goes through it and then updateBars, which adjusts the
 * scroll bars and requests repainting. OnPaint draws from `place` and reuses the scaled bitmap in
 * `kept` until the view or the picture changes. The owner hears of scrolling and menu commands
 * through `onScroll`, and of mouse clicks through a ViewChanged command.
 */
#include "imaging_dialogs/corrections/palette_image_wnd.h"

#include <algorithm>

#include "KXL5Res_corrections_ids.h"
#include "imaging_dialogs/base/imaging_dialog.h"
#include "interface/image_geometry.h"
#include "interface/picture_bars.h"
#include "interface/transparent_pictures.h"
#include "platform/classes/device_contexts.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr char className[] = "DLGPALETTEIMAGEWND";
constexpr COLORREF ground = RGB(198, 195, 198);
constexpr int fitMargin = 2, lineScroll = 10;

struct Step {
    int upTo, zoom; // in percent
};
constexpr Step steps[] = {{44, 25}, {88, 50}, {175, 100}, {350, 200}, {700, 400}, {1400, 800}};
constexpr int leastZoom = 25, mostZoom = 1600;

// Takes the first step whose upper limit isn't exceeded: 175 still gives 100, 176 gives 200, and
// more than 1400 gives 1600.
int nearestStep(int percent) {
    const Step* found = std::ranges::find_if(steps, [&](const Step& step) { return percent <= step.upTo; });
    return found == std::end(steps) ? mostZoom : found->zoom;
}
} // namespace

bool CPaletteImageWnd::RegisterWindowClass() {
    WNDCLASS known;
    // A class that is already registered counts as success, so this can be called repeatedly.
    return GetClassInfo(className, &known) ||
           RegisterClass({CS_GLOBALCLASS | CS_HREDRAW | CS_VREDRAW, DefWindowProc, nullptr, nullptr, className});
}

const MessageMap& CPaletteImageWnd::GetMessageMap() const {
    using Window = CPaletteImageWnd;
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&Window::OnPaint),
        on<WM_SIZE>(&Window::OnSize),
        on<WM_HSCROLL>(&Window::OnScroll<SB_HORZ>),
        on<WM_VSCROLL>(&Window::OnScroll<SB_VERT>),
        on<WM_LBUTTONDOWN>(&Window::OnLButtonDown),
        on<WM_MOUSEMOVE>(&Window::OnMouseMove),
        on<WM_LBUTTONUP>(&Window::OnLButtonUp),
        on<WM_CAPTURECHANGED>(&Window::OnCaptureChanged),
        on<WM_RBUTTONDOWN>(&Window::OnRButtonDown),
        on<WM_SETCURSOR>(&Window::OnSetCursor),
        command(ids::ZoomActual, &Window::OnZoomCommand),
        command(ids::ZoomOut, &Window::OnZoomCommand),
        command(ids::ZoomIn, &Window::OnZoomCommand),
        command(ids::ZoomWhole, &Window::OnZoomCommand),
    };
    return map;
}

void CPaletteImageWnd::OnAttach() { OnSize(); }

void CPaletteImageWnd::SetImage(OwnedImage next) {
    image = std::move(next);
    flat = OverWhite(image.get());
    place.SetPicture({KBLWidth(image.get()), KBLHeight(image.get())});
    // A new picture can have the same size and position as the old one, which OnPaint wouldn't
    // notice by comparing the views.
    kept.stale = true;
    if (*this) OnSize();
}

// ---- painting and scrolling -----------------------------------------------------------------------------------------

void CPaletteImageWnd::OnPaint() {
    const CPaintDC dc(*this);
    const ZoomedView view{.display = place.GetDisplay(), .area = GetClientRect(*this), .ground = ground};
    if (view.display != keptView.display || view.area != keptView.area) kept.stale = true;
    keptView = view;
    if (!image) return void(FillSolidRect(dc, view.area, ground));
    PaintZoomedBitmap(dc, flat ? flat.get() : image.get(), view, kept);
    const POINT from{dragged.left, dragged.top}, to{dragged.right, dragged.bottom};
    if (isDragging) DrawFocusRect(dc, boxBetween(from, to));
}

void CPaletteImageWnd::OnSize() {
    // Showing or hiding a scroll bar changes the client area and sends WM_SIZE again while
    // updateBars is still at work.
    if (isSettingBars) return;
    place.SetRoom(GetPictureRoom(*this), GetSystemMetrics(SM_CXVSCROLL), px(fitMargin));
    updateBars();
}

void CPaletteImageWnd::updateBars() {
    isSettingBars = true;
    ShowPictureBars(*this, place);
    isSettingBars = false;
    InvalidateRect(*this, nullptr, false);
}

template <int bar>
void CPaletteImageWnd::OnScroll(int code) {
    // Starts from both coordinates, because only the one of this bar is replaced.
    POINT scroll = place.GetScroll();
    (bar == SB_HORZ ? scroll.x : scroll.y) = GetScrolledPosition(*this, bar, code, px(lineScroll));
    if (!place.ScrollTo(scroll)) return;
    updateBars();
    // Paints at once, so that this view is up to date before the owner reacts to the scrolling.
    UpdateWindow(*this);
    if (onScroll) onScroll();
}

// Takes over zoom and scroll position but keeps the size of its own picture. It doesn't call
// `onScroll`, so two views can follow each other without an endless exchange.
void CPaletteImageWnd::ShowSamePartAs(const CPaletteImageWnd& other) {
    place = other.place;
    place.SetPicture({KBLWidth(image.get()), KBLHeight(image.get())});
    if (*this) OnSize();
}

// ---- zooming --------------------------------------------------------------------------------------------------------

int CPaletteImageWnd::GetZoom() const { return int(place.GetScale() * 100 + 0.5F); }
// At 25 %, half is 12, whose nearest step is 25 again, so there is nothing smaller. A picture
// fitted at less than 25 % can't be zoomed out either, as the step would enlarge it.
bool CPaletteImageWnd::canZoomOut() const { return nearestStep(GetZoom() / 2) < GetZoom(); }

void CPaletteImageWnd::zoomTo(float zoom) {
    const SIZE client = place.GetClient();
    // The point in the middle of the last click or rectangle moves to the middle of the window. A
    // negative `dragged.left` means that there is none, and the middle stays where it is.
    const POINT middle{client.cx / 2, client.cy / 2},
        anchor{(dragged.left + dragged.right) / 2, (dragged.top + dragged.bottom) / 2};
    if (place.SetZoom(zoom, dragged.left < 0 ? middle : anchor, middle)) updateBars();
}

void CPaletteImageWnd::SetZoom(int percent) { zoomTo(float(nearestStep(percent)) / 100); }

void CPaletteImageWnd::ShowWhole() {
    if (!image) return;
    const SIZE room = GetPictureRoom(*this);
    const float whole =
        std::min(float(room.cx) / float(KBLWidth(image.get())), float(room.cy) / float(KBLHeight(image.get())));
    // A picture smaller than the window is enlarged to fill it: 40 pixels in a room of 200 give a
    // zoom of 5. This zoom isn't rounded to a step.
    zoomTo(whole > 1 ? whole : PicturePlace::fitted);
}

void CPaletteImageWnd::zoomIntoDragged() {
    const RECT display = place.GetDisplay(), client = GetClientRect(*this), drawn = inOrder(dragged);
    // Only the part of the rectangle that lies on the picture counts.
    const int width = std::min(drawn.right, display.right) - std::max(drawn.left, display.left),
              height = std::min(drawn.bottom, display.bottom) - std::max(drawn.top, display.top);
    // A plain click has no extent and doubles the zoom, as does a rectangle beside the picture.
    if (width <= 0 || height <= 0) return SetZoom(GetZoom() * 2);
    // The longer side decides. With a client height of 200 at 100 %, a strip of 10 by 40 gives 200
    // * 100 / 40 = 500, and the nearest step is 400. The product is calculated in 64 bits so that
    // it can't overflow.
    SetZoom(
        int(height > width ? int64_t(client.bottom) * GetZoom() / height : int64_t(client.right) * GetZoom() / width));
}

// ---- mouse and menu -------------------------------------------------------------------------------------------------

void CPaletteImageWnd::OnLButtonDown(UINT keys, POINT point) {
    if (!image) return;
    // A click with Shift captures the mouse too, since OnLButtonUp ignores a release without the
    // capture.
    SetCapture(*this);
    dragged = {point.x, point.y, point.x, point.y};
    isDragging = !(keys & MK_SHIFT);
    if (!isDragging && canZoomOut()) SetZoom(GetZoom() / 2);
}

void CPaletteImageWnd::OnMouseMove(UINT, POINT point) {
    if (!isDragging) return;
    dragged.right = point.x;
    dragged.bottom = point.y;
    InvalidateRect(*this, nullptr, false);
}

void CPaletteImageWnd::OnLButtonUp(UINT keys) {
    if (GetCapture() != *this) return;
    // The flag must be read before ReleaseCapture, because OnCaptureChanged clears it.
    const bool zoomsIn = std::exchange(isDragging, false) && !(keys & MK_SHIFT);
    ReleaseCapture();
    if (zoomsIn) zoomIntoDragged();
    InvalidateRect(*this, nullptr, false);
    SendMessage(GetParent(*this), WM_COMMAND, ViewChanged, LPARAM(HWND(*this)));
}

// Losing the capture to another window drops the rectangle without zooming.
void CPaletteImageWnd::OnCaptureChanged() {
    isDragging = false;
    InvalidateRect(*this, nullptr, false);
}

void CPaletteImageWnd::OnRButtonDown(UINT, POINT point) {
    if (!image) return;
    const CMenu menu = LoadMenu(ownTexts(), ids::ZoomMenu);
    const std::pair<UINT, bool> items[] = {
        {ids::ZoomActual, GetZoom() != 100}, {ids::ZoomIn, GetZoom() < mostZoom}, {ids::ZoomOut, canZoomOut()}};
    const HMENU popup = GetSubMenu(menu, 0);
    for (const auto& [id, on] : items)
        EnableMenuItem(popup, id, on ? MF_ENABLED : MF_GRAYED);
    // Keeps the place of the click in client coordinates, before `point` is converted, so that the
    // chosen command zooms around it.
    dragged = {point.x, point.y, point.x, point.y};
    ClientToScreen(*this, &point);
    TrackPopupMenu(popup, TPM_RIGHTBUTTON, point.x, point.y, *this);
}

void CPaletteImageWnd::OnZoomCommand(UINT id) {
    switch (id) {
    case ids::ZoomActual: SetZoom(100); break;
    case ids::ZoomIn: SetZoom(GetZoom() * 2); break;
    case ids::ZoomOut: SetZoom(GetZoom() / 2); break;
    default: ShowWhole();
    }
    // The owner is told even if the zoom was already at its limit.
    if (onScroll) onScroll();
}

Answer CPaletteImageWnd::OnSetCursor(HWND, int hit) {
    if (hit != HTCLIENT || !image) return {};
    // The key state is negative while Shift is held, when a click zooms out.
    SetCursor(LoadCursor(ownTexts(), GetKeyState(VK_SHIFT) < 0 ? ids::ZoomOutCursor : ids::ZoomInCursor));
    return 1;
}
