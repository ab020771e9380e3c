/*
 * Turns a document, or the selection on one page, into a sequence of records for a sink. The two
 * main functions first call the small writers for the preview, the settings and the like, then
 * walk the lists of pages, layers and objects; a begin and an end record enclose each page and
 * each layer. Source carries the sink, its context and the document through this walk, and
 * WritingProgress counts the written objects. A failure during the walk, including E_ABORT when
 * the user cancels, ends it at once, without the end records still due.
 */
#include "drawing/files/record_writers.h"

#include <algorithm>
#include <span>

#include "KVect5Res_files_ids.h"
#include "common/drawing/layers.h"
#include "common/drawing/selection.h"
#include "drawing/document/document_data.h"
#include "drawing/document/named_views.h"
#include "drawing/document/record_block.h"
#include "drawing/document/style.h"
#include "drawing/files/record_check.h"
#include "drawing/objects/styles.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/progress.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/effects/colors/depths.h"
#include "platform/base/exported.h"

namespace {
constexpr uint32_t body = sizeof(tagVNXTRANSPORTHEADER);

// Works without a control too: if none is given and none can be created, the methods do nothing
// and count() returns S_OK, so saving goes on unseen.
class WritingProgress {
public:
    explicit WritingProgress(std::span<const float> phases, IVnxProgress* given = nullptr)
        : control(given) {
        if (!control && FAILED(KmfCreateProgressControl(control.out(), nullptr))) return;
        control->SetPos(nullptr, KVect5Res_ids::SavingDrawing);
        control->SetPhases(uint32_t(phases.size()), phases.data(), false);
        control->SetDelay(0, false); // delayed, since most copies take only a moment
        control->Show(true);
    }
    void nextPhase() {
        if (control) control->NextPhase();
    }
    // Sets what count() divides by. Until then total is 0, and count() returns without asking
    // whether the user has cancelled.
    void expect(int objects) { total = objects; }
    // Also after each single object, since a photograph can take a second. E_ABORT: the user has cancelled.
    HRESULT count() {
        if (!control || total == 0) return S_OK;
        // The third of 4 objects gives 0.75, and the last one gives 1.
        const float reached = float(++done) / float(total);
        return control->SetPos(&reached, nullptr) == IVnxProgress::cancelled ? E_ABORT : S_OK;
    }

private:
    Holder<IVnxProgress> control;
    int done = 0, total = 0;
};

// The parts of a document that all writers need.
struct Source {
    Source(IVnxRecordSink* sink, void* context, IUnknown* component)
        : sink(sink)
        , context(context)
        , document(Holder<IVnxDocument>::query(component))
        , data(KmfGetKWDocFromIUnknownNR(component)) {
        if (document) document->GetStyleTable(styles.out());
    }
    // Must be checked before the other members are used, as the constructor accepts a component
    // that isn't a document and may leave the pointers null.
    bool isComplete() const { return sink && document && data; }
    HRESULT put(uint32_t code) const {
        // Only a header, as end records have no body. It is a local copy because a sink may write
        // into the header it gets.
        tagVNXTRANSPORTHEADER record{.type = code};
        return sink->PutRecord(&record, 0, context);
    }

    IVnxRecordSink* const sink;
    void* const context;
    const Holder<IVnxDocument> document;
    CKWDoc* const data;
    Holder<IVnxStyleList> styles;
};

// With none, the layers themselves are still written, just without their objects.
enum class Objects { none, all, selected };

// The index is the layer's place on its page, from 0. Progress is counted once for each written
// node of the layer's list, however many records that node makes.
HRESULT writeLayer(const Source& from, const CLayerData& layer, int index, Objects objects, WritingProgress& progress) {
    HRESULT result = layer.WriteBeginRecord(from.sink, from.context, index);
    for (CStdNode* node = layer.objects()->GetFirst(); node && SUCCEEDED(result); node = node->next()) {
        if (objects == Objects::none) break;
        if (objects == Objects::selected && !isSelected(node)) continue;
        result = objectOf(node)->WriteRecords(from.sink, from.context, from.styles.get());
        if (SUCCEEDED(result)) result = progress.count();
    }
    return FAILED(result) ? result : from.put(recordLayerEnd);
}

HRESULT writePage(const Source& from, const CPageData& page, Objects objects, WritingProgress& progress) {
    HRESULT result = page.WriteBeginRecord(from.sink, from.context);
    if (SUCCEEDED(result)) result = page.WriteGuidelines(from.sink, from.context);
    int index = 0;
    for (CStdNode* layer = page.layers()->GetFirst(); layer && SUCCEEDED(result); layer = layer->next())
        result = writeLayer(from, *layerOf(layer), index++, objects, progress);
    return FAILED(result) ? result : from.put(recordPageEnd);
}

// Counts the same list nodes for which writeLayer calls count() when all objects are written, so
// the last one brings the progress to exactly 1.
int countObjects(const CPageData& page) {
    int count = 0;
    for (const CStdNode* layer = page.layers()->GetFirst(); layer; layer = layer->next())
        count += int(layerOf(layer)->objects()->GetCount());
    return count;
}

OwnedImage drawPreview(IVnxDocument& document) {
    constexpr int page = 1;
    constexpr SIZE size = {120, 90};
    constexpr uint32_t shownObjects = 0x84;
    const OwnedImage picture(KBLCreateImage(size.cx, size.cy, 24));
    if (!picture) return {};
    // White paper for the objects to be drawn on. If GetPageBounds doesn't return S_OK, nothing is
    // drawn and the entirely white preview is still returned.
    std::fill_n(KBLGetBits(picture.get()), KBLSizeImage(picture.get()), uint8_t(0xFF));
    RECT contents;
    if (document.GetPageBounds(page, shownObjects, nullptr, nullptr, &contents) == S_OK) {
        const DrawRequest request = {.page = page, .source = contents, .device = {.quality = DrawDevice::smooth}};
        const HRESULT result =
            document.DrawPageToBitmaps(KBLGetBitmap(picture.get()), nullptr, {0, 0, size.cx, size.cy}, request);
        if (FAILED(result)) return {};
    }
    return OwnedImage(KBLCreateImage8from24(picture.get()));
}
} // namespace

HRESULT WriteDocumentRecords(IVnxRecordSink* sink, void* context, IUnknown* document, IVnxProgress* given) {
    const Source from(sink, context, document);
    if (!from.isComplete()) return E_INVALIDARG;
    return exported(
        [&] {
            // One phase for each of the four writers in the loop below and one for the pages; the
            // shares add up to 1. A further writer needs a further phase.
            constexpr float phases[] = {0.25f, 0.05f, 0.05f, 0.05f, 0.6f};
            WritingProgress progress(phases, given);
            // Without captures, so that it converts to the function pointer type Write. A document
            // without named views isn't a failure.
            auto writeViews = [](IVnxRecordSink* sink, void* context, IUnknown* document) -> HRESULT {
                Holder<IVnxNamedViews> views;
                Holder<IVnxDocument>::query(document)->GetNamedViews(views.out());
                return views ? views->WriteViews(sink, context) : S_OK;
            };
            using Write = HRESULT (*)(IVnxRecordSink*, void*, IUnknown*);
            for (const Write write : {Write(WritePreviewRecord), Write(WriteSettingsRecord), Write(WritePaletteRecords),
                                      Write(writeViews)}) {
                if (const HRESULT result = write(sink, context, document); FAILED(result)) return result;
                progress.nextPhase();
            }
            int objects = 0;
            for (CStdNode* page = from.data->GetMasterPage(); page; page = page->next())
                objects += countObjects(*pageOf(page));
            progress.expect(objects);
            HRESULT result = S_OK;
            for (CStdNode* page = from.data->GetMasterPage(); page && SUCCEEDED(result); page = page->next())
                result = writePage(from, *pageOf(page), Objects::all, progress);
            return result;
        },
        E_OUTOFMEMORY);
}

HRESULT WriteSelectionRecords(IVnxRecordSink* sink, void* context, IUnknown* document, bool withPreview) {
    const Source from(sink, context, document);
    if (!from.isComplete()) return E_INVALIDARG;
    return exported(
        [&] {
            Holder<IVnxSelection> selection;
            const tagSELECTIONINFO* info = nullptr;
            from.document->GetSelection(selection.out());
            if (!selection || FAILED(selection->GetInfo(&info))) return E_UNEXPECTED;
            const CPageData* page = pageOf(from.data->GetPage(info->page));
            // Page 0 is the master page, whose layers are written separately below. The first
            // ordinary page is taken instead, as also when GetPage finds none.
            if (!page || info->page == 0) page = pageOf(from.data->GetFirstPage());
            if (!page) return E_UNEXPECTED;

            constexpr float phases[] = {0.25f, 0.05f, 0.7f};
            WritingProgress progress(phases);
            HRESULT result = withPreview ? WritePreviewRecord(sink, context, document) : S_OK;
            // Also without a preview, so that the settings and the pages stay in their own phases.
            progress.nextPhase();
            if (SUCCEEDED(result)) result = WriteSettingsRecord(sink, context, document);
            progress.nextPhase();
            // The master page comes first, as in a whole document, so a receiver can count the
            // pages in the same way for both.
            if (SUCCEEDED(result))
                result = writePage(from, *pageOf(from.data->GetMasterPage()), Objects::none, progress);
            progress.expect(countObjects(*page));
            return FAILED(result) ? result : writePage(from, *page, Objects::selected, progress);
        },
        E_OUTOFMEMORY);
}

HRESULT WritePreviewRecord(IVnxRecordSink* sink, void* context, IUnknown* component) {
    const auto document = Holder<IVnxDocument>::query(component);
    if (!sink || !document) return E_INVALIDARG;
    const OwnedImage preview = exported([&] { return drawPreview(*document); });
    if (!preview) return S_FALSE;
    // The body is the handle of the image, not its pixels. preview owns the image until this
    // function returns, so the sink has to take what it needs within PutRecord.
    struct {
        tagVNXTRANSPORTHEADER header = {.size = body + 4, .type = recordPreview};
        int32_t image;
    } record{.image = int16_t(preview.get())};
    return sink->PutRecord(&record.header, 0, context);
}

HRESULT WriteSettingsRecord(IVnxRecordSink* sink, void* context, IUnknown* component) {
    const auto document = Holder<IVnxDocument>::query(component);
    Holder<IVnxVirtualLayers> layers;
    if (!sink || !document || FAILED(document->GetVirtualLayers(layers.out()))) return E_INVALIDARG;
    struct {
        tagVNXTRANSPORTHEADER header = {.size = body + sizeof(tagVNXDOCSETTINGS), .type = recordSettings};
        tagVNXDOCSETTINGS settings;
    } record;
    if (const HRESULT result = layers->GetSettings(&record.settings); FAILED(result)) return result;
    detachFromPalette(record.settings.paper);
    record.settings.activeLayer = 0; // the active layer isn't saved
    return sink->PutRecord(&record.header, 0, context);
}

HRESULT WritePaletteRecords(IVnxRecordSink* sink, void* context, IUnknown* document) {
    CKWDoc* const data = KmfGetKWDocFromIUnknownNR(document);
    if (!sink || !data) return E_INVALIDARG;
    return exported(
        [&] {
            for (int i = 0; i < data->GetNumPalettes(); ++i) {
                CKWPalette* const palette = data->GetPalette(i);
                // A missing palette is left out, so there can be fewer records than
                // GetNumPalettes() says.
                if (!palette) continue;
                const std::string& name = palette->GetName();
                // The body is the head, the colours, then the name. head.name and head.size count
                // from the start of the head: with 3 colours and the name "Sky", the name starts
                // at sizeof head + 3 * sizeof(tagCOLORDATALITE) and the size is 4 more. The places
                // given to the record writer count from the transport header, so body is added to
                // them.
                PaletteHead head{.colors = palette->GetCount()};
                head.name = uint32_t(sizeof head + head.colors * sizeof(tagCOLORDATALITE));
                head.size = uint32_t(head.name + name.size() + 1);
                RecordBlock block(body + head.size);
                RecordWriter record(block.data(), recordPalette, body + head.size);
                record.put(body, head);
                for (uint32_t color = 0; color < head.colors; ++color) {
                    tagCOLORDATALITE value;
                    palette->GetColor(color)->GetCDLite(&value);
                    detachFromPalette(value);
                    record.put(body + sizeof head + color * sizeof value, value);
                }
                record.putBytes(body + head.name, name.data(), name.size());
                sink->PutRecord(record.header(), 0, context);
            }
            return S_OK;
        },
        E_OUTOFMEMORY);
}
