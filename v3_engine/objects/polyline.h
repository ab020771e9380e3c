// Lines of straight links and curves, open or closed. All other shapes can be converted to them.
#pragma once

#include <span>

#include "v3_engine/document/object.h"
#include "v3_engine/geometry/node_path.h"
#include "v3_engine/geometry/polylines.h"

class CV3Polyline : public CV3Object {
public:
    static constexpr uint16_t typeCode = 14;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    const std::vector<PathNode>& GetNodes() const { return nodes; }
    // The links of neighbouring nodes must agree. `closedShape` only takes effect if the path ends where it starts.
    void SetNodes(std::vector<PathNode> to, bool closedShape, const CV3Place* undo);
    // Creates the line that another object is converted to, with the look of that. Empty if the path has no nodes.
    static std::vector<std::shared_ptr<CV3Object>> Create(NodePath path, const CV3Object& look);
    bool EndsMeet() const; // true if the last node is in the same place as the first
    // True if it was closed as a shape, instead of just having both ends in the same place.
    bool IsClosedShape() const { return closedShape; }

    bool CanClose() const { return nodes.size() > 2 && !EndsMeet(); }
    // Adds a link between the ends. A curve continues the directions of both.
    void Close(NodeLink with, const CV3Place* undo);
    void Reverse(const CV3Place* undo);
    // Joins an end of this line with an end of the other one, whose nodes are appended. This line's end is moved.
    // `follows`: the control point of its curve moves by the same distance; `stays`: it isn't moved.
    enum class Control { follows, stays };
    void Join(const CV3Polyline& other, PathEnd own, PathEnd others, Control control, const CV3Place* undo);

    bool IsDegenerate() const override;
    bool ConvertToTransport(V3Conversion& to) const override;
    // Sends several lines as one curve, with the look of the object that they belong to.
    static bool PutOutline(V3Conversion& to, std::span<const CV3Polyline* const> lines, const CV3Object& look);

protected:
    void ReadGeometry(Geometry& geometry) const override;
    void WriteGeometry(const Geometry& geometry) override;
    CV3Bounds CalcShapeBounds() const override;
    bool HasLineEnds() const override { return true; }
    std::vector<POINT> BuildPath() const override { return flattened(nodes); }

private:
    std::vector<PathNode> nodes;
    bool closedShape = false;
};
