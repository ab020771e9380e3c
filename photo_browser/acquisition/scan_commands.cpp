// The browser's command that scans pictures into a folder.
#include <cerrno>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_screen_capture_ids.h"
#include "imaging/core/image_sources.h"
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
#include "platform/base/memory_block.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/work_queue.h"
#include "platform/windows/format_text.h"

namespace {
// Where the pages of one command go.
struct ScannedFiles {
    const std::string folder, prefix;
    const SaveFormat format;
    const int quality;
    int number = 1;         // the worker's
    bool hasFailed = false; // the main thread's

    Result<void> Save(HGLOBAL page) {
        const OwnedImage image(KBLCreateImageFromGlobal(page));
        GlobalFree(page);
        for (;; ++number) {
            const std::string path = path::join(folder, NumberedName(prefix, number, 3) + format.extension);
            const auto saved = SaveNewFile(path, [&] {
                return image &&
                       KBLSaveImageEx(image.get(), path.c_str(), format.id, int(format.flags), quality, nullptr);
            });
            if (saved) return {};
            if (saved.error().code != EEXIST) return Error{saved.error().code, path};
        }
    }
};

// Written in the background, one after the other, while others come.
class ScannedFile : public Job {
public:
    ScannedFile(std::shared_ptr<ScannedFiles> files, HGLOBAL page)
        : files(std::move(files))
        , page(page) {}
    void work() override { saved = files->Save(page); }
    void deliver() override {
        if (saved || std::exchange(files->hasFailed, true)) return; // one message for one cause
        const MainFrameServices* const frame = GetMainFrame();
        AppMessageBox(frame ? frame->FrameWindow() : nullptr,
                      formatText(GetAppText(KPX5Res_ids::CaptureNotSaved), {displayText(saved.error().text)}));
    }
    void drop() override { work(); } // the program ends, and the paper may be gone

private:
    const std::shared_ptr<ScannedFiles> files;
    const HGLOBAL page;
    Result<void> saved;
};

void scanIntoFolder(CBrowserWnd& browser) {
    auto session = CScanSession::Open(browser);
    if (!session) return;
    const ModalScope modal(browser);
    CScanFolderDialog dialog(browser, session->GetSources(), browser.GetFolderPath());
    if (dialog.DoModal() != IDOK) return;
    const std::shared_ptr<ScannedFiles> files(
        new ScannedFiles{dialog.folder, dialog.prefix, dialog.format, dialog.quality});
    CScanSession::Start(std::move(session), dialog.source, -1, [files](HGLOBAL page) {
        static WorkQueue& writing = WorkQueue::lasting("scanned files", 1);
        writing.add(std::make_unique<ScannedFile>(files, page));
    });
}

const CommandFamily<CBrowserWnd> scanCommands{
    {.id = KPX5Res_ids::ScanPictures,
     .run = scanIntoFolder,
     .canRun = [](CBrowserWnd&) { return !TwainAcquireActive; }},
};
} // namespace
