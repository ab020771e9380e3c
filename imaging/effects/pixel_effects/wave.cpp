/*
 * Distorts a picture with sine waves that spread from its centre. For each target pixel, Ripples
 * computes a position in the source, and Sampler blends the four pixels there, so the target gets
 * no gaps. The positions can lie anywhere, so Wave reads from a Snapshot; otherwise, if source and
 * target share memory, rows already written would be read again as input. Ripples and Sampler
 * don't change after construction, which lets the parallel rows share them.
 */
#include <cmath>
#include <numbers>

#include "imaging/effects/parallel_rows.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/pixel_effects/effect_area.h"
#include "imaging/effects/snapshot.h"
#include "platform/geometry/real_point.h"

namespace {
// Waves around the centre of a picture. Coordinates are scaled so that they are circular in a square.
class Ripples {
public:
    // The shorter side is stretched: 200 x 100 gives the scale {1, 2}. With the frequency pi /
    // length, a full sine takes two lengths. The phase comes in degrees.
    Ripples(int width, int height, double amplitude, double length, double phase, bool radial)
        : centre{(width - 1) / 2.0, (height - 1) / 2.0}
        , scale{height > width ? double(height) / width : 1, width > height ? double(width) / height : 1}
        , amplitude(amplitude)
        , frequency(std::numbers::pi / length)
        , phase(phase * std::numbers::pi / 180)
        , radial(radial) {}

    // Returns the source position of a pixel.
    RealPoint operator()(int x, int y) const {
        const double dx = x - centre.x, dy = y - centre.y;
        const double u = dx * scale.x, v = dy * scale.y;
        const double wave = std::sin(std::sqrt(u * u + v * v) * frequency + phase);
        // Multiplies the distance from the centre by amplitude * |wave|: 1 leaves a pixel in
        // place, 0 fetches the centre.
        if (radial) return {centre.x + amplitude * std::abs(wave) * dx, centre.y + amplitude * std::abs(wave) * dy};
        // Dividing by the scale converts the shift back to pixels; in a picture of 200 x 100 it is
        // half as large vertically as horizontally.
        return {x + amplitude * wave / scale.x, y + amplitude * wave / scale.y};
    }

private:
    const RealPoint centre, scale;
    const double amplitude, frequency, phase;
    const bool radial;
};

// Splits a coordinate into a pixel and the fraction to the next one.
struct Step {
    int pixel;
    double part;
    Step(double value, int size, bool clamped) {
        value = std::clamp(value, -1e6, 1e6); // avoids overflows; still far outside the picture
        pixel = int(value);
        part = value - std::floor(value);
        // Keeps pixel + 1 inside as well, if there are two pixels. A value exactly on the last
        // pixel has part 0, so its neighbour outside carries no weight and no limit is needed.
        if (clamped && value != size - 1) pixel = std::clamp(pixel, 0, std::max(size - 2, 0));
    }
};

class Sampler {
public:
    Sampler(const ImageView& picture, bool clamped)
        : picture(picture)
        , clamped(clamped) {}

    // Blends along x in the upper and the lower row, then along y. Neighbours 100 and 200 with
    // x.part 0.25 give 125.
    void put(const RealPoint& place, uint8_t* out) const {
        const Step x(place.x, picture.w, clamped), y(place.y, picture.h, clamped);
        const uint8_t* corners[] = {at(x.pixel, y.pixel), at(x.pixel + 1, y.pixel), at(x.pixel, y.pixel + 1),
                                    at(x.pixel + 1, y.pixel + 1)};
        for (int i = 0; i < picture.channels; ++i) {
            const double upper = corners[0][i] + x.part * (corners[1][i] - corners[0][i]);
            const double lower = corners[2][i] + x.part * (corners[3][i] - corners[2][i]);
            out[i] = uint8_t(upper + y.part * (lower - upper));
        }
    }

private:
    const uint8_t* at(int x, int y) const {
        // Must have at least as many bytes as the picture has channels, since put() reads that
        // many.
        static constexpr uint8_t black[3] = {};
        const bool inside = x >= 0 && x < picture.w && y >= 0 && y < picture.h;
        return inside ? picture.row(y) + ptrdiff_t(x) * picture.stepX : black;
    }

    // Only a reference, so the view must outlive the sampler.
    const ImageView& picture;
    const bool clamped;
};
} // namespace

void Wave(HIMAGE source, HIMAGE target, RECT, double amplitude, double length, double phase, int clampToEdge,
          int radial) {
    // The length is a divisor, and infinite or NaN arguments could give NaN positions, whose
    // conversion to int is undefined.
    if (length == 0 || !std::isfinite(amplitude) || !std::isfinite(length) || !std::isfinite(phase)) return;
    changeArea(source, target, everywhere, Levels::any, [&](const EffectArea& area) {
        const Snapshot snapshot(area.in, area.out);
        const Ripples ripples(area.width, area.height, amplitude, length, phase, radial);
        const Sampler sampler(snapshot.view(), clampToEdge);
        parallelRows(area.height, size_t(area.width) * 64, [&](int from, int to) {
            for (int y = from; y < to; ++y) {
                uint8_t* out = ImageView(area.out).row(y);
                for (int x = 0; x < area.width; ++x, out += area.out.stepX)
                    sampler.put(ripples(x, y), out);
            }
        });
    });
}
