/*
 * Runs the filter pages on real pictures in a folder and checks which files exist afterwards, and
 * in which colour. A test fills `files` with add(), writes settings and hands run() a list of
 * steps for the dialogs that open; a step that returns false is tried again, so it can wait for a
 * question. Other tests go without run() and call the work's Decide() and then `saving.run`
 * themselves, in the order that FileRun keeps. Pictures from add() have `color` and those that
 * stand for other files have otherColor(), so the colour of a result tells where it came from.
 */
#include <fcntl.h>
#include <unistd.h>

#include <filesystem>

#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_convert_ids.h"
#include "Platform_pictures_ids.h"
#include "imaging/core/exif_data.h"
#include "imaging/metadata/audio_notes.h"
#include "imaging/metadata/exif_files.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/filters/filter_pages.h"
#include "photo_browser/filters/format_settings.h"
#include "photo_browser/filters/target_files.h"
#include "photo_browser/filters/test_filter_dialog.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/time.h"
#include "platform/windows/controls/combo_box.h"

using namespace KPX5Res_ids;

namespace {
constexpr int cancelWork = 25039;

// The value of `policy` is used as an index, so the entries of the list have to be in the order of
// ExistingFiles. EnumChildWindows() also reaches controls inside a page, while GetDlgItem() finds
// direct children only.
DialogStep choosesForExisting(ExistingFiles policy) {
    return does([policy] {
        EnumChildWindows(GetActiveWindow(), [&](HWND control) {
            if (GetDlgCtrlID(control) == IfFileExists) SendMessage(control, CB_SETCURSEL, WPARAM(policy));
            return true;
        });
    });
}

struct FileRuns : FilterDialogTest {
    // JPEG files don't keep colours exactly, so tests compare them by isNear(), while PNG files
    // have to match exactly.
    void SetUp() override {
        SettingsWriteInt("Dialogs\\Convert\\Format", "PFPalette", jpegFormat);
        SettingsWriteInt("Dialogs\\Convert\\Format", "PFFormat", 24);
        SettingsWriteInt("Dialogs\\Convert\\Format", "PFJpegQuality", 95);
    }
    // Starting at 1000 gives all names the same length, so that their order as texts is that of
    // their numbers: 40 files are 1000.png to 1039.png.
    void addMany(int count) {
        for (int i = 0; i < count; ++i)
            add(std::to_string(1000 + i) + ".png");
    }
    static COLORREF otherColor() { return RGB(10, 20, 220); }
    std::string at(const std::string& name) const { return folder.path + "/" + name; }
    static std::filesystem::perms permissionsOf(const std::string& path) {
        return std::filesystem::status(path).permissions();
    }
    // Counts the sources, too, and whatever lies beside the pictures.
    size_t fileCount() const { return listFolder(folder.path)->size(); }
};

TEST_F(FileRuns, MakeNewFilesAndLeaveTheOldOnes) {
    addMany(40);
    EXPECT_EQ(run(conversionPage, {clicks(ApplyToAll)}), IDOK);
    // 40 sources and one new JPEG file for each of them.
    EXPECT_EQ(fileCount(), 80u);
    for (const std::string& file : files) {
        EXPECT_EQ(colorOfFile(file), color);
        // Cuts off the last three letters but not the dot: "1000.png" becomes "1000." and then
        // "1000.jpg".
        EXPECT_TRUE(isNear(colorOfFile(file.substr(0, file.size() - 3) + "jpg"), color)) << file;
    }
}

TEST_F(FileRuns, StopWhenTheUserWantsIt) {
    addMany(200);
    // The first cancel ends only the run, and the dialog stays open with the remaining files;
    // IDCANCEL then closes it.
    EXPECT_EQ(run(conversionPage, {clicks(ApplyToAll), clicks(cancelWork), clicks(IDCANCEL)}), IDCANCEL);
    // A complete run would leave 200 sources and 200 new files. The exact number is open, since
    // files accepted before the cancel are still saved.
    EXPECT_LT(fileCount(), 400u);
}

// The first picture is the largest, so that the others are ready when it is.
TEST_F(FileRuns, LeaveFilesToOtherProgramsAfterCancel) {
    for (const char* name : {"a.png", "b.png", "c.png"})
        add(name);
    savePicture(files[0], color, 3000, 2000, pngFormat);
    // Makes the run ask about c.png. By then a.png and b.png are accepted but not saved yet, since
    // advance() decides on files in one loop and saves them in the next.
    savePicture(at("c.jpg"), otherColor());
    // Plays the other program while the question is open. The stamp of a.png then differs from the
    // one taken when it was read, and after the cancel save() leaves such a file alone instead of
    // changing it again.
    const auto writeMeanwhile = [&] {
        if (!GetDlgItem(GetActiveWindow(), ReplaceExisting)) return false;
        savePicture(files[0], otherColor(), 300, 200, pngFormat);
        return true;
    };
    // Waits until the run is over, which shows in the button being enabled again. Deleting c.jpg
    // frees the name, so that the second run has nothing to ask.
    const auto look = [&] {
        if (!IsWindowEnabled(GetDlgItem(GetActiveWindow(), ApplyToAll))) return false;
        EXPECT_FALSE(fileExists(at("a.jpg")));
        EXPECT_TRUE(fileExists(at("b.jpg"))) << "it was accepted before";
        return bool(deleteFile(at("c.jpg")));
    };
    // The first IDCANCEL answers the question and stops the run. The second ApplyToAll then
    // converts what stayed in the strip, a.png with its new content and c.png.
    EXPECT_EQ(run(FormatPage, {clicks(ApplyToAll), writeMeanwhile, clicks(IDCANCEL), look, clicks(ApplyToAll)}), IDOK);
    EXPECT_TRUE(isNear(colorOfFile(at("a.jpg")), otherColor())) << "it was still in the list";
}

// The dialog has one answer for this file, and one for all following files.
TEST_F(FileRuns, AskWhatHappensToFilesThatAreThere) {
    // `radio` is the answer for a.png, and `following` the index of the answer for the files after
    // it, which are checked by c.png. With ReplaceExisting and 1, a.jpg is replaced and c.jpg
    // stays as it was; with 2, both are replaced; with RenameNew and 3, both old files stay and
    // the new ones get " (1)".
    struct {
        int radio, following;
        bool firstChanged, othersChanged, othersRenamed;
    } const cases[] = {{ReplaceExisting, 1, true, false, false},
                       {ReplaceExisting, 2, true, true, false},
                       {RenameNew, 3, false, false, true}};
    for (const auto& each : cases) {
        files.clear();
        // Gives each case the same start: new sources, old pictures in their way with a text file
        // beside them, and no numbered names left from the case before.
        for (const char* name : {"a", "b", "c"}) {
            add(std::string(name) + ".png");
            savePicture(at(name) + ".jpg", otherColor());
            ASSERT_TRUE(replaceFile(at(name) + ".jpg.exif", "of the old picture"));
            (void)deleteFile(at(name) + " (1).jpg");
        }
        const auto choose =
            does([&] { SendDlgItemMessage(GetActiveWindow(), FollowingFiles, CB_SETCURSEL, WPARAM(each.following)); });
        EXPECT_EQ(run(FormatPage, {clicks(ApplyToAll), clicks(each.radio), choose, clicks(IDOK)}), IDOK);
        // At first the targets have otherColor(), so `color` means that the file was made from the
        // source.
        const auto isChanged = [&](const char* name) { return isNear(colorOfFile(at(name)), color); };
        EXPECT_EQ(isChanged("a.jpg"), each.firstChanged) << each.following;
        EXPECT_EQ(fileExists(at("a (1).jpg")), !each.firstChanged);
        EXPECT_EQ(isChanged("c.jpg"), each.othersChanged) << each.following;
        EXPECT_EQ(fileExists(at("a.jpg.exif")), !each.firstChanged) << "or they would tell of the new one";
        EXPECT_EQ(fileExists(at("c (1).jpg")), each.othersRenamed);
    }
}

TEST_F(FileRuns, ReplaceNothingByKeysThatWereMeantForThePictures) {
    add("a.png");
    savePicture(at("a.jpg"), otherColor());
    // Return has to confirm the answer that makes a new file, whichever arrow was pressed before.
    // As a.png is converted once in each round, the four rounds give a (1).jpg to a (4).jpg.
    for (const int arrow : {VK_LEFT, VK_RIGHT, VK_UP, VK_DOWN}) {
        // Without waiting for the question, the keys would go to the dialog below it.
        const auto answer = [&] {
            if (!GetDlgItem(GetActiveWindow(), ReplaceExisting)) return false;
            memoryHost().press(arrow);
            memoryHost().press(VK_RETURN);
            return true;
        };
        EXPECT_EQ(run(FormatPage, {clicks(ApplyFilter), answer}), IDOK);
        EXPECT_TRUE(isNear(colorOfFile(at("a.jpg")), otherColor())) << arrow;
    }
    EXPECT_TRUE(fileExists(at("a (4).jpg")));
}

TEST_F(FileRuns, TakeAlongTextsThatLieBesideAPicture) {
    CImageExifData texts;
    texts.SetImageTag(ExifTagEntry::text(270, "title"));
    ASSERT_TRUE(KxlExifWriteExternFile(at("a.bmp.exif").c_str(), &texts)); // adds the current time
    // Left over beside a name that is free. If it stayed, it would be taken for the texts of the
    // new a.jpg.
    ASSERT_TRUE(replaceFile(at("a.jpg.exif"), "of a picture that another program has deleted"));
    for (const int format : {pngFormat, jpegFormat}) { // which has a place for them
        // Also removes what SetUp() and the round before have written, so that only the format is
        // set.
        SettingsDeleteKeyTree("Dialogs\\Convert\\Format");
        SettingsWriteInt("Dialogs\\Convert\\Format", "PFPalette", format);
        files.clear();
        add("a.bmp", bmpFormat);
        EXPECT_EQ(run(FormatPage, {clicks(ApplyFilter)}), IDOK);
    }
    // A missing copy counts as an empty text here, so the comparison fails instead of reading a
    // result that isn't there.
    EXPECT_EQ(readFile(at("a.png.exif")).valueOr({}), *readFile(at("a.bmp.exif")));
    EXPECT_TRUE(fileExists(at("a.jpg")) && !fileExists(at("a.jpg.exif")));
}

// Copies of old pictures would otherwise all be from today.
TEST_F(FileRuns, CopiesKeepTheDateAndTheNote) {
    const std::string format = "Dialogs\\Convert\\Format", rename = "Dialogs\\Convert\\Rename";
    SettingsWriteInt(rename, "Enabled", 1);
    SettingsWriteInt(rename, "PPRename", 1);
    SettingsWriteString(rename, "PPName", "copy");
    const FILETIME old = fromUnixTime(1'000'000'000);
    CImageExifData exif;
    exif.SetExifTag(ExifTagEntry::text(36867, "1999:05:06 07:08:09"));
    // The first three values describe the source and the settings, the last two what is expected.
    // A picture that tells its date itself gives its copy a new file time, with or without its
    // data. A note is lost only if the data is dropped; one inside the picture comes out as a file
    // of its own.
    const struct {
        bool tellsDate, isNoteInside, dropsData, keepsTime, getsNote;
    } cases[] = {{false, false, false, true, true},
                 {true, false, false, false, true},
                 {false, true, false, true, true},
                 {false, false, true, true, false},
                 {true, false, true, false, false}};
    for (const auto& [tellsDate, isNoteInside, dropsData, keepsTime, getsNote] : cases) {
        SettingsWriteDword(format, "PFDropData", dropsData);
        SettingsWriteInt(format, "PFPalette", isNoteInside ? pngFormat : jpegFormat); // PNG files have no place for it
        const std::string copy = at(isNoteInside ? "copy.png" : "copy.jpg"), note = at("copy.wav");
        files.clear();
        add("a.jpg", jpegFormat);
        ASSERT_TRUE(replaceFile(at("a.wav"), "a note"));
        const std::string& picture = files[0];
        // The right side of `||` runs only in the cases that need it, so the others pass without
        // touching the picture.
        ASSERT_TRUE(!tellsDate || KxlExifJPGUpdateData(picture.c_str(), &exif, 0, 0));
        // The note is first written as a file and then moved into the picture. Without deleting
        // a.wav, the test couldn't tell which of the two was copied.
        ASSERT_TRUE(!isNoteInside ||
                    (KxlJpegIntegrateAudio(picture.c_str(), at("a.wav").c_str()) && deleteFile(at("a.wav"))));
        // Has to come last, since writing the date or the note into the picture gives the file a
        // new time.
        ASSERT_TRUE(setFileTimes(picture, old));
        EXPECT_EQ(run(conversionPage, {clicks(ApplyFilter)}), IDOK);
        const FILETIME written = fileInfo(copy)->written;
        // A tick is 100 nanoseconds, so the copy may be up to one second later than the original.
        EXPECT_EQ(written >= old && written.ticks < old.ticks + 10'000'000, keepsTime) << tellsDate << dropsData;
        EXPECT_EQ(readTextFile(note).valueOr({}), getsNote ? "a note" : "") << isNoteInside;
        EXPECT_TRUE(!getsNote || permissionsOf(note) == permissionsOf(copy)) << "others see it, but can't hear it";
        // All cases use the same names; a copy that stayed would be in the way of the next one.
        for (const std::string& file : {copy, note})
            (void)deleteFile(file);
    }
    SettingsDeleteKeyTree(format);
    SettingsDeleteKeyTree(rename);
}

TEST_F(FileRuns, KeepEndingsThatNameTheFormat) {
    add("a.JPG", jpegFormat);
    // The target has the ending "JPG" like the source and is therefore the source itself, which is
    // why there is a question to answer. With "jpg", it would be a new name where file names are
    // case-sensitive.
    EXPECT_EQ(run(FormatPage, {clicks(ApplyFilter), clicks(RenameNew), clicks(IDOK)}), IDOK);
    EXPECT_TRUE(fileExists(at("a (1).JPG")));
    EXPECT_EQ(fileCount(), 2u);
}

// Names are chosen before the first file is written.
TEST_F(FileRuns, GiveNoNameToTwoPictures) {
    const std::string rename = "Dialogs\\Convert\\Rename";
    SettingsWriteInt(rename, "Enabled", 1);
    SettingsWriteInt(rename, "PPRename", 1);
    SettingsWriteInt(rename, "PPOverwrite", int(ExistingFiles::FreeName));
    SettingsWriteString(rename, "PPName", "same");
    addMany(8);
    // Each of the two runs adds eight files to the eight sources, 8 + 8 + 8 = 24. The new ones are
    // same.jpg and same (1).jpg to same (15).jpg.
    for (const ExistingFiles policy : {ExistingFiles::Skip, ExistingFiles::FreeName})
        EXPECT_EQ(run(conversionPage, {choosesForExisting(policy), clicks(ApplyToAll)}), IDOK) << "nothing to ask";
    EXPECT_EQ(fileCount(), 24u);
    // Renaming moves the eight sources to same.png and same (1).png to same (7).png, so the number
    // of files doesn't change.
    EXPECT_EQ(run(RenamePage, {clicks(ApplyToAll)}), IDOK);
    EXPECT_EQ(fileCount(), 24u);
    EXPECT_TRUE(fileExists(at("same.png")) && fileExists(at("same (7).png")) && fileExists(at("same (15).jpg")));

    // Whoever answers "Yes" loses no picture, whatever was chosen for other files.
    SettingsWriteString(rename + "\\Alone", "PPName", "{N1-1}");
    // 1.png, 1000.png, 1001.png and 1002.png all ask for the name 1.png. The first has it already,
    // and the others have to get numbers under each policy. Deleting the four files proves that
    // they are there and clears the folder for the next round.
    for (const ExistingFiles policy : {ExistingFiles::Ask, ExistingFiles::Skip, ExistingFiles::Replace}) {
        files.clear();
        add("1.png"); // keeps its name
        addMany(3);
        EXPECT_EQ(run(RenamePage, {choosesForExisting(policy), clicks(ApplyToAll), clicks(IDYES)}), IDOK);
        for (const char* name : {"1.png", "1 (1).png", "1 (2).png", "1 (3).png"})
            EXPECT_TRUE(deleteFile(at(name))) << name;
    }

    files.clear();
    SettingsWriteString(rename + "\\Alone", "PPName", "{C}");
    SettingsWriteInt(rename + "\\Alone", "PPCounterStart", 0);
    // 1.png becomes 0.png, 2.png becomes 1.png and 3.png becomes 2.png. This works only one after
    // the other, which canBegin() ensures by starting no file behind one that is only renamed.
    for (const char* name : {"1.png", "2.png", "3.png"})
        add(name);
    EXPECT_EQ(run(RenamePage, {clicks(ApplyToAll)}), IDOK) << "each makes room for the next";
    EXPECT_TRUE(fileExists(at("0.png")) && fileExists(at("2.png")) && !fileExists(at("3.png")));
    SettingsDeleteKeyTree(rename);
}

TEST_F(FileRuns, NumberWhatIsTriedFirstLikeTheRest) {
    const std::string rename = "Dialogs\\Convert\\Rename";
    SettingsWriteInt(rename, "Enabled", 1);
    SettingsWriteInt(rename, "PPRename", 1);
    SettingsWriteString(rename, "PPName", "{C}");
    // Ten files, so that numbers have two digits. The first click uses 01 for one file, and the
    // other nine have to go on with 02 and keep the width, though fewer than ten are left.
    addMany(10);
    EXPECT_EQ(run(conversionPage, {clicks(ApplyFilter), clicks(ApplyToAll)}), IDOK);
    EXPECT_TRUE(fileExists(at("01.jpg")) && fileExists(at("02.jpg")) && fileExists(at("10.jpg")));
    SettingsDeleteKeyTree(rename);
}

TEST_F(FileRuns, ReplaceNoPictureByAnotherOne) {
    constexpr const char* rename = "Dialogs\\Convert\\Rename";
    SettingsWriteInt(rename, "Enabled", 1);
    // The second case goes file by file and has only one IDYES for three clicks, so the question
    // may come only once.
    const struct {
        ExistingFiles policy;
        std::deque<DialogStep> buttons;
        bool isConverted; // whether the others get names of their own
    } cases[] = {
        {ExistingFiles::Replace, {clicks(ApplyToAll), clicks(IDYES)}, true},
        {ExistingFiles::Replace, {clicks(ApplyFilter), clicks(IDYES), clicks(ApplyFilter), clicks(ApplyFilter)}, true},
        {ExistingFiles::Skip, {clicks(ApplyToAll)}, false}};
    for (const auto& [policy, buttons, isConverted] : cases) {
        files.clear();
        // All three ask for a.jpg, which is itself one of the sources. If converted, a.png and
        // a.bmp get a (1).jpg and a (2).jpg; under Skip they are left out.
        for (const char* name : {"a.jpg", "a.png", "a.bmp"})
            add(name, KBLGetFormatFileNDA(name));
        // Sets a.jpg apart from the other two, so that its colour would show if one of them had
        // replaced it.
        savePicture(files[0], otherColor());
        std::deque<DialogStep> all = buttons;
        all.push_front(choosesForExisting(policy));
        EXPECT_EQ(run(conversionPage, all), IDOK) << "nothing to ask";
        EXPECT_TRUE(isNear(colorOfFile(files[0]), otherColor()));
        for (const char* name : {"a (1).jpg", "a (2).jpg"}) {
            EXPECT_EQ(fileExists(at(name)) && isNear(colorOfFile(at(name)), color), isConverted) << name;
            (void)deleteFile(at(name));
        }
    }

    // Originals are replaced only after a question, which comes once, and again before they lose more.
    files.clear();
    for (const char* name : {"b.jpg", "c.jpg", "d.jpg"})
        add(name, jpegFormat);
    const auto before = FileStamp::of(files[0]);
    const DialogStep replace = choosesForExisting(ExistingFiles::Replace);
    // Each row sets one value that makes the pictures lose something and names the sentence that
    // the question has to add; `usual` is put back afterwards. The last row loses nothing and adds
    // no sentence.
    const struct {
        const char *section, *name;
        int value, usual;
        const char* told;
    } losses[] = {
        {"Dialogs\\Convert\\Size", "Enabled", 1, 0, "\nThey get smaller for good."},
        {"Dialogs\\Convert\\Format", "PFFormat", greyDepth, 24, "\nThey lose colours for good."},
        {"Dialogs\\Convert\\Format", "PFDropData", 1, 0, "\nThey lose their dates, texts and camera data for good."},
        {"Dialogs\\Convert\\Format", "PFFormat", 24, 24, ""}};
    for (const auto& [section, name, value, usual, lost] : losses) {
        SettingsWriteInt(section, name, value);
        // An empty text means that the question isn't open yet, so the step is tried again.
        const auto isTold = [&, lost = lost] {
            const std::string told = GetDlgItemText(GetActiveWindow(), Platform_ids::WarningSign);
            EXPECT_TRUE(told.empty() || told == std::string("Replace the originals themselves?") + lost) << told;
            return !told.empty();
        };
        EXPECT_EQ(run(conversionPage, {replace, clicks(ApplyToAll), isTold, clicks(IDNO), clicks(IDCANCEL)}), IDCANCEL);
        SettingsWriteInt(section, name, usual);
    }
    // Each of the four questions was answered by No, so the original must not have been written
    // even once.
    EXPECT_TRUE(FileStamp::of(files[0]) == before);
    const DialogStep dropsData = does([] {
        EnumChildWindows(GetActiveWindow(), [](HWND control) {
            if (GetDlgCtrlID(control) == DropData) memoryHost().click(control, {8, 8});
            return true;
        });
    });
    // Yes for b.jpg also covers c.jpg. Then dropping the data is switched on, and d.jpg needs a
    // second Yes because it would lose more than was agreed to.
    EXPECT_EQ(run(conversionPage, {replace, clicks(ApplyFilter), clicks(IDYES), clicks(ApplyFilter), dropsData,
                                   clicks(ApplyFilter), clicks(IDYES)}),
              IDOK);
    SettingsWriteDword("Dialogs\\Convert\\Format", "PFDropData", 0);
    EXPECT_FALSE(FileStamp::of(files[0]) == before);
    const auto replaceAll = does(
        [] { SendDlgItemMessage(GetActiveWindow(), FollowingFiles, CB_SETCURSEL, WPARAM(ExistingFiles::Replace)); });
    // Replacing originals takes a second answer after the choice itself. No must also take back
    // the choice for the following files, or the next ApplyToAll would open no question with
    // RenameNew in it.
    EXPECT_EQ(run(FormatPage, {clicks(ApplyToAll), clicks(ReplaceExisting), replaceAll, clicks(IDOK), clicks(IDNO),
                               clicks(ApplyToAll), clicks(RenameNew), clicks(IDCANCEL), clicks(IDCANCEL)}),
              IDCANCEL)
        << "after No, other names are offered again";
    SettingsDeleteKeyTree(rename);
}

TEST_F(FileRuns, NeverOverwriteAPictureThatIsStillToCome) {
    add("a.png");
    add("a.jpg", jpegFormat);
    // The bytes are compared, since both pictures have the same colour and a.jpg would look the
    // same after being replaced.
    const auto before = readFile(files[1]);
    EXPECT_EQ(run(conversionPage, {clicks(ApplyToAll), clicks(IDOK), clicks(IDCANCEL)}), IDCANCEL);
    EXPECT_EQ(*readFile(files[1]), *before);
}

TEST(FilesToCome, AreKnownUnderOtherNames) {
    const TestFolder folder;
    const std::string first = folder.path + "/a.jpg", second = folder.path + "/b.jpg";
    savePicture(first, 0);
    savePicture(second, 0);
    // A link to the folder, which gives each file in it a second path. Comparing paths as texts
    // would miss that both are one file.
    const std::string road = folder.path + "/road";
    std::filesystem::create_directory_symlink(folder.path, road);
    CFileStrip strip(CFileStrip::Arrangement::Column, 4);
    std::vector<CThumbItem> items(2);
    items[0].path = first;
    items[1].path = second;
    strip.SetItems(std::move(items));
    const FilesToCome files(strip);
    EXPECT_FALSE(files.Hold(first, first));
    EXPECT_FALSE(files.Hold(road + "/a.jpg", first)) << "the source itself";
    EXPECT_TRUE(files.Hold(second, first));
    EXPECT_TRUE(files.Hold(road + "/b.jpg", first));
    // Here the last part of the path is the link. Saving there replaces the link and leaves b.jpg
    // alone, unlike a path that only passes through a link.
    std::filesystem::create_symlink(second, folder.path + "/c.jpg");
    EXPECT_FALSE(files.Hold(folder.path + "/c.jpg", first)) << "only the link would go";
    FileSaving saving{.target = road};
    ExistingFiles policy = ExistingFiles::Ask;
    EXPECT_EQ(ResolveTarget(nullptr, first, saving, policy, files, {}, IsExistingFile), FileAnswer::Go);
    EXPECT_EQ(saving.atTarget, AtTarget::Nothing) << "a link to a folder isn't given up unasked";
    // `files` was made before this and still notices it, so it goes by what the strip holds now.
    strip.RemoveSelected();
    EXPECT_FALSE(files.Hold(first, second)) << "it is done";
}

// Some file systems, like those of camera cards, ignore the case of names.
TEST_F(FileRuns, NoFileIsInItsOwnWay) {
    const std::string rename = "Dialogs\\Convert\\Rename";
    SettingsWriteInt(rename, "PPRename", 1);
    SettingsWriteInt(rename, "PPCase", 1);
    add("a.png");
    const auto page = MakeFilterPage(RenamePage);
    page->Create(ground);
    SendMessage(GetDlgItem(*page, IfFileExists), CB_SETCURSEL, WPARAM(ExistingFiles::Skip));
    CFileStrip strip(CFileStrip::Arrangement::Column, 4);
    FilePolicies policies;
    FileSaving saving;
    const auto work = MakeFileWork(*page, files, strip, policies);
    // Answers like a file system that ignores case, where A.PNG seems to exist as soon as a.png
    // does. Under Skip, the file would be left as it is if that counted as being in the way.
    const auto isTaken = [](const std::string&) { return true; };
    EXPECT_EQ(work->Decide(ground, files[0], 0, isTaken, saving), FileAnswer::Go);
    EXPECT_EQ(saving.target, at("A.PNG"));
    add("A.PNG"); // on this file system, these are two files
    // Now A.PNG is a file of its own, so Skip applies and there is nothing to save.
    EXPECT_EQ(work->Decide(ground, files[0], 0, isTaken, saving), FileAnswer::Done);
    SettingsDeleteKeyTree(rename);
}

// Another program creates the target file just before it is written.
TEST_F(FileRuns, AskAgainWhereANameWasTakenMeanwhile) {
    const std::string rename = "Dialogs\\Convert\\Rename";
    SettingsWriteInt(rename, "PPRename", 1);
    SettingsWriteInt(rename, "PPOverwrite", int(ExistingFiles::FreeName));
    SettingsWriteString(rename, "PPName", "{C}");
    SettingsWriteInt(rename, "PPCounterStart", 7);
    // Both ways of saving have to notice a taken name, moving the file as well as writing a new
    // picture.
    for (const int id : {int(RenamePage), int(FormatPage)}) {
        files.clear();
        add("a.png");
        const auto page = MakeFilterPage(id);
        page->Create(ground);
        CFileStrip strip(CFileStrip::Arrangement::Column, 4);
        FilePolicies policies;
        policies.existing = ExistingFiles::FreeName;
        FileSaving saving;
        const auto work = MakeFileWork(*page, files, strip, policies);
        const OwnedImage image(KBLLoadImage(nullptr, files[0].c_str(), nullptr));
        ASSERT_EQ(work->Decide(ground, files[0], image.get(), IsExistingFile, saving), FileAnswer::Go);
        const std::string wish = saving.target;
        // Comes between Decide() and run(), when the name has been chosen as free but isn't used
        // yet.
        savePicture(wish, otherColor());
        EXPECT_FALSE(saving.run(image.get())) << wish;
        // FileRun::askAgain() relies on this: only if it is true does the file go back to Decide()
        // without a question about the failure.
        EXPECT_TRUE(saving.IsTakenBy(KxlTakeRefusal()));
        EXPECT_TRUE(isNear(colorOfFile(wish), otherColor()));
        ASSERT_EQ(work->Decide(ground, files[0], image.get(), IsExistingFile, saving), FileAnswer::Go);
        // Only the first wish counts as taken here, so this is the name that has to follow it.
        EXPECT_EQ(saving.target, MakeUniqueName(wish, [&](const std::string& path) { return path == wish; }));
        EXPECT_TRUE(saving.run(image.get()));
        EXPECT_TRUE(isNear(colorOfFile(saving.target), color));
    }
    SettingsDeleteKeyTree(rename);
}

// The link is replaced even if it points to the source.
TEST_F(FileRuns, ReplaceALinkAndNotWhatItLeadsTo) {
    const TestFolder elsewhere;
    const std::string other = elsewhere.path + "/other.jpg";
    const std::string rename = "Dialogs\\Convert\\Rename", link = at("a.jpg");
    SettingsWriteInt(rename, "PPRename", 1);
    SettingsWriteString(rename, "PPExt", "jpg");
    for (const int page : {int(FormatPage), int(RenamePage)})
        for (const bool leadsToItself : {false, true}) {
            files.clear();
            add("a.png");
            savePicture(other, otherColor());
            // After the first round, a real file lies here, and create_symlink() fails if the name
            // exists. remove() deletes a link itself and not what it leads to.
            std::filesystem::remove(link);
            std::filesystem::create_symlink(leadsToItself ? files[0] : other, link);
            const auto before = readFile(files[0]);
            EXPECT_EQ(run(page, {clicks(ApplyFilter), clicks(ReplaceExisting), clicks(IDOK)}), IDOK);
            EXPECT_FALSE(std::filesystem::is_symlink(link));
            EXPECT_TRUE(isNear(colorOfFile(link), color));
            EXPECT_TRUE(isNear(colorOfFile(other), otherColor()));
            // After a move the source is gone and reads as an empty text, which differs from
            // `before`.
            const bool isKept = readFile(files[0]).valueOr({}) == *before;
            EXPECT_EQ(isKept, page == FormatPage) << "else it was moved";
        }
    SettingsDeleteKeyTree(rename);
}

// A name in /proc/self/fd can't be removed while the file is open, just like files on a locked card.
TEST_F(FileRuns, CopyWhatCantLeaveItsPlace) {
    const std::string rename = "Dialogs\\Convert\\Rename";
    SettingsWriteInt(rename, "PPRename", 1);
    SettingsWriteString(rename, "PPName", "copy");
    SettingsWriteString(rename, "PPExt", "png");
    add("a.png");
    // Has to stay open until run() is done, since the path below leads to the file only as long as
    // the descriptor exists.
    const int open = ::open(files[0].c_str(), O_RDONLY);
    const std::string locked = "/proc/self/fd/" + std::to_string(open);
    const auto page = MakeFilterPage(RenamePage);
    page->Create(ground);
    // Without another folder, the target would lie beside the source, in /proc/self/fd, where no
    // file can be created.
    SendDlgItemMessage(*page, OtherFolder, BM_CLICK);
    SetDlgItemText(*page, TargetFolder, folder.path);
    CFileStrip strip(CFileStrip::Arrangement::Column, 4);
    FilePolicies policies;
    FileSaving saving;
    const auto work = MakeFileWork(*page, {locked}, strip, policies);
    ASSERT_EQ(work->Decide(
                  ground, locked, 0, [](const std::string&) { return false; }, saving),
              FileAnswer::Go);
    EXPECT_TRUE(saving.run(0));
    EXPECT_EQ(colorOfFile(at("copy.png")), color);
    EXPECT_TRUE(policies.moved.empty()) << "whoever knows the file finds it where it was";
    close(open);
    SettingsDeleteKeyTree(rename);
}

TEST_F(FileRuns, OfferToTryAgainOrToLeaveAFileOut) {
    for (const char* name : {"a.png", "b.png", "c.png"})
        add(name);
    // a.png and b.png can't be saved while these folders are there; c.png has nothing in its way
    // and must be saved despite the two failures.
    for (const char* name : {"a.jpg", "b.jpg"})
        ASSERT_TRUE(createFolder(at(name))); // a folder at the target path
    // ASSERT_TRUE() returns from its function without a value, so it can't stand directly in a
    // step that returns bool.
    const auto makeRoom = does([&] { ASSERT_TRUE(removeFolder(at("a.jpg"))); });
    const auto nameInTitle = does([] { EXPECT_TRUE(GetWindowText(GetActiveWindow()).ends_with("b.png")); });
    const auto isAsked = [] { return GetDlgItem(GetActiveWindow(), TryAgain) != nullptr; };
    // Either file may fail first.
    const auto answer = [&] {
        if (!isAsked()) return false;
        const std::string text = GetDlgItemText(GetActiveWindow(), NotSavedText);
        EXPECT_TRUE(text.ends_with("a file and a folder can't replace each other.")) << text;
        const bool first = text.find("a.jpg") != std::string::npos;
        if (first) makeRoom();
        return clicks(first ? TryAgain : LeaveOut)();
    };
    EXPECT_EQ(run(conversionPage,
                  {clicks(ApplyToAll), answer, answer, clicks(FilterDefaults), nameInTitle, clicks(IDCANCEL)}),
              IDCANCEL);
    EXPECT_TRUE(isNear(colorOfFile(at("a.jpg")), color));
    EXPECT_TRUE(isNear(colorOfFile(at("c.jpg")), color));
}

// The first picture is still being saved when the second one can't be, and is done while the question is open.
TEST_F(FileRuns, ListNothingThatWasSavedDuringAQuestion) {
    for (const char* name : {"a.png", "b.png"})
        add(name);
    savePicture(files[0], color, 6000, 4000, pngFormat);
    ASSERT_TRUE(createFolder(at("b.jpg"))); // a folder at the target path
    int rounds = 0;                         // the run learns a little later that the file was saved
    // `rounds` counts only while the question is open and a.jpg exists. The answer comes after
    // more than 100 such rounds, so that the report of the saving arrives while askAgain() still
    // waits.
    const auto waits = [&] {
        return GetDlgItem(GetActiveWindow(), LeaveOut) && fileExists(at("a.jpg")) && ++rounds > 100;
    };
    // If a.png were still listed, the title wouldn't end with b.png, the only file that was left
    // out.
    const auto looks = does([] { EXPECT_TRUE(GetWindowText(GetActiveWindow()).ends_with("b.png")); });
    EXPECT_EQ(
        run(FormatPage, {clicks(ApplyToAll), waits, clicks(LeaveOut), clicks(FilterDefaults), looks, clicks(IDCANCEL)}),
        IDCANCEL);
}
} // namespace
