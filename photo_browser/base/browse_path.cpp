/*
 * Tests a path before showing it, so that a failure is explained to the user and leaves the
 * browser where it was. Folders and files then take different routes through BrowserPane.
 */
#include "photo_browser/base/browse_path.h"

#include "KPX5Res_program_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

std::string GetReasonAgainst(const std::string& path) {
    // Comes first, so that such a path gets its own message instead of being reported as not
    // found.
    if (isOutOfReach(path)) return formatText(GetAppText(KPX5Res_ids::DiskSilent), {displayText(path)});
    constexpr const char* noName = "/"; // matches no file, so the listing only checks that the folder is readable
    if (folderExists(path) ? bool(listFolder(path, noName)) : fileExists(path)) return {};
    const UINT reason = folderExists(path) ? KPX5Res_ids::FolderNotReadable : KPX5Res_ids::PathNotFound;
    return formatText(GetAppText(reason), {displayText(path)});
}

bool BrowseTo(BrowserPane& browser, const std::string& path) {
    if (const std::string reason = GetReasonAgainst(path); !reason.empty()) {
        AppMessageBox(browser.PaneWindow(), reason);
        return false;
    }
    if (folderExists(path)) return browser.OpenPath(path, {}, true);
    const std::string folder = path::parent(path);
    // If the browser already shows /a, then /a/b.jpg only needs the focus moved and the folder
    // isn't opened again.
    if (path::sameFile(browser.GetFolderPath(), folder)) return browser.FocusFile(path);
    return browser.OpenPath(folder, path::fileName(path), true);
}
