// The file part of a document. Only here documents use files, streams and the clipboard. It doesn't know any format:
// the format registry returns a filter, and records are passed between the filter and the document. The functions are
// defined in document_reading.cpp, document_writing.cpp and document_copying.cpp.
#pragma once

#include "drawing/document/document_filter.h"
#include "drawing/files/record_receiver.h"
#include "drawing/files/record_target.h"

// Dots per inch; photographs that have more on their page are reduced in exports and copies.
constexpr int enoughForPaper = 300;

// A step-by-step import opens a record with OpenFile or OpenStream and passes it to ImportPages,
// which also closes it. CloseRead is needed only for a record that isn't imported. A step-by-step
// write gets its target in the write record from BeginWriteFile or BeginWriteStream and is
// completed by EndWrite.
class CDocFileIO final : public DocumentPart<IVnxDocumentFile> {
public:
    explicit CDocFileIO(CDocUnknown& document)
        : DocumentPart(document)
        , document(document)
        , receiver(document) {}

    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t flags, CRecordTarget* target) override;
    // The style list may be null, as for plain writes. The sink is required.
    HRESULT CreateTarget(IVnxRecordSink* sink, IVnxStyleList* styles, CRecordTarget** out, uint32_t options) override;
    HRESULT CreateImportTarget(CRecordTarget** out) override;
    HRESULT CreateWriteTarget(IVnxRecordSink* sink, CRecordTarget** out) override;
    HRESULT CreateMappedImportTarget(CRecordTarget** out) override;
    HRESULT FreeTarget(CRecordTarget* target) override;
    HRESULT SetTargetOption(CRecordTarget* target, int option, intptr_t value) override;
    HRESULT GetCurrentRecord(CRecordTarget* target, tagVNXTRANSPORTHEADER** record) override;

    // ---- reading ----
    HRESULT OpenFile(intptr_t owner, const char* path, IVnxProgress* progress, tagVNXOPENRECORD* record,
                     uint32_t mode) override;
    HRESULT OpenStream(intptr_t owner, IUnknown* from, IVnxProgress* progress, tagVNXOPENRECORD* record,
                       intptr_t option) override;
    // If the sink is null, the records go to the receiver and so into this document.
    HRESULT ImportPages(tagVNXOPENRECORD* record, IVnxRecordSink* sink, const FilterOptions& options) override;
    HRESULT CloseRead(tagVNXOPENRECORD* record) override;
    HRESULT CanPaste(IDataObject* data) override;
    // A layer of -1 selects the layer for new objects. Without options the usual dialog data
    // decide whether layers are kept.
    HRESULT Paste(int page, int layer, IDataObject* data, intptr_t option, const tagVNXCOPYOPTIONS* options) override;
    // Page, visible area and hit tolerance come from the view. If the point is null, the drawing
    // gets no position of its own.
    HRESULT PasteIntoView(IVnxView* view, IDataObject* data, const POINT* at, intptr_t option,
                          const tagVNXCOPYOPTIONS* options) override;
    // Sends the records to a target of the caller and doesn't end it. The request must have a
    // model, from which page, layer and page rectangle are taken.
    HRESULT ImportFileAt(const char* path, CRecordTarget* target, const ImportRequest& request) override;
    HRESULT ImportFileIntoView(IVnxView* view, const char* path, const POINT* at, bool keepLayers) override;

    // ---- writing ----
    HRESULT BeginWriteFile(const char* path, const WriteRequest& request, tagVNXWRITERECORD* record) override;
    HRESULT BeginWriteStream(IUnknown* to, const WriteRequest& request, tagVNXWRITERECORD* record) override;
    // Also needed after a failure while records were sent, because it releases the target and the
    // filter.
    HRESULT EndWrite(tagVNXWRITERECORD* record) override;
    HRESULT CloseWrite(tagVNXWRITERECORD* record) override { return EndWrite(record); }
    HRESULT SaveFile(const char* path, bool clearModified, const FilterOptions& options,
                     IVnxProgress* progress) override;
    // Asks exportByExtension first. Filters are the second choice, need allowFilter and write only
    // the selection.
    HRESULT ExportFile(const char* path, int page, bool allowFilter, bool onlySelected,
                       const FilterOptions& options) override;
    HRESULT ExportPages(const char* path, const ExportRequest& request) override;
    HRESULT ExportPdf(const char* path, const PdfSettings& settings) override;

    // ---- copying ----
    HRESULT CopyToClipboard(const tagVNXCOPYOPTIONS* options) override;
    HRESULT CreateDataObject(IDataObject** data, const tagVNXCOPYOPTIONS* options) override;

private:
    HRESULT openWithFilter(const CLSID& id, intptr_t value, CSourceRef source, IVnxProgress* progress, intptr_t option,
                           tagVNXOPENRECORD& record);
    // Closes the record on success and on failure. The hit parameter is a distance in document
    // units, or 0 if no view is involved.
    HRESULT import(tagVNXOPENRECORD& record, IVnxRecordSink* sink, const FilterOptions& options, int hitParameter);
    // Shared by import() and ImportFileAt. It closes the record but leaves the target open, so
    // ending the target is up to the caller.
    HRESULT read(tagVNXOPENRECORD& record, CRecordTarget& target, const FilterOptions& options);
    void place(tagVNXOPENRECORD& record, CRecordTarget& target);
    HRESULT importSinglePage(tagVNXOPENRECORD& record, IVnxView* view, const POINT* at, const FilterOptions& options);

    // Takes the stream out of the source reference, which can't be used for a second write. The
    // callable receives the record target, and its result decides whether the file is committed.
    template <typename Write>
    HRESULT writeAll(const CLSID& filter, CSourceRef& target, const std::vector<SIZE>& pages,
                     const FilterOptions& options, Write write);
    // The source in the record must be set before the call.
    HRESULT beginWrite(const WriteRequest& request, tagVNXWRITERECORD& record);
    // The second parameter is the result of the writing so far. A failure there prevents the
    // commit.
    HRESULT endWrite(tagVNXWRITERECORD& record, HRESULT written);
    HRESULT writeSelection(const CLSID& filter, CSourceRef& target, const std::vector<SIZE>& pages,
                           const FilterOptions& options, bool withPreview);
    SIZE pageSize(int page);

    // Returns S_FALSE if there is no writer for data objects.
    HRESULT copyNative(IDataObject& data, int page);
    HRESULT copyMetafile(IDataObject& data, int page, const RECT& source, const tagVNXCOPYOPTIONS& options);
    HRESULT copyEnhMetafile(IDataObject& data, int page, const RECT& source, const tagVNXCOPYOPTIONS& options);
    HRESULT copyBitmap(IDataObject& data, int page, const RECT& source, const tagVNXCOPYOPTIONS& options);

    CDocUnknown& document;
    // The sink for imports into this document. place() compares its address with the sink of a
    // target to find out whether the objects arrived here.
    CDocRecordSink receiver;
};

// Exports pages in formats of other programs. Implemented by the exporters in a higher folder; if exportByExtension is
// null, files are written by filters only.
struct DrawingExport {
    // Document and path are borrowed for the duration of the call, so an exporter that works on
    // later needs its own reference and copy.
    IUnknown* document;
    const char* path;
    ExportRequest request;
    bool wholePages; // false: only the objects on the page
};
using ExportByExtension = HRESULT (*)(const DrawingExport& wanted, bool& handled);
// If the function leaves handled false, ExportFile goes on with filters, while ExportPages returns
// E_UNEXPECTED. Being inline, the pointer is one variable for all source files that include this
// header.
inline ExportByExtension exportByExtension = nullptr;
