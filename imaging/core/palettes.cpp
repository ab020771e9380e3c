/*
 * Builds the fixed palettes and assigns or searches the colours of images. The tables are static
 * locals, computed at the first call and shared by reference afterwards, so their order must stay
 * as it is: indexed pixels refer to colours by position. setDefaultColors() copies from them
 * according to the depth, while setGreyRamp() refills a palette whose size is already set.
 */
#include "imaging/core/palettes.h"

#include <algorithm>

namespace {
// Takes red first, although RGBQUAD stores blue first. Values must be within 0 to 255, as the
// casts would cut off higher bits.
constexpr RGBQUAD rgb(int red, int green, int blue) { return {BYTE(blue), BYTE(green), BYTE(red), 0}; }

// The hues of the fine palette: which channels have the highest and the lowest value, and the values of the third.
enum Channel { red, green, blue };
// One hue in 16 shades from light to dark. The values of its high and low channel come from the
// two tables below, which the hues share.
struct Hue {
    Channel high, low;
    uint8_t third[16];
};
constexpr uint8_t highest[16] = {253, 251, 250, 249, 248, 247, 246, 245, 244, 243, 242, 218, 188, 155, 121, 96};
constexpr uint8_t lowest[16] = {221, 196, 172, 148, 129, 109, 90, 70, 51, 32, 12, 11, 9, 8, 6, 5};
// In the first hue, the third channel equals the lowest, so red and green are the same and the
// result is a pure blue.
constexpr Hue hues[] = {
    {blue, red, {221, 196, 172, 148, 129, 109, 90, 70, 51, 32, 12, 11, 9, 8, 6, 5}},
    {blue, red, {233, 218, 203, 188, 176, 164, 152, 140, 128, 116, 104, 93, 81, 66, 52, 41}},
    {blue, red, {246, 240, 234, 228, 224, 219, 214, 209, 205, 200, 195, 176, 152, 125, 97, 78}},
    {green, red, {250, 246, 243, 239, 236, 234, 231, 228, 225, 223, 220, 198, 171, 141, 110, 88}},
    {green, red, {235, 222, 208, 194, 183, 172, 161, 150, 139, 128, 117, 105, 91, 75, 58, 47}},
    {green, blue, {236, 222, 208, 195, 184, 173, 162, 151, 141, 130, 119, 107, 93, 76, 59, 47}},
    {green, blue, {251, 248, 245, 243, 240, 238, 236, 234, 232, 230, 227, 205, 177, 145, 113, 91}},
    {red, blue, {247, 241, 236, 230, 226, 221, 217, 212, 208, 203, 199, 179, 155, 127, 99, 79}},
    {red, blue, {236, 223, 210, 197, 187, 177, 166, 156, 145, 135, 125, 112, 97, 80, 62, 50}},
    {red, blue, {221, 197, 173, 150, 131, 111, 92, 73, 54, 35, 16, 14, 12, 10, 8, 6}},
    {red, green, {233, 217, 202, 186, 174, 162, 149, 137, 125, 112, 100, 90, 78, 64, 50, 40}},
    {red, green, {239, 228, 217, 207, 198, 189, 180, 172, 163, 154, 146, 131, 113, 93, 73, 58}},
    {red, green, {246, 239, 233, 227, 222, 217, 212, 206, 201, 196, 191, 172, 149, 122, 95, 76}},
    {blue, green, {247, 242, 236, 231, 227, 222, 218, 214, 209, 205, 201, 181, 157, 128, 100, 80}},
    {blue, green, {234, 220, 205, 191, 179, 167, 156, 144, 133, 121, 109, 98, 85, 70, 54, 43}},
};
} // namespace

const std::array<RGBQUAD, 256>& hardPalette() {
    static const auto palette = [] {
        std::array<RGBQUAD, 256> colors;
        // The bits of an index are 3 for red, 3 for green and 2 for blue. Entry 146 has the levels
        // 4, 4 and 2, which gives the colour 145, 145, 170.
        for (int i = 0; i < 256; ++i)
            colors[size_t(i)] = rgb((i >> 5) * 255 / 7, (i >> 2 & 7) * 255 / 7, (i & 3) * 85);
        return colors;
    }();
    return palette;
}

const std::array<RGBQUAD, 16>& standardPalette() {
    static const std::array<RGBQUAD, 16> palette = {
        rgb(0, 0, 0),     rgb(128, 0, 0),     rgb(0, 128, 0),     rgb(128, 128, 0),  rgb(0, 0, 128), rgb(128, 0, 128),
        rgb(0, 128, 128), rgb(192, 192, 192), rgb(128, 128, 128), rgb(255, 0, 0),    rgb(0, 255, 0), rgb(255, 255, 0),
        rgb(0, 0, 255),   rgb(255, 0, 255),   rgb(0, 255, 255),   rgb(255, 255, 255)};
    return palette;
}

const std::array<RGBQUAD, 256>& finePalette() {
    static const auto palette = [] {
        std::array<RGBQUAD, 256> colors;
        for (int i = 0; i < 15; ++i)
            colors[size_t(i)] = rgb(255 - 16 * i, 255 - 16 * i, 255 - 16 * i);
        // The steps of 16 end at 31 in entry 14. The next would be 15, so black is set explicitly.
        colors[15] = rgb(0, 0, 0);
        for (size_t i = 16; i < 256; ++i) {
            // Entry 100 is shade 4 of hues[5], where green is high and blue low: red 184, green
            // 248, blue 129.
            const Hue& hue = hues[i / 16 - 1];
            // The third value is put in each channel first. Two are then overwritten, and the one
            // that is neither high nor low keeps it.
            int levels[3] = {hue.third[i % 16], hue.third[i % 16], hue.third[i % 16]};
            levels[hue.high] = highest[i % 16];
            levels[hue.low] = lowest[i % 16];
            colors[i] = rgb(levels[red], levels[green], levels[blue]);
        }
        return colors;
    }();
    return palette;
}

const std::array<RGBQUAD, 64>& cubePalette() {
    static const auto palette = [] {
        std::array<RGBQUAD, 64> colors;
        // Entry 27 = 1 * 16 + 2 * 4 + 3 becomes 85, 170, 255.
        for (int i = 0; i < 64; ++i)
            colors[size_t(i)] = rgb(85 * (i / 16), 85 * (i / 4 % 4), 85 * (i % 4));
        return colors;
    }();
    return palette;
}

void setDefaultColors(PixelMemory& pixels) {
    switch (pixels.bitsPerPixel) {
    case 1: pixels.colors = {rgb(0, 0, 0), rgb(255, 255, 255)}; break;
    case 4: pixels.colors.assign(standardPalette().begin(), standardPalette().end()); break;
    case 8: pixels.colors.assign(hardPalette().begin(), hardPalette().end()); break;
    // Other depths store colours directly and have no palette.
    default: pixels.colors.clear();
    }
}

void setGreyRamp(PixelMemory& pixels) {
    const size_t count = pixels.colors.size();
    for (size_t i = 0; i < count; ++i) {
        // The step is a whole number: 255 for 2 entries, 17 for 16 and 1 for 256. These sizes end
        // exactly at white, others may end darker.
        const int level = int(i * (255 / (count - 1)));
        pixels.colors[i] = rgb(level, level, level);
    }
}

size_t nearestColor(std::span<const RGBQUAD> colors, RGBQUAD wanted) {
    const auto distance = [&](const RGBQUAD& color) {
        const int r = color.rgbRed - wanted.rgbRed, g = color.rgbGreen - wanted.rgbGreen,
                  b = color.rgbBlue - wanted.rgbBlue;
        // At most 3 * 255 * 255 = 195075, which fits an int. The reserved byte is ignored.
        return r * r + g * g + b * b;
    };
    const auto nearest = std::min_element(colors.begin(), colors.end(), [&](const auto& first, const auto& second) {
        return distance(first) < distance(second);
    });
    // For an empty span this is 0, which is then no valid index.
    return size_t(nearest - colors.begin());
}
