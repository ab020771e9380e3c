/*
 * Lets the path of a blend be edited as a line and moves the blend's ends along with the ends of
 * that path.
 */
#include "v3_engine/editing/blend_editor.h"

#include "v3_engine/objects/blend.h"

const CV3Polyline* V3BlendEditor::GetLine() const {
    const auto* blend = dynamic_cast<const CV3Blend*>(object->object.get());
    return blend && blend->IsWhole() ? &blend->GetPathObject() : nullptr;
}

void V3BlendEditor::Change(std::vector<PathNode> nodes, bool closed) {
    // Read before `nodes` is moved away below; there must be at least one node.
    const std::pair<size_t, POINT> ends[] = {{0, nodes.front().point}, {1, nodes.back().point}};
    auto& blend = static_cast<CV3Blend&>(*object->object);
    blend.SetPath(std::move(nodes), closed, &place);
    const auto members = blend.GetMembers();
    for (const auto& [index, to] : ends) {
        const CV3Place member = document.FindPlace(*members[index]);
        const POINT center = polygonCentroid((*member.object)->GetPath());
        // With its centroid at (100, 50) and the path's end at (130, 40), the member moves by (30,
        // -10).
        if (center != to) (*member.object)->Move({to.x - center.x, to.y - center.y}, &member);
    }
}
