/*
 * Checks that saving either completes a file or leaves the old one as it was, whether the disk is
 * full, the program dies or the request is refused. It also tests the choice of format and JPEG
 * quality, transparency in formats without alpha, and moving files. The fixture gives every test a
 * new folder and a gradient, and several tests count the files in the folder to find forgotten
 * temporary ones. Some tests change state of the whole process, such as the file size limit, the
 * user or the default quality, and must set it back for the tests after them.
 */
#include "imaging/core/formats.h"
#include "imaging/core/saving.h"

#include <csignal>
#include <filesystem>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include "imaging/core/file_moves.h"
#include "imaging/core/image_info.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/test_images.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
struct Saving : testing::Test {
    // A file that can't be read gives "missing", so comparing with "old" also fails if the file
    // was deleted.
    std::string text() { return readTextFile(path).valueOr("missing"); }
    // Counts only the entries directly in the folder. 1 after a save means that nothing but
    // photo.jpg is left there.
    int files() { return int(std::distance(std::filesystem::directory_iterator(folder.path), {})); }
    int save(HIMAGE image, const tagKxlFormatInfo* info) {
        return KblSaveImageToFile(path.c_str(), image, info, nullptr, nullptr, nullptr);
    }

    // Must stay declared before `path`, which is initialised from it.
    const TestFolder folder;
    // The name ends in .jpg for every format, so the tests tell the written format from the first
    // bytes of the file.
    const std::string path = folder.path + "/photo.jpg";
    const OwnedImage picture = createImage(gradient(600, 400));
};

const int pictureFormats[] = {pcxFormat, tiffFormat, bmpFormat, icoFormat, tgaFormat, jpegFormat, pngFormat, bmiFormat};

// A limit for the size of files makes writing fail in the middle, like on a full disk.
TEST_F(Saving, LeavesTheOldFileWhenTheDiskIsFull) {
    ASSERT_TRUE(File::open(path, FileMode::create)->write("old"));
    // Otherwise, the signal sent on crossing the limit would end the process. When it is ignored,
    // the write fails with an error instead, as on a full disk.
    signal(SIGXFSZ, SIG_IGN);
    const rlimit all{RLIM_INFINITY, RLIM_INFINITY};
    for (int format : pictureFormats)
        for (rlim_t room : {rlim_t(0), rlim_t(3000)}) {
            // With room for 0 bytes, the very first write fails; with 3000, the file is begun and
            // then breaks off. Only the soft limit is lowered, since an unprivileged process
            // couldn't raise the hard one again.
            const rlimit little{room, RLIM_INFINITY};
            setrlimit(RLIMIT_FSIZE, &little);
            EXPECT_EQ(KBLSaveImage(picture.get(), path.c_str(), format, 0, 90, nullptr), 0) << format;
            // The limit applies to all files that the process writes, so it is lifted as soon as
            // the save returns.
            setrlimit(RLIMIT_FSIZE, &all);
            EXPECT_EQ(text(), "old") << format;
        }
    // After 8 formats with 2 limits each, 16 failed saves must not have left a single additional
    // file.
    EXPECT_EQ(files(), 1);
}

TEST_F(Saving, LeavesTheOldFileWhenTheProgramDies) {
    ASSERT_TRUE(File::open(path, FileMode::create)->write("old"));
    for (int format : pictureFormats) {
        // The save runs in a child process, whose yield callback ends it at once, without
        // destructors or exit handlers. Exit code 7 also proves that the callback was reached
        // while saving. The parent then looks at the file that the child left.
        EXPECT_EXIT(KBLSaveImage(picture.get(), path.c_str(), format, 0, 90, [] { _exit(7); }),
                    testing::ExitedWithCode(7), "");
        EXPECT_EQ(text(), "old") << format;
    }
}

// Tests formats that can only be read, and unknown ones.
TEST_F(Saving, RefusesBeforeTouchingAnything) {
    ASSERT_TRUE(File::open(path, FileMode::create)->write("old"));
    for (int format : {0, int(psdFormat), 999})
        EXPECT_EQ(KBLSaveImage(picture.get(), path.c_str(), format, 0, 90, nullptr), 0);
    // The picture was made in memory, so it has no format of a file that could be used when info
    // is null.
    EXPECT_EQ(save(picture.get(), nullptr), 0) << "nothing says what it should be";
    EXPECT_EQ(save(0, nullptr), 0);
    // The missing folder must not be created either; the count below would then be 2.
    EXPECT_EQ(KBLSaveImage(picture.get(), (folder.path + "/no/folder.png").c_str(), pngFormat, 0, 0, nullptr), 0);
    EXPECT_EQ(text(), "old");
    EXPECT_EQ(files(), 1);
}

TEST_F(Saving, LaysTransparentPicturesOverWhiteWhereTheFormatHasNoAlpha) {
    const OwnedImage image = createImage(gradient(16, 16));
    // The alpha image is left as created, which must count as fully transparent. Without the white
    // background, the pixel at 3, 3 would show the gradient's 0xD12F2F.
    WriteLock(image.get())->alphaImage = createImage(16, 16, 8);
    for (const int format : {bmpFormat, jpegFormat}) {
        ASSERT_EQ(KBLSaveImage(image.get(), path.c_str(), format, 0, 90, nullptr), 1);
        const OwnedImage saved(KBLLoadImage(nullptr, path.c_str(), nullptr));
        EXPECT_EQ(colorAt(saved.get(), 3, 3), 0xFFFFFFu) << format;
    }
}

TEST_F(Saving, ChoosesBetweenOwnAndGivenSettings) {
    // preferStored lets a format stored in the image win over the given one. Nothing is stored
    // yet, so this save uses PNG; after KxlSetFormatInfo() below, the same settings produce a JPEG
    // file.
    tagKxlFormatInfo png{.format = pngFormat, .flags = tagKxlFormatInfo::preferStored};
    ASSERT_EQ(save(picture.get(), &png), 1);
    // A PNG file starts with the byte 0x89, followed by these three letters.
    EXPECT_EQ(text().substr(1, 3), "PNG");
    ASSERT_EQ(save(picture.get(), nullptr), 1) << "it remembers what it was saved as";
    EXPECT_EQ(text().substr(1, 3), "PNG");

    tagKxlFormatInfo jpeg{.format = jpegFormat, .quality = 50};
    KxlSetFormatInfo(picture.get(), jpeg);
    ASSERT_EQ(save(picture.get(), &png), 1);
    EXPECT_EQ(text().substr(0, 2), "\xFF\xD8");
}

TEST_F(Saving, UsesTheDefaultQualityForImpossibleOnes) {
    const auto sizeAt = [&](double quality) {
        tagKxlFormatInfo info{.format = jpegFormat, .quality = quality};
        EXPECT_EQ(save(picture.get(), &info), 1);
        return text().size();
    };
    const size_t usual = sizeAt(80);
    // 0, -1 and 150 must all give the size that quality 80 gives, because 80 is the default at
    // this point.
    for (double quality : {0.0, -1.0, 150.0})
        EXPECT_EQ(sizeAt(quality), usual);
    EXPECT_GT(sizeAt(100), usual);
    // The value 101 must be refused. The next call shows that a valid default takes effect, as
    // quality 0 then gives a smaller file.
    EXPECT_EQ(KblSetDefaultJpegQuality(101), 0);
    KblSetDefaultJpegQuality(30);
    EXPECT_LT(sizeAt(0), usual);
    // The default belongs to the whole process, so later tests would otherwise save with quality
    // 30.
    KblSetDefaultJpegQuality(80);
}

TEST_F(Saving, MovesOverAnExistingFile) {
    const std::string other = folder.path + "/new.jpg";
    ASSERT_TRUE(File::open(path, FileMode::create)->write("old"));
    ASSERT_TRUE(File::open(other, FileMode::create)->write("new"));
    // A time in the past, so that a target with a new time of writing would be noticed.
    const FILETIME then{130'000'000'000'000'000};
    ASSERT_TRUE(setFileTimes(other, then));
    EXPECT_EQ(KMoveFile(other.c_str(), path.c_str(), 1), 1);
    EXPECT_EQ(text(), "new");
    EXPECT_EQ(fileInfo(path)->written, then);
    EXPECT_EQ(files(), 1);
    // The first move has taken the source away, so this one must fail without harming the target.
    EXPECT_EQ(KMoveFile(other.c_str(), path.c_str(), 1), 0);
    EXPECT_EQ(text(), "new");
}

TEST_F(Saving, FilesOfOthersAreCopiedOnlyIntoOtherFolders) {
    if (geteuid() != 0) GTEST_SKIP() << "needs a second user";
    const std::string shared = folder.path + "/shared/", own = folder.path + "/own/";
    std::filesystem::create_directory(shared);
    std::filesystem::create_directory(own);
    ASSERT_TRUE(replaceFile(shared + "a.jpg", "picture"));
    ASSERT_TRUE(replaceFile(shared + "c.jpg", "other"));
    // 01777 includes the sticky bit: everyone may create files in `shared`, but only the owner of
    // a file or of the folder may rename or delete it. The other folders have no such restriction.
    for (const std::string& each : {folder.path, own, shared}) // in folders like /tmp, only owners rename files
        ASSERT_EQ(chmod(each.c_str(), each == shared ? 01777 : 0777), 0);
    // From here on, the process acts as a user who owns none of these files. The results are only
    // collected until root is back, so that no check can leave the test as this user.
    ASSERT_EQ(seteuid(65534), 0);
    const Brought renamed = KxlBringFile(shared + "a.jpg", shared + "b.jpg", Existing::keep);
    const Brought replaced = KxlBringFile(shared + "a.jpg", shared + "c.jpg", Existing::replace);
    const Brought taken = KxlBringFile(shared + "a.jpg", own + "a.jpg", Existing::keep);
    ASSERT_EQ(seteuid(0), 0);
    // A copy beside the original, which this user can't remove, would just duplicate the picture.
    // So the call must fail, and b.jpg must not appear.
    EXPECT_EQ(renamed, Brought::No);
    EXPECT_FALSE(fileExists(shared + "b.jpg"));
    EXPECT_EQ(replaced, Brought::No);
    EXPECT_EQ(taken, Brought::Copied);
}
} // namespace
