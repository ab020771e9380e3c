// Base class of tools that aren't bound to one object: they drag something on the page, and can end themselves
// afterwards.
#pragma once

#include "drawing_tools/base/drag_tool.h"

class CPointerTool : public CDragTool {
protected:
    HRESULT OnLButtonDown(IVnxView& view, POINT at) override;
    HRESULT OnDragEnded(IVnxView& view, POINT at, HRESULT result) override;
    HRESULT OnKey(uint32_t key) override;
    void OnRemoveRequest() override;
    void OnDetach() override;

    bool isForOneDrag = false;    // ends after a drag, after a press that begins none, and on Escape
    bool staysOnce = false;       // doesn't end after the next drag
    bool editsAfterwards = false; // starts editing the new object by its own handles
    // If this is the value of ObjectCommands::currentTool when the tool ends, the default tool is started.
    int32_t ownMode = -1;
};
