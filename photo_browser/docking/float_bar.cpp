/*
 * Holds one gallery as the child of a popup window and passes size, focus, activation and closing
 * on to it. After Create(), Insert() puts the gallery in, and Place() then shows the frame. The
 * gallery isn't stored but looked up as the child window, so the handlers must expect that there
 * is none.
 */
#include "photo_browser/docking/float_bar.h"

#include "KPX5Res_docking_ids.h"
#include "interface/own_messages.h"
#include "photo_browser/docking/gallery.h"
#include "platform/classes/win_app.h"
#include "platform/graphics/scale.h"
#include "platform/windows/menu.h"
#include "platform/windows/resources.h"

namespace {
constexpr int edge = 3, corner = 14; // areas for resizing the frame: width of the edges, length of the corners

UINT iconOf(GalleryKind kind) {
    switch (kind) {
    case GalleryKind::Tree: return KPX5Res_ids::FoldersIcon;
    case GalleryKind::Preview: return KPX5Res_ids::ViewerIcon;
    case GalleryKind::Browser: return KPX5Res_ids::BrowserIcon;
    default: return KPX5Res_ids::EditorIcon;
    }
}
} // namespace

bool CGalleryFloatBar::Create(GalleryKind kind) {
    if (!CWnd::Create(nullptr, 0, {}, WS_POPUP | WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, GetKindCaption(kind)))
        return false;
    // The window uses this handle without copying it, so the member has to keep it. A missing icon
    // doesn't make the creation fail.
    icon = LoadIcon(GetResourceModule(), iconOf(kind));
    if (icon) SendMessage(*this, WM_SETICON, 1, LPARAM(HICON(icon)));
    return true;
}

const MessageMap& CGalleryFloatBar::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_NCHITTEST>(&CGalleryFloatBar::OnNcHitTest),
        on<WM_NCRBUTTONDOWN>(&CGalleryFloatBar::OnNcRButtonDown),
        on<WM_SIZE>(&CGalleryFloatBar::OnSize),
        on<WM_GETMINMAXINFO>(&CGalleryFloatBar::OnGetMinMaxInfo),
        on<WM_ACTIVATE>(&CGalleryFloatBar::OnActivate),
        on<WM_SETFOCUS>(&CGalleryFloatBar::OnSetFocus),
        on<WM_CLOSE>(&CGalleryFloatBar::OnClose),
    };
    return map;
}

CGallery* CGalleryFloatBar::GetGallery() const { return objectOf<CGallery>(GetWindow(*this, GW_CHILD)); }

void CGalleryFloatBar::Insert(CGallery& gallery) {
    // Must come first, since OnSize() finds the gallery through its parent.
    SetParent(gallery, *this);
    SetWindowText(*this, GetWindowText(gallery));
    if (gallery.onTop) KeepOnTop(true);
    // Gives the gallery its size while it's still hidden, so it doesn't appear at the old one.
    OnSize();
    ShowWindow(gallery, SW_SHOWNA);
    gallery.SetShown(true);
}

// ---- position -------------------------------------------------------------------------------------------------------

void CGalleryFloatBar::Place(const FloatMemory& memory, bool fullScreen) {
    WINDOWPLACEMENT placement{.showCmd = memory.showCommand, .rcNormalPosition = memory.place};
    if (!fullScreen) {
        SetFullScreen(*this, false);
        SetWindowPlacement(*this, placement);
        return;
    }
    // Set the normal position before the frame is shown, so that it appears in full screen immediately.
    const RECT& normal = memory.place;
    // A frame that is already visible stays where it is, so it doesn't jump before it fills the
    // screen.
    if (!IsWindowVisible(*this)) MoveWindow(*this, normal.left, normal.top, normal.width(), normal.height(), false);
    SetFullScreen(*this, true);
    ShowWindow(*this, SW_SHOW);
}

FloatMemory CGalleryFloatBar::GetPlacement() const {
    WINDOWPLACEMENT placement;
    GetWindowPlacement(*this, &placement);
    // A minimised frame is remembered as a normal one, so that the gallery doesn't open minimised
    // next time. The rectangle is the restored position even while the frame is maximised.
    const int command = placement.showCmd == SW_SHOWMINIMIZED ? SW_SHOWNORMAL : placement.showCmd;
    return {placement.rcNormalPosition, command};
}

void CGalleryFloatBar::KeepOnTop(bool on) {
    SetWindowPos(*this, on ? HWND_TOPMOST : HWND_NOTOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void CGalleryFloatBar::OnSize() {
    CGallery* gallery = GetGallery();
    // A minimised frame has no useful client area, and the gallery would shrink to it.
    if (!gallery || IsIconic(*this)) return;
    const RECT client = GetClientRect(*this);
    MoveWindow(*gallery, 0, 0, client.right, client.bottom, true);
    // MoveWindow() causes no such message if the size stays the same.
    SendMessage(*gallery, WM_SIZE); // updates its caption, which shows whether the frame is maximised
}

void CGalleryFloatBar::OnGetMinMaxInfo(MINMAXINFO& limits) {
    // The default values are filled in first, so only the minimum differs from them.
    Default();
    limits.ptMinTrackSize = {GetMinPaneLength(), GetMinPaneLength()};
}

// ---- mouse ----------------------------------------------------------------------------------------------------------

int CGalleryFloatBar::HitFrame(POINT screen) const {
    const CGallery* gallery = GetGallery();
    // In full screen, no point may move or resize the frame. Elsewhere, the gallery's own hit test
    // lets the mouse through to the frame where this returns something other than HTCLIENT.
    if (!gallery || gallery->IsFullScreen()) return HTCLIENT;
    const RECT window = GetWindowRect(*this);
    // A maximised frame has no edges to drag, but its caption still works.
    if (!IsZoomed(*this)) {
        const auto side = [&](int distance) { return distance < px(edge); };
        const auto arm = [&](int distance) { return distance < px(corner); };
        const int left = screen.x - window.left, top = screen.y - window.top;
        // The right and bottom coordinates are exclusive, so 1 is subtracted to make the last
        // pixel's distance 0.
        const int right = window.right - 1 - screen.x, bottom = window.bottom - 1 - screen.y;
        // A corner is an angle along both edges. Unscaled, a point 2 from the left and 10 from the
        // top is in the corner; at 20 from the top, it's on the left edge.
        const auto isCorner = [&](int x, int y) { return (side(x) && arm(y)) || (arm(x) && side(y)); };
        // The corners go first, since their points also lie on an edge.
        if (isCorner(left, top)) return HTTOPLEFT;
        if (isCorner(right, top)) return HTTOPRIGHT;
        if (isCorner(right, bottom)) return HTBOTTOMRIGHT;
        if (isCorner(left, bottom)) return HTBOTTOMLEFT;
        if (side(left)) return HTLEFT;
        if (side(top)) return HTTOP;
        if (side(right)) return HTRIGHT;
        if (side(bottom)) return HTBOTTOM;
    }
    return screen.y < window.top + GetSkinElement(SkinGalleryTop) ? HTCAPTION : HTCLIENT;
}

void CGalleryFloatBar::OnNcRButtonDown(int hit, POINT screen) {
    CGallery* gallery = GetGallery();
    if (!gallery || hit != HTCAPTION) return;
    const CMenu all = LoadMenu(GetResourceModule(), KPX5Res_ids::GalleryFrameMenu);
    const HMENU popup = GetSubMenu(all, 0);
    CheckMenuItem(popup, KeepOnTopCommand, gallery->onTop ? MF_CHECKED : MF_UNCHECKED);
    // The commands go to the gallery, which handles them in its message map.
    TrackPopupMenu(popup, TPM_RIGHTBUTTON, screen.x, screen.y, *gallery, nullptr);
}

// ---- activation -----------------------------------------------------------------------------------------------------

void CGalleryFloatBar::OnActivate(int state) {
    // Set before the default handling, which moves the focus to the frame and so to the gallery:
    // handlers that ask IsFrameActive() meanwhile get the new state.
    active = state != WA_INACTIVE;
    Default();
    SendMessageToDescendants(*this, MSG_FRAME_ACTIVE, active);
}

void CGalleryFloatBar::OnSetFocus() {
    if (const CGallery* gallery = GetGallery()) SetFocus(*gallery);
}

void CGalleryFloatBar::OnClose() {
    // The default handling is left out, since it would destroy the frame even if the gallery
    // refuses to close or returns to its docked place.
    if (CGallery* gallery = GetGallery()) gallery->Close();
}
