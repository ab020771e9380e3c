// The frame and caption of the main window: painting and mouse input.
#include "photo_browser/shell/main_frame.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"

namespace {
constexpr int cornerLength = 14; // length of the corners where two edges can be dragged together
}

// Converts screen coordinates to ones relative to the window's outer corner, which the caption
// uses. With the window at (100, 50), the screen point (110, 60) becomes (10, 10).
POINT CMainFrame::inWindow(POINT screen) const {
    RECT window;
    GetWindowRect(*this, &window);
    return {screen.x - window.left, screen.y - window.top};
}

void CMainFrame::repaintFrame() {
    RECT window;
    GetWindowRect(*this, &window);
    // Has to come before the painting, since OnNcPaint() draws the caption without passing it the
    // width or the zoomed state.
    caption.Update(window.width(), IsZoomed(*this));
    SendMessage(*this, WM_NCPAINT);
}

void CMainFrame::OnNcCalcSize(NCCALCSIZE_PARAMS& sizes) {
    RECT& rect = sizes.rgrc[0];
    rect.left += GetSkinElement(SkinMainLeft);
    rect.top += GetSkinElement(SkinMainTop);
    // Keeps a tiny window from getting a negative client width: with left at 10, right at 12 and a
    // border of 8, the result is 10 rather than 4.
    rect.right = std::max(rect.left, rect.right - GetSkinElement(SkinMainRight));
    rect.bottom = std::max(rect.top, rect.bottom - GetSkinElement(SkinMainBottom));
}

void CMainFrame::OnNcPaint() {
    if (!GetAppSkin()) return;
    RECT window, client;
    GetWindowRect(*this, &window);
    GetClientRect(*this, &client);
    POINT corner;
    ClientToScreen(*this, &corner);
    const POINT inside = inWindow(corner);
    const CWindowDC dc(*this);
    // Leaves out the client area, so that the frame's picture isn't painted over the panes.
    ExcludeClipRect(dc, inside.x, inside.y, inside.x + client.right, inside.y + client.bottom);
    GetAppSkin()->DrawMainFrame(dc, 0, 0, window.width(), window.height());
    caption.Draw(dc);
}

void CMainFrame::OnPaintCaptionBack(WPARAM place, LPARAM dc) {
    if (!GetAppSkin()) return;
    RECT window;
    GetWindowRect(*this, &window);
    const RECT& rect = *reinterpret_cast<const RECT*>(place);
    const SavedState saved{HDC(dc)};
    IntersectClipRect(HDC(dc), rect.left, rect.top, rect.right, rect.bottom);
    // Draws the whole frame at its usual origin but clipped to the given rectangle, so the
    // background fits the surrounding caption seamlessly. SavedState restores the caller's
    // clipping afterwards.
    GetAppSkin()->DrawMainFrame(HDC(dc), 0, 0, window.width(), window.height());
}

int CMainFrame::OnNcHitTest(POINT screen) {
    RECT window;
    GetWindowRect(*this, &window);
    const POINT at = inWindow(screen);
    const int edge = px(2), corner = px(cornerLength);
    if (!IsZoomed(*this)) {
        // The left border of the skin sets the grip for left, right and bottom, but at least the
        // thin edge. The top keeps the thin edge, which leaves the rest of the caption for
        // dragging the window.
        const int sides = std::max(edge, GetSkinElement(SkinMainLeft));
        const bool left = at.x < sides, right = at.x >= window.width() - sides;
        const bool top = at.y < edge, bottom = at.y >= window.height() - sides;
        const bool nearLeft = at.x < corner, nearRight = at.x >= window.width() - corner;
        const bool nearTop = at.y < corner, nearBottom = at.y >= window.height() - corner;
        // Corners are tested before edges, or they would never be reached. With a corner of 14 and
        // an edge of 2, the point (10, 1) gives HTTOPLEFT, not HTTOP.
        if ((top && nearLeft) || (left && nearTop)) return HTTOPLEFT;
        if ((top && nearRight) || (right && nearTop)) return HTTOPRIGHT;
        if ((bottom && nearLeft) || (left && nearBottom)) return HTBOTTOMLEFT;
        if ((bottom && nearRight) || (right && nearBottom)) return HTBOTTOMRIGHT;
        if (top) return HTTOP;
        if (bottom) return HTBOTTOM;
        if (left) return HTLEFT;
        if (right) return HTRIGHT;
    }
    // A maximized window skips the edges, so its caption reaches up to the topmost row.
    return at.y < GetSkinElement(SkinMainTop) ? HTCAPTION : int(DefaultProcedure());
}

void CMainFrame::OnNcLButtonDown(int, POINT screen) {
    if (!active) SetForegroundWindow(*this);
    // A press that hits no caption button goes to Windows, which then moves or resizes the window.
    if (!caption.Press(inWindow(screen))) DefaultProcedure();
}

void CMainFrame::OnNcMouseMove(int, POINT screen) {
    if (!active) return;
    caption.Move(inWindow(screen));
    DefaultProcedure();
}

void CMainFrame::OnNcLButtonUp(int, POINT screen) {
    caption.Release(inWindow(screen));
    DefaultProcedure();
}

void CMainFrame::OnNcLButtonDblClk(int hit, POINT screen) {
    // Windows sends a double click in place of the second press, so on a button it is treated as
    // another press. Elsewhere on the caption it maximizes or restores.
    if (caption.HitTest(inWindow(screen)))
        OnNcLButtonDown(HTNOWHERE, screen);
    else if (hit == HTCAPTION)
        OnMaximize();
}

// While a caption button is highlighted, the mouse is captured, so messages come in client coordinates.
void CMainFrame::OnLButtonDown(UINT, POINT point) {
    ClientToScreen(*this, &point);
    caption.Press(inWindow(point));
}

void CMainFrame::OnMouseMove(UINT, POINT point) {
    if (GetCapture() != HWND(*this)) return;
    ClientToScreen(*this, &point);
    caption.Move(inWindow(point));
}

void CMainFrame::OnLButtonUp(UINT, POINT point) {
    ClientToScreen(*this, &point);
    caption.Release(inWindow(point));
}

void CMainFrame::OnMinimize() { ShowWindow(*this, SW_MINIMIZE); }
void CMainFrame::OnMaximize() { ShowWindow(*this, IsZoomed(*this) ? SW_RESTORE : SW_SHOWMAXIMIZED); }

void CMainFrame::OnSize(int kind, SIZE) {
    Default();
    // A minimized window has no useful client size, so the caption and panes keep their last
    // layout.
    if (kind == SIZE_MINIMIZED) return;
    repaintFrame();
    if (IsWindowVisible(*this)) layOutPanes(); // before, the window doesn't have its final size
}
