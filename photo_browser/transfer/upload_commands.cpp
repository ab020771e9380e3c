// The browser's command that uploads files to a server.
#include "KPX5Res_browser_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/files/album_pictures.h"
#include "photo_browser/shell/missing_component_dialog.h"
#include "photo_browser/transfer/upload.h"
#include "platform/base/file.h"
#include "platform/base/path.h"

namespace {
// Returns the selected items or, if nothing is selected, all files without folders.
std::vector<std::string> chosenPaths(const CBrowserWnd& browser) {
    // With a selection, folders are taken too; without one, only items of kind `file` pass. In
    // both cases the test from WithoutBackups must agree.
    const bool isSelection = browser.GetNewestSelected();
    const PictureTest isSent = WithoutBackups(browser);
    return OwnPaths(browser, PicturesOf::SelectionOrAll, [&](KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
        return (isSelection || info.kind == KpxItemInfo::file) && isSent(folder, item, info);
    });
}

// Albums can lie anywhere.
std::vector<std::string> selectedAlbums(const CBrowserWnd& browser) {
    return OwnPaths(browser, PicturesOf::Selection, [](KpxFolder, KpxItem, const KpxItemInfo& info) {
        return info.kind == KpxItemInfo::folder && IsAlbum(info.path);
    });
}

// Checks everything that could stop the upload before the dialog opens. `paths` is what gets
// uploaded; `sent` additionally names the files in selected albums and serves only for the
// question about changes.
void uploadChosen(CBrowserWnd& browser) {
    CAppContext& context = browser.GetContext();
    if (!HasFilterSupport(browser, context)) return;
    const std::vector<std::string> paths = chosenPaths(browser);
    std::vector<std::string> albums = selectedAlbums(browser), sent = paths;
    for (const std::string& album : albums) // their pictures lie elsewhere
        for (const FileInfo& entry : listFolder(album).valueOr({}))
            sent.push_back(path::join(album, entry.name));
    // Must precede UploadFiles, so that the user can still stop while nothing has been sent.
    if (!MayGoWithoutChanges(browser, sent)) return;
    // Added after the loop above, because the shown album's files are already among `paths`. It
    // must be in the list so that its links are followed.
    if (const std::string shown = browser.GetFolderPath(); IsAlbum(shown)) albums.push_back(shown);
    UploadFiles(browser, paths, browser.GetFolderPath(),
                {browser.GetNewestSelected() ? FollowedLinks::Chosen : FollowedLinks::Ignored,
                 {context.GetAlbumsFolder(false), context.GetSearchResultsFolder(false)},
                 albums});
}

// canRun uses the same choice as the command itself, so the command is available only if there is
// at least one path to send.
const CommandFamily<CBrowserWnd> uploadCommands{
    {.id = KPX5Res_ids::UploadFiles,
     .run = uploadChosen,
     .canRun = [](CBrowserWnd& browser) { return !chosenPaths(browser).empty(); }},
};
} // namespace
