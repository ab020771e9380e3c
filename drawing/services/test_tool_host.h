// A host without tools, for tests that check the events sent to it.
#pragma once

#include "drawing/services/tool_events.h"

// Answers the calls of IVnxToolHost with fixed results, so a test can derive from it and override
// just the methods it watches. Events return S_FALSE, as if no tool had handled them, and the
// remaining calls return E_NOTIMPL. Arguments are ignored and nothing is stored.
class SilentToolHost : public IVnxToolHost {
public:
    HRESULT SendEvent(IVnxTool*, uint32_t, void*) override { return S_FALSE; }
    HRESULT Broadcast(IVnxTool*, uint32_t, void*) override { return S_FALSE; }
    HRESULT LoadProviderTools() override { return E_NOTIMPL; }
    HRESULT StartTool(IVnxTool*, const GUID&, void*, const ToolPlace&, ToolPosition*) override { return E_NOTIMPL; }
    HRESULT FindTool(IVnxTool*, ToolPosition*) override { return E_NOTIMPL; }
    HRESULT RemoveToolByPointer(IVnxTool*) override { return E_NOTIMPL; }
    HRESULT RemoveTool(ToolPosition) override { return E_NOTIMPL; }
    // Like the other methods with an output pointer, it leaves the target untouched, so callers
    // must check the result before using the value.
    HRESULT GetProviderValue(ToolPosition*) override { return E_NOTIMPL; }
    HRESULT CaptureMouse(IVnxView*) override { return E_NOTIMPL; }
    HRESULT ReleaseMouse(IVnxView*) override { return E_NOTIMPL; }
    HRESULT StartTimer(IVnxView*, uint32_t, uint32_t*) override { return E_NOTIMPL; }
    HRESULT StopTimer(IVnxView*, uint32_t) override { return E_NOTIMPL; }
    HRESULT GetInputState(uint32_t*) override { return E_NOTIMPL; }
    HRESULT RefreshFeedback(IVnxView*, IVnxTool*) override { return E_NOTIMPL; }
    HRESULT DrawFeedback(IVnxView*, IVnxTool*) override { return E_NOTIMPL; }
    HRESULT SuspendFeedback(bool) override { return E_NOTIMPL; }
};
