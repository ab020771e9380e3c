/*
 * Checks that CAppContext records changes, saves preferences, tells panes and restores folders.
 * The fixture gives each test its own context, a frame window and empty browser panes, so no test
 * depends on another. Notifications are observed from outside, with a hook on sent messages, and
 * message boxes are read and closed by a task queued beforehand.
 */
#include <gmock/gmock.h>

#include "interface/own_messages.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/empty_panes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_program.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/desktop/memory_host.h"
#include "platform/windows/test_window.h"

namespace {
// Members are destroyed in reverse order, so the panes go first, while the context and their
// parent frame still exist.
struct Context : testing::Test {
    TestProgram program;
    TestWindow frame{"frame", {0, 0, 400, 300}};
    CAppContext context;

    // Test panes get messages through their window.
    std::vector<std::unique_ptr<Pane>> panes;
    // The pane stays owned by `panes` even after RemoveBrowser(), so tests may go on using the
    // returned pointer.
    BrowserPane* addBrowser() {
        panes.push_back(CreateEmptyPane(PaneKind::Browser, frame));
        auto* pane = dynamic_cast<BrowserPane*>(panes.back().get());
        context.AddBrowser(pane);
        return pane;
    }
};
} // namespace

// The cases share one context and run in order, so each starts from the values left by those
// before it: SetDisplayAllFiles(1) matches the default and reports nothing, then 2 differs from 1
// and reports ChangedFormats.
TEST_F(Context, OnlyRealChangesAreTold) {
    struct Case {
        std::function<void()> set;
        uint32_t changes;
    };
    const Case cases[] = {
        {[&] { context.SetEnableHilite(2); }, 0}, // counts the same as 1
        {[&] { context.SetEnableHilite(0); }, ChangedHilite},
        {[&] { context.SetDisplayAllFiles(1); }, 0},
        {[&] { context.SetDisplayAllFiles(2); }, ChangedFormats},
        {[&] { context.SetDisplayOption(2, 0); }, ChangedFormats},
        {[&] { EXPECT_EQ(context.SetFormatShown("JPG", 1), 1); }, 0},
        {[&] { EXPECT_EQ(context.SetFormatShown("JPG", 0), 1); }, ChangedFormats},
        {[&] { EXPECT_EQ(context.SetFormatShown("no format", 0), 0); }, 0},
        {[&] { context.SetSkin(context.GetSkin()); }, ChangedSkin},
        {[&] { context.SetEditorBkColor(0x808080); }, 0},
        {[&] { context.SetTransformTrim(1); }, 0},
    };
    for (const Case& each : cases) {
        // Setters only add flags, so without this a case would also see those of earlier cases.
        context.ClearChanges();
        each.set();
        EXPECT_EQ(context.GetChanges(), each.changes) << &each - cases;
    }
}

TEST_F(Context, SavesWhatWasChangedHereAndNothingElse) {
    context.LoadPreferences();
    EXPECT_EQ(context.GetThumbnailSize(), 3);
    context.SetThumbSkin(0);
    // These writes bypass the context, whose values and `stored` still agree on both settings.
    // SavePreferences() therefore writes neither of them, and the numbers 5 and 9 survive until
    // the next load.
    SettingsWriteInt("Preferences\\Editor", "EditorImageMode", 5); // as another program would do
    SettingsWriteInt("Preferences\\General", "ThumbnailSize", 9);
    context.SavePreferences();
    context.LoadPreferences();
    EXPECT_EQ(context.GetThumbSkin(), 0);
    EXPECT_EQ(context.GetEditorImageMode(), 5);
    EXPECT_EQ(context.GetThumbnailSize(), 5); // limited to the allowed range
}

// The first browser closes itself and the second while it handles the message. The second must
// then be skipped, but the third must still be told.
TEST_F(Context, PanesMayCloseWhileTheyAreTold) {
    BrowserPane *first = addBrowser(), *second = addBrowser(), *third = addBrowser();
    std::vector<HWND> told;
    const HHOOK hook = SetCallWindowHook([&](HWND window, UINT message, WPARAM, LPARAM) {
        if (message != MSG_CONTEXT_CHANGED) return;
        EXPECT_EQ(context.GetChanges(), ChangedAllButSkin);
        told.push_back(window);
        if (window != first->PaneWindow()) return;
        context.RemoveBrowser(first);
        context.RemoveBrowser(second);
    });
    // Taken before the broadcast; the second window is left out because its pane is removed before
    // its turn.
    const std::vector<HWND> expected{first->PaneWindow(), third->PaneWindow()};
    context.BroadcastAll();
    UnhookWindowsHook(hook);
    EXPECT_EQ(told, expected);
    EXPECT_EQ(context.GetChanges(), 0u);
    EXPECT_EQ(context.GetActiveBrowser(), third);
}

// The first browser added becomes active and later ones don't replace it. Removing the second
// leaves the first and third, of which the third is last in the list.
TEST_F(Context, TheNewestPaneFollowsTheActiveOne) {
    BrowserPane *first = addBrowser(), *second = addBrowser(), *third = addBrowser();
    EXPECT_EQ(context.GetActiveBrowser(), first);
    context.SetActiveBrowser(second, nullptr);
    context.RemoveBrowser(second);
    EXPECT_EQ(context.GetActiveBrowser(), third);
    context.SetActiveBrowser(second, nullptr); // this browser is closed already
    EXPECT_EQ(context.GetActiveBrowser(), third);
}

TEST_F(Context, MissingFoldersAreMadeAgainUnlessTheirDiskIsMissing) {
    const TestFolder disk;
    const std::string pictures = disk.path + "/pictures", albums = "/media/unplugged/albums",
                      results = disk.path + "/results";
    context.SetMyPicturesFolder(pictures);
    context.SetAlbumsFolder(albums);
    context.SetSearchResultsFolder(results);
    std::string told;
    // Must be queued before the call that shows the message. The lambda returns true so that the
    // enumeration goes on to the next control.
    const auto close = [&] {
        EnumChildWindows(GetActiveWindow(), [&](HWND control) { return told += GetWindowText(control), true; });
        memoryHost().press(VK_RETURN);
    };
    memoryHost().later(close);
    EXPECT_EQ(context.GetSearchResultsFolder(true), results);
    EXPECT_THAT(told, testing::HasSubstr("made again:\n" + pictures + "\n" + results));
    EXPECT_EQ(told.find(albums), std::string::npos);
    EXPECT_TRUE(folderExists(pictures) && folderExists(results));

    // Pictures and results exist by now, so nothing is recreated and only the message about the
    // albums appears; one queued close is enough.
    told.clear();
    memoryHost().later(close);
    EXPECT_EQ(context.GetAlbumsFolder(true), "");
    EXPECT_THAT(told, testing::HasSubstr(albums + " no longer exists"));
    EXPECT_FALSE(folderExists(albums)) << "it would hide behind the disk";
}
