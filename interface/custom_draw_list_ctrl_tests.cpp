#include "interface/custom_draw_list_ctrl.h"

#include "interface/test_ground.h"
#include "platform/graphics/text.h"

#include <gtest/gtest.h>

namespace {
constexpr COLORREF marked = RGB(200, 0, 0), drawn = RGB(0, 200, 0);

struct List : CCustomDrawListCtrl {
    void DrawBefore(HDC) override { hear("before"); }
    void DrawAfter(HDC) override { hear("after"); }
    Look GetItemLook(const Item& item) override {
        return item.index == 0 ? Look{.font = GetStrongInterfaceFont(), .ground = marked} : Look{};
    }
    Drawn DrawItem(HDC dc, const Item& item) override {
        SIZE size;
        GetTextExtentPoint(dc, "The same words", &size);
        widths.push_back(size.cx);
        hear(std::to_string(item.index) + (item.state & CDIS_SELECTED ? "selected" : ""));
        return item.index == 3 ? Drawn::Itself : Drawn::ByList;
    }
    bool HasDrawnColumns(const Item& item) override { return item.index == 2; }
    Drawn DrawColumn(HDC dc, const Item& item) override {
        if (item.column != 1) return Drawn::ByList;
        const RECT row = GetItemRect(item.index);
        FillSolidRect(dc, RECT{100, row.top, 200, row.bottom}, drawn);
        return Drawn::Itself;
    }
    std::vector<int> widths;
};

TEST(CustomDrawList, DrawsWhatIsOverridden) {
    ControlGround ground;
    List list;
    list.Create(ground, 1, {0, 0, 300, 200}, WS_CHILD | WS_VISIBLE | LVS_REPORT | LVS_NOCOLUMNHEADER);
    list.InsertColumn(0, "Name", 100);
    list.InsertColumn(1, "Size", 100);
    for (int i = 0; i < 4; ++i)
        list.InsertItem(i, "WWWWWWWWW");
    list.SetItemState(1, LVIS_SELECTED, LVIS_SELECTED);
    memoryHost().pump();
    EXPECT_EQ(takeHeard(), "before 0 1selected 2 3 after");
    ASSERT_GE(list.widths.size(), 4u);
    EXPECT_GT(list.widths[0], list.widths[1]) << "another font holds for its own item only";
    EXPECT_EQ(list.widths[1], list.widths[2]);

    const auto at = [&](int item, int x) { return pixelAt(list, x, list.GetItemRect(item).top + 2); };
    EXPECT_EQ(at(0, 150), marked);
    EXPECT_EQ(at(2, 150), drawn);
    EXPECT_EQ(at(2, 250), at(3, 250)) << "only that column";
}
} // namespace
