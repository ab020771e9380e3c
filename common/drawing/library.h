// The entry to the drawing library, which is loaded by name: creates and opens documents, and reports their events.
// DrawingLibrary (common/components/drawing_library.h) starts it.
#pragma once

#include <vector>

#include "platform/objects/unknown.h"

struct CSourceRef;
class IVnxEnumFilterClsid;
class IVnxEnumFormat;
class IVnxFormat;
class IVnxProgress;

// Classes for KceCreateInstance().
constexpr CLSID CLSID_VnxLibraryServices = {
    0x83D40FC6, 0x18B7, 0x11D2, {0x9F, 0xDB, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
// As long as an object of this class exists, the drawing library stays started.
constexpr CLSID CLSID_VnxLibraryLifetime = {
    0xF49B545D, 0x0938, 0x462B, {0x8F, 0xAD, 0xB4, 0xD4, 0x46, 0x26, 0x93, 0x58}};

// An option for the filter that reads or writes a format; its meaning depends on the filter.
struct FilterOption {
    int id;
    intptr_t value = 0;
};
using FilterOptions = std::vector<FilterOption>;

struct OpenOptions {
    intptr_t owner = 0;             // the owner for dialogs of the filter
    const CLSID* unit = nullptr;    // for the new document if the file is empty
    const SIZE* pageSize = nullptr; // for the new document, too; null: the default size
    FilterOptions filter = {};
    IVnxProgress* progress = nullptr; // created with an event that cancels the operation; null: it can't be cancelled
};

#pragma GCC visibility push(default)

class IVnxLibraryServices : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE423, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    // To be called before the thread uses the drawing library, with ThreadDetach() at the end. The pairs may be nested.
    virtual HRESULT ThreadAttach() = 0;
    virtual HRESULT ThreadDetach() = 0;

    virtual HRESULT RegisterFormat(IVnxFormat* format, void** handle) = 0; // only on the library's main thread
    // The extensions of the registered formats, each followed by ";". E_INVALIDARG if the buffer is too small.
    virtual HRESULT GetExtensionList(int subIndex, uint32_t categories, uint32_t flags, char* text, uint32_t* size) = 0;
    virtual HRESULT GetFilterList(int subIndex, uint32_t categories, uint32_t flags, char* text,
                                  uint32_t* size) = 0;       // separated by "|" for file dialogs
    virtual HRESULT GetNativeFormatClsid(CLSID* filter) = 0; // the filter for the library's own files
    virtual HRESULT EnumFormats(int type, const CSourceRef* source, IVnxEnumFilterClsid** filters,
                                IVnxEnumFormat** formats) = 0;

    virtual HRESULT CreateDocument(IUnknown** document, const CLSID* unit, const SIZE* pageSize) = 0; // may be null
    virtual HRESULT OpenDocument(const char* path, IUnknown** document, const OpenOptions& options = {}) = 0;

    using Listener = void (*)(void* context, IUnknown* source, uint32_t code, void* data);
    using ListenerHandle = struct ListenerHandleTag*;
    enum ListenerFlags : uint32_t { hearsFeedback = 1 }; // hearsFeedback: the listener also gets event 12
    virtual HRESULT AddListener(Listener listener, void* context, ListenerHandle* handle) = 0;
    virtual HRESULT AddListenerEx(Listener listener, void* context, uint32_t flags, ListenerHandle* handle) = 0;
    virtual HRESULT RemoveListener(ListenerHandle handle) = 0;
    // Notifies the source's own components, then the listeners of the calling thread. S_FALSE: the thread isn't
    // attached.
    virtual HRESULT Notify(IUnknown* source, uint32_t code, void* data) = 0;

    virtual HRESULT ResolveSpecialName(const char* name, const char** text) = 0; // S_FALSE if it isn't a special name
    virtual HRESULT LoadPluginCategory(const char* name) = 0;
};

#pragma GCC visibility pop
