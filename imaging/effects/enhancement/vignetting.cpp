// The darkened corners of a photograph made as light as its middle.
#include "imaging/core/enhancement.h"
#include "imaging/effects/enhancement/aip_image.h"
#include "imaging/effects/resample.h"
#include "imaging/effects/window_filters.h"

namespace {
struct Light {
    Pixels map; // as large as the picture
    int mean;
};

// Where the picture is light as a whole, without any of its details.
Light lightOf(const ImageView& picture) {
    const int width = 8, height = std::max(int(8.0 * picture.h / picture.w + 0.5), 2);
    const Pixels small = newPixels(width, height, 24), grey = newPixels(width, height, 8);
    const ImageView colors = viewOf(*small);
    resample(picture, colors, Sampling::cubic);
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
} // namespace

int KblAIPAntiVignetting(HIMAGE image, int strength) {
    return enhanced(image, [&](const AipImage& picture) {
        const ImageView view = picture.view();
        if (view.w < 24 || view.h < 24) return 0;
        const Light light = lightOf(view);
        const double kept = (100 - strength) / 100.0;
        parallelRows(view.h, size_t(view.w) * 12, [&](int from, int to) {
            for (int y = from; y < to; ++y) {
                const uint8_t* map = light.map->row(y);
                uint8_t* pixel = ImageView(view).row(y);
                for (int x = 0; x < view.w; ++x, pixel += 3)
                    for (int i = 0; i < 3; ++i) {
                        const int level = pixel[i], added = saturated(level + light.mean - map[x]),
                                  multiplied = by255(level * (255 - map[x]));
                        const int even = toLevel((1 - 0.6) * multiplied + 0.6 * added);
                        pixel[i] = toLevel((1 - kept) * even + kept * level);
                    }
            }
        });
        return 1;
    });
}
