/*
 * Implements the IPL functions for size, neighbourhoods, turns and arithmetic. Most of them check
 * their arguments and pass a lambda to a shared helper, which opens the images, compares their
 * formats, runs the lambda on the views and finishes with store(). The helpers differ in what they
 * work on: whole images, two sources, rectangles, or a new image that is returned. Operations that
 * read other positions than the one they write work from a Snapshot, because source and target may
 * be the same image. Errors are thrown as KxlError, so code that can throw belongs inside
 * kxlExported.
 */
#include "imaging/effects/processing.h"

#include <algorithm>
#include <cmath>

#include "imaging/core/errors.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/convolution.h"
#include "imaging/effects/image_access.h"
#include "imaging/effects/point_filters.h"
#include "imaging/effects/snapshot.h"
#include "imaging/effects/warp.h"
#include "imaging/effects/weighted_window.h"
#include "imaging/effects/window_filters.h"

namespace {
// Shares the interpolation argument with the sampling method in the lower bits: 18 means method 2
// with smooth edges.
constexpr int smoothFlag = 16;

// Removes the flag before limiting, as 18 would otherwise become 3 instead of 2. Negative values
// become 0.
Sampling samplingOf(int interpolation) { return Sampling(std::clamp(interpolation & ~smoothFlag, 0, 3)); }

void needEqual(const ImageView& a, const ImageView& b) {
    if (a.w != b.w || a.h != b.h || a.channels != b.channels) throw KxlError::badArgument;
}

// Source and target must agree in width, height and channels. An exception from the operation
// skips store().
template <typename Operation>
int changed(HIMAGE source, HIMAGE target, Operation operation) {
    return kxlExported([&] {
        TargetImage to(target);
        const SourceImage from(source);
        needEqual(from.view(), to.view());
        operation(from.view(), to.view());
        to.store();
        return 1;
    });
}

// The operation receives each sample as an int, so its arithmetic may leave the byte range, but it
// must return a value from 0 to 255. No snapshot is needed, since each result depends only on the
// sample at the same place.
template <typename Operation>
int samplesChanged(HIMAGE source, HIMAGE target, Operation operation) {
    return changed(source, target,
                   [&](const ImageView& from, const ImageView& to) { mapSamples(from, to, operation); });
}

template <typename Operation>
int combined(HIMAGE a, HIMAGE b, HIMAGE target, Operation operation) {
    return kxlExported([&] {
        TargetImage to(target);
        const SourceImage first(a), second(b);
        // Two comparisons cover all three images: both sources are equal in format, and the first
        // one equals the target.
        needEqual(first.view(), second.view());
        needEqual(first.view(), to.view());
        mapSamples(first.view(), second.view(), to.view(), operation);
        to.store();
        return 1;
    });
}

// The rectangles count from the top, so both images are opened with that row order. Different
// depths return 0, but the parts may differ in size; an operation that can't cope with this must
// check it itself, as IPLNot2 does. The snapshot allows for overlapping rectangles in one image.
template <typename Operation>
int partsChanged(HIMAGE source, HIMAGE target, const RECT& targetRect, const RECT& sourceRect, Operation operation) {
    return kxlExported([&] {
        TargetImage to(target, Rows::fromTop);
        const SourceImage from(source, Rows::fromTop);
        if (from.depth() != to.depth()) return 0;
        const ImageView part = partOf(from.view(), sourceRect), place = partOf(to.view(), targetRect);
        const Snapshot snapshot(part, place);
        operation(snapshot.view(), place);
        to.store();
        return 1;
    });
}

// Creates an image like the source, in 24 bits for palette images, and calls the operation to fill it.
template <typename Operation>
HIMAGE filtered(HIMAGE source, Operation operation) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(source);
        if (!reading) return 0;
        const int bits = reading.pixels().bitsPerPixel;
        // Averages of palette indices would be meaningless colours, so depths from 2 to 23 bits
        // are converted first. The other images start with the source's shared pixels.
        const OwnedImage result =
            createImage(bits > 1 && bits < 24 ? trueColor(reading.pixels()) : sharedPixels(reading));
        TargetImage to(result.get());
        // The view already holds the source's pixels and also receives the result, so the
        // operation works in place.
        operation(to.view());
        to.store();
        // The result is still owned here and is given up at the end of the block; the caller gets
        // a share of its own.
        return shareImage(result.get()).release();
    });
}

template <typename Filter>
HIMAGE windowFiltered(HIMAGE source, Window window, Filter filter) {
    // Checked first, so that no image is created for an invalid window.
    if (!window.valid()) return 0;
    return filtered(source, [&](const ImageView& view) { filter(view, view, window); });
}

// The factors are ratios of target to source: 3 to 2 gives 1.5. Sizes below 1 throw, which also
// prevents a division by 0.
Scale scaleOf(int xTarget, int xSource, int yTarget, int ySource) {
    if (xTarget < 1 || xSource < 1 || yTarget < 1 || ySource < 1) throw KxlError::badArgument;
    return {double(xTarget) / xSource, double(yTarget) / ySource};
}

// Doesn't catch exceptions itself, so it has to be called within kxlExported.
int resize(HIMAGE source, HIMAGE target, Scale scale, int interpolation, Rows rows = Rows::asStored) {
    TargetImage to(target, rows);
    const SourceImage from(source, rows);
    if (from.view().channels != to.view().channels) return 0;
    // Averaging an area only makes sense if both directions shrink. If one keeps its size or
    // grows, as with factors 0.5 and 1, cubic sampling replaces it.
    const bool grows = scale.x >= 1 || scale.y >= 1;
    const Sampling sampling = samplingOf(interpolation);
    const Snapshot snapshot(from.view(), to.view());
    resample(snapshot.view(), to.view(), sampling == Sampling::area && grows ? Sampling::cubic : sampling, scale);
    to.store();
    return 1;
}

// An image that can't be read gives 0 x 0, which the callers' size checks then refuse.
SIZE sizeOf(HIMAGE image) {
    const ReadLock reading(image);
    return reading ? SIZE{reading.pixels().width, reading.pixels().height} : SIZE{};
}

// Only the depth is tested: every image with 8 bits per pixel passes.
bool isAlpha(HIMAGE image) {
    const ReadLock reading(image);
    return reading && reading.pixels().bitsPerPixel == 8;
}

// The first row is for the pixels below.
constexpr int prewittUpright[] = {-1, 0, 1, -1, 0, 1, -1, 0, 1};
// In the edge filters the weights add up to 0, so even areas become black and only differences
// remain. This one responds to changes between rows, the previous one to changes between columns.
constexpr int prewittLevel[] = {1, 1, 1, 0, 0, 0, -1, -1, -1};
constexpr int sobelUpright[] = {-1, 0, 1, -2, 0, 2, -1, 0, 1};
constexpr int sobelLevel[] = {1, 2, 1, 0, 0, 0, -1, -2, -1};
constexpr int highPass3[] = {-1, -1, -1, -1, 8, -1, -1, -1, -1};
// The rows add up to -12, 0, 24, 0 and -12, so the total is 0 here too.
constexpr int laplace5[] = {-1, -3, -4, -3, -1, -3, 0, 6, 0, -3, -4, 6, 20, 6, -4, -3, 0, 6, 0, -3, -1, -3, -4, -3, -1};
constexpr int gauss3[] = {1, 2, 1, 2, 4, 2, 1, 2, 1};
// The sum is 571, the number given in fixedFilters; dividing by it preserves the brightness. For
// gauss3 this is 16.
constexpr int gauss5[] = {2, 7, 12, 7, 2, 7, 31, 52, 31, 7, 12, 52, 127, 52, 12, 7, 31, 52, 31, 7, 2, 7, 12, 7, 2};
constexpr int highPass5[] = {-1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, 24,
                             -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1};
// The sum is 16 - 8 = 8. Divided by the 8 given below, an even area stays as it is while
// differences from the neighbours grow.
constexpr int sharpen[] = {-1, -1, -1, -1, 16, -1, -1, -1, -1};

// KBLIplFilter is used as the index, so the order must match its values. highPass3 stands at both
// 4 and 8; removing the repetition would shift the filters after it.
const WeightedWindow fixedFilters[] = {
    {prewittUpright, 3}, {prewittLevel, 3}, {sobelUpright, 3}, {sobelLevel, 3}, {highPass3, 3},  {laplace5, 5},
    {gauss3, 3, 16},     {gauss5, 5, 571},  {highPass3, 3},    {highPass5, 5},  {sharpen, 3, 8},
};
} // namespace

// ---- size -------------------------------------------------------------------------------------------------------

int IPLResize(HIMAGE source, HIMAGE target, int xTarget, int xSource, int yTarget, int ySource, int interpolation) {
    // scaleOf is called inside the lambda, because it throws for sizes below 1.
    return kxlExported(
        [&] { return resize(source, target, scaleOf(xTarget, xSource, yTarget, ySource), interpolation); });
}

int IPLResize(HIMAGE source, HIMAGE target, int width, int height, int interpolation) {
    const SIZE size = sizeOf(source);
    // If the source can't be read, size is 0 x 0 and scaleOf refuses it in the called function.
    return IPLResize(source, target, width, size.cx, height, size.cy, interpolation);
}

int IPLResizePart(HIMAGE source, HIMAGE target, double left, double top, double right, double bottom,
                  int interpolation) {
    return kxlExported([&] {
        const SIZE from = sizeOf(source), to = sizeOf(target);
        // Stating the valid case and negating it also refuses NaN, for which every comparison is
        // false. The part must lie within the source and must not be empty.
        if (!(left >= 0 && top >= 0 && right > left && bottom > top && right <= from.cx && bottom <= from.cy)) return 0;
        // Maps just the part to the whole target: columns 100 to 300 on a target 400 wide give the
        // factor 2, starting at 100.
        const Scale scale{.x = to.cx / (right - left), .y = to.cy / (bottom - top), .left = left, .top = top};
        return resize(source, target, scale, interpolation, Rows::fromTop);
    });
}

int IPLResizeAlpha(HIMAGE source, HIMAGE target, int xTarget, int xSource, int yTarget, int ySource,
                   int interpolation) {
    if (!isAlpha(source) || !isAlpha(target)) return 0;
    return IPLResize(source, target, xTarget, xSource, yTarget, ySource, interpolation);
}

int IPLResizeAlpha(HIMAGE source, HIMAGE target, int width, int height, int interpolation) {
    return isAlpha(source) && isAlpha(target) ? IPLResize(source, target, width, height, interpolation) : 0;
}

int IPLZoom(HIMAGE source, HIMAGE target, int xTarget, int xSource, int yTarget, int ySource, int interpolation) {
    return IPLResize(source, target, xTarget, xSource, yTarget, ySource, interpolation);
}

int IPLDecimate(HIMAGE source, HIMAGE target, int width, int height, int interpolation) {
    return IPLResize(source, target, width, height, interpolation);
}

// Blurs a full-size copy of the source over about as many pixels as will be merged into one, then
// reduces that copy. The source itself stays unchanged.
int IPLDecimateBlur(HIMAGE source, HIMAGE target, int width, int height, int interpolation) {
    return kxlExported([&] {
        const SIZE size = sizeOf(source);
        // Must come before the window, since it throws for a width or height of 0, by which the
        // next line would divide.
        Scale scale = scaleOf(width, size.cx, height, size.cy);
        // From 1000 to 300 pixels the window is 3 wide; from 1000 to 800 the quotient is 1 and the
        // minimum of 2 applies.
        const Window window = Window::around(std::max(size.cx / width, 2), std::max(size.cy / height, 2));
        if (!window.valid()) return 0;
        // The box blur has already smoothed the picture, so resampling shouldn't do it again.
        scale.prefilter = false;
        const OwnedImage soft(filtered(source, [&](const ImageView& view) { boxBlur(view, view, window); }));
        // Area sampling would also average a second time, so cubic takes its place.
        const Sampling sampling = samplingOf(interpolation);
        return resize(soft.get(), target, scale, int(sampling == Sampling::area ? Sampling::cubic : sampling));
    });
}

int IPLDecimate2(HIMAGE source, HIMAGE target, const RECT& targetRect, const RECT& sourceRect, int interpolation) {
    return partsChanged(source, target, targetRect, sourceRect, [&](const ImageView& from, const ImageView& to) {
        resample(from, to, samplingOf(interpolation));
    });
}

// ---- neighbourhoods ---------------------------------------------------------------------------------------------

int IPLBlur(HIMAGE source, HIMAGE target, int columns, int rows, int anchorX, int anchorY) {
    const Window window{columns, rows, anchorX, anchorY};
    if (!window.valid()) return 0;
    return changed(source, target, [&](const ImageView& from, const ImageView& to) { boxBlur(from, to, window); });
}

int IPLBlurCenter(HIMAGE source, HIMAGE target, int size) {
    // The anchor is the middle for odd sizes, such as 2 for 5. An even size has no middle, and 4
    // gives 2 as well.
    return IPLBlur(source, target, size, size, size / 2, size / 2);
}

int IPLConvolve2D(HIMAGE source, HIMAGE target, const int kernel[9], int shift) {
    return changed(source, target, [&](const ImageView& from, const ImageView& to) {
        // The span doesn't check anything, so kernel must point to nine numbers.
        convolve(from, to, std::span<const int, 9>(kernel, 9), shift);
    });
}

HIMAGE IPLFixedFilter(HIMAGE source, KBLIplFilter filter) {
    // The sign is tested before the conversion to size_t, which would turn a negative value into a
    // huge one.
    if (filter < 0 || size_t(filter) >= std::size(fixedFilters)) return 0;
    const WeightedWindow& window = fixedFilters[filter];
    return filtered(source, [&](const ImageView& view) {
        // The filter writes to the view while its neighbours are still needed, so they are read
        // from the snapshot.
        const Snapshot snapshot(view, view);
        parallelRows(view.h, size_t(view.w) * 24, [&](int from, int to) {
            // Each block of rows has its own WeighedRows, so the threads share no working state.
            // The border is 1 pixel for 3 x 3 and 2 for 5 x 5, as far as the window reaches beyond
            // the picture.
            WeighedRows rows(window, view, BorderedRows(snapshot.view(), window.side / 2, Beyond::nearest));
            for (int y = from; y < to; ++y)
                rows.work(y);
        });
    });
}

HIMAGE IPLMedianFilter(HIMAGE source, int columns, int rows, int anchorX, int anchorY) {
    return windowFiltered(source, {columns, rows, anchorX, anchorY}, median);
}
HIMAGE IPLMaxFilter(HIMAGE source, int columns, int rows, int anchorX, int anchorY) {
    return windowFiltered(source, {columns, rows, anchorX, anchorY}, highest);
}
HIMAGE IPLMinFilter(HIMAGE source, int columns, int rows, int anchorX, int anchorY) {
    return windowFiltered(source, {columns, rows, anchorX, anchorY}, lowest);
}

// Repeating the minimum of 3 x 3 pixels n times equals one minimum over a window that extends n pixels in each
// direction.
HIMAGE IPLErode(HIMAGE source, int iterations) {
    // One iteration gives side 3, three give 7, and 0 gives a single pixel. Limiting the count
    // first keeps the doubling from overflowing; negative counts end as side -1 and are left to
    // window.valid().
    const int side = 2 * std::clamp(iterations, -1, Window::largest) + 1;
    return windowFiltered(source, Window::around(side, side), lowest);
}
// The counterpart of IPLErode, with the maximum: bright areas grow by the given number of pixels.
HIMAGE IPLDilate(HIMAGE source, int iterations) {
    const int side = 2 * std::clamp(iterations, -1, Window::largest) + 1;
    return windowFiltered(source, Window::around(side, side), highest);
}

// ---- turns ------------------------------------------------------------------------------------------------------

int IPLRotate(HIMAGE source, HIMAGE target, double angle, double xShift, double yShift, int interpolation) {
    return changed(source, target, [&](const ImageView& from, const ImageView& to) {
        const Snapshot snapshot(from, to);
        // The inverse turn leads from each target pixel back to its place in the source, so that
        // no target pixel is left out. As both images have the same size, corners turned beyond
        // the edge are lost.
        warp(snapshot.view(), to, inverseOfTurn(angle, {xShift, yShift}),
             {samplingOf(interpolation), interpolation & smoothFlag ? Edges::smooth : Edges::hard});
    });
}

int IPLRotateAlpha(HIMAGE source, HIMAGE target, double angle, double xShift, double yShift, int interpolation) {
    // Testing the source is enough, because changed() refuses a target with other channels.
    return isAlpha(source) ? IPLRotate(source, target, angle, xShift, yShift, interpolation) : 0;
}

int IPLRotateCenter(HIMAGE source, HIMAGE target, double angle, int xCenter, int yCenter, int interpolation) {
    // Turning works around the origin, so a shift is added that brings the given centre back to
    // its place.
    const RealPoint shift = shiftForCentre(angle, {double(xCenter), double(yCenter)});
    return IPLRotate(source, target, angle, shift.x, shift.y, interpolation);
}

void IPLGetRotateShift(double xCenter, double yCenter, double angle, double* xShift, double* yShift) {
    const RealPoint shift = shiftForCentre(angle, {xCenter, yCenter});
    // Adds to the caller's values instead of replacing them, so they must be initialised. Either
    // pointer may be null.
    if (xShift) *xShift += shift.x;
    if (yShift) *yShift += shift.y;
}

// Axis 0 swaps top and bottom, 1 swaps left and right, and any other value does both.
int IPLMirror(HIMAGE source, HIMAGE target, int axis) {
    return changed(source, target, [&](const ImageView& from, const ImageView& to) {
        const Snapshot snapshot(from, to);
        ImageView seen = axis == 1 ? snapshot.view() : snapshot.view().flipped();
        if (axis != 0) {
            // Starts at the last pixel of a row and walks backwards: with 4 pixels of 3 bytes, it
            // begins at byte 9 and steps by -3. The start must be moved before the step changes
            // its sign.
            seen.first += ptrdiff_t(seen.stepX) * (seen.w - 1);
            seen.stepX = -seen.stepX;
        }
        mapPixels(seen, to, [channels = to.channels](const uint8_t* in, uint8_t* out) {
            for (int i = 0; i < channels; ++i)
                out[i] = in[i];
        });
    });
}

// ---- arithmetic -------------------------------------------------------------------------------------------------

int IPLAddS(HIMAGE source, HIMAGE target, int value) {
    // More than 255 in either direction has no further effect, and the limit keeps the sum within
    // int.
    value = std::clamp(value, -255, 255);
    return samplesChanged(source, target, [=](int sample) { return saturated(sample + value); });
}

int IPLSubtractS(HIMAGE source, HIMAGE target, int value, int fromValue) {
    // Up to 510 makes a difference when subtracting from the value: only then does a sample of 255
    // still give 255.
    value = std::clamp(value, -510, 510);
    if (fromValue) return samplesChanged(source, target, [=](int sample) { return saturated(value - sample); });
    return samplesChanged(source, target, [=](int sample) { return saturated(sample - value); });
}

int IPLMultiplyS(HIMAGE source, HIMAGE target, int value) {
    // From 255 on, every sample except 0 becomes white, so a larger factor would change nothing.
    // Negative factors count as 0.
    value = std::clamp(value, 0, 255);
    return samplesChanged(source, target, [=](int sample) { return saturated(sample * value); });
}

int IPLThreshold(HIMAGE source, HIMAGE target, int threshold) {
    // The threshold itself counts as bright. At 0 or below everything becomes 255, above 255
    // everything becomes 0.
    return samplesChanged(source, target, [=](int sample) { return uint8_t(sample >= threshold ? 255 : 0); });
}

int IPLNot(HIMAGE source, HIMAGE target) {
    return samplesChanged(source, target, [](int sample) { return uint8_t(255 - sample); });
}

int IPLNot2(HIMAGE source, HIMAGE target, const RECT& targetRect, const RECT& sourceRect) {
    return partsChanged(source, target, targetRect, sourceRect, [&](const ImageView& from, const ImageView& to) {
        // mapSamples follows the target's size and would read beyond a smaller source;
        // partsChanged doesn't compare the sizes.
        needEqual(from, to);
        mapSamples(from, to, [](int sample) { return uint8_t(255 - sample); });
    });
}

int IPLAdd(HIMAGE a, HIMAGE b, HIMAGE target) {
    return combined(a, b, target, [](int first, int second) { return saturated(first + second); });
}
int IPLSubtract(HIMAGE a, HIMAGE b, HIMAGE target) {
    // The order matters: the second image is subtracted from the first, and negative differences
    // become 0.
    return combined(a, b, target, [](int first, int second) { return saturated(first - second); });
}
int IPLMultiply(HIMAGE a, HIMAGE b, HIMAGE target) {
    // Treats 255 as 1, so white leaves the other image unchanged and black gives black; 128 with
    // 128 gives 64.
    return combined(a, b, target, [](int first, int second) { return by255(first * second); });
}
int IPLAnd(HIMAGE a, HIMAGE b, HIMAGE target) {
    // Works bit by bit: where one image is 255 the other one is kept, and where it is 0 the result
    // is 0.
    return combined(a, b, target, [](int first, int second) { return uint8_t(first & second); });
}
int IPLXor(HIMAGE a, HIMAGE b, HIMAGE target) {
    // Applying the same second image again restores the first one; equal samples give 0.
    return combined(a, b, target, [](int first, int second) { return uint8_t(first ^ second); });
}
