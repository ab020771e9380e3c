// A table as values that a tool changes before it writes them into the object, which alone keeps uses of its styles.
#pragma once

#include <optional>
#include <vector>

#include "drawing/document/object_records.h"
#include "drawing/document/text_and_table_data.h"

struct CellPlace {
    int row = 0, column = 0;
    bool operator==(const CellPlace&) const = default;
};

class EditedTable {
public:
    using Cell = tagTABLEDATA::Cell;
    using Line = tagTABLEDATA::Line;
    enum class Border { left, top, right, bottom };
    // Rows lie below each other, from the first corner to the fourth; columns from the first to the second.
    enum Axis { ofRows, ofColumns };

    static std::optional<EditedTable> read(tagVNXTRANSPORTHEADER& record);
    RecordBlock record() const; // whoever loads it keeps the styles of the table itself

    ObjectFrame corners;
    std::vector<Line> lines[2]; // by their axis

    int count(Axis axis) const { return int(lines[axis].size()); }
    int rows() const { return count(ofRows); }
    int columns() const { return count(ofColumns); }
    bool has(CellPlace at) const { return at.row >= 0 && at.column >= 0 && at.row < rows() && at.column < columns(); }
    Cell& at(CellPlace place) { return cells[size_t(place.row) * lines[ofColumns].size() + size_t(place.column)]; }
    const Cell& at(CellPlace place) const { return const_cast<EditedTable*>(this)->at(place); }
    // The pen of a cell's border, which belongs to a neighbour or to the table's lines on two sides.
    int32_t& border(CellPlace place, Border side);
    int32_t border(CellPlace place, Border side) const { return const_cast<EditedTable*>(this)->border(place, side); }

    EditedTable part(CellPlace first, CellPlace last) const; // with all borders of these cells
    std::vector<int32_t> styles() const;                     // each as often as it is used

    // In document units. The table becomes as large as its rows or columns are together. False, and nothing changed:
    // nothing would be left of it.
    std::vector<double> sizes(Axis axis) const;
    bool resize(Axis axis, const std::vector<double>& sizes);
    std::vector<double> edges(Axis axis) const; // where they begin, as parts of the table; the last one is its end

    // New ones are as large as the others are on average.
    bool insert(Axis axis, int before, int count, int32_t pen);
    bool remove(Axis axis, const std::vector<bool>& which); // false: none or all of them

    bool operator==(const EditedTable& other) const;

private:
    std::vector<Cell> cells;
};
