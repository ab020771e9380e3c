// Changes of a table: rows and columns, styles and texts of cells.
#include <bit>
#include <cmath>

#include "KVect5Res_table_tools_ids.h"
#include "drawing/document/undo.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/object_cells.h"
#include "drawing/objects/style_data.h"
#include "drawing/objects/text_layout.h"
#include "drawing/objects/text_style.h"
#include "drawing_tools/base/host_dialog.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/tables/table_commands.h"
#include "drawing_tools/tables/table_tool.h"
#include "drawing_tools/texts/text_commands.h"

namespace ids = KVect5Res_ids;
using Cell = EditedTable::Cell;
using Border = EditedTable::Border;
using Axis = EditedTable::Axis;
constexpr auto ofRows = EditedTable::ofRows, ofColumns = EditedTable::ofColumns;

// The caller keeps its references to new styles until this returns. Then the object has its own ones.
HRESULT CTableTool::change(uint32_t step, const std::function<bool(EditedTable& next)>& work) {
    // The work changes only a copy. If it refuses, or the result equals the present table, S_FALSE
    // is returned and no undo step is opened.
    EditedTable next = *table;
    if (!work(next) || next == *table) return S_FALSE;
    RecordBlock record = next.record();
    const UndoStep undo(document, step);
    const HRESULT result = changeObject(Redraw::selected, [&] { return object->WriteData(record.header()); });
    // `table` is replaced only after the object has accepted the data, so both still agree after a
    // failure.
    if (FAILED(result)) return result;
    take(std::move(next));
    showAgain();
    if (!text.editor) showCommands();
    return S_OK;
}

std::vector<CellPlace> CTableTool::selectedCells() const {
    std::vector<CellPlace> all;
    for (int row = 0; row < table->rows(); ++row)
        for (int column = 0; column < table->columns(); ++column)
            if (selected.isSelected({row, column})) all.push_back({row, column});
    return all;
}

// One entry for each line of the axis, in order, because EditedTable::remove() uses its numbers as
// indices into this list.
std::vector<bool> CTableTool::selectedLines(Axis axis) const {
    std::vector<bool> all;
    for (int number = 0; number < table->count(axis); ++number)
        all.push_back(axis == ofRows ? selected.isRowSelected(number) : selected.isColumnSelected(number));
    return all;
}

// ---- commands -------------------------------------------------------------------------------------------------------

HRESULT CTableTool::OnCommand(const InvokedItem& command) {
    HRESULT result = S_FALSE;
    if (isOf(command, commands.get(), UIStates::document) && !isDragging())
        result = runForCells(command.item);
    else if (isOfView(command))
        result = runInView(command.item);
    // Anything but S_OK goes on to the base class. The handlers below therefore return S_OK even
    // if they changed nothing; otherwise the base class would get the same command as well.
    return result == S_OK ? S_OK : CObjectTool::OnCommand(command);
}

HRESULT CTableTool::runForCells(int item) {
    using namespace TableCommands;
    switch (item) {
    case TextCommands::letters:
    case TextCommands::paragraphs:
    case leftBorders:
    case topBorders:
    case rightBorders:
    case bottomBorders:
    case innerBorders:
    case changesTexts: return S_OK; // applyPen and applyFill read them
    case sizes: askForSizes(); return S_OK;
    case insert: askForNewLines(); return S_OK;
    case deleteLines: deleteSelectedLines(); return S_OK;
    // Without one of the vertical flags a text is at the top, so 0 is enough here.
    case atTop: placeTexts(0); return S_OK;
    case inMiddle: placeTexts(TextPlace::middle); return S_OK;
    case atBottom: placeTexts(TextPlace::bottom); return S_OK;
    case ObjectCommands::applyFill:
    case ObjectCommands::applyFillColor: applyFill(); return S_OK;
    case ObjectCommands::applyPen:
    case ObjectCommands::applyPenColor: applyPen(); return S_OK;
    // Items that formatTexts() doesn't know return S_FALSE and reach the base class through
    // OnCommand().
    default: return formatTexts(item);
    }
}

HRESULT CTableTool::runInView(int item) {
    switch (item) {
    case ViewCommands::selectAll:
        select([&] { selected.selectAll(); });
        showCommands();
        return S_OK;
    case ViewCommands::deleteObjects:
        // Deleting clears the texts of the selected cells. The object itself stays, as S_OK keeps
        // the command from the base class.
        changeTexts(ids::ClearCells, [](IVnxTextStyle& letters) { return letters.ClearCharacters(); });
        return S_OK;
    case ViewCommands::copy: copy(); return S_OK;
    case ViewCommands::cut: cut(); return S_OK;
    case ViewCommands::paste: paste(); return S_OK;
    default: return S_FALSE;
    }
}

// ---- rows and columns -----------------------------------------------------------------------------------------------

HRESULT CTableTool::resizeEdge(POINT end) {
    const Axis axis = pressed.area == TableGrid::Area::rowEdge ? ofRows : ofColumns;
    const auto number = size_t(axis == ofRows ? pressed.at.row : pressed.at.column);
    const ObjectFrame& c = table->corners;
    const auto fromFirst = [&](POINT point) { return POINT{point.x - c[0].x, point.y - c[0].y}; };
    const auto product = [](POINT a, POINT b) { return double(a.x) * b.y - double(a.y) * b.x; };
    const POINT along = fromFirst(c[axis == ofRows ? 3 : 1]), across = fromFirst(c[axis == ofRows ? 1 : 3]);
    // The product is 0 if the table has no area. Its directions can't be told apart then, and the
    // next line would divide by 0.
    if (product(along, across) == 0) return S_FALSE;
    // The part of `along` that leads to the pointer, 0 at the first corner and 1 at the end of the
    // table. Movement parallel to the edge cancels out.
    const double part = product(fromFirst(end), across) / product(along, across);
    // The way from the old edge in document units. With rows of 10000, 20000 and 30000 the second
    // one ends at .5; dragged to .6, it gets .1 * 60000 = 6000 more and becomes 26000.
    const double way = (part - table->edges(axis)[number + 1]) * std::hypot(along.x, along.y);
    const HRESULT result = change(axis == ofRows ? ids::ResizeRow : ids::ResizeColumn, [&](EditedTable& next) {
        std::vector<double> sizes = next.sizes(axis);
        // An edge that is dragged past the start of its line closes the line instead of giving it
        // a negative size.
        sizes[number] = std::max(sizes[number] + way, 0.0);
        return next.resize(axis, sizes);
    });
    // S_FALSE from change() means that the edge has not moved, which still counts as done.
    return FAILED(result) ? result : S_OK;
}

// The dialog changes the selected rows and columns. If only cells are selected, it changes their rows and columns; if a
// single row or column is selected, the current cell determines the other size. Sizes that are only determined by cells
// stay if the user hasn't changed the value.
void CTableTool::askForSizes() {
    struct Lines {
        Axis axis;
        int item;
        std::vector<bool> chosen;
        bool areChosen; // the rows or columns themselves are selected
        int32_t before;
    };
    endEdit();
    Lines both[] = {{ofRows, TableDialogs::rowHeight, selectedLines(ofRows), true, 0},
                    {ofColumns, TableDialogs::columnWidth, selectedLines(ofColumns), true, 0}};
    const auto count = [&](const Lines& lines) { return std::ranges::count(lines.chosen, true); };
    const auto chosen = count(both[0]) + count(both[1]);
    // If no whole row or column is selected, all selected cells count, otherwise only the current
    // one.
    const std::vector<CellPlace> cells = chosen == 0 ? selectedCells() : std::vector{selected.current};
    const HostDialog dialog;
    for (Lines& lines : both) {
        // With two or more lines selected, an axis without any of them stays empty and is left
        // alone below. Two selected rows, for example, never change a column width.
        if (count(lines) == 0 && chosen <= 1) {
            lines.areChosen = false;
            for (const auto& [row, column] : cells)
                lines.chosen[size_t(lines.axis == ofRows ? row : column)] = true;
        }
        const auto first = size_t(std::ranges::find(lines.chosen, true) - lines.chosen.begin());
        // If nothing is chosen on this axis, find() returns the end and the remainder makes it 0,
        // so the dialog shows the size of the first line.
        lines.before = int32_t(std::lround(table->sizes(lines.axis)[first % lines.chosen.size()]));
        if (dialog) dialog.put(lines.item, lines.before);
    }
    if (!dialog || !dialog.run(TableDialogs::runSizes)) return;
    change(ids::ResizeCells, [&](EditedTable& next) {
        for (const Lines& lines : both) {
            const int32_t wanted = dialog.number(lines.item);
            // A negative number changes nothing on this axis. Lines chosen through cells also stay
            // if the value is the one shown, because writing it would give all of them the size of
            // the first. Lines that are selected themselves do get this common size.
            if (wanted < 0 || (!lines.areChosen && wanted == lines.before)) continue;
            std::vector<double> sizes = next.sizes(lines.axis);
            for (size_t i = 0; i < sizes.size(); ++i)
                if (lines.chosen[i]) sizes[i] = wanted;
            // A refusal for either axis ends the whole change, including rows that were already
            // resized in `next`.
            if (count(lines) > 0 && !next.resize(lines.axis, sizes)) return false;
        }
        return true;
    });
}

void CTableTool::askForNewLines() {
    using namespace TableDialogs;
    endEdit();
    const HostDialog dialog;
    if (!dialog || !dialog.run(runInsert)) return;
    const ShapeImport import(*document);
    const int32_t usual = defaultStyles(import).pen;
    // Without a default pen the new lines get a thin one, so that their borders can be seen.
    const int32_t pen = usual == -1 ? int32_t(thinPen) : usual;
    change(ids::ChangeLines, [&](EditedTable& next) {
        const auto insert = [&](Axis axis, int place, int current, int count) {
            // In a table of four rows with row 1 as the current one, the three choices give 0, 2
            // and 4.
            const int before = place == beforeFirst ? 0 : place == behindCurrent ? current + 1 : next.count(axis);
            return next.insert(axis, before, count, pen);
        };
        // Kept in a variable so that both insertions run. insert() returns false for a count of 0,
        // and one successful axis is enough to write the table.
        const bool hasRows = insert(ofRows, dialog.number(rowPlace), selected.current.row, dialog.number(newRows));
        return insert(ofColumns, dialog.number(columnPlace), selected.current.column, dialog.number(newColumns)) ||
               hasRows;
    });
}

void CTableTool::deleteSelectedLines() {
    endEdit();
    const std::vector<bool> rows = selectedLines(ofRows), columns = selectedLines(ofColumns);
    const auto isAll = [](const std::vector<bool>& lines) { return std::ranges::count(lines, false) == 0; };
    // If either axis is selected completely, no cell would be left, so nothing is deleted at all.
    // remove() alone would only skip that axis and still delete lines of the other one.
    if (isAll(rows) || isAll(columns)) return;
    change(ids::ChangeLines, [&](EditedTable& next) {
        // An axis without selected lines returns false, which must not prevent the change of the
        // other. Both are called in any case, and one success is enough.
        const bool hadRows = next.remove(ofRows, rows);
        return next.remove(ofColumns, columns) || hadRows;
    });
}

// ---- styles of cells ------------------------------------------------------------------------------------------------

void CTableTool::placeTexts(uint32_t place) {
    endEdit();
    change(ids::PlaceTexts, [&](EditedTable& next) {
        // Clears the whole vertical position before setting the new one, as the old flag would
        // otherwise remain beside it. Other flags of the cell stay.
        for (const CellPlace at : selectedCells())
            next.at(at).flags = (next.at(at).flags & ~uint32_t(TextPlace::verticalMask)) | place;
        return true;
    });
    // change() skips this if nothing has changed, but the commands must show the actual position
    // in that case too.
    showCommands();
}

void CTableTool::applyFill() {
    endEdit();
    StyleUses uses(styles());
    // `uses` holds the reference until the function ends, long enough for the object to add its
    // own in change().
    const int32_t fill = uses.own(GetDefaultStyle(recordFillStyle));
    if (isOn(TableCommands::changesTexts)) {
        changeTexts(ids::ChangeCells, [&](IVnxTextStyle& letters) { return letters.SetFill(fill); });
        return;
    }
    // Cells without a fill show the fill of the table. To remove the fill of some cells, that of the table is removed
    // and assigned to all other cells.
    constexpr int32_t none = IVnxStyleList::noStyle;
    // Only needed when a fill is removed. Otherwise it is `none`, and the loop leaves cells that
    // aren't selected as they are.
    const int32_t behind = fill == none ? object->GetStyle(fillRole) : none;
    // Encloses the change of the cells and that of the table's own fill, which belong together.
    const UndoStep both(document, uint32_t(ids::ChangeCells));
    change(ids::ChangeCells, [&](EditedTable& next) {
        for (int row = 0; row < next.rows(); ++row)
            for (int column = 0; column < next.columns(); ++column) {
                // Example for removing: the table is red, cell A is selected and cell B has no
                // fill of its own. A gets none, B gets red, and then the table loses its red.
                // Cells with another fill keep it.
                int32_t& shown = next.at({row, column}).styles[Cell::fill];
                if (selected.isSelected({row, column}))
                    shown = fill;
                else if (shown == none)
                    shown = behind;
            }
        return true;
    });
    // Comes after the cells have been written, so that they already use this fill when the table
    // gives it up.
    if (behind != none) changeObject(Redraw::selected, [&] { return object->SetStyle(fillRole, none); });
}

void CTableTool::applyPen() {
    using namespace TableCommands;
    struct Side {
        Border border;
        bool isWanted;
        int down, right; // offset to the neighbour on this side
    };
    const Side sides[] = {{Border::left, isOn(leftBorders), 0, -1},
                          {Border::top, isOn(topBorders), -1, 0},
                          {Border::right, isOn(rightBorders), 0, 1},
                          {Border::bottom, isOn(bottomBorders), 1, 0}};
    const bool isInnerWanted = isOn(innerBorders);
    endEdit();
    StyleUses uses(styles());
    const int32_t pen = uses.own(GetDefaultStyle(recordPenStyle));
    // Borders and texts are changed by two separate calls; this step encloses both.
    const UndoStep both(document, uint32_t(ids::ChangeCells));
    change(ids::ChangeCells, [&](EditedTable& next) {
        for (const auto& [row, column] : selectedCells())
            for (const Side& side : sides) {
                const CellPlace neighbour = {row + side.down, column + side.right};
                // A border is an inner one only if the cell on its other side exists and is
                // selected as well. At the edge of the table it is always an outer one.
                const bool isInner = next.has(neighbour) && selected.isSelected(neighbour);
                // For inner borders only innerBorders counts, whatever the four sides say. If {0,
                // 0} and {0, 1} are selected, the border between them is visited from both cells,
                // but border() leads to the same pen each time.
                if (isInner ? isInnerWanted : side.isWanted) next.border({row, column}, side.border) = pen;
            }
        return true;
    });
    // Unlike applyFill(), this changes the texts in addition to the borders and not instead of
    // them.
    if (isOn(changesTexts)) changeTexts(ids::ChangeCells, [&](IVnxTextStyle& letters) { return letters.SetPen(pen); });
}

// ---- texts ----------------------------------------------------------------------------------------------------------

HRESULT CTableTool::changeTexts(uint32_t step, const std::function<HRESULT(IVnxTextStyle& text)>& work) {
    const auto all = styles();
    // Holds the references to the new styles until change() has returned. After a failure, its
    // destructor releases those that were already added.
    StyleUses uses(all);
    // Carries an error out of the lambda, since change() only returns S_FALSE when the work gives
    // up.
    HRESULT result = S_OK;
    endEdit();
    const HRESULT changed = change(step, [&](EditedTable& next) {
        for (const CellPlace at : selectedCells()) {
            int32_t& letters = next.at(at).styles[Cell::text];
            Holder<IVnxStyle> copy;
            int32_t made = IVnxStyleList::noStyle;
            if (letters == IVnxStyleList::noStyle) continue;
            // The style is copied because others may use the same ID; changing it in place would
            // change their texts too.
            result = all->CopyStyle(letters, copy.out());
            const auto letterStyle = Holder<IVnxTextStyle>::query(copy.get());
            if (SUCCEEDED(result)) result = letterStyle ? work(*letterStyle) : E_NOINTERFACE;
            if (SUCCEEDED(result)) result = all->AddStyle(copy.get(), &made);
            if (FAILED(result)) return false;
            letters = uses.own(made);
        }
        return true;
    });
    return FAILED(result) ? result : changed;
}

HRESULT CTableTool::formatTexts(int item) {
    using namespace TextCommands;
    using Style = tagVNXPARAGRAPHSTYLEDATA;
    const int32_t value = commandData(commands.get(), UIStates::document, item);
    // The state of the command is applied to all cells. They aren't toggled one by one, so a
    // selection of bold and normal texts becomes uniform.
    const bool on = isOn(item);
    std::function<HRESULT(IVnxTextStyle&)> work;
    const auto align = [&](uint32_t alignment) {
        // Captures by value, because `alignment` no longer exists when changeTexts() calls the
        // work.
        work = [=](IVnxTextStyle& letters) { return letters.SetAlignment(alignment); };
    };
    switch (item) {
    case ObjectCell::fontFace: work = [=](IVnxTextStyle& letters) { return letters.SetCharAttributeA(value); }; break;
    case ObjectCell::fontSize:
        // The command data is an integer that holds the bits of a float: 1092616192 stands for
        // 10.0. A normal conversion would give a huge size.
        work = [=](IVnxTextStyle& letters) { return letters.SetCharAttributeB(std::bit_cast<float>(value)); };
        break;
    case ObjectCell::lineSpacing:
        work = [=](IVnxTextStyle& letters) { return letters.SetLineSpacing(std::bit_cast<float>(value)); };
        break;
    case bold: work = [=](IVnxTextStyle& letters) { return letters.SetFontFlagA(on); }; break;
    case italic: work = [=](IVnxTextStyle& letters) { return letters.SetFontFlagB(on); }; break;
    case underlined: work = [=](IVnxTextStyle& letters) { return letters.SetFontFlagC(on); }; break;
    case struckOut: work = [=](IVnxTextStyle& letters) { return letters.SetFontFlagD(on); }; break;
    case alignLeft: align(Style::left); break;
    case alignRight: align(Style::right); break;
    case TextCommands::center: align(Style::centred); break;
    case justify: align(Style::justified); break;
    case spread: align(Style::spread); break;
    // Returns before changeTexts(), which would otherwise call an empty function.
    default: return S_FALSE;
    }
    // The result is dropped, so a command that is known here never goes on to the base class, even
    // if no selected cell has a text.
    changeTexts(ids::ChangeCells, work);
    return S_OK;
}
