// Creates, arranges and closes the panes of the main frame.
#include "browser_core/folders.h"
#include "photo_browser/base/browse_path.h"
#include "photo_browser/base/editor_formats.h"
#include "photo_browser/base/favorites.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/docking/placement_memory.h"
#include "photo_browser/shell/main_frame.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/graphics/scale.h"
#include "platform/windows/modal_loop.h"

namespace {
constexpr int sideWidth = 240;
constexpr const char* layoutSection = "GalleryRoot1";
} // namespace

// ---- the arrangement ------------------------------------------------------------------------------------------------

void CMainFrame::createPanes() {
    // The window has no position yet. Use the work area, which it will fill at the first start.
    if (!galleries.CreateBar(GetWorkArea())) return;
    // The sign bit of GetAsyncKeyState() tells whether the key is down now. Holding F8 during the
    // start ignores the saved arrangement.
    isStartKeyDown = GetAsyncKeyState(VK_F8) < 0;
    if (SettingsReadDword(layoutSection, "Saved", 0) != 0 && !isStartKeyDown) {
        // Loads only the docked panes. OpenInitialPath() loads the floating ones of the same
        // section later, unless isDefaultLayout is set below.
        galleries.LoadDocked(layoutSection, GallerySite::DockedEditors::FirstOnly);
        context.SetActiveBrowser(nullptr, nullptr);
    } else {
        isDefaultLayout = true;
        showDefaultPanes();
    }
    context.BroadcastAll();
}

void CMainFrame::showDefaultPanes(KpxFolder folder) {
    galleries.ShowDefaultLayout();
    NewBrowser(folder, true);
}

void CMainFrame::layOutPanes() {
    if (!galleries.HasBar()) return;
    const RECT client = GetClientRect(*this);
    MoveWindow(galleries.bar, 0, 0, client.right, client.bottom, true);
    galleries.bar.FitWindow();
}

void CMainFrame::ShowDefaultLayout() {
    if (!galleries.HasBar()) return;
    // Keeps the current folder.
    const BrowserPane* active = context.GetActiveBrowser();
    // CloseAll() closes the browser this folder comes from, so a duplicate is taken first. It
    // belongs to this method and is closed at the end, whether or not the panes could be closed.
    const KpxFolder folder = active ? KpxFolderDuplicate(active->GetFolder(), 0) : nullptr;
    // If this returns false, the window, the settings and the default panes are left alone.
    if (galleries.CloseAll()) {
        if (!IsZoomed(*this)) ShowWindow(*this, SW_SHOWMAXIMIZED);
        SettingsDeleteKeyTree("Windows\\Gallery");
        showDefaultPanes(folder);
    }
    KpxFolderClose(folder, 0);
}

void CMainFrame::SaveArrangement(const std::string& section) {
    galleries.Save(section);
    SaveWindowPlacement(section, "Main", *this);
}

void CMainFrame::RestoreArrangement(const std::string& section) {
    restoring = true;
    RestoreWindowPlacement(section, "Main", *this);
    restoring = false;
    repaintFrame();
    // The window gets its placement first, then the docked panes are loaded and fitted to the
    // client area, and the floating ones follow last.
    galleries.LoadDocked(section);
    layOutPanes();
    galleries.LoadFloating(section);
    context.SetActiveBrowser(nullptr, nullptr);
}

void CMainFrame::UpdateIdle() {
    // Can only go from true to false: once F8 is released, pressing it again later has no effect
    // here.
    if (isStartKeyDown) isStartKeyDown = GetAsyncKeyState(VK_F8) < 0;
    galleries.floating.UpdateCmdUI();
    if (caption.UpdateEnabled()) SendMessage(*this, WM_NCPAINT);
}

void CMainFrame::OnSkinChanged() {
    // Position and size stay as they are. SWP_FRAMECHANGED makes Windows send WM_NCCALCSIZE, so
    // that OnNcCalcSize() applies the borders of the new skin.
    SetWindowPos(*this, nullptr, 0, 0, 0, 0,
                 SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    repaintFrame();
    galleries.floating.OnSkinChanged();
}

void CMainFrame::OnGetMinMaxInfo(MINMAXINFO& limits) {
    Default();
    const RECT window = GetWindowRect(*this), client = GetClientRect(*this);
    const SIZE least = galleries.HasBar() ? galleries.bar.GetLayout().GetMinSize() : SIZE{};
    POINT& track = limits.ptMinTrackSize;
    // The layout's minimum is a client size, so the thickness of the frame is added. With a window
    // width of 1016, a client width of 1000 and a least width of 400, the layout needs 416. The
    // caption and the system's own limit can demand more.
    track.x = std::max<LONG>({track.x, caption.GetNarrowWidth(), least.cx + window.width() - client.right});
    track.y = std::max<LONG>(track.y, least.cy + window.height() - client.bottom);
}

// ---- new panes ------------------------------------------------------------------------------------------------------

void CMainFrame::placeGallery(CGallery& gallery, bool dock) {
    gallery.size = {galleries.bar.GetLayout().GetSize().cx - px(sideWidth), 0};
    // Insert() is tried only if docking is wanted. RecalcDocking() handles both the other case and
    // a failed insertion.
    if (!dock || !galleries.bar.Insert(gallery, {})) gallery.RecalcDocking();
}

BrowserPane* CMainFrame::NewBrowser(KpxFolder folder, bool dock) {
    // Read before the new gallery is created, so that the view is copied from the browser that was
    // active until now. It can be null.
    BrowserPane* active = context.GetActiveBrowser();
    CGalleryView* gallery = galleries.NewGallery(GalleryKind::Browser);
    auto* pane = gallery ? dynamic_cast<BrowserPane*>(gallery->GetContent()) : nullptr;
    if (!pane) return nullptr;
    pane->CopyViewFrom(active, folder);
    placeGallery(*gallery, dock);
    galleries.Activate(*pane);
    return pane;
}

EditorPane* CMainFrame::takeEmptyEditor() {
    CFlagList<EditorPane*>& editors = context.GetEditorList();
    for (auto* node = editors.GetFirst(); node; node = editors.GetNext(node)) {
        EditorPane* const pane = node->item;
        if (!pane->IsFree() || !galleries.FindGallery(*pane)->IsDocked()) continue;
        // Moves the reused pane to the end of the list, as if it were newly added. The loop can't
        // go on after this, because node has left its place, hence the immediate return.
        editors.remove(node);
        editors.append(pane);
        return pane;
    }
    return nullptr;
}

EditorPane* CMainFrame::OpenGallery(const std::string& path, IDataObject* data, bool dock) {
    // Counted before anything can fail, because OnClose() compares this number to notice requests
    // that came while it was asking the user.
    ++editorsAskedFor;
    if (!HasPane(PaneKind::Editor)) return nullptr;
    const bool willDock = dock || ReadDocked(GalleryKind::Editor);
    // An empty docked editor is reused only if the new one would be docked too, and never for
    // NewEmptyEditor(), which sets creatingEditor to get a pane of its own.
    const EditorPane* const empty = willDock && !creatingEditor ? takeEmptyEditor() : nullptr;
    CGalleryView* gallery = empty ? galleries.FindGallery(*empty) : galleries.NewGallery(GalleryKind::Editor);
    auto* pane = gallery ? dynamic_cast<EditorPane*>(gallery->GetContent()) : nullptr;
    if (!pane) return nullptr;
    // A reused pane already has its place in the layout.
    if (!empty) placeGallery(*gallery, dock);
    if (!path.empty() || data) {
        pane->OpenFile(path, data);
        if (!empty) pane->StayOnlyWithDocument();
    }
    galleries.Activate(*pane);
    return pane;
}

void CMainFrame::NewEmptyEditor() {
    // Without this flag OpenGallery() could return an existing empty editor instead of creating
    // one.
    creatingEditor = true;
    OpenGallery({}, nullptr, false);
    creatingEditor = false;
}

EditorPane* CMainFrame::FindGallery(const std::string& path, IDataObject* data) {
    EditorPane* pane = context.GetLastEditor();
    // An editor that is blocked by a dialog can't take another picture, so a new one is opened,
    // just as if there were none.
    if (!pane || HasModalState(pane->PaneWindow())) return OpenGallery(path, data, false);
    galleries.Activate(*pane);
    if (!path.empty() || data) pane->OpenFile(path, data);
    return pane;
}

void CMainFrame::BrowsePath(const std::string& path) { browse({path, {}}); }

void CMainFrame::browse(const StartPath& wanted) {
    const std::string path = wanted.path;
    if (start.editOnly) {
        // Until now the frame was started only for editing, so its panes are created here.
        // Replacing start also resets editOnly, which has to happen before OpenInitialPath(): that
        // calls browse() again and would otherwise end up in this branch once more.
        start = {.openPath = true, .path = wanted};
        createPanes();
        RestorePlacement();
        OpenInitialPath();
        if (const BrowserPane* shown = context.GetActiveBrowser()) {
            // Floating panes are raised when the desktop shows them, so only then the browser can be raised above them.
            WaitUntilShown(shown->PaneWindow());
            galleries.Activate(*shown);
        }
        return;
    }
    BrowserPane* pane = context.GetActiveBrowser() ? context.GetActiveBrowser() : NewBrowser(nullptr, false);
    if (!pane) return;
    galleries.Activate(*pane);
    // Without a path the request only brings the browser to the front.
    if (path.empty()) return;
    // If the browser shows an album or search results that contain the picture, focuses it there instead of opening its
    // folder. Several files are selected in their folder, since the album may contain only some of them.
    const bool isInAlbum =
        wanted.files.empty() && KpxFolderIsAlbum(pane->GetFolder(), nullptr) && pane->FocusFile(path);
    // FocusFile() is tried only for a single path while an album is shown. If it doesn't find the
    // picture, the browser changes the folder after all.
    if (!isInAlbum) BrowseTo(*pane, path);
    pane->SelectFiles(wanted.files);
}

void CMainFrame::OpenInitialPath() {
    if (!isDefaultLayout) galleries.LoadFloating(layoutSection);
    if (const auto start = TakeStartPath()) browse(*start);
}

void CMainFrame::OpenEditorStart(const std::string& path) { OpenGallery(path, nullptr, false); }

// ---- command lines of later instances -------------------------------------------------------------------------------

bool CMainFrame::IsForEditor(const CommandLine& line) {
    // A wish to edit without a path still goes to the editor. With a path, the image type must be
    // one the editor can open; otherwise the browser gets the line.
    return line.wish == CommandLine::Edit && HasPane(PaneKind::Editor) &&
           (line.path.empty() || CanEditorOpenImageType(KpxGetImageType(line.path.c_str())));
}

bool CMainFrame::CanOpen(const CommandLine& line) const {
    // HasModalState() is also true between two dialogs of a command.
    if (IsAnythingModal() || HasModalState(*this)) return false;
    // A blocked editor needs no check, since FindGallery() then opens another one. The browser is
    // reused, so a dialog there prevents opening.
    const BrowserPane* browser = IsForEditor(line) ? nullptr : context.GetActiveBrowser();
    return !browser || !HasModalState(browser->PaneWindow());
}

void CMainFrame::Open(const CommandLine& line) {
    if (!IsForEditor(line)) return browse({line.path, line.files});
    // A docked editor takes each picture, also while it is in full screen. Floating ones have a window for each.
    const EditorPane* last = context.GetLastEditor();
    const CGalleryView* gallery = last ? galleries.FindGallery(*last) : nullptr;
    if (gallery && (gallery->IsDocked() || gallery->WillDockAgain()))
        FindGallery(line.path, nullptr);
    else
        OpenEditorStart(line.path);
}

// ---- focus ----------------------------------------------------------------------------------------------------------

// The frame doesn't handle keys itself, so a docked browser or, if there is none, a docked editor gets the focus.
void CMainFrame::OnSetFocus() {
    Pane* best = nullptr;
    // Keeps the first docked pane and ignores later ones, so the order of the calls below is the
    // priority: the active browser, other browsers, the active editor, other editors. Null and
    // floating panes are passed over.
    const auto consider = [&](Pane* pane) {
        const CGalleryView* gallery = pane && !best ? galleries.FindGallery(*pane) : nullptr;
        if (gallery && gallery->IsDocked()) best = pane;
    };
    consider(context.GetActiveBrowser());
    context.GetBrowserList().forEach(consider);
    consider(context.GetActiveEditor());
    context.GetEditorList().forEach(consider);
    if (best) SetFocus(best->PaneWindow());
}

// ---- closing --------------------------------------------------------------------------------------------------------

void CMainFrame::OnDestroy() {
    galleries.DestroyAll();
    Default();
}

// While CanEnd() asks about one picture, a screen capture may open in a new editor. Nobody was asked about that.
void CMainFrame::OnClose() {
    const int before = editorsAskedFor;
    // The comparison comes last, after CanEnd() has asked its questions. If OpenGallery() raised
    // the count from 4 to 5 meanwhile, closing is dropped and the next attempt asks again.
    if (HasModalState(*this) || !galleries.CanEnd() || editorsAskedFor != before) return;
    // Must precede Default(), which destroys the window and with it the panes whose arrangement is
    // saved.
    save();
    Default();
}

void CMainFrame::OnEndSession() {
    save();
    context.GetEditorList().forEach([](EditorPane* pane) { pane->OnEndSession(); });
}

void CMainFrame::save() {
    // While the layout is deferred, the stored arrangement is left untouched instead of being
    // overwritten. Preferences and favorites are saved in either case.
    if (!IsLayoutDeferred()) {
        galleries.Save(layoutSection);
        // Makes createPanes() load this section at the next start instead of showing the default
        // panes.
        SettingsWriteDword(layoutSection, "Saved", 1);
        SaveWindowPlacement("Windows", "Main", *this);
    }
    context.SavePreferences();
    SaveFavorites(); // saved again in case an earlier attempt has failed
}
