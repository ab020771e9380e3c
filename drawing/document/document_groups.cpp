// Finds, simplifies and dissolves groups.
#include <algorithm>

#include "KVect5Res_documents_ids.h"
#include "drawing/document/document.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/grouping.h"
#include "drawing/services/class_table.h"
#include "drawing/services/node_calls.h"
#include "platform/base/exported.h"

namespace {
bool isGroup(const tagOBJECTDATA* group) { return group && group->complete() && group->object->isContainer(); }

// Page and layer are copied from `object`, so `node` must be in the same layer's list.
tagOBJECTDATA sameLayer(const tagOBJECTDATA& object, CStdNode* node) {
    return {object.layer, object.page, node, objectOf(node)};
}
// The maximum nesting depth of groups in these objects.
int depthOf(std::span<const tagOBJECTDATA> objects) {
    // A container counts up and an end marker counts down. A group of a line and an inner group
    // with one line gives 1, 1, 2, 2, 1, 0, so the depth is 2; a plain object gives 0.
    int deepest = 0;
    for (const tagOBJECTDATA& object : objects) {
        int depth = 0;
        const CStdNode* const last = lastNodeOf(object.node);
        for (const CStdNode* node = object.node;; node = node->next()) {
            depth += objectOf(node)->isContainer() - objectOf(node)->isContainerEnd();
            deepest = std::max(deepest, depth);
            if (node == last) break;
        }
    }
    return deepest;
}
} // namespace

HRESULT XVnxDocument::GetTopLevelGroup(const tagOBJECTDATA* object, tagOBJECTDATA* group) {
    if (!object || !object->complete() || !group) return E_INVALIDARG;
    // Without an enclosing group the result is S_FALSE and an emptied *group.
    CStdNode* top = topContainer(object->node);
    *group = top ? sameLayer(*object, top) : tagOBJECTDATA();
    return top ? S_OK : S_FALSE;
}

// Works from the inside out and dissolves groups with fewer than two members. If A holds only B
// and B only a line, B is dissolved first, then A counts one member and is dissolved too. S_FALSE
// means that the group stays.
HRESULT XVnxDocument::SimplifyGroup(const tagOBJECTDATA* group, uint32_t* count) {
    return exported(
        [&]() -> HRESULT {
            if (count) *count = 0;
            if (!isGroup(group)) return E_INVALIDARG;
            uint32_t members = 0;
            for (CStdNode* member = firstMember(group->node); member;) {
                const tagOBJECTDATA inner = sameLayer(*group, member);
                member = nextMember(member); // SimplifyGroup() may delete the inner group
                uint32_t innerCount = 1;
                if (isGroup(&inner)) {
                    const HRESULT result = SimplifyGroup(&inner, &innerCount);
                    // S_OK means that the inner group is gone and its own members count. One that
                    // stays counts as a single object, a failed one as none.
                    if (result != S_OK) innerCount = result == S_FALSE;
                }
                members += innerCount;
            }
            if (count) *count = members;
            return members > 1 ? S_FALSE : Ungroup(group);
        },
        E_OUTOFMEMORY);
}

HRESULT XVnxDocument::Ungroup(const tagOBJECTDATA* group) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data() || !isGroup(group)) return E_INVALIDARG;
            CStdNode* const container = group->object->container.get();
            // The selection is asked about the outermost group, since a nested group is selected
            // only as a part of it.
            const tagOBJECTDATA outermost = container ? sameLayer(*group, topContainer(group->node)) : *group;
            const bool wasSelected = document.selection && document.selection->IsSelected(&outermost) == S_OK;

            const UndoStep step(&document, KVect5Res_ids::UngroupStep);
            const DatabaseLock lock(*document.views());
            if (wasSelected) document.selection->DeselectObject(&outermost);
            // Recorded while the members are still linked to the group.
            KmfUndoRecord_UnGroup(&document, group);
            // Collected now, because the group is empty by the time that the members are selected.
            std::vector<Holder<CStdNode>> members;
            for (CStdNode* member = firstMember(group->node); member; member = nextMember(member))
                members.emplace_back(member);
            // The members move up one level: to the enclosing group, or to none if `container` is
            // null.
            setMemberLinks(group->node, container);
            // Deleting a group takes the nodes up to its end marker. G a b E therefore becomes G E
            // a b first, so that only G and E are deleted.
            if (CStdNode* end = group->object->end) {
                KDBERemove(end);
                KDBEAddAfter(group->node->server(), group->node, end); // the members now follow an empty group
            }
            // DeleteObjects() would refuse a nested group, as that has a container itself.
            const HRESULT result = deleteAnywhere(group, 1);

            if (wasSelected && container) document.selection->SelectObject(&outermost);
            for (const auto& member : members) {
                const tagOBJECTDATA free = sameLayer(*group, member.get());
                if (wasSelected && !container) document.selection->SelectObject(&free);
            }
            return result;
        },
        E_OUTOFMEMORY);
}

// Puts the container and its end marker before the first member, then moves the members between
// them in the order of the span. They all end up in the layer of the first one. MoveObject()
// requires them to be on its page and outside other groups.
HRESULT MakeContainer(IUnknown* document, const CLSID& kind, std::span<tagOBJECTDATA> members, tagOBJECTDATA* group,
                      const tagVNXTRANSPORTHEADER* record) {
    const auto owner = Holder<IVnxDocument>::query(document);
    if (!owner || members.empty() || !group) return E_INVALIDARG;
    // The new container adds one level to the deepest member.
    if (depthOf(members) >= deepestGroup) return E_FAIL;
    const auto first = createObject<IVnxDrawObject>(kind), last = createObject<IVnxDrawObject>(CLSID_VnxGroupEnd);
    if (!first || !last) return E_FAIL;
    for (IVnxDrawObject* mark : {first.get(), last.get()})
        if (const HRESULT result = mark->Init(document); FAILED(result)) return result;
    if (const HRESULT result = record ? first->WriteData(record) : S_OK; FAILED(result)) return result;

    const UndoStep step(document, KVect5Res_ids::GroupStep);
    tagOBJECTDATA end;
    {
        const UndoPause pause(document); // recorded together with the container, which is inserted next
        const HRESULT result = owner->InsertCustomObjectAt(last.get(), &members[0], IVnxDocument::before, &end);
        if (FAILED(result)) return result;
    }
    const HRESULT result = owner->InsertCustomObjectAt(first.get(), &end, IVnxDocument::before, group);
    if (FAILED(result)) return result;
    end.object->container = group->node;
    group->object->end = end.node;
    for (tagOBJECTDATA& member : members) {
        // Inserting before the end marker appends to the group: G E a b becomes G a E b, then G a
        // b E.
        if (const HRESULT moved = owner->MoveObject(&member, &end, IVnxDocument::before); FAILED(moved)) return moved;
    }
    const HRESULT recorded = KmfUndoRecord_Group(document, group); // S_FALSE: nothing is recorded
    return FAILED(recorded) ? recorded : S_OK;
}
