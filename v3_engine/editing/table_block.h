// Cells on their way through the clipboard. Texts are UTF-8 here.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

struct V3CopiedCell {
    int32_t column = 0, row = 0; // from the current cell
    std::string text;
    bool operator==(const V3CopiedCell&) const = default;
};

// What "VionexTable" holds: cells, or a part of one cell's text.
struct V3TableBlock {
    std::vector<V3CopiedCell> cells;
    std::string part;
};
std::vector<uint8_t> writeTableBlock(const V3TableBlock& block);
std::optional<V3TableBlock> readTableBlock(std::span<const uint8_t> bytes); // nothing: it is damaged

// Lines of texts between semicolons. An empty one is a blank, so that it clears its cell.
std::vector<V3CopiedCell> readCsv(std::string_view text);
