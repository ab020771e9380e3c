// Moves the page under the mouse: with the middle button, or with Alt and the left one, which many desktops keep for
// themselves. The wheel scrolls. Alt during another tool's drag lets its points go free.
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
        POINT last; // where the mouse was
        bool isByAlt;
    };
    HRESULT start(IVnxView& over, POINT at);
    HRESULT stop(); // S_FALSE: the page didn't move
    void freePoints(bool free);

    std::optional<Pan> pan;
    bool isLeftDown = false; // another tool may be at work
    bool isMiddleDown = false;
    bool isAltDown = false;
    bool arePointsFree = false;
};
