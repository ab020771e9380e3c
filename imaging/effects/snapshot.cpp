#include "imaging/effects/snapshot.h"

#include <cstring>

Snapshot::Snapshot(const ImageView& source, const ImageView& target)
    : seen(source) {
    if (!overlap(source, target)) return;
    const size_t rowBytes = size_t(source.w) * size_t(source.stepX);
    memory.resize(rowBytes * size_t(source.h) + 1); // the last pixel may be read as four bytes
    seen.first = memory.data();
    seen.strideY = ptrdiff_t(rowBytes);
    for (int y = 0; y < source.h; ++y)
        std::memcpy(seen.row(y), source.row(y), rowBytes);
}
