#include "browser_core/thumbnails/upright.h"

#include <algorithm>
#include <cstring>
#include <memory>

#include "imaging/core/image_info.h"
#include "imaging/core/images.h"
#include "imaging/metadata/exif_files.h"

namespace {
constexpr int orientationTag = 274, tiffFormat = 30, jpegFormat = 90;

// How the source is walked for an upright picture. Rows lie bottom first, which mirrors all of it.
struct Walk {
    bool swapsSides, fromRight, fromTop;
};
constexpr Walk walks[] = {{},
                          {false, false, false},
                          {false, true, false},
                          {false, true, true},
                          {false, false, true},
                          {true, true, true},
                          {true, true, false},
                          {true, false, false},
                          {true, false, true}};

template <size_t bytes>
void copyTurned(HIMAGE from, HIMAGE to, const Walk& walk) {
    const int width = KBLWidth(to), height = KBLHeight(to);
    const ptrdiff_t fromRow = KBLGetScanBytes(from), toRow = KBLGetScanBytes(to);
    const uint8_t* source = KBLGetBits(from);
    uint8_t* const target = KBLGetBits(to);
    if (walk.fromRight) source += (KBLWidth(from) - 1) * ptrdiff_t(bytes);
    if (walk.fromTop) source += (KBLHeight(from) - 1) * fromRow;
    const ptrdiff_t alongRow = walk.fromRight ? -ptrdiff_t(bytes) : ptrdiff_t(bytes);
    const ptrdiff_t alongColumn = walk.fromTop ? -fromRow : fromRow;
    const ptrdiff_t stepX = walk.swapsSides ? alongColumn : alongRow, stepY = walk.swapsSides ? alongRow : alongColumn;
    constexpr int tile = 32; // so that turned columns stay in the processor's cache
    for (int top = 0; top < height; top += tile)
        for (int left = 0; left < width; left += tile)
            for (int y = top; y < std::min(top + tile, height); ++y)
                for (int x = left; x < std::min(left + tile, width); ++x)
                    std::memcpy(target + y * toRow + x * ptrdiff_t(bytes), source + x * stepX + y * stepY, bytes);
}

HIMAGE turned(HIMAGE image, const Walk& walk) {
    const int width = KBLWidth(image), height = KBLHeight(image), depth = KBLbpp(image);
    if (depth != 8 && depth != 24 && depth != 32) return 0;
    const HIMAGE result =
        KBLCreateImageFast(walk.swapsSides ? height : width, walk.swapsSides ? width : height, depth, 0);
    if (!result) return 0;
    if (depth == 8)
        std::copy_n(KBLGetBitmapInfoHeader(image)->bmiColors, 256, KBLGetBitmapInfoHeader(result)->bmiColors);
    (depth == 8 ? copyTurned<1> : depth == 24 ? copyTurned<3> : copyTurned<4>)(image, result, walk);
    return result;
}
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
    const HIMAGE upright = turned(image, walks[tag]);
    if (!upright) return image;
    KblTransferFormatData(image, upright);
    KblTransferExifData(image, upright);
    if (CImageExifData* const exif = KxlExifGetDataPtr(upright))
        exif->SetImageTag(ExifTagEntry::number(orientationTag, ExifType::shortNumber, 1));
    KBLDeleteImage(image);
    return upright;
}
