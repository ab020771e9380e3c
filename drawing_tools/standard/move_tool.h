// Moves the page with the middle button, or with Alt and the left one (many desktops use that for windows). The wheel
// scrolls. Pressing Alt while another tool drags something suspends snapping.
#pragma once

#include <optional>

#include "drawing_tools/base/tool_base.h"

class CMoveTool final : public CToolBase {
private:
    HRESULT OnSetCursor(IVnxView& over) override;
    HRESULT OnLButtonDown(IVnxView& over, POINT at) override;
    HRESULT OnMButtonDown(IVnxView& over, POINT at) override;
    HRESULT OnMouseMove(IVnxView& over, POINT at) override;
    HRESULT OnLButtonUp(IVnxView& over, POINT at) override;
    HRESULT OnMButtonUp(IVnxView& over, POINT at) override;
    HRESULT OnMouseWheel(IVnxView& over, POINT at, int delta) override;
    HRESULT OnModifierDown(uint32_t key) override;
    HRESULT OnModifierUp(uint32_t key) override;
    void OnViewDeactivated(IVnxView& left) override;
    void OnDetach() override;

    struct Pan {
        Holder<IVnxView> view;
        POINT last; // the last position of the pointer
        bool isByAlt;
    };
    HRESULT start(IVnxView& over, POINT at);
    HRESULT stop(); // S_FALSE: the page wasn't being moved
    void freePoints(bool free);

    std::optional<Pan> pan;
    bool isLeftDown = false; // another tool may be dragging
    bool isMiddleDown = false;
    bool isAltDown = false;
    bool arePointsFree = false;
};
