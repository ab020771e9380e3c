// Computes which nodes of a line move when one of them is dragged: control points follow their node, a smooth node
// stays smooth, and both ends of a closed shape stay together.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "v3_engine/geometry/node_path.h"
#include "v3_engine/geometry/polylines.h"

// The node to which a control point belongs; for other nodes the node itself.
size_t anchorOf(std::span<const PathNode> nodes, size_t node);

class V3NodeDrag {
public:
    // closed: the line is a closed shape; dragged: index of the node.
    V3NodeDrag(std::vector<PathNode> nodes, bool closed, size_t dragged);

    enum class Companions { follow, stay };
    std::vector<PathNode> MoveTo(POINT place, Companions companions) const;

    const std::vector<PathNode>& GetNodes() const { return nodes; } // before the drag
    POINT GetPlace() const { return nodes[dragged].point; }
    // The point around which angles are limited to steps: the other end of a straight link, or the node of a control
    // point.
    std::optional<POINT> GetPivot() const;
    // Which end of an open line is dragged, if any.
    std::optional<PathEnd> GetEnd() const;
    std::optional<POINT> GetClosingPlace() const; // dropping the end there closes the line

private:
    bool isClosingNode() const { return closed && (dragged == 0 || dragged + 1 == nodes.size()); }

    std::vector<PathNode> nodes;
    bool closed;
    size_t dragged;
};
