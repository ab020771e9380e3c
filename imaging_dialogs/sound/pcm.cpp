/*
 * Converts samples one channel at a time. channelFor() picks or mixes the source channels as
 * floating-point values in the 16-bit range, resample() changes their rate if necessary, and
 * writeChannel() rounds them into their interleaved places in the result. The intermediate values
 * aren't limited; that happens only when they are written.
 */
#include "imaging_dialogs/sound/pcm.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "platform/base/numbers.h"

namespace {
std::vector<float> readChannel(std::span<const uint8_t> samples, const SoundFormat& format, int channel) {
    std::vector<float> values(samples.size() / format.bytesPerSample());
    size_t index = size_t(channel);
    for (float& value : values) {
        // Brings 8-bit samples to the 16-bit range, so the later steps needn't distinguish them:
        // 128 becomes 0, 0 becomes -32768 and 255 becomes 32512.
        value = format.bitsPerSample == 8 ? float(samples[index] - 128) * 256 : float(sampleAt(samples, index));
        index += size_t(format.channels);
    }
    return values;
}

// Returns the samples for a channel of the result: those of the same channel or, if the result is mono, the average of
// all.
std::vector<float> channelFor(std::span<const uint8_t> samples, const SoundFormat& from, const SoundFormat& to,
                              int channel) {
    // If the result has more channels than the source, the last source channel is repeated, so
    // mono sounds the same on both sides. If it has fewer, but at least two, the additional ones
    // are dropped.
    if (to.channels > 1 || from.channels == 1) return readChannel(samples, from, std::min(channel, from.channels - 1));
    std::vector<float> sum = readChannel(samples, from, 0);
    for (int other = 1; other < from.channels; ++other) {
        const std::vector<float> more = readChannel(samples, from, other);
        std::ranges::transform(sum, more, sum.begin(), std::plus());
    }
    for (float& value : sum)
        value /= float(from.channels);
    return sum;
}

// A low-pass filter: the sinc function with a window of the given reach.
class Kernel {
public:
    static constexpr int reach = 12; // number of waves on each side
    Kernel() {
        // The formula below would divide 0 by 0 here; the limit is 1.
        weights[0] = 1;
        for (size_t i = 1; i < weights.size(); ++i) {
            // At the end of the table x is nearly 12 * pi, so the cosine's argument approaches pi
            // / 2 and the window fades to 0 without a jump.
            const double x = std::numbers::pi * double(i) / steps, faded = std::cos(x / reach / 2);
            weights[i] = float(std::sin(x) / x * faded * faded);
        }
    }
    float at(double distance) const {
        // Takes the nearest table entry; distances beyond the reach have no weight.
        const auto index = size_t(distance * steps + 0.5);
        return index < weights.size() ? weights[index] : 0;
    }

private:
    static constexpr int steps = 2048; // table entries for each wave
    std::array<float, size_t(reach) * steps> weights;
};

// The weights are normalised, so that silence and constant values stay unchanged, also at both ends.
std::vector<float> resample(const std::vector<float>& source, size_t count, double ratio) {
    static const Kernel kernel;
    // For lower rates, removes frequencies that they can't represent.
    const double width = std::max(ratio, 1.0), radius = Kernel::reach * width;
    // From 44100 to 11025 samples per second the ratio is 4, so the kernel is stretched to 48
    // source samples on each side. For higher rates it stays at 12.
    std::vector<float> target(count);
    for (size_t i = 0; i < count; ++i) {
        const double middle = double(i) * ratio;
        const auto first = size_t(std::max(std::ceil(middle - radius), 0.0));
        // The source mustn't be empty, or size() - 1 would wrap; convertSamples() returns earlier
        // in that case.
        const size_t last = std::min(size_t(middle + radius), source.size() - 1);
        float sum = 0, weights = 0;
        for (size_t at = first; at <= last; ++at) {
            const float weight = kernel.at(std::abs(double(at) - middle) / width);
            sum += source[at] * weight;
            weights += weight;
        }
        // Near the ends part of the kernel lies outside the source, so the sum is divided by the
        // weights actually used.
        target[i] = weights != 0 ? sum / weights : 0;
    }
    return target;
}

void writeChannel(std::span<uint8_t> samples, const SoundFormat& format, int channel, std::span<const float> values) {
    size_t index = size_t(channel);
    for (const float value : values) {
        // Clamping is needed even for valid input: 32767 / 256 + 128 rounds to 256, which would
        // wrap to 0 in a byte. The filter can also overshoot loud samples.
        if (format.bitsPerSample == 8)
            samples[index] = uint8_t(std::clamp(roundHalfAway(value / 256) + 128, 0, 255));
        else
            putSample(samples, index, std::clamp(roundHalfAway(value), -32768, 32767));
        index += size_t(format.channels);
    }
}
} // namespace

Result<std::vector<uint8_t>> convertSamples(std::span<const uint8_t> samples, const SoundFormat& from,
                                            const SoundFormat& to) {
    if (sameFormat(from, to)) return std::vector<uint8_t>(samples.begin(), samples.end());
    const size_t frames = samples.size() / from.bytesPerSample();
    const bool sameRate = from.samplesPerSecond == to.samplesPerSecond;
    // Multiplies with 64 bits before dividing, so long sounds don't overflow; a partial frame at
    // the end is dropped.
    const uint64_t wanted =
        sameRate ? frames : uint64_t(frames) * uint64_t(to.samplesPerSecond) / uint64_t(from.samplesPerSecond);
    const auto size = (CheckedSize(wanted) * to.bytesPerSample()).upTo(mostSoundBytes);
    std::vector<uint8_t> result;
    if (!size || !tryResize(result, *size)) return Error{-1, "The sound would become too long."};
    if (frames == 0) return result;
    for (int channel = 0; channel < to.channels; ++channel) {
        std::vector<float> values = channelFor(samples, from, to, channel);
        // The ratio is the distance between two result frames, measured in source frames: 2 from
        // 44100 to 22050.
        if (!sameRate) values = resample(values, wanted, double(from.samplesPerSecond) / to.samplesPerSecond);
        writeChannel(result, to, channel, values);
    }
    return result;
}
