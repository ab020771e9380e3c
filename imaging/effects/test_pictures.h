// Random pictures, and simple reference implementations for tests.
#pragma once

#include <functional>

#include "imaging/core/test_images.h"
#include "imaging/effects/image_view.h"
#include "imaging/effects/parallel_rows.h"
#include "platform/base/random.h"

inline Pixels noise(int width, int height, int bpp, uint32_t seed = 1) {
    Pixels pixels = newPixels(width, height, bpp);
    Random random(seed);
    for (int y = 0; y < height; ++y)
        for (int i = 0; i < width * bpp / 8; ++i)
            pixels->row(y)[i] = uint8_t(random.next() >> 4);
    return pixels;
}

// Pixels beyond the border have the value of the nearest one.
inline int sampleAt(const PixelMemory& pixels, int x, int y, int channel) {
    const ImageView view = viewOf(pixels);
    return view.row(std::clamp(y, 0, view.h - 1))[std::clamp(x, 0, view.w - 1) * view.stepX + channel];
}

inline bool same(const PixelMemory& a, const PixelMemory& b) {
    return a.width == b.width && a.height == b.height && a.bitsPerPixel == b.bitsPerPixel &&
           std::equal(a.bits, a.bits + a.byteCount(), b.bits) && a.colors == b.colors;
}

// Calls work() with one and with seven threads, and checks that the results are equal.
inline Pixels withAnyThreads(const std::function<Pixels()>& work) {
    fixThreads(1);
    Pixels alone = work();
    fixThreads(7);
    EXPECT_TRUE(same(*alone, *work()));
    fixThreads(0);
    return alone;
}
