// Headings are typed on lines that somebody draws, or that grow with them.
#include "v3_engine/editing/test_hand.h"
#include "v3_engine/texts/art_text.h"

namespace {
class Headings : public OldPage {
protected:
    void type(std::u32string_view letters) {
        for (const char32_t letter : letters) {
            if (letter == '\b') input.Process({window, WM_KEYDOWN, VK_BACK});
            input.Process({window, WM_CHAR, letter});
        }
    }
    const CV3ArtText* heading() const {
        const CV3ObjectNode* node = (*(*page)->layers.GetFirst())->objects.GetLast();
        return node ? dynamic_cast<const CV3ArtText*>(node->object.get()) : nullptr;
    }
    std::string text() const { return heading() ? heading()->GetTextStyle()->ToLetters(heading()->GetText()) : "none"; }
};

TEST_F(Headings, standOnTheLineThatWasDrawn) {
    startEditing(document, editorFor(V3Making::artisticText, document, *this));
    drag("11", "92", MK_CONTROL);
    EXPECT_EQ(text(), "none");
    type(U"Nad\rpis\b\b");
    EXPECT_EQ(text(), "Nad\r\np");
    EXPECT_EQ(textOf(heading()->GetNodes()), "11-91");
    drag("91", "95");
    type(U"ů");
    EXPECT_EQ(text(), "Nad\r\npů");
    EXPECT_EQ(textOf(heading()->GetNodes()), "11-95");
    document.TakeBackStep();
    document.TakeBackStep();
    EXPECT_EQ(text(), "Nad\r\np");
    EXPECT_EQ(textOf(heading()->GetNodes()), "11-91");
    document.TakeBackStep();
    EXPECT_EQ(text(), "none");
}

TEST_F(Headings, growFromAClickAndGoWithTheirLetters) {
    startEditing(document, editorFor(V3Making::artisticText, document, *this));
    click("33");
    type(U"W");
    const auto length = [&] { return heading()->GetNodes().back().point.x - at("33").x; };
    const LONG one = length();
    type(U"W");
    EXPECT_GT(one, 0);
    EXPECT_NEAR(length(), 2 * one, 1);
    type(U"\b\b");
    EXPECT_EQ(text(), "");
    stopEditing(document);
    EXPECT_EQ(text(), "none");
    EXPECT_EQ(document.GetUndoStepCount(), 1);
}
} // namespace
