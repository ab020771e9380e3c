// Rounding that is part of the result, and sizes that come from outside.
#pragma once

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <exception>
#include <limits>
#include <optional>

// Toward zero; what doesn't fit becomes the nearest limit, no number becomes 0.
constexpr int32_t cut(double value) {
    if (value != value) return 0;
    if (value >= 2147483647.0) return std::numeric_limits<int32_t>::max();
    if (value <= -2147483648.0) return std::numeric_limits<int32_t>::min();
    return int32_t(value);
}

// Adds a half and cuts: -1.5 gives -1. Stored results of the suite agree with it, so it is no plain rounding.
constexpr int32_t cutHalf(double value) { return cut(value + 0.5); }

// Half away from zero.
inline int32_t roundHalfAway(double value) { return cut(std::round(value)); }

// Nothing when the sum or product doesn't fit into 64 bits.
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
    // The value when it fits and is at most the limit.
    constexpr std::optional<size_t> upTo(uint64_t limit) const {
        if (!total || *total > limit) return std::nullopt;
        return size_t(*total);
    }

private:
    constexpr CheckedSize() = default;
    std::optional<uint64_t> total;
};

// For vectors and texts whose size a file or a caller decides. False = there is no memory for so much.
template <typename Bytes>
[[nodiscard]] bool tryResize(Bytes& bytes, size_t size) {
    try {
        bytes.resize(size);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}
