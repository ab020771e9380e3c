/*
 * Keeps the rows of a list view and answers its messages, which pass from itemMessage() to
 * stateMessage() and on to columnMessage() until one of them knows the number. Rows are held by
 * pointer, while `focusItem` and `anchorItem` are indexes that insert(), remove() and sort()
 * adjust. Texts and images can be left to the parent, and ask() requests them when they are
 * needed. The parent may change or delete rows while it is notified, so code that still needs a
 * row afterwards looks it up again with at().
 */
#include "platform/windows/controls/list_view.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/controls/list_view_control.h"

LRESULT ListView::message(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_DESTROY: removeAll(); return 0;
    case WM_PAINT:
        // The mode can differ from the one the positions were calculated for, so they are marked
        // as outdated before the base class paints.
        if (mode() != arrangedFor) changed();
        break;
    case WM_NOTIFY: {
        const NMHDR& notice = *reinterpret_cast<const NMHDR*>(lParam);
        if (notice.hwndFrom == header) return headerNotice(*reinterpret_cast<const NMHEADER*>(lParam));
        if (notice.code == TTN_NEEDTEXT) tipText(*reinterpret_cast<NMTTDISPINFO*>(lParam));
        return 0;
    }
    }
    if (message < LVM_GETBKCOLOR || message > LVM_GETTOOLTIPS) return ItemView::message(message, wParam, lParam);
    return itemMessage(message, wParam, lParam);
}

LRESULT ListView::itemMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    int index = int(wParam);
    // Only valid for messages whose lParam points to an LVITEM, so it must not be read before the
    // message is known.
    auto* item = reinterpret_cast<LVITEM*>(lParam);
    switch (message) {
    case LVM_GETITEMCOUNT: return count();
    case LVM_GETITEM: return read(*item);
    case LVM_SETITEM: return write(*item);
    case LVM_INSERTITEM: return insert(*item);
    case LVM_DELETEITEM: return remove(index);
    case LVM_DELETEALLITEMS: removeAll(); return true;
    case LVM_FINDITEM: return find(index, *reinterpret_cast<const LVFINDINFO*>(lParam));
    case LVM_GETITEMTEXT: item->pszText = ask(index, item->iSubItem); return LRESULT(item->pszText.size());
    case LVM_SETITEMTEXT: {
        // A copy, so that the caller's structure stays as it is. The mask is reduced to the text,
        // and write() leaves everything else alone.
        LVITEM change = *item;
        change.iItem = index;
        change.mask = LVIF_TEXT;
        return write(change);
    }
    // Only reserves memory; no rows are added and the count stays the same.
    case LVM_SETITEMCOUNT: rows.reserve(size_t(std::max(index, 0))); return 0;
    case LVM_SORTITEMS: sort(reinterpret_cast<PFNLVCOMPARE>(lParam), LPARAM(wParam)); return true;
    case LVM_EDITLABEL: return LRESULT(editLabel(index));
    case LVM_GETEDITCONTROL: return LRESULT(editor);
    }
    return stateMessage(message, wParam, lParam);
}

LRESULT ListView::stateMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    int index = int(wParam);
    switch (message) {
    case LVM_GETNEXTITEM: return next(index, UINT(lParam));
    case LVM_SETITEMSTATE: {
        // Copied because setState() notifies the parent, which could change the original between
        // two rows.
        const LVITEM change = *reinterpret_cast<const LVITEM*>(lParam);
        if (index >= 0) return setState(index, change.state, change.stateMask);
        // A negative index means all rows. The count is read anew each time, as the parent may
        // delete rows in between.
        for (int i = 0; i < count(); ++i)
            setState(i, change.state, change.stateMask);
        return true;
    }
    case LVM_GETITEMSTATE: return at(index) ? LRESULT(at(index)->state & UINT(lParam)) : 0;
    case LVM_GETSELECTEDCOUNT:
        return std::count_if(rows.begin(), rows.end(), [](const auto& row) { return row->state & LVIS_SELECTED; });
    }
    return columnMessage(message, wParam, lParam);
}

// ---- items ------------------------------------------------------------------------------------------------------

std::string& ListView::textIn(Row& row, int column) {
    // The first column has its own field, and column n lies in more[n - 1]. Asking for column 3 of
    // a row without further texts enlarges `more` to 3 entries and returns the last. The reference
    // is valid only until `more` grows again.
    if (column <= 0) return row.text;
    if (row.more.size() < size_t(column)) row.more.resize(size_t(column));
    return row.more[size_t(column) - 1];
}

int ListView::indexOf(const Row* row) const {
    const auto found = std::ranges::find(rows, row, [](const auto& each) { return each.get(); });
    return found == rows.end() ? -1 : int(found - rows.begin());
}

int ListView::insert(const LVITEM& item) {
    auto row = std::make_unique<Row>();
    if (item.mask & LVIF_TEXT) row->text = item.pszText;
    if (item.mask & LVIF_IMAGE) row->image = item.iImage;
    if (item.mask & LVIF_PARAM) row->param = item.lParam;
    // State image 1 is the empty check box.
    if (hasChecks()) row->state = INDEXTOSTATEIMAGEMASK(1);
    int index = std::clamp(item.iItem, 0, count());
    // A text that the parent supplies later can't be compared yet, so such a row goes to the
    // requested index.
    if (style() & (LVS_SORTASCENDING | LVS_SORTDESCENDING) && row->text != LPSTR_TEXTCALLBACK) {
        bool up = hasStyle(LVS_SORTASCENDING);
        // Finds the place behind rows with an equal text, so these keep the order of their
        // insertion. The rows have to be sorted already.
        auto place = std::upper_bound(rows.begin(), rows.end(), row, [up](const auto& a, const auto& b) {
            return up ? compareLocale(a->text, b->text) < 0 : compareLocale(a->text, b->text) > 0;
        });
        index = int(place - rows.begin());
    }
    rows.insert(rows.begin() + index, std::move(row));
    // Indexes at or behind the new row move down by one: 2 becomes 3 after an insertion at 2. An
    // index of -1 stays, since `index` is never negative.
    for (int* each : {&focusItem, &anchorItem})
        *each += *each >= index;
    changed();
    tell(LVN_INSERTITEM, index);
    // Comes last because it needs the row in its place and notifies the parent. A mask of 0 stands
    // for all bits here.
    if (item.mask & LVIF_STATE) setState(index, item.state, item.stateMask ? item.stateMask : ~0u);
    return index;
}

bool ListView::write(const LVITEM& item) {
    Row* row = at(item.iItem);
    if (!row || item.iSubItem < 0 || item.iSubItem > columnCount()) return false;
    if (item.mask & LVIF_TEXT) textIn(*row, item.iSubItem) = item.pszText;
    // Image and parameter belong to the whole row, so they are ignored for other columns.
    if (!item.iSubItem) {
        if (item.mask & LVIF_IMAGE) row->image = item.iImage;
        if (item.mask & LVIF_PARAM) row->param = item.lParam;
    }
    if (!asking) repaintItem(item.iItem); // while the parent answers a request, the item is going to be painted anyway
    // setState() is called last, as the parent may delete the row in response; `row` must not be
    // used after it.
    return !(item.mask & LVIF_STATE) || setState(item.iItem, item.state, item.stateMask);
}

bool ListView::read(LVITEM& item) {
    if (!at(item.iItem)) return false;
    int image = 0;
    if (item.mask & (LVIF_TEXT | LVIF_IMAGE)) {
        std::string text = ask(item.iItem, item.iSubItem, &image);
        if (item.mask & LVIF_TEXT) item.pszText = std::move(text);
        if (item.mask & LVIF_IMAGE) item.iImage = image;
    }
    // ask() may have notified the parent, so the row is looked up again.
    const Row* row = at(item.iItem);
    if (!row) return false;
    if (item.mask & LVIF_PARAM) item.lParam = row->param;
    if (item.mask & LVIF_STATE) item.state = row->state & item.stateMask;
    return true;
}

// Requests text and image together. For the first column, the parent may also set the texts of the other columns.
std::string ListView::ask(int index, int column, int* image) {
    Row* row = at(index);
    if (!row) return {};
    NMLVDISPINFO question;
    LVITEM& item = question.item;
    // A column without a stored text stays empty and isn't requested. The test also keeps textIn()
    // from enlarging `more` just for reading.
    if (column <= int(row->more.size())) item.pszText = textIn(*row, column);
    item.iImage = row->image;
    // The mask collects only what is left to the parent; if it stays 0, no notice is sent.
    if (item.pszText == LPSTR_TEXTCALLBACK) item.mask |= LVIF_TEXT;
    if (!column && row->image == I_IMAGECALLBACK) item.mask |= LVIF_IMAGE;
    if (item.mask) {
        item.iItem = index;
        item.iSubItem = column;
        item.lParam = row->param;
        if (item.mask & LVIF_TEXT) item.pszText.clear();
        // Kept separately because the parent may change the mask in its answer.
        UINT wanted = item.mask;
        // Requests can be nested. Restoring the former value keeps an inner one from ending the
        // outer one, which write() relies on to avoid repainting.
        bool outer = std::exchange(asking, true);
        notify(LVN_GETDISPINFO, question.hdr);
        asking = outer;
        row = at(index);
        // With this flag, the parent lets the list store the answer, so that it isn't asked again
        // for the same value.
        if (row && item.mask & LVIF_DI_SETITEM) {
            if (wanted & LVIF_TEXT) textIn(*row, column) = item.pszText;
            if (wanted & LVIF_IMAGE) row->image = item.iImage;
        }
    }
    if (image) *image = item.iImage;
    return std::move(item.pszText);
}

LRESULT ListView::tell(int code, int index, int column, POINT place) const {
    NMLISTVIEW notice;
    notice.iItem = index;
    notice.iSubItem = column;
    notice.ptAction = place;
    // The parameter is taken from the row, so a notice of deletion must be sent while the row is
    // still there.
    if (const Row* row = at(index)) notice.lParam = row->param;
    return notify(code, notice.hdr);
}

bool ListView::remove(int index) {
    if (!at(index)) return false;
    tell(LVN_DELETEITEM, index);
    if (!at(index)) return true; // the parent may have deleted more items while it was notified
    // Both pointers would otherwise refer to a row that no longer exists.
    if (at(index) == edited) edited = nullptr;
    if (at(index) == pressedRow) forgetPress();
    rows.erase(rows.begin() + index);
    if (focusItem == index) focusItem = -1;
    // The order matters: the anchor takes over the focus before both are shifted. With focus 5 and
    // anchor 2, removing row 2 sets the anchor to 5, and then both become 4. If the removed row
    // had the focus, both end as -1.
    if (anchorItem == index) anchorItem = focusItem;
    for (int* each : {&focusItem, &anchorItem})
        *each -= *each > index;
    changed();
    return true;
}

void ListView::removeAll() {
    // The rows are taken out first, so that a parent which calls the list while being notified
    // finds it empty. `gone` keeps the parameters until all notices are sent; tell() couldn't find
    // them any more.
    auto gone = std::move(rows);
    rows.clear();
    edited = nullptr;
    forgetPress();
    focusItem = anchorItem = -1;
    for (size_t i = 0; i < gone.size(); ++i) {
        NMLISTVIEW notice;
        notice.iItem = int(i);
        notice.lParam = gone[i]->param;
        notify(LVN_DELETEITEM, notice.hdr);
    }
    if (alive()) changed();
}

// ---- states -----------------------------------------------------------------------------------------------------

bool ListView::setState(int index, UINT state, UINT mask) {
    if (!at(index)) return false;
    // The bits that go from off to on: with state 1, new state 3 and mask 3, only 2 is gained.
    UINT gained = state & mask & ~at(index)->state;
    // Only one row has the focus, and with LVS_SINGLESEL only one is selected, so the former one
    // gives it up first. If there is none, the index is -1 and the call does nothing.
    if (gained & LVIS_FOCUSED && focusItem != index) setState(focusItem, 0, LVIS_FOCUSED);
    if (gained & LVIS_SELECTED && hasStyle(LVS_SINGLESEL)) setState(next(-1, LVNI_SELECTED), 0, LVIS_SELECTED);
    // Those calls notify the parent, so the row may have gone.
    Row* row = at(index);
    if (!row) return false;
    NMLISTVIEW notice;
    notice.uOldState = row->state;
    notice.uNewState = row->state = (row->state & ~mask) | (state & mask);
    if (notice.uOldState == notice.uNewState) return true;
    if (gained & LVIS_FOCUSED) anchorItem = index; // choose() restores that of a range
    // A row that gains or keeps the focus becomes focusItem. One without it clears focusItem only
    // if it was the focused row; otherwise another row's focus stays untouched.
    if (mask & LVIS_FOCUSED) focusItem = row->state & LVIS_FOCUSED ? index : focusItem == index ? -1 : focusItem;
    repaintItem(index);
    notice.iItem = index;
    notice.uChanged = LVIF_STATE;
    notice.lParam = row->param;
    // Sent when everything has been updated, so the parent can already read the new state. Nothing
    // uses `row` after it.
    notify(LVN_ITEMCHANGED, notice.hdr);
    return true;
}

int ListView::next(int after, UINT states) const {
    // Starts behind `after` and requires all the given bits; 0 matches every row.
    for (int i = std::max(after, -1) + 1; i < count(); ++i)
        if ((rows[size_t(i)]->state & states) == states) return i;
    return -1;
}

int ListView::find(int after, const LVFINDINFO& wanted) {
    int number = count(), start = std::max(after, -1) + 1;
    // With LVFI_WRAP each row is visited once: from row 4 of 5, the order is 4, 0, 1, 2, 3.
    // Otherwise the search ends at the last row. An empty list gives no steps, so the remainder
    // below never divides by 0.
    int steps = wanted.flags & LVFI_WRAP ? number : number - start;
    for (int i = 0; i < steps; ++i) {
        int index = (start + i) % number;
        if (wanted.flags & LVFI_PARAM) {
            if (at(index)->param == wanted.lParam) return index;
            continue;
        }
        std::string text = ask(index, 0);
        if (wanted.flags & LVFI_PARTIAL ? startsWithNoCase(text, wanted.psz) : equalNoCase(text, wanted.psz))
            return index;
        // ask() may let the parent add or delete rows; the indexes would no longer fit, so the
        // search ends without a result.
        if (!alive() || count() != number) return -1;
    }
    return -1;
}

void ListView::sort(PFNLVCOMPARE compare, LPARAM parameter) {
    // Sorting changes the indexes but not the rows' addresses, so the focus and the anchor are
    // found again by pointer. If there was none, the pointer is null and matches no row.
    const Row *focus = at(focusItem), *anchor = at(anchorItem);
    // Compares the parameters given by the parent, not the texts; rows that compare as equal keep
    // their order.
    std::stable_sort(rows.begin(), rows.end(),
                     [&](const auto& a, const auto& b) { return compare(a->param, b->param, parameter) < 0; });
    for (int i = 0; i < count(); ++i) {
        if (at(i) == focus) focusItem = i;
        if (at(i) == anchor) anchorItem = i;
    }
    repaint();
}

void registerListView() { registerControl<ListView>("ListView"); }
