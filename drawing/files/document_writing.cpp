// Writes documents and selections with filters. An existing file is replaced only after the new one is complete.
#include <cmath>

#include "drawing/document/page_renderer.h"
#include "drawing/files/document_file.h"
#include "drawing/files/record_writers.h"
#include "drawing/services/class_table.h"
#include "drawing/services/format_registry.h"
#include "platform/base/exported.h"
#include "platform/objects/data_object.h"

// The absolute values give a positive size whichever way the axes of the rectangle run.
SIZE CDocFileIO::pageSize(int page) {
    RECT contents;
    if (page >= 0) document.part.GetPageBounds(page, 0, nullptr, nullptr, &contents);
    return {std::abs(contents.width()), std::abs(contents.height())};
}

// ---- writing step by step -------------------------------------------------------------------------------------------

HRESULT CDocFileIO::beginWrite(const WriteRequest& request, tagVNXWRITERECORD& record) {
    // Both callers with a path or stream, and writeAll, have set the source before, since
    // BeginWrite receives its address.
    HRESULT result = createObject(request.filter, IVnxDocFilter::iid, record.filter.outVoid());
    if (FAILED(result)) return result;
    record.progress = request.progress;
    result = record.filter->BeginWrite(this, &record.source, request, &record.cookie, &record.context);
    // The filter hasn't begun, so FinishWrite isn't called. The reset drops the source without a
    // commit.
    if (FAILED(result)) {
        record = {};
        return result;
    }
    Holder<IVnxRecordSink> sink;
    result = record.filter->PrepareWrite(request.owner, &record.cookie, record.context);
    if (SUCCEEDED(result)) result = record.filter->GetRecordSink(sink.out(), &record.cookie, record.context);
    // A plain write gets no styles and only renumbers. Other writes use all options and send the
    // styles once.
    if (SUCCEEDED(result))
        result = request.plain ? CreateTarget(sink.get(), nullptr, &record.target, renumbering)
                               : CreateWriteTarget(sink.get(), &record.target);
    // BeginWrite has succeeded by now, so a failure goes through endWrite, which calls FinishWrite
    // and skips the commit. The target can still be null then.
    return FAILED(result) ? endWrite(record, result) : S_OK;
}

// Returns the first failure. In this case an existing file isn't changed.
HRESULT CDocFileIO::endWrite(tagVNXWRITERECORD& record, HRESULT result) {
    // Keeps the first failure while the later steps still run. E_FAIL followed by S_OK stays
    // E_FAIL; S_OK followed by S_FALSE becomes S_FALSE.
    auto note = [&](HRESULT next) {
        if (SUCCEEDED(result)) result = next;
    };
    // The target comes before FinishWrite because it sends to the filter's sink, which must still
    // accept records while the target ends.
    if (record.target) {
        note(record.target->end());
        record.target->Release();
    }
    note(record.filter->FinishWrite(&record.cookie, record.context));
    // The commit is the last step and depends on all earlier ones, including FinishWrite.
    if (SUCCEEDED(result)) note(record.source.commit());
    record = {};
    return result;
}

HRESULT CDocFileIO::BeginWriteFile(const char* path, const WriteRequest& request, tagVNXWRITERECORD* record) {
    if (!path || !record) return E_INVALIDARG;
    return exported(
        [&] {
            *record = {};
            // If the file can't be created, the record stays without a filter, and EndWrite
            // rejects it.
            const HRESULT result = record->source.CreateFileStream(path);
            return FAILED(result) ? result : beginWrite(request, *record);
        },
        E_OUTOFMEMORY);
}

HRESULT CDocFileIO::BeginWriteStream(IUnknown* to, const WriteRequest& request, tagVNXWRITERECORD* record) {
    if (!to || !record) return E_INVALIDARG;
    return exported(
        [&] {
            *record = {};
            record->source.SetStream(to);
            return beginWrite(request, *record);
        },
        E_OUTOFMEMORY);
}

HRESULT CDocFileIO::EndWrite(tagVNXWRITERECORD* record) {
    if (!record || !record->filter) return E_INVALIDARG;
    // Starts from S_OK, so only failures while finishing prevent the commit here.
    return exported([&] { return endWrite(*record, S_OK); }, E_FAIL);
}

// ---- writing in one call --------------------------------------------------------------------------------------------

template <typename Write>
HRESULT CDocFileIO::writeAll(const CLSID& filter, CSourceRef& target, const std::vector<SIZE>& pages,
                             const FilterOptions& options, Write write) {
    tagVNXWRITERECORD record;
    // Moved before beginWrite, which passes the address of the record's own source to the filter.
    record.source = std::move(target);
    const HRESULT result =
        beginWrite({.filter = filter, .pages = int(pages.size()), .pageSizes = pages.data()}, record);
    if (FAILED(result)) return result;
    // Options are set when the target exists but before the first record is sent.
    for (const FilterOption& option : options)
        SetTargetOption(record.target, option.id, option.value);
    // The writing is an argument and so runs completely before endWrite. An exception becomes
    // E_OUTOFMEMORY, which lets endWrite clean up without committing.
    return endWrite(record, exported([&] { return write(record.target); }, E_OUTOFMEMORY));
}

HRESULT CDocFileIO::writeSelection(const CLSID& filter, CSourceRef& target, const std::vector<SIZE>& pages,
                                   const FilterOptions& options, bool withPreview) {
    return writeAll(filter, target, pages, options,
                    [&](IVnxRecordSink* sink) { return WriteSelectionRecords(sink, nullptr, &document, withPreview); });
}

HRESULT CDocFileIO::SaveFile(const char* path, bool clearModified, const FilterOptions& options,
                             IVnxProgress* progress) {
    if (!path) return E_INVALIDARG;
    if (!document.data()) return E_UNEXPECTED;
    document.part.RefreshTools();
    return exported(
        [&] {
            CLSID id;
            CSourceRef target;
            HRESULT result = ieFindFilterByExtension(path, &id, &target);
            // A result such as S_FALSE is returned unchanged, and the document stays modified.
            if (result != S_OK) return result;
            std::vector<SIZE> pages;
            // Includes both 0 and the page count: 3 pages give 4 sizes, for 0 to 3. Page numbers
            // thus serve as indices into the list.
            for (int page = 0; page <= document.part.GetPageCount(); ++page)
                pages.push_back(pageSize(page));
            result = writeAll(id, target, pages, options, [&](IVnxRecordSink* sink) {
                return WriteDocumentRecords(sink, nullptr, &document, progress);
            });
            // Cleared only after writeAll has committed, so a failed save leaves the document
            // modified.
            if (SUCCEEDED(result) && clearModified) document.part.SetModified(false);
            return result;
        },
        E_OUTOFMEMORY);
}

HRESULT CDocFileIO::ExportFile(const char* path, int page, bool allowFilter, bool onlySelected,
                               const FilterOptions& options) {
    if (!path) return E_INVALIDARG;
    if (!document.data()) return E_UNEXPECTED;
    document.part.RefreshTools();
    return exported(
        [&] {
            bool handled = false;
            if (exportByExtension) {
                const HRESULT result =
                    exportByExtension({&document, path, {.page = page, .onlySelected = onlySelected}, false}, handled);
                // A handled export that failed gives S_FALSE and isn't tried again with a filter.
                // Only an unhandled extension goes on below.
                if (handled) return SUCCEEDED(result) ? S_OK : S_FALSE;
            }
            if (!allowFilter) return E_UNEXPECTED;
            // The filter writes the selection, so there must be one. The page only supplies the
            // size.
            if (!document.selection || document.selection->GetInfo(nullptr) != S_OK) return E_FAIL;
            CLSID id;
            CSourceRef target;
            const HRESULT result = ieFindFilterByExtension(path, &id, &target);
            // Entry 0 is an empty size, so that the exported page is entry 1, as in the list of
            // SaveFile.
            return result == S_OK ? writeSelection(id, target, {SIZE{}, pageSize(page)}, options, true) : result;
        },
        E_OUTOFMEMORY);
}

HRESULT CDocFileIO::ExportPages(const char* path, const ExportRequest& request) {
    if (!path) return E_INVALIDARG;
    if (!document.data() || !exportByExtension) return E_UNEXPECTED;
    document.part.RefreshTools();
    return exported(
        [&] {
            bool handled = false;
            const HRESULT result = exportByExtension({&document, path, request, true}, handled);
            // There is no second choice here: an extension that the exporter doesn't handle is an
            // error.
            return handled ? result : E_UNEXPECTED;
        },
        E_OUTOFMEMORY);
}

HRESULT CDocFileIO::ExportPdf(const char* path, const PdfSettings& settings) {
    if (!path) return E_INVALIDARG;
    if (!document.data()) return E_UNEXPECTED;
    // Without a renderer PDF files can't be written, whatever the document contains.
    if (!pageRenderer) return E_NOTIMPL;
    document.part.RefreshTools();
    return exported([&] { return pageRenderer->writePdf(*document.data(), path, settings); }, E_OUTOFMEMORY);
}

HRESULT CDocFileIO::copyNative(IDataObject& data, int page) {
    Holder<IVnxEnumFilterClsid> filters;
    HRESULT result = ieEnumFormats(dataWriters, nullptr, filters.out(), nullptr);
    if (FAILED(result)) return result;
    // Stays S_FALSE if the loop finds no writer.
    result = S_FALSE;
    CLSID id;
    while (filters->Next(1, &id, nullptr) == S_OK) {
        // Needs a new source for each filter, because writeAll moves it away. All of them refer to
        // the same data object.
        CSourceRef target;
        target.SetStream(&data);
        const HRESULT written = writeSelection(id, target, {SIZE{}, pageSize(page)}, {}, false);
        // The first failure ends the copying, although earlier filters may already have written
        // their formats.
        if (FAILED(written)) return written;
        result = S_OK;
    }
    return result;
}
