/*
 * Checks two kinds of property sheets with real clicks and keys: one whose tabs have check boxes
 * that switch pages, and one whose open page fills it. The pages of the first report every switch
 * through hear(), and takeHeard() returns and clears these reports, so each expectation covers one
 * action.
 */
#include "interface/own_messages.h"
#include "interface/resize_property_sheet.h"
#include "interface/sizeable_property_sheet.h"
#include "interface/test_ground.h"

namespace {

DialogTemplate pageTemplate(const char* title) {
    DialogElement text;
    text.windowClass = "Static";
    text.style = WS_CHILD | WS_VISIBLE;
    text.text = "What is switched on takes part in the search";
    DialogTemplate page;
    page.title = title;
    page.children = {text};
    return page;
}

// Reports a switch as its title with + or -, but only while it has a window. The states that the
// sheet sets before a page is made are therefore not heard.
struct SwitchedPage : CCheckPropertyPage {
    explicit SwitchedPage(const char* title)
        : CCheckPropertyPage(pageTemplate(title))
        , title(title) {}
    int SetEnabled(bool on, bool updateTab) override {
        if (*this) hear(title + (on ? "+" : "-"));
        return CCheckPropertyPage::SetEnabled(on, updateTab);
    }
    std::string title;
};

TEST(ResizePropertySheet, SwitchesPagesInTheirTabs) {
    ControlGround ground(600, 300);
    SwitchedPage first("Name"), second("Date"), third("Texts");
    CResizePropertySheet sheet;
    for (SwitchedPage* page : {&first, &second, &third})
        sheet.AddPage(*page);
    ASSERT_TRUE(sheet.Create(ground));
    const HWND tabs = sheet.GetTabControl();
    // At normal scale the box covers 6 to 19 pixels from the left edge of the tab, so x = 10 hits
    // it and x = 40 misses it.
    const auto click = [&](int index, int x) {
        RECT tab;
        SendMessage(tabs, TCM_GETITEMRECT, WPARAM(index), LPARAM(&tab));
        memoryHost().click(tabs, {tab.left + x, tab.top + 10});
        return takeHeard();
    };
    EXPECT_EQ(click(0, 10), "") << "always on";
    EXPECT_TRUE(sheet.IsPageOn(0));
    // The click first switches a page without a window, which is silent. Selecting the tab then
    // creates the page, and the sheet tells it its state: one report, not two.
    EXPECT_EQ(click(1, 10), "Date+") << "the page learns it when it is made";
    EXPECT_EQ(sheet.GetActiveIndex(), 1);
    EXPECT_EQ(click(1, 40), "") << "beside the box";
    EXPECT_EQ(click(1, 10), "Date-");
    EXPECT_FALSE(sheet.IsPageOn(1));

    const auto boxOf = [&](int index) {
        TCITEM item{.mask = TCIF_IMAGE};
        SendMessage(tabs, TCM_GETITEM, WPARAM(index), LPARAM(&item));
        return item.iImage;
    };
    // The page switches itself and has its tab updated: picture 1 is a ticked box, 0 an empty one.
    second.SetEnabled(true, true);
    EXPECT_EQ(boxOf(1), 1);
    EXPECT_EQ(boxOf(2), 0);
    takeHeard();
    EXPECT_EQ(click(1, 10), "Date-") << "a click goes on from what the page has chosen itself";
    EXPECT_EQ(boxOf(1), 0);
    SetFocus(tabs);
    memoryHost().press(VK_SPACE);
    EXPECT_EQ(takeHeard(), "Date+");
}

TEST(SizeablePropertySheet, OpenPageFillsIt) {
    ControlGround ground(600, 300);
    CSizeablePropertyPage first(pageTemplate("A")), second(pageTemplate("B"));
    CSizeablePropertySheet sheet;
    sheet.AddPage(first);
    sheet.AddPage(second);
    ASSERT_TRUE(sheet.Create(ground));
    const auto placeOf = [&](HWND page) {
        RECT place;
        GetWindowRect(page, &place);
        // A RECT is passed as two points, so both corners are converted from the screen to the
        // sheet.
        MapWindowPoints(nullptr, sheet, reinterpret_cast<POINT*>(&place), 2);
        return place;
    };
    MoveWindow(sheet, 10, 10, 400, 200, true);
    EXPECT_EQ(placeOf(first), (RECT{0, 0, 400, 200}));
    // The second page wasn't open when the sheet was resized, so it has to get its size on being
    // activated.
    sheet.SetActivePage(1);
    EXPECT_EQ(placeOf(second), (RECT{0, 0, 400, 200}));
}
} // namespace
