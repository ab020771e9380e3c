// Reads files, streams and the clipboard into a document.
#include <algorithm>
#include <cmath>

#include "KVect5Res_files_ids.h"
#include "common/drawing/mapper.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/record_block.h"
#include "drawing/files/document_file.h"
#include "drawing/geometry/matrix.h"
#include "drawing/objects/text_services.h"
#include "drawing/services/class_table.h"
#include "drawing/services/format_registry.h"
#include "drawing/services/global_ui.h"
#include "drawing/services/host.h"
#include "platform/base/exported.h"
#include "platform/objects/data_object.h"

namespace {
using Open = tagVNXOPENRECORD;

// Makes an import a single undo step. If the import fails, the step is undone.
class ImportStep {
public:
    explicit ImportStep(CDocUnknown& document)
        : document(document)
        , wasModified(document.data() && document.data()->IsDirty(false))
        , oldViews(viewCount()) {
        // Tracking starts after the members are initialized, so the modified state and the number
        // of views are those from before the import.
        KmfUndoStartTracking(&document, nullptr);
    }
    ImportStep(const ImportStep&) = delete;
    ImportStep& operator=(const ImportStep&) = delete;
    // A step that never reached end() counts as failed because succeeded starts as false. This
    // covers early returns and exceptions too.
    ~ImportStep() {
        // Asked before tracking stops, since KmfUndoStopTracking can change the answer. Without an
        // undo manager that is tracking there is nothing to take back.
        const bool takesBack = !succeeded && document.undo && document.undo->IsTracking();
        // Ensures that the step has a record. Otherwise Undo() would undo the previous step of the user.
        if (takesBack) document.undo->AddRecord(Holder<Nothing>::take(new Nothing).get());
        KmfUndoStopTracking(&document);
        // Undo() comes after tracking has stopped, so that the step is closed when it is taken
        // back.
        if (!takesBack || document.undo->Undo() != S_OK) return;
        document.undo->Flush(true);
        // Runs from the end, so that a deletion doesn't shift the indices still to come. With 2
        // old views and 4 now, it deletes index 3 and then index 2.
        for (int view = viewCount(); view > oldViews; --view) // named views aren't part of undo steps
            document.namedViews->DeleteView(view - 1);
        // A document that already had changes before the import must stay modified, or those
        // changes could be lost without a question.
        if (!wasModified) document.part.SetModified(false);
    }
    // Passes the result through, so that one return statement reports it and decides whether the
    // step stays. S_FALSE counts as success and keeps the step.
    HRESULT end(HRESULT result) {
        succeeded = SUCCEEDED(result);
        return result;
    }

private:
    struct Nothing final : Component<IVnxUndoRecord> {
        HRESULT Undo(RECT*, IUnknown*) override { return S_OK; }
        HRESULT Redo(RECT*, IUnknown*) override { return S_OK; }
    };
    // Gives 0 if the document has no named views, and then the loop in the destructor doesn't run.
    int viewCount() const {
        int count = 0;
        if (document.namedViews) document.namedViews->GetViewCount(&count);
        return count;
    }

    // Has to be declared before oldViews, whose initialization calls viewCount() and so uses this
    // reference.
    CDocUnknown& document;
    const bool wasModified;
    const int oldViews;
    bool succeeded = false;
};

// Pairs the two calls by scope, so that the substitution also ends if the import is left early.
class FontSubstitution {
public:
    FontSubstitution() { KmfBeginFontSubstitution(); }
    ~FontSubstitution() { KmfEndFontSubstitution(); }
    FontSubstitution(const FontSubstitution&) = delete;
    FontSubstitution& operator=(const FontSubstitution&) = delete;
};

// During its lifetime layers and objects send no notifications, views don't draw, and all objects can be selected.
class ImportQuiet {
public:
    explicit ImportQuiet(CDocUnknown& document)
        : document(document)
        , views(*document.views()) {
        // The lock on the views is a member and is therefore taken before this line. It is
        // released after the destructor's body, when selection and layers are back to normal.
        document.layers.SuspendNotifications(true);
        if (!document.selection) return;
        document.selection->Control(IVnxSelection::beginChanges);
        document.selection->Control(IVnxSelection::selectProtected);
    }
    // Undoes the constructor's steps in reverse order: protection first, then the end of the
    // selection changes, and the notifications of the layers last.
    ~ImportQuiet() {
        if (document.selection) {
            document.selection->Control(IVnxSelection::respectProtection);
            document.selection->Control(IVnxSelection::endChanges);
        }
        document.layers.SuspendNotifications(false);
    }
    ImportQuiet(const ImportQuiet&) = delete;
    ImportQuiet& operator=(const ImportQuiet&) = delete;

private:
    CDocUnknown& document;
    const DatabaseLock views;
};

// Returns an empty list if there is no selection. The nodes are kept in holders because the list
// has to outlast the import, after which read() selects them again.
std::vector<Holder<CStdNode>> selectedObjects(const CDocUnknown& document) {
    const tagSELECTIONINFO* info = nullptr;
    std::vector<Holder<CStdNode>> nodes;
    if (!document.selection || document.selection->GetInfo(&info) != S_OK) return nodes;
    // The comma expression in the callback adds the node and then yields false for each object.
    document.data()->WalkPage(
        document.data()->GetPage(info->page), onlySelected | wholeGroups,
        [&](const tagOBJECTDATA& object) { return nodes.emplace_back(object.node), false; }, nullptr);
    return nodes;
}

// Adds as floating-point numbers, so that a corner near the limit of its integer type doesn't
// overflow before cut() converts the sum.
RECT grown(POINT corner, double width, double height) {
    return {corner.x, corner.y, cut(corner.x + width), cut(corner.y + height)};
}
// The sum of two large edges can exceed 32 bits, hence the conversion to double. For edges 100 and
// 300 the middle is 200.
POINT middle(const RECT& rect) {
    return {cut((double(rect.left) + rect.right) / 2), cut((double(rect.top) + rect.bottom) / 2)};
}
// Rectangles that only share an edge count as overlapping, because the comparisons include
// equality.
bool overlap(const RECT& a, const RECT& b) {
    return a.left <= b.right && b.left <= a.right && a.top <= b.bottom && b.top <= a.bottom;
}
// import() passes a position to the target only for a rectangle without extent, such as grown()
// makes with width and height 0.
bool isPoint(const RECT& rect) { return rect.left == rect.right && rect.top == rect.bottom; }

// Returns the target rectangle for a drawing with these bounds.
RECT placeFor(const Open& record, const RECT& bounds) {
    const double width = double(bounds.right) - bounds.left, height = double(bounds.bottom) - bounds.top;
    // A single point has no size to divide by and goes on to the cases below. A horizontal or
    // vertical line is scaled, since one side is enough.
    if (record.flags & Open::fitHalfPage && (width > 0 || height > 0)) {
        const double pageWidth = std::abs(double(record.pageRect.right) - record.pageRect.left);
        const double pageHeight = std::abs(double(record.pageRect.bottom) - record.pageRect.top);
        // The longer side of the drawing becomes half the shorter side of the page. For a page of
        // 2000 x 3000 and a drawing of 500 x 250 the scale is 2000 / 2 / 500 = 2, and the result
        // measures 1000 x 500.
        const double scale = std::min(pageWidth, pageHeight) / 2 / std::max(width, height);
        return grown({record.target.left, record.target.top}, std::trunc(width * scale), std::trunc(height * scale));
    }
    // Takes precedence over center: a drawing that touches the page stays in place even if both
    // flags are set.
    const bool stays = record.flags & Open::centerIfOutside && overlap(bounds, record.pageRect);
    // Returning the bounds unchanged tells place() that nothing has to move. With fitHalfPage this
    // line is reached only by a drawing without extent.
    if (stays || !(record.flags & (Open::centerIfOutside | Open::center | Open::fitHalfPage))) return bounds;
    // A known position, such as that of the mouse, wins over the middle of the page rectangle.
    const POINT to = record.hasPosition ? POINT{record.target.left, record.target.top} : middle(record.pageRect);
    const POINT from = middle(bounds);
    // Moves the drawing without changing its size. Bounds {0, 0, 100, 40} have their middle at 50,
    // 20; moved to 200, 100 they become {150, 80, 250, 120}.
    return grown({cut(double(bounds.left) + to.x - from.x), cut(double(bounds.top) + to.y - from.y)}, width, height);
}
} // namespace

// Works on a local record and moves it to the caller only at the end, so a failure leaves the
// caller's record as it was.
HRESULT CDocFileIO::openWithFilter(const CLSID& id, intptr_t value, CSourceRef source, IVnxProgress* progress,
                                   intptr_t option, tagVNXOPENRECORD& record) {
    if (!document.data()) return E_UNEXPECTED;
    Open opened;
    HRESULT result = createObject(id, IVnxDocFilter::iid, opened.filter.outVoid());
    if (FAILED(result)) return result;
    opened.progress = progress;
    if (!progress) KmfCreateProgressControl(opened.progress.out(), nullptr);
    // The control can still be missing here if none was passed and none could be created. The file
    // is opened without it then.
    if (opened.progress) {
        opened.progress->SetDelay(0, false);
        opened.progress->Show(true);
        // Leaving here needs no Close, because the filter hasn't opened anything yet.
        if (opened.progress->SetPos(nullptr, KVect5Res_ids::OpeningDrawing) == IVnxProgress::cancelled) return E_ABORT;
    }
    opened.source = std::move(source);
    result = opened.filter->Open(this, opened.progress.get(), &opened.source, option, &opened.flags, &opened.context);
    if (FAILED(result)) return result;
    result = opened.filter->Prepare(value, &opened.flags, opened.context);
    if (FAILED(result)) {
        // Once Open has succeeded, the filter must get a Close call with its context. The caller
        // can't do this, as it never receives this record.
        opened.filter->Close(&opened.flags, opened.context);
        return result;
    }
    // Starting values for callers that set no place of their own: the page rectangle of the
    // document, and a target without extent at its corner.
    opened.pageRect = *document.data()->GetPageRect();
    opened.target = grown({opened.pageRect.left, opened.pageRect.top}, 0, 0);
    record = std::move(opened);
    return S_OK;
}

HRESULT CDocFileIO::OpenFile(intptr_t value, const char* path, IVnxProgress* progress, tagVNXOPENRECORD* record,
                             uint32_t mode) {
    if (!path || !record) return E_INVALIDARG;
    return exported(
        [&] {
            // S_FALSE reports a native document, for which no filter is opened. ImportFileIntoView
            // and ImportFileAt therefore compare with S_OK instead of testing for failure only.
            if (IsNativeDocumentFile(path)) return S_FALSE;
            CLSID id;
            CSourceRef source;
            const auto find = mode & toOpen ? ieFindOpenFilterForFile : ieFindImportFilterForFile;
            const HRESULT result = find(path, &id, &source);
            // A success code other than S_OK comes without a usable filter. It becomes E_FAIL, so
            // that callers don't confuse it with the S_FALSE of a native file.
            if (result != S_OK) return FAILED(result) ? result : E_FAIL;
            return openWithFilter(id, value, std::move(source), progress, 0, *record);
        },
        E_OUTOFMEMORY);
}

HRESULT CDocFileIO::OpenStream(intptr_t value, IUnknown* from, IVnxProgress* progress, tagVNXOPENRECORD* record,
                               intptr_t option) {
    if (!from || !record) return E_INVALIDARG;
    return exported(
        [&] {
            CLSID id;
            CSourceRef source;
            // All answers but S_OK become a failure, so Paste and PasteIntoView can rely on
            // FAILED.
            if (ieFindFilterForStream(from, &id, &source, option) != S_OK) return E_FAIL;
            return openWithFilter(id, value, std::move(source), progress, option, *record);
        },
        E_OUTOFMEMORY);
}

HRESULT CDocFileIO::CloseRead(tagVNXOPENRECORD* record) {
    if (!record || !record->filter) return E_INVALIDARG;
    // The filter is closed while the record still holds it and its context. The reset then clears
    // the filter, so a second call returns E_INVALIDARG and closes nothing.
    record->filter->Close(&record->flags, record->context);
    *record = {};
    return S_OK;
}

HRESULT CDocFileIO::ImportPages(tagVNXOPENRECORD* record, IVnxRecordSink* sink, const FilterOptions& options) {
    return record && record->filter ? import(*record, sink, options, 0) : E_INVALIDARG;
}

HRESULT CDocFileIO::import(tagVNXOPENRECORD& record, IVnxRecordSink* sink, const FilterOptions& options,
                           int hitParameter) {
    CRecordTarget* made = nullptr;
    HRESULT result =
        CreateTarget(sink ? sink : &receiver, document.styles.get(), &made, mapped | renumbering | knowsBuiltIn);
    if (FAILED(result)) {
        // Callers of import() never close the record themselves, so this early return has to do
        // it.
        CloseRead(&record);
        return result;
    }
    // Takes over the reference that CreateTarget returned, so the target is released on leaving
    // and FreeTarget isn't needed.
    const auto target = Holder<CRecordTarget>::take(made);
    const bool whole = record.flags & Open::wholeDocument;
    const POINT position = {record.target.left, record.target.top};
    // A target rectangle with extent describes an area and isn't passed on as a position.
    const bool hasPosition = record.hasPosition && isPoint(record.target);
    auto set = [&](int option, intptr_t value) { SetTargetOption(made, option, value); };
    set(ImportOption::deselectAll, true);
    set(ImportOption::selectInserted, !record.allPages);
    set(ImportOption::layers, record.keepsLayers);
    set(ImportOption::allPages, record.allPages);
    set(ImportOption::wantedPageIsNew, record.allPages);
    set(ImportOption::guidelines, whole);
    set(ImportOption::settings, whole);
    // Passes an address. The point is a local variable of the whole function, so it stays valid
    // through read() and end().
    if (hasPosition) set(ImportOption::position, reinterpret_cast<intptr_t>(&position));
    set(ImportOption::hitParameter, hitParameter);
    set(ImportOption::progress, reinterpret_cast<intptr_t>(record.progress.get()));

    // A position record made on the stack: the header, followed by 8 bytes for the two 32-bit
    // numbers page and layer. It is sent before the filter's records, so that they arrive with
    // page and layer known.
    struct {
        tagVNXTRANSPORTHEADER header = {.size = sizeof(tagVNXTRANSPORTHEADER) + 8, .type = recordPosition};
        int32_t page, layer;
    } start{.page = record.page, .layer = record.layer};
    PutRecord(&start.header, 0, made);
    // Covers both read() and the end of the target, and is destroyed before the target is
    // released.
    const FontSubstitution fonts;
    result = read(record, *target, options);
    // Comes after read(), because place() still needs the import context of the target's sink.
    target->end();
    return result;
}

HRESULT CDocFileIO::read(tagVNXOPENRECORD& record, CRecordTarget& target, const FilterOptions& options) {
    SetTargetOption(&target, ImportOption::wantedPage, record.wantedPage);
    // An import choice among the caller's options has priority. Only without one is the stored
    // dialog setting passed to the filter.
    bool hasChoice = false;
    for (const FilterOption& option : options) {
        hasChoice |= option.id == IVnxDocFilter::importChoice;
        record.filter->SetOption(option.id, option.value, &record.flags, record.context);
    }
    constexpr int importSetting = 51;
    if (!hasChoice)
        record.filter->SetOption(IVnxDocFilter::importChoice, KmfGetDialogData(importSetting), &record.flags,
                                 record.context);
    HRESULT result = S_OK;
    {
        // Lasts until the old selection is restored, which may contain protected objects. The
        // block ends before the record is closed.
        const ImportQuiet quiet(document);
        // Read before the import, because ImportPage receives the address of the flags and can
        // change them. The test for wholeDocument below uses the flags as they are afterwards.
        const bool keepsSelection = record.flags & Open::keepSelection;
        const auto selected = keepsSelection ? selectedObjects(document) : std::vector<Holder<CStdNode>>();
        if (keepsSelection && document.selection) document.selection->DeselectAll();
        // An exception in the filter becomes E_FAIL here, so that the old selection is still
        // restored and the record still closed.
        result = exported(
            [&] {
                return record.filter->ImportPage(this, &target, &record.target, &record, &record.viewValues,
                                                 &record.flags, record.context);
            },
            E_FAIL);
        // A whole document keeps its own coordinates; only drawings put into a page are moved or
        // scaled.
        if (SUCCEEDED(result) && !(record.flags & Open::wholeDocument)) place(record, target);
        // An object selected earlier may have left the document during the import, and then it
        // isn't selected again.
        for (const auto& node : selected)
            if (node->isAttached()) document.selection->SelectObject(&objectOf(node.get())->place());
    }
    // Resets the record including its flags, so nothing may be read from it after this line.
    CloseRead(&record);
    return result;
}

// Moves or scales all imported objects together.
void CDocFileIO::place(tagVNXOPENRECORD& record, CRecordTarget& target) {
    // Guards the cast below: only the context of the receiver is known to be a tagIMPORTCONTEXT.
    // Objects sent to another sink aren't placed here.
    if (target.sinkItself() != &receiver) return;
    std::vector<tagOBJECTDATA> objects;
    RECT bounds;
    for (const auto& node : static_cast<const tagIMPORTCONTEXT*>(target.sinkContext())->inserted) {
        if (!node->isAttached()) continue;
        objects.push_back(objectOf(node.get())->place());
        // With the flag unite each call extends the same rectangle, so bounds encloses all objects
        // after the loop.
        objects.back().object->GetBounds(&bounds, CCustomObject::own | CCustomObject::unite);
    }
    // Without objects the bounds were never filled in, and objects[0] at the end wouldn't exist.
    if (objects.empty()) return;
    const RECT goal = record.flags & Open::noDocument ? bounds : placeFor(record, bounds);
    if (goal != bounds) {
        // Only fitHalfPage changes the size and needs a mapping between two rectangles. In the
        // other cases width and height stay equal, and an offset is enough.
        tagTRANSFORMMATRIX2D matrix;
        if (record.flags & Open::fitHalfPage)
            mtMakeRectTrnMatrix(&matrix, nullptr, bounds, goal);
        else
            mtMakeOffsetMatrix(&matrix, nullptr, cut(double(goal.left) - bounds.left),
                               cut(double(goal.top) - bounds.top));
        for (const tagOBJECTDATA& object : objects)
            object.object->Transform(matrix);
        // One message for all moved objects, sent directly because the notifications of layers and
        // objects are suspended during the import.
        document.notify(CoreNotify::objectsChange, CoreNotify::Objects(objects.data(), uint32_t(objects.size())));
    }
    record.target = goal;
    document.viewsPart().UpdatePage(int(document.data()->GetPageNum(objects[0].page)), nullptr);
}

// ---- the clipboard, and files into a page ---------------------------------------------------------------------------

HRESULT CDocFileIO::CanPaste(IDataObject* data) {
    if (!data) return E_INVALIDARG;
    document.part.RefreshTools();
    return exported(
        [&] {
            CSourceRef source;
            source.SetStream(data);
            Holder<IVnxEnumFormat> formats;
            const HRESULT result = ieEnumFormats(dataReaders, &source, nullptr, formats.out());
            Holder<IVnxFormat> first;
            // Asks for a single format, since one is enough to paste. Next returns S_OK if it
            // found one and S_FALSE if there is none; the data themselves aren't imported.
            return FAILED(result) ? result : formats->Next(1, first.out(), nullptr);
        },
        E_OUTOFMEMORY);
}

// Imports the first page of a complete document, or the only page.
HRESULT CDocFileIO::importSinglePage(tagVNXOPENRECORD& record, IVnxView* view, const POINT* at,
                                     const FilterOptions& options) {
    int pages = 0, hasPages = 0, tolerance = 0;
    record.filter->GetDocumentInfo(&pages, &hasPages, nullptr, &record.flags, record.context);
    // Becomes 1 for a document with several pages and 0 otherwise: 3 pages give 1, a single
    // drawing gives 0.
    record.wantedPage = hasPages && pages > 1;
    // Lets placeFor() center the drawing on the position or, without one, in the page rectangle,
    // which is the visible area if there is a view.
    record.flags |= Open::center;
    if (view) {
        tagVNXZOOMSTATE shown;
        view->GetCurrentPage(&record.page);
        // Replaces the page rectangle by the visible area, so that the drawing appears where the
        // user is looking. If the area is unknown or empty, the page rectangle from openWithFilter
        // stays.
        if (SUCCEEDED(view->GetZoomState(&shown)) && !shown.shown.empty()) record.pageRect = shown.shown;
        const double height = std::abs(double(record.pageRect.bottom) - record.pageRect.top);
        // A twentieth of the visible height in both directions: a height of 2000 gives 100 and
        // 100.
        record.viewValues = {cut(height / 20), cut(height / 20)};
        Holder<IVnxMapper> mapper;
        view->GetDefaultMapper(mapper.out());
        constexpr int32_t reach = 3; // in pixels around the mouse position
        // Converted as a length and not as a point, so the origin of the view has no influence.
        // Without a mapper the tolerance stays 0.
        if (mapper) mapper->ScaleCoordinates(&reach, &tolerance, 1, IVnxMapper::toDocument | IVnxMapper::vectors);
        POINT point;
        // The position counts only if the point was given and could be converted. Otherwise
        // hasPosition keeps its value and the target isn't changed.
        if (mapper && at && SUCCEEDED(mapper->TransformPoints(at, &point, 1, {IVnxMapper::toDocument}))) {
            record.target = grown(point, 0, 0);
            record.hasPosition = true;
        }
    }
    return import(record, nullptr, options, tolerance);
}

HRESULT CDocFileIO::Paste(int page, int layer, IDataObject* data, intptr_t option, const tagVNXCOPYOPTIONS* options) {
    tagVNXCOPYOPTIONS usual;
    KmfInitDialogData(&usual);
    // Declared before the record and therefore destroyed after it, so the filter is released
    // before a failed step is undone.
    ImportStep step(document);
    Open record;
    const HRESULT result = OpenStream(0, data, nullptr, &record, option);
    if (FAILED(result)) return step.end(result);
    record.page = page;
    // The page is the caller's, and -1 asks for the layer on which new objects are drawn.
    record.layer = layer == -1 ? document.layers.layerForNewObjects() : layer;
    record.keepsLayers = (options ? options : &usual)->keepLayers;
    return step.end(importSinglePage(record, nullptr, nullptr, {}));
}

HRESULT CDocFileIO::PasteIntoView(IVnxView* view, IDataObject* data, const POINT* at, intptr_t option,
                                  const tagVNXCOPYOPTIONS* options) {
    if (!view) return E_INVALIDARG;
    tagVNXCOPYOPTIONS usual;
    KmfInitDialogData(&usual);
    ImportStep step(document);
    Open record;
    const HRESULT result = OpenStream(0, data, nullptr, &record, option);
    if (FAILED(result)) return step.end(result);
    // The page isn't set here, because importSinglePage takes it from the view.
    record.layer = document.layers.layerForNewObjects();
    record.keepsLayers = (options ? options : &usual)->keepLayers;
    return step.end(importSinglePage(record, view, at, {}));
}

HRESULT CDocFileIO::ImportFileIntoView(IVnxView* view, const char* path, const POINT* at, bool keepLayers) {
    ImportStep step(document);
    Open record;
    const HRESULT result = OpenFile(0, path, nullptr, &record, toImport);
    // A native file also ends here with S_FALSE. Nothing was imported, and end() treats this as
    // success, so nothing is undone.
    if (result != S_OK) return step.end(result);
    record.layer = document.layers.layerForNewObjects();
    record.keepsLayers = keepLayers;
    // Gives the import choice explicitly, which keeps read() from using the stored dialog setting.
    return step.end(importSinglePage(record, view, at, {{IVnxDocFilter::importChoice, 1}}));
}

// Makes no undo step and doesn't end the target; both are up to the caller, whose own import this
// file becomes a part of.
HRESULT CDocFileIO::ImportFileAt(const char* path, CRecordTarget* target, const ImportRequest& request) {
    const Open* const model = request.model;
    if (!target || !model) return E_INVALIDARG;
    Open record;
    const HRESULT result = OpenFile(request.owner, path, request.progress, &record, toImport);
    if (result != S_OK) return result;
    int pages = 0, hasPages = 0;
    record.filter->GetDocumentInfo(&pages, &hasPages, nullptr, &record.flags, record.context);
    record.wantedPage = hasPages && pages > 1;
    // Without noDocument, place() may move the objects if the target belongs to the receiver.
    // keepSelection makes read() restore the present selection afterwards.
    record.flags = (record.flags & ~Open::noDocument) | Open::keepSelection;
    record.layer = model->layer;
    record.page = model->page;
    record.keepsLayers = model->keepsLayers;
    std::ranges::copy(model->filterValues, record.filterValues);
    record.allPages = true;
    record.target = request.place;
    record.hasPosition = model->hasPosition;
    record.pageRect = model->pageRect;
    record.viewValues = model->viewValues;
    // Calls read() directly instead of import(), as the target exists already and its other
    // options were chosen by the caller.
    return read(record, *target, {});
}
