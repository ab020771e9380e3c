// The browser's command that makes a web gallery of the selected pictures, or of all pictures if none is selected.
#include "KPX5Res_browser_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/publishing/html_publish_dlg.h"
#include "photo_browser/shell/missing_component_dialog.h"

namespace {
// The same test picks the files, finds what is left out and decides in canRun whether the command
// is available, so the three must go on sharing it.
bool isBitmap(KpxFolder folder, KpxItem item, const KpxItemInfo&) {
    return KpxFolderGetImageType(folder, item) == KpxBitmap;
}

void makeWebGallery(CBrowserWnd& browser) {
    if (!HasFilterSupport(browser, browser.GetContext())) return;
    const std::vector<std::string> files = PictureFiles(browser, PicturesOf::SelectionOrAll, isBitmap);
    const std::vector<std::string> leftOut = OtherSelectedFiles(browser, isBitmap, Unused::All);
    if (!MayGoWithoutChanges(browser, files)) return;
    // Declared before the wizard, so it's destroyed after it and covers the dialog's whole life;
    // the early returns above leave before it begins.
    const ModalScope modal(browser);
    CHtmlPublishDlg wizard(browser, files, GetApplicationState().cache);
    // Has to be set before DoModal(), which returns only when the wizard has closed.
    wizard.leftOut = leftOut;
    wizard.DoModal();
}

const CommandFamily<CBrowserWnd> galleryCommands{
    {.id = KPX5Res_ids::MakeWebGallery,
     .run = makeWebGallery,
     .canRun = [](CBrowserWnd& browser) { return HasPictureFile(browser, PicturesOf::SelectionOrAll, isBitmap); }},
};
} // namespace
