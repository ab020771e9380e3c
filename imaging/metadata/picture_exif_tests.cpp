// Writes texts to every kind of picture file and reads them with other programs.
#include "imaging/metadata/picture_exif.h"

#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/test_commands.h"
#include "imaging/metadata/test_photograph.h"
#include "platform/base/path.h"

namespace {
using Entry = ExifTagEntry;

// The value starts with an eight-byte character code, whose null needs the explicit length 8. The
// text follows as UTF-16 in the machine's own byte order, two bytes for each unit, so "Žlutý kůň"
// with its 9 units makes 8 + 18 = 26 bytes.
Entry comment(std::u16string_view text) {
    std::string bytes("UNICODE\0", 8);
    bytes.append(reinterpret_cast<const char*>(text.data()), text.size() * 2);
    return Entry::bytes(37510, bytes);
}

// Opens the file anew on each call, so a second call works on what the first one has written. An
// error of Open() is passed on, so a test sees a file that can't be read and a failed Write() in
// the same way.
Result<void> describe(const std::string& path, const std::string& title) {
    Result<KblPictureExif> exif = KblPictureExif::Open(path);
    if (!exif) return exif.error();
    exif->SetImageTag(Entry::text(270, title));
    exif->SetImageTag(Entry::text(33432, std::string_view(" \0Bo", 4)));
    exif->SetExifTag(comment(u"Žlutý kůň"));
    return exif->Write();
}

struct PictureExif : testing::Test {
    std::string make(const std::string& name, const std::string& options) const {
        const std::string path = folder.path + "/" + name;
        // A successful convert prints nothing. Its error messages are redirected into the compared
        // output, so they appear in the failure.
        EXPECT_EQ(outputOf("convert -size 40x30 -density 72 -units PixelsPerInch gradient: " + options + " " + path +
                           " 2>&1"),
                  "");
        return path;
    }
    const TestFolder folder;
};

TEST_F(PictureExif, IsWrittenWhereTheFormatKeepsIt) {
    const struct {
        const char *name, *options, *home;
    } cases[] = {
        {"new.jpg", "", ""},         {"little.tif", "-depth 16", ""}, {"big.tif", "-define tiff:endian=msb", ""},
        {"beside.png", "", ".exif"}, {"beside.bmp", "", ".exif"},
    };
    for (const auto& [name, options, home] : cases) {
        // The signature and depth of the pixels are taken before the first title is written. The
        // two variables are initialised in this order, so the file already exists when identify
        // runs.
        const std::string path = make(name, options), pixels = outputOf("identify -format '%# %z' " + path);
        // The value first grows beyond its old place and then shrinks again, so both directions
        // are tested on the same file.
        for (const char* title : {"Short", "A title that needs more room than the one before", "End"})
            ASSERT_TRUE(describe(path, title)) << name;
        // Where `home` is empty, this is the picture itself; for PNG and BMP it is the file beside
        // it.
        EXPECT_EQ(outputOf("exiftool -s3 -ImageDescription -EXIF:UserComment " + path + home), "End\nŽlutý kůň\n");
        EXPECT_EQ(outputOf("identify -quiet -format '%# %z' " + path), pixels) << name;
        const std::string bytes = readTextFile(path + home).valueOr({});
        EXPECT_EQ(bytes.find("needs more room"), bytes.npos) << "what was replaced is gone from " << name;
        const auto read = KblPictureExif::Open(path);
        ASSERT_TRUE(read && read->Get()) << name;
        EXPECT_EQ(CImageExifData::FormatTagDisplayValue(read->Get()->FindImageTag(33432)).extra, "Bo");
        // The remaining programs check the structure of the picture file, which contains the data
        // only if `home` is empty.
        if (*home) continue;
        EXPECT_EQ(outputOf("exiftool -s3 -validate -warning " + path), "OK\n") << name;
        EXPECT_EQ(outputOf("exiv2 -Pv -K Exif.Image.ImageDescription " + path), "End\n") << name;
    }
}

TEST_F(PictureExif, FurtherPagesKeepTheirTexts) {
    const std::string path = folder.path + "/pages.tif";
    outputOf("convert -size 40x30 -depth 16 gradient: gradient:red-blue " + path);
    outputOf("exiftool -q -overwrite_original -IFD0:ImageDescription=One -IFD1:ImageDescription=Two -IFD1:Artist=Her " +
             path);
    // Everything that exiftool tells about the second page except its title, which is compared
    // separately below. The artist is among it, so a lost or damaged directory would be noticed.
    const std::string rest = "exiftool -a -G1 -s -x ImageDescription -x FileModifyDate -x FileSize -IFD1:all " + path;
    const std::string before = outputOf(rest), pixels = outputOf("identify -format '%# %z ' " + path);
    // If this were empty, the comparison after writing would succeed without proving anything.
    ASSERT_NE(before, "");
    ASSERT_TRUE(describe(path, "Something else, which is longer"));
    EXPECT_EQ(outputOf(rest), before);
    EXPECT_EQ(outputOf("exiftool -s3 -a -ImageDescription " + path), "Something else, which is longer\nTwo\n");
    EXPECT_EQ(outputOf("identify -quiet -format '%# %z ' " + path), pixels);
}

// Another computer may give the files of a folder new numbers while a title is being typed.
TEST_F(PictureExif, ATitleIsNotWrittenToAnotherPhotographOfTheSameName) {
    for (const char* name : {"a.jpg", "a.tif"}) {
        const std::string path = make(name, "-depth 8"), away = folder.path + "/away", own = " " + path;
        outputOf("exiftool -q -overwrite_original -DateTimeOriginal='2024:05:01 10:00:00'" + own);
        Result<KblPictureExif> exif = KblPictureExif::Open(path);
        ASSERT_TRUE(exif);
        exif->SetImageTag(Entry::text(270, "Lake"));
        // The photograph is moved away, and a copy with a time seven minutes later takes its name.
        // The opened object still remembers 10:00:00, so Write() has to refuse.
        outputOf("mv" + own + " " + away + " && cp " + away + own +
                 " && exiftool -q -overwrite_original -DateTimeOriginal='2024:05:01 10:07:00'" + own);
        const std::string other = readTextFile(path).valueOr({});
        const Result<void> written = exif->Write();
        ASSERT_FALSE(written) << name;
        EXPECT_EQ(written.error().code, ESTALE) << name;
        EXPECT_TRUE(readTextFile(path).valueOr({}) == other) << name;

        // The right photograph is back under its name. The title wasn't set again, so this
        // succeeds only if the failed Write() has kept the change.
        outputOf("mv " + away + own);
        EXPECT_TRUE(exif->Write()) << name;
        // Two dates are needed: after 09:00:00 has been written, the object must remember that
        // date as the one in the file. If it still remembered 10:00:00, the second Write() would
        // fail as if the photograph had been exchanged.
        for (const char* time : {"2024:05:01 09:00:00", "2024:05:01 08:00:00"}) {
            exif->SetExifTag(Entry::text(36867, time));
            EXPECT_TRUE(exif->Write()) << "this program has changed the date";
        }
        EXPECT_EQ(outputOf("exiftool -s3 -ImageDescription -DateTimeOriginal" + own), "Lake\n2024:05:01 08:00:00\n");
    }
}

TEST_F(PictureExif, UnreadableDataAreNeverReplaced) {
    const Photograph photo;
    // A big-endian TIFF header whose first directory should be at 0x4000 = 16384, although the
    // data end after the 8 bytes of the header.
    const std::string block(std::string_view("Exif\0\0MM\0\x2A\0\0\x40\0", 14));
    photo.put(withSegments(written(jpegFormat, photo.picture.get()), {segment(0xE1, block)}));
    const std::string png = make("a.png", ""), side = png + ".exif", cut = make("cut.tif", "");
    ASSERT_TRUE(replaceFile(side, "Something else"));
    const std::string tiff = readTextFile(cut).valueOr({});
    ASSERT_TRUE(replaceFile(cut, tiff.substr(0, tiff.size() / 2)));
    // These are a damaged segment, a damaged file beside a picture, a truncated TIFF file and a
    // file that doesn't exist. The last one reads as empty before and after.
    for (const std::string& path : {photo.path, png, cut, folder.path + "/missing.jpg"}) {
        const std::string before = readTextFile(path).valueOr({});
        EXPECT_FALSE(describe(path, "New")) << path;
        EXPECT_TRUE(readTextFile(path).valueOr({}) == before) << path;
    }
    // The loop compares the PNG file itself, so the file beside it needs its own check.
    EXPECT_EQ(readTextFile(side).valueOr({}), "Something else");
}

// A segment of a JPEG file can contain 64 kB.
TEST_F(PictureExif, TooMuchTextLeavesTheFile) {
    const Photograph photo;
    // The lengths from 3000 to 3039 add up to 120,780 characters, almost twice what a segment can
    // hold. The loop therefore succeeds only if the gaps are used again or removed.
    for (int i = 0; i < 40; ++i) // each text is longer than the previous one, so it leaves a gap
        ASSERT_TRUE(describe(photo.path, std::string(size_t(3000 + i), 'a')));
    EXPECT_EQ(outputOf("exiftool -s3 -n -Orientation -ISO -Make " + photo.path), "6\n400\nMaker\n");
    const std::string thumbnail = outputOf("exiftool -b -ThumbnailImage " + photo.path + " | md5sum");
    // The temporary photograph exists until the whole comparison has been evaluated, so its file
    // is still there when exiftool reads it.
    EXPECT_EQ(thumbnail, outputOf("exiftool -b -ThumbnailImage " + Photograph().path + " | md5sum"));

    const Bytes before = photo.bytes();
    // The text alone would fit into a segment of 65,535 bytes, but not together with the thumbnail
    // and the other tags.
    EXPECT_FALSE(describe(photo.path, std::string(64000, 'x')));
    EXPECT_TRUE(photo.bytes() == before);
}
} // namespace
