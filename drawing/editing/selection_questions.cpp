// Queries about the selected objects, and their enumeration.
#include "drawing/editing/selection.h"

HRESULT CSelection::IsSelected(const tagOBJECTDATA* object) {
    if (!object || !object->complete()) return E_INVALIDARG;
    // Asks for the node rather than the object's own link, which the members of a selected group
    // don't have.
    return isSelected(object->node) ? S_OK : S_FALSE;
}

// Fills the array in the order of the entries, with at most one point for each, and stops when
// capacity is reached.
HRESULT CSelection::GetObjectPoints(POINT* points, uint32_t capacity, uint32_t* count) {
    if (!data) return E_UNEXPECTED;
    if (!points || capacity == 0 || !count) return E_INVALIDARG;
    *count = 0;
    drop();
    const Entries::Walk walk(entries);
    for (const Entries::Node* entry = entries.GetFirst(); entry && *count < capacity; entry = entries.GetNext(entry)) {
        IVnxDrawObject* object = objectOf(entry->item.get())->implementation();
        // The count grows only on success, so the next object overwrites the unused element and
        // the array has no gaps.
        if (object && object->GetNodePoint(points + *count) == S_OK) ++*count;
    }
    return *count > 0 ? S_OK : S_FALSE;
}

HRESULT CSelection::HitTestSelection(const POINT* point, int tolerance) {
    if (!data) return E_UNEXPECTED;
    if (!point) return E_INVALIDARG;
    drop();
    const Entries::Walk walk(entries);
    for (const Entries::Node* entry = entries.GetFirst(); entry; entry = entries.GetNext(entry))
        if (objectOf(entry->item.get())->HitTest(*point, tolerance, IVnxDrawObject::wholeArea, nullptr)) return S_OK;
    return S_FALSE;
}

// ---- positions: nodes of selected objects ---------------------------------------------------------------------------

static CStdNode* nodeOf(const CFlagList<Holder<CStdNode>>::Node* entry) { return entry ? entry->item.get() : nullptr; }

static CStdNode* entryNode(CStdNode* position) { // null: not selected any more
    CStdNode* top = topContainer(position);
    if (!top) top = position;
    // The caller may still hold a position whose object has been deleted or deselected since. Such
    // a position ends a walk instead of leading into a stale entry.
    return top && top->isAttached() && objectOf(top)->selected ? top : nullptr;
}

CStdNode* CSelection::GetFirstPosition() {
    drop();
    return nodeOf(entries.GetFirst());
}
CStdNode* CSelection::GetLastPosition() {
    drop();
    return nodeOf(entries.GetLast());
}

CStdNode* CSelection::GetNextPosition(CStdNode* position, bool onlyOutermost) {
    CStdNode* top = entryNode(position);
    if (!top) return nullptr;
    // Inside a group the walk follows the document. After the group's last node it goes on with
    // the next entry, which may lie anywhere on the page.
    if (!onlyOutermost && position != lastNodeOf(top)) return position->next();
    return nodeOf(entries.GetNext(static_cast<Entries::Node*>(objectOf(top)->selected)));
}
CStdNode* CSelection::GetPrevPosition(CStdNode* position, bool onlyOutermost) {
    CStdNode* top = entryNode(position);
    if (!top) return nullptr;
    if (!onlyOutermost && position != top) return position->previous();
    CStdNode* previous = nodeOf(entries.GetPrevious(static_cast<Entries::Node*>(objectOf(top)->selected)));
    // Walking back over all nodes enters a group at its end, so that the order is exactly the
    // reverse of GetNextPosition().
    return onlyOutermost ? previous : lastNodeOf(previous);
}

HRESULT CSelection::GetObjectAt(CStdNode* position, IUnknown** object) {
    if (!object || !entryNode(position)) return E_INVALIDARG;
    *object = Holder<IUnknown>(objectOf(position)->implementation()).release();
    // Without an implementation, *object is null. Otherwise the caller receives the reference and
    // must release it.
    return *object ? S_OK : E_NOTIMPL;
}
HRESULT CSelection::GetObjectDataAt(CStdNode* position, tagOBJECTDATA* object) {
    if (!object || !entryNode(position)) return E_INVALIDARG;
    *object = objectOf(position)->place();
    return S_OK;
}
