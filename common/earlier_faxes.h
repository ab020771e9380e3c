// Faxes in TIFF files that earlier versions of this suite have written: they called the white of the paper black.
#pragma once

#include <iterator>

#include "platform/base/reader.h"

// Nothing but its tags tells such a page from one that means what it says; all pages of their files have the same ones.
// read(place, count) gives bytes of the file, or fewer where it ends.
template <typename Read>
bool isEarlierFax(int compression, uint64_t directory, bool isBigEndian, const Read& read) {
    constexpr int huffman = 2, group4 = 4;
    constexpr uint64_t behindHeader = 8;
    const auto hasTheirTags = [&](uint64_t place) {
        constexpr uint16_t tags[] = {254, 256, 257, 258, 259, 262, 273, 277, 278, 279, 282, 283, 296};
        constexpr size_t entrySize = 12;
        const auto& bytes = read(place, sizeof(uint16_t) + std::size(tags) * entrySize);
        ByteReader in(bytes, isBigEndian);
        bool isSame = in.u16() == std::size(tags);
        for (const uint16_t tag : tags) {
            isSame = in.u16() == tag && isSame;
            in.skip(entrySize - sizeof tag);
        }
        return isSame && !in.failed();
    };
    return compression >= huffman && compression <= group4 && hasTheirTags(behindHeader) && hasTheirTags(directory);
}
