// Controls that pass the focus on, and a bold text.
#pragma once

#include "interface/brush_combo_box.h"
#include "platform/classes/basic_controls.h"

// Edits a name in its place, and holds the mouse to notice clicks elsewhere. At the end it gives the focus to its
// parent, which gets EN_KILLFOCUS and reads the text if IsCancelled() is false.
class CInPlaceEdit : public CEdit {
public:
    void StartCapture() { SetCapture(*this); }
    bool IsCancelled() const { return cancelled; }
    bool PreTranslateMessage(MSG& message) override;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnLButtonDown(UINT keys, POINT point) { pressed(WM_LBUTTONDOWN, keys, point); }
    void OnRButtonDown(UINT keys, POINT point) { pressed(WM_RBUTTONDOWN, keys, point); }
    void keepCapture();
    void OnMouseWheel(UINT keys, int delta, POINT screen);
    void pressed(UINT message, UINT keys, POINT point);
    void end(bool cancel);

    bool cancelled = true;
};

// An editable number with a list of common values.
class CComboEx : public CBrushComboBox {
public:
    void SetFocusAfterEnter(HWND window) { focusAfterEnter = window; }
    bool PreTranslateMessage(MSG& message) override;

private:
    HWND focusAfterEnter = nullptr;
};

// A slider for toolbars. It never keeps the focus.
class CFlatSlider : public CSliderCtrl {
public:
    bool flat = false; // draws a groove with a plain thumb on the toolbar's colour

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnSetFocus(HWND before);
    void OnPaint();
};

// A bold text with a transparent background.
class CBannerStatic : public CStatic {
public:
    void SetBoldFont();

protected:
    const MessageMap& GetMessageMap() const override;

private:
    HBRUSH OnCtlColor(HDC dc);
};
