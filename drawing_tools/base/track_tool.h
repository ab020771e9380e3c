// Base class of drawing tools: points snap, the status bar and the rulers follow the pointer, and nothing is drawn on
// locked layers. Enter works like a drag in the middle of the page.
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

    // The size in pixels of the shape that Enter draws; `seen` is the visible size of the page. Zero: Enter draws
    // nothing.
    virtual SIZE sizeByKey(SIZE /*seen*/) const { return {}; }
    virtual bool isDrawnFromCenter() const { return false; }

    POINT snapped(IVnxMapper& mapper, int page, POINT point) const;

    Holder<IVnxUIManager> commands; // the document's commands
    HCURSOR cursor = nullptr;       // owned by the resource library

private:
    RECT seenPage() const;
};
