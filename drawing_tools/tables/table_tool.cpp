/*
 * Edits a table in place: selects cells, drags borders, handles keys and runs a text editor for
 * one cell. `table` is a copy read from the object's record, and ReloadObject() replaces it when
 * the record differs. Selections change within select(), which remembers the old state so that
 * only the difference has to be inverted on the screen. Mouse input goes from OnPress() through
 * TrackPoint() to Commit(), with `pressed` deciding whether a border or the selection follows. An
 * open editor shares `text` with the tool; its result must be stored before the current cell
 * changes.
 */
#include "drawing_tools/tables/table_tool.h"

#include <algorithm>

#include "KVect5Res_table_tools_ids.h"
#include "common/drawing/selection.h"
#include "drawing/document/notifications.h"
#include "drawing/document/object_record.h"
#include "drawing/geometry/styles.h"
#include "drawing/objects/table_geometry.h"
#include "drawing/objects/text_layout.h"
#include "drawing/plugins/tool_input.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/tables/table_bars.h"
#include "drawing_tools/tables/table_commands.h"
#include "platform/windows/controls/text_clipboard.h"
#include "platform/windows/resources.h"

namespace ids = KVect5Res_ids;
using Area = TableGrid::Area;
using Caret = CTextEditTool::Caret;

namespace {
constexpr CLSID tableTool = {0x1BE7FFE0, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
const ServedClass served(toolServer(), tableTool, makeTool<CTableTool>);

// The state of the tool when it ended. An undo ends the tools of objects and starts them again, and they continue with
// the same cell.
struct LastWork {
    const void *document = nullptr, *object = nullptr; // only compared, never dereferenced
    CellPlace cell;
    CopiedCells copied; // only kept during an undo
};
LastWork& lastWork() {
    static auto& work = *new LastWork; // never freed: the library that owns its styles may be unloaded earlier
    return work;
}

bool isEdge(Area area) { return area == Area::rowEdge || area == Area::columnEdge; }
// Everything that is neither a row nor a column counts as cells, including borders. Callers
// therefore handle borders before they come here.
TableSelection::Kind kindOf(Area area) {
    return area == Area::row      ? TableSelection::rows
           : area == Area::column ? TableSelection::columns
                                  : TableSelection::cells;
}
} // namespace

CTableTool::CTableTool() {
    wantsDoubleClicks = true;
    const HMODULE resources = KmfGetResourceInstExt();
    cellCursor = LoadCursor(resources, ids::CellCursor);
    rowCursor = LoadCursor(resources, ids::RowHeightCursor);
    columnCursor = LoadCursor(resources, ids::ColumnWidthCursor);
}

Holder<IVnxStyleList> CTableTool::styles() const {
    Holder<IVnxStyleList> all;
    document->GetStyleTable(all.out());
    return all;
}

// ---- start and end --------------------------------------------------------------------------------------------------

HRESULT CTableTool::OnAttach(HWND mainFrame) {
    // Only S_OK goes on; other results, even successful ones, are passed to the caller.
    if (const HRESULT result = CObjectTool::OnAttach(mainFrame); result != S_OK) return result;
    if (const HRESULT result = ReloadObject(false); FAILED(result)) {
        OnDetach();
        return result;
    }
    // Taking the state out empties the memory, so it serves just one start and no longer holds the
    // copied cells.
    LastWork last = std::exchange(lastWork(), {});
    if (last.document == document) copied = std::move(last.copied);
    // The same object can have fewer rows or columns after an undo, so the cell must still exist.
    if (last.object == object.get() && table->has(last.cell)) selected.select(TableSelection::cells, last.cell);
    Holder<IVnxMapper> mapper;
    // If a click in a cell has started the tool, that cell takes precedence over the remembered
    // one.
    if (const auto clicked = clickedAt(); clicked && SUCCEEDED(view->GetDefaultMapper(mapper.out())))
        if (const TableGrid::Hit hit = TableGrid(*table, *mapper).hitTest(*clicked); hit.area == Area::cell)
            selected.select(TableSelection::cells, hit.at);
    putCommandData(commands.get(), UIStates::document, ObjectCommands::editObject, intptr_t(EditMode::table));
    showCommands();
    return S_OK;
}

void CTableTool::OnRemoveRequest() {
    // Storing the text would change the document in the middle of an undo.
    if (!isUndoing) endEdit();
    CObjectTool::OnRemoveRequest();
}

void CTableTool::OnDetach() {
    if (const Holder<IVnxTool> editor(text.editor); editor) host->RemoveToolByPointer(editor.get());
    // Comes before the base class detaches and before `copied` is emptied, as it needs the
    // document, the object and the cells. The copied cells are kept only if an undo is going to
    // start the tool again.
    lastWork() = {document, object.get(), selected.current, isUndoing ? std::move(copied) : CopiedCells()};
    copied = {};
    looks.reset();
    table.reset();
    CObjectTool::OnDetach();
}

HRESULT CTableTool::ReloadObject(bool redraw) {
    std::optional<RecordBlock> record;
    const HRESULT result = readObject(*object, recordTable, IVnxDrawObject::withoutStyles, record);
    // A success code other than S_OK gives no usable record here, so it is turned into an error
    // that callers recognize with FAILED().
    if (result != S_OK) return FAILED(result) ? result : E_FAIL;
    auto next = EditedTable::read(*record->header());
    if (!next) return E_FAIL;
    // Notifications that leave the table as it is then cause neither a new selection nor
    // repainting.
    if (table && *table == *next) return S_OK;
    take(std::move(*next));
    if (redraw) showAgain();
    return S_OK;
}

void CTableTool::take(EditedTable next) {
    // The marks of the selection depend on the numbers of rows and columns. With equal numbers the
    // whole selection stays; otherwise it is rebuilt with just the current cell, or the default
    // place if that cell is gone.
    const bool isAsLarge = table && table->rows() == next.rows() && table->columns() == next.columns();
    table = std::move(next);
    if (isAsLarge) return;
    const CellPlace current = table->has(selected.current) ? selected.current : CellPlace();
    selected = TableSelection(table->rows(), table->columns());
    selected.select(TableSelection::cells, current);
}

// The bars cover a part of the page, so views must be painted again.
void CTableTool::OnViewAdded(IVnxView& added) {
    if (isOnPage(added)) added.Update(nullptr, nullptr);
}
void CTableTool::OnViewRemoved(IVnxView& removed) {
    CDragTool::OnViewRemoved(removed);
    removed.Update(nullptr, nullptr);
}

// Shows the clipboard commands of this view while the table tool uses them, and hides them when
// the view is deactivated.
static void takeClipboard(IVnxView& view, bool isOurs) {
    Holder<IVnxUIManager> ofView;
    view.GetViewUIManager(ofView.out(), true);
    for (const int item : {ViewCommands::copy, ViewCommands::cut, ViewCommands::paste})
        switchCommand(ofView.get(), UIStates::view, item, IVnxUIManager::shown, isOurs);
}

void CTableTool::OnViewActivated(IVnxView& active) {
    CObjectTool::OnViewActivated(active);
    takeClipboard(active, true);
    showCommands();
    enablePasting();
}

void CTableTool::OnViewDeactivated(IVnxView& inactive) {
    CObjectTool::OnViewDeactivated(inactive);
    takeClipboard(inactive, false);
    // The text is stored, but the editor stays open, so that work can go on when the view becomes
    // active again.
    storeText();
}

void CTableTool::OnNotify(IVnxTool* sender, uint32_t code, void* record) {
    if (code == ToolEvent::clipboardChanged) enablePasting();
    // Set before the base class handles the notification, so that everything it starts already
    // sees the right state.
    if (code == CoreNotify::preUndo) isUndoing = true;
    if (code == CoreNotify::postUndo) isUndoing = false;
    CObjectTool::OnNotify(sender, code, record);
}

// ---- drawing --------------------------------------------------------------------------------------------------------

namespace {
// The drawing mode isn't set here or in invertFrame(): both rely on a device context that already
// inverts. The null pen leaves out the outline, which would otherwise overlap that of the
// neighbours.
void invert(HDC dc, std::span<const POINT> area) {
    const Selected pen(dc, GetStockPen(StockPen::Null));
    const Selected brush(dc, GetStockBrush(StockBrush::Black));
    Polygon(dc, area);
}

void invertFrame(HDC dc, std::span<const POINT> area) {
    constexpr int width = 3;
    const CPen pen = CreatePen(PS_SOLID, width, 0);
    const Selected line(dc, pen);
    Polygon(dc, area);
}

// Inverts everything that looks different with the other selection. Drawing this turns one into the other.
void invertChange(HDC dc, const TableGrid& grid, const EditedTable& table, const TableSelection& before,
                  const TableSelection& now) {
    if (before.isWhole() != now.isWhole()) invert(dc, grid.corner());
    for (int row = 0; row < table.rows(); ++row)
        if (before.isRowSelected(row) != now.isRowSelected(row)) invert(dc, grid.head(EditedTable::ofRows, row));
    for (int column = 0; column < table.columns(); ++column)
        if (before.isColumnSelected(column) != now.isColumnSelected(column))
            invert(dc, grid.head(EditedTable::ofColumns, column));
    for (int row = 0; row < table.rows(); ++row)
        for (int column = 0; column < table.columns(); ++column) {
            const CellPlace at = {row, column};
            // The current cell gets a frame instead of a filling. If the selection grows from (0,
            // 0) to (0, 1), the first cell is framed before and after and stays untouched, and
            // only the second is inverted. Drawing an unchanged cell again would erase its mark.
            const auto isFilled = [&](const TableSelection& each) { return each.isSelected(at) && each.current != at; };
            const auto isFramed = [&](const TableSelection& each) { return each.isSelected(at) && each.current == at; };
            if (isFilled(before) != isFilled(now)) invert(dc, grid.cell(at));
            if (isFramed(before) != isFramed(now)) invertFrame(dc, grid.cell(at));
        }
}
} // namespace

void CTableTool::OnCover(IVnxView& over, IVnxMapper& mapper, HDC dc) {
    if (!table || !isOnPage(over)) return;
    const TableGrid grid(*table, mapper);
    if (grid.isVisible()) drawTableBars(dc, *table, grid);
}

void CTableTool::OnPaint(IVnxView& over, IVnxMapper& mapper, HDC dc) {
    if (!table || !isOnPage(over)) return;
    const TableGrid grid(*table, mapper);
    if (!grid.isVisible()) return;
    // Compared with an empty selection, everything selected is a change, so this draws the
    // complete selection on a freshly painted view.
    invertChange(dc, grid, *table, TableSelection(table->rows(), table->columns()), selected);
    for (int row = 0; row < table->rows(); ++row)
        for (int column = 0; column < table->columns(); ++column) {
            // Puts a tiny diamond around the corner that the cell shares with the next row and
            // column.
            const auto [x, y] = grid.cell({row, column})[2];
            const POINT mark[] = {{x, y - 1}, {x + 1, y}, {x, y + 1}, {x - 1, y}};
            invert(dc, mark);
        }
    Polygon(dc, grid.outline());
}

void CTableTool::PaintInView(IVnxView& over, IVnxMapper& mapper, HDC dc) {
    if (!isOnPage(over)) return;
    const TableGrid grid(*table, mapper);
    // Assumes that the view still shows the selection in `shown`; it draws just the step from
    // there to the present one.
    if (grid.isVisible()) invertChange(dc, grid, *table, shown, selected);
}

// `change` may only alter the selection. The old and the new state are drawn with the same table,
// so a change of the table needs showAgain() instead.
void CTableTool::select(const std::function<void()>& change) {
    shown = selected;
    change();
    RepaintAllViews();
}

// Paints all views of the document completely. This is needed after the table has changed, because
// the inverted areas then lie elsewhere.
void CTableTool::showAgain() const {
    const auto views = Holder<IVnxDocumentViews>::query(document);
    uint32_t position = 0;
    Holder<IVnxView> next;
    for (HRESULT more = views->GetFirstView(&position, next.out()); more == S_OK && next;
         more = views->GetNextView(&position, next.out()))
        next->Update(nullptr, nullptr);
}

void CTableTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT, POINT current) {
    constexpr int width = 3;
    // Only a dragged border needs a line; a growing selection is drawn by select().
    if (!isEdge(pressed.area)) return;
    // The point arrives in document coordinates, but TableGrid works in pixels.
    mapper.TransformPoints(&current, &current, 1);
    const CPen pen = CreatePen(PS_SOLID, width, RGB(0, 0, 255));
    const Selected line(dc, pen);
    const auto axis = pressed.area == Area::rowEdge ? EditedTable::ofRows : EditedTable::ofColumns;
    Polyline(dc, TableGrid(*table, mapper).edgeThrough(axis, current));
}

// Updates the host's commands for the current cell and the selection.
void CTableTool::showCommands() {
    using namespace TableCommands;
    const EditedTable::Cell& cell = table->at(selected.current);
    // Texts at the top have no flag, so 0 stands for atTop, and exactly the item with the equal
    // value is switched on.
    const uint32_t place = cell.flags & TextPlace::verticalMask;
    for (const auto& [item, value] : {std::pair(atTop, 0u), std::pair(inMiddle, uint32_t(TextPlace::middle)),
                                      std::pair(atBottom, uint32_t(TextPlace::bottom))})
        switchCommand(commands.get(), UIStates::document, item, 1, place == value);

    // Counts what would remain after deleting. In a table with 3 rows, selecting 2 leaves 1 and
    // the command is enabled; selecting all 3 leaves none and disables it.
    int rowsLeft = 0, columnsLeft = 0;
    for (int row = 0; row < table->rows(); ++row)
        rowsLeft += !selected.isRowSelected(row);
    for (int column = 0; column < table->columns(); ++column)
        columnsLeft += !selected.isColumnSelected(column);
    const bool isAnyLine = rowsLeft < table->rows() || columnsLeft < table->columns();
    switchCommand(commands.get(), UIStates::document, deleteLines, IVnxUIManager::enabled,
                  isAnyLine && rowsLeft > 0 && columnsLeft > 0);

    const tagTEXTPLACEMENT frame = textPlace(selected.current);
    // Created when first needed and kept until OnDetach(). If that fails, only the look of the
    // text isn't published.
    if (!looks && SUCCEEDED(KmfCreateTextEngine(looks.out()))) looks->SetDocument(document);
    const int32_t letters = cell.styles[EditedTable::Cell::text];
    if (looks && letters != IVnxStyleList::noStyle && SUCCEEDED(looks->Load(&frame, letters))) looks->PublishLook();

    Holder<IVnxUIManager> ofView;
    if (!view || FAILED(view->GetViewUIManager(ofView.out(), true))) return;
    const auto enable = [&](int item, bool on) {
        switchCommand(ofView.get(), UIStates::view, item, IVnxUIManager::enabled, on);
    };
    // Follows the condition that copy() checks itself; cut() depends on it as well.
    enable(ViewCommands::copy, selected.isOneBlock());
    enable(ViewCommands::cut, selected.isOneBlock());
}

void CTableTool::enablePasting() const { // asks other programs for the content of the clipboard
    Holder<IVnxUIManager> ofView;
    // While a text is being edited, the state of the paste command is left alone.
    if (view && !text.editor && SUCCEEDED(view->GetViewUIManager(ofView.out(), true)))
        switchCommand(ofView.get(), UIStates::view, ViewCommands::paste, IVnxUIManager::enabled,
                      !clipboardText().empty());
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

void CTableTool::OnHover(IVnxMapper& mapper, POINT inWindow) {
    switch (TableGrid(*table, mapper).hitTest(inWindow).area) {
    case Area::none: overHandle = nullptr; break;
    case Area::rowEdge: overHandle = rowCursor; break;
    case Area::columnEdge: overHandle = columnCursor; break;
    default: overHandle = cellCursor; break;
    }
}

HRESULT CTableTool::OnPress(POINT inWindow, IVnxMapper& mapper) {
    // Comes before the hit test, which then uses the table with the stored text.
    endEdit();
    pressed = TableGrid(*table, mapper).hitTest(inWindow);
    // Pressing a border leaves the selection as it is. DrawFeedback() and Commit() deal with the
    // border.
    if (!isEdge(pressed.area)) press(pressed);
    return S_OK;
}

void CTableTool::press(const TableGrid::Hit& hit) {
    const uint32_t held = heldKeys();
    select([&] {
        if (hit.area == Area::none) {
            // The current cell remains, so keys still have a place to start from.
            selected.clear();
        } else if (hit.area == Area::everything) {
            selected.current = hit.at;
            selected.selectAll();
        } else if (held & anyControl) {
            selected.add(kindOf(hit.area), hit.at);
        } else if (held & anyShift) {
            selected.extendTo(kindOf(hit.area), hit.at);
        } else {
            selected.select(kindOf(hit.area), hit.at);
        }
    });
    showCommands();
}

// A selection follows the pointer itself; borders snap.
void CTableTool::TrackPoint(POINT& current) {
    if (isEdge(pressed.area)) {
        // SnapPoint() reads one point and writes another, so the unsnapped position is kept in a
        // copy.
        const POINT free = current;
        document->SnapPoint({&dragMapper(), dragPage}, &free, &current, nullptr);
        return;
    }
    // lineAt() finds a row and column for any point, so without this, dragging from outside the
    // table or from the corner button would select cells.
    if (pressed.area == Area::none || pressed.area == Area::everything) return;
    POINT pixel;
    dragMapper().TransformPoints(&current, &pixel, 1);
    const TableGrid grid(*table, dragMapper());
    const CellPlace at = {grid.lineAt(EditedTable::ofRows, pixel), grid.lineAt(EditedTable::ofColumns, pixel)};
    // Most movements stay within one cell and need no repainting. Keeping `kind` lets a gesture
    // that began on a row go on selecting rows.
    if (at != selected.end) select([&] { selected.extendTo(selected.kind, at); });
}

HRESULT CTableTool::Commit(IVnxMapper&, POINT, POINT end) {
    // `end` has been snapped by TrackPoint(). The selection, in contrast, is already complete and
    // only the commands must follow.
    if (isEdge(pressed.area)) return resizeEdge(end);
    showCommands();
    return pressed.area == Area::none ? S_FALSE : S_OK;
}

// Selects what is below the pointer, for the host's context menu.
HRESULT CTableTool::OnRButtonDown(IVnxView& over, POINT at) {
    Holder<IVnxMapper> mapper;
    if (isDragging() || !isOnPage(over) || FAILED(over.GetDefaultMapper(mapper.out()))) return S_FALSE;
    TableGrid::Hit hit = TableGrid(*table, *mapper).hitTest(at);
    if (hit.area == Area::none) return S_FALSE;
    endEdit();
    // Borders have no menu of their own and count as the row or column before them.
    if (hit.area == Area::rowEdge) hit.area = Area::row;
    if (hit.area == Area::columnEdge) hit.area = Area::column;
    // A click on something already selected keeps the whole selection, so that the menu applies to
    // all of it.
    const bool isSelected = hit.area == Area::everything ? selected.isWhole()
                            : hit.area == Area::row      ? selected.isRowSelected(hit.at.row)
                            : hit.area == Area::column   ? selected.isColumnSelected(hit.at.column)
                                                         : selected.isSelected(hit.at);
    if (!isSelected) press(hit);
    return S_FALSE;
}

HRESULT CTableTool::OnLButtonDblClk(IVnxView& over, POINT at) {
    Holder<IVnxMapper> mapper;
    // The editor is started for the active view, so double clicks in other views are left alone.
    if (!isOnPage(over) || &over != view.get() || FAILED(over.GetDefaultMapper(mapper.out()))) return S_FALSE;
    const TableGrid::Hit hit = TableGrid(*table, *mapper).hitTest(at);
    if (hit.area == Area::none) return S_FALSE;
    // The first click has only selected the table.
    if (hit.area == Area::cell && hit.at != selected.current) press(hit);
    return startEdit(Caret::atMouse);
}

// ---- keys -----------------------------------------------------------------------------------------------------------

HRESULT CTableTool::OnKey(uint32_t key) {
    if (isDragging()) return CObjectTool::OnKey(key);
    constexpr uint32_t startKey = firstFunctionKey + 1, endKeyOfEdit = firstFunctionKey + 2; // the keys F2 and F3
    const bool extends = heldKeys() & anyShift, hasControl = heldKeys() & anyControl, isEditing = text.editor;
    const int lastRow = table->rows() - 1, lastColumn = table->columns() - 1;
    // Shift moves the end of the selection and leaves the current cell in place. During editing,
    // only the current cell counts.
    const CellPlace from = extends && !isEditing ? selected.end : selected.current;
    CellPlace to = from;
    switch (key) {
    case escapeKey:
        if (!isEditing) return S_FALSE; // other tools may end the editing of the table
        [[fallthrough]];
    case endKeyOfEdit: endEdit(); return S_OK;
    case startKey: return isEditing ? S_OK : startEdit(Caret::atStart);
    case returnKey:
        // While no text is edited, Return with Control or Shift opens the editor. During editing,
        // Return goes one row down and Shift+Return one up.
        if (!isEditing && hasControl | extends) return startEdit(Caret::atStart);
        to.row += isEditing && extends ? -1 : 1;
        break;
    case leftKey: --to.column; break;
    case rightKey: ++to.column; break;
    case upKey: --to.row; break;
    case downKey: ++to.row; break;
    case pageUpKey: to.row = 0; break;
    case pageDownKey: to.row = lastRow; break;
    case homeKey: to.column = 0; break;
    case endKey: to.column = lastColumn; break;
    default: return S_FALSE;
    }
    // At the edge of the table the key is used up without an effect. Return in the last row, for
    // example, leaves the editor open.
    if (!table->has(to) || to == from) return S_OK;
    // Whoever comes from the right or from below continues at the end of the text, otherwise at
    // its start.
    const bool goesBack = to.row < from.row || to.column < from.column;
    // `isEditing` keeps its value from before this call, so the last line opens the editor again
    // in the new cell.
    if (isEditing) endEdit();
    select([&] {
        // Return is excluded, because with Shift it means the direction, not extending.
        if (extends && !isEditing && key != returnKey)
            selected.extendTo(selected.kind, to);
        else
            selected.select(TableSelection::cells, to);
    });
    showCommands();
    scrollToEnd();
    return isEditing ? startEdit(goesBack ? Caret::atEnd : Caret::atStart) : S_OK;
}

void CTableTool::scrollToEnd() const {
    Holder<IVnxMapper> mapper;
    if (!view || !isOnPage(*view) || FAILED(view->GetDefaultMapper(mapper.out()))) return;
    const Quadrilateral cell = TableGrid(*table, *mapper).cell(selected.end);
    // A rotated cell has no upright edges, so the smallest rectangle around its four corners is
    // scrolled into view.
    const auto [left, right] = std::ranges::minmax(cell, {}, &POINT::x);
    const auto [top, bottom] = std::ranges::minmax(cell, {}, &POINT::y);
    scrollTo(*view, {left.x, top.y, right.x, bottom.y});
}

// Typing replaces the text of the current cell. Space is left to the tool that moves the page.
HRESULT CTableTool::OnChar(uint32_t character) {
    // The comparison also leaves out control characters, which come before the space.
    if (text.editor || isDragging() || character <= ' ') return S_FALSE;
    // With all of the old text selected, the first character replaces it. S_OK doesn't guarantee
    // an editor, since a cell without size gets none, so the next step checks again.
    if (const HRESULT result = startEdit(Caret::selectsAll); result != S_OK) return result;
    ValueEvent typed{.value = character};
    return text.editor ? text.editor->OnEvent(this, ToolEvent::character, &typed) : S_OK;
}

// ---- editing the text of a cell -------------------------------------------------------------------------------------

tagTEXTPLACEMENT CTableTool::textPlace(CellPlace at) const {
    using Border = EditedTable::Border;
    const auto all = styles();
    // A border without a pen, or with one that can't be read, counts as 0 wide.
    const auto width = [&](Border side) {
        const void* pen = nullptr;
        const auto style = styleOf(all.get(), table->border(at, side));
        return style && SUCCEEDED(style->GetValue(&pen)) ? static_cast<const tagVNXPENSTYLEDATA*>(pen)->width : 0;
    };
    const TableBorders borders = {width(Border::left), width(Border::top), width(Border::right), width(Border::bottom)};
    // `data` points into this record, so the record must live until the geometry has been
    // calculated.
    RecordBlock record = table->record();
    const auto* data = static_cast<const tagTABLEDATA*>(bodyOf(*record.header()));
    double down = 0, along = 0;
    POINT cell[4], frame[4];
    GetEditCorect(data, table->corners.data(), &down, &along);
    GetTableRect(nullptr, data, table->corners.data(), at.row, at.column, at.row, at.column, tableCells, cell);
    GetEditRECT(cell, &borders, down, along, frame);
    const uint32_t flags = (table->at(at).flags & TextPlace::cellMask) | TextPlace::inFrame | TextPlace::cut;
    // Three corners are enough to describe the frame even if the table is rotated: the origin and
    // the ends of the two sides that start there.
    return {flags, nullptr, frame[0], frame[1], frame[3], 0, 0};
}

HRESULT CTableTool::startEdit(Caret caret) {
    endEdit();
    // Only one cell can be edited, so the selection shrinks to the current one.
    select([&] { selected.select(TableSelection::cells, selected.current); });
    text.place = textPlace(selected.current);
    // The row or column has no size.
    if (text.place.origin == text.place.along || text.place.origin == text.place.down) return S_OK;
    text.style = table->at(selected.current).styles[EditedTable::Cell::text];
    ToolPlace place{.after = true};
    host->GetProviderValue(&place.position);
    // The editor works on `text` itself: storeText() later finds the new style there, and
    // `text.editor` tells whether an editor is open.
    const auto editor = Holder<CTextEditTool>::take(new CTextEditTool(text, caret));
    const HRESULT result = host->StartTool(editor.get(), {}, nullptr, place, nullptr);
    // Remembers the style that the cell already has, so that closing an unchanged text doesn't
    // create an undo step.
    storedText = text.style;
    return result;
}

void CTableTool::storeText() {
    if (!text.editor) return;
    // Makes the editor complete its work first; only then can `text.style` be compared.
    text.editor->OnEvent(this, ToolEvent::finishWork, nullptr);
    if (text.style == storedText) return;
    const HRESULT result = change(ids::EditCell, [this](EditedTable& next) {
        next.at(selected.current).styles[EditedTable::Cell::text] = text.style;
        return true;
    });
    // After a failure the old value stays, so the next call tries to store the text again.
    if (SUCCEEDED(result)) storedText = text.style;
}

void CTableTool::endEdit() {
    if (!text.editor) return;
    // Must come before the editor is removed, because the text is fetched from it. The selection
    // must not have moved yet either, as the text goes to the current cell.
    storeText();
    const Holder<IVnxTool> editor(text.editor);
    host->RemoveToolByPointer(editor.get());
    showCommands();
}
