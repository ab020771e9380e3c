/*
 * Holds the state that the panes of the program share and keeps them in step. Browsers and editors
 * register here; the first of a kind becomes active, and when the active one goes, the last
 * remaining one takes over. What has changed is marked in changes, announced to the windows as
 * MSG_CONTEXT_CHANGED and then cleared. Tree, viewer and main title follow the active browser, and
 * the methods that open a picture lead to openInEditor(), which gets its editor from the main
 * frame.
 */
#include "photo_browser/base/app_context.h"

#include <algorithm>

#include "KPX5Res_program_ids.h"
#include "browser_core/contexts.h"
#include "browser_core/formats.h"
#include "browser_core/previews.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/missing_parts.h"
#include "photo_browser/base/reduced_photograph.h"
#include "platform/graphics/scale.h"
#include "platform/objects/clipboard.h"
#include "platform/windows/window.h"

namespace {
// Estimates the size of an editor's picture area before its window exists. Most editors fill the screen.
SIZE expectedEditorRoom() {
    // A work area of 1920 x 1040 gives 1914 x 961 if px() leaves the numbers unchanged. Reading
    // ahead uses this size, as it starts before the editor can tell its own.
    constexpr int beside = 6, aboveAndBelow = 79;
    const RECT screen = GetWorkArea();
    return {screen.width() - px(beside), screen.height() - px(aboveAndBelow)};
}
} // namespace

CAppContext::CAppContext() {
    for (int i = 0; i < KpxFormatGetCount(); ++i)
        values.formats.push_back({KpxFormatGetInfo(i, nullptr)});
    // Copied after the formats have been added, so that both start out equal.
    stored = values;
}

// ---- notifying the panes ------------------------------------------------------------------------------------------

void CAppContext::ApplyChanges() {
    // Handles pending paint messages first, so that no window is painted while only some panes know the changes.
    for (MSG paint; PeekMessage(&paint, nullptr, WM_PAINT, WM_PAINT, PM_REMOVE);)
        DispatchMessage(paint);
    // SendMessage() returns after the window has handled the message, so the panes can still read
    // changes before ClearChanges().
    const auto tell = [](HWND window) { SendMessage(window, MSG_CONTEXT_CHANGED); };
    browsers.forEach([&](BrowserPane* pane) { tell(pane->PaneWindow()); });
    editors.forEach([&](EditorPane* pane) { tell(pane->PaneWindow()); });
    if (tree) tell(tree->PaneWindow());
    if (viewer) tell(viewer->PaneWindow());
    if (GetMainFrame()) tell(GetMainFrame()->FrameWindow());
    ClearChanges();
}

void CAppContext::BroadcastAll() {
    changes = ChangedAllButSkin;
    ApplyChanges();
}

// Tells a single pane, and clears changes even without one. Changes collected before are
// overwritten, so the other panes won't learn of them later.
void CAppContext::RefreshPane(Pane* pane) {
    changes = ChangedAllButSkin;
    if (pane) SendMessage(pane->PaneWindow(), MSG_CONTEXT_CHANGED);
    ClearChanges();
}

// ---- panes ----------------------------------------------------------------------------------------------------------

namespace {
template <typename Kind>
void add(CFlagList<Kind*>& list, Kind*& active, Kind* pane) {
    if (!pane) return;
    list.append(pane);
    if (!active) active = pane;
}

template <typename Kind>
void remove(CFlagList<Kind*>& list, Kind*& active, Kind* pane) {
    // active is emptied first, as the last step only fills an empty one. The pane leaves the list
    // before the last one is looked up, so it can't be chosen again. Of A, B and C with B active,
    // removing B activates C, while removing A leaves B active.
    if (active == pane) active = nullptr;
    list.remove(list.find(pane));
    if (!active && list.GetLast()) active = list.GetLast()->item;
}
} // namespace

void CAppContext::SetTreeAndViewer(TreePane* newTree, ViewerPane* newViewer) {
    tree = newTree;
    viewer = newViewer;
}

void CAppContext::RemoveTree(TreePane* pane) {
    // If SetTreeAndViewer() has set another tree by now, that one stays.
    if (tree == pane) tree = nullptr;
}

void CAppContext::RemoveViewer(ViewerPane* pane) {
    if (viewer == pane) viewer = nullptr;
}

void CAppContext::AddBrowser(BrowserPane* pane) { add(browsers, activeBrowser, pane); }
void CAppContext::AddEditor(EditorPane* pane) { add(editors, activeEditor, pane); }
void CAppContext::RemoveBrowser(BrowserPane* pane) {
    const bool wasActive = pane && activeBrowser == pane;
    remove(browsers, activeBrowser, pane);
    if (!wasActive) return;
    if (activeBrowser) {
        // Needed here, because SetActiveBrowser() finds this pane already active and so wouldn't
        // do it.
        activeBrowser->ShowFocusInViewer();
        SetActiveBrowser(activeBrowser, activeBrowser->GetFolder()); // for the tree and the title
    } else if (tree && IsWindow(tree->PaneWindow())) {
        tree->SelectFolder(nullptr, false); // so that a click on any folder opens a new browser, also on the last one
    }
}
void CAppContext::RemoveEditor(EditorPane* pane) { remove(editors, activeEditor, pane); }

void CAppContext::SetActiveBrowser(BrowserPane* pane, KpxFolder folder) {
    const BrowserPane* const before = activeBrowser;
    // An unknown or null pane doesn't replace the active browser; the first in the list steps in
    // only if there is none.
    if (pane && browsers.find(pane))
        activeBrowser = pane;
    else if (!activeBrowser && browsers.GetFirst())
        activeBrowser = browsers.GetFirst()->item;
    // After a change this can't be null: pane has been tested, and add() keeps null out of the
    // list.
    if (activeBrowser != before) activeBrowser->ShowFocusInViewer();
    if (!folder) return;
    if (tree && IsWindow(tree->PaneWindow())) tree->SelectFolder(folder, false);
    UpdateMainTitle(folder);
}

void CAppContext::SetActiveEditor(EditorPane* pane) {
    if (pane && editors.find(pane)) activeEditor = pane;
}

EditorPane* CAppContext::GetLastEditor() const { return editors.GetLast() ? editors.GetLast()->item : nullptr; }

// ---- showing folders and items --------------------------------------------------------------------------------------

void CAppContext::ShowFolderInBrowser(KpxFolder folder) {
    if (activeBrowser) {
        // If the browser refuses, the tree and the title go back to the folder that it still
        // shows.
        if (!activeBrowser->OpenDuplicate(folder, {}, false)) // stays where it is, as a search goes on there
            return SetActiveBrowser(activeBrowser, activeBrowser->GetFolder());
        const HWND window = GetTopLevel(activeBrowser->PaneWindow());
        if (IsIconic(window)) ShowWindow(window, SW_SHOWNOACTIVATE);
        // A click in the tree brings the main frame to the front, which can cover a floating browser. But that browser
        // mustn't cover a floating tree.
        const HWND frame = GetMainFrame() ? GetMainFrame()->FrameWindow() : nullptr;
        if (frame && window != frame && GetActiveWindow() == frame)
            SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    } else if (GetMainFrame()) {
        const HWND chooser = GetFocus(); // keeps the focus, so that the user can select further folders
        GetMainFrame()->NewBrowser(folder, false);
        SetFocus(chooser);
    }
    UpdateMainTitle(folder);
}

void CAppContext::ShowFolderInTree(KpxFolder folder) {
    if (tree) tree->SelectFolder(folder, false);
    UpdateMainTitle(folder);
}

void CAppContext::SyncTreeWithBrowser() {
    if (tree && activeBrowser && activeBrowser->GetFolder()) tree->SelectFolder(activeBrowser->GetFolder(), false);
}

namespace {
// Empty if there is no item or its details can't be read; OpenItemInEditor() and
// ForgetItemInViewer() then do nothing.
std::string targetPath(KpxFolder folder, KpxItem item) {
    KpxItemInfo info;
    return item && KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) ? info.targetPath : "";
}
} // namespace

void CAppContext::ShowItemInViewer(KpxFolder folder, KpxItem item) {
    if (!viewer) return;
    viewer->ShowFile(targetPath(folder, item));
    // Prefetches the next picture in the direction in which the user steps through the folder.
    const KpxItem next = item ? KpxFolderGetNextItem(folder, item) : nullptr;
    // In a folder with A, B, C and D, going from B to C prefetches D. Going back from C to B finds
    // C as the next item, which was viewed last, so A is prefetched. next is tested first, or at
    // the end of the folder null would equal an empty lastViewed.
    const bool isGoingBack = next && next == lastViewed;
    if (item) viewer->Prefetch(targetPath(folder, isGoingBack ? KpxFolderGetPrevItem(folder, item) : next));
    lastViewed = item;
}

void CAppContext::ForgetItemInViewer(KpxFolder folder, KpxItem item) {
    if (!viewer) return;
    if (const std::string path = targetPath(folder, item); !path.empty()) viewer->ForgetFile(path);
}

void CAppContext::UpdateMainTitle(KpxFolder folder) {
    if (!GetMainFrame()) return;
    std::string title = GetAppText(KPX5Res_ids::ProgramName);
    KpxItemInfo info;
    if (folder && KpxFolderGetItemInfo(folder, nullptr, &info, KpxSkipIcons)) {
        // The desktop and folders without a path appear with their display name, others with their
        // path.
        const bool named = KpxFolderIsDesktop(folder) || !*info.path;
        const std::string place = named ? info.displayName : info.path;
        if (!place.empty()) title += " - " + place;
    }
    SetWindowText(GetMainFrame()->FrameWindow(), title);
}

// ---- opening --------------------------------------------------------------------------------------------------------

EditorPane* CAppContext::editorFor(bool reuse) {
    MainFrameServices* frame = GetMainFrame();
    if (!frame) return nullptr;
    return reuse ? frame->FindGallery({}, nullptr) : frame->OpenGallery({}, nullptr, false);
}

bool CAppContext::openInEditor(bool reuse, int imageMode, const std::function<bool(EditorPane&)>& open) {
    // The frame doesn't tell whether the editor is new, so the number of listed editors is
    // compared. A new one must therefore register through AddEditor() before editorFor() returns.
    const size_t before = editors.size();
    EditorPane* const editor = editorFor(reuse);
    if (!editor) return false;
    const bool isNew = editors.size() > before;
    const bool isOpened = open(*editor);
    // Called after open(), even if that has failed; an editor that was there before is left alone.
    if (isNew) editor->StayOnlyWithDocument();
    if (isOpened && imageMode != 0) editor->SetImageMode(imageMode);
    return isOpened;
}

// In the background, since a click mustn't wait for a slow disk.
void CAppContext::ExpectInEditor(KpxFolder folder, KpxItem item) {
    // Path and size are worked out here and copied, so that the background task needs neither
    // folder nor item. On failure, expected becomes null and no longer holds the former
    // photograph.
    expecting.ask(
        [path = targetPath(folder, item), room = expectedEditorRoom()](std::stop_token) {
            auto photograph = ReducedPhotograph::Open(path, room);
            if (photograph) photograph->Wait();
            return photograph;
        },
        [this](auto read) { expected = std::move(read).valueOr(nullptr); });
}

bool CAppContext::OpenItemInEditor(KpxFolder folder, KpxItem item, bool reuse, int imageMode) {
    const std::string path = targetPath(folder, item);
    if (path.empty()) return false;
    // Starts reading; the editor's window will find it by its path.
    const auto reading = ReducedPhotograph::Begin(path, expectedEditorRoom());
    // reading stays in scope until openInEditor() has returned; a temporary would end with its
    // statement, before the editor looks for the photograph.
    return openInEditor(reuse, imageMode, [&](EditorPane& editor) {
        if (!editor.OpenFile(path, nullptr)) return false;
        // Done only after the file has been opened; the other ways to open a picture have no
        // folder to pass.
        editor.StepThrough(folder);
        return true;
    });
}

bool CAppContext::OpenFileInEditor(const std::string& path, bool reuse, int imageMode) {
    // Starts reading; the editor's window will find it by its path.
    const auto reading = ReducedPhotograph::Begin(path, expectedEditorRoom());
    return openInEditor(reuse, imageMode, [&](EditorPane& editor) { return editor.OpenFile(path, nullptr); });
}

bool CAppContext::OpenDataObjectInEditor(IDataObject* data, bool reuse, int imageMode) {
    return openInEditor(reuse, imageMode, [&](EditorPane& editor) { return editor.OpenDataObject(data); });
}

bool CAppContext::OpenImageInEditor(HIMAGE image, bool reuse, int imageMode) {
    return openInEditor(reuse, imageMode, [&](EditorPane& editor) { return editor.OpenImage(image); });
}

bool CAppContext::OpenDocumentInEditor(IUnknown* document, const std::string& file, bool reuse, int imageMode) {
    return openInEditor(reuse, imageMode, [&](EditorPane& editor) { return editor.OpenDocument(document, file); });
}

bool CAppContext::OpenFolderInNewBrowser(KpxFolder folder) {
    return GetMainFrame() && GetMainFrame()->NewBrowser(folder, false);
}

// ---- state of the program -------------------------------------------------------------------------------------------

bool CAppContext::IsEditingText() const {
    // Editors keep the tool for texts while the user works in another pane.
    return (activeEditor && activeEditor->HasKeys() && activeEditor->IsEditingText()) ||
           (activeBrowser && activeBrowser->IsEditingLabel()) || (tree && tree->IsEditingLabel());
}

void CAppContext::PauseBackground(bool pause) {
    // Calls nest and must come in pairs: pause, pause, resume, resume counts 1, 2, 1, 0, and only
    // the first and the last take effect. An extra resume would lead to -1, and the next pause
    // would then reach 0 and do nothing.
    pauses += pause ? 1 : -1;
    if (pauses != (pause ? 1 : 0)) return;
    if (viewer) viewer->PauseLoading(pause);
    KpxThreadPause(pause);
}

void CAppContext::CheckFilterSupport() { filterSupportMissing = !IsInstalled("FltGdi32"); }

UINT GetKpxClipboardFormat() {
    // Registered once per run. Windows gives the same number to every process that registers this
    // name, so another name would make a different format.
    static const UINT format = RegisterClipboardFormat("{1C964572-77D5-4db3-8122-2681B7CDA356}");
    return format;
}

SIZE GetThumbnailCacheInfo() {
    KpxPreviewParams params;
    KpxContextGetCacheInfo_V5(GetApplicationState().cache, &params);
    // Without a width from the cache, 92 x 69 is assumed; either size is scaled by px().
    return params.width > 0 ? SIZE{px(params.width), px(params.height)} : SIZE{px(92), px(69)};
}
