// Tables: cells that have a background, a text and borders.
#include <cmath>
#include <cstring>
#include <set>

#include "drawing/document/document_settings.h"
#include "drawing/document/object_data.h"
#include "drawing/geometry/boolean.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/composed_shape.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/objects/table_geometry.h"
#include "drawing/objects/text_layout.h"
#include "drawing/objects/text_placement.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/class_table.h"
#include "platform/geometry/plane.h"

namespace {
using Cell = tagTABLEDATA::Cell;
using Line = tagTABLEDATA::Line;
constexpr int32_t none = IVnxStyleList::noStyle;
// The limit for lines is checked before the product of rows and columns is formed: 4096 * 4096
// still fits into 32 bits.
constexpr uint32_t mostLines = 4096, mostCells = 1 << 16;
const ShapeClass tableClass = {CLSID_VnxTable, classIds::object(0x1BE7FFE0), ObjectKind::table, recordTable};

// The comparison is negated so that NaN fails as well. Single sizes may be 0, which is a collapsed
// row or column, but not the sum of them.
bool hasSoundSizes(const Line* lines, uint32_t count) {
    double sum = 0;
    for (uint32_t i = 0; i < count; ++i) {
        if (!(lines[i].size >= 0 && lines[i].size <= 1e6f)) return false;
        sum += lines[i].size;
    }
    return sum > 0;
}

class CTableObject final : public CComposedShape {
public:
    CTableObject()
        : CComposedShape(tableClass) {}
    // Includes the borders of cells, which may be wider than the outer ones.
    HRESULT GetBounds(RECT* bounds, int extent) override {
        const HRESULT result = CComposedShape::GetBounds(bounds, extent);
        if (result != S_OK || extent < withPen) return result;
        // Half of the widest pen, rounded up: a width of 5 reaches 3 units beyond the edge.
        const int reach = widestPen / 2 + widestPen % 2;
        const POINT first = moved({bounds->left, bounds->top}, {-reach, -reach});
        const POINT last = moved({bounds->right, bounds->bottom}, {reach, reach});
        *bounds = {first.x, first.y, last.x, last.y};
        return S_OK;
    }

private:
    void forgetMade() override { made.forget(); }
    // Gives back the uses that readBody() added. Without a loaded record the table is null, and
    // nothing is released.
    ~CTableObject() override { tableReleaseStyles(styles.get(), table()); }

    // Null until a record has been loaded. The cell and line accessors below don't check this, nor
    // the range of their numbers.
    tagTABLEDATA* table() const {
        return block.empty() ? nullptr : reinterpret_cast<tagTABLEDATA*>(const_cast<uint32_t*>(block.data()));
    }
    const Cell& cell(uint32_t row, uint32_t column) const {
        // Cells are stored row by row: with 3 columns, row 1 and column 1 give index 4.
        return itemsAt<Cell>(table(), table()->firstCell)[size_t(row) * table()->columns + column];
    }
    // Numbers below the row count are rows, and columns follow from there.
    const Line& line(uint32_t number) const { return itemsAt<Line>(table(), table()->firstLine)[number]; }

    uint32_t bodySize() const override { return table() ? table()->size : 0; }
    void writeBody(RecordWriter& record) const override {
        record.putBytes(bodyStart, block.data(), bodySize());
        record.header()->type |= recordInnerStyles;
    }
    // Works on a copy and changes the object only after the last check, so a refused record leaves
    // the loaded table and its style uses as they were.
    HRESULT readBody(const tagVNXTRANSPORTHEADER& record, uint32_t end) override {
        tagTABLEDATA head;
        // The size in the head must cover the head itself and must not go beyond the end of the
        // body, because it decides how much is copied below.
        if (!readRecord(record, bodyStart, head) || head.size < sizeof head || head.size > end - bodyStart)
            return E_INVALIDARG;
        // Rounded up to whole words. A size of 70 gives 18 words, and the bytes after the copied
        // ones are 0.
        std::vector<uint32_t> read((size_t(head.size) + 3) / 4);
        std::memcpy(read.data(), reinterpret_cast<const char*>(&record) + bodyStart, head.size);
        tagTABLEDATA* data = tableValidatePtr(read.data(), head.size);
        if (!data || data->rows == 0 || data->columns == 0) return E_INVALIDARG;
        if (data->rows > mostLines || data->columns > mostLines || data->rows * data->columns > mostCells)
            return E_INVALIDARG;
        const auto* lines = itemsAt<Line>(data, data->firstLine);
        if (!hasSoundSizes(lines, data->rows) || !hasSoundSizes(lines + data->rows, data->columns)) return E_INVALIDARG;
        // Ids that couldn't be added must not stay in the table, since the later release would
        // then take away a use that this object doesn't own.
        forEachStyle(*data, [&](int32_t& id) { // styles that don't exist in the document are replaced by none
            if (id != none && FAILED(styles->AddStyleRef(id))) id = none;
            return true;
        });
        // The old table is released after the new one has added its uses. In the other order, a
        // style that both tables use could be deleted in between.
        tableReleaseStyles(styles.get(), table());
        // Rounded up, so that the references that follow it in the object's record are aligned.
        data->size = uint32_t(read.size() * sizeof(uint32_t));
        block = std::move(read);
        widestPen = 0;
        // Many cells share a pen, so the width of an id is looked up just once.
        std::set<int32_t> pens;
        forEachStyle(*table(), [&](int32_t id) {
            if (pens.insert(id).second) widestPen = std::max(widestPen, widthOf(id));
            return true;
        });
        return S_OK;
    }

    void getArea(Outline& area) const override { setArea(area, {frame[0], frame[1], frame[2], frame[3]}); }
    bool hasGround() const override { return CShape::isFilled(); }
    // The pieces are composed on demand and kept in `made`, which is mutable because this method
    // is const. forgetMade() discards them.
    Pieces pieces() const override {
        return made.get([&] { return std::make_shared<const std::vector<ShapePiece>>(compose()); });
    }

    // ---- painting ---------------------------------------------------------------------------------------------------

    std::vector<ShapePiece> compose() const {
        // The order of the pieces is the order of painting: the table's ground, the fills of
        // cells, texts, then borders. Going through the cells once per layer keeps the fill of a
        // cell from covering the text or border of its neighbour.
        std::vector<ShapePiece> all;
        if (!table()) return all;
        addArea(all, frame.data(), ids[fillRole - 1]);
        const auto eachCell = [&](auto use) {
            POINT corners[4];
            for (int row = 0; row < int(table()->rows); ++row)
                for (int column = 0; column < int(table()->columns); ++column) {
                    // The mapper matters only for the selection bars, so none is needed for cells.
                    GetTableRect(nullptr, table(), frame.data(), row, column, row, column, tableCells, corners);
                    use(uint32_t(row), uint32_t(column), corners);
                }
        };
        eachCell([&](uint32_t row, uint32_t column, const POINT* corners) {
            addArea(all, corners, cell(row, column).styles[Cell::fill]);
        });
        double down = 0, along = 0;
        // The margins depend on the smallest row and column, not on a single cell, so they are the
        // same for the whole table.
        GetEditCorect(table(), frame.data(), &down, &along);
        eachCell([&](uint32_t row, uint32_t column, const POINT* corners) {
            addText(all, row, column, corners, down, along);
        });
        // A cell adds its right and bottom border, and only the first column and row add the left
        // and top ones. So a border between two cells is drawn once; 2 rows and 3 columns give at
        // most 12 + 2 + 3 = 17 lines.
        eachCell([&](uint32_t row, uint32_t column, const POINT* corners) {
            addLine(all, corners[1], corners[2], rightPen(row, column));
            addLine(all, corners[2], corners[3], bottomPen(row, column));
            if (column == 0) addLine(all, corners[3], corners[0], leftPen(row, 0));
            if (row == 0) addLine(all, corners[0], corners[1], topPen(0, column));
        });
        return all;
    }

    int32_t rightPen(uint32_t row, uint32_t column) const { return cell(row, column).styles[Cell::rightPen]; }
    int32_t bottomPen(uint32_t row, uint32_t column) const { return cell(row, column).styles[Cell::bottomPen]; }
    // A cell stores no left pen of its own: it is the right pen of its neighbour or, in the first
    // column, the style of the row.
    int32_t leftPen(uint32_t row, uint32_t column) const {
        return column > 0 ? rightPen(row, column - 1) : line(row).style;
    }
    // Likewise the bottom pen of the cell above or, in the first row, the style of the column.
    int32_t topPen(uint32_t row, uint32_t column) const {
        return row > 0 ? bottomPen(row - 1, column) : line(table()->rows + column).style;
    }
    int32_t widthOf(int32_t pen) const {
        const PenPack pack(styles.get(), pen);
        return pack.get() ? pack.get()->pen->width : 0;
    }

    static void addArea(std::vector<ShapePiece>& all, const POINT* corners, int32_t fill) {
        if (fill == none) return;
        Outline area;
        setArea(area, {corners[0], corners[1], corners[2], corners[3]});
        all.push_back({std::move(area.made), fill, none});
    }
    static void addLine(std::vector<ShapePiece>& all, POINT from, POINT to, int32_t pen) {
        // In a collapsed row or column both ends of a border may coincide, and then there is
        // nothing to draw.
        if (pen == none || from == to) return;
        Path path;
        path.add(from, nodeLine);
        path.add(to, nodeEnd);
        all.push_back({toOutline(path), none, pen});
    }

    void addText(std::vector<ShapePiece>& all, uint32_t row, uint32_t column, const POINT* corners, double down,
                 double along) const {
        const int32_t text = cell(row, column).styles[Cell::text];
        if (text == none) return;
        // Neighbours supply the left and top widths, so the text also keeps clear of borders that
        // are stored in other cells.
        const TableBorders borders = {widthOf(leftPen(row, column)), widthOf(topPen(row, column)),
                                      widthOf(rightPen(row, column)), widthOf(bottomPen(row, column))};
        POINT inner[4];
        GetEditRECT(corners, &borders, down, along, inner);
        // Measured along the sides, because the table may be rotated.
        const double width = std::hypot(inner[1].x - inner[0].x, inner[1].y - inner[0].y);
        const double height = std::hypot(inner[3].x - inner[0].x, inner[3].y - inner[0].y);
        if (width < 1 || height < 1) return; // the row or column is collapsed
        // Other bits of the stored flags don't reach the layout.
        const uint32_t flags = cell(row, column).flags & TextPlace::cellMask;
        TextPlace place = {TextPlace::inFrame | TextPlace::cut | flags, width, height, nullptr, {}};
        // Three corners are enough for the matrix: the origin and the ends of the two sides that
        // start there.
        const tagTEXTPLACEMENT frame = {place.flags, nullptr, inner[0], inner[1], inner[3], 0, 0};
        textPrepareFrameMatrix(&frame, &place.toDocument);
        TextLayout layout = setText(styles.get(), readText(styles.get(), text), place);
        // An unbroken text may be wider than its cell. It is cut at the edge of the cell, not at
        // the margins, so it may extend over them.
        if (flags & TextPlace::unbroken) clip(layout, corners);
        std::ranges::move(layout.pieces, std::back_inserter(all));
    }

    // Cuts the letters of a text that is larger than its cell.
    static void clip(TextLayout& text, const POINT* corners) {
        const auto isInside = [&](POINT point) { return IsPointInPolygon(corners, 4, &point) != 0; };
        // Saves the intersections in the usual case that the text fits.
        if (std::ranges::all_of(text.area, isInside)) return;
        Outline cell;
        setArea(cell, {corners[0], corners[1], corners[2], corners[3]});
        // A piece that has no part inside of the cell is dropped; the others keep their fill and
        // pen.
        std::vector<ShapePiece> inside;
        for (const ShapePiece& piece : text.pieces)
            if (OutlineHolder part(MegaPPLineBoolean(piece.outline.get(), cell.get(), opIntersect)); part)
                inside.push_back({std::move(part), piece.fill, piece.pen});
        text.pieces = std::move(inside);
    }

    int32_t widestPen = 0;       // width of the widest pen
    std::vector<uint32_t> block; // a tagTABLEDATA; empty before a record is loaded
    mutable Made<std::vector<ShapePiece>> made;
};

const LibraryClasses classes{{CLSID_VnxTable, makeComponent<CTableObject>}};
} // namespace
