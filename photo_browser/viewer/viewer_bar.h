// Base class of the bars at the viewer's lower edge. At most one is shown: the first that applies to the current file.
#pragma once

#include "platform/classes/wnd.h"

class CViewerWnd;

class CViewerBar : public CWnd {
public:
    explicit CViewerBar(CViewerWnd& viewer)
        : viewer(viewer) {}
    virtual bool Applies() const = 0;  // whether it is useful for the current file
    virtual int GetHeight() const = 0; // height that it takes from the picture
    virtual void Fill() {}             // updates the bar for the current file
    virtual void MoveInto(const RECT& client) {
        MoveWindow(*this, client.left, client.bottom - GetHeight(), client.width(), GetHeight(), true);
    }

protected:
    CViewerWnd& viewer;
};
