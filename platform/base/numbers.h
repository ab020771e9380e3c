// Named ways to round, whose results are stored in files, and checked arithmetic for sizes that come from files or
// callers.
#pragma once

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <exception>
#include <limits>
#include <optional>

// Rounds toward zero. Values out of range give the nearest limit, NaN gives 0.
constexpr int32_t cut(double value) {
    if (value != value) return 0;
    if (value >= 2147483647.0) return std::numeric_limits<int32_t>::max();
    if (value <= -2147483648.0) return std::numeric_limits<int32_t>::min();
    return int32_t(value);
}

// Adds a half and rounds toward zero: -1.5 gives -1. Existing files depend on this result, so don't replace it by
// std::round().
constexpr int32_t cutHalf(double value) { return cut(value + 0.5); }

// Rounds halves away from zero.
inline int32_t roundHalfAway(double value) { return cut(std::round(value)); }

// Sums and products of sizes. Becomes invalid when a result doesn't fit into 64 bits.
class CheckedSize {
public:
    constexpr CheckedSize(uint64_t value)
        : total(value) {}
    constexpr CheckedSize operator+(CheckedSize other) const {
        uint64_t sum = 0;
        if (!total || !other.total || __builtin_add_overflow(*total, *other.total, &sum)) return {};
        return sum;
    }
    constexpr CheckedSize operator*(CheckedSize other) const {
        uint64_t product = 0;
        if (!total || !other.total || __builtin_mul_overflow(*total, *other.total, &product)) return {};
        return product;
    }
    // The value if it is valid and not above the limit.
    constexpr std::optional<size_t> upTo(uint64_t limit) const {
        if (!total || *total > limit) return std::nullopt;
        return size_t(*total);
    }

private:
    constexpr CheckedSize() = default;
    std::optional<uint64_t> total;
};

// For vectors and strings whose size is determined by a file or a caller. False = there isn't enough memory.
template <typename Bytes>
[[nodiscard]] bool tryResize(Bytes& bytes, size_t size) {
    try {
        bytes.resize(size);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}
