// The tables that the JPEG standard suggests (ITU-T T.81, annex K).
#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace jpeg {
// The positions in a block of the values in zigzag order.
extern const std::array<uint8_t, 64> zigzag;
extern const std::array<std::array<uint8_t, 64>, 2> quantization; // for brightness and colours, in rows

struct HuffmanTable {
    uint8_t name;                   // the table's class and number
    std::array<uint8_t, 16> counts; // the number of codes of each length
    std::span<const uint8_t> symbols;
};
// For the mean values (DC) of brightness and colours, then for all other values (AC).
extern const std::array<HuffmanTable, 4> huffman;

struct HuffmanCode {
    uint16_t bits = 0;
    uint8_t length = 0;
};
using HuffmanCodes = std::array<HuffmanCode, 256>;
HuffmanCodes codesOf(const HuffmanTable& table);
} // namespace jpeg
