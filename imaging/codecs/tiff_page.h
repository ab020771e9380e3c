// The pictures of TIFF files, in the many ways in which they are stored.
#pragma once

#include "imaging/codecs/tiff_library.h"
#include "imaging/core/image_store.h"
#include "imaging/core/transfer.h"

// What the current page of a file says of itself.
struct TiffPage {
    explicit TiffPage(const TiffHandle& tiff); // throws KxlError::damaged when it lacks a size

    uint32_t width, height;
    uint16_t bits, samples, photometric, compression;
    bool tiled, planes; // planes: each colour on its own
    Resolution resolution;

    bool indexed() const { return photometric <= PHOTOMETRIC_MINISBLACK || photometric == PHOTOMETRIC_PALETTE; }
    int depth() const { return !indexed() ? 24 : bits == 1 ? 1 : 8; }
    std::vector<RGBQUAD> colors(const TiffHandle& tiff) const; // of indexed pictures
};

// The current page as an image. Its alpha stays beside it, or it is laid over white.
OwnedImage readTiffPage(const TiffHandle& tiff, bool keepTransparency, const Transfer& transfer);
