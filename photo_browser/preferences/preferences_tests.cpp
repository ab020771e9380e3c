// Changes preferences as a user does, in the running program.
#include <gmock/gmock.h>

#include "KPX5Res_main_frame_ids.h"
#include "KPX5Res_preferences_ids.h"
#include "browser_core/contexts.h"
#include "browser_core/formats.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/file_associations.h"
#include "photo_browser/preferences/setup_sheet.h"
#include "photo_browser/shell/test_app.h"
#include "platform/base/file.h"
#include "platform/base/places.h"
#include "platform/base/test_folder.h"
#include "platform/base/test_silent_disk.h"
#include "platform/shell/associations.h"

namespace {
namespace ids = KPX5Res_ids;

// These numbers are written to the settings as the page to open, so their order must be that of
// the pages in the dialog.
enum SetupPlace { GeneralPlace, FormatsPlace, CachePlace, EditorPlace, FoldersPlace, FileTypesPlace };

// Drives the real dialog through queued steps. The steps find their controls through sheet and
// page, which are filled in only once the dialog is open, so a step must read them when it runs
// and not when it is made.
struct PreferencesSheet : Program {
    using Steps = std::vector<std::function<void()>>;

    // Opens the dialog with its command and runs the steps on that page. The last step must close the dialog.
    void onPage(CMainFrame& frame, SetupPlace place, const Steps& steps) {
        // The command reads this setting to decide which page it opens.
        SettingsWriteInt("Preferences", "PreferencesActPage", place);
        // Queued before the caller's steps, so that they find both windows known.
        desktop.later([this] {
            sheet = GetActiveWindow();
            page = HWND(SendMessage(sheet, PSM_GETCURRENTPAGEHWND));
        });
        for (const auto& step : steps)
            desktop.later(step);
        // Returns only after the dialog has closed, so the steps run inside this call.
        SendMessage(frame, WM_COMMAND, ids::ShowPreferences);
        // A step left over means that the dialog closed earlier than the test expected, for
        // example because a message box didn't appear.
        EXPECT_FALSE(desktop.stepsLeft());
        EXPECT_FALSE(IsWindow(sheet));
    }
    // For buttons of the dialog itself, such as OK or Apply; chosen does the same for controls on
    // the page.
    std::function<void()> pressed(int button) {
        return [this, button] { click(GetDlgItem(sheet, button)); };
    }
    std::function<void()> chosen(int control) {
        return [this, control] { click(GetDlgItem(page, control)); };
    }
    void click(HWND control) {
        // A failed assertion leaves the function, so a disabled control is reported and not
        // clicked.
        ASSERT_TRUE(IsWindowEnabled(control)) << GetDlgCtrlID(control);
        desktop.click(control, {7, 7});
    }
    void choose(int combo, int place) {
        // CB_SETCURSEL sends no notification, so the next line sends the one that a user's choice
        // would cause.
        SendDlgItemMessage(page, combo, CB_SETCURSEL, WPARAM(place));
        SendMessage(page, WM_COMMAND, MAKEWPARAM(combo, CBN_SELCHANGE), LPARAM(GetDlgItem(page, combo)));
    }
    bool isEnabled(int control) const { return IsWindowEnabled(GetDlgItem(page, control)); }
    bool canApply() const { return IsWindowEnabled(GetDlgItem(sheet, ID_APPLY_NOW)); }

    // Asks the open cache itself and not the dialog, so the tests see what really took effect.
    static KpxPreviewParams cache() {
        KpxPreviewParams params;
        KpxContextGetCacheInfo_V5(GetApplicationState().cache, &params);
        return params;
    }

    HWND sheet = nullptr, page = nullptr;
};
} // namespace

TEST_F(PreferencesSheet, AppliesWhatDiffersAndNothingElse) {
    start([&](CMainFrame& frame) {
        CAppContext& context = frame.GetContext();
        // Collects the flags of all changes that the frame is told of. The top bit is added to
        // each, so that even a message without flags leaves a trace.
        uint32_t told = 0;
        const HHOOK hook = SetCallWindowHook([&](HWND window, UINT message, WPARAM, LPARAM) {
            if (message == MSG_CONTEXT_CHANGED && window == HWND(frame)) told |= context.GetChanges() | 0x80000000;
        });
        // Pressing OK on an untouched page must not send a single message.
        for (const SetupPlace place : {GeneralPlace, FormatsPlace, CachePlace, EditorPlace, FoldersPlace})
            onPage(frame, place, {pressed(IDOK)});
        EXPECT_EQ(told, 0u);

        // Editor modes that aren't in the list stay until the user chooses another one.
        context.SetEditorImageMode(5);
        // The page shows mode 5 as place 1. OK finds the place unchanged and so doesn't write a
        // mode.
        onPage(frame, EditorPlace,
               {[&] { EXPECT_EQ(SendDlgItemMessage(page, ids::EditorZoom, CB_GETCURSEL), 1); }, pressed(IDOK)});
        EXPECT_EQ(context.GetEditorImageMode(), 5);
        // Place 2 stands for mode 3, so the stored mode differs from the place in the list.
        onPage(frame, EditorPlace, {[&] { choose(ids::EditorZoom, 2); }, pressed(IDOK)});
        EXPECT_EQ(context.GetEditorImageMode(), 3);
        // Masks out the top bit, which only says that a message came.
        EXPECT_EQ(told & 0x7FFFFFFF, uint32_t(ChangedEditorImageMode));

        told = 0;
        const int thumbSkin = context.GetThumbSkin();
        onPage(frame, GeneralPlace,
               {[&] { choose(ids::ThumbSkinList, !thumbSkin); }, [&] { EXPECT_TRUE(canApply()); },
                pressed(ID_APPLY_NOW),
                [&] {
                    EXPECT_EQ(told & 0x7FFFFFFF, uint32_t(ChangedThumbSkin)); // the panes are notified immediately
                    EXPECT_FALSE(canApply());
                },
                pressed(SetupDefaults),
                [&] { EXPECT_TRUE(IsDlgButtonChecked(page, ids::KeepMakerNote)) << "saving would lose it otherwise"; },
                pressed(IDCANCEL)});
        // What Apply has stored survives Cancel, while the defaults loaded after it are dropped.
        EXPECT_EQ(context.GetThumbSkin(), !thumbSkin);
        const int quality = context.GetDefaultJpegQuality();
        // An emptied field must leave the old quality alone and not store a zero.
        onPage(frame, GeneralPlace, {[&] { SetDlgItemText(page, ids::JpegQuality, ""); }, pressed(IDOK)});
        EXPECT_EQ(context.GetDefaultJpegQuality(), quality);
        UnhookWindowsHook(hook);
        EXPECT_EQ(SettingsReadInt("Preferences", "PreferencesActPage", -1), GeneralPlace);
    });
}

TEST_F(PreferencesSheet, ShowsKindsOfFilesByTheirClass) {
    start([&](CMainFrame& frame) {
        // Gives the share of a class of formats that is shown, with the class in the low byte of
        // kind: 3 of 4 give 0.75. If the counts are equal the result is exactly 1, which also
        // avoids 0 / 0 for a class without formats.
        const auto shownOf = [&](uint32_t formatClass) {
            int shown = 0, all = 0;
            uint32_t kind = 0;
            for (int i = 0; i < KpxFormatGetCount(); ++i) {
                const char* name = KpxFormatGetInfo(i, &kind);
                if ((kind & 0xFF) == formatClass) shown += frame.GetContext().IsFormatShown(name), ++all;
            }
            return shown == all ? 1.0 : double(shown) / all;
        };
        // The list is disabled while all formats are shown. The last click before OK switches the
        // sound formats off.
        onPage(frame, FormatsPlace,
               {chosen(ids::ShowAllFormats), [&] { EXPECT_FALSE(isEnabled(ids::FormatList)); },
                chosen(ids::ShowChosenFormats), chosen(ids::ShowSoundFormats), pressed(IDOK)});
        EXPECT_EQ(frame.GetContext().GetDisplayAllFiles(), 1);
        EXPECT_EQ(shownOf(1), 1);
        // Class 4 is the one that the box for sounds controls, and class 1 belongs to the box for
        // pictures.
        EXPECT_EQ(shownOf(4), 0);

        // Opened anew, the page must derive its boxes from the stored formats. Unticking a single
        // picture format clears the box for the whole class.
        onPage(frame, FormatsPlace,
               {[&] { EXPECT_FALSE(IsDlgButtonChecked(page, ids::ShowSoundFormats)); },
                chosen(ids::FormatList), // clicks the first item's box
                [&] { EXPECT_FALSE(IsDlgButtonChecked(page, ids::ShowPictureFormats)); }, pressed(IDOK)});
        EXPECT_LT(shownOf(1), 1);
        // One click may remove only a few formats and not the class.
        EXPECT_GT(shownOf(1), 0.5);
        EXPECT_EQ(shownOf(3), 1);

        onPage(frame, FormatsPlace, {pressed(SetupDefaults), pressed(IDOK)});
        EXPECT_EQ(frame.GetContext().GetDisplayAllFiles(), 0) << "the table lacks some of a telephone's formats";
    });
}

TEST_F(PreferencesSheet, ReplacesTheThumbnailsOnlyWhenTheUserAgrees) {
    const TestFolder place;
    start([&](CMainFrame& frame) {
        const std::string before = frame.GetContext().GetCachePath();
        const KpxPreviewParams old = cache();
        // Makes a step that answers the message box open at that time: Return agrees, Escape
        // refuses.
        const auto answer = [&](int key) { return [this, key] { desktop.press(key); }; };
        // Place 1 is a usual size, so the labels of the sliders stay disabled. Refusing the
        // question after OK keeps the dialog open, which is why Cancel must follow.
        onPage(frame, CachePlace,
               {[&] { choose(ids::ThumbnailSize, 1); },
                [&] {
                    EXPECT_FALSE(isEnabled(ids::ThumbnailWidthLabel));
                    EXPECT_TRUE(canApply());
                },
                pressed(IDOK), answer(VK_ESCAPE), pressed(IDCANCEL)});
        EXPECT_EQ(cache().width, old.width);

        // Place 5 is the user's own size and enables the sliders. Place 3 then sets 120 x 90.
        onPage(frame, CachePlace,
               {[&] { choose(ids::ThumbnailSize, 5); }, [&] { EXPECT_TRUE(isEnabled(ids::ThumbnailWidthLabel)); },
                [&] { choose(ids::ThumbnailSize, 3); }, chosen(ids::SaveSpace),
                [&] { SetDlgItemText(page, ids::CacheFolder, place.path); }, pressed(IDOK), answer(VK_RETURN)});
        EXPECT_EQ(cache().width, 120);
        EXPECT_EQ(cache().height, 90);
        // This 90 is the storage format that goes with SaveSpace, not the height.
        EXPECT_EQ(cache().storage, 90);
        EXPECT_TRUE(fileExists(place.path + "/KPX5Cache.dat"));
        // The old file must not stay behind when the cache moves. The earlier path already ends
        // with a separator.
        EXPECT_FALSE(fileExists(before + "KPX5Cache.dat"));
        EXPECT_EQ(GetThumbnailCacheInfo(), (SIZE{120, 90}));

        // A message tells which folder can't be used. An empty field stands for the default folder.
        std::string said;
        // Gathers the texts of all controls in the message box and then closes it with Return.
        const auto readMessage = [&] {
            EnumChildWindows(GetActiveWindow(), [&](HWND control) {
                said += GetWindowText(control);
                return true;
            });
            desktop.press(VK_RETURN);
        };
        const TestFolder server;
        const SilentDisk network(server.path);
        // Nothing can be created below a device such as /dev/null, and the second path is
        // relative. The empty one is valid.
        std::vector<std::string> folders{"/dev/null/nowhere", "below/here", ""};
        if (network) folders.push_back(server.path);
        for (const std::string& typed : folders) {
            said.clear();
            Steps steps{[&] { SetDlgItemText(page, ids::CacheFolder, typed); }, pressed(IDOK), answer(VK_RETURN)};
            // The empty field causes no message, and a step waiting for one would be left over and
            // fail the test.
            if (!typed.empty()) steps.push_back(readMessage);
            onPage(frame, CachePlace, steps);
            EXPECT_THAT(said, testing::HasSubstr(typed));
            // The cache falls back to the default folder, which is also where it was at the start,
            // and keeps the chosen size.
            EXPECT_EQ(frame.GetContext().GetCachePath(), before) << typed;
            EXPECT_EQ(cache().width, 120);
        }
        if (!network) return;
        // Emptying the cache must fail with a message that names the folder, and must leave the
        // open cache as it is.
        frame.GetContext().SetCachePath(server.path); // as after a start without its disk
        said.clear();
        onPage(frame, CachePlace, {chosen(ids::EmptyCache), readMessage, pressed(IDCANCEL)});
        EXPECT_THAT(said, testing::HasSubstr(server.path));
        EXPECT_EQ(cache().width, 120);
        frame.GetContext().SetCachePath(before);
    });
}

TEST_F(PreferencesSheet, UsualFoldersAreOnlyProposed) {
    start([&](CMainFrame& frame) {
        CAppContext& context = frame.GetContext();
        const TestFolder place;
        const std::string albums = context.GetAlbumsFolder(false);
        const auto proposed = [&] { EXPECT_EQ(GetDlgItemText(page, ids::AlbumsFolder), place.path + "/Albums"); };
        ASSERT_TRUE(createFolder(place.path + "/lakes"));
        // The defaults ask for a folder first. Typing the lakes folder there makes the page
        // propose an Albums folder beside it.
        const PreferencesSheet::Steps defaults{pressed(SetupDefaults), [&] { desktop.type(place.path + "/lakes"); },
                                               [&] { desktop.press(VK_RETURN); }, proposed};
        Steps steps = defaults;
        steps.push_back(pressed(IDCANCEL));
        onPage(frame, FoldersPlace, steps);
        // A proposal that is cancelled changes neither the setting nor the disk.
        EXPECT_EQ(context.GetAlbumsFolder(false), albums);
        EXPECT_FALSE(folderExists(place.path + "/Albums"));
        // Repeats the same steps with OK in place of Cancel, and now the folder is created as
        // well.
        steps.back() = pressed(IDOK);
        onPage(frame, FoldersPlace, steps);
        EXPECT_EQ(context.GetAlbumsFolder(false), place.path + "/Albums");
        EXPECT_TRUE(folderExists(place.path + "/Albums"));
    });
}

TEST_F(PreferencesSheet, GivesFilesBackToTheProgramThatHadThem) {
    // Another program owns .jpg beforehand, so that there is something to give back.
    const ProgramEntry other{"other-viewer", "Other viewer", "/bin/true", {".jpg"}};
    ASSERT_TRUE(registerProgram(other));
    ASSERT_TRUE(setProgramForExtension(".jpg", other.id));
    start([&](CMainFrame& frame) {
        onPage(frame, FileTypesPlace, {chosen(ids::ChooseAllTypes), pressed(IDOK)});
        EXPECT_EQ(programForExtension(".jpg"), "KPX5");
        EXPECT_EQ(programForExtension(".jpeg"), "KPX5");
    });
    const std::string icon = programFolder() + "/KPX5.png";
    const std::string entry = readTextFile(userDataFolder() + "/applications/KPX5.desktop").valueOr({});
    EXPECT_NE(entry.find("\nIcon=" + icon + "\n"), std::string::npos);
    EXPECT_NE(entry.find("\nMimeType=\n"), std::string::npos) << "it would get types that nobody has ticked";
    const std::string choices = readTextFile(configFolder() + "/mimeapps.list").valueOr({});
    // The earlier program stays in the list, in front of this one.
    EXPECT_NE(choices.find("\nimage/jpeg=other-viewer.desktop;KPX5.desktop;"), std::string::npos)
        << "JPG and JPEG are the same type, and the program must be associated with it: " << choices;
    EXPECT_TRUE(fileExists(icon));
    // The types are given back in a second start, so the earlier owner must be remembered beyond
    // the first one.
    start([&](CMainFrame& frame) {
        onPage(frame, FileTypesPlace, {chosen(ids::ChooseNoTypes), pressed(IDOK)});
        EXPECT_EQ(programForExtension(".jpg"), other.id);
    });
    (void)setProgramForExtension(".jpg", "");
    (void)unregisterProgram(other.id);
    (void)unregisterProgram("KPX5");
}
