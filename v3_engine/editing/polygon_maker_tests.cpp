// Polygons and stars are drawn from their middle, and changed by two handles.
#include "v3_engine/editing/test_hand.h"
#include "v3_engine/objects/polygon_shape.h"

namespace {
// Reading just the first layer is enough here, because all shapes of these tests lie in it. The
// tests compare digits of the grid, column before row, so "P33-35" has its corner two rows from
// its centre.
class DrawnPolygons : public OldPage {
protected:
    // The centre and the corner of each shape: "P33-35" for a polygon, "S..." for a star.
    std::string shapes() const {
        std::string all;
        for (const auto& object : (*(*page)->layers.GetFirst())->objects)
            if (const auto* shape = dynamic_cast<const CV3PolygonShape*>(object->object.get()))
                all += (shape->GetTypeCode() == CV3Star::typeCode ? "S" : "P") + digitsOf(shape->GetCenter()) + '-' +
                       digitsOf(shape->GetVertex());
        return all;
    }
};

TEST_F(DrawnPolygons, growFromTheirMiddle) {
    startEditing(document, editorFor(V3Making::polygon, document, *this));
    drag("33", "35");
    // Neither a click nor a drag that loses the mouse may leave a shape, so the list still has
    // only the first polygon.
    click("77");
    press("55");
    move("59");
    loseMouse();
    EXPECT_EQ(shapes(), "P33-35");
    startEditing(document, editorFor(V3Making::star, document, *this));
    // With Ctrl the direction goes to the nearest step of 15 degrees: from 11 to 92 it is about 7
    // degrees, which becomes 0, so the corner lands on 91.
    drag("11", "92", MK_CONTROL);
    EXPECT_EQ(shapes(), "P33-35S11-91");
    document.TakeBackStep();
    document.TakeBackStep();
    EXPECT_EQ(shapes(), "");
}

TEST_F(DrawnPolygons, moveByTheirMiddleAndTurnByACorner) {
    const auto shape = std::make_shared<CV3Polygon>();
    shape->SetPoints(at("33"), at("35"), nullptr);
    startEditing(document, editorFor(insert(shape), document, *this));
    // Each case starts where the one before ended. Dragging the centre from 33 to 44 takes the
    // corner along from 35 to 46, while dragging the corner leaves the centre at 44.
    const std::tuple<const char*, const char*, int, const char*> cases[] = {
        {"33", "44", 0, "P44-46"},
        {"46", "64", 0, "P44-64"},
        {"64", "98", MK_CONTROL, "P44-99"},
        {"99", "44", 0, "P44-99"}, // without a size: not changed
    };
    for (const auto& [from, to, keys, moved] : cases) {
        drag(from, to, WPARAM(keys));
        EXPECT_EQ(shapes(), moved);
    }
    click("44");
    while (document.TakeBackStep()) {
    }
    EXPECT_EQ(shapes(), "P33-35");
    EXPECT_TRUE(document.editor);
    document.ConvertToCurves(document.FindPlace(*shape));
    move("11");
    EXPECT_FALSE(document.editor) << "it is a line now";
}
} // namespace
