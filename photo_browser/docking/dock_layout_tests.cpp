/*
 * Checks the layout, its storage and the memory of closed places without creating windows. The
 * fixture docks panes in a window of 1280 by 760, and describe() turns the result into a text to
 * compare. A long random run then applies checkSums() after each change and regularly saves and
 * reloads the layout. The last tests cover damaged settings and the renumbering of remembered
 * rows.
 */
#include "photo_browser/docking/dock_layout.h"

#include <deque>
#include <gtest/gtest.h>
#include <random>

#include "photo_browser/base/settings.h"
#include "photo_browser/docking/dock_layout_store.h"
#include "photo_browser/docking/placement_memory.h"

namespace {

constexpr DockPlace ownRowAtEnd{};

// Gives each row as its width, followed by kind and height of its panes: "240: 1x520 2x240" is a
// row 240 wide with the tree, 520 high, above the viewer, 240 high.
std::string describe(const DockLayout& layout) {
    std::string text;
    for (const DockLayout::Row& row : layout.GetRows()) {
        text += (text.empty() ? "" : " | ") + std::to_string(row.width) + ":";
        for (const DockPane* pane : row.panes)
            text += " " + std::to_string(int(pane->kind)) + "x" + std::to_string(pane->size.cy);
    }
    return text;
}

// The panes must fill the window exactly and have at least the minimum size.
void checkSums(const DockLayout& layout) {
    const SIZE size = layout.GetSize();
    int width = 0;
    for (const DockLayout::Row& row : layout.GetRows()) {
        width += row.width;
        EXPECT_GE(row.width, GetMinPaneLength());
        int height = 0;
        for (const DockPane* pane : row.panes) {
            height += pane->size.cy;
            EXPECT_GE(pane->size.cy, GetMinPaneLength());
            EXPECT_EQ(pane->size.cx, row.width);
        }
        EXPECT_EQ(height, size.cy);
    }
    // Without rows there is nothing to fill the window, so the sum is 0 whatever its size.
    EXPECT_EQ(width, layout.GetRows().empty() ? 0 : size.cx);
}

struct Docking : testing::Test {
    DockPane tree{GalleryKind::Tree, {240, 400}, true}, viewer{GalleryKind::Preview, {240, 240}},
        browser{GalleryKind::Browser, {5000, 400}}, editor{GalleryKind::Editor, {400, 400}};
    DockLayout layout;
    Docking() { layout.Relayout({1280, 760}); }
    void dockDefault() {
        EXPECT_TRUE(layout.Insert(tree, ownRowAtEnd));
        EXPECT_TRUE(layout.Insert(viewer, {0, DockPlace::atEnd}));
        // The tree's row has filled the window alone so far. A browser of 1040 leaves it exactly
        // the 240 that it wanted.
        browser.size.cx = 1280 - 240;
        EXPECT_TRUE(layout.Insert(browser, ownRowAtEnd));
        EXPECT_EQ(describe(layout), "240: 1x520 2x240 | 1040: 4x760");
    }
};

} // namespace

TEST_F(Docking, TheTreeKeepsItsWidth) {
    dockDefault();
    // All 120 additional pixels go to the browser: 1040 + 120 = 1160.
    layout.Relayout({1400, 760});
    EXPECT_EQ(describe(layout), "240: 1x520 2x240 | 1160: 4x760");
    // Also as the last row: the others get the rounding error.
    layout.Remove(tree), layout.Remove(viewer);
    tree.size.cx = 300;
    ASSERT_TRUE(layout.Insert(editor, ownRowAtEnd) && layout.Insert(tree, ownRowAtEnd));
    // The last width is 805, which still holds the tree's 300 and two minimums of 200, so the tree
    // never has to give way.
    for (int width = 1400; width > 800; width -= 7)
        layout.Relayout({width, 760});
    EXPECT_EQ(tree.size.cx, 300);
    checkSums(layout);
}

TEST_F(Docking, RoomIsSharedPixelByPixel) {
    DockPane panes[3] = {{GalleryKind::Browser, {400, 300}}, {GalleryKind::Browser, {400, 300}}, {GalleryKind::Editor}};
    ASSERT_TRUE(layout.Insert(panes[0], ownRowAtEnd));
    // Position 0 is above the first pane, which had the full 760 and keeps 760 - 300 = 460.
    ASSERT_TRUE(layout.Insert(panes[1], {0, 0}));
    EXPECT_EQ(describe(layout), "1280: 4x300 4x460");
    // Both shrink equally until the smaller one has its minimum; then the other one provides the rest.
    panes[2].size = {400, 261};
    // Of the 261 pixels, each pane first gives 100, which brings them to 200 and 360. The
    // remaining 61 come from the second: 360 - 61 = 299.
    ASSERT_TRUE(layout.Insert(panes[2], {0, 1}));
    EXPECT_EQ(describe(layout), "1280: 4x200 8x261 4x299");
    DockPane fourth{GalleryKind::Editor, {400, 300}};
    // Three minimums of 200 leave 760 - 600 = 160, less than a fourth pane needs. The refusal must
    // not change the others.
    EXPECT_FALSE(layout.Insert(fourth, {0, 1}));
    EXPECT_EQ(describe(layout), "1280: 4x200 8x261 4x299");
    // 200 and 299 are scaled by 760 / 499 to 304.6 and 455.4, rounded to 305 and 455.
    layout.Remove(panes[2]); // its height is distributed in proportion
    EXPECT_EQ(describe(layout), "1280: 4x305 4x455");
}

TEST_F(Docking, DropsGoBetweenPanesOrMakeRows) {
    dockDefault();
    // The editor wants 400 by 400, so at the bottom its area starts at 760 - 400 = 360, and at the
    // right edge at 1280 - 400 = 880.
    const struct {
        POINT point;
        DockPlace place;
        RECT rect;
    } cases[] = {
        {{100, 100}, {1, DockPlace::ownRow}, {}}, // the tree's row has no room for it, so it gets a row beside that
        {{10, 100}, {0, DockPlace::ownRow}, {0, 0, 400, 760}},
        {{235, 100}, {1, DockPlace::ownRow}, {240, 0, 640, 760}},
        {{600, 100}, {1, 0}, {240, 0, 1280, 400}},
        {{600, 700}, {1, 1}, {240, 360, 1280, 760}},
        {{1270, 700}, {2, DockPlace::ownRow}, {880, 0, 1280, 760}},
    };
    // The layout refers to these same objects, so the new heights apply at once. Their sum must
    // stay 760.
    viewer.size.cy = 400, tree.size.cy = 360;
    for (const auto& each : cases) {
        const auto target = layout.FindDropTarget(each.point, editor);
        ASSERT_TRUE(target) << each.point.x;
        // An empty rectangle stands for a case where it's enough that there is a target.
        if (each.rect.empty()) continue;
        EXPECT_EQ(target->place, each.place) << each.point.x;
        EXPECT_EQ(target->rect, each.rect) << each.point.x;
    }
    EXPECT_FALSE(layout.FindDropTarget({-1, 5}, editor));
}

TEST_F(Docking, SplittersKeepBothMinimums) {
    dockDefault();
    const auto splitter = layout.FindSplitter({242, 300});
    ASSERT_TRUE(splitter);
    layout.MoveSplitter(*splitter, 300);
    EXPECT_EQ(describe(layout), "300: 1x520 2x240 | 980: 4x760");
    // The splitter is identified by row and index instead of pixels, so it stays valid after it
    // was moved.
    layout.MoveSplitter(*splitter, -5000);
    EXPECT_EQ(tree.size.cx, 200);
    layout.MoveSplitter(*splitter, 5000);
    EXPECT_EQ(browser.size.cx, 200);
    // The moves above changed widths only, so the border between tree and viewer is still at 520.
    // A point 2 pixels above it hits the splitter, one 4 pixels above doesn't.
    const auto inRow = layout.FindSplitter({100, 518});
    ASSERT_TRUE(inRow);
    EXPECT_EQ(layout.GetLengthBefore(*inRow), 520);
    EXPECT_FALSE(layout.FindSplitter({100, 516}));
    // The window's own edge isn't a splitter, since no row is before it.
    EXPECT_FALSE(layout.FindSplitter({1, 100}));
}

// After any sequence of operations, the panes fill the window and can be saved and loaded unchanged.
TEST(DockLayout, HoldsAfterEveryChange) {
    // The fixed seed makes a failure repeatable. The remainder is used instead of a standard
    // distribution, whose results differ between libraries.
    std::mt19937 random(5);
    const auto number = [&](int below) { return int(random() % unsigned(below)); };
    DockLayout layout;
    layout.Relayout({1280, 760});
    std::deque<DockPane> panes(12);
    for (size_t i = 0; i < panes.size(); ++i)
        panes[i] = {i == 0 ? GalleryKind::Tree : GalleryKind::Browser, {100 + number(900), 100 + number(900)}, i == 0};

    // Stops at the first failure, since later steps would only report its consequences.
    for (int step = 0; step < 20000 && !testing::Test::HasFailure(); ++step) {
        DockPane& pane = panes[size_t(number(12))];
        const SIZE size = layout.GetSize(), least = layout.GetMinSize();
        switch (number(4)) {
        case 0:
            // The rows from -1 to 3 and positions from -2 to 2 include both special values and
            // indices beyond the end. Insert() may refuse, so its result isn't checked.
            if (layout.Find(pane))
                layout.Remove(pane);
            else
                layout.Insert(pane, {number(5) - 1, number(5) - 2});
            break;
        case 1:
            // FindDropTarget() expects a pane that isn't docked.
            if (layout.Find(pane)) layout.Remove(pane);
            if (const auto drop = layout.FindDropTarget({number(size.cx), number(size.cy)}, pane)) {
                // A target that was offered must be accepted, and the pane must get exactly the
                // area that was shown.
                ASSERT_TRUE(layout.Insert(pane, drop->place));
                EXPECT_EQ(layout.GetPlace(pane), drop->rect);
            }
            break;
        case 2:
            // The lengths from -500 to 2499 also lie outside what the neighbours allow, so the
            // limits are tested, too.
            if (const auto splitter = layout.FindSplitter({number(size.cx), number(size.cy)}))
                layout.MoveSplitter(*splitter, number(3000) - 500);
            break;
        // The new size is never below the layout's minimum; otherwise checkSums() couldn't demand
        // minimum lengths.
        case 3: layout.Relayout({least.cx + number(2000), least.cy + number(1500)}); break;
        }
        checkSums(layout);
        if (step % 500 != 0) continue;

        // Each round has its own section, so no rows or panes of an earlier one can be left in it.
        const std::string section = "Docking\\" + std::to_string(step), before = describe(layout);
        SaveDockLayout(layout, section, [](const DockPane&, const std::string&) {});
        DockLayout loaded;
        // The layout keeps pointers to these panes. A deque doesn't move its elements when it
        // grows at the end, as a vector would.
        std::deque<DockPane> made;
        LoadDockLayout(loaded, section, [&](GalleryKind kind, const std::string&) {
            return &made.emplace_back(DockPane{kind, {}, kind == GalleryKind::Tree});
        });
        loaded.Relayout(layout.GetSize());
        EXPECT_EQ(describe(loaded), before);
    }
}

TEST(DockLayout, DamagedSettingsStillGiveALayout) {
    const std::string section = "Damaged";
    // The count is limited to 999, so row 998 is the last one read and row 999 must not appear.
    SettingsWriteInt(section, "count", 100000);
    const auto write = [&](const std::string& at, int kind, int width, int height, int count) {
        SaveGalleryPart(section + at, GalleryKind(kind), {width, height});
        SettingsWriteInt(section + at, "count", count);
    };
    write("\\Gallery0", 16, 0, -5, 4);
    write("\\Gallery0\\Gallery0", 1, 0, 0, 0);
    write("\\Gallery0\\Gallery1", 1, 9999999, 0, 0); // a second tree, which isn't possible
    write("\\Gallery0\\Gallery2", 3, 10, 10, 0);
    write("\\Gallery0\\Gallery3", 16, 10, 10, 5);
    write("\\Gallery998", 16, 77777, 3, 1);
    write("\\Gallery998\\Gallery0", 4, 3, 77777, 0);
    write("\\Gallery999", 16, 100, 100, 1);
    write("\\Gallery999\\Gallery0", 4, 100, 100, 0);

    DockLayout layout;
    std::deque<DockPane> made;
    bool hasTree = false;
    LoadDockLayout(layout, section, [&](GalleryKind kind, const std::string&) -> DockPane* {
        // The flag is exchanged only for trees: the first one finds false and is made, the second
        // finds true and is skipped.
        if (kind == GalleryKind::Tree && std::exchange(hasTree, true)) return nullptr;
        return &made.emplace_back(DockPane{kind, {}, kind == GalleryKind::Tree});
    });
    layout.Relayout({1280, 760});
    // The tree's width of 0 was raised to 200, and the browser gets the other 1080. Each is alone
    // in its row and thus has the full height, whatever was saved.
    EXPECT_EQ(describe(layout), "200: 1x760 | 1080: 4x760");
}

// CGallery::Dock() relies on this: if the removed row remembers the kind, the pane gets a row of
// its own there again instead of joining the row that moved up.
TEST(PlacementMemory, RowsReturnWhereTheyWere) {
    const auto place = [](GalleryKind kind, int row) { SaveDockedPlace(kind, {{row, 0}, {300, 300}}); };
    const auto rowOf = [](GalleryKind kind) { return ReadDockedPlace(kind).place.row; };
    place(GalleryKind::Tree, 0), place(GalleryKind::Preview, 0);
    place(GalleryKind::Browser, 1), place(GalleryKind::Editor, 2);

    RecordRowRemoved(GalleryKind::Tree, 0); // the viewer was in this row, too, but was closed earlier
    EXPECT_EQ(rowOf(GalleryKind::Browser), 0);
    EXPECT_EQ(rowOf(GalleryKind::Editor), 1);
    // The tree, the viewer and the browser now all have row 0 stored. This tells those whose row
    // is gone from the browser, whose row has moved up.
    EXPECT_TRUE(RowRemembersKind(GalleryKind::Tree, 0) && RowRemembersKind(GalleryKind::Preview, 0));
    EXPECT_FALSE(RowRemembersKind(GalleryKind::Browser, 0));

    RecordRowRestored(0);
    EXPECT_EQ(rowOf(GalleryKind::Tree), 0);
    EXPECT_EQ(rowOf(GalleryKind::Preview), 0);
    EXPECT_EQ(rowOf(GalleryKind::Browser), 1);
    EXPECT_EQ(rowOf(GalleryKind::Editor), 2);
    // The row exists again, so the viewer will be docked in it.
    EXPECT_FALSE(RowRemembersKind(GalleryKind::Preview, 0));
}
