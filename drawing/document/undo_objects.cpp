// Undo records for objects: their frame, their complete data, adding and deleting, their position, and their lock.
#include <algorithm>
#include <optional>
#include <vector>

#include "drawing/document/data_pack.h"
#include "drawing/document/document_data.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/layer_data.h"
#include "drawing/document/notifications.h"
#include "drawing/document/object_change.h"
#include "drawing/document/record_block.h"
#include "drawing/geometry/reach.h"
#include "drawing/services/tool_events.h"

namespace {
// Also adds the steps of the blend that contains the object. Groups aren't measured, since this would take as long for
// each member as for all of them.
void addShownArea(RECT& refresh, const tagOBJECTDATA& object) {
    addArea(refresh, object);
    // Only the immediate container is looked at. A blend that encloses it farther out adds nothing
    // to the area.
    const CCustomObject* const container = objectOf(object.object->container.get());
    if (!container || container->kind() != ObjectKind::blendBegin) return;
    if (RECT steps; container->implementation()->GetBounds(&steps, CCustomObject::withShadow) == S_OK)
        addRect(refresh, withinReach(steps));
}

// Holds the frame that the object doesn't have at the moment. Each swap() exchanges it with the
// current one, so the same code serves undo and redo: with A before the change and B after it,
// undo sets A and keeps B, and redo sets B and keeps A.
class CUndoFrame final : public CSwapRecord {
public:
    CUndoFrame(const tagOBJECTDATA& object, const POINT* corners)
        : object(object) {
        std::copy_n(corners, 4, frame);
    }

private:
    void swap(RECT& refresh, const UndoAccess& access) override {
        const tagOBJECTDATA changed = object.get();
        IVnxDrawObject* drawn = changed.object ? changed.object->implementation() : nullptr;
        POINT current[4];
        // If the object is gone or can't tell its four corners, nothing is exchanged and the
        // stored frame stays as it is.
        if (!drawn || drawn->GetFrame(current) != S_OK) return;
        // The area is added before and after the change, because both the place that the object
        // leaves and the one that it takes must be redrawn.
        addShownArea(refresh, changed);
        drawn->SetFrame(frame);
        std::copy_n(current, 4, frame);
        addShownArea(refresh, changed);
        // The undo manager clears the selection before it replays a step, so each record selects
        // its own objects again.
        reselect(changed, access);
    }

    const StoredObject object;
    POINT frame[4];
};

// The record of an object. Keeps the styles alive to which it refers.
class KeptRecord {
public:
    KeptRecord() = default;
    // Needs a style list, which keep() checks beforehand. If the size or the data can't be read,
    // there is no block, and get() returns null.
    KeptRecord(IVnxDrawObject& object, uint32_t flags, Holder<IVnxStyleList> list)
        : styles(std::move(list)) {
        uint32_t size = 0;
        if (FAILED(object.GetDataSize(0, &size, flags))) return;
        block.emplace(size);
        // Style uses are counted only after the data was read completely. The destructor releases
        // them on the same condition, an existing block, so additions and releases balance.
        if (FAILED(object.ReadData(0, size, block->data(), flags)))
            block.reset();
        else
            countStyleUses(*block->header(), *styles, StyleUse::add);
    }
    KeptRecord(KeptRecord&& other) noexcept { std::swap(*this, other); }
    KeptRecord& operator=(KeptRecord&& other) noexcept {
        // The former content goes to the other record, whose destructor releases its style uses.
        // The styles have to be exchanged together with the block, since the uses were counted in
        // that list.
        std::swap(block, other.block);
        std::swap(styles, other.styles);
        return *this;
    }
    ~KeptRecord() {
        if (block) countStyleUses(*block->header(), *styles, StyleUse::release);
    }
    tagVNXTRANSPORTHEADER* get() { return block ? block->header() : nullptr; }

private:
    std::optional<RecordBlock> block;
    Holder<IVnxStyleList> styles;
};

// Keeps the complete data of an object from before a change. Unlike the frame record, it reads
// this data itself, in perform(), so that must run before the object is changed. Afterwards swap()
// exchanges the stored data with the current data.
class CUndoObjectData final : public CSwapRecord {
public:
    CUndoObjectData(const tagOBJECTDATA& object, uint32_t flags)
        : object(object)
        , flags(flags) {}

    HRESULT perform(IUnknown* document) override {
        return exported(
            [&] {
                data = keep(object.get(), UndoAccess(document));
                return data.get() ? S_OK : E_FAIL;
            },
            E_FAIL);
    }

private:
    KeptRecord keep(const tagOBJECTDATA& from, const UndoAccess& access) const {
        IVnxDrawObject* drawn = from.object ? from.object->implementation() : nullptr;
        return drawn && access.styles ? KeptRecord(*drawn, flags, access.styles) : KeptRecord();
    }
    void swap(RECT& refresh, const UndoAccess& access) override {
        const tagOBJECTDATA changed = object.get();
        // Has to be read before WriteData() replaces it, as it is what the opposite operation
        // needs. If either state is missing, the object is left untouched, since the change
        // couldn't be reversed later.
        KeptRecord current = keep(changed, access);
        if (!current.get() || !data.get()) return;
        addShownArea(refresh, changed);
        // If writing fails, the record keeps its old data. In both cases the data that is no
        // longer needed ends up in `current` and gives up its style uses when this method returns.
        if (SUCCEEDED(changed.object->implementation()->WriteData(data.get()))) data = std::move(current);
        addShownArea(refresh, changed);
        reselect(changed, access);
    }

    const StoredObject object;
    // Both states are read with the same flags, so what is kept for redo covers the same parts as
    // what was kept for undo.
    const uint32_t flags;
    KeptRecord data;
};

// Serves insertion and deletion with the same code: swap() goes by `present`, and `added` matters
// only in perform(). An insertion starts with the objects present, so undo removes them and redo
// restores them. A deletion removes them in perform(), so undo restores them and redo removes them
// again.
class CUndoAddDelObjects final : public CSwapRecord {
public:
    CUndoAddDelObjects(IUnknown* document, const tagOBJECTDATA* first, uint32_t count, bool added)
        : document(document)
        , objects(first, first + count)
        , added(added) {}
    // While the objects are out of the document, this record is responsible for them. They are
    // freed when the step is forgotten in that state, for example a deletion that has become too
    // old or an undone insertion.
    ~CUndoAddDelObjects() override {
        if (removed) UndoAccess(document).document->FreeRemovedObjects(removed);
    }

    HRESULT perform(IUnknown*) override {
        // The caller has already inserted the objects. A deletion, in contrast, is carried out by
        // the record itself.
        if (added) return S_OK;
        return exported([&] { return remove(UndoAccess(document)); }, E_OUTOFMEMORY);
    }
    void abandon(IUnknown*) override {
        // Takes back the deletion made by perform(). If nothing was removed, `present` is still
        // true and there is nothing to restore.
        if (!present) restore(UndoAccess(document));
    }

private:
    void find() {
        current.clear();
        // Looks the objects up anew for each operation and skips those that can't be found
        // completely.
        for (const StoredObject& object : objects)
            if (const tagOBJECTDATA found = object.get(); found.complete()) current.push_back(found);
    }
    HRESULT remove(const UndoAccess& access) {
        find();
        if (current.empty()) return S_FALSE;
        for (const tagOBJECTDATA& object : current)
            deselect(object, access);
        const HRESULT result = access.document->RemoveObjects(current.data(), uint32_t(current.size()), &removed);
        if (SUCCEEDED(result)) present = false;
        return result;
    }
    void restore(const UndoAccess& access) {
        // After a failure `removed` and `present` keep their values, so a later swap() tries to
        // restore again, and the destructor still frees the objects.
        if (!removed || FAILED(access.document->RestoreObjects(removed))) return;
        // The objects belong to the document again, so the destructor must not free them.
        removed = nullptr;
        present = true;
    }
    void swap(RECT& refresh, const UndoAccess& access) override {
        if (present) {
            find();
            // The areas are collected while the objects are still in the document.
            for (const tagOBJECTDATA& object : current)
                addArea(refresh, object);
            remove(access);
            return;
        }
        restore(access);
        find();
        for (const tagOBJECTDATA& object : current) {
            addArea(refresh, object);
            reselect(object, access);
        }
    }

    IUnknown* const document; // the document owns its history and lives longer
    const std::vector<StoredObject> objects;
    std::vector<tagOBJECTDATA> current; // used during an operation only; a member to reuse its memory
    ObjectsRemoval* removed = nullptr;
    bool present = true;
    const bool added;
};

// Remembers the layer and the predecessor that the object had before. If it was moved from behind
// A in layer 1 to behind B in layer 2, the record holds 1 and A. Undo notes 2 and B, moves the
// object behind A, and keeps 2 and B for redo.
class CUndoMoveObject final : public CSwapRecord {
public:
    CUndoMoveObject(const tagOBJECTDATA& object, const tagOBJECTDATA& oldPlace)
        : object(object)
        , layer(oldPlace.layer)
        , page(oldPlace.page)
        , before(oldPlace.node) {}

private:
    void swap(RECT& refresh, const UndoAccess& access) override {
        tagOBJECTDATA moved = object.get();
        // If the former layer has been removed from the document, the object stays where it is.
        if (!moved.complete() || !layer->isAttached()) return;
        addArea(refresh, moved);
        // Must be read before MoveObject() changes the position. The holders keep both nodes alive
        // until they are stored below.
        const Holder<CStdNode> oldLayer(moved.layer), oldBefore(moved.node->previous());
        // Moves it behind its former predecessor or, if that is gone, to the end.
        const bool isThere = !before || before->server() == layerOf(layer.get())->objects();
        const tagOBJECTDATA target = {layer.get(), page.get(), isThere ? before.get() : nullptr,
                                      isThere ? objectOf(before.get()) : nullptr};
        access.document->MoveObject(&moved, &target, isThere ? IVnxDocument::after : IVnxDocument::before);
        layer = oldLayer;
        before = oldBefore;
        addArea(refresh, moved);
        reselect(moved, access);
    }

    const StoredObject object;
    Holder<CStdNode> layer, page, before;
};

// `locked` is the state that the last operation has produced. For a record of locking it starts as
// true; undo turns it to false and unlocks the object, and redo turns it back.
class CUndoLock final : public CSwapRecord {
public:
    CUndoLock(const tagOBJECTDATA& object, bool locked)
        : object(object)
        , locked(locked) {}

private:
    void swap(RECT&, const UndoAccess& access) override {
        const tagOBJECTDATA changed = object.get();
        // Changes even if the object can't be found, so that the value keeps in step with undo and
        // redo.
        locked = !locked;
        if (!changed.complete()) return;
        changed.object->locked = locked;
        // A locked object stays out of the selection, which was cleared before the replay.
        if (!locked) reselect(changed, access);
    }

    const StoredObject object;
    bool locked;
};

bool isGiven(const tagOBJECTDATA* object) { return object && object->complete(); }

// Returns 0 if no step is being recorded, also while recording is disabled. This can't be mistaken
// for a step, because the manager increases its counter before the first step uses it.
uint64_t openStep(IUnknown* document) {
    Holder<IVnxUndoManager> manager;
    if (const auto owner = Holder<IVnxDocument>::query(document)) owner->GetUndoManager(manager.out());
    return manager ? manager->GetOpenStep() : 0;
}
} // namespace

// ---- changes by objects ---------------------------------------------------------------------------------------------

thread_local int ObjectChange::depth = 0;

// Brackets a change of an object: the constructor reads the old data, then the caller changes the
// object, and done() hands the record to the undo manager. Without an open step, done() does
// nothing at all, so it sends no event either.
ObjectChange::ObjectChange(const tagOBJECTDATA* stored, uint32_t recordFlags)
    : flags(recordFlags) {
    // False: the object was removed, and another record contains it.
    const bool stands = stored && stored->complete() && stored->node->isAttached();
    const auto* data = stands ? static_cast<CKWDoc*>(stored->object->GetParent()) : nullptr;
    if (!data) return;
    document = Holder<IUnknown>::take(data->GetKWDocIUnknown());
    if (const auto owner = Holder<IVnxDocument>::query(document.get())) owner->GetUndoManager(undo.out());
    step = undo ? undo->GetOpenStep() : 0;
    if (step == 0) return;
    place = *stored;
    // The older data in this step is sufficient. As `place` is already set, done() can still
    // announce the change.
    if (place.object->isKeptIn(step, flags)) return;
    old = Holder<CUndoRecord>::take(new CUndoObjectData(place, flags));
    if (FAILED(old->perform(document.get()))) old.reset(); // the object has no data yet
}

void ObjectChange::done(News news) {
    if (step == 0) return;
    // The object is marked only if its record was accepted. Otherwise the next change in this step
    // tries again to record it.
    if (old && undo->AddRecord(old.get()) == S_OK) place.object->setKeptIn(step, flags);
    // While `depth` is above 0 the record is still added, but no event is sent.
    if (news == News::untold || depth > 0) return;
    CoreNotify::Objects record(&place, 1);
    KmfToolSendEvent(Holder<IVnxToolHost>::query(document.get()).get(), nullptr, CoreNotify::objectsChange, &record);
}

// ---- the exports ----------------------------------------------------------------------------------------------------

HRESULT KmfUndoRecord_4Point(IUnknown* document, const tagOBJECTDATA* object, const POINT* oldFrame) {
    if (!isGiven(object) || !oldFrame) return E_INVALIDARG;
    constexpr uint32_t frames = IVnxDrawObject::withoutStyles;
    // Undo runs through the records of a step backwards, so the data that was kept earlier is
    // written last and decides the frame. A frame record doesn't mark the object as kept, because
    // it holds only the corners, and later changes to other data must still be recorded.
    if (const uint64_t step = openStep(document); step && object->object->isKeptIn(step, frames)) return S_OK;
    return record(document, [&] { return new CUndoFrame(*object, oldFrame); });
}

HRESULT KmfUndoRecord_Data(IUnknown* document, const tagOBJECTDATA* object, int recordFlags) {
    if (!isGiven(object)) return E_INVALIDARG;
    const auto flags = uint32_t(recordFlags);
    const uint64_t step = openStep(document);
    if (step && object->object->isKeptIn(step, flags)) return S_OK;
    const HRESULT result = record(document, [&] { return new CUndoObjectData(*object, flags); });
    if (result == S_OK) object->object->setKeptIn(step, flags);
    return result;
}

HRESULT KmfUndoRecord_AddDelObject(IUnknown* document, const tagOBJECTDATA* objects, uint32_t count, int added) {
    if (!objects || !std::all_of(objects, objects + count, [](const tagOBJECTDATA& o) { return o.complete(); }))
        return E_INVALIDARG;
    // Stays 0 for a deletion, so the loop below marks nothing.
    const uint64_t step = added ? openStep(document) : 0;
    const HRESULT result =
        record(document, [&] { return new CUndoAddDelObjects(document, objects, count, added != 0); });
    // Undoing and redoing the insertion restores the object as it is when it is removed. So further changes in the same
    // step needn't be recorded.
    for (uint32_t i = 0; step && result == S_OK && i < count; ++i)
        for (CStdNode *node = objects[i].node, *last = lastNodeOf(node); node;
             node = node == last ? nullptr : node->next())
            objectOf(node)->setKeptIn(step, 0);
    return result;
}

HRESULT KmfUndoRecord_ChangeObjectNode(IUnknown* document, const tagOBJECTDATA* newPlace,
                                       const tagOBJECTDATA* oldPlace) {
    // The node of the old place is the former predecessor, not the moved object. It may be null,
    // but layer and page are required.
    if (!isGiven(newPlace) || !oldPlace || !oldPlace->layer || !oldPlace->page) return E_INVALIDARG;
    return record(document, [&] { return new CUndoMoveObject(*newPlace, *oldPlace); });
}

HRESULT KmfUndoRecord_LockUnlock(IUnknown* document, const tagOBJECTDATA* object, int locked) {
    if (!isGiven(object)) return E_INVALIDARG;
    return record(document, [&] { return new CUndoLock(*object, locked != 0); });
}
