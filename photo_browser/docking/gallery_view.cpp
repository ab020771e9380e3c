#include "photo_browser/docking/gallery_view.h"

#include <map>

#include "interface/own_messages.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/shortcut_table.h"
#include "photo_browser/docking/float_bar.h"
#include "photo_browser/docking/gallery_site.h"

const MessageMap& CGalleryView::GetMessageMap() const {
    static const MessageMap map{
        CGallery::GetMessageMap(),
        on<WM_SETTEXT>(&CGalleryView::OnSetText),
        on<WM_SIZE>(&CGalleryView::OnSize),
        on<WM_SETFOCUS>(&CGalleryView::OnSetFocus),
        on<WM_DESTROY>(&CGalleryView::OnDestroy),
        on<MSG_QUERY_MODAL_STATE>(&CGalleryView::OnQueryModalState),
    };
    return map;
}

bool CGalleryView::Create() {
    if (!CGallery::Create()) return false;
    pane = CreatePane(paneKindOf(kind), *this, site.context);
    if (!pane) return true;
    caption.SetMenus(pane->PaneWindow());
    if (auto* browser = dynamic_cast<BrowserPane*>(pane.get())) site.context.AddBrowser(browser);
    if (auto* editor = dynamic_cast<EditorPane*>(pane.get())) site.context.AddEditor(editor);
    if (auto* viewer = dynamic_cast<ViewerPane*>(pane.get())) viewer->PauseLoading(true); // until the gallery is shown
    return true;
}

void CGalleryView::OnDestroy() {
    if (auto* browser = dynamic_cast<BrowserPane*>(pane.get())) site.context.RemoveBrowser(browser);
    if (auto* editor = dynamic_cast<EditorPane*>(pane.get())) site.context.RemoveEditor(editor);
    if (auto* tree = dynamic_cast<TreePane*>(pane.get())) site.context.RemoveTree(tree);
    if (auto* viewer = dynamic_cast<ViewerPane*>(pane.get())) site.context.RemoveViewer(viewer);
    pane.reset();
    Default();
}

void CGalleryView::ResetDefaults() {
    if (auto* tree = dynamic_cast<TreePane*>(pane.get())) tree->SetNavigatorMode(AllFolders);
    UpdateModeCaption();
}

bool CGalleryView::UpdateModeCaption() {
    const bool shown = caption.ShowMode();
    if (shown) UpdateButtons();
    return shown;
}

// ---- notifying the pane ---------------------------------------------------------------------------------------------

bool CGalleryView::CanClose() {
    if (HasModalState(pane ? pane->PaneWindow() : HWND(*this))) {
        const HWND top = GetTopLevel(*this);
        if (IsIconic(top)) ShowWindow(top, SW_RESTORE);
        SetForegroundWindow(top); // shows the open dialog, which prevents closing
        return false;
    }
    auto* editor = dynamic_cast<EditorPane*>(pane.get());
    return !editor || editor->QueryClose();
}

// The viewer counts pauses, so only real changes may be passed on.
void CGalleryView::SetShown(bool on) {
    if (on == IsShown()) return;
    CGallery::SetShown(on);
    if (auto* viewer = dynamic_cast<ViewerPane*>(pane.get())) viewer->PauseLoading(!on);
    if (auto* editor = dynamic_cast<EditorPane*>(pane.get()); editor && !on) editor->OnClosed();
}

void CGalleryView::OnFullScreenChanged() {
    if (auto* editor = dynamic_cast<EditorPane*>(pane.get())) editor->SetFullScreenMode(IsFullScreen());
}

void CGalleryView::SaveContent(const std::string& section) const {
    CGallery::SaveContent(section);
    if (pane) pane->SaveState(section);
}

void CGalleryView::LoadContent(const std::string& section) {
    CGallery::LoadContent(section);
    if (pane) pane->LoadState(section);
    UpdateModeCaption();
}

// ---- the window -----------------------------------------------------------------------------------------------------

// Panes set the title of their gallery: a browser its folder, an editor and the viewer their file.
LRESULT CGalleryView::OnSetText(WPARAM, LPARAM text) {
    const std::string title(*reinterpret_cast<const std::string_view*>(text));
    const LRESULT result = Default();
    if (kind == GalleryKind::Preview) SetCaption(title.empty() ? GetKindCaption(kind) : title);
    if (const CGalleryFloatBar* frame = GetFrame()) SetWindowText(*frame, title);
    return result;
}

// While the viewer shows a picture, keys step through the browser's folder, Escape returns to the browser, and the
// browser's shortcuts apply. The viewer's list of details handles keys itself.
bool CGalleryView::PreTranslateMessage(MSG& message) {
    if (kind == GalleryKind::Preview && message.message == WM_KEYDOWN) {
        const bool isAtPicture = pane && message.hwnd == pane->PaneWindow();
        if ((isAtPicture || IsFullScreen()) && leadThroughFolder(message)) return true;
        if (isAtPicture && passToBrowser(message)) return true;
    }
    return CGallery::PreTranslateMessage(message);
}

bool CGalleryView::leadThroughFolder(const MSG& message) {
    static const std::map<int, PictureStep> steps{
        {VK_HOME, PictureStep::First},    {VK_END, PictureStep::Last},       {VK_UP, PictureStep::Previous},
        {VK_LEFT, PictureStep::Previous}, {VK_PRIOR, PictureStep::Previous}, {VK_BACK, PictureStep::Previous},
        {VK_DOWN, PictureStep::Next},     {VK_RIGHT, PictureStep::Next},     {VK_NEXT, PictureStep::Next},
    };
    const int key = int(message.wParam);
    BrowserPane* browser = site.context.GetActiveBrowser();
    if (!browser) return false;
    if (const auto step = steps.find(key); step != steps.end()) {
        browser->FocusPicture(step->second);
        return true;
    }
    if (key != VK_ESCAPE && key != VK_RETURN) return false;
    if (IsRepeat(message)) return true; // the Enter that has opened a film mustn't leave it
    uncoverBrowser(*browser);
    SetFocus(browser->PaneWindow());
    ShowOverMainFrame();
    return true;
}

bool CGalleryView::coversBrowser() const { return IsFullScreen() || (GetFrame() && IsZoomed(*GetFrame())); }

// To be called before the browser gets the focus.
void CGalleryView::uncoverBrowser(const BrowserPane& browser) {
    SetFullScreen(false);
    if (coversBrowser()) ShowWindow(*GetFrame(), SW_RESTORE);
    const HWND top = GetTopLevel(browser.PaneWindow());
    if (!IsIconic(top)) return;
    ShowWindow(top, SW_RESTORE);
    WaitUntilShown(top); // the window manager puts it on top, so only then the viewer can be raised above it
}

// Afterwards the viewer gets the keys back, so that the next one steps on, unless a command has opened another pane or
// lets the user edit a name.
bool CGalleryView::passToBrowser(MSG& message) {
    BrowserPane* browser = site.context.GetActiveBrowser();
    CWnd* window = browser ? CWnd::FromHandle(browser->PaneWindow()) : nullptr;
    if (!window || !IsWindowEnabled(GetTopLevel(*window))) return false;
    // Other keys mustn't change the selection. Ctrl may be held for a click in the browser, which adds to it.
    if (!browser->IsShortcut(message)) return false;
    if (IsRepeat(message)) return true; // SelectShown() would replace what Ctrl+A or Ctrl+I has selected
    // Ctrl+L and Ctrl+R turn at once, without a dialog that would tell how many pictures there are.
    const bool isTurning = (message.wParam == 'L' || message.wParam == 'R') && GetKeyState(VK_SHIFT) >= 0;
    browser->SelectShown(coversBrowser() || (GetFrame() && isTurning));
    // It would hide the name that is edited, also that of a new folder or album.
    if (message.wParam == VK_F2 || message.wParam == VK_F6 || message.wParam == VK_F7) uncoverBrowser(*browser);
    if (!window->PreTranslateMessage(message)) return false;
    browser = site.context.GetActiveBrowser(); // may have been closed while a question was open
    if (browser && browser->HasKeys() && !browser->IsEditingLabel()) SetFocus(*this);
    return true;
}

void CGalleryView::OnSize() {
    CGallery::OnSize();
    const RECT client = GetClientRect(*this);
    if (pane) MoveWindow(pane->PaneWindow(), 0, 0, client.right, client.bottom, true);
}

void CGalleryView::OnSetFocus() {
    if (pane) SetFocus(pane->PaneWindow());
}

LRESULT CGalleryView::OnQueryModalState(WPARAM out) {
    *reinterpret_cast<ModalState**>(out) = &modal;
    return LRESULT(out);
}
