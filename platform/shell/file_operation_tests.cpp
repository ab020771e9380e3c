/*
 * Tests file operations and the trash with real files: in a temporary folder, on /dev/shm as a
 * second volume, and on disks that are mounted just for one test. Most tests build a small tree,
 * run an operation with a client that plays the user or another program, and compare the folders
 * afterwards. The clients' progress functions change files or unmount disks at a chosen moment.
 * Some tests change state of the whole process, such as the umask, HOME, the effective user or the
 * reader of sound names, and set it back before they end.
 */
#include "platform/shell/file_operation.h"

#include "platform/base/test_root.h"
#include "platform/shell/companions.h"
#include "platform/shell/fixed_places.h"
#include "platform/shell/moved_files.h"
#include "platform/shell/shell_folder.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/test_files.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sched.h>
#include <sys/file.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <fstream>
#include <random>
#include <set>

// Refuses once to replace a file, as a Samba server does while another computer has that open.
static bool isHeld = false;
// Takes the place of the C library's function within this program. With isHeld set, the first call
// within one volume fails with EEXIST and clears the flag, so a test can also see whether the
// refusal took place. All other calls go on to renameat(), because calling rename() here would
// never end.
extern "C" int rename(const char* from, const char* to) noexcept {
    if (!isHeld || !path::sameVolume(from, to)) return renameat(AT_FDCWD, from, AT_FDCWD, to);
    isHeld = false;
    errno = EEXIST;
    return -1;
}

namespace {
// The braces make the redirection apply to the whole command, so error messages are part of the
// text too. Tests that expect an empty output therefore also notice a command that failed with a
// message.
std::string output(const std::string& command) {
    FILE* pipe = popen(("{ " + command + "; } 2>&1").c_str(), "r");
    std::string text;
    for (int c; (c = fgetc(pipe)) != EOF;)
        text += char(c);
    pclose(pipe);
    return text;
}

// The output of `find` for a tree, including times and permissions.
std::string treeText(const std::string& folder) {
    // Sizes are printed for everything but folders, whose size depends on the file system. The top
    // folder itself is left out, so trees under different names can be compared, and the fixed
    // locale keeps the order the same everywhere.
    return output("cd '" + folder +
                  "' && find . -mindepth 1 \\( -type d -o -printf '%s ' \\) -printf '%P %y %m %l %TY%Tj%TT\\n' | "
                  "LC_ALL=C sort -k2");
}

// /dev/shm is in memory, so it is another volume than the folder for temporary files. Tests that run at the same time
// share its trash, and each of them empties that. Therefore they use a lock.
struct OtherVolume {
    // Waits until no other test holds the lock. If no folder can be made, the path becomes empty,
    // which tests can check.
    OtherVolume() {
        flock(turn, LOCK_EX);
        if (!mkdtemp(path.data())) path.clear();
    }
    // The folder goes before the lock is released, so the next test doesn't meet its files.
    ~OtherVolume() {
        std::error_code ignored;
        if (!path.empty()) std::filesystem::remove_all(path, ignored);
        close(turn);
    }
    // Closed in child processes when they start a program; otherwise a command run by output()
    // could hold the lock longer than the test.
    int turn = open("/dev/shm", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    std::string path = "/dev/shm/suite-XXXXXX";
};

// Has to run while an OtherVolume exists, since its lock keeps other tests away from this trash.
// The two inner folders go before the one that contains them.
void emptyCan() { // deletes only files of this test from the volume's trash
    const std::string can = "/dev/shm/.Trash-" + std::to_string(getuid());
    for (const char* empty : {"/files", "/info", ""})
        (void)removeFolder(can + empty);
}

class FileOperations : public TestFiles {
protected:
    // A folder of pictures with all kinds of files.
    void makeTree(const std::string& top) const {
        // The tree has what copying easily gets wrong: a file of 3 MB, a name with a quote and a
        // byte that isn't valid UTF-8, an empty folder, unusual permissions, and links to a file,
        // to a folder outside and to nothing.
        write(top + "/a.jpg", "picture");
        write(top + "/large.tif", std::string(3 << 20, 'x'));
        write(top + "/inside/sk\xE1la 'one'.jpg", "picture");
        ASSERT_TRUE(createFolders(at(top + "/empty")));
        ASSERT_EQ(symlink("a.jpg", at(top + "/link").c_str()), 0);
        ASSERT_EQ(symlink("/usr", at(top + "/outside").c_str()), 0);
        ASSERT_EQ(symlink("nowhere", at(top + "/broken").c_str()), 0);
        ASSERT_EQ(chmod(at(top + "/inside").c_str(), 0750), 0);
        ASSERT_TRUE(setFileAttributes(at(top + "/inside"), FILE_ATTRIBUTE_READONLY));
        // Set last and from the inside out, because creating a file changes the time of its
        // folder. The empty text stands for the top folder.
        for (const char* old : {"/a.jpg", "/inside", ""})
            ASSERT_TRUE(setFileTimes(at(top + old), FILETIME{130'000'000'000'000'000}));
    }

    // Builds an operation with a single source. Targets are given only for tasks that use them.
    // Callers pass names within the test folder as well as full paths on the other volume.
    FileOperationResult run(FileTask task, const std::string& source, const std::string& target,
                            const FileOperationClient& client = {}) const {
        FileOperation operation{task, {at(source)}, {}};
        if (task == FileTask::copy || task == FileTask::move) operation.targets = {at(target)};
        return runFileOperation(operation, client);
    }
    // The answer isn't marked as valid for all, so each collision is asked about separately.
    static FileOperationClient answering(Collision what) {
        FileOperationClient client;
        client.collision = [what](auto&, auto&) { return CollisionAnswer{what}; };
        return client;
    }
};
} // namespace

TEST_F(FileOperations, BringWholeTreesAlsoToOtherVolumes) {
    OtherVolume other;
    ASSERT_FALSE(other.path.empty());
    makeTree("tree");
    const std::string before = treeText(at("tree"));
    // The first target is on the same volume, the second on another one.
    for (const std::string& place : {at("copy"), other.path + "/copy"}) {
        uint64_t bytes = 0, all = 0;
        FileOperationClient client;
        // The number of bytes must never go back, and at the end it must equal the announced
        // total.
        client.progress = [&](const FileProgress& progress) {
            EXPECT_GE(progress.bytes, bytes);
            bytes = progress.bytes;
            all = progress.allBytes;
            return true;
        };
        auto copied = run(FileTask::copy, "tree", place, client);
        EXPECT_TRUE(copied.complete());
        ASSERT_EQ(copied.brought.size(), 1u);
        EXPECT_EQ(copied.brought[0].to, place);
        EXPECT_EQ(treeText(place), before);
        EXPECT_EQ(bytes, all);
        // The large file alone has 3 << 20 bytes, and the small pictures come on top.
        EXPECT_GT(bytes, 3u << 20);
    }
    EXPECT_TRUE(fileInfo(at("copy/inside"))->attributes & FILE_ATTRIBUTE_READONLY);
    // Between two volumes rename() fails, so the tree must be copied and its original deleted.
    // Times, permissions and links have to survive the way there and back.
    EXPECT_TRUE(run(FileTask::move, "tree", other.path + "/moved").complete());
    EXPECT_FALSE(folderExists(at("tree")));
    EXPECT_EQ(treeText(other.path + "/moved"), before);
    EXPECT_TRUE(run(FileTask::move, other.path + "/moved", "back").complete());
    EXPECT_EQ(treeText(at("back")), before);
    EXPECT_TRUE(run(FileTask::remove, "back", "").complete());
    // The path to the folder leads through a link. Here the link is only a part of the road, so
    // the real folder on the other volume must be deleted.
    ASSERT_EQ(symlink(other.path.c_str(), at("other").c_str()), 0);
    EXPECT_TRUE(run(FileTask::remove, "other/copy", "").complete());
    EXPECT_FALSE(folderExists(other.path + "/copy"));
    EXPECT_FALSE(folderExists(at("back")));
    // Each deleted tree had a link to /usr. Had a deletion followed it, this folder would be
    // damaged.
    EXPECT_TRUE(folderExists("/usr/bin"));
}

TEST_F(FileOperations, AMoveToAnotherDiskKnowsItsLengthFromTheStart) {
    OtherVolume other;
    FileOperation move{FileTask::move, {}, {}};
    for (const char* name : {"a.jpg", "b.jpg", "years/1.jpg"}) {
        write(name, "picture");
        // The first five letters are the whole name of a picture, but only "years" of the third
        // path. So two files and a folder are moved.
        move.sources.push_back(at(std::string(name).substr(0, 5)));
    }
    move.targets = targetsInFolder(move.sources, other.path);
    std::set<uint64_t> totals;
    FileOperationClient client;
    client.progress = [&](const FileProgress& progress) {
        // Totals are collected once bytes have arrived. A set with the single value 21, three
        // times the 7 bytes of "picture", shows that the total didn't grow on the way.
        if (progress.bytes) totals.insert(progress.allBytes);
        return true;
    };
    EXPECT_TRUE(runFileOperation(move, client).complete());
    EXPECT_THAT(totals, testing::ElementsAre(3 * strlen("picture")));
}

TEST_F(FileOperations, TakenNamesAreTheUsersChoice) {
    OtherVolume other;
    for (FileTask task : {FileTask::copy, FileTask::move})
        for (const std::string& source : {at("new"), other.path + "/new"}) {
            // Makes the taken name a link to another file, so that the test can tell whether the
            // link or its target was replaced. It is called before each answer that needs the old
            // state.
            auto prepare = [&] {
                std::filesystem::remove_all(at("a.jpg"));
                ASSERT_TRUE(replaceFile(source, "new"));
                write("old", "old");
                ASSERT_EQ(symlink("old", at("a.jpg").c_str()), 0);
            };
            prepare();
            auto left = run(task, source, "a.jpg"); // without a client, everything is skipped
            EXPECT_EQ(left.skipped, 1u);
            EXPECT_TRUE(left.brought.empty());
            EXPECT_EQ(read("a.jpg"), "old");
            EXPECT_TRUE(fileExists(source));

            // The old link still leads to "old", and the new file gets the first free number
            // beside it. Only a copy leaves the source.
            auto both = run(task, source, "a.jpg", answering(Collision::keepBoth));
            ASSERT_EQ(both.brought.size(), 1u);
            EXPECT_EQ(both.brought[0].to, at("a (1).jpg"));
            EXPECT_EQ(read("a.jpg") + read("a (1).jpg"), "oldnew");
            EXPECT_EQ(fileExists(source), task == FileTask::copy);
            std::filesystem::remove(at("a (1).jpg"));

            prepare();
            // The replacement is refused once, yet the operation must complete. The flag is false
            // afterwards only if the refusal really happened.
            isHeld = true;
            EXPECT_TRUE(run(task, source, "a.jpg", answering(Collision::replace)).complete());
            EXPECT_FALSE(isHeld);
            EXPECT_EQ(read("a.jpg") + read("old"), "newold"); // the link was replaced, not its target
            EXPECT_EQ(fileExists(source), task == FileTask::copy);

            // Cancelling must leave the source in place, for moves as well.
            prepare();
            EXPECT_TRUE(run(task, source, "a.jpg", answering(Collision::stop)).stopped);
            EXPECT_TRUE(fileExists(source));
        }

    // Users who cancel the question expect that nothing has arrived. The first two pictures have one sound, which waits
    // for both.
    setSoundNameReader([](const std::string& picture, const std::string&) {
        // Says that "4.jpg" has no separate sound, while the other pictures name "1.wav".
        return std::optional<std::string>(path::fileName(picture) == "4.jpg" ? "" : "1.wav");
    });
    const std::vector<std::string> files{at("trip/1.jpg"), at("trip/1.wav"), at("trip/2.jpg"), at("trip/4.jpg")};
    for (const std::string& file : files)
        write(file, file);
    for (const FileTask task : {FileTask::copy, FileTask::move}) {
        // Two of the three pictures now meet a taken name, and "1.jpg" doesn't.
        for (const char* taken : {"there/2.jpg", "there/4.jpg"})
            write(taken, "old");
        const FileOperation operation{task, files, targetsInFolder(files, at("there"))};
        // Although "1.jpg" comes first and could go at once, nothing may have arrived when the
        // first question is cancelled. The folder still has just its two old files.
        EXPECT_TRUE(runFileOperation(operation, answering(Collision::stop)).brought.empty());
        EXPECT_EQ(listFolder(at("there")).valueOr({}).size(), 2u);
        std::vector<std::string> order;
        for (const MovedFile& each : runFileOperation(operation, answering(Collision::keepBoth)).brought)
            order.push_back(path::fileName(each.from));
        // Pictures with a question go first, then the one without, and the sound only after both
        // of its pictures.
        EXPECT_THAT(order, testing::ElementsAre("2.jpg", "4.jpg", "1.jpg", "1.wav"));
        std::filesystem::remove_all(at("there"));
    }
    // The reader is shared by the whole process, so the next tests need it reset.
    setSoundNameReader(nullptr);
    write("b.jpg.lnk", "link"); // the user sees it as "b.jpg"
    EXPECT_EQ(freeNameBeside(at("b.jpg.lnk")), at("b (1).jpg.lnk"));
}

TEST_F(FileOperations, FoldersComeTogether) {
    OtherVolume other;
    for (const std::string& target : {at("target"), other.path + "/target"}) {
        write("source/both.jpg", "new");
        write("source/deep/new.jpg", "new");
        ASSERT_TRUE(createFolders(target + "/deep"));
        ASSERT_TRUE(replaceFile(target + "/both.jpg", "old"));
        FileOperationClient client;
        int questions = 0;
        // Folders are merged and files are skipped. The three questions are about the top folder,
        // "both.jpg" and "deep".
        client.collision = [&](const std::string&, const std::string& taken) {
            ++questions;
            return CollisionAnswer{folderExists(taken) ? Collision::replace : Collision::skip};
        };
        auto result = run(FileTask::move, "source", target, client);
        EXPECT_EQ(questions, 3);
        EXPECT_EQ(result.skipped, 1u);
        EXPECT_EQ(readTextFile(target + "/both.jpg").valueOr({}), "old");
        EXPECT_EQ(readTextFile(target + "/deep/new.jpg").valueOr({}), "new");
        // The number is the size of "new", so the line shows that the skipped file is still the
        // source's own.
        EXPECT_EQ(treeText(at("source")).substr(0, 10), "3 both.jpg"); // skipped files stay in the source folder
        EXPECT_FALSE(folderExists(at("source/deep")));
        // A folder that moved completely also answers for paths below it, even for "gone.jpg",
        // which never existed. The top folder has kept a file, so it doesn't count as moved.
        const MovedFiles moved(result.moved);
        EXPECT_EQ(moved.find(at("source/deep/new.jpg")), target + "/deep/new.jpg");
        EXPECT_EQ(moved.find(at("source/deep/gone.jpg")), target + "/deep/gone.jpg");
        for (const char* staying : {"source", "source/both.jpg"})
            EXPECT_EQ(moved.find(at(staying)), std::nullopt) << staying;
    }

    // All of "trip" goes up, where the folder inside it joins it. Its own picture must have left before that.
    write("up/trip/a.jpg", "outer");
    write("up/trip/trip/a.jpg", "inner");
    // The target of the second source is "up/trip", the folder that contains both sources. If it
    // were merged first, the inner picture would meet the outer one under the same name.
    const std::vector<std::string> all{at("up/trip/a.jpg"), at("up/trip/trip")};
    EXPECT_TRUE(runFileOperation({FileTask::move, all, targetsInFolder(all, at("up"))}, answering(Collision::replace))
                    .complete());
    EXPECT_EQ(read("up/a.jpg") + " " + read("up/trip/a.jpg"), "outer inner");
}

TEST_F(FileOperations, MergedFoldersKeepWhatDescribesThem) {
    // Declares files named "order" to be descriptions of their folder, such as the order of its
    // pictures.
    setFolderFileTest([](std::string_view name) { return name == "order"; });
    for (const FileTask task : {FileTask::copy, FileTask::move}) {
        for (const char* name : {"source/order", "source/a.jpg", "source/deep/order", "target/order", "target/b.jpg"})
            write(name, name);
        // A different length makes sure that the two files can't be taken for equal ones.
        write("source/order", "another length");
        std::string asked;
        FileOperationClient client;
        client.collision = [&](const std::string& source, const std::string&) {
            asked += path::fileName(source) + " ";
            return CollisionAnswer{Collision::replace};
        };
        EXPECT_TRUE(run(task, "source", "target", client).complete());
        // Only the merging of the folders is asked about. The target's own description stays
        // without a question.
        EXPECT_EQ(asked, "source ");
        // The file in "deep" arrives, because the target had no such folder and so no description
        // of its own.
        EXPECT_EQ(read("target/order") + read("target/deep/order"), "target/ordersource/deep/order");
        // After a move, the source folder is gone although its description wasn't brought over.
        EXPECT_EQ(folderExists(at("source")), task == FileTask::copy);
        std::filesystem::remove_all(at("target"));
    }
    setFolderFileTest(nullptr);
}

// The texts describe the old picture.
TEST_F(FileOperations, TextsOfAReplacedPictureGoToTheTrash) {
    for (const FileTask task : {FileTask::copy, FileTask::move}) {
        for (const char* name :
             {"target/a.png", "target/a.png.exif", "target/a.png.exifbak", "target/a.png.xmp", "target/b.png",
              "target/b.png.exif", "source/a.png", "source/b.png", "source/b.png.exif"})
            write(name, name);
        // Each file contains its own path, so the contents below tell where it came from. The new
        // "a.png" has no texts, while the new "b.png" brings some.
        const FileOperationResult result = run(task, "source", "target", answering(Collision::replace));
        EXPECT_TRUE(result.complete());
        // The dash is what read() gives for a missing file: the old texts have left the folder.
        EXPECT_EQ(read("target/a.png") + read("target/a.png.exif"), "source/a.png-");
        EXPECT_EQ(read("target/a.png.exifbak"), "target/a.png.exifbak");
        EXPECT_EQ(read("target/a.png.xmp"), "target/a.png.xmp") << "another program's work on it";
        EXPECT_EQ(read("target/b.png.exif"), "source/b.png.exif") << "it brings its own";
        ASSERT_FALSE(result.trashed.empty());
        // The stored file still has the old content, which equals its original path without the
        // test folder.
        EXPECT_EQ(readTextFile(result.trashed[0].stored).valueOr(""),
                  result.trashed[0].original.substr(folder.path.size() + 1));
    }
}

// Texts and notes must not be assigned to a picture that the target folder already has, whether the files were selected
// themselves or their folders are merged.
TEST_F(FileOperations, PicturesKeepWhatIsTheirsWhenNamesAreTaken) {
    // The names are those that remain in alphabetical order, joined with spaces. With keepBoth,
    // the picture, its texts, its backup and its sound all get the number 1. With skip, all of
    // them stay behind together.
    const struct {
        Collision answer;
        const char *there, *left; // both folders afterwards, when files are moved
    } cases[] = {
        {Collision::keepBoth, "a (1).png a (1).png.exif a (1).png.exifbak a (1).wav a.png a.png.exifbak", ""},
        {Collision::skip, "a.png a.png.exifbak", "a.png a.png.exif a.png.exifbak a.wav"},
        {Collision::replace, "a.png a.png.exif a.png.exifbak a.wav", ""},
    };
    const auto namesOf = [this](const std::string& place) {
        std::string names;
        for (const FileInfo& each : listFolder(at(place)).valueOr({}))
            names += (names.empty() ? "" : " ") + each.name;
        return names;
    };
    // The picture comes last on purpose: what belongs to it must wait for the answer, whatever the
    // order of the sources.
    const std::vector<std::string> files{"a.png.exif", "a.png.exifbak", "a.wav", "a.png"};
    for (const FileTask task : {FileTask::copy, FileTask::move})
        for (const bool isFolder : {true, false})
            for (const auto& [answer, there, left] : cases) {
                FileOperation selected{task, {}, {}};
                for (const std::string& name : files) {
                    write("source/" + name, "source/" + name);
                    selected.sources.push_back(at("source/" + name));
                    selected.targets.push_back(at("target/" + name));
                }
                for (const char* name : {"target/a.png", "target/a.png.exifbak"})
                    write(name, name);
                FileOperationClient client;
                std::string asked;
                // Questions about the folder are answered with a merge, so that the answer under
                // test concerns just the files in it.
                client.collision = [&, answer = answer](const std::string& source, const std::string&) {
                    asked += path::fileName(source) + " ";
                    return CollisionAnswer{folderExists(source) ? Collision::replace : answer};
                };
                if (isFolder) selected = {task, {at("source")}, {at("target")}};
                (void)runFileOperation(selected, client);
                const bool isOld = answer != Collision::replace;
                // Companions follow the picture's answer without a question of their own. The
                // exception is a backup that was selected itself and would replace another one.
                EXPECT_EQ(asked, isFolder ? "source a.png " : isOld ? "a.png " : "a.png a.png.exifbak ");
                EXPECT_EQ(namesOf("target"), there);
                EXPECT_EQ(namesOf("source"), task == FileTask::move ? left : "a.png a.png.exif a.png.exifbak a.wav");
                // The target's backup belongs to the old picture, so it may be replaced only
                // together with that picture.
                EXPECT_EQ(read("target/a.png.exifbak"), isOld ? "target/a.png.exifbak" : "source/a.png.exifbak");
                std::filesystem::remove_all(at("source"));
                std::filesystem::remove_all(at("target"));
            }

    // The target is a copy from before the texts were written.
    for (const char* name : {"source/a.png", "source/a.png.exif", "target/a.png"})
        write(name, "the same");
    FileOperationClient client;
    client.collision = [&](const std::string& source, const std::string&) {
        return CollisionAnswer{folderExists(source) ? Collision::replace : Collision::skip};
    };
    (void)run(FileTask::move, "source", "target", client);
    EXPECT_EQ(namesOf("target"), "a.png") << "the picture that stays keeps its texts";
    (void)run(FileTask::copy, "source", "target", client);
    // When copying, the texts do arrive although the picture is skipped, because the picture that
    // is already there is equal to it.
    EXPECT_EQ(namesOf("target"), "a.png a.png.exif");
}

TEST_F(FileOperations, PicturesWithOneSoundEachHaveItUnderTheirNewName) {
    OtherVolume other;
    // The second target is on another volume, where moving means copying and deleting.
    for (const std::string& target : {at("target"), other.path}) {
        for (const char* name : {"source/a.jpg", "source/a.png", "source/a.wav"})
            write(name, name);
        ASSERT_TRUE(createFolders(target) && replaceFile(target + "/a.jpg", "old"));
        ASSERT_TRUE(replaceFile(target + "/a.png", "old"));
        const std::vector<std::string> files{at("source/a.jpg"), at("source/a.png"), at("source/a.wav")};
        const FileOperation operation{FileTask::move, files, targetsInFolder(files, target)};
        FileOperationClient client;
        client.collision = [](const std::string& source, const std::string&) {
            // The two pictures share one sound but get different answers. The first keeps its
            // name, the second becomes "a (1).png", so the sound is needed under both names.
            return CollisionAnswer{path::hasExtension(source, ".jpg") ? Collision::replace : Collision::keepBoth};
        };
        EXPECT_TRUE(runFileOperation(operation, client).complete());
        for (const char* name : {"/a.jpg", "/a.wav", "/a (1).png", "/a (1).wav"})
            EXPECT_TRUE(fileExists(target + name)) << target << name;
        // The sound has arrived twice, and its original must be gone all the same.
        EXPECT_FALSE(fileExists(at("source/a.wav")));
    }
}

// A raw file under its old name would belong to the other photograph.
TEST_F(FileOperations, FilesOfAShotGetOneNumber) {
    for (const FileTask task : {FileTask::copy, FileTask::move})
        for (const bool isFolder : {true, false}) {
            // The target has "a.jpg" and "a (1).cr2". The number 1 is therefore taken for one file
            // of the shot, and all three must become number 2. The folder "a" has the same name
            // but isn't part of the shot.
            for (const char* name : {"source/a.cr2", "source/a.jpg", "source/a.wav", "source/a/file", "source/b.cr2",
                                     "target/a.jpg", "target/a (1).cr2", "target/a/other"})
                write(name, name);
            FileOperationClient client;
            std::string asked;
            client.collision = [&](const std::string& source, const std::string&) {
                // Questions about folders aren't recorded; they are merged.
                if (folderExists(source)) return CollisionAnswer{Collision::replace};
                asked += path::fileName(source) + " ";
                return CollisionAnswer{Collision::keepBoth};
            };
            // The raw file and the sound come before the picture with the taken name, so the
            // number must be known before the first of them is brought.
            std::vector<std::string> files{at("source/a"), at("source/a.cr2"), at("source/a.wav"), at("source/a.jpg"),
                                           at("source/b.cr2")};
            if (isFolder) files = {at("source")};
            const std::vector<std::string> targets =
                isFolder ? std::vector{at("target")} : targetsInFolder(files, at("target"));
            EXPECT_TRUE(runFileOperation({task, files, targets}, client).complete());
            // A single question for the whole shot, about the file whose name is taken.
            EXPECT_EQ(asked, "a.jpg ");
            for (const char* name : {"a (2).cr2", "a (2).jpg", "a (2).wav", "a/file", "b.cr2"})
                EXPECT_TRUE(fileExists(at("target/") + name)) << name;
            // Its own name was free in the target, but it would have joined the photograph that
            // was there before.
            EXPECT_FALSE(fileExists(at("target/a.cr2")));
            std::filesystem::remove_all(at("source"));
            std::filesystem::remove_all(at("target"));
        }
}

// The answer "Replace" is about files that were there before.
TEST_F(FileOperations, WhatTheyHaveBroughtIsNeverReplaced) {
    OtherVolume other;
    // In the first case, the picture from Rome replaces the old one after a question. Those from
    // Paris then meet a name that this operation has just given, so they get the number 1 without
    // being asked about. The other cases vary this with names that differ in capitals, with
    // numbers that are in use and with folders.
    const struct {
        const char* what;
        std::vector<std::string> files; // to be moved into the folder "all"
        std::vector<std::string> before, after;
        Collision answer;
        int questions;
    } cases[] = {
        {"from several folders",
         {"Rome/1.jpg", "Paris/1.cr2", "Paris/1.jpg", "Paris/1.jpg.xmp"},
         {"1.jpg"},
         {"1 (1).cr2", "1 (1).jpg", "1 (1).jpg.xmp", "1.jpg"},
         Collision::replace,
         1},
        {"two shots by their letters",
         {"Rome/Lake.jpg", "Rome/lake.jpg", "Rome/lake.cr2"},
         {"Lake.jpg", "lake.jpg"},
         {"Lake (1).jpg", "Lake.jpg", "lake (1).cr2", "lake (1).jpg", "lake.jpg"},
         Collision::keepBoth,
         2},
        {"two shots, and one of their names is older",
         {"Rome/1.cr2", "Rome/1.jpg", "Paris/1.cr2", "Paris/1.jpg"},
         {"1.jpg"},
         {"1 (1).cr2", "1 (1).jpg", "1 (2).cr2", "1 (2).jpg", "1.jpg"},
         Collision::keepBoth,
         2},
        {"a shot that already has the next number",
         {"Rome/1.jpg", "Rome/1 (1).cr2", "Rome/1 (1).jpg"},
         {"1.jpg"},
         {"1 (1) (1).cr2", "1 (1) (1).jpg", "1 (1).jpg", "1.jpg"},
         Collision::keepBoth,
         1},
        {"a shot of which one name is older and the other was just given",
         {"Rome/1.cr2", "Rome/1.tif", "Paris/1.cr2", "Paris/1.jpg"},
         {"1.jpg", "1.tif"},
         {"1 (1).cr2", "1 (1).jpg", "1.cr2", "1.jpg", "1.tif"},
         Collision::replace,
         1},
        {"in merged folders",
         {"Rome/trip", "Paris/trip"},
         {},
         {"trip", "trip/1 (1).jpg", "trip/1.jpg"},
         Collision::replace,
         1},
    };
    for (const std::string& target : {at("all"), other.path + "/all"})
        for (const FileTask task : {FileTask::copy, FileTask::move})
            for (const auto& each : cases) {
                FileOperation operation{task, {}, {}};
                ASSERT_TRUE(createFolders(target));
                for (const std::string& name : each.before)
                    ASSERT_TRUE(replaceFile(path::join(target, name), "old"));
                for (const std::string& name : each.files) {
                    // Names without an extension are folders here, and each gets one picture.
                    const bool isFolder = path::extension(name).empty();
                    // The content is the name from the table.
                    write(isFolder ? name + "/1.jpg" : name, name);
                    operation.sources.push_back(at(name));
                }
                operation.targets = targetsInFolder(operation.sources, target);
                FileOperationClient client;
                int questions = 0;
                client.collision = [&](const std::string&, const std::string&) {
                    ++questions;
                    return CollisionAnswer{each.answer};
                };
                EXPECT_TRUE(runFileOperation(operation, client).complete()) << each.what;
                EXPECT_EQ(questions, each.questions) << each.what;
                std::vector<std::string> after;
                // Goes into folders and lists them too, which is why "trip" stands beside its
                // files in the table.
                for (const auto& file : std::filesystem::recursive_directory_iterator(target))
                    after.push_back(file.path().string().substr(target.size() + 1));
                EXPECT_THAT(after, testing::UnorderedElementsAreArray(each.after)) << each.what;
                for (const std::string& folder : {at("Rome"), at("Paris"), target})
                    std::filesystem::remove_all(folder);
            }

    ASSERT_EQ(symlink("all", at("link").c_str()), 0);
    for (const char* there : {"all", "link"}) { // one of the files is in its place already
        for (const char* name : {"Rome/1.jpg", "all/1.jpg"})
            write(name, name);
        // The second source is already where it should go, the second time by way of a link. It
        // counts as brought, so the picture from Rome may not replace it in spite of the answer.
        const std::vector<std::string> files{at("Rome/1.jpg"), at(there) + "/1.jpg"};
        (void)runFileOperation({FileTask::move, files, targetsInFolder(files, at("all"))},
                               answering(Collision::replace));
        EXPECT_EQ(read("all/1.jpg") + read("all/1 (1).jpg"), "all/1.jpgRome/1.jpg") << there;
        std::filesystem::remove_all(at("all"));
    }
}

TEST_F(FileOperations, RefuseWhatWouldLoseFiles) {
    makeTree("tree");
    write("file", "text");
    write("locked", "text");
    ASSERT_TRUE(setFileAttributes(at("locked"), FILE_ATTRIBUTE_READONLY));
    ASSERT_EQ(symlink("tree/inside", at("back").c_str()), 0);
    // Covers the whole test folder, so a change at the source, the target or anywhere beside them
    // is noticed.
    const std::string before = treeText(folder.path);
    // With the most dangerous answer, a refusal must come from the operation itself and not from a
    // skipped question.
    const auto replace = answering(Collision::replace);
    // A missing source is ENOENT, but a missing folder to go to is ENOLINK, so that the message
    // can tell them apart. The path "back" is a link into the tree, which a comparison of the
    // texts alone wouldn't recognise.
    struct {
        FileTask task;
        const char *source, *target;
        int error;
    } cases[] = {
        {FileTask::copy, "tree", "tree/inside/tree", ELOOP}, // a folder into itself
        {FileTask::move, "tree", "back/tree", ELOOP},        // the same through a link
        {FileTask::copy, "tree", "back/tree", ELOOP},
        {FileTask::copy, "file", "file", ELOOP},
        {FileTask::copy, "tree", "tree", ELOOP},
        {FileTask::copy, "file", "locked", EACCES},
        {FileTask::move, "file", "locked", EACCES},
        {FileTask::copy, "file", "tree", EISDIR},
        {FileTask::move, "tree", "file", ENOTDIR},
        {FileTask::move, "missing", "other", ENOENT},
        {FileTask::copy, "file", "missing/file", ENOLINK},
        {FileTask::remove, "missing", "", ENOENT},
    };
    for (const auto& each : cases) {
        auto result = run(each.task, each.source, each.target, replace);
        ASSERT_TRUE(result.firstError) << each.source << " to " << each.target;
        EXPECT_EQ(result.firstError->code, each.error) << result.firstError->text;
        EXPECT_EQ(treeText(folder.path), before) << each.source << " to " << each.target;
    }
    // Moving something to where it is already isn't an error, unlike copying it there.
    EXPECT_TRUE(run(FileTask::move, "tree", "tree").complete()); // source and target are the same
}

// Only checks: a command that isn't refused would delete the whole machine.
TEST(FixedPlaces, HoldWhatNobodyCanDoWithout) {
    const TestFolder folder;
    const std::string home = homeFolder(), trash = SHGetSpecialFolderPath(CSIDL_BITBUCKET);
    ASSERT_TRUE(createFolders(trash) && createFolders(folder.path + "/inside"));
    ASSERT_EQ(symlink("/", (folder.path + "/link").c_str()), 0);
    // The same places are also reached by other spellings: with a dot at the end, and through a
    // link to the top folder. Folders that contain a protected place are protected with it.
    for (const std::string& place : {std::string("/"), home, path::parent(home), home + "/.",
                                     folder.path + "/link" + home, std::string("/proc"), trash, path::parent(trash)})
        EXPECT_FALSE(mayLeave(place)) << place;
    // The link to the top folder may go, because only the link itself would be deleted. A missing
    // file is also no reason to refuse.
    for (const char* place : {"", "/inside", "/link", "/missing"})
        EXPECT_TRUE(mayLeave(folder.path + place)) << place;

    // If the home folder is a link, both the folder with the link and the folder with the target are protected.
    ASSERT_TRUE(createFolders(folder.path + "/users") && createFolders(folder.path + "/data/me"));
    ASSERT_EQ(symlink("../data/me", (folder.path + "/users/me").c_str()), 0);
    setenv("HOME", (folder.path + "/users/me").c_str(), 1);
    // The empty text is the test folder, which contains both the link and its target.
    for (const char* place : {"/users", "/data", "/data/me", ""})
        EXPECT_FALSE(mayLeave(folder.path + place)) << place;
    EXPECT_TRUE(mayLeave(folder.path + "/inside"));
    // Later tests in this process need the real home folder again.
    setenv("HOME", home.c_str(), 1);
}

// In a separate root: a command that isn't refused would delete the user's files.
TEST(Mounts, InsideAFolderStayWhenItGoes) {
    if (!isInTestRoot()) return;
    // The twin is the home folder, mounted a second time within the folder that is copied, moved
    // and deleted here. The photo must survive under its real path.
    const std::string photo = std::string(testRootHome) + "/only.jpg", card = testRootCard, twin = testRootTwin,
                      jail = path::parent(twin);
    ASSERT_TRUE(replaceFile(photo, "only one"));
    for (const FileTask task : {FileTask::copy, FileTask::move, FileTask::remove}) {
        ASSERT_TRUE(createFolders(jail + "/etc") && replaceFile(jail + "/etc/a", "a"));
        FileOperation operation{task, {jail}, {}};
        // The names on the card are the numbers of the tasks: "0" for the copy and "1" for the
        // move. They are checked at the end.
        if (task != FileTask::remove) operation.targets = {card + "/" + std::to_string(int(task))};
        const FileOperationResult result = runFileOperation(operation);
        EXPECT_EQ(readTextFile(photo).valueOr({}), "only one") << int(task);
        EXPECT_EQ(folderExists(jail + "/etc"), task == FileTask::copy) << "the rest goes";
        // A copy may read the mounted folder, so it has no failures to check. Moving and deleting
        // must leave it, with one failure that names it.
        if (task == FileTask::copy) continue;
        ASSERT_EQ(result.failures.size(), 1u);
        EXPECT_EQ(result.failures[0].file, twin);
        EXPECT_EQ(result.failures[0].error.code, EXDEV);
    }
    // The home folder is also mounted inside the jail, so this would copy the copy.
    const std::string copy = std::string(testRootHome) + "/copy";
    ASSERT_TRUE(createFolders(jail + "/etc"));
    // The copy lies within what is being copied. That one folder is refused, while the other files
    // of the home folder still arrive.
    const FileOperationResult copied = runFileOperation({FileTask::copy, {jail}, {copy}});
    ASSERT_EQ(copied.failures.size(), 1u);
    EXPECT_EQ(copied.failures[0].error.code, ELOOP);
    EXPECT_TRUE(fileExists(copy + "/home/only.jpg"));

    const std::string locked = std::string(testRootHome) + "/locked";
    ASSERT_TRUE(createFolders(locked + "/years/2025") && replaceFile(locked + "/years/a.jpg", "a"));
    // Without write permission on the outer folder, "years" itself can't be deleted. The only
    // failure must name that folder.
    ASSERT_EQ(chmod(locked.c_str(), 0555), 0);
    const FileOperationResult result = runFileOperation({FileTask::remove, {locked + "/years"}, {}});
    ASSERT_EQ(result.failures.size(), 1u);
    EXPECT_EQ(result.failures[0].file, locked + "/years") << "it is named, and not what was in it";
    ASSERT_EQ(chmod(locked.c_str(), 0755), 0);

    // Now HOME has the path inside the jail, and the folder to be deleted contains the home folder
    // by its other path. It must be recognised even so.
    setenv("HOME", twin.c_str(), 1); // with the two paths exchanged
    (void)runFileOperation({FileTask::remove, {path::parent(testRootHome)}, {}});
    EXPECT_EQ(readTextFile(photo).valueOr({}), "only one");
    EXPECT_TRUE(fileExists(card + "/0/home/only.jpg"));
    // The move has brought the ordinary file, but nothing from the mounted folder.
    EXPECT_TRUE(fileExists(card + "/1/etc/a") && !folderExists(card + "/1/home"));
}

// The trash in the home folder is on the same device, but rename() doesn't work between two mounts.
TEST(Mounts, OfTheSameDiskHaveATrashOfTheirOwn) {
    if (!isInTestRoot()) return;
    // Once directly at the top of the mount and once in a folder below it.
    for (const std::string& place : {std::string(testRootTwin), testRootTwin + std::string("/inside")}) {
        const std::string photo = place + "/a.jpg";
        ASSERT_TRUE(createFolders(place) && replaceFile(photo, "only one"));
        const auto thrown = moveToTrash(photo);
        ASSERT_TRUE(thrown) << thrown.error().text;
        EXPECT_FALSE(fileExists(photo));
        // Searching by the stored path must find the note, and with it the way back to the second
        // mount.
        const auto found = findInTrash(thrown->stored);
        ASSERT_TRUE(found);
        EXPECT_EQ(found->original, photo);
        EXPECT_TRUE(restoreFromTrash(*found));
        EXPECT_EQ(readTextFile(photo).valueOr({}), "only one");
    }
}

// The same file can be reached by two paths, which must not be taken for two files.
TEST_F(FileOperations, MovingAFileOntoItselfByAnotherRoadLosesNothing) {
    write("photos/a.jpg", "only one");
    write("photos/deep/b.jpg", "another");
    ASSERT_EQ(symlink("photos", at("link").c_str()), 0);
    ASSERT_TRUE(createFolder(at("second")));
    // The mounts are visible only to this process, and making them private keeps them from
    // spreading to the system. Without the rights for this, just the road through the link is
    // tested.
    const bool mounts = unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                        mount(at("photos").c_str(), at("second").c_str(), nullptr, MS_BIND, nullptr) == 0;
    const auto replace = answering(Collision::replace);
    const std::string before = treeText(at("photos"));
    std::vector<std::string> roads{"link"};
    if (mounts) roads.push_back("second");
    // Here the files have another device number, as on a server that is mounted twice.
    for (const char* name : {"server", "none", "work"})
        ASSERT_TRUE(createFolder(at(name)));
    // The pictures are the writable layer, so a change made through the mount reaches the same
    // files, although they appear to be on another device.
    const std::string layers = "lowerdir=" + at("none") + ",upperdir=" + at("photos") + ",workdir=" + at("work");
    const bool hasServer = mounts && mount("none", at("server").c_str(), "overlay", 0, layers.c_str()) == 0;
    if (hasServer) roads.push_back("server");
    for (const std::string& road : roads)
        for (const char* name : {"/a.jpg", "/deep"}) {
            // Source and target are one file by two paths. With the answer "replace", a careless
            // deletion of either would destroy the only one. Both directions are tried, with a
            // file and with a folder.
            const std::string source = std::string("photos") + name, target = road + name;
            EXPECT_TRUE(run(FileTask::move, source, target, replace).complete()) << target;
            EXPECT_TRUE(run(FileTask::move, target, source, replace).complete()) << target;
            EXPECT_EQ(treeText(at("photos")), before) << target;
        }
    // Copies a folder into itself through the other device, so that neither the path nor the
    // device number reveals it.
    for (const char* inside : {"server/deep/deep", "server/deep/photos"}) {
        if (!hasServer) break;
        const auto copied = run(FileTask::copy, path::fileName(inside) == "deep" ? "photos/deep" : "photos", inside);
        ASSERT_EQ(copied.failures.size(), 1u) << inside;
        EXPECT_EQ(copied.failures[0].error.code, ELOOP) << inside;
    }
    // The test folder can't be deleted while something is mounted in it.
    ASSERT_EQ(hasServer ? umount(at("server").c_str()) : 0, 0);
    ASSERT_EQ(mounts ? umount(at("second").c_str()) : 0, 0);

    // Hard links look like separate files to the user. After moving one onto the other, a single name remains.
    ASSERT_EQ(link(at("photos/a.jpg").c_str(), at("photos/twin.jpg").c_str()), 0);
    EXPECT_EQ(run(FileTask::move, "photos/a.jpg", "photos/twin.jpg").skipped, 1u);
    EXPECT_TRUE(run(FileTask::move, "photos/a.jpg", "photos/twin.jpg", replace).complete());
    EXPECT_FALSE(fileExists(at("photos/a.jpg")));
    EXPECT_EQ(read("photos/twin.jpg"), "only one");
    // Gives the file a second name again. The next two paths are one and the same name, so a link
    // count of 2 isn't enough to conclude that one of them may go.
    ASSERT_EQ(link(at("photos/twin.jpg").c_str(), at("elsewhere.jpg").c_str()), 0);
    EXPECT_TRUE(run(FileTask::move, "link/twin.jpg", "photos/twin.jpg", replace).complete());
    EXPECT_EQ(read("photos/twin.jpg"), "only one");
}

TEST_F(FileOperations, PrivateFilesStayPrivateWhileTheyAreCopied) {
    write("secret.jpg", std::string(3 << 20, 's'));
    ASSERT_EQ(chmod(at("secret.jpg").c_str(), 0600), 0);
    ASSERT_TRUE(createFolder(at("copies")));
    std::set<std::string> modes;
    FileOperationClient client;
    // Looks at the permissions each time progress is reported, to catch a moment at which others
    // could read the copy.
    client.progress = [&](const FileProgress&) {
        modes.insert(output("find '" + at("copies") + "' -type f -printf %m"));
        return true;
    };
    EXPECT_TRUE(run(FileTask::copy, "secret.jpg", "copies/secret.jpg", client).complete());
    // The final file is added with the line break that stat prints, hence the two forms of 600
    // below.
    modes.insert(output("stat -c %a '" + at("copies/secret.jpg") + "'"));
    // On many volumes, the file has no name until it is complete.
    EXPECT_THAT(modes, testing::IsSubsetOf({"", "600", "600\n"}));

    // The desktop shows all files of a phone as private. Those of an SFTP server have permissions of their own.
    ASSERT_TRUE(createFolder(at("family")));
    // The folder is shared by a group: new entries inherit the group, and with the umask 002 its
    // members may write.
    ASSERT_EQ(chmod(at("family").c_str(), 02775), 0);
    const mode_t before = umask(002);
    // For the phone, the copies get the usual permissions of the shared folder, 2775 and 664. For
    // the server, the private ones are kept, 2700 and 600.
    for (const auto& [mount, expected] :
         {std::pair("mtp:host=Phone", "2775\n664\n"), {"sftp:host=home", "2700\n600\n"}}) {
        const std::string trip = std::string("gvfs/") + mount + "/trip", copy = std::string("family/") + mount;
        write(trip + "/a.jpg", "picture");
        // Takes all rights from the group and others, so that both sources look private.
        output("chmod -R go-rwx '" + at(trip) + "'");
        EXPECT_TRUE(run(FileTask::copy, trip, copy).complete());
        EXPECT_EQ(output("stat -c %a '" + at(copy) + "' '" + at(copy + "/a.jpg") + "'"), expected);
    }
    // The umask belongs to the process, not to the test.
    umask(before);
}

TEST_F(FileOperations, FailuresAreToldAndTheRestGoesOn) {
    if (geteuid() != 0) GTEST_SKIP() << "needs a second user";
    (void)configFolder(); // the first call creates the folder
    makeTree("tree");
    ASSERT_EQ(chown(folder.path.c_str(), 65534, 65534), 0);
    // The folder "inside" can't be changed by its owner either, so the picture in it can't be
    // deleted.
    output("chown -hR 65534 '" + folder.path + "'; chmod 500 '" + at("tree/inside") + "'");
    ASSERT_EQ(seteuid(65534), 0); // root may write to any folder
    std::vector<int> codes;
    FileOperationClient client;
    client.failed = [&](const Error& error) {
        codes.push_back(error.code);
        // The first failure is tried again and fails in the same way, so the client is asked twice
        // about one file before it gives up.
        return codes.size() == 1 ? Failure::retry : Failure::skip;
    };
    auto removed = run(FileTask::remove, "tree", "", client);
    // Still as the other user, who has no right to remove a program of the system.
    auto thrown = moveToTrash("/usr/bin/env");
    // Back before the first check, because the commands below need the rights again.
    ASSERT_EQ(seteuid(0), 0);
    EXPECT_EQ(codes, (std::vector{EACCES, EACCES})); // reported for the file only, not for the folders above it
    // Of all the files, just the protected one is left; the others went in spite of the failure.
    EXPECT_EQ(output("cd '" + folder.path + "' && find . -type f | wc -l"), "1\n");
    EXPECT_FALSE(thrown);
    EXPECT_TRUE(fileExists("/usr/bin/env"));
}

TEST_F(FileOperations, AStoppedMoveLeavesTheFolderWhole) {
    OtherVolume other;
    // Five files of 2 MB, each filled with its own digit.
    for (int file = 0; file < 5; ++file)
        write("tree/" + std::to_string(file), std::string(2 << 20, char('0' + file)));
    const std::string before = treeText(at("tree"));
    FileOperationClient client;
    // Cancels at 5 MB, in the middle of the third file: two copies are complete by then.
    client.progress = [](const FileProgress& progress) { return progress.bytes < (5u << 20); };
    const auto result = run(FileTask::move, "tree", other.path + "/part", client);
    // No original may be deleted before everything has arrived, so nothing counts as moved.
    EXPECT_TRUE(result.stopped && result.moved.empty());
    EXPECT_EQ(treeText(at("tree")), before);
    EXPECT_FALSE(fileExists(other.path + "/part")) << "it would look complete";
    // The name tells the user that the folder is only a part.
    EXPECT_EQ(result.brought[0].to, other.path + "/(incomplete) part");
    EXPECT_EQ(listFolder(result.brought[0].to).valueOr({}).size(), 2u) << "nothing is left of the third file";

    // Files that were selected themselves stay, too: who has cancelled deletes the copies.
    FileOperation files{FileTask::move, {}, {}};
    for (int file = 0; file < 5; ++file)
        files.sources.push_back(at("tree/" + std::to_string(file)));
    files.targets = targetsInFolder(files.sources, other.path);
    // The two complete copies are reported, so that the caller knows them, and the originals are
    // all there.
    EXPECT_EQ(runFileOperation(files, client).brought.size(), 2u);
    EXPECT_EQ(treeText(at("tree")), before);
    // Otherwise the next run would meet taken names.
    for (const char* copy : {"/0", "/1"})
        ASSERT_TRUE(deleteFile(other.path + copy));

    // Stops when the count reaches the total. All files are then copied, but their originals must
    // not have been deleted yet.
    client.progress = [](const FileProgress& now) { // cancels while the disk still writes
        return now.files == 0 || now.files < now.allFiles;
    };
    EXPECT_TRUE(run(FileTask::move, "tree", other.path + "/all", client).moved.empty());
    EXPECT_TRUE(runFileOperation(files, client).moved.empty());
    EXPECT_EQ(treeText(at("tree")), before);
}

TEST_F(FileOperations, WhatChangesMeanwhileIsntLost) {
    OtherVolume other;
    for (const char* name : {"from/a.jpg", "from/a.jpg.exif", "from/a.wav", "from/b.jpg", "from/b.wav", "from/c.jpg",
                             "from/d.jpg", "from/e.jpg", "from/e.wav"})
        write(name, "old");
    // Keeps the file open for writing during the whole operation, which must be noticed as EBUSY
    // even though the content doesn't change.
    std::ofstream paused(at("from/e.jpg"), std::ios::app); // writes on when the files have been moved
    FileOperationClient client;
    // Each picture is changed at another moment: "c" before its copy is in place, "a" and "d" when
    // theirs are there but the originals haven't been deleted. Only "b" is left alone.
    client.progress = [&](const FileProgress&) { // another program changes the file while the question is shown
        if (!fileExists(other.path + "/to/c.jpg")) write("from/c.jpg", "edited later");
        if (fileExists(other.path + "/to/a.jpg")) write("from/a.jpg", "edited too late");
        if (fileExists(other.path + "/to/d.jpg")) // written in place, unlike the others
            std::fstream(at("from/d.jpg"), std::ios::in | std::ios::out | std::ios::ate) << ", edited";
        return true;
    };
    const auto result = run(FileTask::move, "from", other.path + "/to", client);
    EXPECT_TRUE(result.firstError);
    std::vector<std::string> told;
    // Other failures, such as that of the folder that isn't empty, may be reported too and aren't
    // compared.
    for (const FileFailure& failure : result.failures)
        if (failure.error.code == ESTALE || failure.error.code == EBUSY) told.push_back(path::fileName(failure.file));
    EXPECT_THAT(told, testing::UnorderedElementsAre("a.jpg", "c.jpg", "d.jpg", "e.jpg"));
    EXPECT_EQ(read("from/c.jpg"), "edited later");
    EXPECT_FALSE(fileExists(other.path + "/to/c.jpg")) << "its copy may lack a part";
    EXPECT_EQ(read("from/a.jpg"), "edited too late");
    EXPECT_THAT(read("from/d.jpg"), testing::StartsWith("old, edited"));
    EXPECT_EQ(read("from/a.wav") + read("from/a.jpg.exif"), "oldold") << "the picture that stays keeps them";
    // The untouched picture goes with its sound, so one changed file doesn't hold up the others.
    EXPECT_FALSE(fileExists(at("from/b.jpg")) || fileExists(at("from/b.wav")));
    paused << " and new" << std::flush;
    // What the other program wrote after the operation is in the original, together with the sound
    // that stayed beside it.
    EXPECT_EQ(read("from/e.jpg") + read("from/e.wav"), "old and newold");
    EXPECT_FALSE(fileExists(other.path + "/to/e.jpg"));

    const std::string target = other.path + "/e.jpg"; // an older photograph
    for (const Collision answer : {Collision::replace, Collision::keepBoth}) {
        ASSERT_TRUE(replaceFile(target, "older"));
        const FileOperation move{FileTask::move, {at("from/e.jpg")}, {target}};
        client = answering(answer);
        // At the first failure the other program finishes its work, and the answer is to try
        // again. A second failure would be skipped, and the operation wouldn't be complete.
        client.failed = [&, isFirst = true](const Error& error) mutable {
            EXPECT_EQ(error.code, EBUSY);
            // While the question is open, the older photograph must be untouched and no unfinished
            // file may lie beside it.
            EXPECT_EQ(readTextFile(target).valueOr(""), "older");
            EXPECT_EQ(listFolder(other.path).valueOr({}).size(), 2u) << "nothing beside it and the folder";
            if (!std::exchange(isFirst, false)) return Failure::skip;
            paused << "!";
            paused.close();
            return Failure::retry;
        };
        EXPECT_TRUE(runFileOperation(move, client).complete()) << "the other program had finished";
        const std::string now = answer == Collision::replace ? target : other.path + "/e (1).jpg";
        // Contains the last character, so the second attempt has read the file anew.
        EXPECT_EQ(readTextFile(now).valueOr(""), "old and new!");
        EXPECT_FALSE(fileExists(at("from/e.jpg")));
        // Prepares the next round, and leaves the file open once more for the end of this test.
        write("from/e.jpg", "old and new");
        paused.open(at("from/e.jpg"), std::ios::app);
    }

    // Before the last copy has arrived, the first one is deleted, or another computer's photograph takes its place.
    FileOperation files{FileTask::move, {at("from/1.jpg"), at("from/1.jpg.exif"), at("from/2.jpg")}, {}};
    files.targets = targetsInFolder(files.sources, other.path);
    client = {};
    for (const bool isReplaced : {false, true}) {
        for (const std::string& source : files.sources)
            write(source, "picture");
        client.progress = [&](const FileProgress& now) {
            // The third file is being copied, so the first has arrived but its original still
            // exists.
            if (now.current == files.sources[2])
                (void)(isReplaced ? replaceFile(files.targets[0], "their picture") : deleteFile(files.targets[0]));
            return true;
        };
        const auto lacksOne = runFileOperation(files, client);
        ASSERT_EQ(lacksOne.failures.size(), 1u);
        // The failure must not claim that a copy exists, as the one at the target is gone or is
        // somebody else's.
        EXPECT_FALSE(lacksOne.failures[0].hasArrived) << "users would delete the original themselves";
        // The first picture is missing from the list, so it begins with the second source.
        EXPECT_EQ(lacksOne.brought[0].from, files.sources[1]) << "texts would follow it";
        // The picture keeps its texts at the source, while the other picture has left.
        EXPECT_EQ(read("from/1.jpg") + read("from/1.jpg.exif") + read("from/2.jpg"), "picturepicture-");
        for (const std::string& target : files.targets)
            (void)deleteFile(target);
    }

    // A program that synchronises folders replaces the original by an equal file.
    files = {FileTask::move, {at("from/3.jpg"), at("from/4.jpg")}, {other.path + "/3.jpg", other.path + "/4.jpg"}};
    for (const std::string& source : files.sources)
        write(source, "picture");
    client.progress = [&](const FileProgress& now) {
        // The new file has the same content and time, but it is another file. The one called
        // "equal" also marks that this has happened, so it isn't repeated.
        if (now.current == files.sources[1] && !fileExists(at("from/equal")))
            output("cd '" + at("from") + "' && cp -p 3.jpg equal && cp -p equal new && mv new 3.jpg");
        return true;
    };
    EXPECT_EQ(runFileOperation(files, client).failures.size(), 1u) << "it stays, which must be told";
    EXPECT_EQ(read("from/3.jpg"), "picture");

    // The file is still open for writing. If its last change is recent, the copy is refused and
    // leaves nothing; if that was long ago, the copy is made.
    for (const bool hasPausedForLong : {false, true}) { // as databases do
        if (hasPausedForLong) (void)setFileTimes(at("from/e.jpg"), FILETIME{130'000'000'000'000'000});
        EXPECT_EQ(run(FileTask::copy, "from/e.jpg", "copy.jpg").complete(), hasPausedForLong);
        EXPECT_EQ(fileExists(at("copy.jpg")), hasPausedForLong);
    }
}

TEST_F(FileOperations, AStoppedCopyLeavesNothingUntold) {
    FileOperation copy{FileTask::copy, {}, {}};
    for (int file = 0; file < 300; ++file) {
        write("from/" + std::to_string(file), "picture");
        copy.sources.push_back(at("from/" + std::to_string(file)));
    }
    ASSERT_TRUE(createFolder(at("to")));
    copy.targets = targetsInFolder(copy.sources, at("to"));
    FileOperationClient client;
    // Cancels after ten of 300 files. More may have been copied by then, so the test doesn't
    // expect an exact number.
    client.progress = [](const FileProgress& progress) { return progress.files < 10; };
    const auto result = runFileOperation(copy, client);
    EXPECT_TRUE(result.stopped);
    EXPECT_LT(result.brought.size(), 300u);
    std::set<std::string> made;
    for (const MovedFile& file : result.brought)
        made.insert(file.to);
    // As many files in the folder as were reported: whoever wants to delete the copies will find
    // them all in the result.
    EXPECT_EQ(made.size(), listFolder(at("to")).valueOr({}).size());
}

TEST_F(FileOperations, AFullDiskKeepsTheOldFiles) {
    // A small disk in a mount namespace of this process, which disappears with it.
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    ASSERT_TRUE(createFolder(at("disk")));
    // The disk holds 2 MB, less than the picture of 3 MB that is to replace the old one.
    ASSERT_EQ(mount("none", at("disk").c_str(), "tmpfs", 0, "size=2m"), 0);
    write("new.jpg", std::string(3 << 20, 'n'));
    write("small.jpg", "small");
    write("disk/new.jpg", "old");
    for (FileTask task : {FileTask::copy, FileTask::move}) {
        // The user has agreed to replace the file, but the old one may go only when the new one is
        // complete.
        auto result = run(task, "new.jpg", "disk/new.jpg", answering(Collision::replace));
        ASSERT_TRUE(result.firstError);
        EXPECT_EQ(result.firstError->code, ENOSPC);
        EXPECT_EQ(read("disk/new.jpg"), "old");
        // The command also lists hidden files, so no unfinished copy may be left under any name.
        EXPECT_EQ(output("ls -A '" + at("disk") + "'"), "new.jpg\n");
        EXPECT_TRUE(fileExists(at("new.jpg")));
    }
    for (const char* name : {"trip/a.wav", "trip/a.jpg.exif"})
        write(name, "small");
    // Only the picture is too large. Its sound and texts would fit, but without it they would be
    // useless on the disk.
    write("trip/a.jpg", std::string(3 << 20, 'n'));
    EXPECT_FALSE(run(FileTask::move, "trip", "disk/trip").complete());
    EXPECT_EQ(output("ls -A '" + at("trip") + "' '" + at("disk/trip") + "' | grep ^a"), "a.jpg\na.jpg.exif\na.wav\n")
        << "sounds and texts stay with a picture that has no room";
    // Throws if the folder has contents, so this also checks that it is empty.
    std::filesystem::remove(at("disk/trip"));
    EXPECT_TRUE(run(FileTask::move, "small.jpg", "disk/small.jpg").complete());
    // Disks that are mounted in a folder aren't copied or deleted with it.
    for (const std::string& top : {at("disk"), folder.path})
        EXPECT_FALSE(run(FileTask::remove, top, "").complete());
    EXPECT_EQ(read("disk/new.jpg") + read("disk/small.jpg"), "oldsmall");
    // From here on the disk can be read only, so saving must fail for that reason.
    ASSERT_EQ(mount("none", at("disk").c_str(), nullptr, MS_REMOUNT | MS_RDONLY, nullptr), 0);
    const auto saved = replaceFile(at("disk/new.jpg"), "new");
    ASSERT_FALSE(saved);
    EXPECT_EQ(saved.error().code, EROFS) << "the disk is to blame, not the user's rights";
    ASSERT_EQ(umount(at("disk").c_str()), 0);
}

TEST_F(FileOperations, CopiesFromACdCanBeChanged) {
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    write("cd/trip/a.jpg", "picture");
    output("chmod -R a-w '" + at("cd") + "'");
    // Mounts the folder onto itself, so that it can be made read-only below without touching the
    // rest of the disk.
    ASSERT_EQ(mount(at("cd").c_str(), at("cd").c_str(), nullptr, MS_BIND, nullptr), 0);
    // Copies the folder and gives the permissions of the copy and of the file in it.
    const auto modesOf = [&](const std::string& copy) {
        EXPECT_TRUE(run(FileTask::copy, "cd/trip", copy).complete());
        return output("stat -c %a '" + at(copy) + "' '" + at(copy + "/a.jpg") + "'");
    };
    // The source is still writable as a disk, so the missing permissions were somebody's decision
    // and are kept.
    EXPECT_EQ(modesOf("from a disk"), "555\n444\n") << "the user has protected them";
    ASSERT_EQ(mount("none", at("cd").c_str(), nullptr, MS_BIND | MS_REMOUNT | MS_RDONLY, nullptr), 0);
    // On a read-only disk, they say nothing about the files. The copies can be written by their
    // owner again.
    EXPECT_EQ(modesOf("from a CD"), "755\n644\n");
    ASSERT_EQ(umount(at("cd").c_str()), 0);
}

TEST_F(FileOperations, WhatWentToADiskThatWasTakenOutStaysAtHome) {
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    ASSERT_TRUE(createFolder(at("disk")) && createFolder(at("second disk")));
    write("a.jpg", "picture");
    write("trip/b.jpg", "picture");
    FileOperationClient client;
    // With the picture, the folder and the file in it, the count reaches 3 when everything is
    // copied. The disk vanishes at that moment, even if files on it are still open.
    client.progress = [&](const FileProgress& progress) { // the trip counts as two
        if (progress.files == 3) umount2(at("disk").c_str(), MNT_DETACH);
        return true;
    };
    // Fails the test if it is ever called: with the disk gone, trying again or skipping makes no
    // sense.
    client.failed = [](const Error&) { return ADD_FAILURE() << "there is nothing to decide", Failure::skip; };
    for (const FileTask task : {FileTask::copy, FileTask::move})
        for (const char* other : {"disk", "second disk"}) {
            ASSERT_EQ(mount("none", at("disk").c_str(), "tmpfs", 0, "size=2m"), 0);
            ASSERT_EQ(mount("none", at("second disk").c_str(), "tmpfs", 0, "size=2m"), 0);
            const std::vector<std::string> targets{at("disk/a.jpg"), at(other) + "/trip"};
            const auto result = runFileOperation({task, {at("a.jpg"), at("trip")}, targets}, client);
            ASSERT_EQ(result.failures.size(), 2u) << "nobody knows which copies are whole";
            EXPECT_EQ(result.failures[0].file, at("a.jpg"));
            EXPECT_FALSE(result.failures[0].hasArrived) << "its copy may be broken";
            EXPECT_EQ(result.failures[0].error.code, ENODEV) << "only the disk is gone, not the original";
            // Both originals are there after a move as well, because a copy on the lost disk can't
            // be relied upon.
            EXPECT_EQ(read("a.jpg") + read("trip/b.jpg"), "picturepicture");
            umount2(at("second disk").c_str(), MNT_DETACH);
        }

    // The card with the originals is taken out before they are deleted.
    ASSERT_EQ(mount("none", at("disk").c_str(), "tmpfs", 0, "size=2m"), 0);
    // Now the disk is the source. The folder and its two pictures also make 3, so it vanishes
    // after the copying.
    write("disk/trip/a.jpg", "picture");
    write("disk/trip/b.jpg", "picture");
    client.failed = {};
    const auto left = run(FileTask::move, "disk/trip", "from the card", client);
    EXPECT_TRUE(left.moved.empty());
    ASSERT_EQ(left.failures.size(), 2u);
    // The copies at home are good, unlike before; only the originals couldn't be deleted.
    EXPECT_TRUE(left.failures[0].hasArrived);
    EXPECT_EQ(left.failures[0].error.code, ENODEV);

    // After a loose connection, the disk comes back without what it hadn't written yet.
    write("tree/a.jpg", "picture");
    write("tree/b.jpg", "picture");
    for (const FileTask task : {FileTask::copy, FileTask::move}) {
        ASSERT_EQ(mount("none", at("disk").c_str(), "tmpfs", 0, "size=2m"), 0);
        client.progress = [&, isLoose = true](const FileProgress& progress) mutable {
            // Waits for the folder and its first picture, then replaces the disk by an empty one
            // with a folder of the same name, and does so just once.
            if (progress.files < 2 || !std::exchange(isLoose, false)) return true;
            umount2(at("disk").c_str(), MNT_DETACH);
            return mount("none", at("disk").c_str(), "tmpfs", 0, "size=2m") == 0 && createFolder(at("disk/tree"));
        };
        EXPECT_EQ(run(task, "tree", "disk/tree", client).failures.size(), 1u);
        // Only the picture that was copied after the change is on the disk; the earlier one is
        // reported as a failure.
        EXPECT_EQ(listFolder(at("disk/tree")).valueOr({}).size(), 1u);
        // Even the picture that did arrive keeps its original when its folder isn't complete.
        EXPECT_EQ(listFolder(at("tree")).valueOr({}).size(), 2u);
        umount2(at("disk").c_str(), MNT_DETACH);
    }
}

TEST_F(FileOperations, TrashGivesBackWhatItGot) {
    OtherVolume other;
    ASSERT_EQ(symlink(other.path.c_str(), at("pictures").c_str()), 0);
    // The third place is the other volume again, reached through a link.
    for (const std::string& place : {folder.path, other.path, at("pictures")}) {
        std::vector<TrashedFile> thrown;
        // The same path is deleted twice, with the contents "0" and "1", so the trash must store
        // two files of one name.
        for (int times = 0; times < 2; ++times) {
            ASSERT_TRUE(replaceFile(place + "/100% sk\xE1la.jpg", std::to_string(times)));
            FileOperation operation{FileTask::trash, {place + "/100% sk\xE1la.jpg"}, {}};
            auto result = runFileOperation(operation);
            ASSERT_TRUE(result.complete()) << result.firstError->text;
            thrown.push_back(result.trashed[0]);
            EXPECT_FALSE(fileExists(place + "/100% sk\xE1la.jpg"));
        }
        EXPECT_NE(thrown[0].stored, thrown[1].stored);
        EXPECT_TRUE(isInTrash(thrown[0].stored)) << "and so it is shown";
        std::string note = readTextFile(thrown[0].note).valueOr({});
        // The path is written with percent signs: "%" becomes "%25", the space "%20" and the
        // single byte "%E1", although that isn't valid UTF-8.
        EXPECT_NE(note.find("/100%25%20sk%E1la.jpg\nDeletionDate=20"), note.npos) << note;
        // Otherwise, the path is relative to the top of the volume.
        EXPECT_EQ(note.find("\nPath=/") != note.npos, place == folder.path) << note;

        // Looking it up by its stored path must give the same data as the deletion itself.
        auto found = findInTrash(thrown[1].stored);
        ASSERT_TRUE(found);
        EXPECT_EQ(found->original, thrown[1].original);
        EXPECT_EQ(found->note, thrown[1].note);
        ASSERT_TRUE(restoreFromTrash(thrown[0]));
        EXPECT_EQ(readTextFile(thrown[0].original).valueOr({}), "0");
        // A refused restoration must leave the file in the trash, since it is restored below.
        EXPECT_FALSE(restoreFromTrash(thrown[1])); // the name is taken
        std::filesystem::remove(thrown[0].original);
        EXPECT_TRUE(restoreFromTrash(thrown[1]));
        // With the file back in its place, the note would list something that isn't in the trash.
        EXPECT_FALSE(fileExists(thrown[1].note));
    }
    emptyCan();
}

TEST_F(FileOperations, DisksWhereNewFoldersBelongToSomebodyElseHaveNoTrash) {
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    ASSERT_TRUE(createFolder(at("disk")));
    ASSERT_EQ(mount("none", at("disk").c_str(), "tmpfs", 0, "size=2m,mode=777"), 0);
    // The other user must be able to reach the disk through this folder.
    ASSERT_EQ(chmod(folder.path.c_str(), 0755), 0);
    write("disk/a.jpg", "picture");
    // Changes only the effective user. New folders then belong to that one, while the real user is
    // still the administrator, which imitates such a disk.
    ASSERT_EQ(seteuid(65534), 0);
    const bool isOffered = hasTrashFor(at("disk/a.jpg"));
    ASSERT_EQ(seteuid(0), 0);
    EXPECT_FALSE(isOffered) << "it would refuse the file";
    // The check may try to make a folder, but it must not leave one behind.
    EXPECT_EQ(output("ls -A '" + at("disk") + "'"), "a.jpg\n");
    // For the administrator, the owner of new folders is right, so the same disk does have a
    // trash.
    EXPECT_TRUE(hasTrashFor(at("disk/a.jpg")));
    ASSERT_EQ(umount(at("disk").c_str()), 0);
}

TEST_F(FileOperations, PuttingBackStopsBetweenPicturesNotBeforeTheirTexts) {
    FileOperation back{FileTask::putBack, {}, {}};
    for (const char* name : {"a.jpg", "a.jpg.exif", "b.jpg"}) {
        write(name, "file");
        const auto thrown = moveToTrash(at(name));
        ASSERT_TRUE(thrown);
        // The texts aren't among the sources. They must come along because they belong to the
        // picture.
        if (path::hasExtension(name, ".jpg")) back.sources.push_back(thrown->stored);
    }
    FileOperationClient client;
    // Cancels as soon as the first picture is back. Its texts are still missing at that moment and
    // must follow nevertheless.
    client.progress = [&](const FileProgress& progress) { return progress.files == 0 && !fileExists(at("a.jpg")); };
    EXPECT_TRUE(runFileOperation(back, client).stopped);
    EXPECT_TRUE(fileExists(at("a.jpg")) && fileExists(at("a.jpg.exif")));
    EXPECT_FALSE(fileExists(at("b.jpg")));
    // One of the sources has already left the trash, which isn't counted as an error.
    EXPECT_TRUE(runFileOperation(back).complete()); // the first one isn't there any more
    EXPECT_TRUE(fileExists(at("b.jpg")));

    // A photograph was deleted before its folder, which must return first.
    back.sources.clear();
    write("trip/c.jpg", "file");
    write("trip/d.jpg", "file");
    // The order is that of the deletions, so the picture is the first source. Restored first, it
    // would create the folder "trip" anew and take the name from the one in the trash.
    for (const char* name : {"trip/c.jpg", "trip"})
        back.sources.push_back(moveToTrash(at(name)).valueOr({}).stored);
    EXPECT_TRUE(runFileOperation(back).complete());
    EXPECT_TRUE(fileExists(at("trip/c.jpg")) && fileExists(at("trip/d.jpg")));
}

TEST_F(FileOperations, TheTrashShowsWhatOtherDisksThrewAwayAndKeepsNothingTwice) {
    const OtherVolume other;
    // The places where the files should appear: those from home directly in the trash, the others
    // in a folder for their disk.
    const ItemIdList trash({ItemKind::Trash, {}}), disk({ItemKind::Volume, "/dev/shm"});
    for (const std::string& place : {folder.path, other.path}) {
        ASSERT_TRUE(replaceFile(place + "/a.jpg", "picture"));
        const auto thrown = moveToTrash(place + "/a.jpg");
        ASSERT_TRUE(thrown);
        EXPECT_TRUE(isInTrash(thrown->stored));
        // The folder that holds the deleted files isn't itself a deleted file.
        EXPECT_FALSE(isInTrash(path::parent(thrown->stored)));
        EXPECT_EQ(SHGetPathFromIDList(*SHParseDisplayName(thrown->stored)), thrown->stored);
        EXPECT_EQ(SHParseDisplayName(thrown->stored)->parent(), place == folder.path ? trash : trash + disk);

        // If files are deleted from the trash or moved by hand, desktops must not list them any longer.
        SHFILEOPSTRUCT call{nullptr, FO_DELETE, {thrown->stored}, {}};
        // All three flags for silence are needed, so that no window is opened. What is in the
        // trash already is deleted for good, in spite of the flag for undoing.
        call.fFlags = FOF_ALLOWUNDO | FOF_SILENT | FOF_NOCONFIRMATION | FOF_NOERRORUI;
        if (place == other.path) {
            call.wFunc = FO_MOVE;
            // The target is a folder, since there is no flag for separate paths.
            call.pTo = {folder.path};
        }
        EXPECT_EQ(SHFileOperation(&call), 0);
        EXPECT_TRUE(call.trashed.empty());
        // The note must go along with the file, in one case by deletion and in the other by a
        // move.
        EXPECT_FALSE(fileExists(thrown->stored) || fileExists(thrown->note));
    }
    const auto items = (*openShellFolder(trash))->EnumObjects(SHCONTF_FOLDERS);
    const auto shown =
        std::ranges::find(*items, "/dev/shm/.Trash-" + std::to_string(getuid()) + "/files", &ShellItem::path);
    ASSERT_NE(shown, items->end());
    // Named after the top folder of its disk, because the path within the trash would tell the
    // user nothing.
    EXPECT_EQ(shown->name, "shm");
    EXPECT_TRUE(openShellFolder(trash + shown->id));
    emptyCan();
}

// The trash has the files of all folders side by side. Only the notes tell which sound or text belongs to a picture.
TEST_F(FileOperations, TheTrashKnowsWhatLayBesideEachFile) {
    std::map<std::string, TrashedFile> thrown;
    // Two folders with equal names, a sound with capitals in its extension, and one whose number
    // only begins in the same way.
    for (const char* name : {"a/1.jpg", "b/1.jpg", "a/1.wav", "b/1.WAV", "b/1.jpg.exif", "b/1.tif", "b/10.wav"}) {
        write(name, name);
        const auto file = moveToTrash(at(name));
        ASSERT_TRUE(file);
        thrown.emplace(name, *file);
    }
    // Gives the original paths of the companions without the test folder.
    const auto beside = [&](const std::string& picture) {
        std::vector<std::string> files;
        for (const TrashedFile& file : ThrownNames().sideFiles(thrown.at(picture)))
            files.push_back(file.original.substr(folder.path.size() + 1));
        return files;
    };
    // The sound from the other folder has almost the same name, but it must not be taken.
    EXPECT_THAT(beside("a/1.jpg"), testing::ElementsAre("a/1.wav"));
    write("b/1.jpg.exif", "of another picture that was replaced later");
    ASSERT_TRUE(putAside(at("b/1.jpg.exif")));
    // Two texts with the same original path are in the trash now, but just one of them is
    // returned.
    EXPECT_THAT(beside("b/1.jpg"), testing::UnorderedElementsAre("b/1.WAV", "b/1.jpg.exif"));

    // The sound can have any name, which only the picture itself contains.
    setSoundNameReader([](const std::string&, const std::string&) { return std::optional<std::string>("10.WAV"); });
    // The name from the picture has other capitals than the file, and is found all the same.
    EXPECT_THAT(beside("b/1.tif"), testing::ElementsAre("b/10.wav"));
    setSoundNameReader([](const std::string&, const std::string&) { return std::optional<std::string>(); });
    EXPECT_THAT(beside("a/1.jpg"), testing::IsEmpty()) << "it holds its sound itself";
    setSoundNameReader(nullptr);

    // The sound belongs to an older picture that had the same name.
    TrashedFile later = thrown.at("a/1.jpg");
    // The picture is deleted long after the sound with this date, so the two weren't beside each
    // other any more.
    later.date = "2999-01-01T00:00:00";
    EXPECT_TRUE(ThrownNames().sideFiles(later).empty());

    // A file that was renamed in the trash can still be restored.
    const TrashedFile& file = thrown.at("b/1.jpg");
    const std::string renamed = path::join(path::parent(file.stored), "beach.jpg");
    EXPECT_TRUE(run(FileTask::move, file.stored, renamed).complete());
    // The old note has gone, and the search by the new path finds one that still knows the
    // original place.
    EXPECT_FALSE(fileExists(file.note));
    const auto found = findInTrash(renamed);
    ASSERT_TRUE(found);
    ASSERT_TRUE(restoreFromTrash(*found));
    EXPECT_EQ(read("b/1.jpg"), "b/1.jpg");
}

// Random steps must have the same result as the system's own programs.
TEST_F(FileOperations, AgreeWithOtherProgramsOnRandomSteps) {
    // A fixed start makes each run take the same steps, so a failure can be repeated.
    std::mt19937 random(7);
    // Few names make it likely that a step meets an existing file or a folder. Among them are a
    // space, a quote, a byte that isn't valid UTF-8 and a hidden file.
    const std::vector<std::string> names = {"a", "b", "c d", "e'f", "g\xE1", ".h"};
    // Gives a path with one to three parts.
    auto name = [&] {
        std::string result = names[random() % names.size()];
        for (int depth = int(random() % 3); depth > 0; --depth)
            result += "/" + names[random() % names.size()];
        return result;
    };
    // A quote can't stand within single quotes, so the text is closed, an escaped quote is added,
    // and it is opened again: "e'f" becomes 'e'\''f'.
    auto quoted = [](const std::string& text) {
        std::string result = "'";
        for (char c : text)
            result += c == '\'' ? "'\\''" : std::string(1, c);
        return result + "'";
    };
    ASSERT_TRUE(createFolders(at("ours")));
    ASSERT_TRUE(createFolders(at("theirs")));
    for (int step = 0; step < 150; ++step) {
        const std::string from = name(), to = name(), ours = at("ours/"),
                          theirs = "cd " + quoted(at("theirs")) + " && ";
        switch (random() % 5) {
        // Two of five cases create files, so that the later steps find something to work on.
        case 0:
        case 1:
            if (createFolders(path::parent(ours + from)) && !fileInfo(ours + from)) write("ours/" + from, from);
            // The prefix "./" gives even a single name a parent folder.
            output(theirs + "mkdir -p " + quoted(path::parent("./" + from)) + " && test ! -e " + quoted(from) +
                   " && printf %s " + quoted(from) + " > " + quoted(from));
            break;
        case 2:
            // The result isn't checked. Many steps name a missing file, and then both sides have
            // to leave everything as it is.
            run(FileTask::remove, "ours/" + from, "");
            output(theirs + "rm -r " + quoted(from));
            break;
        case 3:
            // Without a client, taken names are skipped, which the test for existence imitates for
            // the other program. The option -T keeps it from putting the source into an existing
            // folder.
            run(FileTask::copy, "ours/" + from, "ours/" + to);
            if (!path::isWithin(to, from)) // otherwise cp would never end
                output(theirs + "test ! -e " + quoted(to) + " && cp -aT " + quoted(from) + " " + quoted(to));
            break;
        case 4:
            run(FileTask::move, "ours/" + from, "ours/" + to);
            output(theirs + "test ! -e " + quoted(to) + " && mv -T " + quoted(from) + " " + quoted(to));
            break;
        }
        // Compared after every step, so the message names the very step at which the two trees
        // begin to differ. An empty output means equal names and contents.
        ASSERT_EQ(output("diff -r " + quoted(at("ours")) + " " + quoted(at("theirs"))), "")
            << "step " << step << ": " << from << " to " << to;
    }
}
