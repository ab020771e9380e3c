#include "platform/graphics/pixels.h"

#include <cstdlib>
#include <cstring>
#include <sys/mman.h>

#include "platform/base/huge_pages.h"
#include "platform/base/numbers.h"

namespace {

constexpr size_t largestBlock = size_t(1) << 31;

// From this size on, memory comes directly from the system, filled with zeros; smaller blocks come from the heap.
constexpr size_t mappedFrom = 1 << 20;

// Reserves more than needed, so that the start can be aligned to a huge page, and returns the rest to the system.
uint8_t* mapHugePages(size_t size) {
    void* block = mmap(nullptr, size + hugePage, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (block == MAP_FAILED) return nullptr;
    const size_t before = -uintptr_t(block) % hugePage;
    uint8_t* start = static_cast<uint8_t*>(block) + before;
    if (before) munmap(block, before);
    munmap(start + size, hugePage - before);
    madvise(start, size, MADV_HUGEPAGE);
    return start;
}

uint8_t* allocate(size_t size) {
    if (size >= mappedFrom) return mapHugePages(sizeInHugePages(size));
    const size_t rounded = (size + 63) / 64 * 64;
    auto* block = static_cast<uint8_t*>(std::aligned_alloc(64, rounded));
    if (block) std::memset(block, 0, rounded);
    return block;
}

void release(uint8_t* bits, size_t size) {
    if (size >= mappedFrom)
        munmap(bits, sizeInHugePages(size));
    else
        std::free(bits);
}

std::vector<RGBQUAD> grayColors(int bitsPerPixel) {
    std::vector<RGBQUAD> colors(size_t(1) << bitsPerPixel);
    for (size_t i = 0; i < colors.size(); ++i) {
        BYTE level = BYTE(255 * i / (colors.size() - 1));
        colors[i] = {level, level, level, 0};
    }
    return colors;
}

} // namespace

size_t rowBytesFor(int width, int bitsPerPixel) {
    if (width < 1 || bitsPerPixel < 1) return 0;
    return (size_t(width) * size_t(bitsPerPixel) + 31) / 32 * 4;
}

Pixels createPixels(const PixelShape& shape) {
    int depth = shape.bitsPerPixel;
    bool known = depth == 1 || depth == 4 || depth == 8 || depth == 16 || depth == 24 || depth == 32;
    if (!known || shape.width < 1 || shape.height < 1) return nullptr;
    size_t rowBytes = rowBytesFor(shape.width, depth);
    auto size = (CheckedSize(rowBytes) * uint64_t(shape.height)).upTo(largestBlock - 1);
    uint8_t* bits = size ? allocate(*size) : nullptr;
    if (!bits) return nullptr;
    auto* pixels =
        new PixelMemory{shape.width, shape.height, depth, shape.topDown, shape.fiveSixFive, rowBytes, {}, bits};
    if (depth <= 8) pixels->colors = grayColors(depth);
    // Captures address and size, since the owner may change these fields of the record.
    return Pixels(pixels, [bits, size = *size](PixelMemory* memory) {
        release(bits, size);
        delete memory;
    });
}

Pixels copyPixels(const PixelMemory& source) {
    Pixels copy = createPixels({source.width, source.height, source.bitsPerPixel, source.topDown, source.fiveSixFive});
    if (!copy) return nullptr;
    std::memcpy(copy->bits, source.bits, source.byteCount());
    copy->colors = source.colors;
    return copy;
}
