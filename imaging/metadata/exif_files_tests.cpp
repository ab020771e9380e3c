/*
 * These tests run the Exif functions on photographs in a temporary folder and judge the results by
 * the bytes of the files, by reading them back, and by the output of exiftool and compare. The
 * table of changes feeds three of them: one lets writing fail, one lets another program interfere,
 * and one follows the index of an appended picture. File sync handlers, the size limit and the
 * ignored signal apply to the whole process, so the tests put the handlers back to null and the
 * order of steps within a test matters. The remaining tests cover removal, failing reads, and data
 * in a file beside the picture.
 */
#include "imaging/core/formats.h"
#include "imaging/metadata/exif_files.h"

#include <cerrno>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>

#include <fmt/format.h>

#include "imaging/codecs/color_profile.h"
#include "imaging/codecs/exif_thumbnail.h"
#include "imaging/core/file_sync.h"
#include "imaging/core/image_info.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/refusals.h"
#include "imaging/metadata/audio_notes.h"
#include "imaging/metadata/marker_backup.h"
#include "imaging/metadata/picture_exif.h"
#include "imaging/metadata/test_commands.h"
#include "imaging/metadata/test_photograph.h"
#include "imaging/metadata/tiff_file.h"
#include "imaging/metadata/transforms.h"
#include "platform/base/bytes.h"

namespace {
using Entry = ExifTagEntry;

// All functions that change a photograph in place.
const struct {
    const char* name;
    // Returns 1 after a change and 0 after a failure; the tests compare with exactly these
    // numbers. It is a plain function pointer, so the lambdas below can't capture anything.
    int (*change)(const char* path);
} changes[] = {
    {"update",
     [](const char* path) {
         // The object is empty but not null, because null would select the removal of the data
         // instead of an update.
         const CImageExifData nothing;
         return KxlExifJPGUpdateData(path, &nothing, 0, 0);
     }},
    {"text",
     [](const char* path) {
         // If opening fails, the && ends before Write(), so the result is 0. The reason is then in
         // the Result and not in KxlTakeRefusal().
         Result<KblPictureExif> exif = KblPictureExif::Open(path);
         if (exif) exif->SetImageTag(ExifTagEntry::text(270, "A lake"));
         return int(exif && exif->Write());
     }},
    {"remove", KxlExifRemove},
    {"thumbnail", KblJPGUpdateExifPreview},
    {"position", KxlExifJPGMarkerPositionFix},
    {"note", [](const char* path) { return KxlJpegIntegrateAudio(path, path); }},
    {"turn", [](const char* path) { return KblTransformBitmap(path, path, 3, 0); }},
    {"upright", [](const char* path) { return KblTransformByFlag(path, path); }},
};

// Simulates a host with a single lock for reading and writing, which would deadlock if a thread that reads requested
// write access.
int readers = 0, replacements = 0;
void watchAccesses() {
    // Readers and the replacing writer share one counter, and the third handler lowers it for
    // both. After a complete change it must therefore be 0 again; another value means that an
    // access was not ended.
    KblSetFileSyncHandlers([] { ++readers; },
                           [] {
                               // A value above 0 means that the change asks for write access while
                               // its own reading is still open.
                               EXPECT_EQ(readers, 0);
                               ++readers;
                               ++replacements;
                           },
                           [] { --readers; });
}

// Runs the change while no file may grow beyond room bytes, and then lifts the limit again. The
// default of 5000 is less than the photograph needs, which has more than 8000 bytes.
int withLittleRoom(int (*change)(const char* path), const char* path, rlim_t room = 5000) {
    // Only the soft limit is lowered. An unprivileged process could not raise a lowered hard limit
    // again, and all later writing would fail too.
    const rlimit all{RLIM_INFINITY, RLIM_INFINITY}, little{room, RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &little);
    const int done = change(path);
    setrlimit(RLIMIT_FSIZE, &all);
    return done;
}

// A limit for the size of files makes writing fail in the middle, like on a full disk if the program ignores the signal
// for this; otherwise the signal ends the program there.
TEST(ExifFiles, StayWholeWhenAChangeFails) {
    const Photograph photo;
    const Bytes before = photo.bytes();
    ASSERT_GT(before.size(), 8000u);
    for (const auto& one : changes) {
        // EXPECT_EXIT runs the change in a child process, so the signal and the limit affect only
        // the child. The parent then looks at the file that the child left behind.
        EXPECT_EXIT(withLittleRoom(one.change, photo.path.c_str()), testing::KilledBySignal(SIGXFSZ), "") << one.name;
        EXPECT_EQ(photo.bytes(), before) << one.name;
    }
    // This must follow the loop above, since a child process would inherit the ignored signal and
    // would not be killed. From here on, writing beyond the limit returns an error instead.
    signal(SIGXFSZ, SIG_IGN);
    for (const auto& one : changes) {
        EXPECT_EQ(withLittleRoom(one.change, photo.path.c_str()), 0) << one.name;
        EXPECT_EQ(photo.bytes(), before) << one.name;
    }
    // Some scanners write the directory first, so all that is read is there if only the end has no room.
    const std::string path = photo.folder.path + "/scan.tif";
    // A little-endian TIFF header: the byte order, the number 42, and the offset 8 of the first
    // directory, which is directly behind these 8 bytes.
    Bytes scan{'I', 'I', 42, 0, 8, 0, 0, 0};
    std::ranges::copy(directoryBytes({Entry::text(270, "A lake")}, 8, 0), std::back_inserter(scan));
    // The file has 1,048,576 + 1000 = 1,049,576 bytes. With a limit of 100 bytes less, everything
    // but the very end can be written, so the error appears only when the last buffer is flushed.
    scan.resize((1 << 20) + 1000, 'p'); // the end is buffered while the rest is written
    ASSERT_TRUE(replaceFile(path, asText(scan)));
    EXPECT_EQ(withLittleRoom(KxlExifRemove, path.c_str(), scan.size() - 100), 0);
    EXPECT_EQ(readFile(path).valueOr({}), scan);

    // Now the same changes must succeed, with their accesses counted.
    watchAccesses();
    for (const auto& one : changes) {
        photo.put(before);
        // Reset after put(), so that only replacements by the change itself are counted.
        replacements = 0;
        EXPECT_EQ(one.change(photo.path.c_str()), 1) << one.name;
        // A change must collect all its edits in one replacement. With two, other programs could
        // see a state between them.
        EXPECT_EQ(replacements, 1) << one.name;
        EXPECT_EQ(readers, 0) << one.name;
        EXPECT_NE(photo.bytes(), before) << one.name;
        EXPECT_EQ(one.change((photo.folder.path + "/missing.jpg").c_str()), 0) << one.name;
        // A file without any bytes must be refused like a missing one, and not be treated as a
        // photograph without data.
        photo.put({});
        EXPECT_EQ(one.change(photo.path.c_str()), 0) << one.name << " of an empty file";
    }
    // Without this, the tests that follow in the same process would still run with the counting
    // handlers.
    KblSetFileSyncHandlers(nullptr, nullptr, nullptr);
}

// Another program's version must not be replaced by one that was made from an older or half file.
TEST(ExifFiles, StayAsAnotherProgramWritesThemMeanwhile) {
    static const Photograph photo; // the hooks can't capture anything
    static const auto append = [] { std::ofstream(photo.path, std::ios::app) << "more"; };
    // The reference for both halves of the loop: it must stay as it is in the first, and may only
    // grow by the 4 bytes of "more" in the second.
    const Bytes before = photo.bytes();
    // KblPictureExif has returned the reason already.
    const auto reasonOr = [](int code) { return KxlTakeRefusal().value_or(Error{code, {}}).code; };
    for (const auto& one : changes) {
        photo.put(before);
        {
            // Opening for appending changes no bytes, so the comparison below still holds. The
            // block closes the writer before the second half begins.
            const std::ofstream writer(photo.path, std::ios::app); // such as a download that is still running
            EXPECT_EQ(one.change(photo.path.c_str()), 0) << one.name;
            // If no refusal is waiting, reasonOr() returns the code it was given and the check
            // passes. Only a different reason fails.
            EXPECT_EQ(reasonOr(EBUSY), EBUSY) << one.name;
        }
        EXPECT_EQ(photo.bytes(), before) << one.name;

        // At this moment the change has already read the old content. Its result is based on an
        // outdated file and must be given up with ESTALE.
        KblSetFileSyncHandlers(
            nullptr, [] { append(); }, nullptr); // just before the file would be replaced
        EXPECT_EQ(one.change(photo.path.c_str()), 0) << one.name;
        EXPECT_EQ(reasonOr(ESTALE), ESTALE) << one.name;
        // Taken away in each round, so that put() and the first half of the next round run without
        // the appending handler.
        KblSetFileSyncHandlers(nullptr, nullptr, nullptr);
        // Exactly 4 bytes more: the other program's text is there, was added once, and was not
        // overwritten by the result of the change.
        EXPECT_EQ(photo.bytes().size(), before.size() + 4) << one.name;
    }
}

// Takes one photograph through reading, updating, moving, a new thumbnail and removal. Each step
// works on the file that the previous one left, so the order can't be changed freely.
TEST(ExifFiles, GiveTakeAndLoseTheirData) {
    const Photograph photo;
    const char* path = photo.path.c_str();
    EXPECT_EQ(KxlExifPresent(path), 1) << "behind other data";
    // The copies are all JPEG data under other names. Under ".png" the data are not reported as
    // present, yet KxlExifRemove() still works there because it goes by the content.
    for (const auto& [extension, isPhotographs] : {std::pair{".jpe", 1}, {".jfif", 1}, {".tif", 1}, {".png", 0}}) {
        const std::string rare = photo.folder.path + "/photo" + extension;
        std::filesystem::copy_file(path, rare);
        EXPECT_EQ(KxlExifPresent(rare.c_str()), isPhotographs) << extension;
        EXPECT_EQ(KxlExifRemove(rare.c_str()), 1) << extension;
        // Make is gone, so the orientation is the only line of the answer.
        EXPECT_EQ(outputOf("exiftool -s3 -n -Make -Orientation " + rare), "6\n") << "it would lie on its side";
    }
    int thumbnail = 0;
    const std::unique_ptr<CImageExifData> exif(KxlExifJPGGetData(path, &thumbnail));
    ASSERT_TRUE(exif);
    EXPECT_EQ(thumbnail, 1);
    EXPECT_EQ(KBLWidth(OwnedImage(KblJPGReadExifPreview(path)).get()), 160);

    exif->SetImageTag(ExifTagEntry::text(270, "A lake"));
    // The thumbnail is 0, so the old one has to survive; its width is checked again below.
    ASSERT_EQ(KxlExifJPGUpdateData(path, exif.get(), 0, 0), 1);
    const std::string question = "exiftool -s3 -n -ImageDescription -Orientation -ISO ";
    EXPECT_EQ(outputOf(question + path), "A lake\n6\n400\n");
    EXPECT_EQ(KBLWidth(OwnedImage(KblJPGReadExifPreview(path)).get()), 160) << "it is still there";
    ASSERT_EQ(KxlExifJPGMarkerPositionFix(path), 1);
    // A JPEG file begins with FF D8, and the first segment follows with FF and its type. Byte 3 is
    // thus the type of the first segment, and E1 is the one for Exif. Two bytes of length follow,
    // so "Exif" begins at byte 6.
    EXPECT_EQ(photo.bytes()[3], 0xE1);
    EXPECT_EQ(asText(photo.bytes()).substr(6, 4), "Exif");
    ASSERT_EQ(KblJPGUpdateExifPreview(path), 1);
    EXPECT_EQ(KBLHeight(OwnedImage(KblJPGReadExifPreview(path)).get()), 120);
    // The expected text has 7 + 2 + 4 = 13 characters. Further lines behind these would not
    // matter.
    EXPECT_EQ(outputOf(question + path).substr(0, 13), "A lake\n6\n400\n");

    const Bytes before = photo.bytes();
    // The length is given because the text contains a zero, at which the string would otherwise
    // end: 11 letters, 3 bytes and 7 letters are 21.
    const std::string profile("ICC_PROFILE\0\1\1colours", 21);
    photo.put(withSegments(before, {segment(0xE2, profile)}));
    ASSERT_EQ(KxlExifRemove(path), 1);
    EXPECT_EQ(outputOf(question + path), "6\n");
    EXPECT_NE(asText(photo.bytes()).find(profile), std::string::npos);
    EXPECT_EQ(asText(photo.bytes()).find("A lake"), std::string::npos);
    // Both files are decoded for the comparison, since their bytes must differ after the removal.
    const OwnedImage old = std::move(readBack(jpegFormat, before).image),
                     now = std::move(readBack(jpegFormat, photo.bytes()).image);
    EXPECT_GT(psnr(ReadLock(old.get()).pixels(), ReadLock(now.get()).pixels()), 100) << "the picture is the same";
}

// Appends a second picture like phones do. An index before the photograph contains its position, relative to the index.
Bytes withSecondPicture(const Bytes& photograph, const Bytes& second, bool bigEndian) {
    // Builds the index as a small TIFF structure: 8 bytes of header, then a directory with three
    // tags, whose last value holds 16 bytes for each of the two pictures.
    TiffWriter index(bigEndian);
    index.put(bigEndian ? 'M' : 'I', 1);
    index.put(bigEndian ? 'M' : 'I', 1);
    index.put(42, 2);
    index.put(8, 4);
    const Bytes pictures(32);
    const Bytes directory =
        directoryBytes({Entry::bytes(0xB000, "0100"), Entry::number(0xB001, ExifType::longNumber, 2),
                        Entry::bytes(0xB002, asText(pictures))},
                       8, 0, bigEndian);
    // The directory was built with 32 zero bytes for the pictures, to get its offsets right. They
    // are cut off here and replaced by the eight numbers below, which depend on the final size.
    index.bytes.insert(index.bytes.end(), directory.begin(), directory.end() - 32);
    // The 8 are the marker, the length and "MPF" with its zero; the 32 are the numbers still to
    // come. The index has 8 + 2 + 3 * 12 + 4 = 50 bytes so far, so 90 bytes are added to the
    // photograph.
    const uint32_t added = 8 + uint32_t(index.bytes.size()) + 32, length = uint32_t(photograph.size()) + added;
    // Offsets count from the index, which begins at byte 2 + 8 = 10 of the file. For a photograph
    // of 10,000 bytes, length is 10,090 and the offset is 10,080, which leads to byte 10,090,
    // where the second picture begins. The first picture has the offset 0 by definition.
    for (const uint32_t number : {0x20030000u, length, 0u, 0u, 0u, uint32_t(second.size()), length - 2 - 8, 0u})
        index.put(number, 4);
    Bytes file = withSegments(photograph, {segment(0xE2, std::string("MPF\0", 4) + std::string(asText(index.bytes)))});
    file.insert(file.end(), second.begin(), second.end());
    return file;
}

// The second picture is rotated with the photograph. If the photograph itself was modified, the second picture and the
// index are removed.
TEST(ExifFiles, KeepTheWayToASecondPicture) {
    const Photograph photo;
    const char* path = photo.path.c_str();
    const std::string wave = photo.folder.path + "/note.wav", backup = photo.path + ".exifbak";
    const Bytes second = written(jpegFormat, createImage(gradient(64, 48)).get()), before = photo.bytes();
    const std::string turned = photo.folder.path + "/turned.jpg";
    ASSERT_TRUE(replaceFile(turned, asText(second)));
    // Turns the second picture alone, to learn the size it must have after the photograph and its
    // second picture were turned together.
    ASSERT_EQ(KblTransformBitmap(turned.c_str(), turned.c_str(), 3, 1), 1);
    // Everything in front of the second picture counts as the photograph. If the file has 12,000
    // bytes and the second picture 2000, exiftool must answer 10000 and 2000 for the lengths, and
    // 0 and 10000 for the positions. Without an index it answers nothing.
    const auto check = [&](std::string_view change, bool isThere) {
        const bool isTurned = change == "turn" || change == "upright";
        const size_t size = isTurned ? readFile(turned)->size() : second.size(), length = photo.bytes().size() - size;
        EXPECT_EQ(outputOf("exiftool -a -s3 -MPImageLength -MPImageStart " + photo.path),
                  isThere ? fmt::format("{}\n{}\n0\n{}\n", length, size, length) : "")
            << change;
    };
    bool bigEndian = false;
    for (const auto& one : changes) {
        // The byte order alternates from one change to the next, so that both kinds of index are
        // read and rewritten.
        photo.put(withSecondPicture(before, second, std::exchange(bigEndian, !bigEndian)));
        const std::string_view name = one.name;
        ASSERT_EQ(one.change(path), 1);
        if (name != "remove") check(name, true);
    }

    photo.put(withSecondPicture(before, second, true));
    ASSERT_EQ(KxlJPGMarkerBackup(path, backup.c_str()), 1);
    // A segment of a JPEG file holds less than 65,536 bytes, so this note needs more than one, and
    // the second picture moves far back.
    ASSERT_TRUE(replaceFile(wave, std::string(100000, 's')));
    ASSERT_EQ(KxlJpegIntegrateAudio(path, wave.c_str()), 1);
    check("a long note", true);
    ASSERT_EQ(KxlExifJPGUpdateData(path, nullptr, 0, 0), 1);
    // The backup was made before the note was added, so the position in its index is outdated.
    // Restoring must adapt it to the present length.
    ASSERT_EQ(KxlJPGMarkerRestore(path, backup.c_str(), 1), 1);
    check("restored", true);
    ASSERT_EQ(KxlJpegRemoveAudio(path), 1);
    check("without the note", true);
    ASSERT_EQ(KblSaveImageWithExif(nullptr, path, OwnedImage(KblLoadImageWithExif(nullptr, path)).get(), nullptr), 1);
    check("saved", false);
    // The second picture has been gone since the saving. Restoring the old index now would lead to
    // a place behind the end of the file, so it has to be left out.
    ASSERT_EQ(KxlExifJPGUpdateData(path, nullptr, 0, 0), 1);
    ASSERT_EQ(KxlJPGMarkerRestore(path, backup.c_str(), 1), 1);
    check("restored without the picture", false);
}

// The gain map is needed for HDR screens and contains no private data. A film has sound and the place.
TEST(ExifFiles, WithoutTheirDataPhotographsKeepTheMapOfTheirLights) {
    const Photograph photo;
    const std::string packet("http://ns.adobe.com/xap/1.0/\0", 29), map = photo.folder.path + "/map.jpg",
                                                                    kept = photo.folder.path + "/kept.jpg";
    // One packet holds both the numbers of the gain map and a private source. Removal can neither
    // keep nor drop it as a whole but must separate the properties.
    const std::string uses = packet +
                             "<x:xmpmeta xmlns:x='adobe:ns:meta/'>"
                             "<rdf:RDF xmlns:rdf='http://www.w3.org/1999/02/22-rdf-syntax-ns#'><rdf:Description "
                             "xmlns:hdrgm='http://ns.adobe.com/hdr-gain-map/1.0/' hdrgm:Version='1.0' "
                             "xmlns:dc='http://purl.org/dc/elements/1.1/' dc:source='Anna' hdrgm:HDRCapacityMax='2.3'>"
                             "<hdrgm:GainMapMax><rdf:Seq><rdf:li>2.5</rdf:li><rdf:li>2.25</rdf:li><rdf:li>2</rdf:li>"
                             "</rdf:Seq></hdrgm:GainMapMax></rdf:Description></rdf:RDF></x:xmpmeta>";
    const std::string numbers("urn:iso:std:iso:ts:21496:-1\0\1\2\3", 31);
    // The second picture has its own Exif data too, so removal must also go into appended
    // pictures.
    const Bytes lights = withSegments(written(jpegFormat, createImage(gradient(64, 48)).get()),
                                      {photo.exif(), segment(0xE1, uses), segment(0xE2, numbers)});
    ASSERT_TRUE(replaceFile(map, asText(lights)));
    Bytes padded = photo.bytes();
    // The index is computed from the padded size, so the second picture does not begin right
    // behind the end of the photograph.
    padded.resize(padded.size() + 100); // some cameras align appended pictures
    Bytes file = withSecondPicture(padded, lights, false);
    // No entry of the index leads to the film, which lies behind both pictures.
    const Bytes film = segment(0, "ftypmp42 film");
    file.insert(file.end(), film.begin(), film.end());
    photo.put(file);
    EXPECT_EQ(KblHasRemovableData(photo.path.c_str()), 1);
    ASSERT_EQ(KxlExifRemove(photo.path.c_str()), 1);
    // What has to stay, such as the gain map, must not be reported as removable, or a repeated
    // removal would never come to an end.
    EXPECT_EQ(KblHasRemovableData(photo.path.c_str()), 0);

    EXPECT_EQ(outputOf("exiftool -a -s3 -Make -ISO -XMP:Source -ThumbnailImage " + photo.path), "");
    EXPECT_EQ(outputOf("exiftool -q -b -MPImage2 " + photo.path + " > " + kept), "");
    EXPECT_EQ(outputOf("exiftool -a -s3 -Make -ISO -XMP:Source -ThumbnailImage " + kept), "");
    EXPECT_EQ(outputOf("exiftool -s3 -XMP:GainMapMax -XMP:HDRCapacityMax " + kept), "2.5, 2.25, 2\n2.3\n");
    EXPECT_NE(readTextFile(kept)->find(numbers), std::string::npos);
    // compare writes the number of different pixels to the error output, hence the redirection.
    EXPECT_EQ(outputOf("compare -metric AE " + map + " " + kept + " null: 2>&1"), "0");
    // The second picture changes its size when its data are removed, so the length given in the
    // photograph's XMP data must follow.
    EXPECT_EQ(outputOf("exiftool -s3 -XMP:DirectoryItemLength " + photo.path),
              fmt::format("{}\n", readFile(kept)->size()));
    const Bytes now = photo.bytes();
    // The second picture follows directly on the end marker FF D9 and is the end of the file, so
    // the 100 bytes of padding are gone as well.
    EXPECT_TRUE(asText(now).ends_with("\xFF\xD9" + *readTextFile(kept))) << "without the film";
    EXPECT_EQ(asText(now).find("Anna"), std::string::npos);
}

// Cameras embed no profile for Adobe RGB, so without these tags the photograph would be shown too pale.
TEST(ExifFiles, WithoutTheirDataPhotographsKeepTheColorsOfAdobe) {
    const Photograph photo;
    const std::string question = "exiftool -s3 -n -Make -ISO -ColorSpace -InteropIndex ";
    // With "#=" exiftool takes the number itself instead of a name for it.
    outputOf("exiftool -q -overwrite_original -ColorSpace#=65535 -InteropIndex=R03 " + photo.path);
    for (const auto& [name, format] : {std::pair{"/a.jpg", jpegFormat}, {"/a.tif", tiffFormat}}) {
        // name + 2 skips "/a", so "/a.jpg" becomes "/bare.jpg".
        const std::string path = photo.folder.path + name, bare = photo.folder.path + "/bare" + (name + 2);
        const tagKxlFormatInfo settings{.format = format};
        // Loaded anew for each format, because the end of the loop removes the data from the
        // image.
        const OwnedImage image(KblLoadImageWithExif(nullptr, photo.path.c_str()));
        ASSERT_EQ(KblSaveImageWithExif(nullptr, path.c_str(), image.get(), &settings), 1);
        EXPECT_EQ(outputOf(question + path), "Maker\n400\n65535\nR03\n");
        EXPECT_EQ(KblHasRemovableData(path.c_str()), 1) << name;
        ASSERT_EQ(KxlExifRemove(path.c_str()), 1);
        EXPECT_EQ(KblHasRemovableData(path.c_str()), 0) << name;
        EXPECT_EQ(outputOf(question + path), "65535\nR03\n") << name;

        // Removing the data from an image in memory must keep the same two tags as removing them
        // from a file.
        ASSERT_EQ(KblDropAllButProfile(image.get()), 1);
        ASSERT_EQ(KblSaveImageWithExif(nullptr, bare.c_str(), image.get(), &settings), 1);
        EXPECT_EQ(outputOf(question + bare), "65535\nR03\n") << name;
    }
}

// A stream over bytes in memory in which one chosen read fails. It refers to the bytes without
// copying them, so they must outlive it.
class FailingDisk : public ByteStream {
public:
    FailingDisk(const Bytes& file, int reads)
        : file(file)
        , reads(reads) {}
    const Bytes& file;
    int reads; // the number of reads before one fails

private:
    size_t readAt(uint64_t position, void* to, size_t count) override {
        // With reads = 2, two reads succeed, the third one throws, and reads becomes -1. Later
        // reads succeed again, so a loader that passes over the error can finish and must remember
        // it.
        if (reads-- == 0) throw KxlError::read;
        if (position >= file.size()) return 0;
        count = std::min(count, file.size() - size_t(position));
        std::copy_n(file.begin() + ptrdiff_t(position), count, static_cast<uint8_t*>(to));
        return count;
    }
    void writeAt(uint64_t, const void*, size_t) override { throw KxlError::write; }
    uint64_t length() override { return file.size(); }
};

// Otherwise the picture could be saved over its file without the Exif data.
TEST(ExifFiles, AreOnlyMissedWithANotice) {
    const OwnedImage picture = createImage(gradient(300, 200));
    KxlCreateExifSection(picture.get(), 1)->SetImageTag(ExifTagEntry::text(270, "A lake"));
    const Bytes file = written(tiffFormat, picture.get(), {.format = tiffFormat});
    // Lets the first read fail, then the second, and so on, until the file is loaded without
    // reaching the failing one.
    for (int reads = 0;; ++reads) {
        FailingDisk disk(file, reads);
        OwnedImage image;
        errorOf([&] { image = readImage(disk, tiffFormat); });
        tagKxlFormatInfo info;
        if (image) KxlGetFormatInfo(image.get(), info);
        // Reads becomes negative only by the failure, so here all reads succeeded.
        if (disk.reads >= 0) {
            // Makes sure that the loop has tested several failures and did not end at once.
            EXPECT_GT(reads, 3);
            EXPECT_TRUE(KxlExifPresent(image.get()));
            EXPECT_FALSE(info.flags & tagKxlFormatInfo::incomplete);
            break;
        }
        // After a failed read there is either no image, or one that is marked as incomplete.
        EXPECT_TRUE(!image || info.flags & tagKxlFormatInfo::incomplete) << reads;
    }
}

TEST(ExifFiles, LieBesideOtherFormats) {
    const Photograph photo;
    const std::string path = photo.folder.path + "/a.bmp", side = path + ".exif";
    const tagKxlFormatInfo bmp{.format = bmpFormat};
    ASSERT_EQ(KblSaveImageWithExif(nullptr, path.c_str(), photo.picture.get(), &bmp), 1);
    // There is no file beside the picture yet.
    EXPECT_EQ(KblGetImageExifData(path.c_str(), nullptr), nullptr);
    const std::unique_ptr<CImageExifData> exif(KblGetImageExifData(photo.path.c_str(), nullptr));
    ASSERT_EQ(KxlExifWriteExternFile(side.c_str(), exif.get()), 1);
    const OwnedImage image(KblLoadImageWithExif(nullptr, path.c_str()));
    ASSERT_TRUE(KxlExifPresent(image.get()));
    EXPECT_EQ(KxlExifGetDataPtr(image.get())->FindExifTag(34855)->word(), 400u);
    // An image that has data keeps them: the call returns the same object instead of a new one.
    EXPECT_EQ(KxlCreateExifSection(image.get(), 1), KxlExifGetDataPtr(image.get()));
}

TEST(ExifFiles, JoinWhatAPngFileHoldsWithTheFileBesideIt) {
    const Photograph photo;
    const std::string path = photo.folder.path + "/a.png", copy = photo.folder.path + "/copy.jpg";
    const tagKxlFormatInfo png{.format = pngFormat}, jpeg{.format = jpegFormat};
    const OwnedImage taken(KblLoadImageWithExif(nullptr, photo.path.c_str()));
    ASSERT_EQ(KblSaveImageWithExif(nullptr, path.c_str(), taken.get(), &png), 1);
    Result<KblPictureExif> beside = KblPictureExif::Open(path);
    ASSERT_TRUE(beside);
    beside->SetImageTag(Entry::text(270, "A lake"));
    // The PNG file holds a different Make, so this tag shows which source wins.
    beside->SetImageTag(Entry::text(271, "Another maker"));
    ASSERT_TRUE(beside->Write());
    // The tags set through KblPictureExif win over those of the PNG file, while ISO, which was not
    // set there, still comes from the photograph. Saving as JPEG puts the joined data into one
    // file for exiftool.
    const OwnedImage told(KblLoadImageWithExif(nullptr, path.c_str()));
    ASSERT_EQ(KblSaveImageWithExif(nullptr, copy.c_str(), told.get(), &jpeg), 1);
    EXPECT_EQ(outputOf("exiftool -s3 -ImageDescription -Make -ISO " + copy), "A lake\nAnother maker\n400\n");
}
} // namespace
