// The positions of items, columns and their parts.
#include <algorithm>
#include <utility>

#include "look_tokens.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/list_view_control.h"
#include "platform/windows/image_list.h"

namespace {
// Unscaled distances; px() is applied where they are used.
constexpr int margin = 4, besideText = 6, betweenIcons = 24, aroundIcon = 4, leastIconCell = 104, usualListWidth = 200;
}

// The header is created hidden and without a size. placeHeader gives it both later, since they
// depend on the mode and the columns.
void ListView::created(const CREATESTRUCT& create) {
    ItemView::created(create);
    DWORD click = hasStyle(LVS_NOSORTHEADER) ? 0 : DWORD(HDS_BUTTONS);
    header = CreateWindowEx(0, "Header", "", WS_CHILD | click, 0, 0, 0, 0, window, 0, nullptr);
}

// Answers what concerns colours, pictures, styles and spacing without arranging the items first.
// Messages that it doesn't know go on to placeMessage, which brings the positions up to date
// before it answers.
LRESULT ListView::lookMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case LVM_GETBKCOLOR: return groundColor();
    case LVM_SETBKCOLOR:
        ground = COLORREF(lParam);
        repaint();
        return true;
    case LVM_GETTEXTCOLOR: return lettersColor();
    case LVM_SETTEXTCOLOR:
        letters = COLORREF(lParam);
        repaint();
        return true;
    case LVM_GETIMAGELIST: return wParam == LVSIL_NORMAL || wParam == LVSIL_SMALL ? LRESULT(images[wParam]) : 0;
    case LVM_SETIMAGELIST:
        // images is indexed with wParam below, so other kinds of image lists have to be turned
        // away here.
        if (wParam != LVSIL_NORMAL && wParam != LVSIL_SMALL) return 0;
        changed();
        // The caller gets the previous image list back; it isn't destroyed here.
        return LRESULT(std::exchange(images[wParam], HIMAGELIST(lParam)));
    // A mask of 0 means that all bits are replaced.
    case LVM_SETEXTENDEDLISTVIEWSTYLE: return setExStyle(DWORD(lParam), wParam ? DWORD(wParam) : ~0u);
    case LVM_GETEXTENDEDLISTVIEWSTYLE: return exStyle;
    case LVM_GETSTRINGWIDTH: return textSize(font(), reinterpret_cast<const char*>(lParam)).cx;
    case LVM_GETITEMSPACING: {
        SIZE size = spacing(wParam);
        return MAKELPARAM(size.cx, size.cy);
    }
    case LVM_SETICONSPACING: {
        SIZE before = spacing(false);
        // Values that aren't positive bring back the computed size, because spacing() ignores
        // them: an lParam of -1 gives -1 for both.
        ownSpacing = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        changed();
        return MAKELPARAM(before.cx, before.cy);
    }
    case LVM_GETTOOLTIPS: return LRESULT(tip.tip(window));
    case LVM_SETTOOLTIPS: {
        HWND before = tip.tip(window);
        tip.replace(HWND(wParam));
        return LRESULT(before);
    }
    case LVM_ARRANGE: changed(); return true;
    }
    return placeMessage(message, wParam, lParam);
}

// Replaces only the styles named in bits and returns the former ones. With styles 101, bits 110
// and wanted 010 in binary, 001 is kept and 010 added, which makes 011.
DWORD ListView::setExStyle(DWORD wanted, DWORD bits) {
    DWORD before = exStyle;
    exStyle = (exStyle & ~bits) | (wanted & bits);
    // When check boxes are switched on, rows without a state image get number 1, the empty box.
    // Rows that have one keep it, so earlier checks survive.
    if (exStyle & ~before & LVS_EX_CHECKBOXES)
        for (auto& row : rows)
            if (!(row->state & LVIS_STATEIMAGEMASK)) row->state |= INDEXTOSTATEIMAGEMASK(1);
    // Whether captions can be dragged is up to the header, so its style has to follow the list's.
    DWORD bar = DWORD(GetWindowLong(header, GWL_STYLE)) & ~DWORD(HDS_DRAGDROP);
    if (exStyle & LVS_EX_HEADERDRAGDROP) bar |= HDS_DRAGDROP;
    SetWindowLong(header, GWL_STYLE, intptr_t(bar));
    changed();
    return before;
}

// The mode is part of the window style and can change without a message handled here, so it is
// compared with the one that the items were last arranged for. Only after settle() do the
// positions below hold.
LRESULT ListView::placeMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (mode() != arrangedFor) changed();
    settle();
    int index = int(wParam);
    auto* rect = reinterpret_cast<RECT*>(lParam);
    switch (message) {
    case LVM_GETITEMRECT:
        // On entry, rect->left says which part is wanted; it is passed by value before the result
        // overwrites it.
        if (at(index)) *rect = rectOf(index, rect->left);
        return at(index) != nullptr;
    case LVM_GETSUBITEMRECT: {
        // The rectangle carries the request, too: the part in left and the column in top. Both are
        // read before the result is written.
        int part = rect->left, column = rect->top;
        if (!at(index) || column < 0 || column >= int(columns.size())) return false;
        *rect = column ? columnRect(index, column) : rectOf(index, part);
        return true;
    }
    case LVM_GETITEMPOSITION: {
        RECT bounds = boundsOf(index);
        *reinterpret_cast<POINT*>(lParam) = {bounds.left, bounds.top};
        return at(index) != nullptr;
    }
    case LVM_HITTEST:
    case LVM_SUBITEMHITTEST: return hitTest(*reinterpret_cast<LVHITTESTINFO*>(lParam));
    case LVM_ENSUREVISIBLE:
        if (at(index)) show(index);
        return at(index) != nullptr;
    case LVM_SCROLL: {
        // Report mode scrolls down by rows, while lParam is in pixels. With rows of 22, a distance
        // of 50 moves two rows, and less than 22 moves none.
        int unit = mode() == LVS_REPORT ? std::max(rowHeight, 1) : 1;
        // The single | makes both directions scroll; with || a move across would suppress the move
        // down.
        bool moved =
            across.scrollTo(across.position() + int(wParam)) | down.scrollTo(down.position() + int(lParam) / unit);
        if (moved) {
            changed();
            repaint();
        }
        return true;
    }
    case LVM_REDRAWITEMS:
        // The end is limited to the last item, so a caller may pass a number that is too large.
        for (int i = index, last = std::min(int(lParam), count() - 1); i <= last; ++i)
            repaintItem(i);
        return true;
    case LVM_UPDATE: repaintItem(index); return true;
    // Outside report mode, the item in the upper left corner counts; if there is none, -1 becomes
    // 0.
    case LVM_GETTOPINDEX: return mode() == LVS_REPORT ? down.position() : std::max(0, indexAt({0, 0}));
    case LVM_GETCOUNTPERPAGE: return mode() == LVS_REPORT ? down.pageSize() : count();
    }
    return 0;
}

// ---- the grid ---------------------------------------------------------------------------------------------------

SIZE ListView::imageSize() const {
    int width = 0, height = 0;
    ImageList_GetIconSize(images[mode() == LVS_ICON ? LVSIL_NORMAL : LVSIL_SMALL], &width, &height);
    return {width, height};
}

// The size of a cell. List and small icon mode use one width for all items, the one that was set
// or the usual one; icon mode derives the size from the large pictures.
SIZE ListView::spacing(bool small) const {
    if (small) return {listWidth ? listWidth : px(usualListWidth), px(look::listRow)};
    int width = px(32), height = px(32);
    ImageList_GetIconSize(images[LVSIL_NORMAL], &width, &height);
    // At scale 1, a picture 32 wide needs 32 + 24 = 56, so the least width of 104 applies. The
    // height has room for the picture, the space above and below it and one line of text.
    SIZE size{std::max(width + px(betweenIcons), px(leastIconCell)), height + px(look::listRow + 2 * aroundIcon)};
    if (ownSpacing.cx > 0) size.cx = ownSpacing.cx;
    if (ownSpacing.cy > 0) size.cy = ownSpacing.cy;
    return size;
}

// Copies the places of the columns from the header, which holds their widths and order, and then
// puts the header above the rows. Outside report mode, columns stays empty and total is 0.
void ListView::placeHeader(const RECT& area) {
    bool shown = mode() == LVS_REPORT && !hasStyle(LVS_NOCOLUMNHEADER);
    headerHeight = shown ? px(look::listHeader) : 0;
    columns.clear();
    total = 0;
    for (int i = 0, number = mode() == LVS_REPORT ? columnCount() : 0; i < number; ++i) {
        RECT rect;
        HDITEM item;
        item.mask = HDI_FORMAT;
        SendMessage(header, HDM_GETITEMRECT, WPARAM(i), LPARAM(&rect));
        SendMessage(header, HDM_GETITEM, WPARAM(i), LPARAM(&item));
        // Indexed by the alignment bits of the format: 0 is left, 1 right and 2 centred. The
        // fourth entry covers the remaining value of the mask.
        constexpr UINT sides[] = {DT_LEFT, DT_RIGHT, DT_CENTER, DT_LEFT};
        columns.push_back({rect.left, rect.right, sides[item.fmt & HDF_JUSTIFYMASK]});
        // Columns can be dragged into another order, so the one with the highest number needn't be
        // the rightmost.
        total = std::max<int>(total, rect.right);
    }
    if (mode() == LVS_REPORT) across.setRange(total, area.width()); // before the header is placed at the position
    int x = across.position();
    // The header is shifted left by the scroll position and must still reach the right edge: with
    // columns of 300 in an area of 400 at position 0 it becomes 400 wide.
    if (shown) SetWindowPos(header, nullptr, -x, 0, std::max<int>(total, x + area.width()), headerHeight, SWP_NOZORDER);
    if (bool(GetWindowLong(header, GWL_STYLE) & WS_VISIBLE) != shown) ShowWindow(header, shown ? SW_SHOWNA : SW_HIDE);
}

// Computes the sizes that boundsOf and indexAt rely on, and the scroll ranges. The header comes
// first because its height reduces the page of rows.
void ListView::arrange() {
    RECT area = client();
    if (std::exchange(arrangedFor, mode()) != mode()) { // positions have another meaning now
        down.scrollTo(0);
        across.scrollTo(0);
    }
    placeHeader(area);
    SIZE image = imageSize();
    rowHeight = std::max<int>(px(look::listRow), image.cy + px(2));
    cell = spacing(mode() != LVS_ICON);
    if (mode() != LVS_ICON) cell.cy = rowHeight;
    if (mode() == LVS_REPORT) {
        // Counted in rows, not pixels: a height of 244 with a header of 24 and rows of 22 makes a
        // page of 10.
        down.setRange(count(), (area.height() - headerHeight) / rowHeight);
        return;
    }
    bool list = mode() == LVS_LIST; // fills columns first
    // At least 1, even if the window is smaller than a cell, since the next line and boundsOf
    // divide by it.
    perLine = std::max<int>(1, list ? area.height() / cell.cy : area.width() / cell.cx);
    // Rounds up, so a line that is partly filled counts: 30 items at 4 per line take 33 / 4 = 8
    // lines.
    int lines = (count() + perLine - 1) / perLine;
    across.setRange(list ? lines * cell.cx : 0, area.width());
    down.setRange(list ? 0 : lines * cell.cy, area.height());
}

RECT ListView::boundsOf(int index) const {
    if (mode() == LVS_REPORT) {
        int y = headerHeight + (index - down.position()) * rowHeight;
        return {-across.position(), y, total - across.position(), y + rowHeight};
    }
    int line = index / perLine, place = index % perLine;
    int x = mode() == LVS_LIST ? line * cell.cx - across.position() : place * cell.cx;
    int y = mode() == LVS_LIST ? place * cell.cy : line * cell.cy - down.position();
    return {x, y, x + cell.cx, y + cell.cy};
}

RECT ListView::columnRect(int index, int column) const {
    RECT rect = boundsOf(index);
    // The cast turns a negative column into a huge number, so one comparison covers both ends. The
    // result then has no width, which paintRow would skip.
    if (size_t(column) >= columns.size()) return {rect.left, rect.top, rect.left, rect.bottom};
    const Column& place = columns[size_t(column)];
    return {place.left - across.position(), rect.top, place.right - across.position(), rect.bottom};
}

// Places check box, picture and label from left to right, or the label under the picture in icon
// mode. Outside report mode the label fits the name, so the text is requested here.
ListView::Parts ListView::partsOf(int index) {
    RECT bounds = mode() == LVS_REPORT ? columnRect(index, 0) : boundsOf(index);
    SIZE image = imageSize();
    auto inMiddle = [&](int x, SIZE size) {
        int y = bounds.top + (bounds.height() - size.cy) / 2;
        return RECT{x, y, x + size.cx, y + size.cy};
    };
    Parts parts;
    if (mode() == LVS_ICON) {
        int x = bounds.left + (bounds.width() - image.cx) / 2, y = bounds.top + px(aroundIcon);
        parts.icon = {x, y, x + image.cx, y + image.cy};
        int box = px(look::check);
        if (hasChecks()) parts.check = {bounds.left + px(margin), y, bounds.left + px(margin) + box, y + box};
        // A long name is limited to the width of the cell, so it doesn't reach into its
        // neighbours.
        int width = std::min<int>(textSize(font(), ask(index, 0)).cx + 2 * px(margin), bounds.width());
        x = bounds.left + (bounds.width() - width) / 2;
        parts.label = {x, parts.icon.bottom + px(2), x + width, parts.icon.bottom + px(2 + look::listRow - 2)};
        return parts;
    }
    int x = bounds.left + px(margin);
    if (hasChecks()) {
        parts.check = inMiddle(x, {px(look::check), px(look::check)});
        x = parts.check.right + px(besideText);
    }
    parts.icon = inMiddle(x, image);
    // Without a picture, the gap after it is dropped. With neither picture nor check box, the text
    // begins at 4 + 2 = 6 at scale 1, the same gap that paintColumn leaves in the other columns.
    x = image.cx ? int(parts.icon.right) + px(margin) : hasChecks() ? x : x + px(besideText - margin);
    // In a column narrower than its picture, the right edge is held at x, so the width is 0 and
    // not negative.
    parts.label = {x, bounds.top, std::max<int>(x, bounds.right), bounds.bottom};
    if (mode() != LVS_REPORT) { // only the box around the name, as in trees
        parts.label = nameBox(x - px(1), bounds, textSize(font(), ask(index, 0)).cx);
        parts.label.right = std::min<int>(parts.label.right, bounds.right - px(margin));
    }
    return parts;
}

RECT ListView::rectOf(int index, int part) {
    if (part != LVIR_ICON && part != LVIR_LABEL) return boundsOf(index);
    Parts parts = partsOf(index);
    return part == LVIR_ICON ? parts.icon : parts.label;
}

// ---- points -----------------------------------------------------------------------------------------------------

int ListView::indexAt(POINT point) const {
    int index = -1;
    if (mode() == LVS_REPORT) {
        // Above the rows, index stays -1 and the lookup fails. At position 5, with a header of 24
        // and rows of 22, y = 70 gives 5 + 46 / 22 = 7.
        if (point.y >= headerHeight && rowHeight) index = down.position() + (point.y - headerHeight) / rowHeight;
        // To the right of the last column, a point doesn't hit a row.
        if (!at(index) || point.x >= boundsOf(index).right) return -1;
        return index;
    }
    int x = point.x + across.position(), y = point.y + down.position();
    if (point.x < 0 || point.y < 0 || !cell.cx || !cell.cy) return -1;
    int place = mode() == LVS_LIST ? y / cell.cy : x / cell.cx, line = mode() == LVS_LIST ? x / cell.cx : y / cell.cy;
    // The strip beyond the last whole cell belongs to no item. With 3 cells of 100 in a width of
    // 350, x = 320 gives place 3, which would wrongly name the first item of the next line.
    if (place < perLine) index = line * perLine + place;
    return at(index) ? index : -1;
}

// The result is set to "nowhere" first, so an early return leaves valid fields behind.
int ListView::hitTest(LVHITTESTINFO& info) {
    info.flags = LVHT_NOWHERE;
    info.iItem = -1;
    info.iSubItem = 0;
    int index = indexAt(info.pt);
    if (index < 0) return -1;
    Parts parts = partsOf(index);
    for (int i = 0; i < int(columns.size()); ++i)
        if (columnRect(index, i).contains(info.pt)) info.iSubItem = i;
    // In report mode the rest of the row counts as label. In the other modes, the empty part of a
    // cell is nowhere, and iItem stays -1 although indexAt found an item.
    info.flags = parts.check.contains(info.pt)                           ? LVHT_ONITEMSTATEICON
                 : parts.icon.contains(info.pt)                          ? LVHT_ONITEMICON
                 : parts.label.contains(info.pt) || mode() == LVS_REPORT ? LVHT_ONITEMLABEL
                                                                         : LVHT_NOWHERE;
    if (info.flags != LVHT_NOWHERE) info.iItem = index;
    return info.iItem;
}

// Scrolls just as far as needed: an item whose left edge is at -30 moves the position back by 30,
// one that ends 50 beyond the right edge moves it forward by 50.
void ListView::show(int index) {
    settle();
    RECT bounds = boundsOf(index), area = client();
    bool moved = false;
    if (mode() == LVS_REPORT)
        moved = down.show(index);
    else if (mode() == LVS_LIST && (bounds.left < 0 || bounds.right > area.right))
        moved = across.scrollTo(across.position() + (bounds.left < 0 ? bounds.left : bounds.right - area.right));
    else if (mode() != LVS_LIST && (bounds.top < 0 || bounds.bottom > area.bottom))
        moved = down.scrollTo(down.position() + (bounds.top < 0 ? bounds.top : bounds.bottom - area.bottom));
    if (moved) repaint();
}

void ListView::repaintItem(int index) {
    RECT bounds = boundsOf(index), area = client();
    // In report mode, the row is repainted up to the edge of the window, even if the columns end
    // before it.
    bounds.right = mode() == LVS_REPORT ? area.right : bounds.right;
    if (bounds.bottom > area.top && bounds.top < area.bottom) repaint(&bounds);
}
