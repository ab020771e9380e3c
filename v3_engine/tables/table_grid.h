// The columns, rows and cells of a table. This is a value type: to change a table, change a copy of its grid and pass
// it to CV3Table::SetGrid().
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "v3_engine/document/text_style.h"

class CV3Archive;

struct CV3Border {
    int32_t style = 0;                     // 0: invisible; other values are CV3Pen::style + 1
    int32_t width = 0;                     // document units
    std::shared_ptr<const CV3Color> color; // null if there is no border

    bool operator==(const CV3Border&) const = default;
    void Exchange(CV3Archive& archive, uint32_t version);
};

struct CV3TableCell {
    enum class Alignment { start, center, end }; // start: left or top; end: right or bottom

    // The left and top borders are stored in the neighbouring cells.
    CV3Border right, bottom;
    std::shared_ptr<const CV3Color> background;
    Alignment horizontal = Alignment::start, vertical = Alignment::start;
    std::string text;      // bytes in the code page of its style
    CV3TextStyleUse style; // without a handle: the style of the table
};

struct CV3TableLine { // a column or row
    int32_t size = 0; // document units
    CV3Border edge;   // the outer border of the table: above the column, or left of the row
    bool isHidden = false;
};

class CV3TableGrid {
public:
    CV3TableGrid() = default; // has no cells
    CV3TableGrid(size_t columns, size_t rows, SIZE size);

    std::vector<CV3TableLine> columns, rows;
    CV3TextStyleUse style;  // for cells without a style of their own
    bool showsLines = true; // shows grey lines between the cells, and the fill, outline and shadow of the table
    static CV3Color LineColor() { return CV3Color(RGB(128, 128, 128)); }

    bool IsEmpty() const { return cells.empty(); }
    SIZE GetSize() const;
    RECT GetCellRect(size_t column, size_t row) const; // relative to the upper left corner of the table
    // Columns and rows count from 0. The cell must exist.
    const CV3TableCell& GetCell(size_t column, size_t row) const { return cells[row * columns.size() + column]; }
    CV3TableCell& GetCell(size_t column, size_t row) { return cells[row * columns.size() + column]; }
    const CV3TextStyle* GetTextStyle(const CV3TableCell& cell) const;

    enum class Side { left, top, right, bottom };
    CV3Border& BorderOf(size_t column, size_t row, Side side);
    const CV3Border& BorderOf(size_t column, size_t row, Side side) const {
        return const_cast<CV3TableGrid*>(this)->BorderOf(column, row, side);
    }
    // Sets the borders between neighbouring cells if both are chosen.
    void SetInnerBorders(const std::function<bool(size_t column, size_t row)>& isChosen, const CV3Border& border);
    // The width of the widest outer border on each side.
    RECT GetOuterBorders() const;

    // Inserts it before the column or row with this index; the number of columns or rows appends it.
    void InsertColumn(size_t at, int32_t width);
    void InsertRow(size_t at, int32_t height);
    // Also removes the borders around its cells. Returns false for the only column or row.
    bool RemoveColumn(size_t at);
    bool RemoveRow(size_t at);

    // A column that would be too narrow is hidden instead, and keeps its width. Rows have a minimum height.
    void SetColumnWidth(size_t column, int32_t width);
    void SetRowHeight(size_t row, int32_t height);
    // Adds an equal part to all columns and rows.
    void Grow(SIZE by);

    void Exchange(CV3Archive& archive, uint32_t version, const std::shared_ptr<CV3TextStyles>& styles);
    void MoveStyles(const std::shared_ptr<CV3TextStyles>& to);

    static std::string ColumnLabel(size_t number); // A to W, then AA and so on

private:
    void clearBorders(size_t column, size_t row);

    std::vector<CV3TableCell> cells; // row by row
};
