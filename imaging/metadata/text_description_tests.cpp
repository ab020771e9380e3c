/*
 * Checks the readable description of an image by writing Exif tags and reading them back. The
 * first test stores them in a JPEG file and compares texts, dates and exposure, then replaces some
 * tags and compares again. The second takes the data from a separate file beside a bitmap, and the
 * last expects the dialog functions to return 0 when their library is absent.
 */
#include "imaging/metadata/text_description.h"

#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/imaging_dialogs.h"
#include "imaging/metadata/test_photograph.h"
#include "platform/base/time.h"

namespace {
using Entry = ExifTagEntry;

TEST(TextDescription, TellsWhatTheCameraAndItsOwnerWrote) {
    const Photograph photo;
    const std::unique_ptr<CImageExifData> exif(KxlCreateExifSection(0, 1));
    // Stores the present tags in the photo and reads them back, so that a second call sees what
    // was changed in `exif` in between.
    const auto describe = [&] {
        EXPECT_EQ(KxlExifJPGUpdateData(photo.path.c_str(), exif.get(), 0, 0), 1);
        KblImageTextDescription found;
        int text = 0, camera = 0, audio = 0;
        EXPECT_EQ(KblDetectImageExtensions(photo.path.c_str(), &text, &camera, &audio, &found), 1);
        EXPECT_EQ(text, 1);
        EXPECT_EQ(camera, 1);
        EXPECT_EQ(audio, 0);
        return found;
    };
    exif->SetImageTag(Entry::text(270, "A lake"));
    exif->SetImageTag(Entry::text(315, "  "));
    // The zero byte separates photographer and editor. The explicit length is needed because the
    // literal would otherwise end there.
    exif->SetImageTag(Entry::text(33432, std::string_view("Anna\0Ben", 8)));
    exif->SetExifTag(Entry::bytes(37510, std::string_view("ASCII\0\0\0Calm\r\nKeywords: water;sun", 33)));
    exif->SetExifTag(Entry::text(36867, "2004:07:15 13:05:59"));
    exif->SetExifTag(Entry::text(37521, "25"));
    exif->SetExifTag(Entry::fraction(33434, 10, 1250));
    exif->SetExifTag(Entry::fraction(37378, 4, 1));
    // The aperture is given twice. 37378 is logarithmic: 4 means 2 to the power of 4/2, which is
    // f/4. It wins over this 2.8, which counts only after 37378 has been removed.
    exif->SetExifTag(Entry::fraction(33437, 28, 10));
    exif->SetExifTag(Entry::number(34855, ExifType::shortNumber, 400));
    // 0x19 is 11001 in binary. Its three lowest bits are 001, hence the 1 expected below.
    exif->SetExifTag(Entry::number(37385, ExifType::shortNumber, 0x19));
    const KblImageTextDescription first = describe();
    EXPECT_EQ(first.description + "|" + first.artist + "|" + first.copyright + "|" + first.copyrightEditor,
              "A lake||Anna|Ben");
    EXPECT_EQ(first.comment + "|" + first.keywords, "Calm|water;sun");
    EXPECT_EQ(first.dateTaken, "Thursday, July 15, 2004 1:05:59 PM");
    const SYSTEMTIME taken = FileTimeToSystemTime(FileTimeToLocalFileTime(first.timeTaken));
    EXPECT_EQ(taken.wHour * 100 + taken.wMinute, 1305);
    EXPECT_EQ(taken.wMilliseconds, 250);
    EXPECT_EQ(first.timeDigitized.ticks, 0u);
    // 10/1250 is reduced to 1/125, which gives 1000 + 125.
    EXPECT_EQ(first.exposureNumerator * 1000 + first.exposureDenominator, 1125);
    EXPECT_EQ(first.fNumber, 4);
    EXPECT_EQ(first.isoSpeed, 400);
    EXPECT_EQ(first.flash, 1);

    exif->RemoveExifTag(33434);
    exif->RemoveExifTag(37378);
    // Logarithmic too: 2 to the power of -7 is 1/128 s.
    exif->SetExifTag(Entry::fraction(37377, 7, 1));
    const KblImageTextDescription second = describe();
    EXPECT_EQ(second.exposureDenominator, 128);
    EXPECT_EQ(second.fNumber, 2.8);
}

TEST(TextDescription, LooksBesideOtherFormats) {
    const Photograph photo;
    const std::string path = photo.folder.path + "/a.bmp";
    EXPECT_EQ(KblDetectImageExtensions(path.c_str(), nullptr, nullptr, nullptr, nullptr), 0);
    ASSERT_TRUE(replaceFile(path, "BM"));
    EXPECT_EQ(KblDetectImageExtensions(path.c_str(), nullptr, nullptr, nullptr, nullptr), 1);
    CImageExifData exif;
    exif.SetExifTag(Entry::bytes(37510, std::string_view("ASCII\0\0\0Calm", 12)));
    ASSERT_EQ(KxlExifWriteExternFile((path + ".exif").c_str(), &exif), 1);
    // `camera` starts at 1 so that the test notices if it isn't reset.
    int text = 0, camera = 1;
    KblImageTextDescription found;
    ASSERT_EQ(KblDetectImageExtensions(path.c_str(), &text, &camera, nullptr, &found), 1);
    EXPECT_EQ(text, 1);
    EXPECT_EQ(camera, 0);
    EXPECT_EQ(found.comment, "Calm");
    EXPECT_EQ(KblFreeImageTextDescriptionStrings(&found), 1);
    EXPECT_EQ(found.comment, "");
}

TEST(ImagingDialogs, AreAbsentWithoutTheirLibrary) {
    if (fileExists(libraryFolder() + "/libKXLDlgs.so")) GTEST_SKIP() << "it is there";
    EXPECT_EQ(KxlImageProperties(nullptr, 0, nullptr, nullptr, nullptr, 0, 0), 0);
    EXPECT_EQ(KblImageAssignText(nullptr, nullptr, 0, 0, nullptr), 0);
}
} // namespace
