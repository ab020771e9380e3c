// What reads one file format into records, or writes records into it. Filters are made by class identifier, which their
// format names (drawing/services/format_registry.h), and driven by the file part of a document.
#pragma once

#include "common/drawing_interfaces.h"
#include "drawing/document/transport_record.h"
#include "drawing/services/progress.h"
#include "drawing/services/source_ref.h"

#pragma GCC visibility push(default)

// To read: Open, Prepare, perhaps GetDocumentInfo, perhaps SetOption and ImportPage, Close. To write: BeginWrite,
// PrepareWrite, GetRecordSink, the records, FinishWrite. The host is the document's file part. What Open and BeginWrite
// put into the context comes back with every later call, and goes with Close and FinishWrite; the flags are those of
// the open record, which the filter may set and read.
class IVnxDocFilter : public IUnknown {
public:
    static constexpr IID iid = {0x0099CBF4, 0x343F, 0x11D3, {0x95, 0x38, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    virtual HRESULT BeginWrite(IVnxDocumentFile*, IVnxProgress*, const CSourceRef*, int, const SIZE*, void**, void**) {
        return E_NOTIMPL; // the number of pages and their sizes; then a cookie and the context
    }
    virtual HRESULT PrepareWrite(intptr_t, void**, void*) { return E_NOTIMPL; } // a value of the caller, the cookie
    virtual HRESULT Reserved1(intptr_t, intptr_t, intptr_t, intptr_t) { return E_NOTIMPL; }
    virtual HRESULT Reserved2(intptr_t, intptr_t, intptr_t, intptr_t) { return E_NOTIMPL; }
    virtual HRESULT GetRecordSink(IVnxRecordSink**, void**, void*) { return E_NOTIMPL; }
    virtual HRESULT FinishWrite(void**, void*) { return E_NOTIMPL; } // a failure: what was written is worth nothing

    virtual HRESULT Open(IVnxDocumentFile* host, IVnxProgress* progress, const CSourceRef* source, intptr_t option,
                         uint32_t* flags, void** context) = 0;
    virtual HRESULT Prepare(intptr_t value, uint32_t* flags, void* context) = 0;
    // Each may be null. The master page counts.
    virtual HRESULT GetDocumentInfo(int* pages, int* hasPages, int* unitsPerInch, uint32_t* flags, void* context) = 0;
    virtual HRESULT GetPageInfo(int page, int*, int*, int*, uint32_t* flags, void* context) = 0;
    static constexpr int importChoice = 150; // an option that every filter is told; what it means is its own matter
    virtual HRESULT SetOption(int id, intptr_t value, uint32_t* flags, void* context) = 0; // S_FALSE: it has none such
    virtual HRESULT ImportPage(IVnxDocumentFile* host, CRecordTarget* target, const RECT* position,
                               const tagVNXOPENRECORD* record, const POINT* viewValues, uint32_t* flags,
                               void* context) = 0;
    virtual HRESULT Close(uint32_t* flags, void* context) = 0;
};

// An opened file, and what of it is to come where. OpenFile and OpenStream fill it, ImportPages uses it up.
struct tagVNXOPENRECORD {
    enum Flags : uint32_t {
        fitHalfPage = 0x10,
        centerIfOutside = 0x20,
        center = 0x40,
        noDocument = 0x100, // the file holds nothing that could be opened by itself
        wholeDocument = 0x20000,
        keepSelection = 0x40000,
    };
    Holder<IVnxDocFilter> filter;
    Holder<IVnxProgress> progress;
    CSourceRef source;
    void* context = nullptr; // the filter's
    uint32_t flags = 0;
    int layer = 0, page = 1; // -1: the file's pages come first in the document
    int wantedPage = 0;      // of the file, from its master page on
    bool keepsLayers = false;
    intptr_t filterValues[2] = {};
    bool allPages = false;
    RECT target; // where the drawing comes: its place is known only when this is a point and hasPosition is set
    bool hasPosition = false;
    RECT pageRect;
    POINT viewValues = {25400, 25400};
};

struct tagVNXWRITERECORD {
    Holder<IVnxDocFilter> filter;
    Holder<IVnxProgress> progress;
    CSourceRef source;
    void* context = nullptr;
    void* cookie = nullptr;
    CRecordTarget* target = nullptr; // takes the records
    HRESULT result = S_OK;           // of what was written so far
};

#pragma GCC visibility pop
