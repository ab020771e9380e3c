/*
 * Adds one selected entry to the running totals of a selection: counts, bounds, layer and page.
 * countSelected walks from the entry to its last node, and countNode counts each node as top-level
 * or as a member. The totals accumulate, so info must be cleared before a new count.
 */
#include "drawing/editing/selection_info.h"

#include "common/drawing/selection.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/page_data.h"

static void countNode(tagSELECTIONINFO& info, const CStdNode* node, int layer) {
    const CCustomObject& object = *objectOf(node);
    // The first node sets the layer. Once a node lies elsewhere, the layer stays -1.
    info.mixedLayers |= info.entries > 0 && layer != info.layer;
    info.layer = info.mixedLayers ? -1 : layer;
    ++info.entries;
    ++info.ofKind[object.kind()];
    if (!object.container) {
        object.GetBounds(&info.bounds, CCustomObject::own | CCustomObject::unite);
        object.GetBounds(&info.visualBounds, CCustomObject::withShadow | CCustomObject::unite);
        info.groups += object.isContainer();
        return;
    }
    ++info.membersOfKind[object.kind()];
    if (object.isContainerEnd()) return;
    ++(object.isContainer() ? info.innerGroups : info.simpleMembers);
    info.groupMembers += isMemberOfTopContainer(node);
}

void countSelected(tagSELECTIONINFO& info, const CStdNode* entry) {
    const tagOBJECTDATA& place = objectOf(entry)->place();
    const int layer = int(pageOf(place.page)->layers()->GetAbsIndex(place.layer));
    const CStdNode* const last = lastNodeOf(place.node);
    for (const CStdNode* node = entry;; node = node->next()) {
        countNode(info, node, layer);
        if (node == last) break;
    }
    ++info.serial;
    info.pageNode = place.page;
    info.page = int(place.page->server()->GetAbsIndex(place.page));
    // A group of two shapes has 4 nodes, of which 1 is a group and 2 are simple members: 4 - 0 - 1
    // - 2 = 1 object.
    info.objects = info.entries - 2 * info.innerGroups - info.groups - info.simpleMembers;

    POINT ends[2];
    IVnxDrawObject* only = info.entries == 1 ? objectOf(entry)->implementation() : nullptr;
    info.isLine = only && only->GetLine(ends) == S_OK;
    info.lineStart = info.isLine ? ends[0] : POINT();
    info.lineEnd = info.isLine ? ends[1] : POINT();
}
