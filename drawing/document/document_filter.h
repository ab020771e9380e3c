// What reads one file format into records, or writes records into it. Filters are made by class identifier, which their
// format names (drawing/services/format_registry.h), and driven by the file part of a document.
#pragma once

#include "common/drawing/files.h"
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
    // Gives a cookie and the context, which come back as well. A filter that only reads leaves these four alone.
    virtual HRESULT BeginWrite(IVnxDocumentFile* /*host*/, const CSourceRef* /*target*/,
                               const WriteRequest& /*request*/, void** /*cookie*/, void** /*context*/) {
        return E_NOTIMPL;
    }
    virtual HRESULT PrepareWrite(intptr_t /*owner*/, void** /*cookie*/, void* /*context*/) { return E_NOTIMPL; }
    virtual HRESULT GetRecordSink(IVnxRecordSink** /*sink*/, void** /*cookie*/, void* /*context*/) { return E_NOTIMPL; }
    // A failure: what was written is worth nothing.
    virtual HRESULT FinishWrite(void** /*cookie*/, void* /*context*/) { return E_NOTIMPL; }

    virtual HRESULT Open(IVnxDocumentFile* host, IVnxProgress* progress, const CSourceRef* source, intptr_t option,
                         uint32_t* flags, void** context) = 0;
    virtual HRESULT Prepare(intptr_t owner, uint32_t* flags, void* context) = 0;
    // Each may be null. The master page counts.
    virtual HRESULT GetDocumentInfo(int* pages, int* hasPages, int* unitsPerInch, uint32_t* flags, void* context) = 0;
    virtual HRESULT GetPageInfo(int page, int* first, int* second, int* third, uint32_t* flags,
                                void* context) = 0; // nobody asks yet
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
