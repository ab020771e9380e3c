// The browser's command that starts capturing the screen, and the command of the notification icon that ends it.
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_screen_capture_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/acquisition/capture_dialogs.h"
#include "photo_browser/acquisition/screen_capture.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/folder_for_new_pictures.h"
#include "photo_browser/shell/main_frame.h"

namespace {
// Does nothing if no capture is active, so a late click on the icon's command is harmless.
void stopCapturing() {
    if (CScreenCapture* const capture = CScreenCapture::GetActive()) capture->StopHotKey();
}

void captureScreen(CBrowserWnd& browser) {
    // Declared outside the block because the dialog is destroyed at its end, while
    // CScreenCapture::Start() still needs the options.
    CaptureSettings settings;
    {
        const ModalScope modal(browser);
        if (CScreenCapture::GetActive()) {
            CCaptureRunningDlg question(browser);
            if (question.DoModal() != IDOK) return;
            stopCapturing();
            // The running capture has already been stopped here. If the user then cancels the
            // options dialog, it isn't resumed, since only the last statement of this function
            // starts one.
            if (!question.wantsSettings) return;
        }
        CScreenCaptureDlg dialog(browser, FolderForNewPictures(browser));
        if (dialog.DoModal() != IDOK) return;
        settings = dialog.settings;
    }
    if (const MainFrameServices* const frame = GetMainFrame()) CScreenCapture::Start(frame->FrameWindow(), settings);
}

const CommandFamily<CBrowserWnd> captureCommands{{.id = KPX5Res_ids::CaptureScreen, .run = captureScreen}};
// The handler ignores its frame, since stopCapturing() finds the active capture by itself.
const CommandFamily<CMainFrame> trayCommands{
    {.id = KPX5Res_ids::StopCapturing, .run = [](CMainFrame&) { stopCapturing(); }}};
} // namespace
