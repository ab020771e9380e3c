// Opens files with the graphic filters. Each page of the file becomes a page of the drawing.
#include <algorithm>
#include <cmath>
#include <memory>

#include "KVect5Res_files_ids.h"
#include "common/components/file_pages.h"
#include "common/components/metafile_pages.h"
#include "common/drawing/document.h"
#include "common/drawing/formats.h"
#include "common/drawing/layers.h"
#include "drawing/document/document_filter.h"
#include "drawing/document/object_records.h"
#include "drawing/document/page_data.h"
#include "drawing/files/filter_format.h"
#include "drawing/render/metafile_import.h"
#include "drawing/services/class_table.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/objects/component.h"

namespace {
// Reads a file, or a metafile from a data object, into a list of pages and sends them to a
// document as records. CPageFilter::Open puts the pages into an OpenedFile and returns it as the
// context, which the later calls share until Close deletes it. ImportPage lets PageImport send a
// begin mark, a metafile record and an end mark for each page, and the receiver turns the metafile
// into shapes. The import uses up the pictures, so a context serves for one import. CPageFormat
// announces which extensions and data formats the filter accepts.
constexpr CLSID CLSID_VnxPageFilter = classIds::service(0x83D40FCC);
constexpr int unitsPerInch = 25400; // document units
// At 25400 units per inch this is 40 metres. The limit keeps lengths and the sums made from them
// within an int.
constexpr double longestSide = 40'000'000;

// A box 612 wide with 72 units per inch becomes 612 * 25400 / 72 = 215900. A resolution of 0
// counts as 1, and a side has at least one unit, since a metafile without a place is refused.
SIZE sizeOf(const GraphicPage& page) {
    const double scale = double(unitsPerInch) / std::max(page.unitsPerInch, 1);
    const auto length = [&](int units) { return cutHalf(std::clamp(std::abs(units * scale), 1.0, longestSide)); };
    return {length(page.box.width()), length(page.box.height())};
}

// Width and height are chosen independently: pages of 100 x 300 and 200 x 50 need a sheet of 200 x
// 300.
SIZE sheetFor(const std::vector<GraphicPage>& pages) {
    SIZE sheet;
    for (const GraphicPage& page : pages) {
        const SIZE size = sizeOf(page);
        sheet = {std::max(sheet.cx, size.cx), std::max(sheet.cy, size.cy)};
    }
    return sheet;
}

// Created by Open and deleted by Close. The pictures are taken out one by one during the import,
// but the list keeps its length.
struct OpenedFile {
    std::vector<GraphicPage> pages;
    bool isMetafile = false;
};

class PageImport {
public:
    PageImport(IVnxDocumentFile& host, CRecordTarget& target, const tagVNXOPENRECORD& record, OpenedFile& file)
        : host(host)
        , target(target)
        , record(record)
        , file(file) {}

    // Fails if no page could be imported.
    HRESULT run() {
        std::vector<GraphicPage>& pages = file.pages;
        const auto document = Holder<IVnxDocument>::query(&host);
        if (!document) return E_INVALIDARG;
        // Only a file opened as a document of its own may change the sheet. This must come before
        // the page rectangle is read, because putPage centres the pictures on it.
        if (record.flags & tagVNXOPENRECORD::wholeDocument) setSheet(*document, sheetFor(pages));
        document->GetPageRect(&sheet);
        beginPage(); // the master page remains empty
        put(recordPageEnd);
        bool any = false;
        // Running out of memory ends the loop, while after other failures the next page is still
        // tried.
        for (size_t i = 0; i < pages.size() && result != E_OUTOFMEMORY; ++i) {
            const float part = float(i) / float(pages.size());
            // Asked before the page is begun, so cancelling leaves no page without its end mark.
            if (record.progress && record.progress->SetPos(&part, nullptr) == IVnxProgress::cancelled) return E_ABORT;
            // Pages that aren't wanted are also begun and ended, just without contents, so that
            // the numbers of the pages stay those of the file. The wanted page is counted from 1.
            beginPage();
            if (record.allPages || record.wantedPage == int(i) + 1) any |= putPage(pages[i]);
            put(recordPageEnd);
            pages[i].picture = {}; // frees the page, since a long document would need twice the memory
        }
        // One imported page is enough for success. Otherwise the latest failure is returned, or
        // E_FAIL if nothing failed but no page was wanted, such as page 5 of 3.
        return any ? S_OK : FAILED(result) ? result : E_FAIL;
    }

private:
    static void setSheet(IVnxDocument& document, SIZE size) {
        Holder<IVnxVirtualLayers> layers;
        document.GetVirtualLayers(layers.out());
        const int id = IVnxVirtualLayers::pageSize;
        // The property is passed as an integer that holds the address of the size.
        intptr_t value = reinterpret_cast<intptr_t>(&size);
        layers->AccessLayerProperties(true, IVnxVirtualLayers::documentGeometry, &id, &value, 1);
    }

    // EPS pictures are clipped to their bounding box. Metafiles aren't, as their frames are often wrong.
    MetafileReference::Way way() const {
        using enum MetafileReference::Way;
        // The objects of an opened document can be changed one by one. What is placed into an
        // existing drawing is kept together as a group.
        if (record.flags & tagVNXOPENRECORD::wholeDocument) return Page;
        return file.isMetafile ? Group : GroupInFrame;
    }

    // Remembers a failure for run, so callers that send marks needn't check the answer.
    bool put(tagVNXTRANSPORTHEADER* header) {
        const HRESULT answer = host.PutRecord(header, 0, &target);
        if (FAILED(answer)) result = answer;
        return SUCCEEDED(answer);
    }
    void put(uint32_t code) {
        tagVNXTRANSPORTHEADER mark{.type = code};
        put(&mark);
    }
    void beginPage() {
        // The record consists of the header followed by default page settings.
        constexpr uint32_t head = sizeof(tagVNXTRANSPORTHEADER), size = head + sizeof(tagVNXPAGESETTINGS);
        RecordBlock block(size);
        RecordWriter(block.data(), recordPageBegin, size).put(head, tagVNXPAGESETTINGS());
        put(block.header());
    }
    bool putPage(GraphicPage& page) {
        const SIZE size = sizeOf(page);
        // Centres the page on the sheet: 400 wide on a sheet of 1000, it starts 300 from the left.
        // A page larger than the sheet gets a negative distance and sticks out equally on both
        // sides.
        const POINT corner = {sheet.left + (sheet.width() - size.cx) / 2, sheet.top + (sheet.height() - size.cy) / 2};
        const MetafileReference body{.isEnhanced = 1, .way = way(), .handle = HENHMETAFILE(page.picture)};
        const ObjectFrame frame = frameAround({corner.x, corner.y, corner.x + size.cx, corner.y + size.cy});
        // After a failure the page still owns its picture, and run frees it.
        if (!put(makeShapeRecord(recordMetafile, frame, body, {}).header())) return false;
        page.picture.release(); // the receiver owns it now
        return true;
    }

    IVnxDocumentFile& host;
    CRecordTarget& target;
    const tagVNXOPENRECORD& record;
    OpenedFile& file;
    // Set by run before the first picture is placed.
    RECT sheet;
    HRESULT result = S_OK; // the latest failure
};

// Null for files. Metafiles are also pasted.
Holder<IDataObject> dataIn(const CSourceRef& source) { return Holder<IDataObject>::query(source.contents.get()); }

// Has no fields: whatever a call needs to know about the opened file is in the context.
class CPageFilter final : public Component<IVnxDocFilter> {
public:
    HRESULT Open(IVnxDocumentFile*, IVnxProgress* progress, const CSourceRef* source, intptr_t, uint32_t* flags,
                 void** context) override {
        const auto data = source ? dataIn(*source) : Holder<IDataObject>();
        // A source that isn't a file must offer a data object. If there is one, it is read and the
        // path is ignored.
        if (!source || (source->kind != CSourceRef::file && !data) || !flags || !context) return E_INVALIDARG;
        return exported(
            [&]() -> HRESULT {
                // Reading is the first phase and importing the second, each reported from 0 to 1.
                if (progress) progress->SetPhases(2, nullptr, false);
                // Returns false once the user cancels, which ends the reading. Without a progress
                // there is no one to ask, so it goes on.
                const auto tell = [&](int percent) {
                    const float part = float(percent) / 100;
                    return !progress || progress->SetPos(&part, nullptr) != IVnxProgress::cancelled;
                };
                auto file = data ? readMetafile(*data) : FilePages::take(source->path, tell);
                // Cancelling is told apart from a file that can't be read. In both cases the
                // context isn't set, so there is nothing to close.
                if (!file) return file.error().code == GraphicFilters::cancelled ? E_ABORT : E_FAIL;
                if (progress) progress->NextPhase();
                *context = new OpenedFile{std::move(file->pages), data || isMetafile(source->path)};
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT Prepare(intptr_t, uint32_t*, void* context) override { return context ? S_OK : E_INVALIDARG; }
    HRESULT GetDocumentInfo(int* pages, int* hasPages, int* units, uint32_t*, void* context) override {
        if (!context) return E_INVALIDARG;
        // The master page counts too, as run sends it first: a file with two pages reports 3.
        if (pages) *pages = int(static_cast<OpenedFile*>(context)->pages.size()) + 1;
        if (hasPages) *hasPages = true;
        if (units) *units = unitsPerInch;
        return S_OK;
    }
    HRESULT GetPageInfo(int, int*, int*, int*, uint32_t*, void*) override { return E_NOTIMPL; }
    HRESULT SetOption(int, intptr_t, uint32_t*, void*) override { return S_FALSE; }
    HRESULT ImportPage(IVnxDocumentFile* host, CRecordTarget* target, const RECT*, const tagVNXOPENRECORD* record,
                       const POINT*, uint32_t*, void* context) override {
        if (!host || !target || !record || !context) return E_INVALIDARG;
        return exported([&] { return PageImport(*host, *target, *record, *static_cast<OpenedFile*>(context)).run(); },
                        E_OUTOFMEMORY);
    }
    HRESULT Close(uint32_t*, void* context) override {
        if (!context) return E_INVALIDARG;
        delete static_cast<OpenedFile*>(context);
        return S_OK;
    }
};
// The class id must match the one that CPageFormat gives to its base, since this entry connects it
// with the filter.
const LibraryClasses classes{{CLSID_VnxPageFilter, makeComponent<CPageFilter>}};

class CPageFormat final : public CFilterFormat {
public:
    explicit CPageFormat(std::string extensions)
        : CFilterFormat(CLSID_VnxPageFilter, KVect5Res_ids::PageFiles, std::move(extensions)) {}

    uint32_t GetCategory() override { return 2; } // drawings
    uint32_t GetFlags() override { return opens | imports | readsData; }
    // Without an array the call just tells how many formats there are. With one, it fills in no
    // more than there is room for and returns the number written.
    uint32_t GetImportDataObjectFormats(tagVnxFormatDescriptor* formats, uint32_t room) override {
        constexpr auto all = uint32_t(std::size(metafileFormats));
        if (!formats) return all;
        const uint32_t count = std::min(room, all);
        for (uint32_t i = 0; i < count; ++i)
            formats[i] = {metafileFormats[i].cfFormat, metafileFormats[i].tymed, metafileFormats[i].dwAspect};
        return count;
    }
    // Returns 0 for a source that the filter takes and 1 for others. Data is judged by its
    // contents, files merely by their extension, so Open may still fail for a file accepted here.
    int Probe(const CSourceRef* source) override {
        if (!source) return 1;
        if (const auto data = dataIn(*source)) return holdsMetafile(*data) ? 0 : 1;
        if (source->kind != CSourceRef::file) return 1;
        const DrawingFileFormat* format = drawingFormatOf(source->path);
        return format && format->reader == DrawingFileFormat::byFilters ? 0 : 1;
    }
};

// Joins the extensions with semicolons, as in "a;b", leaving out those that can't be read here. If
// none remains, there is no format at all.
Holder<IVnxFormat> makePageFormat() {
    std::string extensions;
    for (const DrawingFileFormat& format : drawingFileFormats)
        if (format.reader == DrawingFileFormat::byFilters && FilePages::canRead(format))
            extensions += (extensions.empty() ? "" : ";") + std::string(format.extension);
    return extensions.empty() ? Holder<IVnxFormat>() : Holder<IVnxFormat>::take(new CPageFormat(extensions));
}
const LibraryFormats formats{makePageFormat};
} // namespace
