/*
 * Drives the renaming step through a dialog page: a fixture stores settings and creates the page,
 * then the test lets it propose names or prepare a run and compares names, controls and stored
 * settings. Questions and menus are answered by keys queued beforehand, since the call that opens
 * them returns only after the answer. Preparing a run tries names on a copy of the counter, while
 * building a target name moves the page's counter on.
 */
#include "photo_browser/filters/rename_page.h"

#include "KPX5Res_conversion_steps_ids.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/saving.h"
#include "imaging/metadata/exif_files.h"
#include "photo_browser/filters/test_filter_pages.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/test_folder.h"

using namespace KPX5Res_ids;

namespace {
// The fixture puts the starting values into the first section, but a page created outside of a
// sheet saves to the second one.
constexpr const char *section = "Dialogs\\Convert\\Rename", *ownSection = "Dialogs\\Convert\\Rename\\Alone";

struct Renaming {
    explicit Renaming(const std::string& name = {}, const std::string& extension = "{E}",
                      const std::vector<std::pair<const char*, int>>& settings = {}) {
        // Has to happen before page.Create, since the page starts with what is stored by then.
        // Deleting the tree also removes the section Alone below it, so that nothing saved by an
        // earlier test remains.
        SettingsDeleteKeyTree(section);
        SettingsWriteInt(section, "PPRename", !name.empty());
        SettingsWriteString(section, "PPName", name);
        SettingsWriteString(section, "PPExt", extension);
        for (const auto& [setting, value] : settings)
            SettingsWriteInt(section, setting, value);
        page.Create(ground);
        ShowWindow(page, SW_SHOWNA);
    }
    std::string operator()(const std::string& source, const std::string& extension = {}) {
        std::string target = extension.empty() ? source : path::withExtension(source, extension);
        page.BuildTargetName(source, target);
        return target;
    }
    // True if there was a question and Escape has stopped the run.
    bool isRefused(const std::vector<std::string>& sources, const std::string& extension = {}) {
        memoryHost().later([] { memoryHost().press(VK_ESCAPE); });
        // PrepareRun must run before stepsLeft is asked. A key that is still queued afterwards
        // means that no box has opened, so a run refused without a question doesn't count.
        return !page.PrepareRun(sources, extension) && !memoryHost().stepsLeft();
    }

    // Declared before the page, so that the parent window is there first and goes last.
    WidgetGround ground{700, 300};
    CPathPage page;
};

TEST(RenameStep, NamesFilesByPatterns) {
    // Where a pattern yields no usable name, the old one stays: 9-10 lies beyond the 7 letters of
    // "holiday", ".." would mean the parent folder, and a blank pattern counts as none. A
    // letterCase of 1 means capitals, for the extension too.
    const struct {
        const char *name, *extension, *source, *target;
        int letterCase = 0;
    } cases[] = {{"", "{E}", "/a/x.jpg", "/a/x.jpg"},
                 {"{N1-3}", "{E}", "/a/holiday.jpg", "/a/hol.jpg"},
                 {"{N9-10}", "{E}", "/a/holiday.jpg", "/a/holiday.jpg"},
                 {"a}b{X}c", "{E}", "/a/x.jpg", "/a/abc.jpg"},
                 {"{N}", "{E}", "/a/Photo.jpg", "/a/PHOTO.JPG", 1},
                 {"..", "", "/a/x.jpg", "/a/x.jpg"},
                 {"  ", "{E}", "/a/x.jpg", "/a/x.jpg"}};
    for (const auto& each : cases) {
        Renaming rename(each.name, each.extension, {{"PPCase", each.letterCase}});
        EXPECT_EQ(rename(each.source), each.target) << each.name;
    }
    Renaming counted("IMG_{C}", "{E}", {{"PPCounterStart", 7}, {"PPCounterStep", 2}, {"PPCounterDigits", 3}});
    EXPECT_EQ(counted("/a/x.png", ".jpg"), "/a/IMG_007.jpg");
    EXPECT_EQ(counted("/a/y.png", ".jpg"), "/a/IMG_009.jpg");
    EXPECT_EQ(GetDlgItemText(counted.page, CounterStart), "11") << "the next run goes on there";
    // The reader of this field rejects a step of 0, so the 2 stays in force and 11 is followed by
    // 13.
    SetDlgItemText(counted.page, CounterStep, "");
    EXPECT_EQ(counted("/a/z.png", ".jpg"), "/a/IMG_011.jpg");
    EXPECT_EQ(counted("/a/z.png", ".jpg"), "/a/IMG_013.jpg") << "an emptied step stays";
    SetWindowText(GetDlgItem(counted.page, NamePattern), "C_{N}");
    EXPECT_EQ(counted("/a/z.png"), "/a/C_z.png");
    EXPECT_EQ(GetDlgItemText(counted.page, CounterStart), "15") << "nothing was numbered";
    SetWindowText(GetDlgItem(counted.page, NamePattern), "{NC}");
    // The last of 494 numbers is 15 + 493 * 2 = 1001. Its 4 digits exceed the 3 in the settings,
    // so all numbers get 4.
    EXPECT_TRUE(counted.page.PrepareRun(std::vector<std::string>(494, "/a/z.png"), ".jpg"));
    EXPECT_EQ(counted("/a/z.png"), "/a/z0015.png") << "like the last one, 1001";
    // The second run starts at 9, but runDigits still holds the 2 digits that 10 needed, hence
    // "09".
    Renaming down("{C}", "{E}", {{"PPCounterStart", 10}, {"PPCounterStep", -1}});
    for (const char* target : {"/a/10.png", "/a/09.png"}) { // one is tried first
        EXPECT_TRUE(down.page.PrepareRun({"/a/z.png"}, ".jpg"));
        EXPECT_EQ(down("/a/z.png"), target);
    }
}

TEST(RenameStep, TextsOfPhotographsStayInsideOfTheFolder) {
    const TestFolder folder;
    const std::string photo = folder.path + "/photo.jpg";
    CImageExifData exif;
    // Leading dots have to go as well as the forbidden characters, because the pattern "{A}"
    // itself doesn't begin with a dot.
    exif.SetImageTag(ExifTagEntry::text(315, "../../A:\\<B>|\"*?\n"));
    exif.SetImageTag(ExifTagEntry::text(270, std::string(2000, 'x')));
    ASSERT_TRUE(KBLSaveImage(picture().get(), photo.c_str(), jpegFormat, 0, 80, nullptr));
    ASSERT_TRUE(KxlExifJPGUpdateData(photo.c_str(), &exif, 0, 0));
    Renaming byAuthor("{A}");
    const std::string name(path::fileName(byAuthor(photo)));
    EXPECT_EQ(name.find_first_of("/\\:*?\"<>|\n"), std::string::npos) << name;
    EXPECT_NE(name.front(), '.') << "hidden";
    EXPECT_EQ(path::parent(byAuthor(photo)), folder.path);
    // Without the question marks, only ".jpg" would remain, the name of a hidden file. makeSafe
    // clears it, and the old name stays.
    exif.SetImageTag(ExifTagEntry::text(315, "???"));
    ASSERT_TRUE(KxlExifJPGUpdateData(photo.c_str(), &exif, 0, 0));
    EXPECT_EQ(byAuthor(photo), photo) << "nothing is left of it";
    Renaming longest("{T}");
    EXPECT_EQ(path::fileName(longest(photo)).size(), 255u);
}

TEST(RenameStep, AsksBeforeItNumbersPicturesOfOneName) {
    Renaming same("same");
    EXPECT_TRUE(same.page.PrepareRun({"/a/a.tif", "/a/b.png"}, {}));
    for (int run = 0; run < 2; ++run)
        EXPECT_TRUE(same.isRefused({"/a/a.tif", "/a/b.tif"})) << "before every run";
    // Yes appends " {C}" to the pattern. PrepareRun then calls itself and finds no clash among the
    // numbered names.
    memoryHost().later([] { memoryHost().press(VK_RETURN); });
    EXPECT_TRUE(same.page.PrepareRun({"/a/a.tif", "/a/b.tif"}, {})) << "Enter numbers them";
    EXPECT_EQ(same("/a/a.tif"), "/a/same 1.tif");
    SetWindowText(GetDlgItem(same.page, NamePattern), "castle");
    SendDlgItemMessage(same.page, IfFileExists, CB_SETCURSEL, WPARAM(ExistingFiles::Replace));
    memoryHost().later([] { memoryHost().press(VK_RETURN); });
    // The first picture would take the name of the second, which is still to come. Since both
    // would get the one typed name, numbers solve this too, and the question replaces the warning
    // that would end the run.
    EXPECT_TRUE(same.page.PrepareRun({"/a/a.jpg", "/a/castle.jpg"}, {})) << "though one of them has the name already";
    EXPECT_EQ(same.page.GetExistingFileOption(), ExistingFiles::Ask) << "an older \"castle 1.jpg\" would be lost";
    SetWindowText(GetDlgItem(same.page, NamePattern), "same");
    // With a new extension, findClash doesn't report shared names, so there is no question
    // although both would become "same.jpg".
    EXPECT_TRUE(same.page.PrepareRun({"/a/a.tif", "/a/b.tif"}, ".jpg")) << "converted ones get names of their own";
    Renaming unnamed(" ");
    // Takes a click, because a page outside of a sheet doesn't load this choice from the settings.
    memoryHost().click(GetDlgItem(unnamed.page, OtherFolder), {8, 8});
    SetDlgItemText(unnamed.page, TargetFolder, "/tmp");
    memoryHost().later([] { memoryHost().press(VK_RETURN); });
    EXPECT_TRUE(unnamed.page.PrepareRun({"/a/castle.jpg", "/b/castle.jpg"}, {}));
    EXPECT_EQ(unnamed("/b/castle.jpg"), "/tmp/castle.jpg") << "nothing was typed that could replace the old name";
    Renaming counted("{C}");
    EXPECT_TRUE(counted.page.PrepareRun({"/a/x.jpg", "/a/y.jpg"}, {}));
    memoryHost().later([] { memoryHost().press(VK_RETURN); }); // would answer "no" if this were a question
    // The second picture would become 2.jpg while the third still has that name. The targets 1, 2
    // and 3 differ, so there is nothing to number and the box only warns.
    EXPECT_FALSE(counted.page.PrepareRun({"/a/x.jpg", "/a/y.jpg", "/a/2.jpg"}, {})) << "2.jpg is still to come";
    EXPECT_TRUE(counted.page.PrepareRun({"/a/1.jpg", "/a/2.jpg"}, {}));
    EXPECT_EQ(counted("/a/x.jpg"), "/a/1.jpg") << "trying names doesn't count";
    Renaming free("{C}", "{E}", {{"PPOverwrite", int(ExistingFiles::FreeName)}});
    EXPECT_TRUE(free.page.PrepareRun({"/a/x.jpg", "/a/y.jpg", "/a/2.jpg"}, {})) << "each gets a name of its own";
    Renaming moved("{C}", "{E}", {{"PPCounterStart", 0}});
    // 1.jpg becomes 0.jpg first, which frees its name for the second picture. Only names of later
    // pictures are in the way.
    EXPECT_TRUE(moved.page.PrepareRun({"/a/1.jpg", "/a/2.jpg"}, {}));
}

TEST(RenameStep, ReplacesUnaskedOnlyAsLongAsItIsOpen) {
    using enum ExistingFiles;
    for (const auto& [chosen, kept] : {std::pair(Skip, Ask), {Replace, Ask}, {FreeName, FreeName}}) {
        Renaming rename({}, "{E}", {{"PPOverwrite", int(chosen)}}); // earlier versions have stored each choice
        EXPECT_EQ(rename.page.GetExistingFileOption(), kept);
        SendMessage(GetDlgItem(rename.page, IfFileExists), CB_SETCURSEL, WPARAM(chosen));
        // Stores Ask in place of Skip or Replace but leaves the control alone, so the open dialog
        // keeps the choice.
        rename.page.SaveSettings();
        EXPECT_EQ(rename.page.GetExistingFileOption(), chosen) << "for the next picture in this dialog";
        EXPECT_EQ(SettingsReadInt(ownSection, "PPOverwrite", 9), int(kept));
    }
}

TEST(RenameStep, MakesAnotherFolderWhenAsked) {
    const TestFolder disk;
    Renaming rename;
    memoryHost().click(GetDlgItem(rename.page, OtherFolder), {8, 8});
    const std::string folder = disk.path + "/new";
    SetDlgItemText(rename.page, TargetFolder, "");
    EXPECT_FALSE(rename.page.Validate());
    EXPECT_FALSE(rename.page.PrepareRun({"/a/x.jpg"}, {}));
    SetDlgItemText(rename.page, TargetFolder, folder);
    // A missing folder is accepted here. Only PrepareRun asks whether to make it.
    EXPECT_TRUE(rename.page.Validate());
    EXPECT_TRUE(rename.isRefused({"/a/x.jpg"}));
    EXPECT_FALSE(folderExists(folder));
    memoryHost().later([] { memoryHost().press(VK_RETURN); });
    EXPECT_TRUE(rename.page.PrepareRun({"/a/x.jpg"}, ""));
    EXPECT_TRUE(folderExists(folder));
    EXPECT_EQ(rename("/a/x.jpg"), folder + "/x.jpg");
    SetDlgItemText(rename.page, TargetFolder, "~/new");
    EXPECT_EQ(rename("/a/x.jpg"), homeFolder() + "/new/x.jpg");
}

TEST(RenameStep, OriginalsStayWhereConversionsLeaveTheirFolder) {
    Renaming rename({}, {}, {{"PPFolderR", 1}});
    // The page clears the name of this setting when it has no sheet, so the stored 1 is neither
    // applied nor overwritten.
    EXPECT_EQ(rename("/a/x.jpg"), "/a/x.jpg");
    rename.page.SaveSettings();
    EXPECT_EQ(SettingsReadInt(section, "PPFolderR", 0), 1) << "the next conversion has its choice again";
}

TEST(RenameStep, PatternsTakeOnlyWhatBelongsIntoNames) {
    Renaming rename("{N}");
    const HWND name = GetDlgItem(rename.page, NamePattern);
    SetFocus(name);
    SendMessage(GetFocus(), EM_SETSEL, 0, -1);
    memoryHost().type("a/b:c");
    EXPECT_EQ(GetWindowText(name), "abc");
    memoryHost().type(std::string(300, 'x'));
    EXPECT_EQ(GetWindowText(name).size(), 255u);
    SetWindowText(name, "{N}_");
    // The placeholder goes to the extension only if that had the focus before the button,
    // otherwise to the name.
    SetFocus(GetDlgItem(rename.page, RenameFiles));
    memoryHost().later([] { memoryHost().press('C'); }); // inserts the counter
    memoryHost().click(GetDlgItem(rename.page, InsertPattern), {5, 5});
    memoryHost().type("x");
    EXPECT_EQ(GetWindowText(name), "{N}_{C}x");
    const HWND extension = GetDlgItem(rename.page, ExtensionPattern);
    SetWindowText(extension, "x");
    SetFocus(extension);
    memoryHost().later([] { memoryHost().press('C'); });
    memoryHost().click(GetDlgItem(rename.page, InsertPattern), {5, 5});
    memoryHost().type("y");
    EXPECT_EQ(GetWindowText(extension), "x{C}y");
    rename.page.SaveSettings();
    EXPECT_EQ(SettingsReadString(ownSection, "PPNT0"), "{N}_{C}x") << "the newest one comes first";
}
} // namespace
