// Guide lines are dragged to other positions.
#include "v3_engine/editing/guide_drag.h"
#include "v3_engine/editing/test_hand.h"

namespace {
using DraggedGuides = OldPage;

TEST_F(DraggedGuides, comeToTheirNewPlace) {
    const auto guide = std::make_shared<CV3GuideLine>(false, at("30").x, 0, at("09").y);
    (*page)->guides.Append(guide);
    // With no guide line in reach, grabGuide() returns null and no editor starts.
    const auto grab = [&](std::string_view where) {
        startEditing(document, grabGuide(document, *this, at(where)));
        return document.editor != nullptr;
    };
    EXPECT_FALSE(grab("44"));
    ASSERT_TRUE(grab("35"));
    // Only x counts for this vertical line: it lands on 50, although the pointer goes to 56.
    drag("35", "56");
    EXPECT_EQ(guide->position, at("50").x);
    EXPECT_FALSE(document.editor);
    ASSERT_TRUE(grab("55"));
    press("55");
    move("75");
    key(VK_ESCAPE);
    EXPECT_FALSE(document.editor);
    EXPECT_EQ(guide->position, at("50").x);
    // One step leads back to 30, so the cancelled drag has left none.
    document.TakeBackStep();
    EXPECT_EQ(guide->position, at("30").x);
    guide->isFixed = true;
    EXPECT_FALSE(grab("35"));
}
} // namespace
