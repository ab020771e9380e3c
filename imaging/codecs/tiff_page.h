// Reads the pictures of TIFF files, with all supported ways of storing them.
#pragma once

#include "imaging/codecs/tiff_library.h"
#include "imaging/core/image_store.h"
#include "imaging/core/transfer.h"

// The properties of the current page of a file.
struct TiffPage {
    explicit TiffPage(const TiffHandle& tiff); // throws KxlError::damaged if the size is missing

    uint32_t width, height;
    uint16_t bits, samples, photometric, compression;
    bool tiled, planes; // planes: each channel is stored separately
    Resolution resolution;

    bool indexed() const { return photometric <= PHOTOMETRIC_MINISBLACK || photometric == PHOTOMETRIC_PALETTE; }
    int depth() const { return !indexed() ? 24 : bits == 1 ? 1 : 8; }
    std::vector<RGBQUAD> colors(const TiffHandle& tiff) const; // the palette of indexed pictures
};

// Reads the current page. With keepTransparency its alpha is stored in the image, otherwise the picture is laid over
// white.
OwnedImage readTiffPage(const TiffHandle& tiff, bool keepTransparency, const Transfer& transfer);
