/*
 * Unpacks and packs the LZW codes of GIF pictures. For reading, GifBlocks hides the borders of the
 * sub-blocks, CodeReader cuts the bytes into codes, and CodeStrings turns each code into indices
 * that unpackLzw() passes on. For writing, LzwPacker finds known strings in a hash table and
 * collects the codes in blocks. Both directions must widen their codes at the same moment, or all
 * later codes are misread. A packer writes its first code on construction and is complete only
 * after finish().
 */
#include "imaging/codecs/gif_lzw.h"

#include <algorithm>
#include <array>

bool GifBlocks::nextBlock() {
    if (ended) return false;
    // The end of the stream gives -1 and is treated like the empty block at the end of the data.
    // Once ended is set, nothing more is read.
    left = std::max(from.getByte(), 0);
    ended = left == 0;
    return !ended;
}

std::vector<uint8_t> GifBlocks::block() {
    if (left == 0 && !nextBlock()) return {};
    return from.readBlock(size_t(std::exchange(left, 0)));
}

void GifBlocks::skip() {
    // First skips what is left of the current sub-block, then whole ones. After the end this does
    // nothing, so it may be called again.
    do
        from.skip(std::exchange(left, 0));
    while (nextBlock());
}

namespace {
constexpr int tableSize = 4096;

// Codes follow each other without gaps, from the lowest bit on.
class CodeReader {
public:
    explicit CodeReader(GifBlocks& from)
        : from(from) {}

    int read(int width) { // -1 at the end of the data
        while (bitCount < width) {
            const int byte = from.getByte();
            if (byte < 0) return -1;
            bits |= uint32_t(byte) << bitCount;
            // At most 11 + 8 = 19 bits are waiting here, as codes have up to 12.
            bitCount += 8;
        }
        const int code = int(bits & ((1u << width) - 1));
        bits >>= width;
        bitCount -= width;
        return code;
    }

private:
    GifBlocks& from;
    uint32_t bits = 0;
    int bitCount = 0;
};

// The strings that codes stand for: single indices, and longer strings that extend previous ones by one index each.
class CodeStrings {
public:
    explicit CodeStrings(int codeSize)
        : codeSize(codeSize) {
        for (size_t i = 0; i < size_t(1) << codeSize; ++i) {
            suffixes[i] = uint8_t(i);
            lengths[i] = 1;
        }
        forget();
    }

    int codeWidth() const { return width; }

    void forget() {
        width = codeSize + 1;
        // The two codes after the single indices are reserved for clear and end.
        next = (1 << codeSize) + 2;
        previous = -1;
    }

    // The result is valid until the next call. Empty if the code is invalid at this position.
    std::span<const uint8_t> take(int code) {
        // Right after a clear there is no previous string, so only known codes are valid.
        if (code > next || (code == next && previous < 0) || code >= tableSize) return {};
        // A code that isn't in the table yet stands for the previous string plus its own first index.
        const bool isUnknown = code == next;
        const size_t length = isUnknown ? size_t(lengths[size_t(previous)]) + 1 : lengths[size_t(code)];
        if (length == 0 || length > text.size()) return {};
        // The string is filled from its end, because each entry only knows its last index and its
        // prefix. For an unknown code the last place is left free: after the string 7, it gives 7
        // 7.
        size_t at = length - isUnknown;
        for (int part = isUnknown ? previous : code; at > 0; part = prefixes[size_t(part)])
            text[--at] = suffixes[size_t(part)];
        if (isUnknown) text[length - 1] = text[0];
        // A full table isn't an error. Its codes are still used until a clear comes.
        if (previous >= 0 && next < tableSize) learn();
        previous = code;
        return {text.data(), length};
    }

private:
    void learn() { // adds the previous string plus the first index of this one
        prefixes[size_t(next)] = uint16_t(previous);
        suffixes[size_t(next)] = text[0];
        lengths[size_t(next)] = uint16_t(lengths[size_t(previous)] + 1);
        ++next;
        // With codeSize 8 the codes start with 9 bits and get 10 as soon as next is 512.
        if (next == 1 << width && width < 12) ++width;
    }

    const int codeSize;
    int width = 0, next = 0, previous = -1;
    std::array<uint16_t, tableSize> prefixes{}, lengths{};
    std::array<uint8_t, tableSize> suffixes{}, text;
};
} // namespace

bool unpackLzw(GifBlocks& from, int codeSize, const std::function<bool(std::span<const uint8_t>)>& take) {
    // The upper limit keeps the first width, codeSize + 1, within 12 bits.
    if (codeSize < 1 || codeSize > largestCodeSize) return false;
    const int clear = 1 << codeSize, end = clear + 1;
    CodeReader codes(from);
    CodeStrings strings(codeSize);
    for (;;) {
        const int code = codes.read(strings.codeWidth());
        if (code < 0) return false;
        if (code == end) return true;
        if (code == clear) {
            strings.forget();
            continue;
        }
        const std::span<const uint8_t> indices = strings.take(code);
        if (indices.empty()) return false;
        if (!take(indices)) return true;
    }
}

LzwPacker::LzwPacker(ByteStream& to, int codeSize)
    : to(to)
    , codeSize(codeSize)
    , table(slots) {
    to.putByte(uint8_t(codeSize));
    reset();
}

void LzwPacker::reset() {
    // Only the first clear needs a starting width. Later ones are written with the old width,
    // since the decoder doesn't know about the reset yet.
    if (width == 0) width = codeSize + 1;
    output(1 << codeSize);
    width = codeSize + 1;
    next = (1 << codeSize) + 2;
    std::ranges::fill(table, Slot{-1, 0, 0});
}

void LzwPacker::put(std::span<const uint8_t> indices) {
    for (const uint8_t index : indices) {
        if (prefix < 0) {
            prefix = index;
            continue;
        }
        // Open addressing: the step depends on the first slot. A free slot is found in the end,
        // since the number of slots is prime and larger than the number of codes.
        int at = ((index << 4) ^ prefix) % slots;
        const int step = at == 0 ? 1 : slots - at;
        while (table[size_t(at)].code >= 0 &&
               (table[size_t(at)].prefix != prefix || table[size_t(at)].suffix != index)) {
            at -= step;
            if (at < 0) at += slots;
        }
        Slot& slot = table[size_t(at)];
        if (slot.code >= 0) {
            prefix = slot.code;
            continue;
        }
        slot = {int16_t(next), int16_t(prefix), index};
        output(prefix);
        // Compares the code just given away, not the next one, because a decoder learns each
        // string one code later.
        if (next++ == 1 << width) ++width;
        // Starts again before the codes could need 13 bits.
        if (next == 4095) reset();
        prefix = index;
    }
}

void LzwPacker::finish() {
    if (prefix >= 0) output(prefix);
    if (next == 1 << width) ++width; // decoders also add the last string to their table
    output((1 << codeSize) + 1);
    // The last bits need a byte of their own, and a block of 256 bytes wouldn't fit its length
    // byte.
    if (block.size() == 255) flush();
    if (bitCount > 0) block.push_back(uint8_t(bits));
    flush();
    to.putByte(0);
}

void LzwPacker::output(int code) {
    constexpr size_t fullBlock = 2032; // in bits
    // Below this limit a block has at most 2031 bits. With 12 more these are 2043, or 255 bytes
    // and 3 bits, so a block can't become too long.
    if (block.size() * 8 + size_t(bitCount) >= fullBlock) flush();
    bits |= uint32_t(code) << bitCount;
    for (bitCount += width; bitCount >= 8; bitCount -= 8) {
        block.push_back(uint8_t(bits));
        bits >>= 8;
    }
}

void LzwPacker::flush() {
    if (block.empty()) return;
    to.putByte(uint8_t(block.size()));
    to.write(block.data(), block.size());
    block.clear();
}
