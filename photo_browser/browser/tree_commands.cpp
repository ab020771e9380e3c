// Commands of the folder tree.
#include "KPX5Res_folders_ids.h"
#include "browser_core/utilities.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "photo_browser/shell/favorite_dialogs.h"
#include "platform/base/path.h"

namespace ids = KPX5Res_ids;

namespace {
WindowCommand<CKpxTreeCtrl> showFolders(UINT id, NavigatorMode mode) {
    return {.id = id,
            .run = [mode](CKpxTreeCtrl& tree) { tree.SetNavigatorMode(mode); },
            .isChosen = [mode](CKpxTreeCtrl& tree) { return tree.GetNavigatorMode() == mode; }};
}

std::string currentPath(CKpxTreeCtrl& tree) { return tree.GetPath(tree.GetCommandItem()); }
bool hasPath(CKpxTreeCtrl& tree) { return !currentPath(tree).empty(); }

void makeFolder(CKpxTreeCtrl& tree) {
    const std::string parent = currentPath(tree);
    std::string name;
    if (KpxUtilCreateNewFolder(GetApplicationState().cache, parent.c_str(), &name,
                               GetAppText(ids::NewFolderName).c_str(), KpxPlainFolder))
        tree.BeginRename(tree.FindItemByPath(path::join(parent, name)));
}

void addToFavorites(CKpxTreeCtrl& tree) {
    const ModalScope scope(tree);
    CFavoriteEditDialog(tree, currentPath(tree)).DoModal();
}

const CommandFamily<CKpxTreeCtrl> treeCommands{
    showFolders(ids::ShowAllFolders, AllFolders),
    showFolders(ids::ShowAlbumFolders, AlbumFolders),
    showFolders(ids::ShowSearchResults, SearchResultFolders),
    showFolders(ids::ShowPictureFolders, PictureFolders),
    {.id = ids::RenameFolder,
     .run = [](CKpxTreeCtrl& tree) { tree.BeginRename(tree.GetCommandItem()); },
     .canRun = [](CKpxTreeCtrl& tree) { return tree.CanRename(tree.GetCommandItem()); }},
    {.id = ids::NewFolder, .run = makeFolder, .canRun = hasPath},
    {.id = ids::AddFolderToFavorites, .run = addToFavorites, .canRun = hasPath},
};
} // namespace
