// Two polylines and how they lie to each other. Boolean operations clip open lines with it; closed shapes, which may
// share edges, go through an Arrangement.
//
// It works on magnified copies that are pushed a little apart, so that edges and corners of the two never coincide.
// Crossings are found on flattened curves but cut the curves themselves, which stay exact. Between two crossings lies a
// stretch; stretches are inside and outside the other polyline by turns, and a vote of their pieces tells which way
// round. A result joins the wanted stretches: at each crossing it passes from one polyline to the other.
#pragma once

#include <span>
#include <vector>

#include "drawing/geometry/bezier.h"
#include "drawing/geometry/path.h"

#pragma GCC visibility push(default)

enum MPLOP_OP : int { opIntersect = 0, opSubtract = 1, opUnite = 3 };

class MEGAPLINE_Pair {
public:
    // Looks at the two lines as long as it lives.
    MEGAPLINE_Pair(const tagMEGAPLINE& first, const tagMEGAPLINE& second);

    bool separate() const { return crossings.empty(); } // the boundaries don't cross
    bool firstInside() const { return contained[0]; }   // these two only without crossings
    bool secondInside() const { return contained[1]; }
    bool apart() const { return separate() && !firstInside() && !secondInside(); }

    // Empty when nothing is left. Subtracting needs two closed polylines.
    std::vector<Path> CreateResult(MPLOP_OP operation) const;

private:
    struct Box {
        double left, top, right, bottom;
    };
    class Segment {
    public:
        Segment(const DCurve& curve, bool isCurve);
        // Flattened at the first call, since most segments meet nothing. A curve has a point for each of its 32 steps.
        std::span<const RealPoint> points() const;
        bool crossesRayFrom(RealPoint q) const; // towards +x, an odd number of times

        DCurve curve; // a straight one has its start and its end twice
        bool isCurve;
        Box box; // around the control points

    private:
        mutable std::vector<RealPoint> flattened;
    };
    struct Crossing {
        RealPoint at;
        int segment[2]; // on either side
        double param[2];
        int place[2]; // in the order of either side
    };
    // A segment or a part of it that ends at a crossing.
    struct Piece {
        DCurve curve;
        bool isCurve;
    };
    struct Side {
        tagMEGAPLINE line;
        std::vector<Segment> segments;
        std::vector<int> order; // the crossings along the polyline
        bool startsInside = false;
        // Stretch i ends at crossing i of the order. On a closed polyline the first one starts at the last crossing.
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
    void vote(int side);
    static RealPoint middle(const Piece& piece);

    std::vector<Piece> pieces(int side, int stretch) const;
    void withoutCrossings(MPLOP_OP operation, Writer& writer) const;
    void loops(MPLOP_OP operation, Writer& writer) const;
    void clip(int openSide, Writer& writer) const;

    Side sides[2];
    std::vector<Crossing> crossings;
    bool contained[2] = {};
};

#pragma GCC visibility pop
