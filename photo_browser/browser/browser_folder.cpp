// Opens folders in the browser and follows their changes.
#include <unordered_set>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_import_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "browser_core/library.h"
#include "browser_core/previews.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/browse_path.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/browser/browser_commands.h"
#include "photo_browser/browser/browser_wnd.h"
#include "platform/base/file.h"
#include "platform/base/folder_entries.h"
#include "platform/base/path.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
// Special scroll position of a folder that wasn't shown before: scrolls to the focused item.
constexpr int whereFocusIs = -1;

std::string pathOf(KpxFolder folder) {
    KpxItemInfo info;
    return KpxFolderGetItemInfo(folder, nullptr, &info, KpxSkipIcons) ? info.path : "";
}
} // namespace

std::string CBrowserWnd::GetFolderPath() const { return pathOf(folder); }

std::string CBrowserWnd::GetFolderDisplayName() const {
    KpxItemInfo info;
    return KpxFolderGetItemInfo(folder, nullptr, &info, KpxSkipIcons) ? info.displayName : "";
}

// ---- opening --------------------------------------------------------------------------------------------------------

bool CBrowserWnd::OpenPath(const std::string& path, const std::string& focusName, bool report) {
    return ShowFolder(KpxFolderOpenFromPath(GetApplicationState().cache, path.c_str()), focusName, report, false);
}

bool CBrowserWnd::OpenPidl(const ItemIdList& place, const std::string& focusName, bool report) {
    return ShowFolder(KpxFolderOpenFromPIDL(GetApplicationState().cache, &place), focusName, report, false);
}

bool CBrowserWnd::OpenDuplicate(KpxFolder other, const std::string& focusName, bool report) {
    return ShowFolder(KpxFolderDuplicate(other, false), focusName, report, false);
}

bool CBrowserWnd::OpenDefaultFolder(bool report) {
    const auto computer = SHGetSpecialFolderLocation(CSIDL_DRIVES);
    return (computer && OpenPidl(*computer, {}, report)) ||
           ShowFolder(KpxFolderOpenRoot(GetApplicationState().cache), {}, report, false);
}

bool CBrowserWnd::GoUp(bool queryOnly) {
    const auto place = GetFolderPidl();
    if (!place || place->isDesktop()) return false;
    return queryOnly || OpenPidl(place->parent(), GetFolderDisplayName(), true);
}

// ---- back and forward -----------------------------------------------------------------------------------------------

void CBrowserWnd::GoBack(int steps) {
    if (steps == 0) history.ForgetMissingBack(1);
    // Asked before the history moves, since the user may stay in the results of a search.
    if (steps >= history.GetBackCount() || !search.MayLeave()) return;
    rememberView();
    goTo(history.GoBack(steps));
}

void CBrowserWnd::GoForward(int steps) {
    if (steps == 0) history.ForgetMissingForward(1);
    rememberView();
    goTo(history.GoForward(steps));
}

void CBrowserWnd::goTo(const ItemIdList* place) {
    if (!place) return;
    // A copy, since opening it may change the history.
    if (OpenPidl(ItemIdList(*place), {}, true)) restoreView(history.GetView());
    SetFocus(*this);
}

void CBrowserWnd::rememberView() {
    const auto place = folder && !awaitedView ? GetFolderPidl() : std::nullopt;
    if (!place) return;
    FolderView view;
    KpxItemInfo info;
    for (KpxItem item = nullptr; (item = GetNextSelected(item, &info));)
        view.selected.insert(info.displayName);
    if (GetFocusedItem() && KpxFolderGetItemInfo(folder, GetFocusedItem(), &info, KpxSkipIcons))
        view.focused = info.displayName;
    view.position = listMode == ThumbnailMode ? thumbnails.GetPosition() : itemList.GetPosition();
    history.Remember(*place, std::move(view));
}

void CBrowserWnd::selectNames(const std::set<std::string>& names) {
    if (awaitedView) {
        awaitedView->selected.insert(names.begin(), names.end());
        return;
    }
    BeginUpdate();
    KpxItemInfo info;
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));)
        if (KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && names.contains(info.displayName))
            SelectItem(item, false, true);
    EndUpdate();
}

void CBrowserWnd::restoreView(const FolderView& view) {
    if (awaitedView) {
        awaitedView = view;
        return;
    }
    selectNames(view.selected);
    const bool isNew = view.position == whereFocusIs;
    if (const KpxItem item = view.focused.empty() ? nullptr : FindItemByDisplayName(view.focused))
        SetFocusItem(item, isNew ? MoveFocus | SelectFocused : MoveFocus);
    if (isNew) return;
    listMode == ThumbnailMode ? thumbnails.SetPosition(view.position) : itemList.SetPosition(view.position);
}

// ---- the current folder ---------------------------------------------------------------------------------------------

bool CBrowserWnd::Refresh() {
    if (!folder) return false;
    thumbnails.Reset();
    itemList.Clear();
    // Duplicates the folder without reading it. ShowFolder() first sets up its notifications, which would otherwise
    // miss the items.
    return ShowFolder(KpxFolderDuplicate(folder, false), {}, false, true);
}

void CBrowserWnd::ShowChanges() {
    const bool isRead = KpxFolderRescan(folder);
    if (!std::exchange(areViewsCurrent, true)) RefreshViews();
    if (isRead) showAwaitedView();
}

// Network disks don't report what other computers have added. Reading an album there again takes long, and so does a
// filter, which opens all pictures that it hides.
void CBrowserWnd::SelectAll() {
    const bool isSlow = filter.AsksAnything() || KpxFolderIsAlbum(folder, nullptr);
    if (!awaitedView && !isSlow && isFar(GetFolderPath())) ShowChanges();
    CItemSelection::SelectAll();
}

void CBrowserWnd::SelectWhatComes(const std::function<void()>& work) {
    // While the folder is read or a search fills it, the new items aren't only those of `work`.
    if (awaitedView || IsSearching()) return work();
    // Compares names, since some items may not be known yet: network disks don't report what other computers have
    // added. Another ShowChanges() before `work` could take seconds there.
    const std::string place = GetFolderPath();
    std::unordered_set<std::string> old;
    const auto note = [&](const char* name, AskedKind) { old.insert(path::join(place, name)); };
    if (isOutOfReach(place) || !forEachEntry(place, note)) return work();
    const KpxFolder before = folder;
    const HWND window = *this, activeBefore = GetActiveWindow();
    work();
    // A floating browser can be closed during `work`, while the main frame has a dialog.
    if (!IsWindow(window) || !folder || folder != before) return;
    ShowChanges();
    std::vector<KpxItem> come; // without the computer and the trash, which Home also shows
    KpxItemInfo info;
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));)
        if (KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && path::parent(info.path) == place &&
            !old.contains(info.path))
            come.push_back(item);
    if (come.empty()) return;
    BeginUpdate();
    SetFocusItem(come.front(), MoveFocus | ClearSelection | SelectFocused | ReportSelection);
    for (const KpxItem item : come)
        SelectItem(item, false, true);
    EndUpdate();
    if (!IsUserElsewhere(activeBefore, *this)) TakeKeys();
}

bool CBrowserWnd::FocusFile(const std::string& path) {
    const bool isAlbum = KpxFolderIsAlbum(folder, nullptr);
    const std::string name = path::fileName(path);
    KpxItemInfo info;
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));) {
        if (!KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) continue;
        if (isAlbum ? path != info.targetPath : name != path::fileName(info.path)) continue;
        SetFocusItem(item, MoveFocus | ClearSelection | SelectFocused | ReportSelection | ReportLater);
        return true;
    }
    return false;
}

void CBrowserWnd::FollowEditor(const std::string& opened, const std::string& shownLast) {
    KpxItemInfo info;
    const KpxItem selected = GetNextSelected(nullptr, &info);
    // Nothing is selected if the opened file was deleted in the editor.
    if (selected && (info.targetPath != opened || GetNextSelected(selected))) return;
    if (const KpxItem item = FindItemOf(shownLast))
        SetFocusItem(item, MoveFocus | ClearSelection | SelectFocused | ReportSelection | ReportLater);
}

void CBrowserWnd::SelectFiles(const std::vector<std::string>& paths) {
    std::set<std::string> names;
    for (const std::string& path : paths)
        names.insert(path::fileName(path));
    if (!names.empty()) selectNames(names);
}

void CBrowserWnd::SelectAfterMove(const std::vector<MovedFile>& moved) {
    ShowChanges();
    std::set<std::string> places;
    for (const MovedFile& file : moved)
        places.insert(file.to);
    const bool isAlbum = KpxFolderIsAlbum(folder, nullptr);
    KpxItemInfo info;
    for (KpxItem item = nullptr; !places.empty() && (item = KpxFolderGetNextItem(folder, item));)
        if (KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) &&
            places.contains(isAlbum ? info.targetPath : info.path))
            SelectItem(item, false, true);
    const KpxItem next = GetNewestSelected() ? GetNewestSelected() : GetFocusedItem();
    if (next && !IsSelected(GetFocusedItem())) SetFocusItem(next, MoveFocus | SelectFocused | ReportSelection);
    if (!IsUserElsewhere(nullptr, *this)) TakeKeys();
}

void CBrowserWnd::OnFolderRead(WPARAM read) {
    if (KpxFolder(read) != folder) return; // it was left meanwhile
    showAwaitedView();
    search.OnFolderRead();
}

void CBrowserWnd::showAwaitedView() {
    const auto view = std::exchange(awaitedView, std::nullopt);
    if (!view) return;
    ShowWhereEmpty(WhyEmpty());
    restoreView(*view);
}

std::string CBrowserWnd::WhyEmpty() const {
    if (filter.AsksAnything()) return GetAppText(KPX5Res_ids::NothingPassesFilter);
    return GetAppText(extensions.extensions.empty() ? KPX5Res_ids::NothingHere : KPX5Res_ids::NoChosenFormatHere);
}

// The folder is read completely before the views are notified, and previews aren't loaded until these have laid out
// their items. Folders on a network, and albums of pictures there, are read later.
bool CBrowserWnd::ShowFolder(KpxFolder newFolder, const std::string& focusName, bool report, bool force) {
    if (!newFolder) return false;
    const std::string path = pathOf(newFolder);
    if (!force && folder && !path.empty() && !isOutOfReach(GetFolderPath()) && path::sameFile(path, GetFolderPath())) {
        KpxFolderClose(newFolder, false);
        return true;
    }
    if (!force && !search.MayLeave()) {
        KpxFolderClose(newFolder, false);
        return false;
    }
    const CWaitCursor busy;
    rememberView();
    isBinding = true;
    CloseFolder();
    folder = newFolder;
    KpxFolderAdvise(folder, notify);
    KpxFolderSetSortOrder(folder, &sortOrder, 1);
    KpxFolderSetChangeScanning(folder, KpxScanRescan);
    const KpxAdvFilter shown = LimitToFormats(filter.GetFilter());
    KpxFolderSetAdvFilter(folder, &shown);
    // Within a notification, events aren't delivered, so the folder must be read directly.
    if (KpxCheckForEvents(0)) KpxFolderRescan(folder);

    awaitedView.reset();
    if (KpxFolderGetItemCount(folder) == 0 && isFar(path, KpxFolderIsAlbum(folder, nullptr)))
        awaitedView = FolderView{{}, focusName, whereFocusIs};
    if (const KpxItem item = focusName.empty() ? nullptr : FindItemByDisplayName(focusName))
        SetFocusItem(item, MoveFocus | SelectFocused);
    PostStatusUpdate();
    // Tells the user why files aren't visible: the folder can't be read, or a filter or the preferences hide them.
    const bool isFiltered = filter.AsksAnything(), isLimited = isFiltered || !extensions.extensions.empty();
    const std::string reason =
        !path.empty() && KpxFolderGetItemCount(folder) == 0 ? GetReasonAgainst(path) : std::string();
    ShowWhereEmpty(!reason.empty() ? reason : awaitedView ? GetAppText(KPX5Res_ids::LookingForPictures) : WhyEmpty());
    KpxThreadPause(1);
    thumbnails.SetFolder(folder);
    itemList.SetFolder(folder);
    OnFocusMoved(GetFocusedItem());
    isBinding = false;
    areViewsCurrent = true;

    if (const auto place = GetFolderPidl()) history.Push(*place);
    // The tree follows only the active browser.
    const BrowserPane* const active = context->GetActiveBrowser();
    if (report && (!active || active == this)) context->ShowFolderInTree(folder);
    rebar.GetFolderCombo().Fill(this, context);
    setTitle();
    const UINT limit = isFiltered ? KPX5Res_ids::FilterIsOn : KPX5Res_ids::FormatsAreChosen;
    ShowStatus(reason.empty() && isLimited ? GetAppText(limit) : reason);
    KpxThreadPause(0);
    if (!force) search.HasLeft();
    return true;
}

void CBrowserWnd::ShowWhereEmpty(const std::string& text) {
    for (const HWND view : {HWND(thumbnails), HWND(itemList)}) {
        SetWindowText(view, text);
        InvalidateRect(view);
    }
}

void CBrowserWnd::setTitle() {
    const std::string path = GetFolderPath();
    SetWindowText(GetParent(*this),
                  (path.empty() ? GetFolderDisplayName() : path) + " - " + GetAppText(KPX5Res_ids::BrowserCaption));
}

void CBrowserWnd::CloseFolder() {
    if (!folder) return;
    thumbnails.Reset();
    itemList.Clear();
    KpxFolderAdvise(folder, nullptr);
    ForgetAll();
    ReportFocus();
    KpxFolderClose(std::exchange(folder, nullptr), true);
    if (!statusBar.GetPanes().empty()) statusBar.SetPaneText(0, "");
}

// ---- notifications --------------------------------------------------------------------------------------------------

int32_t CBrowserWnd::OnFolderNotify(void* user, KpxContext, int32_t code, uintptr_t first, uintptr_t second) {
    auto& browser = *static_cast<CBrowserWnd*>(user);
    (void)first;
    switch (code) {
    case KpxItemAdded:
    case KpxItemRemoved:
    case KpxItemChanged:
    case KpxItemPreview: browser.onItem(code, *reinterpret_cast<const KpxItemEvent*>(second)); break;
    case KpxFolderChanged:
    case KpxFolderRescanned:
        if (!std::exchange(browser.areViewsCurrent, true)) browser.RefreshViews();
        if (code == KpxFolderRescanned && (browser.awaitedView || browser.IsSearching()))
            PostMessage(browser, MSG_FOLDER_READ, second);
        // Posted, since the folder can't be changed within a notification.
        PostMessage(browser, WM_COMMAND, LeaveMissingFolder);
        break;
    case KpxFolderReordered: browser.areViewsCurrent = false; break;
    }
    return 0;
}

void CBrowserWnd::OnLeaveMissingFolder() {
    const auto place = folder ? GetFolderPidl() : std::nullopt;
    std::string path = place ? SHGetPathFromIDList(*place) : ""; // not from `folder`, which can't be read any more
    if (!isMissing(path)) return;
    history.DropCurrent(); // otherwise going back would lead here again
    // Without its disk, which the first two elements of `place` name, only the system's folder of mount points would be
    // left. An ordinary folder in "/mnt" lies on the disk "/", so its parent is shown.
    if (lacksDisk(SHGetPathFromIDList(place->first(2)))) return void(OpenDefaultFolder(true));
    while (!path::isRoot(path) && !folderExists(path))
        path = path::parent(path);
    OpenPath(path, {}, true);
}

void CBrowserWnd::onItem(int32_t code, const KpxItemEvent& event) {
    if (event.folder != folder) return;
    const KpxItem item = event.item;
    const bool isShown = !isBinding;
    if (isShown && (code == KpxItemAdded || code == KpxItemRemoved)) areViewsCurrent = false;
    switch (code) {
    case KpxItemAdded:
        AddItem(item);
        if (isShown) itemList.AddItem(item);
        break;
    case KpxItemRemoved: {
        TreePane* const tree = context->GetTree();
        const bool before = tree && tree->keysAreForPictures;
        // The item with the new name is behind it.
        if (event.flags & KpxRenamed) FollowRenaming(item, KpxFolderGetNextItem(folder, item), item == named);
        if (isShown) {
            thumbnails.RemoveItem(item);
            itemList.RemoveItem(item);
        }
        RemoveItem(item, isShown);
        if (tree) tree->keysAreForPictures = before; // the user hasn't selected anything
        // For links, the renamed picture stays in use.
        if (!(event.flags & KpxRenamed)) context->ForgetItemInViewer(folder, item);
        break;
    }
    case KpxItemChanged:
        if (!isShown) break;
        thumbnails.RepaintItem(item);
        itemList.UpdateItem(item);
        if (item != GetFocusedItem()) break;
        ShowInViewer(nullptr); // clears the old picture, so that it is loaded again
        ReportFocus();
        break;
    case KpxItemPreview: thumbnails.OnItemUpdated(item); break;
    }
}

// Keeps the focused item visible if its position changes.
void CBrowserWnd::RefreshViews() {
    const BrowserItem* focus = GetBrowserItem(folder, GetFocusedItem());
    const bool wasShown = focus && focus->cell;
    thumbnails.Relayout();
    if (wasShown && !focus->cell) thumbnails.EnsureVisible(GetFocusedItem());
    itemList.RefreshAfterChange();
    PostStatusUpdate();
}
