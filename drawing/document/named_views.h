// Views that the user has named: a page and the visible part of it. Saved with the document.
#pragma once

#include <string>

#include "drawing/document/transport_record.h"

#pragma GCC visibility push(default)

// Indices start at 0. E_INVALIDARG for an invalid index.
class IVnxNamedViews : public IUnknown {
public:
    static constexpr IID iid = {0x99CB262D, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr int atFront = -1;
    // Stores what the view shows now, after the entry with index `after`. The name and the resulting index may be null.
    virtual HRESULT AddView(IUnknown* view, const char* name, int after, int* index) = 0;
    virtual HRESULT UpdateView(int index, IUnknown* view) = 0; // the name doesn't change
    virtual HRESULT MoveView(int index, int after) = 0;
    virtual HRESULT DeleteView(int index) = 0;
    virtual HRESULT DeleteAllViews() = 0;
    virtual HRESULT ApplyView(int index, IUnknown* view) = 0; // shows the entry in the view
    virtual HRESULT GetViewCount(int* count) = 0;
    virtual HRESULT GetViewName(int index, std::string* name) = 0;
    virtual HRESULT SetViewName(int index, const char* name) = 0;
    virtual HRESULT ReadViewRecord(const tagVNXTRANSPORTHEADER* record) = 0; // appends it
    virtual HRESULT WriteViews(IVnxRecordSink* sink, void* context) = 0;
};

#pragma GCC visibility pop

Holder<IVnxNamedViews> makeNamedViews();
