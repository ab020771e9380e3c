// Adds objects to a document and removes them.
#include "v3_engine/document/change.h"

// With an anchor at index 2 the object goes to 3 if `after` is set, otherwise to 2. Without an
// anchor `after` means the start of the list and its absence the end. The object learns its
// document before it enters the list.
CV3ObjectNode& CV3DocData::InsertObject(const CV3Place& layer, std::shared_ptr<CV3Object> object, CV3ObjectNode* anchor,
                                        bool after) {
    const CV3Change change(*this);
    const CV3List<CV3Object>& objects = (*layer.layer)->objects;
    object->SetDocument(this);
    const CV3Place place{layer.page, layer.layer, std::make_shared<CV3ObjectNode>(std::move(object))};
    putIn(place, anchor ? objects.IndexOf(*anchor) + after : after ? 0 : objects.GetCount());
    return *place.object;
}

// Each of these undoes the other. Changes of groups have undo records of their own.
void CV3DocData::putIn(const CV3Place& place, size_t index) {
    (*place.layer)->objects.Insert(index, place.object);
    // The record holds a copy of the place, so the page, layer and node stay alive as long as it
    // does.
    if (IsRecordingUndo()) AddUndoRecord({place, [this, place] { takeOut(place); }});
}
// The selection lets go of the node while it's still in its list.
void CV3DocData::takeOut(const CV3Place& place) {
    selection.Forget(*place.object);
    CV3List<CV3Object>& objects = (*place.layer)->objects;
    // The index has to be found before the removal, since undo puts the object back at this
    // position.
    const size_t index = objects.IndexOf(*place.object);
    objects.Remove(*place.object);
    if (IsRecordingUndo()) AddUndoRecord({place, [this, place, index] { putIn(place, index); }});
}

// Exchanges the object inside its node and leaves the node where it is. The position in the layer,
// the tags and member lists that hold the node therefore stay valid; the owner and membership have
// to be copied.
void CV3DocData::ReplaceObject(const CV3Place& place, std::shared_ptr<CV3Object> with) {
    CV3ObjectNode& node = *place.object;
    const CV3Change change(*this);
    with->SetDocument(this);
    with->SetOwner(node->GetOwner());
    with->membership = node->membership;
    putInPlace(place, std::move(with));
}

// The old object keeps its reference to the group, which undo needs.
void CV3DocData::putInPlace(const CV3Place& place, std::shared_ptr<CV3Object> object) {
    // After the swap the parameter holds the former object, which the undo record keeps. Calling
    // this again with it swaps the two back.
    std::swap(place.object->object, object);
    (*place.object)->Invalidate();
    if (IsRecordingUndo()) AddUndoRecord({place, [this, place, old = object] { putInPlace(place, old); }});
}

// Returns false and changes nothing if the object yields no curves. Otherwise the first curve
// takes over the node of the original, and the others follow it in the same layer.
bool CV3DocData::ConvertToCurves(const CV3Place& place) {
    const auto made = (*place.object)->ConvertToCurves();
    if (made.empty()) return false;
    const CV3Change change(*this);
    const bool isSelected = place.object->tags & CV3ObjectNode::selected;
    ReplaceObject(place, made.front());
    CV3ObjectNode* last = place.object.get();
    // Each curve is inserted behind the one before it. An original at index 4 that gives three
    // curves ends as 4, 5 and 6 in their order; with a fixed anchor the last two would be
    // reversed.
    for (size_t i = 1; i < made.size(); ++i) {
        last = &InsertObject(place, made[i], last, true);
        const CV3Place inserted{place.page, place.layer, last->shared_from_this()};
        made[i]->OnDocumentLoaded(inserted);
        if (isSelected) selection.Select(inserted);
    }
    return true;
}

// Ties to groups are undone before the object leaves its layer: first its own members are
// released, then it's taken out of the group that owns it.
void CV3DocData::RemoveObject(CV3Place place) {
    const CV3Change change(*this);
    CV3ObjectNode& node = *place.object;
    if (!node->GetMembers().empty()) node->SetMembers({}, &place);
    if (const std::shared_ptr<CV3ObjectNode> group = node->GetOwner()) {
        constexpr size_t fewest = 2; // a blend has exactly two members, so it is removed with the first of them
        const CV3Place ofGroup = FindPlace(*group);
        auto members = (*group)->GetMembers();
        std::erase(members, place.object);
        // A group of three that loses one keeps two and stays; a group of two would keep one, so
        // the group is removed by the same method. If the group has no place on a page, only its
        // member list is changed.
        if (members.size() < fewest && ofGroup.object)
            RemoveObject(ofGroup);
        else
            (*group)->SetMembers(std::move(members), ofGroup.object ? &ofGroup : nullptr);
    }
    takeOut(place);
}

// Moves the nodes themselves instead of copying them. The source's selection and undo records are
// cleared first, as they may refer to nodes that leave it. Undo in this document takes the objects
// out again, but doesn't return them to the source.
void CV3DocData::TakeObjects(CV3DocData& from, const CV3PageNode& fromPage, CV3PageNode& page, CV3LayerNode* layer) {
    const CV3Change change(*this), away(from);
    from.selection.Clear();
    from.ClearUndo();
    for (const auto& source : fromPage->layers) {
        if (!layer) AddLayer((*source)->settings, false); // fails if the layer exists already
        // Without a given layer the target is found by name, and the line above has made sure that
        // it exists. Going by the end of the list each time keeps the objects in their order.
        CV3LayerNode& target = layer ? *layer : *page->FindLayer((*source)->settings.name);
        for (const auto& object : (*source)->objects.GetNodes()) {
            (*source)->objects.Remove(*object);
            (*object)->SetDocument(this);
            putIn({page.shared_from_this(), target.shared_from_this(), object}, target->objects.GetCount());
        }
    }
    from.SetModified(true);
}

CV3Bounds CV3DocData::GetContentBounds(const CV3PageNode& page, CV3Counted counted) const {
    CV3Bounds bounds;
    // The objects of the master page show on the other pages too, so they count unless `ownOnly`
    // is set. The comparison of addresses ends the recursion once the master page itself is asked
    // for.
    if (!counted.ownOnly && &page != &GetMasterPage()) bounds = GetContentBounds(GetMasterPage(), counted);
    for (const auto& layer : page->layers) {
        const CV3Layer::Settings& settings = (*layer)->settings;
        // The conditions add up: a locked layer is left out with `unlockedOnly` even if it's
        // printable and visible.
        const bool isLeftOut = (counted.unlockedOnly && settings.isLocked) ||
                               (counted.printableOnly && !settings.isPrintable) ||
                               (counted.visibleOnly && !settings.isVisible);
        if (isLeftOut) continue;
        for (const auto& object : (*layer)->objects)
            if (!counted.selectedOnly || object->tags & CV3ObjectNode::selected) bounds.AddRect((*object)->GetBounds());
    }
    return bounds;
}
