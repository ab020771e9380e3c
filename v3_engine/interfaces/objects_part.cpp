/*
 * Walks through the objects of a layer, and finds, names, inserts and deletes them. A caller holds
 * an object in a V3ObjectRef, which is either attached, with a page, layer and node, or detached,
 * with an object that is on no page. InsertObject turns a detached ref into an attached one, and
 * DeleteObject does the reverse. Calls that work with the document check their arguments first,
 * and then run the work as a function passed to `with`.
 */
#include "v3_engine/interfaces/objects_part.h"

#include <cstring>

namespace {
const CallPartClass<IV3Objects, ObjectsPart> parts;

bool isLayer(const CV3Place* place) { return place && place->page && place->layer && place->layer->GetList(); }

// Without a node this leaves `out` as it is. Calls that start a search therefore empty it
// beforehand, while those that go on from a ref leave it at the last object found.
HRESULT give(V3ObjectRef& out, const CV3Place& layer, CV3ObjectNode* found) {
    if (!found) return S_FALSE;
    out = {{layer.page, layer.layer, found->shared_from_this()}, nullptr};
    return S_OK;
}
// To go on from a ref, its object must be in the layer that the caller names, or the next object
// would be returned with the wrong layer.
bool standsIn(const V3ObjectRef* ref, const CV3Place* layer) {
    return ref && isLayer(layer) && ref->IsAttached() && ref->layer == layer->layer;
}
} // namespace

HRESULT ObjectsPart::InsertObject(V3ObjectRef* ref, const CV3Place* layer, const V3ObjectRef* after) {
    if (!ref || !ref->IsDetached() || !isLayer(layer)) return E_INVALIDARG;
    if (after && after->IsAttached() && after->layer != layer->layer) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        const CV3UndoStep step(data);
        CV3ObjectNode* anchor = after && after->IsAttached() ? after->object.get() : nullptr;
        const CV3Place place = *layer; // a copy, since `layer` may refer to `ref`, which is changed below
        constexpr bool isAfter = true; // without an anchor this inserts it as the lowest one
        CV3ObjectNode& node = data.InsertObject(place, ref->detached, anchor, isAfter);
        data.SetModified(true);
        return give(*ref, place, &node);
    });
}

HRESULT ObjectsPart::DeleteObject(V3ObjectRef* ref) {
    if (!ref || !ref->IsAttached()) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        const CV3UndoStep step(data);
        // Keeps the object alive while its node is removed. The ref gets it back below, so that
        // InsertObject can put it on a page again.
        std::shared_ptr<CV3Object> taken = ref->Get();
        // The whole selection goes, not only this object, and before the node does.
        data.selection.Clear();
        data.RemoveObject(*ref);
        data.SetModified(true);
        *ref = {{}, std::move(taken)};
        return S_OK;
    });
}

HRESULT ObjectsPart::ReleaseObject(V3ObjectRef* ref) {
    if (!ref || !ref->IsDetached()) return E_INVALIDARG;
    *ref = {};
    return S_OK;
}

HRESULT ObjectsPart::GetFirstObject(V3ObjectRef* out, const CV3Place* layer) {
    if (!out || !isLayer(layer)) return E_INVALIDARG;
    // A copy, since `layer` may refer to `out`, which is emptied next.
    const CV3Place place = *layer;
    *out = {};
    return with([&](CV3DocData&) { return give(*out, place, (*place.layer)->objects.GetFirst()); });
}
HRESULT ObjectsPart::GetLastObject(V3ObjectRef* out, const CV3Place* layer) {
    if (!out || !isLayer(layer)) return E_INVALIDARG;
    const CV3Place place = *layer;
    *out = {};
    return with([&](CV3DocData&) { return give(*out, place, (*place.layer)->objects.GetLast()); });
}
HRESULT ObjectsPart::GetNextObject(V3ObjectRef* ref, const CV3Place* layer) {
    if (!standsIn(ref, layer)) return E_INVALIDARG;
    return with([&](CV3DocData&) { return give(*ref, CV3Place(*layer), ref->object->GetNext()); });
}
HRESULT ObjectsPart::GetPrevObject(V3ObjectRef* ref, const CV3Place* layer) {
    if (!standsIn(ref, layer)) return E_INVALIDARG;
    return with([&](CV3DocData&) { return give(*ref, CV3Place(*layer), ref->object->GetPrev()); });
}

HRESULT ObjectsPart::SetObjectName(const V3ObjectRef* ref, const char* name) {
    if (!ref || !ref->IsAttached() || !name) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        // The name is in the node, so a detached object has none to set. Unlike inserting and
        // deleting, this opens no CV3UndoStep.
        const CV3Change change(data);
        ref->object->name = name;
        data.SetModified(true);
        return S_OK;
    });
}
HRESULT ObjectsPart::FindObjectByName(V3ObjectRef* out, const CV3Place* layer, const char* name) {
    if (!out || !isLayer(layer) || !name) return E_INVALIDARG;
    const CV3Place place = *layer;
    *out = {};
    return with([&](CV3DocData&) { return give(*out, place, (*place.layer)->objects.FindByName(name)); });
}
HRESULT ObjectsPart::FindNextObjectByName(V3ObjectRef* ref, const CV3Place* layer, const char* name) {
    if (!standsIn(ref, layer) || !name) return E_INVALIDARG;
    return with([&](CV3DocData&) {
        // Starts behind the current object, so repeated calls find duplicates. With the names a,
        // b, a, a ref at the first object moves to the third; the next call returns S_FALSE and
        // leaves it there.
        CV3ObjectNode* next = ref->object->GetNext();
        while (next && next->name != name)
            next = next->GetNext();
        return give(*ref, CV3Place(*layer), next);
    });
}

HRESULT ObjectsPart::GetObjectInterface(const V3ObjectRef* ref, IV3Object** out) {
    if (!ref || !out || !ref->Get()) return E_INVALIDARG;
    *out = nullptr;
    return with([&](CV3DocData&) {
        struct Held {
            Holder<CV3Document> document;
            std::shared_ptr<CV3Object> object;
        };
        // The interface gets a pointer to the object that shares ownership of `held`, so the
        // document and the object both live as long as that pointer is kept.
        const auto held = std::make_shared<Held>(&document, ref->Get());
        *out = createObjectInterface({held, held->object.get()}).release();
        return S_OK;
    });
}
HRESULT ObjectsPart::GetObjectName(const V3ObjectRef* ref, char* buffer) {
    if (!ref || !ref->IsAttached() || !buffer) return E_INVALIDARG;
    return with([&](CV3DocData&) {
        // An object with owners goes by the name of the outermost one, which may differ from what
        // SetObjectName has set in its own node.
        std::shared_ptr<CV3ObjectNode> outermost = ref->object;
        while (const auto owner = (*outermost)->GetOwner())
            outermost = owner;
        std::memcpy(buffer, outermost->name.c_str(), outermost->name.size() + 1);
        return outermost->name.empty() ? S_FALSE : S_OK;
    });
}

HRESULT ObjectsPart::Reserved1(intptr_t) { return E_NOTIMPL; }
HRESULT ObjectsPart::Reserved2() { return E_NOTIMPL; }
HRESULT ObjectsPart::Reserved3(intptr_t, intptr_t, intptr_t) { return E_NOTIMPL; }
