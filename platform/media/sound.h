// Sound samples in memory: playing them, and recording from the microphone. Any thread, one at a time for each object.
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
// Called on the calling thread after each piece; false stops.
using SoundWatcher = std::function<bool(const SoundProgress&)>;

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

#pragma GCC visibility pop
