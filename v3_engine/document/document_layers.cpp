// The layers of a document. Each operation does the same on every page.
#include <algorithm>

#include "v3_engine/document/change.h"

// Looks at the master page only, since the layers are the same on each page. The pointer leads
// into the layer itself: it shows later changes and must not be used after the layer has been
// removed.
const CV3Layer::Settings* CV3DocData::FindLayer(std::string_view name) const {
    const CV3LayerNode* layer = pages.IsEmpty() ? nullptr : GetMasterPage()->FindLayer(name);
    return layer ? &layer->object->settings : nullptr;
}

// Needs a master page, unlike FindLayer, which copes with a document that has no pages yet.
std::vector<std::string> CV3DocData::GetLayerNames() const {
    std::vector<std::string> names;
    for (const auto& layer : GetMasterPage()->layers)
        names.push_back((*layer)->settings.name);
    return names;
}

// Checks everything before the first page is changed, so a refused layer leaves the pages as they
// were.
LayerResult CV3DocData::insertLayer(const CV3Layer::Settings& layer, const std::string* anchor, bool after,
                                    Notify notify) {
    if (layer.name.empty()) return LayerResult::emptyName;
    if (FindLayer(layer.name)) return LayerResult::nameInUse;
    const CV3Change change(*this);
    for (const auto& page : pages) {
        CV3List<CV3Layer>& layers = (*page)->layers;
        // Each page gets a layer object of its own with a copy of the settings. That's why later
        // changes have to visit all pages.
        const auto added = std::make_shared<CV3Layer>();
        added->settings = layer;
        const CV3LayerNode* beside = anchor ? (*page)->FindLayer(*anchor) : nullptr;
        // Beside an anchor at index 1, `after` gives place 2, otherwise 1, which moves the anchor
        // back. Without an anchor the meaning turns round: `after` gives the start of the list,
        // otherwise the end.
        const size_t place = beside ? layers.IndexOf(*beside) + after : after ? 0 : layers.GetCount();
        layers.Insert(place, std::make_shared<CV3LayerNode>(added));
    }
    tell(notify, &CV3DocumentListener::OnLayerAdded, layer.name);
    return LayerResult::done;
}

LayerResult CV3DocData::AddLayer(const CV3Layer::Settings& layer, bool front, Notify notify) {
    return insertLayer(layer, nullptr, front, notify);
}

LayerResult CV3DocData::InsertLayer(const CV3Layer::Settings& layer, const std::string& anchor, bool after,
                                    Notify notify) {
    // Checked here because insertLayer would quietly put the layer at the end if it didn't find
    // the anchor.
    if (!FindLayer(anchor)) return LayerResult::unknownName;
    const LayerResult result = insertLayer(layer, &anchor, after, notify);
    if (result == LayerResult::done) SetModified(true);
    return result;
}

LayerResult CV3DocData::ModifyLayer(const std::string& name, const CV3Layer::Settings& to, LayerChange change,
                                    Notify notify) {
    // Copies, since the parameters may refer to the layer's own name.
    const std::string old = name, next = change.keepsName ? name : to.name;
    if (!FindLayer(old)) return LayerResult::unknownName;
    if (next.empty()) return LayerResult::emptyName;
    // Keeping the same name is allowed; only the name of another layer is a conflict.
    if (next != old && FindLayer(next)) return LayerResult::nameInUse;
    LayerResult result = LayerResult::done;
    const CV3Change drawing(*this);
    for (const auto& page : pages) {
        CV3LayerNode* layer = (*page)->FindLayer(old);
        if (!layer) continue;
        CV3Layer::Settings& settings = layer->object->settings;
        if (!change.keepsSwitches) {
            // One page with a different visibility is enough for a repaint; later pages don't
            // reset the result.
            if (settings.isVisible != to.isVisible) result = LayerResult::repaint;
            settings = to;
        }
        // Must follow the copy of the settings, which also overwrites the name. With `keepsName`
        // this line puts the old one back.
        settings.name = next;
    }
    selection.ForgetClosedLayers();
    // The current layer is known by its name only, so it has to follow the renaming or it would no
    // longer be found.
    if (settings.layer == old) settings.layer = next;
    if (next != old) tell(notify, &CV3DocumentListener::OnLayerRenamed, old, next);
    tell(notify, &CV3DocumentListener::OnLayerChanged, next, result);
    SetModified(true);
    return result;
}

LayerResult CV3DocData::DeleteLayer(const std::string& name, Notify notify) {
    const std::string deleted = name; // a copy, since the parameter may refer to the layer's own name
    const CV3Layer::Settings* settings = FindLayer(deleted);
    if (!settings) return LayerResult::unknownName;
    if (GetMasterPage()->layers.GetCount() < 2) return LayerResult::onlyLayer;
    // Read now, because `settings` points into a layer that is removed below.
    const LayerResult result = settings->isVisible ? LayerResult::repaint : LayerResult::done;
    if (GetCurrentLayer() == deleted) {
        const CV3LayerNode* layer = GetMasterPage()->FindLayer(deleted);
        // At least two layers exist here, so one of the neighbours does too. The current layer
        // moves on before listeners hear of the deletion, so that it's never one that is about to
        // vanish.
        const CV3LayerNode* neighbour = layer->GetNext() ? layer->GetNext() : layer->GetPrev();
        SetCurrentLayer(neighbour->object->settings.name, notify);
    }
    tell(notify, &CV3DocumentListener::OnLayerDeleting, deleted);
    const CV3Change change(*this);
    // This can't be undone, nor can steps before it.
    ClearUndo();
    // At 0, the removals below leave no undo records. The count is put back afterwards, so that a
    // step the caller has opened stays open.
    const int open = std::exchange(openSteps, 0);
    for (const auto& page : pages) {
        CV3LayerNode* layer = (*page)->FindLayer(deleted);
        if (!layer) continue;
        // A group may have been removed already, together with its members.
        for (const auto& object : layer->object->objects.GetNodes())
            if (object->GetList()) RemoveObject({page, layer->shared_from_this(), object});
        (*page)->layers.Remove(*layer);
    }
    openSteps = open;
    selection.Refresh();
    tell(notify, &CV3DocumentListener::OnLayerDeleted, deleted);
    SetModified(true);
    return result;
}

// Returns false without telling anyone if the layer is current already or doesn't exist. Listeners
// hear the old name before the change and the new one after it.
bool CV3DocData::SetCurrentLayer(const std::string& name, Notify notify) {
    if (name == GetCurrentLayer() || !FindLayer(name)) return false;
    tell(notify, &CV3DocumentListener::OnCurrentLayerChanging, GetCurrentLayer());
    settings.layer = name;
    tell(notify, &CV3DocumentListener::OnCurrentLayerSet, name);
    return true;
}
