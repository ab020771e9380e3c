// A grey bar with a line that sets the brightness of a picture, from half at the bottom to double at the top.
#pragma once

#include "imaging_dialogs/corrections/drawn_control.h"

class CLuminanceBar : public DrawnControl {
public:
    double GetValue() const { return value; } // from 0 to 1; 0.5 doesn't change the brightness
    void SetValue(double next);

private:
    void Draw(HDC dc, const RECT& area) override;
    bool StartDrag(POINT point) override;
    void Drag(POINT point) override;

    double value = 0.5;
};
