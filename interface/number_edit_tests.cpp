/*
 * Checks the conversion between numbers and text, the number field with its arrows, and the slider
 * that can have such a field beside it. Owner and Page are parent windows that turn the
 * notifications of their controls into short strings, which takeHeard() returns and clears, so
 * each expectation covers what happened since the previous call. The memory host supplies mouse,
 * keyboard and time; delays pass only when a test advances them.
 */
#include <algorithm>

#include "interface/ext_slider.h"
#include "interface/number_text.h"
#include "interface/test_ground.h"

namespace {

TEST(NumberText, ShowsAndReadsNumbers) {
    // An empty format gives ten characters with four decimals, and a single percent sign without a
    // meaning is dropped. -0.2 is shown without its sign, and 1234.5 is rounded to the even
    // neighbour, 1234.
    const struct {
        const char* format;
        float value;
        const char* text;
    } shown[] = {
        {"", 2.5F, "    2.5000"},   {"%3.0f%%", 75, " 75%"},         {" %4.1f% ", 13, " 13.0 "},
        {"%.0f px", -0.2F, "0 px"}, {"%.0f kB", 1234.5F, "1234 kB"},
    };
    for (const auto& each : shown)
        EXPECT_EQ(formatNumber(each.format, each.value), each.text);
    // The format asks for a width of 99999, but the result must stay below 100 characters.
    EXPECT_LT(formatNumber("%s%n%99999.99999f", 1).size(), 100U) << "formats are data and can do no harm";

    // A comma counts as a decimal point, and text after the number is ignored. What has no finite
    // float value gives 0; 1e99 is too large for a float.
    const std::pair<const char*, float> read[] = {{"1,5", 1.5F}, {" 75%", 75},   {"+3", 3},  {"-2.25 mm", -2.25F},
                                                  {"", 0},       {"holiday", 0}, {"inf", 0}, {"1e99", 0}};
    for (const auto& [text, value] : read)
        EXPECT_EQ(parseTypedNumber(text), value) << text;
}

// ---- the field ------------------------------------------------------------------------------------------------------

struct Owner : ControlGround {
    Owner() {
        edit.CWnd::Create(*this, 7, {10, 10, 110, 36}, WS_CHILD | WS_VISIBLE);
        other.CWnd::Create(*this, 8, {10, 60, 110, 86}, WS_CHILD | WS_VISIBLE);
    }
    // Records each change with its reason: "5:25" for a typed 25.
    Answer OnCommand(UINT id, int code, HWND) override {
        if (id == 7 && code == EN_CHANGE) hear(std::to_string(edit.GetReason()) + ":" + GetWindowText(edit));
        if (id == IDOK) hear("ok");
        return 0;
    }
    // The ID of the field, 7, plus the 200 that the field adds for its arrows.
    HWND spin() const { return GetDlgItem(*this, 207); }
    void type(const char* text) {
        SetFocus(edit);
        edit.SelectAll();
        // Forgets what the focus and the selection have caused, so that only the typing is heard.
        takeHeard();
        memoryHost().type(text);
    }
    CNumberEdit edit;
    CEdit other;
};

TEST(NumberEdit, TakesWhatWasTypedWithinItsRange) {
    // Numbers outside of the range go to the nearer limit, in whichever order the limits are
    // given. `saved` is cut off toward zero: 1.5 gives 1, and -2.9 gives -2.
    const struct {
        float from, to;
        const char *format, *typed, *shown;
        int saved;
    } cases[] = {
        {1, 50, "%.0f", "25", "25", 25},      {1, 50, "%.0f", "99", "50", 50},
        {50, 1, "%.0f", "0", "1", 1}, // limits in reverse order
        {0, 10, "%.1f", "1,5", "1.5", 1},     {0, 10, "%.1f", "much", "0.0", 0},
        {-5, 5, "%.2f", "-2.9", "-2.90", -2},
    };
    for (const auto& each : cases) {
        Owner owner;
        owner.edit.SetRange(each.from, each.to, 1);
        owner.edit.SetFormat(each.format);
        owner.type(each.typed);
        // The loss of the focus makes the field read its text and show the accepted number.
        SetFocus(owner.other);
        EXPECT_EQ(GetWindowText(owner.edit), each.shown);
        int saved = 0;
        CDataExchange data(owner, Exchange::Save);
        DDX_NumberEdit(data, owner.edit, saved);
        EXPECT_EQ(saved, each.saved);
    }
}

// Otherwise the size of a picture would be 1 x 1 while its width is empty.
TEST(NumberEdit, KeepsItsNumberWhileItIsEmpty) {
    Owner owner;
    owner.edit.SetRange(1, 500, 1);
    owner.edit.SetFormat("%.0f");
    owner.edit.SetValue(20);
    owner.type("7");
    EXPECT_EQ(owner.edit.GetValue(), 7);
    owner.edit.SelectAll();
    memoryHost().press(VK_DELETE);
    // Reading the 7 in between didn't make it the number to return to; that is still the 20 set by
    // the program.
    EXPECT_EQ(owner.edit.GetValue(), 20);
    // 0 is below the range, yet the field goes back to 20 and not to the lower limit of 1.
    owner.type("0");
    SetFocus(owner.other);
    EXPECT_EQ(GetWindowText(owner.edit), "20");
}

TEST(NumberEdit, ItsOwnerMayReadTheText) {
    Owner owner;
    owner.edit.SetRange(0, 50, 1);
    owner.edit.SetFormat("%.0f mm");
    owner.edit.SetReader([](const std::string& text) {
        return text == "1 in"          ? std::optional(25.4F)
               : text.ends_with(" mm") ? std::optional(parseTypedNumber(text))
                                       : std::nullopt;
    });
    // The order matters: "much" is refused by the reader, so the 25 mm of the case before must
    // stay. 25.4 is shown without decimals, and 99 is limited to 50.
    for (const auto& [typed, shown] : {std::pair("1 in", "25 mm"), {"much", "25 mm"}, {"99 mm", "50 mm"}}) {
        owner.type(typed);
        SetFocus(owner.other);
        EXPECT_EQ(GetWindowText(owner.edit), shown) << typed;
    }
}

TEST(NumberEdit, TellsWhyItChanged) {
    Owner owner;
    owner.edit.SetRange(1, 500, 0.5F);
    owner.edit.SetRange(0, 100, 0); // a step of 0 keeps the previous one
    owner.edit.SetFormat("%.1f");
    takeHeard();
    owner.edit.SetValue(10);
    EXPECT_EQ(takeHeard(), "0:10.0");
    owner.type("2");
    EXPECT_EQ(takeHeard(), "5:2");
    memoryHost().press(VK_RETURN);
    EXPECT_EQ(takeHeard(), "3:2.0");
    SetFocus(owner.other);
    EXPECT_EQ(takeHeard(), "6:2.0");

    const HWND spin = owner.spin();
    memoryHost().click(spin, {10, 4});
    // The step is still 0.5, from 2.0 to 2.5. Releasing the button reports the same number once
    // more, as LeftReason.
    EXPECT_EQ(takeHeard(), "2:2.5 6:2.5");
    memoryHost().press(VK_DOWN); // the field has the focus
    EXPECT_EQ(takeHeard(), "2:2.0");
    // Selects the first character, so that Delete turns "2.0" into ".0".
    SendMessage(owner.edit, EM_SETSEL, 0, 1);
    memoryHost().press(VK_DELETE);
    EXPECT_EQ(takeHeard(), "5:.0") << "typing, though it gives no letter";
    owner.edit.SetValue(2);
    takeHeard();

    // Drags the border between the arrows up by five pixels.
    owner.edit.SetFocusTarget(owner.other);
    // The arrows are 26 pixels high, like the field, so y = 13 is the border between them.
    memoryHost().moveTo(spin, {10, 13});
    memoryHost().buttonDown();
    takeHeard();
    memoryHost().moveTo(spin, {10, 8}, MK_LBUTTON);
    // Each pixel is worth one step: 2 + 5 * 0.5 = 4.5.
    EXPECT_EQ(takeHeard(), "1:4.5");
    memoryHost().buttonUp();
    EXPECT_EQ(takeHeard(), "1:4.5 6:4.5");
    EXPECT_EQ(GetFocus(), owner.other);
}

TEST(NumberEdit, TypingReplacesTheNumberAfterAClickOrAStep) {
    MemoryHost& desktop = memoryHost();
    Owner owner;
    const HWND edit = owner.edit;
    const auto click = [&] { desktop.click(edit, {10, 13}); };
    // After each of these ways the whole number must be selected or gone, since otherwise the
    // typed 75 would be mixed with digits of the old one.
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"a click", click},
        {"a look at another program",
         [&] {
             click();
             desktop.activateOther();
             desktop.activateOther(false);
             click();
         }},
        {"a click that slips over a digit",
         [&] {
             desktop.pass(1000);
             desktop.moveTo(edit, {9, 13});
             desktop.buttonDown();
             // In a plain text field, this short drag would select just the part between the two
             // points and leave the rest of the number.
             desktop.moveTo(edit, {13, 13}, MK_LBUTTON);
             desktop.buttonUp();
         }},
        {"three clicks",
         [&] {
             desktop.doubleClick(edit, {10, 13});
             desktop.buttonDown();
             desktop.buttonUp();
         }},
        {"a right click",
         [&] {
             owner.edit.SetSel(1, 1);
             // Queued before the click, because the menu of the right button keeps control until
             // Escape closes it.
             desktop.later([&] { desktop.press(VK_ESCAPE); });
             desktop.click(edit, {10, 13}, 2);
         }},
        {"an arrow",
         [&] {
             desktop.click(owner.spin(), {10, 22});
         }},
        {"an arrow at the limit",
         [&] {
             // The field starts at 1000, its upper limit, so this arrow can't change the number,
             // but must select it all the same.
             desktop.click(owner.spin(), {10, 4});
         }},
        {"an arrow key", [&] { desktop.press(VK_DOWN); }},
        {"a click between the arrows",
         [&] {
             SetFocus(owner.other);
             desktop.click(owner.spin(), {10, 13});
         }},
        {"rewritten while somebody types",
         [&] {
             desktop.type("3");
             // The text is written anew between two keys. If that moved the caret to the front,
             // Backspace would delete nothing and the result would be "753".
             owner.edit.SetValue(3);
             desktop.press(VK_BACK);
         }},
    };
    owner.edit.SetRange(0, 1000, 1);
    owner.edit.SetFormat("%.0f");
    for (const auto& [what, act] : ways) {
        SetFocus(owner.other);
        owner.edit.SetValue(1000);
        SetFocus(edit);
        owner.edit.SelectAll(); // as when a dialog opens
        act();
        desktop.type("75");
        EXPECT_EQ(GetWindowText(edit), "75") << what;
    }
}

TEST(NumberEdit, KeysMayCommitOrPressOk) {
    Owner owner;
    // The fifth argument lets Enter press OK; further below, the seventh makes the keys accept the
    // number.
    owner.edit.SetRange(0, 100, 1, 0, true);
    SetFocus(owner.edit);
    takeHeard();
    MSG enter{owner.edit, WM_KEYDOWN, VK_RETURN};
    EXPECT_TRUE(owner.edit.PreTranslateMessage(enter));
    EXPECT_EQ(takeHeard(), "ok");

    CNumberEdit keeps;
    keeps.CWnd::Create(owner, 9, {10, 100, 110, 126}, WS_CHILD | WS_VISIBLE);
    keeps.SetRange(0, 100, 1, 0, false, false, true);
    keeps.SetFocusTarget(owner.other);
    // Each key is consumed and hands the focus on, so the loop has to give it back to the field
    // first.
    for (const int key : {VK_RETURN, VK_TAB, VK_ESCAPE}) {
        SetFocus(keeps);
        MSG message{keeps, WM_KEYDOWN, WPARAM(key)};
        EXPECT_TRUE(keeps.PreTranslateMessage(message));
        EXPECT_EQ(GetFocus(), owner.other);
    }
}

TEST(NumberEdit, ShowsWhatIsLeftOfATextBeforeEnterPressesOk) {
    Owner owner;
    CNumberEdit digits;
    digits.CWnd::Create(owner, 9, {10, 100, 110, 126}, WS_CHILD | WS_VISIBLE | ES_NUMBER);
    digits.SetRange(0, 100, 1);
    digits.SetFormat("%.0f px");
    digits.SelectAll();
    SetFocus(digits);
    takeHeard();
    // Sends the keys through the dialog's own handling, as a message loop would, so that Enter can
    // become IDOK.
    memoryHost().translate = [&](MSG& message) { return IsDialogMessage(owner, message); };
    memoryHost().type("5%\n");
    // The first Enter only rewrites the field, because the percent sign wasn't taken over, and OK
    // isn't pressed. After "20" nothing was lost, so the second Enter goes straight to the dialog
    // and the text stays without its unit.
    EXPECT_EQ(GetWindowText(digits), "5 px");
    EXPECT_EQ(takeHeard(), "");
    memoryHost().type("20\n");
    EXPECT_EQ(GetWindowText(digits), "20");
    EXPECT_EQ(takeHeard(), "ok");
    // The function refers to `owner`, which ends with this test, while the host goes on to serve
    // the others.
    memoryHost().translate = nullptr;
}

TEST(NumberEdit, HeldArrowsGrowFaster) {
    // The press itself adds 1. Ten repeats add 1 each, the next ten 2 each and the next ten 10
    // each: 1 + 10 + 20 + 100 = 131. The 31st adds 100.
    const std::pair<int, float> afterRepeats[] = {{10, 11}, {20, 31}, {30, 131}, {31, 231}};
    for (const auto& [repeats, value] : afterRepeats) {
        Owner owner;
        owner.edit.SetRange(0, 10000, 1);
        memoryHost().moveTo(owner.spin(), {10, 4});
        memoryHost().buttonDown();
        // The first repeat comes after 400 ms, the others follow every 50 ms.
        memoryHost().advance(400 + 50 * (repeats - 1));
        EXPECT_EQ(owner.edit.GetValue(), value) << repeats;
        memoryHost().buttonUp();
    }
}

// ---- the slider -----------------------------------------------------------------------------------------------------

struct Page : ControlGround {
    explicit Page(unsigned flags = ExtSliderEdit) {
        place.Create(*this, 5, {10, 10, 230, 36});
        // The slider takes the place of the static control with ID 5, which is hidden from then
        // on, and reports its changes under the same ID.
        slider.Attach(5, *this, 0, 100, 1, 10, "%.0f", flags);
        memoryHost().pump();
    }
    Answer OnCommand(UINT id, int code, HWND) override {
        if (id == 5 && code == EN_CHANGE) hear(std::to_string(int(slider.GetPos())));
        return 0;
    }
    HWND edit() const { return GetDlgItem(GetParent(slider), 1000); }
    CStatic place;
    CExtSlider slider;
};

TEST(ExtSlider, TellsDragsNowAndThenAndNothingTwice) {
    Page page;
    EXPECT_FALSE(IsWindowVisible(page.place));
    RECT thumb;
    SendMessage(page.slider, TBM_GETTHUMBRECT, 0, LPARAM(&thumb));
    const int x = (thumb.left + thumb.right) / 2, y = (thumb.top + thumb.bottom) / 2;
    MemoryHost& desktop = memoryHost();
    desktop.moveTo(page.slider, {x, y});
    desktop.buttonDown();
    for (int i = 1; i <= 10; ++i) {
        desktop.moveTo(page.slider, {x + 2 * i, y}, MK_LBUTTON);
        desktop.advance(100);
    }
    const std::string told = takeHeard();
    // Entries are separated by blanks, so two blanks mean three reports for ten moves.
    EXPECT_EQ(std::ranges::count(told, ' '), 2) << "three times in a second: " << told;
    EXPECT_EQ(GetWindowText(page.edit()), std::to_string(int(page.slider.GetPos()))) << "the field follows at once";
    desktop.buttonUp();
    desktop.advance(1000);
    const std::string last = takeHeard();
    // The final position is either known already or told once; two reports would contain a blank
    // and match neither condition.
    EXPECT_TRUE(last.empty() || last == GetWindowText(page.edit())) << last;
}

TEST(ExtSlider, TellsEachStepOfADragWhenItIsLive) {
    Page page(ExtSliderEdit | ExtSliderLive);
    RECT thumb;
    SendMessage(page.slider, TBM_GETTHUMBRECT, 0, LPARAM(&thumb));
    const POINT middle{(thumb.left + thumb.right) / 2, (thumb.top + thumb.bottom) / 2};
    memoryHost().drag(page.slider, middle, {middle.x + 40, middle.y});
    const std::string told = takeHeard();
    // At least three reports, though no time is advanced between the moves.
    EXPECT_GE(std::ranges::count(told, ' '), 2) << told;
    EXPECT_TRUE(told.ends_with(GetWindowText(page.edit())));
}

TEST(ExtSlider, WaitsWhileSomebodyTypes) {
    Page page;
    SetFocus(page.slider);
    EXPECT_EQ(GetFocus(), page.edit()) << "the slider never keeps the focus";
    memoryHost().type("2");
    memoryHost().advance(200);
    // The second digit starts the wait again. Counted from the first one, 490 ms would have passed
    // at the check below; the report comes between 290 and 310 ms after the last key.
    memoryHost().type("5");
    EXPECT_EQ(page.slider.GetPos(), 25);
    memoryHost().advance(290);
    EXPECT_EQ(takeHeard(), "");
    memoryHost().advance(20);
    EXPECT_EQ(takeHeard(), "25");
    memoryHost().press(VK_UP);
    EXPECT_EQ(takeHeard(), "26") << "an arrow is told at once";
    SetFocus(page);
    EXPECT_EQ(takeHeard(), "") << "it knows that already";
}

TEST(ExtSlider, TabFindsItInItsPlace) {
    ControlGround ground;
    CEdit before, after;
    CStatic place;
    constexpr DWORD style = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
    before.Create(ground, 4, {0, 0, 90, 20}, style);
    place.Create(ground, 5, {0, 30, 200, 50});
    after.Create(ground, 6, {0, 60, 90, 80}, style);
    CExtSlider slider;
    // Attached after all the others were created, but Tab must still find the field between
    // `before` and `after`, and must go on from it without stopping at the slider.
    slider.Attach(5, ground, 0, 100, 1, 10, "%.0f", ExtSliderEdit);
    const HWND field = GetNextDlgTabItem(ground, before, false);
    EXPECT_EQ(GetParent(field), GetParent(slider));
    EXPECT_EQ(GetNextDlgTabItem(ground, field, false), HWND(after));
}

TEST(ExtSlider, ExchangesDialogData) {
    Page page;
    CDataExchange load(page, Exchange::Load), save(page, Exchange::Save);
    int value = 30;
    DDX_ExtSlider(load, page.slider, value);
    // Loading the same value again isn't a change, so 30 is heard only once.
    DDX_ExtSlider(load, page.slider, value);
    EXPECT_EQ(takeHeard(), "30");
    value = 0;
    DDX_ExtSlider(save, page.slider, value);
    EXPECT_EQ(value, 30);

    CExtSlider never;
    // A slider that was never attached leaves the variable as it is.
    DDX_ExtSlider(save, never, value);
    EXPECT_EQ(value, 30);

    page.slider.EnableIfWindow(false);
    EXPECT_FALSE(IsWindowEnabled(page.edit()));

    Page alone(0);
    RECT place;
    GetClientRect(alone.slider, &place);
    // The place runs from 10 to 230, which makes 220 pixels.
    EXPECT_EQ(place.width(), 220) << "without a field it fills the place";
    SetFocus(alone);
    memoryHost().click(alone.slider, {200, 13});
    // Without a field to pass the focus to, a click on the slider leaves it where it was.
    EXPECT_EQ(GetFocus(), alone);
}
} // namespace
