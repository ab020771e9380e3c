// The shooting data of an image.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "platform/base/types.h"

// Keeps the Exif block of the file as it stands, beginning with "Exif", 0, 0.
class CImageExifData {
public:
    explicit CImageExifData(std::vector<uint8_t> block)
        : block(std::move(block)) {}
    const std::vector<uint8_t>& bytes() const { return block; }

private:
    std::vector<uint8_t> block;
};

// Null when the block is damaged: a picture is worth more than its Exif data.
std::shared_ptr<CImageExifData> parseExifBlock(std::span<const uint8_t> block);
std::shared_ptr<CImageExifData> cloneExif(const CImageExifData& exif);
// For a file that holds the image as it is shown, so the orientation becomes 1. At most 65533 bytes; empty when there
// is nothing to write. The thumbnail may be 0.
std::vector<uint8_t> buildExifBlock(const CImageExifData& exif, int width, int height, HIMAGE thumbnail);
