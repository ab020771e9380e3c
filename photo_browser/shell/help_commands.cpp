// Commands that are available in all windows of the program.
#include "KPX5Res_main_frame_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/shell/about_dialog.h"
#include "photo_browser/shell/kpx_app.h"
#include "platform/base/file.h"
#include "platform/shell/associations.h"

namespace {
// Read from the settings at each call, so a new path works without a restart.
std::string helpPath() { return SettingsReadString("Settings", "HelpPath"); }

void openHelp(CKpxApp& program) {
    if (const auto opened = openFiles({helpPath()}); !opened) AppMessageBox(*program.mainWindow, opened.error().text);
}

// Nothing calls this object by name: CKpxApp::GetMessageMap() collects the commands of its family
// with GetAll(). The command can run only while the help file exists.
const CommandFamily<CKpxApp> helpCommands{
    {.id = KPX5Res_ids::HelpContents, .run = openHelp, .canRun = [](CKpxApp&) { return fileExists(helpPath()); }},
};

const CommandFamily<CMainFrame> aboutCommands{{.id = KPX5Res_ids::ShowAbout, .run = [](CMainFrame& frame) {
                                                   // Lasts until the dialog has closed. Meanwhile the
                                                   // frame refuses to close, as kpx_app_tests.cpp
                                                   // checks.
                                                   const ModalScope modal(frame);
                                                   CAboutDialog(frame).DoModal();
                                               }}};
} // namespace
