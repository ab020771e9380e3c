// Handles the first start of the program and the arrival of devices.
#include <mutex>

#include "browser_core/utilities.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/file_associations.h"
#include "photo_browser/base/former_keys.h"
#include "photo_browser/shell/main_frame.h"
#include "photo_browser/shell/start_folders.h"
#include "platform/base/events.h"
#include "platform/base/file.h"
#include "platform/base/may_write.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/shell/volumes.h"
#include "platform/windows/modal_loop.h"

void CMainFrame::RegisterShellExtensionOnce() {
    if (context.GetMyPicturesFolder(false).empty() && !IsShellHookRegistered()) RegisterShellHook();
}

void CMainFrame::ChooseStartFolder(bool force) {
    if (!force && !context.GetMyPicturesFolder(false).empty()) return;
    auto [pictures, albums, results] = AskForStartFolders(*this);
    const auto make = [](const std::string& folder) {
        if (!folderExists(folder)) KpxUtilCreateDirectoryRecursive(GetApplicationState().cache, folder.c_str());
        return folderExists(folder) && mayWrite(folder);
    };
    make(pictures);
    for (std::string* const folder : {&albums, &results}) {
        // The parent of a home folder or a disk usually isn't writable, and the pictures can be on a read-only disk.
        const std::string name = path::fileName(*folder);
        for (const std::string& place : {path::parent(*folder), pictures, homeFolder()}) {
            *folder = path::join(place, name);
            if (make(*folder)) break;
        }
    }
    context.SetMyPicturesFolder(pictures);
    context.SetAlbumsFolder(albums);
    context.SetSearchResultsFolder(results);
    context.SavePreferences(); // saved immediately, so that the question isn't repeated after a crash

    BrowserPane* browser = context.GetActiveBrowser();
    const bool isNowhere = browser && browser->GetFolderPath().empty(); // the program was started without a path
    if (!force && isNowhere) browser->OpenPath(pictures, {}, true);
}

// Ignored while a dialog is open, since the import would block it. The user can still start the import by command.
// Disks without the folder of cameras may hold a backup, which "Move" would empty.
void CMainFrame::OnDeviceArrival(const std::string& volume) {
    if (!context.GetDeviceChangeNotify() || IsAnythingModal() || !importFromDevice) return;
    if (isOutOfReach(volume) || path::findInFolder(volume, "DCIM").empty()) return;
    NamedMutex import(importLock); // other running instances are notified as well, but only one may offer the import
    if (!import.lock(0)) return;
    const std::lock_guard held(import, std::adopt_lock);
    const auto* browserNode = context.GetBrowserList().GetFirst();
    SetForegroundWindow(*this);
    if (!browserNode) return importFromDevice(volume, {});
    const FormerKeys keys;
    const bool isEditing = context.GetActiveEditor() && context.GetActiveEditor()->HasKeys(); // in a docked editor
    BrowserPane& browser = *browserNode->item;
    browser.SelectWhatComes([&] { importFromDevice(volume, browser.GetFolderPath()); });
    // SelectWhatComes() has given the keys to the browser if there are new pictures. Ctrl+R, meant for the picture in
    // the editor, would turn these files. A floating browser stays in front to show them.
    if (isEditing && GetActiveWindow() == *this) keys.Return();
}
