// Pages of a property sheet, controlled like by a user.
#include "platform/classes/property_sheet.h"

#include "platform/classes/basic_controls.h"
#include "platform/classes/test_objects.h"

namespace {

constexpr int field = 10;

DialogTemplate pageTemplate(std::string title) {
    DialogElement edit;
    edit.windowClass = "Edit";
    edit.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
    edit.id = field;
    DialogTemplate page;
    page.title = std::move(title);
    page.children = {edit};
    return page;
}

// Records the calls that the sheet makes to the page. The field is bound to number, and a change
// of its text enables Apply.
struct Page : CPropertyPage {
    explicit Page(std::string name)
        : CPropertyPage(pageTemplate(name))
        , name(std::move(name)) {}
    std::string name;
    int number = 1;
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{CPropertyPage::GetMessageMap(), notice(EN_CHANGE, field, &Page::OnChange)};
        return map;
    }
    void OnChange() { SetModified(); }
    bool OnInitDialog() override {
        hear(name + "-begins");
        return CPropertyPage::OnInitDialog();
    }
    void DoDataExchange(CDataExchange& data) override { DDX_Text(data, field, number); }
    bool OnSetActive() override {
        hear(name + "-shown");
        return true;
    }
    void OnOK() override { hear(name + "-ok"); }
    void OnCancel() override { hear(name + "-cancel"); }
};

struct Sheet : CPropertySheet {
    using CPropertySheet::CPropertySheet;
    // Heard after the start page has begun and was shown, which the first test checks by the order
    // of the words.
    bool OnInitDialog() override {
        hear(std::to_string(GetPageCount()) + "-tabs");
        EXPECT_TRUE(GetTabControl());
        return false;
    }
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{CPropertySheet::GetMessageMap(), command(IDOK, &Sheet::OnAgreed)};
        return map;
    }
    void OnAgreed() {
        Default(); // destroys the pages first
        hear("agreed");
    }
};

struct Sheets : testing::Test {
    Sheets() {
        takeHeard();
        sheet.AddPage(first);
        sheet.AddPage(second);
        sheet.AddPage(third);
    }
    MemoryHost& desktop = memoryHost();
    Ground owner;
    // Declared before the sheet and so destroyed after it, because the sheet keeps plain pointers
    // to them.
    Page first{"first"}, second{"second"}, third{"third"};
    Sheet sheet{"All", owner, 1};
};

} // namespace

TEST_F(Sheets, OnlyShownPagesTakePart) {
    // DoModal() returns after the sheet is closed, so the steps are queued before it and run while
    // it is open.
    desktop.later([&] {
        EXPECT_EQ(takeHeard(), "second-begins second-shown 3-tabs");
        EXPECT_EQ(GetWindowText(sheet), "All");
        EXPECT_EQ(sheet.GetActivePage(), &second);
        EXPECT_EQ(second.GetSheet(), &sheet);
        EXPECT_EQ(HWND(first), nullptr);
        HWND apply = GetDlgItem(sheet, ID_APPLY_NOW);
        // Filling the field at the start may itself have reported a change, so Apply is disabled
        // first.
        second.SetModified(false);
        EXPECT_FALSE(IsWindowEnabled(apply));
        SetDlgItemText(second, field, "7");
        EXPECT_TRUE(IsWindowEnabled(apply));
        SendMessage(apply, BM_CLICK);
        EXPECT_EQ(takeHeard(), "second-ok");
        // Page::OnOK() saves nothing: the 7 arrives through OnKillActive(), which calls
        // UpdateData().
        EXPECT_EQ(second.number, 7);
        sheet.SetActivePage(0);
        EXPECT_EQ(takeHeard(), "first-begins first-shown");
        sheet.PressButton(PSBTN_OK);
    });
    EXPECT_EQ(sheet.DoModal(), IDOK);
    // The third page was never shown and hears nothing, while the second is asked again though it
    // was applied before.
    EXPECT_EQ(takeHeard(), "first-ok second-ok agreed");
    EXPECT_EQ(HWND(sheet), nullptr);
    EXPECT_EQ(HWND(first), nullptr);
}

TEST_F(Sheets, WrongValuesKeepThePage) {
    desktop.later([&] {
        SetDlgItemText(second, field, "many");
        // Posted, not sent: the refused change opens a message that waits for the user, and this
        // step must end before the next one can press Return.
        PostMessage(sheet, PSM_SETCURSEL, 2);
    });
    desktop.later([&] { desktop.press(VK_RETURN); }); // closes the message
    desktop.later([&] {
        // The text isn't a number, so OnKillActive() returned false and the third page wasn't
        // shown.
        EXPECT_EQ(sheet.GetActiveIndex(), 1);
        takeHeard();
        desktop.press(VK_ESCAPE);
    });
    EXPECT_EQ(sheet.DoModal(), IDCANCEL);
    EXPECT_EQ(takeHeard(), "second-cancel");
}

TEST_F(Sheets, StandsInAnotherDialog) {
    CDialog around{DialogTemplate{.width = 500, .height = 400}, owner};
    ASSERT_TRUE(around.Create(owner));
    ASSERT_TRUE(sheet.Create(around));
    EXPECT_EQ(GetParent(sheet), HWND(around));
    // The sheet begins with page 1, so the second page already has its window and field.
    SetDlgItemText(second, field, "9");
    EXPECT_TRUE(sheet.Apply());
    EXPECT_EQ(second.number, 9);
}
