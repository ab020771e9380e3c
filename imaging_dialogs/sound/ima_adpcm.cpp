/*
 * Packs 16-bit samples into blocks and unpacks them again. Each block starts with a header holding
 * the first sample and the step of each channel, followed by groups of 4-bit codes in which the
 * channels alternate. The codes describe differences to a running value in Channel, which encoder
 * and decoder both update with decode(), so they stay in step.
 */
#include "imaging_dialogs/sound/ima_adpcm.h"

#include <algorithm>
#include <cstdlib>

#include "imaging_dialogs/sound/pcm.h"

namespace {
constexpr int steps[] = {7,     8,     9,     10,    11,    12,    13,    14,    16,    17,    19,   21,    23,
                         25,    28,    31,    34,    37,    41,    45,    50,    55,    60,    66,   73,    80,
                         88,    97,    107,   118,   130,   143,   157,   173,   190,   209,   230,  253,   279,
                         307,   337,   371,   408,   449,   494,   544,   598,   658,   724,   796,  876,   963,
                         1060,  1166,  1282,  1411,  1552,  1707,  1878,  2066,  2272,  2499,  2749, 3024,  3327,
                         3660,  4026,  4428,  4871,  5358,  5894,  6484,  7132,  7845,  8630,  9493, 10442, 11487,
                         12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767};
constexpr int lastStep = int(std::size(steps)) - 1;
constexpr int stepChanges[] = {-1, -1, -1, -1, 2, 4, 6, 8}; // index: the code without its sign
// 8 codes of 4 bits fill the 4 bytes of a group.
constexpr size_t groupFrames = 8, groupBytes = 4;           // the channels alternate in groups of this size

struct Channel {
    int value = 0, step = 0;

    // The lower three bits add the whole, half and quarter of the step size to a fixed eighth; bit
    // 8 is the sign. With step 8 (size 16), code 5 changes the value by 2 + 16 + 4 = 22 and moves
    // to step 12 (size 23).
    int decode(int code) {
        const int size = steps[step];
        const int change =
            (size >> 3) + (code & 4 ? size : 0) + (code & 2 ? size >> 1 : 0) + (code & 1 ? size >> 2 : 0);
        value = std::clamp(code & 8 ? value - change : value + change, -32768, 32767);
        step = std::clamp(step + stepChanges[code & 7], 0, lastStep);
        return value;
    }
    // Compares the rest of the difference with the size, its half and its quarter. From 0 to 25
    // with size 16: 25 sets bit 4 and leaves 9, which sets bit 2 and leaves 1, too little for bit
    // 1. Code 6 then gives 2 + 16 + 8 = 26.
    int encode(int target) {
        int code = target < value ? 8 : 0, left = std::abs(target - value), size = steps[step];
        for (const int bit : {4, 2, 1}) {
            if (left >= size) {
                code |= bit;
                left -= size;
            }
            size >>= 1;
        }
        // Continues from the value that the decoder will get rather than from the target, so
        // rounding errors don't add up.
        decode(code);
        return code;
    }
};
} // namespace

AdpcmBlocks AdpcmBlocks::usual(const SoundFormat& format) {
    const int most = 0xFFFF / (256 * format.channels); // the block size is stored with 16 bits
    // For 44100 samples per second and two channels the factor is 4, so a block has 2048 bytes.
    // The inner max() keeps the upper limit from falling below the lower one.
    const int factor = std::clamp(format.samplesPerSecond / 11025, 1, std::max(most, 1));
    return {format.channels, size_t(256 * format.channels * factor)};
}

std::vector<uint8_t> encodeAdpcm(std::span<const uint8_t> samples, const AdpcmBlocks& blocks) {
    const auto channels = size_t(blocks.channels);
    const size_t frames = samples.size() / 2 / channels;
    std::vector<uint8_t> packed;
    std::vector<Channel> states(channels);
    const auto sample = [&](size_t frame, size_t channel) {
        // Frames after the end repeat the last one. frames - 1 can't wrap, since the loop below
        // doesn't run without frames.
        return sampleAt(samples, std::min(frame, frames - 1) * channels + channel);
    };
    for (size_t first = 0; first < frames; first += blocks.frames()) {
        for (size_t channel = 0; channel < channels; ++channel) {
            Channel& state = states[channel];
            state.value = sample(first, channel);
            // The value is stored with its low byte first. The step carries over from the previous
            // block, but the header repeats it, so the decoder doesn't need that block.
            packed.insert(packed.end(), {uint8_t(state.value), uint8_t(state.value >> 8), uint8_t(state.step), 0});
        }
        // Writes whole groups only, so the frames after the first must be a multiple of 8. A mono
        // block of 256 bytes has 505 frames: one in the header and 63 groups.
        for (size_t frame = first + 1; frame < first + blocks.frames(); frame += groupFrames)
            for (size_t channel = 0; channel < channels; ++channel)
                for (size_t i = 0; i < groupFrames; i += 2) {
                    // Needs its own statement, because encode() changes the state and the earlier
                    // sample must come first; it goes into the low 4 bits.
                    const int low = states[channel].encode(sample(frame + i, channel));
                    packed.push_back(uint8_t(low | states[channel].encode(sample(frame + i + 1, channel)) << 4));
                }
    }
    return packed;
}

std::vector<uint8_t> decodeAdpcm(std::span<const uint8_t> packed, const AdpcmBlocks& blocks) {
    const auto channels = size_t(blocks.channels);
    const size_t head = 4 * channels, group = groupBytes * channels;
    std::vector<uint8_t> samples;
    std::vector<Channel> states(channels);
    // blocks.isGood() must hold, or the loop might not advance. The last block may be shorter; a
    // rest smaller than a header is ignored, as is an incomplete group.
    for (; packed.size() >= head; packed = packed.subspan(std::min(blocks.bytes, packed.size()))) {
        const auto block = packed.first(std::min(blocks.bytes, packed.size()));
        const size_t groups = (block.size() - head) / group, begin = samples.size() / 2;
        samples.resize(samples.size() + (groups * groupFrames + 1) * channels * 2);
        for (size_t channel = 0; channel < channels; ++channel) {
            Channel& state = states[channel];
            // The header has 4 bytes for each channel, so its value is the 16-bit sample at index
            // 2 * channel. Limiting the step keeps a damaged header from reading past the table.
            state = {sampleAt(block, 2 * channel), std::min<int>(block[4 * channel + 2], lastStep)};
            size_t at = begin + channel;
            putSample(samples, at, state.value);
            for (size_t i = 0; i < groups * groupBytes; ++i) {
                // Finds byte i of this channel among the alternating groups. With two channels,
                // byte 5 of channel 1 is at 8 (header) + 8 (first group) + 4 (channel 0) + 1 = 21.
                const int codes = block[head + i / groupBytes * group + channel * groupBytes + i % groupBytes];
                putSample(samples, at += channels, state.decode(codes & 15));
                putSample(samples, at += channels, state.decode(codes >> 4));
            }
        }
    }
    return samples;
}
