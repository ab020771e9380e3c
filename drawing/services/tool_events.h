// How everybody talks to the tools of a document: its tool host gets the event on the document's own thread.
#pragma once

#include "common/drawing_interfaces.h"

class IVnxTool;

#pragma GCC visibility push(default)

namespace ToolEvent {
enum : uint32_t {
    invokeItem = 26,
    activateDocument = 410,
    deactivateDocument = 411,
    clipboardChanged = 442,
    help = 443,
};
}

class IVnxToolHost : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE464, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT SendEvent(IVnxTool* tool, uint32_t code, void* data) = 0; // null: to all tools
};

extern "C" {
// From any thread; waits for the result. S_FALSE without a host, E_FAIL when the document's thread is gone.
int32_t KmfToolSendEvent(IVnxToolHost* host, IVnxTool* tool, uint32_t code, void* data);
int32_t KmfToolSendEventToDocument(IUnknown* document, IVnxTool* tool, uint32_t code, void* data);
}
#pragma GCC visibility pop

// Doesn't wait: for events without data that many documents get.
void postToolEvent(IUnknown* document, uint32_t code);
