// Zooms with Ctrl and the wheel or the right button, with a frame while Ctrl and Space are pressed, and by commands.
#pragma once

#include "drawing_tools/base/tool_base.h"
#include "drawing_tools/standard/command_set.h"

class CViewTool final : public CToolBase {
private:
    HRESULT OnAttach(HWND mainFrame) override;
    HRESULT OnSetCursor(IVnxView& over) override;
    HRESULT OnLButtonDown(IVnxView& over, POINT at) override;
    HRESULT OnRButtonDown(IVnxView& over, POINT at) override;
    HRESULT OnMouseWheel(IVnxView& over, POINT at, int delta) override;
    HRESULT OnModifierDown(uint32_t key) override { return followKeys(key, true); }
    HRESULT OnModifierUp(uint32_t key) override { return followKeys(key, false); }
    HRESULT OnCommand(const InvokedItem& command) override;
    void OnViewActivated(IVnxView& active) override;
    void OnViewDeactivated(IVnxView&) override { state = State::idle; }
    void OnSelectionChanged(bool) override { enableCommands(); }
    void OnNotify(IVnxTool* sender, uint32_t code, void* record) override;

    HRESULT followKeys(uint32_t key, bool isDown);
    HRESULT startZoomTool();
    void enableCommands() const;

    enum class State { idle, zoomsIn, zoomsOut };
    State state = State::idle; // what a press does
    Holder<IVnxUIManager> ofDocument;
    CommandSet viewCommands; // commands of the active view
};
