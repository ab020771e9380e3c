/*
 * Builds up a drawing document from a sequence of records. Between BeginImport and EndImport, an
 * Import object carries the state from one record to the next: the target page and layer, the open
 * containers and the styles to release at the end. PutRecord checks a record and passes it on,
 * either to the selected objects or to `handle`, which sorts it into styles, objects, container
 * marks and records for pages, layers or the document. Undo tracking is off while a container is
 * open, and the outermost end mark records the complete group as one change.
 */
#include "drawing/files/record_receiver.h"

#include <algorithm>

#include "KVect5Res_files_ids.h"
#include "common/drawing/progress.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/grouping.h"
#include "drawing/document/object_change.h"
#include "drawing/document/object_records.h"
#include "drawing/document/record_block.h"
#include "drawing/files/record_check.h"
#include "drawing/objects/styles.h"
#include "drawing/services/class_table.h"
#include "platform/base/exported.h"

namespace {
constexpr uint32_t body = sizeof(tagVNXTRANSPORTHEADER);

// Limits for damaged files: small files mustn't create documents that fill the memory, or nested groups that overflow
// the stack.
constexpr uint64_t mostLayersOfAllPages = 1u << 20;
constexpr int mostLayers = 4096;

struct RecordClass {
    uint32_t code;
    const CLSID& id;
    enum Kind { style, object, container, containerEnd } kind;
};
// Several codes can lead to the same class, such as the two kinds of curve. The object still sees
// the difference, since its WriteData gets the whole record with its type.
constexpr RecordClass recordClasses[] = {
    {recordFillStyle, CLSID_VnxFillStyle, RecordClass::style},
    {recordTransparencyStyle, CLSID_VnxTransparencyStyle, RecordClass::style},
    {recordPenStyle, CLSID_VnxPenStyle, RecordClass::style},
    {recordShadowStyle, CLSID_VnxShadowStyle, RecordClass::style},
    {recordBitmapStyle, CLSID_VnxBitmapStyle, RecordClass::style},
    {recordArrowStyle, CLSID_VnxArrowStyle, RecordClass::style},
    {recordFontStyle, CLSID_VnxFontStyle, RecordClass::style},
    {recordParagraphStyle, CLSID_VnxParagraphStyle, RecordClass::style},
    {recordTextStyle, CLSID_VnxTextStyle, RecordClass::style},
    {recordRectangle, CLSID_VnxRectangle, RecordClass::object},
    {recordEllipse, CLSID_VnxEllipse, RecordClass::object},
    {recordStar, CLSID_VnxStar, RecordClass::object},
    {recordSimpleStar, CLSID_VnxStar, RecordClass::object},
    {recordCurve, CLSID_VnxCurve, RecordClass::object},
    {recordForeignCurve, CLSID_VnxCurve, RecordClass::object},
    {recordBitmap, CLSID_VnxBitmapObject, RecordClass::object},
    {recordParagraphText, CLSID_VnxTextObject, RecordClass::object},
    {recordArtisticText, CLSID_VnxTextObject, RecordClass::object},
    {recordTable, CLSID_VnxTable, RecordClass::object},
    {recordGroupBegin, CLSID_VnxGroupBegin, RecordClass::container},
    {recordBlendBegin, CLSID_VnxBlendBegin, RecordClass::container},
    {recordContainerEnd, CLSID_VnxGroupEnd, RecordClass::containerEnd},
};

// Relies on the codes from recordPageBegin to recordLayerEnd being a closed range: a code added
// between them is refused while a group is open.
bool leavesLayer(uint32_t code) {
    return code == recordPosition || (code >= recordPageBegin && code <= recordLayerEnd);
}
} // namespace

// With recordFailureIgnored, failures while a record is handled are answered with S_OK, but an
// unsound record or a missing document is still reported. Records for the selection need no
// context, all others do.
HRESULT CDocRecordSink::PutRecord(Record* record, uint32_t flags, void* context) {
    if (!record || !isSoundRecord(*record)) return E_INVALIDARG;
    if (!document.data()) return E_UNEXPECTED;
    const HRESULT result = exported(
        [&]() -> HRESULT {
            if (flags & toSelection) return applyToSelection(*record);
            return context ? handle(*record, flags, *static_cast<Import*>(context)) : E_INVALIDARG;
        },
        E_OUTOFMEMORY);
    return record->type & recordFailureIgnored ? S_OK : result;
}

HRESULT CDocRecordSink::handle(Record& record, uint32_t flags, Import& import) {
    const uint32_t code = record.type & recordCodeMask;
    const auto* known = std::ranges::find(recordClasses, code, &RecordClass::code);
    if (known != std::end(recordClasses)) {
        // Comes before the question whether objects are wanted, so styles are added even where the
        // objects are skipped.
        if (known->kind == RecordClass::style) return addStyle(known->id, record, import);
        if (!import.wantsObjects()) return S_FALSE;
        switch (known->kind) {
        case RecordClass::container: return beginContainer(known->id, record, import);
        case RecordClass::containerEnd: return endContainer(record, flags, import);
        default: return addObject(known->id, record, flags, import);
        }
    }
    // The members of a group are in the same layer.
    if (!import.containers.empty() && leavesLayer(code)) return E_INVALIDARG;
    switch (code) {
    case recordPosition: {
        int32_t place[2] = {};
        readRecord(record, body, place);
        import.page = place[0];
        import.layer = place[1];
        return S_OK;
    }
    case recordPreview: return S_OK;
    case recordLayerEnd: import.isHidden = false; return S_OK;
    case recordPageBegin: return beginPage(record, import);
    case recordPageGuidelines:
        return import.takesGuidelines ? document.part.AddPageGuidelines(import.page, &record) : S_OK;
    case recordPageEnd: return endPage(import);
    case recordLayerBegin: return beginLayer(record, import);
    case recordNamedView: return document.namedViews ? document.namedViews->ReadViewRecord(&record) : S_FALSE;
    // Only kept here; EndImport applies the settings when everything else has been read, and a
    // later settings record replaces an earlier one.
    case recordSettings: {
        if (!import.takesSettings) return S_FALSE;
        tagVNXDOCSETTINGS settings;
        readRecord(record, body, settings);
        detachFromPalette(settings.paper);
        import.settings = settings;
        return S_OK;
    }
    case recordPalette: return import.takesSettings ? addPalette(record) : S_FALSE;
    case recordMetafile:
        if (!import.wantsObjects()) return S_FALSE;
        return importMetafile ? importMetafile(record, *this, flags, &import) : E_NOTIMPL;
    case recordPageTexts: return S_FALSE;
    case recordApplyColor:
    case recordApplyStyles: return applyAtPosition(record, flags, import);
    case 0:
    case 56: return E_NOTIMPL;
    default: return E_INVALIDARG;
    }
}

// ---- imports --------------------------------------------------------------------------------------------------------

HRESULT CDocRecordSink::BeginImport(void** context, intptr_t owner) {
    if (!context) return E_INVALIDARG;
    *context = exported([&]() -> void* { return new Import{.owner = owner}; });
    if (!*context) return E_INVALIDARG;
    SetAllLayersValue(document.layers, -1);
    return S_OK;
}

// Takes ownership of the context and deletes it on return, so it mustn't be used afterwards.
// Groups are closed first, while the import still holds its references to the styles, which are
// given back last.
HRESULT CDocRecordSink::EndImport(void* context) {
    if (!context) return E_INVALIDARG;
    const std::unique_ptr<Import> import(static_cast<Import*>(context));
    exported([&] {
        while (!import->containers.empty()) { // closes groups without an end mark
            const Record end{.type = recordContainerEnd};
            const size_t open = import->containers.size();
            endContainer(end, 0, *import);
            // If the end mark couldn't be inserted, the container is still open and another
            // attempt would go on forever.
            if (import->containers.size() == open) break;
        }
    });
    // Each container that couldn't be closed has switched tracking off once, so it is switched on
    // once for each of them. Otherwise later changes to the document couldn't be undone.
    for (; !import->containers.empty(); import->containers.pop_back())
        KmfUndoEnableTracking(&document);
    // Also for files without settings, since this creates the guidelines of the margins.
    if (import->takesSettings) document.layers.SetSettings(import->settings ? &*import->settings : &document.settings);
    // Gives back the reference that AddStyle gave to the import. Styles used by inserted objects
    // remain, the others disappear: in the test with 201 styles, two are left.
    for (const int32_t style : import->styles)
        document.styles->ReleaseStyleRef(style);
    return S_OK;
}

HRESULT CDocRecordSink::SetImportOption(void* context, int option, intptr_t value) {
    if (!context) return E_INVALIDARG;
    Import& import = *static_cast<Import*>(context);
    // Switches look only at the lowest bit, so 1 and 3 mean on, 0 and 2 off.
    const bool on = value & 1;
    switch (option) {
    case ImportOption::selectInserted: import.selects = on; break;
    case ImportOption::deselectAll:
        if (document.selection) document.selection->DeselectAll();
        break;
    case ImportOption::layers: import.usesLayers = on; break;
    case ImportOption::wantedPageIsNew: import.wantedPageIsNew = on; break;
    case ImportOption::guidelines: import.takesGuidelines = on; break;
    case ImportOption::allPages: import.takesAllPages = on; break;
    case ImportOption::wantedPage: import.wantedPage = int(value); break;
    case ImportOption::position:
        // The point is copied, so the caller's pointer must be valid only during this call. Null
        // keeps an earlier position.
        if (value) import.position = *reinterpret_cast<const POINT*>(value);
        break;
    case ImportOption::hitParameter: import.hitParameter = int(value); break;
    case ImportOption::settings: import.takesSettings = on; break;
    case ImportOption::progress: import.progress = reinterpret_cast<IVnxProgress*>(value); break;
    default: break;
    }
    return S_OK;
}

// ---- styles, pages and layers ---------------------------------------------------------------------------------------

HRESULT CDocRecordSink::addStyle(const CLSID& id, Record& record, Import& import) {
    Holder<IVnxStyle> style;
    HRESULT result = document.styles->CreateStyle(id, style.out());
    if (SUCCEEDED(result)) result = style->WriteData(&record);
    uint32_t staysByItself = 0;
    if (SUCCEEDED(result)) result = style->GetFlag(&staysByItself);
    if (FAILED(result)) return result;
    // The entry is made before the style is added: if the list can't grow, no style is left in the
    // table with a reference that nobody releases.
    int32_t& added = import.styles.emplace_back(IVnxStyleList::noStyle);
    result = document.styles->AddStyle(style.get(), &added);
    if (FAILED(result)) return result;
    // A second reference, which outlasts the release in EndImport even if no object uses the
    // style.
    if (staysByItself) document.styles->AddStyleRef(added);
    // Changes the caller's record: the id from the file gives way to the id in this document. The
    // caller needs this to translate references in later records, since `insert` hands these to
    // the objects unchanged.
    record.ownStyle = added;
    return S_OK;
}

HRESULT CDocRecordSink::beginPage(const Record& record, Import& import) {
    import.pageLayers.clear();
    // For pages that aren't inserted this is no failure; the target page simply stays as it is.
    if (!import.takesAllPages && !(import.wantedPageIsNew && import.wantsPage())) return S_OK;
    int highest = -1;
    document.layers.GetLayerRange(nullptr, &highest);
    const uint64_t pages = document.data()->GetPageServer()->GetCount() + 1;
    // Counts the new page and one spare layer. With 4096 layers, `highest` is 4095: 255 pages give
    // 255 * 4097 = 1044735, which is allowed, while 256 pages give 1048832, more than the limit of
    // 1048576.
    if (pages * uint64_t(highest + 2) > mostLayersOfAllPages) return E_INVALIDARG;
    if (document.selection) document.selection->DeselectAll();
    int added = import.page;
    const HRESULT result = document.part.InsertPageFromRecord(import.page, &added, &record);
    // The document may have chosen another number for the page; the following layers and objects
    // must go to that one.
    if (SUCCEEDED(result)) import.page = added;
    return result;
}

HRESULT CDocRecordSink::endPage(Import& import) {
    CPageData* master = pageOf(document.data()->GetMasterPage());
    // Done only at the end of the first page, under the lock because it changes the master page.
    if (import.pagesRead == 0 && master) {
        const DatabaseLock lock(*document.views());
        master->EnsureMarginGuidelines();
    }
    ++import.pagesRead;
    return S_OK;
}

// Identifies layers by their names. If a page has two layers with the same name, they remain separate.
HRESULT CDocRecordSink::beginLayer(const Record& record, Import& import) {
    // Without layers of their own, objects stay in the target layer. Only the visibility is noted,
    // and it holds until the end mark of the layer.
    if (!import.usesLayers) {
        uint32_t flags = 0;
        readRecord(record, body, flags);
        import.isHidden = !(flags & CLayerData::visible);
        return S_OK;
    }
    int highest = -1, layer = -1;
    document.layers.GetLayerRange(nullptr, &highest);
    const uint64_t pages = document.data()->GetPageServer()->GetCount();
    if (highest + 1 >= mostLayers || pages * uint64_t(highest + 2) > mostLayersOfAllPages) return E_INVALIDARG;
    // The set holds the layers this page already has, which keeps equal names on one page apart.
    // An index up to the old `highest` means that an existing layer was found; a greater one is
    // new.
    const HRESULT result = document.layers.AddLayerFromRecord(highest, &layer, &record, import.pageLayers);
    if (FAILED(result)) return result;
    import.pageLayers.insert(layer);
    // Pasted objects must not get into an existing layer that is hidden or locked.
    const bool isPasted = import.selects && layer <= highest;
    import.layer = isPasted && !document.layers.isOpen(layer) ? document.layers.layerForNewObjects() : layer;
    return S_OK;
}

HRESULT CDocRecordSink::addPalette(const Record& record) {
    PaletteHead head;
    readRecord(record, body, head);
    const char* start = reinterpret_cast<const char*>(&record) + body;
    auto palette = Holder<CKWPalette>::take(new CKWPalette);
    // The offset counts from the body. isSoundRecord has made sure that a zero byte follows within
    // the record, so the name can be read as a string.
    palette->SetName(start + head.name);
    for (uint32_t i = 0; i < head.colors; ++i) {
        tagCOLORDATALITE data;
        readRecord(record, body + sizeof head + uint64_t(i) * sizeof data, data);
        detachFromPalette(data);
        const CColor color(&data);
        // The first colour decides the type of the whole palette; without colours the type isn't
        // set.
        if (i == 0) palette->SetType(color.GetType());
        palette->AddColor(&color);
    }
    document.data()->InsertPalette(palette.release(), -1);
    return S_FALSE;
}

// ---- objects --------------------------------------------------------------------------------------------------------

HRESULT CDocRecordSink::insert(const CLSID& id, const Record& record, Import& import, tagOBJECTDATA& inserted) {
    int highest = -1;
    document.layers.GetLayerRange(nullptr, &highest);
    if (highest < 0) document.layers.AddBaseLayer(); // some formats have no layers
    Holder<IVnxDrawObject> object;
    HRESULT result = createObject(id, IVnxDrawObject::iid, object.outVoid());
    if (SUCCEEDED(result)) result = object->Init(&document);
    // The object reads its data before it gets into the document, so a damaged body leaves no
    // incomplete object behind.
    if (SUCCEEDED(result)) result = object->WriteData(&record);
    if (SUCCEEDED(result))
        result = document.part.InsertCustomObject(object.get(), import.page, import.layer, &inserted);
    if (FAILED(result)) return result;
    inserted.object->locked = record.type & recordLocked;
    // The innermost open container is the owner. A begin mark isn't in the list yet at this point
    // and so gets the container around it, while an end mark gets its own container, which is
    // removed only afterwards.
    if (!import.containers.empty()) inserted.object->container = import.containers.back().node;
    return result;
}

HRESULT CDocRecordSink::addObject(const CLSID& id, const Record& record, uint32_t flags, Import& import) {
    if (import.progress && import.progress->SetPos(nullptr, nullptr) == IVnxProgress::cancelled) return E_ABORT;
    tagOBJECTDATA inserted;
    const HRESULT result = insert(id, record, import, inserted);
    // Members of a group aren't selected or listed one by one; finishContainer does this for the
    // whole group.
    if (FAILED(result) || !import.containers.empty()) return result;
    import.inserted.emplace_back(inserted.node);
    select(inserted, flags, import);
    return result;
}

void CDocRecordSink::select(const tagOBJECTDATA& object, uint32_t flags, const Import& import) {
    const bool selects = flags & selectInserted || import.selects;
    // A request to deselect is enough to go on, even if the object itself isn't to be selected.
    if (!document.selection || (!selects && !(flags & deselectFirst))) return;
    document.selection->Control(IVnxSelection::beginChanges);
    if (flags & deselectFirst) document.selection->DeselectAll();
    if (selects) document.selection->SelectObject(&object);
    document.selection->Control(IVnxSelection::endChanges);
}

HRESULT CDocRecordSink::beginContainer(const CLSID& id, const Record& record, Import& import) {
    if (import.containers.size() >= deepestGroup) return E_INVALIDARG;
    import.containers.reserve(import.containers.size() + 1);
    // Every open container accounts for one call of this kind, which its end mark, a failed
    // insertion or EndImport balances. The space in the list is reserved before, so that push_back
    // can't throw while tracking is off.
    KmfUndoDisableTracking(&document); // recorded as a single change when the container is complete
    tagOBJECTDATA begin;
    const HRESULT result = insert(id, record, import, begin);
    if (SUCCEEDED(result))
        import.containers.push_back(begin);
    else
        KmfUndoEnableTracking(&document);
    return result;
}

HRESULT CDocRecordSink::endContainer(const Record& record, uint32_t flags, Import& import) {
    if (import.containers.empty()) return E_INVALIDARG;
    // A copy, since the entry is removed from the list before finishContainer needs it.
    const tagOBJECTDATA container = import.containers.back();
    // The end mark must be in the layer of the container, even if the target has changed meanwhile.
    const int page = std::exchange(import.page, int(document.data()->GetPageNum(container.page)));
    const int layer = std::exchange(import.layer, int(pageOf(container.page)->layers()->GetAbsIndex(container.layer)));
    tagOBJECTDATA end;
    const HRESULT result = insert(CLSID_VnxGroupEnd, record, import, end);
    import.page = page;
    import.layer = layer;
    // The container stays open and tracking stays off; EndImport recognizes this by the unchanged
    // number of containers.
    if (FAILED(result)) return result;
    container.object->end = end.node;
    import.containers.pop_back();
    // Only the outermost container is recorded. For the marks begin, begin, end, end, the first
    // end leaves one container open and just balances its own call; the second leaves none and
    // finishes the whole group.
    if (import.containers.empty())
        finishContainer(container, flags, import);
    else
        KmfUndoEnableTracking(&document);
    return result;
}

// Dissolves groups with less than two members. `left` is the group, or the remaining object in its place.
void CDocRecordSink::finishContainer(const tagOBJECTDATA& container, uint32_t flags, Import& import) {
    CStdServer* const objects = layerOf(container.layer)->objects();
    // Simplifying can remove the group's node, so its place is remembered by the node before it.
    // Null means that the group was the first in its layer.
    const Holder<CStdNode> before(container.node->previous());
    tagOBJECTDATA left = container;
    if (document.part.SimplifyGroup(&container, nullptr) == S_OK) {
        // For a group with one member this is the member. After an empty group at the end of the
        // list nothing follows, so the node is null and there is nothing to record or select.
        left.node = before ? before->next() : objects->GetFirst();
        left.object = objectOf(left.node);
    }
    // Must come before the record of the insertion, which would otherwise be lost, and before the
    // early return, so that the calls stay balanced.
    KmfUndoEnableTracking(&document);
    if (!left.node) return;
    KmfUndoRecord_AddDelObject(&document, &left, 1, true);
    import.inserted.emplace_back(left.node);
    select(left, flags, import);
}

// ---- changing existing objects --------------------------------------------------------------------------------------

HRESULT CDocRecordSink::applyToSelection(const Record& record) {
    const tagSELECTIONINFO* info = nullptr;
    if (!document.selection || document.selection->GetInfo(&info) != S_OK) return S_OK;
    // For other records the caller opens a step.
    const bool isStep = (record.type & recordCodeMask) == recordApplyStyles;
    std::optional<UndoStep> step;
    if (isStep) step.emplace(&document, KVect5Res_ids::ApplyStylesStep);
    // Collected before anything is changed, so the walk doesn't depend on the changes, and the
    // same list serves for the notification.
    std::vector<tagOBJECTDATA> selected;
    tagOBJECTDATA last;
    document.data()->WalkPage(
        document.data()->GetPage(info->page), onlySelected,
        [&](const tagOBJECTDATA& object) { return selected.push_back(object), false; }, &last);
    const int page = info->page;
    // Starts with the bounds before the change and grows by each changed object, so that both the
    // old and the new places are redrawn.
    RECT area = info->visualBounds;
    const DatabaseLock lock(*document.views());
    document.selection->Control(IVnxSelection::ignoreObjects);
    const ObjectChange::Quiet quiet;
    HRESULT result = S_OK;
    bool hasChanged = false;
    for (const tagOBJECTDATA& object : selected) {
        if (IVnxDrawObject* drawn = object.object->implementation()) result = drawn->WriteData(&record);
        // Remembers a change to any object, whereas `result` is overwritten by each one. After
        // S_OK and then S_FALSE the method answers S_FALSE, but still notifies and redraws.
        hasChanged |= result == S_OK;
        addArea(area, object);
    }
    document.selection->Control(IVnxSelection::followObjects);
    if (hasChanged) {
        document.markModified();
        document.notify(CoreNotify::objectsChange, CoreNotify::Objects(selected.data(), uint32_t(selected.size())));
        document.viewsPart().UpdatePage(page, &area);
    }
    return result;
}

HRESULT CDocRecordSink::applyAtPosition(Record& record, uint32_t flags, const Import& import) {
    constexpr uint32_t hitFlags = 0x79;
    if (!import.position) return S_FALSE;
    tagOBJECTDATA hit;
    intptr_t detail = 0;
    const HitPlace place = {*import.position, import.hitParameter, import.page, hitFlags};
    if (document.part.HitTest(place, &hit, &detail) != S_OK) return S_FALSE;
    IVnxDrawObject* object = hit.object->implementation();
    if (!object) return S_FALSE;
    // Colours the line or the fill, depending on what was hit.
    if ((record.type & recordCodeMask) == recordApplyColor) {
        // The fill is meant only if the hit is inside and both low bits are clear; every other hit
        // colours the line.
        const bool isLine = detail & 3 || !(detail & IVnxDrawObject::hitInside);
        // Overwrites the first byte of the body in the caller's record, so the part chosen by the
        // sender doesn't count here.
        reinterpret_cast<uint8_t*>(&record)[body] = isLine ? ApplyColorBody::pen : ApplyColorBody::fill;
    }
    RECT area;
    hit.object->GetBounds(&area, CCustomObject::withShadow);
    HRESULT result = S_OK;
    {
        // The inner block closes the step and gives up the lock before listeners are notified and
        // the view is redrawn.
        const UndoStep step(&document, KVect5Res_ids::ApplyStylesStep);
        const DatabaseLock lock(*document.views());
        const ObjectChange::Quiet quiet;
        result = object->WriteData(&record);
    }
    if (FAILED(result)) return result;
    document.markModified();
    document.notify(CoreNotify::objectsChange, CoreNotify::Objects(&hit, 1));
    // Adds the new bounds to those taken before the change, since a new style can make the object
    // larger or smaller.
    hit.object->GetBounds(&area, CCustomObject::withShadow | CCustomObject::unite);
    document.viewsPart().UpdatePage(import.page, &area);
    // Passes on only the flag for selecting, so a request to deselect other objects first has no
    // effect here.
    select(hit, flags & selectInserted, import);
    return result;
}
