// An edit field whose colours can follow the skin.
#pragma once

#include "interface/skinned_colors.h"
#include "platform/classes/basic_controls.h"

class CBrushEdit : public CEdit {
public:
    void SetSkinned(bool on) { colors.set(on); }

protected:
    const MessageMap& GetMessageMap() const override;

private:
    Answer OnCtlColor(HDC dc);
    void OnSkinChanged();

    SkinnedColors colors;
};
