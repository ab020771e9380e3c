/*
 * Keeps the selection twice: as a tag in each selected node, for quick tests, and as a list of
 * places in order of selection. The private add, remove and clear change both together. Methods
 * that act for the user first open a CV3Change and then call these, while Refresh and Forget open
 * none. Objects found on a page or passed to Select go through `picked`, which replaces a member
 * by its outermost group, except for an end of a blend that is in no group.
 */
#include "v3_engine/document/selection.h"

#include <algorithm>
#include <ranges>

#include "v3_engine/document/change.h"
#include "v3_engine/document/hit_test.h"

namespace {
using Node = std::shared_ptr<CV3ObjectNode>;

bool isSelected(const CV3ObjectNode& node) { return node.tags & CV3ObjectNode::selected; }

Node outermost(Node object) {
    while (Node group = (*object)->GetOwner())
        object = std::move(group);
    return object;
}

// The owner of an end is its blend. If the blend is itself in a group, the outermost node is that
// group, the comparison fails, and a click selects the whole group.
bool isLoneEnd(const Node& object) {
    return (*object)->membership == CV3Object::Membership::blended && (*object)->GetOwner() == outermost(object);
}
// The node that is selected when the user clicks the object.
Node picked(const Node& object) { return isLoneEnd(object) ? object : outermost(object); }

// Visits the objects that can be selected, without groups, which are selected by their members.
template <typename Visit>
void visitPickable(const CV3PageNode& page, const Visit& visit) {
    for (const auto& layer : page->layers)
        if ((*layer)->settings.IsOpen())
            for (const Node& object : (*layer)->objects)
                if ((*object)->GetMembers().empty()) visit(object);
}

// Bounds that touch the edges of the rectangle count as inside; invalid bounds never do.
bool isInside(const CV3Bounds& bounds, const RECT& rect) {
    return bounds.valid && bounds.left >= rect.left && bounds.top >= rect.top && bounds.right <= rect.right &&
           bounds.bottom <= rect.bottom;
}
} // namespace

const std::shared_ptr<CV3PageNode>& CV3Selection::GetPage() const {
    static const std::shared_ptr<CV3PageNode> none;
    return objects.empty() ? none : objects.front().page;
}

// Groups count in addition to their members: a group of three simple objects adds 4.
size_t CV3Selection::GetCount(const CV3PageNode& page) const { return GetPage().get() == &page ? objects.size() : 0; }

void CV3Selection::add(CV3ObjectNode& object) {
    if (isSelected(object)) return;
    CV3Place place = document.FindPlace(object);
    if (!place.page) return; // its page was removed
    // The tag must be set before the members are visited. Adding a blend adds its ends, and the
    // last of them calls add for the blend again, which then returns at once.
    object.tags |= CV3ObjectNode::selected;
    objects.push_back(std::move(place));
    for (const Node& member : object->GetMembers())
        add(*member);
    // Completes a blend whose ends were selected one by one: after the first end only that end is
    // selected, after the last one the blend is added too.
    const Node blend = isLoneEnd(object.shared_from_this()) ? object->GetOwner() : nullptr;
    if (blend && std::ranges::all_of((*blend)->GetMembers(), [](const Node& end) { return isSelected(*end); }))
        add(*blend);
}

void CV3Selection::remove(CV3ObjectNode& object) {
    const auto untag = [](const auto& self, CV3ObjectNode& node) -> void {
        node.tags &= uint16_t(~CV3ObjectNode::selected);
        for (const Node& member : node->GetMembers())
            self(self, *member);
    };
    untag(untag, object);
    // The tags decide which places go, so all members untagged above leave the list in one pass.
    std::erase_if(objects, [](const CV3Place& place) { return !isSelected(*place.object); });
    if (objects.empty()) clear();
}

void CV3Selection::clear() {
    for (const CV3Place& place : objects)
        place.object->tags &= uint16_t(~CV3ObjectNode::selected);
    objects.clear();
    draggedFrame.reset();
    edited = Edited::nothing;
}

void CV3Selection::makeRoom(const CV3PageNode& page, Others others) {
    // GetPage is null for an empty selection, so this also resets the frame and the edited part
    // when nothing is selected.
    if (others == Others::leave || GetPage().get() != &page) clear();
}

void CV3Selection::Select(const CV3Place& object, Others others) {
    if (!object.page->GetList()) return; // the page was removed
    const CV3Change change(document, object.page, {});
    makeRoom(*object.page, others);
    add(*picked(object.object));
}

void CV3Selection::Deselect(const CV3Place& object) {
    if (!isSelected(*object.object)) return;
    const CV3Change change(document, object.page, {});
    // Starts from the outermost node even for a single end, so the blend and its other end are
    // deselected too.
    remove(*outermost(object.object));
}

void CV3Selection::Clear() {
    if (IsEmpty()) return;
    const CV3Change change(document, GetPage(), {});
    clear();
}

void CV3Selection::SelectAll(const std::shared_ptr<CV3PageNode>& page) {
    const CV3Change change(document, page, {});
    clear();
    visitPickable(*page, [&](const Node& object) { add(*picked(object)); });
}

void CV3Selection::Invert(const std::shared_ptr<CV3PageNode>& page) {
    if (!IsEmpty() && GetPage() != page) return;
    const CV3Change change(document, page, {});
    // The unselected objects are collected before anything changes. If one end of a blend is
    // selected, the other must be added after clear; with both tagged, add would select the whole
    // blend.
    std::vector<Node> others;
    visitPickable(*page, [&](const Node& object) {
        if (!isSelected(*object)) others.push_back(object);
    });
    clear();
    for (const Node& object : others)
        add(*picked(object));
}

void CV3Selection::SelectInside(const std::shared_ptr<CV3PageNode>& page, const RECT& rect, Others others) {
    const CV3Change change(document, page, {});
    makeRoom(*page, others);
    visitPickable(*page, [&](const Node& object) {
        const Node whole = picked(object);
        if (!isSelected(*whole) && isInside((*whole)->GetOwnBounds(), rect)) add(*whole);
    });
}

void CV3Selection::Click(const std::shared_ptr<CV3PageNode>& page, const V3Pointer& pointer, Others others,
                         Again again) {
    const CV3Place hit = findObject(page, pointer).place;
    if (!hit.object) return;
    if (!isSelected(*hit.object)) return Select(hit, others);
    if (again == Again::keeps) return;
    if (others == Others::stay) return Deselect(hit);
    Clear();
}

void CV3Selection::Refresh() {
    const std::vector<CV3Place> before = objects;
    const Edited inside = edited;
    clear();
    // Removed nodes are in no list and are skipped. The others are picked anew, so an object that
    // joined a group now brings in the whole group, and the members of a dissolved group stay
    // selected.
    for (const CV3Place& place : before)
        if (place.object->GetList()) add(*picked(place.object));
    if (!objects.empty()) edited = inside; // the same object is still being edited
}

void CV3Selection::ForgetClosedLayers() {
    // Loops over a copy, since Deselect erases from `objects`. Places that went with an earlier
    // group are no longer tagged and are passed over.
    for (const CV3Place& place : std::vector(objects))
        if (!(*place.layer)->settings.IsOpen()) Deselect(place);
}

// Drops just this node; its members and the groups around it keep their tags and places.
void CV3Selection::Forget(CV3ObjectNode& object) {
    if (!isSelected(object)) return;
    object.tags &= uint16_t(~CV3ObjectNode::selected);
    std::erase_if(objects, [&](const CV3Place& place) { return place.object.get() == &object; });
    if (objects.empty()) clear();
}
