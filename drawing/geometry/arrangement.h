// Closed polylines of two operands laid over each other. Where edges meet, cross or run along each other they are cut,
// and the cut places moved to whole units, so that afterwards edges share nothing but their ends or everything. Each
// side of an edge then knows whether it lies inside either operand (by the even-odd rule): what a boolean operation
// gives is bounded by the edges with a wanted and an unwanted side.
//
// Curves take part as fine chords that remember their curve, and are curves again in the result.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <tuple>
#include <vector>

#include "drawing/geometry/path.h"

class Arrangement {
public:
    // Looks at the paths as long as it lives. The second operand's are numbered after the first one's. When the first
    // one comes from an arrangement, only what lies in the box around the second one can change: long stretches of the
    // rest take part as a single edge.
    Arrangement(std::span<const Path> first, std::span<const Path> second, std::optional<RECT> changing = {});
    // By the winding rule: what the paths go round more often one way than the other is inside, and wanted as 1.
    explicit Arrangement(std::span<const Path> paths);

    // Whether places are wanted, by what they lie in: 1 for the first operand, 2 for the second, 3 for both.
    using Wanted = std::array<bool, 4>;

    struct Boundary {
        Path path;
        int ring;                   // the path that it comes from, or the first of them
        bool whole;                 // `path` is that one, unchanged
        double area;                // twice the area; below zero for holes
        std::vector<POINT> polygon; // without curves, and without the first point again
        RECT box;                   // of the polygon
    };
    // Never crossing, though they may touch. Gaps that only rounding has opened are left out.
    std::vector<Boundary> boundaries(const Wanted& wanted) const;

private:
    struct Ring {
        const Path* path;
        uint8_t operand;
        size_t pieces;
    };
    struct Segment {
        std::array<POINT, 4> points; // a straight one has its start and its end twice
        bool isCurve;
        int ring;
        int stretch = -1; // these points are then the first and the last two of its chords
    };
    struct Stretch { // many segments of a path, between two of its points
        int first, last;
        std::vector<POINT> chords;
    };
    struct Chord {
        POINT start, end;
        int segment;
        double from, to; // of the segment's parameter
    };
    struct Cut {
        uint32_t place;
        double part; // of the chord up to here; its end comes last
        bool operator<(const Cut& other) const { return std::tie(part, place) < std::tie(other.part, other.place); }
    };
    struct Bend { // a chord goes there although it doesn't pass there
        uint32_t chord;
        POINT at;
    };
    // What is left of a chord between two cuts, named by the numbers of its places.
    struct Piece {
        uint32_t start, end;
        int segment;
        int order; // along the segment
        double from, to;
    };
    struct Edge {
        uint32_t low, high; // places
        uint32_t firstPiece, endPiece;
        int change; // the operands whose inside ends here, or how much further paths go round its left side
    };
    // An edge in one direction: twice its number, from the low place to the high one; one more for the way back.
    using Half = uint32_t;
    struct Run;

    void arrange();
    void addRing(const Path& path, uint8_t operand);
    void addChords(int segment);
    int endOfStretch(const tagMEGAPLINE& line, int begin) const;
    void addStretch(const tagMEGAPLINE& line, int ring, int begin, int end);
    void cut();
    std::vector<Bend> findCrossings();
    void addPieces(const Chord& chord, std::span<const Cut> cuts);
    void merge();
    void sortAroundPlaces();
    void fillSides();
    int rightOf(Half half, const class BoxTree& tree) const;
    int beyond(Half half, int side) const;

    uint32_t start(Half half) const { return half % 2 ? edges[half / 2].high : edges[half / 2].low; }
    uint32_t end(Half half) const { return start(half ^ 1); }
    bool isStretch(const auto& part) const { return segments[size_t(part.segment)].stretch >= 0; }
    uint32_t placeAt(POINT point) const;
    POINT towards(Half half) const; // where it leads at first
    std::span<const Piece> piecesOf(Half half) const;
    const Segment* stretchOf(Half half) const; // null: it is a single chord
    std::vector<std::vector<Half>> waysAlong(std::vector<bool> bounding) const;
    void startAtLowest(std::vector<std::vector<Half>>& ways) const;
    std::vector<Half> follow(Half first, const std::vector<bool>& bounding) const;
    Boundary boundary(std::vector<Half> way) const;
    int wholeRing(std::span<const Half> way) const;
    bool isForward(const Piece& piece, Half half) const { return piece.start == start(half); }
    const Piece* pieceBehind(const Piece& piece, Half half, Half after) const;
    bool shareRing(Half half, Half after) const;
    void startAtJoint(std::vector<Half>& way) const;
    std::vector<Run> runs(std::vector<Half>& way) const;
    Path joined(const std::vector<Run>& runs) const;
    void appendStretch(Path& path, const Run& run) const;

    std::vector<Ring> rings;
    std::vector<Segment> segments;
    std::vector<Stretch> stretches;
    std::vector<Chord> chords;
    std::vector<POINT> places; // sorted by x, then y
    std::vector<Piece> pieces; // those of an edge one after another
    std::vector<Edge> edges;
    std::vector<uint32_t> fans; // where the halves that start at each place begin in `around`
    std::vector<Half> around;   // sorted by direction, from +x towards +y
    std::vector<uint32_t> turn; // where each half stands in `around`
    // What lies on the side towards +y of a half that runs along +x: operands, or how often paths go round it.
    std::vector<int> left;
    const bool byWinding = false;
    const std::optional<RECT> changing;
};
