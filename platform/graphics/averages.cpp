/*
 * Shrinks a picture by averaging areas, in two passes for each target row: first the covered
 * source rows are summed into one row of means, then the covered columns of that row into pixels.
 * Span supplies the covered range and the weights for both directions. At the end the copy is
 * redirected to the result, so that what remains is an unscaled, unmirrored copy.
 */
#include "platform/graphics/averages.h"

#include "platform/graphics/pixel_rows.h"

namespace {
// The source pixels that one target pixel covers, the first and the last one often only in part.
struct Span {
    // Measures in units of 1/size source pixel, which keeps all borders whole numbers. With size 2
    // and sourceSize 3, target pixel 1 covers units 3 to 6, thus source pixels 1 and 2 with
    // weights 1/3 and 2/3. `last` is exclusive and rounded up. `low` must be declared before
    // `first` and `last`, which are calculated from it.
    Span(int at, int size, int sourceSize, bool mirrored)
        : size(size)
        , sourceSize(sourceSize)
        , low(int64_t(mirrored ? size - 1 - at : at) * sourceSize)
        , first(int(low / size))
        , last(int((low + sourceSize + size - 1) / size)) {}
    float weight(int64_t place) const {
        const int64_t part = std::min(low + sourceSize, (place + 1) * size) - std::max(low, place * size);
        return float(part) / float(sourceSize);
    }
    int64_t size, sourceSize, low;
    int first, last;
};
} // namespace

std::vector<uint8_t> takeAverages(BlockCopy& copy, const RECT& visible) {
    const RECT from = copy.from, to = copy.to, part = intersection(to, visible);
    const bool isSmaller = to.width() < from.width() || to.height() < from.height();
    // Whole source rows are loaded below, so all of `from` must exist. Otherwise `copy` stays as
    // it is and the result is empty.
    if (!isSmaller || part.empty() || !(intersection(from, copy.source.bounds) == from)) return {};
    constexpr int channels = 4;
    const Bitmap trueColors{nullptr, 0, {}, 8 * channels};
    ColorTranslation colors(copy.source, trueColors, {});
    std::vector<uint32_t> values(size_t(from.width()));
    std::vector<float> means(values.size() * channels); // of the rows that a target row covers
    const size_t rowBytes = size_t(part.width()) * channels;
    std::vector<uint8_t> pixels(rowBytes * size_t(part.height()));
    uint8_t* out = pixels.data();
    for (int y = part.top; y < part.bottom; ++y) {
        const Span rows(y - to.top, to.height(), from.height(), copy.mirrorY);
        std::ranges::fill(means, 0.f);
        for (int row = rows.first; row < rows.last; ++row) {
            loadPixels(copy.source.row(from.top + row), copy.source.depth, from.left, from.width(), values.data());
            colors.apply(values.data(), from.width());
            // The four bytes of a pixel are averaged alike and written back in the same order, so
            // it doesn't matter which channel is which.
            const auto* in = reinterpret_cast<const uint8_t*>(values.data());
            const float weight = rows.weight(row);
            for (float& mean : means)
                mean += weight * float(*in++);
        }
        for (int x = part.left; x < part.right; ++x) {
            const Span columns(x - to.left, to.width(), from.width(), copy.mirrorX);
            float sums[channels] = {};
            for (int column = columns.first; column < columns.last; ++column)
                for (int channel = 0; channel < channels; ++channel)
                    sums[channel] += columns.weight(column) * means[size_t(column * channels + channel)];
            // Adding a half rounds to the nearest value; the limit catches float sums that end
            // slightly above 255.
            for (const float sum : sums)
                *out++ = uint8_t(std::min(sum + 0.5f, 255.f));
        }
    }
    // Only now, since the loop above still reads the old source. The pointer stays valid after the
    // return, because the vector hands over its memory.
    copy.source = trueColors;
    copy.source.origin = pixels.data();
    copy.source.stride = ptrdiff_t(rowBytes);
    copy.source.bounds = copy.from = {0, 0, part.width(), part.height()};
    copy.to = part;
    copy.mirrorX = copy.mirrorY = false;
    return pixels;
}
