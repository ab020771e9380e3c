// What a running slide show does in its viewer. The viewer calls these; without a show it is a pane.
#pragma once

#include "platform/classes/message_map.h"

class ViewerShow {
public:
    // Before the viewer's own handlers; an empty answer lets them follow.
    virtual Answer OnMessage(UINT message, WPARAM wParam, LPARAM lParam) = 0;
    virtual void OnItemReady(int kind) = 0;   // KpxImageType: it is shown now, or nothing can be shown
    virtual void OnItemClosed() = 0;          // its audio note stops
    virtual void OnBarHeight(int height) = 0; // of the bar along the lower edge, 0 = none
    virtual int GetStripHeight() const = 0;   // along the upper edge, 0 = hidden
    virtual void OnFrameShown() = 0;          // an animation went on; what lies over it draws itself again

protected:
    ~ViewerShow() = default;
};
