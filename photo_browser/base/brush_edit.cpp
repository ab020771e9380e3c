/*
 * Colours an edit field by answering the colour requests reflected from its parent. SkinBrushes
 * keeps the brushes between requests and renews them when the skin changes.
 */
#include "photo_browser/base/brush_edit.h"

#include "photo_browser/base/skin.h"

bool SkinBrushes::Set(bool wanted) {
    if (wanted == on) return false;
    on = wanted;
    Renew();
    return true;
}

void SkinBrushes::Renew() {
    window = on ? CreateSolidBrush(SkinGetSysColor(COLOR_WINDOW)) : nullptr;
    face = on ? CreateSolidBrush(SkinGetSysColor(COLOR_BTNFACE)) : nullptr;
}

// Call only while on, since both brushes are null otherwise. The brush remains owned by this
// object and is replaced by the next Renew().
HBRUSH SkinBrushes::Apply(HDC dc, bool enabled) const {
    SetBkColor(dc, SkinGetSysColor(enabled ? COLOR_WINDOW : COLOR_BTNFACE));
    SetTextColor(dc, SkinGetSysColor(COLOR_WINDOWTEXT));
    return enabled ? window : face;
}

const MessageMap& CBrushEdit::GetMessageMap() const {
    // Windows sends WM_CTLCOLORSTATIC instead for disabled and read-only fields, so both messages
    // are needed.
    static const MessageMap map{
        CEdit::GetMessageMap(),
        reflected<WM_CTLCOLOREDIT>(&CBrushEdit::OnColor),
        reflected<WM_CTLCOLORSTATIC>(&CBrushEdit::OnColor),
        on<MSG_SKIN_CHANGED>(&CBrushEdit::OnSkinChanged),
    };
    return map;
}

void CBrushEdit::SetSkinned(bool on) {
    if (brushes.Set(on)) InvalidateRect(*this);
}

Answer CBrushEdit::OnColor(HDC dc) {
    if (!brushes.IsOn()) return {};
    return LRESULT(brushes.Apply(dc, IsWindowEnabled(*this)));
}

void CBrushEdit::OnSkinChanged() {
    if (!brushes.IsOn()) return;
    brushes.Renew();
    InvalidateRect(*this);
    UpdateWindow(*this);
}
