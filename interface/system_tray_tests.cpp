/*
 * Plays mouse messages to a tray icon with a real menu and checks which command the main window
 * gets, as "id:0" in takeHeard(). The main window has to be set before, since the tray ignores the
 * mouse without one.
 */
#include "interface/system_tray.h"

#include "KPX5Res_main_frame_ids.h"
#include "interface/own_messages.h"
#include "interface/test_ground.h"
#include "platform/windows/resources.h"
#include "platform/windows/theme.h"

namespace {

TEST(SystemTray, RunsItsMenuAndItsDefaultCommand) {
    using namespace KPX5Res_ids;
    CWinApp app;
    ControlGround frame;
    SetResourceModule(LoadResourceLibrary("KPX5Res"));
    app.mainWindow = &frame;
    CSystemTray tray;
    const Owned<HICON> icon = CreateIcon(createPixels({16, 16, 32, true}));
    // No owner, so the messages sent to the tray itself are handled. CaptionMenu is both the
    // icon's id and that of its menu.
    ASSERT_TRUE(tray.Create(nullptr, MSG_TRAY_ICON, "Capture", icon, CaptionMenu));
    takeHeard();
    SendMessage(tray, MSG_TRAY_ICON, CaptionMenu, WM_LBUTTONDBLCLK);
    // No default has been set, so the item at position 0 runs.
    EXPECT_EQ(takeHeard(), std::to_string(ToggleTree) + ":0");
    EXPECT_TRUE(tray.SetDefaultItem(ToggleViewer, false));
    EXPECT_EQ(tray.OnTrayNotification(CaptionMenu, WM_LBUTTONDBLCLK), 1);
    EXPECT_EQ(tray.OnTrayNotification(7, WM_LBUTTONDBLCLK), 0) << "another icon's";
    EXPECT_EQ(takeHeard(), std::to_string(ToggleViewer) + ":0");

    // The keys are scheduled before the menu opens, as it doesn't return until it is closed.
    memoryHost().later([] { memoryHost().press(VK_DOWN); });
    memoryHost().later([] { memoryHost().press(VK_RETURN); });
    tray.OnTrayNotification(CaptionMenu, WM_RBUTTONUP);
    // The menu's command is posted, so it arrives only when messages are handled.
    memoryHost().pump();
    // Down and Return choose the first item, although the default is now another one.
    EXPECT_EQ(takeHeard(), std::to_string(ToggleTree) + ":0");

    EXPECT_FALSE(tray.AddIcon()) << "it is there";
    EXPECT_TRUE(tray.HideIcon());
    EXPECT_TRUE(tray.AddIcon());
}
} // namespace
