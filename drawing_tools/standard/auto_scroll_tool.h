// Scrolls the page when something is dragged to the border of its view, and continues the drag with mouse events. Draws
// nothing.
#pragma once

#include "drawing_tools/base/tool_base.h"

class CAutoScrollTool final : public CToolBase {
private:
    HRESULT OnLButtonDown(IVnxView& over, POINT at) override;
    HRESULT OnMouseMove(IVnxView& over, POINT at) override;
    HRESULT OnLButtonUp(IVnxView& over, POINT at) override;
    void OnViewDeactivated(IVnxView& left) override;
    HRESULT OnTimer(IVnxView& over, uintptr_t id) override;
    HRESULT OnOtherEvent(IVnxTool* sender, uint32_t code, void* record) override;

    void start(IVnxView& over);
    void stop();
    void scroll(const SIZE& way, POINT pointer);

    Holder<IVnxView> scrolled; // the view for which the timer runs; otherwise null
    uint32_t timer = 0;
    int ticksAtBorder = 0;
    int suspensions = 0; // number of tools that move the page themselves (ToolMessage::panningBegan)
    bool isPressed = false;
    bool hasScrolled = false;
};
