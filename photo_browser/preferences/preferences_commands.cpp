/*
 * Provides the command that shows the preferences: it opens the dialog at the stored page, saves
 * the preferences however the dialog was closed, and then calls the frame's preferencesClosed if
 * that is set.
 */
#include "KPX5Res_main_frame_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/preferences/setup_sheet.h"
#include "photo_browser/shell/main_frame.h"

namespace {
void showPreferences(CMainFrame& frame) {
    const ModalScope modal(frame);
    // The default is 0, and 0 to 5 are the places of the six pages.
    const int page = SettingsReadInt("Preferences", "PreferencesActPage", 0, 0, 5);
    WriteSettings(frame, [&] {
        CSetupSheet(GetAppText(KPX5Res_ids::PreferencesTitle), frame, page, frame.GetContext()).DoModal();
        frame.GetContext().SavePreferences(); // saved immediately, so that the user is told if the disk is full
    });
    if (frame.preferencesClosed) frame.preferencesClosed();
}

const CommandFamily<CMainFrame> preferencesCommands{{.id = KPX5Res_ids::ShowPreferences, .run = showPreferences}};
} // namespace
