// The browser's command that prints the selected pictures on pages, or all pictures if none is selected.
#include "KPX5Res_browser_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/layouts/publish_sheet.h"

namespace {
// The same test picks the files to print, the files left out and whether the command can run, so
// the three agree.
bool canBePlaced(KpxFolder folder, KpxItem item, const KpxItemInfo&) {
    const int type = KpxFolderGetImageType(folder, item);
    return type == KpxBitmap || type == KpxDrawing;
}

const CommandFamily<CBrowserWnd> printCommands{
    {.id = KPX5Res_ids::PrintPictures,
     .run =
         [](CBrowserWnd& browser) {
             const std::vector<std::string> files = PictureFiles(browser, PicturesOf::SelectionOrAll, canBePlaced);
             // Selected files that fail the test aren't dropped silently: the wizard gets them as
             // a list of its own.
             const std::vector<std::string> leftOut = OtherSelectedFiles(browser, canBePlaced, Unused::All);
             // If the answer is no, the command ends before a wizard is made.
             if (!MayGoWithoutChanges(browser, files)) return;
             CPublishSheet wizard(browser, files, browser.GetContext(), GetApplicationState().cache);
             wizard.leftOut = leftOut;
             wizard.Run();
         },
     .canRun = [](CBrowserWnd& browser) { return HasPictureFile(browser, PicturesOf::SelectionOrAll, canBePlaced); }},
};
} // namespace
