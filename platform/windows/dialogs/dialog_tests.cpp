// Dialogs with the keyboard and the pointer, as a user drives them.
#include "platform/windows/dialogs/dialog.h"

#include <gtest/gtest.h>

#include "platform/windows/controls/button.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/list_box.h"
#include "platform/windows/controls/test_notices.h"
#include "platform/windows/controls/text_clipboard.h"
#include "platform/windows/menu.h"

namespace {
DialogElement control(std::string windowClass, DWORD style, std::string text, int id) {
    DialogElement element;
    element.windowClass = std::move(windowClass);
    element.style = WS_CHILD | WS_VISIBLE | style;
    element.text = std::move(text);
    element.id = id;
    return element;
}

// Tests edit this template by position: children[1] is field 10, and the radio buttons follow it.
// WS_GROUP forms the groups for the arrow keys: 11 and 12 are one, and the next runs from 13 to
// the two buttons, which have no WS_GROUP of their own.
DialogTemplate sample() {
    DialogElement buttons;
    buttons.kind = DialogElement::Buttons;
    buttons.children = {control("Button", WS_TABSTOP | BS_DEFPUSHBUTTON, "Go &on", IDOK),
                        control("Button", WS_TABSTOP, "Cancel", IDCANCEL)};
    DialogTemplate dialog;
    dialog.title = "Sample";
    dialog.children = {control("Static", 0, "&Name", -1),
                       control("Edit", WS_TABSTOP | WS_BORDER, "", 10),
                       control("Button", WS_TABSTOP | WS_GROUP | BS_AUTORADIOBUTTON, "&First", 11),
                       control("Button", WS_TABSTOP | BS_AUTORADIOBUTTON, "&Second", 12),
                       control("Static", 0, "of them", -1),
                       control("Button", WS_TABSTOP | WS_GROUP | BS_AUTOCHECKBOX, "&Third", 13),
                       control("Static", 0, "beside it", -1),
                       control("Progress", 0, "", -1),
                       buttons};
    return dialog;
}

// Set by procedure() at WM_INITDIALOG. While run() waits, its caller has no handle yet, so queued
// actions find the dialog here.
HWND open = nullptr;
std::function<void(int)> onCommand;

// Ends the dialog with 100 + id, so 101 for IDOK and 102 for IDCANCEL. Other results in the tests,
// such as 5, 7 or 9, come from their own calls of EndDialog().
intptr_t procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        open = dialog;
        SetDlgItemInt(dialog, 10, int(lParam));
        return true;
    }
    // BN_CLICKED is 0, so a posted WM_COMMAND with the plain value 13 counts as a click of button
    // 13.
    if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED) return false;
    int id = LOWORD(wParam);
    if (onCommand) onCommand(id);
    if (id == IDOK || id == IDCANCEL) EndDialog(dialog, 100 + id);
    return true;
}

struct Dialogs : testing::Test {
    // Both hooks outlive the fixture and may refer to it or to a test's locals, so the next test
    // must not inherit them.
    ~Dialogs() override {
        onCommand = nullptr;
        desktop.translate = nullptr;
    }
    NoticeLog log; // its window is the owner of the dialogs
    MemoryHost& desktop = memoryHost();
    // Returns after the dialog has ended, so what should happen inside it has to be queued with
    // desktop.later() beforehand.
    intptr_t run() { return DialogBoxIndirectParam(sample(), nullptr, log.window, procedure, 42); }
    int focus() const { return GetDlgCtrlID(GetFocus()); }

    // Shows a dialog that stays open. `commands` gets the ids of its pressed buttons.
    HWND show(const DialogTemplate& dialog) {
        commands.clear();
        onCommand = [this](int id) { commands += std::to_string(id) + " "; };
        // EndDialog() just marks a dialog, and here no modal loop acts on the mark. The window
        // stays after Enter or Esc until the test destroys it.
        const HWND window = CreateDialogIndirectParam(dialog, nullptr, log.window, procedure, 42);
        // Without a modal loop, this hook is what gives Tab, Enter and Esc their meaning in the
        // dialog.
        desktop.translate = [window](MSG& message) { return IsDialogMessage(window, message); };
        ShowWindow(window, SW_SHOW);
        desktop.pump();
        return window;
    }
    std::string commands;
};
} // namespace

TEST_F(Dialogs, KeysMoveAndChoose) {
    // The steps build on each other, and `focus` is the id expected after the key. Shift+Tab
    // returns to 12 and not to 11, because 12 is the chosen button of its group.
    const struct {
        const char* name;
        int key;
        unsigned modifiers;
        int focus;
    } steps[] = {
        {"tab reaches the first radio button", VK_TAB, 0, 11},
        {"arrows stay in the group", VK_DOWN, 0, 12},
        {"and go round", VK_DOWN, 0, 11},
        {"back up", VK_UP, 0, 12},
        {"tab leaves the group", VK_TAB, 0, 13},
        {"backwards to the chosen one", VK_TAB, MK_SHIFT, 12},
        {"a letter alone may be a slip", 'T', 0, 12},
        {"a letter", 'T', MK_ALT, 13},
        {"arrows skip what Tab does not reach", VK_RIGHT, 0, IDOK},
        {"a label's letter", 'N', MK_ALT, 10},
    };
    desktop.later([&] {
        EXPECT_EQ(focus(), 10);
        EXPECT_FALSE(IsWindowEnabled(log.window));
        for (const auto& step : steps) {
            // Key and check are queued apart, so that the key is handled before the focus is read.
            // The references to `steps` stay valid because the test is still waiting in run().
            desktop.later([&step, this] { desktop.press(step.key, step.modifiers); });
            desktop.later([&step, this] { EXPECT_EQ(focus(), step.focus) << step.name; });
        }
        desktop.later([&] {
            EXPECT_EQ(IsDlgButtonChecked(open, 12), BST_CHECKED);
            EXPECT_EQ(IsDlgButtonChecked(open, 13), BST_CHECKED) << "its letter presses a check box";
            EXPECT_EQ(GetDlgItemInt(open, 10), 42);
            desktop.press(VK_RETURN);
        });
    });
    EXPECT_EQ(run(), 100 + IDOK);
    EXPECT_TRUE(IsWindowEnabled(log.window));
    EXPECT_EQ(GetActiveWindow(), log.window);
}

TEST_F(Dialogs, TheLetterOfADisabledFieldAndHeldLettersPressNothing) {
    DialogTemplate dialog = sample();
    // Puts "Browse" right behind the field. The label's letter leads to the control after it; with
    // field 10 disabled, N must not slide on to button 20.
    dialog.children.insert(dialog.children.begin() + 2, control("Button", WS_TABSTOP, "Browse", 20));
    const HWND window = CreateDialogIndirectParam(dialog, nullptr, log.window, procedure, 0);
    ShowWindow(window, SW_SHOW);
    std::string pressed;
    onCommand = [&](int id) { pressed += std::to_string(id) + " "; };
    SetFocus(GetDlgItem(window, 13));
    EnableWindow(GetDlgItem(window, 10), false);
    const auto press = [&](char letter, LPARAM details = 0) {
        MSG message{GetFocus(), WM_SYSCHAR, WPARAM(letter), details};
        IsDialogMessage(window, message);
        return focus();
    };
    EXPECT_EQ(press('n'), 13);
    EXPECT_EQ(pressed, "");
    // Now 20 carries the letter itself. The label still comes first, but its field is disabled, so
    // the search has to go on to the button.
    SetWindowText(GetDlgItem(window, 20), "&Next");
    EXPECT_EQ(press('n'), 20) << "it has the same letter";
    // Bit 30 says that the key was already down. A repeated letter must not press again, so
    // `pressed` holds 20 once.
    press('n', 1 << 30);
    EXPECT_EQ(pressed, "20 ");
    DestroyWindow(window);
}

// A button may disable itself, for example "Cancel" below the text of a progress window.
TEST_F(Dialogs, ArrowsEndWhereOnlyTextsAreLeft) {
    DialogTemplate dialog;
    dialog.children = {control("Static", 0, "Copying", -1), control("Button", WS_TABSTOP, "Cancel", IDCANCEL)};
    const HWND window = show(dialog), button = GetDlgItem(window, IDCANCEL);
    SetFocus(button);
    // The text is now the only other child, and it is no tab stop. The arrow's search has to end
    // without choosing it.
    EnableWindow(button, false);
    MSG message{button, WM_KEYDOWN, VK_RIGHT};
    IsDialogMessage(window, message);
    EXPECT_NE(GetFocus(), GetWindow(window, GW_CHILD)) << "nobody sees the focus there";
    DestroyWindow(window);
}

// Showing underlined letters applies to all windows, so all of them must be repainted.
TEST_F(Dialogs, UnderlineTheirLettersTogether) {
    const HWND behind = CreateDialogIndirectParam(sample(), nullptr, nullptr, procedure, 0);
    const HWND front = CreateDialogIndirectParam(sample(), nullptr, nullptr, procedure, 0);
    const auto shown = [&] {
        const Pixels picture = desktop.picture(GetDlgItem(behind, 13));
        return std::vector(picture->bits, picture->bits + picture->byteCount());
    };
    for (const HWND each : {behind, front})
        ShowWindow(each, SW_SHOW);
    // The clicks activate `front` and focus its check box without a key, so the first picture is
    // taken before the letters are underlined.
    desktop.click(front, {5, 5});
    desktop.click(GetDlgItem(front, 13), {5, 5});
    const auto before = shown();
    // Tab goes to `front` alone, yet the picture of `behind` has to change.
    MSG tab{GetFocus(), WM_KEYDOWN, VK_TAB};
    EXPECT_TRUE(IsDialogMessage(front, tab));
    desktop.pump();
    EXPECT_NE(before, shown());
    for (const HWND each : {behind, front})
        DestroyWindow(each);
}

TEST_F(Dialogs, BeginWithTheChoiceThatWasMade) {
    DialogTemplate choices = sample();
    // Keeps only the radio buttons and what follows them.
    choices.children.erase(choices.children.begin(), choices.children.begin() + 2);
    // Returning true asks for the focus to be set. Without a checked button that would be 11;
    // since this message checks 12, the target has to be looked up after it.
    const DLGPROC choosing = [](HWND dialog, UINT message, WPARAM, LPARAM) -> intptr_t {
        if (message == WM_INITDIALOG) SendMessage(GetDlgItem(dialog, 12), BM_SETCHECK, BST_CHECKED);
        return message == WM_INITDIALOG;
    };
    const HWND dialog = CreateDialogIndirectParam(choices, nullptr, log.window, choosing, 0);
    EXPECT_EQ(focus(), 12);
    DestroyWindow(dialog);
}

TEST_F(Dialogs, AreNeverWiderThanTheScreen) {
    const RECT before = GetWindowRect(log.window), projector{1280, 0, 2080, 600};
    memoryHost().secondScreen = {projector, projector};
    DialogTemplate wide = sample();
    // Wider than the first screen's work area. Moving the owner before each dialog is created
    // selects the screen whose width is the limit.
    wide.width = GetWorkArea().width() + 100;
    for (const RECT& screen : {GetWorkArea(), projector}) {
        SetWindowPos(log.window, nullptr, screen.left, screen.top, 500, 400, SWP_NOZORDER);
        const HWND dialog = CreateDialogIndirectParam(wide, nullptr, log.window, procedure, 0);
        EXPECT_EQ(GetWindowRect(dialog).width(), screen.width());
        EXPECT_LT(GetWindowRect(GetDlgItem(dialog, IDCANCEL)).right, screen.right);
        DestroyWindow(dialog);
    }
    // The host is shared by the tests, so the second screen is removed and the owner put back.
    memoryHost().secondScreen = {};
    SetWindowPos(log.window, nullptr, before.left, before.top, before.width(), before.height(), SWP_NOZORDER);
}

TEST_F(Dialogs, OpenOnTheScreenThatShowsMostOfTheirOwner) {
    const RECT before = GetWindowRect(log.window), second{1280, 0, 2560, 800};
    memoryHost().secondScreen = {second, second};
    // The owner spans 1250 to 2150: 30 of its 900 columns are on the first screen, 870 on the
    // second. Its centre is 1250 + 450 = 1700, and the tolerance of 1 covers rounding.
    SetWindowPos(log.window, nullptr, 1250, 100, 900, 600, SWP_NOZORDER);
    const HWND dialog = CreateDialogIndirectParam(sample(), nullptr, log.window, procedure, 0);
    const RECT place = GetWindowRect(dialog);
    EXPECT_NEAR((place.left + place.right) / 2, 1700, 1);
    DestroyWindow(dialog);
    // Full screen picks its screen in the same way. It is left again before that screen is
    // removed.
    SetFullScreen(log.window, true);
    EXPECT_EQ(GetWindowRect(log.window), second);
    SetFullScreen(log.window, false);
    memoryHost().secondScreen = {};
    SetWindowPos(log.window, nullptr, before.left, before.top, before.width(), before.height(), SWP_NOZORDER);
}

TEST_F(Dialogs, EscapeAndTheCaptionCancel) {
    desktop.later([&] { desktop.press(VK_ESCAPE); });
    EXPECT_EQ(run(), 100 + IDCANCEL);
    desktop.later([&] {
        RECT place;
        GetWindowRect(open, &place);
        // The point is in screen coordinates, hence no window is given. It lies 16 inside the
        // upper right corner, on the close button.
        desktop.click(nullptr, {place.right - 16, place.top + 16});
    });
    EXPECT_EQ(run(), 100 + IDCANCEL);
    desktop.later([&] {
        // Esc stands for the Cancel button and does nothing while that is disabled. The result 7
        // shows that the dialog was closed by the test's own EndDialog().
        EnableWindow(GetDlgItem(open, IDCANCEL), false);
        desktop.press(VK_ESCAPE);
        desktop.later([&] {
            EXPECT_TRUE(IsWindowVisible(open)) << "what can't be pressed can't be reached by its key";
            EndDialog(open, 7);
        });
    });
    EXPECT_EQ(run(), 7);
}

TEST_F(Dialogs, EscapeEndsADragBeforeTheDialog) {
    DialogTemplate dialog = sample();
    DialogElement list = control("ListBox", WS_TABSTOP | LBS_EXTENDEDSEL, "", 20);
    list.height = 100;
    dialog.children.insert(dialog.children.begin() + 2, list);
    const HWND window = show(dialog), field = GetDlgItem(window, 10);
    SetWindowText(field, "a longer text");
    for (const char* text : {"a", "b", "c", "d"})
        SendDlgItemMessage(window, 20, LB_ADDSTRING, 0, LPARAM(text));
    const auto selected = [&](int id) {
        return SendDlgItemMessage(window, id, id == 20 ? UINT(LB_GETSELCOUNT) : UINT(EM_GETSEL));
    };
    for (const int id : {10, 20}) {
        const HWND dragged = GetDlgItem(window, id);
        desktop.moveTo(dragged, {8, 8});
        desktop.buttonDown();
        desktop.moveTo(dragged, {40, 30});
        // Read in the middle of the drag. After Esc the pointer moves on with the button still
        // down, which must no longer change the selection. `commands` stays empty, as the drag has
        // used up the key.
        const LRESULT marked = selected(id);
        desktop.press(VK_ESCAPE);
        desktop.moveTo(dragged, {60, 60});
        EXPECT_EQ(selected(id), marked) << "the drag has ended: " << id;
        desktop.buttonUp();
        EXPECT_EQ(commands, "") << id;
    }
    // No drag is left, so this Esc reaches the dialog and gives IDCANCEL, which is 2.
    desktop.press(VK_ESCAPE);
    EXPECT_EQ(commands, "2 ");
    DestroyWindow(window);
}

TEST_F(Dialogs, AHeldEnterPressesOneButtonOnce) {
    const HWND window = show(sample());
    // Three key-down messages without a release count as one press of IDOK, which is 1. After the
    // release, a new press adds the second "1 ".
    for (int i = 0; i < 3; ++i)
        desktop.holdKey(VK_RETURN);
    EXPECT_EQ(commands, "1 ");
    desktop.releaseKey(VK_RETURN);
    desktop.press(VK_RETURN);
    EXPECT_EQ(commands, "1 1 ");
    DestroyWindow(window);
}

TEST_F(Dialogs, EnterWaitsIfAFieldForNumbersHasRefusedACharacter) {
    DialogTemplate dialog = sample();
    dialog.children[1].style |= ES_NUMBER;
    const HWND window = show(dialog);
    // In `typed`, \n is Enter. "12.5" leaves "125" and the first Enter presses nothing; a second
    // one does, as in "5%\n\n". Blanks between digits are dropped without this wait. A percent
    // sign is accepted if the field showed one before, as in "100%". In the last case 20 replaces
    // the 5 instead of extending it, so typing after the Enter that waited starts afresh.
    const struct {
        const char *before, *typed, *after, *pressed;
    } cases[] = {{"7", "12\n", "12", "1 "},      {"7", "rose\n", "7", ""},      {"7", "5%\n", "5", ""},
                 {"7", "5%\n\n", "5", "1 "},     {"7", "12.5\n", "125", ""},    {"7", "1 200\n", "1200", "1 "},
                 {"100%", "50 %\n", "50", "1 "}, {"100%", "50 px\n", "50", ""}, {"7", "5%\n20\n", "20", "1 "}};
    for (const auto& [before, typed, after, pressed] : cases)
        for (const bool isPasted : {false, true}) {
            SetDlgItemText(window, 10, before);
            SetFocus(GetDlgItem(window, IDOK)); // leaving the field makes it forget
            // The cases count on the old text being replaced: typing 12 over 7 has to give 12, not
            // 712.
            focusControl(GetDlgItem(window, 10));
            commands.clear();
            const std::string_view keys = typed, text = keys.substr(0, keys.find('\n'));
            if (isPasted) {
                setClipboardText(std::string(text));
                desktop.press('V', MK_CONTROL);
            }
            // For "5%\n20\n", the pasted part is "5%" and "\n20\n" is still typed.
            desktop.type(isPasted ? keys.substr(text.size()) : keys);
            EXPECT_EQ(GetDlgItemText(window, 10), after) << typed;
            EXPECT_EQ(commands, pressed) << typed;
        }
    DestroyWindow(window);
}

TEST_F(Dialogs, ShowWhatEnterPresses) {
    const HWND window = show(sample());
    const auto looks = [&](int id) {
        return desktop.pixel(GetDlgItem(window, id), {6, 6}) == themeColor(Color::Highlight);
    };
    desktop.moveTo(nullptr, {1279, 799}); // no button is hot
    // Enter belongs to the focused push button, or else to the default one. Field 10 and check box
    // 13 therefore lead to IDOK, while focus on Cancel takes the highlight away from IDOK.
    for (const auto& [focused, pressed] : {std::pair(10, IDOK), {int(IDCANCEL), IDCANCEL}, {13, IDOK}, {IDOK, IDOK}}) {
        SetFocus(GetDlgItem(window, focused));
        desktop.pump();
        EXPECT_EQ(looks(IDOK), pressed == IDOK) << focused;
        EXPECT_EQ(looks(IDCANCEL), pressed == IDCANCEL) << focused;
        commands.clear();
        desktop.press(VK_RETURN);
        EXPECT_EQ(commands, std::to_string(pressed) + " ") << focused;
    }
    DestroyWindow(window);
}

TEST_F(Dialogs, ShowWhichControlHasTheKeys) {
    DialogTemplate dialog;
    dialog.children = {control("Button", WS_TABSTOP | BS_AUTOCHECKBOX, "All", 10),
                       control("Button", WS_TABSTOP | WS_GROUP | BS_AUTORADIOBUTTON, "One", 11),
                       control("ListBox", WS_TABSTOP | WS_GROUP | WS_BORDER, "", 12),
                       control("Edit", WS_TABSTOP | WS_BORDER | ES_MULTILINE, "", 13)};
    const Theme before = theme();
    for (const Theme& skin : {lightTheme(), darkTheme()}) {
        setTheme(skin);
        const HWND window = show(dialog);
        for (const int id : {10, 11})
            CheckDlgButton(window, id, BST_CHECKED);
        const auto edge = [&](int id) { // of the mark, or of the frame around the content
            const HWND item = GetDlgItem(window, id);
            const RECT area = GetClientRect(item);
            // Ids 10 and 11 have their mark at the left edge, halfway down. 12 and 13 have a
            // border just outside the client area, hence the x of -1.
            return desktop.pixel(item, id < 12 ? POINT{0, area.bottom / 2} : POINT{-1, 5});
        };
        // 13 is the last tab stop, so the first Tab has to go round to 10, and has to leave a
        // field of several lines instead of being typed into it.
        SetFocus(GetDlgItem(window, 13));
        for (const int id : {10, 11, 12, 13}) {
            desktop.press(VK_TAB);
            EXPECT_EQ(focus(), id);
            EXPECT_NEAR(GetBValue(edge(id)), GetBValue(skin[id < 12 ? Color::ButtonText : Color::Highlight]), 5) << id;
        }
        DestroyWindow(window);
    }
    setTheme(before);
}

TEST_F(Dialogs, AreSeenInFrontOfTopmostWindows) {
    const auto isOnTop = [&] {
        const HWND window = show(sample());
        const bool result = desktop.surface(window)->options.topMost;
        DestroyWindow(window);
        return result;
    };
    // The tip stays visible throughout, yet the first and last checks expect false: it doesn't
    // make a dialog topmost.
    const HWND tip = CreateWindowEx(0, "ToolTip", "", WS_POPUP | WS_VISIBLE, 0, 0, 10, 10, log.window, 0, nullptr);
    const HWND other = CreateWindowEx(0, "Static", "", WS_VISIBLE, 0, 0, 100, 100, nullptr, 0, nullptr);
    EXPECT_FALSE(isOnTop());
    // A visible topmost window could cover the dialog, so the dialog becomes topmost too. Once
    // that window is hidden, a new dialog is an ordinary one again.
    SetWindowPos(other, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    EXPECT_TRUE(isOnTop());
    ShowWindow(other, SW_HIDE);
    EXPECT_FALSE(isOnTop());
    DestroyWindow(other);
    DestroyWindow(tip);
}

TEST_F(Dialogs, KeysGoOnWhenTheFocusedControlIsDisabled) {
    desktop.later([&] {
        // Disabling the focused field takes the focus from it. Down and Tab together still have to
        // end on 11, the first control that can be used.
        EnableWindow(GetDlgItem(open, 10), false);
        desktop.press(VK_DOWN);
        desktop.press(VK_TAB);
        desktop.later([&] {
            EXPECT_EQ(focus(), 11);
            EnableWindow(GetDlgItem(open, 11), false);
            // O is the letter of "Go &on". Without Alt it must press nothing, even though no
            // control has the focus; with Alt, further below, it does press.
            desktop.type("o");
            desktop.later([&] {
                EXPECT_EQ(GetFocus(), nullptr) << "a letter alone presses no button";
                desktop.press(VK_ESCAPE);
            });
        });
    });
    EXPECT_EQ(run(), 100 + IDCANCEL);
    desktop.later([&] {
        EnableWindow(GetDlgItem(open, 10), false);
        desktop.press('O', MK_ALT);
    });
    EXPECT_EQ(run(), 100 + IDOK);
}

TEST_F(Dialogs, TabReachesWhatAnOpenListEnables) {
    DialogTemplate dialog;
    dialog.children = {control("ComboBox", WS_TABSTOP | CBS_DROPDOWNLIST, "", 10),
                       control("Button", WS_TABSTOP | WS_DISABLED, "&Colour", 11),
                       control("Button", WS_TABSTOP, "Close", 12)};
    // A dialog procedure is a plain function pointer, so the lambda can't capture and needs a
    // static. The reset below matters if the test runs again in the same process.
    static int pressed;
    pressed = 0;
    const auto enable = [](HWND window, UINT message, WPARAM wParam, LPARAM) -> intptr_t {
        pressed += message == WM_COMMAND && LOWORD(wParam) == 11;
        if (message == WM_COMMAND && HIWORD(wParam) == CBN_SELCHANGE)
            EnableWindow(GetDlgItem(window, 11), SendDlgItemMessage(window, 10, CB_GETCURSEL) == 1);
        return false;
    };
    const HWND window = CreateDialogIndirectParam(dialog, nullptr, log.window, enable, 0);
    desktop.translate = [window](MSG& message) { return IsDialogMessage(window, message); };
    ShowWindow(window, SW_SHOW);
    for (const char* text : {"Stretch", "Fill"})
        SendDlgItemMessage(window, 10, CB_ADDSTRING, 0, LPARAM(text));
    SendDlgItemMessage(window, 10, CB_SETCURSEL, 0);
    // F4 opens the list, the arrow moves in it and Tab leaves it. Down chooses "Fill", which
    // enables 11, so Tab lands there. Up returns to "Stretch", 11 is disabled and Tab passes on to
    // 12. The choice has to be reported before the next tab stop is looked up.
    for (const auto& [key, reached] : {std::pair(VK_DOWN, 11), {VK_UP, 12}}) {
        SetFocus(GetDlgItem(window, 10));
        for (const int each : {VK_F4, key, VK_TAB})
            desktop.press(each);
        EXPECT_EQ(focus(), reached);
    }
    // The letter is that of a button which the choice disables.
    SendDlgItemMessage(window, 10, CB_SETCURSEL, 1);
    // CB_SETCURSEL sends no CBN_SELCHANGE, so the button is enabled by hand.
    EnableWindow(GetDlgItem(window, 11), true);
    SetFocus(GetDlgItem(window, 10));
    for (const int each : {VK_F4, VK_UP})
        desktop.press(each);
    // Leaving the list reports "Stretch" and disables 11. The letter must take effect after that,
    // so it presses nothing and the focus stays on the combo box.
    desktop.press('C', MK_ALT);
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(window, 11)));
    EXPECT_EQ(focus(), 10);
    EXPECT_EQ(pressed, 0);
    DestroyWindow(window);
}

TEST_F(Dialogs, EndingInsideANestedLoopWaitsForTheHandler) {
    // A handler asks its dialog to end and then opens a message box.
    struct Handler {
        static intptr_t procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
            if (message == WM_APP) {
                // This just marks the dialog. The message box below then runs its own loop inside
                // the handler, and the dialog may return 5 only after the handler is done.
                EndDialog(dialog, 5);
                memoryHost().later([] { memoryHost().press(VK_ESCAPE); });
                *reinterpret_cast<int*>(lParam) = MessageBox(dialog, "Stop?", "Sample", MB_YESNO);
                return true;
            }
            // Posted rather than sent, so that WM_APP is handled in the dialog's own loop.
            if (message == WM_INITDIALOG) PostMessage(dialog, WM_APP, 0, lParam);
            // Here lParam is the address of `answer`. The shared procedure would write it into
            // field 10 as a number, so it gets 1 instead.
            return ::procedure(dialog, message, wParam, 1);
        }
    };
    int answer = 0;
    EXPECT_EQ(DialogBoxIndirectParam(sample(), nullptr, log.window, Handler::procedure, LPARAM(&answer)), 5);
    EXPECT_EQ(answer, IDNO) << "the message box ran to its own end";
}

TEST_F(Dialogs, BlockedWindowsShowMessagesOverTheirDialog) {
    int blocked = 0;
    // The boxes are owned by log.window, which the dialog has disabled. They must still open and
    // disable the dialog meanwhile; `blocked` rises by one for each box.
    onCommand = [&](int id) {
        if (id != 13) return;
        for (const char* text : {"Finished in the background", "Finished again"}) {
            desktop.later([&] {
                blocked += !IsWindowEnabled(open);
                desktop.press(VK_ESCAPE);
            });
            MessageBox(log.window, text, "Sample", MB_OK);
        }
        EndDialog(open, 5);
    };
    desktop.later([] { PostMessage(open, WM_COMMAND, 13); });
    EXPECT_EQ(run(), 5);
    EXPECT_EQ(blocked, 2);
}

TEST_F(Dialogs, LeaveTheKeysWhereTheUserHasGoneOn) {
    const HWND other = CreateWindowEx(0, "NoticeLog", "", WS_VISIBLE, 600, 0, 400, 300, nullptr, 0, nullptr);
    // `keys` is the window that should be active afterwards. If the user has moved to another
    // window, ending the dialog must not pull the activation back to its owner. If the dialog is
    // destroyed directly, the owner has to get it.
    const struct {
        const char* name;
        std::function<void()> end;
        HWND keys;
    } cases[] = {
        {"ended while the user is elsewhere",
         [&] {
             SetForegroundWindow(other);
             EndDialog(open, 5);
         },
         other},
        {"destroyed, which activates any window", [] { DestroyWindow(open); }, log.window},
    };
    for (const auto& [name, end, keys] : cases) {
        SetForegroundWindow(log.window);
        desktop.later(end);
        run();
        EXPECT_EQ(GetActiveWindow(), keys) << name;
    }
    DestroyWindow(other);
}

// The caller of TrackPopupMenu() continues only after the last dialog, so its window is disabled during each of them.
TEST_F(Dialogs, CloseTheMenuOfAnotherWindow) {
    const HWND other = CreateWindowEx(0, "NoticeLog", "", WS_VISIBLE, 600, 0, 400, 300, nullptr, 0, nullptr);
    const HMENU menu = CreatePopupMenu();
    AppendMenu(menu, MF_STRING, 7, "Choose");
    int clicked = 0;
    // Opens two message boxes, one after the other, from a handler that runs while the menu of
    // `other` is open.
    log.also = [&](UINT message, WPARAM, LPARAM) {
        for (int i = 0; message == WM_APP && i < 2; ++i) {
            desktop.later([&] {
                // An open menu holds the capture and would take the click. It has to be gone
                // before the click can reach the No button.
                EXPECT_EQ(GetCapture(), nullptr);
                EXPECT_FALSE(IsWindowEnabled(other));
                desktop.click(GetDlgItem(GetModalDialog(), IDNO), {5, 5});
            });
            clicked += MessageBox(log.window, "Finished in the background", "Sample", MB_YESNOCANCEL) == IDNO;
            EXPECT_TRUE(IsWindowEnabled(other));
        }
    };
    desktop.later([&] { PostMessage(log.window, WM_APP); });
    EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD, 700, 100, other), 0);
    EXPECT_EQ(clicked, 2);
    DestroyMenu(menu);
    DestroyWindow(other);
}

TEST_F(Dialogs, IdleWorkGoesOn) {
    int runs = 0;
    // The hook returns whether it wants to run again. Runs 1 and 2 return true; the third ends the
    // dialog and returns false, and no fourth may follow.
    SetIdleHook([&](int) {
        if (++runs == 3) EndDialog(open, 9);
        return runs < 3;
    });
    EXPECT_EQ(run(), 9);
    SetIdleHook({});
    EXPECT_EQ(runs, 3);
}

TEST_F(Dialogs, MessageBoxesGiveTheirButtons) {
    // Esc gives Cancel where there is one, else No, or OK if that is the single button. The
    // MB_DEFBUTTON flags move what Enter presses: the third of abort, retry and ignore is
    // IDIGNORE.
    const struct {
        UINT flags;
        int key, expected;
    } cases[] = {
        {MB_OK, VK_RETURN, IDOK},
        {MB_OK, VK_ESCAPE, IDOK},
        {MB_OKCANCEL | MB_ICONQUESTION, VK_ESCAPE, IDCANCEL},
        {MB_YESNO, VK_RETURN, IDYES},
        {MB_YESNO | MB_DEFBUTTON2, VK_RETURN, IDNO},
        {MB_YESNO, VK_ESCAPE, IDNO},
        {MB_YESNOCANCEL, VK_ESCAPE, IDCANCEL},
        {MB_ABORTRETRYIGNORE | MB_DEFBUTTON3, VK_RETURN, IDIGNORE},
        {MB_RETRYCANCEL, VK_RETURN, IDRETRY},
    };
    for (const auto& test : cases) {
        desktop.later([&] { desktop.press(test.key); });
        EXPECT_EQ(MessageBox(log.window, "Text", "Title", test.flags), test.expected) << test.flags;
    }
}

TEST_F(Dialogs, ATextTypedTooEarlyAnswersNoQuestion) {
    // `text` is typed as soon as the box opens, and `pause` passes before `keys`. In the first
    // case nothing typed may answer, so the final Esc gives IDCANCEL. In the third, Tab moves from
    // Yes to No and the blank then counts.
    const struct {
        const char* name;
        std::string_view text;
        int pause; // milliseconds
        std::vector<int> keys;
        int expected;
    } cases[] = {
        {"neither its blank nor its Enter", "Nora Wedd\n", 0, {}, IDCANCEL},
        {"the second Enter answers", "Nora Wedd\n", 0, {VK_RETURN}, IDYES},
        {"a blank after Tab", "Nora", 0, {VK_TAB, VK_SPACE}, IDNO},
        {"the first Enter after a pause", "Nora", 1000, {VK_RETURN}, IDYES},
    };
    for (const auto& test : cases) {
        desktop.later([&] { desktop.type(test.text); });
        desktop.later([&] {
            desktop.pass(test.pause);
            for (const int key : test.keys)
                desktop.press(key);
            desktop.press(VK_ESCAPE); // comes too late if the question is answered
        });
        EXPECT_EQ(MessageBox(log.window, "Replace?", "Sample", MB_YESNOCANCEL), test.expected) << test.name;
        // Handles an Esc that came too late, so that it doesn't answer the next question.
        desktop.pump();
    }
}

TEST_F(Dialogs, ADoubleClickAnswersOneQuestion) {
    const auto ask = [&] { return MessageBox(log.window, "Replace?", "Sample", MB_YESNO); };
    const auto yes = [] { return GetDlgItem(GetModalDialog(), IDYES); };
    // The first press answers the first question; the second one comes when the next box is due.
    // It must not count, so Esc decides and gives IDNO.
    desktop.later([&] { desktop.doubleClick(yes(), {5, 5}); });
    EXPECT_EQ(ask(), IDYES);
    desktop.later([&] { desktop.press(VK_ESCAPE); });
    EXPECT_EQ(ask(), IDNO) << "the second press was meant for the first question";

    // Delete, click, Delete, click: the second click also answers its question, however soon it comes.
    desktop.later([&] { desktop.click(yes(), {5, 5}); });
    EXPECT_EQ(ask(), IDYES);
    // A key between the clicks shows that the user has gone on. The pointer isn't moved, so the
    // button goes down where Yes was before, and this time it answers at once.
    desktop.press(VK_DELETE);
    desktop.later([&] {
        desktop.buttonDown();
        desktop.buttonUp();
        desktop.press(VK_ESCAPE); // comes too late
    });
    EXPECT_EQ(ask(), IDYES);
    desktop.pump();
}

TEST_F(Dialogs, QuestionsThatEndWithTheProgramAreAnsweredAsWithEsc) {
    // The loop of the message box meets the quit message first. It has to end the box and pass the
    // message on, or the outer loop would not learn of it.
    desktop.later([] { PostQuitMessage(0); });
    EXPECT_EQ(MessageBox(log.window, "Text", "Title", MB_RETRYCANCEL), IDCANCEL);
    MSG message;
    EXPECT_FALSE(GetMessage(&message));
}

TEST_F(Dialogs, UnitsFollowTheFont) {
    SIZE unit = GetDialogBaseUnits();
    // A base unit is 4 dialog units wide and 8 high, so the x values 4 and 8 become one and two
    // widths, the y values 8 and 16 one and two heights.
    RECT rect{4, 8, 8, 16};
    MapDialogRect(nullptr, &rect);
    EXPECT_EQ(rect, (RECT{unit.cx, unit.cy, 2 * unit.cx, 2 * unit.cy}));
    EXPECT_GT(unit.cx, 5);
    EXPECT_EQ(unit.cy, 15);
}
