// The style as a whole is checked by eye in the control gallery; these tests contain the exact colours of its states.
#include "platform/windows/style.h"

#include <gtest/gtest.h>

#include "platform/graphics/gdi.h"

namespace {
constexpr COLORREF grey(int value) { return RGB(value, value, value); }
constexpr COLORREF accent = RGB(47, 116, 170);
constexpr RECT box{0, 0, 84, 26};

// Each word is searched anywhere in the text, so their order doesn't matter and "hot pressed" sets
// both flags. A text without a known word, such as "normal", gives the plain state.
LookState state(std::string_view words) {
    LookState result;
    result.hot = words.find("hot") != std::string_view::npos;
    result.pressed = words.find("pressed") != std::string_view::npos;
    result.focused = words.find("focus") != std::string_view::npos;
    result.disabled = words.find("disabled") != std::string_view::npos;
    result.isDefault = words.find("default") != std::string_view::npos;
    result.error = words.find("error") != std::string_view::npos;
    return result;
}

// A drawing surface in memory, filled with the Face colour of the current theme, so setTheme() has
// to be called before a Sheet is made. `dc` is declared before `bitmap` and `old`, since members
// are initialised in that order and SelectObject() needs the first two.
class Sheet {
public:
    Sheet()
        : dc(CreateCompatibleDC(nullptr))
        , bitmap(bitmapFromPixels(createPixels({84, 26, 32, true})))
        , old(SelectObject(dc, bitmap)) {
        FillSolidRect(dc, box, themeColor(Color::Face));
    }
    ~Sheet() {
        SelectObject(dc, old);
        DeleteObject(bitmap);
        DeleteDC(dc);
    }
    COLORREF at(int x, int y) const { return GetPixel(dc, x, y); }
    HDC dc;

private:
    HBITMAP bitmap, old;
};
} // namespace

TEST(Style, ButtonsAndFieldsHaveTheirColors) {
    setTheme(darkTheme());
    const struct {
        const char* state;
        bool field;
        COLORREF edge, second, ground; // the outer line, the pixel inside of it, and the middle
    } cases[] = {
        {"normal", false, grey(80), grey(58), grey(58)},      {"hot", false, grey(80), grey(69), grey(69)},
        {"hot pressed", false, grey(80), grey(34), grey(34)}, {"focus", false, accent, accent, grey(58)},
        {"default", false, accent, accent, accent},           {"default focus", false, accent, grey(255), accent},
        {"disabled", false, grey(62), grey(48), grey(48)},    {"disabled default", false, grey(62), grey(48), grey(48)},
        {"normal", true, grey(92), grey(28), grey(28)},       {"focus", true, accent, grey(28), grey(28)},
        {"disabled", true, grey(62), grey(43), grey(43)},     {"error", true, RGB(229, 120, 109), grey(28), grey(28)},
    };
    // Each case gets a new sheet, so no pixel of the case before can satisfy a check.
    for (const auto& test : cases) {
        Sheet sheet;
        test.field ? Style::field(sheet.dc, box, state(test.state)) : Style::button(sheet.dc, box, state(test.state));
        // The box is 84 by 26, so row 13 and column 42 run through its middle, away from the
        // corners, while column 83 and row 25 are its last ones.
        EXPECT_EQ(sheet.at(0, 13), test.edge) << test.state;
        EXPECT_EQ(sheet.at(1, 13), test.second) << test.state;
        EXPECT_EQ(sheet.at(42, 13), test.ground) << test.state;
        // This is the Face colour that the sheet was filled with, so the control must leave the
        // corner pixel untouched.
        EXPECT_EQ(sheet.at(0, 0), grey(43)) << test.state << ": a corner is round";
        EXPECT_EQ(sheet.at(83, 13), test.edge) << test.state;
        EXPECT_EQ(sheet.at(42, 25), test.edge) << test.state;
    }
}

TEST(Style, MarksStandOnWholePixels) {
    setTheme(darkTheme());
    Sheet sheet;
    Style::checkMark(sheet.dc, 0, 0, MarkState::Off, {});
    Style::checkMark(sheet.dc, 20, 0, MarkState::On, {});
    Style::radioMark(sheet.dc, 40, 0, true, {});
    EXPECT_EQ(sheet.at(0, 7), grey(133));
    EXPECT_EQ(sheet.at(7, 7), grey(28));
    EXPECT_EQ(sheet.at(20, 7), accent);
    // Columns 46 and 47 are columns 6 and 7 of the mark that starts at 40. Both must be pure
    // white, so a dot that is blurred across one of them fails.
    EXPECT_EQ(sheet.at(46, 7), grey(255));
    EXPECT_EQ(sheet.at(47, 7), grey(255));
    // Only a lower limit is checked here. The accent colour has a red value of 47, so more than
    // 200 can't come from the ground of the mark.
    EXPECT_GT(GetRValue(sheet.at(26, 9)), 200) << "the check itself";
}
