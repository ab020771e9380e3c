// Copying and pasting cells.
#include "KVect5Res_table_tools_ids.h"
#include "drawing/document/undo.h"
#include "drawing/objects/style_transport.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/tables/table_tool.h"
#include "platform/base/cell_texts.h"
#include "platform/windows/controls/text_clipboard.h"

namespace ids = KVect5Res_ids;
using Cell = EditedTable::Cell;
using Border = EditedTable::Border;

// Copies the selected block in two forms: as a part of the table with its styles, kept in
// `copied`, and as text with tabs between the columns for the clipboard. Cutting does the same and
// then removes only the texts. Pasting compares the clipboard with the text kept at copying. If
// they are equal, complete cells come from `copied`; otherwise the text is split and each piece
// becomes a text style. Cutting and pasting edit the table through change(), where the callback
// works on the table that it is given.
bool CTableTool::copy() {
    if (!selected.isOneBlock()) return false;
    const auto [first, last] = selected.block();
    CopiedCells next{table->part(first, last), StyleUses(styles()), {}};
    for (const int32_t style : next.cells->styles())
        next.uses.add(style);
    CellTexts texts;
    for (int row = 0; row < next.cells->rows(); ++row) {
        auto& line = texts.emplace_back();
        for (int column = 0; column < next.cells->columns(); ++column) {
            // A cell without text (-1) still adds an empty string, so that the texts behind it
            // stay in their columns.
            const int32_t style = next.cells->at({row, column}).styles[Cell::text];
            char* const read = style == -1 ? nullptr : textExtractPlainTextFromHSTYLE(document, style);
            line.emplace_back(read ? read : "");
            KmfFreeLoadedString(read);
        }
    }
    next.text = joinCells(texts, '\t');
    // Must be the same text that goes to the clipboard, since paste() recognizes its own cells by
    // comparing the two.
    copied = std::move(next);
    setClipboardText(copied.text);
    return true;
}

void CTableTool::cut() {
    // What could not be copied is not removed either, for example when the selection consists of
    // several blocks.
    if (!copy()) return;
    change(ids::CutCells, [&](EditedTable& next) {
        const auto [first, last] = selected.block();
        for (int row = first.row; row <= last.row; ++row)
            for (int column = first.column; column <= last.column; ++column)
                next.at({row, column}).styles[Cell::text] = -1;
        return true;
    });
}

// Pastes from the current cell on, as far as the table goes. Cells that were copied here keep their styles, unless the
// clipboard has changed since.
void CTableTool::paste() {
    const std::string text = clipboardText();
    const CellPlace from = selected.current;
    if (copied.cells && text == copied.text) {
        change(ids::PasteCells, [&](EditedTable& next) { return pasteCells(next, from); });
        return;
    }
    // The styles build on each other: the paragraph style needs the font, and each text needs the
    // paragraph style. Font and paragraph are made once for all cells.
    const ShapeImport import(*document);
    int32_t font = -1, paragraph = -1;
    styleTransportFontFromUI(&font, import.file(), import.target(), 0);
    styleTransportParagrapFromUI(&paragraph, import.file(), import.target(), 0, font);
    const CellTexts rows = splitCells(text, '\t');
    change(ids::PasteCells, [&](EditedTable& next) {
        for (size_t i = 0; i < rows.size(); ++i)
            for (size_t j = 0; j < rows[i].size(); ++j) {
                const CellPlace at = {from.row + int(i), from.column + int(j)};
                // Ends only this row of the text; the next one starts again at the current column.
                // With 3 columns and the current cell in column 2, the first text of each row is
                // used and the others are dropped.
                if (!next.has(at)) break;
                int32_t made = -1;
                styleTransportText(&made, import.file(), import.target(), 0, rows[i][j], paragraph);
                next.at(at).styles[Cell::text] = made;
            }
        return true;
    });
}

bool CTableTool::pasteCells(EditedTable& next, CellPlace from) const {
    const EditedTable& source = *copied.cells;
    for (int row = 0; row < source.rows(); ++row)
        for (int column = 0; column < source.columns(); ++column) {
            const CellPlace at = {from.row + row, from.column + column};
            if (!next.has(at)) break;
            next.at(at) = source.at({row, column});
            // The assignment above brings only what the cell itself stores. The left and top
            // borders are set separately, and just along the outer edge of the block, where no
            // copied neighbour lies before them.
            for (const Border side : {Border::left, Border::top})
                if (side == Border::left ? column == 0 : row == 0)
                    next.border(at, side) = source.border({row, column}, side);
        }
    return true;
}
