/*
 * Holds the samples separately from the rest of the WaveFile, so that they can be shared with
 * another thread. While isLent is set, the functions that replace the samples refuse to work.
 * Changes through the clip's functions clear source, the bytes of the loaded file, so GetFile()
 * then builds a new one.
 */
#include "imaging_dialogs/sound/sound_clip.h"

#include "imaging_dialogs/sound/pcm.h"
#include "platform/base/numbers.h"

namespace {
const Error lent{-1, "The sound is being played or recorded."};

uint64_t bytesPerSecond(const SoundFormat& format) {
    return uint64_t(format.samplesPerSecond) * format.bytesPerSample();
}
} // namespace

Result<void> CSoundClip::CreateEmpty(const SoundFormat& format, int milliseconds) {
    if (isLent) return lent;
    // bytesPerSample() covers all channels. Half a second at 44100 with two 16-bit channels has
    // 22050 frames, or 88200 bytes.
    const uint64_t frames = uint64_t(format.samplesPerSecond) * uint64_t(milliseconds) / 1000;
    const auto size = (CheckedSize(frames) * format.bytesPerSample()).upTo(mostSoundBytes);
    std::vector<uint8_t> silence;
    if (!size || !tryResize(silence, *size)) return Error{-1, "The sound would become too long."};
    std::ranges::fill(silence, silenceOf(format));
    wave = {format, {}, false, {}};
    samples = std::make_shared<std::vector<uint8_t>>(std::move(silence));
    source.clear();
    return {};
}

Result<void> CSoundClip::Load(std::vector<uint8_t> file) {
    if (isLent) return lent;
    Result<WaveFile> read = readWave(file);
    if (!read) return read.error();
    // The samples must be moved out first, so that wave gets the rest with an empty vector.
    samples = std::make_shared<std::vector<uint8_t>>(std::move(read->samples));
    wave = std::move(*read);
    source = std::move(file);
    return {};
}

Result<void> CSoundClip::Convert(const SoundFormat& format) {
    if (isLent) return lent;
    if (sameFormat(format, wave.format)) return {};
    Result<std::vector<uint8_t>> converted = convertSamples(*samples, wave.format, format);
    if (!converted) return converted.error();
    // Allocates a new vector instead of changing the old one, which may still be held through a
    // pointer from LendSamples().
    samples = std::make_shared<std::vector<uint8_t>>(std::move(*converted));
    wave.format = format;
    source.clear();
    return {};
}

// The new samples must already have the clip's format, as nothing is converted. After lending,
// TakeBack() has to come first.
bool CSoundClip::ReplaceSamples(std::vector<uint8_t> recorded) {
    if (isLent || recorded.empty()) return false;
    samples = std::make_shared<std::vector<uint8_t>>(std::move(recorded));
    source.clear();
    return true;
}

void CSoundClip::SetPacked(bool on) {
    // Setting the same value again keeps the original file.
    if (on != wave.isPacked) source.clear();
    wave.isPacked = on;
}

Result<std::vector<uint8_t>> CSoundClip::GetFile() const {
    // Comes before the check of isLent, so a clip with its original file can be saved even while
    // lent.
    if (!source.empty()) return source;
    if (isLent || samples->empty()) return lent;
    WaveFile file = wave;
    file.samples = *samples;
    return buildWave(file);
}

CSoundClip::Samples CSoundClip::LendSamples() {
    isLent = true;
    return samples;
}

// Multiplying first keeps the milliseconds: 88200 bytes at 176400 per second give 500.
int64_t CSoundClip::DurationOf(uint64_t bytes) const { return int64_t(bytes * 1000 / bytesPerSecond(wave.format)); }
