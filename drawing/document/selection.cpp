// The objects of one page that the user works on. Each entry is an object that lies in no group; what lies in a group
// is selected with it.
#include <algorithm>
#include <utility>

#include "drawing/document/document_data.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/notifications.h"
#include "drawing/services/class_table.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/tool_events.h"
#include "platform/base/guarded_list.h"
#include "platform/objects/component.h"

namespace {
// The code of a change ends up in info.lastChange, which callers read through GetInfo(), so the
// numbers have to stay as they are.
enum ChangeCode {
    selectedAll = 2,
    deselectedAll = 3,
    selectedObject = 4,
    deselectedObject = 5,
    selectedLayer = 9,
    deselectedLayer = 10,
    batchEnded = 41,
    layerLeft = 44,
    objectsDeleted = 45,
    objectsChanged = 46,
};

using Entries = CFlagList<Holder<CStdNode>>;

// Each entry holds a node, and the `selected` pointer of its object leads back to the entry, so
// testing and removing need no search; add() and remove() keep the two in step. Public methods
// change the list inside a Change, which sends the events before and after. Numbers about the
// selection aren't updated along the way: changes only set isStale, and GetInfo() counts again
// when asked.
class CSelection final : public Component<IVnxSelection> {
public:
    // Without a document it lets go of the one that it has.
    HRESULT Init(IVnxDocument* owner) override {
        // Runs while the old document is still set and sends no events.
        removeIf([](const CStdNode&) { return true; });
        document = owner;
        data = owner ? KmfGetKWDocFromIUnknownNR(owner) : nullptr;
        return !owner ? E_INVALIDARG : data ? S_OK : E_FAIL;
    }

    HRESULT SelectAll(int number) override {
        if (!data) return E_UNEXPECTED;
        CStdNode* node = data->GetPage(number);
        if (!node) return E_INVALIDARG;
        // Created before the old entries go, so the first event still reports the previous state.
        // The same order is used in the other methods.
        const Change change(*this, selectedAll);
        removeIf([](const CStdNode&) { return true; });
        page = node;
        for (CStdNode* layer = pageOf(node)->layers()->GetFirst(); layer; layer = layer->next())
            addLayer(layer);
        return entries.empty() ? S_FALSE : S_OK;
    }
    HRESULT DeselectAll() override {
        if (!data) return E_UNEXPECTED;
        return removeAll(deselectedAll, [](const CStdNode&) { return true; });
    }

    HRESULT SelectObject(const tagOBJECTDATA* object) override {
        if (!data) return E_UNEXPECTED;
        // All entries must be on one page. The list is tested rather than `page`, because
        // DeselectObject() can remove the last entry without resetting the pointer.
        if (!object || !object->complete() || (!entries.empty() && object->page != page.get())) return E_INVALIDARG;
        // A member of a group can't be an entry of its own. Locked objects fail here, whereas
        // those already selected or on a locked or hidden layer give S_FALSE below.
        if (object->object->container || (object->object->locked && !takesProtected)) return E_FAIL;
        if (object->object->selected || !isSelectable(object->layer, object->node)) return S_FALSE;
        const Change change(*this, selectedObject);
        page = object->page;
        add(object->node);
        return S_OK;
    }
    HRESULT DeselectObject(const tagOBJECTDATA* object) override {
        if (!object || !object->object) return E_INVALIDARG;
        if (!object->object->selected) return S_FALSE;
        const Change change(*this, deselectedObject);
        // `selected` is the list node that add() stored, so the entry is removed directly.
        remove(static_cast<Entries::Node*>(object->object->selected));
        return S_OK;
    }

    HRESULT SelectLayer(int number, int layer, bool extend) override {
        if (!data) return E_UNEXPECTED;
        CStdNode* pageNode = data->GetPage(number);
        // -1 stands for the active layer. If it can't be resolved, layer() returns null for the
        // negative index and the call ends with E_INVALIDARG.
        CStdNode* layerNode = pageNode ? pageOf(pageNode)->layer(resolve(layer)) : nullptr;
        if (!layerNode) return E_INVALIDARG;
        const Change change(*this, selectedLayer);
        // Even with `extend`, entries of another page are dropped, since a selection can't span
        // pages.
        if (!extend || page.get() != pageNode) removeIf([](const CStdNode&) { return true; });
        page = pageNode;
        addLayer(layerNode);
        return entries.empty() ? S_FALSE : S_OK;
    }
    HRESULT DeselectLayer(int number, int layer) override {
        if (!data) return E_UNEXPECTED;
        if (entries.empty()) return S_FALSE;
        return data->GetPage(number) == page.get() ? leaveLayer(resolve(layer), deselectedLayer) : S_OK;
    }

    HRESULT IsSelected(const tagOBJECTDATA* object) override {
        if (!object || !object->complete()) return E_INVALIDARG;
        return isSelected(object->node) ? S_OK : S_FALSE;
    }
    HRESULT GetInfo(const tagSELECTIONINFO** out) override {
        if (!data) return E_UNEXPECTED;
        // Counting is put off until someone asks, so a long series of changes costs one count. The
        // caller gets the address of the member, whose contents a later call may replace.
        if (std::exchange(isStale, false)) count();
        if (out) *out = &info;
        return entries.empty() ? S_FALSE : S_OK;
    }

    // The codes come in pairs that raise and lower a counter, so nested uses work as long as they
    // are balanced.
    HRESULT Control(int code) override {
        switch (code) {
        case ready: --busyCount; break;
        case busy: ++busyCount; break;
        case beginChanges: begin(); break;
        case endChanges: end(batchEnded); break;
        case followObjects: --ignoring; break;
        case ignoreObjects: ++ignoring; break;
        case selectProtected: ++takesProtected; break;
        case respectProtection:
            // The counter is already zero when the condition runs, so isSelectable() applies all
            // its tests again and exactly the entries that are now protected are dropped.
            if (--takesProtected == 0)
                removeAll(deselectedObject,
                          [&](const CStdNode& node) { return !isSelectable(objectOf(&node)->place().layer, &node); });
            break;
        default: return E_INVALIDARG;
        }
        isStale = true;
        return S_OK;
    }

    HRESULT OnDocumentEvent(uint32_t code, const void* record) override;

private:
    ~CSelection() override {
        // The objects can live on, so their pointers to the entries must be cleared. No events are
        // sent.
        entries.forEach([](const Holder<CStdNode>& node) { objectOf(node.get())->selected = nullptr; });
    }

    // ---- telling of changes: only the outermost one ----
    void begin() {
        if (nesting++ == 0) tell(CoreNotify::selectionPreChange);
    }
    // Inner changes end first, so the code of the outermost one remains: deleting objects calls
    // DeselectObject(), which leaves 5, and then the outer change sets 45. An end without a begin
    // sends nothing and can't make the counter negative.
    void end(uint32_t code) {
        info.lastChange = code;
        isStale = true;
        if (nesting > 0 && --nesting == 0) tell(CoreNotify::selectionPostChange);
    }
    void tell(uint32_t code) {
        CoreNotify::Selection record(this, !entries.empty());
        KmfToolSendEvent(Holder<IVnxToolHost>::query(document).get(), nullptr, code, &record);
    }
    // Ties the two events to a scope, so that each return path ends the change. A return value is
    // computed before the destructor sends the second event.
    struct Change {
        Change(CSelection& selection, ChangeCode code)
            : selection(selection)
            , code(code) {
            selection.begin();
        }
        ~Change() { selection.end(code); }
        CSelection& selection;
        const ChangeCode code;
    };

    // ---- entries ----
    int resolve(int layer) const {
        Holder<IVnxVirtualLayers> layers;
        if (layer == -1 && SUCCEEDED(document->GetVirtualLayers(layers.out()))) layers->GetActiveLayer(&layer);
        return layer;
    }
    bool isSelectable(const CStdNode* layer, const CStdNode* node) const {
        // Flags of 0 drop the three conditions while protected objects are accepted.
        return IsNodeSelectable(takesProtected ? 0 : notOnLockedLayers | notOnHiddenLayers | notLocked, layer, node);
    }
    void add(CStdNode* node) { objectOf(node)->selected = entries.append(node); }
    void addLayer(CStdNode* layer) {
        // Members of a group have a container and are skipped; the group's first node stands for
        // them. Objects that are already selected are skipped too, so extending by a layer adds no
        // duplicates.
        for (CStdNode* node = layerOf(layer)->objects()->GetFirst(); node; node = node->next())
            if (!objectOf(node)->container && !objectOf(node)->selected && isSelectable(layer, node)) add(node);
    }
    void remove(Entries::Node* entry) {
        objectOf(entry->item.get())->selected = nullptr;
        entries.remove(entry);
    }
    template <typename Condition>
    void removeIf(Condition condition) {
        // The loop asks for the successor of an entry that it may just have removed, so this guard
        // has to live until the loop ends.
        const Entries::Walk walk(entries);
        for (Entries::Node* entry = entries.GetFirst(); entry; entry = entries.GetNext(entry))
            if (condition(*entry->item)) remove(entry);
        if (entries.empty()) page.reset();
    }
    template <typename Condition>
    HRESULT removeAll(ChangeCode code, Condition condition) {
        // Looks for a first match before starting a change, so that no events are sent when
        // nothing would be removed.
        const Entries::Node* entry = entries.GetFirst();
        while (entry && !condition(*entry->item))
            entry = entries.GetNext(entry);
        if (!entry) return S_FALSE;
        const Change change(*this, code);
        removeIf(condition);
        return S_OK;
    }
    HRESULT leaveLayer(int index, ChangeCode code) {
        const CStdNode* layer = page ? pageOf(page.get())->layer(index) : nullptr;
        return layer ? removeAll(code, [&](auto& node) { return objectOf(&node)->place().layer == layer; }) : E_FAIL;
    }

    void count();
    void count(const CStdNode* node);

    IVnxDocument* document = nullptr; // it owns the selection
    CKWDoc* data = nullptr;
    Holder<CStdNode> page; // null while nothing is selected
    Entries entries;       // in the order in which they were selected
    tagSELECTIONINFO info;
    bool isStale = true; // the info
    int nesting = 0;
    // Starts at 1, so the info reports busy until the first `ready`.
    int busyCount = 1;
    // While above zero, changed or moved objects cause no events.
    int ignoring = 0;
    int takesProtected = 0;
};

void CSelection::count() {
    // What has gone, or into a group, isn't an entry any more.
    removeIf([](const CStdNode& node) { return !node.isAttached() || objectOf(&node)->container; });
    // These two survive the reset. The serial rises with each count, so a caller can tell whether
    // the info was counted anew.
    const uint32_t serial = info.serial + 1, lastChange = info.lastChange;
    info = {};
    info.serial = serial;
    info.lastChange = lastChange;
    info.busy = busyCount != 0;
    info.pageNode = page.get();
    if (page) info.page = int(data->GetPageNum(page.get()));
    entries.forEach([&](const Holder<CStdNode>& entry) {
        // Covers a group from its first node to its last; the test follows the counting so that
        // the last node is included.
        for (const CStdNode *node = entry.get(), *last = lastNodeOf(entry.get()); node; node = node->next()) {
            count(node);
            if (node == last) break;
        }
    });
    // Leaves one for each top object or group. A group with 2 simple members and an inner group of
    // 3 has 9 nodes, counting both ends of each group: 9 - 2 * 1 - 1 - 5 = 1.
    info.objects = info.entries - 2 * info.innerGroups - info.groups - info.simpleMembers;
    POINT corners[4];
    // A group has more than one node, so only a single plain object can supply a frame.
    IVnxDrawObject* only = info.entries == 1 ? objectOf(entries.GetFirst()->item.get())->implementation() : nullptr;
    if (!only || only->GetFrame(corners) != S_OK) return;
    info.hasFrame = true;
    info.frame = {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
}

void CSelection::count(const CStdNode* node) {
    const CCustomObject& object = *objectOf(node);
    const int layer = int(pageOf(page.get())->layers()->GetAbsIndex(object.place().layer));
    // Nothing is compared for the first node, which is why `entries` is raised only afterwards.
    // Once layers differ the flag stays set: layers 2, 2, 3, 2 end with -1.
    info.mixedLayers |= info.entries > 0 && layer != info.layer;
    info.layer = info.mixedLayers ? -1 : layer;
    ++info.entries;
    ++info.ofKind[object.kind()];
    if (object.container) {
        ++info.membersOfKind[object.kind()];
        // The closing node of a group counts as an entry and by kind, but not as a member; the
        // formula for `objects` relies on this.
        if (object.isContainerEnd()) return;
        ++(object.isContainer() ? info.innerGroups : info.simpleMembers);
        info.groupMembers += isMemberOfTopContainer(node);
        return;
    }
    // Members have returned above, so only top objects and groups widen the two rectangles.
    object.GetBounds(&info.bounds, CCustomObject::own | CCustomObject::unite);
    object.GetBounds(&info.visualBounds, CCustomObject::withPen | CCustomObject::unite);
    info.groups += object.isContainer();
}

HRESULT CSelection::OnDocumentEvent(uint32_t code, const void* record) {
    if (entries.empty()) return S_FALSE;
    isStale = true;
    switch (code) {
    case CoreNotify::layerChange: {
        const auto& change = *static_cast<const CoreNotify::LayerChange*>(record);
        auto isProtected = [&](int i) {
            return (change.ids[i] == IVnxVirtualLayers::visible && !change.values[i]) ||
                   (change.ids[i] == IVnxVirtualLayers::locked && change.values[i]);
        };
        // Negative layers are special ones that hold no objects. The first property that hides or
        // locks the layer is enough, since leaveLayer() removes all its entries at once.
        for (int i = 0; change.layer >= 0 && i < change.count; ++i)
            if (isProtected(i)) return leaveLayer(change.layer, layerLeft);
        return S_OK;
    }
    case CoreNotify::layerPreDelete:
        return leaveLayer(static_cast<const CoreNotify::OneLayer*>(record)->layer, layerLeft);
    case CoreNotify::objectsPreDelete: {
        const auto& deleted = *static_cast<const CoreNotify::Objects*>(record);
        const auto* end = deleted.objects + deleted.count;
        // Avoids a pair of events when none of the deleted objects is selected.
        if (std::none_of(deleted.objects, end, [](auto& each) { return each.object->selected; })) return S_OK;
        const Change change(*this, objectsDeleted);
        std::for_each(deleted.objects, end, [&](const tagOBJECTDATA& each) { DeselectObject(&each); });
        return S_OK;
    }
    case CoreNotify::objectsChange:
    case CoreNotify::objectsPostMove: {
        const auto& changed = *static_cast<const CoreNotify::Objects*>(record);
        const auto* end = changed.objects + changed.count;
        const bool any = std::any_of(changed.objects, end, [](auto& each) { return isSelected(each.node); });
        // Begins and ends at once: the entries stay the same, but listeners get both events and
        // learn that the selected objects look different.
        if (any && ignoring == 0) const Change change(*this, objectsChanged);
        return S_OK;
    }
    case CoreNotify::pagePreDelete: {
        const int deleted = static_cast<const CoreNotify::Page*>(record)->index;
        return data->GetPage(deleted) == page.get() ? DeselectAll() : S_OK;
    }
    case CoreNotify::pagePostAdd: return S_OK;
    default: return S_FALSE;
    }
}

const LibraryClasses classes{{CLSID_VnxSelection, makeComponent<CSelection>}};
} // namespace
