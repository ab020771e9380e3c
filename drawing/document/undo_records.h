// What the kinds of undo records are made of. Objects may have been deleted while nothing was recorded, so that records
// hold nodes and look whether these still stand in their document.
#pragma once

#include "drawing/document/object_data.h"
#include "drawing/document/undo.h"
#include "drawing/document/undo_access.h"
#include "platform/base/exported.h"
#include "platform/objects/component.h"

class CUndoRecord : public Component<IVnxUndoRecord> {
public:
    // Makes the change itself, when it is one that the record is to make. A failure changes nothing.
    virtual HRESULT perform(IUnknown*) { return S_OK; }
    // Takes such a change back, since nobody keeps the record.
    virtual void abandon(IUnknown*) {}
};

// Undoing and redoing swap two states.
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
    // Where it stands now. Not complete when it, its layer or its page is gone.
    tagOBJECTDATA get() const;

private:
    Holder<CStdNode> node;
};

void addArea(RECT& refresh, const tagOBJECTDATA& object); // what it covers with pen and shadow
void deselect(const tagOBJECTDATA& object, const UndoAccess& access);
void reselect(const tagOBJECTDATA& object, const UndoAccess& access); // of a member: its outermost group

// The body of an export: makes the record, lets it change the document, and gives it to the history.
HRESULT addUndoRecord(IUnknown* document, Holder<CUndoRecord> (*make)(const void* arguments), const void* arguments);
template <typename Make>
HRESULT record(IUnknown* document, Make make) {
    return addUndoRecord(
        document,
        [](const void* arguments) { return Holder<CUndoRecord>::take((*static_cast<const Make*>(arguments))()); },
        &make);
}
