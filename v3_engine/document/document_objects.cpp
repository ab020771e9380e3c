// Objects come into a document and leave it.
#include "v3_engine/document/document_data.h"

CV3ObjectNode& CV3DocData::InsertObject(const CV3Place& layer, std::shared_ptr<CV3Object> object, CV3ObjectNode* anchor,
                                        bool after) {
    CV3List<CV3Object>& objects = (*layer.layer)->objects;
    object->SetDocument(this);
    const size_t place = anchor ? objects.IndexOf(*anchor) + after : after ? 0 : objects.GetCount();
    CV3ObjectNode& node = objects.Insert(place, std::make_shared<CV3ObjectNode>(std::move(object)));
    if (IsRecordingUndo()) {
        const CV3Place inserted{layer.page, layer.layer, node.shared_from_this()};
        AddUndoRecord({inserted, [this, inserted] { RemoveObject(inserted); }});
    }
    return node;
}

void CV3DocData::ReplaceObject(const CV3Place& place, std::shared_ptr<CV3Object> with) {
    CV3ObjectNode& node = *place.object;
    with->SetDocument(this);
    with->SetOwner(node->GetOwner());
    with->membership = node->membership;
    std::swap(node.object, with);
    node->Invalidate();
    if (IsRecordingUndo()) AddUndoRecord({place, [this, place, old = with] { ReplaceObject(place, old); }});
}

bool CV3DocData::ConvertToCurves(const CV3Place& place) {
    const auto made = (*place.object)->ConvertToCurves();
    if (made.empty()) return false;
    ReplaceObject(place, made.front());
    CV3ObjectNode* last = place.object.get();
    for (size_t i = 1; i < made.size(); ++i) {
        last = &InsertObject(place, made[i], last, true);
        last->tags = place.object->tags;
        made[i]->OnDocumentLoaded({place.page, place.layer, last->shared_from_this()});
    }
    return true;
}

void CV3DocData::RemoveObject(const CV3Place& place) {
    CV3List<CV3Object>& objects = (*place.layer)->objects;
    CV3ObjectNode& node = *place.object;
    node.tags &= uint16_t(~CV3ObjectNode::selected);
    if (IsRecordingUndo()) {
        CV3ObjectNode* before = node.GetPrev();
        const std::shared_ptr<CV3ObjectNode> previous = before ? before->shared_from_this() : nullptr;
        objects.Remove(node);
        AddUndoRecord({place, [this, place, previous] { putBack(place, previous.get()); }});
        return;
    }
    const std::shared_ptr<CV3ObjectNode> group = node->GetOwner();
    node->ReleaseMembers();
    if (group) {
        (*group)->RemoveMember(node);
        node->SetOwner(nullptr);
        constexpr size_t fewest = 2; // a blend has exactly two, and goes with the first that leaves
        const CV3Place ofGroup = FindPlace(*group);
        if ((*group)->GetMembers().size() < fewest && ofGroup.object) RemoveObject(ofGroup);
    }
    objects.Remove(node);
}

// The way back of a removal; its own way back is to remove the object again.
void CV3DocData::putBack(const CV3Place& place, CV3ObjectNode* previous) {
    CV3List<CV3Object>& objects = (*place.layer)->objects;
    objects.Insert(previous ? objects.IndexOf(*previous) + 1 : 0, place.object);
    if (IsRecordingUndo()) AddUndoRecord({place, [this, place] { RemoveObject(place); }});
}

void CV3DocData::TakeObjects(CV3DocData& from, const CV3PageNode& fromPage, CV3PageNode& page, CV3LayerNode* layer) {
    for (const auto& source : fromPage->layers) {
        if (!layer) AddLayer((*source)->settings, false); // or it is there already
        CV3LayerNode& target = layer ? *layer : *page->FindLayer((*source)->settings.name);
        for (const auto& object : (*source)->objects.GetNodes()) {
            (*source)->objects.Remove(*object);
            (*object)->SetDocument(this);
            target->objects.Append(object);
            const CV3Place place{page.shared_from_this(), target.shared_from_this(), object};
            if (IsRecordingUndo()) AddUndoRecord({place, [this, place] { RemoveObject(place); }});
        }
    }
    from.SetModified(true);
}

CV3Bounds CV3DocData::GetContentBounds(const CV3PageNode& page, CV3Counted counted) const {
    CV3Bounds bounds;
    if (!counted.ownOnly && &page != &GetMasterPage()) bounds = GetContentBounds(GetMasterPage(), counted);
    for (const auto& layer : page->layers) {
        const CV3Layer::Settings& settings = (*layer)->settings;
        const bool isLeftOut = (counted.unlockedOnly && settings.isLocked) ||
                               (counted.printableOnly && !settings.isPrintable) ||
                               (counted.visibleOnly && !settings.isVisible);
        if (isLeftOut) continue;
        for (const auto& object : (*layer)->objects)
            if (!counted.selectedOnly || object->tags & CV3ObjectNode::selected) bounds.AddRect((*object)->GetBounds());
    }
    return bounds;
}
