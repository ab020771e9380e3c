#include "photo_browser/acquisition/device_import.h"

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_import_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/browser/browser_wnd.h"
#include "platform/base/file.h"
#include "platform/base/path.h"

namespace ids = KPX5Res_ids;
using From = CDeviceImportDlg::From;

namespace {
bool isOpen = false; // allows only one dialog at a time, since a card can be inserted while it is open

ImportedPictures runImport(HWND owner, CAppContext& context, const std::string& source, const std::string& target,
                           From from) {
    if (std::exchange(isOpen, true)) return {};
    const WorkScope modal(owner);
    CDeviceImportDlg dialog(owner, context, source, target, from);
    dialog.DoModal();
    isOpen = false;
    return dialog.GetImported();
}

int askForCard(HWND owner) {
    const ModalScope modal(owner);
    return ShowMessage(owner, GetAppText(ids::NoCard), GetAppText(ids::ImportTitle), MessageSign::None,
                       {{IDRETRY, GetAppText(ids::LookAgain)},
                        {IDIGNORE, GetAppText(ids::ChooseFolderInstead)},
                        {IDCANCEL, GetAppText(ids::NoImport)}},
                       IDRETRY, IDCANCEL);
}

// If the browser shows the card, it goes on to the folder with the copies: the user would change the pictures on the
// card, and lose that when he empties it. Selects the new ones, since many commands take all if none is selected.
void importPictures(CBrowserWnd& browser) {
    const HWND window = browser, activeBefore = GetActiveWindow();
    ImportedPictures came;
    browser.SelectWhatComes([&] { came = ImportPictures(browser, browser.GetContext(), browser.GetFolderPath()); });
    const std::string card = CardOf(came.from);
    // A floating browser may have been closed meanwhile.
    if (card.empty() || !IsWindow(window) || !LiesOn(browser.GetFolderPath(), card) || LiesOn(came.to, card)) return;
    const std::string& first = came.pictures.empty() ? came.known : came.pictures.front();
    if (!browser.OpenPath(came.to, path::fileName(first), true)) return;
    browser.SelectFiles(came.pictures);
    if (!IsUserElsewhere(activeBefore, browser)) browser.TakeKeys();
}

const CommandFamily<CBrowserWnd> importCommands{{.id = ids::ImportPictures, .run = importPictures}};
} // namespace

// An inserted card has priority over the last used folder. If there are several, the one that the browser shows is
// meant.
ImportedPictures ImportPictures(HWND owner, CAppContext& context, const std::string& target) {
    for (;;) {
        const std::string shown = CameraWith(target), card = shown.empty() ? FindCard() : shown;
        if (!card.empty()) return runImport(owner, context, card, target, From::Volume);
        std::string folder = SettingsReadString("History\\DiskDeviceSourceFolders", "0");
        if (!folder.empty() && folderExists(folder)) return runImport(owner, context, folder, target, From::Folder);
        const int answer = askForCard(owner);
        if (answer == IDCANCEL) return {};
        if (answer == IDIGNORE && BrowseForFolder(owner, ids::ChooseImportSource, folder))
            return runImport(owner, context, folder, target, From::Folder);
    }
}

void ImportFromVolume(const std::string& volume, const std::string& target) {
    MainFrameServices* const frame = GetMainFrame();
    if (frame) runImport(frame->FrameWindow(), frame->GetContext(), volume, target, From::NewVolume);
}
