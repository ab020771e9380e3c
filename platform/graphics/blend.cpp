#include "platform/graphics/axis.h"
#include "platform/graphics/copy.h"
#include "platform/graphics/pixel_rows.h"
#include "platform/graphics/snapshot.h"

namespace {

// value * factor / 255, rounded, for the four bytes at once.
uint32_t scaled(uint32_t value, uint32_t factor) {
    auto twoBytes = [factor](uint32_t pair) {
        pair = pair * factor + 0x00800080;
        return (pair + (pair >> 8 & 0x00FF00FF)) >> 8 & 0x00FF00FF;
    };
    return twoBytes(value & 0x00FF00FF) | twoBytes(value >> 8 & 0x00FF00FF) << 8;
}

// Colours brighter than their alpha allows would run over into the next byte.
uint32_t addSaturated(uint32_t a, uint32_t b) {
    uint32_t low = (a & 0x7F7F7F7F) + (b & 0x7F7F7F7F), high = (a ^ b) & 0x80808080;
    uint32_t overflow = ((a & b) | ((a | b) & low)) & 0x80808080;
    return (low ^ high) | (overflow >> 7) * 255;
}

} // namespace

void blendBlock(const Bitmap& target, const Region& clip, BlockCopy copy) {
    RECT visible = intersection(clip.box(), copy.to);
    if (visible.empty() || copy.from.empty() || intersection(copy.source.bounds, copy.from).empty()) return;
    std::vector<uint8_t> snapshot;
    if (shareMemory(target, copy.source)) snapshot = takeSnapshot(copy);
    Axis columns({copy.from.left, copy.from.width()}, {copy.to.left, copy.to.width()}, copy.mirrorX, visible.left,
                 visible.right, copy.source.bounds.left, copy.source.bounds.right);
    Axis rows({copy.from.top, copy.from.height()}, {copy.to.top, copy.to.height()}, copy.mirrorY, visible.top,
              visible.bottom, copy.source.bounds.top, copy.source.bounds.bottom);
    Bitmap mixing{nullptr, 0, {}, 32};
    ColorTranslation sourceColors(copy.source, mixing, {}), oldColors(target, mixing, {}),
        newColors(mixing, target, {});
    std::vector<uint32_t> values(columns.places.size()), old(values.size());
    for (const RECT& box : clip.from(visible.top)) {
        if (box.top >= visible.bottom) break;
        RECT part = intersection(box, {columns.first, rows.first, columns.last, rows.last});
        int count = part.width();
        for (int y = part.top; y < part.bottom; ++y) {
            auto places = std::span(columns.places).subspan(size_t(part.left - columns.first), size_t(count));
            loadPixels(copy.source.row(rows.places[size_t(y - rows.first)]), copy.source.depth, places, values.data());
            sourceColors.apply(values.data(), count);
            loadPixels(target.row(y), target.depth, part.left, count, old.data());
            oldColors.apply(old.data(), count);
            for (size_t i = 0; i < size_t(count); ++i) {
                uint32_t over = copy.opacity == 255 ? values[i] : scaled(values[i], uint32_t(copy.opacity));
                old[i] = addSaturated(over, scaled(old[i], 255 - (over >> 24)));
            }
            newColors.apply(old.data(), count);
            storePixels(target.row(y), target.depth, part.left, count, old.data());
        }
    }
}
