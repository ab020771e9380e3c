/*
 * Drives the browser window with simulated clicks, keys and commands, and checks which files are
 * named in messages, which stay selected and which are changed. A command sent with SendMessage()
 * returns only after its dialogs are closed, so the answers are queued with whenThere() or
 * desktop.later() before it is sent. Nested steps answer the dialogs in the order in which they
 * open. Some tests call the functions of picture_files.h directly after preparing a selection.
 */
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_convert_ids.h"
#include "KPX5Res_filters_ids.h"
#include "Platform_pictures_ids.h"
#include "browser_core/utilities.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/browser/select_dialog.h"
#include "photo_browser/browser/test_browser.h"
#include "platform/base/file.h"
#include "platform/base/message_queue.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/windows/dialogs/dialog.h"

namespace ids = KPX5Res_ids;

namespace {
using PictureFilesTest = Browser;

TEST_F(PictureFilesTest, NamesWhatWasSelectedAndCantBeChanged) {
    ASSERT_TRUE(replaceFile(place + "/film.avi", "no film"));
    // The file is new, so the test waits until the browser lists it and has a cell for it before
    // it is clicked.
    const auto isSeen = [&] {
        const KpxItem film = browser.FindItemByDisplayName("film.avi");
        const BrowserItem* const record = film ? GetBrowserItem(browser.GetFolder(), film) : nullptr;
        return record && record->cell;
    };
    ASSERT_TRUE(pumpUntil(isSeen));
    for (const char* name : {"inside", "film.avi", "p11.jpg", "p12.jpg"})
        click(name, MK_CONTROL);
    ASSERT_EQ(selection().size(), 4u);
    std::string told;
    // The outer step starts the command from its dialog. The inner one is registered after that
    // click and reads the warning that follows.
    whenThere(ids::ApplyToAll, [&] {
        desktop.click(GetDlgItem(GetActiveWindow(), ids::ApplyToAll), {8, 8});
        whenThere(Platform_ids::WarningSign, [&] {
            told = GetDlgItemText(GetActiveWindow(), Platform_ids::WarningSign);
            desktop.press(VK_RETURN);
        });
    });
    SendMessage(browser, WM_COMMAND, ids::MakeNegative);
    // The selected folder "inside" isn't named: for changes that are seen on the pictures, only
    // files are listed.
    EXPECT_EQ(told, "Can't be used here: film.avi");

    const auto hear = [&] {
        told = GetDlgItemText(GetActiveWindow(), Platform_ids::WarningSign);
        desktop.press(VK_RETURN);
    };
    // Cleared, so that the text of the previous message can't satisfy the next check.
    told.clear();
    whenThere(Platform_ids::WarningSign, hear);
    SendMessage(browser, WM_COMMAND, ids::RotateRight);
    EXPECT_EQ(told, "Can't be used here: film.avi");

    // The pictures in the folder might be passed on as if their camera data had been removed, too.
    whenThere(IDYES, [&] {
        agree();
        whenThere(Platform_ids::WarningSign, hear);
    });
    SendMessage(browser, WM_COMMAND, ids::RemoveCameraData);
    // This time the folder is named, too. The film comes first, because photographs and films are
    // moved to the front of the list.
    EXPECT_EQ(told, "Can't be used here: film.avi, inside");

    // p13.cr2 belongs to no selected picture, and p11.jpg.xmp follows its own.
    click("inside", MK_CONTROL);
    // These share their shots with p11.jpg, p13.jpg and p14.jpg. P11.CR2 is written in capitals,
    // so it is found only if case is ignored. In the message expected below, p11.txt doesn't stand
    // between P11.CR2 and p11.xmp.
    for (const char* name : {"P11.CR2", "p11.jpg.xmp", "p11.txt", "p11.xmp", "p13.cr2", "p14.avi"})
        ASSERT_TRUE(replaceFile(place + "/" + name, "no picture"));
    whenThere(IDNO, [&] {
        told = GetDlgItemText(GetActiveWindow(), Platform_ids::QuestionSign);
        desktop.press(VK_ESCAPE);
    });
    SendMessage(browser, WM_COMMAND, ids::RenameAndMove);
    // Searches for a part only, as the question has more text around the names.
    EXPECT_NE(told.find("P11.CR2, p11.xmp. Go on"), std::string::npos) << told;

    // The rows build on each other. "No" leaves p11.jpg in place, so the next row can try the same
    // name again, and the last row renames what the second one has produced.
    const struct {
        const char *from, *to;
        int answer; // 0: there is no question
        const char* told;
    } names[] = {{"p14.jpg", "tower.jpg", 0, ""}, // the film is shown
                 {"p13.jpg", "P13.jpeg", 0, ""},
                 {"p11.jpg", "castle.jpg", IDNO, "P11.CR2, p11.xmp. Go on"},
                 {"p11.jpg", "castle.jpg", IDYES, "P11.CR2, p11.xmp. Go on"},
                 {"P13.jpeg", "church.jpg", 0, ""}}; // the user has agreed in this folder
    for (const auto& [from, to, answer, expected] : names) {
        // An earlier row may just have renamed this file, so the browser has to list it under its
        // present name first.
        ASSERT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName(from); })) << from;
        browser.SetFocusItem(browser.FindItemByDisplayName(from), MoveFocus);
        told.clear();
        // Without an expected question, no step is queued that could answer one.
        if (answer)
            desktop.later([&] {
                told = GetDlgItemText(GetActiveWindow(), Platform_ids::QuestionSign);
                // IDNO is 7 and IDYES is 6, so the last argument is 67 and then 66, and the
                // picture differs from its predecessor both times. The browser takes notice of the
                // change while the question is still open, and the renaming must cope with that.
                savePicture(place + "/" + from, RGB(1, 2, 3), 90, 60 + answer); // by another program
                browser.ShowChanges();
                SendMessage(GetActiveWindow(), WM_COMMAND, WPARAM(answer));
            });
        // Only "No" makes the renaming fail. In the rows with 0, it has to succeed without an
        // answer.
        EXPECT_EQ(browser.RenameFocused(to), answer != IDNO) << to;
        EXPECT_THAT(told, testing::HasSubstr(expected)) << to;
        EXPECT_EQ(fileExists(place + "/" + to), answer != IDNO) << to;
        desktop.pump();
        desktop.press(VK_ESCAPE); // after "No", the name can be typed again
    }

    // This was p11.jpg.xmp. It has followed its picture, which is why the question didn't name it.
    EXPECT_TRUE(fileExists(place + "/castle.jpg.xmp"));

    // For a whole folder: photographs and films, but not the raw file of a photograph that can be used.
    ASSERT_TRUE(replaceFile(place + "/tower.cr2", "no picture"));
    browser.SetFormatFilter(KpxAllClasses, {}); // also raw files
    browser.DeselectAll();
    // tower.cr2 is missing because tower.jpg passes the test and, without a selection, covers its
    // whole shot. The others have lost their pictures: p11.jpg is now castle.jpg, p13.jpg is
    // church.jpg, and p14.jpg is tower.jpg. p11.xmp is neither a photograph nor a film.
    EXPECT_EQ(FirstNames(OtherSelectedFiles(browser, IsBitmap, Unused::All)), "film.avi, P11.CR2, p13.cr2, p14.avi");
    // The default is Unused::Files, which lists nothing if nothing is selected.
    EXPECT_TRUE(OtherSelectedFiles(browser, IsBitmap).empty());
}

// Otherwise the next command would take the copies, which may be smaller.
TEST_F(PictureFilesTest, OriginalsStaySelectedAfterAConversion) {
    for (const char* name : {"p11.jpg", "p12.jpg"})
        click(name, MK_CONTROL);
    // Return accepts the usual answer to the question about existing files, which here leads to
    // numbered copies. The dialog is then there again and has to be closed, or SendMessage()
    // wouldn't return.
    whenThere(ids::ApplyFilter, [&] {
        desktop.click(GetDlgItem(GetActiveWindow(), ids::ApplyFilter), {8, 8});
        whenThere(ids::ReplaceExisting, [&] {
            desktop.press(VK_RETURN);
            whenThere(ids::ApplyFilter, [&] { desktop.press(VK_ESCAPE); });
        });
    });
    SendMessage(browser, WM_COMMAND, ids::ChangeFormat);
    // The selection is checked only after the copy has arrived in the folder, since its arrival is
    // what could change it.
    ASSERT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("p11 (1).jpg"); }));
    EXPECT_THAT(selection(), testing::ElementsAre("p11.jpg", "p12.jpg"));

    whenThere(ids::ApplyFilter, [&] { // one that was too dark, before all of them are sent
        desktop.click(GetDlgItem(GetActiveWindow(), ids::ApplyFilter), {8, 8});
        whenThere(ids::ApplyFilter, [&] { desktop.press(VK_ESCAPE); });
    });
    SendMessage(browser, WM_COMMAND, ids::MakeNegative);
    EXPECT_THAT(selection(), testing::ElementsAre("p11.jpg", "p12.jpg"));
}

// Otherwise the command is repeated for them, and turns the others a second time.
TEST_F(PictureFilesTest, WhatCouldntBeTurnedStaysSelected) {
    // Cut down to 200 bytes, the file can't be turned any more, while its name still looks like a
    // picture.
    std::filesystem::resize_file(place + "/p12.jpg", 200);
    for (const char* name : {"p11.jpg", "p12.jpg", "p13.jpg"})
        click(name, MK_CONTROL);
    desktop.later([&] { desktop.press(VK_RETURN); });
    SendMessage(browser, WM_COMMAND, ids::RotateRight);
    // The queued key press has been used, so a message about the failure did appear.
    EXPECT_FALSE(desktop.stepsLeft());
    // Turning goes on after a failure: p13.jpg is done as well, and just the broken file is left.
    EXPECT_THAT(selection(), testing::ElementsAre("p12.jpg"));
    EXPECT_EQ(focus(), "p12.jpg");

    for (const bool isSelected : {true, false}) { // if nothing is, the command takes all
        browser.DeselectAll();
        for (const char* name : {"p11.jpg", "p12.jpg", "p13.jpg"})
            if (isSelected) click(name, MK_CONTROL);
        whenThere(ids::ApplyToAll, [&] {
            desktop.click(GetDlgItem(GetActiveWindow(), ids::ApplyToAll), {8, 8});
            whenThere(Platform_ids::WarningSign, [&] {
                desktop.press(VK_RETURN);
                whenThere(ids::ApplyToAll, [&] { desktop.press(VK_ESCAPE); });
            });
        });
        SendMessage(browser, WM_COMMAND, ids::MakeNegative);
        // Unlike turning, this ends at the broken file. p11.jpg is done, p12.jpg has failed and
        // p13.jpg hasn't been reached, which leaves 3 - 1 = 2. If nothing was selected, the 28
        // pictures still to be done become the selection.
        EXPECT_EQ(selection().size(), isSelected ? 2u : 28u);
        EXPECT_EQ(selection().front(), "p12.jpg");
        EXPECT_EQ(focus(), "p12.jpg");
    }
}

// Otherwise the opposite command would turn the others, too.
TEST_F(PictureFilesTest, OnlyWhatWasTurnedBeforeACancelStaysSelected) {
    const std::string large = place + "/large";
    std::filesystem::create_directory(large);
    std::vector<std::string> files;
    for (const char* name : {"0", "1", "2", "3", "4", "5", "6", "7", "8", "9"}) {
        files.push_back(large + "/" + name + ".jpg");
        // Large pictures keep the command busy long enough to be canceled. One is saved, and the
        // other nine are copies of it.
        if (files.size() == 1) savePicture(files[0], RGB(80, 80, 160), 6000, 4000);
        if (files.size() > 1) std::filesystem::copy(files[0], files.back());
    }
    std::string album;
    // The album holds links to the same files, so the second round checks that the selection is
    // matched by the targets of links.
    ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, place.c_str(), &album, "album", KpxAlbum));
    ASSERT_TRUE(KpxUtilCreateMultipleLinks(core.cache, (place + "/" + album).c_str(), &files));
    for (const std::string& folder : {large, place + "/" + album}) {
        browser.OpenPath(folder, {}, false);
        browser.SelectAll();
        // The last picture gets the focus, so a focus that simply stays there shows up if the
        // command is canceled before reaching it.
        browser.SetFocusItem(browser.FindItemByDisplayName("9.jpg"), MoveFocus);
        // Read again in each round, because the first one has already turned some of the files.
        std::map<std::string, std::vector<uint8_t>> before;
        for (const std::string& file : files)
            before[file] = *readFile(file);
        // Runs when the progress window handles messages for the first time.
        MessageQueue::current().postCall([] { SendMessage(GetActiveWindow(), WM_COMMAND, IDCANCEL); });
        SendMessage(browser, WM_COMMAND, ids::RotateRight);
        std::vector<std::string> turned;
        // The map is sorted by path, so the names come in ascending order, as the comparison with
        // the selection requires.
        for (const auto& [file, content] : before)
            if (*readFile(file) != content) turned.push_back(path::fileName(file));
        // Fails if the cancel came too late and all ten pictures were turned.
        EXPECT_LT(turned.size(), files.size()) << folder;
        EXPECT_EQ(selection(), turned) << folder;
        // Also fails if nothing was turned, as an empty list contains no focus.
        EXPECT_THAT(turned, testing::Contains(focus())) << folder;
    }
}

// Otherwise the negative would be inverted twice, and a rotated picture be rotated again.
TEST_F(PictureFilesTest, NamesAPictureOnceHoweverManyLinksLeadThere) {
    const std::string picture = place + "/p11.jpg";
    ASSERT_TRUE(KpxUtilCreateSingleLink(core.cache, place.c_str(), picture.c_str()));
    std::filesystem::create_symlink("p11.jpg", place + "/another.jpg");
    browser.ShowChanges();
    for (const char* pattern : {"*p11.jpg", "another.jpg"})
        browser.SelectByPattern(PatternUse::Add, pattern);
    // The picture, the shell link and the symbolic link are three items with one target.
    ASSERT_EQ(browser.CountItems().selected, 3u);
    EXPECT_EQ(SelectedBitmaps(browser).size(), 1u);
}

TEST_F(PictureFilesTest, TakesThePicturesAmongBackups) {
    for (const char* name : {"p11.jpg.exifbak", "p11.jpg.xmp", "p11.wav", "p12.jpg.exifbak"})
        ASSERT_TRUE(replaceFile(place + "/" + name, "no picture"));
    browser.SetFormatFilter(KpxAllClasses, {});
    ASSERT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("p12.jpg.exifbak"); }));
    for (const char* pattern : {"p11.*", "p12.jpg.exifbak"})
        browser.SelectByPattern(PatternUse::Add, pattern);
    // "p11.*" matches the picture, its backup, its text and its sound, and p12.jpg.exifbak is the
    // fifth.
    ASSERT_EQ(browser.CountItems().selected, 5u);
    // p12.jpg itself isn't selected, so its backup belongs to no picture that passes and is
    // listed. The three companions of p11.jpg are dropped.
    EXPECT_THAT(OtherSelectedFiles(browser, IsBitmap), testing::ElementsAre(place + "/p12.jpg.exifbak"));
    // One usable picture among the backups is enough to enable the commands.
    for (const UINT command : {ids::RotateRight, ids::TurnByCamera, ids::CropPictures, ids::AssignTexts})
        EXPECT_TRUE(IsCommandEnabled(browser, command)) << command;
}

// They contain the places that the user has removed from pictures.
TEST_F(PictureFilesTest, OtherPeopleGetBackupsOnlyIfNothingElseIsSelected) {
    const std::string backup = place + "/p11.jpg.exifbak", texts = place + "/p11.jpg.xmp";
    for (const std::string& file : {backup, texts})
        ASSERT_TRUE(replaceFile(file, "no picture"));
    browser.SetFormatFilter(KpxAllClasses, {});
    ASSERT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("p11.jpg.xmp"); }));
    // Creates the test anew at each call, since WithoutBackups() looks at the selection only at
    // that moment.
    const auto sent = [&] { return OwnPaths(browser, PicturesOf::SelectionOrAll, WithoutBackups(browser)); };
    const auto isAllElse = testing::AllOf(testing::SizeIs(32), testing::Contains(texts),
                                          testing::Not(testing::Contains(backup))); // with the folder
    EXPECT_THAT(sent(), isAllElse);
    browser.SelectByPattern(PatternUse::Add, "*.exifbak");
    EXPECT_THAT(sent(), testing::ElementsAre(backup));
    // Now the backup is selected together with other files, so it is left out again.
    browser.SelectAll();
    EXPECT_THAT(sent(), isAllElse);
}
} // namespace
