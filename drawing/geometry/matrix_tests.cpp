/*
 * Pins down how 2D transform matrices are built, combined, inverted and applied to points,
 * outlines and rectangles, and how transform paths chain steps or place series of copies. Single
 * points go through a matrix in two ways: as floats, compared within 0.01, and as integers where
 * the rounding itself matters. A positive angle turns +x towards -y, so 90 degrees takes (1000, 0)
 * to (0, -1000). The series tests turn matrices back into positions by adding up their shifts.
 */
#include "drawing/geometry/matrix.h"

#include <gtest/gtest.h>

#include "drawing/geometry/flatten.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/test_shapes.h"
#include "drawing/geometry/transform_path.h"

namespace {
using Matrix = tagTRANSFORMMATRIX2D;

tagFPOINT mapped(const Matrix& matrix, POINT point) {
    tagFPOINT result;
    mtTransformPointToFloat(&point, &result, 1, &matrix);
    return result;
}
POINT rounded(const Matrix& matrix, POINT point) {
    POINT result;
    mtTransformPoint(&point, &result, 1, &matrix);
    return result;
}

// The point comes last and is variadic because the preprocessor splits a braced {200, 100} at its
// comma; __VA_ARGS__ joins the halves again. The block around the body lets one test use the macro
// repeatedly without clashes over `p`.
#define EXPECT_MAPPED(x1, y1, matrix, ...)                                                                             \
    {                                                                                                                  \
        const tagFPOINT p = mapped(matrix, POINT __VA_ARGS__);                                                         \
        EXPECT_NEAR(x1, p.x, 0.01);                                                                                    \
        EXPECT_NEAR(y1, p.y, 0.01);                                                                                    \
    }
} // namespace

// Stored drawings depend on this rounding, also of negative coordinates.
TEST(Matrix, roundsByAddingAHalfAndCutting) {
    // -5 + 0.5 = -4.5 is cut to -4, but 5 + 0.5 is cut to 5. So even the identity moves negative
    // whole numbers up by one.
    EXPECT_EQ((POINT{-4, -6}), rounded({}, {-5, -7}));
    EXPECT_EQ((POINT{5, 7}), rounded({}, {5, 7}));
    EXPECT_EQ((POINT{3, -2}), rounded({0.5, 0, 0, 0.5}, {5, -5}));
    Matrix quarterTurn;
    mtMakeRotationMatrix(&quarterTurn, nullptr, 0, 0, 90);
    // The exact y is -1000, which the same rule turns into -999.
    EXPECT_EQ((POINT{0, -999}), rounded(quarterTurn, {1000, 0}));
    // 5 * 1e9 is too far out for a coordinate and is limited to farthestPlace.
    EXPECT_EQ((POINT{farthestPlace, 0}), rounded({1e9, 0, 0, 1}, {5, 0}));
}

TEST(Matrix, makers) {
    Matrix m, inverse;
    mtMakeRotationMatrix(&m, nullptr, 100, 100, 90);
    EXPECT_MAPPED(100, 0, m, {200, 100});
    mtMakeScaleMatrix(&m, nullptr, 10, 10, 2, 3);
    EXPECT_MAPPED(30, 40, m, {20, 20});
    mtMakeSkewMatrix(&m, nullptr, 1, 0, 0, 10);
    EXPECT_MAPPED(-10, 20, m, {0, 20});
    mtMakeMirrorMatrix(&m, nullptr, 0, 0, 100, 0);
    EXPECT_MAPPED(10, -20, m, {10, 20});
    mtMakeMirrorMatrix(&m, nullptr, 0, 0, 50, 50);
    EXPECT_MAPPED(20, 10, m, {10, 20});
    // Both points of the axis are equal, so it has no direction. It then counts as horizontal: y =
    // 2 * 5 - 20 = -10, and x stays.
    mtMakeMirrorMatrix(&m, nullptr, 5, 5, 5, 5);
    EXPECT_MAPPED(10, -10, m, {10, 20});
    // The source is 10 wide and 0 high, the target runs 20 to the left and 40 down. Only the size
    // of the width counts: x = 100 + 10 * 20 / 10 = 120, and y = 50 + 10 = 60 with factor 1.
    mtMakeRectTrnMatrix(&m, nullptr, {10, 10, 20, 10}, {100, 50, 80, 90});
    EXPECT_MAPPED(120, 60, m, {20, 20}); // doesn't reflect, and doesn't scale a side of length 0
    mtMakeZoomMatrix(&m, &inverse, 0, 1, 2, 3, 4);
    EXPECT_EQ(1, inverse.m11);
    // The first point stays fixed and the second one goes to the third, which here means a turn
    // and a scale by 3.
    mtMakeLineScaleMatrix(&m, nullptr, {10, 10}, {20, 10}, {10, 40});
    EXPECT_MAPPED(10, 40, m, {20, 10});
    EXPECT_MAPPED(10, 10, m, {10, 10});
    mtMakeLineLengthMatrix(&m, {0, 0}, {30, 40}, 100);
    EXPECT_MAPPED(60, 80, m, {30, 40});
    EXPECT_MAPPED(-4, 3, m, {-4, 3}); // coordinates perpendicular to the line don't change
}

TEST(Matrix, productsAndInverses) {
    Matrix shift, shiftBack, turn, turnBack, both, inverse, one;
    mtMakeOffsetMatrix(&shift, &shiftBack, 10, 0);
    mtMakeRotationMatrix(&turn, &turnBack, 7, 3, 30);
    mtCombineTransformMatrix2D(&both, &shift, &turn);
    ASSERT_TRUE(mtInvertMatrix(&inverse, &both));
    // The inverse of a product takes the single inverses in the opposite order: the turn came
    // last, so it is undone first.
    mtCombineTransformMatrix2D(&one, &turnBack, &shiftBack);
    for (const Matrix& back : {inverse, one}) {
        Matrix identity;
        mtCombineTransformMatrix2D(&identity, &both, &back);
        EXPECT_MAPPED(123, 456, identity, {123, 456});
    }
    mtMakeRotationMatrix(&turn, nullptr, 0, 0, 90);
    mtCombineTransformMatrix2D(&both, &shift, &turn);
    // The shift acts first: (0, 0) goes to (10, 0) and then to (0, -10). In the other order the
    // result would be (10, 0).
    EXPECT_MAPPED(0, -10, both, {0, 0});
    // A failed inversion must leave its target as it was, so the old value is kept for comparison.
    const Matrix before = inverse, flat = {2, 0, 0, 0};
    EXPECT_FALSE(mtInvertMatrix(&inverse, &flat));
    EXPECT_EQ(before, inverse);
}

TEST(Matrix, degenerate) {
    Matrix turn, skew;
    mtMakeRotationMatrix(&turn, nullptr, 0, 0, 37);
    mtMakeSkewMatrix(&skew, nullptr, 1000, 0, 0, 0);
    // An empty initializer gives the identity, which differs from the all-zero matrix at the end
    // of the list.
    const std::pair<Matrix, bool> cases[] = {
        {{}, false}, {turn, false}, {{1, 0, 0, 0}, true}, {skew, true}, {{0, 0, 0, 0}, true}};
    for (const auto& [matrix, degenerate] : cases)
        EXPECT_EQ(degenerate, mtIsDegenerateMatrix(&matrix)) << matrix.m11 << " " << matrix.m21;
}

TEST(Matrix, outlinesAndRectangles) {
    // Maps x to 100 - x / 2 and y to y / 2, so the corner (10, 20) goes to (95, 10).
    const Matrix half = {-0.5, 0, 0, 0.5, 100, 0};
    const OutlineHolder outline = toOutline(box(0, 0, 10, 20));
    tagMEGAPPLINE* copy = nullptr;
    ASSERT_EQ(S_OK, DuplicateMegaPPLine(outline.get(), &copy, &half));
    EXPECT_EQ((POINT{95, 10}), copy->lines[0].points[2]);
    EXPECT_EQ(1, copy->lines[0].closed);
    mtFreeMegaline(copy);
    // `copy` still holds the freed address here, so the next check shows that a failed call sets
    // it to null.
    EXPECT_EQ(E_INVALIDARG, DuplicateMegaPPLine(nullptr, &copy, &half));
    EXPECT_EQ(nullptr, copy);
    EXPECT_EQ(S_OK, mtTransformMegalineInplace(outline.get(), &half));
    EXPECT_EQ((POINT{95, 10}), outline->lines[0].points[2]);
    RECT rect = {0, 0, 10, 20};
    EXPECT_EQ(S_OK, mtTransformRectInplace(&rect, 1, &half));
    EXPECT_EQ((RECT{100, 0, 95, 10}), rect) << "two corners, not a bounding box";
    EXPECT_EQ(E_INVALIDARG, mtTransformRect(&rect, nullptr, 1, &half));
}

TEST(TransformPath, stepsActOneAfterAnother) {
    // Starts with other values than the identity to show that creating the path resets the
    // caller's matrix. The path keeps writing to `own`, which therefore has to outlive it.
    Matrix own = {0, 1, -1, 0, 5, 5};
    Holder<IVnxTransformPath> path;
    ASSERT_EQ(S_OK, CreateTransformPath(path.out(), &own));
    EXPECT_EQ(Matrix(), own);
    path->Rotate(90);
    path->Translate(10, 0);
    // First (1000, 0) turns to (0, -1000), then it moves by 10. With the steps swapped below, the
    // point is already at 1010 when it turns.
    EXPECT_MAPPED(10, -1000, own, {1000, 0});
    path->Reset();
    path->Translate(10, 0);
    path->Rotate(90);
    EXPECT_MAPPED(0, -1010, own, {1000, 0});
    path->Reset();
    path->Skew(45, 0);
    EXPECT_MAPPED(100, 100, own, {0, 100});
    // Scales the skewed point (100, 100). Scaling before the skew would give (300, 300) instead.
    path->Scale(2, 3);
    EXPECT_MAPPED(200, 300, own, {0, 100});
}

namespace {
// Returns the positions of the copies. Each transform is relative to the previous copy.
std::vector<POINT> places(IVnxTransformPathEnum& series, POINT start) {
    std::vector<POINT> result;
    for (Holder<IVnxTransformPath> path; series.Next(path.out()) == S_OK;) {
        Matrix* matrix;
        path->GetMatrix(&matrix);
        // Reads only the shift, cut to whole units, so turns of the copies don't show up in the
        // result.
        start = {start.x + LONG(matrix->dx), start.y + LONG(matrix->dy)};
        result.push_back(start);
    }
    return result;
}
} // namespace

TEST(TransformPath, copiesInAGrid) {
    Holder<IVnxTransformPathEnum> grid;
    ASSERT_EQ(S_OK, mtGetArrayCopyTransformPath(grid.out(), 3, 2, 100, 50));
    // Six cells give five copies, because the source itself fills the first one. Rows are filled
    // one after another; the step from (200, 0) to (0, 50) is a shift by (-200, 50).
    const std::vector<POINT> expected = {{100, 0}, {200, 0}, {0, 50}, {100, 50}, {200, 50}};
    EXPECT_EQ(expected, places(*grid, {0, 0}));
    grid->Reset();
    EXPECT_EQ(expected, places(*grid, {200, 50})) << "they go on from the last place";
    // With -2 and -3 the product is positive, so a check of the product alone wouldn't reject it.
    for (auto [columns, rows] : {std::pair(1, 1), {0, 5}, {-2, -3}}) {
        mtGetArrayCopyTransformPath(grid.out(), columns, rows, 100, 50);
        int32_t count;
        grid->GetCount(&count);
        EXPECT_EQ(0, count);
        EXPECT_TRUE(places(*grid, {}).empty());
    }
}

TEST(TransformPath, copiesAlongACurve) {
    const OutlineHolder line = toOutline(polyline({{0, 0}, {100, 0}, {100, 100}})),
                        square = toOutline(box(0, 0, 100, 100));
    Holder<IVnxTransformPathEnum> series;
    // Three copies on an open line of length 200 stand at 0, 100 and 200. The first shift, (-7,
    // -7), leads from the given source point to the start of the line.
    ASSERT_EQ(S_OK, CreateCurveTransformPathEnum(series.out(), {7, 7}, 3, false, false, line.get()));
    EXPECT_EQ((std::vector<POINT>{{0, 0}, {100, 0}, {100, 100}}), places(*series, {7, 7}));
    // On a closed line the spacing is 400 / 4 = 100 and not 400 / 3, since the end is the start
    // again.
    CreateCurveTransformPathEnum(series.out(), {0, 0}, 4, false, false, square.get());
    EXPECT_EQ((std::vector<POINT>{{0, 0}, {100, 0}, {100, 100}, {0, 100}}), places(*series, {0, 0}))
        << "no copy comes twice on a closed line";

    CreateCurveTransformPathEnum(series.out(), {0, 0}, 2, true, true, line.get());
    Holder<IVnxTransformPath> path;
    series->Next(path.out());
    Matrix* matrix;
    path->GetMatrix(&matrix);
    // The line starts along +x, so its own direction adds no turn; -1 is the cosine of the half
    // turn.
    EXPECT_NEAR(-1, matrix->m11, 1e-6) << "the source counted as turned by half";
    CreateCurveTransformPathEnum(series.out(), {0, 0}, 0, true, false, square.get());
    EXPECT_TRUE(places(*series, {}).empty());
}
