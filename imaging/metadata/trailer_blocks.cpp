/*
 * Removes the blocks that show pixels, such as further JPEG pictures and depth data, from the data
 * behind an image. The blocks come first, then a directory that gives their distances back from
 * itself, then its size and an end mark. The remaining blocks are copied and the directory is
 * written anew. If it is damaged or nothing has to go, the trailer stays unchanged.
 */
#include "imaging/metadata/trailer_blocks.h"

#include <algorithm>

#include "platform/base/bytes.h"
#include "platform/base/reader.h"

namespace {
constexpr size_t headSize = 12; // the beginning of the directory: its name, a version and the number of blocks
constexpr size_t entrySize = 12;

// The texts point into the trailer and become invalid when it is replaced.
struct Block {
    uint32_t kind = 0;
    size_t begin = 0, size = 0;
    std::string_view name, data;
    // substr() would throw if the data had fewer than 4 bytes, hence the minimum.
    bool isFilm() const { return data.substr(std::min<size_t>(4, data.size())).starts_with("ftyp"); }
    bool showsPixels() const {
        return data.starts_with("\xFF\xD8\xFF") || name.starts_with("DualShot") || name.find("Depth") != name.npos;
    }
};

// Returns the blocks in the order of their positions, or none if the directory is damaged.
std::vector<Block> blocksIn(std::span<const uint8_t> trailer, size_t directory) {
    std::vector<Block> blocks;
    ByteReader reader(trailer);
    reader.seek(directory + headSize - 4);
    for (uint32_t left = reader.u32(); left > 0 && !reader.failed(); --left) {
        Block block{.kind = reader.u32()};
        const size_t distance = reader.u32();
        block.size = reader.u32();
        // The block must lie completely before the directory. With the directory at 1000, distance
        // 300 and size 200, it covers 700 to 900.
        if (distance > directory || block.size > distance) return {};
        block.begin = directory - distance;
        ByteReader inside(trailer.subspan(block.begin, block.size));
        inside.skip(4);
        block.name = inside.text(inside.u32());
        block.data = inside.text(inside.left());
        blocks.push_back(block);
    }
    std::ranges::sort(blocks, {}, &Block::begin);
    const auto overlap = [](const Block& one, const Block& next) { return one.begin + one.size > next.begin; };
    const bool isDamaged = reader.failed() || std::ranges::adjacent_find(blocks, overlap) != blocks.end();
    return isDamaged ? std::vector<Block>() : blocks;
}

void append(std::vector<uint8_t>& to, size_t number) {
    for (int i = 0; i < 4; ++i)
        to.push_back(uint8_t(number >> 8 * i));
}
} // namespace

void dropPictureBlocks(std::vector<uint8_t>& trailer) {
    const std::string_view all = asText(trailer);
    const size_t end = all.rfind("SEFT"), directory = all.rfind("SEFH", end);
    // Needs at least the head and the 4 bytes of the size between the two marks.
    if (end == all.npos || directory == all.npos || end - directory < headSize + 4) return;
    std::vector<Block> blocks = blocksIn(trailer, directory);
    if (std::ranges::none_of(blocks, &Block::showsPixels)) return;

    std::vector<uint8_t> rest;
    size_t at = 0, padding = 0;
    const auto copyTo = [&](size_t place) {
        rest.insert(rest.end(), trailer.begin() + ptrdiff_t(at), trailer.begin() + ptrdiff_t(place));
        at = place;
    };
    std::vector<Block> kept;
    bool hasFilm = false;
    for (Block& block : blocks) {
        copyTo(block.begin);
        if (block.showsPixels()) {
            at += block.size;
            // Makes up for what is lost behind the first film, so that its distance from the end
            // of the trailer stays the same. A removed block of 500 bytes behind it needs 512, as
            // its entry goes too. A block before the film needs only 12.
            padding += entrySize + (hasFilm ? block.size : 0);
            continue;
        }
        hasFilm |= block.isFilm();
        // Everything before the block has been copied, so this is its new position.
        block.begin = rest.size();
        kept.push_back(block);
    }
    copyTo(directory);
    if (hasFilm) rest.resize(rest.size() + padding);
    // Taken after padding, since the distances count from here.
    const size_t newDirectory = rest.size();
    copyTo(directory + headSize - 4);
    append(rest, kept.size());
    for (const Block& block : kept)
        for (const size_t number : {size_t(block.kind), newDirectory - block.begin, block.size})
            append(rest, number);
    append(rest, headSize + entrySize * kept.size());
    // Skips the old entries and the old size.
    at = end;
    copyTo(trailer.size());
    trailer = std::move(rest);
}
