/*
 * Checks how KblConvertRename expands patterns in braces into a file name. The first test takes
 * its texts from a path and covers ranges of characters, malformed patterns and the limit of the
 * length. The second writes Exif tags and file times to a temporary photograph and expects them in
 * the names. Both call through Renaming, which holds the options that stay the same between calls.
 */
#include "imaging/batch/batch_steps.h"
#include "imaging/core/errors.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/test_photograph.h"
#include "platform/base/time.h"

namespace {
struct Renaming {
    std::string path;
    int digits = 4;
    bool useFileTime = false;
    std::string original; // the file that the picture was converted from

    // Turns a null result into "(nothing)", so that it differs from an empty name, and copies the
    // text before deleting it.
    std::string operator()(const char* name, const char* extension = "") const {
        const char* const source = original.empty() ? nullptr : original.c_str();
        char* text = KblConvertRename(path.c_str(), name, extension, 7, digits, useFileTime, source);
        const std::string result = text ? text : "(nothing)";
        KblDelete(text);
        return result;
    }
};
} // namespace

TEST(BatchRename, Patterns) {
    const Renaming rename{"/photos/žluťák.JPG"};
    // Characters count from 1, both ends included, and by letters rather than bytes: {N2-3} of
    // žluťák is "lu" although ž takes two bytes. An unknown letter ends its braces, so {CXN} gives
    // 0007 without the name.
    const struct {
        const char *name, *extension, *result;
    } cases[] = {{"IMG_{C}", "{E}", "IMG_0007.JPG"},
                 {"{N2-3}", "", "lu"},
                 {"{N5-99}", "{E1-2}", "ák.JP"},
                 {"{N9-10}x", "", "x"},
                 {"{N0-1}", "", "ž"},
                 {"{N3}", "", "(nothing)"},
                 {"{N-3}", "", "žluťák"},
                 {"{N1-2C}{EC}", "", "žl0007JPG0007"},
                 {"a}b{X}c{CXN}d", "", "abc0007d"},
                 {"{C", "", "0007"},
                 {"{A}", "jpg", "(nothing)"},
                 {"../{N}", "", ".._žluťák"},
                 {"..", "", "(nothing)"}};
    for (const auto& each : cases)
        EXPECT_EQ(rename(each.name, each.extension), each.result) << each.name;
    // Asks for 2^30 digits. size() counts bytes, not characters.
    const Renaming longest{"a.jpg", 1 << 30};
    EXPECT_EQ(longest("{C}", "jpg").size(), 255u);
}

TEST(BatchRename, DatesAndTextsOfPhotographs) {
    const Photograph photo;
    const std::unique_ptr<CImageExifData> exif(KblGetImageExifData(photo.path.c_str(), nullptr));
    exif->SetExifTag(ExifTagEntry::text(36867, "2003:07:04 14:05:09"));
    exif->SetImageTag(ExifTagEntry::text(315, "../A/B"));
    ASSERT_TRUE(KxlExifJPGUpdateData(photo.path.c_str(), exif.get(), 0, 0));
    Renaming rename{photo.path};
    EXPECT_EQ(rename("{Y}-{M}-{D} {hms}", "jpg"), "2003-07-04 140509.jpg");
    // The date must come from the original here, as the path names another file.
    EXPECT_EQ((Renaming{"/photos/a.png", 4, false, photo.path}("{Y}-{M}-{D}")), "2003-07-04");
    EXPECT_EQ(rename("by {A}"), "by .._A_B");
    EXPECT_EQ(rename("by {AN}{T}"), "by ");

    ASSERT_TRUE(setFileTimes(photo.path, *SystemTimeToFileTime({.wYear = 1999, .wMonth = 5, .wDay = 20, .wHour = 12})));
    // The Exif date of 2003 is still in the photograph, so 199905 shows that the file time takes
    // precedence.
    rename.useFileTime = true;
    EXPECT_EQ(rename("{YM}"), "199905");

    // If the file doesn't contain the time when the picture was taken, its oldest time is used.
    const std::string scan = photo.folder.path + "/scan.png";
    ASSERT_TRUE(replaceFile(scan, "old"));
    ASSERT_TRUE(setFileTimes(scan, *SystemTimeToFileTime({.wYear = 1998, .wMonth = 5, .wDay = 20, .wHour = 12})));
    EXPECT_EQ(Renaming{scan}("{YM}"), "199805");
}
