/*
 * Gives the edit field and the list of a combo box the colours of the skin, as long as these are
 * turned on. The colour messages are answered from the colours object, which OnSkinChanged()
 * reloads before it redraws the control.
 */
#include "interface/brush_combo_box.h"

#include "interface/own_messages.h"
#include "platform/windows/theme.h"

const MessageMap& CBrushComboBox::GetMessageMap() const {
    static const MessageMap map{
        CComboBox::GetMessageMap(),
        on<WM_CTLCOLOR>(&CBrushComboBox::OnCtlColor), // sent by its list and its edit field
        reflected<WM_CTLCOLOR>(&CBrushComboBox::OnCtlColor),
        on<MSG_SKIN_CHANGED>(&CBrushComboBox::OnSkinChanged),
    };
    return map;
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
