/*
 * Moves pixels between packed rows and arrays of 32-bit values, and converts these values from one
 * bitmap's format to another's. A caller loads part of a row, lets ColorTranslation change the
 * values in place, and stores them. The translation picks its method once, when it is constructed:
 * nothing to do, a table of all source values, added alpha bits, or a conversion of each pixel,
 * with a cache if the target has a colour table.
 */
#include "platform/graphics/pixel_rows.h"

#include <cstring>

namespace {

template <int depth>
inline uint32_t load(const uint8_t* row, ptrdiff_t x) {
    // The leftmost pixel is in the highest bit: x = 10 reads byte 1 and shifts it by 5. At 4 bits,
    // even columns are in the upper half of the byte.
    if constexpr (depth == 1) return row[x >> 3] >> (7 - (x & 7)) & 1;
    if constexpr (depth == 4) return row[x >> 1] >> (x & 1 ? 0 : 4) & 15;
    if constexpr (depth == 8) return row[x];
    if constexpr (depth == 16) return uint32_t(row[2 * x] | row[2 * x + 1] << 8);
    if constexpr (depth == 24) return uint32_t(row[3 * x] | row[3 * x + 1] << 8 | row[3 * x + 2] << 16);
    if constexpr (depth == 32) {
        uint32_t value;
        // The address may be unaligned, since loadColors steps by three bytes; memcpy allows that.
        std::memcpy(&value, row + 4 * x, 4);
        return value;
    }
}

// Passes the depth as a compile-time constant, so that each depth gets an optimized loop.
template <typename Function>
void withDepth(int depth, Function function) {
    switch (depth) {
    case 1: return function(std::integral_constant<int, 1>());
    case 4: return function(std::integral_constant<int, 4>());
    case 8: return function(std::integral_constant<int, 8>());
    case 16: return function(std::integral_constant<int, 16>());
    case 24: return function(std::integral_constant<int, 24>());
    default: return function(std::integral_constant<int, 32>());
    }
}

// A power of two that belongs to the shift in slotOf: the upper 12 of 32 bits give slots 0 to
// 4095. Change both together.
constexpr size_t knownColors = 4096;
constexpr size_t slotOf(uint32_t value) { return (value * 0x9E3779B1u) >> 20; }

} // namespace

void loadPixels(const uint8_t* row, int depth, int x, int count, uint32_t* out) {
    if (depth == 32) {
        std::memcpy(out, row + 4 * ptrdiff_t(x), 4 * size_t(count));
        return;
    }
    withDepth(depth, [&](auto constant) {
        for (int i = 0; i < count; ++i)
            out[i] = load<constant()>(row, x + i);
    });
}

void loadPixels(const uint8_t* row, int depth, std::span<const int> columns, uint32_t* out) {
    withDepth(depth, [&](auto constant) {
        for (size_t i = 0; i < columns.size(); ++i)
            out[i] = load<constant()>(row, columns[i]);
    });
}

void loadColors(const uint8_t* row, int depth, int x, int count, uint32_t alpha, uint32_t* out) {
    if (depth == 32) {
        for (int i = 0; i < count; ++i)
            out[i] = load<32>(row, x + i) | alpha;
        return;
    }
    // Reading four bytes at once is faster. Behind the last pixel there may be none.
    const uint8_t* from = row + 3 * ptrdiff_t(x);
    // For three pixels from column 0, this reads bytes 0 to 3 and 3 to 6, and the last pixel takes
    // just 6 to 8. The mask drops the byte of the next pixel.
    for (int i = 0; i + 1 < count; ++i, from += 3)
        out[i] = (load<32>(from, 0) & 0xFFFFFF) | alpha;
    if (count > 0) out[count - 1] = load<24>(from, 0) | alpha;
}

void storePixels(uint8_t* row, int depth, int x, int count, const uint32_t* values) {
    // Pixels of 1 and 4 bits share bytes with neighbours that must survive, so they are set one by
    // one. Only row 0 is used, so the row size can be 0.
    Bitmap line{row, 0, {}, depth};
    switch (depth) {
    case 1:
    case 4:
        for (int i = 0; i < count; ++i)
            line.setPixel(x + i, 0, values[i]);
        break;
    case 8:
        for (int i = 0; i < count; ++i)
            row[x + i] = uint8_t(values[i]);
        break;
    case 16:
        for (int i = 0; i < count; ++i) {
            auto value = uint16_t(values[i]);
            std::memcpy(row + 2 * ptrdiff_t(x + i), &value, 2);
        }
        break;
    case 24:
        for (uint8_t* to = row + 3 * ptrdiff_t(x); count > 0; --count, ++values, to += 3) {
            to[0] = uint8_t(*values);
            to[1] = uint8_t(*values >> 8);
            to[2] = uint8_t(*values >> 16);
        }
        break;
    default: std::memcpy(row + 4 * ptrdiff_t(x), values, 4 * size_t(count));
    }
}

// Keeps references, so both bitmaps must outlive the translation. Their colour tables mustn't
// change meanwhile either, because converted colours are stored in the table and the cache.
ColorTranslation::ColorTranslation(const Bitmap& from, const Bitmap& to, std::optional<COLORREF> ones)
    : from(from)
    , to(to)
    , ones(ones) {
    if (!ones && from.depth == to.depth) {
        if (from.depth <= 8)
            identical = std::equal(from.colors.begin(), from.colors.end(), to.colors.begin(), to.colors.end());
        else if (from.depth == 16)
            identical = from.fiveSixFive == to.fiveSixFive;
        else
            identical = from.depth == 24 || !to.opaque || from.opaque;
    }
    if (identical) return;
    if (from.depth <= 8)
        for (uint32_t i = 0; i < 1u << from.depth; ++i)
            table.push_back(translate(i));
    else if (to.depth <= 8)
        known.resize(knownColors);
}

uint32_t ColorTranslation::translate(uint32_t value) const {
    COLORREF color = from.color(value);
    return ones ? color == *ones : to.pixelFor(color);
}

void ColorTranslation::apply(uint32_t* values, int count) {
    if (identical) return;
    if (!table.empty()) {
        // Values must be below 1 << from.depth, as loadPixels returns them for that depth.
        for (int i = 0; i < count; ++i)
            values[i] = table[values[i]];
    } else if (from.depth >= 24 && to.depth >= 24) {
        uint32_t alpha = addedAlpha();
        for (int i = 0; i < count; ++i)
            values[i] |= alpha;
    } else {
        applySlowly(values, count);
    }
}

void ColorTranslation::applySlowly(uint32_t* values, int count) {
    // Without a cache, one side has 16 bits and the other has no colour table.
    if (known.empty()) {
        for (int i = 0; i < count; ++i)
            values[i] = translate(values[i]);
        return;
    }
    for (int i = 0; i < count; ++i) {
        // The fourth byte is dropped, so pixels that differ only there share an entry.
        uint32_t value = values[i] & 0xFFFFFF;
        Known& entry = known[slotOf(value)];
        // Colours with the same slot replace each other, which costs time but gives no wrong
        // result. Without `used`, an empty entry would pass for black, whose value is 0 too.
        if (!entry.used || entry.value != value) entry = {value, translate(value), true};
        values[i] = entry.translated;
    }
}
