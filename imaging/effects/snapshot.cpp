/*
 * Gives filters a source that doesn't change while they write the target, by copying it if both
 * overlap. Rows are copied in parallel.
 */
#include "imaging/effects/snapshot.h"

#include <cstring>

#include "imaging/core/errors.h"
#include "imaging/effects/parallel_rows.h"

Snapshot::Snapshot(const ImageView& source, const ImageView& target)
    : seen(source) {
    if (!overlap(source, target)) return;
    // One additional byte per row, since the last pixel may be read as four bytes.
    memory = createPixels({.width = source.w * source.stepX + 1, .height = source.h, .bitsPerPixel = 8});
    if (!memory) throw KxlError::outOfMemory;
    seen.first = memory->bits;
    seen.strideY = ptrdiff_t(memory->rowBytes);
    // The view must refer to the new memory by now; with equal starts, copyWhole() would return
    // without copying.
    copyWhole(source, seen);
}

void copyWhole(const ImageView& source, ImageView target) {
    // Equal starts are taken as the same picture.
    if (source.first == target.first) return;
    const size_t bytes = size_t(source.w) * size_t(source.stepX);
    parallelRows(source.h, bytes, [&](int from, int to) {
        for (int y = from; y < to; ++y)
            std::memcpy(ImageView(target).row(y), source.row(y), bytes);
    });
}
