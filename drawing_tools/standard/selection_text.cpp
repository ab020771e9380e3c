/*
 * Turns the counts of a selection into a short text with words from the resources. A selection
 * made only of groups is described by its groups, another by its common kind, or else as mixed.
 * The layer's name follows if the selection lies on one layer and that layer has a name.
 */
#include "drawing_tools/standard/selection_text.h"

#include <fmt/format.h>

#include "KVect5Res_standard_ids.h"
#include "common/drawing/document.h"
#include "common/drawing/layers.h"
#include "common/drawing/objects.h"
#include "common/drawing/selection.h"
#include "drawing/services/host.h"
#include "platform/windows/resources.h"

namespace {
namespace ids = KVect5Res_ids;

std::string text(UINT id) { return LoadString(KmfGetResourceInstExt(), id); }

std::string describeGroups(const tagSELECTIONINFO& info) {
    // Groups inside other groups are subtracted. With three selected groups, of which two are
    // plain and one is a blend, neither comparison below holds, and the text names both sorts.
    const auto outermost = [&](int kind) { return info.ofKind[kind] - info.membersOfKind[kind]; };
    if (info.groups == outermost(ObjectKind::blendBegin)) return fmt::format("{}x {}", info.groups, text(ids::Blend));
    const bool areGroups = info.groups == outermost(ObjectKind::groupBegin);
    std::string described = fmt::format("{}x {}", info.groups, text(areGroups ? ids::Group : ids::GroupsAndBlends));
    if (info.groups == 1) described += fmt::format(" ({})", info.groupMembers);
    return described;
}

std::string describeObjects(const tagSELECTIONINFO& info) {
    constexpr std::pair<int, UINT> kinds[] = {
        {ObjectKind::rectangle, ids::RectangleKind}, {ObjectKind::ellipse, ids::EllipseKind},
        {ObjectKind::curve, ids::CurveKind},         {ObjectKind::star, ids::StarKind},
        {ObjectKind::text, ids::TextKind},           {ObjectKind::bitmap, ids::PictureKind},
        {ObjectKind::table, ids::TableKind},         {ObjectKind::none, ids::ForeignKind}};
    // Entries also include the beginnings and ends of groups, so a loose object beside a group
    // matches no kind here. The mixed text then counts objects instead of entries.
    for (const auto& [kind, name] : kinds)
        if (info.ofKind[kind] == info.entries) return fmt::format("{}x {}", info.entries, text(name));
    return fmt::format("{}x {}", info.objects, text(ids::MixedKinds));
}

std::string nameOf(int layer, IVnxDocument& document) {
    Holder<IVnxVirtualLayers> layers;
    constexpr int name = IVnxVirtualLayers::name;
    intptr_t value = 0;
    if (FAILED(document.GetVirtualLayers(layers.out()))) return "";
    // The name comes back as a pointer in `value` and is copied into the result. A failure or a
    // null pointer gives an empty name, and the caller leaves out the layer.
    const HRESULT result = layers->AccessLayerProperties(false, layer, &name, &value, 1);
    return SUCCEEDED(result) && value ? reinterpret_cast<const char*>(value) : "";
}
} // namespace

std::string describeSelection(const tagSELECTIONINFO& info, IVnxDocument& document) {
    // A group takes two entries, its beginning and its end. One group with an inner group and four
    // simple members has 4 + 2 * (1 + 1) = 8 entries. A loose object would make it 9, and the
    // selection would no longer consist of groups only.
    const bool onlyGroups = info.simpleMembers + 2 * (info.innerGroups + info.groups) == info.entries;
    std::string described = onlyGroups ? describeGroups(info) : describeObjects(info);
    const std::string layer = info.mixedLayers ? "" : nameOf(info.layer, document);
    if (!layer.empty()) described += fmt::format(" {} {}", text(ids::OnLayer), layer);
    return described;
}
