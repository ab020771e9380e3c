/*
 * Applies one selected effect to an image and returns the result as a new image, leaving the
 * source as it was. applyBitmapEffect checks the image, lets changed choose the effect, and then
 * has keepTransparency carry over the transparency of the source. Colour effects run an operation
 * over the pixels or just the palette, neighbour effects weigh a window of 5 x 5 pixels, and the
 * mosaic fills cells. The numbers in EffectValues mean something different for each effect. An
 * empty result means that the strength was too small to do anything, while failures are thrown as
 * KxlError.
 */
#include "imaging/effects/pixel_effects/bitmap_effect.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "imaging/core/errors.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/masks.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/colors/palette_tools.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/pixel_effects/effect_area.h"
#include "imaging/effects/pixel_effects/mosaic.h"
#include "imaging/effects/point_filters.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/row_ticks.h"
#include "imaging/effects/snapshot.h"
#include "imaging/effects/transparency.h"
#include "imaging/effects/weighted_window.h"

namespace {
// ---- colours: operations change blue, green and red in place ------------------------------------------------------

struct BrightnessAndContrast {
    int brightness, contrast;
    // Contrast scales the distance from the middle level 128: -128 leaves only grey, 0 changes
    // nothing and 128 doubles it. With contrast 64 and brightness 0, 160 becomes 192 * 32 / 128 +
    // 128 = 176.
    void operator()(uint8_t* pixel) const {
        for (int i = 0; i < 3; ++i)
            pixel[i] = saturated((contrast + 128) * (pixel[i] - 128) / 128 + brightness + 128);
    }
};

struct ChannelOffsets {
    int red, green, blue;
    void operator()(uint8_t* pixel) const {
        pixel[0] = saturated(pixel[0] + blue);
        pixel[1] = saturated(pixel[1] + green);
        pixel[2] = saturated(pixel[2] + red);
    }
};

// Rotates hues by mixing each channel with the next one. A rotation by 120 degrees exchanges the channels.
class HueAndSaturation {
public:
    // Saturation -127 gives factor 0 and so grey, 0 gives 1, and 64 gives 2. The hue is split into
    // whole turns of 120 degrees and a rest of at most 120.
    HueAndSaturation(int hue, int saturation, int lightness)
        : lightness(lightness)
        , factor(saturation < 0 ? (saturation + 127) / 128.0 : saturation / 64.0 + 1) {
        int turns = 0;
        hue %= 360;
        // A hue of 300 becomes 2 turns and a rest of 60. The rest runs from 1 to 120, so 240 is 1
        // turn and 120.
        while (hue > 120) {
            turns += (hue - 1) / 120;
            hue = (hue - 1) % 120 + 1;
        }
        // Adding 120 degrees is made up for by two more turns, since 120 + 240 is a full circle. A
        // hue of -90 becomes 30 with 2 turns.
        if (hue < 0) {
            const int back = (119 - hue) / 120;
            turns += 2 * back;
            hue += 120 * back;
        }
        // Falls smoothly from 1 at 0 degrees over 0.5 at 60 to 0 at 120. Both weights add up to 1,
        // so mixing keeps the sum of the channels, apart from rounding.
        const double own = (std::cos(hue * 3.141596 / 120) + 1) * 0.5;
        parts[size_t(turns % 3)] = own;
        parts[size_t((turns + 1) % 3)] = 1 - own;
    }

    void operator()(uint8_t* pixel) const {
        const double blue = pixel[0], green = pixel[1], red = pixel[2];
        // With a hue of 120, parts[1] is practically 1: blue gets the old red, green the old blue
        // and red the old green, so pure red turns into pure blue.
        const int mixed[] = {int(parts[0] * blue + parts[1] * red + parts[2] * green + 0.5),
                             int(parts[0] * green + parts[1] * blue + parts[2] * red + 0.5),
                             int(parts[0] * red + parts[1] * green + parts[2] * blue + 0.5)};
        // Saturation stretches the distance from the mean. For 60, 90 and 150 the mean is 100, and
        // factor 2 moves the 150 to 200.
        const int grey = (mixed[0] + mixed[1] + mixed[2]) / 3;
        for (int i = 0; i < 3; ++i)
            pixel[i] = saturated(grey + int(factor * (mixed[i] - grey) + 0.5) + lightness);
    }

private:
    const int lightness;
    const double factor;
    // How much of its own value, of the next and of the second next channel each channel gets.
    std::array<double, 3> parts{};
};

// For palette images, changes only the palette.
template <typename Operation>
OwnedImage ApplyPixelFunction(HIMAGE image, const Operation& operation, KblYield progress) {
    OwnedImage result(KBLCreateImageFrom(image, 0));
    const WriteLock writing(result.get());
    if (!writing) throw KxlError::outOfMemory;
    // The operations need one byte per channel, so packed pixels of 16 bits are expanded first.
    if (writing->pixels->bitsPerPixel == 16) writing.setPixels(trueColor(*writing->pixels));
    PixelMemory& pixels = writing.pixels();
    if (pixels.bitsPerPixel <= 8) {
        // The operation gets a pointer to rgbBlue and also reaches green and red, which follow it
        // in RGBQUAD. The indices in the pixels stay as they are.
        for (RGBQUAD& color : pixels.colors)
            operation(&color.rgbBlue);
        return result;
    }
    const ImageView view = viewOf(pixels);
    RowTicks(progress).rows(view.h, size_t(view.w) * 12, [&](int from, int to) {
        for (int y = from; y < to; ++y)
            changeColors(view, y, operation);
    });
    return result;
}

// Replaces the palette of greys with shades of the colour.
void TintGreyPalette(HIMAGE image, COLORREF tint) {
    const WriteLock writing(image);
    if (!writing || writing->pixels->bitsPerPixel != 8) return;
    const int red = int(tint & 255), green = int(tint >> 8 & 255), blue = int(tint >> 16 & 255);
    // Only what the tint has above its smallest channel is added to the grey level. Red 200, green
    // 120, blue 80 turns entry 50 into 170, 90, 50; a grey tint gives plain greys. The old entries
    // aren't read.
    const int least = std::min({red, green, blue});
    int level = 0;
    for (RGBQUAD& color : writing.pixels().colors) {
        color.rgbRed = saturated(red - least + level);
        color.rgbGreen = saturated(green - least + level);
        // The level advances only here, after all three channels of the entry have used it.
        color.rgbBlue = saturated(blue - least + level++);
    }
}

OwnedImage colorized(HIMAGE image, const EffectValues& values, KblYield progress) {
    // With keepColors the copy keeps its depth, and the tint then has an effect only at 8 bits.
    const OwnedImage grey =
        values.keepColors ? OwnedImage(KBLCreateImageFrom(image, 0)) : inDepth(image, 8, 0, true, nullptr);
    TintGreyPalette(grey.get(), COLORREF(values.c));
    return ApplyPixelFunction(grey.get(), BrightnessAndContrast{values.a, values.b}, progress);
}

OwnedImage inTwoColors(HIMAGE image, const EffectValues& values, KblYield progress) {
    // An image that already has 1 bit needs no conversion, so values.a is ignored and only its two
    // colours are replaced.
    const bool ready = ReadLock(image).pixels().bitsPerPixel == 1;
    OwnedImage result = ready ? OwnedImage(KBLCreateImageFrom(image, 0)) : inDepth(image, 1, values.a, false, progress);
    KBLSetColorToPalette(result.get(), 0, COLORREF(values.b));
    KBLSetColorToPalette(result.get(), 1, COLORREF(values.c));
    return result;
}

// ---- neighbours: 5 x 5 weights, the row below the pixel first -------------------------------------------------------

constexpr int sharpening[25] = {0, 0, 0, 0, 0, 0, -1, 0, -1, 0, 0, 0, 7, 0, 0, 0, -1, 0, -1, 0, 0, 0, 0, 0, 0};
// The weights add up to 0, so even areas become black.
constexpr int outlining[25] = {0, 0, 0, 0, 0, 0, -1, -1, -1, 0, 0, -1, 8, -1, 0, 0, -1, -1, -1, 0, 0, 0, 0, 0, 0};

// The weights of the pixels below and to the left; the opposite pixels get the negative weight. Edges that rise in this
// direction become bright.
struct Slope {
    int below, left;
};
// Indexed by direction minus embossUp, so the order must match the constants up to embossDownLeft.
constexpr Slope slopes[] = {{1, 0}, {1, 1}, {1, -1}, {0, 1}, {0, -1}, {-1, 0}, {-1, 1}, {-1, -1}};

std::array<int, 25> embossing(int direction) {
    const auto chosen = size_t(std::clamp(direction, int(embossUp), int(embossDownLeft)) - embossUp);
    std::array<int, 25> weights{};
    // Places 7 and 17 are directly below and above the centre at 12, while 11 and 13 are left and
    // right of it. Directions out of range were limited to the nearest valid one.
    weights[7] = slopes[chosen].below;
    weights[17] = -slopes[chosen].below;
    weights[11] = slopes[chosen].left;
    weights[13] = -slopes[chosen].left;
    return weights;
}

void ApplyKernel5x5(ImageView view, const WeightedWindow& window, RowTicks& ticks) {
    // The view is both source and target, so neighbours are read from the snapshot; otherwise rows
    // already changed would flow into the next ones.
    const Snapshot snapshot(view, view);
    ticks.rows(view.h, size_t(view.w) * 24, [&](int from, int to) {
        // Each range of rows has its own WeighedRows. The border of 2 is how far a window of 5
        // reaches beyond its centre.
        WeighedRows rows(window, view, BorderedRows(snapshot.view(), 2, Beyond::nearest));
        for (int y = from; y < to; ++y)
            rows.work(y);
    });
}

OwnedImage weighed(HIMAGE image, const WeightedWindow& window, int passes, KblYield progress) {
    OwnedImage result = createImage(visibleColors(*ReadLock(image)));
    const TargetImage target(result.get());
    // One counter covers all passes, each of which works on the result of the one before.
    RowTicks ticks(progress, passes);
    for (int i = 0; i < passes; ++i)
        ApplyKernel5x5(target.view(), window, ticks);
    return result;
}

OwnedImage embossed(HIMAGE image, const EffectValues& values, KblYield progress) {
    const auto weights = embossing(values.a);
    const int red = values.c & 255, green = values.c >> 8 & 255, blue = values.c >> 16 & 255;
    // The weights add up to 0, so even areas show just the offsets, by default mid grey. The
    // colour has red in its lowest byte, but the offsets start with blue.
    return weighed(image, {.weights = weights, .side = 5, .offsets = {blue, green, red}, .grey = true}, 1, progress);
}

OwnedImage outlined(HIMAGE image, bool invert, KblYield progress) {
    OwnedImage result = weighed(image, {.weights = outlining, .side = 5}, 1, progress);
    if (invert) KBLInvert(result.get());
    return result;
}

// ---- blocks ---------------------------------------------------------------------------------------------------------

OwnedImage blurred(HIMAGE image, int size) {
    OwnedImage result = createImage(visibleColors(*ReadLock(image)));
    if (!IPLBlurCenter(result.get(), result.get(), size)) throw KxlError::badArgument;
    return result;
}

OwnedImage MosaicBlocks(HIMAGE image, int size, KblYield progress) {
    OwnedImage result = createImage(visibleColors(*ReadLock(image)));
    const TargetImage target(result.get(), Rows::fromTop);
    const ImageView view = target.view();
    // Cells can't be higher than the image. An image of one row therefore comes back as an
    // unchanged copy.
    size = std::min(size, view.h);
    if (size < 2) return result;
    RowTicks ticks(progress);
    ticks.row();
    for (int y = 0; y < view.h;) { // processes several rows of cells at once, but reports progress often enough
        // Each part is a multiple of the cell size, so no cell is split between parts: size 10
        // gives 250 rows, size 300 gives 300. Only the last part may be shorter.
        const int rows = std::min(view.h - y, progress ? std::max(256 / size, 1) * size : view.h);
        const ImageView part = view.part(0, y, view.w, rows);
        fillCells(part, part, {size, size});
        // This also moves y to the next part, as the outer loop has no step of its own.
        for (const int end = y + rows; y < end; ++y)
            ticks.row();
    }
    return result;
}
} // namespace

// With these values sharpen, blur and mosaic return no image; the caller has to raise the first
// value.
EffectValues defaultsOf(BitmapEffect effect) {
    switch (effect) {
    case BitmapEffect::twoColors: return {0, 0, 0xFFFFFF};
    case BitmapEffect::emboss: return {embossDown, 0, 0x808080};
    case BitmapEffect::mosaic: return {1, 0, 0};
    default: return {};
    }
}

static OwnedImage changed(HIMAGE image, BitmapEffect effect, const EffectValues& values, KblYield progress) {
    switch (effect) {
    case BitmapEffect::colorize: return colorized(image, values, progress);
    case BitmapEffect::twoColors: return inTwoColors(image, values, progress);
    case BitmapEffect::negative: {
        OwnedImage result(KBLCreateImageFrom(image, 0));
        KBLInvert(result.get());
        return result;
    }
    case BitmapEffect::brightness:
    case BitmapEffect::contrast: return ApplyPixelFunction(image, BrightnessAndContrast{values.a, values.b}, progress);
    case BitmapEffect::channels:
        return ApplyPixelFunction(image, ChannelOffsets{values.a, values.b, values.c}, progress);
    case BitmapEffect::hue: return ApplyPixelFunction(image, HueAndSaturation(values.a, values.b, values.c), progress);
    case BitmapEffect::sharpen:
        return values.a < 1 ? OwnedImage()
                            : weighed(image, {.weights = sharpening, .side = 5, .divisor = 3}, values.a, progress);
    case BitmapEffect::blur: return values.a < 1 ? OwnedImage() : blurred(image, values.a);
    case BitmapEffect::emboss: return embossed(image, values, progress);
    case BitmapEffect::edges: return outlined(image, values.a, progress);
    case BitmapEffect::mosaic: return values.a < 2 ? OwnedImage() : MosaicBlocks(image, values.a, progress);
    }
    // Reached only by a value outside the listed effects, since the cases above all return.
    throw KxlError::badArgument;
}

// The new pixels have no transparency yet. Entries that select a colour can't be copied, since the effect may have
// changed it.
static void keepTransparency(HIMAGE from, HIMAGE to) {
    const ReadLock reading(from);
    const std::span entries(reading->transparency.data(), size_t(reading->transparencyCount));
    // Also true if there are no entries at all.
    const bool isByIndex =
        std::ranges::count(entries, KblTransparencyEntry::index, &KblTransparencyEntry::kind) == std::ssize(entries);
    const WriteLock writing(to);
    // The effect may have copied the source together with its transparency, and entries by index
    // remain valid when palette colours change.
    if (isByIndex && (writing->alphaImage || writing->transparencyCount > 0)) return;
    // Computed from the source, whose colours still match its entries, and stored as a mask in
    // place of entries. If there is no opacity, the result gets no mask.
    const Pixels opacity = opacityOf(*reading);
    KBLSetImageTransparent(to, nullptr, 0);
    writing->alphaImage = opacity ? createImage(opacity) : OwnedImage();
}

OwnedImage applyBitmapEffect(HIMAGE image, BitmapEffect effect, const EffectValues& values, KblYield progress) {
    if (!ReadLock(image)) throw KxlError::badArgument;
    OwnedImage result = changed(image, effect, values, progress);
    if (result) keepTransparency(image, result.get());
    return result;
}

HIMAGE KBLBitmapEffect_Bright(HIMAGE image, int value) {
    return kxlExported([&] {
        // From -255 to 255 every level can already reach black or white, so the limit loses
        // nothing and keeps the sums from overflowing. The caller owns the returned image.
        return applyBitmapEffect(image, BitmapEffect::brightness, {std::clamp(value, -255, 255)}, nullptr).release();
    });
}
