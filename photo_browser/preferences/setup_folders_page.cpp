/*
 * Edits three folder paths, each in a text field with a browse button. The table `folders` links a
 * button to its field and to the title of the folder dialog, so one loop serves all three.
 * ApplyValues checks every path before it writes the preferences that have changed.
 */
#include "photo_browser/preferences/setup_folders_page.h"

#include "KPX5Res_preferences_ids.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/shell/start_folders.h"
#include "platform/base/file.h"
#include "platform/base/path.h"

namespace ids = KPX5Res_ids;

namespace {
struct BrowsedFolder {
    int field, button;
    UINT title;
};
// PrepareControls pairs these rows with `browseButtons` by index, so a new row also needs a larger
// array there.
constexpr BrowsedFolder folders[] = {
    {ids::PicturesFolder, ids::BrowsePicturesFolder, ids::ChoosePicturesPlace},
    {ids::AlbumsFolder, ids::BrowseAlbumsFolder, ids::ChooseAlbumsFolder},
    {ids::ResultsFolder, ids::BrowseResultsFolder, ids::ChooseResultsFolder},
};
} // namespace

CSetupFoldersPage::CSetupFoldersPage(CAppContext& context)
    : CSetupPageOf(ids::FoldersSetupPage, context) {}

void CSetupFoldersPage::DoDataExchange(CDataExchange& data) {
    DDX_Text(data, ids::PicturesFolder, values.pictures);
    DDX_Text(data, ids::AlbumsFolder, values.albums);
    DDX_Text(data, ids::ResultsFolder, values.results);
}

void CSetupFoldersPage::PrepareControls() {
    for (size_t i = 0; i < browseButtons.size(); ++i)
        PrepareBrowseButton(browseButtons[i], folders[i].button);
}

void CSetupFoldersPage::OnUserChange(int control) {
    // BrowseFor only writes the chosen path into the field. OnCommand calls TakeValues afterwards,
    // which reads it into `values`.
    for (const BrowsedFolder& each : folders)
        if (control == each.button) BrowseFor(each.field, each.title);
}

void CSetupFoldersPage::ReadValues() {
    values = {context.GetMyPicturesFolder(false), context.GetAlbumsFolder(false),
              context.GetSearchResultsFolder(false)};
}

void CSetupFoldersPage::UseDefaults() {
    const StartFolders usual = AskForStartFolders(*this);
    values = {usual.pictures, usual.albums, usual.results};
}

// Creates missing folders. If that fails, tells the user why and applies nothing.
bool CSetupFoldersPage::ApplyValues() {
    // All paths are checked before the first preference is set, so a failure leaves the
    // preferences as they were. An empty path is accepted. A relative one goes to
    // CheckFolderWritable even if such a folder exists.
    for (const std::string& folder : {values.pictures, values.albums, values.results}) {
        const bool isThere = path::isAbsolute(folder) && folderExists(folder);
        if (!folder.empty() && !isThere && !CheckFolderWritable(folder, *this)) return false;
    }
    if (values.pictures != shown.pictures) context.SetMyPicturesFolder(values.pictures);
    if (values.albums != shown.albums) context.SetAlbumsFolder(values.albums);
    if (values.results != shown.results) context.SetSearchResultsFolder(values.results);
    return true;
}
