/*
 * Plays, records and decodes short sounds through the public functions and checks exact bytes as
 * well as elapsed time. Played samples are read back from a file that ALSA writes, while the tests
 * of stopping and recording use its null device. The format, block length and limits are chosen so
 * that the expected sizes come out exactly.
 */
#include "platform/base/bytes.h"
#include "platform/media/sound.h"

#include <chrono>

#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/media/player.h"

namespace {
using Clock = std::chrono::steady_clock;

struct SoundTest : testing::Test {
    void SetUp() override {
        if (!mediaAvailable()) GTEST_SKIP() << "built without media";
    }
    // The members are initialized in this order, and each of the next two needs the one before it.
    const TestFolder folder;
    // ALSA's file device writes the played samples to a file.
    const std::string heard = folder.path + "/heard.raw";
    const SoundDevice recorder{"file:FILE='" + heard + "',FORMAT=raw", 20};
};

TEST_F(SoundTest, EverySampleIsHeardOnceAndNoneAfterAStop) {
    const SoundFormat format{2, 8000, 16};
    std::vector<uint8_t> samples(8000 * 4 / 5); // 200 ms
    // The second term shifts the pattern every 256 bytes; without it the bytes would repeat, and a
    // lost or doubled block could go unnoticed.
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = uint8_t(i * 7 + i / 256);
    // 400 bytes are 100 samples or 12.5 ms, less than one block of 20 ms.
    for (const size_t length : {samples.size(), size_t(400)}) { // the second one is shorter than the device's buffer
        const std::span part = std::span(samples).first(length);
        ASSERT_TRUE(playSound(recorder, format, part, false, nullptr));
        EXPECT_EQ(readFile(heard).valueOr({}), std::vector(part.begin(), part.end()));
    }
    const auto begin = Clock::now();
    const auto stop = [](const SoundProgress&) { return false; };
    // At 32000 bytes per second this is a minute of silence, so finishing within 40 seconds shows
    // that the rest wasn't waited for.
    EXPECT_TRUE(playSound({"null", 20}, format, std::vector<uint8_t>(32000 * 60), false, stop));
    EXPECT_LT(Clock::now() - begin, std::chrono::seconds(40));
}

// A device that delivers everything immediately would fill the disk before the user can stop the recording.
TEST_F(SoundTest, RecordingTakesItsTime) {
    const auto begin = Clock::now();
    size_t recorded = 0;
    const auto writer = [&](std::span<const uint8_t> piece) { return (recorded += piece.size()) > 0; };
    // A block of 20 ms has 160 bytes, so the 25th block reaches exactly 4000. That is half a
    // second of sound, and the time checked below leaves some tolerance.
    const auto watcher = [&](const SoundProgress& progress) { return progress.bytes < 4000; };
    EXPECT_TRUE(recordSound({"null", 20}, {1, 8000, 8}, writer, watcher));
    EXPECT_EQ(recorded, 4000u);
    EXPECT_GT(Clock::now() - begin, std::chrono::milliseconds(400));
}

TEST_F(SoundTest, FilesAreDecodedWithinTheirLimit) {
    // The length is given explicitly because the text contains zero bytes, which would otherwise
    // end it early.
    const std::string file = std::string("RIFF\x34\0\0\0WAVEfmt \x10\0\0\0\3\0\1\0\x40\x1F\0\0\0\x7D\0\0\4\0\x20\0"
                                         "data\x10\0\0\0\0\0\0\0\0\0\0\x3F\0\0\0\xBF\0\0\x80\x3E",
                                         60);
    const std::span bytes = asBytes(file);
    // The limit applies to the decoded samples, not to the file: 8 bytes are just enough here, and
    // 7 below are too few.
    const Result<DecodedSound> sound = decodeSound(bytes, 8);
    ASSERT_TRUE(sound);
    EXPECT_EQ(sound->format.samplesPerSecond, 8000);
    EXPECT_EQ(sound->samples.size(), 8u);
    EXPECT_NEAR(int16_t(sound->samples[2] | sound->samples[3] << 8), 16384, 1) << "floats reach to 1";
    EXPECT_FALSE(decodeSound(bytes, 7));
    EXPECT_FALSE(decodeSound(bytes.first(20), 100));
}
} // namespace
