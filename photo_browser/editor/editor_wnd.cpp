#include "photo_browser/editor/editor_wnd.h"

#include <algorithm>
#include <cmath>

#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_ids.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/docking/gallery.h"
#include "photo_browser/editor/editor_drop_target.h"
#include "photo_browser/editor/editor_shortcuts.h"
#include "photo_browser/editor_views/page_view.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr int rebarId = 25042, statusHeight = 20;
constexpr uintptr_t watchTimer = 1;
constexpr int paneWidths[] = {0, 165, 150}; // 0: the remaining width

} // namespace

CEditorWnd::CEditorWnd()
    : shortcuts(EditorShortcuts()) {}

CEditorWnd::~CEditorWnd() { DestroyWindow(*this); }

const MessageMap& CEditorWnd::GetMessageMap() const {
    using Wnd = CEditorWnd;
    static const MessageMap commands(CFrameWnd::GetMessageMap(), CommandFamily<Wnd>::GetAll());
    static const MessageMap map{
        commands,
        on<WM_CREATE>(&Wnd::OnCreate),
        on<WM_SIZE>(&Wnd::OnSize),
        on<WM_PAINT>(&Wnd::OnPaint),
        on<WM_SETFOCUS>(&Wnd::OnSetFocus),
        on<WM_KILLFOCUS>(&Wnd::OnKillFocus),
        on<WM_KEYDOWN>(&Wnd::OnKeyDown),
        on<WM_KEYUP>(&Wnd::OnKeyUp),
        on<WM_CHAR>(&Wnd::OnChar),
        on<WM_LBUTTONDOWN>(&Wnd::FocusPicture), // only sent here while there is no view
        on<WM_MBUTTONDOWN>(&Wnd::OnMButtonDown),
        on<WM_TIMER>(&Wnd::OnTimer),
        on<WM_DESTROY>(&Wnd::OnDestroy),
        on<WM_INITMENUPOPUP>(&Wnd::OnInitMenuPopup),
        on<MSG_CONTEXT_CHANGED>(&Wnd::OnContextChanged),
        on<MSG_IMAGE_SCANNED>(&Wnd::OnImageScanned),
        on<MSG_FILE_READ>(&Wnd::finishOpening),
        notice(BN_CLICKED, ids::CropAutomatically, &Wnd::FocusPicture),
        notice(CBN_CLOSEUP, ids::ZoomChoice, &Wnd::FocusPicture),
        notice(CBN_CLOSEUP, ids::CropShape, &Wnd::FocusPicture),
        notice(CBN_SELCHANGE, ids::ZoomChoice, &Wnd::OnZoomChoice),
        notice(CBN_SELCHANGE, ids::CropShape, &Wnd::OnShapeChoice),
        notice(EN_CHANGE, ids::CropWidth, &Wnd::OnSideChange),
        notice(EN_CHANGE, ids::CropHeight, &Wnd::OnSideChange),
        notice(EN_CHANGE, ids::RedEyeStrength, &Wnd::OnRedEyeStrength),
        // CBN_SELENDOK comes before the list closes. Closing moves the focus, and the bar shows the look of the text
        // again.
        notice(CBN_SELENDOK, ids::TextFont, &Wnd::OnTextFont),
        notice(CBN_CLOSEUP, ids::TextFont, &Wnd::FocusPicture),
        notice(CBN_EDITCHANGE, ids::TextSize, &Wnd::OnTextSizeTyped),
        notice(CBN_SELENDOK, ids::TextSize, &Wnd::OnTextSizeChosen),
        notice(CBN_CLOSEUP, ids::TextSize, &Wnd::FocusPicture),
        notice(CBN_KILLFOCUS, ids::TextSize, &Wnd::OnTextSize),
        notice(EN_CHANGE, ids::TextLineSpacing, &Wnd::OnLineSpacing),
    };
    return map;
}

// ---- the window -----------------------------------------------------------------------------------------------------

bool CEditorWnd::PreCreateWindow(CREATESTRUCT& create) {
    create.style |= WS_CLIPCHILDREN | WS_CLIPSIBLINGS;
    return CFrameWnd::PreCreateWindow(create);
}

bool CEditorWnd::Attach(KpxContext, CAppContext& newContext) {
    context = &newContext;
    dropTarget = Holder<IDropTarget>::take(new EditorDropTarget(*this));
    return SUCCEEDED(RegisterDragDrop(*this, dropTarget.get()));
}

int CEditorWnd::OnCreate() {
    if (rebar.Create(GetClientRect(*this), *this, rebarId) != 1) return -1;
    rebar.GetValueEdit().SetFocusTarget(*this);
    SetZoomValue(-1);
    EnableWindow(rebar.GetZoomCombo(), false);
    statusBar.CWnd::Create(*this, 0, {}, WS_CHILD | WS_VISIBLE);
    std::vector<CStatusBar::Pane> panes;
    for (const int width : paneWidths)
        panes.push_back({.width = px(width)});
    statusBar.SetPanes(std::move(panes));
    constexpr UINT second = 1000;
    SetTimer(*this, watchTimer, second);
    return 0;
}

void CEditorWnd::OnDestroy() {
    KillTimer(*this, watchTimer);
    dropDocument(); // the user was asked before
    before = {};
    folder.Close();
    if (dropTarget) RevokeDragDrop(*this);
    if (context) context->RemoveEditor(this);
    Default();
}

// The command bar also sends WM_SIZE when its height has changed. Its size may be outdated, so it isn't used.
void CEditorWnd::OnSize() {
    const RECT client = GetClientRect(*this);
    const bool hasBar = !IsFullScreen();
    const int top = placeTools(client.right);
    const int bottom = std::max<int>(top, client.bottom - (hasBar ? px(statusHeight) : 0));
    if (view) MoveWindow(*view, 0, top, client.right, bottom - top, true);
    if (hasBar) MoveWindow(statusBar, 0, bottom, client.right, px(statusHeight), true);
    if (!view || view->IsEmpty()) InvalidateRect(view ? HWND(*view) : HWND(*this)); // its text has another centre now
}

void CEditorWnd::OnPaint() {
    const CPaintDC dc(*this);
    isSeen = true;
    if (view) return;
    const COLORREF ground = context ? context->GetEditorBkColor() : GetSysColor(COLOR_WINDOW);
    FillSolidRect(dc, dc.paint.rcPaint, ground);
    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, NoticeColor(ground));
    RECT all = GetClientRect(*this);
    DrawText(dc, GetAppText(ids::NothingOpened), &all, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}

void CEditorWnd::OnSetFocus() {
    Default();
    if (context) context->SetActiveEditor(this);
    if (view) view->OnEditorSetFocus();
}

void CEditorWnd::OnKillFocus() {
    Default();
    if (view) view->OnEditorKillFocus();
}

void CEditorWnd::OnMButtonDown() {
    Default();
    ToggleFullScreen();
}

void CEditorWnd::OnContextChanged() {
    if (context->GetChanges() & (ChangedEditorImageMode | ChangedEditorBkColor))
        InvalidateRect(view ? HWND(*view) : HWND(*this), nullptr, true);
}

// ---- what surrounds the document ------------------------------------------------------------------------------------

int CEditorWnd::placeTools(int width) {
    if (IsFullScreen()) return 0;
    MoveWindow(rebar, 0, 0, width, std::max(1, rebar.GetBarHeight()), true);
    return rebar.GetBarHeight();
}

void CEditorWnd::finishTyping() {
    if (rebar.HasControlFocus()) FocusPicture();
}

void CEditorWnd::onViewChanged() {
    if (!GetView()) {
        heldTool = NoTool;
        pageHint.clear();
        EnableWindow(rebar.GetZoomCombo(), false);
        return;
    }
    const CKpxEditorViewVect* const pages = GetPages();
    const bool isEdited = pages && pages->GetEditing();
    rebar.ShowBands(pages, isEdited);
    if (isEdited) {
        rebar.GetFontSizeCombo().SetFocusAfterEnter(*this);
        rebar.GetLineSpacingEdit().SetFocusTarget(*this);
        ShowTextLook();
    }
    EnableWindow(rebar.GetZoomCombo(), IsCommandEnabled(ViewCommand::ZoomFactors));
    if (!SelectTool(isEdited ? int(SelectionTool) : tool) && !SelectTool(ZoomTool)) rebar.SetToolMode(NoTool);
    OnRedEyeStrength();
    ApplyShape(true);
}

// ---- its gallery ----------------------------------------------------------------------------------------------------

CGallery* CEditorWnd::gallery() const { return objectOf<CGallery>(GetParent(*this)); }

bool CEditorWnd::IsFullScreen() const { return gallery() && gallery()->IsFullScreen(); }

void CEditorWnd::ToggleFullScreen() {
    if (gallery()) gallery()->ToggleFullScreen();
}

void CEditorWnd::SetFullScreenMode(bool on) {
    for (const HWND bar : {HWND(rebar), HWND(statusBar)})
        ShowWindow(bar, on ? SW_HIDE : SW_SHOWNA);
    OnSize();
}

// Closes a floating editor; a docked one stays open.
void CEditorWnd::ReturnToBrowser() {
    if (!gallery() || !GetMainFrame()) return;
    if (gallery()->WillDockAgain()) gallery()->SetFullScreen(false);
    const std::string file = GetPath();
    const HWND floating = gallery()->IsDocked() ? nullptr : GetParent(*this);
    if (floating && !CloseDocument()) return;
    GetMainFrame()->BrowsePath(file); // may ask a question, and meanwhile the user may close this window
    if (auto* around = objectOf<CGallery>(floating)) around->Close();
}

// ---- notifications from the view ------------------------------------------------------------------------------------

void CEditorWnd::SetStatusText(int pane, const std::string& text) {
    if (statusBar.GetPanes().empty()) return;
    if (pane > 0) {
        const int width = std::max(px(paneWidths[pane]), CStatusBarEx::WidthFor(text));
        if (width != statusBar.GetPanes()[size_t(pane)].width) statusBar.SetPaneWidth(pane, width);
    }
    statusBar.SetPaneText(pane, text.empty() ? text : " " + text);
}

void CEditorWnd::SetZoomValue(float factor) {
    constexpr float listed[] = {0, 0.1F, 0.25F, 0.5F, 1, 2, 4, 8, 16}; // 0: fitted to the window
    zoom = factor;
    const auto* found = std::ranges::find_if(listed, [&](float each) { return std::abs(each - factor) < 0.01F; });
    rebar.GetZoomCombo().SetCurSel(found == std::end(listed) ? -1 : int(found - listed));
}

bool CEditorWnd::SelectTool(int number) {
    if (!GetView() || !GetView()->SetTool(number)) return false;
    if (!GetPages()) tool = number;
    rebar.SetToolMode(number);
    return true;
}

// ---- the controls of the bar ----------------------------------------------------------------------------------------

// A field of the bar applies the typed number when it loses the focus. That has to happen before the command.
Answer CEditorWnd::OnCommand(UINT id, int code, HWND control) {
    if (code == 0) finishTyping();
    return CFrameWnd::OnCommand(id, code, control);
}

bool CEditorWnd::IsEditingText() const { return rebar.HasControlFocus() || (GetView() && GetView()->IsEditingText()); }

void CEditorWnd::OnZoomChoice() {
    const CBrushComboBox& combo = rebar.GetZoomCombo();
    const std::string text = combo.GetText(combo.GetCurSel());
    SetFocus(*this);
    CKpxEditorView* const view = GetView();
    if (!view) return;
    if (text != GetAppText(ids::ZoomFit))
        view->SetZoom(std::strtof(text.c_str(), nullptr) / 100);
    else if (!view->IsFitToWindow())
        view->ToggleFitToWindow();
}

void CEditorWnd::ApplyShape(bool keepsNumbers) {
    CKpxEditorView* const view = GetView();
    if (!view) return;
    CropSpec shape;
    rebar.GetCropSpec(shape, keepsNumbers);
    rebar.EnableCropSize(true);
    view->DoCommand(ViewCommand::SelectionShape, intptr_t(&shape));
}

void CEditorWnd::OnShapeChoice() {
    // The view ignores a ratio that it has already. Chosen again, it is meant for what was selected since.
    const CropSpec free;
    if (GetView()) GetView()->DoCommand(ViewCommand::SelectionShape, intptr_t(&free));
    ApplyShape(false);
    SetFocus(*this);
}

// Applies the numbers only when the user has finished typing.
void CEditorWnd::OnSideChange(UINT id) {
    const bool isWidth = id == ids::CropWidth;
    const int reason = (isWidth ? rebar.GetCropWidth() : rebar.GetCropHeight()).GetReason();
    if (reason != EnterReason && reason != TabReason && reason != LeftReason && reason != EscapeReason) return;
    ApplyShape(true);
    if (reason == LeftReason) return;
    const HWND next = reason != TabReason ? HWND(*this) : isWidth ? rebar.GetCropHeight() : rebar.GetCropWidth();
    SetFocus(next);
    if (reason == TabReason) SendMessage(next, EM_SETSEL, 0, -1);
}

void CEditorWnd::OnRedEyeStrength() {
    if (GetView()) GetView()->DoCommand(ViewCommand::RedEyeSize, std::lround(rebar.GetValueEdit().GetValue()));
}
