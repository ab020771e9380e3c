// Zooms once: to a dragged frame, or at the clicked point. With Shift, it zooms out.
#pragma once

#include "drawing_tools/base/pointer_tool.h"

HCURSOR zoomCursor(bool zoomsIn);

class CZoomTool final : public CPointerTool {
public:
    CZoomTool();

private:
    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override;
    HRESULT OnSetCursor(IVnxView& over) override;
    // Pressing passes false and releasing true, so the direction follows the state of the key and
    // isn't toggled: repeated key-down events give the same result.
    HRESULT OnModifierDown(uint32_t key) override { return follow(key, false); }
    HRESULT OnModifierUp(uint32_t key) override { return follow(key, true); }
    HRESULT OnOtherEvent(IVnxTool* sender, uint32_t code, void* record) override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    // The point stays unchanged. The start of a drag is only the moment to remember which view it
    // began in.
    void SetStartPoint(POINT&) override { dragged = &dragView(); }
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;

    HRESULT follow(uint32_t key, bool zoomsIn);
    void switchCommand(bool on) const;

    bool zoomsIn = true;
    Holder<IVnxView> dragged;
};
