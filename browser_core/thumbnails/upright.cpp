/*
 * Reads how a JPEG or TIFF file was held from its Exif data and turns the decoded image
 * accordingly. Other formats, missing data and values outside 1 to 8 count as upright.
 */
#include "browser_core/thumbnails/upright.h"

#include <memory>

#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/transforms.h"

namespace {
constexpr int orientationTag = 274;
} // namespace

Orientation Orientation::of(const std::string& path, int format) {
    Orientation orientation;
    if (format != jpegFormat && format != tiffFormat) return orientation;
    const std::unique_ptr<CImageExifData> exif(KblGetImageExifData(path.c_str(), nullptr));
    const ExifTagEntry* const entry = exif ? exif->FindImageTag(orientationTag) : nullptr;
    if (entry && entry->word() >= 1 && entry->word() <= 8) orientation.tag = int(entry->word());
    return orientation;
}

HIMAGE Orientation::apply(HIMAGE image) const {
    if (tag == 1 || !image) return image;
    const HIMAGE upright = KblTransformHIMAGE(image, KblTransformOfOrientation(tag), 0);
    // If the turn fails, the image is returned as it was; freeing it here would leave the caller
    // without any.
    if (!upright || upright == image) return image;
    KBLDeleteImage(image);
    return upright;
}
