// Boolean operations for two polylines. Used to clip open lines; closed shapes, which may share edges, are combined by
// an Arrangement.
//
// It works on magnified copies that are moved apart a little, so that edges and corners of the two never coincide.
// Crossings are found on flattened curves, but split the original curves.
// - Open lines: each piece is tested by itself, since the line may touch the other polyline or turn back.
// - Two closed polylines: a stretch is the part between two crossings. Stretches are alternately inside and outside the
//   other polyline; which of them is decided by testing several pieces and taking the majority. The result joins the
//   wanted stretches: at each crossing it changes from one polyline to the other.
#pragma once

#include <span>
#include <vector>

#include "drawing/geometry/bezier.h"
#include "drawing/geometry/path.h"

#pragma GCC visibility push(default)

enum MPLOP_OP : int { opIntersect = 0, opSubtract = 1, opUnite = 3 };

class MEGAPLINE_Pair {
public:
    // Keeps references to the arrays of the two lines.
    MEGAPLINE_Pair(const tagMEGAPLINE& first, const tagMEGAPLINE& second);

    bool separate() const { return crossings.empty(); } // the lines don't cross
    bool firstInside() const { return contained[0]; }   // this and the next one are valid only if the lines don't cross
    bool secondInside() const { return contained[1]; }
    bool apart() const { return separate() && !firstInside() && !secondInside(); }

    // Returns nothing if the result is empty. opIntersect and opSubtract clip an open line to the inside or outside of
    // a closed one; opSubtract requires the second one to be closed.
    std::vector<Path> CreateResult(MPLOP_OP operation) const;

private:
    struct Box {
        double left, top, right, bottom;
    };
    class Segment {
    public:
        Segment(const DCurve& curve, bool isCurve);
        // Flattened in the first call, since most segments are never needed. Curves have a point for each of 32 steps.
        std::span<const RealPoint> points() const;
        bool crossesRayFrom(RealPoint q) const; // in direction +x; true for an odd number of crossings

        DCurve curve; // a straight segment contains its start and its end twice
        bool isCurve;
        Box box; // includes the control points

    private:
        mutable std::vector<RealPoint> flattened;
    };
    struct Crossing {
        RealPoint at;
        int segment[2]; // for each of the two lines
        double param[2];
        int place[2]; // index in the `order` of each line
    };
    // A segment, or the part of it up to a crossing.
    struct Piece {
        DCurve curve;
        bool isCurve;
    };
    struct Side {
        tagMEGAPLINE line;
        std::vector<Segment> segments;
        std::vector<int> order; // indices of the crossings, sorted along the polyline
        bool startsInside = false;
        // Stretch i ends at crossing order[i]. The first stretch of a closed polyline starts at the last crossing.
        int stretches() const { return int(order.size()) + (line.closed ? 0 : 1); }
        bool inside(int stretch) const { return startsInside != (stretch % 2 != 0); }
    };
    class Writer;

    void makeSegments(int side);
    void findCrossings();
    void cross(int first, int second);
    void removeTouches();
    void sortCrossings(int side);
    bool liesInside(int side) const;
    std::vector<RealPoint> polygonOf(int side) const;
    void vote(int side);
    static RealPoint middle(const Piece& piece);

    std::vector<Piece> pieces(int side, int stretch) const;
    void withoutCrossings(MPLOP_OP operation, Writer& writer) const;
    void loops(MPLOP_OP operation, Writer& writer) const;
    void clip(int openSide, bool wantsInside, Writer& writer) const;

    Side sides[2];
    std::vector<Crossing> crossings;
    bool contained[2] = {};
};

#pragma GCC visibility pop
