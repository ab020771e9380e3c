// The tables that the standard proposes (ITU-T T.81, annex K).
#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace jpeg {
// Where the values of a block lie that is written from its upper left to its lower right corner.
extern const std::array<uint8_t, 64> zigzag;
extern const std::array<std::array<uint8_t, 64>, 2> quantization; // of brightness and colours, in rows

struct HuffmanTable {
    uint8_t name;                   // class and number
    std::array<uint8_t, 16> counts; // of the codes of each length
    std::span<const uint8_t> symbols;
};
// For the means, then for the rest, each for brightness and colours.
extern const std::array<HuffmanTable, 4> huffman;

struct HuffmanCode {
    uint16_t bits = 0;
    uint8_t length = 0;
};
using HuffmanCodes = std::array<HuffmanCode, 256>;
HuffmanCodes codesOf(const HuffmanTable& table);
} // namespace jpeg
