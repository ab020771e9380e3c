// Shapes are changed and changed back.
#include <gtest/gtest.h>

#include "v3_engine/document/document_data.h"
#include "v3_engine/objects/ellipse.h"
#include "v3_engine/objects/rectangle.h"

namespace {
struct Drawn {
    CV3DocData document{CV3PageSetup()};
    CV3Place place;

    explicit Drawn(std::shared_ptr<CV3BoxShape> shape) {
        shape->SetCorners({POINT{0, 0}, {1000, 0}, {1000, 500}, {0, 500}}, nullptr);
        CV3PageNode& page = *document.pages.GetAt(1);
        place = {page.shared_from_this(), page->layers.GetFirst()->shared_from_this(), nullptr};
        place.object = document.InsertObject(place, std::move(shape), nullptr, false).shared_from_this();
        document.RecordUndo(true);
    }
    CV3Object& object() { return *place.object->object; }
};

TEST(Shapes, everyChangeHasItsWayBackAndForth) {
    using Change = void (*)(CV3Object&, const CV3Place*);
    const Change changes[] = {
        [](CV3Object& o, const CV3Place* undo) {
            o.Move({30, -40}, undo);
        },
        [](CV3Object& o, const CV3Place* undo) {
            o.MapRect({0, 0, 1000, 500}, {10, 20, 300, 4000}, undo);
        },
        [](CV3Object& o, const CV3Place* undo) {
            o.Mirror({0, 0}, {100, 70}, undo);
        },
        [](CV3Object& o, const CV3Place* undo) {
            o.Rotate({200, 300}, 33.5f, undo);
        },
        [](CV3Object& o, const CV3Place* undo) {
            o.Skew(SkewSide::top, {0, 0, 1000, 500}, {POINT{90, 0}, {1090, 0}, {1000, 500}, {0, 500}}, undo);
        },
        [](CV3Object& o, const CV3Place* undo) {
            CV3Pen pen;
            pen.style = 0;
            pen.width = 70;
            o.SetPen(pen, undo);
        },
        [](CV3Object& o, const CV3Place* undo) {
            static_cast<CV3Ellipse&>(o).SetArc({10, 80, false}, undo);
        },
    };
    for (const Change change : changes) {
        Drawn drawn(std::make_shared<CV3Ellipse>());
        const auto before = drawn.object().GetPath();
        const CV3Bounds bounds = drawn.object().GetBounds();
        change(drawn.object(), &drawn.place);
        const auto after = drawn.object().GetPath();
        const CV3Bounds changed = drawn.object().GetBounds();
        EXPECT_TRUE(after != before || changed != bounds);
        for (const bool isBack : {true, false}) {
            auto records = drawn.document.TakeUndoRecords();
            ASSERT_EQ(records.size(), 1);
            records[0].takeBack();
            EXPECT_EQ(drawn.object().GetPath(), isBack ? before : after);
            EXPECT_EQ(drawn.object().GetBounds(), isBack ? bounds : changed);
        }
    }
}

// An arc looks the same after turning, up to what is cut off.
TEST(Shapes, arcsTurnWithTheEllipse) {
    Drawn drawn(std::make_shared<CV3Ellipse>());
    static_cast<CV3Ellipse&>(drawn.object()).SetArc({20, 110, true}, nullptr);
    const auto before = drawn.object().GetPath();
    drawn.object().Rotate({500, 250}, 90, nullptr);
    const auto after = drawn.object().GetPath();
    ASSERT_EQ(before.size(), after.size());
    for (size_t i = 0; i < before.size(); ++i) {
        const POINT turned = rotatePointAround({500, 250}, 90, before[i]);
        EXPECT_NEAR(turned.x, after[i].x, 2);
        EXPECT_NEAR(turned.y, after[i].y, 2);
    }
    drawn.object().ClearRotation();
    EXPECT_EQ(drawn.object().GetAngle(), 0);
}

// Percentages of shadows are a little less than hundredths, as stored drawings were measured.
TEST(Shapes, boundsHoldOutlineAndShadow) {
    Drawn drawn(std::make_shared<CV3Rectangle>());
    CV3Shadow shadow;
    shadow.kind = CV3Shadow::percent;
    shadow.type = CV3Shadow::colored;
    shadow.offsetX = 10;
    shadow.offsetY = -20;
    drawn.object().SetShadow(shadow, nullptr);
    EXPECT_EQ(drawn.object().GetBounds(), (CV3Bounds{0, -99, 1099, 500, true}));
    CV3Pen pen;
    pen.style = 0;
    pen.width = 100;
    drawn.object().SetPen(pen, nullptr);
    EXPECT_EQ(drawn.object().GetBounds(), (CV3Bounds{-100, -199, 1199, 600, true}));
    EXPECT_EQ(drawn.object().GetShapeBounds(), (CV3Bounds{0, 0, 1000, 500, true}));
}
} // namespace
