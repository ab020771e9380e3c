// Tests what the browser passes to other programs.
#include <fstream>
#include <sstream>

#include "KPX5Res_browser_ids.h"
#include "browser_core/shell_commands.h"
#include "photo_browser/base/test_panes.h"
#include "photo_browser/browser/item_verbs.h"
#include "photo_browser/browser/test_browser.h"
#include "photo_browser/files/list_files.h"
#include "platform/base/file.h"
#include "platform/base/text.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/associations.h"
#include "platform/shell/context_menu.h"

namespace ids = KPX5Res_ids;

namespace {
using HandOver = Browser;

TEST(ListFiles, TheTransferClientGetsItsBytes) {
    const std::string content = TransferListContent({"/a/b.jpg"});
    // The length is given because the text contains zero bytes, at the first of which it would
    // otherwise end. It is 8 bytes before the path, 8 for the path and 2 after it, thus 18.
    EXPECT_EQ(content, std::string("\xB5\x1A\x70\xF0\x0A\0\0\0/a/b.jpg\0\0", 18));
    const auto file = WriteListFile("KPXPHL", ".tmp", content);
    ASSERT_TRUE(file);
    EXPECT_EQ(*readTextFile(*file), content);
    // Only the owner may read the list, since it contains the paths of private files.
    EXPECT_EQ(std::filesystem::status(*file).permissions(), std::filesystem::perms(0600));
}

// A script that replaces another program while this object exists.
class StandIn {
public:
    StandIn(const std::string& path, const std::string& script)
        : path(path) {
        // The stream is a temporary object, so the file is closed at the end of this statement,
        // before anybody can run the script.
        std::ofstream(path) << "#!/bin/sh\n" << script;
        std::filesystem::permissions(path, std::filesystem::perms(0700));
    }
    // Also runs when an ASSERT leaves the test early. The file is deleted and not restored, so
    // `path` must not be that of a program that is needed later.
    ~StandIn() { std::filesystem::remove(path); }
    StandIn(const StandIn&) = delete;
    StandIn& operator=(const StandIn&) = delete;

private:
    const std::string path;
};

// Joins the texts of all child windows of the active window. This has to run while the message box
// is open, thus in a step given to desktop.later().
std::string textOfMessage() {
    std::string text;
    EnumChildWindows(GetActiveWindow(), [&](HWND child) {
        text += GetWindowText(child);
        return true;
    });
    return text;
}

// Claims to have unsaved changes in whatever file the test puts into `file`.
struct ChangedEditor : TestEditorPane {
    using TestEditorPane::TestEditorPane;
    std::string file;
    std::string GetFileName() const override { return file; }
    bool HasChanges() const override { return true; }
};

// Only one test may do this, since tests that run at the same time share the program's folder.
TEST_F(HandOver, PrintingMarksWhatIsSelected) {
    RegisterItemVerbs();
    std::string message;
    click("p11.jpg");
    // The step must be queued before the verb is invoked, since that call returns only after the
    // message box is closed.
    desktop.later([&] {
        message = textOfMessage();
        desktop.press(VK_RETURN);
    });
    EXPECT_FALSE(browser.InvokeVerb(KpxPrint));
    EXPECT_NE(message.find("KPXPrint5"), message.npos) << message; // the message says that this program is missing
    for (const char* verb : {"edit", "find", "print"})
        setVerb(verb, {});

    const std::string taken = disk.path + "/taken";
    // The script removes "/files:" from its argument, so "/files:/tmp/x" becomes "/tmp/x". It
    // copies the list under another name and then renames it, so that `taken` is complete as soon
    // as it exists.
    const StandIn printer(programFolder() + "/KPXPrint5",
                          "cp \"${1#/files:}\" " + taken + ".new; mv " + taken + ".new " + taken);
    click("p11.jpg");
    browser.PrintFolder();
    ASSERT_TRUE(pumpUntil([&] { return fileExists(taken); }));
    const std::string list = *readTextFile(taken);
    EXPECT_TRUE(list.starts_with(place + "/p10.jpg\n*" + place + "/p11.jpg\n" + place + "/p12.jpg\n")) << list;
    // The whole folder is passed although one file is selected.
    EXPECT_EQ(std::ranges::count(list, '\n'), 30);
}

// Each file has exactly one line, whatever its name contains.
TEST_F(HandOver, ListsFilesWithAnyName) {
    const std::string taken = disk.path + "/taken", reader = disk.path + "/reader", opened = disk.path + "/opened";
    // `opened` is written before `taken` gets its name. Waiting for `taken` is therefore enough to
    // read both.
    const StandIn program(reader, "cp \"$1\" " + taken + ".new; basename \"$1\" > " + opened + "; mv " + taken +
                                      ".new " + taken);
    ASSERT_TRUE(registerProgram({"test-reader", "Reader", reader, {".txt"}}));
    ASSERT_TRUE(setProgramForExtension(".txt", "test-reader"));
    // The names contain a tab and a line break, a letter of two bytes, a single byte that isn't
    // valid UTF-8, and characters that a shell, an option parser or a format string would
    // interpret.
    const std::string names[] = {"a\tb\nc.jpg", "sk\u00E1la.jpg", "sk\xE1la.jpg", "-rf $(x) %s.jpg"};
    for (const std::string& name : names)
        savePicture(place + "/inside/" + name, RGB(1, 2, 3), 60, 40);
    browser.OpenPath(place + "/inside", {}, false);
    const auto listed = [&](unsigned keys) {
        // Without this, the second call would find the copy of the first one and return the wrong
        // list.
        std::filesystem::remove(taken);
        if (keys) desktop.holdKey(VK_SHIFT);
        SendMessage(browser, WM_COMMAND, ids::ExportFileList);
        if (keys) desktop.releaseKey(VK_SHIFT);
        EXPECT_TRUE(pumpUntil([&] { return fileExists(taken); }));
        std::vector<std::string> lines;
        std::istringstream text(readTextFile(taken).valueOr({}));
        for (std::string line; std::getline(text, line);)
            lines.push_back(line);
        return lines;
    };
    const auto withTabs = listed(MK_SHIFT), inColumns = listed(0);
    EXPECT_EQ(readTextFile(opened).valueOr({}), "KPX-FileList.txt\n");
    EXPECT_EQ(std::filesystem::status(cacheFolder() + "/lists/KPX-FileList.txt").permissions(),
              std::filesystem::perms::owner_read)
        << "notes would be lost with the next list";
    ASSERT_EQ(withTabs.size(), 7u); // headings, four files, an empty line, and the number of files
    ASSERT_EQ(inColumns.size(), 7u);
    for (size_t i = 1; i < 5; ++i) {
        // Five cells are separated by four tabs. A tab left in a name would make it five.
        EXPECT_EQ(std::ranges::count(withTabs[i], '\t'), 4) << withTabs[i];
        EXPECT_TRUE(withTabs[i].ends_with("\t60 x 40 x 24")) << withTabs[i];
        // The rows are padded after the dimensions, so they have equal lengths. Code points are
        // counted, since a letter of two bytes takes one column.
        EXPECT_EQ(codePointCount(inColumns[i]), codePointCount(inColumns[1])) << inColumns[i];
    }
    EXPECT_TRUE(withTabs.back().ends_with(" 4"));
    EXPECT_THAT(withTabs, testing::Contains(testing::StartsWith("a b c.jpg\t")));
    EXPECT_THAT(withTabs, testing::Contains(testing::StartsWith("-rf $(x) %s.jpg\t")));
    (void)setProgramForExtension(".txt", "");
    (void)unregisterProgram("test-reader");
}

TEST_F(HandOver, MailsTheSelectedFiles) {
    // Without this, sendByMail() would stop at its first test and no message about the mail could
    // appear.
    context.CheckFilterSupport();
    const std::string programs = disk.path + "/programs", taken = disk.path + "/taken";
    std::filesystem::create_directory(programs);
    // A copy is needed, because setenv() can invalidate the text that getenv() points to.
    const std::string before = getenv("PATH");
    // The search path contains just this folder, so an e-mail program that is installed on the
    // computer can't be started by the test.
    setenv("PATH", programs.c_str(), 1);
    std::filesystem::rename(place + "/p12.jpg", place + "/p12, Rome.jpg");
    std::ofstream(place + "/p11.jpg.exifbak") << "where it was taken";
    // Shows files of all classes, so that the backup can be selected too. It must then be missing
    // from the arguments below.
    browser.SetFormatFilter(KpxAllClasses, {});
    ASSERT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("p11.jpg.exifbak"); }));
    desktop.pump();
    click("p11.jpg");
    browser.SelectByPattern(PatternUse::Add, "*.exifbak");
    for (const char* name : {"p13.jpg", "p12, Rome.jpg"})
        click(name, MK_CONTROL);
    SendMessage(browser, WM_COMMAND, ids::SendByMail);
    EXPECT_FALSE(fileExists(taken)) << "there is no program for it";

    // `echo` is built into the shell, so the script works with this short search path.
    const StandIn composer(programs + "/xdg-email", "echo \"$@\" > " + taken + "; exit 3");
    std::string message;
    const auto closeMessage = [&] {
        message = textOfMessage();
        desktop.press(VK_RETURN);
    };
    ChangedEditor editor(frame);
    context.AddEditor(&editor);
    editor.file = place + "/p13.jpg";
    desktop.later(closeMessage);
    SendMessage(browser, WM_COMMAND, ids::SendByMail);
    EXPECT_THAT(message, testing::HasSubstr("p13.jpg has changes in the editor that aren't saved"));
    EXPECT_FALSE(fileExists(taken)) << "the user wants to save them first";

    // Changes in a file that isn't selected must not lead to a question. The one message left to
    // close is then that about the exit code.
    editor.file = place + "/p14.jpg"; // isn't sent
    desktop.later(closeMessage);
    SendMessage(browser, WM_COMMAND, ids::SendByMail);
    // This message comes from the background job after the program has ended, so events must be
    // handled until the step has run.
    EXPECT_TRUE(pumpUntil([&] { return !desktop.stepsLeft(); }));
    // The name with a comma goes into the address instead of an --attach option and is escaped
    // twice: the comma becomes %2C and then %252C, the space %20 and then %2520.
    EXPECT_EQ(*readTextFile(taken), "--utf8 --attach " + place + "/p11.jpg --attach " + place +
                                        "/p13.jpg mailto:?attach=file://" + place + "/p12%252C%2520Rome.jpg\n")
        << "the desktop splits its list of files at commas";
    EXPECT_THAT(message, testing::HasSubstr("There is no program for e-mail")) << "what exit code 3 means";
    // The context holds a pointer to this local object, so it has to be removed before the test
    // ends.
    context.RemoveEditor(&editor);
    setenv("PATH", before.c_str(), 1);
}

TEST_F(HandOver, MailsNoLinkToAMissingPicture) {
    context.CheckFilterSupport();
    const std::string before = getenv("PATH"), taken = disk.path + "/taken";
    const StandIn composer(disk.path + "/xdg-email", "touch " + taken);
    setenv("PATH", disk.path.c_str(), 1);
    // The target was never created, so the link can't be resolved.
    ASSERT_TRUE(createShellLink(place + "/gone.jpg.lnk", {place + "/gone.jpg", ""}));
    browser.SetFormatFilter(KpxAllClasses, {});
    ASSERT_TRUE(pumpUntil([&] { return browser.FindItemByDisplayName("gone.jpg"); }));
    browser.SelectByPattern(PatternUse::Add, "gone*");
    ASSERT_EQ(browser.CountItems().selected, 1u);
    std::string message;
    desktop.later([&] {
        message = textOfMessage();
        desktop.press(VK_RETURN);
    });
    SendMessage(browser, WM_COMMAND, ids::SendByMail);
    // The message names the link as the browser shows it, without .lnk.
    EXPECT_THAT(message, testing::HasSubstr("Can't be used here: gone.jpg"));
    EXPECT_FALSE(fileExists(taken));
    setenv("PATH", before.c_str(), 1);
}

TEST_F(HandOver, TellsThatAPartIsMissing) {
    const std::string before = getenv("PATH");
    const StandIn composer(disk.path + "/xdg-email", "touch " + disk.path + "/mailed");
    setenv("PATH", disk.path.c_str(), 1);
    click("p11.jpg");
    // The other tests call CheckFilterSupport() before they send mail. Here this is left out on
    // purpose, so that the support counts as missing.
    EXPECT_TRUE(context.IsFilterSupportMissing()) << "nobody has looked yet";
    for (const UINT command : {ids::SendByMail, ids::MakeWebGallery, ids::UploadFiles, ids::DownloadPictures}) {
        std::string shown;
        desktop.later([&] {
            // The title has to be read before Escape closes the dialog. The step is queued anew
            // for each command, since each one opens its own dialog.
            shown = GetWindowText(GetForegroundWindow());
            desktop.press(VK_ESCAPE);
        });
        SendMessage(browser, WM_COMMAND, command);
        EXPECT_EQ(shown, "Not installed") << command;
        // After the dialog, the main window must be in front again.
        EXPECT_EQ(GetForegroundWindow(), frame) << command;
    }
    EXPECT_FALSE(fileExists(disk.path + "/mailed"));
    setenv("PATH", before.c_str(), 1);
}
} // namespace
