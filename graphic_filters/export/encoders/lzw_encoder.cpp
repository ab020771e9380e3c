/*
 * Replaces repeated strings of bytes by codes. add() extends `prefix` while the longer string is
 * in the table; otherwise it stores that string and writes the prefix. A prefix of -1 at the next
 * byte starts a new table with a clear code.
 */
#include "graphic_filters/export/encoders/lzw_encoder.h"

#include <bit>

namespace {
constexpr uint32_t clearCode = 256, endCode = 257, firstFree = 258, fullTable = 4090;
constexpr int shortestCode = 9, codeBits = 12, byteBits = 8;
} // namespace

void LzwEncoder::clear(PackedBytes& out) {
    bits.put(clearCode, isEmpty ? shortestCode : std::bit_width(next), out);
    isEmpty = false;
    next = firstFree;
    strings.fill(0);
}

void LzwEncoder::putPrefix(PackedBytes& out) {
    bits.put(uint32_t(prefix), std::bit_width(next), out);
    // Counts even if no string was stored, at the end of a block, to keep the code length in step
    // with a decoder.
    ++next;
    prefix = -1;
}

void LzwEncoder::add(std::span<const uint8_t> data, PackedBytes& out) {
    for (const uint8_t byte : data) {
        if (prefix < 0) {
            clear(out);
            prefix = byte;
        } else {
            const uint32_t key = uint32_t(prefix) << byteBits | byte;
            constexpr uint32_t spread = 2654435761;
            constexpr int shift = 32 - std::bit_width(std::tuple_size_v<decltype(strings)> - 1);
            uint32_t at = key * spread >> shift;
            // Ends because clearing at fullTable leaves over half of the 8192 places free.
            while (strings[at] && strings[at] >> codeBits != key)
                at = (at + 1) % strings.size();
            if (strings[at]) {
                prefix = int(strings[at] & ((1 << codeBits) - 1));
            } else {
                strings[at] = key << codeBits | next;
                putPrefix(out);
                if (next == fullTable) clear(out);
                prefix = byte;
            }
        }
        if (++taken == blockBytes) {
            putPrefix(out);
            taken = 0;
        }
    }
}

void LzwEncoder::end(PackedBytes& out) {
    if (isEmpty) clear(out);
    if (prefix >= 0) putPrefix(out);
    bits.put(endCode, std::bit_width(next), out);
    bits.fillByte(out);
}
