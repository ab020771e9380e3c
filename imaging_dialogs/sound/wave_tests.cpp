/*
 * Checks the reading and building of WAV files, the conversion of samples and the clip that holds
 * a sound. Where exact bytes matter, files are put together by small helpers instead of
 * buildWave(), so a mistake there can't hide in the expected result. Compressed sound is also
 * compared with decodeSound(), ffprobe and ffmpeg; the latter two have to be installed. Tones are
 * calculated, so lossy formats and new sample rates can be judged by their largest deviation.
 */
#include "imaging_dialogs/sound/sound_clip.h"

#include <cmath>
#include <numbers>

#include <fmt/format.h>

#include "imaging/metadata/test_commands.h"
#include "imaging_dialogs/sound/ima_adpcm.h"
#include "imaging_dialogs/sound/pcm.h"
#include "platform/base/bytes.h"
#include "platform/base/reader.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/classes/device_contexts.h"

namespace {
using Bytes = std::vector<uint8_t>;
using namespace std::string_literals;

// Generates a tone in all channels. In the second one it is an octave higher.
Bytes tone(const SoundFormat& format, double hertz, int milliseconds, double loudness = 0.5) {
    const int frames = format.samplesPerSecond * milliseconds / 1000;
    Bytes samples(size_t(frames) * format.bytesPerSample());
    // i counts the samples of all channels in turn: i % channels is the channel, i / channels the
    // frame. In stereo, i = 5 is frame 2 of the second channel, which has twice the frequency.
    for (int i = 0; i < frames * format.channels; ++i) {
        const double turns = hertz * (i % format.channels + 1) * (i / format.channels) / format.samplesPerSecond;
        const double value = std::sin(turns * 2 * std::numbers::pi) * loudness;
        if (format.bitsPerSample == 16)
            putSample(samples, size_t(i), int(value * 32767));
        else
            samples[size_t(i)] = uint8_t(128 + value * 127);
    }
    return samples;
}

// Returns the largest difference of 16-bit samples, ignoring both ends, where the filter has samples on one side only.
int difference(const Bytes& a, const Bytes& b, size_t margin = 100) {
    // Different sizes give 100,000, which is more than two 16-bit samples can differ, so it
    // exceeds the limits used in the tests.
    int most = a.size() == b.size() ? 0 : 100'000;
    // The margin counts samples, not frames. It is added on the left because subtracting it from a
    // short size would wrap around.
    for (size_t i = margin; i + margin < std::min(a.size(), b.size()) / 2; ++i)
        most = std::max(most, std::abs(sampleAt(a, i) - sampleAt(b, i)));
    return most;
}

std::string bytes(std::string_view text) { return std::string(text); }
// Copies the bytes from memory, so it needs a little-endian machine to match the byte order of the
// file.
std::string number(uint32_t value, size_t width = 4) { return {reinterpret_cast<const char*>(&value), width}; }
// The fill byte after odd content isn't counted in the size.
std::string chunk(std::string_view id, const std::string& content) {
    return bytes(id) + number(uint32_t(content.size())) + content + std::string(content.size() % 2, '\0');
}
std::string plainFormat(int channels, int rate, int bits) {
    const int align = channels * bits / 8;
    return chunk("fmt ", number(1, 2) + number(uint32_t(channels), 2) + number(uint32_t(rate)) +
                             number(uint32_t(rate * align)) + number(uint32_t(align), 2) + number(uint32_t(bits), 2));
}
Bytes riff(const std::string& chunks) {
    const std::string file = chunk("RIFF", "WAVE" + chunks);
    return {file.begin(), file.end()};
}

// The three bytes of "odd " test that the fill byte is skipped. IXYZ and eucm aren't known as
// texts, so they are read as bytes and left out when building, while etim moves from the "exif"
// list to the "INFO" list.
TEST(Wave, KeepsTextsAndAllSamples) {
    const Bytes file =
        riff(chunk("odd ", "123") + plainFormat(1, 22050, 16) +
             chunk("LIST", "INFO" + chunk("INAM", "Lake\0"s) + chunk("IXYZ", "12")) +
             chunk("LIST", "exif" + chunk("etim", "12:30\0"s) + chunk("eucm", "ASCII")) + chunk("data", "abcdef"));
    const Result<WaveFile> wave = readWave(file);
    ASSERT_TRUE(wave);
    EXPECT_EQ(wave->format.samplesPerSecond, 22050);
    EXPECT_FALSE(wave->isPacked);
    ASSERT_EQ(wave->items.size(), 4u);
    EXPECT_EQ(wave->items[0].text, "Lake");
    EXPECT_EQ(wave->items[2].text, "12:30");
    EXPECT_EQ(wave->items[3].bytes.size(), 5u);
    EXPECT_EQ(buildWave(*wave).valueOr({}),
              riff(plainFormat(1, 22050, 16) +
                   chunk("LIST", "INFO" + chunk("INAM", "Lake\0"s) + chunk("etim", "12:30\0"s)) +
                   chunk("data", "abcdef")));
}

TEST(Wave, RefusesWhatIsDamaged) {
    const std::string format = plainFormat(1, 8000, 8), data = chunk("data", "abcd");
    EXPECT_TRUE(readWave(riff(format + data)));
    const std::string cases[] = {
        data,                                          // no "fmt " chunk
        format,                                        // no "data" chunk
        format + "data" + number(1000) + "abcd",       // the chunk is shorter than its size says
        format + data + "tail",                        // an incomplete chunk header
        chunk("fmt ", number(1, 2) + "123456") + data, // the "fmt " chunk is too short
        plainFormat(0, 8000, 8) + data,                // no channels
        plainFormat(1, 0, 8) + data,                   // sample rate 0
        chunk("fmt ", number(17, 2) + number(1, 2) + number(8000) + number(0) + number(0, 2) + number(4, 2)) + data,
        chunk("fmt ", number(0x7777, 2) + number(1, 2) + number(8000) + number(0) + number(0, 2) + number(4, 2)) + data,
    };
    for (const std::string& one : cases)
        EXPECT_FALSE(readWave(riff(one))) << &one - cases;
    EXPECT_FALSE(readWave(Bytes(30)));
    EXPECT_FALSE(readWave({}));
}

struct WaveFiles : testing::Test {
    std::string write(const Bytes& file) const {
        EXPECT_TRUE(replaceFile(path, asText(file)));
        return path;
    }
    const TestFolder folder;
    const std::string path = folder.path + "/note.wav";
};

// 700 ms at 22050 Hz are 15435 frames: 15 mono blocks of 1017 and 180 frames in a sixteenth. Only
// the number in "fact" tells where the sound ends, so the other decoder may return more, but up to
// that point both must agree exactly.
TEST_F(WaveFiles, OtherProgramsHearTheSame) {
    for (const SoundFormat& format : {SoundFormat{1, 22050, 16}, {2, 44100, 16}}) {
        const Bytes samples = tone(format, 300, 700);
        const Bytes packed = buildWave({format, samples, true, {}}).valueOr({});
        const std::string facts = outputOf("ffprobe -v error -show_entries stream=codec_name,sample_rate,channels "
                                           "-of csv=p=0 " +
                                           write(packed));
        EXPECT_EQ(facts, fmt::format("adpcm_ima_wav,{},{}\n", format.samplesPerSecond, format.channels));
        const Result<DecodedSound> theirs = decodeSound(packed, 1 << 20);
        const Result<WaveFile> own = readWave(packed);
        ASSERT_TRUE(theirs && own);
        EXPECT_EQ(own->samples.size(), samples.size()) << "the last block isn't full";
        ASSERT_GE(theirs->samples.size(), samples.size());
        EXPECT_TRUE(std::ranges::equal(own->samples, std::span(theirs->samples).first(samples.size())));
        EXPECT_LT(difference(own->samples, samples), 1500);
    }
    // A block of 512 bytes contains 1017 samples.
    const Bytes packed = buildWave({{1, 22050, 16}, Bytes(2034), true, {}}).valueOr({});
    ByteReader reader(packed);
    // Byte 28 is the byte rate: it follows 12 bytes of RIFF header, 8 of chunk header and 8 for
    // tag, channels and sample rate.
    ASSERT_TRUE(reader.seek(28));
    EXPECT_EQ(reader.u32(), 11100u);
    EXPECT_EQ(reader.u16(), 512);
    // Reads two fields at once: 4 bits per sample and, in the upper half, an extension of 2 bytes.
    EXPECT_EQ(reader.u32(), 0x20004u);
    // A mono block starts with a 4-byte header that holds one sample, and each further byte holds
    // two: 1 + 508 * 2.
    EXPECT_EQ(reader.u16(), 1017);
}

TEST_F(WaveFiles, AllKindsCanBeRead) {
    const SoundFormat format{1, 8000, 16};
    const Bytes samples = tone(format, 300, 250);
    const std::string from = write(buildWave({format, samples, false, {}}).valueOr({}));
    // The tolerances fit what each codec loses: nothing for 24 bits and floats, up to one step of
    // 256 for 8 bits, more for the compressed ones.
    const struct {
        const char* codec;
        bool isPacked;
        int tolerance;
    } cases[] = {{"pcm_s24le", false, 0},      {"pcm_f32le", false, 0},  {"pcm_u8", false, 256},
                 {"pcm_alaw", true, 520},      {"pcm_mulaw", true, 520}, {"adpcm_ms", true, 1500},
                 {"adpcm_ima_wav", true, 1500}};
    std::string command = "ffmpeg -v error -i " + from;
    for (const auto& one : cases)
        command += fmt::format(" -c:a {} {}/{}.wav", one.codec, folder.path, one.codec);
    outputOf(command);
    for (const auto& [codec, isPacked, tolerance] : cases) {
        const Result<WaveFile> read = readWave(readFile(folder.path + "/" + codec + ".wav").valueOr({}));
        ASSERT_TRUE(read) << codec;
        EXPECT_EQ(read->isPacked, isPacked) << codec;
        const Bytes heard = convertSamples(read->samples, read->format, format).valueOr({});
        ASSERT_GE(heard.size(), samples.size()) << codec;
        // Codecs with blocks may add samples at the end. They are cut off, as difference() doesn't
        // accept different sizes.
        EXPECT_LE(difference({heard.begin(), heard.begin() + ptrdiff_t(samples.size())}, samples), tolerance) << codec;
    }
}

TEST(Samples, KeepTheirSoundInOtherFormats) {
    const SoundFormat cd{2, 44100, 16};
    const Bytes source = tone(cd, 200, 300);
    for (const SoundFormat& format : {SoundFormat{2, 22050, 16}, {2, 8000, 16}, {2, 48000, 16}, {2, 11025, 16}}) {
        const Bytes converted = convertSamples(source, cd, format).valueOr({});
        EXPECT_LT(difference(converted, tone(format, 200, 300), 300), 60) << format.samplesPerSecond;
    }
    // Frequencies that the lower rate can't represent must be removed, not become other tones.
    const Bytes high = convertSamples(tone({1, 44100, 16}, 7000, 300), {1, 44100, 16}, {1, 8000, 16}).valueOr({});
    // At 8000 Hz only tones below 4000 Hz can be represented; without a filter, 7000 Hz would come
    // back as 1000 Hz. So near silence is expected.
    EXPECT_LT(difference(high, Bytes(high.size())), 100);

    // Two stereo frames: 0x1000 and 0x3000, then 32767 and -32768. For 8 bits, 0x80 is added to
    // the upper byte, so 0x10 becomes 0x90. For mono the channels are averaged: 0x2000, and -0.5
    // is rounded down to -1.
    const Bytes four = {0x00, 0x10, 0x00, 0x30, 0xFF, 0x7F, 0x00, 0x80};
    EXPECT_EQ(convertSamples(four, cd, {2, 44100, 8}).valueOr({}), (Bytes{0x90, 0xB0, 0xFF, 0x00}));
    EXPECT_EQ(convertSamples(four, cd, {1, 44100, 16}).valueOr({}), (Bytes{0x00, 0x20, 0xFF, 0xFF}));
    EXPECT_EQ(convertSamples(Bytes{0x90}, {1, 44100, 8}, cd).valueOr({}), (Bytes{0x00, 0x10, 0x00, 0x10}));
    // 100 * 11025 / 8000 = 137.8, so 137 whole frames.
    EXPECT_EQ(convertSamples(Bytes(100, 0x80), {1, 8000, 8}, {1, 11025, 8}).valueOr({}), Bytes(137, 0x80));
    // 2^20 seconds of sound would need about 185 GB, so the conversion has to fail.
    EXPECT_FALSE(convertSamples(Bytes(1 << 20), {1, 1, 8}, {2, 44100, 16}));
}

TEST(SoundClip, KeepsItsFileUntilItIsChanged) {
    // The "cue " chunk, which readWave() ignores, shows whether the clip returns the file as it
    // was loaded or builds a new one.
    const Bytes file = riff(plainFormat(1, 22050, 16) + chunk("cue ", "kept") + chunk("data", std::string(44100, 'a')));
    CSoundClip clip;
    ASSERT_TRUE(clip.Load(file));
    EXPECT_EQ(clip.GetDuration(), 1000);
    EXPECT_EQ(clip.GetFile().valueOr({}), file);
    EXPECT_FALSE(clip.Load(Bytes(100)));
    EXPECT_EQ(clip.GetDuration(), 1000) << "a failure changes nothing";

    // While the samples are lent, nothing may replace them: each of these calls has to fail until
    // TakeBack().
    const CSoundClip::Samples lent = clip.LendSamples();
    EXPECT_FALSE(clip.Load(file) || clip.Convert({1, 8000, 8}) || clip.ReplaceSamples(Bytes(8)) ||
                 clip.CreateEmpty({}, 10));
    clip.TakeBack();
    ASSERT_TRUE(clip.Convert({1, 22050, 8}));
    // The file is built anew, so "cue " is gone. 'a' is 0x61, so each old sample is 0x6161, and
    // its upper byte plus 0x80 gives 0xE1.
    EXPECT_EQ(clip.GetFile().valueOr({}), riff(plainFormat(1, 22050, 8) + chunk("data", std::string(22050, '\xE1'))));
    ASSERT_TRUE(clip.CreateEmpty({2, 8000, 8}, 500));
    EXPECT_EQ(clip.GetDuration(), 500);
    ASSERT_TRUE(clip.CreateEmpty({2, 8000, 16}, 0));
    EXPECT_FALSE(clip.GetFile());
}

TEST(SoundClip, ShowsEachChannel) {
    // Returns the rows where the waveform is drawn.
    const auto linesAt = [](const SoundFormat& format, const Bytes& samples, int x) {
        CSoundClip clip;
        EXPECT_TRUE(clip.CreateEmpty(format, 0));
        EXPECT_TRUE(clip.ReplaceSamples(samples));
        const CMemoryDC dc(nullptr, {104, 68});
        clip.DrawWaveform(dc, 104, 68);
        std::string rows;
        for (int y = 0; y < 68; ++y)
            if (GetPixel(dc, x, y) == RGB(0, 255, 0)) rows += " " + std::to_string(y);
        return rows;
    };
    const SoundFormat mono{1, 8000, 16};
    Bytes steps(800);
    // Pairs of 0 and 2048 alternate, so the line has to span both values, here rows 34 to 36.
    // Silence gives a single row per channel: 34 in mono, 18 and 50 in stereo.
    for (size_t i = 0; i < 400; ++i)
        putSample(steps, i, i % 4 < 2 ? 0 : 2048);
    EXPECT_EQ(linesAt(mono, steps, 50), " 34 35 36");
    EXPECT_EQ(linesAt(mono, steps, 2), "");
    EXPECT_EQ(linesAt({1, 8000, 8}, Bytes(400, 128), 50), " 34");
    EXPECT_EQ(linesAt({2, 8000, 16}, Bytes(1600), 50), " 18 50");
    EXPECT_EQ(linesAt({2, 8000, 8}, Bytes(800, 128), 50), " 18 50");
}
} // namespace
