/*
 * Rotates pictures in two ways. Quarter turns move each pixel to exactly one new place, with
 * separate loops for whole bytes, for packed indices and for half turns. Other angles go
 * backwards: the size of the result comes from the turned corners, and each target pixel then
 * looks up its source pixel in fixed-point arithmetic. Step supplies sine and cosine both for this
 * and for KBLRotateRect(), so that points and pictures turn by the same rounded angle. The work is
 * split into ranges of target rows, and each range writes only its own rows.
 */
#include "imaging/effects/turning.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <numbers>
#include <vector>

#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/effects/rotation.h"
#include "imaging/effects/row_ticks.h"

namespace {
// The angle as one of 256 steps of a circle, with sine and cosine in 10 fractional bits. Must not be changed, since
// stored pictures have to match their masks.
struct Step {
    // 0.71111 is about 256 / 360, so a step is roughly 1.4 degrees. 30 degrees give 21.33 and 29
    // give 20.62; both become step 21 and turn equally. 45 degrees give step 32, with sine and
    // cosine 724.
    explicit Step(int degrees) {
        int step = std::clamp(int(std::lround(degrees * 0.71111)), -255, 255);
        // Brings negative angles into the same circle: -45 degrees become step -32, then 224.
        if (step < 0) step += 256;
        const double angle = step * std::numbers::pi / 128;
        cosine = int(std::lround(1024 * std::cos(angle)));
        sine = int(std::lround(1024 * std::sin(angle)));
    }
    // Clockwise, as y grows downwards. The products are divided one by one, each rounded towards
    // zero: at 45 degrees, (100, 0) around the origin becomes (70, 70), from 72400 / 1024 = 70.7.
    POINT operator()(POINT at, POINT centre) const {
        const int64_t x = int64_t(at.x) - centre.x, y = int64_t(at.y) - centre.y;
        return {LONG(centre.x + cosine * x / 1024 - sine * y / 1024),
                LONG(centre.y + cosine * y / 1024 + sine * x / 1024)};
    }
    int cosine, sine;
};

// For 4 bits or 1 bit only. The left pixel is in the high bits: with 4 bits, x = 5 is the low half
// of byte 2; with 1 bit, x = 10 is bit 5 of byte 1.
int indexAt(const PixelMemory& pixels, int x, int y) {
    const uint8_t* row = pixels.row(y);
    return pixels.bitsPerPixel == 4 ? row[x / 2] >> (x % 2 ? 0 : 4) & 15 : row[x / 8] >> (7 - x % 8) & 1;
}

// Measures the box around the turned corners. If corner 0 or 2 is on top, these two limit the
// height and the other two the width; otherwise it is the reverse. 100 x 50 at 45 degrees has
// corners (0, 0), (70, 70), (35, 105) and (-35, 35), so width and height are both 105 + 2 = 107.
// The 2 leaves room for the rounding of the corners.
SIZE turnedSize(const PixelMemory& source, const Step& step) {
    const int w = source.width, h = source.height;
    const POINT p0 = step({0, 0}, {}), p1 = step({w, 0}, {}), p2 = step({w, h}, {}), p3 = step({0, h}, {});
    const auto above = [&](const POINT& point) { return point.y < p1.y && point.y < p3.y; };
    const auto apart = [](int a, int b) { return std::abs(a - b) + 2; };
    if (above(p0) || above(p2)) return {apart(p1.x, p3.x), apart(p0.y, p2.y)};
    return {apart(p0.x, p2.x), apart(p1.y, p3.y)};
}

// Processes some rows of the target at once, so that adjacent pixels are read from each row of the source.
template <int bytes>
void turnRows(const PixelMemory& source, PixelMemory& target, bool clockwise, int from, int to) {
    constexpr int strip = 16;
    for (int top = from; top < to; top += strip) {
        const int rows = std::min(strip, to - top);
        uint8_t* out[strip];
        for (int i = 0; i < rows; ++i)
            out[i] = target.row(top + i);
        for (int x = 0; x < target.width; ++x) {
            // Clockwise, target column x is source row height - 1 - x read from left to right, so
            // the first target pixel is the bottom left one of the source. The other way, it is
            // source row x read from right to left.
            const uint8_t* in = clockwise ? source.row(source.height - 1 - x) + top * bytes
                                          : source.row(x) + (source.width - 1 - top) * bytes;
            for (int i = 0; i < rows; ++i, in += clockwise ? bytes : -bytes)
                std::memcpy(out[i] + x * bytes, in, bytes);
        }
    }
}

// Rotates pixels of less than 8 bits one by one.
void turnIndices(const PixelMemory& source, PixelMemory& target, bool clockwise, int from, int to) {
    // Holds one index per byte. Adjacent pixels share a byte in the target, so they are collected
    // here and packed once per row.
    std::vector<uint8_t> row(size_t(target.width));
    for (int y = from; y < to; ++y) {
        for (int x = 0; x < target.width; ++x)
            row[size_t(x)] = uint8_t(clockwise ? indexAt(source, y, source.height - 1 - x)
                                               : indexAt(source, source.width - 1 - y, x));
        packIndices(row.data(), target.bitsPerPixel, target.width, target.row(y));
    }
}

void turnUpsideDown(const PixelMemory& source, PixelMemory& target, int from, int to) {
    const int bits = source.bitsPerPixel, bytes = bits / 8;
    std::vector<uint8_t> row(size_t(source.width));
    for (int y = from; y < to; ++y) {
        const uint8_t* in = source.row(source.height - 1 - y);
        uint8_t* out = target.row(y);
        if (bits < 8) {
            // Reversing the packed bytes would also move the unused bits at the end of a row to
            // its start. Unpacking exactly `width` indices avoids this for a width such as 10 with
            // 1 bit.
            unpackIndices(in, bits, source.width, row.data());
            std::reverse(row.begin(), row.end());
            packIndices(row.data(), bits, source.width, out);
            continue;
        }
        in += (source.width - 1) * bytes;
        for (int x = 0; x < source.width; ++x, in -= bytes, out += bytes)
            for (int i = 0; i < bytes; ++i)
                out[i] = in[i];
    }
}
} // namespace

Pixels turnedByQuarters(const PixelMemory& source, int quarters, KblYield progress) {
    // Also works for negative numbers: -1 becomes 3, a quarter turn anticlockwise, and 5 becomes
    // 1.
    quarters &= 3;
    const bool aside = quarters % 2;
    const int bits = source.bitsPerPixel;
    const Pixels target = newPixels(aside ? source.height : source.width, aside ? source.width : source.height,
                                    bits == 16 ? bits565 : bits);
    target->colors = source.colors;
    // Depths below 8 bits also get the variant for four bytes here, but the loop below sends them
    // to the functions for indices before `turn` is reached.
    const auto turn = bits == 8 ? turnRows<1> : bits == 16 ? turnRows<2> : bits == 24 ? turnRows<3> : turnRows<4>;
    RowTicks(progress).rows(target->height, target->rowBytes, [&](int from, int to) {
        if (quarters == 0)
            for (int y = from; y < to; ++y)
                std::memcpy(target->row(y), source.row(y), source.rowBytes);
        else if (quarters == 2)
            turnUpsideDown(source, *target, from, to);
        else if (bits < 8)
            turnIndices(source, *target, quarters == 1, from, to);
        else
            turn(source, *target, quarters == 1, from, to);
    });
    return target;
}

Pixels turnedByDegrees(const PixelMemory& source, int degrees, int background, KblYield progress) {
    const Step step(degrees);
    const SIZE size = turnedSize(source, step);
    const int bits = source.bitsPerPixel, bytes = std::max(1, bits / 8);
    const Pixels target = newPixels(size.cx, size.cy, bits);
    target->colors = source.colors;
    // This target pixel is mapped to the middle of the source, and all others are measured from
    // it.
    const int centreX = (size.cx - 1) / 2, centreY = (size.cy - 1) / 2;
    RowTicks(progress).rows(size.cy, target->rowBytes * 2, [&](int from, int to) {
        std::vector<uint8_t> row(size_t(size.cx) * size_t(bytes));
        for (int y = from; y < to; ++y) {
            // Pixels that find no source keep this value. Below 8 bits, each byte of `row` is one
            // palette index until it is packed.
            std::fill(row.begin(), row.end(), uint8_t(background));
            // Source position of the first pixel in this row, with 10 fractional bits. It is the
            // inverse rotation, so one step to the right adds the cosine to u and subtracts the
            // sine from v, without any multiplication per pixel.
            int64_t u =
                1024LL * (source.width / 2) - int64_t(step.cosine) * centreX + int64_t(step.sine) * (y - centreY);
            int64_t v =
                1024LL * (source.height / 2) + int64_t(step.sine) * centreX + int64_t(step.cosine) * (y - centreY);
            for (int x = 0; x < size.cx; ++x, u += step.cosine, v -= step.sine) {
                // The shift rounds down, so -1 stays negative and is skipped. A division by 1024
                // would turn it into 0 and repeat the border pixel.
                const int64_t sx = u >> 10, sy = v >> 10;
                if (sx < 0 || sy < 0 || sx >= source.width || sy >= source.height) continue;
                if (bits < 8)
                    row[size_t(x)] = uint8_t(indexAt(source, int(sx), int(sy)));
                else
                    std::copy_n(source.row(int(sy)) + sx * bytes, bytes, row.data() + x * bytes);
            }
            if (bits < 8)
                packIndices(row.data(), bits, size.cx, target->row(y));
            else
                std::copy(row.begin(), row.end(), target->row(y));
        }
    });
    return target;
}

int KBLRotateRect(int centreX, int centreY, int degrees, POINT* a, POINT* b, POINT* c, POINT* d) {
    degrees %= 360;
    // For multiples of 90 degrees, the points stay unchanged and the number of quarters is
    // returned, with the sign of the angle: 450 gives 1 and -270 gives -3. Other angles change the
    // points in place, skip null ones and return the new y of d, or 0 without d.
    if (degrees % 90 == 0) return degrees / 90;
    const Step step(degrees);
    for (POINT* point : {a, b, c, d})
        if (point) *point = step(*point, {centreX, centreY});
    return d ? d->y : 0;
}
