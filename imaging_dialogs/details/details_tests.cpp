// Operates the dialogs like a user and checks the files afterwards.
#include <thread>

#include "KXL5Res_assign_texts_ids.h"
#include "KXL5Res_backup_parts_ids.h"
#include "KXL5Res_properties_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/keywords.h"
#include "imaging/core/saving.h"
#include "imaging/metadata/marker_backup.h"
#include "imaging_dialogs/base/dialog_table.h"
#include "imaging_dialogs/details/assign_texts_dialog.h"
#include "imaging_dialogs/details/failure_text.h"
#include "imaging_dialogs/details/marker_list_dialog.h"
#include "imaging_dialogs/details/picture_texts.h"
#include "imaging_dialogs/details/properties_dialog.h"
#include "platform/base/file.h"
#include "platform/base/memory_block.h"
#include "platform/base/replace_file.h"
#include "platform/base/settings_store.h"
#include "platform/base/test_folder.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/classes/test_objects.h"
#include "platform/objects/clipboard.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/controls/list_box.h"
#include "platform/windows/resources.h"

namespace ids = KXL5Res_ids;

namespace {
// Makes pictures in a folder of its own and operates dialogs by steps that are queued beforehand.
// A dialog function returns only when the dialog closes, so the steps that close it must be queued
// with later() before the call.
struct Details : testing::Test {
    // The extension in the name decides the format, so tests choose between JPEG, TIFF and PNG by
    // the name alone.
    std::string make(const std::string& name) const {
        const std::string path = folder.path + "/" + name;
        const HIMAGE image = KBLCreateImage(40, 30, 24);
        KBLSaveImage(image, path.c_str(), KBLGetFormatFileNDA(path.c_str()), 0, 90, nullptr);
        KBLDeleteImage(image);
        return path;
    }
    // A file that can't be opened gives empty texts, just like a picture without any, so a
    // comparison with PictureTexts() doesn't tell the two apart.
    static PictureTexts textsIn(const std::string& path) {
        const auto exif = KblPictureExif::Open(path);
        return exif ? TextsOf(exif->Get()) : PictureTexts();
    }
    // Passes empty texts as the previous state. The assertions leave just this function, so the
    // calling test goes on after a failure here.
    static void write(const std::string& path, const PictureTexts& texts) {
        auto exif = KblPictureExif::Open(path);
        ASSERT_TRUE(exif);
        ChangeTexts(*exif, {}, texts);
        ASSERT_TRUE(exif->Write());
    }

    // Finds a control of the active dialog, also on its pages.
    static HWND control(int id, HWND in = GetActiveWindow()) {
        if (const HWND own = GetDlgItem(in, id)) return own;
        // Searches depth first: a control of an earlier page wins over one with the same id on a
        // later page. If nothing matches, the result is null.
        for (HWND child = GetWindow(in, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
            if (const HWND found = control(id, child)) return found;
        return nullptr;
    }
    static HWND strip() { // the list of files
        HWND child = GetWindow(GetActiveWindow(), GW_CHILD);
        while (child && GetWindowText(child) != "MassFile")
            child = GetWindow(child, GW_HWNDNEXT);
        return child;
    }
    static std::string textOf(int id) { return GetWindowText(control(id)); }
    // Replaces the whole text of a control at once, while desktop.type sends single keys to
    // whatever has the focus.
    static void type(int id, const std::string& text) { SetWindowText(control(id), text); }
    static void click(int id) { SendMessage(control(id), BM_CLICK); }
    // Posted, so the step returns before the next dialog opens. If it were sent, the step would
    // wait until that dialog closes, which is the task of the following steps.
    static void open(int id) { PostMessage(control(id), BM_CLICK); } // for buttons that open another dialog
    // Changing a selection by a message sends no notification, so tests send it to the parent
    // themselves, as the control would after a click.
    static void tell(int id, int code) {
        const HWND sender = control(id);
        SendMessage(GetParent(sender), WM_COMMAND, MAKEWPARAM(id, code), LPARAM(sender));
    }

    // The pointers refer to the strings in `files`, which live until the dialog has closed.
    int properties(const std::vector<std::string>& files, int keywords = 0, int allData = 0) const {
        std::vector<const char*> pointers;
        for (const std::string& file : files)
            pointers.push_back(file.c_str());
        return KxlDlgsShowPropertiesDialog(owner, int(files.size()), pointers.data(), nullptr, "", keywords, allData);
    }
    void later(std::vector<std::function<void()>> steps) const {
        for (auto& step : steps)
            desktop.later(std::move(step));
    }

    // Waits for the question after a failure, which appears while other files are still being written.
    void goOn() const {
        desktop.later([this] {
            // Until a message box is active, the step queues itself again, with a pause of a
            // millisecond so that the workers get on. Enter then presses the default button, which
            // continues the run.
            if (GetClassName(GetActiveWindow()) == "Dialog") return desktop.press(VK_RETURN);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            goOn();
        });
    }

    MemoryHost& desktop = memoryHost();
    Ground owner;
    TestFolder folder;
};

TEST_F(Details, TextsComeBackAsTheyWere) {
    const std::string path = make("a.jpg");
    // Each case starts from the texts of the one before, so the test covers removing and replacing
    // as well as adding. The last case empties everything.
    const PictureTexts cases[] = {
        {.title = "A lake", .author = "Žofie"},
        {.photographer = "Her", .editor = "Him"},
        {.editor = "Him"},
        {.description = "Two\r\nlines", .keywords = {"sea", "b"}},
        {.keywords = {"alone"}},
        {},
    };
    PictureTexts before;
    for (const PictureTexts& texts : cases) {
        auto exif = KblPictureExif::Open(path);
        ASSERT_TRUE(exif);
        ChangeTexts(*exif, before, texts);
        ASSERT_TRUE(exif->Write());
        EXPECT_EQ(textsIn(path), texts);
        before = texts;
    }
    const auto empty = KblPictureExif::Open(path);
    // When no text is left, the tags themselves must be gone, not merely be empty.
    for (const int tag : {270, 315, 33432})
        EXPECT_FALSE(empty->Get()->FindImageTag(tag)) << tag;
    EXPECT_FALSE(empty->Get()->FindExifTag(37510));
}

TEST_F(Details, OkSavesOneFileAfterTheOther) {
    const std::string first = make("first.jpg"), second = make("second.png");
    write(second, {.photographer = "Her", .editor = "Him", .description = "Trip", .keywords = {"sea", "beach"}});
    later({[&] {
               EXPECT_EQ(GetWindowText(GetActiveWindow()), "Properties - first.jpg");
               EXPECT_EQ(textOf(ids::Pixels), "40 x 30");
               desktop.type("A lake"); // the first field has the focus
           },
           [&] {
               SendMessage(control(ids::CopyrightPart), CB_SETCURSEL, 1);
               tell(ids::CopyrightPart, CBN_SELCHANGE);
               type(ids::Copyright, "Editor");
               click(IDOK);
               // The click has saved the first file and moved on to the second within the same
               // step, so both can be checked right here.
               EXPECT_EQ(textsIn(first), (PictureTexts{.title = "A lake", .editor = "Editor"}));
               EXPECT_EQ(GetWindowText(GetActiveWindow()), "Properties - second.png");
               EXPECT_EQ(textOf(IDOK), "Sa&ve and close") << "the last one";
               EXPECT_EQ(textOf(ids::Title), "");
               EXPECT_EQ(textOf(ids::Copyright), "Him");
               EXPECT_EQ(textOf(ids::Description), "Trip");
               // Entry 0 is \"sea\", so \"beach\" remains.
               SendMessage(control(ids::Keywords), LB_SETSEL, true, 0);
               tell(ids::Keywords, LBN_SELCHANGE);
               click(ids::RemoveKeywords);
               click(IDOK);
           }});
    EXPECT_EQ(properties({first, second}), IDOK);
    EXPECT_EQ(textsIn(second),
              (PictureTexts{.photographer = "Her", .editor = "Him", .description = "Trip", .keywords = {"beach"}}));
    // The texts of the PNG file are kept in a file beside it.
    EXPECT_TRUE(fileExists(second + ".exif"));
}

TEST_F(Details, TextsThatAnotherUserWritesMeanwhileStay) {
    const std::string path = make("a.jpg");
    write(path, {.photographer = "Her", .description = "Trip"});
    later({[&] {
        // Writes to the file while the dialog is open. The dialog then changes the description and
        // the photographer, and must leave the title, the editor and the keyword that it never
        // loaded.
        EXPECT_TRUE((TextAssignment{.title = "Lake", .editor = "Him", .keywordsToAdd = {"sea"}}.ApplyTo(path)));
        type(ids::Description, "Journey");
        type(ids::Copyright, "She");
        click(IDOK);
    }});
    EXPECT_EQ(properties({path}), IDOK);
    EXPECT_EQ(
        textsIn(path),
        (PictureTexts{
            .title = "Lake", .photographer = "She", .editor = "Him", .description = "Journey", .keywords = {"sea"}}));
}

TEST_F(Details, UnsavedTextsAreNeverLostUnasked) {
    const std::string first = make("first.jpg"), second = make("second.jpg");
    // Asks three times: on cancelling, on changing to the other picture and on cancelling after a
    // failed save. Escape in the first two questions must keep the dialog, the picture and the
    // typed text.
    later({[&] {
               type(ids::Title, "Typed");
               open(IDCANCEL);
           },
           [&] { desktop.press(VK_ESCAPE); }, // the dialog stays open
           [&] {
               EXPECT_EQ(textOf(ids::Title), "Typed");
               desktop.click(GetWindow(strip(), GW_CHILD), {30, 90});
           },
           [&] { desktop.press(VK_ESCAPE); },
           [&] {
               EXPECT_EQ(GetWindowText(GetActiveWindow()), "Properties - first.jpg");
               // Without the file, saving must fail, and the text then still counts as unsaved.
               EXPECT_TRUE(deleteFile(first));
               open(ids::SaveNow);
           },
           [&] { desktop.press(VK_RETURN); }, // closes the message that the file couldn't be saved
           [&] { open(IDCANCEL); },           // so it asks again whether to save
           [&] {
               // The No button exists in the question alone, so finding it proves that the dialog
               // has asked again.
               EXPECT_TRUE(control(IDNO));
               click(IDNO);
           }});
    EXPECT_EQ(properties({first, second}), IDCANCEL);
    // A question that didn't appear would leave a step in the queue.
    EXPECT_FALSE(desktop.stepsLeft());
    EXPECT_EQ(textsIn(second), PictureTexts());
}

TEST_F(Details, KeywordsAreChosenAndMade) {
    const std::string path = make("a.jpg");
    write(path, {.keywords = {"Lake", "Fish"}});
    int set = KblCreateKeywordSet();
    // The set has \"lake\" and the picture \"Lake\". The comparison ignores case, so \"lake\"
    // isn't offered below.
    for (const char* keyword : {"sea", "lake", "hill"})
        KblAddKeyword(set, keyword);
    const auto known = [] { return KeywordsInList(control(ids::KnownKeywords)); };
    // The lists allow several selected entries, so the old selection is cleared first; -1
    // addresses all entries.
    const auto choose = [](int list, int index) {
        SendMessage(control(list), LB_SETSEL, false, -1);
        SendMessage(control(list), LB_SETSEL, true, index);
        tell(list, LBN_SELCHANGE);
    };
    later({[&] { open(ids::ChooseKeywords); },
           [&] {
               EXPECT_EQ(known(), (std::vector<std::string>{"sea", "hill"})) << "without those that are chosen";
               EXPECT_FALSE(IsWindowEnabled(control(ids::ChooseKeyword)));
               type(ids::NewKeyword, "fish"); // the picture has it already
               click(ids::MakeKeyword);
               EXPECT_EQ(textOf(ids::NewKeyword), "");
               type(ids::NewKeyword, "snow");
               SetFocus(control(ids::NewKeyword));
               // Enter in the filled entry field makes the keyword and leaves the dialog open for
               // the next one.
               desktop.press(VK_RETURN);
               desktop.type("ice");
               desktop.press(VK_RETURN);
           },
           [&] {
               // Known are \"sea\" and \"hill\", so index 1 deletes \"hill\" from the set. Index 0
               // of the chosen ones is then \"Lake\", which goes back to the known ones.
               choose(ids::KnownKeywords, 1);
               click(ids::DeleteKeyword);
               choose(ids::ChosenKeywords, 0);
               click(ids::GiveKeywordBack);
               type(ids::NewKeyword, "SEA");
               click(ids::MakeKeyword); // a known one is chosen in its own spelling
               type(ids::NewKeyword, "sea");
               click(ids::MakeKeyword);
               EXPECT_EQ(textOf(ids::NewKeyword), "");
               EXPECT_EQ(known(), (std::vector<std::string>{"Lake"}));
               // OK takes over what is still in the entry field: it is split at the semicolons and
               // trimmed, and \"sea\" is dropped because it is chosen already. That adds \"fog\"
               // and \"rain\".
               type(ids::NewKeyword, " fog; sea;rain ");
               click(IDOK);
           },
           [&] { click(IDOK); }});
    EXPECT_EQ(properties({path}, set), IDOK);
    EXPECT_EQ(textsIn(path).keywords, (std::vector<std::string>{"Fish", "snow", "ice", "sea", "fog", "rain"}));
    EXPECT_EQ(KeywordsOfSet(set), (std::vector<std::string>{"sea", "lake", "snow", "ice", "fog", "rain"}));
    KblDeleteKeywordSet(set);
}

TEST_F(Details, KeywordsAreTypedWithoutTheMouse) {
    const std::string path = make("a.jpg");
    int set = KblCreateKeywordSet();
    later({[&] {
               desktop.type("A lake");
               desktop.press('C', MK_ALT);
           },
           [&] {
               desktop.type("Garden");
               // The first Enter takes the keyword, the second one finds the field empty and
               // closes the keyword dialog. The next step confirms the properties.
               desktop.press(VK_RETURN);
               desktop.press(VK_RETURN);
           },
           [&] { desktop.press(VK_RETURN); }});
    EXPECT_EQ(properties({path}, set), IDOK);
    EXPECT_EQ(textsIn(path), (PictureTexts{.title = "A lake", .keywords = {"Garden"}}));
    KblDeleteKeywordSet(set);
}

TEST_F(Details, UnreadableDataCantBeChanged) {
    const std::string path = make("a.png");
    ASSERT_TRUE(createFolders(folder.path));
    File side = std::move(*File::open(path + ".exif", FileMode::create));
    // The file beside the picture exists but can't be parsed. The text fields must be hidden, and
    // OK must leave its content untouched.
    ASSERT_TRUE(side.write("no Exif data"));
    ASSERT_TRUE(side.close());
    later({[&] {
        EXPECT_FALSE(IsWindowVisible(control(ids::Title)));
        EXPECT_TRUE(IsWindowVisible(control(ids::PagesPlace)));
        click(IDOK);
    }});
    EXPECT_EQ(properties({path}), IDOK);
    EXPECT_EQ(readTextFile(path + ".exif").valueOr({}), "no Exif data");
}

TEST_F(Details, TheReportHasWhatIsShown) {
    const std::string path = make("a.jpg");
    write(path, {.title = "A lake", .keywords = {"sea", "beach"}});
    later({[&] {
        EXPECT_TRUE(IsWindowVisible(control(ids::DataList)));
        click(ids::CopyReport);
        click(IDOK);
    }});
    // The last argument opens the dialog with the list of all data, which the step expects to be
    // visible.
    properties({path}, 0, 1);
    ASSERT_TRUE(OpenClipboard(owner));
    // Copied into a string, since the locked memory belongs to the clipboard and isn't to be used
    // after closing it.
    const std::string text = static_cast<const char*>(GlobalLock(HGLOBAL(GetClipboardData(CF_TEXT))));
    CloseClipboard();
    // The labels are padded with blanks to one width before the tab, so the values line up.
    for (const char* line :
         {"Pixels                  \t40 x 30\r\n", "Title                   \tA lake\r\n", "\tsea;beach\r\n"})
        EXPECT_NE(text.find(line), text.npos) << line;
    // The first line break stands at index 80, so the first line is 80 characters long.
    EXPECT_EQ(text.find("\r\n"), 80u);
}

TEST_F(Details, AssignedTextsLeaveTheRest) {
    const PictureTexts before{.title = "Old",
                              .author = "She",
                              .photographer = "Her",
                              .editor = "Him",
                              .description = "Trip",
                              .keywords = {"sea", "Beach"}};
    // Three formats, since the texts must survive in each of them in the same way.
    const std::string files[] = {make("a.jpg"), make("b.tif"), make("c.png")};
    for (const std::string& file : files)
        write(file, before);
    const struct {
        const char* name;
        TextAssignment assignment;
        std::function<void(PictureTexts&)> change;
    } cases[] = {
        {"author", {.author = "He"}, [](PictureTexts& texts) { texts.author = "He"; }},
        {"no editor", {.editor = ""}, [](PictureTexts& texts) { texts.editor = ""; }},
        {"keywords",
         {.keywordsToAdd = {"SEA", "hill"}, .keywordsToRemove = {"beach"}},
         [](PictureTexts& texts) {
             // \"SEA\" is known as \"sea\" and isn't added again, \"hill\" is new, and \"beach\"
             // removes \"Beach\" in spite of its spelling.
             texts.keywords = {"sea", "hill"};
         }},
        {"all keywords", {.replacesKeywords = true}, [](PictureTexts& texts) { texts.keywords = {}; }},
        {"description", {.description = "New"}, [](PictureTexts& texts) { texts.description = "New"; }},
    };
    // Carries the changes from case to case, so each case also checks that the results of the
    // earlier ones are still there.
    PictureTexts wanted = before;
    for (const auto& [name, assignment, change] : cases) {
        change(wanted);
        for (const std::string& file : files) {
            EXPECT_TRUE(assignment.ApplyTo(file)) << name;
            EXPECT_EQ(textsIn(file), wanted) << name << " of " << file;
        }
    }

    // The order matters, since a day without a time keeps the time that is already in the picture.
    // The third case therefore still has 21:04:37 from the second. The fourth leaves 24:00:00,
    // which is no valid time, so the fifth falls back to midnight.
    const struct {
        Moment given;
        const char* taken;
    } dates[] = {
        {{{1968, 7, 0, 15}, false}, "1968:07:15 00:00:00"},
        {{{1968, 7, 0, 16, 21, 4, 37}}, "1968:07:16 21:04:37"},
        {{{1927, 7, 0, 17}, false}, "1927:07:17 21:04:37"},
        {{{1968, 7, 0, 18, 24}}, "1968:07:18 24:00:00"}, // as others may have written it
        {{{1968, 7, 0, 19}, false}, "1968:07:19 00:00:00"},
    };
    for (const auto& [given, taken] : dates)
        for (const std::string& file : files) {
            EXPECT_TRUE(TextAssignment{.taken = given}.ApplyTo(file));
            const auto exif = KblPictureExif::Open(file);
            EXPECT_EQ(CImageExifData::FormatTagValue(exif->Get()->FindExifTag(36867)).value, taken) << file;
        }

    const auto failure = [&](const std::string& name) {
        const std::string file = folder.path + "/" + name;
        // A segment of a JPEG file holds less than 65,536 bytes, so 70,000 characters can't fit.
        // For the missing and the damaged file the same text is used, but the reason reported is
        // their own.
        const Result<void> done = TextAssignment{.title = std::string(70'000, 'x')}.ApplyTo(file);
        return done ? "" : NotSavedText(file, done.error());
    };
    ASSERT_TRUE(replaceFile(folder.path + "/bad.jpg", "no picture"));
    EXPECT_EQ(failure("missing.jpg"),
              "missing.jpg couldn't be saved: it no longer exists. The picture on disk is unchanged.");
    EXPECT_EQ(failure("bad.jpg"), "bad.jpg couldn't be saved: its data are damaged. The picture on disk is unchanged.");
    EXPECT_EQ(failure("a.jpg"),
              "a.jpg couldn't be saved: it has no room for so much text. The picture on disk is unchanged.");

    auto exif = KblPictureExif::Open(files[0]);
    // The explicit length of 11 is needed because of the zero bytes: three letters, five zeros and
    // three bytes of text.
    exif->SetExifTag(ExifTagEntry::bytes(37510, std::string_view("JIS\0\0\0\0\0\x1B$B", 11)));
    ASSERT_TRUE(exif->Write());
    EXPECT_FALSE(TextAssignment{.keywordsToAdd = {"sea"}}.ApplyTo(files[0])) << "a text that can't be read stays";
    // A change that doesn't touch the unreadable text still succeeds.
    EXPECT_TRUE(TextAssignment{.author = "He"}.ApplyTo(files[0]));
}

TEST_F(Details, AssigningGoesOnBehindAFailure) {
    const std::string long300(300, 'x');
    const char* section = "Software\\Test\\AssignText";
    std::vector<std::string> files;
    for (int i = 0; i < 12; ++i)
        files.push_back(make(std::to_string(i) + ".jpg"));
    // With this file gone, exactly one of the twelve fails, and the question about it has to
    // appear.
    ASSERT_TRUE(deleteFile(files[0]));
    // The leading null checks that empty entries of the array are skipped.
    std::vector<const char*> pointers = {nullptr};
    for (const std::string& file : files)
        pointers.push_back(file.c_str());
    const auto assign = [&] {
        return KxlDlgsImageAssignText(owner, pointers.data(), int(pointers.size()), 0, section);
    };
    later({[&] {
               EXPECT_FALSE(IsWindowEnabled(control(ids::NewTitle)));
               EXPECT_FALSE(IsWindowEnabled(control(IDOK))) << "there is nothing to assign yet";
               click(ids::HasTitle);
               type(ids::NewTitle, long300);
               click(ids::HasTaken);
               type(ids::TakenTime, "21:00:00");
               // Puts the caret behind the first digit, inside the hours. The click on the lower
               // arrow therefore turns 21 into 20 and leaves minutes and seconds.
               SendMessage(control(ids::TakenTime), EM_SETSEL, 1, 1);
               desktop.click(control(ids::TakenSpin), {5, 15});
           },
           [&] {
               EXPECT_EQ(textOf(ids::TakenTime), "20:00:00");
               // An hour of 25 must be refused. The dialog stays open, so the next lines can still
               // correct the field.
               type(ids::TakenTime, "25:00");
               click(IDOK);
               EXPECT_TRUE(IsWindowEnabled(control(ids::TakenTime))) << "this is no time of day";
               type(ids::TakenTime, "23:05");
               open(IDOK);
               // Queued last, because the question appears at a moment that depends on the
               // workers.
               goOn();
           }});
    EXPECT_EQ(assign(), 1);
    for (size_t i = 1; i < files.size(); ++i)
        EXPECT_EQ(textsIn(files[i]).title, long300) << i;
    const auto exif = KblPictureExif::Open(files[1]);
    // Just the time is compared: the first ten characters are the day, which comes from the files
    // made during the test.
    EXPECT_EQ(CImageExifData::FormatTagValue(exif->Get()->FindExifTag(36867)).value.substr(10), " 23:05:00");

    later({[&] {
        // Opens the dialog again with the same section, which must offer the text of 300
        // characters uncut.
        EXPECT_EQ(textOf(ids::NewTitle), long300) << "remembered as a whole";
        click(IDCANCEL);
    }});
    assign();
}

TEST_F(Details, ATimeAloneIsAssignedToThePicturesOwnDay) {
    const std::string path = make("a.jpg");
    const char* file = path.c_str();
    ASSERT_TRUE((TextAssignment{.taken = Moment{{1968, 7, 0, 15}}}.ApplyTo(path)));
    // The other date isn't in the picture, so its file tells the day.
    ASSERT_TRUE(setFileTimes(path, *SystemTimeToFileTime({.wYear = 1999, .wMonth = 12, .wDay = 31, .wHour = 12})));
    later({[&] {
        click(ids::HasTaken);
        type(ids::TakenTime, "21:04");
        click(ids::HasDigitised);
        type(ids::DigitisedTime, "23:59:58");
        click(IDOK);
    }});
    KxlDlgsImageAssignText(owner, &file, 1, 0, nullptr);
    const auto exif = KblPictureExif::Open(path);
    const auto date = [&](int tag) { return CImageExifData::FormatTagValue(exif->Get()->FindExifTag(tag)).value; };
    // The day comes from the picture and the time from the field. The second date has its day from
    // the file, whose own time, 12:00, is replaced.
    EXPECT_EQ(date(36867), "1968:07:15 21:04:00");
    EXPECT_EQ(date(36868), "1999:12:31 23:59:58");
}

TEST_F(Details, ADayAloneLeavesPicturesTheTimeOfTheirFile) {
    const std::string path = make("a.jpg");
    const auto received = SystemTimeToFileTime({.wYear = 1999, .wMonth = 12, .wDay = 31, .wHour = 21, .wMinute = 4});
    ASSERT_TRUE(setFileTimes(path, LocalFileTimeToFileTime(*received)));
    // `false` says that no time is given. The first day equals that of the file, so its 21:04 is
    // taken over; the second differs, so the time becomes midnight.
    const Moment sameDay{{1999, 12, 0, 31}, false}, otherDay{{1957, 12, 0, 31}, false};
    ASSERT_TRUE((TextAssignment{.taken = sameDay, .digitised = otherDay}.ApplyTo(path)));
    const auto exif = KblPictureExif::Open(path);
    const auto date = [&](int tag) { return CImageExifData::FormatTagValue(exif->Get()->FindExifTag(tag)).value; };
    EXPECT_EQ(date(36867), "1999:12:31 21:04:00");
    EXPECT_EQ(date(36868), "1957:12:31 00:00:00");
}

// As after a journey with a wrong clock.
TEST_F(Details, PicturesKeepTheirOwnDaysUnlessAnotherOneIsChosen) {
    const std::string paths[] = {make("a.jpg"), make("b.jpg"), folder.path + "/received.jpg"};
    const char* files[] = {paths[0].c_str(), paths[1].c_str(), paths[2].c_str()};
    const auto received = SystemTimeToFileTime({2020, 1, 0, 31, 10, 20});
    // The dialog opens with 30 January 2020, the day of the first picture, while the others are of
    // the 31st. Choosing another year leaves them the 31st; choosing June gives the 30th, its last
    // day. An unchanged day with a typed time keeps their own days, but without a time it is
    // assigned to all. In the last case the day differs too, so it is taken as it is.
    const struct {
        SYSTEMTIME day;
        const char *time, *second, *third;
    } cases[] = {{{2021, 1, 0, 30}, "", "2021:01:31 10:20:00", "2021:01:31 10:20:00"},
                 {{2020, 6, 0, 30}, "", "2020:06:30 10:20:00", "2020:06:30 10:20:00"},
                 {{2020, 1, 0, 30}, "12:00", "2020:01:31 12:00:00", "2020:01:31 12:00:00"},
                 {{2020, 1, 0, 30}, "", "2020:01:30 10:20:00", "2020:01:30 00:00:00"},
                 {{1957, 7, 0, 12}, "", "1957:07:12 10:20:00", "1957:07:12 00:00:00"}};
    for (const auto& [day, time, second, third] : cases) {
        // Made anew for each case, since the previous one has written a date into it.
        make("received.jpg"); // dated by its file alone
        ASSERT_TRUE(setFileTimes(paths[2], LocalFileTimeToFileTime(*received)));
        // Gives the first picture 30 January and the second 31 January, both at 10:20.
        for (const uint16_t i : {0, 1})
            ASSERT_TRUE((TextAssignment{.taken = Moment{{2020, 1, 0, uint16_t(30 + i), 10, 20}}}.ApplyTo(paths[i])));
        later({[&] {
            click(ids::HasTaken);
            // Replaces the day that the dialog has taken from the first picture, as a choice by
            // the user would.
            SendMessage(control(ids::TakenDay), DTM_SETSYSTEMTIME, GDT_VALID, LPARAM(&day));
            type(ids::TakenTime, time);
            click(IDOK);
        }});
        KxlDlgsImageAssignText(owner, files, 3, 0, nullptr);
        for (const auto& [path, expected] : {std::pair(paths[1], second), {paths[2], third}}) {
            const auto exif = KblPictureExif::Open(path);
            EXPECT_EQ(CImageExifData::FormatTagValue(exif->Get()->FindExifTag(36867)).value, expected);
        }
    }
}

TEST_F(Details, TextsTypedOnABoxAreAssignedWhole) {
    const std::string path = make("a.jpg");
    const char* file = path.c_str();
    const struct {
        const char* name;
        std::function<void()> type;
    } cases[] = {
        {"at once", [&] { desktop.type("Lake Garda"); }},
        {"back from the field",
         [&] {
             // The \"x\" moves the focus into the field, and Shift with Tab leads back to the box.
             // Typing there again must replace the \"x\" instead of adding to it.
             desktop.type("x");
             desktop.press(VK_TAB, MK_SHIFT);
             desktop.type("Lake Garda");
         }},
        {"two letters by one key",
         [&] {
             // Both letters are posted to the box before the first one is handled. The second
             // arrives when the field already has the focus, and must be appended, not replace the
             // \"L\".
             for (const char letter : {'L', 'a'})
                 PostMessage(control(ids::HasTitle), WM_CHAR, WPARAM(letter));
             desktop.type("ke Garda");
         }},
    };
    for (const auto& [name, type] : cases) {
        write(path, {.title = "Old"});
        later({type, [&] { desktop.press(VK_RETURN); }});
        // Each text is remembered, so the next one must replace it.
        KxlDlgsImageAssignText(owner, &file, 1, 0, "Software\\Test\\TypedTexts");
        EXPECT_EQ(textsIn(path).title, "Lake Garda") << name;
    }
}

TEST_F(Details, PartsOfABackupAreMarked) {
    using Segment = JpegSegmentDescriptor;
    Segment parts[4];
    // The last source is none of the three named ones, to see what the presets do with an
    // unexpected value.
    const int sources[] = {Segment::both, Segment::edited, Segment::backup, 7};
    for (int i = 0; i < 4; ++i)
        parts[i] = {.marker = 0xFFE1, .size = 10, .source = sources[i], .keep = i == 1, .identifier = "Exif"};
    const auto marks = [&] {
        std::string all;
        for (const Segment& part : parts)
            all += part.keep ? '+' : '-';
        return all;
    };
    const auto preset = [](int index) {
        SendMessage(control(ids::PartsPreset), CB_SETCURSEL, WPARAM(index));
        tell(ids::PartsPreset, CBN_SELCHANGE);
    };
    int thumbnail = 1;
    later({[&] {
        preset(0);
        click(IDCANCEL);
    }});
    // Cancelling returns 3 and must leave the marks as they were, although a preset had been
    // chosen in the dialog.
    EXPECT_EQ(KxlDlgsJpegMarkerRestoreDialog("/a/b.jpg", parts, 4, &thumbnail), 3);
    EXPECT_EQ(marks(), "-+--");
    // One result per preset, with a sign for each part. The third drops the part of the backup,
    // the fourth the edited one; the part found in both and the one of unknown source stay in
    // either case.
    const char* results[] = {"++++", "----", "++-+", "+-++"};
    for (int i = 0; i < 4; ++i) {
        later({[&] {
            preset(i);
            click(IDOK);
        }});
        EXPECT_EQ(KxlDlgsJpegMarkerRestoreDialog(nullptr, parts, 4, nullptr), 1);
        EXPECT_EQ(marks(), results[i]);
    }
    // Neither the cancelled dialog nor those opened with null have changed the value.
    EXPECT_EQ(thumbnail, 1);
}

TEST_F(Details, RestoringEverythingWritesOneVersionOfTheTexts) {
    const std::string path = make("a.jpg"), backup = path + ".exifbak";
    write(path, {.title = "saved"});
    // The backup holds \"saved\", and the picture is changed to \"new\" after it. The step below
    // chooses the preset that marks every part.
    ASSERT_EQ(KxlJPGMarkerBackup(path.c_str(), backup.c_str()), 1);
    write(path, {.title = "new"});
    later({[&] {
        SendMessage(control(ids::PartsPreset), CB_SETCURSEL, 0);
        tell(ids::PartsPreset, CBN_SELCHANGE);
        click(IDOK);
    }});
    ASSERT_EQ(KxlJPGMarkerRestore(path.c_str(), backup.c_str(), 0), 1);
    EXPECT_EQ(textsIn(path).title, "saved");
    // Searches the raw bytes, because a second block with the old texts could remain in the file
    // without being read by textsIn.
    EXPECT_EQ(readTextFile(path).valueOr("").find("new"), std::string::npos);
}

TEST_F(Details, TheHostHearsWhatNoDialogUses) {
    // Static, since the callback is a plain function pointer and its lambda can't capture
    // anything. It is therefore set to zero for each run of the test.
    static int heardKeys;
    heardKeys = 0;
    KxlDlgsSetCallBack([](MSG* message) {
        // Passes the message back to the dialog, as an application would do.
        CWnd::FromHandle(GetActiveWindow())->PreTranslateMessage(*message);
        // Counts the presses of F5. Passing the message back to the dialog must not lead to
        // another call of this function, so one press has to give exactly 1.
        heardKeys += message->message == WM_KEYDOWN && message->wParam == VK_F5;
        return BOOL(message->message == WM_KEYDOWN && message->wParam == VK_F5);
    });
    later({[&] { desktop.press(VK_F5); }, [&] { click(IDCANCEL); }});
    KxlDlgsJpegMarkerRestoreDialog(nullptr, nullptr, 0, nullptr);
    // Removed, so that the dialogs of later tests don't call it.
    KxlDlgsSetCallBack(nullptr);
    EXPECT_EQ(heardKeys, 1);
}
} // namespace
