/*
 * Turns rows of RGB pixels into a JPEG stream while they arrive. add() writes the header once and
 * gathers pixels in `waiting` until eight rows are complete; putRows() cuts these into blocks of
 * brightness, blue and red, and putBlock() transforms, quantizes and codes each block. The codes
 * go through putBits(), which carries unfinished bytes from one block to the next. As the last
 * means and the held bits persist between calls, blocks must come in picture order and end() last.
 */
#include "graphic_filters/export/encoders/jpeg_encoder.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdlib>

#include "graphic_filters/export/encoders/jpeg_tables.h"

namespace {
constexpr int side = 8, middle = 128;

// Fixed-point numbers with a fraction of 13 bits.
constexpr int fraction = 13;
// Adding 0.5 rounds correctly only for positive numbers, so transform() negates results instead of
// arguments.
constexpr int fixed(double value) { return int(value * (1 << fraction) + 0.5); }

// The cosine transform of eight values at the given distance, after C. Loeffler, A. Ligtenberg and G. Moschytz. `mean`
// rounds the results that are plain sums, and `other` those that are products with fractions.
template <typename Mean, typename Other>
void transform(int* values, int apart, const Mean& mean, const Other& other) {
    const auto at = [&](int i) -> int& { return values[i * apart]; };
    int sums[4], differences[4];
    for (int i = 0; i < 4; ++i) {
        sums[i] = at(i) + at(7 - i);
        differences[i] = at(i) - at(7 - i);
    }
    const int outer = sums[0] + sums[3], outerEdge = sums[0] - sums[3];
    const int inner = sums[1] + sums[2], innerEdge = sums[1] - sums[2];
    at(0) = mean(outer + inner);
    at(4) = mean(outer - inner);
    // One product serves two results, here and in the odd part below, which saves multiplications.
    const int turned = (innerEdge + outerEdge) * fixed(0.541196100);
    at(2) = other(turned + outerEdge * fixed(0.765366865));
    at(6) = other(turned - innerEdge * fixed(1.847759065));

    const auto& d = differences;
    const int both = (d[3] + d[1] + d[2] + d[0]) * fixed(1.175875602);
    const int ends = (d[3] + d[0]) * -fixed(0.899976223), centre = (d[2] + d[1]) * -fixed(2.562915447);
    const int odd = both - (d[3] + d[1]) * fixed(1.961570560), even = both - (d[2] + d[0]) * fixed(0.390180644);
    at(7) = other(d[3] * fixed(0.298631336) + ends + odd);
    at(5) = other(d[2] * fixed(2.053119869) + centre + even);
    at(3) = other(d[1] * fixed(3.072711026) + centre + odd);
    at(1) = other(d[0] * fixed(1.501321110) + ends + even);
}

int rounded(int value, int bits) { return (value + (1 << (bits - 1))) >> bits; }

// Transforms the rows, then the columns, in place. The first pass leaves two fraction bits in all
// results: sums are multiplied by four, and products lose only 11 of their 13 bits. The second
// pass removes these bits and the factor of eight. If all values are 10, each row begins with 320
// after the first pass, and the block's mean becomes 2560 >> 5 = 80.
void transformBlock(int* block) {
    constexpr int kept = 2; // fraction bits between the passes
    for (int row = 0; row < side; ++row)
        transform(
            block + row * side, 1, [](int value) { return value * (1 << kept); },
            [](int value) { return rounded(value, fraction - kept); });
    constexpr int scale = 3; // the two passes multiply all values by eight
    for (int column = 0; column < side; ++column)
        transform(
            block + column, side, [](int value) { return rounded(value, kept + scale); },
            [](int value) { return rounded(value, fraction + kept + scale); });
}

// Rounds to the nearest number, halves downwards.
int quotient(int value, int step) {
    const int twice = 2 * value + step - 1;
    // Division truncates towards zero, so negative numbers need their own branch to round down.
    // With a step of 16, 8 gives 31 / 32 = 0, 9 gives 33 / 32 = 1, and -8 gives -(32 / 32) = -1.
    return twice >= 0 ? twice / (2 * step) : -((2 * step - 1 - twice) / (2 * step));
}

// The conversion of ITU-T T.871, with fractions of 16 bits.
struct Color {
    int brightness, blue, red;
    explicit Color(const uint8_t* rgb) {
        constexpr int bits = 16, half = 1 << (bits - 1), offset = middle << bits;
        const int r = rgb[0], g = rgb[1], b = rgb[2];
        brightness = (19595 * r + 38470 * g + 7471 * b + half) >> bits;
        // The weights add up to 0, so greys give 128. Without the - 1, pure blue would give 256
        // here, and pure red below.
        blue = (-11059 * r - 21709 * g + 32768 * b + offset + half - 1) >> bits;
        red = (32768 * r - 27439 * g - 5329 * b + offset + half - 1) >> bits;
    }
};

void addWord(int value, PackedBytes& out) { out.insert(out.end(), {uint8_t(value >> 8), uint8_t(value)}); }

// `length` includes its own two bytes but not the marker: 132 is 2 + 2 * (1 + 64) for the
// quantization tables.
void beginSegment(uint8_t kind, int length, PackedBytes& out) {
    out.insert(out.end(), {0xFF, kind});
    addWord(length, out);
}
} // namespace

JpegEncoder::JpegEncoder(int width, int height, int quality)
    : width(width)
    , height(height) {
    // The factor falls from 1.54 at quality 60 to 0.1 at 100, so a step of 16 becomes 25 or 2.
    // Rounding up avoids steps of 0, by which quotient() would divide.
    const double scale = (3700 - 36 * quality) / 1000.0;
    for (size_t table = 0; table < quantization.size(); ++table)
        for (size_t i = 0; i < quantization[table].size(); ++i)
            quantization[table][i] = uint8_t(std::ceil(jpeg::quantization[table][i] * scale));
}

void JpegEncoder::putHeader(PackedBytes& out) {
    out.insert(out.end(), {0xFF, 0xD8});
    beginSegment(0xDB, 132, out);
    for (uint8_t table = 0; table < 2; ++table) {
        out.push_back(table);
        // The file needs zigzag order, while `quantization` stays in rows for putBlock().
        for (const uint8_t place : jpeg::zigzag)
            out.push_back(quantization[table][place]);
    }
    int length = 2;
    for (const jpeg::HuffmanTable& table : jpeg::huffman)
        length += 1 + int(table.counts.size() + table.symbols.size());
    beginSegment(0xC4, length, out);
    for (const jpeg::HuffmanTable& table : jpeg::huffman) {
        out.push_back(table.name);
        out.insert(out.end(), table.counts.begin(), table.counts.end());
        out.insert(out.end(), table.symbols.begin(), table.symbols.end());
    }
    beginSegment(0xC0, 17, out);
    out.push_back(8);
    addWord(height, out);
    addWord(width, out);
    out.insert(out.end(), {3, 0, 0x21, 0, 1, 0x11, 1, 2, 0x11, 1});
    beginSegment(0xDA, 12, out);
    out.insert(out.end(), {3, 0, 0x00, 1, 0x11, 2, 0x11, 0, 63, 0});
}

// `bits` must fit into `count` bits, or they would change those held before. Fewer than eight bits
// remain afterwards: 5 held and 6 new ones give one byte and leave 3. Bits already written stay
// higher up in `held`, where the cast drops them.
void JpegEncoder::putBits(uint32_t bits, int count, PackedBytes& out) {
    held = held << count | bits;
    for (heldBits += count; heldBits >= 8;) {
        heldBits -= 8;
        const auto byte = uint8_t(held >> heldBits);
        out.push_back(byte);
        if (byte == 0xFF) out.push_back(0); // otherwise the byte would begin a segment
    }
}

void JpegEncoder::putBlock(Block& block, Component& component, PackedBytes& out) {
    static const std::array codes = {jpeg::codesOf(jpeg::huffman[0]), jpeg::codesOf(jpeg::huffman[1]),
                                     jpeg::codesOf(jpeg::huffman[2]), jpeg::codesOf(jpeg::huffman[3])};
    const auto& meanCodes = codes[size_t(component.quantization)];
    const auto& otherCodes = codes[size_t(component.quantization) + 2];
    const auto& steps = quantization[size_t(component.quantization)];
    // The Huffman code contains the number of the value's bits, which follow. Negative values are stored as value - 1.
    const auto put = [&](const jpeg::HuffmanCodes& table, int zeros, int value) {
        // Both 3 and -3 have size 2; their bits are 11 and, from -4 & 3, 00. Zero has no bits.
        const int size = std::bit_width(unsigned(std::abs(value)));
        const jpeg::HuffmanCode code = table[size_t(zeros << 4 | size)];
        const uint32_t bits = uint32_t(value < 0 ? value - 1 : value) & ((1u << size) - 1);
        putBits(uint32_t(code.bits) << size | bits, code.length + size, out);
    };
    transformBlock(block.data());
    const int mean = quotient(block[0], steps[0]);
    // Stores the difference from the component's previous block. lastMean must be the quantized
    // mean, as a decoder knows no other.
    put(meanCodes, 0, mean - component.lastMean);
    component.lastMean = mean;
    constexpr int mostZeros = 15;
    int zeros = 0;
    for (size_t i = 1; i < block.size(); ++i) {
        const size_t place = jpeg::zigzag[i];
        const int value = quotient(block[place], steps[place]);
        if (value == 0) {
            ++zeros;
            continue;
        }
        // Sixteen zeros have their own code, so 20 zeros become this code and a run of 4. Waiting
        // for a value leaves trailing zeros to the end code.
        for (; zeros > mostZeros; zeros -= mostZeros + 1)
            put(otherCodes, mostZeros, 0);
        put(otherCodes, zeros, value);
        zeros = 0;
    }
    // Ends the block early. A value in the last place makes this code unnecessary.
    if (zeros > 0) put(otherCodes, 0, 0);
}

// Encodes one row of blocks. Pixels outside of the picture repeat its edge.
void JpegEncoder::putRows(int count, PackedBytes& out) {
    const size_t rowBytes = size_t(width) * 3;
    for (int left = 0; left < width; left += 2 * side) {
        std::array<Block, 4> blocks; // two for brightness, which share one for each colour
        for (int y = 0; y < side; ++y) {
            const uint8_t* row = &waiting[rowBytes * size_t(std::min(y, count - 1))];
            for (int x = 0; x < 2 * side; ++x) {
                const Color color(row + size_t(std::min(left + x, width - 1)) * 3);
                blocks[size_t(x / side)][size_t(y * side + x % side)] = color.brightness - middle;
            }
            for (int x = 0; x < side; ++x) {
                // Each colour sample is the left pixel of a pair, not an average. With a width of
                // 5, the columns are 0, 2, 4 and then 4 again.
                const Color color(row + size_t(std::min(left + 2 * x, (width - 1) / 2 * 2)) * 3);
                blocks[2][size_t(y * side + x)] = color.blue - middle;
                blocks[3][size_t(y * side + x)] = color.red - middle;
            }
        }
        putBlock(blocks[0], components[0], out);
        putBlock(blocks[1], components[0], out);
        putBlock(blocks[2], components[1], out);
        putBlock(blocks[3], components[2], out);
    }
}

void JpegEncoder::add(std::span<const uint8_t> data, PackedBytes& out) {
    if (!hasHeader) putHeader(out);
    hasHeader = true;
    const size_t wanted = size_t(width) * 3 * side;
    while (!data.empty()) {
        const size_t count = std::min(wanted - waiting.size(), data.size());
        waiting.insert(waiting.end(), data.begin(), data.begin() + long(count));
        data = data.subspan(count);
        if (waiting.size() < wanted) return;
        putRows(side, out);
        waiting.clear();
    }
}

void JpegEncoder::end(PackedBytes& out) {
    add({}, out);
    // add() has written the complete rows of blocks, so at most seven rows of pixels remain. An
    // incomplete one is dropped.
    if (const int rows = int(waiting.size() / (size_t(width) * 3)); rows > 0) putRows(rows, out);
    // Fills the last byte with ones: 3 held bits get five.
    if (heldBits > 0) putBits((1u << (8 - heldBits)) - 1, 8 - heldBits, out);
    out.insert(out.end(), {0xFF, 0xD9});
}
