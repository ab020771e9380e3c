/*
 * Checks layout, scrolling, painting and selection of CItemScrollView, and the reordering of
 * entries by dragging in CFavoritesView. Grid opens the measuring methods to the tests and records
 * the index of each item painted. Painting waits for the host's message pump, so takeDrawn() pumps
 * before it hands out the record and empties it. Favorites holds the entries, which the view
 * reaches through callbacks; the drag test compares their order, the selection and the
 * notifications afterwards.
 */
#include "interface/favorites_view.h"
#include "interface/test_ground.h"

namespace {

struct Grid : CItemScrollView {
    Grid(HWND parent, int count, SIZE size)
        : CItemScrollView(Arrangement::Grid, {50, 50}, {3, 3}) {
        Create(parent, 1, {0, 0, size.cx, size.cy});
        SetItemCount(count);
        // The first painting is pumped and forgotten, so that the record starts with what the test
        // itself causes.
        memoryHost().pump();
        drawn.clear();
    }
    void DrawItem(HDC dc, int index, bool) override {
        // Items outside of the region being repainted are left out.
        if (RectVisible(dc, GetItemRect(index))) drawn += (drawn.empty() ? "" : " ") + std::to_string(index);
    }
    std::string takeDrawn() {
        memoryHost().pump();
        return std::exchange(drawn, {});
    }
    using CItemScrollView::GetItemArea;
    using CItemScrollView::GetItemRect;
    using CItemScrollView::HitTest;
    std::string drawn;
};

TEST(ItemScrollView, FillsRowsAndShowsItsBarWhenNeeded) {
    ControlGround ground;
    Grid few(ground, 6, {170, 120});
    EXPECT_EQ(few.GetItemArea(), (RECT{0, 0, 170, 120}));
    // Three columns need 3 + 3 * 53 = 162 of the 170 pixels. Item 4 is in column 1 of row 1, which
    // starts at 3 + 53 = 56 both ways.
    EXPECT_EQ(few.GetItemRect(4), (RECT{56, 56, 106, 106}));

    Grid many(ground, 20, {170, 120});
    EXPECT_EQ(many.GetItemArea().right, 156) << "the bar takes 14 pixels, and with them a column";
    EXPECT_EQ(many.GetItemRect(2), (RECT{3, 56, 53, 106}));
    EXPECT_EQ(many.HitTest({54, 10}), 0) << "half of the gap belongs to each neighbour";
    EXPECT_EQ(many.HitTest({110, 10}), -1);
}

TEST(ItemScrollView, ScrollsByWholeRows) {
    ControlGround ground;
    Grid view(ground, 20, {170, 120}); // 10 rows of 2 items; 2 rows are completely visible
    // Two whole rows make a page, and the last first row is 10 - 2 = 8, so item 16 is the limit.
    // From row 1, a page down leads to row 3, item 6. SB_THUMBPOSITION changes nothing.
    const struct {
        int code, position, first;
    } steps[] = {{SB_LINEUP, 0, 0},        {SB_LINEDOWN, 0, 2},  {SB_PAGEDOWN, 0, 6}, {SB_THUMBTRACK, 8, 16},
                 {SB_PAGEDOWN, 0, 16},     {SB_LINEDOWN, 0, 16}, {SB_PAGEUP, 0, 12},  {SB_THUMBTRACK, 1, 2},
                 {SB_THUMBPOSITION, 9, 2}, {SB_PAGEUP, 0, 0}};
    for (const auto& step : steps) {
        SendMessage(view, WM_VSCROLL, MAKEWPARAM(step.code, step.position));
        EXPECT_EQ(view.HitTest({10, 10}), step.first) << step.code;
    }
    view.takeDrawn();
    SendMessage(view, WM_VSCROLL, SB_LINEDOWN);
    // Row 2 was cut off at the lower edge before, so its items 4 and 5 are painted again together
    // with the new row 3.
    EXPECT_EQ(view.takeDrawn(), "4 5 6 7") << "only what comes into sight at the lower edge";

    SetFocus(view);
    // Down moves by a row of 2 items, and VK_PRIOR by a page of 4: from 19 to 15.
    const std::pair<int, int> keys[] = {{VK_HOME, 0}, {VK_DOWN, 2}, {VK_RIGHT, 3}, {VK_END, 19}, {VK_PRIOR, 15}};
    for (const auto& [key, selected] : keys) {
        memoryHost().press(key);
        EXPECT_EQ(view.GetSelection(), selected);
        EXPECT_EQ(view.HitTest({view.GetItemRect(selected).left + 5, view.GetItemRect(selected).top + 5}), selected)
            << "it is in sight";
    }
    MoveWindow(view, 0, 0, 170, 600, true);
    EXPECT_EQ(view.HitTest({10, 10}), 0) << "all rows fit";
}

struct Favorites {
    std::vector<std::string> names{"a", "b", "c", "d"};
    FavoriteEntries entries() {
        return {[this] { return int(names.size()); }, [this](int index) { return names[size_t(index)]; },
                [this](int from, int to) {
                    std::string moved = names[size_t(from)];
                    names.erase(names.begin() + from);
                    names.insert(names.begin() + to, moved);
                },
                [] { hear("chosen"); }};
    }
    std::string order() const {
        std::string all;
        for (const auto& name : names)
            all += name;
        return all;
    }
};

TEST(FavoritesView, DragsEntriesIntoGaps) {
    const struct {
        int from, toY;
        const char* order;
        int selected;
    } cases[] = {
        {0, 50, "bcad", 2},  // lower half of the third item
        {2, 5, "cabd", 0},   // upper half of the first item
        {1, 15, "abcd", 1},  // the gap above the dragged item
        {1, 45, "abcd", 1},  // the gap below the dragged item
        {3, 150, "abcd", 3}, // below all items
    };
    for (const auto& each : cases) {
        ControlGround ground;
        Favorites favorites;
        CFavoritesView view(favorites.entries());
        view.Create(ground, 1, {0, 0, 200, 200});
        view.Fill();
        EXPECT_EQ(view.GetSelection(), 0);
        // Rows are 20 pixels high, so the drag starts in the middle of the entry. For the first
        // case, y = 50 means the gap below the third item.
        memoryHost().drag(view, {50, each.from * 20 + 10}, {60, each.toY});
        EXPECT_EQ(favorites.order(), each.order) << each.from << " to " << each.toY;
        EXPECT_EQ(view.GetSelection(), each.selected);
        EXPECT_EQ(takeHeard(), "chosen chosen");
        memoryHost().click(view, {50, 70}, 2);
        EXPECT_EQ(view.GetSelection(), 3);
        EXPECT_EQ(takeHeard(), each.selected == 3 ? "" : "chosen") << "with the right button, too";
    }
}
} // namespace
