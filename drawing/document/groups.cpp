// Navigation in the flat lists of objects.
#include "drawing/document/layer_data.h"

// The container of a node that is inserted directly after this one.
static CStdNode* containerBehind(CStdNode* node) {
    // A node put behind a container's beginning becomes its first member. Behind a container's end
    // it lies beside that group, so it gets the container's own container; otherwise it shares the
    // container of its neighbour.
    if (!node || objectOf(node)->isContainer()) return node;
    CStdNode* container = objectOf(node)->container.get();
    return container && objectOf(node)->isContainerEnd() ? objectOf(container)->container.get() : container;
}

void attachObject(CServer& objects, Holder<CStdNode> node, CStdNode* behind) {
    CCustomObject& object = *objectOf(node.get());
    // The container is linked before the list takes over the node, so the list doesn't get a node
    // with a stale container.
    object.container = containerBehind(behind);
    objects.Attach(node.release(), behind);
}

CStdNode* topContainer(const CStdNode* node) {
    // Climbs the container links. For an object in group B inside group A the result is A; for an
    // object outside of groups it is null, not the object itself.
    CStdNode* top = node ? objectOf(node)->container.get() : nullptr;
    while (top && objectOf(top)->container)
        top = objectOf(top)->container.get();
    return top;
}

CStdNode* containerEnd(const CStdNode* node) {
    // The end mark has the group's beginning as its container, so asking an end for its
    // containerEnd() returns the end itself.
    const CStdNode* container = node ? objectOf(node)->container.get() : nullptr;
    return container ? objectOf(container)->end : nullptr;
}

static CStdNode* unlessEnd(CStdNode* node) { return node && !objectOf(node)->isContainerEnd() ? node : nullptr; }

// Null for an empty group, as its beginning is directly followed by its end.
CStdNode* firstMember(const CStdNode* container) { return container ? unlessEnd(container->next()) : nullptr; }

CStdNode* nextMember(const CStdNode* member) {
    if (!member || objectOf(member)->isContainerEnd()) return nullptr;
    // A member that is itself a group is skipped as a whole by continuing behind its end, so only
    // direct members are visited.
    const CStdNode* end = objectOf(member)->end;
    return unlessEnd((end ? end : member)->next());
}

CStdNode* lastNodeOf(CStdNode* node) {
    CStdNode* end = node ? objectOf(node)->end : nullptr;
    // The end counts only while it is in the same list as the beginning; otherwise the node stands
    // for itself.
    return end && end->server() == node->server() ? end : node;
}

bool isMemberOfTopContainer(const CStdNode* node) {
    const CStdNode* container = node ? objectOf(node)->container.get() : nullptr;
    // True at a depth of exactly one: a member of a nested group doesn't count.
    return container && !objectOf(container)->container;
}

void setMemberLinks(const CStdNode* container, CStdNode* newContainer) {
    // Only direct members get the new link. Members of nested groups keep theirs, and so does the
    // container's own end, where the walk stops.
    for (CStdNode* member = firstMember(container); member; member = nextMember(member))
        objectOf(member)->container = newContainer;
}

static const CCustomObject* outermost(const CStdNode* node) {
    const CStdNode* top = topContainer(node);
    return objectOf(top ? top : node);
}

bool isOnPage(const CStdNode* object) {
    if (!object || !object->isAttached() || !objectOf(object)) return false;
    const tagOBJECTDATA& place = objectOf(object)->place();
    return place.layer && place.layer->isAttached() && place.page && place.page->isAttached();
}

// The outermost container's flag decides, so members of a selected group count as selected
// whatever their own flag says.
bool isSelected(const CStdNode* node) { return node && outermost(node)->selected; }

bool IsNodeSelectable(uint32_t flags, const CStdNode* layer, const CStdNode* object) {
    const CLayerData* data = layerOf(layer);
    if (!data || !object) return false;
    if (flags & notOnLockedLayers && data->has(CLayerData::locked)) return false;
    // Each of these three flags demands a visible layer; onlyPrintable demands a printable one as
    // well.
    if (flags & (notOnHiddenLayers | onlyShown | onlyPrintable) && !data->has(CLayerData::visible)) return false;
    if (flags & onlyPrintable && !data->has(CLayerData::printable)) return false;
    return !(flags & notLocked) || !outermost(object)->locked;
}
