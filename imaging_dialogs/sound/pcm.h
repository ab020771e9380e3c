// Plain samples: 8 bits without a sign, or 16 with one, channels beside each other.
#pragma once

#include "platform/media/sound.h"

constexpr size_t mostSoundBytes = 1 << 30; // more than an hour and a half of music

inline int sampleAt(std::span<const uint8_t> samples, size_t index) { // of 16 bits
    return int16_t(samples[2 * index] | samples[2 * index + 1] << 8);
}
inline void putSample(std::span<uint8_t> samples, size_t index, int value) {
    samples[2 * index] = uint8_t(value);
    samples[2 * index + 1] = uint8_t(value >> 8);
}
inline uint8_t silenceOf(const SoundFormat& format) { return format.bitsPerSample == 8 ? 0x80 : 0; }
inline bool sameFormat(const SoundFormat& a, const SoundFormat& b) {
    return a.channels == b.channels && a.samplesPerSecond == b.samplesPerSecond && a.bitsPerSample == b.bitsPerSample;
}

// In any other format; a different rate keeps the length in time and all that both rates can hold.
Result<std::vector<uint8_t>> convertSamples(std::span<const uint8_t> samples, const SoundFormat& from,
                                            const SoundFormat& to);
