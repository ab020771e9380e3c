// Tests of small controls for dialogs.
#include "interface/check_list.h"
#include "interface/color_button.h"
#include "interface/color_controls.h"
#include "interface/focus_controls.h"
#include "interface/hyper_link.h"
#include "interface/image_button.h"
#include "interface/position_picker.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/widgets/history_combo.h"
#include "photo_browser/widgets/test_widgets.h"
#include "photo_browser/widgets/tool_pictures.h"

namespace {
constexpr DWORD shown = WS_CHILD | WS_VISIBLE;

TEST(ImageButton, GivesTheFocusBackAndCountsEachClick) {
    WidgetGround ground;
    CEdit field;
    field.Create(ground, 1, {0, 0, 100, 26});
    CImageButton button;
    button.Create(ground, 2, {0, 30, 28, 56}, shown | BS_OWNERDRAW, "Crop");
    button.SetImages(CropPicture, RGB(192, 192, 192), true);
    // The field's notifications are 256 for gaining the focus (EN_SETFOCUS) and 512 for losing it
    // (EN_KILLFOCUS); the button's 0 is a click (BN_CLICKED). This call causes the first 1:256,
    // and each click then adds 1:512 2:0 1:256.
    SetFocus(field);
    memoryHost().doubleClick(button, {10, 10});
    EXPECT_EQ(takeHeard(), "1:256 1:512 2:0 1:256 1:512 2:0 1:256") << "focus to the field, away, and a click, twice";
    EXPECT_EQ(GetFocus(), field);
}

TEST(ColorButton, AsksForAColour) {
    struct : WidgetGround {
        // Kept here because the recorded text holds just the id and the code, not the control.
        HWND sender = nullptr;
        Answer OnCommand(UINT id, int code, HWND control) override {
            sender = control;
            return WidgetGround::OnCommand(id, code, control);
        }
    } ground;
    CColorButton button;
    button.Create(ground, 2, {0, 0, 40, 26}, shown | BS_OWNERDRAW);
    button.SetColor(RGB(255, 128, 0));
    EXPECT_EQ(pixelAt(button, 20, 10), RGB(255, 128, 0));
    // The dialog is modal, so the key that cancels it must be queued before the click. Cancelling
    // leaves the colour as it was.
    memoryHost().later([] { memoryHost().press(VK_ESCAPE); });
    memoryHost().click(button, {10, 10});
    EXPECT_EQ(button.GetColor(), RGB(255, 128, 0));
    EXPECT_EQ(takeHeard(), "2:0") << "told in any case";
    EXPECT_EQ(ground.sender, HWND(button)) << "as dialogs ignore commands that don't come from a control";
    memoryHost().later([] { memoryHost().press(VK_ESCAPE); });
    // Reaches the button because the click above gave it the focus.
    memoryHost().press(VK_SPACE);
    EXPECT_FALSE(memoryHost().stepsLeft()) << "keys open the dialog too";
    EXPECT_EQ(takeHeard(), "2:0");
    // A disabled button shows the theme's colour instead of its own; pump() lets it repaint before
    // the pixel is read.
    EnableWindow(button, false);
    memoryHost().pump();
    EXPECT_EQ(pixelAt(button, 20, 10), themeColor(Color::ButtonDisabled));
}

TEST(ColorControls, ShowAndReadColours) {
    WidgetGround ground;
    CHexColorEdit hex;
    hex.Create(ground, 1, {0, 0, 100, 26});
    hex.SetColor(RGB(255, 128, 0));
    EXPECT_EQ(GetWindowText(hex), "#FF8000");
    // Pairs of digits fill red, green and blue in turn, and reading ends at the first character
    // that isn't a hexadecimal digit. So "#0a" sets red to 10, and "12zz34" gives red 0x12 without
    // taking up the 34. A leading space or # is skipped.
    const std::pair<const char*, COLORREF> typed[] = {
        {" FF8000", RGB(255, 128, 0)}, {"#0a", RGB(10, 0, 0)}, {"red", 0}, {"12zz34", RGB(0x12, 0, 0)}, {"", 0}};
    for (const auto& [text, color] : typed) {
        SetWindowText(hex, text);
        EXPECT_EQ(hex.GetColor(), color) << text;
    }

    CGradientBar bar;
    bar.SetColors(RGB(0, 255, 10), RGB(255, 0, 10));
    bar.Create(ground, 2, {0, 40, 256, 50}, shown | BS_OWNERDRAW);
    memoryHost().pump();
    // The blend divides by the width of 256, so the second colour is not quite reached: column 100
    // has red 99 and green 156, column 255 red 254 and green 1. Blue is 10 at both ends and stays
    // so.
    for (const int i : {0, 1, 100, 255})
        EXPECT_EQ(pixelAt(bar, i, 5), RGB(255 * i / 256, 255 - 255 * i / 256, 10)) << i;
}

TEST(PositionPicker, OffersWhatItsModeAllows) {
    using Mode = CPositionPicker::Mode;
    // Cells are numbered by rows of three, and bit n of the mask allows cell n. The mask 4095 - 16
    // takes away cell 4, the middle; 325 is 1 + 4 + 64 + 256, the corners 0, 2, 6 and 8. As each
    // case starts at cell 2, a result of 2 means that the click changed nothing, be it for the
    // mode, the mask or a point outside the cells.
    const struct {
        Mode mode;
        unsigned mask;
        POINT click;
        int cell;
    } cases[] = {
        {Mode::All, 4095, {7, 7}, 0},          {Mode::All, 4095, {56, 40}, 8},
        {Mode::All, 4095, {31, 23}, 4},        {Mode::All, 4095 - 16, {31, 23}, 2},
        {Mode::All, 4095, {20, 20}, 2},        {Mode::EdgeMiddles, 4095, {7, 7}, 2},
        {Mode::EdgeMiddles, 4095, {31, 7}, 1}, {Mode::EdgeMiddles, 4095, {31, 23}, 2},
        {Mode::None, 4095, {31, 7}, 2},        {Mode::All, 325, {31, 7}, 2},
        {Mode::All, 325, {7, 7}, 0},
    };
    // A new ground and picker for each case, so that no position is carried over.
    for (const auto& each : cases) {
        WidgetGround ground;
        CPositionPicker picker;
        picker.mode = each.mode;
        picker.Create(ground, 1, {0, 0, 64, 48}, shown | BS_OWNERDRAW);
        picker.SetPosition(2);
        picker.SetCellMask(each.mask);
        memoryHost().click(picker, each.click);
        EXPECT_EQ(picker.GetPosition(), each.cell) << int(each.mode) << " at " << each.click.x;
    }

    WidgetGround ground;
    CPositionPicker picker;
    picker.Create(ground, 1, {0, 0, 64, 48}, shown | BS_OWNERDRAW);
    SetFocus(picker);
    // Left and right move by 1, up and down by 3. The second left is pressed at cell 3, the edge
    // of its row, and neither wraps around nor sends a command, hence four commands for five keys.
    const std::pair<int, int> keys[] = {{VK_RIGHT, 1}, {VK_DOWN, 4}, {VK_LEFT, 3}, {VK_LEFT, 3}, {VK_DOWN, 6}};
    for (const auto& [key, cell] : keys) {
        memoryHost().press(key);
        EXPECT_EQ(picker.GetPosition(), cell);
    }
    EXPECT_EQ(takeHeard(), "1:0 1:0 1:0 1:0") << "for each change";
    picker.SetCellMask(325);
    memoryHost().press(VK_RIGHT);
    EXPECT_EQ(picker.GetPosition(), 8) << "past the middle, which isn't there";
}

TEST(HistoryCombo, RemembersTheNewestEntries) {
    // Entries left by an earlier run would spoil the counts.
    SettingsDeleteKeyTree("History\\Mask");
    const auto open = [](HWND parent, CHistoryCombo& combo) {
        combo.Create(parent, 1, {0, 0, 200, 26}, shown | CBS_DROPDOWN | CBS_AUTOHSCROLL);
        combo.LoadHistory("Mask");
    };
    WidgetGround ground;
    {
        CHistoryCombo combo;
        open(ground, combo);
        EXPECT_EQ(combo.GetCount(), 0);
        // Twelve entries meet a limit of ten. The newest is at index 0, so entry 11 comes first
        // and entry 2 last, while 0 and 1 are dropped.
        for (int i = 0; i < 12; ++i)
            combo.AddEntry("entry " + std::to_string(i));
        EXPECT_EQ(combo.GetCount(), 10);
        EXPECT_EQ(combo.GetText(9), "entry 2") << "the oldest have gone";
        // Differs from "entry 7" in case alone, so it replaces that entry instead of adding one.
        combo.AddEntry("Entry 7");
        EXPECT_EQ(combo.GetCount(), 10);
        // Two of the three are new to the list, as "entry 3" is there already: 10 + 2 = 12.
        // Offered texts don't count as history.
        combo.Offer({"new", "entry 3", "other"}, "other");
        EXPECT_EQ(combo.GetCount(), 12);
        EXPECT_EQ(GetWindowText(combo), "other");
        EXPECT_EQ(combo.GetHistory().size(), 10U);
        combo.AddEntry("Entry 7");
        EXPECT_EQ(combo.GetCount(), 10) << "what was only offered has gone";
        EXPECT_EQ(GetWindowText(combo), "Entry 7") << "as it is given, since it may be a path";
        SetWindowText(combo, "ENTRY 5");
        combo.SaveHistory();
    }
    {
        // A second combo box has to read back what the first one saved. "ENTRY 5" has taken the
        // place of "entry 5" and moved to the front.
        CHistoryCombo combo;
        open(ground, combo);
        EXPECT_EQ(combo.GetCount(), 10);
        EXPECT_EQ(GetWindowText(combo), "ENTRY 5");
        EXPECT_EQ(combo.FindStringExact("entry 5", 0), 0) << "only once";
        // An empty text is saved as the current one, so the next combo box opens empty, but the
        // history keeps its entries.
        SetWindowText(combo, "");
        combo.SaveHistory();
    }
    {
        CHistoryCombo combo;
        open(ground, combo);
        EXPECT_EQ(GetWindowText(combo), "");
        combo.AddEntry("offered", true);
        // The second "first" moves the existing entry to the front, which gives first, second,
        // offered, followed by the older "ENTRY 5".
        for (const char* text : {"offered", "first", "second", "first"}) { // a dialog that stays open
            SetWindowText(combo, text);
            combo.SaveHistory();
            EXPECT_EQ(GetWindowText(combo), text);
        }
    }
    CHistoryCombo combo;
    open(ground, combo);
    const std::vector<std::string> history = combo.GetHistory();
    EXPECT_EQ(std::vector(history.begin(), history.begin() + 4),
              (std::vector<std::string>{"first", "second", "offered", "ENTRY 5"}));
}

TEST(HistoryCombo, SavesWhileTheUserGoesOnTyping) {
    WidgetGround ground;
    CHistoryCombo combo;
    combo.Create(ground, 1, {0, 0, 200, 26}, shown | CBS_DROPDOWN | CBS_AUTOHSCROLL);
    combo.LoadHistory("Typed");
    for (const char* text : {"other", "summer 2024"})
        combo.AddEntry(text);
    const HWND field = combo.GetEdit();
    SetFocus(field);
    // Saves between selecting and typing. If saving lost the selection or swapped its fixed end
    // and its caret, the next keys would change other characters.
    const auto typedAfterSaving = [&](int from, int to) {
        SendMessage(field, EM_SETSEL, WPARAM(from), to);
        combo.SaveHistory();
        memoryHost().press(VK_RIGHT, MK_SHIFT); // moves the end that has the caret
        memoryHost().type("x");
        return GetWindowText(combo);
    };
    // The steps share one text. Here the caret is behind "summer", Shift+Right selects the space,
    // and the x replaces it.
    EXPECT_EQ(typedAfterSaving(6, 6), "summerx2024") << "chosen from the list";
    // The selection grows from 2 to 3 characters, so "sum" is replaced.
    EXPECT_EQ(typedAfterSaving(0, 2), "xmerx2024");
    // From 3 back to 0, the caret is at the start; moving it right shrinks the selection to
    // characters 1 and 2, the "me" of "xmerx2024".
    EXPECT_EQ(typedAfterSaving(3, 0), "xxrx2024") << "selected backwards";
    SettingsDeleteKeyTree("History\\Typed");
}

TEST(CheckList, KeepsItsGroupsTogether) {
    WidgetGround ground;
    CCheckList list;
    list.Create(ground, 1, {0, 0, 200, 200}, shown | LBS_OWNERDRAWFIXED | LBS_HASSTRINGS);
    // Added out of order: the list sorts by group number first and by text within a group, so JPG
    // comes before PNG although it was added later.
    for (const auto& [text, group] : {std::pair("PNG", 1), {"WAV", 3}, {"JPG", 1}, {"TXT", 0}})
        list.AddItem(text, group);
    std::string all;
    for (int i = 0; i < list.GetCount(); ++i)
        all += list.GetText(i) + " ";
    EXPECT_EQ(all, "TXT JPG PNG WAV ");
    EXPECT_EQ(list.FindItem(-1, "P"), 2);
    // The search starts behind the given index and doesn't wrap, so PNG at 2 isn't found again.
    EXPECT_EQ(list.FindItem(2, "P"), -1);

    // Sets the state that IsModified() compares with; the click below then makes a difference.
    list.SaveStates();
    EXPECT_FALSE(list.IsModified());
    memoryHost().click(list, {10, 30});
    EXPECT_EQ(list.GetCheck(1), BST_CHECKED);
    EXPECT_TRUE(list.IsModified());
    // Searched for within the text, since the click may cause other notifications too.
    EXPECT_NE(heard.find("25034:0"), std::string::npos);
    EXPECT_EQ(pixelAt(list, 190, 30), COLORREF(0xDCDCFC));
}

TEST(HyperLink, MayTellItsParentInstead) {
    WidgetGround ground;
    CHyperLink link;
    link.ModifyLinkStyle(0, LinkTellsParent);
    // Made 300 wide, but the link shrinks to its text, which the next check relies on.
    link.Create(ground, 3, {0, 0, 300, 20}, shown, "More");
    RECT place;
    GetClientRect(link, &place);
    EXPECT_LT(place.right, 60) << "as wide as its text";
    memoryHost().click(link, {5, 5});
    memoryHost().press(VK_SPACE);
    EXPECT_EQ(takeHeard(), "3:0 3:0");
    // Leaving the click to the parent doesn't mark the link as visited.
    EXPECT_FALSE(link.IsVisited());
    EXPECT_FALSE(link.ModifyLinkStyle(LinkHot, LinkHot));

    // For addresses that can't be opened, the link shows a message.
    CHyperLink bad;
    bad.SetURL("file:///etc/passwd");
    bad.Create(ground, 4, {0, 30, 300, 50}, shown, "Bad");
    // Queued before the click because the message is modal. A failed attempt must not count as a
    // visit.
    memoryHost().later([] { memoryHost().press(VK_RETURN); });
    memoryHost().click(bad, {5, 5});
    EXPECT_FALSE(memoryHost().stepsLeft());
    EXPECT_FALSE(bad.IsVisited());
}

TEST(InPlaceEdit, EndsByKeysAndClicksElsewhere) {
    WidgetGround ground;
    CButton below;
    below.Create(ground, 9, {100, 100, 200, 126}, shown, "Below");
    // Key 0 stands for a click on the button below instead of a key press.
    const struct {
        int key;
        bool cancelled;
    } cases[] = {{VK_RETURN, false}, {VK_ESCAPE, true}, {0, false}};
    for (const auto& each : cases) {
        CInPlaceEdit edit;
        edit.Create(ground, 1, {0, 0, 90, 20});
        SetFocus(edit);
        edit.StartCapture();
        memoryHost().click(edit, {5, 5}); // sets the caret
        // Drops the notifications from setting up, so that the last check sees just what ending
        // the edit causes.
        takeHeard();
        // Passed directly to the field, which must claim both keys itself, so that a dialog
        // wouldn't act on them.
        MSG key{edit, WM_KEYDOWN, WPARAM(each.key)};
        if (each.key)
            EXPECT_TRUE(edit.PreTranslateMessage(key));
        else
            memoryHost().click(below, {10, 10});
        EXPECT_EQ(edit.IsCancelled(), each.cancelled);
        // However the edit ends, it must give up the focus.
        EXPECT_NE(GetFocus(), edit);
        EXPECT_EQ(heard.find("9:0") != heard.npos, !each.key) << "the click reaches what is there";
    }
}
} // namespace
