/*
 * Turns a requested change into a stored undo record and offers helpers with which records find,
 * redraw and select their objects. addUndoRecord() makes the record, lets it perform its change
 * and only then hands it to the undo manager. Stored objects are looked up anew each time, since
 * they may have moved or gone.
 */
#include "drawing/document/undo_records.h"

tagOBJECTDATA StoredObject::get() const {
    if (!isOnPage(node.get())) return {};
    const tagOBJECTDATA& place = objectOf(node.get())->place();
    return {place.layer, place.page, node.get(), objectOf(node.get())};
}

void addArea(RECT& refresh, const tagOBJECTDATA& object) {
    RECT bounds;
    if (object.object->GetBounds(&bounds, CCustomObject::withShadow) == S_OK) addRect(refresh, bounds);
}

void deselect(const tagOBJECTDATA& object, const UndoAccess& access) {
    if (access.selection) access.selection->DeselectObject(&object);
}

void reselect(const tagOBJECTDATA& object, const UndoAccess& access) {
    if (!access.selection || !object.complete()) return;
    tagOBJECTDATA outermost = object;
    if (CStdNode* group = topContainer(object.node)) {
        outermost.node = group;
        outermost.object = objectOf(group);
    }
    if (access.selection->IsSelected(&outermost) == S_OK) access.selection->DeselectObject(&outermost);
    access.selection->SelectObject(&outermost);
}

HRESULT addUndoRecord(IUnknown* document, Holder<CUndoRecord> (*make)(const void* arguments), const void* arguments) {
    Holder<IVnxUndoManager> manager;
    if (const auto owner = Holder<IVnxDocument>::query(document)) owner->GetUndoManager(manager.out());
    if (!manager) return E_INVALIDARG;
    // S_FALSE also counts as success, but nothing has been done: a deletion left to perform()
    // hasn't taken place.
    if (!manager->IsTracking()) return S_FALSE;
    const auto record = exported([&] { return make(arguments); });
    if (!record) return E_FAIL;
    if (const HRESULT result = record->perform(document); FAILED(result)) return result;
    const HRESULT result = manager->AddRecord(record.get());
    // The change was made before the manager refused the record, so it has to be taken back.
    if (FAILED(result)) record->abandon(document);
    return result;
}
