// Faxes in TIFF files that earlier versions of this suite have written: they called the white of the paper black.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

constexpr uint32_t earlierFaxAt = 8; // where their only directory lies: right behind the header
constexpr uint16_t earlierFaxTags[] = {254, 256, 257, 258, 259, 262, 273, 277, 278, 279, 282, 283, 296};

// Nothing else tells them from files that mean what they say.
inline bool isEarlierFax(int compression, uint64_t directoryAt, std::span<const uint16_t> tags) {
    constexpr int huffman = 2, group4 = 4;
    return compression >= huffman && compression <= group4 && directoryAt == earlierFaxAt &&
           std::ranges::equal(tags, earlierFaxTags);
}
