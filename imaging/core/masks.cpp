#include "imaging/core/masks.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

#include "imaging/core/errors.h"
#include "imaging/core/true_color.h"

namespace {
int indexAt(const PixelMemory& pixels, const uint8_t* row, int x) {
    switch (pixels.bitsPerPixel) {
    case 1: return row[x / 8] >> (7 - x % 8) & 1;
    case 4: return x % 2 ? row[x / 2] & 15 : row[x / 2] >> 4;
    default: return row[x];
    }
}

bool matches(const KblTransparencyEntry& entry, int red, int green, int blue) {
    return std::abs(red - entry.red) <= entry.tolerance && std::abs(green - entry.green) <= entry.tolerance &&
           std::abs(blue - entry.blue) <= entry.tolerance;
}

// Each palette entry is judged once.
std::array<bool, 256> selectedIndices(const PixelMemory& source, std::span<const KblTransparencyEntry> entries) {
    std::array<bool, 256> selected{};
    for (size_t i = 0; i < source.colors.size(); ++i) {
        const RGBQUAD& color = source.colors[i];
        selected[i] = std::any_of(entries.begin(), entries.end(), [&](const KblTransparencyEntry& entry) {
            if (entry.kind == KblTransparencyEntry::index) return entry.blue == int(i);
            return entry.kind == KblTransparencyEntry::color &&
                   matches(entry, color.rgbRed, color.rgbGreen, color.rgbBlue);
        });
    }
    return selected;
}
} // namespace

Pixels maskOf(const PixelMemory& source, std::span<const KblTransparencyEntry> entries) {
    Pixels mask = newPixels(source.width, source.height, 1);
    const bool palette = !source.colors.empty();
    const auto selected = selectedIndices(source, entries);
    std::vector<uint8_t> colors(palette ? 0 : size_t(source.width) * 3);
    for (int y = 0; y < source.height; ++y) {
        const uint8_t* row = source.row(y);
        uint8_t* out = mask->row(y);
        if (!palette) trueColorRow(source, row, colors.data());
        for (int x = 0; x < source.width; ++x) {
            const uint8_t* color = colors.data() + x * 3;
            const bool set = palette
                                 ? selected[size_t(indexAt(source, row, x))]
                                 : std::any_of(entries.begin(), entries.end(), [&](const KblTransparencyEntry& entry) {
                                       return entry.kind == KblTransparencyEntry::color &&
                                              matches(entry, color[2], color[1], color[0]);
                                   });
            if (set) out[x / 8] |= uint8_t(0x80 >> x % 8);
        }
    }
    for (const KblTransparencyEntry& entry : entries) {
        if (entry.kind != KblTransparencyEntry::region) continue;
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

void layOver(PixelMemory& pixels, const PixelMemory& alpha, RGBQUAD background) {
    if (alpha.width != pixels.width || alpha.height != pixels.height) return;
    const uint8_t under[] = {background.rgbBlue, background.rgbGreen, background.rgbRed};
    std::vector<uint8_t> opacity(size_t(pixels.width));
    for (int y = 0; y < pixels.height; ++y) {
        alphaRow(alpha, y, opacity.data());
        uint8_t* out = pixels.row(y);
        for (size_t x = 0; x < opacity.size(); ++x, out += 3)
            for (size_t i = 0; i < 3 && opacity[x] < 255; ++i)
                out[i] = overLevel(out[i], opacity[x], under[i]);
    }
}

Pixels flattened(const KblImageRecord& image, const PixelMemory* alpha, RGBQUAD background) {
    const PixelMemory& source = *image.pixels;
    Pixels result = trueColor(source);
    if (alpha) layOver(*result, *alpha, background);
    if (image.transparencyCount > 0)
        layOver(*result, *maskOf(source, {image.transparency.data(), size_t(image.transparencyCount)}), background);
    return result;
}
