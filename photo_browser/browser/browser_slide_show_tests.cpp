// Tests what a browser passes to a slide show, and what it does afterwards.
#include <gmock/gmock.h>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_slide_show_ids.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/slide_show_params.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "platform/base/path.h"
#include "platform/classes/test_objects.h"

namespace {
constexpr const char* section = "Dialogs\\Slideshow";

// Replaces the slide show with a function that notes what the browser passes, as the start index
// and the names of the slides, such as "2: b c d f". The browser is told that the show ended with
// the path in `last`.
struct BrowserSlideShow : testing::Test {
    BrowserSlideShow() {
        std::filesystem::create_directories(place + "/inside/deeper");
        // A link back to the top folder. Collecting with subfolders would never end, or would list
        // pictures twice, if it were followed.
        std::filesystem::create_directory_symlink(place, place + "/inside/around");
        for (const char* name : {"/b.jpg", "/d.jpg", "/f.jpg", "/inside/x.jpg", "/inside/deeper/y.jpg"})
            savePicture(place + name, RGB(80, 80, 160), 60, 40);
        // All of these files have the content of b.jpg, so only their extensions can tell them
        // apart as film, sound or text.
        std::filesystem::copy(place + "/b.jpg", place + "/c.flc");
        std::filesystem::copy(place + "/b.jpg", place + "/e.txt");
        std::filesystem::copy(place + "/b.jpg", place + "/b.wav"); // the picture's note, which is no slide of its own
        for (const char* name : {"/a.CR2", "/a.wav"})              // left of a photograph that was sorted out
            std::filesystem::copy(place + "/b.jpg", place + name);
        GetApplicationState().cache = core.cache;
        EXPECT_TRUE(browser.Create(frame, 0, GetClientRect(frame)));
        EXPECT_TRUE(browser.Attach(core.cache, context));
        browser.SetListMode(ReportMode);
        EXPECT_TRUE(browser.OpenPath(place, {}, false));
        // The function refers to this fixture but is registered for the whole program, so the
        // destructor has to remove it.
        RegisterSlideShow([this](CAppContext&, SlideList& slides, const SlideShowParams& params) {
            shown = std::to_string(params.startIndex) + ":";
            slides.forEach([this](const Slide& slide) { shown += " " + path::baseName(slide.path); });
            return last;
        });
    }
    ~BrowserSlideShow() override {
        RegisterSlideShow({});
        SettingsDeleteKeyTree(section);
        DestroyWindow(browser);
        // The state belongs to the program and would otherwise point to the cache of a finished
        // test.
        GetApplicationState().cache = nullptr;
    }

    // Each letter stands for one file. The extensions are tried in this order and the first hit
    // counts, so "b" means b.jpg and not its note b.wav, while "a" means a.wav.
    void select(const std::string& names) {
        browser.DeselectAll();
        for (const char name : names)
            for (const char* extension : {".jpg", ".flc", ".wav"})
                if (const KpxItem item = browser.FindItemByDisplayName(name + std::string(extension))) {
                    browser.SelectItem(item, false, true);
                    break;
                }
    }
    std::string start() {
        // Stays as it is if the browser doesn't start a show at all.
        shown = "nothing";
        desktop.later([this] { desktop.press(VK_RETURN); }); // confirms the dialog with the stored settings
        SendMessage(browser, WM_COMMAND, KPX5Res_ids::ShowSlides);
        return shown;
    }

    TestFolder disk;
    const std::string place = disk.path + "/pictures";
    MemoryHost& desktop = memoryHost();
    TestProgram program;
    CWinApp application;
    CoreWithCache core;
    CAppContext context;
    Ground frame;
    CBrowserWnd browser;
    // With `last` empty the browser leaves focus and selection alone after the show.
    std::string shown, last;
};

TEST_F(BrowserSlideShow, ShowsWhatTheSettingsSay) {
    struct Case {
        int files; // SlideScope: 0 selected files, 1 the folder, 2 including subfolders
        const char *selection, *hidden, *expected;
    };
    // The number before the colon is the zero-based start. For the folder it is the first selected
    // slide, or -1 without a selection: "df" starts at d, the third of b c d f, hence 2. Without
    // films c drops out, and "cd" starts at d with index 1. With subfolders the show starts at 0,
    // deepest folder first. A sound is a slide when selected alone, but "ab" gives only b.
    for (const Case& each : {
             Case{1, "", "", "-1: b c d f"},
             Case{1, "df", "", "2: b c d f"},
             Case{1, "f", "", "3: b c d f"},
             Case{1, "cd", "ShowVideo", "1: b d f"},
             Case{0, "bc", "", "0: b c"},
             Case{0, "ab", "", "0: b"},
             Case{0, "a", "", "0: a"},
             Case{0, "bc", "ShowBitmap", "0: c"},
             Case{2, "d", "", "0: y x b c d f"},
         }) {
        // Removes what the previous case stored, so that a kind hidden there is shown again.
        SettingsDeleteKeyTree(section);
        SettingsWriteInt(section, "ShowFiles", each.files);
        if (*each.hidden) SettingsWriteDword(section, each.hidden, 0);
        select(each.selection);
        EXPECT_EQ(start(), each.expected) << each.files << " " << each.selection << " " << each.hidden;
    }
    // Takes the folders out of the list, where the collecting must not depend on finding them.
    browser.SetFormatFilter(255 & ~KpxFolders, "");
    EXPECT_EQ(start(), "0: y x b c d f") << "subfolders are included, though the list hides them";
}

TEST_F(BrowserSlideShow, TellsWhyThereIsNothingToShow) {
    // With every kind switched off no file can become a slide, whatever is selected.
    for (const char* kind : {"ShowBitmap", "ShowVideo", "ShowSound"})
        SettingsWriteDword(section, kind, 0);
    const struct {
        int files;
        const char* selection;
        UINT reason;
    } cases[] = {{0, "", KPX5Res_ids::NoSlidesSelected},
                 {0, "b", KPX5Res_ids::NoSlidesOfKinds},
                 {1, "", KPX5Res_ids::NoSlidesOfKinds}};
    for (const auto& [files, selection, reason] : cases) {
        SettingsWriteInt(section, "ShowFiles", files);
        select(selection);
        // Two dialogs follow each other within one command. The inner step is queued before Return
        // confirms the settings, so it is ready when the message opens; it reads the text and
        // closes it.
        desktop.later([this] {
            desktop.later([this] {
                shown = GetWindowText(GetWindow(GetActiveWindow(), GW_CHILD));
                desktop.press(VK_RETURN);
            });
            desktop.press(VK_RETURN);
        });
        shown = "nothing";
        SendMessage(browser, WM_COMMAND, KPX5Res_ids::ShowSlides);
        EXPECT_EQ(shown, GetAppText(reason));
    }
}

TEST_F(BrowserSlideShow, TheLastSlideGetsTheFocus) {
    for (const int files : {1, 2}) { // the folder, including subfolders
        SettingsWriteInt(section, "ShowFiles", files);
        // Starts with another picture, so that the move to d.jpg can be seen in both focus and
        // selection.
        select("b");
        last = place + "/d.jpg";
        start();
        const KpxItem item = browser.FindItemByDisplayName("d.jpg");
        EXPECT_EQ(browser.GetFocusedItem(), item) << files;
        EXPECT_EQ(browser.CountItems().selected, 1U) << files;
        EXPECT_TRUE(browser.IsSelected(item)) << files;
    }

    // When the selected files are shown, only the focus moves to the last slide, and both pictures
    // remain selected.
    select("bf");
    SettingsWriteInt(section, "ShowFiles", 0);
    last = place + "/f.jpg";
    start();
    EXPECT_EQ(browser.GetFocusedItem(), browser.FindItemByDisplayName("f.jpg"));
    EXPECT_EQ(browser.CountItems().selected, 2U);

    last = place + "/inside/x.jpg"; // isn't listed
    for (const int files : {0, 2}) {
        SettingsWriteInt(section, "ShowFiles", files);
        start();
        EXPECT_EQ(browser.CountItems().selected, files == 0 ? 2U : 0U) << "Delete would take another picture";
    }
    select("bf");

    browser.SetListMode(ThumbnailMode);
    // Waits for the preview of f.jpg, as one arriving later would change the picture between the
    // two comparisons below.
    EXPECT_TRUE(pumpUntil([&] {
        KpxItemInfo info;
        KpxFolderGetItemInfo(browser.GetFolder(), browser.FindItemByDisplayName("f.jpg"), &info, KpxSkipIcons);
        return desktop.pump(), info.preview && !info.previewPending;
    }));
    last = place + "/b.jpg";
    start();
    const HWND view = browser.GetThumbnails();
    // Taken as the change of focus has left it. The whole view is then painted anew, and any
    // difference is something that the partial painting forgot.
    const Pixels shown = desktop.picture(view);
    InvalidateRect(view);
    desktop.pump();
    const Pixels painted = desktop.picture(view);
    EXPECT_TRUE(std::equal(shown->bits, shown->bits + shown->byteCount(), painted->bits))
        << "the frame was still around the other picture";
}

TEST_F(BrowserSlideShow, TheKeysReturnButNotToTheFolders) {
    CKpxTreeCtrl tree;
    CWnd editor;
    ASSERT_TRUE(tree.Create(frame, 0) && tree.Attach(core.cache, context) && editor.Create(frame, 0));
    context.AddBrowser(&browser);
    last = place + "/d.jpg";
    // The keys were in a window outside the browser, and must be there again after the show.
    SetFocus(editor);
    start();
    EXPECT_EQ(GetFocus(), HWND(editor));
    SettingsWriteInt(section, "ShowFiles", 2);
    last = place + "/inside/x.jpg"; // can't be marked in the browser
    SetFocus(tree);
    start();
    EXPECT_TRUE(browser.HasKeys()) << "Delete would take the folder";
}
} // namespace
