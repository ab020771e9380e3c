// What the main frame does at the first start, and when a device arrives.
#include <mutex>

#include "browser_core/utilities.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/file_associations.h"
#include "photo_browser/shell/main_frame.h"
#include "photo_browser/shell/start_folders.h"
#include "platform/base/events.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/windows/modal_loop.h"

void CMainFrame::RegisterShellExtensionOnce() {
    if (context.GetMyPicturesFolder(false).empty() && !IsShellHookRegistered()) RegisterShellHook();
}

void CMainFrame::ChooseStartFolder(bool force) {
    if (!force && !context.GetMyPicturesFolder(false).empty()) return;
    auto [pictures, albums, results] = AskForStartFolders(*this);
    const auto make = [](const std::string& folder) {
        if (!folderExists(folder)) KpxUtilCreateDirectoryRecursive(GetApplicationState().cache, folder.c_str());
        return folderExists(folder);
    };
    make(pictures);
    for (std::string* const folder : {&albums, &results}) {
        if (make(*folder)) continue;
        *folder = path::join(pictures, path::fileName(*folder)); // nobody may write beside a home folder or a disk
        make(*folder);
    }
    context.SetMyPicturesFolder(pictures);
    context.SetAlbumsFolder(albums);
    context.SetSearchResultsFolder(results);
    context.SavePreferences(); // nobody wants to be asked again because the program ended badly

    BrowserPane* browser = context.GetActiveBrowser();
    const bool isNowhere = browser && browser->GetFolderPath().empty(); // the program was started without a place
    if (!force && isNowhere) browser->OpenPath(pictures, {}, true);
}

// The import would block a dialog that is open already. "Import from camera" finds the card afterwards.
void CMainFrame::OnDeviceArrival(const std::string& volume) {
    if (!context.GetDeviceChangeNotify() || IsAnythingModal() || !importFromDevice) return;
    NamedMutex import(importLock); // other running programs hear of the card, too
    if (!import.lock(0)) return;
    const std::lock_guard held(import, std::adopt_lock);
    const auto* browserNode = context.GetBrowserList().GetFirst();
    SetForegroundWindow(*this);
    importFromDevice(volume, browserNode ? browserNode->item->GetFolderPath() : std::string());
}
