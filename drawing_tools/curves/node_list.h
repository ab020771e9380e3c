// A curve whose nodes are edited: its paths of straight and curved segments, and which nodes are selected. A node
// stands here once, with the control points on both sides of it, so that neighbours can't come apart.
#pragma once

#include <optional>
#include <vector>

#include "drawing/geometry/outline.h"
#include "drawing_tools/base/angles.h"

class IVnxUIManager;

struct CurveNode {
    POINT at;
    POINT before, behind;     // control points of the segments that end and begin here, where they are curves
    bool startsCurve = false; // the segment that begins here; else it is straight
    bool isSelected = false;
    bool operator==(const CurveNode&) const = default;
};

// Segments have the numbers of the nodes that they begin at.
class CNodePath {
public:
    std::vector<CurveNode> nodes;
    bool isClosed = false; // the last node leads to the first one

    int count() const { return int(nodes.size()); }
    int segments() const { return isClosed ? count() : std::max(count() - 1, 0); }
    int next(int node) const { return (node + 1) % count(); }
    int previous(int node) const { return (node + count() - 1) % count(); }
    bool hasSegmentBefore(int node) const { return isClosed || node > 0; }
    bool hasSegmentBehind(int node) const { return isClosed || node + 1 < count(); }
    int selected() const;

    void AppendLine(POINT start, POINT end); // the start counts only for the first segment
    void AppendCurve(POINT start, POINT control1, POINT control2, POINT end);
    void Reverse();                             // a closed one still begins at the same node
    void Join(const CNodePath& other);          // which begins where this one ends
    int SplitSegment(int segment, double part); // gives the new node

    // Each tells whether something changed. They work on the selected nodes.
    bool SetNodeType(NodeKind kind);
    bool ToLines();
    bool ToCurves();
    bool InsertNodes();
    bool DeleteNodes(bool mayEmpty);
    void MakeCurve(int segment);  // of a straight one, that looks the same
    bool Close(bool withSegment); // else the last node moves onto the first
    bool CloseWithSegment();
    std::vector<CNodePath> BreakAtNodes() const; // itself when nothing breaks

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
    double part = 0; // of the way along it
    POINT place;
};
using NodePoint = POINT CurveNode::*; // the node itself, or one of its control points
struct ControlPlace {
    NodePlace node;
    NodePoint point;
};

class CCurveNodeList {
public:
    std::vector<CNodePath> paths; // new segments go to the last one
    CurveNode& operator[](NodePlace place) { return paths[size_t(place.path)].nodes[size_t(place.node)]; }
    const CurveNode& operator[](NodePlace place) const { return paths[size_t(place.path)].nodes[size_t(place.node)]; }

    void Load(const tagMEGAPPLINE& outline); // PackedOutline shows that of a record
    OutlineHolder Store() const;

    void SelectAll(bool selected = true);
    void SelectFirstNode(); // too
    int CountSelected() const;
    std::optional<NodePlace> SingleSelected() const;
    std::vector<ControlPlace> ShownControls() const; // of the curves that meet in the only selected node
    std::optional<NodeKind> SingleNodeType() const;  // nothing between straight segments, and at an end
    // Tells the host which commands make sense. Those that it sends back meanwhile must not act.
    void PublishState(IVnxUIManager* commands);
    bool isPublishing() const { return publishes; }

    std::optional<SegmentHit> HitTestSegments(POINT point, int tolerance) const; // in document units, as the next one
    // The first or last node of an open path.
    std::optional<NodePlace> FindOpenEnd(POINT point, int tolerance, int exceptPath = -1) const;

    // Each tells whether something changed.
    bool SetNodeType(NodeKind kind);
    bool ToLines();
    bool ToCurves();
    bool InsertNodes();
    bool DeleteNodes(bool mayEmpty); // also the last segment of the whole curve
    bool BreakAtNodes();
    bool ClosePaths(bool withSegment); // that hold selected nodes, or the only one
    void InsertNodeAt(const SegmentHit& hit);
    void JoinEnds(NodePlace end, NodePlace other); // which lie on each other; those of one path close it
    void OffsetSelected(SIZE way, bool keepControls);

private:
    bool publishes = false;
};
