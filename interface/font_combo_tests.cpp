/*
 * Walks through the whole list of a live combo box and reads each choice back as a font, then
 * confirms a choice with Enter.
 */
#include "interface/font_combo.h"
#include "interface/test_ground.h"

namespace {

TEST(FontCombo, GivesTheChosenFont) {
    ControlGround ground;
    CFontCombo combo;
    combo.Create(ground, 5, {0, 0, 176, 300},
                 WS_CHILD | WS_VISIBLE | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_SORT | CBS_HASSTRINGS);
    ASSERT_GT(combo.GetCount(), 1);
    for (int i = 0; i < combo.GetCount(); ++i) {
        combo.SetCurSel(i);
        LOGFONT font;
        ASSERT_TRUE(combo.GetSelectedFont(font));
        EXPECT_EQ(font.lfFaceName, combo.GetText(i));
    }
    SetFocus(combo);
    takeHeard();
    // In the expected text, 5 is the id given to Create and 9 is CBN_SELENDOK.
    MSG enter{combo, WM_KEYDOWN, VK_RETURN};
    EXPECT_TRUE(combo.PreTranslateMessage(enter));
    EXPECT_EQ(takeHeard(), "5:9") << "confirmed, also without a change";
}
} // namespace
