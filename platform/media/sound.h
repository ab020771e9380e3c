// Sound samples in memory: playing them, recording from the microphone, and taking them out of files. Any thread.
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
    uint64_t bytes = 0; // played or recorded so far
    double level = 0;   // the loudest sample of the last piece, 0 to 1
};
// Called on the calling thread after each piece; false stops, and what the device still holds isn't heard.
using SoundWatcher = std::function<bool(const SoundProgress&)>;

// Loads what plays and records, which takes a moment at the first time. False: there is none.
bool prepareSound();

// Both work piece by piece (a piece lasts so many milliseconds) and return when they are done or stopped. The device is
// a name of the sound system; empty = the user's usual one.
struct SoundDevice {
    std::string name;
    int pieceMilliseconds = 100;
};
Result<void> playSound(const SoundDevice& device, const SoundFormat& format, std::span<const uint8_t> samples,
                       bool loop, const SoundWatcher& watcher);
// Hands each piece to the writer, which answers false when it can't take more.
using SoundWriter = std::function<bool(std::span<const uint8_t>)>;
Result<void> recordSound(const SoundDevice& device, const SoundFormat& format, const SoundWriter& writer,
                         const SoundWatcher& watcher);

struct DecodedSound {
    SoundFormat format;
    std::vector<uint8_t> samples;
};
// Of a sound file in memory, whatever way it is packed, as 16 bits. Longer sounds than allowed are refused.
Result<DecodedSound> decodeSound(std::span<const uint8_t> file, size_t mostBytes);

#pragma GCC visibility pop
