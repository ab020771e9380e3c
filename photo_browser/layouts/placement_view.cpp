/*
 * Turns mouse, keyboard and focus messages into a choice of places on the page that the drawing
 * library's view shows. Painting, resizing and timer messages go to that view first, and to CWnd
 * if it doesn't handle them. A choice is stored in the composer's `current`, which this window
 * shares with it, and the view is then updated. Clicks and drags both find their place with
 * placeAt(). A view exists only between Open() and Close(); without one, no place is found or
 * chosen.
 */
#include "photo_browser/layouts/placement_view.h"

#include <algorithm>

#include "KPX5Res_page_wizard_ids.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

const MessageMap& CPublishPlacementView::GetMessageMap() const {
    // A double click arrives in place of the second press of the button, so it has the same
    // handler and quick clicks aren't lost.
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_LBUTTONDOWN>(&CPublishPlacementView::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CPublishPlacementView::OnLButtonDown),
        on<WM_MOUSEMOVE>(&CPublishPlacementView::OnMouseMove),
        on<WM_LBUTTONUP>(&CPublishPlacementView::OnLButtonUp),
        on<WM_CAPTURECHANGED>(&CPublishPlacementView::OnCaptureChanged),
        on<WM_SETFOCUS>(&CPublishPlacementView::OnSetFocus),
        on<WM_KEYDOWN>(&CPublishPlacementView::OnKeyDown),
        on<WM_GETDLGCODE>(&CPublishPlacementView::OnGetDlgCode),
        on<WM_DESTROY>(&CPublishPlacementView::OnDestroy),
    };
    return map;
}

// The drawing library's view paints the window. Its timer shows what its thread has drawn.
LRESULT CPublishPlacementView::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT:
    case WM_SIZE:
    case WM_TIMER: {
        const MSG whole{.hwnd = *this, .message = message, .wParam = wParam, .lParam = lParam};
        if (!view || view->ProcessMessage(&whole) != S_OK) break;
        // Zooms only after the view has taken in the new size, so that the whole page stays
        // visible.
        if (message == WM_SIZE) view->Zoom(IVnxView::wholePage, nullptr);
        return 0;
    }
    default: break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

void CPublishPlacementView::Open() {
    // Releases the previous view first; otherwise two views would exist for the same window while
    // the new one is created.
    Close();
    view = composer.CreatePreviewView(*this);
}

void CPublishPlacementView::Close() {
    // Only the window's own capture is given up. Windows then sends WM_CAPTURECHANGED, which ends
    // a drag.
    if (GetCapture() == HWND(*this)) ReleaseCapture();
    view.reset();
}

void CPublishPlacementView::OnDestroy() {
    // The window's handle is still valid during WM_DESTROY, so the view goes before its window
    // does.
    Close();
    Default();
}

int CPublishPlacementView::GetPage() const {
    int page = 0;
    return view && SUCCEEDED(view->GetCurrentPage(&page)) ? page : 0;
}

void CPublishPlacementView::ShowPage(int page) {
    if (view) view->SetCurrentPage(page);
}

void CPublishPlacementView::Choose(int place) {
    if (!view) return;
    composer.current = place;
    view->Update(nullptr, nullptr);
}

int CPublishPlacementView::placeAt(POINT point) const {
    if (!view) return -1;
    // If the range is empty (0 to -1), the loop doesn't run and the answer is -1.
    const auto range = composer.GetPageRange(*view);
    for (int place = range.last; place >= range.first; --place) { // the topmost place is the last one
        const CRgn outline(CreatePolygonRgn(composer.GetPlaceholderCorners(*view, place), WINDING));
        if (PtInRegion(outline, point.x, point.y)) return place;
    }
    return -1;
}

void CPublishPlacementView::OnLButtonDown(UINT, POINT point) {
    // Taking the focus may choose the first place by way of OnSetFocus(). The place that was
    // clicked is chosen after that, so it wins; a click beside all places ends with -1.
    SetFocus(*this);
    chooseByUser(placeAt(point));
}

// Only choices of the user are reported. Choose() alone doesn't call onChosen, so the program can
// use it without getting a call back.
void CPublishPlacementView::chooseByUser(int place) {
    Choose(place);
    if (onChosen) onChosen();
}

// Selects the first place, so that users of the keyboard see where they are.
void CPublishPlacementView::OnSetFocus() {
    Default();
    if (view && composer.current < 0) chooseByUser(composer.GetPageRange(*view).first);
}

Answer CPublishPlacementView::OnKeyDown(int key) {
    const int step = key == VK_RIGHT || key == VK_DOWN ? 1 : key == VK_LEFT || key == VK_UP ? -1 : 0;
    if (!step || !view) return {};
    const auto range = composer.GetPageRange(*view);
    // On a page with the places 4 to 7, the right arrow leads from 7 to 7 and from no choice (-1)
    // to 4. The keys thus don't leave the page.
    chooseByUser(std::clamp(composer.current + step, range.first, range.last));
    return 0;
}

void CPublishPlacementView::BeginDrag() {
    // With the capture, the moves and the release of the button arrive even if the pointer is
    // outside the window.
    SetCapture(*this);
    isDragging = true;
}

void CPublishPlacementView::OnMouseMove(UINT, POINT point) {
    if (!isDragging) return;
    SetCursor(LoadCursor(GetResourceModule(),
                         placeAt(point) < 0 ? KPX5Res_ids::NoPlaceCursor : KPX5Res_ids::PlaceHereCursor));
}

void CPublishPlacementView::OnLButtonUp(UINT, POINT point) {
    // The flag is read and cleared before ReleaseCapture(), whose WM_CAPTURECHANGED clears it as
    // well. A release without a drag does nothing.
    if (!std::exchange(isDragging, false)) return;
    ReleaseCapture();
    if (const int place = placeAt(point); place >= 0 && onDropped) onDropped(place);
}
