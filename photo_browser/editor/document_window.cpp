/*
 * Shows one document of an editor: a view between the tools at the top and the status bar at the
 * bottom, or a notice if nothing is open. The window is created first and gets the application
 * context afterwards in Attach(), so painting, focus and destruction also cope without one. The
 * path, the view and the unsaved state together determine the title, which updateTitle() writes to
 * the first pane of the status bar and to the caption of the parent window. OnSize() does the
 * whole arrangement and is also called directly when the full screen mode changes.
 */
#include "photo_browser/editor/document_window.h"

#include <algorithm>

#include "KPX5Res_editor_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "KPX5Res_page_output_ids.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/editor/editor_drop_target.h"
#include "photo_browser/editor_views/page_view.h"
#include "platform/base/path.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/format_text.h"
#include "platform/windows/theme.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr int statusHeight = 20;
constexpr uintptr_t watchTimer = 1;
// Unscaled. For the panes after the first, these are also the least widths, to which
// SetStatusText() returns when a long text is gone.
constexpr int paneWidths[] = {0, 165, 150}; // 0: the remaining width
} // namespace

const MessageMap& DocumentWindow::GetMessageMap() const {
    using Wnd = DocumentWindow;
    static const MessageMap map{
        CFrameWnd::GetMessageMap(),
        on<WM_CREATE>(&Wnd::OnCreate),
        on<WM_SIZE>(&Wnd::OnSize),
        on<WM_PAINT>(&Wnd::OnPaint),
        on<WM_SETFOCUS>(&Wnd::OnSetFocus),
        on<WM_KILLFOCUS>(&Wnd::OnKillFocus),
        on<WM_TIMER>(&Wnd::OnTimer),
        on<WM_DESTROY>(&Wnd::OnDestroy),
        on<MSG_CONTEXT_CHANGED>(&Wnd::OnContextChanged),
        on<MSG_IMAGE_SCANNED>(&Wnd::OnImageScanned),
        on<MSG_FILE_READ>(&Wnd::finishOpening),
    };
    return map;
}

bool DocumentWindow::PreCreateWindow(CREATESTRUCT& create) {
    // Keeps the window's own painting off the view and the status bar.
    create.style |= WS_CLIPCHILDREN | WS_CLIPSIBLINGS;
    return CFrameWnd::PreCreateWindow(create);
}

bool DocumentWindow::Attach(KpxContext, CAppContext& newContext) {
    context = &newContext;
    // The window must exist by now, because RegisterDragDrop() needs its handle. OLE holds a
    // reference to the target until OnDestroy() revokes it.
    dropTarget = Holder<IDropTarget>::take(new EditorDropTarget(*this));
    return SUCCEEDED(RegisterDragDrop(*this, dropTarget.get()));
}

int DocumentWindow::OnCreate() {
    // The empty rectangle is provisional; OnSize() gives the bar its place.
    statusBar.CWnd::Create(*this, 0, {}, WS_CHILD | WS_VISIBLE);
    std::vector<CStatusBar::Pane> panes;
    for (const int width : paneWidths)
        panes.push_back({.width = px(width)});
    statusBar.SetPanes(std::move(panes));
    constexpr UINT second = 1000;
    SetTimer(*this, watchTimer, second);
    return 0;
}

void DocumentWindow::OnDestroy() {
    KillTimer(*this, watchTimer);
    dropDocument(); // the user was asked before
    before = {};
    folder.Close();
    // Needs a window that still exists, so it can't wait for the destructor. Without Attach()
    // there is no target to revoke.
    if (dropTarget) RevokeDragDrop(*this);
    if (context) context->RemoveEditor(this);
    Default();
}

// WM_SIZE also comes when the tools above have another height. Its size may be outdated then, so it isn't used.
void DocumentWindow::OnSize() {
    const RECT client = GetClientRect(*this);
    const bool hasStatus = !IsFullScreen();
    const int top = placeTools(client.right);
    // Keeps the height of the view from becoming negative in a low window. At a scale of 1, with a
    // height of 100 and tools down to 90, 80 is raised to 90 and the view gets a height of 0.
    const int bottom = std::max<int>(top, client.bottom - (hasStatus ? px(statusHeight) : 0));
    if (view) MoveWindow(*view, 0, top, client.right, bottom - top, true);
    if (hasStatus) MoveWindow(statusBar, 0, bottom, client.right, px(statusHeight), true);
    if (!view || view->IsEmpty()) InvalidateRect(view ? HWND(*view) : HWND(*this)); // its text has another centre now
}

void DocumentWindow::OnPaint() {
    // Constructed before the return below, since it validates the area even if the view covers
    // everything.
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

void DocumentWindow::OnSetFocus() {
    Default();
    if (context) context->SetActiveEditor(this);
    if (view) view->OnEditorSetFocus();
}

void DocumentWindow::OnKillFocus() {
    Default();
    if (view) view->OnEditorKillFocus();
}

void DocumentWindow::OnContextChanged() {
    if (context->GetChanges() & (ChangedEditorImageMode | ChangedEditorBkColor))
        InvalidateRect(view ? HWND(*view) : HWND(*this), nullptr, true);
}

// ---- the view -------------------------------------------------------------------------------------------------------

CKpxEditorViewVect* DocumentWindow::GetPages() const { return dynamic_cast<CKpxEditorViewVect*>(view.get()); }

// Does nothing for a picture or if editing is already on, so it can be called repeatedly.
void DocumentWindow::EditPages() {
    CKpxEditorViewVect* const pages = GetPages();
    if (!pages || pages->GetEditing()) return;
    pages->EnableEditing();
    onViewChanged();
}

void DocumentWindow::SetFullScreenMode(bool on) {
    ShowWindow(statusBar, on ? SW_HIDE : SW_SHOWNA);
    // OnSize() asks IsFullScreen() and doesn't know the parameter, so the mode must have changed
    // before this method is called.
    OnSize();
}

// ---- the title and the status bar -----------------------------------------------------------------------------------

void DocumentWindow::SetStatusText(int pane, const std::string& text) {
    if (statusBar.GetPanes().empty()) return;
    // The first pane takes the remaining width. The others grow with their text and shrink again:
    // at a scale of 1, pane 1 becomes 200 wide for a text that needs 200, and 165 for one that
    // needs 90.
    if (pane > 0) {
        const int width = std::max(px(paneWidths[pane]), CStatusBarEx::WidthFor(text));
        if (width != statusBar.GetPanes()[size_t(pane)].width) statusBar.SetPaneWidth(pane, width);
    }
    statusBar.SetPaneText(pane, text.empty() ? text : " " + text);
}

void DocumentWindow::SetModified(bool on) {
    // A document that is unsaved as a whole stays so, whatever the view reports about single
    // changes.
    if (unsaved != Unsaved::Everything) setUnsaved(on ? Unsaved::Changes : Unsaved::Nothing);
}

void DocumentWindow::setUnsaved(Unsaved what) {
    // Read before the assignment, because the title is only updated if the answer changes.
    const bool hadChanges = HasChanges();
    unsaved = what;
    if (HasChanges() != hadChanges) updateTitle();
}

UINT DocumentWindow::unnamed() const { return GetPages() ? ids::UnnamedPages : ids::UnnamedPicture; }

void DocumentWindow::updateTitle() {
    // Kept without the asterisk, because ask() inserts it into its questions. A changed a.jpg
    // appears as "a.jpg *" in the status bar and is followed by " - " and the editor's caption in
    // the parent window.
    title = !path.empty() ? path::fileName(path) : view ? GetAppText(unnamed()) : "";
    const std::string marked = title + (HasChanges() ? " *" : "");
    SetStatusText(0, marked);
    if (currentStep) return; // it shows the caption when the picture is painted
    SetWindowText(GetParent(*this), (marked.empty() ? "" : marked + " - ") + GetAppText(ids::EditorCaption));
}

int DocumentWindow::ask(UINT question, UINT buttons) const {
    return AppMessageBox(*this, formatText(GetAppText(question), {title}), buttons | MB_ICONQUESTION);
}
