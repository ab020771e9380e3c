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

    Holder<HostState> texts;
    CProgressCtrl progress;
};
