/*
 * Checks the boolean operations in two ways. Random shapes are combined and the result is compared
 * with its operands at a grid of places, where wrongPlaces() counts the differences; small boxes
 * and lines have results that are known point by point, which combined() returns as plain lists.
 * RandomShapes starts from a fixed seed, so the round or seed in a message helps to repeat a
 * failure. OutlineHolder owns the outlines while the lists for CreateOutput() hold bare pointers,
 * so the holders must outlive the call.
 */
#include "drawing/geometry/boolean.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>

#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/matrix.h"
#include "drawing/geometry/measure.h"
#include "drawing/geometry/shapes.h"
#include "drawing/geometry/test_shapes.h"

namespace {
using testing::ElementsAre;
using Points = std::vector<POINT>;

// Null, the result of an empty combination, becomes an empty list, so tests can expect
// ElementsAre() for it.
std::vector<Points> pointsOf(const tagMEGAPPLINE* outline) {
    std::vector<Points> lines;
    if (outline)
        for (const tagMEGAPLINE& line : *outline)
            lines.emplace_back(line.points, line.points + line.count);
    return lines;
}

std::vector<Points> combined(const std::vector<Path>& a, const std::vector<Path>& b, MPLOP_OP operation) {
    const OutlineHolder one = toOutline(a), other = toOutline(b);
    return pointsOf(OutlineHolder(MegaPPLineBoolean(one.get(), other.get(), operation)).get());
}

constexpr int page = 100'000, inch = 25'400;

// Free shapes cross at arbitrary angles, those on a grid often share edges and corners, and
// compound ones are results of earlier operations, which shows whether a result can be an operand
// again.
class RandomShapes {
public:
    enum Kind { free, onGrid, onInches, compound };
    explicit RandomShapes(Kind kind, unsigned seed = 1)
        : kind(kind)
        , random(seed) {}

    OutlineHolder next() {
        if (kind == onGrid) return toOutline(gridShape());
        if (kind == onInches) return toOutline(inchShape());
        OutlineHolder shape = toOutline(freeShape());
        // A compound shape is the first minus the second, united with the third. If the
        // subtraction leaves nothing, the union with null returns a copy of the third.
        for (MPLOP_OP operation : {opSubtract, opUnite}) {
            if (kind == free) break;
            const OutlineHolder other = toOutline(freeShape());
            shape.reset(MegaPPLineBoolean(shape.get(), other.get(), operation));
        }
        return shape;
    }

private:
    // The C++ standard fixes the numbers of mt19937 but not those of the distribution, so another
    // standard library may give other shapes for the same seed.
    int number(int low, int high) { return std::uniform_int_distribution(low, high)(random); }

    Path freeShape() {
        const int x = number(0, page), y = number(0, page), size = number(page / 10, page / 2);
        // Two in three are ellipses with half axes of `size` and 20 to 100 % of it, turned about
        // their centre by up to 90 degrees.
        if (number(0, 2) > 0) {
            const int height = size * number(20, 100) / 100;
            POINT c[] = {
                {x - size, y - height}, {x + size, y - height}, {x + size, y + height}, {x - size, y + height}};
            tagTRANSFORMMATRIX2D turn;
            mtMakeRotationMatrix(&turn, nullptr, x, y, number(0, 90));
            mtTransformPointInplace(c, 4, &turn);
            return ellipse(c);
        }
        Path path;
        const int corners = number(3, 12);
        for (int i = 0; i < corners; ++i) {
            // The angle grows steadily while the radius varies from 30 to 100 % of `size`, so the
            // polygon is jagged but its edges don't cross: even three corners are only 120 degrees
            // apart.
            const double angle = 6.283 * i / corners, r = size * number(30, 100) / 100.0;
            path.add({x + int(r * std::cos(angle)), y + int(r * std::sin(angle))}, nodeLine);
        }
        return close(path);
    }

    // These shapes have many common edges, corners and curves.
    Path gridShape() {
        // There are nine values per coordinate, 0 to 100000, so edges of two shapes often lie on
        // the same line.
        auto place = [&] { return number(0, 8) * 12500; };
        int left = place(), top = place(), right = place(), bottom = place();
        // Equal sides would make the shape flat. A left side greater than the right one is allowed
        // and can reverse the direction of the outline.
        if (left == right) right += 12500;
        if (top == bottom) bottom += 12500;
        const POINT c[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
        if (number(0, 2) > 0) return ellipse(c);
        Path path = polyline({c[0], c[1], c[2], c[3]});
        if (number(0, 1)) path.points[1] = {place(), place()}; // the edges may cross now
        return close(path);
    }

    // Boxes and ellipses that are small compared with the page. Many touch others at a corner or in the middle of a
    // side.
    Path inchShape() {
        const int left = number(0, 11) * inch, top = number(0, 11) * inch;
        const int right = left + number(1, 3) * inch, bottom = top + number(1, 3) * inch;
        const POINT c[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
        return number(0, 1) ? ellipse(c) : box(left, top, right, bottom);
    }

    static Path ellipse(const POINT* c) {
        return Path(OutlineHolder(CreateMegaPPLineAsCircle(c, c + 1, c + 2, c + 3, 0, 0, 0))->lines[0]);
    }
    static Path close(Path path) {
        // The last node now continues with a line to the repeated first point, which becomes the
        // end instead. The path needs at least one point.
        path.flags.back() = nodeLine;
        path.add(path.points[0], nodeEnd);
        path.closed = true;
        return path;
    }

    const Kind kind;
    std::mt19937 random;
};

// Compares the result with the places that the shapes cover. Skips places near edges.
int wrongPlaces(const tagMEGAPPLINE* result, std::span<tagMEGAPPLINE* const> shapes, MPLOP_OP operation,
                int extent = page) {
    std::vector<MSPPOLY> polygons;
    for (const tagMEGAPPLINE* shape : shapes)
        polygons.push_back(MegaPPLineToMSPPOLY(shape));
    const MSPPOLY covered = MegaPPLineToMSPPOLY(result);
    int wrong = 0;
    // For a page of 100000 the step is 4001, which gives 50 x 50 places. They start at -50000, and
    // after the first one no coordinate is a multiple of 12500, where the sides of grid shapes
    // are.
    const int step = extent / 25 + 1;
    // A free shape reaches at most half a page from its centre, which is on the page, so this
    // range covers it whole.
    for (LONG y = -extent / 2; y < extent * 3 / 2; y += step)
        for (LONG x = -extent / 2; x < extent * 3 / 2; x += step) {
            const POINT q = {x, y};
            const auto holds = [&](const MSPPOLY& shape) { return bool(IsPointInPolySet(&shape, &q)); };
            const auto isNear = [&](const MSPPOLY& shape) { return bool(IsPointNearPolySet(&shape, &q, 200)); };
            const bool expected = operation == opIntersect ? std::ranges::all_of(polygons, holds)
                                  : operation == opUnite
                                      ? std::ranges::any_of(polygons, holds)
                                      : holds(polygons[0]) && std::none_of(polygons.begin() + 1, polygons.end(), holds);
            // A difference counts only away from the edges of all operands, because rounding can
            // move an edge slightly. The operands suffice for this, as the edges of a correct
            // result come from them.
            wrong += expected != holds(covered) && std::ranges::none_of(polygons, isNear);
        }
    return wrong;
}

int wrongPlaces(std::span<tagMEGAPPLINE*> all, MPLOP_OP operation, int extent = page) {
    // Subtraction takes the first shape from the first list and the others from the second. The
    // other operations take all from the first list, and CreateOutput() doesn't use the second
    // list for them.
    const int count = int(all.size()), firstCount = operation == opSubtract ? 1 : count;
    const OutlineHolder together(
        MEGAPPLINE_Operator().CreateOutput(all.data(), firstCount, all.data() + 1, count - 1, operation));
    return wrongPlaces(together.get(), all, operation, extent);
}
} // namespace

TEST(Boolean, resultsOfRandomShapesHoldThePlacesThatTheyShould) {
    for (auto kind : {RandomShapes::free, RandomShapes::onGrid, RandomShapes::compound}) {
        RandomShapes shapes(kind);
        for (int round = 0; round < 200; ++round) {
            const OutlineHolder a = shapes.next(), b = shapes.next();
            tagMEGAPPLINE* const both[] = {a.get(), b.get()};
            for (MPLOP_OP operation : {opIntersect, opSubtract, opUnite}) {
                const OutlineHolder result(MegaPPLineBoolean(a.get(), b.get(), operation));
                EXPECT_EQ(0, wrongPlaces(result.get(), both, operation))
                    << "kind " << kind << ", round " << round << ", operation " << operation;
            }
        }
    }
}

TEST(Boolean, manyShapesGiveWhatOneAfterAnotherGives) {
    struct Case {
        int count;
        double scale; // size of the page on which they are distributed
    };
    // With 0.5, 20 shapes crowd the page; with 0.2, 60 small ones leave more pairs apart, which
    // exercises the shortcuts by bounding box.
    for (const auto& [count, scale] : {Case{20, 0.5}, {60, 0.2}})
        for (auto kind : {RandomShapes::free, RandomShapes::onGrid, RandomShapes::compound}) {
            RandomShapes random(kind);
            std::mt19937 places(7);
            std::vector<OutlineHolder> shapes;
            std::vector<tagMEGAPPLINE*> all;
            while (int(all.size()) < count) {
                OutlineHolder shape = random.next();
                if (!shape) continue;
                // The remainder keeps the reduced page inside the full one: with 0.5, x is 0 to
                // 49999.
                const int size = int(page * scale), x = int(places() % unsigned(page - size)),
                          y = int(places() % unsigned(page - size));
                tagTRANSFORMMATRIX2D smaller;
                mtMakeRectTrnMatrix(&smaller, nullptr, {0, 0, page, page}, {x, y, x + size, y + size});
                mtTransformMegalineInplace(shape.get(), &smaller);
                all.push_back(shape.get());
                shapes.push_back(std::move(shape));
            }
            for (const MPLOP_OP operation : {opUnite, opSubtract, opIntersect})
                EXPECT_EQ(0, wrongPlaces(all, operation)) << kind << ' ' << scale << ' ' << operation;
        }
}

TEST(Boolean, ellipsesAndBoxesOnAGridLoseNoArea) {
    for (const unsigned seed : {47, 57, 147}) {
        RandomShapes random(RandomShapes::onInches, seed);
        std::vector<OutlineHolder> shapes(50);
        std::vector<tagMEGAPPLINE*> all;
        for (OutlineHolder& shape : shapes)
            all.push_back((shape = random.next()).get());
        for (const MPLOP_OP operation : {opUnite, opSubtract})
            EXPECT_EQ(0, wrongPlaces(all, operation, 12 * inch)) << seed << ' ' << operation;
    }
}

TEST(Boolean, holesThatTouchTheirOutlineStayHoles) {
    const Path corner = polyline({{0, 0},
                                  {40'000, 0},
                                  {40'000, 40'000},
                                  {100'000, 40'000},
                                  {100'000, 100'000},
                                  {0, 100'000},
                                  {2000, 80'000},
                                  {0, 60'000},
                                  {2000, 40'000},
                                  {0, 20'000}},
                                 true),
               hole = polyline({{40'000, 40'000}, {80'000, 60'000}, {60'000, 90'000}}, true);
    // The two distant boxes fill up the list to four. unite() then pairs the shape with one of
    // them first, from which it lies apart, and the shape meets `onEdge` only in the last step.
    const OutlineHolder shape = toOutline(std::vector{corner, hole}), one = toOutline(box(200'000, 0, 201'000, 1000)),
                        other = toOutline(box(300'000, 0, 301'000, 1000)),
                        onEdge = toOutline(box(75'000, 55'000, 85'000, 65'000));
    tagMEGAPPLINE* all[] = {shape.get(), one.get(), other.get(), onEdge.get()};
    const OutlineHolder united(MEGAPPLINE_Operator().CreateOutput(all, 4, nullptr, 0, opUnite));
    const MSPPOLY polygons = MegaPPLineToMSPPOLY(united.get());
    // (60000, 70000) is in the hole. So is (76000, 59000), as the hole's edge passes y = 58000
    // there, but `onEdge` covers it. (60000, 20000) is in the corner that the outline leaves out.
    const std::pair<POINT, bool> places[] = {
        {{10'000, 90'000}, true}, {{60'000, 70'000}, false}, {{76'000, 59'000}, true}, {{60'000, 20'000}, false}};
    for (const auto& [place, isInside] : places)
        EXPECT_EQ(bool(IsPointInPolySet(&polygons, &place)), isInside) << place.x;
}

// The second operand is moved by one unit, and closed lines start and end at a crossing, for compatibility with stored
// drawings.
TEST(Boolean, boxes) {
    const Path large = box(0, 0, 10000, 10000), shifted = box(5000, 5000, 15000, 15000),
               far = box(20000, 0, 30000, 9000);
    const Path small = box(2000, 2000, 4000, 4000);
    const Points largePoints = large.points;
    const Points smallOff = {{1999, 1999}, {3999, 1999}, {3999, 3999}, {1999, 3999}, {1999, 1999}};

    EXPECT_THAT(combined({large}, {far}, opIntersect), ElementsAre());
    EXPECT_THAT(combined({large}, {far}, opSubtract), ElementsAre(largePoints));
    EXPECT_THAT(combined({large}, {far}, opUnite), ElementsAre(largePoints, testing::SizeIs(5)));
    EXPECT_THAT(combined({large}, {small}, opIntersect), ElementsAre(smallOff));
    EXPECT_THAT(combined({large}, {small}, opSubtract), ElementsAre(largePoints, small.points));
    EXPECT_THAT(combined({small}, {large}, opSubtract), ElementsAre());
    EXPECT_THAT(combined({small}, {large}, opUnite), ElementsAre(testing::SizeIs(5)));
    // The union has eight corners, and the first point is repeated at the end.
    EXPECT_THAT(combined({large}, {shifted}, opUnite), ElementsAre(testing::SizeIs(9)));
    const auto common = combined({large}, {shifted}, opIntersect);
    ASSERT_THAT(common, ElementsAre(testing::SizeIs(5)));
    EXPECT_EQ(common[0].front(), common[0].back());
    // The small box is in the hole, so the intersection is empty.
    EXPECT_THAT(combined({large, box(1000, 1000, 9000, 9000)}, {small}, opIntersect), ElementsAre());
}

// Combines all pairs of boxes on a 4 x 4 grid. The result must consist of complete cells, with all corners on the grid.
TEST(Boolean, shapesThatShareEdgesLeaveNoHairlines) {
    constexpr int cell = 1000, cells = 4;
    std::vector<OutlineHolder> boxes;
    // Each number encodes a box in base 4: 228 gives left 0, top 1, right 3 and bottom 4. Of the
    // 256 numbers, 100 give a box with an area, so 10000 pairs are tested.
    for (int i = 0; i < cells * cells * cells * cells; ++i) {
        const int left = i % cells, top = i / cells % cells, right = i / 16 % cells + 1, bottom = i / 64 + 1;
        if (left < right && top < bottom)
            boxes.push_back(toOutline(box(left * cell, top * cell, right * cell, bottom * cell)));
    }
    auto check = [&](const OutlineHolder& result, auto expected) {
        int wrong = 0;
        const MSPPOLY polygons = MegaPPLineToMSPPOLY(result.get());
        for (int i = 0; i < cells * cells; ++i) {
            // The middle is half a cell away from the nearest grid line, so the answer is never in
            // doubt.
            const POINT middle = {i % cells * cell + cell / 2, i / cells * cell + cell / 2};
            wrong += bool(IsPointInPolySet(&polygons, &middle)) != expected(middle);
        }
        for (const Points& line : pointsOf(result.get()))
            wrong += int(std::count_if(line.begin(), line.end(), [=](POINT p) { return p.x % cell || p.y % cell; }));
        return wrong;
    };
    auto holds = [](const OutlineHolder& shape, POINT q) {
        // Points 0 and 2 are opposite corners, the one with the smaller coordinates first, as
        // box() creates them.
        const POINT *low = shape->lines[0].points, *high = low + 2;
        return q.x > low->x && q.x < high->x && q.y > low->y && q.y < high->y;
    };
    int wrong = 0;
    for (const OutlineHolder& a : boxes)
        for (const OutlineHolder& b : boxes) {
            const OutlineHolder rest(MegaPPLineBoolean(a.get(), b.get(), opSubtract));
            wrong += check(rest, [&](POINT q) { return holds(a, q) && !holds(b, q); });
            auto inEither = [&](POINT q) { return holds(a, q) || holds(b, q); };
            const OutlineHolder both(MegaPPLineBoolean(a.get(), b.get(), opUnite));
            wrong += check(both, inEither);
            // Subtracting b and uniting with it again must cover the same cells as the plain
            // union, with the same number of lines. A gap along the common edge could show as an
            // extra line or as a point off the grid.
            const OutlineHolder again(MegaPPLineBoolean(rest.get(), b.get(), opUnite));
            wrong += check(again, inEither);
            wrong += again->count != both->count;
        }
    EXPECT_EQ(0, wrong);
    // The ends of the common edge now lie within straight sides and must disappear, or there would
    // be seven points.
    EXPECT_THAT(combined({box(0, 0, 10, 10)}, {box(10, 0, 20, 10)}, opUnite), ElementsAre(testing::SizeIs(5)));
}

TEST(Boolean, curvesStayCurves) {
    const POINT c[] = {{0, 0}, {20000, 0}, {20000, 20000}, {0, 20000}};
    const OutlineHolder circle(CreateMegaPPLineAsCircle(c, c + 1, c + 2, c + 3, 0, 0, 0));
    const OutlineHolder half = toOutline(box(-5000, -5000, 5000, 25000));
    const OutlineHolder result(MegaPPLineBoolean(circle.get(), half.get(), opSubtract));
    ASSERT_EQ(1, result->count);
    const tagMEGAPLINE& line = result->lines[0];
    EXPECT_EQ(4, std::count(line.flags, line.flags + line.count, nodeCurve)) << "two whole quarters and two parts";
    // These are the start, three more points for each of the four curves, and the end of the line
    // that closes the cut: 1 + 12 + 1.
    EXPECT_EQ(14, line.count);
}

TEST(Boolean, openLinesAreClippedDroppedOrKept) {
    const Path square = box(0, 0, 10000, 10000), line = polyline({{-5000, 5000}, {5000, 5000}, {5000, 20000}});
    // The line enters at x = 0 and leaves at y = 9999, one unit before the edge at 10000. Its
    // corner inside is kept.
    EXPECT_THAT(combined({line}, {square}, opIntersect), ElementsAre(Points{{0, 5000}, {5000, 5000}, {5000, 9999}}));
    EXPECT_THAT(combined({square}, {line}, opIntersect), ElementsAre(testing::SizeIs(3)));
    EXPECT_THAT(combined({line, square}, {box(20000, 0, 30000, 10000)}, opSubtract), ElementsAre(square.points));
    EXPECT_THAT(combined({line}, {square}, opUnite), ElementsAre(testing::SizeIs(5), line.points));

    // Starts inside, leaves downwards, returns, leaves to the right and returns, so three parts
    // are inside, listed in the order along the line.
    const Path thereAndBack = polyline({{5000, 5000}, {5000, 20000}, {5000, 5000}, {20000, 5000}, {5000, 5000}});
    EXPECT_THAT(combined({thereAndBack}, {square}, opIntersect),
                ElementsAre(Points{{5000, 5000}, {5000, 9999}}, Points{{5000, 9999}, {5000, 5000}, {9999, 5000}},
                            Points{{9999, 5000}, {5000, 5000}}));
    // Touches the edge in one point without entering, which must not leave a part of no length.
    const Path touching = polyline({{-5000, 0}, {0, 5000}, {-5000, 10000}});
    EXPECT_THAT(combined({touching}, {square}, opIntersect), ElementsAre());
    // The inner box is a hole by the even-odd rule, so clip() takes it out of the part that is
    // inside the outer box.
    EXPECT_THAT(
        combined({polyline({{-5000, 5000}, {15000, 5000}})}, {square, box(2000, 2000, 8000, 8000)}, opIntersect),
        ElementsAre(Points{{0, 5000}, {1999, 5000}}, Points{{7999, 5000}, {9999, 5000}}));
}

TEST(Boolean, nestedAndCrossingRingsBecomeRegions) {
    // The order is mixed, and the empty path is dropped for having fewer than two points. The
    // island is listed first but has depth 1, so the outermost box still becomes the first region.
    const OutlineHolder nested =
        outlineOf({box(4000, 4000, 6000, 6000), box(0, 0, 10000, 10000), box(2000, 2000, 8000, 8000), Path()});
    const Shape shape = StructureMegaPPLine(*nested);
    ASSERT_EQ(2u, shape.regions.size());
    EXPECT_EQ(1u, shape.regions[0].holes.size());
    EXPECT_EQ(4000, shape.regions[1].outer.box.left) << "the innermost ring is an island";

    // The common square from 5000 to 10000 is outside, which leaves two L-shaped areas that touch
    // only at corners.
    const OutlineHolder crossing = outlineOf({box(0, 0, 10000, 10000), box(5000, 5000, 15000, 15000)});
    EXPECT_EQ(2u, StructureMegaPPLine(*crossing).regions.size());
}

TEST(Boolean, listsOfShapes) {
    const OutlineHolder a = toOutline(box(0, 0, 9000, 9000)), b = toOutline(box(20000, 0, 29000, 9000)),
                        c = toOutline(box(40000, 0, 49000, 9000)), all = toOutline(box(-5000, -5000, 90000, 90000));
    tagMEGAPPLINE* shapes[] = {a.get(), b.get(), c.get()};
    tagMEGAPPLINE* outer[] = {all.get()};
    auto create = [&](tagMEGAPPLINE** first, int firstCount, tagMEGAPPLINE** second, int secondCount, int operation) {
        return pointsOf(OutlineHolder(MEGAPPLINE_Operator().CreateOutput(first, firstCount, second, secondCount,
                                                                         MPLOP_OP(operation)))
                            .get());
    };
    const auto united = create(shapes, 3, nullptr, 0, opUnite);
    ASSERT_EQ(3u, united.size());
    EXPECT_LT(united[0][0].x, united[1][0].x);
    EXPECT_LT(united[1][0].x, united[2][0].x);
    EXPECT_EQ(4u, create(outer, 1, shapes, 3, opSubtract).size()) << "the shape and three holes";
    // The first two have nothing in common, so the result is null before the third is reached, and
    // stays null.
    EXPECT_TRUE(create(shapes, 3, nullptr, 0, opIntersect).empty());
    EXPECT_TRUE(create(shapes, 3, nullptr, 0, 2).empty()) << "no operation has this number";

    EXPECT_EQ(nullptr, MegaPPLineBoolean(nullptr, a.get(), opIntersect));
    EXPECT_EQ(nullptr, MegaPPLineBoolean(nullptr, a.get(), opSubtract));
    EXPECT_EQ(1u, pointsOf(OutlineHolder(MegaPPLineBoolean(a.get(), nullptr, opSubtract)).get()).size());
}
