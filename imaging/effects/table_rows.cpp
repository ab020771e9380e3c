/*
 * Replaces bytes by their entries in 256-byte tables, 64 at a time with AVX-512. One table serves
 * all bytes, or three tables alternate over blue, green and red. Callers must ask supported()
 * before apply(), since the instructions don't exist on every processor.
 */
#include "imaging/effects/table_rows.h"

#ifdef __x86_64__
#include <immintrin.h>

// Enables these instructions for single functions, so the rest of the program still runs on
// processors without them.
#define WIDE __attribute__((target("avx512f,avx512bw,avx512vbmi")))

namespace {
struct Table {
    __m512i quarters[4];
};

WIDE inline Table load(const std::array<uint8_t, 256>& table) {
    Table result;
    for (size_t i = 0; i < 4; ++i)
        result.quarters[i] = _mm512_loadu_si512(table.data() + 64 * i);
    return result;
}

// The permutation uses the lower 7 bits of each byte and thus covers 128 entries; the top bit then
// selects the half. Byte 200 has 72 in its lower bits, which is entry 8 of the last quarter.
WIDE inline __m512i lookUp(const Table& table, __m512i bytes) {
    const __m512i dark = _mm512_permutex2var_epi8(table.quarters[0], bytes, table.quarters[1]);
    const __m512i light = _mm512_permutex2var_epi8(table.quarters[2], bytes, table.quarters[3]);
    return _mm512_mask_blend_epi8(_mm512_movepi8_mask(bytes), dark, light);
}

constexpr __mmask64 everyThird = 0x9249249249249249; // bytes 0, 3, 6 and so on to 63

// Shifting by 64 would be undefined, so full blocks are a separate case. A count of 5 gives the
// mask 31.
inline __mmask64 firstOf(size_t count) { return count < 64 ? (__mmask64(1) << count) - 1 : ~__mmask64(0); }

WIDE void applyOne(const Tables& tables, const uint8_t* source, uint8_t* target, size_t count) {
    const Table table = load(tables[0]);
    for (size_t i = 0; i < count; i += 64) {
        // In the last block, bytes beyond the count are neither read nor written.
        const __mmask64 inside = firstOf(count - i);
        _mm512_mask_storeu_epi8(target + i, inside, lookUp(table, _mm512_maskz_loadu_epi8(inside, source + i)));
    }
}

WIDE void applyThree(const Tables& tables, const uint8_t* source, uint8_t* target, size_t count) {
    const Table blue = load(tables[0]), green = load(tables[1]), red = load(tables[2]);
    // 64 bytes contain 21 pixels and one byte, so the channels move by one byte for each block.
    __mmask64 greens = everyThird << 1, reds = everyThird << 2;
    for (size_t i = 0; i < count; i += 64) {
        const __mmask64 inside = firstOf(count - i);
        const __m512i bytes = _mm512_maskz_loadu_epi8(inside, source + i);
        __m512i result = _mm512_mask_blend_epi8(greens, lookUp(blue, bytes), lookUp(green, bytes));
        result = _mm512_mask_blend_epi8(reds, result, lookUp(red, bytes));
        _mm512_mask_storeu_epi8(target + i, inside, result);
        // The next block begins at byte 64, a green one, so green takes the places of blue, red
        // those of green, and blue those of red.
        const __mmask64 blues = ~(greens | reds);
        reds = greens;
        greens = blues;
    }
}
} // namespace

bool WideTables::supported() {
    static const bool known = __builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512vbmi");
    return known;
}

void WideTables::apply(const uint8_t* source, uint8_t* target, size_t count) const {
    (single ? applyOne : applyThree)(tables, source, target, count);
}
#else
bool WideTables::supported() { return false; }
// Leaves the target unchanged.
void WideTables::apply(const uint8_t*, uint8_t*, size_t) const {}
#endif
