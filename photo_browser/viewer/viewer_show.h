// The interface of a running slide show, which the viewer calls. Viewers without a slide show are panes.
#pragma once

#include "platform/classes/message_map.h"

class ViewerShow {
public:
    // Called before the viewer's own message handlers. With an empty answer, these are called, too.
    virtual Answer OnMessage(UINT message, WPARAM wParam, LPARAM lParam) = 0;
    virtual void OnItemReady(int kind) = 0;   // a file is shown now or can't be shown; kind: KpxImageType
    virtual void OnItemClosed() = 0;          // must stop the picture's audio note
    virtual void OnBarHeight(int height) = 0; // height of the bar at the lower edge; 0 if there is none
    virtual int GetStripHeight() const = 0;   // height of the strip at the upper edge; 0 if it is hidden
    virtual void OnFrameShown() = 0;          // an animation was redrawn, so windows on top of it must be, too

protected:
    ~ViewerShow() = default;
};
