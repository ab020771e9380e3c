/*
 * Drives the filter dialog with scripted clicks and keys and checks the files it leaves behind. A
 * typical test stores settings, adds small pictures to a folder, hands a queue of steps to run()
 * and then compares the dialog's return code, colours, sizes or bytes, often with the help of
 * ImageMagick and ExifTool. Settings outlast a dialog, so tests delete the keys that would disturb
 * others. A script has to close each message and, if pictures are left, the dialog too. Tests for
 * callers that get a picture back build CFilterDlg themselves and queue the first step before
 * DoModal(), which blocks.
 */
#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_convert_ids.h"
#include "Platform_pictures_ids.h"
#include "imaging/core/image_info.h"
#include "imaging/core/pages.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/test_commands.h"
#include "imaging/metadata/transforms.h"
#include "photo_browser/filters/filter_pages.h"
#include "photo_browser/filters/filtered_pages.h"
#include "photo_browser/filters/test_filter_dialog.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/time.h"

using namespace KPX5Res_ids;

namespace {
// Most tests use the sepia page, since its effect is easy to compute again. The age of 35 has to
// be the same as in sepiaOf(). The automatic preview starts switched off, so that a test can see
// it being switched on.
struct FilterDialog : FilterDialogTest {
    void SetUp() override {
        SettingsWriteInt("Dialogs\\Filters\\Sepia", "SepiaAge", 35);
        SettingsWriteDword("Dialogs\\Filter", "AutoPreview", 0);
    }
    int run(std::deque<DialogStep> script) { return FilterDialogTest::run(SepiaPage, std::move(script)); }
};

// The control of the page, which is a child of the dialog.
HWND onPage(int control) {
    HWND found = nullptr;
    // GetDlgItem() finds only direct children, but this enumeration also visits the children of
    // the page. The callback returns false at the first match, which ends it.
    EnumChildWindows(GetActiveWindow(), [&](HWND child) {
        if (GetDlgCtrlID(child) == control) found = child;
        return !found;
    });
    return found;
}

// Returns false if the page has no such box, so the script can't pass over a missing control.
const DialogStep leavesOutData = [] {
    const HWND box = onPage(LeaveOutData);
    if (box) memoryHost().click(box, {8, 8});
    return box != nullptr;
};

// The colour that the dialog should produce: the same effect with the same age, applied directly
// to a picture of 60x40 that has gone through a file too. The rectangle includes its last column
// and row, hence 59 and 39.
COLORREF sepiaOf(COLORREF plain) {
    const TestFolder folder;
    savePicture(folder.path + "/a.png", plain, 60, 40, pngFormat);
    const OwnedImage image(KBLLoadImage(nullptr, (folder.path + "/a.png").c_str(), nullptr));
    Sepia(image.get(), image.get(), {0, 0, 59, 39}, 35);
    return colorOf(image.get());
}

// The second run shows that the first one has stored the automatic preview, because the button for
// a preview by hand is disabled then. It also shows that "Cancel" leaves the file as the first run
// made it.
TEST_F(FilterDialog, ChangesTheFileAndKeepsItsSettings) {
    add("a.png");
    EXPECT_EQ(run({clicks(AutoPreview), clicks(ApplyFilter)}), IDOK);
    EXPECT_EQ(colorOfFile(files[0]), sepiaOf(color));
    // The default of 7 can't be mistaken for a stored 0 or 1.
    EXPECT_EQ(SettingsReadDword("Dialogs\\Filter", "AutoPreview", 7), 1u);
    EXPECT_EQ(
        run({does([] { EXPECT_FALSE(IsWindowEnabled(GetDlgItem(GetActiveWindow(), PreviewNow))); }), clicks(IDCANCEL)}),
        IDCANCEL);
    EXPECT_EQ(colorOfFile(files[0]), sepiaOf(color)) << "cancelled";
}

// Without a working image OnApply() returns at once, so the dialog is still open for "Cancel", and
// the unreadable file keeps its bytes.
TEST_F(FilterDialog, HasNothingToDoWithAFileThatCantBeRead) {
    add("a.png");
    ASSERT_TRUE(replaceFile(files[0], "no picture"));
    EXPECT_EQ(run({clicks(ApplyFilter), clicks(IDCANCEL)}), IDCANCEL);
    EXPECT_EQ(readTextFile(files[0]).valueOr({}), "no picture");
}

// The file vanishes only after the dialog has read it, so the page accepts the new name and the
// move itself fails. The message has to name both paths. As workOnThis() returns false, the dialog
// stays open and needs "Cancel".
TEST_F(FilterDialog, TellsWhatCouldNotBeMoved) {
    const std::string rename = "Dialogs\\Convert\\Rename";
    SettingsWriteInt(rename, "PPRename", 1);
    SettingsWriteString(rename, "PPName", "other");
    add("a.png");
    const auto isTold = does([&] {
        EXPECT_EQ(GetDlgItemText(GetActiveWindow(), Platform_ids::WarningSign),
                  files[0] + " couldn't be moved to " + folder.path + "/other.png.");
    });
    EXPECT_EQ(FilterDialogTest::run(RenamePage, {does([&] { ASSERT_TRUE(deleteFile(files[0])); }), clicks(ApplyFilter),
                                                 isTold, clicks(IDOK), clicks(IDCANCEL)}),
              IDCANCEL);
    SettingsDeleteKeyTree(rename);
}

// The text about the folder has to follow the steps that are switched on. Ctrl+Tab turns to
// another step and the space bar switches it on: after the first, copies go to the folder from the
// history; after the second, they are smaller copies. The file must stay as it was, since a space
// that reached a button could start the conversion.
TEST_F(FilterDialog, SpaceSwitchesAStepOnAndPressesNoButton) {
    add("a.png");
    const std::string before = readTextFile(files[0]).valueOr("");
    SettingsWriteInt("Dialogs\\Convert\\Rename", "PPFolderR", 1);
    SettingsWriteString("History\\MassConvertFolder", "0", folder.path);
    const auto tells = [](const std::string& text) {
        // The lambda holds its own copy of the text, because the step runs long after the argument
        // of tells() is gone.
        return does([text] { EXPECT_EQ(GetDlgItemText(GetActiveWindow(), FolderOfCopies), text); });
    };
    const auto turnsAndSwitches = does([] {
        memoryHost().press(VK_TAB, MK_CONTROL);
        memoryHost().press(VK_SPACE);
    });
    EXPECT_EQ(FilterDialogTest::run(conversionPage,
                                    {tells("New files go into the folders of the originals."), turnsAndSwitches,
                                     tells("Copies go to " + folder.path + "."), turnsAndSwitches,
                                     tells("Smaller copies go to " + folder.path + "."), clicks(IDCANCEL)}),
              IDCANCEL);
    EXPECT_EQ(readTextFile(files[0]).valueOr(""), before);
    SettingsWriteDword("Dialogs\\Convert\\Format", "PFDropData", 1);
    EXPECT_EQ(
        FilterDialogTest::run(
            conversionPage,
            {tells("Dates and texts are left out. New files go into the folders of the originals."), clicks(IDCANCEL)}),
        IDCANCEL);
    for (const char* section : {"Dialogs\\Convert", "History"})
        SettingsDeleteKeyTree(section);
}

// A page must take keys as soon as it opens: the focus is in its main field, and what is typed
// replaces the old contents. Nothing may happen to the file before Enter. The text begins with a
// blank, which would press a button if one had the focus.
TEST_F(FilterDialog, WhatIsTypedAtOnceArrivesWholeAndWaitsForEnter) {
    const std::string rename = "Dialogs\\Convert\\Rename";
    SettingsWriteInt(rename, "PPRename", 1);
    const struct {
        int page;
        // The pictures are 60x40. Turning by 90 degrees swaps the sides, a border of 12 adds 24 to
        // both, a crop to 30 leaves the height alone, and a new width of 30 keeps the proportions,
        // which gives 30x20.
        std::string typed, after = "a.png 60x40";
    } cases[] = {{TextPage, " by the lake"},        {RotatePage, "90", "a.png 40x60"},
                 {BorderPage, "12", "a.png 84x64"}, {CropPage, "30", "a.png 30x40"},
                 {SizePage, "30", "a.png 30x20"},   {RenamePage, "my lake", "my lake.png 60x40"}};
    for (const auto& [page, typed, after] : cases) {
        files.clear();
        add("a.png");
        const std::string before = *readTextFile(files[0]);
        const auto isWhole = does([&] {
            EXPECT_EQ(GetWindowText(GetFocus()), typed);
            EXPECT_EQ(readTextFile(files[0]).valueOr(""), before) << typed;
            memoryHost().press(VK_RETURN);
        });
        EXPECT_EQ(FilterDialogTest::run(page, {does([&] { memoryHost().type(typed); }), isWhole}), IDOK);
        // After renaming, the old path can't be read, and the empty default differs from the
        // former contents too.
        EXPECT_NE(readTextFile(files[0]).valueOr(""), before) << typed;
        EXPECT_EQ(outputOf("identify -format '%f %wx%h' " + folder.path + "/*.png"), after);
        outputOf("rm " + folder.path + "/*");
    }
    SettingsDeleteKeyTree("Dialogs\\Convert");
    SettingsDeleteKeyTree("Dialogs\\Filters\\Rotate");
}

// With the renaming step on, the typed name has to arrive in its field. With the step off there is
// no such text in the focus, and the blank in "my lake" must not start the conversion: the folder
// still holds the one file.
TEST_F(FilterDialog, NamesTypedAtOnceStartNoConversion) {
    add("a.png");
    SettingsWriteInt("Dialogs\\Convert", "activePage", 1);
    const auto types = does([] { memoryHost().type("my lake"); }); // on a button, the blank would press it
    for (const bool isOn : {true, false}) {
        for (const char* name : {"Enabled", "PPRename"})
            SettingsWriteInt("Dialogs\\Convert\\Rename", name, isOn);
        const auto isWhole = does([isOn] { EXPECT_EQ(GetWindowText(GetFocus()) == "my lake", isOn); });
        EXPECT_EQ(FilterDialogTest::run(conversionPage, {types, isWhole, clicks(IDCANCEL)}), IDCANCEL);
        EXPECT_EQ(outputOf("ls " + folder.path), "a.png\n");
    }
    SettingsDeleteKeyTree("Dialogs\\Convert");
}

// A page for single pictures begins with the values of the conversion but must not write its own
// back there. For the size, the page first shows 80%, and 50 is typed and applied. The conversion
// then still shows 80%, while the page opens with 50%.
TEST_F(FilterDialog, WhatIsDoneToOnePictureIsntDoneToAllCopies) {
    SettingsDeleteKeyTree("History"); // of other tests
    for (const auto& [section, name, value] :
         {std::tuple{"Size", "PSRadio", 2}, {"Size", "PSPercent", 80}, {"Rename", "PPRename", 1}})
        SettingsWriteInt(std::string("Dialogs\\Convert\\") + section, name, value);
    SettingsWriteString("Dialogs\\Convert\\Rename", "PPName", "Lake {C}");
    SettingsWriteString("History\\TextOverlay", "0", "Anna");
    const struct {
        int page, control;
        std::string converted, typed, next;
    } cases[] = {{SizePage, SizePercent, "80%", "50", "50%"},
                 {RenamePage, NamePattern, "Lake {C}", "sold", "sold"},
                 {TextPage, PictureText, "Anna", "Sold", "Sold"}};
    for (const auto& [page, control, converted, typed, next] : cases) {
        const auto shows = [control](const std::string& text) {
            return does([control, text] { EXPECT_EQ(GetWindowText(onPage(control)), text); });
        };
        files.clear();
        add("a.png");
        // The line break at the end is Enter, which applies the page and closes the dialog after
        // its only file.
        const auto types = does([&] { memoryHost().type(typed + "\n"); });
        EXPECT_EQ(FilterDialogTest::run(page, {shows(converted), types}), IDOK);
        add("a.png");
        EXPECT_EQ(FilterDialogTest::run(conversionPage, {shows(converted), clicks(IDCANCEL)}), IDCANCEL);
        EXPECT_EQ(FilterDialogTest::run(page, {shows(next), clicks(IDCANCEL)}), IDCANCEL);
    }
    for (const char* section : {"Dialogs\\Convert", "History"})
        SettingsDeleteKeyTree(section);
}

// The dialog may speak of all pages only if the file really has several. A small copy of the first
// page inside the TIFF file doesn't count as a page.
TEST_F(FilterDialog, TellsWhichFilesChangeOnAllPages) {
    const struct {
        const char *name, *pages;
        bool isTold;
    } cases[] = {{"one.tif", "", false}, {"small.tif", "-resize 50%", false}, {"two.tif", "-negate", true}};
    for (const auto& [name, pages, isTold] : cases) {
        files = {folder.path + "/" + name};
        // The clone in parentheses becomes a second page, made from the first by the given
        // options. Without options the file has a single page.
        const std::string next = *pages ? std::string(" \\( +clone ") + pages + " \\) " : " ";
        ASSERT_EQ(outputOf("convert -size 60x40 xc:red" + next + files[0] + " 2>&1"), "");
        // Tag 254 of the second directory tells TIFF readers what kind of page it is; the value 1
        // marks it as a reduced version of another one.
        if (files[0].ends_with("small.tif")) outputOf("tiffset -d 1 -s 254 1 " + files[0]);
        const auto look = does([&] {
            const std::string told = GetDlgItemText(GetActiveWindow(), FilesThemselves);
            EXPECT_EQ(told.find("all pages") != told.npos, isTold) << name;
        });
        run({look, clicks(IDCANCEL)});
    }
}

// The compression a TIFF picture came with is proposed again if it suits, and the stored setting
// serves for the rest: Group4 and LZW stay, while JPEG gives way to the stored Deflate. All pages
// have to come back with their depth and pixels.
TEST_F(FilterDialog, FaxesAreSavedAsSmallAsTheyAre) {
    const std::string path = folder.path + "/fax.tif", format = "Dialogs\\Convert\\Format";
    using Info = tagKxlFormatInfo;
    const struct {
        std::string pages;
        int depth, compression;
    } cases[] = {
        {"-size 60x40 pattern:checkerboard \\( +clone -negate \\) -monochrome -compress Group4", 1, Info::group4},
        {"-size 60x40 gradient:red-blue -compress LZW", 24, Info::lzw},
        {"-size 60x40 gradient:red-blue -compress JPEG", 24, Info::deflate}};
    SettingsWriteInt(format, "PFTIFCompression", Info::deflate);
    for (const auto& [pages, depth, compression] : cases) {
        ASSERT_EQ(outputOf("convert " + pages + " " + path + " 2>&1"), "");
        const OwnedImage image(KblLoadUprightImage(nullptr, path.c_str()));
        Info own;
        KxlGetFormatInfo(image.get(), own);
        own.flags |= reducedCopy; // as if it was a small copy inside another file
        KxlSetFormatInfo(image.get(), own);
        // Only the format is given here, without a compression, so the proposal has to come from
        // the picture itself.
        const Info start{.format = tiffFormat};
        CFilterDlg dialog(ground, image.get(), &start, true);
        steps = {clicks(ApplyFilter)};
        // Even the defaults must lead to Group4 for a picture with one bit per pixel. The click
        // has to come before "Apply", so it goes to the front.
        if (depth == 1) steps.push_front(clicks(FilterDefaults));
        memoryHost().later([this] { next(); });
        ASSERT_EQ(dialog.DoModal(), IDOK);
        EXPECT_EQ(dialog.GetChosenFormat().options, compression) << pages;
        EXPECT_EQ(bool(dialog.GetChosenFormat().flags & Info::interlaced), compression == Info::lzw)
            << "photographs would get larger than without compression";
        const OwnedImage saved(dialog.TakeResult());
        // Pages are counted from 1. The fax has two, and the second is the negative of the first,
        // so a page that was lost or saved twice would be noticed.
        for (int page = 1; page <= KblGetPageCount(image.get()); ++page) {
            EXPECT_EQ(KBLbpp(KblGetPage(saved.get(), page)), depth) << pages;
            EXPECT_TRUE(IsSamePage(KblGetPage(saved.get(), page), KblGetPage(image.get(), page))) << pages;
        }
        // What was chosen for this one picture must not become the setting for others: Deflate is
        // still stored after Group4 or LZW was used.
        EXPECT_EQ(SettingsReadInt(format + "\\Alone", "PFTIFCompression", 0), Info::deflate) << "for other files";
    }
    SettingsDeleteKeyTree(format);
}

// After the first "Apply" the title names the second file, which shows that the strip has moved
// on. The second "Apply" empties the strip, and the dialog closes with IDOK. JPEG alters colours
// slightly, so the second file is only compared roughly.
TEST_F(FilterDialog, TakesOneFileAfterTheOther) {
    add("a.png");
    add("b.jpeg", 90);
    EXPECT_EQ(run({clicks(ApplyFilter), does([&] {
                       EXPECT_EQ(colorOfFile(files[0]), sepiaOf(color));
                       EXPECT_TRUE(GetWindowText(GetActiveWindow()).ends_with("b.jpeg"));
                   }),
                   clicks(ApplyFilter)}),
              IDOK);
    EXPECT_TRUE(isNear(colorOfFile(files[1]), sepiaOf(color))) << "under its own name";
}

// In the first case a pattern is typed once and its counter goes on from file to file, giving Lake
// 1 to Lake 3. In the second case each picture gets a name of its own.
TEST_F(FilterDialog, EachPictureGetsTheNameTypedForIt) {
    const auto types = [](const char* text) { return does([text] { memoryHost().type(text); }); };
    const auto goesToButton = does([] { SetFocus(GetDlgItem(GetActiveWindow(), ApplyFilter)); });
    // A key that comes too soon after "Apply" is taken as meant for the previous picture and
    // ignored. The pause lets the next space count.
    const auto waits = does([] { memoryHost().pass(300); });
    const std::string rename = "Dialogs\\Convert\\Rename";
    SettingsWriteInt(rename, "PPRename", 1);
    const std::pair<std::deque<DialogStep>, std::string> cases[] = {
        {{types("Lake {C}"), goesToButton, types(" "), waits, types(" "), waits, types(" ")},
         "Lake 1.png\nLake 2.png\nLake 3.png\n"},
        {{types("Rose\nBus stop\nLake\n")}, "Bus stop.png\nLake.png\nRose.png\n"}};
    for (const auto& [steps, names] : cases) {
        files.clear();
        for (const char* name : {"a.png", "b.png", "c.png"})
            add(name);
        EXPECT_EQ(FilterDialogTest::run(RenamePage, steps), IDOK);
        EXPECT_EQ(outputOf("ls " + folder.path), names);
        outputOf("rm " + folder.path + "/*");
    }
    SettingsDeleteKeyTree(rename);
}

// After Enter, the same field must be ready for the next picture with its old value replaced by
// what is typed. Cutting gives heights of 10, 20 and 30. A border of 10 on each side makes 80x60
// of 60x40, and those of 20 and 30 make 100x80 and 120x100.
TEST_F(FilterDialog, OneValueCanBeTypedForEachPicture) {
    const std::tuple<int, int, std::string> cases[] = {{CropPage, CutHeight, "60x10 60x20 60x30 "},
                                                       {BorderPage, InnerLeft, "80x60 100x80 120x100 "}};
    for (const auto& [page, control, sizes] : cases) {
        files.clear();
        for (const char* name : {"a.png", "b.png", "c.png"})
            add(name);
        const auto typesThere = does([&] {
            SetFocus(onPage(control));
            SendMessage(GetFocus(), EM_SETSEL, 0, -1);
            memoryHost().type("10\n20\n30\n");
        });
        EXPECT_EQ(FilterDialogTest::run(page, {typesThere}), IDOK);
        EXPECT_EQ(outputOf("identify -format '%wx%h ' " + folder.path + "/*.png"), sizes);
    }
    SettingsDeleteKeyTree("Dialogs\\Convert");
}

// The frame of 54x40 takes little off the first picture of 60x40, but much off one of 150x100 and
// one of 40x60. After "Yes" all are cut; the third is only 40 wide, so it becomes 40x40. After
// "No" the first alone is cut, and a second "Apply to all" must leave the other two whole.
TEST_F(FilterDialog, CropAsksBeforeItTakesMoreOffOtherPicturesThanOffTheOneShown) {
    const auto types = does([] { memoryHost().type("54"); });
    for (const auto& [answer, sizes] : {std::pair{IDNO, "54x40 150x100 40x60 "}, {IDYES, "54x40 54x40 40x40 "}}) {
        files.clear();
        for (const char* name : {"a.png", "b.png", "c.png"})
            add(name);
        savePicture(files[1], color, 150, 100, pngFormat);
        savePicture(files[2], color, 40, 60, pngFormat);
        std::deque<DialogStep> steps = {types, clicks(ApplyToAll), clicks(answer)};
        if (answer == IDNO) steps.push_back(clicks(ApplyToAll)); // both are left in the dialog, and proposed whole
        FilterDialogTest::run(CropPage, steps);
        EXPECT_EQ(outputOf("identify -format '%wx%h ' " + folder.path + "/*.png"), sizes);
    }
    SettingsDeleteKeyTree("Dialogs\\Convert");
}

// A second press right after the first was aimed at the picture that has just gone, so it must not
// touch the next one. This holds for Enter, the space bar and a mouse click alike. Typing a new
// value in between makes the press count: 30 and then 20 change two pictures.
TEST_F(FilterDialog, ApplyPressedAgainAtOnceChangesOnlyThePictureThatWasSeen) {
    const auto button = [] { return GetDlgItem(GetActiveWindow(), ApplyFilter); };
    const auto types = [](const char* text) { return does([text] { memoryHost().type(text); }); };
    const auto goesToButton = does([&] { SetFocus(button()); });
    const auto clicksAfterEnter = does([&] {
        // The pointer is over the button before anything is typed, so the click follows Enter
        // without any delay.
        memoryHost().moveTo(button(), {8, 8});
        memoryHost().type("30\n");
        memoryHost().buttonDown();
        memoryHost().buttonUp();
    });
    const std::pair<std::deque<DialogStep>, std::string> cases[] = {
        {{types("30\n\n")}, "30x40 60x40 60x40 "},
        {{types("30\n20\n")}, "30x40 20x40 60x40 "},
        {{types("30"), goesToButton, types("  ")}, "30x40 60x40 60x40 "},
        {{clicksAfterEnter}, "30x40 60x40 60x40 "}};
    // The steps are copied, because "Cancel" is added to them: pictures are left in every case,
    // and the dialog wouldn't close by itself.
    for (auto [steps, sizes] : cases) {
        files.clear();
        for (const char* name : {"a.png", "b.png", "c.png"})
            add(name);
        steps.push_back(clicks(IDCANCEL));
        EXPECT_EQ(FilterDialogTest::run(CropPage, steps), IDCANCEL);
        EXPECT_EQ(outputOf("identify -format '%wx%h ' " + folder.path + "/*.png"), sizes);
    }
    SettingsDeleteKeyTree("Dialogs\\Convert");
}

// The first click applies the filter to a.png, and the second falls on b.png, which has only just
// come up and must stay as it is. The button for cancelling is called "Close" from then on.
TEST_F(FilterDialog, ADoubleClickChangesOnlyThePictureThatWasSeen) {
    for (const char* name : {"a.png", "b.png", "c.png"})
        add(name);
    const auto clicksTwice = does([] { memoryHost().doubleClick(GetDlgItem(GetActiveWindow(), ApplyFilter), {8, 8}); });
    const auto isNamed = [](const char* name) {
        return does([name] { EXPECT_EQ(GetDlgItemText(GetActiveWindow(), IDCANCEL), name); });
    };
    EXPECT_EQ(run({isNamed("Cancel"), clicksTwice, isNamed("Close"), clicks(IDCANCEL)}), IDCANCEL);
    EXPECT_EQ(colorOfFile(files[0]), sepiaOf(color));
    EXPECT_EQ(colorOfFile(files[1]), color);
}

// The run stops at the third file, so a.png and b.png are changed while d.png isn't reached. The
// dialog stays open with the rest after the message.
TEST_F(FilterDialog, ChangesAllFilesUpToOneThatFails) {
    for (const char* name : {"a.png", "b.png", "c.png", "d.png"})
        add(name);
    ASSERT_TRUE(replaceFile(files[2], "no picture"));
    EXPECT_EQ(run({clicks(ApplyToAll), clicks(IDOK), // closes the message
                   clicks(IDCANCEL)}),
              IDCANCEL);
    EXPECT_EQ(colorOfFile(files[1]), sepiaOf(color));
    EXPECT_EQ(colorOfFile(files[3]), color);
    // The second run leaves the bad file out; files[1] is now d.png, which gets its turn.
    files = {files[0], files[3]};
    EXPECT_EQ(run({clicks(ApplyToAll)}), IDOK);
    EXPECT_EQ(colorOfFile(files[1]), sepiaOf(color));
}

// A picture in the program has 8 bits per channel, so files with 16 would lose something. One
// answer has to serve for both files: "No" leaves every byte as it was, and "Yes" changes the two
// without a second question.
TEST_F(FilterDialog, AsksOnceBeforeFilesLoseWhatPicturesCantHold) {
    for (const char* name : {"a.png", "b.png"}) {
        add(name);
        outputOf("convert " + files.back() + " -define png:bit-depth=16 -depth 16 " + files.back());
    }
    const auto first = readFile(files[0]), last = readFile(files[1]);
    EXPECT_EQ(run({clicks(ApplyToAll), clicks(IDNO), clicks(IDCANCEL)}), IDCANCEL);
    EXPECT_EQ(*readFile(files[0]), *first);
    EXPECT_EQ(*readFile(files[1]), *last);
    EXPECT_EQ(run({clicks(ApplyToAll), clicks(IDYES)}), IDOK);
    EXPECT_EQ(colorOfFile(files[0]), sepiaOf(color));
    EXPECT_EQ(colorOfFile(files[1]), sepiaOf(color));

    files = {folder.path + "/funny.jpg"};
    // The prefix makes this an animated GIF in spite of its name, so the question has to depend on
    // the contents and not on the extension. A changed picture would lose the second frame.
    outputOf("convert -size 60x40 xc:red xc:blue gif:" + files[0]);
    const auto animation = readFile(files[0]);
    EXPECT_EQ(run({clicks(ApplyFilter), clicks(IDNO), clicks(IDCANCEL)}), IDCANCEL);
    EXPECT_EQ(*readFile(files[0]), *animation);
}

// The run reads the next file ahead while the question about the first is open. If that file is
// written in the meantime, the picture read ahead is out of date; using it would destroy the newer
// one. The result must therefore be the sepia of the newer colour.
TEST_F(FilterDialog, ReadsAgainWhatWasWrittenWhileItAsked) {
    const COLORREF newer = RGB(30, 60, 200);
    add("a.png");
    // 16 bits per channel would get lost, so there is a question.
    outputOf("convert " + files[0] + " -define png:bit-depth=16 -depth 16 " + files[0]);
    add("b.png");
    const auto writeOther = [&] {
        // The step reports failure until the button for "No" exists, that is, until the question
        // is open.
        if (!GetDlgItem(GetActiveWindow(), IDNO)) return false;
        Sleep(300); // meanwhile the second file is read and waits for the answer
        savePicture(files[1], newer, 300, 200, pngFormat);
        return true;
    };
    EXPECT_EQ(run({clicks(ApplyToAll), writeOther, clicks(IDYES)}), IDOK);
    EXPECT_EQ(colorOfFile(files[1]), sepiaOf(newer));
}

// The left half of the picture is red and opaque and the right half is clear. The filter may
// change the colour, but the opacity at column 5 has to stay 1 and at column 50 it has to stay 0,
// with the format unchanged.
TEST_F(FilterDialog, LeavesTransparentFilesWhatTheyAre) {
    for (const char* name : {"a.png", "b.gif"}) {
        files = {folder.path + "/" + name};
        outputOf("convert -size 60x40 xc:none -fill red -draw 'rectangle 0,0 29,39' " + files[0]);
        std::deque<DialogStep> steps = {clicks(ApplyFilter)};
        if (files[0].ends_with("gif")) steps.push_back(clicks(IDOK)); // accepts fewer colours
        EXPECT_EQ(run(steps), IDOK) << name;
        EXPECT_EQ(outputOf("identify -format '%m %[fx:p{5,5}.a] %[fx:p{50,5}.a]' " + files[0]),
                  std::string(name).ends_with("png") ? "PNG 1 0" : "GIF 1 0");
    }
    const FILETIME old = fromUnixTime(1'000'000'000); // the GIF file alone tells it, and may be deleted afterwards
    ASSERT_TRUE(setFileTimes(files[0], old));
    // Here `files` still holds b.gif from the last round. Instead of accepting fewer colours, the
    // user chooses another format, and the new b.png must carry on the time of the GIF file.
    EXPECT_EQ(run({clicks(ApplyFilter), clicks(ChooseOtherFormat), clicks(IDOK), clicks(ApplyFilter)}), IDOK);
    EXPECT_EQ(toUnixTime(fileInfo(folder.path + "/b.png")->written), toUnixTime(old));
}

// A grey JPEG file has no room for colours, so it must not be saved as grey again once a filter
// has tinted it. Sepia has to leave clearly more red than blue.
TEST_F(FilterDialog, GivesGreyPhotographsTheirNewColours) {
    add("a.jpg", jpegFormat);
    outputOf("convert -size 60x40 xc:gray70 -colorspace gray " + files[0]);
    EXPECT_EQ(run({clicks(ApplyFilter)}), IDOK);
    const COLORREF seen = colorOfFile(files[0]);
    EXPECT_GT(GetRValue(seen), GetBValue(seen) + 10);

    // The first run has coloured the file, so a grey one is made again for the second filter.
    outputOf("convert -size 60x40 xc:gray70 -colorspace gray " + files[0]);
    SettingsWriteInt("Dialogs\\Filters\\Colors\\Files", "Red", 130);
    EXPECT_EQ(FilterDialogTest::run(ColorPage, {clicks(ApplyFilter)}), IDOK);
    const COLORREF redder = colorOfFile(files[0]);
    EXPECT_GT(GetRValue(redder), GetGValue(redder) + 10) << "nothing but red has changed";
    SettingsDeleteKeyTree("Dialogs\\Filters\\Colors");
}

// A negative of a grey picture is grey, so the file should keep its colour space, profile and
// compression instead of growing to true colours. Where something else is expected, the table says
// so, as for the transparent PNG file and the fax.
TEST_F(FilterDialog, GreyPagesStayGreyAndSmall) {
    const std::string grey = "\\( -size 600x400 gradient: -colorspace gray -depth 8 "
                             "-profile /usr/share/color/icc/ghostscript/sgray.icc \\) ";
    const struct {
        std::string name, how;
        const char* after = ""; // "": as before
    } pictures[] = {
        {"a.jpg", grey},
        {"a.png", grey},
        {"a.bmp", "-size 200x101 gradient: -depth 8 -type palette -compress none"}, // 61 kB in true colours
        {"fax.bmp", "-size 200x101 xc:white -monochrome"},
        {"clear.png", "-size 600x400 xc:none -fill gray30 -draw 'rectangle 0,0 299,399'", "sRGB  Zip false;"},
        {"a.tif", grey + "-compress LZW"},
        {"mixed.tif", "-size 60x40 gradient:red-blue " + grey + "-depth 8 -compress Zip"},
        {"fax.tif", "-size 600x400 xc:white -monochrome -compress Group4", "Gray  LZW true;"},
    };
    for (const auto& picture : pictures) {
        files = {folder.path + "/" + picture.name};
        ASSERT_EQ(outputOf("convert " + picture.how + " " + files[0] + " 2>&1"), "");
        const auto look = [&] {
            // One record is printed for each page, so a grey page beside a coloured one in
            // mixed.tif is checked by itself.
            return outputOf("identify -format '%[colorspace] %[profile:icc] %C %[opaque];' " + files[0] +
                            " 2> /dev/null");
        };
        const std::string before = look();
        EXPECT_EQ(FilterDialogTest::run(NegativePage, {clicks(ApplyFilter)}), IDOK);
        EXPECT_EQ(look(), *picture.after ? picture.after : before) << picture.name;
        // The limit catches files that have grown: in true colours, the BMP picture of 200x101
        // takes 200 * 3 * 101 = 60,600 bytes for its pixels alone, but only 20,200 with a palette.
        EXPECT_LT(fileInfo(files[0])->size, 60'000u) << picture.name;
    }
}

// Settings that change nothing must not cause a JPEG file to be compressed again, which would cost
// quality. Both JPEG files keep their bytes, one after "Apply" and the other after "Apply to all",
// and the first keeps its time as well.
TEST_F(FilterDialog, LeavesFilesAloneThatLookAsBefore) {
    add("a.jpg", jpegFormat);
    add("b.png");
    add("c.jpg", jpegFormat);
    const auto first = readFile(files[0]), last = readFile(files[2]);
    const FILETIME written = fileInfo(files[0])->written;
    EXPECT_EQ(FilterDialogTest::run(ColorPage, {clicks(FilterDefaults), clicks(ApplyFilter), clicks(ApplyToAll)}),
              IDOK);
    EXPECT_EQ(*readFile(files[0]), *first);
    EXPECT_EQ(*readFile(files[2]), *last);
    EXPECT_TRUE(fileInfo(files[0])->written == written);

    files.resize(1);
    outputOf("exiftool -q -overwrite_original -GPSLatitude=47 " + files[0]);
    constexpr const char* size = "Dialogs\\Convert\\Size"; // at 100%, only the metadata change
    for (const auto& [name, value] : {std::pair{"PSRadio", 2}, {"PSPercent", 100}})
        SettingsWriteInt(size, name, value);
    // The opposite case: the pixels stay the same, but the file has to be written because its
    // metadata are to go.
    EXPECT_EQ(FilterDialogTest::run(SizePage, {leavesOutData, clicks(ApplyFilter)}), IDOK);
    EXPECT_EQ(outputOf("exiftool -GPSLatitude " + files[0]), "") << "the position was to be left out";
    SettingsDeleteKeyTree(size);
}

// Enter is pressed once too often with ease, so it has to choose the answer that keeps the
// originals. Only an explicit "Yes" halves both pictures from 60x40 to 30x20.
TEST_F(FilterDialog, AsksOnceBeforeAllOriginalsGetSmaller) {
    constexpr const char* size = "Dialogs\\Convert\\Size";
    for (const auto& [name, value] : {std::pair{"PSRadio", 2}, {"PSPercent", 50}})
        SettingsWriteInt(size, name, value);
    for (const char* name : {"a.png", "b.png"})
        add(name);
    const auto sizes = [&] { return outputOf("identify -format '%wx%h ' " + folder.path + "/*.png"); };
    const auto pressesEnter = does([] { memoryHost().press(VK_RETURN); });
    EXPECT_EQ(FilterDialogTest::run(SizePage, {clicks(ApplyToAll), pressesEnter, clicks(IDCANCEL)}), IDCANCEL);
    EXPECT_EQ(sizes(), "60x40 60x40 ");
    EXPECT_EQ(FilterDialogTest::run(SizePage, {clicks(ApplyToAll), clicks(IDYES)}), IDOK);
    EXPECT_EQ(sizes(), "30x20 30x20 ");
    SettingsDeleteKeyTree(size);
}

// A film shows what was cut away, and tells more than camera data.
TEST_F(FilterDialog, RemovesWhatBelongsToTheOldPictureAfterOneQuestion) {
    // The length is given because the text begins with null characters, where a plain C string
    // would end. The literal is split because the "f" would otherwise be read as another digit of
    // the hexadecimal number before it.
    const std::string film("\0\0\0\x12"
                           "ftypmp42 film",
                           17);
    constexpr const char* size = "Dialogs\\Convert\\Size";
    const struct {
        int page, percent;
        bool drops, asks;
    } cases[] = {{SizePage, 50, false, true}, {SizePage, 100, true, true}, {SepiaPage, 100, false, false}};
    for (const auto& [page, percent, drops, asks] : cases) {
        files.clear();
        for (const char* name : {"a.jpg", "b.jpg", "c.png"})
            add(name, std::string_view(name).ends_with("png") ? pngFormat : jpegFormat);
        for (const std::string& file : {files[0], files[1]})
            ASSERT_TRUE(replaceFile(file, *readTextFile(file) + film));
        // The PNG file has its metadata in a separate file beside it, which has to disappear only
        // if the data are to be left out.
        const std::string texts = files[2] + ".exif";
        const std::unique_ptr<CImageExifData> exif(KxlCreateExifSection(0, 1));
        ASSERT_TRUE(KxlExifWriteExternFile(texts.c_str(), exif.get()));
        SettingsDeleteKeyTree(size);
        for (const auto& [name, value] : {std::pair{"PSRadio", 2}, {"PSPercent", percent}})
            SettingsWriteInt(size, name, value);
        const auto holdsFilm = [&](int file) { return readTextFile(files[size_t(file)])->ends_with(film); };
        // Builds the script for one run. The box for the data has to be clicked before "Apply to
        // all", and the question about smaller originals comes before the one about films, so the
        // answers in `answers` are for the latter.
        const auto apply = [&](const std::vector<DialogStep>& answers) {
            std::deque<DialogStep> steps = {clicks(ApplyToAll)};
            if (drops) steps.push_front(leavesOutData);
            if (page == SizePage && percent < 100) steps.push_back(clicks(IDYES)); // they may become smaller
            steps.insert(steps.end(), answers.begin(), answers.end());
            return FilterDialogTest::run(page, steps);
        };
        if (asks) {
            // After "No" both films must still be there, and the files are then used for the run
            // with "Yes".
            EXPECT_EQ(apply({clicks(IDNO), clicks(IDCANCEL)}), IDCANCEL);
            EXPECT_TRUE(holdsFilm(0) && holdsFilm(1));
        }
        EXPECT_EQ(apply(asks ? std::vector{clicks(IDYES)} : std::vector<DialogStep>()), IDOK);
        EXPECT_EQ(holdsFilm(0), !asks);
        EXPECT_EQ(holdsFilm(1), !asks);
        EXPECT_EQ(fileExists(texts), !drops);
    }

    // The session ends while it asks, and the last picture is ready.
    ASSERT_TRUE(replaceFile(files[0], *readTextFile(files[0]) + film));
    SettingsWriteInt(size, "PSPercent", 50);
    // Waits until a question is open and then ends the message loop. Without an answer nothing may
    // be saved, so c.png keeps its 60x40 although it could have been written at half the size.
    const auto end = [] {
        if (GetDlgItem(GetActiveWindow(), IDYES)) return PostQuitMessage(0), true;
        return false;
    };
    FilterDialogTest::run(SizePage, {clicks(ApplyToAll), clicks(IDYES), end});
    EXPECT_EQ(outputOf("identify -format %wx%h " + files[2]), "60x40");
    MSG message;
    // Takes a WM_QUIT that is still waiting out of the queue. Otherwise it would end the message
    // loop of the next test at once.
    PeekMessage(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE);
    SettingsDeleteKeyTree(size);
}

// Goes through the answers to the question about a newer file. "No" leaves it alone and reads it
// again, so a second "Apply" works on the newer picture. "Yes" replaces its pixels with the
// changed old picture, but the title written by the other program has to survive.
TEST_F(FilterDialog, AsksBeforeItReplacesWhatAnotherProgramHasWritten) {
    const COLORREF newer = RGB(30, 60, 200);
    const auto write = does([&] {
        savePicture(files[0], newer, 300, 200, pngFormat); // another size, in case clocks are coarse
        outputOf("exiftool -q -overwrite_original -XMP:Title=newer " + files[0]);
    });
    const auto titleNow = [&] { return outputOf("exiftool -s3 -XMP:Title " + files[0]); };
    const auto isThere = [&] { return colorOfFile(files[0]) == newer; };
    const auto begin = [&] {
        files.clear();
        add("a.png");
    };
    begin();
    EXPECT_EQ(run({write, clicks(ApplyFilter), clicks(IDNO), does([&] { EXPECT_TRUE(isThere()); }), clicks(IDCANCEL)}),
              IDCANCEL);
    begin();
    EXPECT_EQ(run({write, clicks(ApplyFilter), clicks(IDYES)}), IDOK);
    EXPECT_EQ(colorOfFile(files[0]), sepiaOf(color));
    EXPECT_EQ(titleNow(), "newer\n") << "only the picture is replaced";
    begin();
    EXPECT_EQ(run({write, clicks(ApplyFilter), clicks(IDNO), clicks(ApplyFilter)}), IDOK);
    EXPECT_EQ(colorOfFile(files[0]), sepiaOf(newer)) << "it was read again";

    const auto isAsked = [] { return GetDlgItem(GetActiveWindow(), IDNO) != nullptr; };
    for (const int answer : {IDNO, IDYES}) {
        begin();
        outputOf("convert " + files[0] + " -define png:bit-depth=16 -depth 16 " + files[0]);
        // The file is written while the question about 16 bits is open. The first "Yes" answers
        // that one, and only then does mayReplaceFile() find a new stamp and ask its own question,
        // which gets the answer of this round.
        std::deque<DialogStep> steps{clicks(ApplyFilter), isAsked, write, clicks(IDYES), clicks(answer)};
        if (answer == IDNO) steps.push_back(clicks(IDCANCEL));
        run(std::move(steps));
        EXPECT_EQ(colorOfFile(files[0]), answer == IDNO ? newer : sepiaOf(color)) << "written during a question";
        EXPECT_EQ(titleNow(), "newer\n");
    }
}

// The end of the second JPEG file is cut off, so saving it again might lose something, and the
// dialog asks. After "No" it keeps its bytes, while the files after it are still changed. The
// dialog remains open with it, which the click on the defaults relies on.
TEST_F(FilterDialog, LeavesOutFilesThatMustNotLoseAnything) {
    for (const char* name : {"a.jpg", "b.jpg", "c.jpg"})
        add(name, jpegFormat);
    std::string damaged = *readTextFile(files[1]);
    damaged.resize(damaged.size() - 10);
    ASSERT_TRUE(replaceFile(files[1], damaged));
    EXPECT_EQ(run({clicks(ApplyToAll), clicks(IDNO), clicks(FilterDefaults), clicks(IDCANCEL)}), IDCANCEL);
    EXPECT_EQ(*readTextFile(files[1]), damaged);
    EXPECT_TRUE(isNear(colorOfFile(files[2]), sepiaOf(color))) << "the others don't wait for it";
}

// With a strip and a wide page, the controls have to fit on 1024x768 pixels. The rightmost control
// of the page must end before the part beside it begins.
TEST_F(FilterDialog, FitsIntoASmallScreenWithItsStrip) {
    const HostScreen usual = std::exchange(memoryHost().screens, {{0, 0, 1024, 768}, {0, 0, 1024, 768}, 96});
    add("a.png");
    add("b.png");
    for (const auto& [page, widest] : {std::pair{ColorPage, GammaMode}, {EnhancementPage, CorrectionTip}}) {
        RECT control, beside;
        const auto look = [&] {
            const HWND dialog = GetActiveWindow();
            GetWindowRect(GetDlgItem(dialog, AutoPreview), &beside);
            HWND each = GetWindow(dialog, GW_CHILD);
            // The page is one of the dialog's children, but it isn't known which. GetWindowRect()
            // fails for a child without the wanted control, so the loop goes on until it has
            // filled in the rectangle.
            while (each && !GetWindowRect(GetDlgItem(each, widest), &control))
                each = GetWindow(each, GW_HWNDNEXT);
        };
        FilterDialogTest::run(page, {does(look), clicks(IDCANCEL)});
        // The lower limit makes sure that a control far to the right was really measured.
        EXPECT_GT(control.right, 700);
        EXPECT_LT(control.right, beside.left);
    }
    memoryHost().screens = usual;
}

// The new picture is black, so its negative is white. The editor gets this as a separate picture
// that it owns, and the one it passed in must stay black.
TEST_F(FilterDialog, GivesTheEditorItsPicture) {
    const OwnedImage image(KBLCreateImage(30, 20, 24));
    CFilterDlg dialog(ground, NegativePage, image.get(), "new.png");
    memoryHost().later([] { clicks(ApplyFilter)(); });
    ASSERT_EQ(dialog.DoModal(), IDOK);
    const OwnedImage result(dialog.TakeResult());
    EXPECT_EQ(colorOf(result.get()), RGB(255, 255, 255));
    EXPECT_EQ(colorOf(image.get()), 0u);
}

// At 600%, a picture 30,000 pixels wide would need 180,000, which can't be made. giveResult() then
// has to show a message and keep the dialog open, so the script closes first the message and then
// the dialog.
TEST_F(FilterDialog, TellsTheEditorsUserWhatCouldNotBeDone) {
    constexpr const char* size = "Dialogs\\Convert\\Size";
    for (const auto& [name, value] : {std::pair{"PSRadio", 2}, {"PSPercent", 600}})
        SettingsWriteInt(size, name, value);
    const OwnedImage wide(KBLCreateImage(30000, 2, 24));
    CFilterDlg dialog(ground, SizePage, wide.get(), "wide.png");
    steps = {clicks(ApplyFilter), does([] { EXPECT_TRUE(clicks(IDOK)()) << "no message"; }), clicks(IDCANCEL)};
    memoryHost().later([this] { next(); });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
    SettingsDeleteKeyTree(size);
}
} // namespace
