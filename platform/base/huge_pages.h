// Memory comes from the system page by page, when it is first touched. For a photograph in pages of 4 KB that costs
// more than what is done with it, so large blocks ask for huge pages.
#pragma once

#include <cstddef>

inline constexpr size_t hugePage = 2 << 20; // they lie at multiples of their size

// What to ask for: the end becomes a huge page too where that wastes little.
constexpr size_t sizeInHugePages(size_t size) {
    constexpr size_t anyPage = 64 << 10;
    const auto roundedUp = [size](size_t step) { return (size + step - 1) / step * step; };
    return roundedUp(roundedUp(hugePage) - size <= size / 4 ? hugePage : anyPage);
}
