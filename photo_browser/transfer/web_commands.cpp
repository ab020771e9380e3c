// The browser's command that fetches pictures from the web.
#include "KPX5Res_browser_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/transfer/web_download_dialog.h"

namespace {
const CommandFamily<CBrowserWnd> webCommands{
    {.id = KPX5Res_ids::DownloadPictures,
     .run = [](CBrowserWnd& browser) { DownloadPictures(browser, browser.GetFolderPath()); },
     .canRun = [](CBrowserWnd& browser) { return !browser.GetFolderPath().empty(); }},
};
} // namespace
