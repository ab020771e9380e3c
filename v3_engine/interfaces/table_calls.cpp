// Changes tables and their cells.
#include "Ie5kmf3xRes_engine_ids.h"
#include "platform/base/numbers.h"
#include "platform/windows/dialogs/dialog.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/editing/table_editor.h"
#include "v3_engine/interfaces/objects_part.h"
#include "v3_engine/tables/table.h"

namespace {
using Side = CV3TableGrid::Side;
constexpr Side sides[] = {Side::left, Side::top, Side::right, Side::bottom}; // in the order of the codes
// At 25400 / 96 units per pixel, 45 pixels are 11906.25 units and 25 pixels are 6614.6.
constexpr int32_t newColumn = 11906, newRow = 6615; // document units: 45 and 25 pixels on the screen

// The side of the border for a code of a group of four that begins with `first`; null for other codes.
const Side* sideOf(int32_t code, V3TableCode first) {
    // Relies on the four codes of a group being consecutive and in the order of sides: first + 2
    // is the right side.
    return code >= first && code < first + 4 ? &sides[code - first] : nullptr;
}

// The codes for center and end are passed in because they differ by direction. Other values mean
// start, so an unknown value isn't an error.
void setAlignment(CV3TableCell::Alignment& alignment, int32_t value, int32_t center, int32_t end) {
    using Alignment = CV3TableCell::Alignment;
    alignment = value == center ? Alignment::center : value == end ? Alignment::end : Alignment::start;
}

// Sizes of 0 or less become 1 point.
float sizeOf(int32_t points) { return float(std::max(points, 1)); }
std::shared_ptr<const CV3Color> makeColor(COLORREF color) { return std::make_shared<const CV3Color>(color); }

void warnOfManyColumns(const CV3Table& table) {
    constexpr size_t labelled = 1201;
    // A table with exactly 1201 columns gives no warning yet.
    if (table.GetGrid().columns.size() <= labelled) return;
    using namespace Ie5kmf3xRes_ids;
    MessageBox(nullptr, engineText(TableTooBig), engineText(ProductName), MB_ICONWARNING);
}
} // namespace

// The two unnamed parameters have no effect. The table starts at the top left corner of the page
// and grows with its cells, even past the page: 3 columns and 2 rows are 35718 by 13230 units.
// With at most 1000 columns, the width stays below 12 million units and fits a LONG.
HRESULT ObjectsPart::CreateTable(V3ObjectRef* out, int32_t, int32_t, int32_t columns, int32_t rows) {
    constexpr int32_t most = 1000;
    if (!out || columns < 1 || rows < 1 || columns > most || rows > most) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        const auto table = std::make_shared<CV3Table>();
        table->SetDocument(&data);
        const RECT& page = data.GetMeasure().page;
        const LONG right = page.left + columns * newColumn, bottom = page.top + rows * newRow;
        table->SetCorners({POINT{page.left, page.top}, {right, page.top}, {right, bottom}, {page.left, bottom}},
                          nullptr);
        table->BuildGrid(size_t(columns), size_t(rows), nullptr);
        *out = {{}, table};
        // The returned reference has a table but no place in the document. The commands below need
        // an attached reference, so the caller must insert the table before using them.
        return S_OK;
    });
}

// Runs a change on a copy of the grid and stores the copy only if the change succeeded. A change
// may therefore fail halfway without damage to the table. References to other kinds of objects,
// and tables without a grid, give E_INVALIDARG.
template <typename Change>
HRESULT ObjectsPart::changeTable(const V3ObjectRef* ref, const Change& change) {
    const auto table = ref && ref->IsAttached() ? std::dynamic_pointer_cast<CV3Table>(ref->Get()) : nullptr;
    if (!table || table->GetGrid().IsEmpty()) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        if (data.editor) data.editor->OnSaving(); // stores the text that is being edited, before its cell is moved
        const CV3Change around(data);
        // Copied only after the editor has stored its text. An earlier copy would lack that text
        // and overwrite it in SetGrid.
        CV3TableGrid grid = table->GetGrid();
        const HRESULT result = change(*table, grid);
        if (FAILED(result)) return result;
        // Made only for a successful change, so failed commands leave no empty undo steps, and
        // before SetGrid, so that the step begins with the old grid.
        const CV3UndoStep step(data);
        table->SetGrid(std::move(grid), ref);
        return result;
    });
}

// Columns and rows count from 1, and the check comes before the conversion to indexes from 0.
// Codes for removing a border form a group of four and are tested before the switch.
HRESULT ObjectsPart::TableCellCommand(const V3ObjectRef* ref, int32_t code, int32_t column, int32_t row) {
    return changeTable(ref, [&](CV3Table& table, CV3TableGrid& grid) {
        if (column < 1 || row < 1 || size_t(column) > grid.columns.size() || size_t(row) > grid.rows.size())
            return E_INVALIDARG;
        const size_t x = size_t(column) - 1, y = size_t(row) - 1;
        CV3TableCell& cell = grid.GetCell(x, y);
        if (const Side* side = sideOf(code, removeBorder)) {
            grid.BorderOf(x, y, *side) = {};
            return S_OK;
        }
        switch (code) {
        // Removes the borders and the text, but keeps the background and the text style.
        case clearCell:
            for (const Side side : sides)
                grid.BorderOf(x, y, side) = {};
            cell.text.clear();
            return S_OK;
        case blackBackground: cell.background = makeColor(0); return S_OK;
        case resetTextColor:
            // Only the colour goes back to the usual one; font and size of the cell stay. If
            // either style can't be found, the cell is left as it is and the command still
            // succeeds.
            if (const CV3TextStyle* own = grid.GetTextStyle(cell), *usual = grid.GetTextStyle({}); own && usual) {
                CV3TextStyle style = *own;
                style.color = usual->color;
                cell.style = table.ShareStyle(style);
            }
            return S_OK;
        case clearText: cell.text.clear(); return S_OK;
        // Without a style of its own, the cell uses the usual one again.
        case resetTextStyle: cell.style = {}; return S_OK;
        // This is a failure code, so changeTable drops the copied grid.
        default: return E_NOTIMPL;
        }
    });
}

// Which of the values are used depends on the code: a whole border takes its style from value2,
// its width from value and its colour from color, while a text size uses only value2. The unnamed
// parameter has no effect.
HRESULT ObjectsPart::TableCellSet(const V3ObjectRef* ref, int32_t, int32_t code, int32_t column, int32_t row,
                                  const LOGFONT* format, COLORREF color, double value, const char* text,
                                  int32_t value2) {
    return changeTable(ref, [&](CV3Table& table, CV3TableGrid& grid) {
        if (column < 1 || row < 1 || size_t(column) > grid.columns.size() || size_t(row) > grid.rows.size())
            return E_INVALIDARG;
        const size_t x = size_t(column) - 1, y = size_t(row) - 1;
        CV3TableCell& cell = grid.GetCell(x, y);
        const CV3Border whole{value2, cut(value), makeColor(color)};
        // Styles are shared between cells, so the old one is copied, changed and shared as a new
        // one. Changing it in place would alter other cells too. A cell without a known style
        // starts from the default.
        const auto restyle = [&](const auto& change) {
            const CV3TextStyle* old = grid.GetTextStyle(cell);
            CV3TextStyle style = old ? *old : CV3TextStyle();
            change(style);
            cell.style = table.ShareStyle(style);
            return S_OK;
        };
        const auto changeBorder = [&](const Side& side, const auto& change) {
            CV3Border& border = grid.BorderOf(x, y, side);
            // A border without a colour becomes black first, so setting only its style or width
            // doesn't leave it without one.
            if (!border.color) border.color = makeColor(0);
            change(border);
            return S_OK;
        };
        if (const Side* side = sideOf(code, border)) return changeBorder(*side, [&](CV3Border& to) { to = whole; });
        if (const Side* side = sideOf(code, borderColor))
            return changeBorder(*side, [&](CV3Border& to) { to.color = whole.color; });
        if (const Side* side = sideOf(code, borderStyle))
            return changeBorder(*side, [&](CV3Border& to) { to.style = value2; });
        if (const Side* side = sideOf(code, borderWidth))
            return changeBorder(*side, [&](CV3Border& to) { to.width = whole.width; });
        switch (code) {
        case backgroundColor: cell.background = whole.color; return S_OK;
        case textColor: return restyle([&](CV3TextStyle& style) { style.color = CV3Color(color); });
        case cellText: {
            const CV3TextStyle* old = grid.GetTextStyle(cell);
            if (!text) return E_INVALIDARG;
            CV3TextStyle style = old ? *old : CV3TextStyle();
            const uint8_t charset = style.font.charset;
            // Converting the text may change the charset of this copy of the style. The cell then
            // needs the changed style as well, or its bytes would be read with the wrong charset.
            // Text that can't be converted fails before the cell is touched.
            const std::optional<std::string> bytes = style.ToBytes(text);
            if (!bytes) return E_FAIL;
            cell.text = *bytes;
            if (style.font.charset != charset) cell.style = table.ShareStyle(style);
            return S_OK;
        }
        // Accepted without changing the cell, though changeTable still stores the grid and makes
        // an undo step.
        case cellText + 1: return S_OK;
        case textFormat:
            if (!format) return E_INVALIDARG;
            return restyle([&](CV3TextStyle& style) { setFont(style, *format); });
        case textSize: return restyle([&](CV3TextStyle& style) { style.size = sizeOf(value2); });
        // The code for center is 6 in both directions, but end is 2 across and 8 down.
        case horizontalAlignment: setAlignment(cell.horizontal, value2, 6, 2); return S_OK;
        case verticalAlignment: setAlignment(cell.vertical, value2, 6, 8); return S_OK;
        // Applies to the whole table. The column and row given don't matter here, but must still
        // be valid to get past the check above.
        case allBorders:
            for (size_t r = 0; r < grid.rows.size(); ++r)
                for (size_t c = 0; c < grid.columns.size(); ++c)
                    for (const Side side : sides)
                        grid.BorderOf(c, r, side) = whole;
            return S_OK;
        default: return E_NOTIMPL;
        }
    });
}

// Runs a command for the selected cells. Returns nullopt if the table isn't being edited, or the code is none of these.
std::optional<HRESULT> ObjectsPart::runInEditor(const V3ObjectRef& ref, int32_t code, const void* record) {
    // The codes for style and the clipboard are always answered here: if this table isn't being
    // edited, they give E_FAIL and don't reach the grid. Only deleteRow, deleteColumn and codes
    // not listed can return nullopt, which lets TableCommand go on.
    const CV3DocData* data = document.GetData();
    auto* const editor = data ? dynamic_cast<V3TableEditor*>(data->editor.get()) : nullptr;
    const bool isEdited = editor && ref.object && editor->IsFor(*ref.object);
    const auto restyle = [&](const auto& change) {
        // Tested before the editor, so a missing record gives E_INVALIDARG even if no table is
        // being edited. What the record points to depends on the code: a COLORREF, a LOGFONT or an
        // int32_t.
        if (!record) return E_INVALIDARG;
        return isEdited && editor->Restyle(change) ? S_OK : E_FAIL;
    };
    switch (code) {
    case backgroundColor:
        return restyle([&](CV3TextStyle& style) { style.color = CV3Color(*static_cast<const COLORREF*>(record)); });
    case textFormat: return restyle([&](CV3TextStyle& style) { setFont(style, *static_cast<const LOGFONT*>(record)); });
    case textSize:
        return restyle([&](CV3TextStyle& style) { style.size = sizeOf(*static_cast<const int32_t*>(record)); });
    case copyCells: return isEdited && editor->Copy() ? S_OK : E_FAIL;
    case cutCells: return isEdited && editor->Cut() ? S_OK : E_FAIL;
    case pasteCells: return isEdited && editor->Paste() ? S_OK : E_FAIL;
    case deleteRow:
    // If the editor can empty a field, the command ends there. Otherwise nullopt lets the row or
    // column itself be removed.
    case deleteColumn: return isEdited && editor->EmptyField() ? std::optional(S_OK) : std::nullopt;
    default: return std::nullopt;
    }
}

HRESULT ObjectsPart::TableCommand(const V3ObjectRef* ref, int32_t, int32_t code, int32_t delta, int32_t index,
                                  const void* record, int32_t value) {
    const auto table = ref && ref->IsAttached() ? std::dynamic_pointer_cast<CV3Table>(ref->Get()) : nullptr;
    if (!table) return E_INVALIDARG;
    // An exception in the editor becomes E_OUTOFMEMORY in the optional, which counts as an answer,
    // so the grid isn't changed afterwards.
    if (const auto result = exported([&] { return runInEditor(*ref, code, record); }, std::optional(E_OUTOFMEMORY)))
        return *result;
    const HRESULT done = changeTable(ref, [&](CV3Table&, CV3TableGrid& grid) {
        const bool ofColumn = code == columnWidth || code == insertColumn || code == deleteColumn;
        const bool ofRow = code == rowHeight || code == insertRow || code == deleteRow;
        // An index of 0 wraps around to a huge number here. That does no harm, because codes that
        // use the position check index < 1 first, and the others ignore it.
        const size_t count = ofColumn ? grid.columns.size() : grid.rows.size(), at = size_t(index) - 1;
        if ((ofColumn || ofRow) && (index < 1 || at >= count)) return E_INVALIDARG;
        switch (code) {
        case columnWidth:
            if (delta == 0) return E_FAIL;
            // The delta is added to the old width as a double, so a large delta can't overflow an
            // integer before cut converts the sum. A delta of 0 is refused for columns but
            // accepted for rows.
            grid.SetColumnWidth(at, cut(double(grid.columns[at].size) + delta));
            return S_OK;
        case rowHeight: grid.SetRowHeight(at, cut(double(grid.rows[at].size) + delta)); return S_OK;
        case showLines: grid.showsLines = value != 0; return S_OK;
        case insertRow: grid.InsertRow(at, newRow); return S_OK;
        case insertColumn: grid.InsertColumn(at, newColumn); return S_OK;
        // If the grid refuses to remove the row, the failure keeps the table unchanged.
        case deleteRow: return grid.RemoveRow(at) ? S_OK : E_FAIL;
        case deleteColumn: return grid.RemoveColumn(at) ? S_OK : E_FAIL;
        case 19: // these two have no effect
        case 30: return E_FAIL;
        default: return E_NOTIMPL;
        }
    });
    // Shown only after changeTable has returned and the new grid is stored, so it counts the added
    // column and no message box is open during the change. It doesn't affect the result.
    if (code == insertColumn && done == S_OK) exported([&] { warnOfManyColumns(*table); });
    return done;
}
