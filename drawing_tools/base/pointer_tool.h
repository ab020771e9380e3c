// Tools that aren't bound to one object: they drag something over the page, and may leave after it.
#pragma once

#include "drawing_tools/base/drag_tool.h"

class CPointerTool : public CDragTool {
protected:
    HRESULT OnLButtonDown(IVnxView& view, POINT at) override;
    HRESULT OnDragEnded(IVnxView& view, POINT at, HRESULT result) override;
    HRESULT OnKey(uint32_t key) override;
    void OnRemoveRequest() override;
    void OnDetach() override;

    bool isForOneDrag = false;    // it leaves after it, after a refused press and on Esc
    bool staysOnce = false;       // but not after the next one
    bool editsAfterwards = false; // what was drawn shows its own handles
    int32_t ownMode = -1;         // the value of ObjectCommands::currentTool: while it is that, the usual tool follows
};
