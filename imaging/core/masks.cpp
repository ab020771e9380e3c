/*
 * Combines the ways in which an image can be transparent, namely an alpha image and entries for
 * palette indices, colours and regions, and removes or applies them. maskOf() turns the entries
 * into a mask of 1 bit, where a set bit means transparent, and opacityOf() merges it with the
 * alpha image into levels from 0 to 255. flattened() and flattenedIndices() lay the picture over a
 * background, the latter within its palette, and visibleColors() fills hidden pixels with nearby
 * colours instead. Colours are stored blue first.
 */
#include "imaging/core/masks.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

#include "imaging/core/errors.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/palettes.h"
#include "imaging/core/true_color.h"

namespace {
// For palette pictures only. The leftmost pixel is in the highest bits: at 1 bit, x = 10 is found
// in byte 1 after a shift by 5; at 4 bits, even columns are in the upper half of the byte.
int indexAt(const PixelMemory& pixels, const uint8_t* row, int x) {
    switch (pixels.bitsPerPixel) {
    case 1: return row[x / 8] >> (7 - x % 8) & 1;
    case 4: return x % 2 ? row[x / 2] & 15 : row[x / 2] >> 4;
    default: return row[x];
    }
}

// Each channel is compared on its own and the limits are included: a red of 200 with a tolerance
// of 10 accepts 190 to 210.
bool matches(const KblTransparencyEntry& entry, int red, int green, int blue) {
    return std::abs(red - entry.red) <= entry.tolerance && std::abs(green - entry.green) <= entry.tolerance &&
           std::abs(blue - entry.blue) <= entry.tolerance;
}

// Tests each palette entry only once.
std::array<bool, 256> selectedIndices(const PixelMemory& source, std::span<const KblTransparencyEntry> entries) {
    std::array<bool, 256> selected{};
    for (size_t i = 0; i < source.colors.size(); ++i) {
        const RGBQUAD& color = source.colors[i];
        selected[i] = std::any_of(entries.begin(), entries.end(), [&](const KblTransparencyEntry& entry) {
            // Entries of this kind keep the palette index in `blue`. Regions select nothing here,
            // as they depend on the position and not on the colour.
            if (entry.kind == KblTransparencyEntry::index) return entry.blue == int(i);
            return entry.kind == KblTransparencyEntry::color &&
                   matches(entry, color.rgbRed, color.rgbGreen, color.rgbBlue);
        });
    }
    return selected;
}

// If the palette contains no white, changes an unused entry to white.
void makeRoomForWhite(PixelMemory& pixels) {
    if (std::ranges::find(pixels.colors, white) != pixels.colors.end()) return;
    // An entry counts as used if any pixel has its index, so all rows are examined before one is
    // overwritten.
    std::array<bool, 256> used{};
    std::vector<uint8_t> row(size_t(pixels.width));
    for (int y = 0; y < pixels.height; ++y) {
        unpackIndices(pixels.row(y), pixels.bitsPerPixel, pixels.width, row.data());
        for (const uint8_t index : row)
            used[index] = true;
    }
    // Indices beyond the palette don't count as free. If the palette has no unused entry, it stays
    // as it is, and the nearest colour has to stand in for white.
    const auto end = used.begin() + ptrdiff_t(pixels.colors.size());
    if (const auto unused = std::find(used.begin(), end, false); unused != end)
        pixels.colors[size_t(unused - used.begin())] = white;
}

// Finds the nearest palette entry to a colour with some opacity over white. The results are cached.
class IndexOverWhite {
public:
    // The palette is referred to, not copied: it must outlive this object and must not change, or
    // the cached results would be wrong.
    explicit IndexOverWhite(std::span<const RGBQUAD> colors)
        : colors(colors)
        , known(256 * 256, -1) {}

    uint8_t of(uint8_t index, uint8_t opacity) {
        // Opaque pixels keep their index. A search could return another entry with the same
        // colour.
        if (opacity == 255) return index;
        // One slot for each pair: index 3 with opacity 128 is slot 3 * 256 + 128 = 896.
        int& found = known[size_t(index << 8 | opacity)];
        if (found < 0) {
            const RGBQUAD& color = colors[index];
            found = int(
                nearestColor(colors, {overLevel(color.rgbBlue, opacity, 255), overLevel(color.rgbGreen, opacity, 255),
                                      overLevel(color.rgbRed, opacity, 255), 0}));
        }
        return uint8_t(found);
    }

private:
    const std::span<const RGBQUAD> colors;
    // -1 until the pair is needed for the first time.
    std::vector<int> known;
};
} // namespace

// Entries of the kinds index and color are tested pixel by pixel, regions are added afterwards.
// Bits are only ever set, so overlapping entries add up.
Pixels maskOf(const PixelMemory& source, std::span<const KblTransparencyEntry> entries) {
    Pixels mask = newPixels(source.width, source.height, 1);
    const bool palette = !source.colors.empty();
    const auto selected = selectedIndices(source, entries);
    // Holds a row as true colour and is needed only without a palette; otherwise the table of
    // selected indices answers for each pixel.
    std::vector<uint8_t> colors(palette ? 0 : size_t(source.width) * 3);
    for (int y = 0; y < source.height; ++y) {
        const uint8_t* row = source.row(y);
        uint8_t* out = mask->row(y);
        if (!palette) trueColorRow(source, row, colors.data());
        for (int x = 0; x < source.width; ++x) {
            const uint8_t* color = colors.data() + x * 3;
            // Without a palette, entries that name an index can't match anything.
            const bool set = palette
                                 ? selected[size_t(indexAt(source, row, x))]
                                 : std::any_of(entries.begin(), entries.end(), [&](const KblTransparencyEntry& entry) {
                                       return entry.kind == KblTransparencyEntry::color &&
                                              matches(entry, color[2], color[1], color[0]);
                                   });
            // The leftmost pixel is the highest bit: x = 10 sets 0x20 in byte 1.
            if (set) out[x / 8] |= uint8_t(0x80 >> x % 8);
        }
    }
    for (const KblTransparencyEntry& entry : entries) {
        if (entry.kind != KblTransparencyEntry::region) continue;
        // Whole bytes are combined, which requires the region to have the same size and layout as
        // the mask. A null result adds nothing.
        if (const Pixels region = filledRegion(source, entry))
            std::transform(region->bits, region->bits + region->byteCount(), mask->bits, mask->bits, std::bit_or<>());
    }
    return mask;
}

void alphaRow(const PixelMemory& alpha, int y, uint8_t* out) {
    const uint8_t* row = alpha.row(y);
    if (alpha.bitsPerPixel == 8) {
        std::copy_n(row, alpha.width, out);
        return;
    }
    for (int x = 0; x < alpha.width; ++x)
        out[x] = row[x / 8] & 0x80 >> x % 8 ? 0 : 255;
}

bool isEmptyAlpha(const PixelMemory& alpha) {
    // Looks at the raw bytes without regard to the depth. For alphaRow(), zeros are transparent at
    // 8 bits but opaque at 1 bit.
    return std::all_of(alpha.bits, alpha.bits + alpha.byteCount(), [](uint8_t level) { return level == 0; });
}

// Expects pixels of 3 bytes, blue first. If the sizes differ, the alpha doesn't belong to the
// picture and nothing is changed.
void layOver(PixelMemory& pixels, const PixelMemory& alpha, RGBQUAD background) {
    if (alpha.width != pixels.width || alpha.height != pixels.height) return;
    const uint8_t under[] = {background.rgbBlue, background.rgbGreen, background.rgbRed};
    std::vector<uint8_t> opacity(size_t(pixels.width));
    for (int y = 0; y < pixels.height; ++y) {
        alphaRow(alpha, y, opacity.data());
        uint8_t* out = pixels.row(y);
        // Opaque pixels are skipped by the inner condition and keep their exact values.
        for (size_t x = 0; x < opacity.size(); ++x, out += 3)
            for (size_t i = 0; i < 3 && opacity[x] < 255; ++i)
                out[i] = overLevel(out[i], opacity[x], under[i]);
    }
}

Pixels flattened(const KblImageRecord& image, const PixelMemory* alpha, RGBQUAD background) {
    const PixelMemory& source = *image.pixels;
    Pixels result = trueColor(source);
    if (alpha) layOver(*result, *alpha, background);
    // The mask is made from the source and not from `result`, whose colours may already be mixed
    // with the background and would no longer match the entries.
    if (image.transparencyCount > 0)
        layOver(*result, *maskOf(source, {image.transparency.data(), size_t(image.transparencyCount)}), background);
    return result;
}

// Changes the palette and not the pixels, so it covers index and colour entries but no regions.
// Pictures without a palette stay unchanged.
void whiten(PixelMemory& pixels, std::span<const KblTransparencyEntry> entries) {
    const auto selected = selectedIndices(pixels, entries);
    for (size_t i = 0; i < pixels.colors.size(); ++i)
        if (selected[i]) pixels.colors[i] = white;
}

// Returns null if nothing makes the picture transparent. An alpha image of another size or depth
// is ignored.
Pixels opacityOf(const KblImageRecord& image) {
    const PixelMemory& source = *image.pixels;
    const ReadLock own(image.alphaImage.get());
    const bool fits = own && own.pixels().width == source.width && own.pixels().height == source.height &&
                      (own.pixels().bitsPerPixel == 1 || own.pixels().bitsPerPixel == 8);
    if (!fits && image.transparencyCount == 0) return nullptr;
    // These are the pixels of the alpha image itself and not a copy, so callers must not write to
    // the result.
    if (image.transparencyCount == 0 && own.pixels().bitsPerPixel == 8) return sharedPixels(own);

    const Pixels levels = newPixels(source.width, source.height, 8);
    setGreyRamp(*levels);
    const Pixels mask = maskOf(source, {image.transparency.data(), size_t(image.transparencyCount)});
    // Stays at 255 if there is no fitting alpha image, so that the minimum below leaves the mask
    // as it is.
    std::vector<uint8_t> row(size_t(source.width), 255);
    for (int y = 0; y < source.height; ++y) {
        uint8_t* out = levels->row(y);
        alphaRow(*mask, y, out);
        if (fits) alphaRow(own.pixels(), y, row.data());
        // The more transparent of the two wins: 255 from the mask and 128 from the alpha image
        // give 128, but 0 from the mask gives 0.
        for (size_t x = 0; x < row.size(); ++x)
            out[x] = std::min(out[x], row[x]);
    }
    return levels;
}

// Copies the colour of the nearest visible pixel to each transparent one, in two passes over the picture.
static void spreadColors(PixelMemory& pixels, const PixelMemory& opacity) {
    // The steps of 2 and 3 approximate the ratio of 1 to 1.41 between a side and a diagonal in
    // whole numbers. `unknown` is small enough that adding a step can't overflow.
    constexpr int unknown = 1 << 29, straight = 2, slanting = 3;
    // An additional border avoids range checks.
    const int width = pixels.width, height = pixels.height, stride = width + 2;
    std::vector<int> distances(size_t(stride) * size_t(height + 2), unknown);
    // Shifted by one in both directions, so that x and y may be -1: for a width of 4, (-1, -1) is
    // element 0 and (0, 0) is element 7.
    const auto distanceAt = [&](int x, int y) -> int& { return distances[size_t((y + 1) * stride + x + 1)]; };
    // Pixels with any opacity above 0 are sources and keep their own colour.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (opacity.row(y)[x] > 0) distanceAt(x, y) = 0;
    const auto take = [&](int x, int y, int fromX, int fromY, int way) {
        const int found = distanceAt(fromX, fromY) + way;
        // A source that is itself unknown exceeds `unknown` after the step and is refused. This
        // also keeps the copy below from touching the border, which exists in `distances` but not
        // in the picture.
        if (found >= std::min(distanceAt(x, y), unknown)) return;
        distanceAt(x, y) = found;
        std::copy_n(pixels.row(fromY) + 3 * fromX, 3, pixels.row(y) + 3 * x);
    };
    // The first pass carries colours right and down, the second one left and up. Each looks only
    // at neighbours that it has already dealt with, so a colour can travel across the whole
    // picture in one pass. Without any visible pixel nothing changes.
    for (const int step : {1, -1})
        for (int row = 0; row < height; ++row)
            for (int column = 0; column < width; ++column) {
                const int x = step > 0 ? column : width - 1 - column, y = step > 0 ? row : height - 1 - row;
                if (distanceAt(x, y) == 0) continue;
                take(x, y, x - step, y, straight);
                take(x, y, x - step, y - step, slanting);
                take(x, y, x, y - step, straight);
                take(x, y, x + step, y - step, slanting);
            }
}

Pixels visibleColors(const KblImageRecord& image) {
    Pixels colors = trueColor(*image.pixels);
    if (const Pixels opacity = opacityOf(image)) spreadColors(*colors, *opacity);
    return colors;
}

// Keeps the depth and the palette format. Index and colour entries need just a change of the
// palette; the rows are rewritten only for an alpha image or regions, where pixels of the same
// index can differ in opacity.
Pixels flattenedIndices(const KblImageRecord& image) {
    const PixelMemory& source = *image.pixels;
    const std::span entries(image.transparency.data(), size_t(image.transparencyCount));
    Pixels result = copyPixels(source);
    if (!result) throw KxlError::outOfMemory;
    whiten(*result, entries);
    const bool regions = std::ranges::count(entries, KblTransparencyEntry::region, &KblTransparencyEntry::kind) > 0;
    // Can be null in spite of an alpha image, if that doesn't fit and there are no entries.
    const Pixels opacity = image.alphaImage || regions ? opacityOf(image) : nullptr;
    if (!opacity) return result;

    // Has to precede IndexOverWhite, which searches this palette and remembers the results.
    makeRoomForWhite(*result);
    IndexOverWhite indices(result->colors);
    std::vector<uint8_t> row(size_t(source.width));
    for (int y = 0; y < source.height; ++y) {
        // Read from the source and written to the result. The indices mean the same in both, as
        // only palette colours have been changed so far.
        unpackIndices(source.row(y), source.bitsPerPixel, source.width, row.data());
        for (size_t x = 0; x < row.size(); ++x)
            row[x] = indices.of(row[x], opacity->row(y)[x]);
        packIndices(row.data(), source.bitsPerPixel, source.width, result->row(y));
    }
    return result;
}
