// The window of the viewer: layout, painting and input.
#include "photo_browser/viewer/viewer_wnd.h"

#include <algorithm>

#include "KPX5Res_viewer_ids.h"
#include "interface/own_messages.h"
#include "interface/readable_color.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/viewer/picture_painting.h"
#include "photo_browser/viewer/viewer_parts.h"
#include "platform/classes/device_contexts.h"

namespace {
constexpr UINT improveDelay = 750; // time without a change of size before ShownItem::Improve() is called
}

CViewerWnd::CViewerWnd() = default;

CViewerWnd::~CViewerWnd() {
    // Has to happen here, while the members still exist: OnDestroy() closes the item and releases
    // the slots, which would be gone in the destructor of the base class.
    if (IsWindow(*this)) DestroyWindow(*this);
}

const MessageMap& CViewerWnd::GetMessageMap() const {
    using Viewer = CViewerWnd;
    static const MessageMap commands(CWnd::GetMessageMap(), CommandFamily<Viewer>::GetAll());
    static const MessageMap map{
        commands,
        on<WM_CREATE>(&Viewer::OnCreate),
        on<WM_DESTROY>(&Viewer::OnDestroy),
        on<WM_SIZE>(&Viewer::OnSize),
        on<WM_PAINT>(&Viewer::OnPaint),
        on<WM_TIMER>(&Viewer::OnTimer),
        on<WM_LBUTTONDOWN>(&Viewer::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&Viewer::OnLButtonDblClk),
        on<WM_MBUTTONDOWN>(&Viewer::OnMButtonDown),
        on<WM_MBUTTONUP>(&Viewer::OnMButtonUp),
        on<MSG_SKIN_CHANGED>(&Viewer::OnSkinChanged),
    };
    return map;
}

LRESULT CViewerWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // This goes for every message, WM_DESTROY included: if the show answers that one, OnDestroy()
    // and its cleanup don't run.
    const Answer answer = show ? show->OnMessage(message, wParam, lParam) : Answer();
    return answer ? *answer : CWnd::WindowProc(message, wParam, lParam);
}

bool CViewerWnd::PreCreateWindow(CREATESTRUCT& create) {
    create.style &= ~WS_BORDER;
    // WS_CHILD and WS_POPUP exclude each other, so only a viewer that isn't a popup becomes a
    // child.
    if (!(create.style & WS_POPUP)) create.style |= WS_CHILD;
    create.style |= WS_CLIPCHILDREN;
    return true;
}

bool CViewerWnd::Attach(KpxContext core, CAppContext& appContext) {
    context = &appContext;
    slots.Attach(core, [this](CViewerLoadSlot& slot) { OnItemReady(slot); });
    return true;
}

int CViewerWnd::OnCreate() {
    // WM_CREATE comes before the first WM_SIZE, so OnSize() and Layout() can use `parts` without a
    // check.
    parts = std::make_unique<Parts>(*this);
    parts->details.Create(*this, 0, GetClientRect(*this), WS_CHILD);
    for (CViewerBar* bar : parts->bars())
        bar->Create(*this, 0, {}, WS_CHILD);
    Layout(false);
    return 0;
}

void CViewerWnd::OnDestroy() {
    // The item uses data of the current slot, so it has to go before the slots are released.
    CloseItem();
    slots.ReleaseAll();
    if (context) context->RemoveViewer(this);
    Default();
}

// ---- layout ---------------------------------------------------------------------------------------------------------

CViewerBar* CViewerWnd::findBar() const {
    if (!parts || !isImagePage) return nullptr;
    const auto bars = parts->bars();
    const auto found = std::ranges::find_if(bars, [](const CViewerBar* bar) { return bar->Applies(); });
    return found == bars.end() ? nullptr : *found;
}

RECT CViewerWnd::GetDisplayRect() const {
    RECT area = GetClientRect(*this);
    if (const CViewerBar* bar = findBar()) area.bottom -= bar->GetHeight();
    if (show) area.top += show->GetStripHeight();
    // If bar and strip don't fit, the area becomes empty instead of upside down: height 50, bar 40
    // and strip 30 give top 30 and bottom 10, which is raised to 30.
    area.bottom = std::max(area.top, area.bottom);
    return area;
}

void CViewerWnd::Layout(bool repaint) {
    if (item) item->Place(GetDisplayRect());
    const RECT client = GetClientRect(*this);
    for (CViewerBar* bar : parts->bars())
        bar->MoveInto(client);
    // Setting a running timer starts its time anew. While the window is being resized, Improve()
    // therefore waits until 750 ms have passed since the last call.
    if (item) SetTimer(*this, ImproveTimer, improveDelay);
    loadWhatIsMissing();
    if (!repaint) return;
    InvalidateRect(*this);
    UpdateWindow(*this);
}

void CViewerWnd::OnSize() {
    const RECT client = GetClientRect(*this);
    // The list gets the whole client area because all bars are hidden on its page.
    MoveWindow(parts->details, 0, 0, client.right, client.bottom, true);
    Layout(false);
    InvalidateRect(*this);
}

void CViewerWnd::ShowBar() {
    CViewerBar* applying = findBar();
    for (CViewerBar* bar : parts->bars())
        if (bar != applying) ShowWindow(*bar, SW_HIDE);
    // The show is told before the early return, so it also learns that there is no bar now.
    if (show) show->OnBarHeight(applying ? applying->GetHeight() : 0);
    if (!applying) return;
    applying->Fill();
    // SW_SHOWNA doesn't activate the bar, so the keyboard focus stays where it is.
    ShowWindow(*applying, SW_SHOWNA);
}

void CViewerWnd::HideBars() {
    for (CViewerBar* bar : parts->bars())
        ShowWindow(*bar, SW_HIDE);
}

// ---- painting -------------------------------------------------------------------------------------------------------

COLORREF CViewerWnd::groundColor(int kind) const {
    // The order counts: a drawing stays white even in a show. Without a file, a show keeps the
    // window colour, too, since OnPaint() writes its message there in COLOR_WINDOWTEXT.
    if (kind == KpxDrawing) return RGB(255, 255, 255);
    if (kind == KpxVideo || (show && kind != KpxNoImage)) return RGB(0, 0, 0);
    return GetSysColor(COLOR_WINDOW);
}

void CViewerWnd::OnPaint() {
    // Needed on the details page as well: without BeginPaint() the window would stay invalid and
    // WM_PAINT would come again and again.
    const CPaintDC dc(*this);
    if (!isImagePage) return;
    const RECT area = GetDisplayRect();
    const int kind = current ? current->GetKind() : int(KpxNoImage);
    const COLORREF ground = groundColor(kind);
    if (item) {
        item->Draw(dc, area, ground);
        return;
    }
    FillSolidRect(dc, area, ground);
    // Without an item there are two cases. If there is no kind, there is nothing to show or the
    // file failed; otherwise it is still being loaded, and a show then leaves the ground without
    // text.
    if (kind == KpxNoImage) {
        std::string text = GetAppText(isUnshowable ? KPX5Res_ids::FileCantBeShown : KPX5Res_ids::NothingToShow);
        if (isUnshowable && !failure.empty()) text += ". " + failure;
        DrawMessage(dc, area, text, GetSysColor(COLOR_WINDOWTEXT));
    } else if (!show) {
        DrawMessage(dc, area, GetAppText(KPX5Res_ids::LoadingFile),
                    kind == KpxVideo ? RGB(255, 255, 255) : readableBlack(ground));
    }
}

void CViewerWnd::OnSkinChanged() { InvalidateRect(*this); }

// ---- input ----------------------------------------------------------------------------------------------------------

void CViewerWnd::OnTimer(uintptr_t id) {
    switch (id) {
    case PlayTimer:
        // A WM_TIMER that is already in the queue can arrive after playing was paused or the item
        // was closed.
        if (!IsPlaying() || !GetPlayback()) break;
        if (GetPlayback()->Tick(GetMessageTime())) redrawItem();
        UpdatePlayBar();
        // Checked last, so that the final frame and the final position in the bar are drawn before
        // the state changes.
        if (GetPlayback()->IsAtEnd()) setPlayState(PlayState::Finished);
        break;
    case ImproveTimer:
        // Windows timers repeat until they are killed; this one is to fire once for each Layout().
        KillTimer(*this, ImproveTimer);
        if (!item) break;
        item->Improve(GetDisplayRect());
        InvalidateRect(*this, nullptr, false);
        break;
    case LoadingTimer:
        KillTimer(*this, LoadingTimer);
        HideBars();
        InvalidateRect(*this);
        break;
    default: Default();
    }
}

void CViewerWnd::OnLButtonDown() { TogglePlay(); }

void CViewerWnd::OnLButtonDblClk(UINT keys, POINT point) {
    // Windows reports the second press of a quick pair as a double click. Sent on as a plain
    // press, it toggles playing again, and the show gets to see it in WindowProc().
    SendMessage(*this, WM_LBUTTONDOWN, keys, MAKELPARAM(point.x, point.y));
}

LRESULT CViewerWnd::OnMiddleButton(UINT message, UINT keys, POINT point) {
    if (!middleButtonTarget) return Default();
    MapWindowPoints(*this, middleButtonTarget, &point, 1);
    return SendMessage(middleButtonTarget, message, keys, MAKELPARAM(point.x, point.y));
}

// ---- switching between picture and details --------------------------------------------------------------------------

void CViewerWnd::ShowImagePage() {
    // Has to be set first: findBar(), which ShowBar() and Layout() use, finds no bar while this is
    // false.
    isImagePage = true;
    ShowWindow(parts->details, SW_HIDE);
    if (item) item->SetVisible(true);
    ShowBar();
    Layout(true);
}

void CViewerWnd::ShowInfoPage() {
    isImagePage = false;
    if (item) item->SetVisible(false);
    HideBars();
    parts->details.Fill(current ? current->GetPath() : "", GetShown());
    ShowWindow(parts->details, SW_SHOW);
}

void CViewerWnd::SaveState(const std::string& section) {
    parts->details.SaveWidths(section);
    // The value is inverted: 1 stands for the details page, 0 for the picture.
    SettingsWriteInt(section, "Preview_InfoPage", !isImagePage);
}

void CViewerWnd::LoadState(const std::string& section) {
    parts->details.LoadWidths(section);
    // A stored 0 or a missing value doesn't switch back to the picture; the viewer stays on the
    // page it has.
    if (SettingsReadInt(section, "Preview_InfoPage", 0)) ShowInfoPage();
}
