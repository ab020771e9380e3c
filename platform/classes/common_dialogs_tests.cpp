// The dialogs for files, colours and fonts, controlled like by a user.
#include "Platform_common_dialogs_ids.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/test_folder.h"
#include "platform/base/test_root.h"
#include "platform/base/test_silent_disk.h"
#include "platform/classes/color_dialog.h"
#include "platform/classes/file_dialog.h"
#include "platform/classes/font_dialog.h"
#include "platform/classes/print_dialog.h"
#include "platform/classes/test_objects.h"

namespace ids = Platform_ids;
using Purpose = CFileDialog::Purpose;

namespace {

// Each test starts with a folder that contains the folder album and three empty files, which the
// list shows in the order album, lake.jpg, notes.txt, sea.png. Steps passed to desktop.later run
// while DoModal waits, so they are queued before it, and one of them has to close the dialog.
struct CommonDialogs : testing::Test {
    CommonDialogs() {
        for (const char* name : {"/lake.jpg", "/notes.txt", "/sea.png"})
            (void)File::open(folder.path + name, FileMode::create);
        (void)createFolder(folder.path + "/album");
    }
    MemoryHost& desktop = memoryHost();
    Ground owner;
    TestFolder folder;
};

} // namespace

// The test root has a card mounted at testRootCard.
TEST_F(CommonDialogs, EachDiskIsAmongThePlacesOnce) {
    if (!isInTestRoot()) return;
    const std::string inside = std::string(testRootCard) + "/DCIM";
    ASSERT_TRUE(createFolder(inside));
    // The dialog starts outside the card, at its root and in a folder on it. The current place
    // must neither be missing nor be listed a second time.
    for (const std::string& start : {folder.path, std::string(testRootCard), inside}) {
        CFileDialog dialog(Purpose::Folder, owner);
        dialog.folder = start;
        int found = 0;
        desktop.later([&] {
            const HWND places = GetDlgItem(GetActiveWindow(), ids::FilePlaces);
            for (int i = int(SendMessage(places, CB_GETCOUNT)); i-- > 0;) {
                std::string place;
                SendMessage(places, CB_GETLBTEXT, WPARAM(i), LPARAM(&place));
                // The comparison adds 1 for each match, so a duplicate would give 2.
                found += place == testRootCard;
            }
            desktop.press(VK_ESCAPE);
        });
        dialog.DoModal();
        EXPECT_EQ(found, 1) << start;
    }
}

TEST_F(CommonDialogs, FilesAreNamedAsTheUserMeansThem) {
    struct Case {
        Purpose purpose;
        const char* typed;
        const char* chosen; // "": the dialog stays open
        int answer = 0;     // the button pressed in a message box
        int type = 1;
    };
    // Each case types a name into a new dialog and presses Enter. Names without an extension of an
    // offered type get one when saving, while opening looks for what exists.
    const Case cases[] = {
        {Purpose::Open, "lake.jpg", "/lake.jpg"},
        {Purpose::Open, "sea", "/sea.png"},         // the type's own extension
        {Purpose::Open, "lake", "/lake.jpg", 0, 2}, // any of the type's extensions that exists
        {Purpose::Open, "missing.png", "", VK_RETURN},
        {Purpose::Open, "album", ""}, // a folder is opened, not returned
        {Purpose::Open, "album/../notes.txt", "/notes.txt"},
        {Purpose::Save, "new", "/new.png"},
        {Purpose::Save, "new.jpg", "/new.jpg"},
        {Purpose::Save, "new.jpeg", "/new.jpeg"},
        {Purpose::Save, "new.tif", "/new.tif.png"},     // TIFF isn't among the offered types
        {Purpose::Save, "notes.txt", "/notes.txt.png"}, // neither is .txt, so the existing notes.txt isn't replaced
        {Purpose::Save, "nowhere/new.tif", "", VK_RETURN},
        {Purpose::Save, "lake.jpg", "", VK_ESCAPE}, // the existing file isn't replaced
        {Purpose::Save, "HILL", "", VK_ESCAPE},     // HILL.PNG isn't replaced, either
        {Purpose::Save, "Who?", "/Who?.png"},       // not a mask
        {Purpose::Folder, "album", "/album"},
        {Purpose::Folder, "Where next?", "/Where next?"}, // not a mask
        {Purpose::Folder, "", ""},
    };
    (void)File::open(folder.path + "/HILL.PNG", FileMode::create);
    (void)createFolder(folder.path + "/Where next?");
    for (const Case& each : cases) {
        CFileDialog dialog(each.purpose, owner);
        dialog.folder = folder.path;
        dialog.filter = "PNG|*.png|Pictures|*.png;*.jpg||";
        dialog.filterIndex = each.type;
        // An empty name in a folder dialog means the folder that is shown. Here an empty "chosen"
        // therefore stands for the folder itself and not for a dialog that stays open.
        bool folderItself = each.purpose == Purpose::Folder && !*each.typed;
        desktop.later([&] {
            SetDlgItemText(dialog, ids::FileName, each.typed);
            desktop.press(VK_RETURN);
        });
        // The order of the steps is that of the events: first the name is entered, then a message
        // box is answered, and then the dialog is checked and cancelled.
        if (each.answer) desktop.later([&] { desktop.press(each.answer); });
        if (!*each.chosen && !folderItself)
            desktop.later([&] {
                EXPECT_TRUE(IsWindowVisible(dialog)) << each.typed;
                desktop.press(VK_ESCAPE);
            });
        int result = dialog.DoModal();
        EXPECT_EQ(result, *each.chosen || folderItself ? IDOK : IDCANCEL) << each.typed;
        if (result == IDOK) {
            EXPECT_EQ(dialog.path, folder.path + each.chosen);
        }
        // A step that is left over means that an expected message box didn't appear or that the
        // dialog closed too early.
        EXPECT_FALSE(desktop.stepsLeft()) << each.typed;
    }
}

TEST_F(CommonDialogs, TheListShowsWhatFitsTheType) {
    CFileDialog dialog(Purpose::Open, owner);
    dialog.folder = folder.path;
    dialog.filter = "PNG|*.png|Pictures|*.png;*.jpg||";
    // Joins the names in the first column, each followed by a space. Without a list the result is
    // empty, so the comparison fails instead of the test crashing.
    auto shown = [&] {
        std::string names;
        auto* list = objectOf<CListCtrl>(GetDlgItem(dialog, ids::FileList));
        for (int i = 0; list && i < list->GetItemCount(); ++i)
            names += list->GetItemText(i, 0) + " ";
        return names;
    };
    desktop.later([&] {
        // Folders are shown for each type, since the user must be able to enter them.
        EXPECT_EQ(shown(), "album sea.png ");
        SetFocus(GetDlgItem(dialog, ids::FileType));
        // Selects the second type, which also includes *.jpg.
        desktop.press(VK_DOWN);
    });
    desktop.later([&] {
        EXPECT_EQ(shown(), "album lake.jpg sea.png ");
        // A typed mask replaces that of the type: now only album and notes.txt fit.
        SetDlgItemText(dialog, ids::FileName, "*.txt");
        desktop.press(VK_RETURN);
    });
    desktop.later([&] {
        EXPECT_EQ(shown(), "album notes.txt ");
        auto& list = *objectOf<CListCtrl>(GetDlgItem(dialog, ids::FileList));
        // Row 1 is notes.txt, because the folder comes first.
        list.SetItemState(1, LVIS_SELECTED, LVIS_SELECTED);
        EXPECT_EQ(dialog.selectedPath(), folder.path + "/notes.txt");
        desktop.press(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.path, folder.path + "/notes.txt");
    // The index counts from 1. It is still that of "Pictures", although a typed mask was in use.
    EXPECT_EQ(dialog.filterIndex, 2);
    // Accepting a file also makes its folder the current one of the process.
    EXPECT_EQ(path::currentFolder(), folder.path);
}

TEST_F(CommonDialogs, NamesStayWhileTheFolderIsChosen) {
    CFileDialog dialog(Purpose::Save, owner);
    // A full path supplies both the folder to start in and the proposed name.
    dialog.path = folder.path + "/new.png";
    dialog.filter = "PNG|*.png||";
    desktop.later([&] {
        auto& list = *objectOf<CListCtrl>(GetDlgItem(dialog, ids::FileList));
        SetFocus(list);
        list.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        desktop.press(VK_RETURN); // opens the album
    });
    desktop.later([&] {
        // The proposed name has moved along into the opened folder.
        EXPECT_EQ(dialog.selectedPath(), folder.path + "/album/new.png");
        desktop.press(VK_ESCAPE);
    });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
}

TEST_F(CommonDialogs, SavingOpensTheMarkedFolderFirst) {
    // The same click on the album is followed by Save, once directly and once after a click into
    // the name field. What the user touched last decides whether Save opens the folder or saves
    // the file.
    for (const bool returnsToName : {false, true}) {
        CFileDialog dialog(Purpose::Save, owner);
        dialog.path = folder.path + "/new.png";
        dialog.filter = "PNG|*.png||";
        const auto pressSave = [&] { desktop.click(GetDlgItem(dialog, IDOK), {8, 8}); };
        desktop.later([&] {
            desktop.click(GetDlgItem(dialog, ids::FileList), {40, 36}); // the album
            if (returnsToName) desktop.click(GetDlgItem(dialog, ids::FileName), {8, 8});
            pressSave();
        });
        // Only in the first run is the dialog still open after Save, so only then is a second step
        // needed.
        if (!returnsToName)
            desktop.later([&] {
                desktop.type("my own"); // replaces the proposed name, as before the folder was opened
                pressSave();
            });
        EXPECT_EQ(dialog.DoModal(), IDOK);
        EXPECT_EQ(dialog.path, folder.path + (returnsToName ? "/new.png" : "/album/my own.png"));
    }
}

// Each case does something in the dialog and then types "pie" without clicking into the name field
// first. The resulting path shows that the letters arrived there and which folder is open.
TEST_F(CommonDialogs, TheNameToSaveIsTypedAfterEachClick) {
    (void)createFolder(folder.path + "/album/inner");
    // Uses the active window, so the helpers work for each of the dialogs that follow one another
    // here.
    const auto part = [](int id) { return GetDlgItem(GetActiveWindow(), id); };
    const auto click = [&](int id) { desktop.click(part(id), {8, 8}); };
    const auto clickInner = [&] { desktop.click(part(ids::FileList), {40, 36}); };
    const auto chooseSecond = [&](int box) {
        RECT field;
        GetWindowRect(part(box), &field);
        const int row = int(SendMessage(part(box), CB_GETITEMHEIGHT));
        click(box);
        // The list opens below its field, and one and a half rows further down is the middle of
        // the second row. With rows of 20 pixels that is 30 pixels below the field.
        desktop.click(nullptr, {field.left + 20, field.bottom + row * 3 / 2});
    };
    // The last key decides how naming ends: Enter confirms the name, Escape leaves the default
    // name, and End only moves the caret, so that the name is still being edited.
    const auto nameFolder = [&](const char* name, int lastKey = VK_RETURN) {
        click(ids::NewFolder);
        desktop.type(name);
        desktop.press(lastKey);
    };
    const auto refuse = [&](const char* name) {
        SetDlgItemText(GetActiveWindow(), ids::FileName, name);
        click(IDOK);
        desktop.press(VK_RETURN); // closes the message or keeps the file
    };
    // The order of the cases matters, since the folders they make remain. "New folder" from one
    // case is the reason why a later one gets "New folder 2". Where the user was already typing,
    // "pie" is added at the caret: "Ko" becomes "Kopie".
    const struct {
        const char* name;
        std::function<void()> act;
        const char* saved;       // after "pie" was typed
        bool opensFirst = false; // Enter opens the new folder
    } cases[] = {
        {"double-click",
         [&] {
             desktop.doubleClick(part(ids::FileList), {40, 36});
         },
         "/album/inner/pie.png"},
        {"Enter", [&] { clickInner(), desktop.press(VK_RETURN); }, "/album/inner/pie.png"},
        {"place", [&] { chooseSecond(ids::FilePlaces); }, "/pie.png"},
        {"Up", [&] { clickInner(), click(ids::FolderUp); }, "/pie.png"},
        {"Up while typing", [&] { desktop.type("Ko"), click(ids::FolderUp); }, "/Kopie.png"},
        {"type", [&] { chooseSecond(ids::FileType); }, "/album/pie.png"},
        {"new folder", [&] { nameFolder("prints"); }, "/album/prints/pie.png", true},
        {"not named", [&] { nameFolder("prints", VK_ESCAPE); }, "/album/New folder/pie.png", true},
        {"refused name", [&] { nameFolder("a/b"), desktop.press(VK_RETURN); }, "/album/New folder 2/pie.png", true},
        {"name left by a click", [&] { nameFolder("scans", VK_END), click(ids::FileName); }, "/album/pienew.png"},
        {"existing file kept", [&] { refuse("../sea.png"); }, "/album/pie.png"},
        {"missing folder", [&] { refuse("nowhere/sea.jpg"); }, "/album/pie.jpg"},
    };
    for (const auto& [name, act, saved, opensFirst] : cases) {
        CFileDialog dialog(Purpose::Save, owner);
        dialog.path = folder.path + "/album/new.png";
        dialog.filter = "PNG|*.png|JPEG|*.jpg||";
        desktop.later(act);
        desktop.later([&] {
            desktop.type("pie");
            // The first Enter goes to the marked new folder and opens it, so the dialog stays open
            // and the name now applies inside that folder.
            if (opensFirst) desktop.press(VK_RETURN);
        });
        desktop.later([&] {
            EXPECT_EQ(dialog.selectedPath(), folder.path + saved) << name;
            // Cancelling keeps pie.png from being made, so no later case is asked whether to
            // replace it.
            desktop.press(VK_ESCAPE);
        });
        EXPECT_EQ(dialog.DoModal(), IDCANCEL) << name;
    }
    // Whoever goes to another window of the program while a folder gets its name isn't called back.
    const Ground other;
    CFileDialog left(Purpose::Save, owner);
    left.folder = folder.path;
    // The name is left unconfirmed, so that the change of window in the next step has to end the
    // editing.
    desktop.later([&] { nameFolder("left", VK_END); });
    desktop.later([&] {
        SetActiveWindow(other);
        // The folder must get its name, but the dialog must not take the activation back.
        EXPECT_EQ(GetActiveWindow(), other);
        EXPECT_TRUE(folderExists(folder.path + "/left"));
        SetActiveWindow(left);
        nameFolder("made");
    });
    desktop.later([&] { desktop.activateOther(); });
    desktop.later([&] {
        // After the return from another program, Enter must still reach the new folder and open
        // it, as the next step checks.
        desktop.activateOther(false);
        desktop.press(VK_RETURN);
    });
    desktop.later([&] {
        EXPECT_EQ(left.selectedPath(), folder.path + "/made") << "Enter didn't open the new folder";
        desktop.press(VK_ESCAPE);
    });
    EXPECT_EQ(left.DoModal(), IDCANCEL);
    // Whoever goes through the list by keys stays there, and so does everybody who opens a file.
    for (const Purpose purpose : {Purpose::Save, Purpose::Open}) {
        CFileDialog dialog(purpose, owner);
        dialog.folder = folder.path + "/album";
        desktop.later([&] {
            clickInner();
            // A key pressed in the list shows that the user works there, so opening a folder must
            // not move the focus to the name. Without it, the click alone would lead to the name
            // field when saving.
            if (purpose == Purpose::Save) desktop.press(VK_HOME);
            desktop.press(VK_RETURN);
        });
        desktop.later([&] {
            EXPECT_EQ(dialog.selectedPath(), folder.path + "/album/inner");
            // The purpose is printed as a number to tell which of the two runs failed.
            EXPECT_EQ(GetFocus(), part(ids::FileList)) << int(purpose);
            desktop.press(VK_ESCAPE);
        });
        EXPECT_EQ(dialog.DoModal(), IDCANCEL);
    }
}

TEST_F(CommonDialogs, TheFolderAboveCanBeChosenAtOnce) {
    (void)createFolder(folder.path + "/album/inner");
    CFileDialog dialog(Purpose::Folder, owner);
    dialog.folder = folder.path + "/album/inner";
    const auto goUp = [&] { desktop.click(GetDlgItem(dialog, ids::FolderUp), {8, 8}); };
    // The first step leads from inner to album, the second from album to the test folder.
    desktop.later(goUp);
    desktop.later([&] {
        desktop.click(GetDlgItem(dialog, ids::FileList), {40, 36}); // "inner", which isn't in the next folder
        goUp();
    });
    desktop.later([&] {
        EXPECT_EQ(dialog.selectedPath(), folder.path);
        EXPECT_EQ(GetFocus(), GetDlgItem(dialog, ids::FileList)) << "Enter would go up again";
        desktop.press(VK_ESCAPE);
    });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
}

TEST_F(CommonDialogs, AFolderMarkedFromTheStartIsChosenByAClickAndLeftBehind) {
    (void)createFolder(folder.path + "/album/inner");
    CFileDialog dialog(Purpose::Folder, owner);
    dialog.folder = folder.path + "/album";
    // The name is relative to the folder above, so the dialog starts in album with inner proposed.
    dialog.path = "inner";
    desktop.later([&] {
        EXPECT_EQ(dialog.selectedPath(), folder.path + "/album/inner");
        // Another name is typed first, so that the click on the proposed folder has something to
        // replace.
        SetDlgItemText(dialog, ids::FileName, "other");
        desktop.click(GetDlgItem(dialog, ids::FileList), {40, 36});
    });
    desktop.later([&] {
        EXPECT_EQ(dialog.selectedPath(), folder.path + "/album/inner");
        desktop.click(GetDlgItem(dialog, ids::FolderUp), {8, 8});
    });
    desktop.later([&] {
        // After going up, inner must not be appended to the new folder, where it doesn't exist.
        EXPECT_EQ(dialog.selectedPath(), folder.path);
        desktop.press(VK_ESCAPE);
    });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
}

TEST_F(CommonDialogs, AnotherNameThanTheProposedOneMakesAFolder) {
    (void)createFolder(folder.path + "/album/inner");
    for (const bool makesFolder : {false, true}) {
        CFileDialog dialog(Purpose::Folder, owner);
        dialog.folder = folder.path + "/album";
        dialog.path = "inner";
        dialog.makesFolder = makesFolder;
        // The line break acts as Enter. The typed text replaces the proposed name without a click,
        // since the path would otherwise contain "inner".
        desktop.later([&] { desktop.type("next\n"); });
        if (!makesFolder) {
            desktop.later([&] { desktop.press(VK_RETURN); }); // the message that there is none
            desktop.later([&] { desktop.press(VK_ESCAPE); });
        }
        EXPECT_EQ(dialog.DoModal(), makesFolder ? IDOK : IDCANCEL);
        // The same input makes the folder only if the dialog was told to; otherwise nothing may be
        // left on the disk.
        EXPECT_EQ(folderExists(folder.path + "/album/next"), makesFolder);
    }
}

TEST_F(CommonDialogs, FoldersThatCannotBeReadAreNotShownAsEmpty) {
    CFileDialog dialog(Purpose::Open, owner);
    dialog.folder = folder.path;
    desktop.later([&] {
        // The folder vanishes while the dialog shows it. The mask typed next makes the dialog read
        // it again, which fails.
        std::filesystem::remove_all(folder.path);
        SetDlgItemText(dialog, ids::FileName, "*.png");
        desktop.press(VK_RETURN);
    });
    desktop.later([&] {
        std::string said;
        // Collects the texts of all parts of the message. The comma expression returns true, which
        // continues the enumeration.
        EnumChildWindows(GetActiveWindow(), [&](HWND part) { return said += GetWindowText(part) + "|", true; });
        EXPECT_NE(said.find(folder.path + " can't be opened: it no longer exists."), said.npos) << said;
        desktop.press(VK_RETURN);
    });
    // The message is closed by now, but the dialog behind it is still open.
    desktop.later([&] { desktop.press(VK_ESCAPE); });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
}

TEST_F(CommonDialogs, ASilentDiskDoesNotHoldThemUp) {
    const std::string silent = folder.path + "/album";
    // Declared before the dialog, so that it is destroyed after it and the disk stays silent for
    // as long as the dialog exists.
    const SilentDisk network(silent);
    if (!network) GTEST_SKIP() << "only the administrator may mount";
    CFileDialog dialog(Purpose::Folder, owner);
    dialog.folder = silent;
    desktop.later([&] {
        SetDlgItemText(dialog, ids::FileName, silent);
        desktop.press(VK_RETURN);
    });
    desktop.later([&] {
        // The step runs only if the dialog comes back from the disk without an answer, and it must
        // then have said so.
        EXPECT_NE(GetActiveWindow(), HWND(dialog)); // a message
        desktop.press(VK_RETURN);
    });
    desktop.later([&] { desktop.press(VK_ESCAPE); });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
    EXPECT_FALSE(desktop.stepsLeft());
}

TEST_F(CommonDialogs, NewFoldersGetTheirNameAtOnce) {
    CFileDialog dialog(Purpose::Folder, owner);
    dialog.folder = folder.path;
    // Each action has its own step, so that the dialog can handle its messages in between, for
    // example to open the field for the name.
    desktop.later([&] { SendDlgItemMessage(dialog, ids::NewFolder, BM_CLICK); });
    desktop.later([&] { desktop.type("prints"); });
    desktop.later([&] { desktop.press(VK_RETURN); });
    desktop.later([&] {
        EXPECT_TRUE(folderExists(folder.path + "/prints"));
        // The first Enter only ends the naming. It must not accept the dialog as well.
        EXPECT_TRUE(IsWindowVisible(dialog));
        desktop.press(VK_RETURN); // opens the folder
    });
    desktop.later([&] {
        // In the opened folder the name is empty, so Enter returns the folder itself.
        SetFocus(GetDlgItem(dialog, ids::FileName));
        desktop.press(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.path, folder.path + "/prints");

    CFileDialog other(Purpose::Folder, owner);
    other.folder = folder.path;
    desktop.later([&] { SendDlgItemMessage(other, ids::NewFolder, BM_CLICK); });
    desktop.later([&] { desktop.type("scans"); });
    desktop.later([&] { desktop.press(VK_RETURN); });
    // Here the new folder is only marked, not opened, and OK still returns it.
    desktop.later([&] { desktop.click(GetDlgItem(other, IDOK), {8, 8}); });
    EXPECT_EQ(other.DoModal(), IDOK);
    EXPECT_EQ(other.path, folder.path + "/scans");

    CFileDialog typed(Purpose::Folder, owner);
    typed.folder = folder.path;
    // A path that doesn't exist isn't created at once; a message comes first.
    desktop.later([&] { desktop.type("album/frames\n"); });
    desktop.later([&] {
        EXPECT_NE(GetActiveWindow(), HWND(typed)) << "it may be a slip";
        desktop.press(VK_RETURN);
    });
    // After the message, the button takes over the typed path: album/frames results without a name
    // being typed again.
    desktop.later([&] { desktop.click(GetDlgItem(typed, ids::NewFolder), {8, 8}); });
    desktop.later([&] { desktop.press(VK_RETURN); });
    EXPECT_EQ(typed.DoModal(), IDOK);
    EXPECT_EQ(typed.path, folder.path + "/album/frames");

    CFileDialog proposed(Purpose::Folder, owner);
    proposed.folder = folder.path;
    proposed.path = "gallery"; // the last one, which no longer exists
    desktop.later([&] { SendDlgItemMessage(proposed, ids::NewFolder, BM_CLICK); });
    // The new folder must get the typed name and not the proposed one, which must not be made
    // either.
    desktop.later([&] { desktop.type("other\n"); });
    desktop.later([&] { desktop.press(VK_ESCAPE); });
    EXPECT_EQ(proposed.DoModal(), IDCANCEL);
    EXPECT_TRUE(folderExists(folder.path + "/other"));
    EXPECT_FALSE(folderExists(folder.path + "/gallery"));
}

TEST_F(CommonDialogs, OnlyNewFoldersGetNames) {
    CFileDialog dialog(Purpose::Open, owner);
    dialog.folder = folder.path;
    const auto edit = [&](int index) {
        auto& list = *objectOf<CListCtrl>(GetDlgItem(dialog, ids::FileList));
        SetFocus(list);
        // EditLabel gives no edit field if the dialog refuses, which the expectations below test
        // as false.
        return list.EditLabel(index);
    };
    desktop.later([&] {
        EXPECT_FALSE(edit(0)) << "a folder that was there";
        EXPECT_FALSE(edit(1)) << "a file";
        SendDlgItemMessage(dialog, ids::NewFolder, BM_CLICK);
    });
    // A slash can't be part of a name, so a message must come and the folder keeps its default
    // name for now.
    desktop.later([&] { desktop.type("up/there"); });
    desktop.later([&] { desktop.press(VK_RETURN); });
    desktop.later([&] {
        EXPECT_NE(GetActiveWindow(), HWND(dialog)) << "nothing was said";
        desktop.press(VK_RETURN);
    });
    desktop.later([&] {
        // Row 1 was a file before; now the new folder is there, after album. It may still be
        // renamed, because its first name was refused.
        ASSERT_TRUE(edit(1)) << "once more";
        desktop.type("prints");
        desktop.press(VK_RETURN);
    });
    desktop.later([&] {
        EXPECT_TRUE(folderExists(folder.path + "/prints"));
        desktop.press(VK_ESCAPE);
    });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
}

TEST_F(CommonDialogs, ColorsAreTypedAndPointedAt) {
    CColorDialog dialog(RGB(10, 20, 30), owner);
    desktop.later([&] {
        // The channels 10, 20 and 30 are 0A, 14 and 1E, in the order red, green, blue.
        EXPECT_EQ(GetDlgItemText(dialog, ids::WebField), "0A141E");
        SetDlgItemText(dialog, ids::GreenField, "300");
        // 300 is limited to 255, and the colour changes while typing, without Enter.
        EXPECT_EQ(dialog.color, RGB(10, 255, 30));
        // The space and the # are skipped. The red field must follow, although only the web field
        // was changed.
        SetDlgItemText(dialog, ids::WebField, " #ff8000");
        EXPECT_EQ(GetDlgItemText(dialog, ids::RedField), "255");
        SendDlgItemMessage(dialog, ids::KeepColor, BM_CLICK);
        // The top left corner has saturation 0 and value 1, which is white for each hue.
        desktop.click(GetDlgItem(dialog, ids::ColorPlane), {0, 0});
    });
    desktop.later([&] {
        EXPECT_EQ(dialog.color, RGB(255, 255, 255));
        RECT area;
        GetClientRect(GetDlgItem(dialog, ids::ColorPlane), &area);
        // White keeps the hue that was chosen before.
        desktop.click(GetDlgItem(dialog, ids::ColorPlane), {area.right - 1, 0});
    });
    desktop.later([&] {
        // The top right corner has saturation 1 and value 1, so the colour depends on the hue
        // alone. The orange typed before comes back exactly, although white was chosen in between.
        EXPECT_EQ(dialog.color, RGB(255, 128, 0));
        desktop.press(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.color, RGB(255, 128, 0));
    // The colour kept earlier went to the first place of the palette, and the later picks didn't
    // change it.
    EXPECT_EQ(dialog.customColors[0], RGB(255, 128, 0));
}

TEST_F(CommonDialogs, FontsComeBackAsTheyWere) {
    LOGFONT font;
    font.lfFaceName = "Inter";
    // A negative height is the size of the characters without the internal leading. At 96 dots per
    // inch, 16 pixels are 12 points.
    font.lfHeight = -16;
    font.lfWeight = 700;
    font.lfUnderline = true;
    CFontDialog dialog(font, RGB(1, 2, 3), owner);
    desktop.later([&] { desktop.press(VK_RETURN); });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    // Accepting without a change must not alter any part of the font, for example by rounding the
    // size to points and back.
    EXPECT_EQ(dialog.font, font);
    // The same dialog object is run a second time and starts with the font that the first run
    // returned.
    desktop.later([&] {
        SetFocus(GetDlgItem(dialog, ids::FontStyle));
        // The first style is the regular one, as the weight of 400 shows at the end.
        desktop.press(VK_HOME);
    });
    desktop.later([&] {
        SetFocus(GetDlgItem(dialog, ids::FontSize));
        desktop.press(VK_END);
        desktop.press(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.font.lfHeight, -96); // 72 points
    EXPECT_EQ(dialog.font.lfWeight, 400);
}

TEST_F(CommonDialogs, PrintsTheWishedPages) {
    CPrintInfo info;
    info.maxPage = 9;
    auto type = [&](int id, const char* text) {
        SetFocus(GetDlgItem(GetActiveWindow(), id)); // typing a number also selects the range
        SetDlgItemText(GetActiveWindow(), id, text);
    };
    desktop.later([&] {
        // The range from 3 to 2 is the wrong way round, so Enter brings a message and the dialog
        // stays open.
        type(ids::FirstPage, "3");
        type(ids::LastPage, "2");
        desktop.press(VK_RETURN);
    });
    desktop.later([&] { desktop.press(VK_RETURN); }); // an invalid range
    desktop.later([&] {
        // Only the last page is corrected. The first one must still be 3 from the step before.
        type(ids::LastPage, "5");
        SetDlgItemInt(GetActiveWindow(), ids::PrintCopies, 4);
        desktop.press(VK_RETURN);
    });
    EXPECT_TRUE(PreparePrinting(info, owner));
    EXPECT_EQ(info.firstPage, 3);
    EXPECT_EQ(info.lastPage, 5);
    EXPECT_EQ(info.printer.copies, 4);
    // The number of copies applies to this print only and must not become the usual one.
    EXPECT_EQ(usualPrinter().copies, 1);

    // No step is queued, because direct printing shows no dialog. It would otherwise wait here for
    // input. The earlier range up to 5 is replaced by all pages.
    info.direct = true;
    EXPECT_TRUE(PreparePrinting(info, owner));
    EXPECT_EQ(info.lastPage, 9);

    const int usual = usualPrinter().paperWidth;
    // The document brings its own paper width, which must survive the dialog and must not be
    // stored as the usual one.
    info.bringsPaper = true;
    info.printer.paperWidth = 1000;
    desktop.later([&] { desktop.press(VK_RETURN); });
    EXPECT_EQ(CPrintDialog(info, owner).DoModal(), IDOK);
    EXPECT_EQ(info.printer.paperWidth, 1000);
    EXPECT_EQ(usualPrinter().paperWidth, usual) << "the next print is on the usual paper";

    // With a single page there is no range to choose, so the controls for it have to be disabled.
    info.maxPage = info.firstPage = info.lastPage = 1;
    desktop.later([&] {
        for (const int id : {ids::PageRange, ids::FirstPage, ids::LastPage})
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(GetActiveWindow(), id))) << id;
        desktop.press(VK_RETURN);
    });
    EXPECT_EQ(CPrintDialog(info, owner).DoModal(), IDOK);
}
