// Sound samples in memory: plays them, records them from the microphone, and reads them from files. All functions may
// be called from any thread.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

struct SoundFormat {
    int channels = 1, samplesPerSecond = 22050;
    int bitsPerSample = 16; // 8 (unsigned) or 16 (signed)
    size_t bytesPerSample() const { return size_t(channels) * size_t(bitsPerSample) / 8; }
};

struct SoundProgress {
    uint64_t bytes = 0; // total played or recorded so far
    double level = 0;   // the loudest sample of the last block, 0 to 1
};
// Called on the calling thread after each block. Returning false stops at once: what is still in the device's buffer
// isn't played.
using SoundWatcher = std::function<bool(const SoundProgress&)>;

// Loads the plug-in, which takes a moment at the first call. False if it isn't available.
bool prepareSound();

// Both functions work block by block and return when they are done or stopped. `pieceMilliseconds` is the length of a
// block. The device is a name of the sound system; empty = the default device.
struct SoundDevice {
    std::string name;
    int pieceMilliseconds = 100;
};
Result<void> playSound(const SoundDevice& device, const SoundFormat& format, std::span<const uint8_t> samples,
                       bool loop, const SoundWatcher& watcher);
// Gets each recorded block and returns false if it can't take more.
using SoundWriter = std::function<bool(std::span<const uint8_t>)>;
Result<void> recordSound(const SoundDevice& device, const SoundFormat& format, const SoundWriter& writer,
                         const SoundWatcher& watcher);

struct DecodedSound {
    SoundFormat format;
    std::vector<uint8_t> samples;
};
// Decodes a sound file in memory to 16 bits. An error if the sound is longer than allowed.
Result<DecodedSound> decodeSound(std::span<const uint8_t> file, size_t mostBytes);

#pragma GCC visibility pop
