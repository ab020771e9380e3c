/*
 * Sharpens or blurs a picture in place, in two ways. KblAIPSharpen and KblAIPBlur share filter(),
 * which turns the amount into a 3 x 3 kernel and applies it either to the three channels
 * separately or to the luminance, by whose change the channels of a pixel are then scaled
 * together. KblAIPExtrapolateSharpen uses no kernel: it blurs into a second image and moves the
 * samples away from their blurred values. Neighbours are read from a snapshot or a separate plane,
 * since rows that are already written would distort the results of the rows next to them.
 */
#include <cmath>

#include "imaging/effects/bordered_rows.h"
#include "imaging/effects/enhancement.h"
#include "imaging/effects/enhancement/aip_image.h"
#include "imaging/effects/snapshot.h"
#include "imaging/effects/window_filters.h"
#include "platform/base/vector_loops.h"

namespace {
// The weights for the 3 x 3 pixels around each pixel. Their sum is 1.
struct Kernel {
    // An amount of 1 gives 1.5312 for the centre, -0.1079 for each edge and -0.0249 for each
    // corner. As 1.5312 - 4 * 0.1079 - 4 * 0.0249 = 1, areas of a single colour keep their level.
    double corner, edge, centre;
    explicit Kernel(double amount) // positive amounts sharpen, negative ones blur
        : corner(-0.0249 * amount)
        , edge(-0.1079 * amount)
        , centre(1 + 0.5312 * amount) {}
};

// Rows have an additional pixel at each end; step is the distance of neighbouring pixels.
VECTOR_LOOP void weigh(const uint8_t* above, const uint8_t* row, const uint8_t* below, int step, Kernel kernel,
                       uint8_t* __restrict out, int count) {
    // The index counts samples, not pixels. The row pointers start at the additional pixel, so
    // row[i + step] is the sample that belongs to out[i], while row[i] and row[i + 2 * step] are
    // its neighbours in the same channel.
    for (int i = 0; i < count; ++i) {
        const int corners = above[i] + above[i + 2 * step] + below[i] + below[i + 2 * step];
        const int edges = above[i + step] + below[i + step] + row[i] + row[i + 2 * step];
        const double value = corners * kernel.corner + edges * kernel.edge + row[i + step] * kernel.centre;
        // The limits have to come before the conversion to a byte, which would turn 300 into 44.
        const double rounded = value + 0.5;
        out[i] = uint8_t(int(rounded < 0 ? 0 : rounded > 255 ? 255 : rounded));
    }
}

void filterChannels(const AipImage& picture, const Kernel& kernel) {
    const ImageView target = picture.view();
    const Snapshot snapshot(target, target);
    parallelRows(target.h, size_t(target.w) * 6, [&](int from, int to) {
        BorderedRows rows(snapshot.view(), 1, Beyond::nearest);
        for (int y = from; y < to; ++y)
            weigh(rows.row(y - 1), rows.row(y), rows.row(y + 1), 3, kernel, ImageView(target).row(y), target.w * 3);
    });
}

Pixels luminancesOf(const ImageView& picture) {
    const Pixels plane = newPixels(picture.w, picture.h, 8);
    parallelRows(picture.h, size_t(picture.w) * 6, [&](int from, int to) {
        for (int y = from; y < to; ++y)
            wholeLuminances(picture.row(y), plane->row(y), picture.w);
    });
    return plane;
}

void filterLuminance(const AipImage& picture, const Kernel& kernel) {
    const ImageView target = picture.view();
    const Pixels plane = luminancesOf(target);
    parallelRows(target.h, size_t(target.w) * 12, [&](int from, int to) {
        BorderedRows rows(viewOf(*plane), 1, Beyond::nearest);
        for (int y = from; y < to; ++y) {
            // Skips the additional pixel, so that x is the column in the picture and x - 1 is
            // still valid at the left edge.
            const uint8_t *above = rows.row(y - 1) + 1, *row = rows.row(y) + 1, *below = rows.row(y + 1) + 1;
            uint8_t* pixel = ImageView(target).row(y);
            for (int x = 0; x < target.w; ++x, pixel += 3) {
                const int luminance = row[x];
                // Black pixels have to be skipped in any case, since the luminance is the divisor
                // below.
                if (luminance == 0 || luminance <= picture.darkThreshold) continue;
                const double wanted = (above[x - 1] + above[x + 1] + below[x - 1] + below[x + 1]) * kernel.corner +
                                      (above[x] + below[x] + row[x - 1] + row[x + 1]) * kernel.edge +
                                      luminance * kernel.centre;
                // If the luminance is 100 and 120 is wanted, the factor is 1.2, and a channel of
                // 50 becomes 60.
                const double factor = std::clamp(wanted, 0.0, 255.0) / luminance;
                storeColor(luminance, pixel[0] * factor, pixel[1] * factor, pixel[2] * factor, pixel);
            }
        }
    });
}

int filter(HIMAGE image, double amount, bool perChannel, double threshold) {
    if (amount == 0 || !std::isfinite(amount)) return 0;
    return enhanced(image, [&](AipImage& picture) {
        // Has to precede the filter, because filterLuminance() compares each pixel with the
        // threshold. filterChannels() doesn't look at it.
        picture.SetDarkThreshold(threshold);
        (perChannel ? filterChannels : filterLuminance)(picture, Kernel(std::clamp(amount, -1e6, 1e6)));
        return 1;
    });
}
} // namespace

int KblAIPSharpen(HIMAGE image, double amount, int perChannel, double threshold) {
    return filter(image, amount, perChannel, threshold);
}

int KblAIPBlur(HIMAGE image, double amount, int perChannel, double threshold) {
    return filter(image, -amount, perChannel, threshold);
}

// The amount is both the side of the window and the strength in per cent. A side of 5 has its
// anchor at 2, 2; an even side of 4 has it at 2, 1.
int KblAIPExtrapolateSharpen(HIMAGE image, int amount) {
    // Uses the same centre as IPLBlurCenter(), which processes rows from the bottom.
    const Window window{amount, amount, amount / 2, amount - 1 - amount / 2};
    if (amount == 0 || !window.valid()) return 0;
    return enhanced(image, [&](const AipImage& picture) {
        const ImageView view = picture.view();
        const Pixels blurred = newPixels(view.w, view.h, 24);
        boxBlur(view, viewOf(*blurred), window);
        // An amount of 50 gives a factor of 1.5: a sample of 100 whose blurred value is 80 becomes
        // -0.5 * 80 + 1.5 * 100 = 110. Results outside the range are limited by toLevel().
        mapSamples(view, viewOf(*blurred), view, [factor = 1 + amount / 100.0](int own, int other) {
            return toLevel((1 - factor) * other + factor * own);
        });
        return 1;
    });
}
