// A disc with all hues, whose saturation decreases toward the centre. The position of the marker selects the colour
// that is added to a picture. The fields below show the shares of red, green and blue in percent. The middle button
// picks a colour from anywhere on the screen.
#pragma once

#include "imaging_dialogs/corrections/drawn_control.h"
#include "imaging_dialogs/corrections/hsl.h"
#include "platform/classes/basic_controls.h"

class CColorBalanceWheel : public DrawnControl {
public:
    COLORREF GetColor() const { return HslToColour({chosen.hue, chosen.saturation, 0.5}); }
    void SetColor(COLORREF color); // ignores the lightness
    static double FactorOf(int channel) { return (channel - 128) / 510.0 + 1; }

private:
    const MessageMap& GetMessageMap() const override;
    void OnAttach() override;
    void Draw(HDC dc, const RECT& area) override;
    bool StartDrag(POINT point) override;
    void Drag(POINT point) override;
    void OnMButtonDown() { SetCapture(*this); }
    void OnMButtonUp(UINT keys, POINT point);
    void change(const Hsl& next);

    Hsl chosen{0, 0, 0.5};
    CEdit shares[3];
};
