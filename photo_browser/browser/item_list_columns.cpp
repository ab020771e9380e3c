/*
 * Keeps the visibility, width and order of the list's columns under fixed column numbers and
 * translates these into the indices of the list control and its header, which shift whenever a
 * column is inserted or deleted. Loading reads the widths first, since showing a column uses them,
 * then inserts the columns and arranges them last. Saving writes what is in memory, so the user's
 * changes in the control must be captured before it.
 */
#include "photo_browser/browser/item_list_columns.h"

#include <algorithm>

#include "KPX5Res_columns_ids.h"
#include "KPX5Res_picture_texts_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/stored_lengths.h"
#include "platform/base/locale.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"

namespace {
namespace ids = KPX5Res_ids;
// Upper limit for a width read from the settings; the lower one is 0.
constexpr int widest = 1000;

struct ColumnKind {
    const char* key; // name in the settings
    int width;
    int format;
    UINT caption;
    bool isUsual;
    const char* text = ""; // a typical text, which determines the initial width
};
// The rows must have the order of ListColumn, because kindOf() finds them by number. The compiler
// accepts too few rows and would fill up the end with null keys.
constexpr std::array<ColumnKind, ListColumnCount> kinds{{
    {"BrwCol_Name", 160, LVCFMT_LEFT, ids::NameColumn, true},
    {"BrwCol_FileSize", 55, LVCFMT_RIGHT, ids::SizeColumn, true, "999 bytes"},
    {"BrwCol_Ext", 60, LVCFMT_LEFT, ids::ExtensionColumn, true},
    {"BrwCol_Type", 80, LVCFMT_LEFT, ids::TypeColumn, false, "Plain text document"},
    {"BrwCol_Modified", 100, LVCFMT_LEFT, ids::ChangedColumn, true},
    {"BrwCol_Dimensions", 100, LVCFMT_LEFT, ids::PixelsColumn, true, "10000 x 8000 x 24"},
    {"BrwCol_ImageSize", 70, LVCFMT_RIGHT, ids::MemoryColumn, false, "999 bytes"},
    {"BrwCol_DC_TimeDate", 115, LVCFMT_LEFT, ids::TakenColumn, false},
    {"BrwCol_DC_Flash", 40, LVCFMT_LEFT, ids::FlashColumn, false},
    {"BrwCol_DC_ExposureTime", 85, LVCFMT_RIGHT, ids::ExposureColumn, false, "1/8000 s"},
    {"BrwCol_DC_FNumber", 60, LVCFMT_RIGHT, ids::ApertureColumn, false},
    {"BrwCol_DC_FocalLength", 80, LVCFMT_RIGHT, ids::FocalLengthColumn, false, "200.00 mm"},
    {"BrwCol_DC_ISO", 30, LVCFMT_RIGHT, ids::IsoColumn, false, "12800"},
    {"BrwCol_Path", 200, LVCFMT_LEFT, ids::FolderColumn, true},
    {"BrwCol_Author", 100, LVCFMT_LEFT, ids::AuthorColumn, false},
    {"BrwCol_Title", 150, LVCFMT_LEFT, ids::TitleColumn, false},
    {"BrwCol_Keywords", 100, LVCFMT_LEFT, ids::KeywordsColumn, false},
    {"BrwCol_Description", 250, LVCFMT_LEFT, ids::DescriptionColumn, false},
}};
// Expects a column from 0 to ListColumnCount - 1.
const ColumnKind& kindOf(int column) { return kinds[size_t(column)]; }

// Digits of the same text differ in width, and 4 is the widest one in many fonts.
std::string withWideDigits(std::string text) {
    // "22:58" becomes "44:44"; letters and separators stay.
    std::ranges::replace_if(
        text, [](char c) { return c >= '0' && c <= '9'; }, '4');
    return text;
}

// Returns a text of typical length. In many languages, a Wednesday in September is among the longest dates or, if the
// month is a number, a day in December.
std::string usualText(int column) {
    // The day of the week must fit the date: 30 September 2026 is a Wednesday, and so is 30
    // December, which is used for the numeric date below.
    SYSTEMTIME time{.wYear = 2026, .wMonth = 9, .wDayOfWeek = 3, .wDay = 30, .wHour = 22, .wMinute = 58, .wSecond = 58};
    switch (column) {
    case ColumnChanged:
        time.wMonth = 12;
        return withWideDigits(dateText(time) + " " + timeText(time, TimeStyle::withoutSeconds));
    case ColumnTaken: return withWideDigits(dateText(time, DateStyle::longDate) + " " + timeText(time));
    case ColumnFlash: return GetAppText(ids::FlashReturned);
    default: return kindOf(column).text;
    }
}

// The table's widths are for a narrow font, so the column is at least as wide as its heading and a typical text.
int usualWidth(int column) {
    // Both are unscaled and go through px() before use.
    constexpr int margins = 14, sortMark = 16;
    const ColumnKind& kind = kindOf(column);
    // `font` is declared after `dc`, so it ends first, while the device context still exists.
    const CClientDC dc(nullptr);
    const Selected font(dc, GetInterfaceFont());
    const auto widthOf = [&](const std::string& text) {
        SIZE size;
        GetTextExtentPoint(dc, text, &size);
        return int(size.cx) + px(margins);
    };
    // Only the columns up to ColumnChanged can be sorted, so only they reserve room for the mark.
    // This must agree with `sortableColumns` in the input code.
    const int caption = widthOf(GetAppText(kind.caption)) + (column <= ColumnChanged ? px(sortMark) : 0);
    // Without scaling, if the heading "Size" is 25 wide and "999 bytes" 50, the size column gets
    // max(55, 25 + 14 + 16, 50 + 14) = 64.
    return std::max({px(kind.width), caption, widthOf(usualText(column))});
}

// For the size column and "_Width", the name is "BrwCol_FileSize_Width".
std::string setting(int column, const char* what) { return std::string(kindOf(column).key) + what; }
std::string orderSetting(int place) { return "ColumnOrder_" + std::to_string(place); }
} // namespace

// Inserts no columns yet; Load() or Reset() does. The object keeps references, so the list and its
// header must outlive it.
ItemListColumns::ItemListColumns(CListCtrl& list, CHeaderCtrl& header)
    : list(list)
    , header(header) {
    for (int column = 0; column < ListColumnCount; ++column)
        widths[size_t(column)] = usualWidth(column);
    order.fill(-1);
}

std::string ItemListColumns::GetCaption(int column) { return GetAppText(kindOf(column).caption); }

// The list control numbers the visible columns in the order of ListColumn, independent of the order on the screen.
int ItemListColumns::GetIndex(int column) const {
    // If the columns 0, 1, 2 and 4 are visible, column 4 has index 3 and column 3 has -1. The test
    // for a negative number comes first because IsShown() doesn't check its argument, and stored
    // orders contain -1.
    return column >= 0 && IsShown(column) ? int(std::count(shown.begin(), shown.begin() + column, true)) : -1;
}

// The reverse of GetIndex(), for indices from 0.
int ItemListColumns::GetColumnAt(int index) const {
    for (int column = 0; column < ListColumnCount; ++column)
        if (GetIndex(column) == index) return column;
    return -1;
}

// ---- showing and hiding --------------------------------------------------------------------------------------------

std::vector<int> ItemListColumns::fromLeft() const {
    // The header gives indices from left to right. They are translated at once, because they are
    // valid only until the next column is inserted or deleted.
    std::vector<int> columns = header.GetOrderArray();
    std::ranges::transform(columns, columns.begin(), [this](int index) { return GetColumnAt(index); });
    return columns;
}

// Overwrites its own copy with indices, which is why the vector is passed by value. `shown` must
// already match the control; a hidden column or -1 becomes -1.
bool ItemListColumns::arrange(std::vector<int> columns) {
    std::ranges::transform(columns, columns.begin(), [this](int column) { return GetIndex(column); });
    return header.SetOrderArray(columns);
}

// Inserts the column behind the visible one that precedes it in ListColumn, wherever the user has moved that one.
void ItemListColumns::Show(int column) {
    // Load() and Reset() rely on a visible column being ignored here, otherwise it would be
    // inserted twice.
    if (column < 0 || column >= ListColumnCount || IsShown(column)) return;
    // Must come before the change of `shown`, as fromLeft() needs the indices that the control
    // uses now.
    std::vector<int> columns = fromLeft();
    int before = column - 1;
    while (before >= 0 && !IsShown(before))
        --before;
    // With Folder, Size, Name from left to right and the extension hidden, the type follows Size:
    // Folder, Size, Type, Name. Without a visible predecessor the column goes to the front. The
    // added comparison is 1 only if the neighbour was found, so the position can't pass the end.
    const auto neighbour = std::ranges::find(columns, before);
    columns.insert(before < 0 ? columns.begin() : neighbour + (neighbour != columns.end()), column);

    // Set before the insertion because GetIndex() returns -1 for a hidden column.
    shown[size_t(column)] = true;
    list.InsertColumn(GetIndex(column), GetCaption(column), widths[size_t(column)], kindOf(column).format);
    arrange(columns);
}

// The comparison with ColumnName rejects the name and negative numbers alike, so Reset() can call
// this for every column.
void ItemListColumns::Hide(int column) {
    if (column <= ColumnName || column >= ListColumnCount || !IsShown(column)) return;
    const int index = GetIndex(column);
    // The width is read before the column is deleted, so that Show() can restore it.
    HDITEM item{HDI_WIDTH};
    header.GetItem(index, item);
    widths[size_t(column)] = item.cxy;
    SendMessage(list, LVM_DELETECOLUMN, WPARAM(index));
    shown[size_t(column)] = false;
}

// Hidden columns keep the width they had when they were hidden. With six visible columns, the
// places 0 to 5 of `order` are filled and the rest stays -1.
void ItemListColumns::Capture() {
    const std::vector<int> columns = fromLeft();
    order.fill(-1);
    std::ranges::copy(columns, order.begin());
    for (const int column : columns)
        widths[size_t(column)] = list.GetColumnWidth(GetIndex(column));
}

// ---- loading and saving --------------------------------------------------------------------------------------------

void ItemListColumns::Save(const std::string& section) const {
    // The number serves as a column for width and visibility, but as a place from the left for the
    // order. Hidden columns are saved as well, so their widths aren't lost.
    for (int column = 0; column < ListColumnCount; ++column) {
        SettingsWriteLength(section, setting(column, "_Width"), widths[size_t(column)]);
        SettingsWriteInt(section, orderSetting(column), order[size_t(column)]);
        SettingsWriteDword(section, setting(column, "_Visible"), IsShown(column));
    }
}

void ItemListColumns::Load(const std::string& section) {
    for (int column = 0; column < ListColumnCount; ++column) {
        const auto at = size_t(column);
        widths[at] = SettingsReadLength(section, setting(column, "_Width"), usualWidth(column), 0, widest);
        // Without stored values the order begins with -1, which is no column, so it counts as
        // invalid below and the columns stay as Show() placed them.
        order[at] = SettingsReadInt(section, orderSetting(column), column - 1, -1, ListColumnCount - 1);
    }
    // Show() would ignore a name column that is already there, so its new width is set directly.
    if (IsShown(ColumnName)) list.SetColumnWidth(0, widths[ColumnName]); // the name is always visible
    for (int column = 0; column < ListColumnCount; ++column)
        if (column == ColumnName || SettingsReadDword(section, setting(column, "_Visible"), kindOf(column).isUsual))
            Show(column);
    // If the stored order contains other columns than the visible ones, it is ignored.
    arrange({order.begin(), order.begin() + header.GetItemCount()});
}

void ItemListColumns::Reset() {
    for (int column = 0; column < ListColumnCount; ++column) {
        Hide(column);
        // Must follow Hide(), which stores the column's old width here.
        widths[size_t(column)] = usualWidth(column);
    }
    order.fill(-1);
    if (IsShown(ColumnName)) list.SetColumnWidth(0, widths[ColumnName]);
    // Only the name is left now, so inserting in ascending order gives the order of ListColumn.
    for (int column = 0; column < ListColumnCount; ++column)
        if (kindOf(column).isUsual) Show(column);
}
