/*
 * Checks packages, their list and the copying of folder trees against real files in a test folder.
 * Some tests use archives from the fixtures, copied first because LoadDetails() writes a settings
 * file beside the package; others build a package as a plain folder or change the bytes of an
 * archive. The Packages fixture also sets up the program's texts, from which the entry for all
 * templates comes.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include "photo_browser/base/file_helpers.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/template_list.h"
#include "photo_browser/base/test_program.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
// A relative path, so the tests must be started in the folder that contains photo_browser.
const std::string fixtures = "photo_browser/base/fixtures/";

struct Packages : testing::Test {
    TestProgram program;
    TestFolder folder;
    std::string copyOf(const char* name) {
        EXPECT_TRUE(copyFile(fixtures + name, folder.path + "/" + name));
        return folder.path + "/" + name;
    }
};
} // namespace

TEST_F(Packages, AnArchiveAndItsFolderReadTheSame) {
    // Declared outside the block, because the path is needed after the archive is destroyed and
    // its temporary folder should be gone.
    std::string unpacked;
    {
        CTemplatePackage archive(copyOf("gallery.kht"));
        unpacked = archive.ExtractAll();
        ASSERT_FALSE(unpacked.empty());
        ASSERT_TRUE(CopyFolderTree(unpacked, folder.path + "/plain.kht"));
        // The separator at the end is intended: the constructor has to remove it.
        CTemplatePackage plain(folder.path + "/plain.kht/");
        for (const CTemplatePackage* package : {&archive, &plain}) {
            // The archive has no entries for its folders.
            EXPECT_EQ(package->ReadMember("pages/first/index.html"), "<html>");
            // An empty member exists and has the size 0, unlike a missing one with -1.
            EXPECT_EQ(package->GetMemberSize("empty.txt"), 0);
            EXPECT_EQ(package->GetMemberSize("../outside.txt"), -1);
            EXPECT_EQ(package->GetMemberSize("missing"), -1);
            EXPECT_FALSE(package->ExtractFile("missing", folder.path + "/missing"));
        }
        // A loop of its own, since LoadDetails() changes the package and can't be called through
        // the const pointers above.
        for (CTemplatePackage* package : {&archive, &plain}) {
            package->LoadDetails();
            EXPECT_EQ(package->GetName(), "Simple");
            EXPECT_EQ(package->GetCategories(), (std::vector<std::string>{"Web", "gallery"}));
            EXPECT_EQ(package->GetPreviewImageCount(), 3);
        }
        EXPECT_EQ(archive.ReadMember("main.JS"), "run();");
        EXPECT_TRUE(fileExists(folder.path + "/gallery.ini"));
        // A folder given by the caller isn't deleted with the package.
        EXPECT_EQ(archive.ExtractAll(folder.path + "/mine"), folder.path + "/mine/");
    }
    EXPECT_FALSE(folderExists(unpacked));
    EXPECT_TRUE(fileExists(folder.path + "/mine/pages/first/index.html"));
}

// The program may have been installed by the administrator.
TEST_F(Packages, ChoicesAreKeptWhereTheFolderIsClosed) {
    // The settings file keeps the name of the package's folder, here "Closed", below the user's
    // own folder.
    const std::string closed = folder.path + "/Closed", own = GetAppDataFolder() + "Closed/gallery.ini";
    ASSERT_TRUE(CreatePath(closed) && copyFile(fixtures + "gallery.kht", closed + "/gallery.kht"));
    // Another user must be able to pass through these folders when the test gives up the rights of
    // root below.
    for (const std::string& above : {folder.path, path::parent(userDataFolder())})
        std::filesystem::permissions(above, std::filesystem::perms(0755));
    std::filesystem::permissions(closed, std::filesystem::perms(0555));
    const bool isRoot = geteuid() == 0; // who may write everywhere
    // Root could write to the closed folder in spite of its permissions, so the constructor, which
    // chooses the place of the settings file, has to run as an ordinary user.
    ASSERT_TRUE(!isRoot || seteuid(65534) == 0);
    CTemplatePackage package(closed + "/gallery.kht");
    // LoadDetails() gets the old rights back. It still uses the place chosen by the constructor.
    ASSERT_TRUE(!isRoot || seteuid(0) == 0);
    package.LoadDetails();
    EXPECT_EQ(package.GetName(), "Simple");
    EXPECT_EQ(package.GetSettingsFile(), own);
    EXPECT_TRUE(fileExists(own));
    // Without write permission, the content of the folder couldn't be deleted after the test.
    std::filesystem::permissions(closed, std::filesystem::perms(0755));
}

TEST_F(Packages, DamageIsAFailureAndNoShorterFile) {
    CTemplatePackage package(copyOf("damaged.kht"));
    EXPECT_EQ(package.ReadMember("main.js"), "");
    // The content is compared with the expected size before the target is written, so not even an
    // empty file may appear.
    EXPECT_FALSE(package.ExtractFile("main.js", folder.path + "/main.js"));
    EXPECT_FALSE(fileExists(folder.path + "/main.js"));
    EXPECT_EQ(package.ExtractAll(), "");
    // The constructor accepts a package that doesn't exist; only the access to a member fails.
    EXPECT_EQ(CTemplatePackage(fixtures + "gone.kht").GetMemberSize("main.js"), -1);
}

TEST_F(Packages, NobodysDiskIsFilled) {
    std::string archive = readTextFile(fixtures + "gallery.kht").valueOr("");
    // These bytes start each entry in the central directory of a ZIP file. The unpacked size
    // follows at offset 24 with the lowest byte first, so the new value is 0x18000000, or
    // 402,653,184.
    const std::string_view entry = "PK\1\2";
    constexpr size_t sizePlace = 24;
    size_t at = archive.find(entry);
    while ((at = archive.find(entry, at + 1)) != archive.npos) // skips the first entry, which stays intact
        archive.replace(at + sizePlace, 4, std::string_view("\0\0\0\x18", 4)); // 400 MB
    ASSERT_TRUE(replaceFile(folder.path + "/large.kht", archive));
    CTemplatePackage package(folder.path + "/large.kht");
    // The size is reported as the directory states it, although the real content is empty.
    EXPECT_GT(package.GetMemberSize("empty.txt"), 400'000'000);
    // Three changed entries already make 1,207,959,552 bytes, more than the 1,073,741,824 allowed
    // for a package.
    EXPECT_EQ(package.ExtractAll(folder.path + "/unpacked"), "");
    // The refusal must come before the target folder is created.
    EXPECT_FALSE(folderExists(folder.path + "/unpacked"));
}

// A downloaded package could contain links to private files of the user.
TEST_F(Packages, LinksAreNoMembers) {
    const std::string package = folder.path + "/linked.kht", secret = folder.path + "/private.txt";
    ASSERT_TRUE(CreatePath(package));
    ASSERT_TRUE(SaveTextFile(package + "/main.js", "run();"));
    ASSERT_TRUE(SaveTextFile(secret, "secret"));
    // Two cases: a member that is a link itself, and below a real file that is reached through a
    // linked folder.
    std::filesystem::create_symlink(secret, package + "/details.ini");
    std::filesystem::create_symlink(folder.path, package + "/above");
    std::filesystem::create_symlink(package, folder.path + "/mine.kht"); // but the user's own link to a package works
    CTemplatePackage linked(folder.path + "/mine.kht");
    for (const char* name : {"details.ini", "above/private.txt"}) {
        EXPECT_EQ(linked.ReadMember(name), "") << name;
        EXPECT_EQ(linked.GetMemberSize(name), -1) << name;
    }
    EXPECT_EQ(linked.ReadMember("main.js"), "run();");
    // Unpacking leaves out both links, so only the one real file arrives.
    const auto unpacked = listFolder(linked.ExtractAll());
    ASSERT_TRUE(unpacked && unpacked->size() == 1);
    EXPECT_EQ(unpacked->front().name, "main.js");
}

TEST_F(Packages, AListKnowsEachCategoryOnce) {
    // The masks exclude c.other, so its category must not appear. "web" and "Web" are one category
    // in the merged list.
    for (const auto& [name, category] : {std::pair{"a.kht", "web;Album"}, {"b.kht", "Web"}, {"c.other", "none"}}) {
        ASSERT_TRUE(CreatePath(folder.path + "/" + name));
        ASSERT_TRUE(SaveTextFile(folder.path + "/" + name + "/details.ini",
                                 std::string("[general]\r\ncategory=") + category + "\r\n"));
    }
    CTemplateList list;
    list.Fill(folder.path, "*.kht");
    ASSERT_EQ(list.packages.size(), 2u);
    // The spelling "web" wins because a.kht is read before b.kht. The last entry stands outside
    // the alphabetical order.
    EXPECT_EQ(list.categories, (std::vector<std::string>{"Album", "web", "All templates"}));
    EXPECT_TRUE(list.packages[0]->MatchesCategory("All templates"));
    EXPECT_FALSE(list.packages[1]->MatchesCategory("Album"));
}

// Most templates are older than UTF-8. The user's choices in the same file are in UTF-8.
TEST_F(Packages, OldOnesAreReadInTheirCodePage) {
    ASSERT_TRUE(CreatePath(folder.path + "/old.kht"));
    // The literal is split after the second \xE9 because the following "c" is a hexadecimal digit
    // and would become part of the escape.
    ASSERT_TRUE(SaveTextFile(folder.path + "/old.kht/details.ini", "[general]\r\nname=Caf\xE9\r\ncategory=D\xE9"
                                                                   "cor;Web\r\n[default]\r\ncTitle=\"Ž\"\r\n"));
    CTemplatePackage package(folder.path + "/old.kht");
    package.LoadDetails();
    EXPECT_EQ(package.GetName(), "Café");
    EXPECT_EQ(package.GetCategories(), (std::vector<std::string>{"Décor", "Web"}));
}

TEST_F(Packages, TreesAreCopiedAndDeletedWithoutFollowingLinks) {
    const std::string tree = folder.path + "/tree", copy = folder.path + "/copy";
    ASSERT_TRUE(CreatePath(tree + "/inner"));
    ASSERT_TRUE(SaveTextFile(tree + "/inner/note.txt", "new"));
    // The target already has a folder and a file of the same names: the file is to be replaced,
    // while other.txt has no counterpart and stays.
    ASSERT_TRUE(CreatePath(copy + "/inner"));
    ASSERT_TRUE(SaveTextFile(copy + "/inner/note.txt", "old"));
    ASSERT_TRUE(SaveTextFile(copy + "/other.txt", "stays"));
    EXPECT_TRUE(CopyFolderTree(tree, copy));
    EXPECT_EQ(LoadTextFile(copy + "/inner/note.txt"), "new");
    EXPECT_EQ(LoadTextFile(copy + "/other.txt"), "stays");

    // The last file can't be copied: the new files before it are deleted again, and existing ones stay.
    const std::string failed = folder.path + "/failed";
    // A folder with the name of a file makes the copying of z.txt fail.
    ASSERT_TRUE(CreatePath(failed + "/z.txt"));
    ASSERT_TRUE(CreatePath(tree + "/inner/deeper"));
    ASSERT_TRUE(SaveTextFile(tree + "/a.txt", "new"));
    ASSERT_TRUE(SaveTextFile(tree + "/z.txt", "new"));
    EXPECT_FALSE(CopyFolderTree(tree, failed));
    // Only the z.txt folder from before is left; neither a.txt nor the inner folder remains.
    EXPECT_EQ(listFolder(failed)->size(), 1u);
    EXPECT_TRUE(folderExists(failed + "/z.txt"));

    // Cancelled when there is no further file.
    std::stop_source cancelled;
    // The copied folder is empty, so the stop must be noticed without a file to copy.
    cancelled.request_stop();
    EXPECT_FALSE(CopyFolderTree(tree + "/inner/deeper", folder.path + "/cancelled", cancelled.get_token()));
    EXPECT_FALSE(folderExists(folder.path + "/cancelled"));

    // The link leads to the other tree, whose files must survive when this one is deleted.
    std::filesystem::create_symlink(copy, tree + "/link");
    // A target inside the source would be copied into itself without end.
    EXPECT_FALSE(CopyFolderTree(tree, tree + "/inner/again"));
    EXPECT_FALSE(CopyFolderTree(copy, tree + "/link/inner")); // the same through a link
    // A file already has this name, so no folder can be created there.
    EXPECT_FALSE(CreatePath(copy + "/other.txt"));
    DeleteFolderTree(tree);
    EXPECT_FALSE(folderExists(tree));
    EXPECT_EQ(LoadTextFile(copy + "/other.txt"), "stays");
}
