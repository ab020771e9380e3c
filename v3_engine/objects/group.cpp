/*
 * Binds objects of a page together while they keep their own places in its layers. A group shares
 * the nodes of its members, and each member has the group's node as its owner. Files hold members
 * as places on the page, which OnDocumentLoaded() turns back into members once the objects exist.
 * New members pass through AddMember(), which needs the group's own node to be set before. A
 * combined group draws and sends the lines of all its members as one shape with its own look.
 */
#include "v3_engine/objects/group.h"

#include <algorithm>

#include "v3_engine/base/archive.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/objects/polyline.h"
#include "v3_engine/painting/painter.h"

namespace {
const PersistentClass<CV3Group> groups("group");
const PersistentClass<CV3CombinedGroup> combinedGroups("combined group");

constexpr int mostLevels = 100; // of nested groups, whose functions are recursive

const CV3Group* groupAt(const CV3ObjectNode& node) { return dynamic_cast<const CV3Group*>(node.object.get()); }
bool isSelected(const std::shared_ptr<CV3ObjectNode>& node) { return node->tags & CV3ObjectNode::selected; }

// The index counts all objects, or only the selected ones if these are saved alone.
PlaceOnPage findOnPage(const CV3Page& page, const CV3ObjectNode& node, bool selectedOnly) {
    PlaceOnPage place;
    for (const auto& layer : page.layers) {
        const CV3List<CV3Object>& objects = (*layer)->objects;
        if (node.GetList() == &objects) {
            // If objects 0, 2 and 3 of a layer are selected, object 3 gets the index 3 in a full
            // save, but 2 in a save of the selection, where object 1 is missing.
            const auto before = ptrdiff_t(objects.IndexOf(node));
            place.object =
                uint32_t(selectedOnly ? std::count_if(objects.begin(), objects.begin() + before, isSelected) : before);
            break;
        }
        ++place.layer;
    }
    // For a node that is in none of the layers, the layer is their number, one past the last, and
    // the object is 0.
    return place;
}
} // namespace

void CV3Group::Exchange(CV3Archive& archive, uint32_t version) {
    CV3Object::Exchange(archive, version);
    const bool selectedOnly = archive.context.selectedOnly;
    uint32_t singleObjects = 0, pageNumber = 0;
    PlaceOnPage own;
    std::vector<PlaceOnPage> places;
    const auto standing = node.lock();
    // A group that stands on no page writes zeros and an empty list.
    if (const CV3Place place = standing ? GetDocument()->FindPlace(*standing) : CV3Place(); place.page) {
        const CV3Page& page = *place.page->object;
        pageNumber = selectedOnly ? 1 : uint32_t(GetDocument()->pages.IndexOf(*place.page));
        own = findOnPage(page, *standing, selectedOnly);
        for (const auto& member : members) {
            if (selectedOnly && !isSelected(member)) continue; // it isn't saved
            places.push_back(findOnPage(page, *member, selectedOnly));
            singleObjects += !groupAt(*member);
        }
    }
    // When loading, these four values are read to keep the position in the archive and then
    // dropped; the members come from the places that follow.
    archive.Values(singleObjects, pageNumber, own.layer, own.object);
    places.resize(archive.Count(places.size(), sizeof(PlaceOnPage)));
    for (PlaceOnPage& place : places)
        archive.Values(place.layer, place.object);
    // The places can't be resolved yet, because the objects they point to may still have to be
    // read.
    if (archive.IsLoading()) loaded = std::move(places);
}

// The node comes first, since AddMember() refuses without it. Places that lead to no layer or
// object are skipped, and both waiting lists are emptied, so a second call adds nothing twice.
void CV3Group::OnDocumentLoaded(const CV3Place& place) {
    SetNode(*place.object);
    for (const PlaceOnPage& each : std::exchange(loaded, {}))
        if (const CV3LayerNode* layer = (*place.page)->layers.GetAt(each.layer))
            if (CV3ObjectNode* member = (*layer)->objects.GetAt(each.object)) AddMember(*member);
    // These members are known by their objects instead of their places, and are sought on the
    // group's own layer.
    for (const auto& each : std::exchange(coming, {}))
        if (CV3ObjectNode* member = (*place.layer)->objects.FindObject(each.get())) AddMember(*member);
}

// Refuses a member if this group has no node, if the member already has an owner, if it is this
// group or one that contains it, or if the nesting would become too deep. Nothing has changed when
// it returns false.
bool CV3Group::AddMember(CV3ObjectNode& member) {
    const auto own = node.lock();
    if (!own || member->GetOwner()) return false;
    const CV3Group* inner = groupAt(member);
    // Starts with the levels below and adds one for this group and for each above it. A group of
    // plain objects, put into a group that lies in another, gives 1 + 2 = 3.
    int levels = inner ? inner->countLevels() : 0;
    for (auto above = own; above; above = (*above)->GetOwner()) {
        // A group inside itself would make the recursive functions run without end.
        if (above.get() == &member) return false;
        ++levels;
    }
    if (levels > mostLevels) return false;
    member->SetOwner(own);
    member->membership = GetMembership();
    members.push_back(member.shared_from_this());
    Invalidate();
    return true;
}

void CV3Group::SetMembers(Members to, const CV3Place* undo) {
    FileUndo(undo, &CV3Group::SetMembers, members);
    // All old members are released before the new ones are added, since AddMember() refuses
    // objects that still have an owner, and many may be in both lists.
    for (const auto& member : std::exchange(members, {})) {
        (*member)->SetOwner(nullptr);
        (*member)->membership = Membership::none;
    }
    // Otherwise places still waiting from a file would be added to the new members later.
    loaded.clear();
    for (const auto& member : to)
        AddMember(*member);
    Invalidate();
}

int CV3Group::countLevels() const {
    int levels = 0;
    for (const auto& member : members)
        if (const CV3Group* inner = groupAt(*member)) levels = std::max(levels, inner->countLevels());
    // A group without inner groups counts as one level, even if it is empty.
    return levels + 1;
}

CV3Group::Members CV3Group::GetMembersInPageOrder() const {
    const auto own = node.lock();
    const CV3Place place = own ? GetDocument()->FindPlace(*own) : CV3Place();
    // Without a page there are no places to sort by, so the members stay in the order in which
    // they were added.
    if (!place.page) return members;
    std::vector<std::pair<PlaceOnPage, std::shared_ptr<CV3ObjectNode>>> placed;
    for (const auto& member : members)
        placed.emplace_back(findOnPage(*place.page->object, *member, false), member);
    // The pairs compare by place first, so the nodes matter only where two places are equal.
    std::ranges::sort(placed);
    Members sorted;
    for (auto& [_, member] : placed)
        sorted.push_back(std::move(member));
    return sorted;
}

CV3Bounds CV3Group::CalcShapeBounds() const {
    CV3Bounds bounds;
    for (const auto& member : members)
        bounds.AddRect((*member)->GetShapeBounds());
    return bounds;
}

CV3Bounds CV3Group::CalcBounds() const {
    CV3Bounds bounds;
    for (const auto& member : members)
        bounds.AddRect((*member)->GetOwnBounds());
    // The members' own bounds are joined first, and the look of the group is then added around
    // them all.
    return WithLook(bounds);
}

// The group itself is never hit.
V3Hit CV3Group::HitTest(const V3Pointer&) const { return V3Hit::nothing; }

void CV3Group::AddLinesTo(Lines& lines) const {
    for (const auto& member : members)
        (*member)->AddLinesTo(lines);
}

// Only for groups in blends; those of the page are sent by V3PageGroups. A group with one member is sent as that
// member. Members are sent in the order of the page.
bool CV3Group::ConvertToTransport(V3Conversion& to) const {
    if (to.ungroups || members.empty()) return false;
    if (members.size() == 1) return (*members.front())->ConvertToTransport(to);
    // Without the mark, the members are still sent, one after the other, and the result is true.
    // The end mark must be left out then, or it would close a container around this one.
    const bool isGroup = to.PutMark(recordGroupBegin); // false if the receiver's groups are nested too deeply
    for (const auto& member : GetMembersInPageOrder())
        (*member)->ConvertToTransport(to);
    return !isGroup || to.PutMark(recordContainerEnd);
}

namespace {
// Adds the lines of an object, or those that it can be converted to; for a group, those of its members.
void collectLines(const std::shared_ptr<CV3Object>& object, std::vector<std::shared_ptr<CV3Object>>& lines) {
    const auto made = object->ConvertToCurves();
    // An object without curves is added as it is, whatever its type. The caller picks out the
    // polylines, so groups and others drop out there.
    if (made.empty()) lines.push_back(object);
    lines.insert(lines.end(), made.begin(), made.end());
    for (const auto& member : object->GetMembers())
        collectLines(member->object, lines);
}
} // namespace

bool CV3CombinedGroup::ConvertToTransport(V3Conversion& to) const {
    // Keeps the converted objects alive until the outline is sent; the list of lines below holds
    // plain pointers to them.
    std::vector<std::shared_ptr<CV3Object>> objects;
    for (const auto& member : members)
        collectLines(member->object, objects);
    std::vector<const CV3Polyline*> lines;
    for (const auto& object : objects)
        if (const auto* line = dynamic_cast<const CV3Polyline*>(object.get())) lines.push_back(line);
    return CV3Polyline::PutOutline(to, lines, *this);
}

bool CV3CombinedGroup::Draw(CV3Painter& painter) const {
    // The lines of all members go into one call of DrawShape(), so that they are filled together
    // and not one above the other.
    Lines all;
    AddLinesTo(all);
    // These spans only point into the collected lines, which must therefore outlive the drawing.
    const std::vector<std::span<const POINT>> lines(all.begin(), all.end());
    painter.DrawWithShadow(
        GetShadow(), GetShapeBounds(), GetFill(), GetPen(),
        [&](const CV3Fill& fill, const CV3Pen& pen, POINT offset) { painter.DrawShape(lines, fill, pen, offset); });
    return true;
}
