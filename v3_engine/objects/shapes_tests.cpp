// Shapes are changed, and the changes undone.
#include <gtest/gtest.h>

#include "v3_engine/document/document_data.h"
#include "v3_engine/objects/ellipse.h"
#include "v3_engine/objects/polygon_shape.h"
#include "v3_engine/objects/polyline.h"
#include "v3_engine/objects/rectangle.h"

namespace {
// The corners go round from the top left, 1000 wide and 500 high. MapRect and Skew below start
// from the same box.
const Frame frame = {POINT{0, 0}, {1000, 0}, {1000, 500}, {0, 500}};

// A document with one shape on the first layer of page 1. The undo step only begins after the
// insertion, so it holds nothing but the change under test.
struct Drawn {
    CV3DocData document{CV3PageSetup()};
    CV3Place place;

    explicit Drawn(std::shared_ptr<CV3Object> shape) {
        CV3PageNode& page = *document.pages.GetAt(1);
        // There is no object yet; `insert` needs just the page and the layer, and returns the
        // complete place.
        place = {page.shared_from_this(), page->layers.GetFirst()->shared_from_this(), nullptr};
        place = insert(std::move(shape));
        document.BeginUndoStep();
    }
    CV3Place insert(std::shared_ptr<CV3Object> shape) {
        return {place.page, place.layer,
                document.InsertObject(place, std::move(shape), nullptr, false).shared_from_this()};
    }
    // Looked up through the place each time, since a change can put another object there, such as
    // a line instead of a polygon. Don't keep the reference across a change.
    CV3Object& object() { return *place.object->object; }
};

template <typename Shape>
std::shared_ptr<CV3Object> inFrame() {
    const auto shape = std::make_shared<Shape>();
    shape->SetCorners(frame, nullptr);
    return shape;
}
// For shapes that are set by two points instead of four corners.
template <typename Shape>
std::shared_ptr<CV3Object> around() {
    const auto shape = std::make_shared<Shape>();
    shape->SetPoints({500, 250}, {700, 100}, nullptr);
    return shape;
}

using Change = void (*)(CV3Object&, const CV3Place*);
// Each of these is applied to each kind of shape, and must alter its path or bounds, or
// expectWayBackAndForth fails.
const Change commonChanges[] = {
    [](CV3Object& o, const CV3Place* undo) {
        o.Move({30, -40}, undo);
    },
    [](CV3Object& o, const CV3Place* undo) {
        // The width shrinks from 1000 to 290 while the height grows from 500 to 3980, so regular
        // shapes lose their regularity.
        o.MapRect({0, 0, 1000, 500}, {10, 20, 300, 4000}, undo);
    },
    [](CV3Object& o, const CV3Place* undo) {
        // The axis is slanted, so both coordinates of a point affect each other.
        o.Mirror({0, 0}, {100, 70}, undo);
    },
    [](CV3Object& o, const CV3Place* undo) {
        o.Rotate({200, 300}, 33.5f, undo);
    },
    [](CV3Object& o, const CV3Place* undo) {
        // The top corners move by 90 and the bottom ones stay.
        o.Skew(SkewSide::top, {0, 0, 1000, 500}, {POINT{90, 0}, {1090, 0}, {1000, 500}, {0, 500}}, undo);
    },
    [](CV3Object& o, const CV3Place* undo) {
        CV3Pen pen;
        pen.style = 0;
        pen.width = 70;
        // A pen widens the bounds rather than moving the path, which is why the check accepts a
        // change in either.
        o.SetPen(pen, undo);
    },
};

// `make` returns a new shape on each call, so no test sees the changes of another. `own` casts the
// object without a check and must fit the type that `make` creates.
struct Kind {
    std::shared_ptr<CV3Object> (*make)();
    Change own;
};
const Kind kinds[] = {
    {inFrame<CV3Ellipse>,
     [](CV3Object& o, const CV3Place* undo) {
         static_cast<CV3Ellipse&>(o).SetArc({10, 80, false}, undo);
     }},
    {inFrame<CV3Rectangle>,
     [](CV3Object& o, const CV3Place* undo) {
         static_cast<CV3Rectangle&>(o).SetCornerStyle(CornerStyle::rounded, 100, undo);
     }},
    {around<CV3Polygon>,
     [](CV3Object& o, const CV3Place* undo) { static_cast<CV3Polygon&>(o).SetCornerCount(3, undo); }},
    {around<CV3Star>, [](CV3Object& o, const CV3Place* undo) { static_cast<CV3Star&>(o).SetStarParams(7, 60, undo); }},
    {[] { return inFrame<CV3Ellipse>()->ConvertToCurves().front(); },
     [](CV3Object& o, const CV3Place* undo) { static_cast<CV3Polyline&>(o).Reverse(undo); }},
};

// Makes one change with undo, takes it back and then takes that back as well. Path and bounds must
// match the state before the change after the first step, and the state after it following the
// second.
void expectWayBackAndForth(const Kind& kind, const Change change) {
    Drawn drawn(kind.make());
    const auto before = drawn.object().GetPath();
    const CV3Bounds bounds = drawn.object().GetBounds();
    const uint16_t code = drawn.object().GetTypeCode();
    change(drawn.object(), &drawn.place);
    const auto after = drawn.object().GetPath();
    const CV3Bounds changed = drawn.object().GetBounds();
    // Without this, a change that does nothing would pass all the checks below.
    EXPECT_TRUE(after != before || changed != bounds);
    for (const bool isBack : {true, false}) {
        // Taking a record back files a new one for the opposite direction, which the second round
        // picks up here.
        auto records = drawn.document.TakeUndoRecords();
        ASSERT_EQ(records.size(), 1);
        records[0].takeBack();
        EXPECT_TRUE(drawn.object().GetPath() == (isBack ? before : after));
        EXPECT_EQ(drawn.object().GetBounds(), isBack ? bounds : changed);
        // Compared only on the way back, as the change itself may turn the shape into a line with
        // another code.
        EXPECT_TRUE(!isBack || drawn.object().GetTypeCode() == code);
    }
}

TEST(Shapes, everyChangeHasItsWayBackAndForth) {
    for (const Kind& kind : kinds) {
        SCOPED_TRACE(kind.make()->GetTypeCode());
        expectWayBackAndForth(kind, kind.own);
        for (const Change change : commonChanges)
            expectWayBackAndForth(kind, change);
    }
}

// After the conversion to a line, a shape looks the same.
TEST(Shapes, becomeLines) {
    for (const Kind& kind : kinds) {
        const auto shape = kind.make();
        SCOPED_TRACE(shape->GetTypeCode());
        shape->userData = "kept";
        const auto made = shape->ConvertToCurves();
        // A line has nothing to be converted to and returns an empty list; the other kinds must
        // return an object.
        ASSERT_EQ(made.empty(), shape->GetTypeCode() == CV3Polyline::typeCode);
        if (made.empty()) continue;
        const CV3Object* line = made.front().get();
        EXPECT_EQ(line->GetTypeCode(), CV3Polyline::typeCode);
        EXPECT_TRUE(line->GetPath() == shape->GetPath());
        // The line is a new object, so the data must have been copied from the shape.
        EXPECT_EQ(line->userData, "kept");
    }
}

// Polygons and stars are only converted when they aren't regular any more.
TEST(Shapes, becomeLinesWhenTheyAreNoLongerRegular) {
    struct Case {
        LONG width;
        uint16_t code;
    };
    // Stretching by 4 percent still counts as regular, but doubling the width doesn't.
    for (const Case& each : {Case{104, CV3Polygon::typeCode}, Case{200, CV3Polyline::typeCode}}) {
        Drawn drawn(around<CV3Polygon>());
        drawn.document.EndUndoStep();
        drawn.object().MapRect({0, 0, 100, 100}, {0, 0, each.width, 100}, nullptr);
        EXPECT_EQ(drawn.object().GetTypeCode(), each.code);
    }
}

// An arc has the same size after a rotation, apart from truncated units.
TEST(Shapes, arcsTurnWithTheEllipse) {
    Drawn drawn(inFrame<CV3Ellipse>());
    static_cast<CV3Ellipse&>(drawn.object()).SetArc({20, 110, true}, nullptr);
    const auto before = drawn.object().GetPath();
    drawn.object().Rotate({500, 250}, 90, nullptr);
    const auto after = drawn.object().GetPath();
    ASSERT_EQ(before.size(), after.size());
    for (size_t i = 0; i < before.size(); ++i) {
        // The expected places are the old points turned about the centre of the frame, in the same
        // order.
        const POINT turned = rotatePointAround({500, 250}, 90, before[i]);
        EXPECT_NEAR(turned.x, after[i].x, 2);
        EXPECT_NEAR(turned.y, after[i].y, 2);
    }
    drawn.object().ClearRotation();
    EXPECT_EQ(drawn.object().GetAngle(), 0);
}

// Offsets of shadows in percent are a little smaller than expected, as in stored drawings.
TEST(Shapes, boundsHoldOutlineAndShadow) {
    Drawn drawn(inFrame<CV3Rectangle>());
    CV3Shadow shadow;
    shadow.kind = CV3Shadow::percent;
    shadow.type = CV3Shadow::colored;
    shadow.offsetX = 10;
    shadow.offsetY = -20;
    drawn.object().SetShadow(shadow, nullptr);
    // 10 percent of the width would be 100 and 20 percent of the height also 100, but each counts
    // as 99. The shadow goes right and up, so only the right and top edges move.
    EXPECT_EQ(drawn.object().GetBounds(), (CV3Bounds{0, -99, 1099, 500, true}));
    CV3Pen pen;
    pen.style = 0;
    pen.width = 100;
    drawn.object().SetPen(pen, nullptr);
    // The pen adds 100 on every side, to the outline and shadow together. The shape's own bounds
    // below leave out both.
    EXPECT_EQ(drawn.object().GetBounds(), (CV3Bounds{-100, -199, 1199, 600, true}));
    EXPECT_EQ(drawn.object().GetShapeBounds(), (CV3Bounds{0, 0, 1000, 500, true}));
}

// Values from callers and damaged files are limited to the valid range of coordinates.
TEST(Shapes, nothingLeavesTheReachOfPlaces) {
    constexpr LONG most = INT32_MAX, least = INT32_MIN;
    const std::shared_ptr<CV3Object> shapes[] = {inFrame<CV3Rectangle>(), around<CV3Star>(), inFrame<CV3Ellipse>()};
    for (const auto& shape : shapes) {
        Drawn drawn(shape);
        // The second round starts with places that the first has already pushed to the limit.
        for (int i = 0; i < 2; ++i) {
            drawn.object().Move({least, most}, nullptr);
            // Enlarges by the greatest factor that the coordinates allow, which would overflow if
            // the results weren't limited.
            drawn.object().MapRect({0, 0, 1, 1}, {0, 0, most, most}, nullptr);
            drawn.object().Rotate({most, least}, 30, nullptr);
            drawn.object().ClearRotation();
        }
        const CV3Bounds& box = drawn.object().GetShapeBounds();
        EXPECT_GE(std::min(box.left, box.top), -farthestPlace);
        EXPECT_LE(std::max(box.right, box.bottom), farthestPlace);
    }
}
} // namespace
