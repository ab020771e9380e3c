// A small drawing in a dialog in which the user points at something.
#pragma once

#include "platform/classes/wnd.h"

#pragma GCC visibility push(default)

class PickArea : public CWnd {
public:
    std::function<void(HDC, const RECT&)> draw;
    std::function<void(POINT)> pick; // also while it is dragged: the point is kept inside

    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp() { ReleaseCapture(); }
    int OnNcHitTest() { return HTCLIENT; } // statics let the pointer through
    bool OnEraseBkgnd() { return true; }
};

#pragma GCC visibility pop
