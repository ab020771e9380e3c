// The clipboard format for cells of a table. Texts are UTF-8 here.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

struct V3CopiedCell {
    int32_t column = 0, row = 0; // relative to the current cell
    std::string text;
    bool operator==(const V3CopiedCell&) const = default;
};

// The contents of the format "VionexTable": either cells or a part of one cell's text.
struct V3TableBlock {
    std::vector<V3CopiedCell> cells;
    std::string part;
};
std::vector<uint8_t> writeTableBlock(const V3TableBlock& block);
std::optional<V3TableBlock> readTableBlock(std::span<const uint8_t> bytes); // nullopt if the block is damaged

// Reads texts that are separated by semicolons. An empty one is returned as a blank, so that it clears its cell when
// pasted.
std::vector<V3CopiedCell> readCsv(std::string_view text);
