// Inserts, moves and deletes objects. A layer's list is flat, so a group is moved and deleted together with the nodes
// of its members.
#include <algorithm>

#include "KVect5Res_documents_ids.h"
#include "drawing/document/document.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/undo_records.h"
#include "platform/base/exported.h"

namespace {
// The nodes that move with an object: all up to its end marker, unless its members don't belong to it any more.
std::vector<CStdNode*> withMembers(CStdNode* node) {
    // The container link decides: in G a b E the nodes a, b and E have one, so four nodes move. If
    // the node after G has none, G moves alone.
    std::vector<CStdNode*> nodes{node};
    const CStdNode* const last = lastNodeOf(node);
    while (nodes.back() != last && nodes.back()->next() && objectOf(nodes.back()->next())->container)
        nodes.push_back(nodes.back()->next());
    return nodes;
}

// The node after which an object is inserted behind `reference`: for a group with members its end marker. In a new
// group without members the object becomes the first member.
CStdNode* behind(CStdNode* reference) {
    return firstMember(reference) && objectOf(reference)->isContainer() ? lastNodeOf(reference) : reference;
}

size_t lengthOf(CStdNode* node) { // number of nodes in the list
    // Counts both marks of a group: 1 for a plain object, 4 for G a b E.
    size_t length = 1;
    for (const CStdNode* last = lastNodeOf(node); node != last; node = node->next())
        ++length;
    return length;
}

// Removes the object's nodes from the last to the first. Restoring them in reverse order then finds the predecessor of
// each.
void take(CStdNode* node, ObjectsRemoval& removal) {
    // The node before the object ends the loop and stays in the list; it is null if the object is
    // at the head. In x G a E the nodes E, a and G are taken, then the loop stops at x.
    CStdNode* const first = node->previous();
    for (CStdNode* last = lastNodeOf(node); last != first;) {
        // The predecessor is read before the node is taken, because its links are gone afterwards.
        CStdNode* const current = std::exchange(last, last->previous());
        removal.nodes.push_back(RemovedNode::take(current, objectOf(current)->place().layer));
    }
}

bool areComplete(const tagOBJECTDATA* objects, uint32_t count) {
    return objects && count > 0 &&
           std::all_of(objects, objects + count, [](auto& object) { return object.complete(); });
}
} // namespace

// Measuring texts requires their layout, which is slow. Documents that are only being read have no views.
RECT XVnxDocument::areaInViews(const tagOBJECTDATA* objects, uint32_t count) const {
    RECT area;
    // Only tests whether there is a first view. Without one the area stays empty, and callers then
    // skip the update.
    uint32_t position = 0;
    if (!document.views()->next(position)) return area;
    for (uint32_t i = 0; i < count; ++i)
        addArea(area, objects[i]);
    return area;
}

// The common end of the insert methods. `place` needs only the layer and page; node and object are
// filled in here. `after` is the predecessor in the layer's list, null for the head.
HRESULT XVnxDocument::insert(IVnxDrawObject* drawn, tagOBJECTDATA place, CStdNode* after, tagOBJECTDATA* out) {
    const auto object = Holder<CCustomObject>::take(new CCustomObject);
    object->SetParent(document.data());
    // The node gets a reference of its own, so `object` stays usable below.
    const auto node = Holder<CStdNode>::take(new CStdNode(Holder<CCustomObject>(object).release()));
    place.node = node.get();
    place.object = object.get();
    // Done before the node is attached, so that a failure leaves the layer unchanged.
    if (const HRESULT result = object->SetImplementation(drawn, place); FAILED(result)) return result;
    {
        // The lock covers only the change of the list and is released before listeners are
        // notified.
        const DatabaseLock lock(*document.views());
        attachObject(*layerOf(place.layer)->objects(), node, after);
    }
    document.markModified();
    document.notify(CoreNotify::objectsPostAdd, CoreNotify::Objects(&place, 1));
    const UndoStep step(&document, KVect5Res_ids::InsertObjectStep);
    // Recorded after the insertion, when the node has its place in the list.
    KmfUndoRecord_AddDelObject(&document, &place, 1, true);
    if (const RECT area = areaInViews(&place, 1); area != RECT()) document.viewsPart().UpdatePage(-1, &area);
    if (out) *out = place;
    return S_OK;
}

HRESULT XVnxDocument::InsertCustomObject(IVnxDrawObject* object, int page, int layer, tagOBJECTDATA* out) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data()) return E_UNEXPECTED;
            CStdNode* pageNode = document.data()->GetPage(page);
            CStdNode* layerNode = pageNode ? pageOf(pageNode)->layer(layer) : nullptr;
            if (!object || !layerNode) return E_INVALIDARG;
            return insert(object, {layerNode, pageNode}, layerOf(layerNode)->objects()->GetLast(), out);
        },
        E_OUTOFMEMORY);
}

HRESULT XVnxDocument::InsertCustomObjectAt(IVnxDrawObject* object, const tagOBJECTDATA* reference, int place,
                                           tagOBJECTDATA* out) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data()) return E_UNEXPECTED;
            if (!object || !reference || !reference->layer || !reference->page) return E_INVALIDARG;
            CStdServer* objects = layerOf(reference->layer)->objects();
            CStdNode* node = reference->node;
            // A reference node must be in the list of the given layer, otherwise its neighbours
            // would belong to another list.
            if (node && node->server() != objects) return E_INVALIDARG;
            // Without a node the object goes to the end, whatever `place` says. Before the first
            // node, previous() is null, which means the head.
            CStdNode* after = !node                          ? objects->GetLast()
                              : place == IVnxDocument::after ? behind(node)
                                                             : node->previous();
            return insert(object, {reference->layer, reference->page}, after, out);
        },
        E_OUTOFMEMORY);
}

// Uses the current page of the view and the active layer of the document, and makes the new object
// the only selected one.
HRESULT XVnxDocument::InsertObjectInView(IVnxDrawObject* object, IVnxView* view, tagOBJECTDATA* out) {
    if (!document.data()) return E_UNEXPECTED;
    if (!object || !view) return E_INVALIDARG;
    int page = -1;
    if (const HRESULT result = view->GetCurrentPage(&page); FAILED(result)) return result;
    const int layer = document.settings.activeLayer;
    const int ids[] = {IVnxVirtualLayers::visible, IVnxVirtualLayers::locked};
    intptr_t values[2] = {};
    if (const HRESULT result = document.layers.AccessLayerProperties(false, layer, ids, values, 2); FAILED(result))
        return result;
    // The values are in the order of `ids`: the layer must be visible and must not be locked.
    if (!values[0] || values[1]) return E_INVALIDARG;
    tagOBJECTDATA inserted;
    const HRESULT result = InsertCustomObject(object, page, layer, &inserted);
    if (FAILED(result)) return result;
    if (document.selection) {
        document.selection->DeselectAll();
        document.selection->SelectObject(&inserted);
    }
    if (out) *out = inserted;
    return result;
}

// Moves only within a page. On success *object describes the new place. The node of the target may
// be null; then `after` means the head of its layer and `before` the end.
HRESULT XVnxDocument::MoveObject(tagOBJECTDATA* object, const tagOBJECTDATA* target, int place) {
    return exported(
        [&]() -> HRESULT {
            if (!object || !object->complete() || !target || !target->layer || target->page != object->page)
                return E_INVALIDARG;
            return move(*object, target->layer, target->node, place);
        },
        E_OUTOFMEMORY);
}

HRESULT XVnxDocument::MoveObjectToLayer(tagOBJECTDATA* object, int layer) {
    return exported(
        [&]() -> HRESULT {
            if (!object || !object->complete()) return E_INVALIDARG;
            CStdNode* target = pageOf(object->page)->layer(layer);
            return target ? move(*object, target, nullptr, before) : E_INVALIDARG;
        },
        E_OUTOFMEMORY);
}

// A member of a group can't be moved on its own, but a group takes its members along. The result
// is S_FALSE if the object is already in the right place.
HRESULT XVnxDocument::move(tagOBJECTDATA& object, CStdNode* layer, CStdNode* reference, int place) {
    CStdServer* const objects = layerOf(layer)->objects();
    if (!document.data() || object.object->container || !object.node->isAttached()) return E_INVALIDARG;
    if (reference && reference->server() != objects) return E_INVALIDARG;
    const std::vector<CStdNode*> nodes = withMembers(object.node);
    // The node behind which the object will be, or null for the head.
    CStdNode* anchor = place == after ? (reference ? behind(reference) : nullptr)
                       : reference    ? reference->previous()
                                      : objects->GetLast();
    // In a b c, moving b after a gives the anchor a, its predecessor; moving b before c gives b
    // itself. Both change nothing. The layer is compared as well, because a null anchor would
    // otherwise match the head of another layer.
    const bool stays = layer == object.layer && (anchor == object.node->previous() || anchor == nodes.back());
    // An object can't be moved into itself.
    if (!stays && std::ranges::find(nodes, anchor) != nodes.end()) return E_INVALIDARG;

    document.notify(CoreNotify::objectsPreMove, CoreNotify::Objects(&object, 1));
    if (!stays) {
        tagOBJECTDATA moved = object;
        moved.layer = layer;
        {
            // The old place is described by the predecessor, so it has to be read and recorded
            // before the nodes move.
            CStdNode* const old = object.node->previous();
            const tagOBJECTDATA oldPlace = {object.layer, object.page, old, objectOf(old)};
            const UndoStep step(&document, nullptr);
            KmfUndoRecord_ChangeObjectNode(&document, &moved, &oldPlace);
        }
        const DatabaseLock lock(*document.views());
        for (CStdNode* node : nodes) {
            // The holder keeps the node alive while it is in no list.
            const auto moving = Holder<CStdNode>::take(node->server()->Detach(node));
            attachObject(*objects, moving, anchor);
            // The next node goes behind this one, which keeps the order: G a E behind x becomes x
            // G a E.
            anchor = node;
            // Members and end marker need the new layer too, not only the object itself.
            objectOf(node)->SetPlace({layer, object.page, node, objectOf(node)});
        }
        object = moved;
        document.markModified();
        if (const RECT area = areaInViews(&object, 1); area != RECT()) document.viewsPart().UpdatePage(-1, &area);
    }
    // Also sent if nothing moved, so that each objectsPreMove has its counterpart.
    document.notify(CoreNotify::objectsPostMove, CoreNotify::Objects(&object, 1));
    return stays ? S_FALSE : S_OK;
}

HRESULT XVnxDocument::DeleteObjects(const tagOBJECTDATA* objects, uint32_t count) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data() || !areComplete(objects, count)) return E_INVALIDARG;
            // Members of a group are refused before anything is deleted. Ungroup() calls
            // deleteAnywhere() directly, because it also deletes nested groups.
            if (std::any_of(objects, objects + count, [](auto& each) { return each.object->container; }))
                return E_UNEXPECTED;
            return deleteAnywhere(objects, count);
        },
        E_OUTOFMEMORY);
}

HRESULT XVnxDocument::deleteAnywhere(const tagOBJECTDATA* objects, uint32_t count) {
    document.notify(CoreNotify::objectsPreDelete, CoreNotify::Objects(objects, count));
    const UndoStep step(&document, KVect5Res_ids::DeleteObjectsStep);
    // Measured before the removal, while the objects are still in place; the views are updated
    // with it afterwards.
    const RECT area = areaInViews(objects, count);
    HRESULT result = S_OK;
    // While undo is tracking, the removal is left to the undo record. Otherwise the nodes are
    // removed and freed at once, as nothing will restore them.
    if (KmfUndoIsTracking(&document)) {
        result = KmfUndoRecord_AddDelObject(&document, objects, count, false);
    } else {
        ObjectsRemoval* removal = nullptr;
        result = RemoveObjects(objects, count, &removal);
        if (SUCCEEDED(result)) result = FreeRemovedObjects(removal);
    }
    if (area != RECT()) document.viewsPart().UpdatePage(-1, &area);
    return result;
}

// Takes the objects out of their layers but keeps their nodes. The caller owns *removal and passes
// it to either RestoreObjects() or FreeRemovedObjects(); both consume it.
HRESULT XVnxDocument::RemoveObjects(const tagOBJECTDATA* objects, uint32_t count, ObjectsRemoval** removal) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data() || !removal || !areComplete(objects, count)) return E_INVALIDARG;
            auto removed = std::make_unique<ObjectsRemoval>();
            size_t length = 0;
            for (uint32_t i = 0; i < count; ++i)
                length += lengthOf(objects[i].node);
            removed->nodes.reserve(length); // reserved before the first removal, which mustn't fail half way
            {
                const DatabaseLock lock(*document.views());
                // An object given twice is detached by the first pass and skipped in the second.
                // It was counted twice above, which only reserves more room than needed.
                for (uint32_t i = 0; i < count; ++i)
                    if (objects[i].node->isAttached()) take(objects[i].node, *removed);
            }
            document.markModified();
            *removal = removed.release();
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT XVnxDocument::RestoreObjects(ObjectsRemoval* removal) {
    if (!removal) return E_INVALIDARG;
    // Frees the record on return; the restored nodes are then held by their lists.
    const std::unique_ptr<ObjectsRemoval> owned(removal);
    const DatabaseLock lock(*document.views());
    // Undoes the removal step by step. E, a, G were taken in this order, so G comes back first,
    // then a behind it, then E.
    for (auto node = removal->nodes.rbegin(); node != removal->nodes.rend(); ++node)
        attachObject(*node->list, node->node, node->place());
    document.markModified();
    return S_OK;
}

HRESULT XVnxDocument::FreeRemovedObjects(ObjectsRemoval* removal) {
    if (!removal) return E_INVALIDARG;
    // Releases the removed nodes together with the record, so it must not be used for a restore
    // afterwards.
    delete removal;
    return S_OK;
}
