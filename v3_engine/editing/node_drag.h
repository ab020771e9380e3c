// Which nodes of a line move when somebody drags one of them: control points go along with their node, a smooth node
// stays smooth, and the two ends of a closed shape stay together.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "v3_engine/geometry/node_path.h"
#include "v3_engine/geometry/polylines.h"

// The node itself, or the one that a control point belongs to.
size_t anchorOf(std::span<const PathNode> nodes, size_t node);

class V3NodeDrag {
public:
    // The nodes of a line, whether it is a closed shape, and the one that is dragged.
    V3NodeDrag(std::vector<PathNode> nodes, bool closed, size_t dragged);

    enum class Companions { follow, stay };
    std::vector<PathNode> MoveTo(POINT place, Companions companions) const;

    const std::vector<PathNode>& GetNodes() const { return nodes; } // as they were
    POINT GetPlace() const { return nodes[dragged].point; }
    // Around which steps of an angle are kept: the other end of a straight link, or the node of a control point.
    std::optional<POINT> GetPivot() const;
    // For an end of an open line.
    std::optional<PathEnd> GetEnd() const;
    std::optional<POINT> GetClosingPlace() const; // there it closes the line

private:
    bool isClosingNode() const { return closed && (dragged == 0 || dragged + 1 == nodes.size()); }

    std::vector<PathNode> nodes;
    bool closed;
    size_t dragged;
};
