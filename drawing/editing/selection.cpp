/*
 * Keeps the list of selected objects consistent with a document that changes under it. Init() has
 * to tie the selection to its document first; until then, GetInfo() and edit() fail. begin() and
 * end() bracket changes and send one pair of notifications for the outermost bracket. Events of
 * the document arrive in OnDocumentEvent(), which marks the summary `info` as outdated and
 * deselects what is about to vanish or can't be selected any more; refresh() recomputes the
 * summary when it is next needed. Edits run through edit(), which adds an undo step, a lock and a
 * redraw to the bracket.
 */
#include "drawing/editing/selection.h"

#include "common/drawing/layers.h"
#include "drawing/document/notifications.h"
#include "drawing/document/undo.h"
#include "drawing/document/view_list.h"
#include "drawing/editing/selection_info.h"
#include "drawing/services/class_table.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/tool_events.h"
#include "platform/base/exported.h"

CSelection::~CSelection() {
    // The objects may outlive the selection, so their pointers back to the entries must be cleared
    // before the entries go.
    entries.forEach([](const Holder<CStdNode>& node) { objectOf(node.get())->selected = nullptr; });
}

// A null owner is reported as an error, but only after the old entries and pointers have been
// cleared, so it also detaches the selection.
HRESULT CSelection::Init(IVnxDocument* owner) {
    removeAll();
    page.reset();
    document = owner;
    data = owner ? KmfGetKWDocFromIUnknownNR(owner) : nullptr;
    return !owner ? E_INVALIDARG : data ? S_OK : E_FAIL;
}

HRESULT CSelection::GetInfo(const tagSELECTIONINFO** out) {
    if (!data) return E_UNEXPECTED;
    // The caller gets a pointer to the member, not a copy: a later refresh() changes the values it
    // sees.
    refresh();
    if (out) *out = &info;
    return entries.empty() ? S_FALSE : S_OK;
}

HRESULT CSelection::Control(int code) {
    switch (code) {
    case ready: --busyCount; break;
    case busy: ++busyCount; break;
    case beginChanges: begin(); break;
    case endChanges: end(SelectionCode::endChanges); break;
    case followObjects: --ignoring; break;
    case ignoreObjects: ++ignoring; break;
    case selectProtected: ++takesProtected; break;
    case respectProtection:
        // Only the last release deselects. The counter is already 0 when the condition runs, so
        // isSelectable() applies the protection flags again.
        if (--takesProtected == 0)
            deselect(SelectionCode::selectSnapshot,
                     [&](const CStdNode& node) { return !isSelectable(objectOf(&node)->place().layer, &node); });
        break;
    default: return E_INVALIDARG;
    }
    info.busy = busyCount != 0;
    return S_OK;
}

// ---- changes --------------------------------------------------------------------------------------------------------

void CSelection::begin() {
    // For begin, begin, end, end, `nesting` runs 1, 2, 1, 0: only the first and the last call
    // notify.
    if (nesting++ == 0) tell(CoreNotify::selectionPreChange);
}
void CSelection::end(uint32_t code) {
    // Stored at each level, so the code of the outermost end(), which comes last, is the one that
    // remains.
    info.lastChange = code;
    if (nesting == 0 || --nesting > 0) return;
    // Waits for the outermost end, since a change may empty the list and then fill it again on the
    // same page.
    if (entries.empty()) page.reset();
    tell(CoreNotify::selectionPostChange);
}
void CSelection::tell(uint32_t code) {
    CoreNotify::Selection record(this, !entries.empty());
    KmfToolSendEvent(Holder<IVnxToolHost>::query(document).get(), nullptr, code, &record);
}

HRESULT CSelection::edit(uint32_t code, uint32_t caption, const std::function<HRESULT()>& work) {
    if (!data) return E_UNEXPECTED;
    refresh();
    if (entries.empty()) return S_FALSE;
    // Destroyed last, so the closing notification goes out after the lock has been released and
    // the views have been updated.
    Change change(*this, code);
    // Saved now because `work` may delete the objects and leave `info` without a page.
    const int number = info.page;
    // `touched` starts with the old bounds, so that the place an object leaves is redrawn too. The
    // outer value is put back at the end, which lets edits nest.
    const RECT outer = std::exchange(touched, info.visualBounds);
    HRESULT result = S_OK;
    {
        const UndoStep step(document, caption);
        const DatabaseLock lock(*data->views());
        result = exported(work, E_OUTOFMEMORY);
    }
    // The destructor of `change` passes on this code instead of the original one.
    if (FAILED(result)) change.code = SelectionCode::failed;
    isStale = true;
    refresh();
    if (!entries.empty()) addRect(touched, info.visualBounds);
    // A failed edit is redrawn as well, as it may have changed some objects before it stopped.
    if (result != S_FALSE) updatePage(number, touched);
    touched = outer;
    return result;
}

void CSelection::updatePage(int number, const RECT& area) const {
    if (const auto views = Holder<IVnxDocumentViews>::query(document)) views->UpdatePage(number, &area);
}

// ---- entries --------------------------------------------------------------------------------------------------------

int CSelection::resolve(int layer) const {
    Holder<IVnxVirtualLayers> layers;
    // -1 stands for the active layer. If the layers can't be obtained, -1 is returned unchanged.
    if (layer == -1 && SUCCEEDED(document->GetVirtualLayers(layers.out()))) layers->GetActiveLayer(&layer);
    return layer;
}

bool CSelection::isSelectable(const CStdNode* layer, const CStdNode* node) const {
    return IsNodeSelectable(takesProtected ? 0 : notOnLockedLayers | notOnHiddenLayers | notLocked, layer, node);
}

void CSelection::turnTo(CStdNode* newPage, bool extend) {
    // Entries survive only when extending on the same page; otherwise objects of two pages would
    // be mixed.
    if (!extend || page.get() != newPage) removeAll();
    page = newPage;
}

void CSelection::add(CStdNode* node) {
    // Null if out of memory: the object isn't selected then.
    objectOf(node)->selected = exported([&] { return entries.append(node); });
    // An outdated `info` is left alone: refresh() will count all entries anyway.
    if (!isStale && objectOf(node)->selected) countSelected(info, node);
}

void CSelection::addFree(const Objects& objects) {
    for (const tagOBJECTDATA& object : objects) {
        // Tested right before each add(), so an object listed twice is added once.
        const bool isFree = isOnPage(object.node) && !object.object->container && !object.object->selected;
        if (isFree && isSelectable(object.object->place().layer, object.node)) add(object.node);
    }
}

void CSelection::remove(Entries::Node* entry) {
    // Must come first: removing the entry may release the node.
    objectOf(entry->item.get())->selected = nullptr;
    entries.remove(entry);
    isStale = true;
}

HRESULT CSelection::leaveLayer(int index, uint32_t code) {
    const CStdNode* layer = page ? pageOf(page.get())->layer(index) : nullptr;
    return layer ? deselect(code, [&](auto& node) { return objectOf(&node)->place().layer == layer; }) : E_FAIL;
}

CSelection::Objects CSelection::inDocumentOrder() const {
    Objects objects;
    if (entries.empty()) return objects;
    // Walks the whole page instead of the entries, because those are in the order of selection.
    for (CStdNode* layer = pageOf(page.get())->layers()->GetFirst(); layer; layer = layer->next())
        for (CStdNode* node = layerOf(layer)->objects()->GetFirst(); node; node = node->next())
            if (objectOf(node)->selected) objects.push_back({layer, page.get(), node, objectOf(node)});
    return objects;
}

// Other code may have deleted an object or its page, or added it to a group.
void CSelection::drop() {
    removeIf([](const CStdNode& node) { return !isOnPage(&node) || objectOf(&node)->container; });
}

void CSelection::refresh() {
    if (!isStale) return;
    // Has to precede the last line, since each removal sets `isStale` again. Entries dropped here
    // cause no notification of their own.
    drop();
    // The serial number grows with each recomputation, for example from 7 to 8; the reset below
    // would lose it.
    const uint32_t serial = info.serial + 1, lastChange = info.lastChange;
    info = {};
    info.serial = serial;
    info.lastChange = lastChange;
    info.busy = busyCount != 0;
    entries.forEach([&](const Holder<CStdNode>& entry) { countSelected(info, entry.get()); });
    isStale = false;
}

// ---- notifications of the document ----------------------------------------------------------------------------------

// Objects in hidden and locked layers can't be selected.
static bool closesLayer(const CoreNotify::LayerChange& change) {
    for (int i = 0; i < change.count; ++i) {
        // `ids` and `values` are parallel: visible with 0 or locked with 1 closes the layer,
        // visible with 1 doesn't.
        const bool isHidden = change.ids[i] == IVnxVirtualLayers::visible && !change.values[i];
        const bool isLocked = change.ids[i] == IVnxVirtualLayers::locked && change.values[i];
        if (isHidden || isLocked) return true;
    }
    return false;
}

HRESULT CSelection::OnDocumentEvent(uint32_t code, const void* record) {
    if (entries.empty()) return S_FALSE;
    // Set even for codes that aren't handled below, as bounds or indices in `info` may have
    // changed.
    isStale = true;
    switch (code) {
    case CoreNotify::layerChange: {
        const auto& change = *static_cast<const CoreNotify::LayerChange*>(record);
        return change.layer >= 0 && closesLayer(change) ? leaveLayer(change.layer, SelectionCode::layerLeft) : S_OK;
    }
    case CoreNotify::layerPreDelete:
        return leaveLayer(static_cast<const CoreNotify::OneLayer*>(record)->layer, SelectionCode::layerLeft);
    case CoreNotify::objectsPreDelete: {
        const auto& deleted = *static_cast<const CoreNotify::Objects*>(record);
        const auto* end = deleted.objects + deleted.count;
        // Without this test, deleting unselected objects would send a pair of notifications for
        // nothing.
        if (std::none_of(deleted.objects, end, [](auto& each) { return each.object->selected; })) return S_OK;
        const Change change(*this, SelectionCode::objectsDeleted);
        std::for_each(deleted.objects, end, [&](const tagOBJECTDATA& each) { DeselectObject(&each); });
        return S_OK;
    }
    case CoreNotify::objectsChange:
    case CoreNotify::objectsPostMove: {
        const auto& changed = *static_cast<const CoreNotify::Objects*>(record);
        const auto* end = changed.objects + changed.count;
        const bool any = std::any_of(changed.objects, end, [](auto& each) { return isSelected(each.node); });
        // The temporary bracket changes no entry; it only sends the pair, or nothing if an outer
        // change is open.
        if (any && ignoring == 0) const Change change(*this, SelectionCode::objectsChanged);
        return S_OK;
    }
    case CoreNotify::pagePreDelete: {
        const int deleted = static_cast<const CoreNotify::Page*>(record)->index;
        // Entries are all on one page, so deleting another page leaves them alone.
        return data->GetPage(deleted) == page.get() ? DeselectAll() : S_OK;
    }
    case CoreNotify::settingsChange: // layers may have changed without a notification
        return deselect(SelectionCode::layerLeft,
                        [&](const CStdNode& node) { return !isSelectable(objectOf(&node)->place().layer, &node); });
    case CoreNotify::pagePostDelete: // a tool that ended with the page may have selected its object
        return deselect(SelectionCode::objectsDeleted, [](const CStdNode& node) { return !isOnPage(&node); });
    case CoreNotify::pagePostAdd:
    case CoreNotify::layerPostAdd:
    case CoreNotify::layerPostDelete:
    case CoreNotify::layerPostMove: return S_OK; // only indices have changed
    default: return S_FALSE;
    }
}

// Makes CSelection the class that is created for this CLSID.
static const LibraryClasses classes{{CLSID_VnxSelection, makeComponent<CSelection>}};
