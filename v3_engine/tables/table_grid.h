// The columns, rows and cells of a table. It is a value: whoever changes one changes a copy, and gives it to the table.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "v3_engine/document/text_style.h"

class CV3Archive;

struct CV3Border {
    int32_t style = 0;                     // 0 shows none, others are styles of outlines, one higher
    int32_t width = 0;                     // document units
    std::shared_ptr<const CV3Color> color; // null: there is no border

    bool operator==(const CV3Border&) const = default;
    void Exchange(CV3Archive& archive, uint32_t version);
};

struct CV3TableCell {
    enum class Alignment { start, center, end }; // left or top, and so on

    // The other two borders belong to the neighbours.
    CV3Border right, bottom;
    std::shared_ptr<const CV3Color> background;
    Alignment horizontal = Alignment::start, vertical = Alignment::start;
    std::string text;      // bytes in the code page of its style
    CV3TextStyleUse style; // none: the table's
};

struct CV3TableLine { // a column or row
    int32_t size = 0; // document units
    CV3Border edge;   // the table's border above the column, or beside the row
    bool isHidden = false;
};

class CV3TableGrid {
public:
    CV3TableGrid() = default; // without cells
    CV3TableGrid(size_t columns, size_t rows, SIZE size);

    std::vector<CV3TableLine> columns, rows;
    CV3TextStyleUse style;  // of cells without their own
    bool showsLines = true; // grey ones between the cells, and the table's own look

    bool IsEmpty() const { return cells.empty(); }
    SIZE GetSize() const;
    RECT GetCellRect(size_t column, size_t row) const; // from the upper left corner
    // Places count from 0 and must lie inside.
    const CV3TableCell& GetCell(size_t column, size_t row) const { return cells[row * columns.size() + column]; }
    CV3TableCell& GetCell(size_t column, size_t row) { return cells[row * columns.size() + column]; }
    const CV3TextStyle* GetTextStyle(const CV3TableCell& cell) const;

    enum class Side { left, top, right, bottom };
    CV3Border& BorderOf(size_t column, size_t row, Side side);
    const CV3Border& BorderOf(size_t column, size_t row, Side side) const {
        return const_cast<CV3TableGrid*>(this)->BorderOf(column, row, side);
    }
    // Between neighbours that are both chosen.
    void SetInnerBorders(const std::function<bool(size_t column, size_t row)>& isChosen, const CV3Border& border);
    // The widest ones around the table.
    RECT GetOuterBorders() const;

    // Before the column or row of that number, or behind the last.
    void InsertColumn(size_t at, int32_t width);
    void InsertRow(size_t at, int32_t height);
    // Takes the borders around its cells along. False: the last one stays.
    bool RemoveColumn(size_t at);
    bool RemoveRow(size_t at);

    // A column that gets too narrow is hidden and keeps its width; rows have a lowest height.
    void SetColumnWidth(size_t column, int32_t width);
    void SetRowHeight(size_t row, int32_t height);
    // All columns and rows grow by the same.
    void Grow(SIZE by);

    void Exchange(CV3Archive& archive, uint32_t version, const std::shared_ptr<CV3TextStyles>& styles);
    void MoveStyles(const std::shared_ptr<CV3TextStyles>& to);

    static std::string ColumnLabel(size_t number); // A to W, then AA

private:
    void clearBorders(size_t column, size_t row);

    std::vector<CV3TableCell> cells; // row by row
};
