// A text field in the colours of the skin, and the brushes that other such controls share.
#pragma once

#include "photo_browser/base/own_messages.h"
#include "platform/classes/basic_controls.h"
#include "platform/classes/gdi_objects.h"

// Colours for the ground and the text of a control. Off, it has those of its parent.
class SkinBrushes {
public:
    bool Set(bool on); // false: nothing changed
    bool IsOn() const { return on; }
    void Renew(); // after another skin was loaded
    // Sets the colours and gives the brush for the ground.
    HBRUSH Apply(HDC dc, bool enabled) const;

private:
    bool on = false;
    CBrush window, face;
};

class CBrushEdit : public CEdit {
public:
    void SetSkinned(bool on);
    const MessageMap& GetMessageMap() const override;

private:
    Answer OnColor(HDC dc);
    void OnSkinChanged();

    SkinBrushes brushes;
};
