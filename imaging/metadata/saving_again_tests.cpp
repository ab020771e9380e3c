/*
 * Puts copies of an older picture into photographs, saves them in different ways, and checks that
 * the copies are gone while texts and films remain. The files are prepared with ImageMagick and
 * exiftool. Texts are read back with exiftool, but the copies are searched for in the bytes of the
 * files, so they are also found where no program would show them. The setting for maker notes
 * applies to the whole process, so tests that change it put the previous value back at their end.
 */
#include "imaging/metadata/saving_again.h"

#include <functional>

#include <gtest/gtest.h>

#include "imaging/codecs/test_segments.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/saving.h"
#include "imaging/core/test_images.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/marker_backup.h"
#include "imaging/metadata/test_commands.h"
#include "imaging/metadata/transforms.h"
#include "platform/base/bytes.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
// Other programs store thumbnails in XMP packets. One of these packets is too long for a single segment.
TEST(SavingAgain, LeavesNothingOfWhatWasCroppedAway) {
    const TestFolder folder;
    const auto path = [&](const std::string& name) { return folder.path + "/" + name; };
    const std::string old = path("old.jpg"), large = path("large.jpg"), photo = path("photo.jpg"),
                      backup = path("backup");
    // The small picture old.jpg gets into the photograph at five places: the Exif and Photoshop
    // thumbnails, two XMP properties and an IPTC record. In exiftool, "<=" reads a value from a
    // file. The other picture, large.jpg, is needed only at the end of the test.
    outputOf(
        "cd " + folder.path +
        " && convert -size 160x120 plasma:red-yellow old.jpg && convert -size 300x200 plasma: -quality 100 large.jpg "
        "&& convert -size 640x480 plasma:red-yellow photo.jpg && exiftool -q -overwrite_original -XMP:Title=Wall "
        "-IPTC:Keywords=lake -Artist=Anna '-ThumbnailImage<=old.jpg' '-PhotoshopThumbnail<=old.jpg' "
        "'-XMP:ThumbnailImage<=old.jpg' '-XMP-xmp:PageImage<=old.jpg' -IPTC:ObjectPreviewFileFormat#=11 "
        "'-IPTC:ObjectPreviewData<=old.jpg' photo.jpg");
    const std::vector<uint8_t> thumbnail = *readFile(old);
    const int before = KblExifGetKeepMakerNote();
    KblExifSetKeepMakerNote(1);
    const std::unique_ptr<CImageExifData> exif(KxlExifJPGGetData(photo.c_str(), nullptr));
    // A sixth copy is inside the maker note, between other bytes, where it isn't marked as a
    // picture.
    exif->SetExifTag(ExifTagEntry::bytes(makerNoteTag, "QVC\0" + std::string(asText(thumbnail)) + "note"));
    ASSERT_EQ(KxlExifJPGUpdateData(photo.c_str(), exif.get(), 0, 0), 1);
    // The prepared photograph, which is put back before each way of saving, since several of them
    // overwrite it.
    const std::vector<uint8_t> file = *readFile(photo);
    // Near the start, since ImageMagick keeps only a quarter of the IPTC records in TIFF files.
    const std::string_view secret = asText(thumbnail).substr(thumbnail.size() / 8, 40);
    // Tags that don't exist print nothing with -s3. So the thumbnails are asked for along with the
    // texts, and the result consists of the texts alone if the thumbnails are gone.
    const auto texts = [&](const std::string& name) {
        return outputOf("exiftool -a -s3 -XMP:Title -Keywords -Artist -XMP:ThumbnailImage -XMP:PageImage "
                        "-PhotoshopThumbnail -ObjectPreviewData " +
                        name + " | tr '\\n' ' '");
    };
    const auto cropped = [&](const std::string& name) {
        const OwnedImage image(KblLoadImageWithExif(nullptr, name.c_str()));
        return OwnedImage(KBLCropImage(image.get(), 0, 0, 299, 199));
    };
    // The backup is made while all the copies are still there, so restoring it could bring them
    // back.
    ASSERT_EQ(KxlJPGMarkerBackup(photo.c_str(), backup.c_str()), 1);

    const struct {
        const char *name, *file;
        std::function<int(const char* file)> save;
        std::string texts = "Wall lake Anna ";
    } ways[] = {
        {"saved again", "photo.jpg",
         [&](const char* target) {
             const OwnedImage image = cropped(photo);
             tagKxlFormatInfo info;
             return KxlGetFormatInfo(image.get(), info) && KblSaveImageAgain(target, image.get(), &info);
         }},
        {"restored", "photo.jpg",
         [&](const char* target) { return KxlExifRemove(target) && KxlJPGMarkerRestore(target, backup.c_str(), 1); }},
        {"turned", "photo.jpg", [](const char* target) { return KblTransformBitmap(target, target, 3, 1); }},
        {"as TIFF", "a.tif",
         [&](const char* target) { return KBLSaveImageEx(cropped(photo).get(), target, tiffFormat, 0, 90, nullptr); }},
        {"TIFF saved again", "b.tif",
         [&](const char* target) {
             // Here ImageMagick writes the TIFF file first, so other texts are expected than for
             // the library's own: the keyword appears twice and the artist is missing.
             outputOf("convert " + photo + " " + target);
             return KBLSaveImageEx(cropped(target).get(), target, tiffFormat, 0, 90, nullptr);
         },
         "Wall lake lake "},
        {"as PNG", "a.png",
         [&](const char* target) { return KBLSaveImageEx(cropped(photo).get(), target, pngFormat, 0, 90, nullptr); }},
        {"PNG saved again", "b.png",
         [&](const char* target) {
             // As with TIFF, the keyword appears twice in a file by ImageMagick, but the artist is
             // kept.
             outputOf("convert " + photo + " " + target);
             return KBLSaveImageEx(cropped(target).get(), target, pngFormat, 0, 90, nullptr);
         },
         "Wall lake lake Anna "},
    };
    for (const auto& [name, target, save, kept] : ways) {
        ASSERT_TRUE(replaceFile(photo, asText(file)));
        ASSERT_EQ(save(path(target).c_str()), 1) << name;
        EXPECT_EQ(texts(path(target)), kept) << name;
        // Forty bytes from the inside of the thumbnail are enough to recognise a copy, even one
        // that has lost its beginning or its tag.
        EXPECT_EQ(asText(*readFile(path(target))).find(secret), std::string_view::npos) << name;
    }

    ASSERT_TRUE(replaceFile(photo, asText(file)));
    outputOf("exiftool -q -overwrite_original '-XMP:ThumbnailImage<=" + large + "' " + photo);
    // Makes sure that the packet has really become too long: a segment holds at most 65,535 bytes,
    // and more than 100,000 have been added. Otherwise the next lines would only repeat the case
    // of a short packet.
    ASSERT_GT(readFile(photo)->size(), file.size() + 100'000);
    ASSERT_EQ(KblTransformBitmap(photo.c_str(), photo.c_str(), 3, 1), 1);
    EXPECT_EQ(texts(photo), "Wall lake Anna ") << "in a long packet";
    KblExifSetKeepMakerNote(before);
}

// Four bytes, the lowest first: 101 becomes 65 00 00 00, and 1 << 16 becomes 00 00 01 00. Higher
// bits of a larger number are lost.
std::string littleEndian(size_t number) {
    std::string bytes;
    for (int i = 0; i < 4; ++i)
        bytes += char(number >> 8 * i);
    return bytes;
}

// Returns blocks as phones append them to a photograph, numbered 1, 2 and so on.
std::string trailerOf(const std::vector<std::pair<std::string, std::string>>& blocks) {
    // The blocks come first and the directory behind them, so both are collected separately and
    // joined at the end.
    std::string all, directory = "SEFH" + littleEndian(101) + littleEndian(blocks.size());
    std::vector<size_t> places;
    for (const auto& [name, data] : blocks) {
        // Added before the number is written, so the size of the list is the number of this block,
        // beginning with 1. The block "Time" with "12345" takes 4 + 4 + 4 + 5 = 17 bytes.
        places.push_back(all.size());
        all += littleEndian(places.size() << 16) + littleEndian(name.size()) + name + data;
    }
    // An entry contains the number of the block, the distance from its start to the directory, and
    // its length. For two blocks of 17 and 20 bytes, these are 37 and 17 for the first, and 20 and
    // 20 for the second. The last block has no successor, so its length is calculated from the end
    // of the blocks.
    for (size_t i = 0; i < places.size(); ++i)
        directory += littleEndian((i + 1) << 16) + littleEndian(all.size() - places[i]) +
                     littleEndian((i + 1 < places.size() ? places[i + 1] : all.size()) - places[i]);
    // The length of the directory and the mark are at the very end, so a reader can find
    // everything backwards from the end of the file.
    return all + directory + littleEndian(directory.size()) + "SEFT";
}

// Some phones store the original picture, so that its background can be changed later. It stays if the photograph is
// only turned, since then all of it is visible anyway.
TEST(SavingAgain, LeavesNoWholeOriginal) {
    const TestFolder folder;
    const std::string photo = folder.path + "/photo.jpg", backup = folder.path + "/backup";
    outputOf("cd " + folder.path +
             " && convert -size 300x200 plasma: -quality 100 old.jpg && convert -size 640x480 plasma: photo.jpg && "
             "exiftool -q -overwrite_original -XMP:Title=Wall '-XMP-GImage:ImageData<=old.jpg' "
             "-XMP-GImage:ImageMimeType=image/jpeg '-XMP-GDepth:DepthImage<=old.jpg' -XMP-GDepth:Near=1 photo.jpg");
    // A film is recognised by "ftyp" after four bytes for a length, which is enough here, since
    // nothing plays it.
    const std::string old = *readTextFile(folder.path + "/old.jpg"), film = littleEndian(0) + "ftypmp42 film";
    const std::string mark("JP\0\1\0\0\0\1\0\0\0\0jumb", 16), half = old.substr(old.size() / 2);
    // The original is too long for one segment, so it is split twice, at 50,000 and at 60,000
    // bytes. It must have at least 60,000 bytes, or substr() throws. The word "origin" behind the
    // last part belongs to the segment but not to the picture.
    const std::initializer_list<Bytes> segments = {
        segment(0xE3, old.substr(0, 50'000)), segment(0xE4, old.substr(50'000)),
        segment(0xEB, mark + old.substr(0, 60'000)), segment(0xEB, mark + old.substr(60'000) + "origin")};
    // Besides the segments and the XMP packet, the original is also appended twice: once directly
    // behind the photograph and once as a block of the trailer. The film is in the middle of the
    // blocks, so that there is something to remove on both sides of it.
    const std::string depth(1000, 'd'), whole = std::string(asText(withSegments(*readFile(photo), segments))) +
                                                std::string(100, '\0') + old +
                                                trailerOf({{"DualShot_1", old},
                                                           {"Time", "12345"},
                                                           {"MotionPhoto_Data", film},
                                                           {"DualShot_DepthMap_1", depth},
                                                           {"SoundShot_000", "sound"}});
    ASSERT_TRUE(replaceFile(photo, whole));
    const auto told = [&] {
        return outputOf("exiftool -a -s3 -XMP:Title -XMP-GImage:all -XMP-GDepth:all " + photo + " | tr '\\n' ' '");
    };
    const std::string before = told();
    // Without this check, a failed preparation would give the same short text before and after,
    // and the comparisons would prove nothing.
    ASSERT_TRUE(before.starts_with("Wall image/jpeg (Binary")) << before;
    ASSERT_EQ(KblTransformBitmap(photo.c_str(), photo.c_str(), 3, 1), 1);
    EXPECT_EQ(told(), before);
    ASSERT_EQ(KxlJPGMarkerBackup(photo.c_str(), backup.c_str()), 1);
    // The title is changed so that the comparison below shows whether the backup was really
    // restored.
    outputOf("exiftool -q -overwrite_original -XMP:Title=Changed " + photo);
    ASSERT_EQ(KxlJPGMarkerRestore(photo.c_str(), backup.c_str(), 1), 1);
    EXPECT_EQ(told(), before);

    // Loaded while the file still contains the original. The same image is saved twice below,
    // first whole and then cropped.
    const OwnedImage image(KblLoadImageWithExif(nullptr, photo.c_str()));
    tagKxlFormatInfo info;
    ASSERT_TRUE(KxlGetFormatInfo(image.get(), info));
    ASSERT_EQ(KblSaveImageAgain(photo.c_str(), image.get(), &info), 1);
    // Saving the picture again removes the original and the depth map from the XMP packet, in
    // contrast to turning it above, but leaves the title.
    EXPECT_EQ(told(), "Wall ");
    const std::string now = *readTextFile(photo);
    // The original is split over several segments, so one of its parts could remain while another
    // is gone. Pieces from a quarter, the middle and the end are searched for.
    for (const size_t at : {old.size() / 4, old.size() / 2, old.size() - 100})
        EXPECT_EQ(now.find(old.substr(at, 40)), now.npos) << at;
    EXPECT_EQ(now.find(depth), now.npos);
    // A segment isn't removed as a whole because it contains a part of the picture: what follows
    // the picture stays.
    EXPECT_NE(now.find("origin"), now.npos);
    // Programs may look for the film by its distance from the end. The depth map behind it is
    // gone, so its place must have been kept for the distance to stay the same.
    EXPECT_EQ(now.size() - now.find(film), whole.size() - whole.find(film)) << "its distance from the end";
    EXPECT_EQ(outputOf("exiftool -a -u -s3 -Samsung:all " + photo + " | grep -v Binary | tr '\\n' ' '"),
              "Time MotionPhoto_Data SoundShot_000 ");
    // The backup still contains the original. The photograph doesn't any more, so restoring may
    // bring back the title but not the picture.
    EXPECT_EQ(KxlJPGMarkerRestore(photo.c_str(), backup.c_str(), 1), 1);
    EXPECT_EQ(told(), "Wall ");

    EXPECT_EQ(KblHasFilm(photo.c_str()), 1);
    // The part that was cut out has neither the size of the file nor that size turned, so
    // KblFilmFits() is false, although the film is asked to stay by default.
    ASSERT_EQ(KblSaveImageAgain(photo.c_str(), OwnedImage(KBLCropImage(image.get(), 0, 0, 99, 99)).get(), &info), 1);
    EXPECT_EQ(KblHasFilm(photo.c_str()), 0) << "it would show what was cut away";
    // The end marker of the JPEG data is last, so the rest of the trailer is gone as well.
    EXPECT_TRUE(readTextFile(photo)->ends_with("\xFF\xD9"));
}

// TIFF files have room for longer notes and histories than a segment of a JPEG file.
TEST(SavingAgain, LosesOnlyWhatIsTooLongForAJpegFile) {
    const TestFolder folder;
    const std::string tiff = folder.path + "/a.tif", photo = folder.path + "/a.jpg";
    // One argument on each line, as exiftool expects in a file that is given with -@. The loop
    // adds 1000 values with 62,890 characters in all, which exceed the 65,535 bytes of a segment
    // together with their XML tags.
    std::string options =
        "-XMP:Title=Wall\n-XMP:HistoryAction=saved\n-Artist=Anna\n-DateTimeOriginal=2001:02:03 04:05:06";
    for (int i = 0; i < 1000; ++i)
        options += "\n-XMP:DocumentAncestors=" + std::string(60, 'x') + std::to_string(i);
    ASSERT_TRUE(replaceFile(folder.path + "/options", options));
    outputOf("cd " + folder.path + " && convert -size 64x48 xc:red a.tif && exiftool -q -@ options a.tif");
    const OwnedImage image(KblLoadImageWithExif(nullptr, tiff.c_str()));
    // Too long for a segment by itself. It is set only in memory, so the TIFF file doesn't change.
    KxlExifGetDataPtr(image.get())->SetExifTag(ExifTagEntry::bytes(makerNoteTag, std::string(70'000, 'n')));
    ASSERT_EQ(KBLSaveImageEx(image.get(), photo.c_str(), jpegFormat, 0, 90, nullptr), 1);
    // The history is asked for too but isn't in the expected text: it is dropped, while the title
    // from the same packet and the Exif texts are kept in spite of the long note.
    EXPECT_EQ(outputOf("exiftool -s3 -XMP:Title -Artist -DateTimeOriginal -XMP:HistoryAction " + photo),
              "Wall\nAnna\n2001:02:03 04:05:06\n");

    // Two raw converters have stored the strokes of masks beside the texts.
    for (const auto& [strokes, kept] : {std::pair{4, "5 Lake 2 mmmm mmmm "}, {40'000, "5 Lake 2 "}}) {
        // With 4 characters, everything fits and must be kept. With 40,000, one of the two copies
        // would fit, but both take 80,000, and both are expected to go.
        const std::string masks(size_t(strokes), 'm');
        // The strokes are stored once as an attribute and once as an element, so both forms have
        // to be found, and the short elements beside them must survive.
        const std::string packet =
            "<x:xmpmeta xmlns:x='adobe:ns:meta/'><rdf:RDF xmlns:rdf='http://www.w3.org/1999/02/22-rdf-syntax-ns#'>"
            "<rdf:Description rdf:about='' xmlns:xmp='http://ns.adobe.com/xap/1.0/' "
            "xmlns:dc='http://purl.org/dc/elements/1.1/' xmlns:darktable='http://darktable.sf.net/' "
            "xmlns:crs='http://ns.adobe.com/camera-raw-settings/1.0/' xmp:Rating='5' crs:Strokes='" +
            masks + "'><dc:subject><rdf:Bag><rdf:li>Lake</rdf:li></rdf:Bag></dc:subject><darktable:masks_history>" +
            masks +
            "</darktable:masks_history><darktable:colorlabels>2</darktable:colorlabels></rdf:Description></rdf:RDF>"
            "</x:xmpmeta>";
        ASSERT_TRUE(replaceFile(folder.path + "/packet", packet));
        // Replaces the whole packet of the TIFF file, so the long list from above no longer takes
        // part.
        outputOf("exiftool -q '-XMP<=" + folder.path + "/packet' " + tiff);
        const OwnedImage developed(KblLoadImageWithExif(nullptr, tiff.c_str()));
        ASSERT_EQ(KBLSaveImageEx(developed.get(), photo.c_str(), jpegFormat, 0, 90, nullptr), 1);
        EXPECT_EQ(outputOf("exiftool -s3 -XMP:Rating -XMP:Subject -XMP:ColorLabels -XMP:Strokes -XMP:Masks_history " +
                           photo + " | tr '\\n' ' '"),
                  kept);
    }

    const int before = KblExifGetKeepMakerNote();
    KblExifSetKeepMakerNote(1);
    CImageExifData full;
    // Leaves 65,535 - 65,380 = 155 bytes of a segment for its length, the headers and the
    // directories. That is enough to write the note, but not for the tags of a preview.
    full.SetExifTag(ExifTagEntry::bytes(makerNoteTag, std::string(65'380, 'n')));
    ASSERT_EQ(KxlExifJPGUpdateData(photo.c_str(), &full, 0, 0), 1);
    const std::vector<uint8_t> file = *readFile(photo);
    EXPECT_EQ(KblJPGUpdateExifPreview(photo.c_str()), 0) << "there is no room for its tags";
    // The failed update must leave the file exactly as it was, not without its note or with half
    // of a preview.
    EXPECT_EQ(*readFile(photo), file);
    KblExifSetKeepMakerNote(before);
}
} // namespace
