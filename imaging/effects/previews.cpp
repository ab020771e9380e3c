#include <algorithm>
#include <vector>

#include "imaging/core/byte_stream.h"
#include "imaging/core/errors.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/transfer.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/enhancement.h"
#include "imaging/effects/previews.h"

namespace {
// Computes the exact average of the area under each new pixel with integers. A source pixel is as many units wide as
// the target has columns, and a target pixel as many units as the source has columns, so all edges are at whole units.
// The same applies to rows. Only one converted row of the source is in memory.
class AreaAverage {
public:
    AreaAverage(const PixelMemory& source, PixelMemory& target)
        : source(source)
        , target(target)
        , colors(size_t(source.width) * 3)
        , row(size_t(target.width) * 3)
        , sums(row.size()) {}

    void run() {
        int y = 0;
        int open = source.height; // units that are missing in the current target row
        for (int from = 0; from < source.height; ++from) {
            trueColorRow(source, source.row(from), colors.data());
            sumColumns();
            for (int left = target.height; left > 0;) {
                const int part = std::min(left, open);
                for (size_t i = 0; i < sums.size(); ++i)
                    sums[i] += uint64_t(row[i]) * uint64_t(part);
                left -= part;
                open -= part;
                if (open > 0) break;
                finish(y++);
                open = source.height;
            }
        }
    }

private:
    void sumColumns() {
        const uint8_t* from = colors.data();
        int left = target.width; // units of the source pixel that aren't used yet
        for (size_t x = 0; x < row.size(); x += 3) {
            uint32_t blue = 0, green = 0, red = 0;
            for (int open = source.width; open > 0;) {
                const int part = std::min(left, open);
                blue += from[0] * uint32_t(part);
                green += from[1] * uint32_t(part);
                red += from[2] * uint32_t(part);
                open -= part;
                left -= part;
                if (left > 0) break;
                from += 3;
                left = target.width;
            }
            row[x] = blue;
            row[x + 1] = green;
            row[x + 2] = red;
        }
    }

    void finish(int y) {
        const uint64_t area = uint64_t(source.width) * uint64_t(source.height);
        uint8_t* out = target.row(y);
        for (uint64_t& sum : sums) {
            *out++ = uint8_t((sum + area / 2) / area);
            sum = 0;
        }
    }

    const PixelMemory& source;
    PixelMemory& target;
    std::vector<uint8_t> colors;
    std::vector<uint32_t> row;
    std::vector<uint64_t> sums;
};
} // namespace

OwnedImage averaged(const PixelMemory& source, SIZE size) {
    const Pixels target = newPixels(size.cx, size.cy, 24);
    AreaAverage(source, *target).run();
    return createImage(target);
}

HIMAGE KxlNormalizePreviewSize(HIMAGE image, int maxWidth, int maxHeight, int consume) {
    OwnedImage used(consume ? image : HIMAGE(0));
    return kxlExported([&]() -> HIMAGE {
        ReadLock reading(image);
        if (!reading || maxWidth < 1 || maxHeight < 1) return 0;
        const int width = reading.pixels().width, height = reading.pixels().height;
        if (width <= maxWidth && height <= maxHeight) return used.release();
        const double byWidth = double(maxWidth) / width, byHeight = double(maxHeight) / height;
        const int newWidth = byWidth < byHeight ? maxWidth : std::max(1, int(width * byHeight));
        const int newHeight = byWidth < byHeight ? std::max(1, int(byWidth * height)) : maxHeight;
        return averaged(reading.pixels(), {newWidth, newHeight}).release();
    });
}

OwnedImage previewWithin(OwnedImage image, int maxWidth, int maxHeight) {
    OwnedImage preview(KxlNormalizePreviewSize(image.release(), maxWidth, maxHeight, 1));
    if (KBLWidth(preview.get()) >= maxWidth || KBLHeight(preview.get()) >= maxHeight)
        KblAIPSharpen(preview.get(), 0.75, 1, 0); // compensates the loss of sharpness by reducing
    return preview;
}

HIMAGE KBLLoadImagePreviewOffset(HWND parent, const char* path, int64_t offset, int maxWidth, int maxHeight,
                                 KblYield yield) {
    return kxlExported([&]() -> HIMAGE {
        if (!path || maxWidth < 1 || maxHeight < 1) return 0;
        const Transfer transfer(Transfer::load, {.yield = yield});
        FileStream file(path, uint64_t(offset));
        const NamedFile named{formatOfExtension(path), offset != 0, parent};
        return previewWithin(readForPreview(file, named, {maxWidth, maxHeight}, transfer), maxWidth, maxHeight)
            .release();
    });
}
