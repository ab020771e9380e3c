// Which cells of a table are selected: the range of the last click or drag, and what Ctrl kept of those before it.
#pragma once

#include <cstddef>
#include <optional>
#include <vector>

struct V3CellPlace { // from 0
    size_t column = 0, row = 0;
    bool operator==(const V3CellPlace&) const = default;
};

class V3TableSelection {
public:
    explicit V3TableSelection(V3CellPlace size = {}) // how many columns and rows there are
        : size(size)
        , kept(size.column * size.row) {}
    V3CellPlace GetSize() const { return size; }
    bool HasCells() const { return !kept.empty(); } // selected or not

    void SelectRange(V3CellPlace from, V3CellPlace to); // two opposite corners; the range before is no longer selected
    void KeepRange();                                   // the next one doesn't take its place
    void Keep(V3CellPlace cell);
    void Clear();

    bool Has(V3CellPlace cell) const;
    bool HasColumn(size_t column) const; // with all its cells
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
