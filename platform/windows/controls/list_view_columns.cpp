// The columns are items of the header control; the list stores the texts below them.
#include <algorithm>

#include "platform/graphics/scale.h"
#include "platform/windows/controls/list_view_control.h"

namespace {
constexpr int usualWidth = 100, besideText = 6;

// Translates the mask bit by bit, since the two structures name the same fields by different bits.
// Whether a column has a picture is part of its format, so LVCF_IMAGE has to set HDI_FORMAT too.
HDITEM headerItem(const LVCOLUMN& column) {
    HDITEM item;
    if (column.mask & LVCF_FMT) item.mask |= HDI_FORMAT;
    if (column.mask & LVCF_WIDTH) item.mask |= HDI_WIDTH;
    if (column.mask & LVCF_TEXT) item.mask |= HDI_TEXT;
    if (column.mask & LVCF_SUBITEM) item.mask |= HDI_LPARAM;
    if (column.mask & LVCF_IMAGE) item.mask |= HDI_IMAGE | HDI_FORMAT;
    if (column.mask & LVCF_ORDER) item.mask |= HDI_ORDER;
    item.fmt = (column.fmt & HDF_JUSTIFYMASK) | HDF_STRING | (column.mask & LVCF_IMAGE ? HDF_IMAGE : 0);
    item.cxy = column.cx;
    item.pszText = column.pszText;
    item.lParam = column.iSubItem;
    item.iImage = column.iImage;
    item.iOrder = column.iOrder;
    return item;
}
} // namespace

LRESULT ListView::columnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    int index = int(wParam);
    auto* column = reinterpret_cast<LVCOLUMN*>(lParam);
    switch (message) {
    case LVM_GETHEADER: return LRESULT(header);
    case LVM_INSERTCOLUMN: return insertColumn(index, *column);
    case LVM_DELETECOLUMN: return removeColumn(index);
    // The range is checked here because readColumn() ignores whether the header knew the column.
    case LVM_GETCOLUMN:
        if (index < 0 || index >= columnCount()) return false;
        readColumn(index, *column);
        return true;
    case LVM_SETCOLUMN: {
        HDITEM item = headerItem(*column);
        return SendMessage(header, HDM_SETITEM, wParam, LPARAM(&item));
    }
    case LVM_GETCOLUMNWIDTH: {
        // Outside report mode there is one width for all columns, that of a cell.
        if (mode() != LVS_REPORT) return cell.cx;
        HDITEM item;
        item.mask = HDI_WIDTH;
        return SendMessage(header, HDM_GETITEM, wParam, LPARAM(&item)) ? item.cxy : 0;
    }
    case LVM_SETCOLUMNWIDTH: setColumnWidth(index, int(lParam)); return true;
    case LVM_SETCOLUMNORDERARRAY: return SendMessage(header, HDM_SETORDERARRAY, wParam, lParam);
    case LVM_GETCOLUMNORDERARRAY: return SendMessage(header, HDM_GETORDERARRAY, wParam, lParam);
    }
    return lookMessage(message, wParam, lParam);
}

int ListView::insertColumn(int index, const LVCOLUMN& column) {
    HDITEM item = headerItem(column);
    // A new column needs a format and a width even if the caller names neither; headerItem() has
    // already filled in `fmt`.
    if (!(column.mask & LVCF_FMT)) item.mask |= HDI_FORMAT;
    if (!(column.mask & LVCF_WIDTH)) {
        item.mask |= HDI_WIDTH;
        item.cxy = px(usualWidth);
    }
    int place = int(SendMessage(header, HDM_INSERTITEM, WPARAM(index), LPARAM(&item)));
    // `more` begins with column 1, so column n is at n - 1. A new column 2 turns {a, b, c} into
    // {a, "", b, c}. Rows whose texts end before the new column stay as they are, since a missing
    // text counts as empty.
    for (auto& row : rows)
        if (place > 0 && size_t(place) <= row->more.size()) row->more.emplace(row->more.begin() + place - 1);
    changed();
    return place;
}

bool ListView::removeColumn(int index) {
    // The header goes first: if it refuses the index, the texts of the rows must stay untouched.
    if (!SendMessage(header, HDM_DELETEITEM, WPARAM(index))) return false;
    for (auto& row : rows)
        if (index > 0 && size_t(index) <= row->more.size()) row->more.erase(row->more.begin() + index - 1);
    changed();
    return true;
}

// Asks the header for every field, but copies just those in the caller's mask, so that the others
// keep their values.
void ListView::readColumn(int index, LVCOLUMN& column) const {
    HDITEM item;
    item.mask = HDI_FORMAT | HDI_WIDTH | HDI_TEXT | HDI_LPARAM | HDI_IMAGE | HDI_ORDER;
    SendMessage(header, HDM_GETITEM, WPARAM(index), LPARAM(&item));
    if (column.mask & LVCF_FMT) column.fmt = item.fmt & HDF_JUSTIFYMASK;
    if (column.mask & LVCF_WIDTH) column.cx = item.cxy;
    if (column.mask & LVCF_TEXT) column.pszText = std::move(item.pszText);
    if (column.mask & LVCF_SUBITEM) column.iSubItem = int(item.lParam);
    if (column.mask & LVCF_IMAGE) column.iImage = item.iImage;
    if (column.mask & LVCF_ORDER) column.iOrder = item.iOrder;
}

// A negative width asks for an automatic one, which is measured from texts. In report mode the
// result is stored in the header; otherwise it is kept in `listWidth` for all columns.
void ListView::setColumnWidth(int index, int width) {
    if (mode() != LVS_REPORT) {
        listWidth = width;
        changed();
        return;
    }
    HDITEM item;
    item.mask = HDI_TEXT;
    SendMessage(header, HDM_GETITEM, WPARAM(index), LPARAM(&item));
    if (width < 0) { // the automatic width fits the rows that are visible now
        int widest = width == LVSCW_AUTOSIZE_USEHEADER ? int(textSize(font(), item.pszText).cx) : 0;
        // Brings the layout up to date before the scroll position and the page size are read.
        settle();
        // One row more than a page, for the row that is cut off at the bottom: position 10 and a
        // page of 20 measure rows 10 to 30, if there are that many.
        int first = down.position(), last = std::min(count(), first + down.pageSize() + 1);
        for (int i = first; i < last; ++i)
            widest = std::max<int>(widest, textSize(font(), ask(i, index)).cx);
        // In the first column the text begins behind the check box and the icon, so their room is
        // taken from the layout of a row. Unscaled, a widest text of 80 in another column gives 80
        // + 6 + 6 + 1 = 93.
        int beside = index ? px(besideText) : int(partsOf(first).label.left - boundsOf(first).left);
        width = widest + beside + px(besideText) + 1;
    }
    // The item still contains the title, so the mask is replaced to write the width alone.
    item.mask = HDI_WIDTH;
    item.cxy = width;
    SendMessage(header, HDM_SETITEM, WPARAM(index), LPARAM(&item));
}

LRESULT ListView::headerNotice(const NMHEADER& notice) {
    switch (notice.hdr.code) {
    case HDN_ITEMCHANGED: changed(); break;
    case HDN_DIVIDERDBLCLICK: setColumnWidth(notice.iItem, LVSCW_AUTOSIZE); break;
    case HDN_ITEMCLICK: {
        NMLISTVIEW click;
        click.iSubItem = notice.iItem;
        if (editor) SetFocus(window); // accepts the name, since sorting may take the field out of sight
        // Moving the focus runs code of the parent, which may destroy the list. The notice carries
        // the column in iSubItem, while iItem stays -1.
        if (alive() && !hasStyle(LVS_NOSORTHEADER)) notify(LVN_COLUMNCLICK, click.hdr);
        break;
    }
    case NM_CUSTOMDRAW: return CDRF_DODEFAULT;
    }
    return 0;
}
