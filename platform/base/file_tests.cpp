/*
 * Tests how files are listed, replaced, copied, moved and read, with real files in a folder of
 * each test's own. The C library's rename(), fsync() and utimensat() are defined here anew, so
 * that the tested code calls these: a file name, a flag or the arguments select the calls that
 * fail or do nothing, and the rest go on to the kernel. Other failures come from the kernel
 * itself, through limits, signals, mounts and child processes. The user and the limits belong to
 * the whole program, so tests put them back. Tests skip or end early without a second volume or
 * the administrator's rights.
 */
#include "platform/base/file.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <grp.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <csignal>
#include <fstream>
#include <future>
#include <set>
#include <thread>

#include "platform/base/file_attributes.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/same_content.h"
#include "platform/base/temp_folder.h"
#include "platform/base/test_folder.h"
#include "platform/base/time.h"

using testing::ElementsAre;
using testing::UnorderedElementsAre;

// Fails for some names, as on a Samba server while another computer has the old file open. A folder takes the place of
// a file that the server will delete when it is closed there: neither can be opened. For "shown.txt", the first call is
// refused, and the second one begins the deletion.
extern "C" int rename(const char* from, const char* to) noexcept {
    const std::string name = path::fileName(to);
    // Lasts as long as the process, not the test: another test that needs a first refusal must use
    // a name of its own.
    static std::set<std::string> refused;
    if (name == "saved there.txt") {
        // The insertion succeeds for the first call only, which just fails. From the second call
        // on, the other computer's text is written first, so the caller's file changes between its
        // attempts.
        if (!refused.insert(name).second) std::ofstream(to) << "theirs";
        errno = EEXIST;
        return -1;
    }
    // "refused.txt" fails each time. The other two names fail here once, as their second call
    // finds them in the set. "shown shortly.txt" isn't among them, so its first call already goes
    // on to the deletion below.
    const bool isRefused =
        name == "refused.txt" || ((name == "refused once.txt" || name == "shown.txt") && refused.insert(name).second);
    // Calling rename() here would only enter this function again.
    if (!isRefused && !name.starts_with("shown")) return renameat(AT_FDCWD, from, AT_FDCWD, to);
    // Works once for each name: a further rename() finds a folder, or nothing after the test has
    // removed that, and unlink() fails. The tested code has to put its file there by another call.
    if (!isRefused && (unlink(to) != 0 || mkdir(to, 0700) != 0))
        ADD_FAILURE() << "another call could delete both files";
    errno = EEXIST;
    return -1;
}

// If set, a folder can't be written. As from a broken disk, only the first caller gets the error.
static bool isFolderBroken = false;
extern "C" int fsync(int descriptor) {
    struct stat status;
    if (!isFolderBroken || fstat(descriptor, &status) != 0 || !S_ISDIR(status.st_mode))
        return int(syscall(SYS_fsync, descriptor));
    // A second call succeeds again, so the caller must act on the first error. The cleared flag
    // also shows the test that a folder was synced.
    isFolderBroken = false;
    errno = EIO;
    return -1;
}

// Ignores calls for one of the two times, as older programs that serve a disk do.
extern "C" int utimensat(int folder, const char* path, const timespec* times, int flags) noexcept {
    // Reports success but changes nothing. Code that sets one time and omits the other would lose
    // it without notice, so it has to pass both.
    if (times && (times[0].tv_nsec == UTIME_OMIT || times[1].tv_nsec == UTIME_OMIT)) return 0;
    return int(syscall(SYS_utimensat, folder, path, times, flags));
}

namespace {
class FileTest : public testing::Test {
protected:
    std::string at(std::string_view name) const { return path::join(folder.path, name); }
    // A file that can't be read gives "missing", so no test may use that word as content.
    std::string content(std::string_view name) const { return readTextFile(at(name)).valueOr("missing"); }
    // A failed assertion leaves only this helper: the test itself goes on.
    void put(std::string_view name, std::string_view text) { ASSERT_TRUE(replaceFile(at(name), text)); }
    // A folder that can't be listed gives an empty list, the same as an empty folder.
    std::vector<std::string> names(std::string_view masks = "*") const {
        std::vector<std::string> found;
        for (const FileInfo& file : listFolder(folder.path, masks).valueOr({}))
            found.push_back(file.name);
        return found;
    }
    TestFolder folder;
};

TEST_F(FileTest, ListsSortedWithMasksAndAnyBytes) {
    // The bytes ff fe are not valid UTF-8, but names on Linux may contain them and must come back
    // unchanged.
    for (std::string_view name : {"b.JPG", "A.jpg", "c.png", "\xff\xfe.jpg", ".hidden"})
        put(name, "x");
    ASSERT_TRUE(createFolder(at("Album")));
    // Masks are separated by semicolons and ignore case: "*.jpg" finds "b.JPG", and "*.PNG" finds
    // "c.png".
    EXPECT_THAT(names("*.jpg;*.PNG"), ElementsAre("A.jpg", "b.JPG", "c.png", "\xff\xfe.jpg"));
    // As on Windows, "*.*" means every name, even "Album", which has no dot.
    EXPECT_THAT(names("*.*"), ElementsAre(".hidden", "A.jpg", "Album", "b.JPG", "c.png", "\xff\xfe.jpg"));
    EXPECT_TRUE(fileInfo(at(".hidden"))->isHidden());
    EXPECT_TRUE(fileInfo(at("Album"))->isFolder());
    EXPECT_FALSE(listFolder(at("missing")));
}

TEST_F(FileTest, ReplacingKeepsModeAndLinks) {
    put("real.txt", "old");
    ASSERT_EQ(chmod(at("real.txt").c_str(), 0640), 0);
    ASSERT_EQ(symlink("real.txt", at("link.txt").c_str()), 0);
    const std::string tags = "user.xdg.tags"; // other programs keep keywords there
    // Some file systems refuse such attributes. Then reading must fail too, and `kept` stays
    // empty.
    const bool takesTags = setxattr(at("real.txt").c_str(), tags.c_str(), "lake", 4, 0) == 0;
    put("link.txt", "new");
    // Four letters and the zero that ends the string for the comparison below.
    char kept[5] = {};
    EXPECT_EQ(getxattr(at("real.txt").c_str(), tags.c_str(), kept, 4), takesTags ? 4 : -1);
    EXPECT_STREQ(kept, takesTags ? "lake" : "");
    struct stat status;
    // lstat() looks at the link itself, and stat() below at the file behind it. The save went
    // through the link, so the link must remain and the file must keep its mode.
    ASSERT_EQ(lstat(at("link.txt").c_str(), &status), 0);
    EXPECT_TRUE(S_ISLNK(status.st_mode));
    ASSERT_EQ(stat(at("real.txt").c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0640u);
    EXPECT_EQ(content("real.txt"), "new");
    EXPECT_THAT(names(), ElementsAre("link.txt", "real.txt")); // no temporary file is left
}

TEST_F(FileTest, TheOldFileSurvivesEveryFailure) {
    put("a.txt", "old");
    {
        // Goes out of scope without commit(), which gives up the new content.
        auto cancelled = ReplaceFile::open(at("a.txt"));
        ASSERT_TRUE(cancelled && cancelled->write("half"));
    }
    // The child process dies between two writes.
    if (pid_t child = fork(); child == 0) {
        auto killed = ReplaceFile::open(at("a.txt"));
        (void)killed->write("half");
        // Ends the child without running destructors, neither that of `killed` nor that of the
        // test's folder, which the parent still uses.
        _exit(0);
    } else {
        waitpid(child, nullptr, 0);
    }
    EXPECT_EQ(content("a.txt"), "old");
    // With Existing::keep, a file that is already there makes open() fail, before anything is
    // written.
    EXPECT_FALSE(ReplaceFile::open(at("a.txt"), Existing::keep));
    EXPECT_FALSE(ReplaceFile::open(folder.path));
    EXPECT_FALSE(replaceFile(at("missing/a.txt"), "new"));

    // A limit on the file size takes the place of a full disk: the write fails at the same point.
    rlimit before, small{1000, RLIM_INFINITY};
    // Only the soft limit is lowered to 1000 bytes. The hard one stays unlimited, so that the old
    // limit can be set again without special rights.
    getrlimit(RLIMIT_FSIZE, &before);
    // By default, this signal ends the process when a write goes beyond the limit. Ignored, it
    // leaves write() to return an error.
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    auto full = replaceFile(at("a.txt"), std::string(5000, 'n'));
    // Comes before the checks, as their output may go to a file that the limit would also cut off.
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(full);
    EXPECT_EQ(content("a.txt"), "old");

    // A full WebDAV server drops the new file when it is closed.
    for (const auto& [name, code] : {std::pair{"a.txt", EREMOTEIO}, {"gone/a.txt", ENOENT}}) {
        (void)createFolder(at("gone"));
        auto dropped = ReplaceFile::open(at(name));
        // The temporary file has to go first, since rmdir() removes only empty folders. For
        // "a.txt", its own folder stays and just the new file is lost: EREMOTEIO. For
        // "gone/a.txt", the folder is lost too: ENOENT.
        ASSERT_TRUE(dropped && deleteFile(dropped->temporaryPath()));
        (void)rmdir(at("gone").c_str());
        const auto saved = dropped->commit();
        EXPECT_EQ(saved ? 0 : saved.error().code, code) << name;
    }
    EXPECT_EQ(content("a.txt"), "old");

    // Another computer has the old file open, for a moment or for longer.
    for (const char* name : {"refused.txt", "refused once.txt", "shown.txt", "shown shortly.txt"})
        std::ofstream(at(name)) << "old";
    // Needs a thread of its own, because the save has to be waiting while this thread removes the
    // folder. Without std::launch::async, it might not start before get().
    auto shortly = std::async(std::launch::async, [&] { return replaceFile(at("shown shortly.txt"), "new"); });
    // rmdir() fails while the name is still that of a file, and succeeds once rename() above has
    // put a folder there. The loop also ends when the save does, so a failed save can't hang the
    // test.
    while (rmdir(at("shown shortly.txt").c_str()) != 0 &&
           shortly.wait_for(std::chrono::milliseconds(1)) == std::future_status::timeout) {
    }
    EXPECT_TRUE(shortly.get());
    EXPECT_EQ(content("shown shortly.txt"), "new");
    EXPECT_TRUE(replaceFile(at("refused once.txt"), "new"));
    EXPECT_EQ(content("refused once.txt"), "new");
    // For "shown.txt", the old file is already being deleted, so the new content must be kept
    // under a free name that the error tells. For "refused.txt", the old file is intact, so no
    // second file may appear.
    const auto shown = replaceFile(at("shown.txt"), "new"), refused = replaceFile(at("refused.txt"), "new");
    ASSERT_TRUE(!shown && !refused);
    EXPECT_EQ(shown.error().code, ETXTBSY);
    EXPECT_NE(shown.error().text.find("\"shown (1).txt\""), std::string::npos);
    EXPECT_EQ(content("shown (1).txt"), "new");
    EXPECT_EQ(refused.error().code, EBUSY);
    EXPECT_EQ(content("refused.txt"), "old");
    EXPECT_EQ(content("refused (1).txt"), "missing");

    // Another computer saves the same file while this one waits.
    std::ofstream(at("saved there.txt")) << "old";
    // The first attempt is refused, and "theirs" is written during the second. The save must
    // notice that and give up instead of overwriting it.
    const auto late = replaceFile(at("saved there.txt"), "new");
    EXPECT_EQ(late ? 0 : late.error().code, ESTALE);
    EXPECT_EQ(content("saved there.txt"), "theirs");
}

// The temporary file of a killed writer is deleted by the next save in that folder; that of a running writer stays, and
// so does that of another computer.
TEST_F(FileTest, LeftoversOfDeadWritersGo) {
    // Without an argument, this lists the test's own folder.
    const auto hidden = [&](std::string_view place = "") {
        std::vector<std::string> names;
        for (const FileInfo& each : *listFolder(at(place)))
            if (each.isHidden()) names.push_back(each.name);
        return names;
    };
    ASSERT_TRUE(createFolder(at("copies")));
    for (const char* name : {"a.txt", "copies/a.txt"}) {
        const pid_t writer = fork();
        if (writer == 0) {
            auto unfinished = ReplaceFile::open(at(name));
            (void)unfinished->write("half");
            _exit(0);
        }
        // Without this wait, the writer might still be running when the next save looks for
        // leftovers.
        ASSERT_EQ(waitpid(writer, nullptr, 0), writer);
    }
    // One in each folder: the save in "copies" didn't clean up the folder above it.
    ASSERT_EQ(hidden().size(), 1u);
    ASSERT_EQ(hidden("copies").size(), 1u);
    // Another computer's processes can't be seen, and names of older versions don't tell the computer.
    const std::string left = hidden("copies")[0], start = ".a.txt.";
    // If the name left were ".a.txt.7-42", `ofOther` would be ".a.txt.17-42", with another
    // computer before the hyphen, and `old` would be ".a.txt.42", without any computer.
    const std::string ofOther = start + "1" + left.substr(start.size()), old = start + left.substr(left.find('-') + 1);
    for (const std::string& name : {ofOther, old})
        std::filesystem::copy_file(at("copies/" + left), at("copies/" + name));
    put("source.txt", "new");
    // Copying into a folder cleans it up as well, not only saving. Just the writer's own leftover
    // goes.
    ASSERT_TRUE(copyFile(at("source.txt"), at("copies/new.txt")));
    EXPECT_THAT(hidden("copies"), UnorderedElementsAre(ofOther, old));
    // A name much like a temporary one, but of a file that the user has saved. It has to outlast
    // the saves below.
    ASSERT_TRUE(replaceFile(at(".a.txt.1-2.other"), "the user's own"));
    auto running = ReplaceFile::open(at("b.txt"));
    ASSERT_TRUE(running);
    ASSERT_TRUE(replaceFile(at("c.txt"), "whole"));
    // The user's file and the temporary file of `running`, which the save of "c.txt" has left
    // alone.
    EXPECT_EQ(hidden().size(), 2u);
    EXPECT_TRUE(running->commit());
    EXPECT_THAT(hidden(), ElementsAre(".a.txt.1-2.other"));
}

// A file of another user that everybody may write: the new file belongs to the user who saves it, with the same
// permissions.
TEST_F(FileTest, TheModeStaysWhereTheOwnerCannot) {
    if (geteuid() != 0) GTEST_SKIP() << "needs a second user";
    ASSERT_TRUE(replaceFile(at("a.txt"), "old"));
    // Replacing a file makes and renames files in its folder, so the second user must be able to
    // write there.
    ASSERT_EQ(chmod(folder.path.c_str(), 0777), 0);
    // The saved file gets the group of the second user, who was among the others before. The group
    // keeps only the rights that the others had too: in 0662, 6 and 2 have 2 in common, which
    // gives 0622. In 0606, the group had none and gets none.
    for (const auto& [before, after] : {std::pair{0666, 0666}, {0606, 0606}, {0662, 0622}}) {
        // The previous pass has left the file to the second user.
        ASSERT_EQ(chown(at("a.txt").c_str(), 0, 0), 0);
        ASSERT_EQ(chmod(at("a.txt").c_str(), mode_t(before)), 0);
        const std::vector<gid_t> none;
        // Otherwise the process would keep the administrator's further groups, and with them
        // rights that a second user doesn't have.
        ASSERT_EQ(setgroups(0, none.data()), 0);
        // The group goes first: after seteuid(), the process may no longer change it freely. The
        // way back runs in the opposite order.
        ASSERT_EQ(setegid(65534), 0);
        ASSERT_EQ(seteuid(65534), 0);
        // Checked only after the administrator is back, or a failure would leave the later tests
        // running as the other user.
        const bool isSaved = bool(replaceFile(at("a.txt"), "new"));
        ASSERT_EQ(seteuid(0), 0);
        ASSERT_EQ(setegid(0), 0);
        struct stat status;
        ASSERT_EQ(stat(at("a.txt").c_str(), &status), 0);
        EXPECT_TRUE(isSaved);
        EXPECT_EQ(status.st_mode & 0777, mode_t(after));
    }
}

TEST_F(FileTest, CopiesAndMovesWithoutOverwriting) {
    // The third value is the day of the week, the fourth the day: 29 February 2004, 12:30:15.250.
    FILETIME photographed = *SystemTimeToFileTime({2004, 2, 0, 29, 12, 30, 15, 250});
    photographed.ticks += 1; // one step of 100 ns must be preserved
    put("a.jpg", "picture");
    put("taken.jpg", "other");
    ASSERT_TRUE(setFileTimes(at("a.jpg"), photographed));

    ASSERT_TRUE(copyFile(at("a.jpg"), at("b.jpg")));
    EXPECT_EQ(fileInfo(at("b.jpg"))->written, photographed);
    EXPECT_EQ(copyFile(at("a.jpg"), at("taken.jpg")).error().code, EEXIST);
    EXPECT_EQ(moveFile(at("a.jpg"), at("taken.jpg")).error().code, EEXIST);
    // A second name of the same file. Replacing it by a copy of itself is refused, although
    // Existing::replace is given.
    ASSERT_EQ(link(at("a.jpg").c_str(), at("same.jpg").c_str()), 0);
    EXPECT_FALSE(copyFile(at("a.jpg"), at("same.jpg"), Existing::replace));
    EXPECT_EQ(content("a.jpg") + content("taken.jpg"), "pictureother");
    // The link leads first to another file, then to the source itself. Unlike replaceFile(),
    // copyFile() puts the copy in place of the link and leaves the file behind it alone.
    for (const char* behind : {"taken.jpg", "a.jpg"}) {
        ASSERT_EQ(symlink(behind, at("link.jpg").c_str()), 0);
        EXPECT_FALSE(copyFile(at("link.jpg"), at("link.jpg"), Existing::replace));
        ASSERT_TRUE(copyFile(at("a.jpg"), at("link.jpg"), Existing::replace)) << "only the link goes";
        EXPECT_EQ(content("taken.jpg"), "other");
        EXPECT_FALSE(fileInfo(at("link.jpg"))->attributes & FILE_ATTRIBUTE_REPARSE_POINT);
        ASSERT_TRUE(deleteFile(at("link.jpg")));
    }

    ASSERT_TRUE(moveFile(at("a.jpg"), at("moved.jpg")));
    EXPECT_THAT(names(), ElementsAre("b.jpg", "moved.jpg", "same.jpg", "taken.jpg"));

    // The kernel tells 4096 bytes for this file, as a server does before the connection breaks, and 0 for the other.
    const char *const shorter = "/sys/devices/system/cpu/online", *const longer = "/proc/self/status";
    // Fewer bytes than announced count as a broken transfer, and the old "b.jpg" stays. More bytes
    // than announced are accepted, since the kernel gives such files the size 0.
    ASSERT_GT(fileInfo(shorter).valueOr({}).size, readTextFile(shorter).valueOr("").size());
    EXPECT_EQ(copyFile(shorter, at("b.jpg"), Existing::replace).error().code, EIO);
    EXPECT_EQ(content("b.jpg"), "picture");
    EXPECT_TRUE(copyFile(longer, at("b.jpg"), Existing::replace));

    // A Samba server dates a file when it is closed. Here, the last write takes the place of that.
    const std::string server = at("gvfs/smb-share:server=nas");
    // An ordinary folder on the same disk, which only looks like one of the desktop's mounts by
    // its path.
    ASSERT_TRUE(createFolders(server));
    const auto source = File::open(at("moved.jpg"));
    auto copy = ReplaceFile::openCopy(*source, server + "/a.jpg", Existing::replace);
    ASSERT_TRUE(copy && copy->write("picture"));
    // The write after this call sets the time to now, so commit() has to see to it that the time
    // of the source is there in the end.
    copy->keepOf(*source);
    ASSERT_TRUE(copy->write("s") && copy->commit());
    EXPECT_EQ(fileInfo(server + "/a.jpg")->written, photographed);

    // The desktop's mounts take a file only in one go.
    auto scan = ReplaceFile::open(server + "/a.jpg");
    char first = 0;
    ASSERT_TRUE(scan && scan->readableFile().write("-can", 4));
    // Shifting by 30 bits leaves something only if at least 1 GiB is free.
    const bool hasRoom = diskSpace("/var/tmp").valueOr({}).free >> 30;
    // With room in /var/tmp, the bytes wait outside the target's folder until commit(), so the
    // temporary file there is still empty. Otherwise it already has the 4 bytes. The 9 fits
    // neither case, so a missing file fails the check.
    EXPECT_EQ(fileInfo(scan->temporaryPath()).valueOr({.size = 9}).size, hasRoom ? 0 : 4);
    // Reads the "-" back, returns to the start and writes "s" over it: "-can" becomes "scan".
    ASSERT_TRUE(scan->file().seek(0) && scan->file().read(&first, 1) && scan->file().seek(0) && scan->write("s"));
    EXPECT_EQ(readTextFile(server + "/a.jpg").valueOr(""), "pictures") << "the old one stays";
    ASSERT_TRUE(scan->commit());
    EXPECT_EQ(readTextFile(server + "/a.jpg").valueOr(""), "scan");
}

TEST_F(FileTest, OnlyFilesThatCanBeReadHaveTheSameContent) {
    const std::string film(3 << 20, 'f');
    put("a.mov", film);
    put("b.mov", film);
    // The same size, and only the last byte differs, so neither the sizes nor the first blocks can
    // tell the files apart.
    put("c.mov", film.substr(1) + "g");
    const auto areSame = [this](const char* one, const char* other) { return haveSameContent(at(one), at(other)); };
    EXPECT_TRUE(areSame("a.mov", "b.mov"));
    EXPECT_FALSE(areSame("a.mov", "c.mov"));
    EXPECT_FALSE(areSame("gone.mov", "gone.mov"));
    ASSERT_TRUE(createFolder(at("one")) && createFolder(at("other")));
    EXPECT_FALSE(areSame("one", "other")) << "nothing can be read from them";
    EXPECT_FALSE(haveSameContent(at("a.mov"), at("b.mov"), [] { return false; })) << "the user has stopped it";
}

TEST_F(FileTest, MovesToAnotherVolume) {
    // /dev/shm is normally kept in memory and so is another volume. The process number keeps runs
    // at the same time apart.
    std::string other = "/dev/shm/suite-moved-" + std::to_string(getpid());
    if (path::sameVolume(folder.path, other)) GTEST_SKIP() << "there is only one volume";
    put("a.jpg", std::string(3 << 20, 'p'));
    // The target doesn't exist, so the move works only if it takes the link itself and doesn't
    // follow it.
    ASSERT_EQ(symlink("nowhere", at("link").c_str()), 0);
    ASSERT_TRUE(moveFile(at("a.jpg"), other));
    EXPECT_EQ(fileInfo(other)->size, 3u << 20);
    EXPECT_EQ(moveFile(at("link"), other).error().code, EEXIST);
    ASSERT_TRUE(deleteFile(other));
    ASSERT_TRUE(moveFile(at("link"), other));
    EXPECT_TRUE(fileInfo(other)->attributes & FILE_ATTRIBUTE_REPARSE_POINT);
    EXPECT_TRUE(names().empty());
    EXPECT_TRUE(deleteFile(other));
}

// The kernel sends a signal when the file is read, and its handler writes to the file before moveFile() goes on.
TEST_F(FileTest, StaysWhenItIsWrittenOnItsWayToAnotherVolume) {
    const std::string other = "/dev/shm/suite-changed-" + std::to_string(getpid());
    if (path::sameVolume(folder.path, other)) GTEST_SKIP() << "there is only one volume";
    put("a.jpg", "half");
    // Static, because a signal handler can't capture local variables.
    static const int writer = open(at("a.jpg").c_str(), O_WRONLY | O_APPEND | O_CLOEXEC);
    const auto paused = moveFile(at("a.jpg"), other);
    ASSERT_FALSE(paused) << "size and time are the same, but the writer hasn't finished";
    EXPECT_EQ(paused.error().code, EBUSY);
    EXPECT_EQ(content("a.jpg"), "half");
    EXPECT_FALSE(fileExists(other));

    const int watch = open(folder.path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    signal(SIGUSR1, [](int) {
        EXPECT_EQ(write(writer, " and half", 9), 9);
        // Closing it leaves no open writer to be found. Only the changed file can stop the move
        // now, hence ESTALE below instead of EBUSY.
        close(writer);
    });
    // Chooses the signal, instead of the usual SIGIO. The handler has to be set before, as SIGUSR1
    // ends a process by default.
    fcntl(watch, F_SETSIG, SIGUSR1);
    // Without DN_MULTISHOT, the kernel tells only once, so the handler doesn't write to the closed
    // descriptor on later reads.
    if (fcntl(watch, F_NOTIFY, DN_ACCESS) != 0) GTEST_SKIP() << "the kernel doesn't tell";
    const auto moved = moveFile(at("a.jpg"), other);
    ASSERT_FALSE(moved);
    EXPECT_EQ(moved.error().code, ESTALE);
    EXPECT_EQ(content("a.jpg"), "half and half");
    EXPECT_FALSE(fileExists(other));
    close(watch);

    if (geteuid() != 0) return; // only the administrator may act for two users
    ASSERT_EQ(chmod(folder.path.c_str(), 0777), 0);
    // Opened as the administrator: the descriptor may still write after the change of user below.
    const int theirs = open(at("a.jpg").c_str(), O_WRONLY | O_APPEND | O_CLOEXEC);
    EXPECT_EQ(write(theirs, ", a", 3), 3);
    std::thread otherUser([&] {
        // Long enough for the move to have begun, and short enough to come within the second that
        // it needs without a write.
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        EXPECT_EQ(write(theirs, "nd more", 7), 7);
    });
    ASSERT_EQ(seteuid(65534), 0);
    const auto shared = moveFile(at("a.jpg"), other);
    otherUser.join();
    EXPECT_EQ(shared ? 0 : shared.error().code, EBUSY);
    // `theirs` is still open here. For another user's file, that alone doesn't prevent the move.
    EXPECT_TRUE(moveFile(at("a.jpg"), other)) << "nobody has written to it for a second";
    ASSERT_EQ(seteuid(0), 0);
    EXPECT_EQ(readTextFile(other).valueOr(""), "half and half, and more");
    close(theirs);
    EXPECT_TRUE(deleteFile(other));
}

// The signal comes when the copy gets its name.
TEST_F(FileTest, StaysWhenTheOtherVolumeIsTakenOut) {
    // Gives the process its own view of the mounts and cuts the link to the system's, so that the
    // disk below appears nowhere else.
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    put("a.jpg", "picture");
    // Static for the signal handler, like `writer` above.
    static const std::string disk = at("disk");
    ASSERT_TRUE(createFolder(disk));
    ASSERT_EQ(mount("none", disk.c_str(), "tmpfs", 0, "size=2m"), 0);
    const int watch = open(disk.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // MNT_DETACH takes the disk away at once, even while files on it are open, as when a stick is
    // pulled out.
    signal(SIGUSR1, [](int) { umount2(disk.c_str(), MNT_DETACH); });
    fcntl(watch, F_SETSIG, SIGUSR1);
    const bool tells = fcntl(watch, F_NOTIFY, DN_CREATE) == 0;
    const auto moved = tells ? moveFile(at("a.jpg"), disk + "/a.jpg") : Error{ENODEV, "the kernel doesn't tell"};
    close(watch);
    ASSERT_FALSE(moved);
    // The copy was written, but its volume is gone. The move must notice this before it deletes
    // the source.
    EXPECT_EQ(moved.error().code, ENODEV);
    EXPECT_EQ(content("a.jpg"), "picture");
    // For the case that no signal came. Otherwise the disk is gone already, and the failure of
    // this call doesn't matter.
    umount2(disk.c_str(), MNT_DETACH);
}

TEST_F(FileTest, StaysWhenTheOtherVolumeCannotWriteItsName) {
    const std::string other = "/dev/shm/suite-broken-" + std::to_string(getpid());
    if (path::sameVolume(folder.path, other)) GTEST_SKIP() << "there is only one volume";
    put("a.jpg", "picture");
    isFolderBroken = true;
    const auto moved = moveFile(at("a.jpg"), other);
    // Shows that the move did sync the folder with the new name. Without that, the checks below
    // would say nothing about this error.
    EXPECT_FALSE(isFolderBroken);
    ASSERT_FALSE(moved);
    EXPECT_EQ(moved.error().code, EIO);
    EXPECT_EQ(content("a.jpg"), "picture");
    // After the error, the copy has to go and the source stays, so that one whole file is left.
    EXPECT_FALSE(fileExists(other));
}

TEST_F(FileTest, KeepsAttributes) {
    put("a.txt", "old");
    ASSERT_TRUE(createFolder(at("album")));
    // Not every file system can store these attributes.
    if (!setFileAttributes(at("a.txt"), FILE_ATTRIBUTE_READONLY | FILE_ATTRIBUTE_SYSTEM)) GTEST_SKIP();
    ASSERT_TRUE(setFileAttributes(at("album"), FILE_ATTRIBUTE_READONLY));
    EXPECT_EQ(fileInfo(at("a.txt"))->attributes, FILE_ATTRIBUTE_READONLY | FILE_ATTRIBUTE_SYSTEM);
    EXPECT_FALSE(replaceFile(at("a.txt"), "new"));
    EXPECT_FALSE(File::open(at("a.txt"), FileMode::readWrite));
    EXPECT_TRUE(replaceFile(at("album/a.txt"), "a read-only folder takes files"));
    // The kernel lets the administrator write despite the mode, so the code has to look at the
    // permissions itself.
    ASSERT_EQ(chmod(at("album/a.txt").c_str(), 0444), 0);
    EXPECT_FALSE(replaceFile(at("album/a.txt"), "new")) << "nor may an administrator";

    // A private copy loses the attribute and may be written, also when the original was closed by its permissions.
    ASSERT_EQ(chmod(at("a.txt").c_str(), 0444), 0);
    ASSERT_TRUE(copyFile(at("a.txt"), at("copy.txt")));
    ASSERT_TRUE(setFileAttributes(at("copy.txt"), FILE_ATTRIBUTE_NORMAL));
    EXPECT_EQ(fileInfo(at("copy.txt"))->attributes, FILE_ATTRIBUTE_NORMAL);
    EXPECT_TRUE(replaceFile(at("copy.txt"), "new"));
}

TEST_F(FileTest, MakesTemporaryFilesWithThreeLetters) {
    // The second letter takes two bytes in UTF-8, so three letters are four bytes here. Cutting
    // after three bytes would lose the "c".
    auto name = createTempFile(folder.path, "p\u00edcture");
    ASSERT_TRUE(name && fileExists(*name));
    EXPECT_TRUE(path::fileName(*name).starts_with("p\u00edc") && !path::fileName(*name).starts_with("p\u00edct"));
    // The first file still exists, so the same start must lead to another name.
    EXPECT_NE(*createTempFile(folder.path, "p\u00edcture"), *name);
    EXPECT_TRUE(tempPath().ends_with('/'));
    EXPECT_FALSE(createTempFile(at("missing"), "x"));
    const auto made = createTempFolder("private");
    struct stat status;
    ASSERT_TRUE(made && stat(made->c_str(), &status) == 0);
    EXPECT_EQ(status.st_mode & 0777, 0700u);
    EXPECT_TRUE(removeFolder(*made));
}

// Copies of the kernel's descriptions of a USB stick, a card in its own slot, the built-in memory of a small computer,
// and a disk.
TEST_F(FileTest, KnowsWhatCanBeTakenOut) {
    // The first value alone doesn't decide: both cards say "0", and only the type tells the SD
    // card from the built-in MMC.
    const struct {
        const char *disk, *removable, *type;
        bool isOut;
    } disks[] = {{"sdb", "1\n", "0\n", true},
                 {"mmcblk0", "0\n", "SD\n", true},
                 {"mmcblk1", "0\n", "MMC\n", false},
                 {"sda", "0\n", "0\n", false}};
    ASSERT_TRUE(createFolder(at("links")));
    for (const auto& [disk, removable, type, isOut] : disks) {
        const std::string name(disk), part = at(name + "/part1"), link = at("links/" + name);
        ASSERT_TRUE(createFolders(part) && createFolders(at(name + "/device")));
        put(name + "/removable", removable);
        put(name + "/device/type", type);
        // Marks the folder as a partition. What tells whether it can be taken out is in the folder
        // of its disk, one level up.
        put(name + "/part1/partition", "1\n");
        // The kernel lists devices as links into its tree, so the parent folder must be that of
        // the link's target, not "links".
        std::filesystem::create_symlink(part, link);
        EXPECT_EQ(isRemovableDevice(link, at("sda")), isOut) << name;
        EXPECT_EQ(isRemovableDevice(at(name), at("sda")), isOut) << name;
    }
    EXPECT_FALSE(isRemovableDevice(at("mmcblk0/part1"), at("mmcblk0/part1"))) << "the system runs from it";
    EXPECT_FALSE(isRemovableDevice("", ""));
}

TEST_F(FileTest, RefusesWhatIsTooLargeOrNoFile) {
    put("a.txt", "12345");
    // The limit is inclusive: 5 bytes pass with 5, and fail with 4.
    EXPECT_EQ(readTextFile(at("a.txt"), 5).valueOr(""), "12345");
    EXPECT_EQ(readTextFile(at("a.txt"), 4).error().code, EFBIG);
    // Has no end and no size to ask for, so the limit must be kept while reading.
    EXPECT_EQ(readTextFile("/dev/zero", 1000).error().code, EFBIG);
    EXPECT_EQ(readTextFile(folder.path).error().code, EISDIR);
    EXPECT_FALSE(readTextFile("/proc/self/status").valueOr("").empty());
}
} // namespace
