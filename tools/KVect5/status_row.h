// The line below the page: where the pointer is, how large something, what is selected; and how far long work has come.
#pragma once

#include "drawing/services/host_state.h"
#include "interface/status_bar_ex.h"
#include "platform/classes/basic_controls.h"

class StatusRow : public CStatusBarEx {
public:
    // Tools and the library write there from now on.
    void connect();
    void disconnect();
    void place(const RECT& row, int firstWidth); // in pixels; the first pane stands below the palette

private:
    class Texts;
    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    int OnNcHitTest(POINT screen);
    RECT sizeGrip() const; // empty while the window fills the screen

    Holder<HostState> texts;
    CProgressCtrl progress;
};
