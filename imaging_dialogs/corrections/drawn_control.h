// Base class of controls that draw themselves and can be dragged. They replace a frame in a dialog template. The dialog
// is notified at the end of each drag.
#pragma once

#include "platform/classes/wnd.h"

constexpr int dragEnded = 1044; // ID of the WM_COMMAND message

class DrawnControl : public CWnd {
protected:
    const MessageMap& GetMessageMap() const override;
    virtual void Draw(HDC dc, const RECT& area) = 0;
    // False: begins no drag, but still notifies the dialog when the button is released.
    virtual bool StartDrag(POINT point) = 0;
    virtual void Drag(POINT point) = 0;
    void TellEnd() const;

private:
    void OnPaint();
    bool OnEraseBkgnd() { return true; }
    int OnNcHitTest() { return HTCLIENT; } // the default for frames is HTTRANSPARENT
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    void OnCaptureChanged();
    bool isDragging = false;
};
