#include "imaging/metadata/audio_notes.h"

#include <algorithm>

#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/test_photograph.h"

namespace {
struct AudioNotes : testing::Test {
    std::string text(const std::string& file) { return readTextFile(file).valueOr("missing"); }
    const Photograph photo;
    const char* path = photo.path.c_str();
    const std::string wave = photo.folder.path + "/spoken.wav", out = photo.folder.path + "/out.wav";
};

TEST_F(AudioNotes, TravelInsideOfPhotographs) {
    const Bytes before = photo.bytes();
    EXPECT_EQ(KxlJpegHasAudio(path), 0);
    const struct {
        size_t size, segments, lastLength;
    } cases[] = {{65489, 1, 65532}, {65490, 2, 16}, {200000, 4, 200000 - 65489 - 2 * 65517 + 15}, {5, 1, 48}};
    for (const auto& one : cases) {
        std::string sound(one.size, 's');
        sound.back() = 'e';
        ASSERT_TRUE(replaceFile(wave, sound));
        ASSERT_EQ(KxlJpegIntegrateAudio(path, wave.c_str()), 1) << "in place of the one before";
        MemoryStream file;
        file.write(photo.bytes().data(), photo.bytes().size());
        const JpegSegments segments = readSegments(file);
        EXPECT_EQ(std::ranges::count(segments.all, 0xE2, &JpegSegment::code), ptrdiff_t(one.segments));
        EXPECT_EQ(segments.all[segments.leading - 1].size, one.lastLength + 2);
        ASSERT_EQ(KxlJpegExtractAudio(path, out.c_str()), 1);
        EXPECT_EQ(text(out), sound);
    }
    std::string name;
    int temporary = 0;
    ASSERT_EQ(KxlAudioGetFile(path, name, temporary), 1);
    EXPECT_EQ(temporary, 1);
    EXPECT_EQ(text(name), text(out));
    EXPECT_TRUE(deleteFile(name));

    ASSERT_EQ(KxlAudioDelete(path), 1);
    EXPECT_EQ(photo.bytes(), before);
    EXPECT_EQ(KxlJpegExtractAudio(path, out.c_str()), 0);
    EXPECT_EQ(text(out).size(), 5u) << "without a note the named file stays";
    ASSERT_TRUE(replaceFile(wave, ""));
    EXPECT_EQ(KxlJpegIntegrateAudio(path, wave.c_str()), 0);
    EXPECT_EQ(photo.bytes(), before);
}

TEST_F(AudioNotes, LieBesidePhotographs) {
    std::string name;
    int temporary = 1;
    EXPECT_EQ(KxlAudioGetFile(path, name, temporary), 0);
    ASSERT_TRUE(replaceFile(photo.folder.path + "/photo.WAV", "beside"));
    EXPECT_EQ(KxlAudioPresent(path), 1);
    ASSERT_EQ(KxlAudioGetFile(path, name, temporary), 1);
    EXPECT_EQ(temporary, 0);
    EXPECT_EQ(text(name), "beside");

    ASSERT_TRUE(replaceFile(photo.folder.path + "/snd_7.wav", "named"));
    const std::unique_ptr<CImageExifData> exif(KxlCreateExifSection(0, 1));
    exif->SetExifTag(ExifTagEntry::text(40964, "\\DCIM\\SND_7.WAV  "));
    ASSERT_EQ(KxlExifJPGUpdateData(path, exif.get(), 0, 0), 1);
    ASSERT_EQ(KblGetAssociatedAudioName(path, name), 1);
    EXPECT_EQ(text(name), "named");

    // Formats that can't contain Exif data have them in a separate file.
    const std::string other = photo.folder.path + "/photo.png";
    ASSERT_TRUE(replaceFile(other, "picture"));
    ASSERT_EQ(KxlExifWriteExternFile((other + ".exif").c_str(), exif.get()), 1);
    ASSERT_EQ(KxlAudioGetFile(other.c_str(), name, temporary), 1);
    EXPECT_EQ(text(name), "named");

    EXPECT_EQ(KxlAudioDelete(path), 1);
    EXPECT_EQ(KxlAudioPresent(path), 1) << "only the note inside goes";
    EXPECT_EQ(KxlAudioDelete(other.c_str()), 1);
    EXPECT_EQ(KxlAudioDelete(other.c_str()), 0);
}
} // namespace
