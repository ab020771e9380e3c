// The colours of fields that follow the skin: text on the window colour.
#pragma once

#include "platform/classes/gdi_objects.h"

class SkinnedColors {
public:
    bool set(bool on); // true: it was otherwise before
    bool isOn() const { return on; }
    void reload(); // after a change of the skin
    HBRUSH answer(HDC dc, bool disabled) const;

private:
    bool on = false;
    CBrush window, face;
};
