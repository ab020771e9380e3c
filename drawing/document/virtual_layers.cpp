/*
 * Manages the layers of a document, which are stored once per page under the same index, with the
 * master page as the reference for count and properties. Operations that change layers check their
 * arguments, change the pages under a DatabaseLock, mark the document as modified and notify
 * listeners. Adding, deleting and moving also go through undo steps. Negative indices stand for
 * special layers and are handed to the special member. Indices shift when layers come and go, so
 * AddLayer, RemoveLayer and RestoreLayer also adjust the active layer in the settings.
 */
#include "drawing/document/virtual_layers.h"

#include <algorithm>
#include <cstring>

#include "KVect5Res_documents_ids.h"
#include "drawing/document/document.h"
#include "drawing/document/transport_record.h"
#include "drawing/services/host.h"
#include "platform/base/exported.h"
#include "platform/objects/component.h"

namespace {
// Layer indices below 0 denote special layers; this is the lowest one accepted.
constexpr int lowestLayer = IVnxVirtualLayers::documentGeometry;

// Relies on the ids from name to locked being consecutive; userValue lies outside that range.
bool isLayerProperty(int id) {
    return (id >= IVnxVirtualLayers::name && id <= IVnxVirtualLayers::locked) || id == IVnxVirtualLayers::userValue;
}
bool areLayerProperties(const int* ids, int count) {
    return count >= 0 && (count == 0 || (ids && std::all_of(ids, ids + count, isLayerProperty)));
}

// Treats every other id as locked, so callers must have handled name and userValue and refused
// unknown ids before.
uint32_t flagOf(int id) {
    return id == IVnxVirtualLayers::visible     ? CLayerData::visible
           : id == IVnxVirtualLayers::printable ? CLayerData::printable
                                                : CLayerData::locked;
}

intptr_t getProperty(const CLayerData& layer, int id) {
    // The value is a pointer to text, which may belong to the layer itself, so it must not be used
    // after the layer is renamed or deleted.
    if (id == IVnxVirtualLayers::name) return reinterpret_cast<intptr_t>(displayName(layer.name));
    if (id == IVnxVirtualLayers::userValue) return layer.userValue;
    return (layer.flags & flagOf(id)) != 0;
}
void setProperty(CLayerData& layer, int id, intptr_t value) {
    if (id == IVnxVirtualLayers::name) {
        const char* text = reinterpret_cast<const char*>(value);
        // The text is copied, so the caller's buffer is needed only during the call; null gives an
        // empty name.
        layer.name = std::string(text ? text : "");
    } else if (id == IVnxVirtualLayers::userValue) {
        layer.userValue = int32_t(value);
    } else {
        layer.flags = value ? layer.flags | flagOf(id) : layer.flags & ~flagOf(id);
    }
}

// Visits the master page first and then the pages that follow it; without pages it does nothing.
template <typename Action>
void forPages(CKWDoc& data, Action action) {
    for (CStdNode* page = data.GetMasterPage(); page; page = page->next())
        action(*pageOf(page));
}

void moveBehind(CPageData& page, int layer, int behind) {
    CStdNode* moved = page.layer(layer);
    // Both nodes are looked up before anything is detached, because detaching shifts the indices
    // behind the layer. If there is no layer to go behind, place is null and the layer goes to the
    // front.
    CStdNode* place = page.layer(behind);
    if (!moved || moved == place) return;
    page.layers()->Detach(moved);
    page.layers()->Attach(moved, place);
}

// Other undo steps refer to layers by their index, so moving a layer must be recorded too.
class CUndoMoveLayer final : public Component<IVnxUndoRecord> {
public:
    // Both values are final indices, as MoveLayer computes them, not the layer to go behind.
    CUndoMoveLayer(int from, int to)
        : from(from)
        , to(to) {}
    HRESULT Undo(RECT*, IUnknown* document) override { return move(document, to, from); }
    HRESULT Redo(RECT*, IUnknown* document) override { return move(document, from, to); }

private:
    static HRESULT move(IUnknown* component, int layer, int place) {
        Holder<IVnxVirtualLayers> layers;
        if (const auto document = Holder<IVnxDocument>::query(component)) document->GetVirtualLayers(layers.out());
        // Converts a final index back into the layer to go behind. Moving 3 to 1 goes behind 0;
        // its undo moves 1 to 3 and goes behind 3, since taking the layer out shifts the later
        // ones down by one.
        return layers ? layers->MoveLayer(layer, place > layer ? place : place - 1) : E_FAIL;
    }
    const int from, to;
};
} // namespace

// Gives the text to show for a special internal name and the name itself for others. The result
// may point into the argument, which must therefore outlive it.
const char* displayName(const std::string& layerName) {
    const char* text = nullptr;
    return GetSpecialNameText(layerName.c_str(), &text) == S_OK ? text : layerName.c_str();
}

void SetAllLayersValue(IVnxVirtualLayers& layers, int value) {
    // Stays -1 if the range can't be read, so the loop doesn't run. Special layers are left out.
    int highest = -1;
    layers.GetLayerRange(nullptr, &highest);
    for (int layer = 0; layer <= highest; ++layer) {
        const int id = IVnxVirtualLayers::userValue;
        intptr_t wide = value;
        layers.AccessLayerProperties(true, layer, &id, &wide, 1);
    }
}

bool IsLayerEmpty(CServer& pages, int page, int layer) {
    // A negative page must be caught before the conversion to unsigned, which would make it a huge
    // index. A missing page or layer counts as not empty.
    const CPageData* data = page < 0 ? nullptr : pageOf(pages.GetNode(uint32_t(page)));
    const CLayerData* found = data ? layerOf(data->layer(layer)) : nullptr;
    return found && found->objects()->GetCount() == 0;
}

CVirtualLayers::CVirtualLayers(CDocUnknown& document)
    : DocumentMember(document)
    , special(document)
    , document(document) {}

template <typename Record>
void CVirtualLayers::notify(uint32_t code, Record&& record) {
    // Notifications are dropped while suspended, not queued; SuspendNotifications sends a single
    // settingsChange at the end instead.
    if (suspensions == 0) document.notify(code, record);
}

// Looks only at the master page, which represents the others. The document must have its data, so
// public methods test data() first.
CLayerData* CVirtualLayers::layer(int index) const {
    const CPageData* page = pageOf(document.data()->GetMasterPage());
    return page ? layerOf(page->layer(index)) : nullptr;
}
int CVirtualLayers::layerCount() const {
    const CPageData* page = pageOf(document.data()->GetMasterPage());
    return page ? int(page->layers()->GetCount()) : 0;
}

HRESULT CVirtualLayers::AddLayer(int behind, int* index, const int* ids, intptr_t* values, int count) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data()) return E_UNEXPECTED;
            if (!areLayerProperties(ids, count) || (count > 0 && !values)) return E_INVALIDARG;
            if (!document.data()->GetMasterPage()) return E_FAIL; // there are no pages yet
            // Behind layer 2 the new index is 3. If there is no layer at that index, as with -1,
            // the new layer goes to the front.
            const int added = layer(behind) ? behind + 1 : 0;
            {
                const DatabaseLock lock(*document.views());
                // One number is shared by the copies of the layer on all pages.
                const uint32_t number = document.data()->newLayerNumber();
                forPages(*document.data(), [&](CPageData& page) {
                    layerOf(document.data()->AddLayer(page, page.layer(behind)))->number = number;
                });
                // This takes a second, nested lock, which isn't sent to the views again. Listeners
                // receive layerPreChange and layerChange for the new layer before layerPostAdd.
                if (count > 0) AccessLayerProperties(true, added, ids, values, count);
            }
            if (index) *index = added;
            document.markModified();
            notify(CoreNotify::layerPostAdd, CoreNotify::OneLayer(added));
            // Keeps the same layer active: with layer 2 active, adding one at 1 moves the active
            // index to 3.
            if (document.settings.activeLayer >= added) ++document.settings.activeLayer;
            const UndoStep step(&document, KVect5Res_ids::AddLayerStep);
            KmfUndoRecord_AddDelLayer(&document, added, true);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CVirtualLayers::AddBaseLayer() {
    const int ids[] = {name, visible, printable, locked};
    // The internal name is stored as it is, and displayName() looks up a text for it whenever the
    // name is read.
    intptr_t values[] = {reinterpret_cast<intptr_t>("@#!BASE_LAYER"), true, true, false};
    const HRESULT result = AddLayer(0, nullptr, ids, values, 4);
    // In a document without layers the new one gets index 0, which shifts an active index of 0 to
    // 1, where there is no layer; this sets it back.
    return FAILED(result) ? result : SetActiveLayer(0);
}

HRESULT CVirtualLayers::AddLayerFromRecord(int behind, int* index, const tagVNXTRANSPORTHEADER* record) {
    return AddLayerFromRecord(behind, index, record, {});
}
// Returns the layer whose displayed name matches the record, or adds one. Indices in taken are
// passed over, so a caller can keep records with equal names from ending up in the same layer. A
// layer that is found keeps its own flags.
HRESULT CVirtualLayers::AddLayerFromRecord(int behind, int* index, const tagVNXTRANSPORTHEADER* record,
                                           const std::unordered_set<int>& taken) {
    return exported(
        [&]() -> HRESULT {
            constexpr uint32_t body = sizeof(tagVNXTRANSPORTHEADER);
            uint32_t flags = 0, nameOffset = 0;
            if (!document.data()) return E_UNEXPECTED;
            if (!record || !readRecord(*record, body, flags) || !readRecord(*record, body + 4, nameOffset))
                return E_INVALIDARG;
            // The offset counts from the end of the header. The sum is 64 bits wide because a
            // large offset would wrap around in 32 bits and pass the check.
            const uint64_t start = uint64_t(body) + nameOffset;
            if (start >= record->size) return E_INVALIDARG;
            const char* text = reinterpret_cast<const char*>(record) + start;
            const size_t room = record->size - start, length = strnlen(text, room);
            // No terminating zero was found within the record, so the name would run past its end.
            if (length == room) return E_INVALIDARG;
            const std::string name(text, length);

            const CPageData* master = pageOf(document.data()->GetMasterPage());
            int number = 0;
            for (CStdNode* node = master ? master->layers()->GetFirst() : nullptr; node; node = node->next()) {
                // Comparing displayed names lets an internal name match its translated text.
                if (!taken.contains(number) && std::strcmp(displayName(layerOf(node)->name), displayName(name)) == 0) {
                    if (index) *index = number;
                    return S_OK;
                }
                ++number;
            }
            const int ids[] = {IVnxVirtualLayers::name, visible, printable, locked, userValue};
            // The pointer refers to the local name, which lives until AddLayer has returned and
            // the text has been copied.
            intptr_t values[] = {reinterpret_cast<intptr_t>(name.c_str()), (flags & CLayerData::visible) != 0,
                                 (flags & CLayerData::printable) != 0, (flags & CLayerData::locked) != 0, -1};
            return AddLayer(behind, index, ids, values, 5);
        },
        E_OUTOFMEMORY);
}

HRESULT CVirtualLayers::DeleteLayer(int index) {
    if (!document.data()) return E_UNEXPECTED;
    if (!layer(index)) return E_INVALIDARG;
    const UndoStep step(&document, KVect5Res_ids::DeleteLayerStep);
    // While undo is tracking, the deletion is left to the undo record, which needs the removed
    // layer for a later undo. Otherwise the layer is removed and freed at once.
    if (KmfUndoIsTracking(&document)) return KmfUndoRecord_AddDelLayer(&document, index, false);
    LayerRemoval* removal = nullptr;
    const HRESULT result = RemoveLayer(index, &removal);
    return FAILED(result) ? result : FreeLayerRecord(removal);
}

HRESULT CVirtualLayers::MoveLayer(int index, int behind) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data()) return E_UNEXPECTED;
            if (index < 0 || index == behind || !layer(index)) return E_INVALIDARG;
            // The layer is already in place, either directly behind the given one or at the front,
            // so nothing is changed or recorded.
            if (index == behind + 1 || (index == 0 && !layer(behind))) return S_FALSE;
            // Computes the final index. Moving 3 behind 0 gives 1, but moving 0 behind 2 gives 2,
            // because the layers after the old place move down by one.
            const int place = !layer(behind) ? 0 : behind < index ? behind + 1 : behind;
            notify(CoreNotify::layerPreMove, CoreNotify::TwoLayers(index, place));
            {
                // The block ends the lock before layerPostMove is sent, so the views may read the
                // document again when listeners hear of the move.
                const DatabaseLock lock(*document.views());
                forPages(*document.data(), [&](CPageData& page) { moveBehind(page, index, behind); });
            }
            document.markModified();
            notify(CoreNotify::layerPostMove, CoreNotify::TwoLayers(index, place));
            if (document.undo) {
                const UndoStep step(&document, KVect5Res_ids::MoveLayerStep);
                if (document.undo->IsTracking())
                    document.undo->AddRecord(Holder<CUndoMoveLayer>::take(new CUndoMoveLayer(index, place)).get());
            }
            return S_OK;
        },
        E_OUTOFMEMORY);
}

bool CVirtualLayers::isOpen(int index) const {
    const CLayerData* found = layer(index);
    return found && found->has(CLayerData::visible) && !found->has(CLayerData::locked);
}
// Prefers the active layer, then the highest one that is visible and unlocked, and otherwise adds
// a new layer on top. With layers 0 to 2, where 0 is active but locked and 2 is hidden, the result
// is 1.
int CVirtualLayers::layerForNewObjects() {
    const int active = document.settings.activeLayer;
    if (isOpen(active)) return active;
    const int highest = layerCount() - 1;
    for (int layer = highest; layer >= 0; --layer)
        if (isOpen(layer)) return layer;
    // If adding fails, the index isn't written and the active layer is returned after all.
    int added = active;
    const std::string title = libraryText(KVect5Res_ids::LayerOfNewObjects);
    const int ids[] = {name, visible, printable, locked};
    intptr_t values[] = {reinterpret_cast<intptr_t>(title.c_str()), true, true, false};
    AddLayer(highest, &added, ids, values, 4);
    return added;
}

HRESULT CVirtualLayers::GetLayerRange(int* lowest, int* highest) {
    if (!document.data()) return E_UNEXPECTED;
    if (lowest) *lowest = lowestLayer;
    // This is -1 if there are no layers.
    if (highest) *highest = layerCount() - 1;
    return S_OK;
}

HRESULT CVirtualLayers::IsPropertySupported(int index, int id, int* settable) {
    // Cleared first so that it is also defined when an error is returned.
    if (settable) *settable = false;
    if (!document.data()) return E_UNEXPECTED;
    if (index < lowestLayer) return E_INVALIDARG;
    bool canBeSet = id >= IVnxVirtualLayers::name && id <= locked;
    const bool supported = index >= 0 ? canBeSet : SpecialLayers::supports(index, id, &canBeSet);
    if (settable) *settable = canBeSet;
    return supported ? S_OK : S_FALSE;
}

// Stops at the first unknown id; values before it have already been written.
HRESULT CVirtualLayers::readProperties(int index, const int* ids, intptr_t* values, int count) const {
    if (index < 0) return special.get(index, ids, values, count);
    const CLayerData* found = layer(index);
    if (!found) return E_INVALIDARG;
    for (int i = 0; i < count; ++i) {
        if (!isLayerProperty(ids[i])) return E_INVALIDARG;
        values[i] = getProperty(*found, ids[i]);
    }
    return S_OK;
}

HRESULT CVirtualLayers::writeProperties(int index, const int* ids, const intptr_t* values, int count) {
    if (index >= 0 && !layer(index)) return E_INVALIDARG;
    const std::vector<int> changed(ids, ids + count);
    // A copy, because setLayer replaces names in it by their translated form. The layerPreChange
    // notification carries the values as given, layerChange the translated ones, and the caller's
    // array stays untouched.
    std::vector<intptr_t> given(values, values + count);
    CoreNotify::LayerChange change;
    change.layer = index;
    change.ids = changed.data();
    change.values = given.data();
    change.count = count;
    notify(CoreNotify::layerPreChange, change);
    const HRESULT result =
        index < 0 ? special.set(index, ids, values, count) : setLayer(index, changed.data(), given.data(), count);
    // Sent even if the change failed, so that each layerPreChange has its counterpart.
    notify(CoreNotify::layerChange, change);
    return result;
}

HRESULT CVirtualLayers::AccessLayerProperties(bool set, int index, const int* ids, intptr_t* values, int count) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data()) return E_UNEXPECTED;
            // The arrays may be null only if the count is 0.
            if (index < lowestLayer || count < 0 || (count > 0 && (!ids || !values))) return E_INVALIDARG;
            return set ? writeProperties(index, ids, values, count) : readProperties(index, ids, values, count);
        },
        E_OUTOFMEMORY);
}

// In `values` names are replaced by their translated form, for the notification.
HRESULT CVirtualLayers::setLayer(int index, const int* ids, intptr_t* values, int count) {
    const DatabaseLock lock(*document.views());
    for (int i = 0; i < count; ++i) {
        // An unknown id ends the loop, but the properties before it stay changed on all pages.
        if (!isLayerProperty(ids[i])) return E_INVALIDARG;
        forPages(*document.data(), [&](CPageData& page) {
            if (CLayerData* same = layerOf(page.layer(index))) setProperty(*same, ids[i], values[i]);
        });
        // Read back after the change, so the pointer refers to the text now stored in the layer,
        // not to the caller's buffer.
        if (ids[i] == IVnxVirtualLayers::name) values[i] = getProperty(*layer(index), ids[i]);
        if (ids[i] != IVnxVirtualLayers::userValue) document.markModified(); // userValue isn't saved
    }
    return S_OK;
}

HRESULT CVirtualLayers::AccessLayerPropertiesBatch(bool set, const LayerProperties* entries, int count) {
    if (count < 0 || (count > 0 && !entries)) return E_INVALIDARG;
    HRESULT result = S_OK;
    // Stops at the first failure without taking back the entries already applied.
    for (int i = 0; i < count && SUCCEEDED(result); ++i)
        result = AccessLayerProperties(set, entries[i].layer, entries[i].ids, entries[i].values, entries[i].count);
    return result;
}

HRESULT CVirtualLayers::SetActiveLayer(int index) {
    if (!document.data()) return E_UNEXPECTED;
    if (!document.data()->GetMasterPage()) return E_FAIL;
    if (!layer(index)) return E_INVALIDARG;
    const int old = std::exchange(document.settings.activeLayer, index);
    // The new index comes first, then the old one. Choosing the layer that is already active sends
    // nothing.
    if (old != index) notify(CoreNotify::activeLayerChange, CoreNotify::TwoLayers(index, old));
    return S_OK;
}
HRESULT CVirtualLayers::GetActiveLayer(int* index) {
    if (!index) return E_INVALIDARG;
    *index = document.settings.activeLayer;
    return S_OK;
}

HRESULT CVirtualLayers::GetSettings(tagVNXDOCSETTINGS* settings) {
    // The caller must fill in the size before the call, even though the structure is only written
    // to.
    if (!settings || settings->size != sizeof *settings) return E_INVALIDARG;
    *settings = document.settings;
    return S_OK;
}
HRESULT CVirtualLayers::SetSettings(const tagVNXDOCSETTINGS* settings) {
    if (!settings || settings->size != sizeof *settings) return E_INVALIDARG;
    special.replace(*settings);
    if (suspensions == 0) document.notify(CoreNotify::settingsChange);
    return S_OK;
}

// Takes the layer off every page and hands the pieces to the caller, who owns them and must pass
// them to either RestoreLayer or FreeLayerRecord.
HRESULT CVirtualLayers::RemoveLayer(int index, LayerRemoval** removal) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data()) return E_UNEXPECTED;
            if (!removal || !layer(index)) return E_INVALIDARG;
            auto removed = std::make_unique<LayerRemoval>(index);
            // Reserves a place for each page beforehand, so the list needn't grow while layers are
            // being taken out.
            removed->layers.reserve(document.data()->GetPageServer()->GetCount());
            notify(CoreNotify::layerPreDelete, CoreNotify::OneLayer(index));
            {
                const DatabaseLock lock(*document.views());
                for (CStdNode* page = document.data()->GetMasterPage(); page; page = page->next())
                    if (CStdNode* node = pageOf(page)->layer(index))
                        removed->layers.push_back(RemovedNode::take(node, page));
            }
            document.markModified();
            notify(CoreNotify::layerPostDelete, CoreNotify::OneLayer(index));
            const int active = document.settings.activeLayer;
            // If the active layer was removed, the one below it becomes active, or the new layer
            // 0. If a lower one was removed, only the index shifts: with layer 3 active, removing
            // 1 makes it 2, and no notification is sent because the layer is the same.
            if (index == active)
                SetActiveLayer(std::max(active - 1, 0));
            else if (index < active)
                --document.settings.activeLayer;
            *removal = removed.release();
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CVirtualLayers::RestoreLayer(LayerRemoval* removal) {
    return exported(
        [&]() -> HRESULT {
            if (!removal) return E_INVALIDARG;
            // Takes ownership at once, so the removal is freed even if restoring fails; the caller
            // must not use or free it afterwards.
            const std::unique_ptr<LayerRemoval> owned(removal);
            CPageData& master = *pageOf(document.data()->GetMasterPage());
            {
                const DatabaseLock lock(*document.views());
                for (const RemovedNode& layer : removal->layers)
                    layer.restore();
                // Pages or layers may have been added or deleted meanwhile.
                forPages(*document.data(), [&](CPageData& page) { document.data()->MatchLayers(page, master); });
            }
            document.markModified();
            // The index is looked up anew because layers may have come or gone since the removal.
            // The first entry is the master page's copy, as RemoveLayer starts with that page.
            const int index = int(master.layers()->GetAbsIndex(removal->layers.front().node.get()));
            notify(CoreNotify::layerPostAdd, CoreNotify::OneLayer(index));
            if (document.settings.activeLayer >= index) ++document.settings.activeLayer;
            return S_OK;
        },
        E_OUTOFMEMORY);
}

// For a removal that won't be restored; after RestoreLayer there is nothing left to free.
HRESULT CVirtualLayers::FreeLayerRecord(LayerRemoval* removal) {
    if (!removal) return E_INVALIDARG;
    delete removal;
    return S_OK;
}

// Calls may be nested. Only the last resume sends settingsChange, which stands for whatever was
// dropped meanwhile, and a resume without a suspend is ignored.
HRESULT CVirtualLayers::SuspendNotifications(bool suspend) {
    if (suspend)
        ++suspensions;
    else if (suspensions > 0 && --suspensions == 0)
        document.notify(CoreNotify::settingsChange);
    return S_OK;
}
