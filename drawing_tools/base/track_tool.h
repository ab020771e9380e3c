// Tools that draw: their points snap, the status row and the rulers follow the mouse, and locked layers stay as they
// are. Enter stands for a drag over the middle of the page.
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
    HRESULT OnKey(uint32_t key) override;
    void TrackPoint(POINT& current) override;
    void SetEndPoint(POINT& end) override;

    // How large Enter draws on a page of which so much is seen, in pixels. Nothing: only the mouse draws.
    virtual SIZE sizeByKey(SIZE /*seen*/) const { return {}; }
    virtual bool isDrawnFromCenter() const { return false; }

    POINT snapped(IVnxMapper& mapper, int page, POINT point) const;

    Holder<IVnxUIManager> commands; // of the document
    HCURSOR cursor = nullptr;       // kept by its library

private:
    RECT seenPage() const;
};
