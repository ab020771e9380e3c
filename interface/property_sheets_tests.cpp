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

struct SwitchedPage : CPropertyPage {
    explicit SwitchedPage(const char* title)
        : CPropertyPage(pageTemplate(title))
        , title(title) {}
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{CPropertyPage::GetMessageMap(), on<MSG_TAB_SWITCHED>(&SwitchedPage::OnSwitch)};
        return map;
    }
    void OnSwitch(WPARAM isOn) { hear(title + (isOn ? "+" : "-")); }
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
    const auto click = [&](int index, int x) {
        RECT tab;
        SendMessage(tabs, TCM_GETITEMRECT, WPARAM(index), LPARAM(&tab));
        memoryHost().click(tabs, {tab.left + x, tab.top + 10});
        return takeHeard();
    };
    EXPECT_EQ(click(0, 10), "") << "always on";
    EXPECT_TRUE(sheet.IsPageOn(0));
    EXPECT_EQ(click(1, 10), "Date+") << "the page learns it when it is made";
    EXPECT_EQ(sheet.GetActiveIndex(), 1);
    EXPECT_EQ(click(1, 40), "") << "beside the box";
    EXPECT_EQ(click(1, 10), "Date-");
    EXPECT_FALSE(sheet.IsPageOn(1));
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
        MapWindowPoints(nullptr, sheet, reinterpret_cast<POINT*>(&place), 2);
        return place;
    };
    MoveWindow(sheet, 10, 10, 400, 200, true);
    EXPECT_EQ(placeOf(first), (RECT{0, 0, 400, 200}));
    sheet.SetActivePage(1);
    EXPECT_EQ(placeOf(second), (RECT{0, 0, 400, 200}));
}
} // namespace
