// Tests of the slide show dialog.
#include <gtest/gtest.h>

#include "KPX5Res_slide_show_ids.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/shell/slide_show_dialog.h"
#include "platform/classes/test_objects.h"
#include "platform/windows/controls/combo_box.h"

namespace ids = KPX5Res_ids;

namespace {
// Must equal the section in slide_show_settings.cpp, or the tests would prepare and check other
// values.
constexpr const char* section = "Dialogs\\Slideshow";

struct SlideShowSetUp : testing::Test {
    // Clearing the section before and after each test makes it start from the defaults and leave
    // nothing to the next one.
    SlideShowSetUp() { SettingsDeleteKeyTree(section); }
    ~SlideShowSetUp() override { SettingsDeleteKeyTree(section); }
    // DoModal() returns only when the dialog has ended, so the change and the button are queued
    // beforehand and run while it is open.
    int answer(int button, const std::function<void(HWND)>& change) {
        CSlideshowDialog dialog(ground);
        desktop.later([&] {
            change(dialog);
            SendMessage(dialog, WM_COMMAND, WPARAM(button));
        });
        return dialog.DoModal();
    }

    MemoryHost& desktop = memoryHost();
    TestProgram program;
    CWinApp application;
    Ground ground;
};

TEST_F(SlideShowSetUp, KeepsTimesWithinTheirLimits) {
    // Values outside 0.1 to 60 are shown at the nearest limit, while the stored number stays: 100
    // is shown as 60.0 and is still 100 after Cancel.
    for (const auto& [stored, shown] : {std::pair{0.F, "0.1"}, {100.F, "60.0"}, {7.5F, "7.5"}}) {
        SettingsWriteFloat(section, "Time", stored);
        answer(IDCANCEL, [&](HWND dialog) { EXPECT_EQ(GetDlgItemText(dialog, ids::SlideTime), shown); });
        EXPECT_EQ(SettingsReadFloat(section, "Time", 0), stored) << "Cancel changes nothing";
    }
    answer(IDOK, [](HWND dialog) {
        // The dialog switches to the timed advance only if the time field has the focus when its
        // text changes.
        SetFocus(GetDlgItem(dialog, ids::SlideTime));
        // Selects the whole text, so that the first typed character replaces it.
        SendDlgItemMessage(dialog, ids::SlideTime, EM_SETSEL, 0, -1);
        for (const char letter : std::string_view("2.5"))
            SendDlgItemMessage(dialog, ids::SlideTime, WM_CHAR, WPARAM(letter));
        EXPECT_TRUE(IsDlgButtonChecked(dialog, ids::SlidesByTime));
        EXPECT_FALSE(IsDlgButtonChecked(dialog, ids::SlidesByHand));
    });
    EXPECT_EQ(SettingsReadFloat(section, "Time", 0), 2.5F);
}

TEST_F(SlideShowSetUp, StoresWhatIsChosen) {
    // The header is shown by default. Storing 0 makes its field start disabled, as the first check
    // expects.
    SettingsWriteDword(section, "Info", 0);
    const auto open = [this](int menu, int key) {
        // The click is posted, not sent, because the menu keeps control until an item is chosen.
        // The next queued step then presses the keys in the open menu.
        desktop.later([menu] { PostMessage(GetDlgItem(GetTopLevel(GetFocus()), menu), BM_CLICK); });
        desktop.later([this, key] {
            desktop.press(key);
            desktop.press(VK_RETURN);
        });
    };
    // Queued before the steps of open() and answer(), so it runs first and enables both captions'
    // buttons.
    desktop.later([] {
        const HWND dialog = GetTopLevel(GetFocus());
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, ids::SlideHeader)));
        SendDlgItemMessage(dialog, ids::SlideHeaderShown, BM_CLICK);
        EXPECT_TRUE(IsWindowEnabled(GetDlgItem(dialog, ids::SlideHeader)));
        SendDlgItemMessage(dialog, ids::SlideFooterShown, BM_CLICK);
        // Leaves only the inserted placeholder in the field, so the stored text is exactly
        // "{NAME}".
        SetDlgItemText(dialog, ids::SlideHeader, "");
    });
    open(ids::SlideHeaderPlaces, VK_HOME);
    open(ids::SlideFooterPlaces, VK_END); // the last item clears the text
    answer(IDOK, [&](HWND dialog) {
        SendDlgItemMessage(dialog, ids::SlidesByTime, BM_CLICK);
        SendDlgItemMessage(dialog, ids::SlidesBelow, BM_CLICK);
        SendDlgItemMessage(dialog, ids::SlideHeaderPlace, CB_SETCURSEL, 2);
    });
    // Loads the settings afresh, so the checks cover both saving and reading.
    const SlideShowSettings settings = LoadSlideShowSettings();
    EXPECT_TRUE(settings.show.header.shown);
    EXPECT_EQ(settings.show.header.text, "{NAME}");
    EXPECT_EQ(settings.show.footer.text, "");
    EXPECT_EQ(settings.show.header.place, SlideSide::Right);
    EXPECT_TRUE(settings.Takes(SlideScope::SubFolders));
    // The time wasn't changed, so this is the default of 5 seconds times 1000.
    EXPECT_EQ(settings.GetParams().advanceDelay, 5000U);
    EXPECT_EQ(SettingsReadInt(section, "Manual", 0), 1);
}
} // namespace
