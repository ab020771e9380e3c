// Effects that draw borders around a picture.
#include <cmath>
#include <vector>

#include "imaging/core/image_sources.h"
#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/pixel_effects/effect_area.h"
#include "imaging/effects/point_filters.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/snapshot.h"
#include "platform/base/numbers.h"

namespace {
// Returns the alpha of the border colour: the shape, stretched over the rectangle, and opaque outside of it.
OwnedImage envelopeMask(HIMAGE shape, SIZE size, const RECT& rect, int blur, bool invert) {
    // The lock ends with this lambda, before the shape is copied or converted below.
    const int depth = [&] {
        const ReadLock reading(shape);
        if (!reading) throw KxlError::badArgument;
        return reading.pixels().bitsPerPixel;
    }();
    // In 8 bits, the values are used as levels, independently of the palette.
    const OwnedImage levels =
        depth == 8 ? OwnedImage(KBLCreateImageFrom(shape, 0)) : inDepth(shape, 8, 0, true, nullptr);
    // The levels are inverted in place, so they have to be an image of their own and not the
    // caller's shape.
    if (invert && !IPLNot(levels.get(), levels.get())) throw KxlError::failed;
    const Pixels pixels = newPixels(size.cx, size.cy, 8);
    // The warp writes the inside of the rectangle, so this level remains outside of it. With
    // invert it is 0, and the surroundings keep the picture instead of getting the colour.
    std::fill_n(pixels->bits, pixels->byteCount(), uint8_t(invert ? 0 : 255));
    OwnedImage mask = createImage(pixels);
    // Clockwise from the top left, matching the corners of the shape. Another order would turn or
    // mirror it.
    const POINT corners[] = {
        {rect.left, rect.top}, {rect.right, rect.top}, {rect.right, rect.bottom}, {rect.left, rect.bottom}};
    if (!IPLWarpPerspectiveQ(levels.get(), mask.get(), 0, corners, 1)) throw KxlError::failed;
    // Blurring comes after the warp so that the outline of the rectangle is softened together with
    // the shape.
    if (blur > 0 && !IPLBlurCenter(mask.get(), mask.get(), blur)) throw KxlError::failed;
    return mask;
}

// Four sides that meet at the diagonals of the corners. Each side has a ramp that rises from the border inwards.
class Bevel {
public:
    // The first four values are indices into Shades and the columns of the table of lit sides, so
    // their order matters. none has no entry there.
    enum Side { top, left, bottom, right, none };
    struct Point {
        Side side = none;
        int distance = 0; // from the border
    };

    // slope is the number of columns that the diagonal of a corner advances per row. The band
    // height must not be 0.
    Bevel(int width, int height, int bandWidth, int bandHeight)
        : width(width)
        , height(height)
        , bandWidth(bandWidth)
        , bandHeight(bandHeight)
        , slope(double(bandWidth) / bandHeight) {}

    // below: the row, counted from the bottom. Where sides overlap, the last one is used.
    Point at(int x, int below) const {
        // Example: in a picture of 100 x 80 with bands of 10 x 5, slope is 2. For below = 77,
        // above is 3 and the diagonal is at column 6. x = 8 lies beyond it and belongs to the top
        // at distance 3; x = 3 lies before it and belongs to the left at distance 3. The distances
        // found are less than the width or height of their band, which makes them usable as
        // indices.
        const int above = height - below, beside = width - x;
        const double fromTop = above * slope, fromBottom = below * slope;
        Point point;
        if (above < bandHeight && fromTop <= x && x <= width - int(fromTop)) point = {top, above};
        if (x < bandWidth && x < fromTop && x < fromBottom) point = {left, x};
        if (below < bandHeight && fromBottom <= x && x <= width - fromBottom) point = {bottom, below};
        if (beside < bandWidth && x > width - fromBottom && x > width - fromTop) point = {right, beside};
        return point;
    }
    // A shortcut for the interior, where at() would return none as well after more arithmetic.
    bool isWithin(int x, int below) const {
        return x >= bandWidth && width - x >= bandWidth && below >= bandHeight && height - below >= bandHeight;
    }
    // From 0 at the border to just below 1 at the inner edge, for example 3 / 10 = 0.3.
    double ramp(const Point& point) const {
        return double(point.distance) / (point.side == left || point.side == right ? bandWidth : bandHeight);
    }

private:
    const int width, height, bandWidth, bandHeight;
    const double slope;
};

// The appearance of a side at a certain distance from the border.
struct Shade {
    std::array<uint8_t, 3> color; // blue, green, red
    uint8_t picture;              // how much of the picture remains visible
};
using Shades = std::array<std::vector<Shade>, 4>;

// Calculates the colours once per distance, so that the loop over the pixels needs no powers.
// light is used as an index and must be from 0 to 3.
Shades shadesOf(const Bevel& bevel, int bandWidth, int bandHeight, int strength, bool flat, COLORREF color, int light) {
    // Sides that are lit: top, left, bottom, right.
    constexpr bool lit[4][4] = {{1, 1, 0, 0}, {1, 0, 0, 1}, {0, 0, 1, 1}, {0, 1, 1, 0}};
    // The visibility of the picture at the border: 255 for strength 0 and 0 for strength 100. In
    // between, the fourth root makes small strengths count: strength 1 gives about 174 unless
    // flat, where it gives about 252.
    const int base = cut(flat ? (100 - strength) * 2.5500000000000003 : (1 - std::pow(strength * 0.01, 0.25)) * 255);
    Shades shades;
    for (const Bevel::Side side : {Bevel::top, Bevel::left, Bevel::bottom, Bevel::right})
        for (int i = 0; i < (side == Bevel::left || side == Bevel::right ? bandWidth : bandHeight); ++i) {
            const double ramp = bevel.ramp({side, i});
            // Unless flat, the picture reappears along the ramp. The sum of ramp and base can
            // exceed 255 and is therefore limited.
            Shade shade{{}, saturated((flat ? 0 : int(ramp * 255)) + base)};
            for (int channel = 0; channel < 3; ++channel) {
                const int full = int(color >> (16 - 8 * channel) & 255), part = lit[light][side] ? full : full / 2;
                // The colour starts with black at the border, also if flat. Halfway, a level of
                // 200 becomes 151 on a lit side and 75 on another, which starts from 100.
                shade.color[size_t(channel)] = uint8_t(std::pow(ramp, 0.4) * part);
            }
            shades[side].push_back(shade);
        }
    return shades;
}
} // namespace

void Envelope(HIMAGE source, HIMAGE target, HIMAGE shape, RECT rect, COLORREF color, int blur, int invert) {
    changeArea(source, target, everywhere, Levels::colors, [&](const EffectArea& area) {
        // Made before the target is written, so that a shape that can't be used throws before the
        // picture is copied.
        const OwnedImage mask = envelopeMask(shape, {area.width, area.height}, rect, blur, invert);
        const SourceImage alpha(mask.get(), Rows::fromTop);
        // COLORREF has red in the lowest byte, but pixels start with blue.
        const std::array<int, 3> paint = {int(color >> 16 & 255), int(color >> 8 & 255), int(color & 255)};
        // The loop blends into what is already in the target, so the picture must be there first.
        copyWhole(area.in, area.out);
        parallelRows(area.height, size_t(area.width) * 6, [&](int from, int to) {
            for (int y = from; y < to; ++y) {
                const uint8_t* cover = alpha.view().row(y);
                uint8_t* pixel = ImageView(area.out).row(y);
                for (int x = 0; x < area.width; ++x, pixel += area.out.stepX)
                    for (size_t i = 0; i < 3; ++i)
                        pixel[i] = by255(paint[i] * cover[x] + pixel[i] * (255 - cover[x]));
            }
        });
    });
}

void Border3DButton(HIMAGE source, HIMAGE target, int bandWidth, int bandHeight, int strength, int flat, COLORREF color,
                    int light) {
    changeArea(source, target, everywhere, Levels::colors, [&](const EffectArea& area) {
        // Comes before the check of the band, so that an empty band still gives a copy of the
        // source.
        copyWhole(area.in, area.out);
        if (bandWidth < 1 || bandHeight < 1) return;
        // Bounds the tables of shades, which have an entry for each pixel of the band.
        const int wide = std::min(bandWidth, 2 * maxSide), high = std::min(bandHeight, 2 * maxSide);
        // 4 means the same as 3 here, and other values outside 0 to 3 fall back to 0.
        const int corner = light == 4 ? 3 : light < 0 || light > 3 ? 0 : light;
        const Bevel bevel(area.width, area.height, wide, high);
        const Shades shades = shadesOf(bevel, wide, high, std::clamp(strength, 0, 100), flat, color, corner);
        parallelRows(area.height, size_t(area.width) * 6, [&](int from, int to) {
            for (int y = from; y < to; ++y) {
                // Bevel counts rows from the bottom, whereas the views start at the top.
                const int below = area.height - 1 - y;
                uint8_t* pixel = ImageView(area.out).row(y);
                for (int x = 0; x < area.width; ++x, pixel += area.out.stepX) {
                    const Bevel::Point point = bevel.isWithin(x, below) ? Bevel::Point{} : bevel.at(x, below);
                    if (point.side == Bevel::none) continue;
                    const Shade& shade = shades[point.side][size_t(point.distance)];
                    // Example: level 200 with visibility 153 and shade 100 gives (200 * 153 + 100
                    // * 102) / 255 = 160.
                    for (size_t i = 0; i < 3; ++i)
                        pixel[i] = by255(pixel[i] * shade.picture + shade.color[i] * (255 - shade.picture));
                }
            }
        });
    });
}
