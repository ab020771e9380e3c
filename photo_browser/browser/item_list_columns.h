// The columns of an item list: which ones are shown, how wide and in which order. The list control counts only those
// that are shown; here every column keeps its number.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "platform/classes/list_ctrl.h"

enum ListColumn : int { // stored in this order
    ColumnName,
    ColumnSize,
    ColumnExtension,
    ColumnType,
    ColumnChanged,
    ColumnPixels,
    ColumnMemory, // what a picture takes when it is open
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
    int GetIndex(int column) const;   // in the list; -1: hidden
    int GetColumnAt(int index) const; // -1: none
    static std::string GetCaption(int column);

    void Show(int column);
    void Hide(int column); // never the name
    void Capture();        // notes widths and order as the user has them; only while the captions can be seen

    void Save(const std::string& section) const;
    void Load(const std::string& section);
    void Reset();

private:
    std::vector<int> fromLeft() const;
    bool arrange(std::vector<int> columns); // false: these aren't the shown ones

    CListCtrl& list;
    CHeaderCtrl& header;
    std::array<bool, ListColumnCount> shown{};
    std::array<int, ListColumnCount> widths, order; // order: the column at each place from the left, then -1
};
