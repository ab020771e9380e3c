// Opens, renames and drags the items of a browser.
#include "KPX5Res_viewer_ids.h"
#include "browser_core/shell_commands.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/editor_formats.h"
#include "photo_browser/base/missing_parts.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/desktop_dialogs.h"
#include "photo_browser/browser/renaming.h"
#include "photo_browser/docking/gallery.h"
#include "photo_browser/files/drag_files.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/shell/missing_component_dialog.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/associations.h"

// ---- opening --------------------------------------------------------------------------------------------------------

bool CBrowserWnd::OpenItem(KpxItem item, const OpenWay& way) {
    KpxItemInfo info;
    if (!item || !KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) return false;
    const bool isFolder = info.kind == KpxItemInfo::folder || info.kind == KpxItemInfo::virtualFolder;
    if (isFolder ? way.filesOnly : info.kind != KpxItemInfo::file) return false;
    const auto isEditable = [&] { return HasPane(PaneKind::Editor) && CanEditorOpenImageType(folder, item); };
    if (way.filesOnly && !isEditable()) return false;
    if (way.queryOnly) return true;
    if (isFolder) {
        const KpxFolder inside = KpxFolderOpenFromItem(folder, item, false);
        if (way.inPlace) return ShowFolder(inside, {}, true, false);
        context->OpenFolderInNewBrowser(inside);
        KpxFolderClose(inside, false);
        return true;
    }
    if (isEditable()) return context->OpenItemInEditor(folder, item, way.inPlace, way.imageMode);
    const bool isShowable = KpxFolderGetImageType(folder, item) != KpxNoImage;
    if (isShowable && item == GetFocusedItem() && ShowFullScreen()) return true;
    const std::string file = info.targetPath;
    if (!MissingPartFor(file).empty() && applicationsFor(file).empty()) {
        if (HasFilterSupport(*this, *context)) TellNotOpened(*this, file);
        return false;
    }
    return SUCCEEDED(KpxFolderInvokeVerb(folder, &item, 1, KpxOpen));
}

// Shows the focused item in the viewer.
bool CBrowserWnd::ShowFullScreen() {
    const ViewerPane* viewer = context->GetViewer();
    auto* gallery = viewer ? objectOf<CGallery>(GetParent(viewer->PaneWindow())) : nullptr;
    if (!gallery) return false;
    if (!gallery->HasPlace()) gallery->RecalcDocking();
    SendMessage(viewer->PaneWindow(), WM_COMMAND, KPX5Res_ids::ShowPicture); // leaves the list of details
    gallery->SetFullScreen(true);
    SetForegroundWindow(GetTopLevel(*gallery)); // it may already be full screen, behind this window
    return true;
}

// Skips folders and files that can't be shown.
bool CBrowserWnd::FocusPicture(PictureStep step) {
    const bool isForward = step == PictureStep::First || step == PictureStep::Next;
    KpxItem item = step == PictureStep::First || step == PictureStep::Last ? nullptr : GetFocusedItem();
    do
        item = isForward ? KpxFolderGetNextItem(folder, item) : KpxFolderGetPrevItem(folder, item);
    while (item && KpxFolderGetImageType(folder, item) == KpxNoImage);
    if (item) ClickItem(item, false, false);
    return item;
}

void CBrowserWnd::SelectShown(bool alone) {
    const KpxItem item = GetFocusedItem();
    // After the last picture was deleted, the focus may be on a folder, which a second Delete would take.
    if (!item || KpxFolderGetImageType(folder, item) == KpxNoImage) return DeselectAll();
    if (!IsSelected(item)) return ClickItem(item, false, false);
    if (alone) DeselectAllExcept(item, true);
}

bool CBrowserWnd::InvokeVerb(int verb) {
    const std::vector<KpxItem> items = GetSelection();
    const DesktopDialogs owner(GetApplicationState().cache, *this);
    return SUCCEEDED(KpxFolderInvokeVerb(folder, items.data(), int(items.size()), verb));
}

// ---- renaming -------------------------------------------------------------------------------------------------------

void CBrowserWnd::BeginRename() {
    // After "Select all" there may be no focused item.
    if (!GetFocusedItem()) SetFocusItem(GetNextSelected(nullptr), MoveFocus);
    const KpxItem item = GetFocusedItem();
    listMode == ThumbnailMode ? thumbnails.BeginRename(item) : itemList.BeginRename(item);
}

bool CBrowserWnd::RenameFocused(const std::string& name) {
    KpxItemInfo info;
    const KpxItem item = GetFocusedItem();
    if (!item || !KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) return false;
    const std::string_view typed = trimText(name);
    if (!*info.path || typed.empty() || name == info.displayName) return false;
    // F2 selects a file's name without its ending, which is left if the user deletes the selected text.
    if (info.kind == KpxItemInfo::file && typed == path::extension(info.displayName)) return false;
    // The extension may be hidden. In this case the displayed name is shorter than the file name by exactly the
    // extension; other differences come from characters that can't be displayed.
    const std::string ending(path::extension(info.path));
    const bool hidesEnding = !ending.empty() && info.displayName + ending == path::fileName(info.path);
    const std::string wanted = hidesEnding ? name + ending : name, path = info.path;
    const std::string results = context->GetSearchResultsFolder(false);
    bool isRenamed = false;
    named = item; // before FollowMovedFiles(), which may wait for a disk while the item is replaced
    if (info.isShortcut && !results.empty() && path::isWithin(path, results)) {
        // The links are deleted with the search results, so the name is for the file that was found.
        isRenamed = RenameFile(*context, *this, info.targetPath, name);
    } else {
        context->PauseBackground(true);
        const auto renamed = RenameItem(GetApplicationState().cache, *this, folder, item, wanted);
        context->PauseBackground(false);
        if (renamed) FollowMovedFiles(*context, *this, {*renamed});
        isRenamed = renamed.has_value();
    }
    if (!isRenamed) named = nullptr;
    if (!isRenamed && fileInfo(path)) PostMessage(*this, MSG_ASK_NAME_AGAIN, WPARAM(item));
    return isRenamed;
}

// The name may have been left by a click on another item, which has the focus now.
void CBrowserWnd::OnAskNameAgain(WPARAM refused) {
    const auto item = KpxItem(refused);
    if (!GetBrowserItem(folder, item)) return;
    if (item != GetFocusedItem()) SetFocusItem(item, MoveFocus | ClearSelection | SelectFocused | ReportSelection);
    BeginRename();
}

// ---- drags ----------------------------------------------------------------------------------------------------------

void CBrowserWnd::StartDrag(uint32_t* mark) { DragItems(folder, GetSelection(), mark); }
