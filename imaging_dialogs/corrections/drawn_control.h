// A control that is drawn and dragged in the place of a dialog's frame. Its dialog hears of the end of each drag.
#pragma once

#include "platform/classes/wnd.h"

constexpr int dragEnded = 1044; // a command

class DrawnControl : public CWnd {
protected:
    const MessageMap& GetMessageMap() const override;
    virtual void Draw(HDC dc, const RECT& area) = 0;
    virtual bool StartDrag(POINT point) = 0; // false: only the end is told
    virtual void Drag(POINT point) = 0;
    void TellEnd() const;

private:
    void OnPaint();
    bool OnEraseBkgnd() { return true; }
    int OnNcHitTest() { return HTCLIENT; } // frames let the pointer through
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    void OnCaptureChanged() { isDragging = false; }
    bool isDragging = false;
};
