// Questions, error messages and the progress window of file operations.
#include <sched.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>

#include <algorithm>
#include <cerrno>
#include <deque>

#include "Platform_shell_ids.h"
#include "platform/base/test_root.h"
#include "platform/base/thread.h"
#include "platform/shell/file_operation.h"
#include "platform/shell/test_files.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/test_window.h"

namespace {
// A test queues its steps before it calls SHFileOperation. That call returns only when the
// operation has ended, so the steps have to run from inside it, by way of desktop.later. Most
// tests then check desktop.stepsLeft(), which shows whether a question that was expected didn't
// come.
class FileQuestions : public TestFiles {
protected:
    // Runs the steps one by one, each when the next question is shown. The main thread also waits while the worker is
    // busy.
    void whenAsked(std::function<void(HWND)> step) {
        // The search is started only when the queue was empty. With more steps in it, a search is
        // already pending, and a second one would hand out steps twice as fast as questions
        // appear.
        answers.push_back(std::move(step));
        if (answers.size() == 1) lookForQuestion();
    }
    void lookForQuestion() {
        // Queues itself again until a new question is the active window. The last answered window
        // has to be passed over, because it can still be active when the next search runs, and
        // would then use up the step meant for its successor. The progress window is recognised by
        // its bar.
        desktop.later([this] {
            HWND question = GetActiveWindow();
            const bool isProgress = GetDlgItem(question, Platform_ids::ProgressBar);
            if (question == owner || !question || question == answered || isProgress) return lookForQuestion();
            answered = question;
            // With PICTURES set in the environment, a picture of each question is saved in that
            // folder, named after the window handle.
            if (const char* folder = std::getenv("PICTURES"))
                desktop.savePicture(question, path::join(folder, std::to_string(uintptr_t(question)) + ".png"));
            // The step leaves the queue, and the next search is started, before the step runs. So
            // a step may call whenAsked itself: if the queue is empty, that starts one search, and
            // otherwise the pending one is used.
            auto step = std::move(answers.front());
            answers.pop_front();
            if (!answers.empty()) lookForQuestion();
            step(question);
        });
    }
    // Presses a button of the next question, after ticking the box with the id in check, where 0
    // means none.
    void answer(int button, int check = 0) {
        // Captured by value, since the step runs long after answer() has returned.
        whenAsked([=](HWND question) {
            if (check) CheckDlgButton(question, check, 1);
            SendMessage(question, WM_COMMAND, WPARAM(button), 0);
        });
    }

    // Closes a message and appends its text.
    void hear(std::string& told) {
        // The text replaces what told held before. The string is captured by reference, so it must
        // live until the operation has ended.
        whenAsked([&told](HWND message) {
            told = textsIn(message);
            SendMessage(message, WM_COMMAND, IDOK);
        });
    }
    // Joins the texts of all controls, captions of buttons included, with nothing between them.
    // Tests should therefore search for a phrase that lies within one control, and not compare the
    // whole.
    static std::string textsIn(HWND question) {
        std::string texts;
        // Returning true goes on to the next control.
        EnumChildWindows(question, [&](HWND control) {
            texts += GetWindowText(control);
            return true;
        });
        return texts;
    }

    // While a question is open, that is the active window, so the progress window is looked for
    // among all surfaces. It may be found while still hidden, which callers have to check for
    // themselves. Null if there is none.
    HWND progressWindow() const {
        for (const uint64_t surface : desktop.pile())
            if (const HWND window = windowOfSurface(surface); GetDlgItem(window, Platform_ids::ProgressBar))
                return window;
        return nullptr;
    }

    // Enough files that the steps come before the end of the work, also on a busy machine.
    void fillCard() {
        // Makes 10 folders with 300 files each, 3000 in all. The first is written file by file,
        // the others are copies of it. Without options, copy() takes just the files directly in a
        // folder, which is enough here.
        constexpr int folders = 10, files = 300;
        for (int i = 0; i < files; ++i)
            write("card/1/" + std::to_string(i) + ".jpg", "picture");
        for (int i = 2; i <= folders; ++i)
            std::filesystem::copy(at("card/1"), at("card/" + std::to_string(i)));
    }

    MemoryHost& desktop = memoryHost();
    TestWindow owner{"owner", {100, 100, 900, 700}};
    // Steps that still wait for a question, the next one in front.
    std::deque<std::function<void(HWND)>> answers;
    // The question that the last step was given, so that it isn't taken for a new one.
    HWND answered = nullptr;
};
} // namespace

// Three names are taken but two answers are queued: the second holds for b.jpg and c.jpg. A third
// question would find no step.
TEST_F(FileQuestions, TakenNamesAreAskedForOnce) {
    for (const char* name : {"new/a.jpg", "new/b.jpg", "new/c.jpg"})
        write(name, "new");
    for (const char* name : {"Prints/a.jpg", "Prints/b.jpg", "Prints/c.jpg"})
        write(name, "old");
    // Both times of a.jpg are put into one minute, such as 12:34:00 and 12:34:09. The question
    // must still describe the two files differently, which a time without seconds wouldn't do.
    const auto minute = std::chrono::floor<std::chrono::minutes>(std::filesystem::file_time_type::clock::now());
    std::filesystem::last_write_time(at("Prints/a.jpg"), minute);
    std::filesystem::last_write_time(at("new/a.jpg"), minute + std::chrono::seconds(9));
    SHFILEOPSTRUCT call{owner, FO_MOVE, {at("new/a.jpg"), at("new/b.jpg"), at("new/c.jpg")}, {at("Prints")}};
    whenAsked([](HWND question) {
        EXPECT_NE(GetDlgItemText(question, Platform_ids::CollisionOld),
                  GetDlgItemText(question, Platform_ids::CollisionNew));
        SendMessage(question, WM_COMMAND, Platform_ids::CollisionReplace);
    });
    // "Skip" for b.jpg, with the box ticked, also settles c.jpg.
    answer(Platform_ids::CollisionSkip, Platform_ids::CollisionForAll);
    EXPECT_EQ(SHFileOperation(&call), 0);
    // Skipped files count as aborted, though the result is 0.
    EXPECT_TRUE(call.fAnyOperationsAborted);
    // In this order: a.jpg was replaced, the old b.jpg stayed, and the sources of b.jpg and c.jpg
    // weren't moved.
    EXPECT_EQ(read("Prints/a.jpg") + read("Prints/b.jpg") + read("new/b.jpg") + read("new/c.jpg"), "newoldnewnew");
    EXPECT_FALSE(fileExists(at("new/a.jpg")));
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_FALSE(desktop.stepsLeft());

    // Questions aren't allowed, so nothing is overwritten.
    call.fFlags = FOF_SILENT | FOF_NOCONFIRMATION | FOF_NOERRORUI;
    call.pFrom = {at("new/b.jpg")};
    EXPECT_EQ(SHFileOperation(&call), EEXIST);
    // With this flag a taken name is no error: b.jpg arrives as "b (1).jpg" beside the old one.
    call.fFlags |= FOF_RENAMEONCOLLISION;
    EXPECT_EQ(SHFileOperation(&call), 0);
    EXPECT_EQ(read("Prints/b (1).jpg"), "new");
}

// Arrow keys followed by Enter, as when somebody is still moving through pictures, must end on an
// answer that keeps both files, wherever the focus has got to.
TEST_F(FileQuestions, KeysThatWereMeantForThePicturesReplaceNothing) {
    write("new/a.jpg", "new");
    write("Prints/a.jpg", "old");
    constexpr int mostPresses = 10; // around all controls of the question
    for (const int arrow : {VK_UP, VK_DOWN})
        for (int presses = 1; presses <= mostPresses; ++presses) {
            SHFILEOPSTRUCT call{owner, FO_COPY, {at("new/a.jpg")}, {at("Prints")}};
            whenAsked([&](HWND) {
                for (int i = 0; i < presses; ++i)
                    desktop.press(arrow);
                desktop.press(VK_RETURN);
            });
            EXPECT_EQ(SHFileOperation(&call), 0);
            EXPECT_EQ(read("Prints/a.jpg"), "old") << presses;
        }
    // Two arrows with 10 runs each make 20 copies. The number 20 is reached only if every run kept
    // both files, so this also rules out that Enter skipped one.
    EXPECT_EQ(read("Prints/a (20).jpg"), "new");
}

TEST_F(FileQuestions, PuttingFoldersTogetherReplacesNoFilesUnasked) {
    for (const char* year : {"2024", "2025"}) {
        write(std::string("card/") + year + "/IMG_0001.jpg", "new");
        write(std::string("photos/") + year + "/IMG_0001.jpg", "old");
    }
    SHFILEOPSTRUCT call{owner, FO_MOVE, {at("card/2024"), at("card/2025")}, {at("photos")}};
    // This answer is about the folders 2024 and 2025, which are put together. The files in them
    // need an answer of their own, which the next line gives.
    answer(Platform_ids::CollisionReplace, Platform_ids::CollisionForAll);
    answer(Platform_ids::CollisionSkip, Platform_ids::CollisionForAll);
    EXPECT_EQ(SHFileOperation(&call), 0);
    EXPECT_FALSE(desktop.stepsLeft());
    EXPECT_EQ(read("photos/2024/IMG_0001.jpg") + read("photos/2025/IMG_0001.jpg"), "oldold");
    // Skipped files stay in their old folders, although this is a move.
    EXPECT_EQ(read("card/2024/IMG_0001.jpg") + read("card/2025/IMG_0001.jpg"), "newnew");

    // A folder can't replace a link to a folder. "For all" in this question doesn't apply to files.
    ASSERT_EQ(symlink("2024", at("photos/2026").c_str()), 0);
    write("card/2026/a.jpg", "new");
    // Each source has its own target, matched by position: the folder meets the link, the file
    // meets the old picture in photos/2024.
    call.pFrom = {at("card/2026"), at("card/2024/IMG_0001.jpg")};
    call.pTo = {at("photos/2026"), at("photos/2024/IMG_0001.jpg")};
    call.fFlags = FOF_MULTIDESTFILES;
    // Three questions follow: replacing the link, the error because that can't be done, and then
    // the file. The last one must come although "for all" was ticked in the first.
    answer(Platform_ids::CollisionReplace, Platform_ids::CollisionForAll);
    answer(IDIGNORE);
    answer(Platform_ids::CollisionSkip);
    // Ignoring the error lets the work go on, but the call still returns its cause.
    EXPECT_EQ(SHFileOperation(&call), ENOTDIR);
    EXPECT_FALSE(desktop.stepsLeft());
    // The old picture behind the link is untouched, and the new one hasn't left the card.
    EXPECT_EQ(read("photos/2024/IMG_0001.jpg") + read("card/2026/a.jpg"), "oldnew");
}

TEST_F(FileQuestions, DeletingIsConfirmed) {
    write("a.jpg", "picture");
    SHFILEOPSTRUCT call{owner, FO_DELETE, {at("a.jpg")}, {}};
    // Cancelling isn't an error: the result is 0, and fAnyOperationsAborted tells the difference.
    answer(IDCANCEL);
    EXPECT_EQ(SHFileOperation(&call), 0);
    EXPECT_TRUE(call.fAnyOperationsAborted);
    EXPECT_TRUE(fileExists(at("a.jpg")));

    call.fFlags = FOF_ALLOWUNDO;
    answer(IDOK);
    EXPECT_EQ(SHFileOperation(&call), 0);
    // The same call is used again, so this also checks that the flag from the cancelled run is
    // cleared.
    EXPECT_FALSE(call.fAnyOperationsAborted || fileExists(at("a.jpg")));
    ASSERT_EQ(call.trashed.size(), 1u);
    // Brings a.jpg back for the runs below.
    EXPECT_TRUE(restoreFromTrash(call.trashed[0]));

    // As with Shift+Delete: Enter keeps the file, since Shift may still be held from selecting.
    for (const bool isMeant : {false, true}) {
        // Without FOF_ALLOWUNDO the file goes for good, and Cancel is the default button. Tab is
        // needed to reach the other one. The run that keeps the file has to come first, as the
        // second deletes it.
        call.fFlags = 0;
        whenAsked([&](HWND) {
            if (isMeant) desktop.press(VK_TAB);
            desktop.press(VK_RETURN);
        });
        EXPECT_EQ(SHFileOperation(&call), 0);
        EXPECT_EQ(fileExists(at("a.jpg")), !isMeant);
    }

    write("b.jpg", "picture");
    // The file is deleted from where the trash stores it. fFlags is still 0 from the loop, yet
    // here Enter alone deletes.
    call.pFrom = {moveToTrash(at("b.jpg"))->stored};
    whenAsked([&](HWND) { desktop.press(VK_RETURN); });
    EXPECT_EQ(SHFileOperation(&call), 0);
    EXPECT_FALSE(fileExists(call.pFrom[0])) << "what lies in the trash was deleted before";
}

// Like a disk that belongs to the administrator, with a folder of the user.
TEST_F(FileQuestions, WhereNoTrashCanBeMadeFilesGoForGoodOrStay) {
    if (!isInTestRoot()) return;
    const std::string disk = testRootCard, mine = disk + "/mine", file = mine + "/a.jpg";
    ASSERT_TRUE(createFolder(mine) && replaceFile(file, "picture"));
    // Nobody without special rights can now add anything to the top folder of the disk, so no
    // trash can be made there. The folder in it stays writable, so its files can still be deleted.
    ASSERT_EQ(chmod(disk.c_str(), 0555), 0);
    SHFILEOPSTRUCT call{.wFunc = FO_DELETE, .pFrom = {file}};
    // With no way to ask, the file must stay: it was to go to the trash, and deleting it for good
    // would be more than the caller wanted.
    call.fFlags = FOF_ALLOWUNDO | FOF_SILENT | FOF_NOCONFIRMATION | FOF_NOERRORUI;
    EXPECT_EQ(SHFileOperation(&call), EROFS);
    EXPECT_TRUE(fileExists(file));

    call.fFlags = FOF_ALLOWUNDO;
    whenAsked([&](HWND) { desktop.press(VK_RETURN); });
    EXPECT_EQ(SHFileOperation(&call), 0);
    ASSERT_TRUE(fileExists(file)) << "Enter deletes only what can come back";

    // The call can clear this flag, as the last check shows, so it is set anew before each run.
    call.fFlags = FOF_ALLOWUNDO;
    std::string asked;
    whenAsked([&](HWND question) {
        asked = textsIn(question);
        SendMessage(question, WM_COMMAND, IDOK);
    });
    EXPECT_EQ(SHFileOperation(&call), 0);
    EXPECT_NE(asked.find("for good?"), asked.npos) << asked;
    // From the cleared flag the caller can tell that the file can't be brought back.
    EXPECT_FALSE(fileExists(file) || call.fFlags & FOF_ALLOWUNDO);
}

// The trash would need room for a note about the file.
TEST_F(FileQuestions, DeletingMakesRoomOnAFullDisk) {
    ASSERT_TRUE(createFolder(at("disk")));
    // The process first gets its own view of the mounts, then cuts it off from the rest of the
    // system, and only then mounts. In another order the small disk could show up outside the
    // test.
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        mount("none", at("disk").c_str(), "tmpfs", 0, "size=1m") != 0)
        GTEST_SKIP() << "only the administrator may mount";
    // 1 << 20 is 1048576 bytes, exactly the size of the disk, so not even a small note fits beside
    // the picture.
    write("disk/a.jpg", std::string(1 << 20, 'x'));
    SHFILEOPSTRUCT call{owner, FO_DELETE, {at("disk/a.jpg")}, {}, FOF_ALLOWUNDO};
    // A single answer is queued, so the one confirmation has to cover deleting for good.
    answer(IDOK);
    EXPECT_EQ(SHFileOperation(&call), 0);
    EXPECT_FALSE(fileExists(at("disk/a.jpg")) || call.fFlags & FOF_ALLOWUNDO);
    ASSERT_EQ(umount(at("disk").c_str()), 0);
}

TEST_F(FileQuestions, PeopleHearThatTheTrashOfACardNeedsItsSpace) {
    struct stat status;
    ASSERT_EQ(stat(folder.path.c_str(), &status), 0);
    // The device that holds the test folder, as its numbers in the form "8:1". Under that name the
    // system describes it in this folder.
    const std::string devices = "/sys/dev/block",
                      device = std::to_string(major(status.st_dev)) + ":" + std::to_string(minor(status.st_dev));
    // An empty file system is laid over the system's folder, so that the test can write its own
    // description of the device. As above, the mounts are cut off from the rest of the system
    // first.
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        mount("none", devices.c_str(), "tmpfs", 0, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    ASSERT_TRUE(createFolder(devices + "/" + device));
    write("a.jpg", "picture");
    for (const bool isCard : {false, true}) {
        ASSERT_TRUE(replaceFile(devices + "/" + device + "/removable", isCard ? "1" : "0"));
        SHFILEOPSTRUCT call{owner, FO_DELETE, {at("a.jpg")}, {}, FOF_ALLOWUNDO};
        std::string asked;
        whenAsked([&](HWND question) {
            asked = textsIn(question);
            // Cancelled, so that a.jpg is still there for the second run.
            SendMessage(question, WM_COMMAND, IDCANCEL);
        });
        EXPECT_EQ(SHFileOperation(&call), 0);
        // The hint must appear for a card and must be missing for a fixed disk.
        EXPECT_EQ(asked.find("frees no space") != asked.npos, isCard) << asked;
    }
    ASSERT_EQ(umount(devices.c_str()), 0);
}

TEST_F(FileQuestions, PeopleHearWhatGoesAndWhatStays) {
    for (const char* name : {"a.jpg.lnk", "a.jpg", "a.wav", "years/1.jpg"})
        write(name, "file");
    // Parts of the text expected for each selection. In the last case three paths are passed, but
    // the audio note is counted apart: "2 items" and "1 audio note".
    const struct {
        std::vector<std::string> files, notes;
        std::vector<std::string> expected;
    } cases[] = {
        {{at("a.jpg.lnk")}, {}, {"the link to a.jpg from", "The file itself stays"}},
        {{at("a.jpg")}, {at("a.wav")}, {"a.jpg and its audio note a.wav from"}},
        {{at("years")}, {}, {"the folder years from", "with everything in it"}},
        {{at("a.jpg"), at("years")}, {at("a.wav")}, {"2 items", "everything in the folders", "1 audio note", "a.wav"}},
    };
    // Each selection is asked about twice, for good and with the trash, and these parts must be in
    // both texts. All questions are cancelled, so the files serve for every case.
    for (const auto& [files, notes, expected] : cases)
        for (const UINT flags : {0U, UINT(FOF_ALLOWUNDO)}) {
            SHFILEOPSTRUCT call{owner, FO_DELETE, files, {}, flags};
            call.audioNotes = notes;
            std::string asked;
            whenAsked([&](HWND question) {
                asked = textsIn(question);
                SendMessage(question, WM_COMMAND, IDCANCEL);
            });
            EXPECT_EQ(SHFileOperation(&call), 0);
            for (const std::string& text : expected)
                EXPECT_NE(asked.find(text), std::string::npos) << asked;
        }
}

TEST_F(FileQuestions, OneCauseIsToldOnceAndThenAllThatWasLeftOut) {
    write("b.jpg", "picture");
    SHFILEOPSTRUCT call{owner, FO_COPY, {at("gone 1"), at("gone 2"), at("b.jpg"), at("gone 3")}, {at("copies")}};
    ASSERT_TRUE(createFolders(at("copies")));
    // Both answers are for "gone 1": trying again fails as before and asks once more. "gone 2" and
    // "gone 3" have the same cause and bring no question, just a line in the last message.
    answer(IDRETRY);
    answer(IDIGNORE);
    std::string told;
    hear(told);
    EXPECT_EQ(SHFileOperation(&call), ENOENT);
    EXPECT_FALSE(desktop.stepsLeft());
    EXPECT_EQ(read("copies/b.jpg"), "picture");
    // The list starts with "gone 2", since the user was already told about "gone 1".
    EXPECT_NE(told.find("copied:\ngone 2: it no longer exists\ngone 3: "), told.npos) << told;

    // Somebody renames the folder meanwhile, but the pictures are still there.
    write("c.jpg", "picture");
    // The target folder doesn't exist, while both sources do. The message has to blame the folder
    // and not say that the pictures are gone. b.jpg has its own question, so c.jpg is the one in
    // the list.
    call = {owner, FO_COPY, {at("b.jpg"), at("c.jpg")}, {at("renamed")}};
    answer(IDIGNORE);
    hear(told);
    EXPECT_NE(SHFileOperation(&call), 0);
    EXPECT_NE(told.find("copied:\nc.jpg: the folder for it has gone"), told.npos) << told;
}

TEST_F(FileQuestions, NoOtherWindowComesToTheFrontAfterThem) {
    int activations = 0;
    // Counts how often the other window becomes active. Messages that make it inactive don't
    // count, and the empty result leaves the message unanswered.
    const auto count = [&](UINT message, WPARAM state, LPARAM) {
        activations += message == WM_ACTIVATE && LOWORD(state) != WA_INACTIVE;
        return std::optional<LRESULT>();
    };
    const TestWindow other{"other", {0, 0, 300, 200}, {.answer = count}};
    // The new window may have become active when it was made. So the owner is brought to the front
    // first, and the count starts after that.
    SetActiveWindow(owner);
    activations = 0;
    SHFILEOPSTRUCT call{owner, FO_COPY, {at("gone")}, {at("copies")}};
    answer(IDCANCEL);
    EXPECT_EQ(SHFileOperation(&call), ENOENT);
    EXPECT_FALSE(desktop.stepsLeft());
    EXPECT_EQ(activations, 0);
    EXPECT_EQ(GetActiveWindow(), HWND(owner));
}

// The desktop reports that the owner is active again when the operation has already disabled it.
TEST_F(FileQuestions, TheDialogOfAnotherWindowGetsNoKeysAfterThem) {
    write("a.jpg", "picture");
    const TestWindow other{"other", {0, 0, 300, 200}};
    const TestWindow dialog{"dialog", {50, 50, 250, 150}, {.style = WS_POPUP | WS_VISIBLE, .parent = other}};
    // A window is disabled like this while its dialog is open. The dialog remains as a window that
    // could wrongly get the keys.
    EnableWindow(other, false);
    const struct {
        const char* name;
        SHFILEOPSTRUCT call;
        int button;
    } cases[] = {
        {"deleting", {owner, FO_DELETE, {at("a.jpg")}, {}, FOF_ALLOWUNDO}, IDOK},
        {"a copy that was refused", {owner, FO_COPY, {at("gone")}, {at("copies")}}, IDCANCEL},
    };
    // Copied, since SHFileOperation changes the call and the cases are const.
    for (auto [name, call, button] : cases) {
        SetForegroundWindow(owner);
        desktop.pump();
        answer(button);
        SHFileOperation(&call);
        // Messages about activation that are still waiting are handled before the check, as they
        // could move the keys elsewhere.
        desktop.pump();
        EXPECT_FALSE(desktop.stepsLeft()) << name;
        EXPECT_EQ(GetActiveWindow(), HWND(owner)) << name;
    }
}

// Then the pictures are in both folders, which users don't expect after moving them.
TEST_F(FileQuestions, PeopleHearThatALockedCardKeepsItsFiles) {
    ASSERT_TRUE(createFolder(at("card")) && createFolder(at("pictures")));
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        mount("none", at("card").c_str(), "tmpfs", 0, "size=2m") != 0)
        GTEST_SKIP() << "only the administrator may mount";
    for (const char* name : {"card/a.jpg", "card/b.jpg"})
        write(name, "picture");
    // The files had to be written before this. From here on they can be read and copied, but not
    // removed.
    ASSERT_EQ(mount("none", at("card").c_str(), nullptr, MS_REMOUNT | MS_RDONLY, nullptr), 0);
    SHFILEOPSTRUCT call{owner, FO_MOVE, {at("card/a.jpg"), at("card/b.jpg")}, {at("pictures")}};
    // The question is about a.jpg, whose copy is made but whose original can't be removed.
    // Stopping is no longer of use then, so the button of the progress window must be disabled.
    whenAsked([&](HWND question) {
        desktop.pass(600);
        // Queued, so that messages due after that time are handled before the check. The handle is
        // captured by value because the outer step has returned by then.
        desktop.later([&, question] {
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(progressWindow(), IDCANCEL))) << "it's too late for that";
            SendMessage(question, WM_COMMAND, IDIGNORE);
        });
    });
    std::string told;
    hear(told);
    EXPECT_EQ(SHFileOperation(&call), EROFS);
    EXPECT_FALSE(desktop.stepsLeft());
    // Only b.jpg is in the list, because a.jpg had its own question.
    EXPECT_NE(told.find("removed from their old place:\nb.jpg: "), told.npos) << told;
    EXPECT_EQ(read("pictures/a.jpg") + read("pictures/b.jpg") + read("card/b.jpg"), "picturepicturepicture");
    ASSERT_EQ(umount(at("card").c_str()), 0);
}

TEST_F(FileQuestions, LongWorkShowsHowFarItIsAndStops) {
    write("Prints/a.jpg", "old");
    for (const char* name : {"new/1.jpg", "new/a.jpg", "new/2.jpg"})
        write(name, "new");
    SHFILEOPSTRUCT call{owner, FO_COPY, {at("new/1.jpg"), at("new/a.jpg"), at("new/2.jpg")}, {at("Prints")}};
    whenAsked([&](HWND question) { // the progress window may be visible, but never in front of the question
        desktop.pass(600);
        desktop.later([&, question] {
            auto pile = desktop.pile();
            // Both places are looked up in the one list taken above, so they can be compared.
            // Windows further back come earlier in it.
            auto place = [&](HWND window) { return std::ranges::find(pile, surfaceOf(window)); };
            HWND window = progressWindow();
            ASSERT_TRUE(window);
            EXPECT_TRUE(!IsWindowVisible(window) || place(window) < place(question));
            EXPECT_EQ(GetDlgItemText(window, Platform_ids::ProgressText), "Copying item 1 of 3") << "its name is taken";
            // The work is cancelled while the question is still open, and the answer comes after
            // that.
            SendMessage(window, WM_COMMAND, IDCANCEL, 0);
            SendMessage(question, WM_COMMAND, WPARAM(Platform_ids::CollisionSkip), 0);
        });
    });
    EXPECT_EQ(SHFileOperation(&call), 0);
    EXPECT_TRUE(call.fAnyOperationsAborted);
    // Not even 1.jpg was copied, though it comes before the file in question: names that are taken
    // are asked about before the copying starts.
    EXPECT_FALSE(fileExists(at("Prints/1.jpg")) || fileExists(at("Prints/2.jpg")));

    // The disk refuses only after that. "Try again" would go on with what was cancelled.
    ASSERT_TRUE(setFileAttributes(at("Prints/a.jpg"), FILE_ATTRIBUTE_READONLY));
    whenAsked([&](HWND question) {
        SendMessage(progressWindow(), WM_COMMAND, IDCANCEL, 0);
        SendMessage(question, WM_COMMAND, WPARAM(Platform_ids::CollisionReplace), 0);
    });
    bool isAskedAgain = false;
    whenAsked([&](HWND message) {
        isAskedAgain = GetDlgItem(message, IDRETRY);
        // Closes the message whether or not it offers "Try again", so a failure shows up in the
        // check below and doesn't leave the test waiting.
        SendMessage(message, WM_COMMAND, isAskedAgain ? IDCANCEL : IDOK);
    });
    EXPECT_EQ(SHFileOperation(&call), EACCES);
    EXPECT_FALSE(isAskedAgain || desktop.stepsLeft());
}

// Keys that were meant for the pictures arrive while the window is still hidden, or has just appeared.
TEST_F(FileQuestions, OnlyWhoMeansTheButtonStopsLongWork) {
    fillCard();
    // isShown: time passes until the progress window is visible before the keys are pressed.
    // isStopped: these keys are meant to end the work. Enter and Space alone don't, and Escape
    // does so only once the window can be seen.
    const struct {
        const char* name;
        std::vector<int> keys;
        bool isShown, isStopped;
    } cases[] = {
        {"at once", {VK_RETURN, VK_SPACE, VK_ESCAPE}, false, false},
        {"later", {VK_RETURN, VK_SPACE}, true, false},
        {"Escape", {VK_ESCAPE}, true, true},
        {"the button", {VK_TAB, VK_SPACE}, true, true},
    };
    for (const auto& [name, keys, isShown, isStopped] : cases) {
        SHFILEOPSTRUCT call{owner, FO_COPY, {at("card")}, {at(name)}};
        ASSERT_TRUE(createFolder(at(name)));
        // Must be queued before the keys, since the steps run in order.
        if (isShown) desktop.later([&] { desktop.pass(600); });
        desktop.later([&] {
            EXPECT_EQ(IsWindowVisible(GetActiveWindow()), isShown) << name;
            for (const int key : keys)
                desktop.press(key);
        });
        EXPECT_EQ(SHFileOperation(&call), 0) << name;
        EXPECT_FALSE(desktop.stepsLeft()) << name;
        EXPECT_EQ(call.fAnyOperationsAborted, isStopped) << name;
    }
}

TEST_F(FileQuestions, AClickDoesntMeanThePictureThatHasTakenThePlace) {
    // isLost: the click and the key made during the operation must be dropped. That holds where a
    // deleted picture has made room for the next one, but not for a click on another child window.
    // heard is what the click reports if it isn't dropped.
    const struct {
        const char* name;
        FileFunction how;
        std::vector<std::string> targets;
        bool isLost;
        POINT place = {200, 200};
        const char* heard = "owner down";
    } cases[] = {
        {"copied", FO_COPY, {at("copies")}, false},
        {"renamed", FO_RENAME, {at("new.jpg")}, false},
        {"moved", FO_MOVE, {at("folder")}, false},
        {"deleted", FO_DELETE, {}, true},
        {"deleted, then another folder", FO_DELETE, {}, false, {600, 300}, "folders down"},
    };
    // Covers the place {600, 300} of the last case, while {200, 200} lies beside it on the owner.
    const TestWindow folders{"folders", {400, 0, 800, 600}, {.style = WS_CHILD | WS_VISIBLE, .parent = owner}};
    ASSERT_TRUE(createFolder(at("copies")) && createFolder(at("folder")));
    for (const auto& [name, how, targets, isLost, place, heard] : cases) {
        write("a.jpg", "picture");
        SHFILEOPSTRUCT call{owner, how, {at("a.jpg")}, targets, FOF_NOCONFIRMATION};
        EXPECT_EQ(SHFileOperation(&call), 0) << name;
        // Discards what the windows have reported so far.
        TestWindow::take();
        for (const PointerAction action : {PointerAction::Down, PointerAction::Up}) // before messages are handled
            hostClient().pointer(surfaceOf(owner), {action, place, 1, 0, 0, uint32_t(desktop.milliseconds())});
        desktop.press(VK_DELETE);
        const std::vector<std::string> all = TestWindow::take();
        for (const char* what : {heard, "owner key"})
            EXPECT_EQ(std::ranges::count(all, what), !isLost) << name << ", " << what;
        // A click made afterwards must arrive in every case, so input isn't dropped for longer
        // than needed.
        desktop.click(owner, {10, 10});
        EXPECT_EQ(std::ranges::count(TestWindow::take(), "owner down"), 1) << name;
    }
}

TEST_F(FileQuestions, TheKeysStayWhereTheUserHasGoneOn) {
    fillCard();
    write("a.jpg", "picture");
    const TestWindow other{"other", {0, 0, 300, 200}};
    // goOn moves the user elsewhere during the operation, and isThere tells whether they are still
    // there.
    const struct {
        const char* name;
        std::function<void()> goOn;
        std::function<bool()> isThere;
    } places[] = {
        {"another program", [&] { desktop.activateOtherUnnoticed(); }, [&] { return desktop.isOtherInFront(); }},
        {"another window", [&] { SetForegroundWindow(other); }, [&] { return GetForegroundWindow() == other; }},
    };
    for (const auto& [name, goOn, isThere] : places)
        for (const bool isLong : {false, true}) {
            SetForegroundWindow(owner);
            const std::string folder = at(name + std::string(isLong ? ", long" : ""));
            ASSERT_TRUE(createFolder(folder));
            SHFILEOPSTRUCT call{owner, FO_COPY, {at(isLong ? "card" : "a.jpg")}, {folder}};
            desktop.later([&] {
                goOn();
                // Holds up the main thread until the worker has made the copy. So the operation is
                // already at its end when the main thread goes on, with another window in front.
                while (!isLong && !fileExists(folder + "/a.jpg"))
                    Sleep(1);
                if (isLong) desktop.pass(600);
            });
            if (isLong)
                desktop.later([&] {
                    // The progress window has to be visible by now, but without having come to the
                    // front.
                    EXPECT_TRUE(IsWindowVisible(progressWindow())) << folder;
                    EXPECT_TRUE(isThere()) << folder << ": the window has just appeared";
                });
            EXPECT_EQ(SHFileOperation(&call), 0);
            // A small file may be copied before the program waits for it.
            for (MSG message; desktop.stepsLeft() && GetMessage(&message);)
                DispatchMessage(message);
            // The end of the operation must not bring the owner back to the front either.
            EXPECT_TRUE(isThere()) << folder;
        }
}
