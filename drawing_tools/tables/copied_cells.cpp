#include "drawing_tools/tables/copied_cells.h"

StyleUses::~StyleUses() {
    for (const int32_t id : ids)
        styles->ReleaseStyleRef(id);
}
int32_t StyleUses::own(int32_t id) {
    if (id != IVnxStyleList::noStyle) ids.push_back(id);
    return id;
}
void StyleUses::add(int32_t id) {
    if (id != IVnxStyleList::noStyle && SUCCEEDED(styles->AddStyleRef(id))) ids.push_back(id);
}

std::string toTabbedText(const CellTexts& rows) {
    std::string text;
    for (const auto& row : rows) {
        for (const std::string& cell : row) {
            if (&cell != &row.front()) text += '\t';
            if (cell.find_first_of("\t\r\n\"") == std::string::npos) {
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
// Where the quotation of a cell ends; npos: it isn't one, only text with such marks.
size_t endOfQuotation(std::string_view text, size_t start) {
    for (size_t at = text.find('"', start + 1); at != std::string_view::npos; at = text.find('"', at + 2)) {
        const char next = at + 1 < text.size() ? text[at + 1] : '\n';
        if (next == '"') continue;
        return next == '\t' || next == '\r' || next == '\n' ? at : std::string_view::npos;
    }
    return std::string_view::npos;
}
} // namespace

CellTexts fromTabbedText(std::string_view text) {
    CellTexts rows;
    size_t at = 0;
    while (at < text.size()) {
        auto& row = rows.emplace_back();
        for (bool isRowOpen = true; isRowOpen;) {
            std::string& cell = row.emplace_back();
            const size_t quotation =
                at < text.size() && text[at] == '"' ? endOfQuotation(text, at) : std::string_view::npos;
            if (quotation != std::string_view::npos) {
                for (++at; at < quotation; ++at) {
                    cell += text[at];
                    if (text[at] == '"') ++at;
                }
                ++at;
            } else {
                const size_t end = std::min(text.find_first_of("\t\r\n", at), text.size());
                cell = text.substr(at, end - at);
                at = end;
            }
            isRowOpen = at < text.size() && text[at] == '\t';
            if (at < text.size()) at += text.substr(at, 2) == "\r\n" ? 2 : 1;
        }
    }
    return rows;
}
