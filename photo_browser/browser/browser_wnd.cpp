/*
 * Builds the browser's window from a command bar, two views and a status bar, and routes its
 * messages. The window has to be created before Attach() connects the views to the core, and both
 * must precede opening a folder. Changes of selection and focus go to both views, while repaints
 * and the status text wait for posted messages, each guarded by a flag. On WM_DESTROY the search
 * and the folder are closed before the browser leaves the context.
 */
#include "photo_browser/browser/browser_wnd.h"

#include "KPX5Res_browser_ids.h"
#include "browser_core/contexts.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/browser_commands.h"
#include "photo_browser/browser/browser_menus.h"
#include "platform/shell/size_text.h"

#include "platform/graphics/scale.h"
#include "platform/windows/format_text.h"

namespace {
constexpr int rebarId = 25041, statusHeight = 20;
} // namespace

CBrowserWnd::CBrowserWnd()
    : shortcuts(BrowserShortcuts()) {}

CBrowserWnd::~CBrowserWnd() {
    // WM_DESTROY runs OnDestroy(), which uses the search, the folder and the context. The window
    // must therefore go while the members and this class still exist.
    DestroyWindow(*this);
    KpxNotifyClose(notify);
}

const MessageMap& CBrowserWnd::GetMessageMap() const {
    using Wnd = CBrowserWnd;
    // Both maps are static, so they are built at the first call and shared by all browsers. They
    // must not hold anything that belongs to one window.
    static const MessageMap commands(CFrameWnd::GetMessageMap(), CommandFamily<Wnd>::GetAll());
    static const MessageMap map{
        commands,
        on<WM_CREATE>(&Wnd::OnCreate),
        on<WM_SIZE>(&Wnd::OnSize),
        on<WM_SETFOCUS>(&Wnd::OnSetFocus),
        on<WM_KEYDOWN>(&Wnd::OnKeyDown),
        on<WM_DESTROY>(&Wnd::OnDestroy),
        on<WM_TIMER>(&Wnd::OnTimer),
        on<MSG_UPDATE_STATUS_BAR>(&Wnd::OnUpdateStatusBar),
        on<MSG_SELECTION_CHANGED>(&Wnd::OnSelectionChanged),
        on<MSG_ASK_NAME_AGAIN>(&Wnd::OnAskNameAgain),
        on<MSG_FOLDER_READ>(&Wnd::OnFolderRead),
        on<MSG_CONTEXT_CHANGED>(&Wnd::OnContextChanged),
        command(InitialOpen, &Wnd::OnInitialOpen),
        command(LeaveMissingFolder, &Wnd::OnLeaveMissingFolder),
    };
    return map;
}

// ---- the window -----------------------------------------------------------------------------------------------------

bool CBrowserWnd::PreCreateWindow(CREATESTRUCT& create) {
    create.style |= WS_CLIPCHILDREN;
    return CFrameWnd::PreCreateWindow(create);
}

bool CBrowserWnd::Attach(KpxContext core, CAppContext& newContext) {
    context = &newContext;
    // The callback is static and finds its browser through this pointer. If creating it fails, the
    // views stay unattached.
    notify = KpxNotifyCreateFromCallback(core, OnFolderNotify, this);
    if (!notify) return false;
    SetButtonMenus(rebar, *this);
    thumbnails.Attach(this, core);
    itemList.Attach(this, core);
    RebuildCellLayouts();
    UpdateFormatFilter(); // before the first folder is opened, so that it is read only once
    return true;
}

int CBrowserWnd::OnCreate() {
    // Returning -1 for WM_CREATE makes the creation of the whole window fail.
    if (!rebar.Create(GetClientRect(*this), *this, rebarId)) return -1;
    statusBar.CWnd::Create(*this, 0, {}, WS_CHILD | WS_VISIBLE);
    // The panes are as wide as these sample texts, so their widths don't change with the counts.
    const std::string most = formatText(GetAppText(KPX5Res_ids::ItemCount), {9999});
    const std::string mostSelected = formatText(GetAppText(KPX5Res_ids::SelectedCount), {9999, "999 bytes"});
    statusBar.SetPanes({{}, {.width = CStatusBarEx::WidthFor(most)}, {.width = CStatusBarEx::WidthFor(mostSelected)}});
    if (!thumbnails.Create(*this) || !itemList.Create(*this, 0, {}, WS_CHILD)) return -1;
    itemList.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_HEADERDRAGDROP);
    return 0;
}

// Ignores the size in the message: the command bar sends one when its height changes, with a possibly outdated size.
void CBrowserWnd::OnSize() {
    const RECT client = GetClientRect(*this);
    // Its height may change, since the bands can wrap.
    MoveWindow(rebar, 0, 0, client.right, std::max(1, rebar.GetBarHeight()), true);
    // The height is read again after the bar was moved, as the new width may have wrapped it. With
    // a bar of 60, a status bar of 20 and a client height of 600, the views get 60 to 580; in a
    // very low window their height is 0, not negative.
    const int top = rebar.GetBarHeight(), bottom = client.bottom - px(statusHeight);
    for (const HWND view : {HWND(thumbnails), HWND(itemList)})
        MoveWindow(view, 0, top, client.right, std::max<int>(0, bottom - top), true);
    MoveWindow(statusBar, 0, bottom, client.right, px(statusHeight), true);
}

void CBrowserWnd::OnDestroy() {
    search.Abandon();
    CloseFolder();
    // There is no context if the window is destroyed before Attach().
    if (context) context->RemoveBrowser(this);
    Default();
}

bool CBrowserWnd::PreTranslateMessage(MSG& message) {
    // While a name is edited, keys such as Ctrl+A belong to the field and not to the browser's
    // commands.
    if (!IsEditingLabel() && shortcuts.Translate(*this, message)) return true;
    return CFrameWnd::PreTranslateMessage(message);
}

bool CBrowserWnd::IsEditingLabel() const {
    // The folder box counts as a field too, whether it has the focus itself or one of its children
    // does.
    const HWND folders = const_cast<CBrowserWnd*>(this)->rebar.GetFolderCombo(), focus = GetFocus();
    return focus == folders || IsChild(folders, focus) ||
           (listMode == ThumbnailMode ? thumbnails.IsEditingLabel() : itemList.IsEditingLabel());
}

// The viewer follows only the active browser. If there is none, this one was the last and is being closed.
void CBrowserWnd::ShowInViewer(KpxItem item) {
    const BrowserPane* const active = context->GetActiveBrowser();
    if (!active || active == this) context->ShowItemInViewer(folder, item);
}

// ---- changes of the selection ---------------------------------------------------------------------------------------

void CBrowserWnd::OnSelectionUpdated() {
    itemList.SyncSelection();
    PostStatusUpdate();
    if (GetNewestSelected() && context->GetTree()) context->GetTree()->keysAreForPictures = true;
}

void CBrowserWnd::OnFocusMoved(KpxItem item) {
    thumbnails.EnsureVisible(item);
    itemList.EnsureVisible(item);
    itemList.SyncFocus(item);
}

void CBrowserWnd::PostSelectionChanged() { postOnce(MSG_SELECTION_CHANGED, selectionWaits); }

// Posts the message unless it is already waiting, so that several changes cause only one update.
void CBrowserWnd::postOnce(UINT message, bool& isWaiting) {
    if (!std::exchange(isWaiting, true)) PostMessage(*this, message);
}

LRESULT CBrowserWnd::OnSelectionChanged() {
    // Cleared before the work, so that a change made during it posts a new message.
    selectionWaits = false;
    FlushRepaints();
    return 1;
}

LRESULT CBrowserWnd::OnUpdateStatusBar() {
    statusWaits = false;
    const Counts counts = CountItems();
    const auto show = [this](int pane, size_t count, const std::string& text) {
        statusBar.SetPaneText(pane, count ? " " + text : "");
    };
    show(1, counts.items,
         counts.items == 1 ? GetAppText(KPX5Res_ids::OneItem)
                           : formatText(GetAppText(KPX5Res_ids::ItemCount), {counts.items}));
    show(2, counts.selected,
         formatText(GetAppText(KPX5Res_ids::SelectedCount),
                    {counts.selected, FormatFileSize(int64_t(counts.selectedSize))}));
    return 1;
}
