// Reading and writing drawings: files, streams, data objects and the clipboard.
#pragma once

#include "common/drawing/library.h"

struct tagVNXOPENRECORD; // both are defined in drawing/document/document_filter.h
struct tagVNXWRITERECORD;
struct tagVNXTRANSPORTHEADER;
struct PdfSettings; // defined in printing.h
class CRecordTarget;
class IDataObject;
class IVnxProgress;
class IVnxRecordSink;
class IVnxStyleList;
class IVnxView;

struct tagVNXCOPYOPTIONS {
    int32_t size = 36;
    int32_t native = 1, keepLayers = 1;
    int32_t metafile = 1, metafileFlag = 0, metafileWidePens = 0; // metafileFlag has no effect
    int32_t bitmap = 1, bitmapDpi = 96;
    int32_t enhancedMetafile = 0;
};
static_assert(sizeof(tagVNXCOPYOPTIONS) == 36);

struct WriteRequest {
    CLSID filter;
    intptr_t owner = 0; // the owner for dialogs of the filter
    IVnxProgress* progress = nullptr;
    int pages = 0;
    const SIZE* pageSizes = nullptr;
    bool plain = false; // passes records on unchanged; otherwise the styles that they need come first
};

struct ImportRequest {
    intptr_t owner = 0;
    IVnxProgress* progress = nullptr;
    RECT place;
    const tagVNXOPENRECORD* model = nullptr; // provides layer, page and other options of the import
};

struct ExportRequest {
    HWND owner = nullptr; // the owner for a dialog with the format's options; null: uses the last options
    int page = 1;         // for formats with a single page
    bool onlySelected = false;
    IVnxProgress* progress = nullptr;
};

// The library's own file format can't exceed 4 GB. If a save returns this, nothing was written.
constexpr HRESULT drawingTooLarge = HRESULT(0x800700DF);

#pragma GCC visibility push(default)

// Filters read and write files. Their records pass through targets, which assign new numbers to styles.
class IVnxDocumentFile : public IUnknown {
public:
    static constexpr IID iid = {0x0099CBF1, 0x343F, 0x11D3, {0x95, 0x38, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};

    // ---- records (drawing/document/transport_record.h) ----
    virtual HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t flags, CRecordTarget* target) = 0;
    enum TargetOptions : uint32_t { mapped = 1, fetching = 2, renumbering = 4, knowsBuiltIn = 8 };
    virtual HRESULT CreateTarget(IVnxRecordSink* sink, IVnxStyleList* styles, CRecordTarget** target,
                                 uint32_t options) = 0;
    // Imports into this document, like the next function but one.
    virtual HRESULT CreateImportTarget(CRecordTarget** target) = 0;
    virtual HRESULT CreateWriteTarget(IVnxRecordSink* sink, CRecordTarget** target) = 0;
    // For records with the styles of another document.
    virtual HRESULT CreateMappedImportTarget(CRecordTarget** target) = 0;
    virtual HRESULT FreeTarget(CRecordTarget* target) = 0;
    virtual HRESULT SetTargetOption(CRecordTarget* target, int option, intptr_t value) = 0;
    virtual HRESULT GetCurrentRecord(CRecordTarget* target, tagVNXTRANSPORTHEADER** record) = 0;

    // ---- reading in steps ----
    // S_FALSE, and nothing is open: an empty drawing file, which stands for a new document.
    enum OpenMode : uint32_t { toImport = 0, toOpen = 1 };
    virtual HRESULT OpenFile(intptr_t owner, const char* path, IVnxProgress* progress, tagVNXOPENRECORD* record,
                             uint32_t mode) = 0;
    virtual HRESULT OpenStream(intptr_t owner, IUnknown* stream, IVnxProgress* progress, tagVNXOPENRECORD* record,
                               intptr_t option) = 0;
    // Also closes the file. `sink` may be null to import into the document itself.
    virtual HRESULT ImportPages(tagVNXOPENRECORD* record, IVnxRecordSink* sink, const FilterOptions& options = {}) = 0;
    virtual HRESULT CloseRead(tagVNXOPENRECORD* record) = 0;

    // ---- writing in steps ----
    // What is written takes its place with EndWrite, whose failure leaves the old file.
    virtual HRESULT BeginWriteFile(const char* path, const WriteRequest& request, tagVNXWRITERECORD* record) = 0;
    virtual HRESULT BeginWriteStream(IUnknown* stream, const WriteRequest& request, tagVNXWRITERECORD* record) = 0;
    virtual HRESULT EndWrite(tagVNXWRITERECORD* record) = 0;
    virtual HRESULT CloseWrite(tagVNXWRITERECORD* record) = 0; // the same as EndWrite()

    // ---- the clipboard ----
    // The selection. Options may be null everywhere: then they are the user's.
    virtual HRESULT CopyToClipboard(const tagVNXCOPYOPTIONS* options) = 0;
    // If *data isn't null, adds the formats to that object.
    virtual HRESULT CreateDataObject(IDataObject** data, const tagVNXCOPYOPTIONS* options) = 0;
    virtual HRESULT CanPaste(IDataObject* data) = 0; // S_FALSE: it can't be pasted
    // Pastes to a page and a layer (-1: the active one), or at a point of a view. After a failure, the document is
    // unchanged.
    virtual HRESULT Paste(int page, int layer, IDataObject* data, intptr_t option,
                          const tagVNXCOPYOPTIONS* options) = 0;
    virtual HRESULT PasteIntoView(IVnxView* view, IDataObject* data, const POINT* at, intptr_t option,
                                  const tagVNXCOPYOPTIONS* options) = 0;

    // ---- whole files ----
    virtual HRESULT ImportFileAt(const char* path, CRecordTarget* target, const ImportRequest& request) = 0;
    virtual HRESULT ExportFile(const char* path, int page, bool allowFilter, bool onlySelected,
                               const FilterOptions& options = {}) = 0;
    // Exports whole pages with their margins, and all pages if the format supports several. E_ABORT: the user has
    // cancelled. Failures were already reported to the user.
    virtual HRESULT ExportPages(const char* path, const ExportRequest& request) = 0;
    // Exports all pages; E_ABORT: cancelled.
    virtual HRESULT ExportPdf(const char* path, const PdfSettings& settings) = 0;
    // `view` and `at` may be null. S_FALSE for an empty drawing: the document stays empty.
    virtual HRESULT ImportFileIntoView(IVnxView* view, const char* path, const POINT* at, bool keepLayers) = 0;
    // S_FALSE: no format has this extension, and nothing is written. E_ABORT: cancelled; an old file stays.
    virtual HRESULT SaveFile(const char* path, bool clearModified, const FilterOptions& options = {},
                             IVnxProgress* progress = nullptr) = 0;
};

#pragma GCC visibility pop
