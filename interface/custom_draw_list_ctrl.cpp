/*
 * Translates the custom draw stages of a list view into calls for the list, its items and its
 * columns. Before an item or a column, its font and colours are set, and the drawing function
 * tells whether the list view still has to draw. The stage afterwards allows additions and
 * restores the font. Windows sends the later stages just if the answer to an earlier one asks for
 * them, so the return values drive the whole sequence.
 */
#include "interface/custom_draw_list_ctrl.h"

namespace {
// The answer to the list view: either everything was drawn, or a font or colours may have been set.
LRESULT answerTo(bool drawn) { return (drawn ? CDRF_SKIPDEFAULT : CDRF_NEWFONT) | CDRF_NOTIFYPOSTPAINT; }
} // namespace

const MessageMap& CCustomDrawListCtrl::GetMessageMap() const {
    static const MessageMap map{CListCtrl::GetMessageMap(),
                                reflectedNotify(NM_CUSTOMDRAW, &CCustomDrawListCtrl::OnCustomDraw)};
    return map;
}

Answer CCustomDrawListCtrl::OnCustomDraw(NMLVCUSTOMDRAW& draw) {
    const HDC dc = draw.nmcd.hdc;
    Item item{int(draw.nmcd.dwItemSpec), draw.nmcd.uItemState & ~CDIS_SELECTED, draw.nmcd.lItemlParam, draw.iSubItem};
    // The selection is taken from the item, as the flag in the notification can also be set for
    // unselected items if the list always shows its selection.
    if (GetItemState(item.index, LVIS_SELECTED)) item.state |= CDIS_SELECTED;
    const auto use = [&](const Look& look, HFONT& before) {
        if (look.font) before = SelectObject(dc, look.font);
        draw.clrText = look.text;
        draw.clrTextBk = look.ground;
    };
    const auto restore = [&](HFONT& before) {
        // Emptied at once, so that a following item without a font of its own doesn't select an
        // outdated one.
        if (before) SelectObject(dc, std::exchange(before, nullptr));
    };
    switch (draw.nmcd.dwDrawStage) {
    case CDDS_PREPAINT: DrawBefore(dc); return CDRF_NOTIFYITEMDRAW | CDRF_NOTIFYPOSTPAINT;
    case CDDS_POSTPAINT: DrawAfter(dc); break;
    case CDDS_ITEMPREPAINT: {
        use(GetItemLook(item), fontBeforeItem);
        const LRESULT answer = answerTo(DrawItem(dc, item) == Drawn::Itself);
        return HasDrawnColumns(item) ? answer | CDRF_NOTIFYSUBITEMDRAW : answer;
    }
    case CDDS_ITEMPOSTPAINT:
        DrawAfterItem(dc, item);
        restore(fontBeforeItem);
        break;
    case CDDS_SUBITEM | CDDS_ITEMPREPAINT:
        // The column stages come between the two stages of their item, so the column needs its own
        // variable for the previous font.
        use(GetColumnLook(item), fontBeforeColumn);
        return answerTo(DrawColumn(dc, item) == Drawn::Itself);
    case CDDS_SUBITEM | CDDS_ITEMPOSTPAINT:
        DrawAfterColumn(dc, item);
        restore(fontBeforeColumn);
        break;
    }
    return CDRF_DODEFAULT;
}
