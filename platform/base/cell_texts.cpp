/*
 * Turns rows of cells into separated text and back. Text that joinCells() wrote gives the same
 * cells again if it is split with the same separator, except that a row without cells returns with
 * one empty cell. The splitter also accepts other line ends and stray quotation marks.
 */
#include "platform/base/cell_texts.h"

#include <algorithm>

std::string joinCells(const CellTexts& rows, char separator) {
    const char needQuotation[] = {separator, '\r', '\n', '"', 0};
    std::string text;
    for (const auto& row : rows) {
        for (const std::string& cell : row) {
            // Compares addresses, not texts, so a later cell with the same text as the first still
            // gets its separator.
            if (&cell != &row.front()) text += separator;
            if (cell.find_first_of(needQuotation) == std::string::npos) {
                text += cell;
                continue;
            }
            text += '"';
            for (const char letter : cell)
                text.append(letter == '"' ? 2 : 1, letter);
            text += '"';
        }
        text += "\r\n";
    }
    return text;
}

namespace {
// The position of the quotation mark that ends a quoted cell; npos if the cell isn't quoted and only contains such
// marks.
size_t endOfQuotation(std::string_view text, size_t start, char separator) {
    // A doubled mark belongs to the text, so the search goes on behind both. In "5" x 7" a space
    // follows the second mark, so the cell is taken as plain text with all its marks.
    for (size_t at = text.find('"', start + 1); at != std::string_view::npos; at = text.find('"', at + 2)) {
        const char next = at + 1 < text.size() ? text[at + 1] : '\n';
        if (next == '"') continue;
        return next == separator || next == '\r' || next == '\n' ? at : std::string_view::npos;
    }
    return std::string_view::npos;
}
} // namespace

CellTexts splitCells(std::string_view text, char separator) {
    const char ends[] = {separator, '\r', '\n', 0};
    CellTexts rows;
    size_t at = 0;
    // A line end at the very end of the text starts no further row.
    while (at < text.size()) {
        auto& row = rows.emplace_back();
        for (bool isRowOpen = true; isRowOpen;) {
            std::string& cell = row.emplace_back();
            const size_t quotation =
                at < text.size() && text[at] == '"' ? endOfQuotation(text, at, separator) : std::string_view::npos;
            if (quotation != std::string_view::npos) {
                // Takes the first mark of each doubled pair and skips the second.
                for (++at; at < quotation; ++at) {
                    cell += text[at];
                    if (text[at] == '"') ++at;
                }
                ++at;
            } else {
                const size_t end = std::min(text.find_first_of(ends, at), text.size());
                cell = text.substr(at, end - at);
                at = end;
            }
            // After a separator at the end of the text, the loop runs once more and adds the empty
            // last cell.
            isRowOpen = at < text.size() && text[at] == separator;
            if (at < text.size()) at += text.substr(at, 2) == "\r\n" ? 2 : 1;
        }
    }
    return rows;
}
