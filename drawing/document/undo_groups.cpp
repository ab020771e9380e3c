// Undo records for groups and blends. In the flat list of a layer a container is in front of its members, and its end
// marker behind them. Code that makes or dissolves a container also records the objects that it inserts, moves and
// deletes.
#include <utility>
#include <vector>

#include "drawing/document/grouping.h"
#include "drawing/document/undo_records.h"
#include "drawing/services/node_calls.h"

namespace {
std::vector<tagOBJECTDATA> membersOf(const tagOBJECTDATA& group) {
    std::vector<tagOBJECTDATA> members;
    for (CStdNode* node = firstMember(group.node); node; node = nextMember(node))
        members.push_back({group.layer, group.page, node, objectOf(node)});
    return members;
}

// Moves the member with everything that it contains.
void moveMember(CStdNode* member, CStdNode* after) {
    CStdNode* const last = lastNodeOf(member);
    for (CStdNode* node = member;;) {
        CStdNode* const next = node->next();
        moveBehind(node, after);
        if (node == last) return;
        after = std::exchange(node, next);
    }
}

// Makes or dissolves a group: its members are moved between the two marks, or in front of them. The marks are added and
// removed by another record, without the members.
class CUndoGrouping final : public CSwapRecord {
public:
    CUndoGrouping(const tagOBJECTDATA& group, bool grouped)
        : group(group)
        , grouped(grouped) {
        for (const tagOBJECTDATA& member : membersOf(group))
            members.emplace_back(member);
    }

private:
    void swap(RECT& refresh, const UndoAccess& access) override {
        const tagOBJECTDATA found = group.get();
        if (found.complete() && found.object->end) {
            if (grouped)
                free(found, refresh, access);
            else
                gather(found, refresh, access);
        }
        grouped = !grouped;
    }

    static void free(const tagOBJECTDATA& found, RECT& refresh, const UndoAccess& access) {
        const std::vector<tagOBJECTDATA> freed = membersOf(found);
        addArea(refresh, found);
        deselect(found, access);
        setMemberLinks(found.node, found.object->container.get());
        if (!freed.empty()) moveBehind(found.node, found.object->end->previous());
        for (const tagOBJECTDATA& member : freed)
            reselect(member, access);
    }

    void gather(const tagOBJECTDATA& found, RECT& refresh, const UndoAccess& access) const {
        const std::vector<tagOBJECTDATA> left = present(found);
        if (left.empty()) return;
        for (const tagOBJECTDATA& member : left)
            deselect(member, access);
        moveBehind(found.node, left.front().node->previous());
        CStdNode* last = found.node;
        for (const tagOBJECTDATA& member : left) { // there may be other objects between them meanwhile
            moveMember(member.node, last);
            last = lastNodeOf(member.node);
        }
        moveBehind(found.object->end, last);
        setMemberLinks(found.node, found.node);
        addArea(refresh, found);
        reselect(found, access);
    }

    // The members that are still in the same layer as the group and in no other group.
    std::vector<tagOBJECTDATA> present(const tagOBJECTDATA& found) const {
        std::vector<tagOBJECTDATA> left;
        for (const StoredObject& member : members)
            if (const tagOBJECTDATA object = member.get();
                object.complete() && object.layer == found.layer &&
                object.object->container.get() == found.object->container.get())
                left.push_back(object);
        return left;
    }

    const StoredObject group;
    std::vector<StoredObject> members;
    bool grouped;
};

// Exchanges the two end shapes of a blend. The path between them doesn't move.
class CUndoSwapBlend final : public CSwapRecord {
public:
    explicit CUndoSwapBlend(const tagOBJECTDATA& blend)
        : blend(blend) {}

private:
    void swap(RECT& refresh, const UndoAccess& access) override {
        const tagOBJECTDATA found = blend.get();
        if (!found.complete()) return;
        addArea(refresh, found);
        deselect(found, access);
        swapBlendEnds(found);
        reselect(found, access);
        addArea(refresh, found);
    }

    const StoredObject blend;
};
bool isContainer(const tagOBJECTDATA* object) { return object && object->complete() && object->object->isContainer(); }
} // namespace

void swapBlendEnds(const tagOBJECTDATA& blend) {
    const std::vector<tagOBJECTDATA> members = membersOf(blend);
    if (members.size() < 3) return;
    CStdNode* const before = members[0].node->previous();
    moveMember(members[0].node, lastNodeOf(members[2].node));
    moveMember(members[2].node, before);
}

HRESULT KmfUndoRecord_Group(IUnknown* document, const tagOBJECTDATA* group) {
    if (!isContainer(group)) return E_INVALIDARG;
    return record(document, [&] { return new CUndoGrouping(*group, true); });
}
HRESULT KmfUndoRecord_UnGroup(IUnknown* document, const tagOBJECTDATA* group) {
    if (!isContainer(group)) return E_INVALIDARG;
    return record(document, [&] { return new CUndoGrouping(*group, false); });
}
HRESULT KmfUndoRecord_SwapBlend(IUnknown* document, const tagOBJECTDATA* blend) {
    if (!isContainer(blend)) return E_INVALIDARG;
    return record(document, [&] { return new CUndoSwapBlend(*blend); });
}
