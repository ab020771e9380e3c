/*
 * Checks the sound format, loads the media backend and passes it callbacks that move the samples
 * block by block. For playing, the callback cuts the next piece out of the caller's memory; for
 * recording, it hands each block to the writer. Both keep a running progress for the watcher,
 * whose answer decides whether to go on. Decoding is left to the backend entirely.
 */
#include "platform/media/sound.h"

#include <algorithm>
#include <cstdlib>

#include "platform/media/backend_link.h"

namespace {

double levelOf(const SoundFormat& format, std::span<const uint8_t> samples) {
    int loudest = 0;
    if (format.bitsPerSample == 8) {
        // Unsigned samples are silent at 128. The shift brings them to the 16-bit scale, so 255
        // gives 127 * 256 = 32512.
        for (uint8_t sample : samples)
            loudest = std::max(loudest, std::abs(sample - 128) << 8);
    } else {
        // Samples have their low byte first, and a single byte left at the end is ignored. -32768
        // would give slightly more than 1, hence the limit below.
        for (size_t i = 0; i + 1 < samples.size(); i += 2)
            loudest = std::max(loudest, std::abs(int(int16_t(samples[i] | samples[i + 1] << 8))));
    }
    return std::min(loudest / 32767.0, 1.0);
}

bool isKnown(const SoundFormat& format) {
    return format.channels > 0 && format.samplesPerSecond > 0 &&
           (format.bitsPerSample == 8 || format.bitsPerSample == 16);
}

Result<void> result(const std::string& failure) {
    if (failure.empty()) return {};
    return Error{-1, failure};
}
const Error notAvailable{-1, "Sound is not available."};
const Error unknownFormat{-1, "This sound format can't be played or recorded."};

} // namespace

bool prepareSound() { return openMediaBackend() != nullptr; }

Result<void> playSound(const SoundDevice& device, const SoundFormat& format, std::span<const uint8_t> samples,
                       bool loop, const SoundWatcher& watcher) {
    if (!isKnown(format)) return unknownFormat;
    MediaBackend* backend = openMediaBackend();
    if (!backend) return notAvailable;
    // Drops an incomplete sample at the end: of 10 bytes in 16-bit stereo, 8 are played.
    const size_t whole = samples.size() - samples.size() % format.bytesPerSample();
    // At 22050 samples per second, 100 ms of 16-bit mono are 2205 * 2 = 4410 bytes. At least one
    // sample is taken, so that very short pieces still advance.
    const size_t piece =
        std::max<size_t>(size_t(format.samplesPerSecond) * size_t(device.pieceMilliseconds) / 1000, 1) *
        format.bytesPerSample();
    size_t at = 0;
    SoundProgress progress;
    return result(backend->play(device, format, [&]() -> std::optional<std::span<const uint8_t>> {
        // The watcher hears of a block when the next one is requested, so it isn't called before
        // the first.
        if (progress.bytes > 0 && watcher && !watcher(progress)) return std::nullopt;
        // Without a loop, the backend gets an empty piece once everything has been handed out.
        if (at == whole && loop) at = 0;
        const auto next = samples.subspan(at, std::min(piece, whole - at));
        at += next.size();
        progress.bytes += next.size();
        progress.level = levelOf(format, next);
        return next;
    }));
}

Result<void> recordSound(const SoundDevice& device, const SoundFormat& format, const SoundWriter& writer,
                         const SoundWatcher& watcher) {
    if (!isKnown(format)) return unknownFormat;
    MediaBackend* backend = openMediaBackend();
    if (!backend) return notAvailable;
    SoundProgress progress;
    bool full = false;
    const std::string failure = backend->record(device, format, [&](std::span<const uint8_t> samples) {
        // Remembered separately because a full store and a watcher's stop both end the recording
        // by returning false, but only the first is an error.
        full = !writer(samples);
        progress.bytes += samples.size();
        progress.level = levelOf(format, samples);
        return !full && (!watcher || watcher(progress));
    });
    if (full) return Error{-1, "The recording can't be stored."};
    return result(failure);
}

Result<DecodedSound> decodeSound(std::span<const uint8_t> file, size_t mostBytes) {
    MediaBackend* backend = openMediaBackend();
    if (!backend) return notAvailable;
    return backend->decode(file, mostBytes);
}
