#include "v3_engine/conversion/page_groups.h"

#include <algorithm>

#include "v3_engine/conversion/conversion.h"

namespace {
CV3Object* ownerOf(const CV3Object& object) {
    const auto owner = object.GetOwner();
    return owner ? owner->object.get() : nullptr;
}

// Combined groups and blends are painted themselves.
bool isPlainGroup(const CV3Object& object) {
    const auto members = object.GetMembers();
    return !members.empty() && members.front()->object->membership == CV3Object::Membership::none;
}

bool areAlike(const CV3Layer& a, const CV3Layer& b) {
    return a.settings.isVisible == b.settings.isVisible && a.settings.isLocked == b.settings.isLocked &&
           a.settings.isPrintable == b.settings.isPrintable;
}
} // namespace

// On each layer, the master page's objects are painted first, so these can lie between the members of a group, too.
V3PageGroups::V3PageGroups(const CV3DocData& document, const CV3Page& page, V3Conversion& to)
    : to(to) {
    const CV3Page& master = *document.GetMasterPage().object;
    std::vector<const CV3Page*> together = {&master};
    for (const auto& other : document.pages)
        if (other->object.get() != &master && (other->object.get() == &page || &page == &master))
            together.push_back(other->object.get());
    for (size_t i = 0; i < page.layers.GetCount(); ++i)
        for (const CV3Page* const each : together)
            if (const CV3LayerNode* const layer = each->layers.GetAt(i))
                for (const auto& node : (*layer)->objects)
                    add(*node->object, *layer->object, each == &page ? From::thisPage : From::otherPage);
    std::erase_if(groups, [&](const auto& group) { return to.ungroups || !canMove(group.second); });
}

void V3PageGroups::add(CV3Object& object, const CV3Layer& layer, From page) {
    if (isPlainGroup(object)) return;
    for (const CV3Object* each = &object; each; each = ownerOf(*each))
        if (each->membership != CV3Object::Membership::none) return; // sent by a combined group or a blend
    if (page == From::thisPage) {
        for (const CV3Object* group = ownerOf(object); group; group = ownerOf(*group))
            groups[group].push_back(painted.size());
        places[&object] = painted.size();
    }
    painted.push_back({&object, &layer});
}

// Whether the members can be painted at the place of the topmost one: nothing between them may cover a part of them.
bool V3PageGroups::canMove(const Places& members) const {
    if (members.size() < 2) return false;
    const CV3Layer& layer = *painted[members.back()].layer;
    if (!std::ranges::all_of(members, [&](size_t member) { return areAlike(*painted[member].layer, layer); }))
        return false;
    CV3Bounds below; // around all members below the object
    auto next = members.begin();
    for (size_t place = members.front(); place < members.back(); ++place) {
        const CV3Bounds& box = painted[place].object->GetBounds();
        if (place == *next) {
            below.AddRect(box);
            ++next;
            continue;
        }
        const auto isCovered = [&](size_t member) { return painted[member].object->GetBounds().Intersects(box); };
        if (box.valid && below.Intersects(box) && std::any_of(members.begin(), next, isCovered)) return false;
    }
    return true;
}

void V3PageGroups::Send(CV3Object& object) {
    constexpr CV3Object* page = nullptr;
    if (const auto found = places.find(&object); found != places.end()) sendAt(found->second, page);
}

// Sends the object at this place, or the outermost group around it inside of `within`.
void V3PageGroups::sendAt(size_t place, const CV3Object* within) {
    CV3Object& object = *painted[place].object;
    const CV3Object* outermost = nullptr;
    for (const CV3Object* group = ownerOf(object); group != within; group = ownerOf(*group))
        if (groups.contains(group)) outermost = group;
    if (!outermost) {
        to.Send(object);
        return;
    }
    const Places& members = groups[outermost];
    if (place != members.back()) return;
    const bool isGroup = to.PutMark(recordGroupBegin); // false if the receiver's groups are nested too deeply
    for (const size_t member : members)
        sendAt(member, outermost);
    if (isGroup) to.PutMark(recordContainerEnd);
}
