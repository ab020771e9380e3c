// The dialogs in use, with their remembered settings and previews.
#include "file_dialogs/file_dialogs.h"

#include "FileDlg5Res_export_ids.h"
#include "FileDlg5Res_file_dialog_ids.h"
#include "Platform_common_dialogs_ids.h"
#include "browser_core/contexts.h"
#include "browser_core/library.h"
#include "browser_core/previews.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "file_dialogs/state.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/saving.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/settings_store.h"
#include "platform/base/test_folder.h"
#include "platform/classes/basic_controls.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/test_objects.h"
#include "platform/windows/resources.h"

namespace ids = FileDlg5Res_ids;

namespace {
// The fixture deletes this tree before each test, so a test starts without remembered values.
constexpr const char* root = "Software\\Test\\Dialogs";
constexpr const char* section = "EditorSave";

// The format follows from the path, so the extension in the name decides what is written.
void savePicture(const std::string& path, int width, int height) {
    const HIMAGE image = KBLCreateImage(width, height, 24);
    KBLSaveImage(image, path.c_str(), KBLGetFormatFileNDA(path.c_str()), 0, 90, nullptr);
    KBLDeleteImage(image);
}

// Gives each test a fresh folder with one wide and one high picture, empty settings and a context
// for previews. The folder is also the current one, so a dialog that has neither a remembered
// folder nor one in its path begins there.
struct FileDialogs : testing::Test {
    FileDialogs() {
        KpxInit();
        const KpxPreviewParams params{.width = 100, .height = 100};
        context = KpxContextCreate_V5(nullptr, &params);
        OsdSetKpxContext(context);
        OsdSetRegistryRoot(root);
        (void)SettingsStore::shared().deleteTree(SettingsRoot::user, root);
        savePicture(folder.path + "/wide.jpg", 400, 200);
        savePicture(folder.path + "/high.png", 200, 400);
        path::setCurrentFolder(folder.path);
    }
    ~FileDialogs() override {
        // The dialogs must no longer hold the context when it is closed, and the library ends
        // last.
        OsdSetKpxContext(nullptr);
        KpxContextClose(context);
        KpxDone();
    }

    // These helpers act on the active window, so they are only useful in steps that run while the
    // dialog is open and in front.
    static void type(const std::string& name) { SetDlgItemText(GetActiveWindow(), Platform_ids::FileName, name); }
    static std::string typed() { return GetDlgItemText(GetActiveWindow(), Platform_ids::FileName); }
    static std::string information() { return GetDlgItemText(GetActiveWindow(), ids::Information); }
    // The list counts from 0, the remembered file types from 1.
    static int chosenType() {
        return int(SendDlgItemMessage(GetActiveWindow(), Platform_ids::FileType, CB_GETCURSEL)) + 1;
    }
    // Returns 99 if there is no such setting, a value that none of the dialogs' defaults has.
    int remembered(const char* name, const char* place = section) {
        return int(
            SettingsStore::shared().number(SettingsRoot::user, std::string(root) + "\\" + place, name).value_or(99));
    }

    MemoryHost& desktop = memoryHost();
    Ground owner;
    TestFolder folder;
    KpxContext context = nullptr;
};

// Opens the dialog three times with the same section. The first round changes everything that is
// remembered, the second must show it, and the third checks that a cancel leaves the path alone.
TEST_F(FileDialogs, OpenRemembersFolderTypeAndPreview) {
    std::string chosen;
    const auto open = [&] {
        return OsdDoOpenDialog(OsdBitmapFormats, section, owner, nullptr, "Add a picture", nullptr, chosen);
    };
    // Steps are queued before the dialog is opened, because the call returns only when the dialog
    // has closed.
    desktop.later([&] {
        EXPECT_EQ(GetWindowText(GetActiveWindow()), "Add a picture");
        // The preview is on by default, so one click turns it off. The arrow key then moves the
        // file type from 1 to 2.
        SendDlgItemMessage(GetActiveWindow(), ids::ShowPreview, BM_CLICK);
        SetFocus(GetDlgItem(GetActiveWindow(), Platform_ids::FileType));
        desktop.press(VK_DOWN);
        type("wide.jpg");
        desktop.press(VK_RETURN);
    });
    ASSERT_EQ(open(), IDOK);
    EXPECT_EQ(chosen, folder.path + "/wide.jpg");

    // With a different current folder, the bare name "high.png" can only lead to the right file
    // through the folder in which the dialog begins.
    path::setCurrentFolder("/");
    desktop.later([&] {
        EXPECT_EQ(chosenType(), 2);
        EXPECT_FALSE(IsDlgButtonChecked(GetActiveWindow(), ids::ShowPreview));
        type("high.png");
        desktop.press(VK_RETURN);
    });
    ASSERT_EQ(open(), IDOK);
    EXPECT_EQ(chosen, folder.path + "/high.png") << "in the folder of the last time";

    desktop.later([&] { desktop.press(VK_ESCAPE); });
    EXPECT_EQ(open(), IDCANCEL);
    EXPECT_EQ(chosen, folder.path + "/high.png");
}

// Each case accepts the proposal unchanged, so the resulting path shows the folder, name and type
// that the flags have selected. "wide.jpg" exists and becomes "wide (1)", whereas "wide" has no
// extension and stays. "100%s" must come through literally.
TEST_F(FileDialogs, SaveProposesWhatTheFlagsSay) {
    const std::string last = folder.path + "/last", own = folder.path;
    ASSERT_TRUE(createFolder(last));
    const struct {
        UINT flags;
        std::string path;
        const char* name;
        std::string shownFolder;
        const char* extension;
    } cases[] = {
        {OsdTypeOfName, own + "/c.png", "c", own, ".png"},
        {OsdTypeOfName, own + "/a.jpeg", "a", own, ".jpg"},
        {OsdTypeOfName, "Untitled", "Untitled", last, ".pcx"}, // the remembered type
        {OsdTypeOfName | OsdUniqueName, own + "/wide.jpg", "wide (1)", own, ".jpg"},
        {OsdUniqueName, own + "/wide", "wide", own, ".pcx"},
        {OsdLastFolder, own + "/b.png", "b", last, ".pcx"},
        {OsdLastFolderFirst, own + "/b.png", "b", last, ".pcx"},
        {0, own + "/100%s.png", "100%s", own, ".pcx"},
    };
    // An accepted dialog stores its folder and type, so both are reset for each case. Type 1 is
    // the one that gives .pcx.
    for (const auto& each : cases) {
        (void)SettingsStore::shared().setText(SettingsRoot::user, std::string(root) + "\\" + section, "InitPath", last);
        (void)SettingsStore::shared().setNumber(SettingsRoot::user, std::string(root) + "\\" + section, "SaveFilter",
                                                1);
        std::string path = each.path;
        desktop.later([&] {
            // The field shows the name without its extension, which is added again when the dialog
            // is accepted.
            EXPECT_EQ(typed(), each.name) << each.path;
            desktop.press(VK_RETURN);
        });
        ASSERT_EQ(OsdDoSaveDialog(OsdBitmapFormats | each.flags, section, owner, nullptr, 0, nullptr, nullptr, path),
                  IDOK);
        EXPECT_EQ(path, each.shownFolder + "/" + each.name + each.extension);
    }
}

TEST_F(FileDialogs, OnlyOfferedOptionsAreAskedAndKept) {
    std::string path = folder.path + "/new.png";
    // A value that isn't a combination of the result flags, so the check below proves that it was
    // written.
    int result = 99;
    desktop.later([&] {
        const HWND dialog = GetActiveWindow();
        EXPECT_TRUE(IsWindowVisible(GetDlgItem(dialog, ids::SaveSelected)));
        EXPECT_FALSE(IsWindowVisible(GetDlgItem(dialog, ids::SavePassword)));
        EXPECT_FALSE(GetDlgItem(dialog, ids::Information)) << "its place is taken";
        // Compression starts on and the selection off, as nothing is stored yet. One click on each
        // reverses both, which leaves OsdSelected as the only result flag.
        EXPECT_TRUE(IsDlgButtonChecked(dialog, ids::SaveCompressed));
        SendDlgItemMessage(dialog, ids::SaveSelected, BM_CLICK);
        SendDlgItemMessage(dialog, ids::SaveCompressed, BM_CLICK);
        desktop.press(VK_RETURN);
    });
    ASSERT_EQ(OsdDoSaveDialog(OsdBitmapFormats | OsdAskSelected | OsdAskCompressed, section, owner, nullptr, 0, nullptr,
                              nullptr, path, &result),
              IDOK);
    EXPECT_EQ(result, OsdSelected);
    EXPECT_EQ(remembered("SaveSelected"), SaveOptionOn);
    EXPECT_EQ(remembered("SaveCompressed"), SaveOptionOff);
    EXPECT_EQ(remembered("SavePassword"), 99) << "nobody asked";
}

// The proposed x.png makes PNG the current type. An ending that isn't offered counts as part of
// the name and gets .png after it, as with the ".5" of "Summer 2.5". An offered ending is accepted
// instead of the current type, though .tiff and .JFIF change to the usual form.
TEST_F(FileDialogs, SaveGivesNamesTheirType) {
    const struct {
        const char *typed, *chosen;
    } cases[] = {{"Summer 2.5", "/Summer 2.5.png"},
                 {"a.tif", "/a.tif"},
                 {"notes.txt", "/notes.txt.png"},
                 {"album.pdf", "/album.pdf.png"}, // known, but not offered
                 {"b.jpeg", "/b.jpeg"},
                 {"b.tiff", "/b.tif"},
                 {"b.JFIF", "/b.jpg"}};
    for (const auto& each : cases) {
        // Set again in each round, because the call replaces it with the chosen file.
        std::string path = folder.path + "/x.png";
        desktop.later([&] {
            type(each.typed);
            desktop.press(VK_RETURN);
        });
        EXPECT_EQ(OsdDoSaveDialog(OsdBitmapFormats | OsdTypeOfName, nullptr, owner, nullptr, 0, nullptr, nullptr, path),
                  IDOK);
        EXPECT_EQ(path, folder.path + each.chosen);
    }
}

// The user can type a new name at once without losing the ending. In "Summer 2.5" the last part is
// no file type, so the whole name is selected.
TEST_F(FileDialogs, TheProposedNameIsSelectedWithoutItsEnding) {
    for (const auto& [proposed, selected] :
         {std::pair("/Summer 2.5.png", "Summer 2.5"), {"/Summer 2.5", "Summer 2.5"}, {"/lake.png", "lake"}}) {
        std::string path = folder.path + proposed;
        desktop.later([&] {
            const HWND name = GetDlgItem(GetActiveWindow(), Platform_ids::FileName);
            // The low word is the start and the high word the end of the selection. The end serves
            // as the length below, which is the same while the selection starts at 0.
            const DWORD selection = DWORD(SendMessage(name, EM_GETSEL));
            EXPECT_EQ(GetWindowText(name).substr(LOWORD(selection), HIWORD(selection)), selected);
            desktop.press(VK_ESCAPE);
        });
        OsdDoSaveDialog(OsdBitmapFormats | OsdTypeOfName, nullptr, owner, nullptr, 0, nullptr, nullptr, path);
    }
}

// Three names are turned down, each for a different reason, and the dialog must stay open every
// time. The steps run in the order in which they are queued, and a message opened by one step is
// answered by the next.
TEST_F(FileDialogs, FilesAreReplacedOnlyWhenTheUserAgrees) {
    ASSERT_TRUE(setFileAttributes(folder.path + "/high.png", FILE_ATTRIBUTE_READONLY));
    std::string path = folder.path + "/high.png";
    HWND dialog = nullptr;
    // Expects a message in front of the dialog and dismisses it. `dialog` is captured by
    // reference, as it is only known once the first step has run.
    const auto refused = [&] {
        EXPECT_NE(GetActiveWindow(), dialog) << "nothing was said";
        desktop.press(VK_ESCAPE);
    };
    desktop.later([&] {
        dialog = GetActiveWindow();
        desktop.press(VK_RETURN);
    });
    desktop.later(refused); // read-only
    desktop.later([&] {
        type(std::string(300, 'a'));
        desktop.press(VK_RETURN);
    });
    desktop.later(refused); // too long
    desktop.later([&] {
        type("wide.jpg");
        desktop.press(VK_RETURN);
    });
    desktop.later(refused); // exists
    // The dialog is in front again and still contains "wide.jpg", so Enter asks the same question
    // once more. This time the answer is yes.
    desktop.later([&] {
        EXPECT_EQ(GetActiveWindow(), dialog);
        desktop.press(VK_RETURN);
    });
    desktop.later([&] { SendDlgItemMessage(GetActiveWindow(), IDYES, BM_CLICK); });
    ASSERT_EQ(OsdDoSaveDialog(OsdBitmapFormats | OsdTypeOfName, section, owner, nullptr, 0, nullptr, nullptr, path),
              IDOK);
    EXPECT_EQ(path, folder.path + "/wide.jpg");
}

// A preview may arrive late, when another file is selected or the dialog is closed.
TEST_F(FileDialogs, PreviewsAreThoseOfTheChosenFile) {
    // A separate folder, so the pictures that wait() creates don't appear beside those that the
    // dialog shows.
    const TestFolder others;
    auto wait = [&, number = 0]() mutable { // previews arrive in order, so this waits for that of a new file
        const std::string last = others.path + "/" + std::to_string(++number) + ".png";
        savePicture(last, 20, 20);
        bool isHere = false;
        // The callback receives the image and has to delete it.
        const auto take = [](void* user, KpxContext, int32_t, uintptr_t, uintptr_t image) {
            KBLDeleteImage(HIMAGE(image));
            *static_cast<bool*>(user) = true;
            return 0;
        };
        const KpxNotify notify = KpxNotifyCreateFromCallback(context, take, &isHere);
        KpxGetFilePreviewAsync(context, last.c_str(), notify);
        // The callback writes to a local variable, so wait() may not return before it has run.
        EXPECT_TRUE(pumpUntil([&] { return isHere; }));
        KpxNotifyClose(notify);
    };
    // The size of this control tells what is shown: it fits the picture if there is a preview, and
    // otherwise has the size measured at the start.
    const auto shape = [] {
        RECT place;
        GetClientRect(GetDlgItem(GetActiveWindow(), 3087), &place);
        return SIZE{place.right, place.bottom};
    };
    std::string chosen;
    SIZE empty;
    desktop.later([&] {
        empty = shape();
        EXPECT_EQ(information(), LoadString(ownTexts(), ids::NothingKnown));
        // Holds back the previews, so that two requests are pending when the selection has already
        // moved on to the second file.
        KpxThreadPause(1);
        type("wide.jpg");
        desktop.advance(1000);
        type("high.png");
        desktop.advance(1000);
        // The facts about the picture appear although the previews are still held back.
        EXPECT_TRUE(information().starts_with("200 x 400 x 24")) << information();
        EXPECT_EQ(shape(), empty) << "nothing has come yet";
        KpxThreadPause(0);
        wait();
        // Both previews have arrived by now, but only that of high.png may be shown. 200 x 400
        // fits into 100 x 100 as 50 x 100, and the control is 2 pixels larger each way.
        EXPECT_EQ(shape(), (SIZE{52, 102}));
        type("wide.jpg");
        desktop.advance(1000); // requests the preview
        // This file doesn't exist, so the preview of wide.jpg that arrives afterwards must not
        // appear.
        type("nothing.jpg");
        desktop.advance(1000);
        wait();
        EXPECT_EQ(shape(), empty);
        type("wide.jpg");
        desktop.advance(1000);
        // Closes the dialog while a preview may still be on its way. The wait() after the call
        // lets it arrive when the dialog is gone.
        desktop.press(VK_ESCAPE);
    });
    EXPECT_EQ(OsdDoOpenDialog(OsdBitmapFormats, section, owner, nullptr, 0, nullptr, chosen), IDCANCEL);
    wait();
}

// Goes through the whole picture dialog: size, depth, format, and the question before a file is
// replaced. The record has no size of its own, so it begins with the default width 640, to which
// A4 gives the height 905.
TEST_F(FileDialogs, DrawingsAreAskedHowTheyBecomePictures) {
    tagBMPEXPORTOPTIONS record{.path = folder.path + "/poster.png", .format = 100, .box = {0, 0, 21000, 29700}};
    const auto text = [](int id) { return GetDlgItemText(GetActiveWindow(), id); };
    const auto click = [](int id) { SendDlgItemMessage(GetActiveWindow(), id, BM_CLICK); };
    desktop.later([&] {
        EXPECT_EQ(text(ids::PictureFacts), "640 x 905 x 24 (16.7 million colours)");
        // Ctrl+Tab turns to the next page, which is also why posTab is 1 at the end.
        desktop.press(VK_TAB, MK_CONTROL);
    });
    desktop.later([&] {
        EXPECT_EQ(GetFocus(), GetDlgItem(GetActiveWindow(), ids::SizeInPixels));
        click(ids::SizeByResolution);
        SetFocus(GetDlgItem(GetActiveWindow(), ids::Resolution));
        // Selects the old number, so that typing replaces it.
        SendMessage(GetFocus(), EM_SETSEL, 0, -1);
        desktop.type("300");
    });
    desktop.later([&] {
        EXPECT_EQ(text(ids::Resolution), "300") << "stays as it is typed";
        // 29700 * 300 / 2540 is 3507.9, and fractions of a pixel are dropped.
        EXPECT_EQ(text(ids::PictureHeight), "3507");
        click(ids::Depth8);
        EXPECT_EQ(text(ids::PictureMemory), "8 697 360 bytes (8.29 MB)") << "of 2480 x 3507 x 8";
        const HWND formats = GetDlgItem(GetActiveWindow(), ids::PictureFormat);
        SendMessage(formats, CB_SETCURSEL, WPARAM(SendMessage(formats, CB_FINDSTRING, WPARAM(-1), LPARAM("JPEG"))));
        // Selecting an entry by message sends no notification, so the test sends the one that a
        // user's choice would cause.
        SendMessage(GetActiveWindow(), WM_COMMAND, MAKEWPARAM(ids::PictureFormat, CBN_SELCHANGE), LPARAM(formats));
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(GetActiveWindow(), ids::Depth8)));
        desktop.press(VK_RETURN);
    });
    // Created before the dialog opens, since the steps above are only queued. The dialog therefore
    // finds a file under the new name and asks.
    savePicture(folder.path + "/poster.jpg", 4, 4);
    desktop.later([&] { desktop.press(VK_ESCAPE); }); // declines to replace the file
    desktop.later([&] {
        EXPECT_TRUE(deleteFile(folder.path + "/poster.jpg"));
        desktop.press(VK_RETURN);
    });
    // Copied before the first dialog changes the record, so the second one starts from the same
    // options.
    tagBMPEXPORTOPTIONS before = record;
    ASSERT_EQ(DoDlgExportBmp(owner, &record, nullptr), IDOK);
    EXPECT_EQ(record.path, folder.path + "/poster.jpg");
    // JPEG doesn't offer the 8 bits chosen before, so the depth is 24 again, and 16 is
    // JpegCompression.
    EXPECT_EQ(std::tuple(record.sizeX, record.sizeY, record.sizeDPI, record.bpp, record.compress, record.posTab),
              std::tuple(2480, 3507, 300, 24, 16, 1));

    // The depth is changed before the cancel, so the check below shows that the change stays in
    // the dialog.
    desktop.later([&] {
        click(ids::Depth1);
        desktop.press(VK_ESCAPE);
    });
    EXPECT_EQ(DoDlgExportBmp(owner, &before, "Draw it"), IDCANCEL);
    EXPECT_EQ(before.bpp, 24);
}

// The record begins on the colour page with separation off. The plates are disabled then, but
// yellow, the value 4, is already marked and appears once separation is checked.
TEST_F(FileDialogs, MetafilesMayHoldOnePlate) {
    tagWMFEXPORTOPTIONS record{.path = "/a/poster.wmf", .posTab = 1, .isPlaceableHeader = 0, .colorSeparate = 4};
    desktop.later([&] {
        const HWND dialog = GetActiveWindow();
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, ids::PlateBlack)));
        SendDlgItemMessage(dialog, ids::SeparateColors, BM_CLICK);
        EXPECT_TRUE(IsDlgButtonChecked(dialog, ids::PlateYellow));
        SendDlgItemMessage(dialog, ids::PlateBlack, BM_CLICK);
        desktop.press(VK_RETURN);
    });
    ASSERT_EQ(DoDlgExportWmf(owner, &record), IDOK);
    // Black has the value 5. The header option was never touched and must come back as 0.
    EXPECT_EQ(std::tuple(record.isSeparateColor, record.colorSeparate, record.isPlaceableHeader, record.posTab),
              std::tuple(1, 5, 0, 1));
}
} // namespace
