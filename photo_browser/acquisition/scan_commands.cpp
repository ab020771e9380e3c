// The browser's command that scans pictures to files in a folder.
#include <cerrno>
#include <optional>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_import_ids.h"
#include "KPX5Res_scanning_ids.h"
#include "KPX5Res_screen_capture_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "interface/modal_state.h"
#include "photo_browser/acquisition/new_pictures.h"
#include "photo_browser/acquisition/scan_folder_dialog.h"
#include "photo_browser/acquisition/scan_session.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/scanning.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/folder_for_new_pictures.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/work_queue.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/format_text.h"

namespace {
// Saves the pages of one command. Pages that can't be saved are kept until the user has chosen another folder, since
// the originals may not be available any more.
class ScannedFiles : public std::enable_shared_from_this<ScannedFiles> {
public:
    ScannedFiles(std::string folder, std::string prefix, const SaveFormat& format, int quality)
        : folder(std::move(folder))
        , prefix(std::move(prefix))
        , format(format)
        , quality(quality) {}

    void Add(OwnedImage page);
    Result<void> Save(HIMAGE page, const std::string& to); // called on the worker thread
    void OnFailed(OwnedImage page, const std::string& triedFolder, const Error& error);

private:
    std::optional<std::string> askForFolder(const std::string& path) const;

    std::string folder;
    const std::string prefix;
    const SaveFormat format;
    const int quality;
    int number = 1; // used only on the worker thread
    std::vector<OwnedImage> waiting;
    bool isAsking = false;
};

// Saves a page in the background while further ones are scanned.
class ScannedFile : public Job {
public:
    ScannedFile(std::shared_ptr<ScannedFiles> files, OwnedImage page, std::string folder)
        : files(std::move(files))
        , page(std::move(page))
        , folder(std::move(folder)) {}
    void work() override { saved = files->Save(page.get(), folder); }
    void deliver() override {
        if (!saved) files->OnFailed(std::move(page), folder, saved.error());
    }
    void drop() override { work(); } // saves the page even if the program is quitting

private:
    const std::shared_ptr<ScannedFiles> files;
    OwnedImage page;
    const std::string folder;
    Result<void> saved;
};

void ScannedFiles::Add(OwnedImage page) {
    static WorkQueue& writing = WorkQueue::lasting("scanned files", 1);
    writing.add(std::make_unique<ScannedFile>(shared_from_this(), std::move(page), folder));
}

Result<void> ScannedFiles::Save(HIMAGE page, const std::string& to) {
    for (;;) {
        const std::string path = path::join(to, NumberedName(prefix, number, 3) + format.extension);
        const auto saved = SaveNewFile(path, [&](const char* to) {
            return KBLSaveImageEx(page, to, format.id, int(format.flags), quality, nullptr);
        });
        if (!saved && saved.error().code != EEXIST) return Error{saved.error().code, path};
        ++number; // also after a success, since the user may delete that file before the next page is saved
        if (saved) return {};
    }
}

void ScannedFiles::OnFailed(OwnedImage page, const std::string& triedFolder, const Error& error) {
    if (triedFolder != folder) return Add(std::move(page));
    waiting.push_back(std::move(page));
    if (std::exchange(isAsking, true)) return; // further pages arrive while the question is open
    auto other = askForFolder(error.text);
    isAsking = false;
    std::vector<OwnedImage> pages = std::exchange(waiting, {});
    if (!other) return; // the user doesn't want these pages, but maybe later ones
    folder = std::move(*other);
    for (OwnedImage& each : pages)
        Add(std::move(each));
}

std::optional<std::string> ScannedFiles::askForFolder(const std::string& path) const {
    const MainFrameServices* const frame = GetMainFrame();
    const HWND active = GetActiveWindow(); // usually the scanner's dialog
    const HWND owner = active || !frame ? active : frame->FrameWindow();
    const ModalScope modal(owner);
    const std::string text = formatText(GetAppText(KPX5Res_ids::CaptureNotSaved), {displayText(path)});
    const auto wantsOther = [&] {
        return ShowMessage(owner, text, GetAppText(KPX5Res_ids::ScanPrefix), MessageSign::Warning,
                           {{IDRETRY, GetAppText(KPX5Res_ids::ChooseFolderInstead)},
                            {IDCANCEL, GetAppText(KPX5Res_ids::NoImport)}},
                           IDRETRY, IDCANCEL) == IDRETRY;
    };
    std::string other = folder;
    while (wantsOther())
        if (BrowseForFolder(owner, KPX5Res_ids::ChooseScanFolder, other)) return other;
    return {};
}

void scanIntoFolder(CBrowserWnd& browser) {
    auto session = CScanSession::Open(browser);
    if (!session) return;
    const ModalScope modal(browser);
    CScanFolderDialog dialog(browser, session->GetSources(), FolderForNewPictures(browser));
    if (dialog.DoModal() != IDOK) return;
    const auto files = std::make_shared<ScannedFiles>(dialog.folder, dialog.prefix, dialog.format, dialog.quality);
    CScanSession::Start(std::move(session), dialog.source, -1, [files](HGLOBAL page) {
        if (OwnedImage image = TakeScannedPage(page))
            files->Add(std::move(image));
        else
            AppMessageBoxId(GetActiveWindow(), KPX5Res_ids::NoMemoryForPage);
    });
}

const CommandFamily<CBrowserWnd> scanCommands{
    {.id = KPX5Res_ids::ScanPictures,
     .run = scanIntoFolder,
     .canRun = [](CBrowserWnd&) { return !TwainAcquireActive; }},
};
} // namespace
