// Masks of one bit for each pixel: a set bit marks what was selected, in an image's own mask what is transparent.
#pragma once

#include <span>

#include "imaging/core/image_store.h"

// Of the pixels that any of the entries names. Throws KxlError::outOfMemory.
Pixels maskOf(const PixelMemory& source, std::span<const KblTransparencyEntry> entries);

// What a fill from the entry's seed point reaches over pixels of its colour; null when the seed itself isn't one.
Pixels filledRegion(const PixelMemory& source, const KblTransparencyEntry& entry);

constexpr RGBQUAD white{255, 255, 255, 0};

// Opaque 24-bit pixels over one colour. The alpha may be 8 bits (255 = opaque) or a mask of 1 bit, or null.
Pixels flattened(const KblImageRecord& image, const PixelMemory* alpha, RGBQUAD background);

// All that makes an image transparent as levels of 8 bits; null when nothing does.
Pixels opacityOf(const KblImageRecord& image);
// 24 bits in which what is fully transparent has the colours beside it. Where neighbours are mixed, nothing of what it
// hides gets into the picture then.
Pixels visibleColors(const KblImageRecord& image);
// Pictures of up to 8 bits over white, with the palette that they have.
Pixels flattenedIndices(const KblImageRecord& image);
// What selected palette entries hide comes out white wherever nobody looks at the selection.
void whiten(PixelMemory& pixels, std::span<const KblTransparencyEntry> entries);

// The same in place, for 24-bit pixels and one alpha or mask.
void layOver(PixelMemory& pixels, const PixelMemory& alpha, RGBQUAD background);
constexpr uint8_t overLevel(int level, int opacity, int background) {
    return uint8_t((level * opacity + background * (255 - opacity) + 127) / 255);
}

// Programs that know no alpha leave it 0 everywhere: then it says nothing.
bool isEmptyAlpha(const PixelMemory& alpha);

// One row of it as 8-bit alpha.
void alphaRow(const PixelMemory& alpha, int y, uint8_t* out);
