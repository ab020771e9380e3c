/*
 * Protects a copy whose source and target may overlap. shareMemory() compares the address ranges
 * of two bitmaps, and takeSnapshot() saves the needed source rows and redirects the copy to them.
 * The caller must keep the returned vector until the copy is done, since the source then points
 * into it.
 */
#include "platform/graphics/snapshot.h"

#include <cstring>

namespace {

struct MemoryRange {
    const uint8_t *first, *last;
    explicit MemoryRange(const Bitmap& bitmap) {
        // Rows may be stored upwards or downwards, so either end can have the lower address.
        const uint8_t *top = bitmap.row(bitmap.bounds.top), *bottom = bitmap.row(bitmap.bounds.bottom - 1);
        first = std::min(top, bottom) + bitmap.bounds.left * bitmap.depth / 8;
        last = std::max(top, bottom) + bitmap.bounds.right * bitmap.depth / 8;
    }
    bool meets(const MemoryRange& other) const { return first < other.last && other.first < last; }
};

} // namespace

bool shareMemory(const Bitmap& a, const Bitmap& b) { return MemoryRange(a).meets(MemoryRange(b)); }

std::vector<uint8_t> takeSnapshot(BlockCopy& copy) {
    RECT part = intersection(copy.source.bounds, copy.from);
    size_t bytes = rowBytesFor(std::max(1, part.right - copy.source.bounds.left), copy.source.depth);
    std::vector<uint8_t> rows(bytes * size_t(part.height()));
    // Rows are saved from the left bound of the bitmap, not of the part, so horizontal positions
    // stay valid.
    ptrdiff_t skipped = ptrdiff_t(copy.source.bounds.left) * copy.source.depth / 8;
    size_t used = (size_t(part.right - copy.source.bounds.left) * size_t(copy.source.depth) + 7) / 8;
    // Must run before the source is redirected, as it still reads the old rows.
    for (int y = part.top; y < part.bottom; ++y)
        std::memcpy(rows.data() + bytes * size_t(y - part.top), copy.source.row(y) + skipped, used);
    copy.source.stride = ptrdiff_t(bytes);
    // Shifted so that row(part.top) plus the skipped bytes is the start of the buffer: with 8
    // bytes per row, top 3 and 4 skipped bytes, the origin lies 28 bytes before it.
    copy.source.origin = rows.data() - skipped - ptrdiff_t(bytes) * part.top;
    copy.source.bounds = {copy.source.bounds.left, part.top, part.right, part.bottom};
    return rows;
}
