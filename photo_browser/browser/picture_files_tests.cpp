#include "KPX5Res_browser_ids.h"
#include "KPX5Res_filters_ids.h"
#include "Platform_pictures_ids.h"
#include "photo_browser/browser/test_browser.h"
#include "platform/base/replace_file.h"
#include "platform/windows/dialogs/dialog.h"

namespace ids = KPX5Res_ids;

namespace {
struct PictureFilesTest : Browser {
    // Tried until the dialog is there: the pictures are changed on other threads.
    void whenThere(int control, const std::function<void()>& action) {
        desktop.later([=, this] {
            if (GetDlgItem(GetActiveWindow(), control)) return action();
            Sleep(1);
            whenThere(control, action);
        });
    }
};

TEST_F(PictureFilesTest, NamesWhatWasSelectedAndCantBeChanged) {
    ASSERT_TRUE(replaceFile(place + "/film.avi", "no film"));
    const auto isSeen = [&] {
        const KpxItem film = browser.FindItemByDisplayName("film.avi");
        const BrowserItem* const record = film ? GetBrowserItem(browser.GetFolder(), film) : nullptr;
        return record && record->cell;
    };
    ASSERT_TRUE(pumpUntil(isSeen));
    for (const char* name : {"film.avi", "p11.jpg", "p12.jpg"})
        click(name, MK_CONTROL);
    ASSERT_EQ(selection().size(), 3u);
    std::string told;
    whenThere(ids::ApplyToAll, [&] {
        desktop.click(GetDlgItem(GetActiveWindow(), ids::ApplyToAll), {8, 8});
        whenThere(Platform_ids::WarningSign, [&] {
            told = GetDlgItemText(GetActiveWindow(), Platform_ids::WarningSign);
            desktop.press(VK_RETURN);
        });
    });
    SendMessage(browser, WM_COMMAND, ids::MakeNegative);
    EXPECT_EQ(told, "Can't be used here: film.avi");
}
} // namespace
