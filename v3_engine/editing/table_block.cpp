#include "v3_engine/editing/table_block.h"

#include <algorithm>

#include "platform/base/cell_texts.h"
#include "platform/base/reader.h"
#include "platform/base/text.h"
#include "v3_engine/document/text_style.h"

// The format: a count; for each cell its column, its row and the length of its text, of four bytes each, then the text
// and a zero; at the end another zero. If the block has a part of a text instead, the count and the next number are 0,
// and the length and the text follow. Texts have one byte per letter. Older programs don't know the character sets of
// the texts, which are therefore stored behind all that they read.

namespace {
// Older programs store a distance in one signed byte, and set the other three to 0.
uint32_t distanceToSlot(int32_t distance) {
    constexpr uint32_t isWhole = 0x80000000;
    return distance == int8_t(distance) ? uint8_t(distance) : uint32_t(distance) | isWhole;
}
int32_t distanceInSlot(uint32_t slot) { return slot > 0xFF ? int32_t(slot << 1) >> 1 : int8_t(slot); }

class Writer {
public:
    void number(uint32_t value) {
        for (int shift = 0; shift < 32; shift += 8)
            bytes.push_back(uint8_t(value >> shift));
    }
    void text(const std::string& letters) {
        CV3TextStyle style;
        const std::string codes = style.ToBytes(letters).value_or(fromUtf8(letters));
        number(uint32_t(codes.size()));
        bytes.insert(bytes.end(), codes.begin(), codes.end());
        bytes.push_back(0);
        charsets.push_back(style.font.charset);
    }
    std::vector<uint8_t> finish() {
        bytes.push_back(0);
        bytes.insert(bytes.end(), charsets.begin(), charsets.end());
        return std::move(bytes);
    }

private:
    std::vector<uint8_t> bytes, charsets;
};

std::string lettersOf(std::string_view codes, uint8_t charset) {
    CV3TextStyle style;
    style.font.charset = charset;
    return style.ToLetters(codes.substr(0, codes.find('\0')));
}
} // namespace

std::vector<uint8_t> writeTableBlock(const V3TableBlock& block) {
    Writer writer;
    writer.number(uint32_t(block.cells.size()));
    for (const V3CopiedCell& cell : block.cells) {
        writer.number(distanceToSlot(cell.column));
        writer.number(distanceToSlot(cell.row));
        writer.text(cell.text);
    }
    if (block.cells.empty()) {
        writer.number(0);
        writer.text(block.part);
    }
    return writer.finish();
}

std::optional<V3TableBlock> readTableBlock(std::span<const uint8_t> bytes) {
    constexpr size_t smallestCell = 13;
    ByteReader reader(bytes);
    V3TableBlock block;
    std::vector<std::string_view> texts;
    const auto readText = [&] {
        texts.push_back(reader.text(reader.u32()));
        reader.skip(1);
    };
    const uint32_t count = reader.u32();
    if (count > reader.left() / smallestCell) return std::nullopt;
    for (uint32_t i = 0; i < count; ++i) {
        V3CopiedCell& cell = block.cells.emplace_back();
        cell.column = distanceInSlot(reader.u32());
        cell.row = distanceInSlot(reader.u32());
        readText();
    }
    if (count == 0) {
        reader.skip(4);
        readText();
    }
    if (reader.failed()) return std::nullopt;
    reader.skip(1);
    const bool hasCharsets = reader.left() >= texts.size();
    for (size_t i = 0; i < texts.size(); ++i)
        (count == 0 ? block.part : block.cells[i].text) = lettersOf(texts[i], hasCharsets ? reader.u8() : 0);
    return block;
}

std::vector<V3CopiedCell> readCsv(std::string_view text) {
    text = text.substr(0, text.find('\0'));
    const std::string letters = isUtf8(text) ? std::string(text) : toUtf8(text);
    const CellTexts rows = splitCells(letters, ';');
    std::vector<V3CopiedCell> cells;
    for (size_t row = 0; row < rows.size(); ++row)
        for (size_t column = 0; column < rows[row].size(); ++column) {
            const std::string& cell = rows[row][column];
            cells.push_back({int32_t(column), int32_t(row), cell.empty() ? " " : cell});
        }
    return cells;
}
