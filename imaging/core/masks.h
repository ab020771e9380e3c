// Masks of 1 bit per pixel. Set bits mark selected pixels; in the mask of an image they mark transparent ones.
#pragma once

#include <span>

#include "imaging/core/image_store.h"

// Marks the pixels that any of the entries selects. Throws KxlError::outOfMemory.
Pixels maskOf(const PixelMemory& source, std::span<const KblTransparencyEntry> entries);

// Marks the pixels that a flood fill from the entry's seed point reaches. Null if the seed itself doesn't have the
// entry's colour.
Pixels filledRegion(const PixelMemory& source, const KblTransparencyEntry& entry);

constexpr RGBQUAD white{255, 255, 255, 0};

// Returns opaque 24-bit pixels, laid over the background. alpha: 8 bits (255 = opaque), a mask of 1 bit, or null.
Pixels flattened(const KblImageRecord& image, const PixelMemory* alpha, RGBQUAD background);

// Combines alpha and masks of an image as levels of 8 bits (255 = opaque); null if it is opaque.
Pixels opacityOf(const KblImageRecord& image);
// Returns 24 bits in which fully transparent pixels have the colour of the nearest visible one. When neighbours are
// averaged, hidden colours then don't affect the result.
Pixels visibleColors(const KblImageRecord& image);
// For pictures of up to 8 bits: lays them over white and keeps their palette.
Pixels flattenedIndices(const KblImageRecord& image);
// Makes the selected palette entries white, so that transparent pixels are white where their transparency is ignored.
void whiten(PixelMemory& pixels, std::span<const KblTransparencyEntry> entries);

// Lays 24-bit pixels over the background in place. alpha: as for flattened().
void layOver(PixelMemory& pixels, const PixelMemory& alpha, RGBQUAD background);
constexpr uint8_t overLevel(int level, int opacity, int background) {
    return uint8_t((level * opacity + background * (255 - opacity) + 127) / 255);
}

// Whether all of it is 0. Programs that don't support alpha write such files, so it has to be ignored.
bool isEmptyAlpha(const PixelMemory& alpha);

// Converts a row of an alpha or a mask to 8-bit alpha.
void alphaRow(const PixelMemory& alpha, int y, uint8_t* out);
