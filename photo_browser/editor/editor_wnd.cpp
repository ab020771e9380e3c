/*
 * Connects the command bar with the document shown below it, in both directions. Notifications
 * from the bar's controls run through the message map to handlers that read the control and pass
 * its value to the view; after a choice, they put the focus back on the window, where the keys are
 * handled. In return, SetZoomValue and SelectTool bring the bar in line with the view, and
 * onViewChanged sets the bar up again for another document. There may be no view, so GetView() is
 * checked before it is used.
 */
#include "photo_browser/editor/editor_wnd.h"

#include <algorithm>
#include <cmath>

#include "KPX5Res_command_bars_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/docking/gallery.h"
#include "photo_browser/editor/editor_shortcuts.h"
#include "photo_browser/editor_views/page_view.h"

namespace ids = KPX5Res_ids;

CEditorWnd::CEditorWnd()
    : shortcuts(EditorShortcuts()) {}

CEditorWnd::~CEditorWnd() { DestroyWindow(*this); }

const MessageMap& CEditorWnd::GetMessageMap() const {
    using Wnd = CEditorWnd;
    // Both maps are static: they are built at the first call and shared by the editor windows. The
    // entries are member pointers and belong to no single window. This one has to come first,
    // since the second includes it.
    static const MessageMap commands(DocumentWindow::GetMessageMap(), CommandFamily<Wnd>::GetAll());
    static const MessageMap map{
        commands,
        on<WM_CREATE>(&Wnd::OnCreate),
        on<WM_KEYDOWN>(&Wnd::OnKeyDown),
        on<WM_KEYUP>(&Wnd::OnKeyUp),
        on<WM_CHAR>(&Wnd::OnChar),
        on<WM_LBUTTONDOWN>(&Wnd::FocusPicture), // only sent here while there is no view
        on<WM_MBUTTONDOWN>(&Wnd::OnMButtonDown),
        on<WM_INITMENUPOPUP>(&Wnd::OnInitMenuPopup),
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

Answer CEditorWnd::OnCreate() {
    constexpr int rebarId = 25042;
    // A result of -1 from WM_CREATE makes the creation of the window fail.
    if (rebar.Create(GetClientRect(*this), *this, rebarId) != 1) return -1;
    rebar.GetValueEdit().SetFocusTarget(*this);
    // No entry of the zoom list matches -1, so the combo box starts without a selection.
    SetZoomValue(-1);
    EnableWindow(rebar.GetZoomCombo(), false);
    return {}; // goes on in DocumentWindow
}

void CEditorWnd::OnMButtonDown() {
    Default();
    ToggleFullScreen();
}

// ---- what surrounds the document ------------------------------------------------------------------------------------

int CEditorWnd::placeTools(int width) {
    if (IsFullScreen()) return 0;
    // The window gets a height of at least 1 even if the bar reports 0; the caller still gets the
    // reported height.
    MoveWindow(rebar, 0, 0, width, std::max(1, rebar.GetBarHeight()), true);
    return rebar.GetBarHeight();
}

void CEditorWnd::finishTyping() {
    if (rebar.HasControlFocus()) FocusPicture();
}

void CEditorWnd::onViewChanged() {
    if (!GetView()) {
        toolBefore = NoTool;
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
    // Tries the selection tool for edited pages, otherwise the user's last choice. If the view
    // refuses that, the zoom tool is tried, and if it refuses this, too, the bar shows no tool.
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
    ShowWindow(rebar, on ? SW_HIDE : SW_SHOWNA);
    DocumentWindow::SetFullScreenMode(on);
}

// Closes a floating editor; a docked one stays open.
void CEditorWnd::ReturnToBrowser() {
    if (!gallery() || !GetMainFrame()) return;
    if (gallery()->WillDockAgain()) gallery()->SetFullScreen(false);
    // The path and the window are fetched first, because CloseDocument takes the document away and
    // the editor itself may be gone after BrowsePath. The last line therefore looks for the
    // gallery by its handle and uses no member.
    const std::string file = GetPath();
    const HWND floating = gallery()->IsDocked() ? nullptr : GetParent(*this);
    if (floating && !CloseDocument()) return;
    GetMainFrame()->BrowsePath(file); // may ask a question, and meanwhile the user may close this window
    if (auto* around = objectOf<CGallery>(floating)) around->Close();
}

// ---- notifications from the view ------------------------------------------------------------------------------------

void CEditorWnd::SetZoomValue(float factor) {
    constexpr float listed[] = {0, 0.1F, 0.25F, 0.5F, 1, 2, 4, 8, 16}; // 0: fitted to the window
    DocumentWindow::SetZoomValue(factor);
    // The index in `listed` is also the index in the combo box. 0.25 selects entry 2, while 0.3 is
    // 0.05 away from the nearest factor and clears the selection.
    const auto* found = std::ranges::find_if(listed, [&](float each) { return std::abs(each - factor) < 0.01F; });
    rebar.GetZoomCombo().SetCurSel(found == std::end(listed) ? -1 : int(found - listed));
}

bool CEditorWnd::SelectTool(int number) {
    if (!GetView() || !GetView()->SetTool(number)) return false;
    // With pages, the choice isn't remembered. The selection tool that onViewChanged sets for them
    // thus doesn't replace the tool that the user wants for the next picture.
    if (!GetPages()) tool = number;
    rebar.SetToolMode(number);
    return true;
}

// ---- the controls of the bar ----------------------------------------------------------------------------------------

// A field of the bar applies the typed number when it loses the focus. That has to happen before the command.
Answer CEditorWnd::OnCommand(UINT id, int code, HWND control) {
    // Code 0 comes from menus and clicked buttons. Notifications like EN_CHANGE have other codes
    // and mustn't take the focus from the field that is being typed in.
    if (code == 0) finishTyping();
    return DocumentWindow::OnCommand(id, code, control);
}

bool CEditorWnd::IsEditingText() const { return rebar.HasControlFocus() || (GetView() && GetView()->IsEditingText()); }

void CEditorWnd::OnZoomChoice() {
    const CBrushComboBox& combo = rebar.GetZoomCombo();
    const std::string text = combo.GetText(combo.GetCurSel());
    SetFocus(*this);
    CKpxEditorView* const view = GetView();
    if (!view) return;
    // The list is in percent: a text that begins with 25 gives the factor 0.25. Fitting is a
    // toggle, so it is called only while the picture isn't fitted; otherwise a second choice would
    // undo the first.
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
    // The view gets the address of a local object, which is gone when this method returns.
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
    // The focus is already on its way elsewhere and mustn't be called back.
    if (reason == LeftReason) return;
    const HWND next = reason != TabReason ? HWND(*this) : isWidth ? rebar.GetCropHeight() : rebar.GetCropWidth();
    SetFocus(next);
    if (reason == TabReason) SendMessage(next, EM_SETSEL, 0, -1);
}

void CEditorWnd::OnRedEyeStrength() {
    if (GetView()) GetView()->DoCommand(ViewCommand::RedEyeSize, std::lround(rebar.GetValueEdit().GetValue()));
}
