/*
 * Goes through the selected objects once, adding up their bounds, their numbers by kind and the
 * figures for groups, and then puts the result into words. A selected group comes with its members
 * as objects of their own, so the groups' figures are needed to subtract them again. The text
 * therefore depends on whether there is an outer group: without one it names the kind and the
 * layer, with one it names the kind of the groups. Both kindOf() functions need at least one
 * object or outer group, which describeSelection() checks before it calls them.
 */
#include "v3_engine/editing/selection_summary.h"

#include <fmt/format.h>

#include "Ie5kmf3xRes_engine_ids.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/editing/status_texts.h"
#include "v3_engine/objects/blend.h"

namespace ids = Ie5kmf3xRes_ids;

namespace {
void countGroup(V3SelectionSummary::Groups& groups, const CV3Object& group) {
    // Nested groups are left out here, because they are counted as inner when their own turn
    // comes.
    for (const auto& member : group.GetMembers())
        groups.members += dynamic_cast<const CV3Group*>(member->object.get()) == nullptr;
    // Returns before the kinds are counted, so combined and blends can't exceed outer.
    if (group.GetOwner()) {
        ++groups.inner;
        return;
    }
    ++groups.outer;
    groups.combined += group.GetTypeCode() == CV3CombinedGroup::typeCode;
    groups.blends += group.GetTypeCode() == CV3Blend::typeCode;
}

uint32_t kindOf(const V3SelectionSummary& summary) {
    const CV3KindCensus& kinds = summary.kinds;
    const std::pair<int32_t, uint32_t> names[] = {
        {kinds.line, ids::LineKind},
        {kinds.rectangle, ids::RectangleKind},
        {kinds.ellipse, ids::EllipseKind},
        {kinds.star, ids::StarKind},
        {kinds.polygon, ids::PolygonKind},
        {kinds.bitmap, ids::BitmapKind},
        {kinds.metafile, ids::MetafileKind},
        {kinds.embedded, ids::EmbeddedKind},
        {kinds.table, ids::TableKind},
        {kinds.paragraphText, ids::ParagraphTextKind},
        {kinds.artisticText, ids::ArtisticTextKind},
    };
    // A name is used only if that kind makes up the whole selection. With 2 lines and 1 ellipse,
    // neither 2 nor 1 equals 3, and the general name for objects is returned.
    for (const auto& [count, name] : names)
        if (size_t(count) == summary.count) return name;
    return ids::ObjectKind;
}

uint32_t kindOf(const V3SelectionSummary::Groups& groups) {
    if (groups.combined == groups.outer) return ids::CombinedGroupKind;
    if (groups.blends == groups.outer) return ids::BlendKind;
    return groups.combined + groups.blends > 0 ? ids::DifferentGroupKind : ids::GroupKind;
}

std::string counted(size_t count, uint32_t kind) { return fmt::format("{}× {}", count, engineText(kind)); }
} // namespace

V3SelectionSummary::V3SelectionSummary(const CV3Selection& selection) {
    const std::vector<CV3Place>& objects = selection.GetObjects();
    count = objects.size();
    bool isOneLayer = true;
    for (const CV3Place& place : objects) {
        const CV3Object& object = *place.object->object;
        shapes.AddRect(object.GetShapeBounds());
        bounds.AddRect(object.GetBounds());
        object.CountByKind(kinds);
        if (dynamic_cast<const CV3Group*>(&object)) countGroup(groups, object);
        // Compares names, so objects on two layers with the same name count as being on one layer.
        isOneLayer &= (*place.layer)->settings.name == (*objects.front().layer)->settings.name;
    }
    // What follows reads the first and the last object, which an empty selection doesn't have.
    if (objects.empty()) return;
    if (isOneLayer) layer = (*objects.front().layer)->settings.name;
    angle = (*objects.back().object)->GetAngle();
    const auto* only = dynamic_cast<const CV3Polyline*>(objects.front().object->object.get());
    if (count == 1 && kinds.line == 1 && only && only->GetNodes().size() == 2)
        line = {only->GetNodes().front().point, only->GetNodes().back().point};
}

std::string describeSelection(const CV3Selection& selection) {
    const V3SelectionSummary summary(selection);
    const V3SelectionSummary::Groups& groups = summary.groups;
    if (summary.count == 0) return "---";
    if (groups.outer == 0) {
        const std::string kind =
            summary.count == 1 ? engineText(kindOf(summary)) : counted(summary.count, kindOf(summary));
        if (summary.layer.empty()) return kind + ' ' + engineText(ids::MultipleLayers);
        return kind + ' ' + engineText(ids::OnLayer) + ' ' + summary.layer;
    }
    // A selected group of 3 lines gives 4 objects, and 4 - 0 - 3 = 1 is left, the group itself.
    const size_t others = summary.count - groups.inner - groups.members; // groups are counted by their members
    // Something besides groups is selected too. With the group above and a single line, 5 - 0 - 3
    // = 2 differs from 1 outer group, so the text speaks of 2 objects.
    if (others != groups.outer) return counted(others, ids::ObjectKind);
    const std::string text = counted(groups.outer, kindOf(groups));
    return groups.outer > 1 || groups.blends > 0 ? text : fmt::format("{} ({})", text, groups.members);
}
