// The way into the drawing library, which is opened by name: it makes and opens documents, and tells what happens in
// them. DrawingLibrary (common/components/drawing_library.h) opens it.
#pragma once

#include <vector>

#include "platform/objects/unknown.h"

struct CSourceRef;
class IVnxEnumFilterClsid;
class IVnxEnumFormat;
class IVnxFormat;
class IVnxProgress;

// Classes for KceCreateInstance.
constexpr CLSID CLSID_VnxLibraryServices = {
    0x83D40FC6, 0x18B7, 0x11D2, {0x9F, 0xDB, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
// Holding one object of this class keeps the drawing library started.
constexpr CLSID CLSID_VnxLibraryLifetime = {
    0xF49B545D, 0x0938, 0x462B, {0x8F, 0xAD, 0xB4, 0xD4, 0x46, 0x26, 0x93, 0x58}};

// For the filter that reads or writes a format; what an option means is its own matter.
struct FilterOption {
    int id;
    intptr_t value = 0;
};
using FilterOptions = std::vector<FilterOption>;

struct OpenOptions {
    intptr_t owner = 0;             // the window that asks, for the filter
    const CLSID* unit = nullptr;    // of the new document that an empty file stands for
    const SIZE* pageSize = nullptr; // the same; null: the usual ones
    FilterOptions filter = {};
    IVnxProgress* progress = nullptr; // made with an event that cancels; null: nobody can
};

#pragma GCC visibility push(default)

class IVnxLibraryServices : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE423, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    // The calling thread uses the drawing library from here to its ThreadDetach; the pairs nest.
    virtual HRESULT ThreadAttach() = 0;
    virtual HRESULT ThreadDetach() = 0;

    virtual HRESULT RegisterFormat(IVnxFormat* format, void** handle) = 0; // on the library's main thread
    // Extensions of the registered formats, each followed by ";". E_INVALIDARG when the text doesn't fit.
    virtual HRESULT GetExtensionList(int subIndex, uint32_t categories, uint32_t flags, char* text, uint32_t* size) = 0;
    virtual HRESULT GetFilterList(int subIndex, uint32_t categories, uint32_t flags, char* text,
                                  uint32_t* size) = 0;       // for dialogs, with "|" in between
    virtual HRESULT GetNativeFormatClsid(CLSID* filter) = 0; // of the filter for the library's own files
    virtual HRESULT EnumFormats(int type, const CSourceRef* source, IVnxEnumFilterClsid** filters,
                                IVnxEnumFormat** formats) = 0;

    virtual HRESULT CreateDocument(IUnknown** document, const CLSID* unit, const SIZE* pageSize) = 0; // may be null
    virtual HRESULT OpenDocument(const char* path, IUnknown** document, const OpenOptions& options = {}) = 0;

    using Listener = void (*)(void* context, IUnknown* source, uint32_t code, void* data);
    using ListenerHandle = struct ListenerHandleTag*;
    enum ListenerFlags : uint32_t { hearsFeedback = 1 }; // event 12 too
    virtual HRESULT AddListener(Listener listener, void* context, ListenerHandle* handle) = 0;
    virtual HRESULT AddListenerEx(Listener listener, void* context, uint32_t flags, ListenerHandle* handle) = 0;
    virtual HRESULT RemoveListener(ListenerHandle handle) = 0;
    // To the source's own parts, then to the listeners of the calling thread. S_FALSE: it never attached.
    virtual HRESULT Notify(IUnknown* source, uint32_t code, void* data) = 0;

    virtual HRESULT ResolveSpecialName(const char* name, const char** text) = 0; // S_FALSE: it is a plain one
    virtual HRESULT LoadPluginCategory(const char* name) = 0;
};

#pragma GCC visibility pop
