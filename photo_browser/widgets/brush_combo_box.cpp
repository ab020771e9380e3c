/*
 * Takes the combo box's colours from the skin while that option is on. Colour messages sent to it
 * and those reflected back to it end in one handler, which gives an empty answer while the option
 * is off; skin changes are then ignored too.
 */
#include "photo_browser/widgets/brush_combo_box.h"

#include "photo_browser/base/own_messages.h"
#include "photo_browser/base/skin.h"

const MessageMap& CBrushComboBox::GetMessageMap() const {
    static const MessageMap map{
        CComboBox::GetMessageMap(),
        on<WM_CTLCOLOR>(&CBrushComboBox::OnCtlColor), // for its list and field
        reflected<WM_CTLCOLOR>(&CBrushComboBox::OnCtlColor),
        on<MSG_SKIN_CHANGED>(&CBrushComboBox::OnSkinChanged),
    };
    return map;
}

COLORREF CBrushComboBox::GetSysColor(int index) const {
    return colors.isOn() ? SkinGetSysColor(index) : ::GetSysColor(index);
}

Answer CBrushComboBox::OnCtlColor(HDC dc) {
    if (!colors.isOn()) return {};
    return LRESULT(colors.answer(dc, false));
}

void CBrushComboBox::OnSkinChanged() {
    if (!colors.isOn()) return;
    colors.reload();
    RedrawWindow(*this, nullptr, true, true);
}
