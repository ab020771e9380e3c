/*
 * Blends a block of pixels over a target, with an opacity for the whole block, and leaves the
 * arithmetic to pixman. blendBlock() finds the visible part, secures a source that shares memory
 * with the target and passes the boxes of the clip region to a BlockBlender. That blends a box
 * directly in the target if both sides have 32 bits and nothing is scaled or mirrored. Otherwise
 * it goes row by row through 32-bit buffers and converts the result back.
 */
#include <memory>
#include <pixman.h>

#include "platform/graphics/axis.h"
#include "platform/graphics/copy.h"
#include "platform/graphics/pixel_rows.h"
#include "platform/graphics/snapshot.h"

namespace {

struct ImageRelease {
    // Drops only the image object; the pixels it was created on belong to the caller.
    void operator()(pixman_image_t* image) const { pixman_image_unref(image); }
};
using Image = std::unique_ptr<pixman_image_t, ImageRelease>;

// A rectangle of 32-bit pixels; strides are in bytes.
struct Block {
    const uint8_t* first;
    ptrdiff_t stride;
    Image image(int width, int height) const {
        // pixman takes a writable address for sources too, but blendOver() writes only to `under`.
        auto* bits = reinterpret_cast<uint32_t*>(const_cast<uint8_t*>(first));
        return Image(pixman_image_create_bits_no_clear(PIXMAN_a8r8g8b8, width, height, bits, int(stride)));
    }
};

// Expects colours already multiplied by their alpha, as pixman's OVER does. The mask scales colour
// and alpha of the source alike; at full opacity there is none, which saves that work.
void blendOver(const Block& over, const Block& under, int width, int height, int opacity) {
    Image source = over.image(width, height), target = under.image(width, height), mask;
    if (opacity != 255) {
        // Stretches 0 to 255 exactly onto pixman's 16 bits: 128 becomes 32896 and 255 becomes
        // 65535.
        const pixman_color_t part{0, 0, 0, uint16_t(opacity * 257)};
        mask.reset(pixman_image_create_solid_fill(&part));
    }
    pixman_image_composite32(PIXMAN_OP_OVER, source.get(), mask.get(), target.get(), 0, 0, 0, 0, 0, 0, width, height);
}

class BlockBlender {
public:
    // Keeps references to `target` and `copy`, so both must outlive the blender. `visible` must
    // lie within copy.to and not be empty, since the axes divide by the target size.
    BlockBlender(const Bitmap& target, const BlockCopy& copy, const RECT& visible)
        : target(target)
        , copy(copy)
        , columns({copy.from.left, copy.from.width()}, {copy.to.left, copy.to.width()}, copy.mirrorX, visible.left,
                  visible.right, copy.source.bounds.left, copy.source.bounds.right)
        , rows({copy.from.top, copy.from.height()}, {copy.to.top, copy.to.height()}, copy.mirrorY, visible.top,
               visible.bottom, copy.source.bounds.top, copy.source.bounds.bottom)
        , sourceColors(copy.source, mixing, {})
        , oldColors(target, mixing, {})
        , newColors(mixing, target, {})
        , values(columns.places.size())
        , old(values.size()) {}

    void blendBox(const RECT& box) {
        // Leaves out target pixels without a source pixel. This also keeps the indices into
        // `places` valid and the row within the buffers.
        RECT part = intersection(box, {columns.first, rows.first, columns.last, rows.last});
        if (part.empty()) return;
        if (columns.plain && rows.plain && copy.source.depth == 32 && target.depth == 32) return blendInPlace(part);
        for (int y = part.top; y < part.bottom; ++y)
            blendRow(y, part.left, part.width());
    }

private:
    const uint8_t* rowFor(int y) const { return copy.source.row(rows.places[size_t(y - rows.first)]); }

    void blendInPlace(const RECT& part) const {
        // Without scaling or mirroring, source pixels are consecutive, so the place of the upper
        // left one is enough and the strides lead to the rest.
        ptrdiff_t source = columns.places[size_t(part.left - columns.first)];
        blendOver({rowFor(part.top) + 4 * source, copy.source.stride},
                  {target.row(part.top) + 4 * ptrdiff_t(part.left), target.stride}, part.width(), part.height(),
                  copy.opacity);
    }

    void blendRow(int y, int left, int count) {
        // The places already contain scaling and mirroring, so the loaded row matches the target
        // pixel by pixel.
        auto places = std::span(columns.places).subspan(size_t(left - columns.first), size_t(count));
        loadPixels(rowFor(y), copy.source.depth, places, values.data());
        sourceColors.apply(values.data(), count);
        loadPixels(target.row(y), target.depth, left, count, old.data());
        oldColors.apply(old.data(), count);
        auto block = [](const std::vector<uint32_t>& row) {
            // A stride of 0 will do, as the block is a single row.
            return Block{reinterpret_cast<const uint8_t*>(row.data()), 0};
        };
        blendOver(block(values), block(old), count, 1, copy.opacity);
        newColors.apply(old.data(), count);
        storePixels(target.row(y), target.depth, left, count, old.data());
    }

    const Bitmap& target;
    const BlockCopy& copy;
    const Bitmap mixing{nullptr, 0, {}, 32}; // the target's colours as 32-bit pixels, in which rows are blended
    // The order of these members matters: the translations are built from `mixing`, and the
    // buffers get their size from `columns`.
    Axis columns, rows;
    ColorTranslation sourceColors, oldColors, newColors;
    std::vector<uint32_t> values, old;
};

} // namespace

void blendBlock(const Bitmap& target, const Region& clip, BlockCopy copy) {
    RECT visible = intersection(clip.box(), copy.to);
    if (visible.empty() || copy.from.empty() || intersection(copy.source.bounds, copy.from).empty()) return;
    std::vector<uint8_t> snapshot;
    // Otherwise rows already blended could be read again as source. This must come before the
    // blender, which is built from `copy`, and the memory must last until the final box is done.
    if (shareMemory(target, copy.source)) snapshot = takeSnapshot(copy);
    BlockBlender blender(target, copy, visible);
    for (const RECT& box : clip.from(visible.top)) {
        // Relies on the region giving its boxes from top to bottom: once one starts below the
        // visible part, so do the rest.
        if (box.top >= visible.bottom) break;
        blender.blendBox(intersection(box, visible));
    }
}
