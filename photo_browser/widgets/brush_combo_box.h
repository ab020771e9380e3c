// A combo box that can follow the skin.
#pragma once

#include "photo_browser/widgets/skinned_colors.h"
#include "platform/classes/choice_controls.h"

class CBrushComboBox : public CComboBox {
public:
    void SetSkinned(bool on) { colors.set(on); }
    COLORREF GetSysColor(int index) const; // the skin's, or the system's

protected:
    const MessageMap& GetMessageMap() const override;

private:
    Answer OnCtlColor(HDC dc);
    void OnSkinChanged();

    SkinnedColors colors;
};
