// Tools that draw: their points snap, the status row and the rulers follow the mouse, and locked layers stay as they
// are.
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

    Holder<IVnxUIManager> commands; // of the document
    HCURSOR cursor = nullptr;       // kept by its library
};
