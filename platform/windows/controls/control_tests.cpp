// Which notifications controls send to their parents, and when they don't.
#include <gtest/gtest.h>

#include "platform/graphics/gdi.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/in_place_edit.h"
#include "platform/windows/controls/list_box.h"
#include "platform/windows/controls/progress_bar.h"
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/controls/status_bar.h"
#include "platform/windows/controls/tab_control.h"
#include "platform/windows/controls/test_notices.h"
#include "platform/windows/controls/tool_tip.h"
#include "platform/windows/controls/track_bar.h"
#include "platform/windows/controls/up_down.h"
#include "platform/windows/image_list.h"
#include "platform/windows/menu.h"

namespace {
// Gives the window's text as a std::string, so checks can compare it with a literal and keep it
// after the window changes.
std::string textOf(HWND window) { return GetWindowText(window); }
} // namespace

// Each step pairs an action with the notices it must cause, written as control id, colon and code;
// an empty string means none may arrive. The steps share their controls, so focus and check marks
// carry over: "space" works because the click before it left the focus on the push button.
TEST(Controls, ButtonsTellClicksOnly) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND push = log.add("Button", 0, {0, 0, 80, 26}, 1, "Go");
    HWND check3 = log.add("Button", BS_AUTO3STATE, {0, 40, 80, 56}, 2, "Three");
    // WS_GROUP begins a new group, so "A" and "B" belong together and "C" stands alone.
    HWND first = log.add("Button", BS_AUTORADIOBUTTON | WS_GROUP, {0, 60, 80, 76}, 3, "A");
    HWND second = log.add("Button", BS_AUTORADIOBUTTON, {0, 80, 80, 96}, 4, "B");
    HWND other = log.add("Button", BS_AUTORADIOBUTTON | WS_GROUP, {0, 100, 80, 116}, 5, "C");
    // Checked beforehand, so the end of the test can show that choices in the first group leave
    // this one alone.
    SendMessage(other, BM_SETCHECK, 1);
    check(log, {
                   {"click",
                    [&] {
                        desktop.click(push, {9, 9});
                    },
                    "1:0"},
                   {"released outside",
                    [&] {
                        // The button is 80 wide; releasing at x = 300 is outside it and gives up
                        // the click.
                        desktop.drag(push, {9, 9}, {300, 9});
                    },
                    ""},
                   {"space", [&] { desktop.press(VK_SPACE); }, "1:0"},
                   {"by message", [&] { SendMessage(push, BM_CLICK); }, "1:0"},
                   {"set by code", [&] { SendMessage(check3, BM_SETCHECK, BST_CHECKED); }, ""},
                   {"third state",
                    [&] {
                        // The step before has set the box to checked, so this click moves it on to
                        // the third state, which is verified below.
                        desktop.click(check3, {5, 5});
                    },
                    "2:0"},
                   {"radio",
                    [&] {
                        desktop.click(first, {5, 5});
                    },
                    "3:0"},
                   {"other radio",
                    [&] {
                        desktop.click(second, {5, 5});
                    },
                    "4:0"},
                   {"disabled",
                    [&] {
                        // Comes last because the push button stays disabled from here on.
                        EnableWindow(push, false), desktop.click(push, {9, 9});
                    },
                    ""},
               });
    EXPECT_EQ(SendMessage(check3, BM_GETCHECK), BST_INDETERMINATE);
    // The click on "B" has cleared "A", yet that step expects only "4:0": the button that loses
    // its mark sends nothing.
    EXPECT_EQ(SendMessage(first, BM_GETCHECK), BST_UNCHECKED);
    EXPECT_EQ(SendMessage(other, BM_GETCHECK), BST_CHECKED) << "another group";
}

// The steps build on one another: "abc" gets a "d", the caret moves left, "-" makes it "abc-d",
// and undo and redo switch between that and "abcd". Unlike the buttons, an edit field also reports
// changes made by code, even when the new text equals the old.
TEST(Controls, EditTellsEachChangeAtOnceAlsoByCode) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND edit = log.add("Edit", WS_BORDER | ES_AUTOHSCROLL, {0, 0, 200, 26}, 7, "start");
    std::string seen;
    // Reads the field while the parent is handling the notice, which shows that the new text is
    // already in place by then.
    log.also = [&](UINT message, WPARAM wParam, LPARAM) {
        if (message == WM_COMMAND && HIWORD(wParam) == EN_CHANGE) seen = textOf(edit);
    };
    check(log, {
                   {"set text",
                    [&] {
                        SetWindowText(edit, "abc");
                        // Checked within the step itself; a notice that was posted instead of sent
                        // would not have filled "seen" yet.
                        EXPECT_EQ(seen, "abc") << "inside the call";
                    },
                    "7:1024 7:768"},
                   {"the same again", [&] { SetWindowText(edit, "abc"); }, "7:1024 7:768"},
                   {"focus", [&] { SetFocus(edit); }, "7:256"},
                   {"typed", [&] { SendMessage(edit, EM_SETSEL, 3, 3), desktop.type("d"); }, "7:1024 7:768"},
                   {"moved", [&] { desktop.press(VK_LEFT); }, ""},
                   {"replaced", [&] { SendMessage(edit, EM_REPLACESEL, true, LPARAM("-")); }, "7:1024 7:768"},
                   {"undone", [&] { desktop.press('Z', MK_CONTROL); }, "7:1024 7:768"},
                   {"redone",
                    [&] {
                        desktop.press('Z', MK_CONTROL | MK_SHIFT);
                        EXPECT_EQ(seen, "abc-d");
                    },
                    "7:1024 7:768"},
                   {"undone again",
                    [&] {
                        // Leaves four characters, exactly the limit that the next step sets, so
                        // the "e" is refused and another code arrives instead of a change.
                        desktop.press('Z', MK_CONTROL);
                        EXPECT_EQ(seen, "abcd");
                    },
                    "7:1024 7:768"},
                   {"full", [&] { SendMessage(edit, EM_LIMITTEXT, 4), desktop.type("e"); }, "7:1281"},
                   {"copied", [&] { SendMessage(edit, EM_SETSEL, 1, 3), desktop.press('C', MK_CONTROL); }, ""},
                   {"cut", [&] { desktop.press('X', MK_CONTROL); }, "7:1024 7:768"},
                   {"pasted", [&] { desktop.press('V', MK_CONTROL); }, "7:1024 7:768"},
                   {"left", [&] { SetFocus(nullptr); }, "7:512"},
               });
    // Cutting characters 1 to 3 left "ad" and pasting brought "bc" back. The result also shows
    // that the refused "e" never got in.
    EXPECT_EQ(textOf(edit), "abcd");
    SendMessage(edit, EM_SETREADONLY, true);
    // The last step took the focus away. Without it the keys would not reach the field, and the
    // text would stay the same for the wrong reason.
    SetFocus(edit);
    desktop.type("x");
    desktop.press(VK_DELETE);
    EXPECT_EQ(textOf(edit), "abcd");
}

TEST(Controls, AnEditFieldShowsTextThatIsBeingComposedButDoesntContainIt) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND edit = log.add("Edit", WS_BORDER | ES_AUTOHSCROLL, {0, 0, 300, 26}, 7);
    SetFocus(edit);
    desktop.type("ab");
    // Composes the given text, checks that the field's own text is still "ab", and returns a copy
    // of the drawn pixels, so that pictures from different moments can be compared.
    const auto compose = [&](const char* text) {
        hostClient().composing(text);
        // Lets waiting messages be handled before the text and the picture are looked at.
        desktop.pump();
        EXPECT_EQ(textOf(edit), "ab");
        const Pixels picture = desktop.picture(edit);
        return std::vector(picture->bits, picture->bits + picture->byteCount());
    };
    // The picture to compare with: it must change while a letter is being composed and be the same
    // again, byte for byte, once the composition is gone.
    const auto before = compose("");
    EXPECT_FALSE(compose("글") == before);
    EXPECT_TRUE(compose("") == before);
}

// Otherwise, one patient's number would stay unseen in front of the next one's file names.
TEST(Controls, LongTextsShowTheirStartAndPathsTheirEnd) {
    NoticeLog log;
    const HWND combo = log.add("ComboBox", CBS_DROPDOWN, {0, 0, 120, 26}, 7);
    const HWND edit = GetWindow(combo, GW_CHILD);
    for (const std::string text :
         {"4711 Meier, left forearm before treatment", "/home/anna/Pictures/Patients/Meier 4711"}) {
        // The position that must be visible: behind the last character for a path, which starts
        // with a slash, and 0 for other texts.
        const size_t shown = text[0] == '/' ? text.size() : 0;
        // The previous round left the focus in the box; each text is to be set while the field
        // doesn't have it.
        SetFocus(nullptr);
        SetWindowText(combo, text);
        // The starting width, a wider and a narrower one, as resizing must not scroll the
        // important end out of sight.
        for (const int width : {120, 130, 110}) {
            SetWindowPos(combo, nullptr, 0, 0, width, 26, SWP_NOMOVE);
            // The signed macro matters: a position scrolled out to the left has a negative x,
            // which the check below must recognize.
            const int x = GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, shown));
            EXPECT_TRUE(x >= 0 && x < width) << text << width;
            // Comes after the check, so the first width is tested without the focus and the other
            // two with it.
            SetFocus(combo); // selects all
        }
    }
}

// Positions count bytes of UTF-8, not letters. The caret may only stop where a cluster begins or
// ends, so one key press can pass many bytes.
TEST(Controls, CaretsStandBetweenLettersThatCantBeParted) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND edit = log.add("Edit", WS_BORDER | ES_AUTOHSCROLL, {0, 0, 300, 26}, 7);
    // The low word is the start of the selection. After an arrow key or a plain click nothing is
    // selected, so this is the caret.
    const auto caret = [&] { return LOWORD(uintptr_t(SendMessage(edit, EM_GETSEL))); };
    const auto x = [&](size_t position) { return GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, position)); };
    SetFocus(edit);

    SetWindowText(edit, "हिन्दी"); // two clusters, of two and four characters with three bytes
    // The first cluster takes 2 * 3 = 6 bytes and the second 4 * 3 = 12, so the stops are 6 and
    // 18. The third key press finds the caret at the end and leaves it there.
    for (int expected : {6, 18, 18}) {
        desktop.press(VK_RIGHT);
        EXPECT_EQ(caret(), expected);
    }
    POINT end{x(18), 0};
    // EM_POSFROMCHAR counts from the field's corner, but the host is told the caret's place on the
    // screen.
    ClientToScreen(edit, &end);
    EXPECT_EQ(hostClient().caret().left, end.x);
    // Goes back from 18 to 6, so Delete has to remove all 12 bytes of the second cluster at once.
    desktop.press(VK_LEFT);
    desktop.press(VK_DELETE);
    EXPECT_EQ(textOf(edit), "हि");

    // Arrow keys move the caret in their direction on the screen, and a click finds the position where the caret is
    // drawn.
    SetWindowText(edit, "ab שלום");
    // "ab " fills bytes 0 to 3 and the four Hebrew letters, two bytes each, 3 to 11. They run from
    // right to left, so moving right enters them at their end, 11, and goes down to 3, which is
    // the right edge of the text; another key press changes nothing.
    for (int expected : {1, 2, 11, 9, 7, 5, 3, 3}) {
        desktop.press(VK_RIGHT);
        EXPECT_EQ(caret(), expected);
    }
    // Within the Hebrew word a smaller position lies further to the right.
    EXPECT_GT(x(3), x(5));
    EXPECT_GT(x(5), x(11));
    for (int position : {0, 1, 5, 7, 9}) {
        // Clicks exactly where the field says a position is drawn, so both directions of the
        // mapping have to agree.
        desktop.click(edit, {x(size_t(position)), 12});
        EXPECT_EQ(caret(), position);
    }
}

TEST(Controls, LongTextKeepsItsLines) {
    NoticeLog log;
    HWND edit = log.add("Edit", ES_MULTILINE | WS_VSCROLL | ES_WANTRETURN, {0, 0, 120, 60}, 7);
    SetWindowText(edit, "one\r\ntwo words that break\r\nend");
    SetFocus(edit);
    auto count = int(SendMessage(edit, EM_GETLINECOUNT));
    // The text has only three lines of its own; more than that means the middle one was wrapped at
    // the field's width.
    EXPECT_GT(count, 3);
    // "one" and its two line break characters take positions 0 to 4, so the next line starts at 5.
    EXPECT_EQ(SendMessage(edit, EM_LINEINDEX, 1), 5);
    EXPECT_EQ(SendMessage(edit, EM_LINEFROMCHAR, 6), 1);
    std::string line;
    // Here the message fills a std::string passed by address, not a character buffer. The line
    // comes without its break.
    SendMessage(edit, EM_GETLINE, 0, LPARAM(&line));
    EXPECT_EQ(line, "one");
    memoryHost().press(VK_END, MK_CONTROL);
    // The field is too low for all lines, so it has to scroll to keep the caret in view.
    EXPECT_GT(SendMessage(edit, EM_GETFIRSTVISIBLELINE), 0);
    memoryHost().press(VK_RETURN);
    // ES_WANTRETURN makes the key insert a line break, which adds exactly one line at the end.
    EXPECT_EQ(SendMessage(edit, EM_GETLINECOUNT), count + 1);
    EXPECT_TRUE(textOf(edit).ends_with("end\r\n"));
}

// Once sorted, the items are apple, cherry, pear. The steps go on from each other's choice: cherry
// is picked with the mouse, Down leads to pear, and the next Down finds nothing further and stays
// silent.
TEST(Controls, ComboBoxTellsChoicesOfTheUserOnly) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND combo = log.add("ComboBox", CBS_DROPDOWNLIST | CBS_SORT, {0, 0, 100, 200}, 9);
    for (const char* text : {"pear", "apple", "cherry"})
        SendMessage(combo, CB_ADDSTRING, 0, LPARAM(text));
    // Index 1 although it was added last, because the list is sorted; case doesn't matter, but the
    // whole text has to match.
    EXPECT_EQ(SendMessage(combo, CB_FINDSTRINGEXACT, WPARAM(-1), LPARAM("CHERRY")), 1);
    EXPECT_EQ(SendMessage(combo, CB_FINDSTRINGEXACT, WPARAM(-1), LPARAM("Cher")), CB_ERR);
    check(log, {
                   {"by code", [&] { SendMessage(combo, CB_SETCURSEL, 0); }, ""},
                   {"opened",
                    [&] {
                        desktop.click(combo, {9, 9});
                    },
                    "9:3 9:7"},
                   {"picked",
                    [&] {
                        // The closed box is 26 high, so this point is in the open list, in its
                        // second row.
                        desktop.click(combo, {9, 26 + 33});
                    },
                    "9:9 9:8 9:1"},
                   {"key", [&] { desktop.press(VK_DOWN); }, "9:9 9:1"},
                   {"at the end", [&] { desktop.press(VK_DOWN); }, ""},
                   {"opened and given up",
                    [&] { desktop.press(VK_F1 + 3), desktop.press(VK_UP), desktop.press(VK_ESCAPE); }, "9:7 9:10 9:8"},
                   {"clicked elsewhere",
                    [&] {
                        // VK_F1 + 3 is F4, which opens the list.
                        desktop.press(VK_F1 + 3), desktop.click(log.window, {300, 300});
                    },
                    "9:7 9:10 9:8"},
                   {"opened by a click that slips",
                    [&] {
                        // The press is still inside the box, the release already over the list
                        // that it opened. That must not pick an item, so the list remains open
                        // until Escape.
                        desktop.moveTo(combo, {9, 22}), desktop.buttonDown();
                        desktop.moveTo(combo, {9, 29}), desktop.buttonUp();
                        desktop.press(VK_ESCAPE);
                    },
                    "9:7 9:10 9:8"},
                   {"letter", [&] { desktop.type("a"); }, "9:9 9:1"},
               });
    EXPECT_EQ(textOf(combo), "apple");
    RECT place;
    GetWindowRect(combo, &place);
    EXPECT_EQ(place.height(), 26) << "a great height includes the open list";
}

// Each case starts with "apple" chosen and the list open. "cherry" means that the row marked by a
// key was taken over on leaving, "apple" that the mark was dropped.
TEST(Controls, WhoGoesOnWithAKeyChoosesWhatKeysHaveMarked) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    const HWND next = log.add("Edit", WS_BORDER, {200, 0, 300, 26}, 10);
    for (const DWORD kind : {CBS_DROPDOWNLIST, CBS_DROPDOWN}) {
        const HWND combo = log.add("ComboBox", kind, {0, 0, 100, 26}, 9);
        for (const char* text : {"apple", "cherry", "pear"})
            SendMessage(combo, CB_ADDSTRING, 0, LPARAM(text));
        const auto down = [&] { desktop.press(VK_DOWN); };
        // Points at a row of the open list without clicking; that alone must not count as a
        // choice.
        const auto point = [&] { desktop.moveTo(combo, {9, 26 + 55}); };
        const auto goOn = [&] { SetFocus(next); };
        const auto elsewhere = [&] { desktop.click(next, {9, 9}); };
        const auto escapeByOwner = [&] {
            // Plays an owner that handles Escape itself: the focus moves on, and the comma
            // expression then answers true. Losing the focus this way still has to count as giving
            // up, unlike moving on directly.
            desktop.translate = [&](MSG& message) { return message.message == WM_KEYDOWN && (goOn(), true); };
            desktop.press(VK_ESCAPE);
            // Removed at once, or the hook would move the focus at the key presses of later cases
            // too.
            desktop.translate = nullptr;
        };
        const std::tuple<const char*, std::vector<std::function<void()>>, const char*> cases[] = {
            {"the next field", {down, goOn}, "cherry"},
            {"F4", {down, [&] { desktop.press(VK_F4); }}, "cherry"},
            {"only the pointer lies there", {point, goOn}, "apple"},
            {"also while Shift is pressed", {point, [&] { desktop.press(VK_SHIFT); }, goOn}, "apple"},
            {"another program", {down, [&] { desktop.activateOther(); }}, "apple"},
            {"a click elsewhere", {down, elsewhere}, "apple"},
            {"Escape moves the focus", {down, escapeByOwner}, "apple"},
        };
        for (const auto& [what, steps, expected] : cases) {
            SendMessage(combo, CB_SETCURSEL, 0);
            SetFocus(combo);
            desktop.press(VK_F4);
            for (const auto& step : steps)
                step();
            EXPECT_EQ(textOf(combo), expected) << what;
            // Undoes what a case may have left behind: another program in front, or a pointer over
            // the list that could mark a row in the next case.
            desktop.activateOther(false);
            desktop.moveTo(log.window, {500, 400});
        }
        // The next kind is created with the same id and at the same place.
        DestroyWindow(combo);
    }
}

TEST(Controls, ComboBoxWithFieldHasItAsChild1001) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND combo = log.add("ComboBox", CBS_DROPDOWN, {0, 0, 160, 26}, 9);
    SendMessage(combo, CB_ADDSTRING, 0, LPARAM("Prints"));
    HWND edit = GetDlgItem(combo, comboEditId);
    // The steps below need the field, so the test stops here if it is missing.
    ASSERT_TRUE(edit);
    // An edit field tells its parent about changes by code too, but here the parent is the combo
    // box, which passes on only what the user does, under its own id 9.
    check(log, {
                   {"text by code", [&] { SetWindowText(combo, "typed"); }, ""},
                   {"choice by code", [&] { SendMessage(combo, CB_SETCURSEL, 0); }, ""},
                   {"focus",
                    [&] {
                        desktop.click(edit, {5, 5});
                    },
                    "9:3"},
                   {"typed", [&] { desktop.press(VK_END), desktop.type("x"); }, "9:6 9:5"},
               });
    EXPECT_EQ(textOf(combo), "Printsx");
    // Item 0 was selected, but the typed "x" makes the text differ from it, so no item counts as
    // selected any more.
    EXPECT_EQ(SendMessage(combo, CB_GETCURSEL), CB_ERR);

    // When the list opens, the item that equals the field's text is selected.
    SendMessage(combo, CB_ADDSTRING, 0, LPARAM("Slides"));
    // Up from "Slides" leads to "Prints"; Down from "Prints" chooses "Slides" before the list
    // opens; "by code" equals no item, so opening and confirming leave it as it is.
    for (const auto& [text, keys, expected] : {std::tuple("Slides", std::vector<int>{VK_F4, VK_UP}, "Prints"),
                                               {"Prints", {VK_DOWN, VK_F4}, "Slides"},
                                               {"by code", {VK_F4}, "by code"}}) {
        SetWindowText(combo, text);
        for (const int key : keys)
            desktop.press(key);
        desktop.press(VK_RETURN);
        EXPECT_EQ(textOf(combo), expected);
    }
}

TEST(Controls, AClickInAComboBoxSelectsItsTextOnlyIfThatIsANumber) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND combo = log.add("ComboBox", CBS_DROPDOWN, {0, 0, 300, 26}, 9);
    HWND edit = GetDlgItem(combo, comboEditId);
    // Digits and dots alone don't make a number: an address with several dots and ".." are treated
    // like words.
    for (const auto& [text, isReplaced] :
         {std::pair("12", true), {"31.5", true}, {"Beach *n", false}, {"192.168.1.5", false}, {"..", false}}) {
        SetWindowText(combo, text);
        const int length = int(textOf(combo).size());
        const auto selection = [&] {
            int start = 0, end = 0;
            SendMessage(edit, EM_GETSEL, WPARAM(&start), LPARAM(&end));
            return std::pair(start, end);
        };
        // The focus has to be elsewhere, so that the click is what brings it into the field.
        SetFocus(log.window);
        // Right of these short texts, so without a selection the caret lands at the end: (2, 2)
        // for "..", but (0, 2) for "12".
        desktop.click(edit, {200, 9});
        EXPECT_EQ(selection(), std::pair(isReplaced ? 0 : length, length)) << text;
        SetFocus(log.window);
        // An unusual caret position, which shows whether a click on the arrow leaves it alone.
        SendMessage(edit, EM_SETSEL, 1, 1);
        desktop.click(combo, {290, 9}); // the arrow
        EXPECT_EQ(selection(), isReplaced ? std::pair(0, length) : std::pair(1, 1)) << text;
        desktop.press(VK_ESCAPE);
    }
}

TEST(Controls, ComboBoxesOpenWithUpToTwelveWholeRows) {
    NoticeLog log;
    HWND combo = log.add("ComboBox", CBS_DROPDOWNLIST, {0, 0, 100, 90}, 9); // the height is too small for four rows
    RECT place;
    // Goes past twelve to see the height stop growing.
    for (int count = 1; count < 16; ++count) {
        SendMessage(combo, CB_ADDSTRING, 0, LPARAM("100%"));
        SendMessage(combo, CB_GETDROPPEDCONTROLRECT, 0, LPARAM(&place));
        const auto row = int(SendMessage(combo, CB_GETITEMHEIGHT));
        // Field, rows and 2 pixels more: with rows of 22, three items give 26 + 66 + 2 = 94, and
        // from twelve on it stays at 292.
        EXPECT_EQ(place.height(), 26 + std::min(count, 12) * row + 2) << count;
    }
}

TEST(Controls, ComboBoxKeepsItsListInAnotherWindow) {
    NoticeLog log;
    HWND other = CreateWindowEx(0, "Static", "", WS_POPUP, 0, 0, 200, 200, nullptr, 0, nullptr);
    HWND pane = CreateWindowEx(0, "Static", "", WS_CHILD, 0, 0, 200, 200, other, 0, nullptr);
    HWND combo = CreateWindowEx(0, "ComboBox", "", WS_CHILD | CBS_DROPDOWNLIST, 0, 0, 100, 200, pane, 9, nullptr);
    SendMessage(combo, CB_ADDSTRING, 0, LPARAM("Prints"));
    // The pane moves to another window together with its combo box before the first window is
    // destroyed. A list still owned by that first window would be destroyed with it, and its item
    // lost.
    SetParent(pane, log.window);
    DestroyWindow(other);
    EXPECT_EQ(SendMessage(combo, CB_GETCOUNT), 1);
}

// The parent gets WM_DELETEITEM with an item's data, both when a single item is deleted and when
// the whole list is destroyed, so it can free what the data refers to.
TEST(Controls, ListBoxesFreeWhatTheirItemsHold) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND list = log.add("ListBox", LBS_NOTIFY | LBS_CHECKBOXES, {0, 0, 100, 88}, 6);
    std::string freed;
    log.also = [&](UINT message, WPARAM, LPARAM lParam) {
        if (message == WM_DELETEITEM)
            freed += std::to_string(reinterpret_cast<const DELETEITEMSTRUCT*>(lParam)->itemData) + " ";
    };
    for (int i = 0; i < 3; ++i) {
        SendMessage(list, LB_ADDSTRING, 0, LPARAM(std::string(1, char('a' + i)).c_str()));
        // The list isn't sorted, so item i is the one just added; the data 10, 11 and 12 tell the
        // items apart later.
        SendMessage(list, LB_SETITEMDATA, WPARAM(i), 10 + i);
    }
    check(log, {
                   {"by code", [&] { SendMessage(list, LB_SETCURSEL, 2); }, ""},
                   {"click",
                    [&] {
                        // Beside the check box, so the click only selects. Item 2 was selected by
                        // code, which makes item 0 a change.
                        desktop.click(list, {60, 5});
                    },
                    "6:4 6:1"},
                   {"again",
                    [&] {
                        desktop.click(list, {60, 5});
                    },
                    ""},
                   {"key", [&] { desktop.press(VK_DOWN); }, "6:1"},
                   {"letter", [&] { desktop.type("c"); }, "6:1"},
                   {"box",
                    [&] {
                        // Inside the box of item 0 while item 2 is selected: one click both
                        // selects the item and checks it, with a notice for each.
                        desktop.click(list, {8, 11});
                    },
                    "6:1 6:40"},
                   {"box by code", [&] { SendMessage(list, LB_SETCHECK, 1, 1); }, ""},
                   {"twice",
                    [&] {
                        // Item 0 is selected already, so only the double click is told.
                        desktop.doubleClick(list, {60, 5});
                    },
                    "6:2"},
               });
    EXPECT_EQ(SendMessage(list, LB_GETCHECK, 0), 1);
    SendMessage(list, LB_DELETESTRING, 1);
    EXPECT_EQ(freed, "11 ");
    DestroyWindow(list);
    // The item deleted before isn't told a second time; the others follow in their order.
    EXPECT_EQ(freed, "11 10 12 ");
}

TEST(Controls, ManyChoicesInOneList) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND list = log.add("ListBox", LBS_NOTIFY | LBS_EXTENDEDSEL, {0, 0, 100, 110}, 6);
    for (const char* text : {"a", "b", "c", "d", "e"})
        SendMessage(list, LB_ADDSTRING, 0, LPARAM(text));
    // Writes the selected indexes as letters, so 1, 2, 3 becomes "bcd".
    auto chosen = [&] {
        int items[5], count = int(SendMessage(list, LB_GETSELITEMS, 5, LPARAM(items)));
        std::string text;
        for (int i = 0; i < count; ++i)
            text += char('a' + items[i]);
        return text;
    };
    const struct {
        int item;
        unsigned keys;
        const char* expected;
    } clicks[] = {{1, 0, "b"}, {3, MK_SHIFT, "bcd"}, {2, MK_CONTROL, "bd"}, {0, 0, "a"}, {4, MK_CONTROL, "ae"}};
    for (const auto& click : clicks) {
        // Rows are 22 high, so this is the middle of the row.
        desktop.click(list, {50, click.item * 22 + 11}, 1, click.keys);
        EXPECT_EQ(chosen(), click.expected);
    }
}

// However many notices a move sends, the one with code 8 comes once, at its end. Setting the
// position by code sends nothing.
TEST(Controls, SlidersAndScrollBarsEndEachMoveOnce) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND slider = log.add("TrackBar", TBS_NOTICKS, {0, 0, 112, 26}, 3);
    HWND bar = log.add("ScrollBar", SBS_VERT, {0, 40, 14, 144}, 4);
    SetScrollInfo(bar, SB_CTL, {SIF_ALL, 0, 99, 10, 0}, true);
    check(log, {
                   {"by code", [&] { SendMessage(slider, TBM_SETPOS, true, 20); }, ""},
                   {"drag",
                    [&] {
                        // The thumb for position 20 is at x = 26, and here one pixel is one step:
                        // four pixels lead to 24, with each position told on the way.
                        desktop.drag(slider, {26, 13}, {30, 13});
                    },
                    "h5=21 h5=22 h5=23 h5=24 h4=24 h8=0"},
                   {"key", [&] { desktop.press(VK_RIGHT); }, "h1=0 h8=0"},
                   {"beside the thumb",
                    [&] {
                        desktop.click(slider, {100, 13});
                    },
                    "h3=0 h8=0"},
                   {"track",
                    [&] {
                        desktop.click(bar, {7, 90});
                    },
                    "v3=0 v8=0"},
               });
    // 24 after the drag, 1 more by the key and 20 by the click beside the thumb.
    EXPECT_EQ(SendMessage(slider, TBM_GETPOS), 45);
    // The range 0 to 99 with a page of 10 ends at 99 - 10 + 1 = 90, so 500 is cut down to that.
    EXPECT_EQ(SetScrollInfo(bar, SB_CTL, {SIF_POS, 0, 0, 0, 500}, true), 90) << "the last page";
}

TEST(Controls, ArrowsWriteTheirField) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND edit = log.add("Edit", WS_BORDER | ES_NUMBER, {0, 0, 84, 26}, 1);
    // UDS_AUTOBUDDY takes the window created just before, so the field has to come first. The
    // arrows' own text, "%", is written behind the number.
    HWND arrows = log.add("UpDown", UDS_AUTOBUDDY | UDS_ALIGNRIGHT | UDS_SETBUDDYINT | UDS_ARROWKEYS, {}, 2, "%");
    int delta = 0;
    log.also = [&](UINT message, WPARAM, LPARAM lParam) {
        if (message == WM_NOTIFY) delta = reinterpret_cast<const NMUPDOWN*>(lParam)->iDelta;
    };
    desktop.click(arrows, {11, 5});
    EXPECT_EQ(delta, -1) << "the upper arrow, as long as no range is set";
    // The upper end is in the low word. Now that it is the greater one, the upper arrow counts up,
    // from -5 to -4 below.
    SendMessage(arrows, UDM_SETRANGE, 0, MAKELPARAM(127, -127));
    // For each step the parent is asked first; only then does the field change and the new
    // position is told. A nonzero answer ends it after the question, so "forbidden" leaves -5.
    check(log, {
                   {"position", [&] { SendMessage(arrows, UDM_SETPOS, 0, MAKELPARAM(-5, 0)); }, "1:1024 1:768"},
                   {"up",
                    [&] {
                        desktop.click(arrows, {11, 5});
                    },
                    "n-722 1:1024 1:768 v4=-4"},
                   {"key", [&] { desktop.press(VK_DOWN); }, "n-722 1:1024 1:768 v4=-5"},
                   {"forbidden", [&] { log.answers[WM_NOTIFY] = 1, desktop.press(VK_DOWN); }, "n-722"},
               });
    EXPECT_EQ(textOf(edit), "-5%");
    desktop.type("7");
    // The number written by the arrows is left selected, so typing doesn't append to it.
    EXPECT_EQ(textOf(edit), "7") << "the next number replaces it";
    const struct {
        const char* text;
        bool bad;
    } texts[] = {{"12", false}, {"12%", false}, {"", true}, {"12x", true}, {"500", true}};
    for (const auto& test : texts) {
        SetWindowText(edit, test.text);
        // A high word other than 0 reports that the text gives no valid position.
        EXPECT_EQ(HIWORD(uintptr_t(SendMessage(arrows, UDM_GETPOS))) != 0, test.bad) << test.text;
    }
}

// A click on another tab sends two notices, the first as a question. If the answer is 1, the
// second never comes and the tab stays.
TEST(Controls, TabsAskBeforeTheyChange) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND tabs = log.add("TabControl", 0, {0, 0, 300, 22}, 5);
    for (int i = 0; i < 3; ++i) {
        TCITEM item;
        item.pszText = "Page";
        SendMessage(tabs, TCM_INSERTITEM, WPARAM(i), LPARAM(&item));
    }
    RECT second, third;
    // The tabs' places are asked for, so the clicks don't depend on how wide the font makes them.
    SendMessage(tabs, TCM_GETITEMRECT, 1, LPARAM(&second));
    SendMessage(tabs, TCM_GETITEMRECT, 2, LPARAM(&third));
    check(log, {
                   {"by code", [&] { SendMessage(tabs, TCM_SETCURSEL, 2); }, ""},
                   {"click",
                    [&] {
                        desktop.click(tabs, {second.left + 5, 9});
                    },
                    "n-552 n-551"},
                   {"again",
                    [&] {
                        desktop.click(tabs, {second.left + 5, 9});
                    },
                    ""},
                   {"forbidden",
                    [&] {
                        log.answers[WM_NOTIFY] = 1, desktop.click(tabs, {third.left + 5, 9});
                    },
                    "n-552"},
               });
    // Still the second tab, as the change to the third was forbidden.
    EXPECT_EQ(SendMessage(tabs, TCM_GETCURSEL), 1);
}

TEST(Controls, TipsAskForTheirTextAndGoWithThePointer) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND tip = CreateWindowEx(0, "ToolTip", "", WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0, 0, log.window, 0, nullptr);
    TOOLINFO tool;
    // The tip watches the window's mouse messages itself, so the test only has to move the
    // pointer.
    tool.uFlags = TTF_SUBCLASS;
    tool.hwnd = log.window;
    tool.uId = 3;
    tool.rect = {0, 0, 100, 100};
    SendMessage(tip, TTM_ADDTOOL, 0, LPARAM(&tool));
    log.also = [&](UINT message, WPARAM, LPARAM lParam) {
        auto* header = reinterpret_cast<NMHDR*>(lParam);
        // lParam points to a notice header only for WM_NOTIFY, so the message has to be tested
        // before the code is read.
        if (message == WM_NOTIFY && header->code == TTN_NEEDTEXT)
            reinterpret_cast<NMTTDISPINFO*>(header)->lpszText = "Item " + std::to_string(header->idFrom);
    };
    // Starts outside the tool's area, so the first step really enters it.
    desktop.moveTo(log.window, {300, 300});
    check(log, {
                   {"too short",
                    [&] {
                        // 400 is too short, and the 200 of the next step complete the delay, which
                        // must therefore lie between 400 and 600.
                        desktop.moveTo(log.window, {50, 50}), desktop.advance(400);
                    },
                    ""},
                   {"long enough", [&] { desktop.advance(200); }, "n-520 n-521"},
                   {"away",
                    [&] {
                        desktop.moveTo(log.window, {300, 50}), desktop.advance(200);
                    },
                    "n-522"},
                   {"below a dialog that a key has opened",
                    [&] {
                        desktop.moveTo(log.window, {50, 50}), desktop.advance(600);
                        // Disables the window as a modal dialog would, while the pointer rests. In
                        // all, the tip may announce its end only once, although the pointer leaves
                        // later.
                        EnableWindow(log.window, false), desktop.advance(200);
                        EnableWindow(log.window, true), desktop.moveTo(log.window, {300, 50});
                    },
                    "n-520 n-521 n-522"},
                   {"with a button held",
                    [&] {
                        desktop.moveTo(log.window, {50, 50}, MK_LBUTTON), desktop.advance(600);
                    },
                    ""},
                   {"brought under the pointer by a click",
                    [&] {
                        desktop.click(log.window, {150, 50});
                        // The area grows from 100 to 200 and now includes the resting pointer at x
                        // = 150. A move to the same spot must not open the tip; one pixel further,
                        // in the next step, does.
                        tool.rect.right = 200;
                        SendMessage(tip, TTM_NEWTOOLRECT, 0, LPARAM(&tool));
                        desktop.moveTo(log.window, {150, 50}), desktop.advance(600);
                    },
                    ""},
                   {"then pointed at",
                    [&] {
                        desktop.moveTo(log.window, {151, 50}), desktop.advance(600);
                        desktop.moveTo(log.window, {300, 50});
                    },
                    "n-520 n-521 n-522"},
               });
    EXPECT_FALSE(IsWindowVisible(tip));
}

TEST(Controls, NamesAreEditedWhereTheyStand) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND list = log.add("ListBox", 0, {0, 0, 200, 100}, 1);
    std::string result;
    // Opens a new field over the list for each case. The callback notes whether the name was
    // accepted and which text the field held, which is passed on even when editing was given up.
    auto start = [&] {
        result.clear();
        return editInPlace(list, "DSC_1.jpg", {{20, 20, 80, 42}, 7, 5}, [&](bool accepted, const std::string& text) {
            result = (accepted ? "yes " : "no ") + text;
        });
    };
    const struct {
        const char* name;
        std::function<void()> end;
        const char* expected;
    } cases[] = {
        {"Enter", [&] { desktop.press(VK_RETURN); }, "yes Prague.jpg"},
        {"Escape", [&] { desktop.press(VK_ESCAPE); }, "no Prague.jpg"},
        {"a click elsewhere",
         [&] {
             desktop.click(list, {150, 90});
         },
         "yes Prague.jpg"},
        {"the end of the list", [&] { DestroyWindow(list); }, "no Prague.jpg"},
    };
    for (const auto& test : cases) {
        HWND field = start();
        // Replaces only "DSC_1": the results keep ".jpg", so the field starts with the name
        // selected without its extension.
        desktop.type("Prague");
        test.end();
        EXPECT_EQ(result, test.expected) << test.name;
        // However editing ends, the field has to be gone afterwards.
        EXPECT_FALSE(IsWindow(field)) << test.name;
    }
}

TEST(Controls, HelpKeyNamesItsControl) {
    NoticeLog log;
    int asked = 0;
    log.also = [&](UINT message, WPARAM, LPARAM lParam) {
        if (message == WM_HELP) asked = reinterpret_cast<const HELPINFO*>(lParam)->iCtrlId;
    };
    // The key goes to the control with the focus, and its parent then gets WM_HELP with that
    // control's id.
    SetFocus(log.add("Button", 0, {0, 0, 80, 26}, 44));
    memoryHost().press(VK_F1);
    EXPECT_EQ(asked, 44);
}

TEST(Controls, ImageListsCutStripsAtTheirMaskColor) {
    constexpr COLORREF mask = RGB(192, 192, 192), red = RGB(200, 0, 0), ground = RGB(1, 2, 3);
    // The strip is 8 wide and the list's pictures 4, so each strip is cut into two.
    HBITMAP strip = bitmapFromPixels(createPixels({8, 4, 24, false})),
            page = bitmapFromPixels(createPixels({4, 4, 32, true}));
    HDC dc = CreateCompatibleDC(nullptr);
    HBITMAP old = SelectObject(dc, strip);
    FillSolidRect(dc, {0, 0, 8, 4}, mask);
    // Columns 5 and 6 of the strip are columns 1 and 2 of the second picture; all the rest keeps
    // the mask color and must stay transparent.
    FillSolidRect(dc, {5, 1, 7, 2}, red); // drawn only in the second picture
    HIMAGELIST list = ImageList_Create(4, 4, ILC_COLOR24 | ILC_MASK, 1, 1);
    EXPECT_EQ(ImageList_AddMasked(list, strip, mask), 0);
    // Adding returns the index of the first new picture: 0, then 2, as the first strip gave two.
    EXPECT_EQ(ImageList_AddMasked(list, strip, mask), 2);
    EXPECT_EQ(ImageList_GetImageCount(list), 4);
    SelectObject(dc, page);
    FillSolidRect(dc, {0, 0, 4, 4}, ground);
    EXPECT_TRUE(ImageList_Draw(list, 1, dc, 0, 0));
    // A masked pixel, so the ground shows through.
    EXPECT_EQ(GetPixel(dc, 0, 0), ground);
    EXPECT_EQ(GetPixel(dc, 1, 1), red);
    EXPECT_TRUE(ImageList_DrawDisabled(list, 1, dc, 0, 0));
    EXPECT_EQ(GetPixel(dc, 1, 1), themeColor(Color::IconDisabled));
    // Four pictures have the indexes 0 to 3.
    EXPECT_FALSE(ImageList_Draw(list, 4, dc, 0, 0));
    ImageList_Destroy(list);
    EXPECT_FALSE(ImageList_Draw(list, 1, dc, 0, 0));
    // GDI doesn't delete a bitmap while it is selected into a device context, so the old one goes
    // back in before "page" is deleted.
    SelectObject(dc, old);
    DeleteDC(dc);
    DeleteObject(strip);
    DeleteObject(page);
}

TEST(Controls, BarsShowWhatTheyAreGiven) {
    NoticeLog log;
    HWND progress = log.add("Progress", 0, {0, 0, 200, 6}, 1);
    SendMessage(progress, PBM_SETRANGE32, 0, 36);
    SendMessage(progress, PBM_SETSTEP, 20);
    // The second step would reach 40 and is held at the end of the range, 36; the third stays
    // there instead of starting over.
    const int expected[] = {20, 36, 36}; // the progress never goes back
    for (int position : expected) {
        SendMessage(progress, PBM_STEPIT);
        EXPECT_EQ(SendMessage(progress, PBM_GETPOS), position);
    }

    HWND status = log.add("StatusBar", 0, {}, 2, "Ready");
    // The right edges of the parts; -1 lets the last one reach to the end of the bar.
    int rights[] = {100, 200, -1};
    SendMessage(status, SB_SETPARTS, 3, LPARAM(rights));
    SendMessage(status, SB_SETTEXT, 2, LPARAM("3 selected"));
    // There are three parts, 0 to 2, so a text for part 3 is refused.
    EXPECT_FALSE(SendMessage(status, SB_SETTEXT, 3, LPARAM("nowhere")));
    SetWindowPos(log.window, nullptr, 0, 0, 400, 300, SWP_NOMOVE | SWP_NOZORDER);
    // The bar fits itself to its parent when it gets WM_SIZE, so this has to follow the parent's
    // new size and come before the places are read.
    SendMessage(status, WM_SIZE);
    RECT place, part;
    GetWindowRect(status, &place);
    SendMessage(status, SB_GETRECT, 2, LPARAM(&part));
    // The inner parentheses keep the macro from splitting the rectangle at its commas.
    EXPECT_EQ(place, (RECT{0, 280, 400, 300})) << "at the lower edge of its window";
    // The last part ends 2 pixels before the bar's right edge at 400.
    EXPECT_EQ(part.right, 398);
}
