/*
 * Checks closing, reversing, joining, storing and bounds of lines on two open sample paths,
 * `corner` with two straight links and `curve` with a single curve. Most expected nodes are
 * written out in full, so that links are compared as well as points.
 */
#include <gtest/gtest.h>

#include "v3_engine/base/archive.h"
#include "v3_engine/objects/polyline.h"

namespace {
using enum NodeLink;
using Nodes = std::vector<PathNode>;
const Nodes corner = {{{0, 0}, none, straight}, {{10, 0}, straight, straight}, {{10, 10}, straight, none}};
// Runs from (0, 0) to (30, 0); the two nodes between them are control points.
const Nodes curve = {
    {{0, 0}, none, firstLeg}, {{0, 30}, firstLeg, middleLeg}, {{30, 30}, middleLeg, lastLeg}, {{30, 0}, lastLeg, none}};

struct Line : CV3Polyline {
    explicit Line(const Nodes& nodes, bool closed = false) { SetNodes(nodes, closed, nullptr); }
};

TEST(Polyline, closesWithTheLastLinkItIsGiven) {
    Line line(corner);
    line.Close(straight, nullptr);
    EXPECT_TRUE(line.IsClosedShape());
    // The former end now has an outgoing link, and a copy of the first point follows as the new
    // end.
    EXPECT_EQ(line.GetNodes()[2], (PathNode{{10, 10}, straight, straight}));
    EXPECT_EQ(line.GetNodes()[3], (PathNode{{0, 0}, straight, none}));
    line.Close(straight, nullptr); // is closed already
    EXPECT_EQ(line.GetNodes().size(), 4);

    Line bent(corner);
    // Any link but `straight` asks for a curve. Its control points prolong half of each
    // neighbouring link: (10, 5) mirrored at (10, 10) gives (10, 15), and (5, 0) mirrored at (0,
    // 0) gives (-5, 0).
    bent.Close(firstLeg, nullptr);
    const Nodes added(bent.GetNodes().begin() + 2, bent.GetNodes().end());
    EXPECT_EQ(added, (Nodes{{{10, 10}, straight, firstLeg},
                            {{10, 15}, firstLeg, middleLeg},
                            {{-5, 0}, middleLeg, lastLeg},
                            {{0, 0}, lastLeg, none}}));
}

TEST(Polyline, keepsItsLinksWhenItIsReversed) {
    for (const Nodes& nodes : {corner, curve}) {
        Line line(nodes);
        line.Reverse(nullptr);
        for (size_t i = 0; i < nodes.size(); ++i) {
            const PathNode& before = nodes[nodes.size() - 1 - i];
            // The points come from the opposite end but the links from the same index, which works
            // because the links of both samples read the same in either direction.
            EXPECT_EQ(line.GetNodes()[i], (PathNode{before.point, nodes[i].in, nodes[i].out}));
        }
    }
}

TEST(Polyline, joinsAtEitherEndOfBoth) {
    // The end of the curve at (30, 0) is moved to an end of the corner, together with its control point.
    Line line(curve);
    // The end moves by (-20, 10), which takes the control point from (30, 30) to (10, 40).
    line.Join(Line(corner), PathEnd::end, PathEnd::end, CV3Polyline::Control::follows, nullptr);
    EXPECT_EQ(line.GetNodes(), (Nodes{curve[0],
                                      curve[1],
                                      {{10, 40}, middleLeg, lastLeg},
                                      {{10, 10}, lastLeg, straight},
                                      {{10, 0}, straight, straight},
                                      {{0, 0}, straight, none}}));
    Line other(curve);
    // Both lines start at (0, 0), so no point moves. The corner ends up in front and reversed,
    // since the curve keeps its direction.
    other.Join(Line(corner), PathEnd::start, PathEnd::start, CV3Polyline::Control::stays, nullptr);
    EXPECT_EQ(other.GetNodes(), (Nodes{{{10, 10}, none, straight},
                                       {{10, 0}, straight, straight},
                                       {{0, 0}, straight, firstLeg},
                                       curve[1],
                                       curve[2],
                                       curve[3]}));
}

TEST(Polyline, withoutLengthIsDegenerate) {
    EXPECT_TRUE(Line({}).IsDegenerate());
    EXPECT_TRUE(Line(Nodes{{{5, 5}}}).IsDegenerate());
    EXPECT_TRUE(Line({{{5, 5}, none, straight}, {{5, 5}, straight, none}}).IsDegenerate());
    // Differs from the case above only in its links: a curve can leave the place and return.
    EXPECT_FALSE(Line({{{5, 5}, none, firstLeg}, {{5, 5}, firstLeg, none}}).IsDegenerate());
    EXPECT_FALSE(Line(corner).IsDegenerate());
}

// The oldest records don't store whether a line is closed. An open one never counts as a closed shape.
TEST(Polyline, isClosedAsItsRecordSays) {
    // Writes the line and reads it into a new one with the same version. Nothing may be left over,
    // or reading and writing would disagree about the layout.
    const auto read = [](Line&& line, uint32_t version) {
        CV3Archive writer;
        line.Exchange(writer, version);
        const auto bytes = writer.TakeBytes();
        CV3Archive reader(bytes);
        CV3Polyline again;
        again.Exchange(reader, version);
        EXPECT_FALSE(reader.Failed());
        EXPECT_EQ(reader.GetLeft(), 0);
        EXPECT_EQ(again.GetNodes(), line.GetNodes());
        return again.IsClosedShape();
    };
    Nodes round = corner;
    // The path now goes from (0, 0) to (10, 0) and back, so its ends meet.
    round.back().point = round.front().point;
    EXPECT_TRUE(read(Line(round, true), 3));
    EXPECT_FALSE(read(Line(round, false), 3));
    EXPECT_TRUE(read(Line(round, false), 0));
    // SetNodes has already dropped the flag here, as the ends of the corner are apart.
    EXPECT_FALSE(read(Line(corner, true), 3));
}

TEST(Polyline, arrowsNeedRoom) {
    Line line(corner);
    CV3Pen pen;
    pen.style = 0;
    pen.width = 100;
    line.SetPen(pen, nullptr);
    // The points span 0 to 10 in both directions, and the pen adds its width of 100 on each side.
    EXPECT_EQ(line.GetBounds(), (CV3Bounds{-100, -100, 110, 110, true}));
    pen.endArrow = 1;
    line.SetPen(pen, nullptr);
    // With an arrow the margin grows to 3675 on each side, hence 10 + 3675 = 3685.
    EXPECT_EQ(line.GetBounds(), (CV3Bounds{-3675, -3675, 3685, 3685, true}));
}
} // namespace
