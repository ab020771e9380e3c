/*
 * Answers the colour messages of an edit field from the colours object, if this is on, and reloads
 * it when the skin changes.
 */
#include "interface/brush_edit.h"

#include "interface/own_messages.h"

const MessageMap& CBrushEdit::GetMessageMap() const {
    static const MessageMap map{
        CEdit::GetMessageMap(),
        reflected<WM_CTLCOLOR>(&CBrushEdit::OnCtlColor),
        on<MSG_SKIN_CHANGED>(&CBrushEdit::OnSkinChanged),
    };
    return map;
}

Answer CBrushEdit::OnCtlColor(HDC dc) {
    if (!colors.isOn()) return {};
    // The enabled state is read at each message, so it needn't be stored.
    return LRESULT(colors.answer(dc, !IsWindowEnabled(*this)));
}

void CBrushEdit::OnSkinChanged() {
    if (!colors.isOn()) return;
    colors.reload();
    RedrawWindow(*this, nullptr, true, true);
}
