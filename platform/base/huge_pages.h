// Huge memory pages for large blocks. The system provides memory page by page on first access; with pages of 4 KB, that
// takes longer for a photograph than processing it.
#pragma once

#include <cstddef>

inline constexpr size_t hugePage = 2 << 20; // their size and alignment

// The size to allocate for a block: rounded up to whole huge pages where that wastes little.
constexpr size_t sizeInHugePages(size_t size) {
    constexpr size_t anyPage = 64 << 10;
    const auto roundedUp = [size](size_t step) { return (size + step - 1) / step * step; };
    return roundedUp(roundedUp(hugePage) - size <= size / 4 ? hugePage : anyPage);
}
