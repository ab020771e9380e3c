// The status bar: the position of the pointer, a size, the selection, and the progress of long operations.
#pragma once

#include "drawing/services/host_state.h"
#include "interface/status_bar_ex.h"
#include "platform/classes/basic_controls.h"

class StatusRow : public CStatusBarEx {
public:
    // Registers the status values, so that tools and the drawing library can set them.
    void connect();
    void disconnect();
    void place(const RECT& row, int firstWidth); // in pixels; the first pane is below the palette

private:
    class Texts;
    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    int OnNcHitTest(POINT screen);
    RECT sizeGrip() const; // empty if the window is maximised

    Holder<HostState> texts;
    CProgressCtrl progress;
};
