/*
 * Drives the import dialog through window messages on a simulated desktop and then compares the
 * files on the card with those in the target folder. The fixture builds a small card and a target
 * folder, and its open() replaces the dialog and waits until the pictures have been read. Reading
 * goes on in the background, so the tests pump messages until the status line or a button shows
 * that it is done. Messages that the dialog brings up are answered by steps that are queued before
 * the click, since the click runs until they are closed. History settings link one dialog to the
 * next within a test.
 */
#include "photo_browser/acquisition/device_import_dialog.h"

#include <gmock/gmock.h>

#include "KPX5Res_import_ids.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "browser_core/utilities.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/picture_exif.h"
#include "photo_browser/acquisition/device_import.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_program.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_silent_disk.h"
#include "platform/classes/test_objects.h"

using namespace KPX5Res_ids;
using From = CDeviceImportDlg::From;
using testing::ElementsAre;

namespace {
// A card with three pictures, a note for the second one and a text file that is never imported. A
// complete import therefore brings four files, and a complete move leaves READ.TXT alone on the
// card.
struct Import : testing::Test {
    Import() {
        // The tests write folders to this history, and the dialog chooses its source and target by
        // it, so each test has to start without entries.
        SettingsDeleteKeyTree("History");
        GetApplicationState().cache = core.cache;
        (void)createFolders(card);
        (void)createFolders(home);
        for (const char* name : {"IMG_1.JPG", "IMG_2.JPG", "IMG_3.JPG"})
            savePicture(card + "/" + name, RGB(200, 80, 40), 60, 40);
        for (const char* name : {"IMG_2.WAV", "READ.TXT"})
            EXPECT_TRUE(replaceFile(card + "/" + name, name));
    }
    // The dialog goes first, while the cache that the global state points to is still there. The
    // pointer is cleared afterwards because `core`, which owns the cache, is destroyed after this
    // body.
    ~Import() override {
        dialog = nullptr;
        GetApplicationState().cache = nullptr;
    }
    // The target is `home` in each case; tests that need another one change the field afterwards.
    // A failed ASSERT only leaves this function, not the test that called it.
    void open(const std::string& source, From from = From::Folder, const std::string& marked = "3 of 3 marked") {
        dialog = std::make_unique<CDeviceImportDlg>(ground, context, source, home, from);
        ASSERT_TRUE(dialog->Create(ground));
        ShowWindow(*dialog, SW_SHOW);
        // Compares just the beginning, since hints may follow the count, as in "3 of 3 marked.
        // There are more in 101, 102".
        EXPECT_TRUE(pumpUntil([&] { return state().starts_with(marked); })) << state();
    }
    std::string state() const { return GetDlgItemText(*dialog, MarkedPictures); }
    bool canCopy() const { return IsWindowEnabled(GetDlgItem(*dialog, CopyMarked)); }
    void click(int id) {
        SendMessage(GetDlgItem(*dialog, id), BM_CLICK);
        desktop.pump();
    }
    // Returns the text of the message box's first child window. If no message comes, the waiting
    // step remains in the queue and the check for steps left reports it.
    std::string clickAndConfirm(int id) { // returns the message
        std::string told;
        const std::function<void()> read = [&] { // waits for the message, since progress windows may be shown first
            if (!GetDlgItem(GetForegroundWindow(), IDOK)) return desktop.later(read);
            told = GetWindowText(GetWindow(GetForegroundWindow(), GW_CHILD));
            desktop.press(VK_RETURN);
        };
        // Has to be queued before the click: the message is shown while the click is still being
        // handled, and nothing after it would run until the message is closed.
        desktop.later(read);
        click(id);
        EXPECT_FALSE(desktop.stepsLeft());
        return told;
    }
    // Colour and size both differ from the first card's pictures (300 x 200 instead of 60 x 40).
    // The note and READ.TXT stay as they are.
    void putInOtherCard() const { // with the same names
        for (const char* name : {"IMG_1.JPG", "IMG_2.JPG", "IMG_3.JPG"})
            savePicture(card + "/" + name, RGB(40, 80, 200), 300, 200);
    }
    // Reads one pixel in the horizontal middle of the first item, 20 pixels above the lower edge
    // of its icon area. LVM_GETITEMRECT expects in `left` which part of the item is asked for, and
    // then overwrites it with the result.
    COLORREF firstPreview() {
        const HWND list = GetDlgItem(*dialog, ImportList);
        RECT icon{.left = LVIR_ICON};
        SendMessage(list, LVM_GETITEMRECT, 0, LPARAM(&icon));
        desktop.pump();
        return desktop.pixel(list, {(icon.left + icon.right) / 2, icon.bottom - 20});
    }
    // A folder that is missing or can't be read gives an empty list. Callers compare the names in
    // the order in which listFolder() returns them.
    static std::vector<std::string> names(const std::string& folder) {
        std::vector<std::string> all;
        for (const FileInfo& each : listFolder(folder).valueOr({}))
            all.push_back(each.name);
        return all;
    }

    MemoryHost& desktop = memoryHost();
    const TestProgram program;
    const TestFolder disk;
    // Built from disk.path, so `disk` must be declared before them. The card's root is "/volume";
    // the pictures lie two levels below, which is why a search from the root has something to
    // find.
    const std::string card = disk.path + "/volume/DCIM/100", home = disk.path + "/home";
    CoreWithCache core;
    CAppContext context;
    const Ground ground;
    // Declared last, so that it is destroyed before the window, the context and the cache it works
    // with.
    std::unique_ptr<CDeviceImportDlg> dialog;
};
} // namespace

TEST_F(Import, CopiesMarkedPicturesWithTheirNotes) {
    // Takes the name of the second picture with different content. The copy must then get a
    // number, and its note the same one, or the two would no longer belong together.
    ASSERT_TRUE(replaceFile(home + "/IMG_2.JPG", "mine"));
    open(disk.path + "/volume", From::Volume);
    EXPECT_EQ(GetDlgItemText(*dialog, ImportSource), card);
    click(MarkNoPictures);
    EXPECT_EQ(state(), "0 of 3 marked");
    EXPECT_FALSE(canCopy());
    click(MarkAllPictures);
    click(CopyMarked);
    EXPECT_THAT(names(home), ElementsAre("IMG_1.JPG", "IMG_2 (1).JPG", "IMG_2 (1).WAV", "IMG_2.JPG", "IMG_3.JPG"));
    EXPECT_EQ(readTextFile(home + "/IMG_2.JPG").valueOr({}), "mine");
    EXPECT_EQ(names(card).size(), 5U);

    // With an empty target the numbers aren't needed any more, and no earlier copy can stand in
    // for a picture that is to be moved.
    for (const std::string& name : names(home))
        ASSERT_TRUE(deleteFile(home + "/" + name));
    open(card);
    click(MoveMarked);
    EXPECT_THAT(names(card), ElementsAre("READ.TXT"));
    EXPECT_THAT(names(home), ElementsAre("IMG_1.JPG", "IMG_2.JPG", "IMG_2.WAV", "IMG_3.JPG"));
}

TEST_F(Import, ACardThatComesAgainBringsOnlyWhatIsNew) {
    // Occupies IMG_1.JPG as well, since names are compared without case.
    ASSERT_TRUE(replaceFile(home + "/IMG_1.jpg", "mine"));
    open(card);
    click(CopyMarked);
    // Five names: the user's IMG_1.jpg, the numbered copy of the card's IMG_1.JPG, IMG_2 as
    // picture and note, and IMG_3.JPG.
    const std::vector<std::string> before = names(home);
    // The title changes the copy's bytes. Copying must still recognise it as the card's IMG_2.JPG,
    // so that only the new IMG_3.JPG adds a file: 5 + 1 = 6.
    auto exif = KblPictureExif::Open(home + "/IMG_2.JPG");
    exif->SetImageTag(ExifTagEntry::text(270, "A title"));
    ASSERT_TRUE(exif->Write());
    savePicture(card + "/IMG_3.JPG", RGB(1, 2, 3), 60, 40); // the camera's counter has started again
    open(card);
    clickAndConfirm(CopyMarked);
    EXPECT_EQ(names(home).size(), before.size() + 1);
    EXPECT_TRUE(fileExists(home + "/IMG_3 (1).JPG"));

    // Moving also deletes pictures that already have a copy. A link to the original doesn't count as one, nor does the
    // picture with the title, since that isn't equal.
    ASSERT_TRUE(deleteFile(home + "/IMG_3 (1).JPG"));
    // If the link were followed, the picture would look like its own copy, and deleting it from
    // the card would lose it.
    std::filesystem::create_symlink(card + "/IMG_3.JPG", home + "/IMG_3 (1).JPG");
    open(card);
    clickAndConfirm(MoveMarked);
    EXPECT_THAT(names(card), ElementsAre("READ.TXT"));
    // The four are the link itself, IMG_3 (2).JPG, and IMG_2 (1) as picture and note. IMG_1.JPG
    // adds nothing, because its equal copy from the first import is still there.
    EXPECT_EQ(names(home).size(), before.size() + 4);
    EXPECT_TRUE(fileExists(home + "/IMG_3 (2).JPG"));
    EXPECT_TRUE(fileExists(home + "/IMG_2 (1).JPG"));
}

// Some cameras number their sounds and store the name in the picture.
TEST_F(Import, PicturesThatWereCopiedBeforeLeaveTheCardWithTheirNotes) {
    const std::unique_ptr<CImageExifData> exif(KxlCreateExifSection(0, 1));
    // This note shares no part of its name with IMG_3.JPG, so it can be found only by the name in
    // the picture, unlike IMG_2.WAV.
    exif->SetExifTag(ExifTagEntry::text(40964, "SND_9.WAV"));
    ASSERT_TRUE(KxlExifJPGUpdateData((card + "/IMG_3.JPG").c_str(), exif.get(), 0, 0));
    ASSERT_TRUE(replaceFile(card + "/SND_9.WAV", "note"));
    open(card);
    click(CopyMarked);
    const std::vector<std::string> copied{"IMG_1.JPG", "IMG_2.JPG", "IMG_2.WAV", "IMG_3.JPG", "SND_9.WAV"};
    EXPECT_EQ(names(home), copied);
    open(card);
    clickAndConfirm(MoveMarked);
    EXPECT_THAT(names(card), ElementsAre("READ.TXT"));
    // Nothing was added by the move: all pictures and notes had equal copies, so they were just
    // deleted from the card.
    EXPECT_EQ(names(home), copied);
}

TEST_F(Import, NamesAndOffersTheCamerasOtherFolders) {
    const std::string camera = disk.path + "/volume/DCIM/";
    for (const char* name : {"101", "102", "103"})
        ASSERT_TRUE(createFolders(camera + name));
    for (const char* name : {"101", "102"})
        savePicture(camera + name + "/IMG_9.JPG", RGB(200, 80, 40), 60, 40);
    // Lists the entries of the source field from top to bottom. CB_GETLBTEXT fills a std::string
    // here, not a character buffer.
    const auto offered = [&] {
        std::vector<std::string> all;
        for (int i = 0; i < SendDlgItemMessage(*dialog, ImportSource, CB_GETCOUNT); ++i) {
            std::string folder;
            SendDlgItemMessage(*dialog, ImportSource, CB_GETLBTEXT, WPARAM(i), LPARAM(&folder));
            all.push_back(folder);
        }
        return all;
    };
    open(disk.path + "/volume", From::Volume);
    EXPECT_EQ(GetDlgItemText(*dialog, ImportSource), card);
    // The folder 103 exists but is empty, so it is neither named here nor offered in the list.
    EXPECT_EQ(state(), "3 of 3 marked. There are more in 101, 102");
    EXPECT_THAT(offered(), ElementsAre(card, camera + "101", camera + "102"));

    SendDlgItemMessage(*dialog, ImportSource, CB_SETCURSEL, 2);
    // Selecting by CB_SETCURSEL doesn't notify the dialog. The folder is shown when the field
    // loses the focus, so the focus goes in and out again.
    SetFocus(GetDlgItem(*dialog, ImportSource));
    SetFocus(GetDlgItem(*dialog, ImportTarget));
    EXPECT_TRUE(pumpUntil([&] { return state() == "1 of 1 marked. There are more in 100, 101"; })) << state();
    EXPECT_THAT(offered(), ElementsAre(card, camera + "101", camera + "102"));
    EXPECT_EQ(clickAndConfirm(CopyMarked), "There are more in 100, 101") << "the card may be emptied now";
    open(disk.path + "/volume/DCIM/100");
    EXPECT_THAT(offered(), ElementsAre(card, camera + "101", camera + "102"));
    EXPECT_EQ(SettingsReadString("History\\DiskDeviceSourceFolders", "0"), camera + "102");
    EXPECT_EQ(SettingsReadString("History\\DiskDeviceSourceFolders", "1", "none"), "none") << "only looked at";
    clickAndConfirm(CopyMarked);
    // After the import from 100 the dialog has gone on to 101 by itself. That is no choice of the
    // user, so the history must keep 100 even after 101 is imported too.
    EXPECT_TRUE(pumpUntil([&] { return state() == "1 of 1 marked. There are more in 100, 102"; })) << state();
    clickAndConfirm(CopyMarked);
    EXPECT_EQ(SettingsReadString("History\\DiskDeviceSourceFolders", "0"), card) << "the next card may be a new one";

    // The last card had only the folder 101. The others of this card must come as well, also if they have only films.
    SettingsWriteString("History\\DiskDeviceSourceFolders", "0", camera + "101");
    ASSERT_TRUE(replaceFile(camera + "103/MVI_1.MOV", "film"));
    open(disk.path + "/volume", From::Volume, "1 of 1 marked");
    // Imports the folder that is shown and checks which one the dialog goes on with. Waiting for
    // the button makes sure that this folder has been read before the next call clicks again.
    const auto expectNext = [&](const std::string& folder) {
        clickAndConfirm(CopyMarked);
        EXPECT_EQ(GetDlgItemText(*dialog, ImportSource), camera + folder);
        EXPECT_TRUE(pumpUntil([&] { return canCopy(); }));
    };
    // The import starts with 101, as the history says, and then takes the remaining folders by
    // name: 100, 102 and finally 103 with its film.
    for (const char* folder : {"100", "102", "103"})
        expectNext(folder);
    // The changed film shows that the card was replaced. The first click therefore copies nothing
    // but shows the folder again, and 100 gets another turn although it had one on the previous
    // card.
    ASSERT_TRUE(replaceFile(camera + "103/MVI_1.MOV", "another card's film"));
    click(CopyMarked);
    EXPECT_TRUE(pumpUntil([&] { return canCopy(); }));
    expectNext("100");
}

// Even if the browser shows the card or an album, these aren't proposed as the target.
TEST_F(Import, ProposesNoFolderOfTheCardAndNoAlbum) {
    const std::string volume = disk.path + "/volume";
    context.SetMyPicturesFolder(disk.path + "/pictures");
    // `shown` is the folder that the browser displays, which the dialog gets as its first
    // proposal. Messages needn't be pumped, since the target is already filled in when Create()
    // returns.
    const auto proposed = [&](const std::string& source, From from, const std::string& shown) {
        dialog = std::make_unique<CDeviceImportDlg>(ground, context, source, shown, from);
        EXPECT_TRUE(dialog->Create(ground));
        return GetDlgItemText(*dialog, ImportTarget);
    };
    EXPECT_EQ(proposed(volume, From::Volume, card), disk.path + "/pictures");
    SettingsWriteString("History\\DiskDeviceDestFolders", "0", card);
    SettingsWriteString("History\\DiskDeviceDestFolders", "1", home);
    // The first history entry lies on the card and is passed over, so the second one is proposed.
    EXPECT_EQ(proposed(volume, From::Volume, volume + "/DCIM"), home);
    EXPECT_EQ(proposed(card, From::Folder, volume), home);
    EXPECT_EQ(proposed(card, From::Folder, ""), home) << "as in \"Computer\"";
    EXPECT_EQ(proposed(card, From::Folder, disk.path), disk.path);
    EXPECT_EQ(proposed(card, From::Folder, "/proc"), home) << "another disk, as one with yesterday's backup";
    SettingsWriteString("History\\DiskDeviceDestFolders", "0", "/proc");
    EXPECT_EQ(proposed(card, From::Folder, "/proc/self"), "/proc/self") << "that disk is the usual one";
    context.SetMyPicturesFolder(home + "/");
    EXPECT_EQ(proposed(card, From::Folder, home), home) << "the usual disk is a friend's";
    SettingsWriteString("History\\DiskDeviceDestFolders", "0", card);
    const char* const runtimeFolder = std::getenv("XDG_RUNTIME_DIR");
    // No such folder is created here, so the phone has to be recognised by the path alone.
    const std::string phone = path::join(runtimeFolder ? runtimeFolder : "/run", "gvfs/mtp:host=Phone");
    EXPECT_EQ(proposed(card, From::Folder, phone + "/DCIM/Camera"), home) << "the browser showed another camera";

    // Who deletes an entry of an album doesn't expect to delete the only copy of a picture.
    std::string album;
    ASSERT_TRUE(KpxUtilCreateNewFolder(core.cache, disk.path.c_str(), &album, "album", KpxAlbum));
    SettingsWriteString("History\\DiskDeviceDestFolders", "0", disk.path + "/album");
    context.SetAlbumsFolder(disk.path + "/albums");
    ASSERT_TRUE(createFolders(disk.path + "/albums"));
    // Both sources matter: an album is refused as a target also if the pictures don't come from a
    // card. The album in the first history entry has to be skipped as well, which leaves `home`
    // from the second.
    for (const std::string& source : {card, disk.path + "/elsewhere"})
        for (const char* shown : {"/album", "/albums"})
            EXPECT_EQ(proposed(source, From::Folder, disk.path + shown), home) << source << shown;
}

TEST_F(Import, TellsWhatStaysOnTheCard) {
    ASSERT_TRUE(createFolders(disk.path + "/volume/PRIVATE/THMBNL"));
    for (const char* name :
         {"DCIM/100/IMG_1.CR2", "DCIM/100/IMG_2.cr2", "DCIM/100/IMG_4.HEIC", "PRIVATE/1.MOV", "PRIVATE/THMBNL/1.JPG"})
        ASSERT_TRUE(replaceFile(disk.path + "/volume/" + name, name));
    for (const char* name : {"._IMG_1.JPG", "._MVI_3.AVI"}) // created by another system
        savePicture(card + "/" + name, RGB(200, 80, 40), 60, 40);
    open(disk.path + "/volume", From::Volume);
    // The count covers the whole card, not just the folder shown: 1.MOV lies in PRIVATE. CR2 and
    // cr2 are counted together, while the thumbnail in THMBNL, the "._" files, the note and
    // READ.TXT are left out.
    EXPECT_EQ(state(), "3 of 3 marked. These stay on the card: 2 CR2, 1 HEIC, 1 MOV");
    EXPECT_EQ(clickAndConfirm(CopyMarked), "These stay on the card: 2 CR2, 1 HEIC, 1 MOV");

    // With a second folder the dialog has somewhere to go on to after each import, so
    // copyWithout() can wait for pictures again.
    ASSERT_TRUE(createFolders(disk.path + "/volume/DCIM/101"));
    savePicture(disk.path + "/volume/DCIM/101/IMG_9.JPG", RGB(200, 80, 40), 60, 40);
    open(card);
    const auto copyWithout = [&](const std::vector<int>& unmarked) {
        const HWND list = GetDlgItem(*dialog, ImportList);
        for (const int index : unmarked) {
            RECT icon{.left = LVIR_ICON};
            SendMessage(list, LVM_GETITEMRECT, WPARAM(index), LPARAM(&icon));
            // A click at the left edge of the icon area takes the mark away, as the count in the
            // next check confirms.
            desktop.click(list, {icon.left, icon.bottom - 40});
        }
        EXPECT_THAT(state(), testing::StartsWith(std::to_string(3 - unmarked.size()) + " of 3 marked"));
        clickAndConfirm(CopyMarked);
        EXPECT_TRUE(pumpUntil([&] { return canCopy(); }));
    };
    copyWithout({0});
    SetDlgItemText(*dialog, ImportSource, card); // back again, where IMG_2.JPG needn't be copied any more
    click(CopyMarked);
    EXPECT_TRUE(pumpUntil([&] { return state().starts_with("3 of 3 marked"); })) << state();
    copyWithout({0, 1});
    // IMG_1.JPG was unmarked both times and is the 1 JPG. IMG_2.JPG was unmarked only the second
    // time, after it had been copied, so it doesn't count as staying.
    EXPECT_EQ(clickAndConfirm(CopyMarked), "These stay on the card: 2 CR2, 1 HEIC, 1 JPG, 1 MOV");
}

TEST_F(Import, ACardThatIsChosenByHandIsSearched) {
    open(disk.path + "/volume"); // chosen as a folder
    EXPECT_EQ(GetDlgItemText(*dialog, ImportSource), card);
    SetDlgItemText(*dialog, ImportSource, disk.path); // not a card
    SetFocus(GetDlgItem(*dialog, ImportSource));
    SetFocus(GetDlgItem(*dialog, ImportTarget));
    EXPECT_TRUE(pumpUntil([&] { return state() == "0 of 0 marked"; })) << state();
    EXPECT_FALSE(canCopy());
    SetFocus(GetDlgItem(*dialog, ImportSource));
    desktop.press('A', MK_CONTROL);
    desktop.type(card);
    EXPECT_TRUE(canCopy()) << "Enter would do nothing";
    click(CopyMarked);
    EXPECT_TRUE(pumpUntil([&] { return state() == "3 of 3 marked"; })) << state();
    EXPECT_TRUE(names(home).empty()) << "the folder is only shown";

    SetDlgItemText(*dialog, ImportSource, disk.path);
    // Sent without pumping, unlike click(), so that the folder is still being read when the next
    // line changes the field.
    SendDlgItemMessage(*dialog, CopyMarked, BM_CLICK);
    SetDlgItemText(*dialog, ImportSource, card); // typed while the other folder is read
    EXPECT_TRUE(pumpUntil([&] { return state() == "0 of 0 marked"; })) << state();
    EXPECT_EQ(GetDlgItemText(*dialog, ImportSource), card) << "Enter would copy from the other folder";
}

TEST_F(Import, RefusesAFolderThatIsTheSame) {
    std::filesystem::create_directory_symlink(card, disk.path + "/link");
    open(card);
    for (const std::string& target : {card, card + "/", disk.path + "/link", std::string()}) {
        SetDlgItemText(*dialog, ImportTarget, target);
        // With all pictures marked, only the target can be the reason for the disabled button.
        click(MarkAllPictures);
        EXPECT_FALSE(canCopy()) << target;
    }
    // A folder that doesn't exist yet is a valid target.
    SetDlgItemText(*dialog, ImportTarget, home + "/new");
    click(MarkAllPictures);
    EXPECT_TRUE(canCopy());
}

// The folder is used exactly as entered, even if an earlier one differs only in case.
TEST_F(Import, BringsThemToTheFolderThatIsTyped) {
    SettingsWriteString("History\\DiskDeviceDestFolders", "0", disk.path + "/HOME");
    open(card + "/");
    click(CopyMarked);
    EXPECT_EQ(names(home).size(), 4U);
    EXPECT_FALSE(folderExists(disk.path + "/HOME"));

    open(card);
    // The relative path ends up below `home`: "new/.." cancels out and the final slash doesn't
    // matter. The folder is created by the import.
    SetDlgItemText(*dialog, ImportTarget, "new/../summer/");
    click(CopyMarked);
    EXPECT_EQ(names(home + "/summer").size(), 4U);
}

TEST_F(Import, WhatHasArrivedIsntBroughtAgainAfterAFailure) {
    open(card);
    // Deleted only after the list was read, so the picture is still shown and marked, and copying
    // it fails.
    ASSERT_TRUE(deleteFile(card + "/IMG_2.JPG"));
    // Waits for the message about the missing file and continues with the others.
    const std::function<void()> goOn = [&] {
        const HWND button = GetDlgItem(GetForegroundWindow(), IDIGNORE);
        button ? void(SendMessage(button, BM_CLICK)) : desktop.later(goOn);
    };
    // What arrived in the first target doesn't count for the second, so IMG_1.JPG and IMG_3.JPG
    // are brought there again.
    for (const std::string& target : {home, disk.path + "/right"}) { // the first one was a mistake
        SetDlgItemText(*dialog, ImportTarget, target);
        desktop.later(goOn);
        click(CopyMarked);
        EXPECT_THAT(names(target), ElementsAre("IMG_1.JPG", "IMG_2.WAV", "IMG_3.JPG"));
        EXPECT_EQ(state(), "3 of 3 marked");
        EXPECT_TRUE(IsWindowVisible(*dialog));
    }
    savePicture(card + "/IMG_2.JPG", RGB(200, 80, 40), 60, 40);
    // Only the picture that was missing is brought now. Its note comes along once more, and since
    // IMG_2.WAV is taken from the failed attempt, both get the number 1.
    clickAndConfirm(CopyMarked);
    EXPECT_THAT(names(disk.path + "/right"),
                ElementsAre("IMG_1.JPG", "IMG_2 (1).JPG", "IMG_2 (1).WAV", "IMG_2.WAV", "IMG_3.JPG"));

    open(card);
    ASSERT_TRUE(deleteFile(card + "/IMG_2.JPG"));
    SetDlgItemText(*dialog, ImportTarget, disk.path + "/moved");
    const std::function<void()> takeOut = [&] {
        if (!GetDlgItem(GetForegroundWindow(), IDIGNORE)) return desktop.later(takeOut);
        // The card must be gone before the import is cancelled. The dialog then can't read the
        // folder again and has to work out from the files that arrived what is left: IMG_2.JPG and
        // IMG_3.JPG.
        std::filesystem::rename(disk.path + "/volume", disk.path + "/taken out");
        SendMessage(GetDlgItem(GetForegroundWindow(), IDCANCEL), BM_CLICK);
    };
    desktop.later(takeOut);
    click(MoveMarked);
    EXPECT_EQ(state(), "2 of 2 marked") << "the first one was moved before";
}

TEST_F(Import, AnotherCardWithTheSameNamesIsShownBeforeItIsCopied) {
    open(card);
    EXPECT_TRUE(pumpUntil([&] { return isNear(firstPreview(), RGB(200, 80, 40)); }));
    putInOtherCard();
    // The names are unchanged, so only the content can reveal the other card. This click just
    // refreshes the previews; the second one copies.
    click(CopyMarked);
    EXPECT_TRUE(pumpUntil([&] { return isNear(firstPreview(), RGB(40, 80, 200)); }));
    EXPECT_TRUE(names(home).empty());
    click(CopyMarked);
    EXPECT_EQ(names(home).size(), 4U);
}

// The copies of the first card's pictures are none of the second one's.
TEST_F(Import, NothingIsDeletedFromACardThatWasPutInMeanwhile) {
    // These equal copies would allow the move to delete the originals without copying them.
    for (const char* name : {"/IMG_1.JPG", "/IMG_2.JPG", "/IMG_2.WAV"})
        ASSERT_TRUE(copyFile(card + name, home + name));
    open(card);
    ASSERT_TRUE(deleteFile(card + "/IMG_3.JPG"));
    const std::function<void()> retry = [&] {
        const HWND button = GetDlgItem(GetForegroundWindow(), IDRETRY);
        if (!button) return desktop.later(retry);
        // The cards change while the error message is open. IMG_3.JPG exists again, so the retry
        // moves it, but the others no longer equal their copies in `home` and must stay.
        putInOtherCard();
        SendMessage(button, BM_CLICK);
    };
    desktop.later(retry);
    clickAndConfirm(MoveMarked);
    EXPECT_THAT(names(card), ElementsAre("IMG_1.JPG", "IMG_2.JPG", "IMG_2.WAV", "READ.TXT"));
    EXPECT_TRUE(pumpUntil([&] { return state() == "2 of 2 marked"; })) << state();
}

// The first attempt's thread still hangs during the second one.
TEST_F(Import, CancellingDoesNotWaitForADiskThatIsSilent) {
    ASSERT_TRUE(createFolders(disk.path + "/network"));
    ASSERT_TRUE(copyFile(card + "/IMG_1.JPG", home + "/IMG_1.JPG"));
    const SilentDisk network(disk.path + "/network"); // must precede open(), so that the copying threads see the mount
    if (!network) GTEST_SKIP() << "only the administrator may mount";
    context.SetAlbumsFolder(disk.path + "/network");
    open(card);
    ASSERT_TRUE(deleteFile(card + "/IMG_1.JPG"));
    // Replaced after the list was read, so that it is the copying that hangs and not the dialog's
    // own reading. `home` already has a file of this name, and it must remain the only one.
    std::filesystem::create_symlink(disk.path + "/network/1.JPG", card + "/IMG_1.JPG");
    const std::function<void()> giveUp = [&] {
        const bool isWaiting = GetClassName(GetActiveWindow()) == "WND_KPXPUBLISHPROGRESS";
        isWaiting ? desktop.press(VK_ESCAPE) : desktop.later(giveUp);
    };
    for (int attempt = 0; attempt < 2; ++attempt) {
        desktop.later(giveUp);
        click(CopyMarked);
        EXPECT_FALSE(desktop.stepsLeft());
        EXPECT_TRUE(IsWindowVisible(*dialog));
        EXPECT_THAT(names(home), ElementsAre("IMG_1.JPG"));
    }
}

// Somebody goes on sorting out pictures while the dialog comes up.
TEST_F(Import, KeysThatWereMeantForThePicturesBehindCopyNothing) {
    // The dialog isn't run modally here, so its key filter has to be called by the desktop. The
    // cast is needed because the override is private in CDeviceImportDlg.
    desktop.translate = [this](MSG& message) { return static_cast<CDialog&>(*dialog).PreTranslateMessage(message); };
    const auto press = [&](std::initializer_list<int> keys) {
        for (const int key : keys)
            desktop.press(key);
    };
    const auto clickAtOnce = [&](int id) { // MemoryHost::click() takes a second
        desktop.moveTo(GetDlgItem(*dialog, id), {20, 10});
        desktop.buttonDown();
        desktop.buttonUp();
    };
    open(disk.path + "/volume", From::NewVolume);
    press({VK_RIGHT, VK_DELETE, VK_RETURN});
    // Enter has no effect after 900, nor after another 900 with a click on the label between them.
    // After a further 1000 it copies.
    desktop.advance(900);
    press({VK_RETURN});
    clickAtOnce(MarkedPictures);
    desktop.advance(900);
    press({VK_RETURN});
    EXPECT_TRUE(names(home).empty());
    desktop.advance(1000);
    press({VK_RETURN});
    EXPECT_EQ(names(home).size(), 4U);

    open(disk.path + "/volume", From::NewVolume);
    // A click into a field shows that the user means this dialog, so the keys count at once,
    // without the pause needed above.
    clickAtOnce(ImportTarget);
    desktop.press('A', MK_CONTROL);
    desktop.type("new");
    press({VK_RETURN});
    EXPECT_EQ(names(home + "/new").size(), 4U) << "the user has typed there";
    // The function refers to this test's fixture, while the desktop is shared and must not keep
    // it.
    desktop.translate = nullptr;
}

TEST_F(Import, LeavesTheKeysWhereTheUserHasGoneOn) {
    if (!FindCard().empty()) GTEST_SKIP() << "it would import from the card in this computer";
    // Static because a window procedure can't capture anything, so the function below reaches them
    // only this way.
    static HWND editor;
    static WNDPROC own;
    const Ground other;
    editor = other;
    // ImportPictures() is given no source, so without a card the dialog has to take the folder
    // from the history.
    SettingsWriteString("History\\DiskDeviceSourceFolders", "0", card);
    SetForegroundWindow(ground);
    SetFocus(ground);
    const std::function<void()> copy = [&] {
        const HWND shown = GetModalDialog(), button = GetDlgItem(shown, CopyMarked);
        // Also false while there is no dialog yet, so the step repeats itself until the dialog is
        // open and its pictures are read.
        if (!IsWindowEnabled(button)) return desktop.later(copy);
        own = reinterpret_cast<WNDPROC>(GetWindowLong(shown, GWL_WNDPROC));
        // The dialog is disabled just before the copying starts. Time that passes there counts as if the copying took
        // it.
        const WNDPROC slow = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
            if (message == WM_ENABLE && !wParam) {
                memoryHost().advance(600);
                SetForegroundWindow(editor);
            }
            return CallWindowProc(own, window, message, wParam, lParam);
        };
        SetWindowLong(shown, GWL_WNDPROC, intptr_t(slow));
        // Posted rather than sent, so that this step is over before the copying begins.
        PostMessage(button, BM_CLICK);
    };
    desktop.later(copy);
    const ImportedPictures came = ImportPictures(ground, context, home);
    EXPECT_EQ(names(home).size(), 4U);
    EXPECT_EQ(came.to, home);
    // Three pictures and the note, which is listed as well.
    EXPECT_EQ(came.pictures.size(), 4U) << "the browser would select others";
    // The user went to the other window during the copying, so closing the dialog must not bring
    // the browser back to the front.
    EXPECT_EQ(GetActiveWindow(), editor);
}
