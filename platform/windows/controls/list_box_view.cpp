// The layout and painting of list boxes.
#include <algorithm>

#include "look_tokens.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/list_box_control.h"
#include "platform/windows/menu.h"

int ListBox::measure(int index) const {
    MEASUREITEMSTRUCT question;
    question.CtlType = ODT_LISTBOX;
    question.CtlID = UINT(id());
    question.itemID = uintptr_t(index);
    // A default that remains if the parent doesn't fill in a height.
    question.itemHeight = px(look::listRow);
    question.itemWidth = client().width();
    if (list.has(index)) question.itemData = list.items[size_t(index)].data;
    SendMessage(parent(), WM_MEASUREITEM, WPARAM(id()), LPARAM(&question));
    // At least 1, because heightOf() takes 0 for "not set" and updateScroller() divides by a
    // height.
    return std::max(question.itemHeight, 1);
}

int ListBox::heightOf(int index) const {
    int own = list.has(index) ? list.items[size_t(index)].height : 0;
    // The item's own height comes first, then that of all rows, then the default; 0 means that a
    // height isn't set. Any index without an item, such as -1, gives the common height.
    return own ? own : rowHeight ? rowHeight : px(look::listRow);
}

RECT ListBox::rectOf(int index) const {
    RECT area = client();
    int y = 0, top = down.position();
    // Adds up the heights between the first visible item and this one, since each may differ. With
    // item 3 at the top and rows of 20, item 1 gets 40, which is then negated to lie above the
    // client area.
    for (int i = std::min(top, index); i < std::max(top, index); ++i)
        y += heightOf(i);
    if (index < top) y = -y;
    return {area.left, y, area.right, y + heightOf(index)};
}

int ListBox::indexAt(POINT point) const {
    for (int i = down.position(), y = 0; i < list.count(); ++i) {
        y += heightOf(i);
        // A point above the client area ends the search at the first item with -1, the same result
        // as below the last; callers tell them apart by point.y.
        if (point.y < y) return point.y < 0 ? -1 : i;
    }
    return -1;
}

void ListBox::updateScroller() {
    // A page has as many items as fit at the end of the list, so that the last item can be fully visible.
    int room = client().height(), fits = 0;
    for (int i = list.count() - 1; i >= 0 && room >= heightOf(i); --i, ++fits)
        room -= heightOf(i);
    // If all items fit, the rest of the room is counted in common rows: 2 items of 20 in a height
    // of 100 leave 60, so a page has 5 rows. An empty list gets a page as well.
    if (fits == list.count()) fits += room / heightOf(-1);
    down.setRange(list.count(), fits);
}

void ListBox::resized() {
    updateScroller();
    repaint();
}

void ListBox::show(int index) {
    if (down.show(index)) repaint();
}

void ListBox::paint(HDC dc, const RECT& area) {
    Color text = enabled() ? Color::WindowText : Color::TextDisabled;
    fillGround(dc, area, WM_CTLCOLORLISTBOX, enabled() ? Color::Window : Color::Face, text);
    for (int i = down.position(); i < list.count(); ++i) {
        RECT rect = rectOf(i);
        // Items follow each other downwards, so none behind this one can be in the area.
        if (rect.top >= area.bottom) break;
        if (!RectVisible(dc, rect)) continue;
        ownerDrawn() ? paintByParent(dc, i, rect) : paintItem(dc, i, rect);
    }
    // Only after the loop, as paintByParent() compares both values to find out whether the
    // selection is new.
    shownCurrent = current;
}

void ListBox::paintItem(HDC dc, int index, const RECT& rect) const {
    const ListItem& item = list.items[size_t(index)];
    bool chosen = many() ? item.selected : index == current;
    // The open list of a combo box is highlighted like a focused one, even if the focus is
    // elsewhere.
    auto selection = !chosen                 ? Style::Selection::None
                     : focused() || hotTrack ? Style::Selection::Focused
                                             : Style::Selection::Quiet;
    if (chosen) Style::row(dc, rect, selection, themeColor(Color::Window));
    RECT text = rect;
    text.left += px(look::spaceInline);
    if (hasChecks()) {
        LookState state;
        state.disabled = !enabled();
        Style::checkMark(dc, rect.left + px(4), rect.top + (rect.height() - px(look::check)) / 2, MarkState(item.check),
                         state);
        text.left = rect.left + px(4 + look::check + look::spaceInline);
    }
    Style::text(dc, text, item.text, Style::rowText(selection, !enabled()), DT_NOPREFIX | DT_PATH_ELLIPSIS);
    // With multiple selection, the focus may be on an item that isn't selected, so it needs a mark
    // of its own.
    if (many() && focused() && index == focusItem) Style::focusFrame(dc, rect, Style::rowText(selection));
}

void ListBox::paintByParent(HDC dc, int index, const RECT& rect) const {
    const ListItem& item = list.items[size_t(index)];
    bool chosen = many() ? item.selected : index == current;
    DRAWITEMSTRUCT draw;
    draw.CtlType = ODT_LISTBOX;
    draw.CtlID = UINT(id());
    draw.itemID = uintptr_t(index);
    draw.hwndItem = window;
    draw.hDC = dc;
    draw.rcItem = rect;
    draw.itemData = item.data;
    // Tells the parent that the selection has moved since the last painting, not merely that the
    // item is drawn again.
    if (chosen && !many() && shownCurrent != current) draw.itemAction = ODA_SELECT;
    draw.itemState = (chosen ? UINT(ODS_SELECTED) : 0) | (enabled() ? 0 : UINT(ODS_DISABLED)) |
                     (focused() && index == focusItem ? UINT(ODS_FOCUS) : 0);
    // The parent may change colours, font or clipping while drawing; restoring them lets the next
    // item start from the same state.
    int state = SaveDC(dc);
    SetTextColor(dc, themeColor(chosen ? Color::HighlightText : Color::WindowText));
    SetBkColor(dc, themeColor(chosen ? Color::Highlight : Color::Window));
    SendMessage(parent(), WM_DRAWITEM, WPARAM(id()), LPARAM(&draw));
    RestoreDC(dc, state);
}
