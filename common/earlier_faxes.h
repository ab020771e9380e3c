// Recognises faxes in TIFF files of earlier versions of this suite, which declared white as black.
#pragma once

#include <iterator>

#include "platform/base/reader.h"

// Such pages can be recognised only by their combination of tags, which is always the same. read(place, count) returns
// bytes of the file, or fewer at its end.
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
