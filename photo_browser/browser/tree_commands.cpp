// Commands of the folder tree.
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_folders_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "photo_browser/files/drag_files.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/shell/favorite_dialogs.h"
#include "platform/base/path.h"

namespace ids = KPX5Res_ids;

namespace {
// A choice among folder views: the command runs by setting the mode and counts as chosen while the
// tree is in it. The lambdas hold mode by value because they are called long after this function
// has returned.
WindowCommand<CKpxTreeCtrl> showFolders(UINT id, NavigatorMode mode) {
    return {.id = id,
            .run = [mode](CKpxTreeCtrl& tree) { tree.SetNavigatorMode(mode); },
            .isChosen = [mode](CKpxTreeCtrl& tree) { return tree.GetNavigatorMode() == mode; }};
}

// Asks for the command's item at each call. Code that changes the tree or the disk should
// therefore take the path first and keep it, as makeFolder and paste do.
std::string currentPath(CKpxTreeCtrl& tree) { return tree.GetPath(tree.GetCommandItem()); }
bool hasPath(CKpxTreeCtrl& tree) { return !currentPath(tree).empty(); }

// The table below lets this run only for an item with a path outside the trash, so parent isn't
// checked again.
void makeFolder(CKpxTreeCtrl& tree) {
    const std::string parent = currentPath(tree);
    const std::string name = MakeNewFolder(tree, parent, ids::NewFolderName);
    // An empty name means that there is no new folder to rename. Otherwise its item is looked up
    // by path and put into editing, so that the user can type over the default name.
    if (!name.empty()) tree.BeginRename(tree.FindItemByPath(path::join(parent, name)));
}

void addToFavorites(CKpxTreeCtrl& tree) {
    // Must live until the dialog is closed, which it does because DoModal() returns only then.
    const ModalScope scope(tree);
    CFavoriteEditDialog(tree, currentPath(tree)).DoModal();
}

// ---- files ----------------------------------------------------------------------------------------------------------

bool hasFolder(CKpxTreeCtrl& tree) { return tree.CanRename(tree.GetCommandItem()); }

// Cutting and copying differ only in the use that is passed on. The clipboard gets the tree's item
// together with the folder that contains it, not a path.
WindowCommand<CKpxTreeCtrl> toClipboard(UINT id, ClipboardUse use) {
    return {.id = id,
            .run =
                [use](CKpxTreeCtrl& tree) {
                    const auto [folder, item] = tree.GetPlace(tree.GetCommandItem());
                    PutOnClipboard(folder, {item}, use);
                },
            .canRun = hasFolder};
}

// Pictures that arrive in the shown folder are selected there. If the tree kept the focus, Delete and F2 would apply to
// the whole folder, also after pictures were only replaced.
void paste(CKpxTreeCtrl& tree) {
    // Read before the files are pasted, since the focus may be elsewhere afterwards. The keys are
    // handed over only if the tree had them, so a paste started from another window doesn't move
    // the focus.
    const bool hadKeys = GetFocus() == tree;
    CAppContext& context = tree.GetContext();
    const std::string folder = currentPath(tree);
    // Captures local variables by reference, so it may run only while this function does.
    const auto work = [&] { PasteFilesToPath(context, tree, folder, PasteAs::Files); };
    BrowserPane* const browser = context.GetActiveBrowser();
    // SelectWhatComes wraps the same work when the active browser shows the target folder. Without
    // an active browser, or with another folder in it, the files are pasted without any selection.
    browser && browser->GetFolderPath() == folder ? browser->SelectWhatComes(work) : work();
    if (hadKeys) tree.GiveKeysToBrowser();
}

// Copies or moves the folder itself, not its contents: its own path is the only source, and its
// parent is passed on as the second path.
WindowCommand<CKpxTreeCtrl> toFolder(UINT id, FileAction action) {
    return {.id = id,
            .run =
                [action](CKpxTreeCtrl& tree) {
                    const std::string path = currentPath(tree);
                    CopyOrMoveToChosen(tree.GetContext(), tree, {path}, path::parent(path), action);
                },
            .canRun = hasFolder};
}

WindowCommand<CKpxTreeCtrl> remove(UINT id, FileAction action) {
    return {.id = id,
            .run =
                [action](CKpxTreeCtrl& tree) {
                    // Has to be known before the operation, because the focus and the tree's
                    // selection may be different when it returns.
                    const bool hadKeys = GetFocus() == tree;
                    // If the operation reports failure, the function ends here and the tree keeps
                    // the keys.
                    if (!DoFileOperation(tree.GetContext(), tree, {}, {currentPath(tree)}, action)) return;
                    // The tree now marks the folder above, which a second Delete would take with everything in it.
                    if (hadKeys) tree.GiveKeysToBrowser();
                },
            .canRun = hasFolder};
}

// Selects what the browser shows of the folder. If the tree kept the keys, Delete would take the folder itself.
void selectAll(CKpxTreeCtrl& tree) {
    // The command is sent only if the browser took the keys; that success is also what the use of
    // GetActiveBrowser() without a null check relies on. The browser knows the command by the same
    // id, and a WM_COMMAND with nothing but an id looks like a menu choice.
    if (tree.GiveKeysToBrowser())
        SendMessage(tree.GetContext().GetActiveBrowser()->PaneWindow(), WM_COMMAND, ids::SelectAll);
}

// Connects the command ids with the functions above. The entries hold no state of a tree: each
// function gets the tree as an argument and asks it at that moment, so one table serves any number
// of trees. Entries without canRun, such as the folder views and SelectAll, set no condition of
// their own.
const CommandFamily<CKpxTreeCtrl> treeCommands{
    toClipboard(ids::CutFolder, ClipboardUse::Cut),
    toClipboard(ids::CopyFolder, ClipboardUse::Copy),
    {.id = ids::PasteIntoFolder,
     .run = paste,
     .canRun = [](CKpxTreeCtrl& tree) { return CanPasteFiles(currentPath(tree), PasteAs::Files); }},
    toFolder(ids::CopyFolderTo, FileAction::Copy),
    toFolder(ids::MoveFolderTo, FileAction::Move),
    remove(ids::DeleteFolder, FileAction::Trash),
    remove(ids::DeleteFolderForGood, FileAction::DeleteForGood),
    showFolders(ids::ShowAllFolders, AllFolders),
    showFolders(ids::ShowAlbumFolders, AlbumFolders),
    showFolders(ids::ShowSearchResults, SearchResultFolders),
    showFolders(ids::ShowPictureFolders, PictureFolders),
    {.id = ids::RenameFolder,
     .run = [](CKpxTreeCtrl& tree) { tree.BeginRename(tree.GetCommandItem()); },
     .canRun = [](CKpxTreeCtrl& tree) { return tree.CanRename(tree.GetCommandItem()); }},
    {.id = ids::NewFolder,
     .run = makeFolder,
     .canRun = [](CKpxTreeCtrl& tree) { return hasPath(tree) && !IsTrash(currentPath(tree)); }},
    {.id = ids::AddFolderToFavorites, .run = addToFavorites, .canRun = hasPath},
    {.id = ids::SelectAll, .run = selectAll},
};
} // namespace
