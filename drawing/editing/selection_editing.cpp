// Deletes, locks, groups and blends the selected objects, and passes commands to them.
#include <numbers>

#include "KVect5Res_documents_ids.h"
#include "KVect5Res_editing_ids.h"
#include "drawing/document/grouping.h"
#include "drawing/document/object_change.h"
#include "drawing/document/object_records.h"
#include "drawing/document/view_list.h"
#include "drawing/editing/curves.h"
#include "drawing/editing/selection.h"
#include "drawing/geometry/bounds.h"
#include "platform/base/exported.h"

namespace ids = KVect5Res_ids;

HRESULT CSelection::DeleteSelected() {
    if (!data) return S_FALSE;
    return edit(SelectionCode::deleteObjects, ids::DeleteSelectedStep, [&] {
        // The list is taken before removeAll empties the selection, which in turn comes before the
        // deletion so that no entry refers to a deleted object.
        const Objects objects = inDocumentOrder();
        removeAll();
        return document->DeleteObjects(objects.data(), uint32_t(objects.size()));
    });
}

// Most commands aren't for objects, so a change is only reported if an object has changed.
HRESULT CSelection::EditObjects(int source, IVnxView* view, IVnxUIManager* manager, int state, int item) {
    if (!data) return E_UNEXPECTED;
    refresh();
    if (entries.empty()) return S_FALSE;
    const ObjectCommand command{source, view, manager, state, item};
    // Kept so that the page is still known after the commands, which may change the info.
    const int number = info.page;
    bool hasChanged = false;
    RECT area;
    const HRESULT result = exported(
        [&] {
            HRESULT sum = S_FALSE;
            const DatabaseLock lock(*data->views());
            for (const tagOBJECTDATA& object : inDocumentOrder())
                forEachShape(object, [&](const CCustomObject& shape) {
                    const HRESULT edited = shape.implementation()->Edit(command, &hasChanged, &area);
                    // S_FALSE means that a shape ignored the command. The first failure is kept,
                    // but the remaining shapes still get the command: S_FALSE, S_OK, S_FALSE give
                    // S_OK, and S_OK, E_FAIL, S_OK give E_FAIL.
                    if (edited != S_FALSE && SUCCEEDED(sum)) sum = edited;
                });
            return sum;
        },
        E_OUTOFMEMORY);
    // Judged by the flag, not the result, so a change made before a later failure is still
    // reported.
    if (!hasChanged) return result;
    isStale = true;
    { const Change change(*this, SelectionCode::editObjects); }
    updatePage(number, area);
    return result;
}

// ---- locks ----------------------------------------------------------------------------------------------------------

static bool setLock(IUnknown* document, CCustomObject& object, bool locked) {
    // An unchanged object gets no undo record, and the return value lets setLocked answer S_FALSE
    // if nothing changed.
    if (object.locked == locked) return false;
    KmfUndoRecord_LockUnlock(document, &object.place(), locked);
    object.locked = locked;
    return true;
}

HRESULT CSelection::setLocked(bool locked, uint32_t code, uint32_t caption) {
    return edit(code, caption, [&] {
        HRESULT result = S_FALSE;
        for (const tagOBJECTDATA& object : inDocumentOrder()) {
            // Every node of a container gets the new state, from its start to its end, so its
            // members always match the container afterwards.
            CStdNode* const last = lastNodeOf(object.node);
            for (CStdNode* node = object.node;; node = node->next()) {
                if (setLock(document, *objectOf(node), locked)) result = S_OK;
                if (node == last) break;
            }
        }
        // Locking ends the selection, while unlocking keeps it.
        if (locked) removeAll();
        return result;
    });
}

HRESULT CSelection::Lock() { return setLocked(true, SelectionCode::lock, ids::LockStep); }
HRESULT CSelection::Unlock() { return setLocked(false, SelectionCode::unlock, ids::UnlockStep); }

HRESULT CSelection::UnlockAll(int number) {
    if (!data) return E_UNEXPECTED;
    CStdNode* target = data->GetPage(number);
    if (!target) return E_INVALIDARG;
    // Walks all nodes of the page rather than the selection, since Lock deselects what it locks.
    // It doesn't go through edit, so it opens the undo step and sets lastChange itself.
    const UndoStep step(document, ids::UnlockStep);
    for (CStdNode* layer = pageOf(target)->layers()->GetFirst(); layer; layer = layer->next())
        for (CStdNode* node = layerOf(layer)->objects()->GetFirst(); node; node = node->next())
            setLock(document, *objectOf(node), false);
    info.lastChange = SelectionCode::unlockAll;
    return S_OK;
}

// ---- groups ---------------------------------------------------------------------------------------------------------

HRESULT CSelection::makeContainer(const CLSID& kind, Objects members, const tagVNXTRANSPORTHEADER* record) {
    // The members are passed by value, so they survive clearing the selection. Afterwards the new
    // container is selected, or the members again if it couldn't be made.
    removeAll();
    tagOBJECTDATA group;
    const HRESULT result = MakeContainer(document, kind, members, &group, record);
    if (SUCCEEDED(result))
        addFree({group});
    else
        addFree(members);
    return result;
}

HRESULT CSelection::Group() {
    if (!data) return E_UNEXPECTED;
    drop();
    if (entries.size() < 2) return S_FALSE;
    return edit(SelectionCode::group, ids::GroupStep,
                [&] { return makeContainer(CLSID_VnxGroupBegin, inDocumentOrder(), nullptr); });
}

bool CSelection::hasKind(int kind) const {
    const Entries::Node* entry = entries.GetFirst();
    // Stops at the first match, so entry is null only if no entry has the kind.
    while (entry && objectOf(entry->item.get())->kind() != kind)
        entry = entries.GetNext(entry);
    return entry;
}

HRESULT CSelection::dissolve(int kind, uint32_t code, uint32_t caption) {
    if (!data) return E_UNEXPECTED;
    if (!hasKind(kind)) return S_FALSE;
    return edit(code, caption, [&] {
        HRESULT result = S_OK;
        for (const tagOBJECTDATA& container : inDocumentOrder()) {
            // The selection may hold other objects as well; they're left as they are.
            if (container.object->kind() != kind) continue;
            // A third member shows that the second one is the path. The holder keeps that node
            // alive through Ungroup, after which its place is read anew.
            CStdNode* const second = nextMember(firstMember(container.node));
            // The path of a blend is its middle member. It is deleted with the blend.
            const Holder<CStdNode> path(kind == ObjectKind::blendBegin && nextMember(second) ? second : nullptr);
            result = document->Ungroup(&container);
            if (FAILED(result)) return result;
            if (path) result = document->DeleteObjects(&objectOf(path.get())->place(), 1);
        }
        return result;
    });
}

HRESULT CSelection::Ungroup() { return dissolve(ObjectKind::groupBegin, SelectionCode::ungroup, ids::UngroupStep); }
HRESULT CSelection::Unblend() { return dissolve(ObjectKind::blendBegin, SelectionCode::unblend, ids::UnblendStep); }

// ---- blends ---------------------------------------------------------------------------------------------------------

// Blends two objects, with a line between them as the path.
HRESULT CSelection::Blend(int steps, int degrees) {
    if (!data) return E_UNEXPECTED;
    drop();
    if (entries.size() < 2) return S_FALSE;
    return edit(SelectionCode::group, ids::BlendStep, [&]() -> HRESULT {
        // Document order decides which object begins the blend, not the order of selection.
        const Objects ends = inDocumentOrder();
        const auto first = curveOf(*ends[0].object), last = curveOf(*ends[1].object);
        if (!first || !last) return S_FALSE;
        POINT from, to;
        GetCentroid(first->outline.get(), &from, 0);
        GetCentroid(last->outline.get(), &to, 0);
        tagOBJECTDATA path;
        // Inserted after the first end, the path becomes the second member, which is where
        // dissolve and SwapBlend look for it.
        const HRESULT result = createCurve(*document, lineBetween(from, to), ends[0], IVnxDocument::after, &path);
        if (FAILED(result)) return result;
        constexpr uint32_t head = sizeof(tagVNXTRANSPORTHEADER);
        // Degrees become radians: 90 gives about 1.571.
        const tagVNXBLENDDATA blend{.steps = steps, .angle = float(degrees * std::numbers::pi / 180)};
        // The blend data follows the header directly, so the size covers both.
        RecordBlock record(head + sizeof blend);
        RecordWriter(record.data(), recordBlendBegin, head + sizeof blend).put(head, blend);
        return makeContainer(CLSID_VnxBlendBegin, {ends[0], path, ends[1]}, record.header());
    });
}

HRESULT CSelection::SwapBlend() {
    if (!data) return E_UNEXPECTED;
    drop();
    if (entries.size() != 1 || !hasKind(ObjectKind::blendBegin)) return S_FALSE;
    return edit(SelectionCode::swapBlend, ids::SwapBlendStep, [&]() -> HRESULT {
        const tagOBJECTDATA blend = objectOf(entries.GetFirst()->item.get())->place();
        CStdNode* const path = nextMember(firstMember(blend.node));
        // Without a third member the second is an end, not a path, so nothing is swapped.
        if (!nextMember(path)) return S_FALSE;
        swapBlendEnds(blend);
        KmfUndoRecord_SwapBlend(document, &blend);
        const ObjectChange::Quiet quiet;
        // Blend draws the path from the first end to the second, so it's reversed to match the
        // swapped ends.
        return reverseCurve(*objectOf(path)->implementation());
    });
}
