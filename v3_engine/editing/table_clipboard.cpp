// Copies and pastes the cells of a table.
#include "imaging/core/opened_clipboard.h"
#include "platform/classes/wait_cursor.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/editing/clipboard_blocks.h"
#include "v3_engine/editing/table_editor.h"

namespace {
// The text ends at the first zero, and what the block holds behind it is dropped. Without a zero,
// the whole block is the text.
std::string textOf(const std::vector<uint8_t>& bytes) {
    const std::string text(bytes.begin(), bytes.end());
    return text.substr(0, text.find('\0'));
}
} // namespace

bool V3TableEditor::Copy() {
    V3TableBlock block;
    const CV3Table* table = findTable();
    if (!table || !current) return false;
    if (isWriting) {
        block.part = field->GetSelectedText();
        if (block.part.empty()) return false;
    }
    const std::vector<Place> cells = isWriting ? std::vector<Place>() : selection.GetCells();
    // Places are stored relative to the current cell and may be negative: with the current cell in
    // column 3 and row 2, a cell in column 5 and row 1 becomes 2, -1.
    for (const Place at : cells)
        block.cells.push_back(
            {int32_t(at.column) - int32_t(current->column), int32_t(at.row) - int32_t(current->row), textIn(at)});
    // Everything that can be missing is checked before the clipboard is emptied, so a copy without
    // contents leaves the old ones there.
    if (!isWriting && cells.empty()) return false;
    const CWaitCursor wait;
    const OpenedClipboard clipboard(view.GetWindow());
    if (!clipboard || !EmptyClipboard()) return false;
    // A selected part of a cell's text is also copied as plain text, for other programs.
    if (isWriting) putBlock(CF_TEXT, {reinterpret_cast<const uint8_t*>(block.part.c_str()), block.part.size() + 1});
    return putBlock(RegisterClipboardFormat(V3Formats::table), writeTableBlock(block));
}

bool V3TableEditor::Cut() {
    // Nothing is removed unless the copy has reached the clipboard.
    if (!Copy()) return false;
    isWriting ? field->RemoveSelected() : clearTexts();
    return true;
}

void V3TableEditor::pasteCells(const std::vector<V3CopiedCell>& cells) {
    // Without a current cell, pasting starts at the first one.
    const Place start = current.value_or(Place());
    if (!current) goTo(start);
    // All cells are set in one change, so one undo takes them back together.
    change([&](CV3TableGrid& grid) {
        for (const V3CopiedCell& cell : cells) {
            // Offsets come from the clipboard and may be negative or huge, hence 64 bits. Cells
            // that fall outside the table are skipped; it doesn't grow.
            const int64_t column = int64_t(start.column) + cell.column, row = int64_t(start.row) + cell.row;
            const Place at{size_t(column), size_t(row)};
            if (column < 0 || row < 0 || !has(at)) continue;
            // An empty text leaves the old one in place, but the cell is still selected.
            if (!cell.text.empty()) setText(grid, at, cell.text);
            selection.Keep(at);
        }
    });
}

void V3TableEditor::pasteIntoText(const std::string& text) {
    // Asks about the whole text that would result; if it can't be kept, nothing is added.
    canKeep(field->GetText() + text) ? field->Append(text) : MessageBeep();
}

// Prefers cells of a table, then CSV, then plain text.
bool V3TableEditor::Paste() {
    if (!findTable() || !selection.HasCells()) return false;
    const CWaitCursor wait;
    // The blocks are fetched in a scope of their own, so that the clipboard is closed again before
    // the table changes.
    std::optional<std::vector<uint8_t>> copied, separated, plain;
    {
        const OpenedClipboard clipboard(view.GetWindow());
        if (!clipboard) return false;
        copied = getBlock(RegisterClipboardFormat(V3Formats::table));
        separated = getBlock(RegisterClipboardFormat(V3Formats::csv));
        plain = getBlock(CF_TEXT);
    }
    if (copied) {
        const std::optional<V3TableBlock> block = readTableBlock(*copied);
        if (!block) return false;
        std::string text = block->part;
        // While a cell is being written, copied cells go into its text, separated by blanks: "a"
        // and "b" become "a b".
        for (const V3CopiedCell& cell : block->cells)
            text += (text.empty() ? "" : " ") + cell.text;
        if (isWriting) return pasteIntoText(text), true;
        // A block with just a part of a text goes on to the other formats; Copy() stores such a
        // part as plain text too.
        if (!block->cells.empty()) return pasteCells(block->cells), true;
    }
    if (separated) {
        // Ends writing first, as the open field would otherwise put its old text over the pasted
        // one later.
        store();
        return pasteCells(readCsv(textOf(*separated))), true;
    }
    if (!plain) return false;
    const std::string text = textOf(*plain);
    isWriting ? pasteIntoText(text) : pasteCells({{0, 0, text}});
    return true;
}
