// Base classes for undo records. Objects may be deleted while nothing is recorded, so records store nodes and check
// whether these are still in the document.
#pragma once

#include "drawing/document/object_data.h"
#include "drawing/document/undo.h"
#include "drawing/document/undo_access.h"
#include "platform/base/exported.h"
#include "platform/objects/component.h"

class CUndoRecord : public Component<IVnxUndoRecord> {
public:
    // Makes the change, if this kind of record does so. On failure nothing has changed.
    virtual HRESULT perform(IUnknown*) { return S_OK; }
    // Reverts that change, as the record couldn't be stored.
    virtual void abandon(IUnknown*) {}
};

// Undo and redo both exchange the current state with the stored one.
class CSwapRecord : public CUndoRecord {
public:
    HRESULT Undo(RECT* refresh, IUnknown* document) final {
        exported([&] { swap(*refresh, UndoAccess(document)); });
        return S_OK;
    }
    HRESULT Redo(RECT* refresh, IUnknown* document) final { return Undo(refresh, document); }

private:
    virtual void swap(RECT& refresh, const UndoAccess& access) = 0;
};

class StoredObject {
public:
    explicit StoredObject(const tagOBJECTDATA& object)
        : node(object.node) {}
    // The current place of the object; incomplete if the object, its layer or its page has been deleted.
    tagOBJECTDATA get() const;

private:
    Holder<CStdNode> node;
};

void addArea(RECT& refresh, const tagOBJECTDATA& object); // adds the object's area with pen and shadow
void deselect(const tagOBJECTDATA& object, const UndoAccess& access);
void reselect(const tagOBJECTDATA& object, const UndoAccess& access); // selects the outermost group of a member

// Common code of the KmfUndoRecord functions: creates the record, lets it make its change, and adds it to the undo
// manager.
HRESULT addUndoRecord(IUnknown* document, Holder<CUndoRecord> (*make)(const void* arguments), const void* arguments);
template <typename Make>
HRESULT record(IUnknown* document, Make make) {
    return addUndoRecord(
        document,
        [](const void* arguments) { return Holder<CUndoRecord>::take((*static_cast<const Make*>(arguments))()); },
        &make);
}
