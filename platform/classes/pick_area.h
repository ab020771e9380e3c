// A small drawing in a dialog in which the user selects a point.
#pragma once

#include "platform/classes/wnd.h"

#pragma GCC visibility push(default)

class PickArea : public CWnd {
public:
    std::function<void(HDC, const RECT&)> draw;
    std::function<void(POINT)> pick; // also called while dragging: the point is kept inside of the area

    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp() { ReleaseCapture(); }
    int OnNcHitTest() { return HTCLIENT; } // required, since static controls don't get mouse messages
    bool OnEraseBkgnd() { return true; }
};

#pragma GCC visibility pop
