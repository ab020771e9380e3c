#include "photo_browser/acquisition/device_import.h"

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_import_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/acquisition/device_import_dialog.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/browser/browser_wnd.h"
#include "platform/base/file.h"

namespace ids = KPX5Res_ids;
using From = CDeviceImportDlg::From;

namespace {
bool isOpen = false; // allows only one dialog at a time, since a card can be inserted while it is open

void runImport(HWND owner, CAppContext& context, const std::string& source, const std::string& target, From from) {
    if (std::exchange(isOpen, true)) return;
    const WorkScope modal(owner);
    CDeviceImportDlg(owner, context, source, target, from).DoModal();
    isOpen = false;
}

int askForCard(HWND owner) {
    const ModalScope modal(owner);
    return ShowMessage(owner, GetAppText(ids::NoCard), GetAppText(ids::ImportTitle), MessageSign::None,
                       {{IDRETRY, GetAppText(ids::LookAgain)},
                        {IDIGNORE, GetAppText(ids::ChooseFolderInstead)},
                        {IDCANCEL, GetAppText(ids::NoImport)}},
                       IDRETRY, IDCANCEL);
}

const CommandFamily<CBrowserWnd> importCommands{
    {.id = ids::ImportPictures, .run = [](CBrowserWnd& browser) {
         browser.SelectWhatComes([&] { ImportPictures(browser, browser.GetContext(), browser.GetFolderPath()); });
     }}};
} // namespace

// An inserted card has priority over the last used folder.
void ImportPictures(HWND owner, CAppContext& context, const std::string& target) {
    for (;;) {
        if (const std::string card = FindCard(); !card.empty())
            return runImport(owner, context, card, target, From::Volume);
        std::string folder = SettingsReadString("History\\DiskDeviceSourceFolders", "0");
        if (!folder.empty() && folderExists(folder)) return runImport(owner, context, folder, target, From::Folder);
        const int answer = askForCard(owner);
        if (answer == IDCANCEL) return;
        if (answer == IDIGNORE && BrowseForFolder(owner, ids::ChooseImportSource, folder))
            return runImport(owner, context, folder, target, From::Folder);
    }
}

void ImportFromVolume(const std::string& volume, const std::string& target) {
    MainFrameServices* const frame = GetMainFrame();
    if (frame) runImport(frame->FrameWindow(), frame->GetContext(), volume, target, From::NewVolume);
}
