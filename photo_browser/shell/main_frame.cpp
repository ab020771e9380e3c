/*
 * Connects the main window to its messages, keys and activation, and to requests that arrive as
 * messages carrying heap objects. GetMessageMap() assigns messages to handlers, while
 * PreTranslateMessage() sees them before dispatch and can consume them. The `start` member decides
 * what OnCreate() builds and what TakeStartPath() hands out.
 */
#include "photo_browser/shell/main_frame.h"

#include "interface/own_messages.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/editor_formats.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/shell/kpx_app.h"
#include "photo_browser/shell/main_frame_commands.h"
#include "platform/base/file.h"

CMainFrame::CMainFrame()
    : shortcuts(FrameShortcuts()) {
    SetMainFrame(this);
}

CMainFrame::~CMainFrame() { SetMainFrame(nullptr); }

const MessageMap& CMainFrame::GetMessageMap() const {
    static const MessageMap commands(CFrameWnd::GetMessageMap(), CommandFamily<CMainFrame>::GetAll());
    // Includes the map above, which extends that of CFrameWnd. Both are static, so they are built
    // on the first call and reused.
    static const MessageMap map{
        commands,
        on<WM_CREATE>(&CMainFrame::OnCreate),
        on<WM_DESTROY>(&CMainFrame::OnDestroy),
        on<WM_NCCALCSIZE>(&CMainFrame::OnNcCalcSize),
        on<WM_NCPAINT>(&CMainFrame::OnNcPaint),
        on<WM_NCHITTEST>(&CMainFrame::OnNcHitTest),
        on<WM_NCLBUTTONDOWN>(&CMainFrame::OnNcLButtonDown),
        on<WM_NCMOUSEMOVE>(&CMainFrame::OnNcMouseMove),
        on<WM_NCLBUTTONUP>(&CMainFrame::OnNcLButtonUp),
        on<WM_NCLBUTTONDBLCLK>(&CMainFrame::OnNcLButtonDblClk),
        on<WM_LBUTTONDOWN>(&CMainFrame::OnLButtonDown),
        on<WM_MOUSEMOVE>(&CMainFrame::OnMouseMove),
        on<WM_LBUTTONUP>(&CMainFrame::OnLButtonUp),
        on<WM_SIZE>(&CMainFrame::OnSize),
        on<WM_GETMINMAXINFO>(&CMainFrame::OnGetMinMaxInfo),
        on<WM_ACTIVATE>(&CMainFrame::OnActivate),
        on<WM_SETFOCUS>(&CMainFrame::OnSetFocus),
        on<WM_CLOSE>(&CMainFrame::OnClose),
        on<WM_ENDSESSION>(&CMainFrame::OnEndSession),
        on<MSG_PAINT_CAPTION_BACK>(&CMainFrame::OnPaintCaptionBack),
        on<MSG_CONTEXT_CHANGED>(&CMainFrame::OnContextChanged),
        on<MSG_QUERY_MODAL_STATE>(&CMainFrame::OnQueryModalState),
        on<MSG_OPEN_PATH>(&CMainFrame::OnOpenPath),
        on<MSG_BROWSE_PATH>(&CMainFrame::OnBrowsePath),
        on<MSG_BROWSE_PATH_IN_NEW>(&CMainFrame::OnBrowsePathInNew),
        on<MSG_LATER_START>(&CMainFrame::OnLaterStart),

        command(MinimizeCommand, &CMainFrame::OnMinimize),
        command(MaximizeCommand, &CMainFrame::OnMaximize),
    };
    return map;
}

// Handles these two commands itself, since they would otherwise go to the focused gallery, which has the same ones.
bool CMainFrame::RouteCommand(const CommandRequest& request) {
    const bool isOwn = request.id == MinimizeCommand || request.id == MaximizeCommand;
    return isOwn ? HandleCommand(request) : CFrameWnd::RouteCommand(request);
}

int CMainFrame::OnCreate() {
    caption.Create(*this);
    galleries.SetHome(*this);
    context.LoadPreferences();
    if (!start.editOnly) createPanes();
    return 0;
}

void CMainFrame::RestorePlacement() {
    // While this is set, OnActivate() neither changes `active` nor informs the descendants. The
    // frame is repainted and the panes are laid out after the flag is cleared.
    restoring = true;
    RestoreWindowPlacement("Windows", "Main", *this);
    restoring = false;
    repaintFrame();
    layOutPanes();
}

// ---- keyboard and mouse wheel -----------------------------------------------------------------------------------

bool CMainFrame::PreTranslateMessage(MSG& message) {
    if (message.message == WM_MOUSEWHEEL && !GetCapture()) {
        // The mouse wheel scrolls the window under the pointer, not the focused one.
        const HWND under = WindowFromPoint(message.pt);
        if (under && under != message.hwnd) {
            // Sent directly to the window, so the message doesn't come through here again.
            // Returning true keeps the focused window from scrolling as well.
            SendMessage(under, message.message, message.wParam, message.lParam);
            return true;
        }
    }
    if (isStartKeyDown && message.message == WM_KEYDOWN && message.wParam == VK_F8) return true;
    const bool key = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
    // Shortcuts are tried first, so one that uses Tab wins over switching panes. While text is
    // being edited, neither gets the key and it reaches the text field.
    if (key && !context.IsEditingText() && (shortcuts.Translate(*this, message) || switchPane(message))) return true;
    caption.RelayToTooltip(message);
    return CFrameWnd::PreTranslateMessage(message);
}

// Tab switches between the tree and the browser.
bool CMainFrame::switchPane(const MSG& message) {
    // A negative key state means that the key is down, so Ctrl+Tab is left to others.
    if (message.message != WM_KEYDOWN || message.wParam != VK_TAB || GetKeyState(VK_CONTROL) < 0) return false;
    const auto hasKeys = [](const Pane* pane) { return pane && pane->HasKeys(); };
    const Pane *browser = context.GetActiveBrowser(), *tree = context.GetTree(), *next = nullptr;
    // From the browser the keys go to the tree, from the tree or the viewer to the browser. With
    // the keys elsewhere, `next` stays null and Tab keeps its normal meaning, as it does if the
    // target is missing or hidden.
    if (hasKeys(browser))
        next = tree;
    else if (hasKeys(tree) || hasKeys(context.GetViewer()))
        next = browser;
    if (!next || !IsWindowVisible(next->PaneWindow())) return false;
    SetFocus(next->PaneWindow());
    if (next == tree) context.GetTree()->keysAreForPictures = false;
    return true;
}

// ---- messages from other windows and programs -------------------------------------------------------------------

LRESULT CMainFrame::OnQueryModalState(WPARAM out) {
    *reinterpret_cast<ModalState**>(out) = &modal;
    return LRESULT(out);
}

void CMainFrame::OnContextChanged() {
    auto* app = dynamic_cast<CKpxApp*>(GetApp());
    // Goes on only if the skin has changed and ApplySkin() returned false.
    if (!app || !(context.GetChanges() & ChangedSkin) || app->ApplySkin(context.GetSkin())) return;
    context.SetSkin(GetAppSkin()->GetName()); // resets the preference to the current skin
}

void CMainFrame::OnActivate(int state) {
    Default();
    // Drops repeats, so the descendants hear only of real changes: going from WA_ACTIVE to
    // WA_CLICKACTIVE leaves `active` true and sends nothing.
    if (restoring || active == (state != WA_INACTIVE)) return;
    active = state != WA_INACTIVE;
    SendMessageToDescendants(*this, MSG_FRAME_ACTIVE, active);
}

namespace {
// Takes ownership of a string that the sender made with `new`. The string is copied to the result
// before the temporary pointer deletes it, so this must be called only once for a message.
std::string takePath(WPARAM path) { return *std::unique_ptr<std::string>(reinterpret_cast<std::string*>(path)); }
} // namespace

void CMainFrame::OnOpenPath(WPARAM packed) {
    const std::string path = takePath(packed);
    const bool isEditable = CanEditorOpenImageType(KpxGetImageType(path.c_str()));
    if (isEditable && FindGallery(path, nullptr)) return; // the editor brings itself to the front
    BrowsePath(path);
}

void CMainFrame::OnBrowsePath(WPARAM path) { BrowsePath(takePath(path)); }

void CMainFrame::OnBrowsePathInNew(WPARAM path) {
    if (BrowserPane* pane = NewBrowser(nullptr, false)) pane->OpenPath(takePath(path), {}, true);
}

void CMainFrame::OnLaterStart(WPARAM work) {
    // The sender gives up the function object, which is deleted when this handler ends, even if
    // the call throws.
    const std::unique_ptr<std::function<void()>> owned(reinterpret_cast<std::function<void()>*>(work));
    (*owned)();
}

std::optional<StartPath> CMainFrame::TakeStartPath() {
    // Clears the flag while reading it, so the path is handed out at most once: the first call
    // returns it, a second one returns nothing. An empty path uses up the flag too.
    if (!std::exchange(start.openPath, false) || start.path.path.empty()) return {};
    return start.path;
}
