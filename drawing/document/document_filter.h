// A filter reads one file format into records, or writes records into it. It is created by the class id that its format
// names (drawing/services/format_registry.h), and called by the file part of a document.
#pragma once

#include "common/drawing/files.h"
#include "drawing/document/transport_record.h"
#include "drawing/services/progress.h"
#include "drawing/services/source_ref.h"

#pragma GCC visibility push(default)

// Order of calls for reading: Open, Prepare, optionally GetDocumentInfo, optionally SetOption and ImportPage, Close.
// For writing: BeginWrite, PrepareWrite, GetRecordSink, the records, FinishWrite. The host is the file part of the
// document. The context that Open and BeginWrite return is passed to every later call; Close and FinishWrite free it.
// The flags are those of the open record, which the filter may read and change.
class IVnxDocFilter : public IUnknown {
public:
    static constexpr IID iid = {0x0099CBF4, 0x343F, 0x11D3, {0x95, 0x38, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    // Returns a cookie and a context, which are passed to the later calls. Filters that only read don't override these
    // four.
    virtual HRESULT BeginWrite(IVnxDocumentFile* /*host*/, const CSourceRef* /*target*/,
                               const WriteRequest& /*request*/, void** /*cookie*/, void** /*context*/) {
        return E_NOTIMPL;
    }
    virtual HRESULT PrepareWrite(intptr_t /*owner*/, void** /*cookie*/, void* /*context*/) { return E_NOTIMPL; }
    virtual HRESULT GetRecordSink(IVnxRecordSink** /*sink*/, void** /*cookie*/, void* /*context*/) { return E_NOTIMPL; }
    // On failure the written file is unusable.
    virtual HRESULT FinishWrite(void** /*cookie*/, void* /*context*/) { return E_NOTIMPL; }

    virtual HRESULT Open(IVnxDocumentFile* host, IVnxProgress* progress, const CSourceRef* source, intptr_t option,
                         uint32_t* flags, void** context) = 0;
    virtual HRESULT Prepare(intptr_t owner, uint32_t* flags, void* context) = 0;
    // Each result may be null. `pages` includes the master page.
    virtual HRESULT GetDocumentInfo(int* pages, int* hasPages, int* unitsPerInch, uint32_t* flags, void* context) = 0;
    virtual HRESULT GetPageInfo(int page, int* first, int* second, int* third, uint32_t* flags,
                                void* context) = 0; // not called yet
    // Id of an option that is set on every filter; its meaning depends on the filter.
    static constexpr int importChoice = 150;
    virtual HRESULT SetOption(int id, intptr_t value, uint32_t* flags, void* context) = 0; // S_FALSE: unknown option
    virtual HRESULT ImportPage(IVnxDocumentFile* host, CRecordTarget* target, const RECT* position,
                               const tagVNXOPENRECORD* record, const POINT* viewValues, uint32_t* flags,
                               void* context) = 0;
    virtual HRESULT Close(uint32_t* flags, void* context) = 0;
};

// An opened file and the options of its import. OpenFile and OpenStream fill the record, ImportPages consumes it.
struct tagVNXOPENRECORD {
    enum Flags : uint32_t {
        fitHalfPage = 0x10,
        centerIfOutside = 0x20,
        center = 0x40,
        noDocument = 0x100, // the file can't be opened as a document of its own
        wholeDocument = 0x20000,
        keepSelection = 0x40000,
    };
    Holder<IVnxDocFilter> filter;
    Holder<IVnxProgress> progress;
    CSourceRef source;
    void* context = nullptr; // the filter's context
    uint32_t flags = 0;
    int layer = 0, page = 1; // insert here; page -1: the file's pages become the first ones
    int wantedPage = 0;      // page of the file; 0 is its master page
    bool keepsLayers = false;
    intptr_t filterValues[2] = {};
    bool allPages = false;
    // The position of the drawing; after the import the area that it covers. It is ignored unless hasPosition is set.
    // Records that change existing objects need a single point here.
    RECT target;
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
    CRecordTarget* target = nullptr; // receives the records
    HRESULT result = S_OK;           // the first failure so far
};

#pragma GCC visibility pop
