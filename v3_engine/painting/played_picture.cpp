/*
 * Plays a drawing twice, on a black and on a white canvas, and derives the colour and opacity of
 * each pixel from the difference between the two. The constructor leaves the result in two buffers
 * of equal size, which withAlpha() and laid() read; both need an object that is true. laid() lends
 * pointers to these buffers, while withAlpha() builds pixels of its own.
 */
#include "v3_engine/painting/played_picture.h"

#include <algorithm>
#include <cmath>

#include "drawing/painting/canvas.h"
#include "platform/base/numbers.h"

PlayedPicture::PlayedPicture(const RECT& pixels, const std::function<void(HDC dc, const RECT& pixels)>& play) {
    constexpr double most = 1 << 24; // limit for the number of pixels; more make no difference, even on paper
    const double width = std::abs(double(pixels.right) - pixels.left);
    const double height = std::abs(double(pixels.bottom) - pixels.top);
    if (width < 1 || height < 1) return;
    // Both sides shrink by the same factor: 8192 x 8192 pixels are four times the limit, so the
    // scale is 0.5 and 4096 x 4096 are left. A very thin rectangle could lose a side, hence the
    // minimum of 1.
    const double scale = std::min(1.0, std::sqrt(most / (width * height)));
    const int across = std::max(cutHalf(width * scale), 1), down = std::max(cutHalf(height * scale), 1);
    const RECT all = {0, 0, across, down};
    const RECT target = {pixels.left < pixels.right ? 0 : across, pixels.top < pixels.bottom ? 0 : down,
                         pixels.left < pixels.right ? across : 0, pixels.top < pixels.bottom ? down : 0};
    const Canvas onBlack(across, down), onWhite(across, down);
    if (!onBlack || !onWhite) return;
    // Only one canvas is filled; the calculation below takes the other as black from the start.
    FillSolidRect(onWhite.dc(), all, RGB(255, 255, 255));
    for (const Canvas* canvas : {&onBlack, &onWhite})
        play(canvas->dc(), target);

    colors = createPixels({across, down, 24, true});
    opacity = createPixels({across, down, 8, true});
    if (!*this) return;
    for (int y = 0; y < down; ++y) {
        uint8_t *color = colors->row(y), *opaque = opacity->row(y);
        for (int x = 0; x < across; ++x, color += 3, ++opaque) {
            const uint32_t black = onBlack.row(y)[x], white = onWhite.row(y)[x];
            int clear = 255; // the difference between both backgrounds; 255: fully transparent
            // With opacity 128 and colour 200, black shows 100 and white 227: the difference 127
            // gives 128 again, and 100 * 255 / 128 restores 199.
            for (int shift = 0; shift < 24; shift += 8)
                clear = std::min(clear, int(white >> shift & 0xFF) - int(black >> shift & 0xFF));
            *opaque = uint8_t(255 - std::max(clear, 0));
            for (int i = 0; i < 3 && *opaque > 0; ++i)
                color[i] = uint8_t(std::min(int(black >> 8 * i & 0xFF) * 255 / *opaque, 255));
        }
    }
}

Pixels PlayedPicture::withAlpha() const {
    const Pixels whole = createPixels({colors->width, colors->height, 32, true});
    if (!whole) return nullptr;
    for (int y = 0; y < whole->height; ++y) {
        const uint8_t *color = colors->row(y), *opaque = opacity->row(y);
        uint8_t* to = whole->row(y);
        for (int x = 0; x < whole->width; ++x, color += 3, to += 4) {
            std::copy_n(color, 3, to);
            to[3] = *opaque++;
        }
    }
    return whole;
}

LaidPicture PlayedPicture::laid() const {
    LaidPicture picture;
    picture.colors = colors.get();
    picture.opacity = opacity.get();
    picture.part = {0, 0, float(colors->width), float(colors->height)};
    return picture;
}
