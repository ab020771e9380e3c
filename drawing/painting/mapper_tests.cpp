/*
 * Checks the conversion between document units and view pixels through the public calls of the
 * mapper. The tests build small mappers with easy zooms and origins, send values through them and
 * compare the results with ones that can be worked out by hand. Later tests cover chains of
 * parents and children, the stack of saved states, mappers made from a matrix, and the document's
 * own mapper, which passes its changes on to the mappers of its views. Mappers are held by counted
 * holders, and some tests release them in a chosen order on purpose.
 */
#include "drawing/document/document_mapper.h"

#include <gtest/gtest.h>

#include "drawing/geometry/outline.h"
#include "drawing/painting/draw_context.h"

namespace {
using Flags = IVnxMapper;

// The rounding origin stays at 0, 0 here; the test with CMapper covers another one.
Holder<XVnxMapper> mapper(double zoom, POINT viewOrigin = {}, POINT documentOrigin = {}, int step = 1,
                          bool readOnly = false) {
    return Holder<XVnxMapper>::take(new XVnxMapper(zoom, viewOrigin, documentOrigin, step, {}, readOnly));
}

// Source and target are the same variable, so every use also relies on the conversion working in
// place.
POINT toView(IVnxMapper& mapper, POINT point, uint32_t flags = 0) {
    mapper.TransformPoints(&point, &point, 1, {flags});
    return point;
}
} // namespace

TEST(Mapper, pointsThereAndBack) {
    // To the view: (2000 - 1000) * 0.5 + 100 = 600 and (2000 - 1000) * 0.5 + 200 = 700. A vector
    // ignores both origins, so 2000 becomes 1000.
    const auto view = mapper(0.5, {100, 200}, {1000, 1000});
    EXPECT_EQ((POINT{600, 700}), toView(*view, {2000, 2000}));
    EXPECT_EQ((POINT{2000, 2000}), toView(*view, {600, 700}, Flags::toDocument));
    EXPECT_EQ((POINT{1000, 1000}), toView(*view, {2000, 2000}, Flags::vectors));
    EXPECT_TRUE(mtIsMapperRectilinear(view.get()));
    EXPECT_EQ((POINT{50, 50}), toView(*mapper(0), {50, 50})) << "a zoom of 0 is 1";
}

TEST(Mapper, coordinates) {
    // Without alternateXY all values are x coordinates: (110 - 100) / 0.5 + 10 = 30 and (120 -
    // 100) / 0.5 + 10 = 50. With it, the second value uses the y origins: (40 - 20) * 0.5 + 200 =
    // 210. With firstIsY the two roles are exchanged.
    const auto view = mapper(0.5, {100, 200}, {10, 20});
    const struct {
        int32_t in[2], out[2];
        uint32_t flags;
    } cases[] = {{{3, -3}, {2, -2}, Flags::vectors}, // 0.5 is rounded away from zero
                 {{30, 40}, {110, 210}, Flags::alternateXY},
                 {{40, 30}, {210, 110}, Flags::alternateXY | Flags::firstIsY},
                 {{110, 120}, {30, 50}, Flags::toDocument},
                 {{3, 4}, {6, 8}, Flags::toDocument | Flags::vectors}};
    for (const auto& c : cases) {
        int32_t out[2];
        EXPECT_EQ(S_OK, view->ScaleCoordinates(c.in, out, 2, c.flags));
        EXPECT_EQ(std::pair(c.out[0], c.out[1]), std::pair(out[0], out[1])) << c.flags;
    }
    // The variant for floats keeps the half that the integers round to 2. It refuses the way to
    // the document.
    float exact;
    EXPECT_EQ(S_OK, view->ScaleCoordinatesToFloat(cases[0].in, &exact, 1, Flags::vectors));
    EXPECT_EQ(1.5f, exact);
    EXPECT_EQ(E_INVALIDARG, view->ScaleCoordinatesToFloat(cases[0].in, &exact, 1, Flags::toDocument));
}

TEST(Mapper, rectangles) {
    const auto same = mapper(1);
    tagTRANSFORMMATRIX2D turn;
    mtMakeRotationMatrix(&turn, nullptr, 1500, 1500, 45);
    const RECT source = {1000, 1000, 2000, 2000};
    RECT out;
    // A square with sides of 1000, turned by 45 degrees about its centre, has a bounding box as
    // wide as its diagonal, 1000 * 1.414.
    same->TransformRects(&source, &out, 1, {Flags::boundingBox, &turn});
    EXPECT_EQ(1414, out.width());
    EXPECT_EQ(1414, out.height());
    same->TransformRects(&source, &out, 1, {Flags::toDocument | Flags::enlarge});
    EXPECT_EQ((RECT{999, 999, 2001, 2001}), out);
    tagFRECT exact;
    same->TransformRectsToFloat(&source, &exact, 1, {Flags::enlarge});
    EXPECT_EQ((tagFRECT{1000, 1000, 2000, 2000}), exact) << "only on the way to the document";
}

TEST(Mapper, rounding) {
    POINT in = {13, 10}, out = {}, delta = {};
    // With steps of 10, 13 moves by 7 to 20, and 10 moves by a whole step to 20.
    EXPECT_EQ(S_OK, mapper(1, {}, {}, 10)->RoundPoint(&in, &out, &delta, true, true));
    EXPECT_EQ((POINT{20, 20}), out) << "a point on a step moves on, too";
    EXPECT_EQ((POINT{7, 10}), delta);
    EXPECT_EQ(S_FALSE, mapper(1, {}, {}, 0)->RoundPoint(&in, &out, nullptr, true, true));
    // Without a direction to round there is nothing to do, which is a success with S_FALSE and not
    // an error.
    EXPECT_EQ(S_FALSE, mapper(1, {}, {}, 10)->RoundPoint(&in, &out, nullptr, false, false));
}

TEST(Mapper, childrenFollowAndOutliveTheirParent) {
    auto parent = mapper(1);
    Holder<IVnxMapper> child, grandchild, free;
    parent->CreateChildMapper(child.out(), false);
    child->CreateChildMapper(grandchild.out(), false);
    parent->CreateChildMapper(free.out(), true);
    // The change passes through the child to the grandchild, 10 * 2 = 20. The independent mapper
    // keeps the zoom it was created with.
    parent->SetMapping(2, {}, {}, 5);
    EXPECT_EQ((POINT{20, 20}), toView(*grandchild, {10, 10}));
    EXPECT_EQ((POINT{10, 10}), toView(*free, {10, 10}));
    child.reset();
    parent->SetMapping(3, {}, {}, 5);
    EXPECT_EQ((POINT{20, 20}), toView(*grandchild, {10, 10})) << "its parent is gone";

    // A new child starts with the current zoom of its parent, 3, and keeps it when the parent is
    // gone.
    parent->CreateChildMapper(child.out(), false);
    parent.reset();
    EXPECT_EQ((POINT{30, 30}), toView(*child, {10, 10}));
    child.reset(); // the child mustn't access its destroyed parent
}

TEST(Mapper, changesAndSavedStates) {
    const auto view = mapper(2);
    EXPECT_EQ(E_FAIL, view->SaveRestoreState(false));
    EXPECT_EQ(S_OK, view->SaveRestoreState(true));
    tagTRANSFORMMATRIX2D shift;
    mtMakeOffsetMatrix(&shift, nullptr, 100, 0);
    // Points get only the shift, (10 + 100) * 2 = 220. The factor 1.5 acts on vectors, 10 * 2 *
    // 1.5 = 30.
    EXPECT_EQ(S_OK, view->ModifyMapping(&shift, nullptr, nullptr, nullptr, 1.5f));
    EXPECT_EQ((POINT{220, 20}), toView(*view, {10, 10})) << "the shift acts before the zoom";
    EXPECT_EQ((POINT{30, 30}), toView(*view, {10, 10}, Flags::vectors));
    EXPECT_EQ((POINT{10, 10}), toView(*view, {20, 20}, Flags::toDocument)) << "the way back stays";
    EXPECT_EQ(S_OK, view->ModifyMapping(nullptr, nullptr, nullptr, nullptr, 0));
    EXPECT_EQ((POINT{10, 10}), toView(*view, {10, 10}, Flags::vectors)) << "a zoom of 0 becomes 1";
    // Restoring brings back the zoom of 2 from before both changes.
    EXPECT_EQ(S_OK, view->SaveRestoreState(false));
    EXPECT_EQ((POINT{20, 20}), toView(*view, {10, 10}));
    const auto fixed = mapper(1, {}, {}, 1, true);
    EXPECT_EQ(E_UNEXPECTED, fixed->ModifyMapping(nullptr, nullptr, nullptr, nullptr, 2));
    EXPECT_EQ(E_UNEXPECTED, fixed->SaveRestoreState(true));
}

TEST(Mapper, fromAMatrix) {
    // The point 10, 10 goes to x = -2 * 10 + 100 = 80 and y = 2 * 10 + 50 = 70.
    const tagTRANSFORMMATRIX2D quarterTurn = {0, 2, -2, 0, 100, 50}; // also scales by 2
    Holder<IVnxMapper> turned;
    ASSERT_EQ(S_OK, KmfCreateMapper(turned.out(), &quarterTurn));
    EXPECT_EQ((POINT{80, 70}), toView(*turned, {10, 10}));
    EXPECT_EQ((POINT{10, 10}), toView(*turned, {80, 70}, Flags::toDocument));
    const int32_t length = 7;
    int32_t pixels = 0;
    turned->ScaleCoordinates(&length, &pixels, 1, Flags::vectors);
    EXPECT_EQ(14, pixels);
    // The determinant is 1 * 1 - 1 * 1 = 0, so there is no inverse for the way back.
    const tagTRANSFORMMATRIX2D flat = {1, 1, 1, 1, 0, 0};
    EXPECT_EQ(E_INVALIDARG, KmfCreateMapper(turned.out(), &flat));
}

TEST(Mapper, ofADocumentLeadsThoseOfItsViews) {
    CMapper document;
    document.SetMapping(2, {5, 5}, {});
    document.SetRounding(10, {});
    // The first view follows the document, the second one keeps the mapping from its creation: 10
    // * 2 + 5 = 25.
    const auto view = document.CreateViewMapper(true, false), free = document.CreateViewMapper(false, true);
    EXPECT_EQ((POINT{25, 25}), toView(*view, {10, 10}));
    document.SetMapping(3, {}, {});
    document.SetRounding(10, {4, 4});
    EXPECT_EQ((POINT{30, 30}), toView(*view, {10, 10}));
    EXPECT_EQ((POINT{25, 25}), toView(*free, {10, 10}));
    // Steps of 10 from the origin 4 are 14, 24, 34, so 17 moves to 24 and 24 moves on to 34.
    EXPECT_EQ((POINT{24, 34}), document.InteliRound({17, 24}));
    POINT origin;
    view->GetRoundingOrigin(&origin);
    EXPECT_EQ((POINT{4, 4}), origin);
}
