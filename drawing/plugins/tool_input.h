// What the user does in the views of drawings, told to their tools as events; and the modifier keys, which tools follow
// whatever window has the keyboard. On the library's main thread.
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
    firstFunctionKey = 15, // F1, up to 26 for F12
    menuKey = 27,
};

HRESULT InstallToolHooks(); // once; only the thread of the windows can
void removeToolHooks();

// Who hears of modifier keys: the tools of the active document. They hear that all are up before others take over.
void setInputHost(IVnxToolHost* host);
HRESULT dropInputHost(IVnxToolHost* host); // S_FALSE: it isn't that one
uint32_t heldModifiers();                  // ModifierKey

// A message for a view's window. S_OK: a tool took it; S_FALSE: it is the view's own.
HRESULT ProcessToolMessage(IVnxView* view, IVnxToolHost* host, const MSG& message);

// For long work that the next movement of the mouse makes useless. Takes nothing from the queue.
bool IsMouseInputPending();
