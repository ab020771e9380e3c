// The selected cells of a table: the range of the last click or drag, and earlier ranges that were kept with Ctrl.
#pragma once

#include <cstddef>
#include <optional>
#include <vector>

struct V3CellPlace { // counted from 0
    size_t column = 0, row = 0;
    bool operator==(const V3CellPlace&) const = default;
};

class V3TableSelection {
public:
    explicit V3TableSelection(V3CellPlace size = {}) // size: number of columns and rows
        : size(size)
        , kept(size.column * size.row) {}
    V3CellPlace GetSize() const { return size; }
    bool HasCells() const { return !kept.empty(); } // true unless the table is empty, whatever is selected

    void SelectRange(V3CellPlace from, V3CellPlace to); // from, to: opposite corners; replaces the previous range
    void KeepRange();                                   // the next SelectRange() adds to the present range
    void Keep(V3CellPlace cell);
    void Clear();

    bool Has(V3CellPlace cell) const;
    bool HasColumn(size_t column) const; // true if all its cells are selected
    bool HasRow(size_t row) const;
    std::vector<V3CellPlace> GetCells() const; // row by row

private:
    struct Range {
        V3CellPlace first, last;
    };
    V3CellPlace size;
    std::vector<bool> kept;
    std::optional<Range> range;
};
