// Lines of straight links and curves, open or closed. All other shapes can turn into one.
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
    // Both links of a neighbour have to agree. A path that doesn't end where it starts is never a closed shape.
    void SetNodes(std::vector<PathNode> to, bool closedShape, const CV3Place* undo);
    // What another object becomes, with its look. Nothing when the path has no points.
    static std::vector<std::shared_ptr<CV3Object>> Create(NodePath path, const CV3Object& look);
    bool EndsMeet() const;                             // the last node lies on the first
    bool IsClosedShape() const { return closedShape; } // somebody closed it

    bool CanClose() const { return nodes.size() > 2 && !EndsMeet(); }
    // The new link, when it is a curve, goes on in the directions of both ends.
    void Close(NodeLink with, const CV3Place* undo);
    void Reverse(const CV3Place* undo);
    // One end comes to lie on an end of the other line, whose nodes follow there. A curve at the own end keeps its
    // direction, unless its control point has to stay.
    enum class Control { follows, stays };
    void Join(const CV3Polyline& other, PathEnd own, PathEnd others, Control control, const CV3Place* undo);

    bool IsDegenerate() const override;
    bool ConvertToTransport(V3Conversion& to) const override;
    // One curve of several lines, with the look of whom they belong to.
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
