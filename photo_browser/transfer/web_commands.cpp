// The browser's command that downloads pictures from the web.
#include "KPX5Res_browser_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/folder_for_new_pictures.h"
#include "photo_browser/shell/missing_component_dialog.h"
#include "photo_browser/transfer/web_download_dialog.h"

namespace {
void downloadHere(CBrowserWnd& browser) {
    if (HasFilterSupport(browser, browser.GetContext())) DownloadPictures(browser, FolderForNewPictures(browser));
}

const CommandFamily<CBrowserWnd> webCommands{
    {.id = KPX5Res_ids::DownloadPictures,
     .run = downloadHere,
     .canRun = [](CBrowserWnd& browser) { return !browser.GetFolderPath().empty(); }},
};
} // namespace
