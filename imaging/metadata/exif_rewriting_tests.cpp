// Checks that data which only cameras and other programs understand are preserved by all functions that rewrite them.
#include <set>

#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/test_commands.h"
#include "imaging/metadata/test_photograph.h"
#include "imaging/metadata/tiff_file.h"
#include "imaging/metadata/transforms.h"
#include "platform/base/bytes.h"
#include "platform/base/time.h"

namespace {
using Entry = ExifTagEntry;
constexpr ExifType longNumber = ExifType::longNumber;

// In the form that cameras write: the maker's note is a directory whose addresses are relative to the whole block.
// `hidden`: the length of the data at its end that the note's tag doesn't include.
Bytes cameraBlock(bool bigEndian, size_t hidden = 0) {
    // Addresses count from the TIFF header. The first directory (at 8) and the camera directory
    // (at 100, 30 bytes long) both end well before 600, so the pieces can be written in any order
    // without overlapping.
    constexpr uint32_t cameraAt = 100, noteAt = 600;
    const Bytes note = directoryBytes({Entry::text(6, "A quite special camera"), Entry::text(9, "Its proud owner")},
                                      noteAt, 0, bigEndian);
    MemoryStream tiff;
    // Six bytes, "Exif" and two zeros, precede the header from which addresses count, so address
    // 100 is byte 106 of the block.
    const auto put = [&](uint32_t at, const Bytes& bytes) {
        tiff.seek(6 + at);
        tiff.write(bytes.data(), bytes.size());
    };
    // The note is written in full, while its tag below may state a shorter length. The last
    // `hidden` bytes are then present in the block although no tag claims them.
    put(noteAt, note);
    const Entry makerNote = Entry::bytes(37500, asText(note).substr(0, note.size() - hidden));
    Bytes camera =
        directoryBytes({Entry::number(34855, ExifType::shortNumber, 400), makerNote}, cameraAt, 0, bigEndian);
    TiffWriter address(bigEndian);
    address.put(noteAt, 4);
    // The address of the note's data is replaced by 600. It lies 22 bytes into the directory: 2
    // for the number of entries, 12 for the first entry, and 8 for tag, type and count of the
    // second.
    std::ranges::copy(address.bytes, camera.begin() + 2 + 12 + 8);
    // Two entries take 2 + 2 * 12 + 4 = 30 bytes. Cutting there removes the values behind the
    // directory, so that the note at 600 is the only copy.
    camera.resize(2 + 2 * 12 + 4);
    put(cameraAt, camera);
    put(8, directoryBytes({Entry::text(271, "Canon"), Entry::number(34665, longNumber, cameraAt)}, 8, 0, bigEndian));
    TiffWriter head(bigEndian);
    // With the 42 and the address 8 that follow, the head is 14 bytes long and ends exactly where
    // the first directory begins.
    head.bytes = {'E', 'x', 'i', 'f', 0, 0, uint8_t(bigEndian ? 'M' : 'I'), uint8_t(bigEndian ? 'M' : 'I')};
    head.put(42, 2);
    head.put(8, 4);
    tiff.seek(0);
    tiff.write(head.bytes.data(), head.bytes.size());
    return tiff.take();
}

// exiftool prints one bare value per line in the order of the options and skips tags that are
// missing. A lost tag shortens the output and a warning lengthens it, so comparing the whole text
// finds both.
constexpr const char* question =
    "exiftool -s3 -n -Canon:CanonImageType -Canon:OwnerName -XPTitle -XPKeywords -IFD0:Rating "
    "-HostComputer -InteropIndex -ISO -Warning ";
constexpr const char* answer = "A quite special camera\nIts proud owner\nA lake\nwater\n4\ndesk\nR98\n400\n";

// Loading is finished before saving starts, so `path` and `target` may be the same file. The
// format follows from the name of the target. Returns 1 on success.
int save(const char* path, const char* target) {
    const OwnedImage image(KblLoadImageFromFile(path, 0, 0, requestAll, nullptr, nullptr, nullptr));
    const tagKxlFormatInfo info{.format = KBLGetFormatFileNDA(target)};
    return KblSaveImageToFile(target, image.get(), &info, nullptr, nullptr, nullptr);
}

TEST(ExifRewriting, ChangesNothingElse) {
    // The setting outlasts the test, so the old value is put back at the end.
    const int before = KblExifGetKeepMakerNote();
    KblExifSetKeepMakerNote(1);
    const struct {
        const char* name;
        int (*change)(const char* path);
    } changes[] = {
        {"a text",
         [](const char* path) {
             const std::unique_ptr<CImageExifData> exif(KxlExifJPGGetData(path, nullptr));
             exif->SetImageTag(Entry::text(270, std::string(300, 'x'))); // exceeds the space before the note
             return KxlExifJPGUpdateData(path, exif.get(), 0, 0);
         }},
        {"a thumbnail", KblJPGUpdateExifPreview},
        {"a turn", [](const char* path) { return KblTransformBitmap(path, path, 3, 0); }},
        {"a turn by decoding", [](const char* path) { return KblTransformBitmap(path, path, 3, 1); }},
        {"a new save", [](const char* path) { return save(path, path); }},
        {"a way through TIFF",
         [](const char* path) {
             const std::string tiff = std::string(path) + ".tif";
             EXPECT_EQ(save(path, tiff.c_str()), 1);
             // 38 characters cover the two values from the maker's note: 22 + 1 for the first line
             // and 15 for the second without its line break. The other tags are compared after the
             // way back to JPEG.
             EXPECT_EQ(outputOf(question + tiff).substr(0, 38), std::string(answer).substr(0, 38));
             return save(tiff.c_str(), path);
         }},
    };
    for (const bool bigEndian : {false, true}) {
        const Photograph photo(640, 472);
        const char* path = photo.path.c_str();
        photo.put(
            withSegments(written(jpegFormat, photo.picture.get()), {segment(0xE1, asText(cameraBlock(bigEndian)))}));
        // These tags are added by another program, so that the block also contains entries and a
        // directory that cameraBlock doesn't write.
        outputOf(
            "exiftool -q -overwrite_original -n -XPTitle='A lake' -XPKeywords=water -IFD0:Rating=4 -HostComputer=desk "
            "-InteropIndex=R98 " +
            photo.path);
        // Makes sure that the starting point is complete; otherwise a failure below would be
        // blamed on the first change.
        ASSERT_EQ(outputOf(question + photo.path), answer);
        // The changes run one after the other on the same file, so each must also cope with the
        // layout that the previous one left.
        for (const auto& [name, change] : changes) {
            EXPECT_EQ(change(path), 1) << name;
            EXPECT_EQ(outputOf(question + photo.path), answer) << name << (bigEndian ? ", big-endian" : "");
        }
    }
    KblExifSetKeepMakerNote(before);
}

// Otherwise pictures from messengers would be from today when they are sorted or named by date.
TEST(ExifRewriting, KeepsTheOnlyDateOfAPicture) {
    const auto addText = [](const char* path, int tag, const char* text) {
        CImageExifData exif;
        exif.SetExifTag(Entry::text(tag, text));
        return KxlExifJPGUpdateData(path, &exif, 0, 0);
    };
    const Photograph photo;
    const char* path = photo.path.c_str();
    photo.put(written(jpegFormat, photo.picture.get()));
    // Both rounds start from the same file time, so a fixed step would give equal results and
    // leave one element in this sorted set.
    std::set<uint64_t> times;
    for (const int turn : {3, 4}) { // previews of copies are told apart by their times
        ASSERT_TRUE(setFileTimes(photo.path, fromUnixTime(1'000'000'000)));
        EXPECT_TRUE(addText(path, 37510, "a lake") && KblTransformShown(path, turn, 0));
        times.insert(fileInfo(photo.path)->written.ticks);
    }
    EXPECT_EQ(times.size(), 2u);
    // Two changes per round, the text and the turn, must move the time by at least 4 but less than
    // 6 seconds.
    EXPECT_GE(*times.begin(), fromUnixTime(1'000'000'004).ticks) << "both changes can be noticed";
    EXPECT_LT(*times.rbegin(), fromUnixTime(1'000'000'006).ticks);
    // The file's time is still close to 1'000'000'000 here. Once a date of taking has been in the
    // file and is removed, the time must jump to that of the change instead of staying near the
    // old one.
    EXPECT_TRUE(addText(path, 36867, "1999:05:06 07:08:09") && KxlExifRemove(path));
    EXPECT_GT(fileInfo(photo.path)->written, fromUnixTime(1'100'000'000)) << "a removed date isn't given away";

    for (const char* other : {"png", "gif"}) {
        // The prefix decides the format that is written, whatever the ending of the path says.
        outputOf("convert -size 9x5 xc:red " + std::string(other) + ":" + photo.path);
        ASSERT_TRUE(setFileTimes(photo.path, fromUnixTime(1'000'000'000)));
        EXPECT_TRUE(KblTransformShown(path, 4, 0));
        EXPECT_LT(fileInfo(photo.path)->written, fromUnixTime(1'000'000'003)) << other;
    }

    photo.put(written(jpegFormat, photo.picture.get()));
    EXPECT_TRUE(addText(path, 37510, "a lake") && save(path, path));
    EXPECT_EQ(outputOf("exiftool -ModifyDate " + photo.path), "") << "neither for the text nor for the thumbnail";
    const std::string tiff = photo.path + ".tif", back = photo.path + ".jpg", date = "1999:05:06 07:08:09";
    // Saves as JPEG, from there as TIFF and from there as JPEG again, then returns the date of
    // change of the three files, one per line.
    const auto datesAfterSaving = [&] {
        EXPECT_TRUE(save(path, path) && save(path, tiff.c_str()) && save(tiff.c_str(), back.c_str()));
        return outputOf("exiftool -q -s3 -IFD0:ModifyDate " + photo.path + " " + tiff + " " + back);
    };
    // Without a date of taking, the date of change is the only one in the picture, so saving must
    // not replace it.
    outputOf("exiftool -q -overwrite_original '-ModifyDate=" + date + "' " + photo.path);
    EXPECT_EQ(datesAfterSaving(), date + "\n" + date + "\n" + date + "\n");
    // The # makes exiftool store the zeros as they are. Such a date must count as none, so the
    // date of change is still kept.
    outputOf("exiftool -q -overwrite_original '-DateTimeOriginal#=0000:00:00 00:00:00' " + photo.path);
    EXPECT_EQ(datesAfterSaving(), date + "\n" + date + "\n" + date + "\n") << "the camera's clock wasn't set";
    // Now the date of taking preserves the information, and the date of change is expected to be
    // renewed in all three files.
    outputOf("exiftool -q -overwrite_original '-DateTimeOriginal=" + date + "' " + photo.path);
    EXPECT_EQ(datesAfterSaving().find(date), std::string::npos) << "that of the change";
}

TEST(ExifRewriting, AddsWhatReadersNeedToKnow) {
    const Photograph photo;
    const std::string tiff = photo.path + ".tif";
    // The TIFF file is saved first, so that it is made from the picture before the next line
    // rewrites its data.
    ASSERT_EQ(save(photo.path.c_str(), tiff.c_str()), 1);
    ASSERT_EQ(save(photo.path.c_str(), photo.path.c_str()), 1);
    const std::string question =
        "exiftool -s3 -n -ExifImageWidth -ExifImageHeight -ColorSpace -ComponentsConfiguration ";
    EXPECT_EQ(outputOf(question + photo.path), "640\n480\n65535\n1 2 3 0\n");
    EXPECT_EQ(outputOf(question + tiff), "640\n65535\n"); // in TIFF files, other tags contain the size
}

TEST(ExifRewriting, KeepsWhatNotesPointToBehindThemselves) {
    const int before = KblExifGetKeepMakerNote();
    KblExifSetKeepMakerNote(1);
    const Photograph photo(640, 472);
    const char* path = photo.path.c_str();
    // The owner's name has 15 characters and is the last value of the note, so a tag that is 18
    // bytes too short excludes it.
    photo.put(withSegments(written(jpegFormat, photo.picture.get()), {segment(0xE1, asText(cameraBlock(false, 18)))}));
    // The second round saves the result of the first, where the bytes behind the note must have
    // survived for the name to be found.
    for (int times = 0; times < 2; ++times) {
        EXPECT_EQ(save(path, path), 1);
        EXPECT_EQ(outputOf("exiftool -s3 -Canon:OwnerName -Warning " + photo.path), "Its proud owner\n");
    }
    KblExifSetKeepMakerNote(before);
}

TEST(ExifRewriting, KeepsSplitSegmentsTogether) {
    const Photograph photo;
    // The length is given because the text contains a zero, at which a plain literal would end: 13
    // characters, the zero and 5 more make 19.
    const Bytes half = segment(0xED, std::string_view("Photoshop 3.0\0 half", 19));
    photo.put(withSegments(written(jpegFormat, photo.picture.get()), {half, half}));
    const std::unique_ptr<CImageExifData> exif(KxlCreateExifSection(0, 1));
    ASSERT_EQ(KxlExifJPGUpdateData(photo.path.c_str(), exif.get(), 0, 0), 1);
    const Bytes file = photo.bytes();
    Bytes both = half;
    both.insert(both.end(), half.begin(), half.end());
    // Both segments must still follow each other directly; the Exif segment that the update writes
    // may not come between them.
    EXPECT_FALSE(std::ranges::search(file, both).empty());
}
} // namespace
