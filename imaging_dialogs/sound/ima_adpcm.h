// Four bits for each sample, in blocks that can be read by themselves: how spoken notes are packed.
#pragma once

#include "platform/media/sound.h"

struct AdpcmBlocks {
    int channels = 1;
    size_t bytes = 0; // of each block, with 4 for each channel in front
    bool isGood() const { return channels > 0 && bytes >= 4 * size_t(channels); }
    size_t frames() const { return (bytes - 4 * size_t(channels)) * 2 / size_t(channels) + 1; }
    static AdpcmBlocks usual(const SoundFormat& format); // larger ones for higher rates
};

// Samples of 16 bits. The last block is filled up with the last sample.
std::vector<uint8_t> encodeAdpcm(std::span<const uint8_t> samples, const AdpcmBlocks& blocks);
std::vector<uint8_t> decodeAdpcm(std::span<const uint8_t> packed, const AdpcmBlocks& blocks);
