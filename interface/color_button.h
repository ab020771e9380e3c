// A button that shows a colour and lets the user choose another one. After each change the parent gets the button's
// command and can read the colour.
#pragma once

#include "platform/classes/basic_controls.h"
#include "platform/classes/data_exchange.h"
#include "platform/classes/tool_tip_ctrl.h"

class CColorButton : public CButton {
public:
    CColorButton();

    void SetColor(COLORREF newColor);
    COLORREF GetColor() const { return color; }
    void ShowColorTip(bool on) { colorTip = on; } // to be called before the window is created

    // To be set before the button is shown.
    enum class Look { Raised, Flat, FlatWithBlackFrame } look = Look::Raised;
    int paletteIndex = -1; // also shown in the tooltip; -1: none
    bool clickable = true;

protected:
    const MessageMap& GetMessageMap() const override;
    void OnAttach() override;

private:
    void OnDrawItem(const DRAWITEMSTRUCT& item);
    void OnLButtonDown();
    Answer OnClicked();
    void chooseColor();
    Answer OnSetCursor();
    void drawRaised(const DRAWITEMSTRUCT& item) const;

    CToolTipCtrl toolTip;
    COLORREF color;
    bool colorTip = false;
    bool isTelling = false; // the next click notification is for the parent
};

void DDX_ColorButton(CDataExchange& data, CColorButton& button, COLORREF& color);
