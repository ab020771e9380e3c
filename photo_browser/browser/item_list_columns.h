// The columns of an item list: their visibility, width and order. The list control has indices for visible columns
// only; here each column has a fixed number.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "platform/classes/list_ctrl.h"

enum ListColumn : int { // also the order in the settings
    ColumnName,
    ColumnSize,
    ColumnExtension,
    ColumnType,
    ColumnChanged,
    ColumnPixels,
    ColumnMemory, // memory of the opened picture
    ColumnTaken,
    ColumnFlash,
    ColumnExposure,
    ColumnAperture,
    ColumnFocalLength,
    ColumnIso,
    ColumnFolder,
    ColumnAuthor,
    ColumnTitle,
    ColumnKeywords,
    ColumnDescription,
    ListColumnCount
};

class ItemListColumns {
public:
    ItemListColumns(CListCtrl& list, CHeaderCtrl& header);

    bool IsShown(int column) const { return shown[size_t(column)]; }
    int GetIndex(int column) const;   // index in the list control; -1 if it is hidden
    int GetColumnAt(int index) const; // -1 if there is none
    static std::string GetCaption(int column);

    void Show(int column);
    void Hide(int column); // ignored for the name
    void Capture();        // reads the user's widths and order from the control; only while the header is visible

    void Save(const std::string& section) const;
    void Load(const std::string& section);
    void Reset();

private:
    std::vector<int> fromLeft() const;
    bool arrange(std::vector<int> columns); // returns false if these aren't the visible columns

    CListCtrl& list;
    CHeaderCtrl& header;
    std::array<bool, ListColumnCount> shown{};
    std::array<int, ListColumnCount> widths, order; // `order`: the columns from left to right, followed by -1
};
