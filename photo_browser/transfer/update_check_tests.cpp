/*
 * Tests the update check from the stored settings up to the dialogs. The first two tests call the
 * functions directly, with fixed dates and with announcement files written to a test folder. The
 * other two open real dialogs, one against local servers that answer in different ways, the other
 * with simulated input. The update address is a stored setting that the tests share, so those that
 * set it empty it at the end.
 */
#include "photo_browser/transfer/update_check.h"

#include <fmt/format.h>

#include "KPX5Res_updates_ids.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/shell/update_reminder.h"
#include "photo_browser/transfer/test_dialog.h"
#include "photo_browser/transfer/test_web_server.h"
#include "photo_browser/transfer/update_dialogs.h"
#include "platform/base/replace_file.h"

using namespace KPX5Res_ids;

namespace {
// Builds a server file with CRLF line ends. The default signature is in lower case, so the cases
// that use it also check that case doesn't matter.
std::string announced(const std::string& section, const std::string& version,
                      const std::string& signature = "kavex pictorium 5") {
    // Numbers that the version text lacks stay 0.
    int numbers[4] = {};
    std::sscanf(version.c_str(), "%d.%d.%d.%d", &numbers[0], &numbers[1], &numbers[2], &numbers[3]);
    return fmt::format(
        "[{}]\r\nsignature={}\r\nmajorversion={}\r\nminorversion={}\r\nmajorbuild={}\r\nminorbuild={}\r\n", section,
        signature, numbers[0], numbers[1], numbers[2], numbers[3]);
}

using UpdateDialogs = DialogTest;
} // namespace

TEST(UpdateCheck, IsDueAfterSomeDays) {
    const SYSTEMTIME today{.wYear = 2026, .wMonth = 3, .wDay = 31, .wHour = 1};
    // From March 1 to March 31 are exactly 30 days, which is enough; from March 2 it is one day
    // too few.
    EXPECT_TRUE(CheckUpdateInterval(today, 1, 3, 2026, 30));
    EXPECT_FALSE(CheckUpdateInterval(today, 2, 3, 2026, 30));
    // An interval of 0 is never due, even after six years.
    EXPECT_FALSE(CheckUpdateInterval(today, 2, 3, 2020, 0));
    EXPECT_FALSE(IsUpdateReminderDue()); // no address was entered
    // Both spellings give the same address: spaces are removed, and a missing scheme or final
    // slash is added. StartUpdateCheck relies on that slash when it appends the file name.
    for (const char* typed : {" http://updates.example/kpx5 ", "updates.example/kpx5/"}) {
        SetUpdateAddress(typed);
        EXPECT_EQ(GetUpdateAddress(), "http://updates.example/kpx5/");
    }
    EXPECT_FALSE(IsUpdateReminderDue()); // the interval has just begun
    // Moves the last check back to January 1, 2020, far beyond either interval.
    SettingsWriteInt(updateSection, "LastDay", 1);
    SettingsWriteInt(updateSection, "LastMonth", 1);
    SettingsWriteInt(updateSection, "LastYear", 2020);
    EXPECT_TRUE(IsUpdateReminderDue());
    SetUpdateAddress("");
}

TEST(UpdateCheck, BelievesOnlyWholeAnnouncements) {
    using enum UpdateAnswer::Kind;
    const TestFolder folder;
    // Has a valid signature and a higher version, but no carriage returns. The last case expects
    // that such a file isn't accepted.
    const std::string lineFeeds = "[kpx5_us]\nsignature=Kavex Pictorium 5\nmajorversion=9\n";
    struct Case {
        std::string text, language;
        UpdateAnswer::Kind kind;
    };
    for (const Case& each :
         std::initializer_list<Case>{{announced("kpx5_us", "5.0.3200.5"), "us", Newer},
                                     {announced("kpx5_us", "5.0.3201.0"), "us", Newer},
                                     {announced("kpx5_us", "5.1.0.0"), "us", Newer},
                                     {announced("kpx5_us", "6.0.0.0"), "us", Newer},
                                     {announced("kpx5_us", "5.0.3200.4"), "us", UpToDate},
                                     {announced("kpx5_us", "4.9.9999.9"), "us", UpToDate},
                                     {announced("kpx5_us", "6.0.0.0", "another"), "us", NotChecked},
                                     {announced("kpx5_us", "6.0.0.0"), "de", NotChecked},
                                     {announced("kpx5_cz", "6.0.0.0"), "cz", Newer},
                                     {announced("kpx5_cz", "6.0.0.0") + announced("kpx5", "5.0.0.0"), "cz", UpToDate},
                                     {"[kpx5_us]\r\nsignature=Kavex Pictorium 5\r\n", "us", NotChecked},
                                     {"<html>Log in first</html>", "us", NotChecked},
                                     {lineFeeds, "us", NotChecked}}) {
        ASSERT_TRUE(replaceFile(folder.path + "/version.txt", each.text));
        EXPECT_EQ(ReadVersionFile(folder.path + "/version.txt", each.language).kind, each.kind) << each.text;
    }
    EXPECT_EQ(UpdatePageAddress("http://h/", "us", true, true),
              "http://h/update.asp?lang=US&xferclient=FSFL&majorver=5&minorver=0&majorbuild=3200&minorbuild=4");
    EXPECT_EQ(UpdatePageAddress("http://h/", "de", false, false).find("xferclient"), std::string::npos);
}

TEST_F(UpdateDialogs, TheDialogTellsWhatItKnows) {
    // The second server sends an incomplete body. The dialog must report no answer then, even
    // though the announcement's beginning may have arrived.
    const std::string announcement = announced("kpx5_us", "5.0.3200.5");
    const TestWebServer newer({{"/version.txt", {announcement, "text/plain"}}}),
        cut({{"/version.txt", {.body = announcement, .type = "text/plain", .missingBytes = 9}}});
    // Reads the request but sends no reply, so the dialog stays in its waiting state until it is
    // destroyed. This also covers closing the dialog during a running check.
    const TestPeer silent([](const Socket& caller, TestPeer&) { TestPeer::read(caller); });
    struct Case {
        std::string address, result;
        bool hasPage;
    };
    for (const Case& each : std::initializer_list<Case>{
             {"", "Not checked", false},
             {newer.url("/"), "There is a newer version: 5.0.3200.5", true},
             {newer.url("/none"), "No answer", false},
             {cut.url("/"), "No answer", false},
             {"http://127.0.0.1:" + std::to_string(silent.port()), "Looking for a newer version...", false},
         }) {
        SetUpdateAddress(each.address);
        CUpdateCheckDialog dialog(ground);
        dialog.Create(ground);
        // The fixture's helpers text() and control() look in this window.
        window = dialog;
        EXPECT_TRUE(waitUntil([&] { return text(UpdateResult) == each.result; })) << text(UpdateResult);
        EXPECT_EQ(bool(GetWindowLong(control(UpdatePage), GWL_STYLE) & WS_VISIBLE), each.hasPage);
        DestroyWindow(dialog);
    }
    SetUpdateAddress("");
}

TEST_F(UpdateDialogs, TheReminderRemembers) {
    desktop.later([&] { desktop.press(VK_DOWN); }); // selects the next interval
    // Posted rather than sent, since the command opens a nested modal dialog: SendMessage would
    // return only after that dialog had closed, and this step would block.
    desktop.later([&] { PostMessage(GetForegroundWindow(), WM_COMMAND, UpdateSettings); });
    desktop.later([&] {
        const HWND connection = GetForegroundWindow();
        SetDlgItemText(connection, UpdateAddress, "http://updates.example");
        SendMessage(GetDlgItem(connection, UpdateProxy), BM_CLICK);
        desktop.press(VK_RETURN);
    });
    // The Return key in the previous step closed the connection settings; this one confirms the
    // reminder below them.
    desktop.later([&] { desktop.press(VK_RETURN); });
    EXPECT_EQ(CUpdateReminderDialog(ground).DoModal(), IDOK);
    // The arrow key moved the choice from 30 to 90 days, and the dialog stored it at once.
    EXPECT_EQ(SettingsReadInt(updateSection, "ReminderInterval", 0), 90);
    EXPECT_EQ(GetUpdateAddress(), "http://updates.example/");
    // Only the proxy button was clicked, so host and port come from the defaults shown in the
    // dialog.
    EXPECT_EQ(LoadUpdateWay().proxy, "localhost:3128");
    SetUpdateAddress("");
}
