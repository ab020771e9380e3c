/*
 * Checks the detection with small files written to a test folder, and the format lists by count,
 * index and id. Expectations that depend on the player are derived from KMLSupportActiveMovie(),
 * so they hold on systems with and without one.
 */
#include "imaging/core/media_formats.h"

#include <gtest/gtest.h>

#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

TEST(MediaFormats, FilesAreKnownByTheirBeginningAndName) {
    const TestFolder folder;
    // The lengths are passed because the strings contain zeros, at which a plain literal would
    // end.
    const std::string avi("RIFF\0\0\0\0AVI ", 12), wave("RIFF\0\0\0\0WAVE", 12), midi("MThd\0\0\0\6\0\1\0\1", 12);
    const int played = KMLSupportActiveMovie();
    const struct {
        const char* name;
        std::string bytes;
        int format;
    } cases[] = {{"a.wav", avi, 2010},
                 {"b.AVI", wave, 3010},
                 {"c.avi", std::string(12, 'x'), 0},
                 {"d.fli", std::string(12, 'x'), 2020},
                 {"e.fli", "ABC" + std::string(9, 'x'), 0},
                 {"f.fli", std::string(11, 'x'), 0},
                 {"g.mpg", std::string(12, 'x'), played ? 2040 : 0},
                 {"h.txt", midi, 3020},
                 {"i.rmi", std::string(12, 'x'), 3030},
                 {"j.mp2", std::string(12, 'x'), played ? 3090 : 0}};
    for (const auto& each : cases) {
        const std::string path = folder.path + "/" + each.name;
        ASSERT_TRUE(replaceFile(path, each.bytes));
        // Zeroed, so that the checks below also show that nothing is filled in for refused files.
        KmlFileInfo info{};
        EXPECT_EQ(KMLSGetInfoFile(path.c_str(), &info), each.format != 0) << each.name;
        EXPECT_EQ(info.format, each.format) << each.name;
        EXPECT_EQ(info.fileSize, each.format ? 12 : 0) << each.name;
    }
}

TEST(MediaFormats, AreListedWithoutAPlayerToo) {
    KblFormatRecord format;
    EXPECT_EQ(KMLACountImportFormats(), KMLSupportActiveMovie() ? 11 : 3);
    // Index 5 must work even where the count is 3.
    ASSERT_TRUE(KMLAEnumerateExportFormats(5, &format));
    EXPECT_STREQ(format.extension, ".m1v");
    EXPECT_FALSE(KMLAEnumerateExportFormats(11, &format));
    ASSERT_TRUE(KMLGetFormatName(3080, &format));
    EXPECT_STREQ(format.extension, ".aiff");
    // 3000 is looked up among the sounds, but no record has it.
    EXPECT_FALSE(KMLGetFormatName(3000, &format));
}
