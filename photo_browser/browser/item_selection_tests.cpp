// Compares the selection with a simple model, using random clicks and keys.
#include <gmock/gmock.h>

#include <algorithm>
#include <fstream>
#include <random>

#include "browser_core/thumbnails/test_pictures.h"
#include "photo_browser/browser/item_selection.h"
#include "platform/shell/trash.h"

namespace {

// A view that repaints only the items that it is notified of.
struct ShownSelection : CItemSelection {
    // Each item needs its record before lookOf() can tell whether it is selected. The first look
    // counts as painted, so later differences come from changes alone.
    explicit ShownSelection(KpxFolder shown) {
        folder = shown;
        for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));) {
            AddItem(item);
            items.push_back(item);
            painted.push_back(lookOf(item));
        }
    }
    // The folder outlives this object and serves the next one too, so its items must not keep
    // pointers to the records that are destroyed here.
    ~ShownSelection() override { ForgetAll(); }

    // For example "x!" for a selected item with the focus, "-" for one with neither.
    std::string lookOf(KpxItem item) const {
        return std::string(IsSelected(item) ? "x" : "-") + (item == GetFocusedItem() ? "!" : "");
    }
    std::vector<std::string> looks() const {
        std::vector<std::string> all;
        for (const KpxItem item : items)
            all.push_back(lookOf(item));
        return all;
    }
    // Only the item's data go; the folder goes on listing it. Later walks therefore still meet the
    // item and have to pass over it. Both vectors lose the same index, so they stay parallel.
    void remove(size_t index) {
        RemoveItem(items[index], true);
        items.erase(items.begin() + ptrdiff_t(index));
        painted.erase(painted.begin() + ptrdiff_t(index));
    }

    void QueueRepaint(KpxItem item) override { queued.push_back(item); }
    void FlushRepaints() override {
        // The queue can contain null, when no item had the focus before, as well as duplicates and
        // removed items. Those not found in items are dropped. Only queued items are painted, so a
        // change without QueueRepaint leaves an old look behind.
        for (const KpxItem item : std::exchange(queued, {}))
            if (const auto found = std::ranges::find(items, item); found != items.end())
                painted[size_t(found - items.begin())] = lookOf(item);
    }
    void PostSelectionChanged() override { FlushRepaints(); }
    void OnSelectionUpdated() override { ++updates; }
    void OnFocusMoved(KpxItem) override {}
    void ShowInViewer(KpxItem item) override { inViewer = item; }

    std::vector<KpxItem> items, queued;
    std::vector<std::string> painted;
    KpxItem inViewer = nullptr;
    int updates = 0;
};

// Contains indices of items, last selected first.
struct Model {
    // A focus of -1 means that no item has it. The items are numbered from 0 to count - 1.
    int count, focus = -1;
    std::vector<int> selected{};

    bool has(int item) const { return std::ranges::count(selected, item); }
    // Like the real add(), this leaves an item that is already selected in its place.
    void select(int item) {
        if (!has(item)) selected.insert(selected.begin(), item);
    }
    // With 3 and 1 selected, 3 being the newest, range(5, true) keeps 3 and appends 4 and 5. The
    // beginning stays in front, so range(2, true) then gives 3 and 2.
    void range(int to, bool only) {
        if (selected.empty() && focus >= 0) select(focus);
        const int from = selected.empty() ? to : selected.front();
        if (only) selected = {from};
        // Reached with an empty list if there was neither a selection nor a focus to begin at; the
        // range is then the item itself.
        if (selected.empty()) selected = {to};
        for (int item = std::min(from, to); item <= std::max(from, to); ++item)
            if (!has(item)) selected.push_back(item);
    }
    void click(int item, bool shift, bool control) {
        if (shift) range(item, !control);
        if (!shift && !control) selected = {item};
        if (!shift && control) has(item) ? void(std::erase(selected, item)) : select(item);
        focus = item;
    }
    // The key adds to the selection or toggles the focused item, but doesn't clear the others, so
    // the range is extended with only set to false.
    void selectKey(bool shift, bool control) {
        if (focus < 0) return;
        if (control)
            click(focus, false, true);
        else
            shift ? range(focus, false) : select(focus);
    }
    std::vector<std::string> looks() const {
        std::vector<std::string> all;
        for (int item = 0; item < count; ++item)
            all.push_back(std::string(has(item) ? "x" : "-") + (item == focus ? "!" : ""));
        return all;
    }
};

struct SelectionOfFiles : testing::Test {
    explicit SelectionOfFiles(int count = 12) {
        // Makes a.jpg, b.txt, c.txt, d.jpg and so on up to l.txt; a, d, g and j are the pictures.
        // Each file contains its number, which is one byte up to j and two for k and l.
        for (int i = 0; i < count; ++i)
            std::ofstream(disk.path + "/" + char('a' + i) + (i % 3 ? ".txt" : ".jpg")) << i;
        folder = KpxFolderOpenFromPath(context, disk.path.c_str());
        // Sorted by name, the index of an item is that of its letter: 0 is a, 11 is l.
        const int order = KpxSortName;
        KpxFolderSetSortOrder(folder, &order, 1);
        KpxFolderRescan(folder);
    }
    ~SelectionOfFiles() override {
        KpxFolderClose(folder, 0);
        KpxContextClose(context);
    }
    TestFolder disk;
    // Members are initialized in the order of their declaration, so the core is running before the
    // context is created.
    RunningCore core;
    KpxContext context = KpxContextCreate(nullptr, 10);
    KpxFolder folder = nullptr;
};

TEST_F(SelectionOfFiles, IsLikeItsModelAfterRandomClicksAndKeys) {
    // The fixed seed repeats the same steps in each run, and story lists those of the round up to
    // a failure, for example "3:7s" for action 3 on item 7 with Shift.
    std::mt19937 random(7);
    const auto upTo = [&](int limit) { return int(random() % unsigned(limit)); };
    for (int round = 0; round < 60; ++round) {
        ShownSelection shown(folder);
        Model model{int(shown.items.size())};
        std::string story;
        for (int step = 0; step < 60; ++step) {
            const int action = upTo(12), index = upTo(model.count);
            const bool shift = upTo(2), control = upTo(2);
            const KpxItem item = shown.items[size_t(index)];
            story +=
                " " + std::to_string(action) + ":" + std::to_string(index) + (shift ? "s" : "") + (control ? "c" : "");
            // Half of the twelve actions are clicks and two are moves by key; the select key, a
            // click on nothing, inverting and selecting all have one each.
            if (action < 6) {
                shown.ClickItem(item, shift, control);
                model.click(index, shift, control);
            } else if (action < 8) {
                shown.NavigateTo(item, shift, control, false);
                // Control without Shift moves the focus and leaves the selection alone; otherwise
                // a move is the same as a click.
                shift || !control ? model.click(index, shift, control) : void(model.focus = index);
            } else if (action == 8) {
                shown.NavigateTo(nullptr, shift, control, true);
                model.selectKey(shift, control);
            } else if (action == 9) {
                shown.ClickItem(nullptr, shift, control);
                model.selected.clear();
            } else if (action == 10) {
                shown.InvertSelection();
                std::vector<int> others;
                // Counts down so that the highest index is in front, as InvertSelection() adds the
                // items one by one as the newest.
                for (int each = model.count - 1; each >= 0; --each)
                    if (!model.has(each)) others.push_back(each);
                model.selected = others;
            } else {
                shown.SelectAll();
                for (int each = 0; each < model.count; ++each)
                    model.select(each);
            }
            ASSERT_EQ(shown.looks(), model.looks()) << story;
            // Compares what was painted, not the state, so each action must have queued and
            // repainted its changes by itself.
            ASSERT_EQ(shown.painted, model.looks()) << "not painted anew after" << story;
            const KpxItem newest = model.selected.empty() ? nullptr : shown.items[size_t(model.selected.front())];
            ASSERT_EQ(shown.GetNewestSelected(), newest) << story;
            ASSERT_EQ(shown.inViewer, shown.GetFocusedItem()) << story;
        }
    }
}

TEST_F(SelectionOfFiles, TakesPlacesOnlyIfThereAreNoFiles) {
    ASSERT_TRUE(moveToTrash(disk.path + "/a.jpg")); // the desktop has the computer, and a trash that was used
    const KpxFolder desktop = KpxFolderOpenRoot(context);
    KpxFolderRescan(desktop);
    {
        // The block ends the selection before the folder is closed, since its destructor still
        // resets the items' user data.
        ShownSelection shown(desktop);
        // With one item alone, the click would have selected everything already.
        ASSERT_GT(shown.items.size(), 1u);
        shown.ClickItem(shown.items[0], false, false);
        shown.SelectAll();
        EXPECT_EQ(shown.GetSelection().size(), shown.items.size());
    }
    KpxFolderClose(desktop, false);
}

TEST_F(SelectionOfFiles, FollowsItemsThatGo) {
    ShownSelection shown(folder);
    shown.ClickItem(shown.items[10], false, false);
    shown.ClickItem(shown.items[11], true, false);
    shown.remove(11);
    // The last item has no successor, so the focus goes back to k.
    EXPECT_EQ(shown.GetFocusedItem(), shown.items[10]);
    shown.remove(10);
    EXPECT_EQ(shown.GetNewestSelected(), nullptr);
    // The folder still lists k and l, but without records they can't be selected again.
    shown.SelectAll();
    while (!shown.items.empty())
        shown.remove(0);
    EXPECT_EQ(shown.GetNewestSelected(), nullptr);
    shown.ClickItem(KpxItem(0x1234), false, false); // not an item of the folder
    EXPECT_EQ(shown.GetNewestSelected(), nullptr);
}

TEST_F(SelectionOfFiles, GoesByNames) {
    ShownSelection shown(folder);
    // Gives the first letters of the selected names in the folder's order, not in the order of
    // selection.
    const auto selected = [&] {
        std::string names;
        KpxItemInfo info;
        for (KpxItem item = nullptr; (item = shown.GetNextSelected(item, &info));)
            names += info.displayName[0];
        return names;
    };
    // The pattern is in capitals and the names aren't, so this also checks that case is ignored.
    shown.SelectByPattern(PatternUse::Only, "*.JPG");
    EXPECT_EQ(selected(), "adgj");
    shown.SelectByPattern(PatternUse::Add, "[a-c]*");
    EXPECT_EQ(selected(), "abcdgj");
    shown.SelectByPattern(PatternUse::Remove, "a*");
    EXPECT_EQ(selected(), "bcdgj");
    shown.SelectByPattern(PatternUse::Keep, "*.jpg");
    EXPECT_EQ(selected(), "dgj");
    EXPECT_EQ(shown.CountItems().selected, 3u);
    EXPECT_EQ(shown.CountItems().selectedSize, 3u); // the files contain one byte each

    shown.TypeAhead("e*");
    EXPECT_EQ(selected(), "e");
    shown.TypeAhead("zz*");
    EXPECT_EQ(selected(), "e") << "no file begins so";
    EXPECT_EQ(shown.GetFocusedItem(), shown.items[4]);

    // During a drag over the view, the focus moves, but the viewer doesn't follow.
    shown.LockFocusReport(true);
    // The focus really moves to a, while the viewer keeps e from the type-ahead above.
    shown.SetFocusItem(shown.items[0], MoveFocus | ReportSelection);
    EXPECT_EQ(shown.inViewer, shown.items[4]);
    shown.LockFocusReport(false);
}

} // namespace
