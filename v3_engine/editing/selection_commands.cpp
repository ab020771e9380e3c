/*
 * Changes the selected objects of a document, with each command inside one CV3UndoStep. Moving,
 * scaling, rotating and mirroring differ only in the call they make for each object, and share
 * changeEach() for the rest. Deleting, grouping and ungrouping change which objects exist, so they
 * work on copies of the selection's list, made before the first change. Grouping and ungrouping
 * look only at objects without an owner, and refuse to work while a frame is being dragged.
 */
#include "v3_engine/editing/selection_commands.h"

#include <algorithm>

#include "v3_engine/document/change.h"
#include "v3_engine/objects/group.h"

namespace {
CV3Bounds boundsOf(const CV3Selection& selection) {
    CV3Bounds bounds;
    for (const CV3Place& place : selection.GetObjects())
        bounds.AddRect((*place.object)->GetBounds());
    return bounds;
}

// Repaints the area of the selection before and after the change.
template <typename Change>
void changeEach(CV3DocData& document, const Change& change) {
    const CV3Selection& selection = document.selection;
    if (selection.IsEmpty()) return;
    CV3UndoStep step(document, selection.GetPage(), boundsOf(selection));
    // The loop runs over a copy of the list, so it stays valid even if a change alters the
    // selection.
    for (const CV3Place& place : std::vector(selection.GetObjects()))
        change(*place.object->object, place);
    step.area.AddRect(boundsOf(selection));
}

// The selected objects that are in no group.
std::vector<CV3Place> outermost(const CV3Selection& selection) {
    std::vector<CV3Place> found;
    std::ranges::copy_if(selection.GetObjects(), std::back_inserter(found),
                         [](const CV3Place& place) { return !(*place.object)->GetOwner(); });
    return found;
}
} // namespace

void moveSelection(CV3DocData& document, POINT by) {
    changeEach(document, [&](CV3Object& object, const CV3Place& place) { object.Move(by, &place); });
}
void scaleSelection(CV3DocData& document, const RECT& from, const RECT& to) {
    changeEach(document, [&](CV3Object& object, const CV3Place& place) { object.MapRect(from, to, &place); });
}
void rotateSelection(CV3DocData& document, POINT center, float degrees) {
    changeEach(document, [&](CV3Object& object, const CV3Place& place) { object.Rotate(center, degrees, &place); });
}
void mirrorSelection(CV3DocData& document, POINT a, POINT b) {
    changeEach(document, [&](CV3Object& object, const CV3Place& place) { object.Mirror(a, b, &place); });
}

void deleteSelection(CV3DocData& document) {
    CV3Selection& selection = document.selection;
    if (selection.IsEmpty()) return;
    // The copied places hold the nodes after the selection is cleared. The bounds for the step
    // must also be taken before that, since they come from the selected objects.
    std::vector<CV3Place> places = selection.GetObjects();
    const CV3UndoStep step(document, selection.GetPage(), boundsOf(selection));
    selection.Clear();
    // Groups are removed first, so that their members needn't be removed from them one by one.
    std::ranges::stable_partition(places, [](const CV3Place& place) { return !(*place.object)->GetMembers().empty(); });
    // Removing one object can remove others that depend on it. Those have no list any more and are
    // skipped.
    for (const CV3Place& place : places)
        if (place.object->GetList()) document.RemoveObject(place); // otherwise it was removed with another object
}

bool groupSelection(CV3DocData& document) {
    const std::vector<CV3Place> chosen = outermost(document.selection);
    if (chosen.size() < 2 || document.selection.draggedFrame) return false;
    bool isGrouped = false;
    {
        const CV3UndoStep step(document, chosen.front().page, CV3Bounds());
        const auto group = std::make_shared<CV3Group>();
        // The group goes to the page and layer of the last chosen object. Only the node is
        // replaced, by that of the new group.
        CV3Place place = chosen.back();
        place.object = document.InsertObject(place, group, nullptr, false).shared_from_this();
        // The group must know its node before it gets members.
        group->SetNode(*place.object);
        CV3Group::Members members;
        for (const CV3Place& each : chosen)
            members.push_back(each.object);
        group->SetMembers(members, &place);
        isGrouped = group->GetMembers() == members; // false if the groups would be nested too deeply
        document.selection.Refresh();
    }
    // This stands after the inner block, because the step has to be finished before it can be
    // taken back. It removes the group that was inserted without its members.
    if (!isGrouped) document.TakeBackStep();
    return isGrouped;
}

bool ungroupSelection(CV3DocData& document) {
    const std::vector<CV3Place> chosen = outermost(document.selection);
    if (chosen.size() != 1 || document.selection.draggedFrame) return false;
    const CV3Place& group = chosen.front();
    // The type code is compared rather than the class, so that only normal groups pass.
    if ((*group.object)->GetTypeCode() != CV3Group::typeCode) return false;
    const CV3UndoStep step(document, group.page, CV3Bounds());
    // Members are objects of the layer in their own right, so they stay on the page when the group
    // is removed.
    document.RemoveObject(group);
    return true;
}
