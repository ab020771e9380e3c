// The browser's command that uploads files to a server.
#include "KPX5Res_browser_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/files/album_pictures.h"
#include "photo_browser/files/converted_copies.h"
#include "photo_browser/shell/missing_component_dialog.h"
#include "photo_browser/transfer/upload.h"

namespace {
struct Chosen {
    std::vector<std::string> paths, targets; // targets: the same, but what links lead to in place of the links
};

// Returns the selected items or, if nothing is selected, all files without folders.
Chosen chosenItems(const CBrowserWnd& browser) {
    const bool isSelection = browser.GetNewestSelected();
    const PictureTest isSent = WithoutBackups(browser);
    Chosen chosen;
    const auto choose = [&](KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
        if ((!isSelection && info.kind != KpxItemInfo::file) || !isSent(folder, item, info)) return false;
        chosen.targets.emplace_back(info.targetPath);
        return true;
    };
    chosen.paths = OwnPaths(browser, PicturesOf::SelectionOrAll, choose);
    return chosen;
}

// Returns the shown folder and the selected ones, as far as they are albums. Albums can lie anywhere.
std::vector<std::string> chosenAlbums(const CBrowserWnd& browser) {
    std::vector<std::string> albums =
        OwnPaths(browser, PicturesOf::Selection, [](KpxFolder, KpxItem, const KpxItemInfo& info) {
            return info.kind == KpxItemInfo::folder && IsAlbum(info.path);
        });
    if (const std::string shown = browser.GetFolderPath(); IsAlbum(shown)) albums.push_back(shown);
    return albums;
}

void uploadChosen(CBrowserWnd& browser) {
    CAppContext& context = browser.GetContext();
    if (!HasFilterSupport(browser, context)) return;
    const Chosen chosen = chosenItems(browser);
    const std::vector<std::string> paths = CopiesOrOriginals(browser, chosen.paths, chosen.targets);
    if (paths.empty()) return;
    UploadFiles(browser, paths, browser.GetFolderPath(),
                {browser.GetNewestSelected() ? FollowedLinks::Chosen : FollowedLinks::Ignored,
                 {context.GetAlbumsFolder(false), context.GetSearchResultsFolder(false)},
                 chosenAlbums(browser)});
}

const CommandFamily<CBrowserWnd> uploadCommands{
    {.id = KPX5Res_ids::UploadFiles,
     .run = uploadChosen,
     .canRun = [](CBrowserWnd& browser) { return !chosenItems(browser).paths.empty(); }},
};
} // namespace
