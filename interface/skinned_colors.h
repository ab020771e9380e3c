// The colours of controls that follow the skin: the text colour on the window colour.
#pragma once

#include "platform/classes/gdi_objects.h"

class SkinnedColors {
public:
    bool set(bool on); // returns true if this is a change
    bool isOn() const { return on; }
    void reload(); // to be called after a change of the skin
    HBRUSH answer(HDC dc, bool disabled) const;

private:
    bool on = false;
    CBrush window, face;
};
