#include "photo_browser/docking/gallery.h"

#include <algorithm>

#include "interface/own_messages.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/docking/float_bar.h"
#include "photo_browser/docking/gallery_site.h"
#include "photo_browser/docking/placement_memory.h"
#include "platform/classes/device_contexts.h"

CGallery::CGallery(GallerySite& site, GalleryKind galleryKind)
    : site(site) {
    kind = galleryKind;
    fixedWidth = kind == GalleryKind::Tree;
}

const MessageMap& CGallery::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_NCCALCSIZE>(&CGallery::OnNcCalcSize),
        on<WM_NCPAINT>(&CGallery::OnNcPaint),
        on<WM_NCHITTEST>(&CGallery::OnNcHitTest),
        on<WM_SIZE>(&CGallery::OnSize),
        on<WM_LBUTTONDOWN>(&CGallery::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CGallery::OnLButtonDown),
        on<WM_MOUSEMOVE>(&CGallery::OnMouseMove),
        on<WM_LBUTTONUP>(&CGallery::OnLButtonUp),
        on<WM_TIMER>(&CGallery::OnTimer),
        on<WM_CLOSE>(&CGallery::OnClose),
        on<MSG_PAINT_CAPTION_BACK>(&CGallery::OnPaintCaptionBack),
        on<MSG_FRAME_ACTIVE>(&CGallery::OnFrameActive),
        on<MSG_SKIN_CHANGED>(&CGallery::OnSkinChanged),
        command(ToggleDockCommand, &CGallery::OnToggleDock),
        command(MinimizeCommand, &CGallery::OnMinimize),
        command(MaximizeCommand, &CGallery::OnMaximize),
        command(KeepOnTopCommand, &CGallery::OnKeepOnTop),
        command(CloseCommand, &CGallery::OnClose),
    };
    return map;
}

bool CGallery::Create() {
    if (!CWnd::Create(site.GetHome(), 0, {}, WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS, GetKindCaption(kind)))
        return false;
    caption.Create(*this, kind);
    return true;
}

bool CGallery::IsDocked() const { return site.bar.GetLayout().Find(*this).has_value(); }
CGalleryFloatBar* CGallery::GetFrame() const { return objectOf<CGalleryFloatBar>(GetParent(*this)); }

// ---- frame and caption ----------------------------------------------------------------------------------------------

void CGallery::OnNcCalcSize(NCCALCSIZE_PARAMS& sizes) {
    if (fullScreen) return;
    RECT& rect = sizes.rgrc[0];
    rect.left += GetSkinElement(SkinGalleryLeft);
    rect.top += GetSkinElement(SkinGalleryTop);
    rect.right = std::max(rect.left, rect.right - GetSkinElement(SkinGalleryRight));
    rect.bottom = std::max(rect.top, rect.bottom - GetSkinElement(SkinGalleryBottom));
}

void CGallery::OnNcPaint() { paintCaption(GetFrameSkinState(*this)); }

void CGallery::paintCaption(bool active) {
    if (fullScreen || !GetAppSkin()) return;
    const RECT window = GetWindowRect(*this);
    const CWindowDC dc(*this);
    GetAppSkin()->DrawGalleryFrame(dc, 0, 0, window.width(), window.height());
    caption.Draw(dc);
    caption.DrawText(dc, active);
}

// The bitmap ends at the button's edges, so no clipping is needed.
void CGallery::OnPaintCaptionBack(WPARAM, LPARAM dc) {
    if (!GetAppSkin()) return;
    const RECT window = GetWindowRect(*this);
    GetAppSkin()->DrawGalleryFrame(HDC(dc), 0, 0, window.width(), window.height());
}

void CGallery::UpdateButtons() {
    const RECT window = GetWindowRect(*this);
    if (window.empty()) return; // not docked or floating yet
    const CGalleryFloatBar* frame = GetFrame();
    caption.Update({int(window.width()), !frame, site.HasBar(), frame && IsZoomed(*frame)});
    SendMessage(*this, WM_NCPAINT);
}

void CGallery::OnSize() { UpdateButtons(); }

void CGallery::SetCaption(const std::string& text) {
    if (text == caption.GetText()) return;
    caption.SetText(text);
    UpdateButtons();
}

void CGallery::FlashCaption() {
    paintCaption(false);
    constexpr UINT milliseconds = 100;
    SetTimer(*this, 1, milliseconds);
}

void CGallery::OnTimer() {
    KillTimer(*this, 1);
    paintCaption(GetFrameSkinState(*this));
}

void CGallery::OnFrameActive(WPARAM active) {
    // Inactive frames ignore the pointer's moves, so a highlighted button would keep the mouse and take the next click.
    if (!active) caption.Move({-1, -1});
    paintCaption(active != 0);
}

void CGallery::updateFrame() {
    SetWindowPos(*this, nullptr, 0, 0, 0, 0,
                 SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    UpdateButtons();
}

// ---- mouse ----------------------------------------------------------------------------------------------------------

POINT CGallery::inWindow(POINT point, HWND from) const {
    if (from) ClientToScreen(from, &point);
    const RECT window = GetWindowRect(*this);
    return {point.x - window.left, point.y - window.top};
}

// Handles only the buttons of the caption. Elsewhere, a splitter or the floating frame below gets the mouse if it can
// be dragged at that point.
int CGallery::OnNcHitTest(POINT screen) {
    const POINT point = inWindow(screen, nullptr);
    if (GetCapture() == HWND(*this) || caption.HitTest(point)) return HTCLIENT;
    const CGalleryFloatBar* frame = GetFrame();
    const bool behind = frame ? frame->HitFrame(screen) != HTCLIENT : site.bar.IsOnSplitter(screen);
    return behind ? HTTRANSPARENT : HTCLIENT;
}

void CGallery::OnLButtonDown(UINT, POINT point) {
    if (!GetFrameSkinState(*this)) SetForegroundWindow(GetTopLevel(*this));
    // A menu's commands apply to this pane. In browsers and editors, keys pressed afterwards should, too.
    if (TakesKeys() && caption.HasMenuAt(inWindow(point, *this)) && !IsChild(*this, GetFocus())) SetFocus(*this);
    if (caption.Press(inWindow(point, *this))) return;
    POINT screen = point;
    ClientToScreen(*this, &screen);
    const bool inCaption = point.y < 0;
    if (inCaption && IsDocked()) site.bar.BeginDrag(*this, screen);
}

void CGallery::OnMouseMove(UINT, POINT point) {
    if (GetFrameSkinState(*this)) caption.Move(inWindow(point, *this));
}

void CGallery::OnLButtonUp(UINT, POINT point) { caption.Release(inWindow(point, *this)); }

bool CGallery::PreTranslateMessage(MSG& message) {
    caption.RelayToTooltip(message);
    if (message.message != WM_SYSKEYDOWN || IsFullScreen()) return false;
    const int key = int(message.wParam);
    return GetKeyState(VK_MENU) < 0 ? caption.OpenMenu(key) : key == VK_F10 && caption.OpenMenus();
}

// ---- commands -------------------------------------------------------------------------------------------------------

void CGallery::OnToggleDock() {
    LeaveKeys([this] {
        const bool wasDocked = !GetFrame();
        if (wasDocked) fullScreen = false;
        if (wasDocked || !Dock()) Float();
    });
}

void CGallery::LeaveKeys(const std::function<void()>& move) {
    const HWND keys = GetFocus();
    const bool areHere = !keys || keys == HWND(*this) || IsChild(*this, keys) || (GetFrame() && keys == *GetFrame());
    move();
    if (areHere || !IsWindow(keys)) return;
    SetFocus(keys);
    ShowOverMainFrame();
}

void CGallery::ShowOverMainFrame() {
    if (GetFrame()) SetWindowPos(*GetFrame(), HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void CGallery::OnMinimize() {
    if (GetFrame()) ShowWindow(*GetFrame(), SW_MINIMIZE);
}

void CGallery::OnMaximize() {
    if (CGalleryFloatBar* frame = GetFrame()) ShowWindow(*frame, IsZoomed(*frame) ? SW_RESTORE : SW_SHOWMAXIMIZED);
}

void CGallery::OnKeepOnTop() {
    CGalleryFloatBar* frame = GetFrame();
    if (!frame) return;
    onTop = !onTop;
    frame->KeepOnTop(onTop);
}

// ---- position -------------------------------------------------------------------------------------------------------

void CGallery::SaveContent(const std::string& section) const { SettingsWriteInt(section, "bOnTop", onTop); }
void CGallery::LoadContent(const std::string& section) { onTop = SettingsReadInt(section, "bOnTop", 0) != 0; }

void CGallery::SaveState() {
    SaveDocked(kind, IsDocked());
    if (const auto place = site.bar.GetLayout().Find(*this)) return saveDockedPlace(*place);
    const CGalleryFloatBar* frame = GetFrame();
    if (!frame) return;
    SaveFullScreen(kind, fullScreen);
    if (!fullScreen) SaveFloatPlace(kind, frame->GetPlacement());
}

// Keep the stored width or height if the gallery is alone in its direction: it then fills the window, which doesn't
// tell its size beside others. Also keep the height if others of its kind have taken a part of it: the next one would
// be too low to work in.
void CGallery::saveDockedPlace(DockPlace place) {
    const DockLayout& layout = site.bar.GetLayout();
    const std::vector<DockLayout::Row>& rows = layout.GetRows();
    SIZE wanted = ReadDockedPlace(kind).size;
    if (rows.size() > 1) wanted.cx = size.cx;
    const std::vector<DockPane*>& column = rows[size_t(place.row)].panes;
    const bool isShared = std::ranges::count(column, kind, &DockPane::kind) > 1;
    if (column.size() > 1 && !isShared) wanted.cy = size.cy;
    SaveDockedPlace(kind, {CountClosedIn(place, kind, layout), wanted});
}

bool CGallery::Dock() {
    if (!site.HasBar()) return false;
    ShowWindow(*this, SW_HIDE);
    if (HasPlace()) SaveState();
    site.Release(*this);
    const DockedMemory last = ReadDockedPlace(kind);
    const DockPlace place = CountClosedOut(last.place, kind, site.bar.GetLayout());
    size = last.size;
    const int row = place.row;
    bool docked = false;
    if (RowRemembersKind(kind, row)) {
        docked = site.bar.Insert(*this, {row, DockPlace::ownRow}, CGallerySplitBar::RowChange::Restored);
    } else {
        const int rows = int(site.bar.GetLayout().GetRows().size());
        docked = (row >= 0 && row < rows && site.bar.Insert(*this, place)) || site.bar.Insert(*this, {});
    }
    if (!docked) return false;
    SaveState();
    UpdateButtons();
    if (TakesKeys()) {
        SetFocus(*this);
        return true;
    }
    SetActiveWindow(site.GetHome()); // returns the focus to the pane that had it there
    const bool hasOther = IsChild(site.bar, GetFocus()) && !IsChild(*this, GetFocus());
    if (!hasOther) SetFocus(site.bar); // lets the main frame choose a pane
    return true;
}

void CGallery::Float() {
    if (HasPlace()) SaveState();
    site.Release(*this);
    CGalleryFloatBar* frame = site.floating.Add(kind);
    if (!frame) return;
    frame->Insert(*this);
    frame->Place(ReadFloatPlace(kind), fullScreen);
    UpdateButtons();
    SetFocus(*this);
}

void CGallery::RecalcDocking() {
    if (ReadDocked(kind) && Dock()) return;
    RestoreFullScreen();
    Float();
}

// New editors open in full screen if the last one was, except for empty editors that the user has opened by command.
void CGallery::RestoreFullScreen() {
    const MainFrameServices* frame = GetMainFrame();
    if (kind != GalleryKind::Editor || (frame && frame->IsCreatingEditor()) || ReadDocked(kind)) return;
    fullScreen = ReadFullScreen(kind);
    OnFullScreenChanged();
}

// Updates the frame even if the size stays the same, as for a gallery that was maximised before.
void CGallery::SetFullScreen(bool on) {
    if (on == fullScreen) return;
    changeFullScreen(on);
    updateFrame();
}

void CGallery::changeFullScreen(bool on) {
    if (on) {
        if (IsDocked())
            dockAgain = true;
        else
            SaveState();
        fullScreen = true;
        if (dockAgain)
            Float();
        else if (GetFrame())
            GetFrame()->Place(ReadFloatPlace(kind), true);
        OnFullScreenChanged();
        return;
    }
    fullScreen = false;
    OnFullScreenChanged();
    if (std::exchange(dockAgain, false) && Dock()) return showInMainFrame();
    if (GetFrame())
        GetFrame()->Place(ReadFloatPlace(kind), false);
    else
        Float();
}

// An editor would vanish if it was docked in a minimised window. That can't have had the focus either. The viewer
// leaves the window minimised, since the user may only need a floating browser.
void CGallery::showInMainFrame() {
    const HWND frame = site.GetHome();
    if (!TakesKeys() || !IsIconic(frame)) return;
    ShowWindow(frame, SW_RESTORE);
    SetFocus(*this);
    WaitUntilShown(frame); // the window manager puts it on top, so only then a floating browser can be raised above it
}

bool CGallery::Close() {
    if (dockAgain) {
        SetFullScreen(false);
        return true;
    }
    if (!CanClose()) return false;
    SetShown(false);
    SaveState();
    site.Release(*this);
    site.NoteClosed();
    if (autoDelete) DestroyWindow(*this);
    return true;
}
