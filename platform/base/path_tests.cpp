/*
 * Checks the path functions with tables of texts and with real files in a temporary folder. The
 * text cases need nothing on disk. The case with the current folder changes state shared by the
 * whole process and puts it back at the end.
 */
#include "platform/base/path.h"

#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
TEST(Path, TakesPathsApart) {
    struct {
        const char *path, *parent, *name, *extension;
    } cases[] = {
        {"/home/a.b/photo.tar.gz", "/home/a.b", "photo.tar.gz", ".gz"},
        {"/home/a.b/photo", "/home/a.b", "photo", ""},
        {"/photo.JPG", "/", "photo.JPG", ".JPG"},
        {"/", "/", "", ""},
        {"photo.", "", "photo.", "."},
        {"/home//x/", "/home", "x", ""},
        {"/home/.profile", "/home", ".profile", ""},
        {"", "", "", ""},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(path::parent(row.path), row.parent) << row.path;
        EXPECT_EQ(path::fileName(row.path), row.name) << row.path;
        EXPECT_EQ(path::extension(row.path), row.extension) << row.path;
        // Name and extension must add up to the file name, so nothing is lost or doubled between
        // baseName() and extension().
        EXPECT_EQ(path::baseName(row.path) + row.extension, row.name) << row.path;
    }
    EXPECT_EQ(path::withExtension("/a.b/c", ".png"), "/a.b/c.png");
    EXPECT_EQ(path::withExtension("/a.b/c.jpg", ""), "/a.b/c");
    EXPECT_EQ(path::join("/a/", "b"), "/a/b");
    EXPECT_EQ(path::join("/", "b"), "/b");
    EXPECT_EQ(path::join("/a", "/b"), "/b");
    // 255 bytes is the longest name allowed. One more letter makes the second path too long,
    // although the path as a whole is short.
    const std::string name(255, 'a');
    EXPECT_FALSE(path::isTooLong("/" + name + "/" + name));
    EXPECT_TRUE(path::isTooLong("/" + name + "a/b"));
    std::string deep;
    // Each piece has 8 bytes, so 512 of them make exactly 4096. That leaves no room for the final
    // zero, while 4095 bytes still fit.
    while (deep.size() < 4096)
        deep += "/abcdefg";
    EXPECT_TRUE(path::isTooLong(deep)) << "with its zero";
    EXPECT_FALSE(path::isTooLong(deep.substr(1)));
    EXPECT_TRUE(path::isRoot("//") && !path::isRoot("") && !path::isRoot("/a"));
}

TEST(Path, ResolvesNamesFromTheSuitesFolder) {
    std::string before = path::currentFolder();
    path::setCurrentFolder("/a/b/");
    EXPECT_EQ(path::normalized("../c/./d//e"), "/a/c/d/e");
    EXPECT_EQ(path::normalized("/../../x/.."), "/");
    // A relative folder is resolved from the one chosen before, so ".." leads from "/a/b" to "/a".
    // Neither has to exist.
    path::setCurrentFolder("..");
    EXPECT_EQ(path::currentFolder(), "/a");
    path::setCurrentFolder(before);
}

// The letter U+00C9 takes two bytes but counts as one for "?". The last two rows hold invalid
// bytes: different ones don't match each other, but "?" accepts any of them.
TEST(Path, MatchesMasks) {
    struct {
        const char *name, *masks;
        bool matches;
    } cases[] = {
        {"DSC1.JPG", "*.jpg", true},
        {"noext", "*.*", true},
        {"a.jpeg", "*.jpg", false},
        {"a.png", "*.jpg; *.png", true},
        {"a\u00c9b", "a?b", true},
        {"ab", "a?b", false},
        {"aXbXc", "a*b*c", true},
        {"abcabd", "*abd", true},
        {"a", "", false},
        {"", "*", true},
        {"x\xFFy", "x\xFEy", false},
        {"x\xFFy", "X?Y", true},
    };
    for (const auto& row : cases)
        EXPECT_EQ(path::matches(row.name, row.masks), row.matches) << row.name << " " << row.masks;
}

TEST(Path, FindsSideFilesAndSameFiles) {
    TestFolder folder;
    std::string photo = path::join(folder.path, "PHOTO.jpg"), sound = path::join(folder.path, "Photo.WAV");
    ASSERT_TRUE(replaceFile(photo, "x") && replaceFile(sound, "x"));
    // No entry is called "PHOTO.wav", so this passes only through the search that ignores case.
    EXPECT_EQ(path::findBeside(photo, ".wav"), sound);
    EXPECT_EQ(path::findBeside(photo, ".txt"), "");
    EXPECT_TRUE(path::sameFile(photo, path::join(folder.path, "./PHOTO.jpg")));
    EXPECT_FALSE(path::sameFile(photo, sound));
    const std::string link = path::join(folder.path, "link"), twin = path::join(folder.path, "twin.jpg");
    // The link leads to the folder that contains it, so the photo can be reached by two different
    // paths.
    ASSERT_EQ(symlink(".", link.c_str()), 0);
    // A hard link shares the identity of the photo, so only the name can tell the two entries
    // apart. The "::" is needed because the string hides the function.
    ASSERT_EQ(::link(photo.c_str(), twin.c_str()), 0);
    EXPECT_TRUE(path::sameEntry(photo, path::join(link, "PHOTO.jpg")));
    EXPECT_FALSE(path::sameEntry(photo, twin)) << "one file with two names";
    // Neither "not" nor "there" exists, so the test folder itself decides.
    EXPECT_TRUE(path::sameVolume(photo, path::join(folder.path, "not/there")));
}
} // namespace
