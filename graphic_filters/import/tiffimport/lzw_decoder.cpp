#include <algorithm>

#include "graphic_filters/framework/filter_results.h"
#include "graphic_filters/import/tiffimport/strip_decoder.h"

namespace {
constexpr int clearCode = 256, endCode = 257, firstFree = 258, mostCodes = 4096;

// Reads codes of any length, highest bit first.
class CodeReader {
public:
    explicit CodeReader(std::span<const uint8_t> bytes)
        : bytes(bytes) {}
    int next(int width) { // -1 at the end
        while (held < width) {
            if (at >= bytes.size()) return -1;
            bits = bits << 8 | bytes[at++];
            held += 8;
        }
        held -= width;
        return int(bits >> held) & ((1 << width) - 1);
    }

private:
    std::span<const uint8_t> bytes;
    size_t at = 0;
    uint32_t bits = 0;
    int held = 0;
};
} // namespace

// Each string of the table is part of the output, so an entry only stores its position there. The first clear code is
// optional.
Decoded decodeLzw(std::span<const uint8_t> bytes, std::span<uint8_t> out) {
    struct Place {
        size_t start = 0, length = 0;
    };
    std::vector<Place> table(mostCodes);
    CodeReader codes(bytes);
    int width = 9, free = firstFree;
    size_t filled = 0;
    Place previous;
    const auto put = [&](const Place& from) {
        const size_t count = std::min(from.length, out.size() - filled);
        for (size_t i = 0; i < count; ++i) // may overlap: reads bytes that it has just written
            out[filled + i] = out[from.start + i];
        previous = {filled, count};
        filled += count;
    };
    while (filled < out.size()) {
        const int code = codes.next(width);
        if (code < 0 || code == endCode) return {filled, missingData};
        if (code == clearCode) {
            width = 9;
            free = firstFree;
            previous = {};
            continue;
        }
        const bool addsEntry = previous.length > 0 && free < mostCodes;
        if (code >= firstFree && code >= free + int(addsEntry)) return {filled, missingData};
        // The new string is the previous one and the first byte of the current one, which follows in the output.
        if (addsEntry) table[size_t(free)] = {previous.start, previous.length + 1};
        if (code < clearCode) {
            out[filled] = uint8_t(code);
            previous = {filled++, 1};
        } else {
            put(table[size_t(code)]);
        }
        if (!addsEntry) continue;
        ++free;
        // Codes grow one code earlier than necessary.
        if (free + 1 >= 1 << width && width < 12) ++width;
    }
    return {filled, 0};
}
