// Effects that move pixels or look like painting.
#include <vector>

#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/pixel_effects/effect_area.h"
#include "imaging/effects/pixel_effects/mode_filter.h"
#include "imaging/effects/pixel_effects/mosaic.h"
#include "imaging/effects/snapshot.h"
#include "platform/base/numbers.h"
#include "platform/base/random.h"

namespace {
// Copies only the colour channels, so a fourth byte in the target keeps its value.
void copyPixel(const uint8_t* in, uint8_t* out, int channels) {
    for (int i = 0; i < channels; ++i)
        out[i] = in[i];
}

// Returns the intensity of each pixel.
Pixels intensities(const ImageView& picture) {
    // The weights for red, green and blue add up to 256, so white stays 255. For 0x4080FF the sum
    // is 4928 + 19200 + 7395 = 31523, and the intensity 123.
    const Pixels plane = newPixels(picture.w, picture.h, 8);
    const ImageView view = viewOf(*plane);
    parallelRows(picture.h, size_t(picture.w) * 4, [&](int from, int to) {
        for (int y = from; y < to; ++y) {
            const uint8_t* in = picture.row(y);
            uint8_t* out = ImageView(view).row(y);
            for (int x = 0; x < picture.w; ++x, in += picture.stepX)
                out[x] = picture.channels == 1 ? in[0] : uint8_t((77 * in[2] + 150 * in[1] + 29 * in[0]) >> 8);
        }
    });
    return plane;
}
} // namespace

// Random numbers are assigned to pixels from the bottom row upwards. Each source pixel is used only once.
void Explosion(HIMAGE source, HIMAGE target, RECT rect, int amount) {
    // Pixels that get no new colour below must show the source, also when the target is another
    // image.
    changeArea(source, target, everywhere, Levels::any,
               [](const EffectArea& whole) { copyWhole(whole.in, whole.out); });
    changeArea(source, target, rect, Levels::any, [&](const EffectArea& area) {
        const Snapshot snapshot(area.in, area.out);
        const ImageView in = snapshot.view().flipped();
        ImageView out = area.out.flipped();
        // One flag for each source pixel, numbered by rows of the flipped view. The loop isn't
        // parallel because the flags and the random numbers depend on the order.
        std::vector<bool> taken(size_t(in.w) * size_t(in.h));
        Random random;
        // Half of the amount is subtracted to move pixels in both directions. With amount 0 the
        // shift is 0 and each pixel takes itself. 64 bits keep x + shift() from overflowing.
        const auto shift = [&] { return int64_t(cut(random.next() * (1.0 / Random::max) * amount - amount / 2)); };
        for (int y = 0; y < out.h; ++y) {
            uint8_t* pixel = out.row(y);
            for (int x = 0; x < out.w; ++x, pixel += out.stepX) {
                // Both numbers are drawn before any pixel is skipped, so the sequence stays the
                // same whichever pixels are skipped.
                const int64_t fromX = x + shift(), fromY = y + shift();
                if (fromX < 0 || fromX >= in.w || fromY < 0 || fromY >= in.h) continue;
                const size_t place = size_t(fromY) * size_t(in.w) + size_t(fromX);
                if (taken[place]) continue;
                taken[place] = true;
                copyPixel(in.row(int(fromY)) + fromX * in.stepX, pixel, in.channels);
            }
        }
    });
}

// The next two functions process rows from the bottom.
void OilifyRGB(HIMAGE source, HIMAGE target, RECT rect, int size) {
    changeArea(source, target, rect, Levels::any, [&](const EffectArea& area) {
        const Snapshot snapshot(area.in, area.out);
        const ImageView in = snapshot.view().flipped(), out = area.out.flipped();
        for (int channel = 0; channel < in.channels; ++channel) {
            ImageView plane = in;
            // Moves the start by some bytes but keeps stepX, so the view shows a single channel of
            // each pixel.
            plane.first += channel;
            // Channels are decided independently, so the result can contain colours that the
            // picture doesn't have. A size of 7 gives radius 3, and 8 gives 4, a window of 9
            // pixels.
            mostFrequent(plane, size / 2, false, [&](int x, int y, const FrequentValue& found) {
                ImageView(out).row(y)[x * out.stepX + channel] = found.value;
            });
        }
    });
}

void OilifyIntensity(HIMAGE source, HIMAGE target, RECT rect, int size) {
    changeArea(source, target, rect, Levels::any, [&](const EffectArea& area) {
        const Snapshot snapshot(area.in, area.out);
        const ImageView in = snapshot.view().flipped(), out = area.out.flipped();
        const Pixels light = intensities(in);
        // The position found in the intensity plane is also valid in the flipped source, as both
        // have the same size and orientation. Copying that pixel whole means that no new colours
        // arise.
        mostFrequent(viewOf(*light), size / 2, true, [&](int x, int y, const FrequentValue& found) {
            copyPixel(in.row(found.y) + found.x * in.stepX, ImageView(out).row(y) + x * out.stepX, in.channels);
        });
    });
}

void KblPixelize(HIMAGE source, HIMAGE target, RECT rect, int cellWidth, int cellHeight) {
    // fillCells divides by both sizes, so they must be positive.
    if (cellWidth < 1 || cellHeight < 1) return;
    changeArea(source, target, rect, Levels::any, [&](const EffectArea& area) {
        // The rectangle's corner is passed on so that the grid starts at the image's corner: with
        // left 3 and cells of 4, the first cell is one column wide. No snapshot is needed, as
        // fillCells works in place.
        fillCells(area.in, area.out, {cellWidth, cellHeight, area.rect.left, area.rect.top});
    });
}
