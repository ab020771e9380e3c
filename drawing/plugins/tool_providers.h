// Plug-ins that bring tools: those that every document gets, and a palette of tools that draw shapes. On the library's
// main thread.
#pragma once

#include <vector>

#include "drawing/services/tool_events.h"

class IVnxLibraryServices;

#pragma GCC visibility push(default)

class IVnxToolProvider : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE466, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT Init(IVnxLibraryServices* services, int32_t* refuses) = 0; // sets it to 0 to stay
    virtual HRESULT Done(IVnxLibraryServices* services) = 0;
    // Starts the tools that belong to every document. The position starts with null; tools that come and go later stand
    // behind the one that it names.
    virtual HRESULT LoadTools(IVnxToolHost* host, ToolPosition* position) = 0;
    // Tools that draw shapes, by number. Picture and text stay the provider's.
    virtual uint32_t GetCount() = 0;
    virtual HRESULT GetInfo(uint32_t index, HBITMAP* picture, const char** text) = 0;
    virtual HRESULT GetIndex(uint32_t* index, const CLSID& shape) = 0; // S_FALSE: it has none for this class
    virtual HRESULT Start(IVnxToolHost* host, uint32_t index, ToolPosition where, bool after,
                          ToolPosition* started) = 0;
};

extern "C" {
// The tools of all providers, one after another. E_INVALIDARG for a number without a tool.
uint32_t KmfCAPGetStdShapeToolCount();
HRESULT KmfCAPGetStdShapeToolInfo(uint32_t index, HBITMAP* picture, const char** text);
HRESULT KmfCAPStartStdShapeCreateTool(IVnxToolHost* host, uint32_t index, ToolPosition where, int after,
                                      ToolPosition* started);
HRESULT KmfCAPGetStdShapeIndex(uint32_t* index, const CLSID& shape); // S_FALSE, and -1: nobody has it
}
#pragma GCC visibility pop

HRESULT loadToolProvider(const CLSID& id); // once: S_FALSE for one that was asked before
void unloadToolProviders();
std::vector<Holder<IVnxToolProvider>> toolProviders();
