// Blends: one object turns into another in steps, along a path from the centre of the first to that of the second.
#pragma once

#include "v3_engine/base/color_ramp.h"
#include "v3_engine/objects/blend_steps.h"
#include "v3_engine/objects/group.h"
#include "v3_engine/objects/polyline.h"

class CV3Blend final : public CV3Group {
public:
    static constexpr uint16_t typeCode = 32;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    void SetDocument(CV3DocData* to) override;

    // False for a blend from a damaged file. A valid one has two members: the start and the end.
    bool IsWhole() const { return members.size() == 2; }
    CV3Object& GetStart() const { return *members[0]->object; }
    CV3Object& GetEnd() const { return *members[1]->object; }
    void SwapEnds(const CV3Place* undo);

    int32_t GetStepCount() const { return steps; }
    int32_t GetRotation() const { return rotation; } // degrees, over all steps together
    void SetSteps(int32_t count, int32_t rotation, const CV3Place* undo);

    // The first and the last stop are the colours of the two ends.
    const std::vector<CV3ColorStop>& GetRamp() const { return ramp.steps; }
    void SetRamp(std::vector<CV3ColorStop> stops, const CV3Place* undo);
    void RefreshEndColours(const CV3Place* undo);
    void OnMemberFilled() override;

    // The path, adapted to the present positions of both ends. It has no nodes if the blend has no path.
    const CV3Polyline& GetPathObject() const;
    void SetPath(std::vector<PathNode> nodes, bool closedShape, const CV3Place* undo);

    bool ConvertToTransport(V3Conversion& to) const override;
    // Draws the start, the steps and the end, the start at the bottom. HitTest() finds only the steps, since both ends
    // are objects that are found themselves.
    bool Draw(CV3Painter& painter) const override;
    V3Hit HitTest(const V3Pointer& pointer) const override;

protected:
    CV3Bounds CalcBounds() const override;
    Membership GetMembership() const override { return Membership::blended; }

private:
    void fitPathToEnds() const;
    V3BlendSteps getSteps() const;

    int32_t steps = 5, rotation = 0;
    CV3ColorSteps ramp;
    std::vector<PathNode> pathNodes; // as set by SetPath(), so that moving an end back restores the original path
    mutable CV3Polyline path;        // adapted to the ends when the bounds are computed
};
