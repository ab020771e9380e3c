// Plug-ins with tools: tools that every document gets, and a palette of tools that draw shapes. Library's main thread
// only.
#pragma once

#include <vector>

#include "drawing/services/tool_events.h"

class IVnxLibraryServices;

#pragma GCC visibility push(default)

class IVnxToolProvider : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE466, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    // Must set *refuses to 0, else the provider is unloaded.
    virtual HRESULT Init(IVnxLibraryServices* services, int32_t* refuses) = 0;
    virtual HRESULT Done(IVnxLibraryServices* services) = 0;
    // Starts the tools that every document needs. *position is null at first; each provider inserts its tools there and
    // returns the new position, after which temporary tools are inserted later.
    virtual HRESULT LoadTools(IVnxToolHost* host, ToolPosition* position) = 0;
    // The tools that draw shapes, by index. The provider keeps the ownership of the picture and the text.
    virtual uint32_t GetCount() = 0;
    virtual HRESULT GetInfo(uint32_t index, HBITMAP* picture, const char** text) = 0;
    virtual HRESULT GetIndex(uint32_t* index, const CLSID& shape) = 0; // S_FALSE: it has no tool for this class
    virtual HRESULT Start(IVnxToolHost* host, uint32_t index, ToolPosition where, bool after,
                          ToolPosition* started) = 0;
};

extern "C" {
// The tools of all providers with consecutive indices. E_INVALIDARG: invalid index.
uint32_t KmfCAPGetStdShapeToolCount();
HRESULT KmfCAPGetStdShapeToolInfo(uint32_t index, HBITMAP* picture, const char** text);
HRESULT KmfCAPStartStdShapeCreateTool(IVnxToolHost* host, uint32_t index, ToolPosition where, int after,
                                      ToolPosition* started);
HRESULT KmfCAPGetStdShapeIndex(uint32_t* index, const CLSID& shape); // S_FALSE, with *index = -1: there is none
}
#pragma GCC visibility pop

HRESULT loadToolProvider(const CLSID& id); // S_FALSE: it has been loaded before
void unloadToolProviders();
std::vector<Holder<IVnxToolProvider>> toolProviders();
