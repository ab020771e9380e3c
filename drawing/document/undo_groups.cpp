// Undo records for groups and blends. A container lies in front of its members in the flat list of a layer, its end
// marker behind them; whoever makes or dissolves one also records what he inserts, moves and deletes.
#include <utility>
#include <vector>

#include "drawing/document/undo_records.h"
#include "drawing/services/node_calls.h"

namespace {
std::vector<tagOBJECTDATA> membersOf(const tagOBJECTDATA& group) {
    std::vector<tagOBJECTDATA> members;
    for (CStdNode* node = firstMember(group.node); node; node = nextMember(node))
        members.push_back({group.layer, group.page, node, objectOf(node)});
    return members;
}

void selectAll(const std::vector<tagOBJECTDATA>& objects, const UndoAccess& access) {
    if (!access.selection) return;
    for (const tagOBJECTDATA& object : objects)
        access.selection->SelectObject(&object);
}

void link(const tagOBJECTDATA& group, RECT& refresh, const UndoAccess& access) {
    for (const tagOBJECTDATA& member : membersOf(group))
        deselect(member, access);
    setMemberLinks(group.node, group.node);
    addArea(refresh, group);
    reselect(group, access);
}

// With all that lies in it.
void moveMember(CStdNode* member, CStdNode* after) {
    CStdNode* const last = lastNodeOf(member);
    for (CStdNode* node = member;;) {
        CStdNode* const next = node->next();
        moveBehind(node, after);
        if (node == last) return;
        after = std::exchange(node, next);
    }
}

class CUndoGroup final : public CUndoRecord {
public:
    explicit CUndoGroup(const tagOBJECTDATA& group)
        : group(group) {}

    HRESULT Undo(RECT* refresh, IUnknown* document) override {
        const tagOBJECTDATA found = group.get();
        const UndoAccess access(document);
        if (!found.complete()) return S_OK;
        addArea(*refresh, found);
        deselect(found, access);
        setMemberLinks(found.node, found.object->container.get());
        exported([&] { selectAll(membersOf(found), access); });
        return S_OK;
    }
    HRESULT Redo(RECT* refresh, IUnknown* document) override {
        const tagOBJECTDATA found = group.get();
        if (found.complete()) exported([&] { link(found, *refresh, UndoAccess(document)); });
        return S_OK;
    }

private:
    const StoredObject group;
};

// Whoever dissolves a group brings its two marks together, before or behind the members, and deletes them.
class CUndoUngroup final : public CUndoRecord {
public:
    explicit CUndoUngroup(const tagOBJECTDATA& group)
        : group(group) {
        for (const tagOBJECTDATA& member : membersOf(group))
            members.emplace_back(member);
    }

    HRESULT Undo(RECT* refresh, IUnknown* document) override {
        exported([&] {
            const UndoAccess access(document);
            const tagOBJECTDATA found = group.get();
            const std::vector<tagOBJECTDATA> left = present(found);
            if (left.empty()) return;
            for (const tagOBJECTDATA& member : left)
                deselect(member, access);
            deselect(found, access);
            moveBehind(found.node, left.front().node->previous());
            CStdNode* last = found.node;
            for (const tagOBJECTDATA& member : left) { // others may lie between them by now
                moveMember(member.node, last);
                last = lastNodeOf(member.node);
            }
            moveBehind(found.object->end, last);
            link(found, *refresh, access);
        });
        return S_OK;
    }
    HRESULT Redo(RECT* refresh, IUnknown* document) override {
        exported([&] {
            const UndoAccess access(document);
            const tagOBJECTDATA found = group.get();
            if (!found.complete()) return;
            const std::vector<tagOBJECTDATA> free = membersOf(found);
            addArea(*refresh, found);
            deselect(found, access);
            setMemberLinks(found.node, found.object->container.get());
            moveBehind(found.node, found.object->end->previous());
            selectAll(free, access);
        });
        return S_OK;
    }

private:
    // The members that still lie beside the group, in no other one.
    std::vector<tagOBJECTDATA> present(const tagOBJECTDATA& found) const {
        std::vector<tagOBJECTDATA> left;
        if (!found.complete() || !found.object->end) return left;
        for (const StoredObject& member : members)
            if (const tagOBJECTDATA object = member.get();
                object.complete() && object.layer == found.layer &&
                object.object->container.get() == found.object->container.get())
                left.push_back(object);
        return left;
    }

    const StoredObject group;
    std::vector<StoredObject> members;
};

// The two end shapes of a blend change places; the path between them stays.
class CUndoSwapBlend final : public CSwapRecord {
public:
    explicit CUndoSwapBlend(const tagOBJECTDATA& blend)
        : blend(blend) {}

private:
    void swap(RECT& refresh, const UndoAccess& access) override {
        const tagOBJECTDATA found = blend.get();
        if (!found.complete()) return;
        const std::vector<tagOBJECTDATA> members = membersOf(found);
        if (members.size() < 3) return;
        addArea(refresh, found);
        deselect(found, access);
        CStdNode* const before = members[0].node->previous();
        moveMember(members[0].node, lastNodeOf(members[2].node));
        moveMember(members[2].node, before);
        reselect(found, access);
        addArea(refresh, found);
    }

    const StoredObject blend;
};
bool isContainer(const tagOBJECTDATA* object) { return object && object->complete() && object->object->isContainer(); }
} // namespace

HRESULT KmfUndoRecord_Group(IUnknown* document, const tagOBJECTDATA* group) {
    if (!isContainer(group)) return E_INVALIDARG;
    return record(document, [&] { return new CUndoGroup(*group); });
}
HRESULT KmfUndoRecord_UnGroup(IUnknown* document, const tagOBJECTDATA* group) {
    if (!isContainer(group)) return E_INVALIDARG;
    return record(document, [&] { return new CUndoUngroup(*group); });
}
HRESULT KmfUndoRecord_SwapBlend(IUnknown* document, const tagOBJECTDATA* blend) {
    if (!isContainer(blend)) return E_INVALIDARG;
    return record(document, [&] { return new CUndoSwapBlend(*blend); });
}
