// Base class of drawing tools: points snap, the status bar and the rulers follow the pointer, and nothing is drawn on
// locked layers.
#pragma once

#include "drawing_tools/base/pointer_tool.h"
#include "drawing_tools/base/tool_commands.h"

class CTrackTool : public CPointerTool {
protected:
    CTrackTool() { leavesOnRequest = true; }
    HRESULT OnAttach(HWND mainFrame) override;
    HRESULT OnSetCursor(IVnxView& view) override;
    HRESULT OnMouseMove(IVnxView& view, POINT at) override;
    HRESULT OnPress(POINT at, IVnxMapper& mapper) override;
    void TrackPoint(POINT& current) override;
    void SetEndPoint(POINT& end) override;

    POINT snapped(IVnxMapper& mapper, int page, POINT point) const;

    Holder<IVnxUIManager> commands; // the document's commands
    HCURSOR cursor = nullptr;       // owned by the resource library
};
