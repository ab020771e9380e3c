// Uncompressed samples: unsigned with 8 bits, or signed with 16 bits. The channels are interleaved.
#pragma once

#include "platform/media/sound.h"

constexpr size_t mostSoundBytes = 1 << 30; // more than one and a half hours of music

inline int sampleAt(std::span<const uint8_t> samples, size_t index) { // for 16 bits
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

// Converts samples to another format. A different sample rate keeps the duration and all frequencies that both rates
// can represent.
Result<std::vector<uint8_t>> convertSamples(std::span<const uint8_t> samples, const SoundFormat& from,
                                            const SoundFormat& to);
