// IMA ADPCM, the usual compression of audio notes: 4 bits for each sample, in blocks that can be decoded
// independently.
#pragma once

#include "platform/media/sound.h"

struct AdpcmBlocks {
    int channels = 1;
    size_t bytes = 0; // size of a block, including a header of 4 bytes for each channel
    bool isGood() const { return channels > 0 && bytes >= 4 * size_t(channels); }
    size_t frames() const { return (bytes - 4 * size_t(channels)) * 2 / size_t(channels) + 1; }
    static AdpcmBlocks usual(const SoundFormat& format); // higher sample rates have larger blocks
};

// The samples have 16 bits. If the last block isn't full, it is padded with the last sample.
std::vector<uint8_t> encodeAdpcm(std::span<const uint8_t> samples, const AdpcmBlocks& blocks);
std::vector<uint8_t> decodeAdpcm(std::span<const uint8_t> packed, const AdpcmBlocks& blocks);
