// Converts user input in the views of drawings into events for the tools. Modifier keys are tracked in all windows of
// the program. Everything runs on the library's main thread.
#pragma once

#include "drawing/services/tool_events.h"

struct MSG;
class IVnxView;

enum ToolKey : uint32_t { // values of ToolEvent::key
    escapeKey = 1,
    returnKey = 2,
    backspaceKey = 3,
    tabKey = 4,
    pageUpKey = 5,
    pageDownKey = 6,
    homeKey = 7,
    endKey = 8,
    insertKey = 9,
    deleteKey = 10,
    leftKey = 11,
    rightKey = 12,
    upKey = 13,
    downKey = 14,
    firstFunctionKey = 15, // F1; the others follow up to 26 for F12
    menuKey = 27,
};

HRESULT InstallToolHooks(); // called once, on the thread that owns the windows
void removeToolHooks();

// Sets the tools that receive modifier keys, those of the active document. Before this changes, the previous ones are
// told that all keys are released.
void setInputHost(IVnxToolHost* host);
HRESULT dropInputHost(IVnxToolHost* host); // S_FALSE: another host is set
uint32_t heldModifiers();                  // returns ModifierKey flags

// Handles a message of a view's window. S_OK: a tool has handled it. S_FALSE: the view should handle it.
HRESULT ProcessToolMessage(IVnxView* view, IVnxToolHost* host, const MSG& message);

// Lets long computations stop if a new mouse movement makes their result obsolete. Doesn't remove messages.
bool IsMouseInputPending();
