// A table as plain values. A tool changes a copy and then writes it to the object. It has no references to its styles;
// only the object has.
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
    // Rows follow each other from the first to the fourth corner, columns from the first to the second.
    enum Axis { ofRows, ofColumns };

    static std::optional<EditedTable> read(tagVNXTRANSPORTHEADER& record);
    RecordBlock record() const; // the receiver must keep the table's own styles

    ObjectFrame corners;
    std::vector<Line> lines[2]; // by Axis

    int count(Axis axis) const { return int(lines[axis].size()); }
    int rows() const { return count(ofRows); }
    int columns() const { return count(ofColumns); }
    bool has(CellPlace at) const { return at.row >= 0 && at.column >= 0 && at.row < rows() && at.column < columns(); }
    Cell& at(CellPlace place) { return cells[size_t(place.row) * lines[ofColumns].size() + size_t(place.column)]; }
    const Cell& at(CellPlace place) const { return const_cast<EditedTable*>(this)->at(place); }
    // The pen of a border. Left and top borders belong to the neighbour, or at the edge of the table to its lines.
    int32_t& border(CellPlace place, Border side);
    int32_t border(CellPlace place, Border side) const { return const_cast<EditedTable*>(this)->border(place, side); }

    EditedTable part(CellPlace first, CellPlace last) const; // including all borders of these cells
    std::vector<int32_t> styles() const; // a style that is used several times is listed several times

    // Sizes are in document units. resize() also changes the size of the table. It returns false and changes nothing if
    // the table would become too small.
    std::vector<double> sizes(Axis axis) const;
    bool resize(Axis axis, const std::vector<double>& sizes);
    std::vector<double> edges(Axis axis) const; // positions from 0 to 1, including the end of the table

    // The new rows or columns get the average size of the others.
    bool insert(Axis axis, int before, int count, int32_t pen);
    bool remove(Axis axis, const std::vector<bool>& which); // returns false if none or all are to be removed

    bool operator==(const EditedTable& other) const;

private:
    std::vector<Cell> cells;
};
