/*
 * Tests the backup of metadata by playing through what happens to a photograph: a file is written,
 * its metadata are saved, the file is changed as another program would do it, and after a silent
 * restore the result is compared. The tests share a fixture with one photograph and one backup
 * path, and replace the file at that path as they go. JPEG files are checked for the choice and
 * order of their segments, TIFF files for the data and pixels of their pages. Many tests create
 * and read files with exiftool and ImageMagick, so that the library isn't judged by its own
 * reading.
 */
#include "imaging/core/formats.h"
#include "imaging/metadata/marker_backup.h"

#include <fmt/format.h>

#include "imaging/metadata/audio_notes.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/test_commands.h"
#include "imaging/metadata/test_photograph.h"
#include "imaging/metadata/tiff_file.h"
#include "imaging/metadata/transforms.h"
#include "platform/base/bytes.h"

namespace {
// Lists the beginnings of the segments in the order of the file, so one comparison checks which
// are there, how often and where. ICC_PROFILE becomes "ICC_", and comments are listed as well.
std::string segmentsOf(Bytes file) {
    MemoryStream stream(file);
    std::string list;
    for (const JpegSegment& segment : readSegments(stream).all)
        if (segment.isApplication()) list += segment.head.substr(0, 4) + " ";
    return list;
}

struct MarkerBackup : testing::Test {
    int restore() { return KxlJPGMarkerRestore(path, backup.c_str(), 1); }
    const Photograph photo;
    // Points into the photograph, which therefore has to be declared first. The backup path and
    // the plain file depend on it, too.
    const char* path = photo.path.c_str();
    const std::string backup = photo.folder.path + "/photo.jpg.exifbak";
    // The picture as the library encodes it, which serves as the file after another program has
    // dropped the metadata.
    const Bytes plain = written(jpegFormat, photo.picture.get());
};

// Restores three times from one backup: into the unchanged file, into one that lost everything,
// and into one with a different profile and different Exif data.
TEST_F(MarkerBackup, BringsBackWhatAnotherProgramDropped) {
    // The lengths are needed because of the zero byte: 11 letters, 3 bytes and 3 letters make 17.
    // Both profiles are equally long, so their sizes can't tell them apart.
    const std::string profile("ICC_PROFILE\0\1\1old", 17), newProfile("ICC_PROFILE\0\1\1new", 17);
    // The longest content of a segment: its 16-bit length can be 65535 and includes its own 2
    // bytes.
    const std::string longest(65533, 'x');
    photo.put(withSegments(photo.bytes(), {segment(0xE2, profile), segment(0xED, longest), segment(0xFE, "note")}));
    const Bytes before = photo.bytes();
    ASSERT_EQ(KxlJPGMarkerBackup(path, backup.c_str()), 1);
    EXPECT_EQ(asText(*readFile(backup)).substr(readFile(backup)->size() - 4), "\xFF\xFF\xFF\xFF");
    EXPECT_EQ(restore(), 1);
    // All segments of the backup are found in the file, so hasNews() is false and the file isn't
    // written again.
    EXPECT_EQ(photo.bytes(), before) << "nothing was missing";

    photo.put(plain);
    ASSERT_EQ(restore(), 1);
    // Exif data come first although their code is 0xE1. The others follow by code: 0xE0, 0xE1,
    // 0xE2, 0xED, 0xFE.
    EXPECT_EQ(segmentsOf(photo.bytes()), "Exif JFIF http ICC_ xxxx note ");
    const Bytes restored = photo.bytes();
    // The end of the file is copied from the edited file, not encoded again.
    EXPECT_EQ(asText(restored).substr(restored.size() - 5000), asText(plain).substr(plain.size() - 5000));

    CImageExifData other;
    // The number here is 50 and that in the backup is 400, so reading it later tells which version
    // was written.
    other.SetExifTag(ExifTagEntry::number(34855, ExifType::shortNumber, 50));
    photo.put(withSegments(plain, {segment(0xE1, asText(buildExifBlock(other, 0, 0, 0))), segment(0xE2, newProfile)}));
    ASSERT_EQ(restore(), 1);
    // The same list as before, since one version of the Exif data and one of the profile were left
    // out.
    EXPECT_EQ(segmentsOf(photo.bytes()), "Exif JFIF http ICC_ xxxx note ");
    EXPECT_NE(asText(photo.bytes()).find("new"), std::string::npos) << "the pixels are of the new profile";
    const std::unique_ptr<CImageExifData> exif(KxlExifJPGGetData(path, nullptr));
    EXPECT_EQ(exif->FindExifTag(34855)->word(), 400u);
}

// Normally the Exif data of the backup win, but this backup has none. chooseBetween() drops a
// version just if the preferred one exists, so those of the file stay and the note is added.
TEST_F(MarkerBackup, KeepsNewDataThatTheBackupLacks) {
    const Bytes withExif = photo.bytes();
    photo.put(withSegments(plain, {segment(0xFE, "note")}));
    ASSERT_EQ(KxlJPGMarkerBackup(path, backup.c_str()), 1);
    photo.put(withExif);
    ASSERT_EQ(restore(), 1);
    EXPECT_EQ(segmentsOf(photo.bytes()), "Exif JFIF http note ");
    // An empty file has no known format, and both functions have to report that as 0.
    photo.put({});
    EXPECT_EQ(restore(), 0);
    EXPECT_EQ(KxlJPGMarkerBackup(path, backup.c_str()), 0);
}

// The parts were written in the wrong order if only the first of them had changed.
TEST_F(MarkerBackup, KeepsTextsOfSeveralSegmentsWhole) {
    // The length of 14 includes the zero byte after the 13 characters, which a plain literal would
    // lose.
    const auto part = [](const std::string& text) { return segment(0xED, std::string("Photoshop 3.0\0", 14) + text); };
    const Bytes saved = withSegments(plain, {part("old"), part("rest")});
    photo.put(saved);
    ASSERT_EQ(KxlJPGMarkerBackup(path, backup.c_str()), 1);
    // The second part is equal in both files. If it were merged on its own, it would keep its
    // place in the edited file and come before "old". As the lists of parts differ, dropEqual()
    // leaves all of them separate and the backup's two are written.
    photo.put(withSegments(plain, {part("new"), part("rest")}));
    ASSERT_EQ(restore(), 1);
    const std::string parts = std::string(asText(part("old"))) + std::string(asText(part("rest")));
    EXPECT_NE(asText(photo.bytes()).find(parts), std::string::npos);
    // The size would differ if "rest" were there twice or "new" had stayed.
    EXPECT_EQ(photo.bytes().size(), saved.size());
}

// Two notes in a file could no longer be played.
TEST_F(MarkerBackup, LeavesANewAudioNote) {
    const std::string sound = photo.folder.path + "/note.wav";
    // The text stands in for a recording, as the tests just compare what comes out again.
    const auto record = [&](const std::string& note) {
        return replaceFile(sound, note) && KxlJpegIntegrateAudio(path, sound.c_str());
    };
    ASSERT_TRUE(record("old"));
    ASSERT_EQ(KxlJPGMarkerBackup(path, backup.c_str()), 1);
    ASSERT_TRUE(record("new"));
    // Now both files have a note, and for this kind of segment the edited file wins.
    ASSERT_EQ(restore(), 1);
    ASSERT_EQ(KxlJpegExtractAudio(path, sound.c_str()), 1);
    EXPECT_EQ(readTextFile(sound).valueOr(""), "new");
    // Without a note in the file, the one from the backup has no rival and returns. The sound file
    // still contains "new" at this point, so "old" can only come from the photograph.
    ASSERT_EQ(KxlJpegRemoveAudio(path), 1);
    ASSERT_EQ(restore(), 1);
    ASSERT_EQ(KxlJpegExtractAudio(path, sound.c_str()), 1);
    EXPECT_EQ(readTextFile(sound).valueOr(""), "old");
}

// This library can't decode 12 bits per channel, so the file gets no new thumbnail.
TEST_F(MarkerBackup, BringsBackDataOfPicturesThatCantBeRead) {
    ASSERT_EQ(KxlJPGMarkerBackup(path, backup.c_str()), 1);
    Bytes deep = plain;
    // Finds the header of the picture's frame: the marker, then the length 17 for three channels.
    // The last match is taken, and the length of 4 keeps the zero byte in the pattern.
    const size_t frame = asText(deep).rfind(std::string_view("\xFF\xC0\0\x11", 4));
    ASSERT_LT(frame, deep.size());
    // Baseline frames allow 8 bits only, so the marker becomes that of an extended frame. The byte
    // behind the length is the number of bits.
    deep[frame + 1] = 0xC1;
    deep[frame + 4] = 12;
    photo.put(deep);
    ASSERT_EQ(restore(), 1);
    // Starts with 1, so the check below fails if the function doesn't set it.
    int hasThumbnail = 1;
    const std::unique_ptr<CImageExifData> exif(KxlExifJPGGetData(path, &hasThumbnail));
    EXPECT_EQ(exif->FindExifTag(34855)->word(), 400u);
    EXPECT_FALSE(hasThumbnail);
}

TEST_F(MarkerBackup, FollowsAPictureThatWasTurned) {
    const std::string tiff = photo.folder.path + "/photo.tif";
    photo.put(plain);
    outputOf("convert " + photo.path + " -compress lzw " + tiff);
    // Orientation 6 is a quarter turn, which swaps the sides, and 3 a half turn, which keeps them.
    // The photograph with 6 has to be the last, because the check behind the loop needs swapped
    // sides and the backup of this round.
    for (const auto& [file, held] : {std::pair{tiff, 6}, {tiff, 3}, {photo.path, 3}, {photo.path, 6}}) {
        outputOf(fmt::format("exiftool -q -overwrite_original -n -Artist=Anna -IFD0:Orientation={0} "
                             "-XMP-tiff:Orientation={0} -ExifImageWidth=640 -ExifImageHeight=480 {1}",
                             held, file));
        const auto orientations = [&] {
            return outputOf("exiftool -n -s3 -IFD0:Orientation -XMP-tiff:Orientation -Artist " + file +
                            " | tr '\\n' ' '");
        };
        ASSERT_EQ(KxlJPGMarkerBackup(file.c_str(), backup.c_str()), 1);
        ASSERT_EQ(KxlExifRemove(file.c_str()), 1);
        ASSERT_EQ(KxlJPGMarkerRestore(file.c_str(), backup.c_str(), 1), 1);
        // KxlExifRemove() leaves the orientation in the file, so it is the same in the Exif data
        // and the packet after restoring.
        EXPECT_EQ(orientations(), fmt::format("{0} {0} Anna ", held));
        // The pixels are turned upright now while the backup still has the old orientation. If
        // that were restored, viewers would turn the picture a second time.
        ASSERT_EQ(KblTransformByFlag(file.c_str(), file.c_str()), 1);
        outputOf("exiftool -q -overwrite_original -Artist= -XMP:all= " + file);
        ASSERT_EQ(KxlJPGMarkerRestore(file.c_str(), backup.c_str(), 1), 1);
        EXPECT_EQ(orientations(), "1 1 Anna ");
        ASSERT_EQ(KxlExifRemove(file.c_str()), 1);
        ASSERT_EQ(KxlJPGMarkerRestore(file.c_str(), backup.c_str(), 1), 1);
        EXPECT_EQ(orientations(), "1 1 Anna ") << "the direction isn't removed";
    }
    // This removes the orientation as well. The backup tells of 640 x 480, but the file is now
    // higher than wide, from which orientationNow() concludes that the picture was turned upright.
    outputOf("exiftool -q -overwrite_original -all= " + photo.path);
    ASSERT_EQ(restore(), 1);
    EXPECT_EQ(outputOf("exiftool -n -s3 -IFD0:Orientation " + photo.path), "1\n") << "told by the sides alone";
}

// Files with two pages, one of them with 16 bits and transparency, in both byte orders.
TEST_F(MarkerBackup, LeavesThePagesOfTiffFilesAsTheyAre) {
    const std::string tiff = photo.folder.path + "/a.tif", file = " " + tiff + " ";
    // Warnings are read too, so a directory that exiftool finds damaged adds a line and fails the
    // comparisons.
    const std::string read = "exiftool -s3 -n -Artist -ISO -GPSLatitude -Orientation -Warning" + file;
    // Prints a checksum of the pixels, the depth and the transparency of each page.
    const std::string pages = "identify -format '%# %z %A ' " + file;
    for (const char* order : {"LSB", "MSB"}) {
        outputOf(std::string("convert -size 30x20 -depth 16 gradient:red-none \\( -depth 8 plasma:blue \\) -endian ") +
                 order + " -compress lzw" + file);
        outputOf("exiftool -overwrite_original -n -Artist=Anna -ISO=400 -GPSLatitude=50.5 -GPSLatitudeRef=N "
                 "-Orientation=6" +
                 file);
        ASSERT_EQ(outputOf(read), "Anna\n400\n50.5\n6\n");
        const std::string before = outputOf(pages);
        EXPECT_EQ(KxlExifPresent(tiff.c_str()), 1);
        ASSERT_EQ(KxlJPGMarkerBackup(tiff.c_str(), backup.c_str()), 1);
        ASSERT_EQ(KxlExifRemove(tiff.c_str()), 1);
        EXPECT_EQ(outputOf(read), "6\n");
        // Searches the raw bytes, since a removed text could remain in a part of the file that no
        // directory refers to.
        EXPECT_EQ(asText(*readFile(tiff)).find("Anna"), std::string::npos);
        // The orientation is still there but doesn't count as camera data.
        EXPECT_EQ(KxlExifPresent(tiff.c_str()), 0);
        EXPECT_EQ(outputOf(pages), before);
        ASSERT_EQ(KxlJPGMarkerRestore(tiff.c_str(), backup.c_str(), 1), 1);
        EXPECT_EQ(outputOf(read), "Anna\n400\n50.5\n6\n");
        EXPECT_EQ(outputOf(pages), before);
    }
}

TEST_F(MarkerBackup, LeavesWhatOtherProgramsWroteUntilAllIsRemoved) {
    const std::string folder = photo.folder.path, tiff = folder + "/a.tif";
    outputOf(
        "cd " + folder +
        " && convert -size 30x20 plasma: b.tif && exiftool -q -XMP:Creator=Anna -XMP:GPSLatitude=50.5 b.tif"
        " && convert b.tif b.tif a.tif && exiftool -q -IPTC:Keywords=lake -Photoshop:URL=http://anna.example a.tif");
    const std::string read = "exiftool -a -s3 -Creator -GPSLatitude -Keywords -URL " + tiff, before = outputOf(read);
    // Creator and position come from both pages, keywords and address from one: 2 * 2 + 2 = 6
    // lines.
    ASSERT_EQ(std::ranges::count(before, '\n'), 6);
    ASSERT_EQ(KxlJPGMarkerBackup(tiff.c_str(), backup.c_str()), 1);
    // TIFF data are replaced even if nothing is missing, which must neither double nor lose them.
    ASSERT_EQ(KxlJPGMarkerRestore(tiff.c_str(), backup.c_str(), 1), 1);
    EXPECT_EQ(outputOf(read), before);

    ASSERT_EQ(KxlExifRemove(tiff.c_str()), 1);
    EXPECT_EQ(outputOf(read), "");
    for (const char* word : {"Anna", "lake", "exif:GPS"})
        EXPECT_EQ(asText(*readFile(tiff)).find(word), std::string::npos) << word;
    ASSERT_EQ(KxlJPGMarkerRestore(tiff.c_str(), backup.c_str(), 1), 1);
    EXPECT_EQ(outputOf(read), before) << "of both pages";
    // Removes something that the backup has and adds an artist to the second page, where it has
    // none. The first must return and the second must stay.
    outputOf("exiftool -q -overwrite_original -IPTC:Keywords= -IFD1:Artist=Berta " + tiff);
    ASSERT_EQ(KxlJPGMarkerRestore(tiff.c_str(), backup.c_str(), 1), 1);
    EXPECT_EQ(outputOf(read), before);
    EXPECT_EQ(outputOf("exiftool -s3 -IFD1:Artist " + tiff), "Berta\n") << "the backup has none";
}

// The thumbnails could show parts that have been cropped away since the backup.
TEST_F(MarkerBackup, BringsNoSmallPicturesBackIntoTiffFiles) {
    const std::string tiff = photo.folder.path + "/a.tif";
    outputOf("convert -size 30x20 plasma: " + tiff + " && exiftool -q -overwrite_original -IPTC:Keywords=lake '" +
             "-PhotoshopThumbnail<=" + photo.path + "' '-XMP-xmp:ThumbnailImage<=" + photo.path + "' " + tiff);
    const std::string read = "exiftool -s3 -Keywords -PhotoshopThumbnail -ThumbnailImage " + tiff;
    // exiftool prints a line for binary data, too, so three lines prove that both thumbnails were
    // written.
    ASSERT_EQ(std::ranges::count(outputOf(read), '\n'), 3);
    ASSERT_EQ(KxlJPGMarkerBackup(tiff.c_str(), backup.c_str()), 1);
    ASSERT_EQ(KxlExifRemove(tiff.c_str()), 1);
    ASSERT_EQ(KxlJPGMarkerRestore(tiff.c_str(), backup.c_str(), 1), 1);
    EXPECT_EQ(outputOf(read), "lake\n");
}

TEST_F(MarkerBackup, RefusesPagesThatShareMoreThanTheirFileHolds) {
    // A page has 18 bytes: 2 for the number of entries, 12 for its single entry and 4 for the
    // address of the next page. The text follows at 8 + 3 * 18 = 62, so the file has 1062 bytes.
    constexpr uint32_t head = 8, pages = 3, pageSize = 18, textSize = 1000;
    TiffWriter damaged(false);
    damaged.put('I' | 'I' << 8, 2);
    damaged.put(42, 2);
    damaged.put(head, 4);
    for (uint32_t page = 1; page <= pages; ++page) {
        damaged.put(1, 2);
        damaged.put(270, 2);
        damaged.put(uint32_t(ExifType::ascii), 2);
        damaged.put(textSize, 4);
        // All pages refer to the same text. Together they claim 3000 bytes, more than the file
        // has, and copying it for each page would let small files grow without bounds.
        damaged.put(head + pages * pageSize, 4);
        // The next pages are at 26 and 44, and 0 ends the chain.
        damaged.put(page < pages ? head + page * pageSize : 0, 4);
    }
    damaged.bytes.resize(head + pages * pageSize + textSize, 'x');
    photo.put(damaged.bytes);
    EXPECT_EQ(KxlJPGMarkerBackup(path, backup.c_str()), 0);
}

// Tests a maker's note, which the user can exclude from saved pictures, and a description that is longer than a
// segment.
TEST_F(MarkerBackup, BringsBackMakersNotesAndLongDescriptions) {
    const std::string tiff = photo.folder.path + "/a.tif", note = "Maker's own numbers", lakes(100'000, 'x');
    CImageExifData exif;
    exif.SetExifTag(ExifTagEntry::bytes(makerNoteTag, note));
    photo.put(withSegments(plain, {segment(0xE1, asText(buildExifBlock(exif, 0, 0, 0)))}));
    MemoryStream file;
    const Bytes flat = written(tiffFormat, photo.picture.get());
    file.write(flat.data(), flat.size());
    file.seek(0);
    // Added after the JPEG file was written, since 100,000 characters don't fit into one of its
    // segments. The backup has to divide them.
    exif.SetImageTag(ExifTagEntry::text(270, lakes));
    addExifToTiff(file, exif);
    ASSERT_TRUE(replaceFile(tiff, asText(file.take())));
    for (const std::string& picture : {photo.path, tiff}) {
        ASSERT_EQ(KxlJPGMarkerBackup(picture.c_str(), backup.c_str()), 1);
        ASSERT_EQ(KxlExifRemove(picture.c_str()), 1);
        // Without this check, a note that was never removed would pass for a restored one.
        EXPECT_EQ(asText(*readFile(picture)).find(note), std::string_view::npos);
        ASSERT_EQ(KxlJPGMarkerRestore(picture.c_str(), backup.c_str(), 1), 1);
        EXPECT_NE(asText(*readFile(picture)).find(note), std::string_view::npos) << picture;
    }
    const std::unique_ptr<CImageExifData> restored(KblGetImageExifData(tiff.c_str(), nullptr));
    ASSERT_TRUE(restored && restored->FindImageTag(270));
    // The zero byte that ends Exif texts is counted.
    EXPECT_EQ(restored->FindImageTag(270)->characters().size(), lakes.size() + 1);
}

// Follows the answer through the life of a file: 0 when it is empty, 1 with data, 0 after removing
// them, and 1 again once another program adds a description.
TEST_F(MarkerBackup, TellsWhatRemovingWouldTake) {
    for (const std::string name : {"a.jpg", "a.tif"}) {
        const std::string file = photo.folder.path + "/" + name, change = "exiftool -q -overwrite_original -n ";
        outputOf("convert -size 30x20 -depth 8 plasma: " + file + " && exiftool -q -overwrite_original -all= " + file);
        EXPECT_EQ(KblHasRemovableData(file.c_str()), 0) << name;
        outputOf(change + "-GPSLatitude=50.5 -DateTimeOriginal='2024:05:06 07:08:09' " + file);
        EXPECT_EQ(KblHasRemovableData(file.c_str()), 1) << name;
        outputOf(change + "-Artist=Anna -XMP:Subject=boat -XMP:Subject+=lake -IPTC:Headline=Lakes " + file);
        ASSERT_EQ(KxlJPGMarkerBackup(file.c_str(), backup.c_str()), 1);
        ASSERT_EQ(KxlExifRemove(file.c_str()), 1);
        EXPECT_EQ(KblHasRemovableData(file.c_str()), 0) << name;
        outputOf(change + "-ImageDescription=Wall " + file);
        EXPECT_EQ(KblHasRemovableData(file.c_str()), 1) << name;
        // The new description doesn't keep the saved data from returning, and both subjects must
        // come back in their order.
        ASSERT_EQ(KxlJPGMarkerRestore(file.c_str(), backup.c_str(), 1), 1);
        EXPECT_EQ(outputOf("exiftool -s3 -n -GPSLatitude -DateTimeOriginal -Artist -Subject -Headline " + file),
                  "50.5\n2024:05:06 07:08:09\nAnna\nboat, lake\nLakes\n")
            << name;
    }
}
} // namespace
