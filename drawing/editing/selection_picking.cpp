// Selects and deselects objects.
#include "drawing/editing/selection.h"

#include "platform/base/exported.h"

namespace {
auto anyObject = [](const CCustomObject&) { return true; };

// Edges that touch count as outside: an area starting at 100 misses an object whose left is 100,
// and one starting at 99 can take it. Objects without bounds are not inside.
bool liesInside(const CCustomObject& object, const RECT& area) {
    RECT own;
    return object.GetBounds(&own, CCustomObject::own) == S_OK && area.left < own.left && own.right < area.right &&
           area.top < own.top && own.bottom < area.bottom;
}
} // namespace

HRESULT CSelection::SelectAll(int number) {
    if (!data) return E_UNEXPECTED;
    CStdNode* target = data->GetPage(number);
    if (!target) return E_INVALIDARG;
    // Made after the arguments have been checked, so that a refused call doesn't count as a
    // change.
    const Change change(*this, SelectionCode::selectAll);
    turnTo(target, false);
    for (CStdNode* layer = pageOf(target)->layers()->GetFirst(); layer; layer = layer->next())
        addFrom(layer, anyObject);
    return entries.empty() ? S_FALSE : S_OK;
}

HRESULT CSelection::DeselectAll() {
    if (!data) return E_UNEXPECTED;
    return deselect(SelectionCode::deselectAll, [](const CStdNode&) { return true; });
}

// The results differ by cause: E_INVALIDARG for an object on another page than the present
// selection, E_FAIL for a member of a group or a locked object, and S_FALSE if it is selected
// already or can't be selected where it is.
HRESULT CSelection::SelectObject(const tagOBJECTDATA* object) {
    if (!data) return E_UNEXPECTED;
    if (!object || !object->complete() || (!entries.empty() && object->page != page.get())) return E_INVALIDARG;
    if (object->object->container || (object->object->locked && !takesProtected)) return E_FAIL;
    if (object->object->selected || !isOnPage(object->node) || !isSelectable(object->layer, object->node))
        return S_FALSE;
    const Change change(*this, SelectionCode::selectObject);
    // An empty selection may still refer to another page, so the page is set before the first
    // entry is added.
    page = object->page;
    add(object->node);
    // The link in the object tells whether the entry was made, as add() is not asked for a result
    // here.
    return object->object->selected ? S_OK : E_OUTOFMEMORY;
}

HRESULT CSelection::DeselectObject(const tagOBJECTDATA* object) {
    if (!object || !object->object) return E_INVALIDARG;
    if (!object->object->selected) return S_FALSE;
    const Change change(*this, SelectionCode::deselectObject);
    // The object's link is its node in the list of entries, so no search is needed.
    remove(static_cast<Entries::Node*>(object->object->selected));
    return S_OK;
}

HRESULT CSelection::InvertSelection(int number) {
    if (!data) return E_UNEXPECTED;
    // With nothing selected on this page, the inverse is all of it.
    if (entries.empty() || data->GetPage(number) != page.get()) return SelectAll(number);
    const Change change(*this, SelectionCode::invert);
    // The old entries must stay selected while the others are added, or they would be added again.
    // This relies on new entries going to the end of the list. With a group selected between 1 and
    // 4, the list becomes group, 1, 4; removing the one old entry from the front leaves 1 and 4.
    size_t left = entries.size();
    for (CStdNode* layer = pageOf(page.get())->layers()->GetFirst(); layer; layer = layer->next())
        addFrom(layer, anyObject);
    for (; left > 0; --left)
        remove(entries.GetFirst());
    return S_OK;
}

// Selects what lies at the point. With extend, a hit on a selected object deselects it, and a miss
// on the same page changes nothing. Without extend, a miss clears the selection but still returns
// the result of the hit test.
HRESULT CSelection::SelectAtPoint(int number, const POINT* point, int tolerance, bool extend) {
    if (!data) return E_UNEXPECTED;
    if (!point || !data->GetPage(number)) return E_INVALIDARG;
    // The hit test itself passes over protected objects, so an object beneath a locked one can be
    // found.
    const uint32_t protection = takesProtected ? 0 : notOnLockedLayers | notOnHiddenLayers | notLocked;
    tagOBJECTDATA hit;
    intptr_t detail = 0;
    const HRESULT result = document->HitTest({*point, tolerance, number, wholeGroups | protection}, &hit, &detail);
    // Extending makes sense only on the page that holds the selection, as entries of two pages
    // can't be mixed.
    const bool stays = extend && page.get() == data->GetPage(number);
    // Returns before a Change is made, so that a click that alters nothing isn't announced.
    if (result != S_OK && (stays || entries.empty())) return result;
    const Change change(*this, SelectionCode::selectAtPoint);
    turnTo(data->GetPage(number), extend);
    if (result != S_OK) return result;
    // Looked at after turnTo(), since that may have deselected the object that was hit.
    if (hit.object->selected)
        remove(static_cast<Entries::Node*>(hit.object->selected));
    else
        add(hit.node);
    return result;
}

HRESULT CSelection::SelectInRect(int number, const RECT* area, bool extend) {
    if (!data) return E_UNEXPECTED;
    CStdNode* target = data->GetPage(number);
    if (!target || !area) return E_INVALIDARG;
    const Change change(*this, SelectionCode::selectInRect);
    turnTo(target, extend);
    for (CStdNode* layer = pageOf(target)->layers()->GetFirst(); layer; layer = layer->next())
        addFrom(layer, [&](const CCustomObject& object) { return liesInside(object, *area); });
    return entries.empty() ? S_FALSE : S_OK;
}

// Returns S_OK even if the layer adds nothing, unlike SelectAll() and SelectInRect(), which return
// S_FALSE for an empty selection.
HRESULT CSelection::SelectLayer(int number, int layer, bool extend) {
    if (!data) return E_UNEXPECTED;
    CStdNode* target = data->GetPage(number);
    const CStdNode* layerNode = target ? pageOf(target)->layer(resolve(layer)) : nullptr;
    if (!layerNode) return E_INVALIDARG;
    const Change change(*this, SelectionCode::selectLayer);
    turnTo(target, extend);
    addFrom(layerNode, anyObject);
    return S_OK;
}

HRESULT CSelection::DeselectLayer(int number, int layer) {
    if (!data) return E_UNEXPECTED;
    if (entries.empty()) return S_FALSE;
    // Another page has no selected objects, so there is nothing to do and that counts as success.
    return data->GetPage(number) == page.get() ? leaveLayer(resolve(layer), SelectionCode::deselectLayer) : S_OK;
}

// isWanted has kindCount elements, indexed by kind. The page must exist in all modes, though
// removeKinds and keepKinds work on the present entries and don't use it.
HRESULT CSelection::SelectByKind(int number, int mode, int kindCount, const int* isWanted) {
    if (!data) return E_UNEXPECTED;
    if (mode < onlyKinds || mode > keepKinds) return E_NOTIMPL;
    CStdNode* target = data->GetPage(number);
    if (!target || !isWanted) return E_INVALIDARG;
    // The comparison has to come first, as it keeps the index within the caller's array.
    auto has = [&](const CCustomObject& object) { return object.kind() < kindCount && isWanted[object.kind()]; };
    if (mode == removeKinds)
        return deselect(SelectionCode::selectByKind, [&](const CStdNode& node) { return has(*objectOf(&node)); });
    if (mode == keepKinds)
        return deselect(SelectionCode::selectByKind, [&](const CStdNode& node) {
            // Kinds beyond the array stay selected. With kindCount 2 and {1, 0}, kind 0 stays,
            // kind 1 goes and kind 5 stays.
            return objectOf(&node)->kind() < kindCount && !has(*objectOf(&node));
        });
    const Change change(*this, SelectionCode::selectByKind);
    // addKinds extends the selection; the remaining mode, onlyKinds, replaces it.
    turnTo(target, mode == addKinds);
    for (CStdNode* layer = pageOf(target)->layers()->GetFirst(); layer; layer = layer->next())
        addFrom(layer, has);
    return S_OK;
}

// ---- neighbours -----------------------------------------------------------------------------------------------------

HRESULT CSelection::SelectPrevious() { return selectNeighbour(SelectionCode::selectPrevious, false); }
HRESULT CSelection::SelectNext() { return selectNeighbour(SelectionCode::selectNext, true); }

// Skips objects that can't be selected, and the members of groups.
HRESULT CSelection::selectNeighbour(uint32_t code, bool isNext) {
    drop();
    if (entries.size() != 1) return S_FALSE;
    // Going forward, a group is left by its last node, so its members are skipped. Going back, the
    // previous node may be the end or a member of a group, and its outermost group is taken
    // instead. In 1 (2 3) 4, the step back from 4 meets the group's end and yields the group.
    auto step = [&](CStdNode* node) {
        node = isNext ? lastNodeOf(node)->next() : node->previous();
        CStdNode* group = topContainer(node);
        return group ? group : node;
    };
    CStdNode* const from = entries.GetFirst()->item.get();
    const CStdNode* layer = objectOf(from)->place().layer;
    CStdNode* found = step(from);
    while (found && !isSelectable(layer, found))
        found = step(found);
    // The selection is still untouched here, so at the end of the layer the object stays selected.
    if (!found) return S_FALSE;
    const Change change(*this, code);
    removeAll();
    add(found);
    return S_OK;
}

// ---- snapshots ------------------------------------------------------------------------------------------------------

// Refers to nodes, as objects may be deleted and restored while the snapshot exists.
struct tagSELECTIONSNAPSHOT {
    // The holders keep the nodes alive while their objects are deleted, and undo makes them usable
    // again.
    std::vector<Holder<CStdNode>> objects;
};

// Tells whether a kept node can become an entry now. The test for selected also drops duplicates,
// which a snapshot may hold after being taken twice without clearing.
static bool isFree(const CStdNode& node) {
    const CCustomObject& object = *objectOf(&node);
    return isOnPage(&node) && !object.container && !object.selected;
}

// The caller owns the snapshot and gives it back with FreeSnapshot(). On lack of memory, *snapshot
// is null.
HRESULT CSelection::CreateSnapshot(int flag, tagSELECTIONSNAPSHOT** snapshot) {
    if (flag) return E_NOTIMPL;
    if (!snapshot) return E_INVALIDARG;
    *snapshot = new (std::nothrow) tagSELECTIONSNAPSHOT;
    return *snapshot ? S_OK : E_OUTOFMEMORY;
}
HRESULT CSelection::FreeSnapshot(tagSELECTIONSNAPSHOT* snapshot) {
    if (!snapshot) return E_INVALIDARG;
    delete snapshot;
    return S_OK;
}

// Without clear, the entries are appended to those kept before. Only outermost objects are stored,
// not the members of groups.
HRESULT CSelection::TakeSnapshot(tagSELECTIONSNAPSHOT* snapshot, bool clear) {
    if (!snapshot) return E_INVALIDARG;
    if (clear) snapshot->objects.clear();
    drop();
    return exported(
        [&] {
            entries.forEach([&](const Holder<CStdNode>& entry) { snapshot->objects.push_back(entry); });
            return entries.empty() ? S_FALSE : S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CSelection::SelectSnapshot(tagSELECTIONSNAPSHOT* snapshot, bool replace) {
    if (!data) return E_UNEXPECTED;
    if (!snapshot) return E_INVALIDARG;
    const Change change(*this, SelectionCode::selectSnapshot);
    // Must come before the loop, because isFree() refuses objects that are still selected.
    if (replace) removeAll();
    for (const Holder<CStdNode>& node : snapshot->objects) {
        if (!isFree(*node)) continue;
        const tagOBJECTDATA& place = objectOf(node.get())->place();
        // While there are no entries, the page follows the object at hand, so the first one that
        // can be added decides it. Objects on other pages are then passed over.
        if (entries.empty()) page = place.page;
        if (place.page == page.get() && isSelectable(place.layer, node.get())) add(node.get());
    }
    return entries.empty() ? S_FALSE : S_OK;
}

HRESULT CSelection::CombineSnapshots(const tagSELECTIONSNAPSHOT* first, const tagSELECTIONSNAPSHOT* second,
                                     tagSELECTIONSNAPSHOT* result, int operation) {
    // Numbers from 1 to 5 are known operations, but just two of them are carried out; the others
    // give E_NOTIMPL.
    if (operation < 1 || operation > 5) return E_INVALIDARG;
    if (operation != copyFirst && operation != joinBoth) return E_NOTIMPL;
    const bool joins = operation == joinBoth;
    // joinBoth needs two different sources, though result may be one of them. copyFirst ignores
    // second and needs a result other than first.
    if (!first || !result || (joins ? !second || first == second : first == result)) return E_INVALIDARG;
    return exported(
        [&] {
            // Joined in a separate list, so result may be a source, and it keeps its old contents
            // if memory runs out.
            auto objects = first->objects;
            if (joins) objects.insert(objects.end(), second->objects.begin(), second->objects.end());
            result->objects = std::move(objects);
            return S_OK;
        },
        E_OUTOFMEMORY);
}
