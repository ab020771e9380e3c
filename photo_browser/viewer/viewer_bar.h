// A bar along the viewer's lower edge. One at most is shown: the first that applies.
#pragma once

#include "platform/classes/wnd.h"

class CViewerWnd;

class CViewerBar : public CWnd {
public:
    explicit CViewerBar(CViewerWnd& viewer)
        : viewer(viewer) {}
    virtual bool Applies() const = 0;  // to what is shown now
    virtual int GetHeight() const = 0; // that it takes from the picture
    virtual void Fill() {}             // from what is shown now
    virtual void MoveInto(const RECT& client) {
        MoveWindow(*this, client.left, client.bottom - GetHeight(), client.width(), GetHeight(), true);
    }

protected:
    CViewerWnd& viewer;
};
