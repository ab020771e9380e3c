// Dialog classes: data exchange, failures, and idle work while they are open.
#include "platform/classes/dialog.h"

#include "platform/classes/basic_controls.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/test_objects.h"
#include "platform/classes/wait_cursor.h"
#include "platform/classes/win_app.h"

namespace {

DialogElement element(std::string windowClass, DWORD style, int id, std::string text = {}) {
    DialogElement made;
    made.windowClass = std::move(windowClass);
    made.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | style;
    made.id = id;
    made.text = std::move(text);
    return made;
}

// The three radio buttons stand in the template as First (30), Second (20) and Third (25), so an
// exchange that went by id instead of template order would get other indexes than 0, 1 and 2.
enum Ids { Name = 10, Count, Ratio, Flag, Second = 20, First = 30, Third = 25, List = 40, Combo, Typed, Slider };

// WS_GROUP on First opens the radio group and WS_GROUP on List closes it, which leaves exactly
// First, Second and Third for DDX_Radio to count.
DialogTemplate allControls() {
    DialogElement buttons;
    buttons.kind = DialogElement::Buttons;
    buttons.children = {element("Button", BS_DEFPUSHBUTTON, IDOK, "OK"), element("Button", 0, IDCANCEL, "Cancel")};
    DialogTemplate all;
    all.children = {element("Edit", 0, Name),
                    element("Edit", 0, Count),
                    element("Edit", 0, Ratio),
                    element("Button", BS_AUTOCHECKBOX, Flag, "Flag"),
                    element("Button", WS_GROUP | BS_AUTORADIOBUTTON, First, "First"), // ids aren't in order
                    element("Button", BS_AUTORADIOBUTTON, Second, "Second"),
                    element("Button", BS_AUTORADIOBUTTON, Third, "Third"),
                    element("ListBox", WS_GROUP, List),
                    element("ComboBox", CBS_DROPDOWNLIST, Combo),
                    element("ComboBox", CBS_DROPDOWN, Typed),
                    element("TrackBar", 0, Slider),
                    buttons};
    return all;
}

// The members start with values that differ from an empty control, so a test can tell that each
// one reached its control and, after OK, came back changed.
struct Values : CDialog {
    Values()
        : CDialog(allControls()) {}
    std::string name = "Lake", listed = "b", typed = "free text";
    int count = 12, radio = 1, combo = 2, slider = 30;
    double ratio = 0.1;
    bool flag = true;
    CEdit nameField;
    // Runs once the lists have their items but before the base class starts the dialog, so a test
    // can look at that moment or throw from it.
    std::function<void()> atStart;

    bool OnInitDialog() override {
        // The items have to be there before the exchange, which can select "b" or index 2 only
        // among existing entries.
        for (const char* item : {"a", "b", "c"}) {
            SendDlgItemMessage(*this, List, LB_ADDSTRING, 0, LPARAM(item));
            SendDlgItemMessage(*this, Combo, CB_ADDSTRING, 0, LPARAM(item));
            SendDlgItemMessage(*this, Typed, CB_ADDSTRING, 0, LPARAM(item));
        }
        if (atStart) atStart();
        return CDialog::OnInitDialog();
    }
    // The same calls serve both directions, and data tells which one is under way.
    void DoDataExchange(CDataExchange& data) override {
        DDX_Control(data, Name, nameField);
        DDX_Text(data, Name, name);
        DDX_Text(data, Count, count);
        // Follows the DDX_Text of the same field, because it checks the number which that call has
        // just read. With -5 to 50, "51" is refused.
        DDV_MinMax(data, Count, count, -5, 50);
        DDX_Text(data, Ratio, ratio);
        DDX_Check(data, Flag, flag);
        // Takes the id of the first button in the group and exchanges an index: 1 means Second,
        // whatever its id.
        DDX_Radio(data, First, radio);
        DDX_LBString(data, List, listed);
        DDX_CBIndex(data, Combo, combo);
        // Works with text rather than an index, so "free text" is kept although it isn't one of
        // the items.
        DDX_CBString(data, Typed, typed);
        DDX_Slider(data, Slider, slider);
    }
};

struct DialogClass : testing::Test {
    MemoryHost& desktop = memoryHost();
    Ground owner;
};

} // namespace

TEST_F(DialogClass, ValuesTravelBothWays) {
    Values dialog;
    // The step has to be queued before DoModal(), which returns only when the dialog has closed.
    // It first checks what the members put into the controls, then changes these and confirms.
    desktop.later([&] {
        EXPECT_EQ(GetDlgItemText(dialog, Name), "Lake");
        EXPECT_EQ(GetDlgItemText(dialog, Ratio), "0.1");
        EXPECT_EQ(IsDlgButtonChecked(dialog, Second), BST_CHECKED);
        EXPECT_EQ(IsDlgButtonChecked(dialog, First), BST_UNCHECKED);
        EXPECT_EQ(GetDlgItemText(dialog, Combo), "c");
        EXPECT_EQ(GetDlgItemText(dialog, Typed), "free text");
        EXPECT_EQ(SendDlgItemMessage(dialog, List, LB_GETCURSEL), 1);
        SetWindowText(dialog.nameField, "Sea");
        // Arrives as -2: the spaces are ignored and the fraction is cut off, where rounding would
        // give -3.
        SetDlgItemText(dialog, Count, " -2.9 ");
        CheckDlgButton(dialog, Flag, BST_UNCHECKED);
        // A click, unlike setting the check mark, makes the automatic radio buttons clear the
        // others in the group, so radio becomes 2.
        SendDlgItemMessage(dialog, Third, BM_CLICK);
        SendDlgItemMessage(dialog, List, LB_SETCURSEL, 2);
        // Removes the selection, which comes back as the index -1.
        SendDlgItemMessage(dialog, Combo, CB_SETCURSEL, WPARAM(-1));
        SendDlgItemMessage(dialog, Typed, CB_SETCURSEL, 0);
        SendDlgItemMessage(dialog, Slider, TBM_SETPOS, 1, 77);
        desktop.press(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.name, "Sea");
    EXPECT_EQ(dialog.count, -2);
    EXPECT_FALSE(dialog.flag);
    EXPECT_EQ(dialog.radio, 2);
    EXPECT_EQ(dialog.listed, "c");
    EXPECT_EQ(dialog.combo, -1);
    EXPECT_EQ(dialog.typed, "a");
    EXPECT_EQ(dialog.slider, 77);
    // The window is gone by now, so the results can be read only from the members.
    EXPECT_EQ(HWND(dialog), nullptr);
}

TEST_F(DialogClass, WrongNumbersKeepItOpen) {
    // Nothing typed, no number, text after a number, a number above 50, and "nan", which common
    // number parsers accept and which has no place in a range.
    for (const char* wrong : {"", "ten", "12 m", "51", "nan"}) {
        Values dialog;
        // There are three steps because a message has to open and close in between: the first
        // confirms the wrong text, the second closes the message with Enter, and the third finds
        // the keys back in the refused field and cancels.
        desktop.later([&] {
            SetDlgItemText(dialog, Count, wrong);
            desktop.press(VK_RETURN);
        });
        desktop.later([&] {
            EXPECT_NE(GetActiveWindow(), HWND(dialog)) << "nothing was said about " << wrong;
            desktop.press(VK_RETURN);
        });
        desktop.later([&] {
            EXPECT_EQ(GetDlgCtrlID(GetFocus()), Count);
            desktop.press(VK_ESCAPE);
        });
        EXPECT_EQ(dialog.DoModal(), IDCANCEL);
        EXPECT_EQ(dialog.name, "Lake");
    }
}

TEST_F(DialogClass, ProgramGoesOnBehindIt) {
    struct Program : CWinApp {
        bool OnIdle(int count) override {
            ++idle;
            return CWinApp::OnIdle(count);
        }
        int idle = 0;
    } program;
    Values dialog;
    // The -1 would remain if atStart were never called, so the 0 expected below also proves that
    // it ran.
    int waitingInside = -1, before = program.idle;
    dialog.atStart = [&] { waitingInside = waitCursors(); };
    desktop.later([&] { desktop.press(VK_ESCAPE); });
    {
        // The wait cursor is suspended while the dialog is open and comes back afterwards: the
        // count is 0 inside, 1 after DoModal() and 0 when this block ends.
        CWaitCursor wait;
        EXPECT_EQ(dialog.DoModal(), IDCANCEL);
        EXPECT_EQ(waitCursors(), 1);
    }
    EXPECT_EQ(waitingInside, 0);
    EXPECT_GT(program.idle, before);
    EXPECT_EQ(waitCursors(), 0);

    // If the initial values can't be set, the dialog doesn't open.
    Values failing;
    // Thrown from within OnInitDialog(). The expected -1 is what answerFailure() gives a dialog
    // whose WM_INITDIALOG has failed, and the queued Enter is for the message to the user.
    failing.atStart = [] { throw std::runtime_error("no data"); };
    desktop.later([&] { desktop.press(VK_RETURN); });
    EXPECT_EQ(failing.DoModal(), -1);
    EXPECT_EQ(CDialog(123456).DoModal(), -1);
}
