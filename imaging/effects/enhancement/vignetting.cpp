// Brightens the dark corners of a photograph.
#include <vector>

#include "imaging/effects/enhancement.h"
#include "imaging/effects/enhancement/aip_image.h"
#include "imaging/effects/resample.h"
#include "imaging/effects/window_filters.h"
#include "platform/base/vector_loops.h"

namespace {
struct Light {
    Pixels map; // has the size of the picture
    int mean;
};

// Computes the distribution of light in the picture, without details.
Light lightOf(const ImageView& picture) {
    const int width = 8, height = std::max(int(8.0 * picture.h / picture.w + 0.5), 2);
    const Pixels small = newPixels(width, height, 24), grey = newPixels(width, height, 8);
    const ImageView colors = viewOf(*small);
    // Reduces the picture in two steps. Averages are faster for the first one, since they read each pixel once; cubic
    // interpolation reads it four times.
    const Pixels means = newPixels(std::min(picture.w, 16 * width), std::min(picture.h, 16 * height), 24);
    resample(picture, viewOf(*means), Sampling::area);
    resample(viewOf(*means), colors, Sampling::cubic);
    for (int i = 0; i < 2; ++i)
        boxBlur(colors, colors, Window::around(3, 3));
    int sum = 0;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            sum += grey->row(y)[x] = uint8_t(wholeLuminance(small->row(y) + x * 3));
    Light light{newPixels(picture.w, picture.h, 8), sum / (width * height)};
    resample(viewOf(*grey), viewOf(*light.map), Sampling::cubic);
    return light;
}

// Corrects the fall-off by addition and by multiplication, and combines both results with weights of 60 and 40 %.
VECTOR_LOOP void evenOut(uint8_t* __restrict samples, const uint8_t* __restrict lights, int count, int mean,
                         int percent) {
    for (int i = 0; i < count; ++i) {
        const int level = samples[i];
        const uint8_t added = saturated(level + mean - lights[i]), multiplied = by255(level * (255 - lights[i]));
        const int even = uint16_t(6 * added + 4 * multiplied + 5) / 10;
        const int hundredths = std::clamp(100 * level + percent * (even - level) + 50, 0, 25500);
        samples[i] = uint8_t(uint16_t(hundredths) / 100);
    }
}
} // namespace

int KblAIPAntiVignetting(HIMAGE image, int strength) {
    return enhanced(image, [&](const AipImage& picture) {
        const ImageView view = picture.view();
        if (view.w < 24 || view.h < 24) return 0;
        const Light light = lightOf(view);
        // Larger values make no difference: a change by one level already results in black or white.
        const int percent = std::clamp(strength, -25500, 25500);
        parallelRows(view.h, size_t(view.w) * 12, [&](int from, int to) {
            std::vector<uint8_t> lights(size_t(view.w) * 3);
            for (int y = from; y < to; ++y) {
                const uint8_t* map = light.map->row(y);
                joinChannels(map, map, map, lights.data(), view.w);
                evenOut(ImageView(view).row(y), lights.data(), view.w * 3, light.mean, percent);
            }
        });
        return 1;
    });
}
