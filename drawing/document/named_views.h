// Places in a drawing that the user has given names: a page and the part of it that is shown. Saved with the document.
#pragma once

#include <string>

#include "drawing/document/transport_record.h"

#pragma GCC visibility push(default)

// Numbers count from 0. E_INVALIDARG for a number without a view.
class IVnxNamedViews : public IUnknown {
public:
    static constexpr IID iid = {0x99CB262D, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr int atFront = -1;
    // What the view shows now, behind the entry with that number. The name and the new number may be null.
    virtual HRESULT AddView(IUnknown* view, const char* name, int after, int* index) = 0;
    virtual HRESULT UpdateView(int index, IUnknown* view) = 0; // keeps its name
    virtual HRESULT MoveView(int index, int after) = 0;
    virtual HRESULT DeleteView(int index) = 0;
    virtual HRESULT DeleteAllViews() = 0;
    virtual HRESULT ApplyView(int index, IUnknown* view) = 0; // lets the view show it
    virtual HRESULT GetViewCount(int* count) = 0;
    virtual HRESULT GetViewName(int index, std::string* name) = 0;
    virtual HRESULT SetViewName(int index, const char* name) = 0;
    virtual HRESULT ReadViewRecord(const tagVNXTRANSPORTHEADER* record) = 0; // at the end
    virtual HRESULT WriteViews(IVnxRecordSink* sink, void* context) = 0;
};

#pragma GCC visibility pop

Holder<IVnxNamedViews> makeNamedViews();
