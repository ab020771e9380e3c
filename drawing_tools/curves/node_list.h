// The paths of a curve while their nodes are edited, and the selected nodes. Each node is stored once, with the control
// points on both sides, so adjacent segments can't be separated.
#pragma once

#include <optional>
#include <vector>

#include "drawing/geometry/outline.h"
#include "drawing_tools/base/angles.h"

class IVnxUIManager;

struct CurveNode {
    POINT at;
    POINT before, behind;     // control points of the adjacent segments; only used if these are curves
    bool startsCurve = false; // the segment that begins here is a curve, otherwise a straight line
    bool isSelected = false;
    bool operator==(const CurveNode&) const = default;
};

// A segment has the index of the node at which it begins.
class CNodePath {
public:
    std::vector<CurveNode> nodes;
    bool isClosed = false; // a segment leads from the last node to the first one

    int count() const { return int(nodes.size()); }
    int segments() const { return isClosed ? count() : std::max(count() - 1, 0); }
    int next(int node) const { return (node + 1) % count(); }
    int previous(int node) const { return (node + count() - 1) % count(); }
    bool hasSegmentBefore(int node) const { return isClosed || node > 0; }
    bool hasSegmentBehind(int node) const { return isClosed || node + 1 < count(); }
    int selected() const;

    void AppendLine(POINT start, POINT end); // `start` is only used for the first segment
    void AppendCurve(POINT start, POINT control1, POINT control2, POINT end);
    void Reverse();                             // a closed path keeps its first node
    void Join(const CNodePath& other);          // `other` must begin where this path ends
    int SplitSegment(int segment, double part); // returns the index of the new node

    // These change the selected nodes and return true if something has changed.
    bool SetNodeType(NodeKind kind);
    bool ToLines();
    bool ToCurves();
    bool InsertNodes();
    bool DeleteNodes(bool mayEmpty);
    void MakeCurve(int segment);  // turns a straight segment into a curve of the same shape
    bool Close(bool withSegment); // without a segment: moves the last node onto the first one
    bool CloseWithSegment();
    std::vector<CNodePath> BreakAtNodes() const; // returns a copy of this path if nothing breaks

    bool operator==(const CNodePath&) const = default;

private:
    bool splitSelected(int segment, int from);
    void removeNode(int node);
    void openFlat();
};

struct NodePlace {
    int path, node;
    bool operator==(const NodePlace&) const = default;
};
struct SegmentHit {
    int path = 0, segment = 0;
    double part = 0; // position on the segment, from 0 to 1
    POINT place;
};
using NodePoint = POINT CurveNode::*; // the node itself or one of its control points
struct ControlPlace {
    NodePlace node;
    NodePoint point;
};

class CCurveNodeList {
public:
    std::vector<CNodePath> paths; // the last path is the one that is being drawn
    CurveNode& operator[](NodePlace place) { return paths[size_t(place.path)].nodes[size_t(place.node)]; }
    const CurveNode& operator[](NodePlace place) const { return paths[size_t(place.path)].nodes[size_t(place.node)]; }

    void Load(const tagMEGAPPLINE& outline); // for the outline of a record, use PackedOutline
    OutlineHolder Store() const;

    void SelectAll(bool selected = true);
    void SelectFirstNode(); // keeps the other selected nodes
    int CountSelected() const;
    std::optional<NodePlace> SingleSelected() const;
    std::vector<ControlPlace> ShownControls() const; // those of the curves at the selected node, if it is the only one
    std::optional<NodeKind> SingleNodeType() const;  // nothing at an end of a path and between straight segments
    // Updates the host's commands. While isPublishing(), commands from the host must be ignored.
    void PublishState(IVnxUIManager* commands);
    bool isPublishing() const { return publishes; }

    // `tolerance` is in document units, also in the next function.
    std::optional<SegmentHit> HitTestSegments(POINT point, int tolerance) const;
    // Returns the first or last node of an open path.
    std::optional<NodePlace> FindOpenEnd(POINT point, int tolerance, int exceptPath = -1) const;

    // These return true if something has changed.
    bool SetNodeType(NodeKind kind);
    bool ToLines();
    bool ToCurves();
    bool InsertNodes();
    bool DeleteNodes(bool mayEmpty); // mayEmpty: also deletes the last segment of the curve
    bool BreakAtNodes();
    bool ClosePaths(bool withSegment); // closes the paths with selected nodes, or the path if there is only one
    void InsertNodeAt(const SegmentHit& hit);
    // Both must have the same position; if they belong to one path, it is closed.
    void JoinEnds(NodePlace end, NodePlace other);
    void OffsetSelected(SIZE way, bool keepControls);

private:
    bool publishes = false;
};
