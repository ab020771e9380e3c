/*
 * Lets the user select, write, resize and restyle the cells of one table. Mouse and keys move the
 * current cell and the selection; write() lays a field over the current cell, and store() takes
 * the field's text into the table. Changes to the grid go through change(), which makes one undo
 * step of each. While a text is being written there is a current cell, and store() writes to it,
 * so it must run before another cell becomes current. OnChanged() fits the selection and the field
 * to the table again after a change.
 */
#include "v3_engine/editing/table_editor.h"

#include <algorithm>
#include <map>

#include <fmt/format.h>

#include "platform/base/text.h"
#include "platform/graphics/scale.h"
#include "v3_engine/document/change.h"
#include "v3_engine/editing/status_texts.h"
#include "v3_engine/texts/char_measure.h"

namespace {
// The least sizes that dragging an edge can give a column and a row.
constexpr int32_t narrowestColumn = 2540, lowestRow = 1270; // document units

// Cells have only one line of text.
std::string inOneLine(std::string text) {
    // Breaks at the end are removed rather than replaced, so that they leave no blanks behind the
    // text.
    while (text.ends_with('\n') || text.ends_with('\r'))
        text.pop_back();
    // Each pair of breaks loses its first letter, so "a\r\nb" becomes "a b" with one blank instead
    // of two.
    for (size_t at = text.find("\r\n"); at != std::string::npos; at = text.find("\r\n", at))
        text.erase(at, 1);
    std::ranges::replace_if(
        text, [](char letter) { return letter == '\n' || letter == '\r' || letter == '\t'; }, ' ');
    return text;
}

// Returns a copy, which callers may change without touching the style that cells share.
CV3TextStyle styleOf(const CV3TableGrid& grid, const CV3TableCell& cell) {
    const CV3TextStyle* style = grid.GetTextStyle(cell);
    return style ? *style : plainTextStyle();
}
} // namespace

V3TableEditor::V3TableEditor(CV3DocData& document, V3EditView& view, const CV3Place& table)
    : V3Editor(document, view, table.object) {}
V3TableEditor::~V3TableEditor() = default;

void V3TableEditor::Start() {
    // The arguments aren't used; the call gives the selection the size of the table.
    OnChanged(nullptr, {});
    document.selection.Select(document.FindPlace(*object), CV3Selection::Others::leave);
    document.selection.edited = CV3Selection::Edited::cells;
    showStatus();
}

// The table may have been changed by an undo or by another program.
void V3TableEditor::OnChanged(const CV3PageNode*, const CV3Bounds&) {
    const CV3Table* table = findTable();
    // A node that is in no list no longer belongs to a page, so there is nothing to write into.
    if (!table || !object->GetList()) return hideField();
    const Place size{table->GetGrid().columns.size(), table->GetGrid().rows.size()};
    const bool isResized = size != selection.GetSize();
    if (isResized) selection = V3TableSelection(size);
    // The current cell is gone, so its field is closed without storing. This also ends writing,
    // which the last line relies on when it reads the current cell.
    if (current && !has(*current)) {
        hideField();
        current.reset();
    }
    // The new selection knows nothing of the old one, so the current cell is selected again.
    if (isResized && current) selection.SelectRange(*current, *current);
    if (isWriting) field->SetLook(lookOf(*table, *current));
}

// Gives the function a copy of the grid and puts that into the table afterwards. Without the table
// or its place in the document, the function isn't called at all.
void V3TableEditor::change(const std::function<void(CV3TableGrid& grid)>& apply) {
    const CV3Table* table = findTable();
    const CV3Place place = document.FindPlace(*object);
    if (!table || !place.object) return;
    // The area begins with the old bounds and gets the new ones at the end, so that it covers the
    // table before and after the change.
    CV3UndoStep step(document, place.page, table->GetBounds());
    CV3TableGrid grid = table->GetGrid();
    apply(grid);
    static_cast<CV3Table&>(*object->object).SetGrid(std::move(grid), &place);
    step.area.AddRect(table->GetBounds());
}

// ---- selecting ------------------------------------------------------------------------------------------------------

bool V3TableEditor::Press(const V3Mouse& mouse) {
    // Comes before the table is looked up and hit, since storing may change it.
    store();
    const CV3Table* table = findTable();
    if (!table || !selection.HasCells()) return false;
    const V3TablePlaces::Hit hit = V3TablePlaces(*table, view.GetMapper()).Find(mouse.point);
    if (hit.area == Area::nothing) return false;
    drag = {hit, mouse.point, mouse.point};
    // Pressing on an edge only begins to resize, and the selection stays.
    if (hit.area != Area::columnEdge && hit.area != Area::rowEdge) select(hit, mouse);
    document.ShowMarks();
    return true;
}

bool V3TableEditor::DoublePress(const V3Mouse& mouse) {
    if (!Press(mouse)) return false;
    if (drag->from.area != Area::cell) return true;
    // Ends the drag, so that moving the mouse afterwards doesn't extend the selection from the
    // cell being written.
    drag.reset();
    write(Begin::withText);
    return true;
}

// Control keeps the ranges selected so far, Shift extends from the current cell, and a plain press
// begins anew. Without Shift, the cell that was hit becomes current and thus the start of later
// ranges.
void V3TableEditor::select(const V3TablePlaces::Hit& hit, const V3Mouse& mouse) {
    if (mouse.control)
        selection.KeepRange();
    else if (!mouse.shift || hit.area == Area::everything)
        selection.Clear();
    if (!mouse.shift || !current || hit.area == Area::everything) current = hit.at;
    selectTo(hit);
    showStatus();
}

// Needs a current cell, unless everything is selected, and a table that isn't empty, because 1 is
// subtracted from its size. In a table of 3 rows with the current cell in column 1, ending at
// column 3 selects from column 1, row 0 to column 3, row 2.
void V3TableEditor::selectTo(const V3TablePlaces::Hit& end) {
    const auto [columns, rows] = selection.GetSize();
    switch (end.area) {
    case Area::everything: selection.SelectRange({}, {columns - 1, rows - 1}); break;
    case Area::column: selection.SelectRange({current->column, 0}, {end.at.column, rows - 1}); break;
    case Area::row: selection.SelectRange({0, current->row}, {columns - 1, end.at.row}); break;
    default: selection.SelectRange(*current, end.at); break;
    }
}

void V3TableEditor::goTo(Place place) {
    // Must come before the current cell changes, or the text would land in the new cell.
    store();
    selection.Clear();
    selection.SelectRange(place, place);
    current = place;
    scrollTo(place);
    showStatus();
    document.ShowMarks();
}

void V3TableEditor::scrollTo(Place place) const {
    const CV3Mapper& mapper = view.GetMapper();
    const RECT cell = V3TablePlaces(*findTable(), mapper).GetCell(place), &seen = mapper.GetDeviceRect();
    // If a cell is larger than the view, its beginning is shown.
    const auto wayTo = [](LONG start, LONG end, LONG from, LONG to) {
        // With a view from 0 to 100, a cell from 120 to 150 scrolls by 50, one from -20 to 10 by
        // -20, and one from 30 to 60 not at all.
        return start < from || end - start > to - from ? start - from : std::max<LONG>(end - to, 0);
    };
    const SIZE way{wayTo(cell.left, cell.right, seen.left, seen.right),
                   wayTo(cell.top, cell.bottom, seen.top, seen.bottom)};
    if (way.cx != 0 || way.cy != 0) view.ScrollPixels(way);
}

void V3TableEditor::Move(const V3Mouse& mouse) {
    const CV3Table* table = findTable();
    if (!drag || !table) return;
    drag->now = mouse.point;
    const Area area = drag->from.area;
    // The area where the drag began decides, wherever the pointer is now. Edges only note the new
    // point, and the size changes on release.
    if (area == Area::column || area == Area::row || area == Area::cell)
        selectTo({area, V3TablePlaces(*table, view.GetMapper()).FindNearest(mouse.point)});
    document.ShowMarks();
}

void V3TableEditor::Release(const V3Mouse& mouse) {
    Move(mouse);
    // The drag is over before the size changes. For drags that didn't begin on an edge, resize()
    // does nothing.
    if (const auto dragged = std::exchange(drag, std::nullopt)) resize(*dragged);
    document.ShowMarks();
}
void V3TableEditor::Drop() {
    drag.reset();
    document.ShowMarks();
}

// If the cells under the pointer are selected already, the selection stays.
void V3TableEditor::PressForMenu(const V3Mouse& mouse) {
    store();
    const CV3Table* table = findTable();
    if (!table || !selection.HasCells()) return;
    V3TablePlaces::Hit hit = V3TablePlaces(*table, view.GetMapper()).Find(mouse.point);
    // A menu doesn't resize, so an edge counts as its column or row.
    if (hit.area == Area::columnEdge) hit.area = Area::column;
    if (hit.area == Area::rowEdge) hit.area = Area::row;
    const bool isNew = hit.area == Area::cell     ? !selection.Has(hit.at)
                       : hit.area == Area::column ? !selection.HasColumn(hit.at.column)
                       : hit.area == Area::row    ? !selection.HasRow(hit.at.row)
                                                  : hit.area == Area::everything;
    // Selects as a plain press does, without Control or Shift.
    if (isNew) select(hit, {});
    document.ShowMarks();
}

void V3TableEditor::resize(const Drag& dragged) {
    const auto& [area, at] = dragged.from;
    const auto grow = [](CV3TableLine& line, double by, int32_t least) {
        // A column of 5000 that is dragged by -4000 would be 1000 wide and gets 2540 instead.
        line.size = std::max(cut(line.size + by), least);
        line.isHidden = false;
    };
    const double wider = double(dragged.now.x) - dragged.start.x, higher = double(dragged.now.y) - dragged.start.y;
    // A press without movement makes no undo step.
    if (area == Area::columnEdge && wider != 0)
        change([&](CV3TableGrid& grid) { grow(grid.columns[at.column], wider, narrowestColumn); });
    if (area == Area::rowEdge && higher != 0)
        change([&](CV3TableGrid& grid) { grow(grid.rows[at.row], higher, lowestRow); });
}

StockCursor V3TableEditor::GetCursor(const V3Mouse& mouse) const {
    const CV3Table* table = findTable();
    if (!table || !selection.HasCells()) return StockCursor::Arrow;
    // During a drag the cursor keeps its shape, even if the pointer leaves the edge.
    const Area area = drag ? drag->from.area : V3TablePlaces(*table, view.GetMapper()).Find(mouse.point).area;
    return area == Area::columnEdge ? StockCursor::SizeWE
           : area == Area::rowEdge  ? StockCursor::SizeNS
                                    : StockCursor::Arrow;
}

void V3TableEditor::showStatus() const {
    // Columns and rows are shown from 1 on; 0 means that there is no current cell.
    document.ShowStatus(V3StatusPane::distance, fmt::format(" dx:  {}  dy:  {}", current ? current->column + 1 : 0,
                                                            current ? current->row + 1 : 0));
    const CV3TableGrid& grid = findTable()->GetGrid();
    const CV3TextStyle style = styleOf(grid, current ? grid.GetCell(current->column, current->row) : CV3TableCell());
    // New texts take over the font, its character set and the size from the cell, and keep their
    // other properties.
    CV3TextStyle next = document.GetNewTextStyle();
    next.fontName = style.fontName;
    next.font.charset = style.font.charset;
    next.size = style.size;
    document.SetNewTextStyle(next);
}

// ---- keys -----------------------------------------------------------------------------------------------------------

bool V3TableEditor::Key(WPARAM key, bool, bool) {
    if (!selection.HasCells()) return false;
    const Place at = current.value_or(Place());
    // Arrows and Delete belong to the text only if writing began with the old text or F2 was
    // pressed. Otherwise arrows go to the next cell, which stores the text.
    const bool isForText = isWriting && ownsArrows;
    const auto step = [&](bool isThere, size_t column, size_t row) {
        // At the border, the step before the first column wraps around to a huge number, but it
        // isn't used then. The key still counts as handled.
        if (isThere && !isForText) goTo({column, row});
        return !isForText;
    };
    switch (key) {
    case VK_LEFT: return step(at.column > 0, at.column - 1, at.row);
    case VK_UP: return step(at.row > 0, at.column, at.row - 1);
    case VK_RIGHT: return step(at.column + 1 < selection.GetSize().column, at.column + 1, at.row);
    case VK_DOWN: return step(at.row + 1 < selection.GetSize().row, at.column, at.row + 1);
    // Goes down one row, which also stores the text; in the last row it is only stored.
    case VK_RETURN:
        if (!current)
            write(Begin::empty);
        else if (at.row + 1 < selection.GetSize().row)
            goTo({at.column, at.row + 1});
        else
            store();
        return true;
    case VK_DELETE:
        if (isForText) return false;
        // Closes the field first, so that its text can't return after the cells are cleared.
        store();
        clearTexts();
        return true;
    // This is F2. Pressed while writing, it hands the arrows over to the text.
    case VK_F1 + 1:
        if (!isWriting) write(Begin::withText);
        ownsArrows = true;
        return true;
    case VK_ESCAPE:
        if (!isWriting) return false;
        // Hides the field without storing, so what was typed is dropped.
        hideField();
        return true;
    default: return false;
    }
}

void V3TableEditor::Letter(char32_t letter) {
    // Of the control letters, only Backspace passes.
    if (isWriting || !selection.HasCells() || (letter < ' ' && letter != VK_BACK)) return;
    // Begins with an empty field, so the typed letter replaces the old text instead of being added
    // to it.
    write(Begin::empty);
    field->Type(letter);
}

bool V3TableEditor::Run(V3EditCommand command) {
    switch (command) {
    case V3EditCommand::cut: Cut(); break;
    case V3EditCommand::copy: Copy(); break;
    case V3EditCommand::paste: Paste(); break;
    case V3EditCommand::remove: clearTexts(); break;
    case V3EditCommand::selectAll:
        if (isWriting)
            field->SelectAll();
        else if (selection.HasCells())
            select({Area::everything, {}}, {});
        document.ShowMarks();
        break;
    }
    return true;
}

std::string V3TableEditor::textIn(Place at) const {
    const CV3TableGrid& grid = findTable()->GetGrid();
    const CV3TableCell& cell = grid.GetCell(at.column, at.row);
    // Cells hold bytes in the character set of their style, so the style is needed to read them.
    // The table must exist and have the cell.
    return styleOf(grid, cell).ToLetters(cell.text);
}

// ---- writing --------------------------------------------------------------------------------------------------------

void V3TableEditor::write(Begin begin) {
    const Place at = current.value_or(Place());
    // Stores an older text and scrolls the cell into view. Both must happen before the field gets
    // its place and isWriting is set.
    goTo(at);
    // The field is made once and used again for later cells, since hideField() only hides it.
    if (!field)
        field = std::make_unique<V3CellField>(
            view.GetWindow(), [this](WPARAM key) { return Key(key, false, false); },
            [this](const std::string& text) { return canKeep(text); }, [this] { Paste(); });
    const CV3Table& table = *findTable();
    isWriting = true;
    ownsArrows = begin == Begin::withText;
    field->Show(lookOf(table, at), ownsArrows ? textIn(at) : "");
}

void V3TableEditor::hideField() {
    if (std::exchange(isWriting, false)) field->Hide();
}

void V3TableEditor::store() {
    if (!isWriting) return;
    const std::string text = field->GetText();
    // The field is read and closed before the grid changes, so OnChanged() finds no open field
    // meanwhile.
    hideField();
    const CV3Table* table = findTable();
    // A text that is the same as before makes no undo step.
    if (table && textIn(*current) != text) change([&](CV3TableGrid& grid) { setText(grid, *current, text); });
}

V3CellField::Look V3TableEditor::lookOf(const CV3Table& table, Place at) const {
    constexpr int32_t aroundText = 529; // margin in document units
    constexpr int smallest = 9;         // pixels; smaller letters can't be read
    const CV3TableGrid& grid = table.GetGrid();
    const CV3TableCell& cell = grid.GetCell(at.column, at.row);
    const CV3TextStyle style = styleOf(grid, cell);
    const CV3Mapper& mapper = view.GetMapper();
    const V3TablePlaces places(table, mapper);
    V3CellField::Look look{.cell = places.GetCell(at)};
    // The first end is the right edge of the cell itself; those of the columns to its right
    // follow.
    for (Place end = at; end.column < grid.columns.size(); ++end.column)
        look.ends.push_back(places.GetCell(end).right);
    const int em = mapper.FromUnitsToDeviceY(double(style.size), &CV3Unit::Of(CV3Unit::points));
    // A negative height asks Windows for the height of the letters without the extra space above
    // them.
    look.font = style.GetFont(-std::max(em, px(smallest)));
    look.font.lfWeight = style.IsBold() ? 700 : 400;
    look.color = style.color.GetRGB();
    if (cell.background) look.ground = cell.background->GetRGB();
    look.margin = mapper.DocToDeviceLengthX(aroundText);
    // Divided as a floating-point number, so that 1 gives 0.5 instead of 0.
    look.roomAbove = int(cell.vertical) / 2.0;
    return look;
}

bool V3TableEditor::canKeep(const std::string& text) const {
    const CV3Table* table = findTable();
    if (!table || !current) return false;
    const CV3TableGrid& grid = table->GetGrid();
    // ToBytes() may change the character set of the style, so it works on a copy here and the
    // table stays as it is.
    CV3TextStyle style = styleOf(grid, grid.GetCell(current->column, current->row));
    return style.ToBytes(text).has_value();
}

void V3TableEditor::setText(CV3TableGrid& grid, Place at, std::string letters) const {
    CV3TableCell& cell = grid.GetCell(at.column, at.row);
    CV3TextStyle style = styleOf(grid, cell);
    const uint8_t charset = style.font.charset;
    letters = inOneLine(std::move(letters));
    const std::optional<std::string> bytes = style.ToBytes(letters);
    cell.text = bytes ? *bytes : fromUtf8(letters, style.GetCodePage());
    // The bytes are now in another character set. Without a style that names it, textIn() would
    // read them as wrong letters.
    if (style.font.charset != charset) cell.style = findTable()->ShareStyle(style);
}

bool V3TableEditor::EmptyField() {
    if (!isWriting) return false;
    // Empties only the field; the cell keeps its text until store() runs.
    field->SelectAll();
    field->RemoveSelected();
    return true;
}

void V3TableEditor::clearTexts() {
    const std::vector<Place> cells = selection.GetCells();
    if (cells.empty()) return;
    // Only the texts go; styles and backgrounds stay.
    change([&](CV3TableGrid& grid) {
        for (const Place cell : cells)
            grid.GetCell(cell.column, cell.row).text.clear();
    });
}

bool V3TableEditor::Restyle(const std::function<void(CV3TextStyle& style)>& apply) {
    const std::vector<Place> cells = selection.GetCells();
    if (cells.empty()) return false;
    change([&](CV3TableGrid& grid) {
        // Cells that shared a style share the new one too: for 10 cells with 2 styles, the
        // function is applied twice.
        std::map<uint32_t, CV3TextStyleUse> changed; // by the handles of the old styles
        for (const Place at : cells) {
            CV3TableCell& cell = grid.GetCell(at.column, at.row);
            CV3TextStyleUse& use = changed[cell.style.GetHandle()];
            // An entry without a handle has just been added by the lookup, so its style is still
            // to be made.
            if (!use.GetHandle()) {
                CV3TextStyle style = styleOf(grid, cell);
                apply(style);
                use = findTable()->ShareStyle(style);
            }
            // Replaced last, as the old handle was the key for the lookup.
            cell.style = use;
        }
    });
    return true;
}
