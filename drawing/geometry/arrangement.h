// An arrangement of the closed polylines of two operands, for boolean operations. Edges are cut where they meet, cross
// or overlap, and the cuts are moved to integer coordinates. Afterwards two edges are either identical or share only
// their ends. For each side of an edge it is known whether it is inside either operand (by the even-odd rule): the
// result of a boolean operation is bounded by the edges with one wanted and one unwanted side.
//
// Curves are split into short chords that refer to their curve, so that the result contains curves again.
#pragma once

#include <array>
#include <span>
#include <tuple>
#include <vector>

#include "drawing/geometry/path.h"

class Arrangement {
public:
    // Keeps references to the paths. Those of the second operand are numbered after those of the first.
    Arrangement(std::span<const Path> first, std::span<const Path> second);
    // Uses the winding rule: the inside is what the paths surround more often in one direction than in the other. It
    // counts as operand 1.
    explicit Arrangement(std::span<const Path> paths);

    // Tells for each combination of operands whether their common area is part of the result. Index: 1 for the first
    // operand, 2 for the second, 3 for both.
    using Wanted = std::array<bool, 4>;

    struct Boundary {
        Path path;
        int ring;                   // the path that it comes from; the first one if there are several
        bool whole;                 // `path` is that path, unchanged
        double area;                // twice the area; negative for holes
        std::vector<POINT> polygon; // flattened, without a repeated first point
        RECT box;                   // bounds of the polygon
    };
    // Returns boundaries that never cross, though they may touch. Gaps that exist only because of rounding are closed.
    std::vector<Boundary> boundaries(const Wanted& wanted) const;

private:
    struct Ring {
        const Path* path;
        uint8_t operand;
        size_t pieces;
    };
    struct Segment {
        std::array<POINT, 4> points; // a straight segment contains its start and its end twice
        bool isCurve;
        int ring;
    };
    struct Chord {
        POINT start, end;
        int segment;
        double from, to; // parameters on the segment
    };
    struct Cut {
        uint32_t place;
        double part; // position on the chord, 0 to 1; the end of the chord comes last
        bool operator<(const Cut& other) const { return std::tie(part, place) < std::tie(other.part, other.place); }
    };
    struct Bend { // a place near the chord, which is moved to pass through it
        uint32_t chord;
        POINT at;
    };
    // A part of a chord between two cuts. Start and end are indices of places.
    struct Piece {
        uint32_t start, end;
        int segment;
        int order; // position along the segment
        double from, to;
    };
    struct Edge {
        uint32_t low, high; // indices of places
        uint32_t firstPiece, endPiece;
        // The operands whose inside ends here; with the winding rule: by how much the winding number is greater on the
        // left.
        int change;
    };
    // An edge with a direction: twice the index of the edge, plus 1 for the direction from its high to its low place.
    using Half = uint32_t;
    struct Run;

    void arrange();
    void addRing(const Path& path, uint8_t operand);
    void addChords(int segment);
    void cut();
    std::vector<Bend> findCrossings();
    void addPieces(const Chord& chord, std::span<const Cut> cuts);
    void merge();
    void sortAroundPlaces();
    void fillSides();
    int sidesAbove(uint32_t place, const class BoxTree& tree) const;
    int beyond(Half half, int side) const;

    uint32_t start(Half half) const { return half % 2 ? edges[half / 2].high : edges[half / 2].low; }
    uint32_t end(Half half) const { return start(half ^ 1); }
    uint32_t placeAt(POINT point) const;
    std::span<const Piece> piecesOf(Half half) const;
    std::vector<Half> follow(Half first, const std::vector<bool>& bounding) const;
    Boundary boundary(std::vector<Half> way) const;
    int wholeRing(std::span<const Half> way) const;
    bool isForward(const Piece& piece, Half half) const { return piece.start == start(half); }
    const Piece* pieceBehind(const Piece& piece, Half half, Half after) const;
    bool shareRing(Half half, Half after) const;
    void startAtJoint(std::vector<Half>& way) const;
    std::vector<Run> runs(std::vector<Half>& way) const;
    Path joined(const std::vector<Run>& runs) const;

    std::vector<Ring> rings;
    std::vector<Segment> segments;
    std::vector<Chord> chords;
    std::vector<POINT> places; // sorted by x, then y
    std::vector<Piece> pieces; // sorted by edge
    std::vector<Edge> edges;
    std::vector<uint32_t> fans; // for each place: index in `around` of the first half that starts there
    std::vector<Half> around;   // for each place: its halves, sorted by direction from +x towards +y
    std::vector<uint32_t> turn; // for each half: its index in `around`
    // For each half: the operands that contain its left side, or the winding number there. For a half in the direction
    // +x, left is the side towards +y.
    std::vector<int> left;
    const bool byWinding = false;
};
