/*
 * Gives other programs access to a document's pages, layers, page setup, rendering and printing.
 * Calls on a page go through withPage(), which refuses a missing one. The render and export
 * methods check their own targets and then share paint(), which turns the request into a pass and
 * hands it to a drawing callback. RenderEx() and PrintEx() translate lists of switches into flags
 * and go on to Render() and Print(). Bounds are returned in the ruler units of a mapper, which
 * CreateMapper() makes and FreeMapper() deletes.
 */
#include "v3_engine/interfaces/document_interface.h"

#include <algorithm>
#include <cstring>

#include "v3_engine/base/progress.h"
#include "v3_engine/interfaces/call_part.h"
#include "v3_engine/interfaces/objects_interface.h"
#include "v3_engine/painting/page_painter.h"

namespace {
// `repaint` counts as success too, while an empty name leaves the switch and gives E_FAIL.
HRESULT answer(LayerResult result) {
    switch (result) {
    case LayerResult::done:
    case LayerResult::repaint: return S_OK;
    case LayerResult::nameInUse: return V3_E_NAMEINUSE;
    case LayerResult::unknownName: return V3_E_NOLAYER;
    case LayerResult::onlyLayer: return V3_E_ONLYLAYER;
    case LayerResult::emptyName: break;
    }
    return E_FAIL;
}

// The buffer must also hold the final zero: "Layer" has 5 characters and needs a size of 6. If it
// is too small, nothing is written.
HRESULT writeName(const std::string& name, char* buffer, size_t size) {
    if (size <= name.size()) return V3_E_BUFFER;
    std::memcpy(buffer, name.c_str(), name.size() + 1);
    return S_OK;
}

// RulerRect takes left, right, top, bottom, while RECT has left, top, right, bottom.
RulerRect onRulers(const CV3Mapper& mapper, const RECT& rect) {
    return {mapper.ToRulerX(rect.left), mapper.ToRulerX(rect.right), mapper.ToRulerY(rect.top),
            mapper.ToRulerY(rect.bottom)};
}

// Translates the mark bits of a request into those of the painter. Bits not in the table are
// dropped; the page frame is one of them and goes into `hasFrame` in paint().
uint32_t shownMarks(uint32_t marks) {
    static constexpr std::pair<uint32_t, uint32_t> known[] = {
        {V3RenderRequest::registrationMarks, registrationMarks},
        {V3RenderRequest::cropMarks, cropMarks},
        {V3RenderRequest::pageInformation, pageInformation},
        {V3RenderRequest::date, dateAndTime},
        {V3RenderRequest::colorBars, colorBars},
    };
    uint32_t shown = 0;
    for (const auto& [mark, shownMark] : known)
        if (marks & mark) shown |= shownMark;
    return shown;
}

class DocumentInterface final : public CallPart<IV3Document> {
public:
    using CallPart::CallPart;

    int32_t GetPageCount() override {
        // Doesn't use with(), because the return value is a count and no HRESULT. -1 means that
        // the document is neither new nor loaded.
        const CV3DocData* data = document.GetData();
        return data ? int32_t(data->GetPageCount()) : -1;
    }
    HRESULT AddPage(uint32_t page) override {
        return withPage(page, [](CV3DocData& data, CV3PageNode& anchor) -> HRESULT {
            // The change object lives until the lambda ends, so it spans both the edit and
            // SetModified(). The page has been found by then, so a wrong number starts no change.
            const CV3Change change(data);
            data.AddPage(&anchor, true);
            data.SetModified(true);
            return S_OK;
        });
    }
    HRESULT DeletePage(uint32_t page) override {
        return withPage(page, [](CV3DocData& data, CV3PageNode& removed) -> HRESULT {
            const CV3Change change(data);
            if (!data.RemovePage(removed)) return E_FAIL;
            data.SetModified(true);
            return S_OK;
        });
    }

    HRESULT AddLayer(const char* name, const char* afterName) override {
        if (!name) return E_INVALIDARG;
        return with([&](CV3DocData& data) -> HRESULT {
            const CV3Change change(data);
            const CV3Layer::Settings layer{name};
            const LayerResult result =
                afterName ? data.InsertLayer(layer, afterName, true) : data.AddLayer(layer, true);
            if (result == LayerResult::done) data.SetModified(true);
            return answer(result);
        });
    }
    HRESULT DeleteLayer(const char* name) override {
        if (!name) return E_INVALIDARG;
        return with([&](CV3DocData& data) -> HRESULT { return answer(data.DeleteLayer(name)); });
    }
    HRESULT GetLayerState(const char* name, V3LayerState* state) override {
        if (!name || !state) return E_INVALIDARG;
        return with([&](CV3DocData& data) -> HRESULT {
            const CV3Layer::Settings* layer = data.FindLayer(name);
            if (!layer) return E_FAIL;
            *state = {layer->isVisible, layer->isLocked, layer->isPrintable};
            return S_OK;
        });
    }
    HRESULT SetLayerState(const char* name, const V3LayerState* state) override {
        if (!name || !state) return E_INVALIDARG;
        return with([&](CV3DocData& data) -> HRESULT {
            // Any value but 0 counts as true.
            const CV3Layer::Settings to{name, state->isVisible != 0, state->isLocked != 0, state->isPrintable != 0};
            return answer(data.ModifyLayer(name, to, {.keepsName = true}));
        });
    }

    // To walk through all layers, start with this name and pass each one to GetNextLayerName()
    // until it returns S_FALSE. GetLastLayerName() and GetPrevLayerName() do the same backwards.
    HRESULT GetFirstLayerName(char* buffer, size_t size) override { return endName(buffer, size, false); }
    HRESULT GetLastLayerName(char* buffer, size_t size) override { return endName(buffer, size, true); }
    HRESULT GetNextLayerName(char* buffer, size_t size, const char* name) override {
        return neighbourName(buffer, size, name, 1);
    }
    HRESULT GetPrevLayerName(char* buffer, size_t size, const char* name) override {
        return neighbourName(buffer, size, name, -1);
    }
    // `out` is cleared before the search, so after a wrong page or name it holds no old place.
    HRESULT FindLayer(CV3Place* out, uint32_t page, const char* name) override {
        if (!out || !name) return E_INVALIDARG;
        *out = {};
        return withPage(page, [&](CV3DocData&, CV3PageNode& found) -> HRESULT {
            CV3LayerNode* layer = found->FindLayer(name);
            if (!layer) return E_INVALIDARG;
            *out = {found.shared_from_this(), layer->shared_from_this(), nullptr};
            return S_OK;
        });
    }

    HRESULT CreateMapper(CV3Mapper** out, int32_t unit) override {
        if (!out) return E_INVALIDARG;
        *out = nullptr;
        return with([&](CV3DocData& data) -> HRESULT {
            const int32_t code = unit == 0 ? int32_t(data.settings.page.unit) : unit;
            // CV3Unit::Of() answers unknown codes with millimetres, so only the comparison reveals
            // them: 9 yields the unit with code 1, and 1 != 9 gives E_FAIL.
            if (CV3Unit::Of(code).code != code) return E_FAIL;
            // Until release() this pointer owns the mapper, so it isn't leaked if SetRulerOrigin()
            // throws. Afterwards the caller owns it and must hand it to FreeMapper().
            auto mapper = std::make_unique<CV3Mapper>(data.GetMeasure(), CV3Unit::Of(code));
            mapper->SetRulerOrigin(data.settings.rulerOrigin);
            *out = mapper.release();
            return S_OK;
        });
    }
    HRESULT FreeMapper(CV3Mapper* mapper) override {
        delete mapper;
        return mapper ? S_OK : E_INVALIDARG;
    }

    HRESULT GetPageRect(const CV3Mapper* mapper, RulerRect* rect, int32_t) override {
        if (!mapper || !rect) return E_INVALIDARG;
        return with([&](CV3DocData& data) -> HRESULT {
            *rect = onRulers(*mapper, data.GetMeasure().page);
            return S_OK;
        });
    }
    HRESULT GetPageContentBounds(const CV3Mapper* mapper, RulerRect* rect, uint32_t page) override {
        if (!mapper || !rect) return E_INVALIDARG;
        return withPage(page, [&](CV3DocData& data, CV3PageNode& found) -> HRESULT {
            const CV3Bounds bounds = data.GetContentBounds(found);
            // For a page without content `rect` keeps its old values, so callers must check for
            // S_FALSE before using it.
            if (!bounds.valid) return S_FALSE;
            *rect = onRulers(*mapper, {bounds.left, bounds.top, bounds.right, bounds.bottom});
            return S_OK;
        });
    }
    HRESULT GetSelectionBounds(const CV3Mapper* mapper, RulerRect* rect, uint32_t page) override {
        if (!mapper || !rect) return E_INVALIDARG;
        // The objects part of the same document does the work; there `page` comes before `rect`.
        return Holder<IV3Objects>::query(this)->GetSelectionBounds(mapper, page, rect);
    }

    HRESULT GetPageSetup(CV3DocumentValues* record) override {
        if (!record) return E_INVALIDARG;
        return with([&](CV3DocData& data) -> HRESULT {
            *record = data.GetValues();
            return S_OK;
        });
    }
    HRESULT SetPageSetup(uint32_t flags, const CV3DocumentValues* record) override {
        if (!record) return E_INVALIDARG;
        return with([&](CV3DocData& data) -> HRESULT {
            const CV3Change change(data);
            data.SetValues(flags, *record);
            data.SetModified(true);
            return S_OK;
        });
    }
    HRESULT SetModifiedCallback(ModifiedCallback callback, void* context) override {
        return with([&](CV3DocData& data) -> HRESULT {
            // A new callback replaces the old one, and null only removes it. The test is needed
            // because a lambda around a null pointer would make `onModified` non-empty and fail
            // when called.
            data.onModified = nullptr;
            // Captured by value, as the arguments are gone when it runs. What `context` points to
            // must stay valid as long as the callback uses it.
            if (callback) data.onModified = [=](bool modified) { callback(modified, context); };
            return S_OK;
        });
    }

    HRESULT RenderEx(HDC dc, const RECT* deviceRect, const V3RenderRequest* request, const RenderSwitches* switches,
                     BOOL selectionOnly) override {
        if (!request || !switches) return E_INVALIDARG;
        // Entry i belongs to switch i, so the order must match that of the caller's list. An entry
        // can set two bits at once, such as 0xC000. With only switches 1 and 3 on, the marks are
        // 0x10 | 0x40 = 0x50.
        static constexpr uint32_t marks[] = {0xC000, 0x10, 0x20, 0x40, 0x80, 0x100, 0x200, 0x1800, 0x2000};
        // Works on a copy, so the caller's marks, flags, background and progress stay unchanged.
        // They are ignored here, while page, mapper, rectangles, clipping and output are kept.
        V3RenderRequest changed = *request;
        changed.marks = 0;
        for (size_t i = 0; i < std::size(marks); ++i)
            if ((*switches)[i]) changed.marks |= marks[i];
        changed.flags = selectionOnly ? uint32_t(V3RenderRequest::onlySelected) : 0;
        changed.background = nullptr;
        changed.progress = nullptr;
        return Render(dc, deviceRect, &changed);
    }
    HRESULT Render(HDC dc, const RECT* deviceRect, const V3RenderRequest* request) override {
        if (!dc || !deviceRect) return E_INVALIDARG;
        // Unlike the bitmap and metafile methods, this doesn't call setKind(): the kind of output
        // is the one in the request.
        return paint(request, [&](const V3PagePass& pass, const RECT& source) -> HRESULT {
            return drawPage(pass, source, dc, *deviceRect);
        });
    }
    HRESULT RenderToBitmaps(HBITMAP picture, HBITMAP mask, const RECT* deviceRect,
                            const V3RenderRequest* request) override {
        if (!picture || !deviceRect) return E_INVALIDARG;
        return paint(request, [&](V3PagePass& pass, const RECT& source) -> HRESULT {
            setKind(pass, request, DrawDevice::inBitmap);
            // White is only the fallback, as paint() has already set the request's own background
            // if there is one.
            if (!pass.paper) pass.paper = CV3Color(0xFFFFFF);
            return drawPage(pass, source, picture, mask, *deviceRect);
        });
    }
    HRESULT ExportMetafile(HMETAFILE* out, const V3RenderRequest* request) override {
        if (!out) return E_INVALIDARG;
        *out = nullptr;
        return paint(request, [&](V3PagePass& pass, const RECT& source) -> HRESULT {
            setKind(pass, request, DrawDevice::inMetafile);
            // drawPage() needs a place for the drawn size, which isn't passed on to the caller.
            SIZE drawn;
            return drawPage(pass, source, out, &drawn);
        });
    }
    HRESULT ExportEnhMetafile(HENHMETAFILE* out, const V3RenderRequest* request) override {
        if (!out) return E_INVALIDARG;
        *out = nullptr;
        return paint(request, [&](V3PagePass& pass, const RECT& source) -> HRESULT {
            setKind(pass, request, DrawDevice::inEnhMetafile);
            return drawPage(pass, source, out);
        });
    }

    HRESULT PrintEx(HDC dc, const V3Output* job, const V3PrintOptions* options, const char* name) override {
        if (!options) return E_INVALIDARG;
        using Settings = V3PrintSettings;
        // Entry i is the flag for switch i, so both lists must keep the same order.
        static constexpr uint32_t flags[] = {Settings::onlySelected, Settings::fitted, Settings::centered,
                                             Settings::plates,       Settings::cyan,   Settings::magenta,
                                             Settings::yellow,       Settings::black,  Settings::texts,
                                             Settings::frame,        Settings::marks,  Settings::poster};
        constexpr uint32_t half = 16, lowHalf = 0xFFFF;
        // One number carries two values: 0x00020003 means 2 copies and a first page of 3.
        Settings settings{.scale = options->scale,
                          .copies = options->copiesAndFirstPage >> half,
                          .firstPage = options->copiesAndFirstPage & lowHalf,
                          .lastPage = options->lastPage};
        for (size_t i = 0; i < std::size(flags); ++i)
            if (options->switches[i]) settings.flags |= flags[i];
        return Print(dc, job, &settings, name, nullptr);
    }
    HRESULT Print(HDC dc, const V3Output* job, V3PrintSettings* settings, const char* name,
                  const char* caption) override {
        if (!dc || !job || !settings) return E_INVALIDARG;
        return with([&](CV3DocData& data) -> HRESULT {
            constexpr size_t steps = 1000;
            const DrawDevice device{.output = job->kind, .plate = job->plate, .quality = job->quality};
            std::optional<V3ProgressPass> progress;
            // `tell` stays empty without a caption and when only measuring. Otherwise it refers to
            // `progress`, which is declared outside the block in order to live until printing has
            // ended.
            std::function<bool(double)> tell;
            if (caption && !(settings->flags & V3PrintSettings::onlyMeasure)) {
                progress.emplace(caption, steps);
                tell = [&](double done) { return progress->SetDone(done); };
            }
            return V3PrintDocument(data, dc, device, *settings, name ? name : document.fileName, tell);
        });
    }

private:
    // Callers get E_UNEXPECTED without a document and E_INVALIDARG for a page that doesn't exist;
    // `work` runs only with both at hand.
    template <typename Work>
    HRESULT withPage(uint32_t page, const Work& work) {
        return with([&](CV3DocData& data) -> HRESULT {
            CV3PageNode* found = data.pages.GetAt(page);
            return found ? work(data, *found) : E_INVALIDARG;
        });
    }
    HRESULT endName(char* buffer, size_t size, bool last) {
        if (!buffer) return E_INVALIDARG;
        return with([&](CV3DocData& data) -> HRESULT {
            const std::vector<std::string> names = data.GetLayerNames();
            // front() and back() need at least one name.
            return names.empty() ? E_FAIL : writeName(last ? names.back() : names.front(), buffer, size);
        });
    }
    HRESULT neighbourName(char* buffer, size_t size, const char* name, ptrdiff_t step) {
        if (!buffer || !name) return E_INVALIDARG;
        return with([&](CV3DocData& data) -> HRESULT {
            const std::vector<std::string> names = data.GetLayerNames();
            const auto found = std::ranges::find(names, name);
            if (found == names.end()) return V3_E_NOLAYER;
            // Going back from the first layer gives 0 - 1, which wraps around to the largest
            // size_t. So the one comparison below catches both ends: with three layers, 2 + 1 = 3
            // isn't below 3 either.
            const size_t next = size_t(found - names.begin() + step);
            if (next < names.size()) return writeName(names[next], buffer, size);
            // Past either end the name is empty and the result S_FALSE, but a buffer of size 0
            // still gives V3_E_BUFFER.
            const HRESULT result = writeName("", buffer, size);
            return result == S_OK ? S_FALSE : result;
        });
    }

    // Overrides the caller's kind of output and reports it back through `output`, which is
    // writable though the request is const. It relies on paint() having checked that pointer, so
    // call it only from a drawing callback.
    static void setKind(V3PagePass& pass, const V3RenderRequest* request, DrawDevice::Output kind) {
        pass.device = pass.device.as(kind);
        request->output->kind = pass.device.output;
    }
    // `draw` gets the finished pass, which it may still change, and the document rectangle
    // converted by the mapper. It runs inside withPage(), so the data and the page exist.
    template <typename Draw>
    HRESULT paint(const V3RenderRequest* request, const Draw& draw) {
        if (!request || !request->mapper || !request->documentRect || !request->output) return E_INVALIDARG;
        return withPage(request->page, [&](CV3DocData& data, CV3PageNode& page) -> HRESULT {
            using Request = V3RenderRequest;
            const V3Output& output = *request->output;
            V3PagePass pass{data, page, {.output = output.kind, .plate = output.plate, .quality = output.quality}};
            // With flags of 0, `withMaster` and `onlyPrintable` are both on, as their flags are
            // negated.
            pass.withMaster = !(request->flags & Request::withoutMaster);
            pass.onlySelected = request->flags & Request::onlySelected;
            pass.onlyPrintable = !(request->flags & Request::allLayers);
            // allLayers overrides onlyVisible: with both set, `onlyPrintable` is false and so is
            // this.
            pass.onlyVisible = pass.onlyPrintable && request->flags & Request::onlyVisible;
            if (request->background) pass.paper = CV3Color(*request->background);
            pass.hasFrame = request->marks & Request::pageFrame;
            pass.marks = {shownMarks(request->marks), document.fileName, int(request->page),
                          int(data.GetPageCount()),   currentDateText(), output.plate};
            if (request->clipRect) pass.clip = request->mapper->FromRulerRect(*request->clipRect);
            pass.clipRegion = request->clipRegion;
            // Declared outside the block because `onObject` refers to it while draw() runs. The
            // scene is derived from the pass, so counting its objects must follow the settings
            // above.
            std::optional<V3ProgressPass> progress;
            if (request->progress) {
                progress.emplace(request->progress, sceneOf(pass)->size());
                pass.onObject = [&] { return progress->Step(); };
            }
            return draw(pass, request->mapper->FromRulerRect(*request->documentRect));
        });
    }
};
// Ties both IIDs of the interface to a function that makes a DocumentInterface for a given
// document.
const CallPartClass<IV3Document, DocumentInterface> documents;
} // namespace
