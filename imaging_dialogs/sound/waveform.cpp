/*
 * Draws the samples of a clip as a row of vertical green lines, one per pixel column.
 * DrawWaveform() divides the samples among the columns, extentOf() finds the least and the
 * greatest value for one channel in a column, and a Band turns these two values into the ends of
 * the line. Mono uses the whole height; otherwise the first two channels lie one above the other
 * with a black line between them.
 */
#include <algorithm>

#include "imaging_dialogs/sound/pcm.h"
#include "imaging_dialogs/sound/sound_clip.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/saved_state.h"

namespace {
constexpr COLORREF waveColor = RGB(0, 255, 0);
constexpr int frame = 2; // distance around the waveform

// The area for the samples of one channel.
struct Band {
    int height = 0; // height for the whole range of values
    int middle = 0; // position of 0 for signed samples
    int top = 0;    // position of 0 for unsigned samples
    int64_t levels = 0;
    bool isWide = false;

    // Positive 16-bit values lie below the middle: with height 100, 16384 gives 16384 * 100 /
    // 65536 = 25 pixels below it. For 8 bits, silence is 128 and gives 50 pixels below the top.
    int line(int value) const { return int(value * int64_t(height) / levels) + (isWide ? middle : top); }
};

struct Extent {
    int least, most;
};

Extent extentOf(std::span<const uint8_t> samples, bool isWide, size_t from, size_t to, size_t step) {
    // Starts outside the range of the samples, so that the first one replaces both limits.
    Extent extent{65535, -65535};
    for (size_t at = from; at < to; at += step) {
        const int value = isWide ? sampleAt(samples, at) : samples[at];
        extent = {std::min(extent.least, value), std::max(extent.most, value)};
    }
    return extent;
}
} // namespace

void CSoundClip::DrawWaveform(HDC dc, int width, int height) const {
    // Behind this check at least one column remains inside the frame, so the division for
    // perColumn can't be by 0.
    if (!dc || samples->empty() || width <= 2 * frame || height <= 2 * frame) return;
    const SoundFormat& format = wave.format;
    const bool isWide = format.bitsPerSample == 16, isMono = format.channels == 1;
    const int room = height - 2 * frame, half = room / 2;
    const auto channels = size_t(format.channels);
    const size_t count = samples->size() / (isWide ? 2 : 1);
    const double perColumn = double(count) / (width - 2 * frame);

    const SavedState saved(dc);
    const CPen green = CreatePen(PS_SOLID, 1, waveColor), black = CreatePen(PS_SOLID, 1, RGB(0, 0, 0));
    SelectObject(dc, green);
    for (int x = frame + 1; x < width - frame; ++x) {
        // Rounded up to a multiple of the channels, so that start + channel is a sample of that
        // channel: for stereo, 7 becomes 8.
        const size_t start = (size_t(x * perColumn) + channels - 1) / channels * channels;
        if (start >= count) break;
        // The lower limit gives a column one sample per channel even if there are more columns
        // than samples.
        const size_t end = std::clamp(size_t((x + 1) * perColumn), start + channels, count);
        for (size_t channel = 0; channel < std::min<size_t>(channels, 2); ++channel) {
            const int place = int(channel);
            // With a room of 200, stereo gets bands of height 100 with middles at 52 and 152 and
            // tops at 2 and 102; mono gets height 200 and middle 102.
            const Band band{isMono ? room : half, (isMono ? 2 : 2 * place + 1) * room / 4 + frame, place * half + frame,
                            isWide ? 65536 : 256, isWide};
            // For mono, every second sample is enough.
            const Extent extent = extentOf(*samples, isWide, start + channel, end, isMono ? 2 : channels);
            MoveToEx(dc, x, band.line(extent.least));
            // LineTo() leaves out its end point. With + 1, a column whose samples are all equal
            // still shows one pixel.
            LineTo(dc, x, band.line(extent.most) + 1);
        }
    }
    if (isMono) return;
    SelectObject(dc, black);
    MoveToEx(dc, frame, height / 2);
    LineTo(dc, width - frame, height / 2);
}
