// Paints in stages. If the parent sets a clip region in an item's first stage, it applies to everything that is drawn
// of this item.
#include <algorithm>

#include "look_tokens.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/list_view_control.h"
#include "platform/windows/image_list.h"

namespace {
// Unscaled; paintColumn passes it through px() before use.
constexpr int besideText = 6;

COLORREF given(COLORREF color, COLORREF usual) { return color == CLR_DEFAULT ? usual : color; }
} // namespace

// The order of the tests matters: a drop target looks chosen even if it isn't selected. While a
// name is edited, the editor has the focus, so that counts as focus of the list; otherwise the row
// would lose its focused look as soon as editing begins.
Style::Selection ListView::selectionOf(const Row& row) const {
    if (row.state & LVIS_DROPHILITED) return Style::Selection::Focused;
    if (!(row.state & LVIS_SELECTED)) return Style::Selection::None;
    if (focused() || (editor && GetFocus() == editor)) return Style::Selection::Focused;
    return hasStyle(LVS_SHOWSELALWAYS) ? Style::Selection::Quiet : Style::Selection::None;
}

// The parent's answer to the first stage decides whether the list paints its items itself, whether
// paintItem announces each item and whether a last stage follows.
void ListView::paint(HDC dc, const RECT& area) {
    FillSolidRect(dc, area, groundColor());
    NMLVCUSTOMDRAW draw;
    draw.nmcd.hdc = dc;
    draw.nmcd.rc = area;
    draw.nmcd.dwDrawStage = CDDS_PREPAINT;
    LRESULT answers = notify(NM_CUSTOMDRAW, draw.nmcd.hdr);
    if (answers & CDRF_SKIPDEFAULT) return;
    if (!count()) paintEmptyText(dc, area);
    int saved = SaveDC(dc);
    // Finds the first item in sight without testing the earlier ones. Report positions count rows,
    // the others count pixels and are turned into lines first: in list mode at position 450, with
    // cells 200 wide and 10 items per line, 450 / 200 * 10 gives item 20. The lower bound of 1
    // avoids a division by zero.
    int first = std::max(0, mode() == LVS_REPORT ? down.position()
                            : mode() == LVS_LIST ? across.position() / std::max<int>(cell.cx, 1) * perLine
                                                 : down.position() / std::max<int>(cell.cy, 1) * perLine);
    for (int i = first; i < count(); ++i) {
        RECT bounds = boundsOf(i);
        // Positions grow with the index, along x in list mode and along y otherwise, so the first
        // item beyond the area ends the loop.
        if (mode() == LVS_LIST ? bounds.left >= area.right : bounds.top >= area.bottom) break;
        // Drops a clip region that the parent set for the previous item, which would otherwise cut
        // off this one.
        SelectClipRgn(dc, nullptr);
        if (RectVisible(dc, bounds)) paintItem(dc, i, answers);
        // The parent's code runs while an item is painted and may destroy the list, so no further
        // item is touched then.
        if (!alive()) return;
    }
    // Also undoes the last item's clip, so that the last stage and the selection frame aren't cut
    // off by it.
    RestoreDC(dc, saved);
    draw.nmcd.dwDrawStage = CDDS_POSTPAINT;
    if (answers & CDRF_NOTIFYPOSTPAINT) notify(NM_CUSTOMDRAW, draw.nmcd.hdr);
    if (frameStart) Style::frame(dc, frameRect(), themeColor(Color::IconQuiet));
}

// The control's own text is displayed if there are no items.
void ListView::paintEmptyText(HDC dc, RECT area) const {
    if (mode() == LVS_REPORT) area.top += headerHeight;
    Style::text(dc, area, text(), themeColor(Color::WindowText), DT_CENTER | DT_NOPREFIX);
}

void ListView::paintItem(HDC dc, int index, LRESULT answers) {
    const Row& row = *at(index);
    NMLVCUSTOMDRAW draw;
    draw.nmcd.hdc = dc;
    draw.nmcd.rc = boundsOf(index);
    draw.nmcd.dwItemSpec = uintptr_t(index);
    draw.nmcd.lItemlParam = row.param;
    draw.nmcd.uItemState = (row.state & LVIS_SELECTED ? UINT(CDIS_SELECTED) : 0) |
                           (focused() && row.state & LVIS_FOCUSED ? UINT(CDIS_FOCUS) : 0);
    LRESULT answer = 0;
    if (answers & CDRF_NOTIFYITEMDRAW) {
        draw.nmcd.dwDrawStage = CDDS_ITEMPREPAINT;
        answer = notify(NM_CUSTOMDRAW, draw.nmcd.hdr);
    }
    // The parent may have deleted the item during the notification, so it is looked up again and
    // row is no longer used.
    if (!(answer & CDRF_SKIPDEFAULT) && at(index))
        mode() == LVS_REPORT ? paintRow(dc, index, draw, answer) : paintLabelled(dc, index, draw);
    draw.nmcd.dwDrawStage = CDDS_ITEMPOSTPAINT;
    if (answer & CDRF_NOTIFYPOSTPAINT) notify(NM_CUSTOMDRAW, draw.nmcd.hdr);
}

void ListView::paintPictures(HDC dc, const Parts& parts, const Row& row, int image, const NMLVCUSTOMDRAW& draw) const {
    if (hasChecks()) {
        LookState state;
        state.disabled = !enabled();
        // State image 2 means checked; 1, which setExStyle gives to rows without a state image, is
        // drawn as off.
        bool on = (row.state & LVIS_STATEIMAGEMASK) == INDEXTOSTATEIMAGEMASK(2);
        Style::checkMark(dc, parts.check.left, parts.check.top, on ? MarkState::On : MarkState::Off, state);
    }
    if (image < 0) return;
    const HIMAGELIST list = images[mode() == LVS_ICON ? LVSIL_NORMAL : LVSIL_SMALL];
    const int x = parts.icon.left, y = parts.icon.top;
    // Both colours must come from the parent; the picture is then drawn in the text colour. A
    // focused selection in report mode is tested first and wins.
    const bool hasOwnGround = draw.clrText != CLR_DEFAULT && draw.clrTextBk != CLR_DEFAULT && mode() != LVS_ICON;
    if (mode() == LVS_REPORT && selectionOf(row) == Style::Selection::Focused)
        ImageList_DrawChosen(list, image, dc, x, y);
    else if (hasOwnGround)
        ImageList_DrawSign(list, image, dc, x, y, draw.clrText);
    else
        ImageList_Draw(list, image, dc, x, y);
}

// Requests the first column first, since the parent may set the texts of the others at the same time.
void ListView::paintRow(HDC dc, int index, NMLVCUSTOMDRAW& draw, LRESULT answers) {
    int image = 0;
    std::string name = ask(index, 0, &image);
    if (!at(index)) return;
    RECT bounds = boundsOf(index);
    Style::row(dc, bounds, selectionOf(*at(index)), given(draw.clrTextBk, groundColor()));
    // Starts with the colours chosen for the item. Since it lives outside the loop, a colour that
    // the parent sets for one column also applies to the next ones until it is changed.
    NMLVCUSTOMDRAW part = draw;
    for (int column = 0; column < int(columns.size()) && at(index); ++column) {
        RECT place = columnRect(index, column);
        if (place.empty() || !RectVisible(dc, place)) continue;
        LRESULT answer = 0;
        part.iSubItem = column;
        part.nmcd.rc = place;
        part.nmcd.dwDrawStage = CDDS_ITEMPREPAINT | CDDS_SUBITEM;
        // Here answers is the parent's reply to this item's first stage, not to that of the whole
        // list, so columns are announced only if that reply asked for it.
        if (answers & CDRF_NOTIFYSUBITEMDRAW) answer = notify(NM_CUSTOMDRAW, part.nmcd.hdr);
        if (!(answer & CDRF_SKIPDEFAULT) && at(index)) {
            if (!column) paintPictures(dc, partsOf(index), *at(index), image, draw);
            // The row's ground is already there, so a column is filled only if its colour differs,
            // and not in a selected row, where it would hide the selection.
            if (part.clrTextBk != draw.clrTextBk && selectionOf(*at(index)) == Style::Selection::None)
                FillSolidRect(dc, place, given(part.clrTextBk, groundColor()));
            paintColumn(dc, index, column, part, column ? ask(index, column) : name);
        }
        part.nmcd.dwDrawStage = CDDS_ITEMPOSTPAINT | CDDS_SUBITEM;
        if (answer & CDRF_NOTIFYPOSTPAINT) notify(NM_CUSTOMDRAW, part.nmcd.hdr);
    }
    if (at(index) && focused() && at(index)->state & LVIS_FOCUSED)
        Style::focusFrame(dc, bounds, Style::rowText(selectionOf(*at(index))));
}

void ListView::paintColumn(HDC dc, int index, int column, const NMLVCUSTOMDRAW& draw, std::string_view text) {
    if (text.empty() || !at(index)) return;
    RECT place = columnRect(index, column);
    // The first column's text begins after the check box and the picture, the other texts after a
    // fixed gap.
    place.left = column ? place.left + px(besideText) : partsOf(index).label.left;
    place.right -= px(besideText);
    auto selection = selectionOf(*at(index));
    COLORREF color =
        selection == Style::Selection::Focused ? Style::rowText(selection) : given(draw.clrText, lettersColor());
    if (!place.empty()) Style::text(dc, place, text, color, columns[size_t(column)].format | DT_NOPREFIX);
}

// In list and icon mode, only the name is highlighted, as in trees.
void ListView::paintLabelled(HDC dc, int index, const NMLVCUSTOMDRAW& draw) {
    int image = 0;
    std::string name = ask(index, 0, &image);
    if (!at(index)) return;
    Parts parts = partsOf(index);
    const Row& row = *at(index);
    auto selection = selectionOf(row);
    paintPictures(dc, parts, row, image, draw);
    COLORREF ground = given(draw.clrTextBk, groundColor());
    // The whole ground was filled before the items, so an unselected name with the usual colour
    // needs nothing behind it.
    if (selection != Style::Selection::None || ground != groundColor()) Style::row(dc, parts.label, selection, ground);
    COLORREF color =
        selection == Style::Selection::Focused ? Style::rowText(selection) : given(draw.clrText, lettersColor());
    paintName(dc, parts.label, name, color);
    if (focused() && row.state & LVIS_FOCUSED) Style::focusFrame(dc, parts.label, Style::rowText(selection));
}
