// The notifications of list views and headers, and the positions of their items.
#include <gtest/gtest.h>

#include "platform/graphics/gdi.h"
#include "platform/windows/controls/header.h"
#include "platform/windows/controls/list_view.h"
#include "platform/windows/controls/test_notices.h"

namespace {
// Records changes of states: "2+s" means that item 2 was selected, "1-f" that item 1 has lost the focus.
struct ListLog : NoticeLog {
    // The window holds a header of 24 and exactly ten rows of 22; several tests count on these
    // numbers. The columns take 300 of the 400 pixels, so there is empty space on the right to
    // press on.
    explicit ListLog(DWORD style = LVS_REPORT | LVS_SHOWSELALWAYS | LVS_EDITLABELS) {
        list = add("ListView", style, {0, 0, 400, 24 + 10 * 22}, 5);
        also = [this](UINT message, WPARAM, LPARAM lParam) {
            if (message == WM_NOTIFY) hear(*reinterpret_cast<NMHDR*>(lParam));
        };
        for (const char* caption : {"Name", "Size"}) {
            LVCOLUMN column;
            column.mask = LVCF_TEXT | LVCF_WIDTH | LVCF_FMT;
            column.pszText = caption;
            column.cx = 150;
            // The index 9 is beyond the last column, so each caption is appended.
            SendMessage(list, LVM_INSERTCOLUMN, 9, LPARAM(&column));
        }
    }
    // The default index is far beyond the end and appends. lParam numbers the items from 1 in the
    // order in which they were added, so a test can recognize them after sorting or deleting.
    int addItem(std::string_view text, int index = 1 << 30) {
        LVITEM item;
        item.mask = LVIF_TEXT | LVIF_PARAM;
        item.iItem = index;
        item.pszText = text;
        item.lParam = ++added;
        return int(SendMessage(list, LVM_INSERTITEM, 0, LPARAM(&item)));
    }
    void setState(int index, UINT state, UINT mask) {
        LVITEM item;
        item.state = state;
        item.stateMask = mask;
        SendMessage(list, LVM_SETITEMSTATE, WPARAM(index), LPARAM(&item));
    }
    RECT rect(int index, int part = LVIR_BOUNDS) {
        RECT place;
        // The message expects the wanted part in left, which it then overwrites.
        place.left = part;
        SendMessage(list, LVM_GETITEMRECT, WPARAM(index), LPARAM(&place));
        return place;
    }
    // A point on the item's name, a little inside its label, so a press there hits the item and
    // not the space beside it.
    POINT at(int index) { return {rect(index, LVIR_LABEL).left + 5, rect(index).top + 9}; }
    std::string text(int index, int column = 0) {
        LVITEM item;
        item.iSubItem = column;
        SendMessage(list, LVM_GETITEMTEXT, WPARAM(index), LPARAM(&item));
        return item.pszText;
    }
    // Lets waiting messages arrive first, then returns what was recorded since the last call and
    // empties the record.
    std::string heard() {
        memoryHost().pump();
        return std::string(trimText(std::exchange(line, {})));
    }

    HWND list;
    std::string line;
    // added is the last lParam given out, asked the number of requests for texts.
    int added = 0, asked = 0;
    std::function<void(NMLVDISPINFO&)> answerText;

private:
    void hear(NMHDR& notice) {
        const auto& change = reinterpret_cast<const NMLISTVIEW&>(notice);
        // Other notifications have other records.
        bool isChange = notice.code <= LVN_ITEMCHANGED && notice.code >= LVN_BEGINRDRAG;
        // The number is read only for codes in the range whose records are used as NMLISTVIEW; the
        // codes are negative numbers, so LVN_ITEMCHANGED is the upper end of it.
        std::string item = isChange ? std::to_string(change.iItem) : std::string();
        if (notice.code == LVN_ITEMCHANGED) {
            // Only bits that differ are written. If a selected and focused item keeps only the
            // focus, the record is "-s" after its number.
            UINT differ = change.uNewState ^ change.uOldState;
            line += item;
            for (auto [bit, letter] : {std::pair{UINT(LVIS_SELECTED), 's'}, {UINT(LVIS_FOCUSED), 'f'}})
                if (differ & bit) line += std::string(change.uNewState & bit ? "+" : "-") + letter;
            // The state image starts at bit 12, so a checked box is written as "=2".
            if (differ & LVIS_STATEIMAGEMASK) line += "=" + std::to_string(change.uNewState >> 12);
            line += " ";
        }
        if (notice.code == LVN_DELETEITEM) line += "x" + std::to_string(change.lParam) + " ";
        if (notice.code == LVN_BEGINDRAG) line += "drag" + item + " ";
        if (notice.code == LVN_BEGINRDRAG) line += "rdrag" + item + " ";
        if (notice.code == LVN_COLUMNCLICK) line += "column" + std::to_string(change.iSubItem) + " ";
        if (notice.code == LVN_GETDISPINFO) {
            ++asked;
            if (answerText) answerText(reinterpret_cast<NMLVDISPINFO&>(notice));
        }
        if (notice.code == LVN_ENDLABELEDIT) {
            // An edit that was given up arrives without text in the mask and is recorded as
            // "kept".
            const LVITEM& item = reinterpret_cast<NMLVDISPINFO&>(notice).item;
            line += item.mask & LVIF_TEXT ? "named:" + item.pszText + " " : "kept ";
        }
    }
};

// One action and exactly what must be heard after it. The steps of a test build on each other, so
// their order matters.
struct Step {
    const char* name;
    std::function<void()> act;
    const char* heard;
};
void check(ListLog& log, const std::vector<Step>& steps) {
    // Drops what the preparation caused, so that the first step is compared only with its own
    // notifications.
    log.heard();
    for (const Step& step : steps) {
        step.act();
        EXPECT_EQ(log.heard(), step.heard) << step.name;
    }
}
} // namespace

TEST(ListView, TellsEachChangeOfAStateAlsoByCode) {
    ListLog log;
    MemoryHost& desktop = memoryHost();
    for (const char* name : {"ash", "birch", "cedar", "elm", "elder"})
        log.addItem(name);
    auto click = [&](int index, unsigned keys = 0, int button = 1) {
        desktop.click(log.list, log.at(index), button, keys);
    };
    // Each step starts from the selection and focus that the previous one left. When one of
    // several selected items is clicked, the focus moves first and the others are deselected after
    // it, since the press could still become a drag of all. After "el" has found item 3, "d"
    // extends the search to "eld" and finds item 4.
    check(log, {
                   {"by code", [&] { log.setState(1, LVIS_SELECTED | LVIS_FOCUSED, 3); }, "1+s+f"},
                   {"the same", [&] { log.setState(1, LVIS_SELECTED, LVIS_SELECTED); }, ""},
                   {"focus alone moves", [&] { log.setState(2, LVIS_FOCUSED, LVIS_FOCUSED); }, "1-f 2+f"},
                   {"click", [&] { click(0); }, "1-s 2-f 0+s+f"},
                   {"range", [&] { click(2, MK_SHIFT); }, "1+s 0-f 2+s+f"},
                   {"one of many, no drag", [&] { click(1); }, "2-f 1+f 0-s 2-s"},
                   {"control", [&] { click(3, MK_CONTROL); }, "1-f 3+s+f"},
                   {"down", [&] { desktop.press(VK_DOWN); }, "1-s 3-s 3-f 4+s+f"},
                   {"focus only", [&] { desktop.press(VK_UP, MK_CONTROL); }, "4-f 3+f"},
                   {"home and shift", [&] { desktop.press(VK_HOME, MK_SHIFT); }, "4-s 1+s 2+s 3+s 3-f 0+s+f"},
                   {"typed", [&] { desktop.type("el"); }, "0-s 1-s 2-s 0-f 3+f"},
                   {"typed on", [&] { desktop.type("d"); }, "3-s 3-f 4+s+f"},
                   {"right button", [&] { click(1, 0, 2); }, "4-s 4-f 1+s+f"},
                   {"drag",
                    [&] {
                        // The five rows end at 24 + 5 * 22 = 134, so the drag ends below them. The
                        // item is selected before the drag is reported.
                        desktop.drag(log.list, log.at(2), {90, 200});
                    },
                    "1-s 1-f 2+s+f drag2"},
                   {"right drag",
                    [&] {
                        // Item 2 is selected already, so nothing but the drag itself is heard.
                        desktop.drag(log.list, log.at(2), {90, 200}, 2);
                    },
                    "rdrag2"},
                   {"a click that slips onto the next row",
                    [&] {
                        // The press is 2 pixels above the lower edge of row 3, so a move of 9 ends
                        // in row 4. It must still count as a click on row 3, neither as a drag nor
                        // as a click on row 4.
                        const POINT edge{90, log.rect(3).bottom - 2};
                        desktop.drag(log.list, edge, {edge.x, edge.y + 9});
                    },
                    "2-s 2-f 3+s+f"},
                   {"all", [&] { log.setState(-1, 0, LVIS_SELECTED); }, "3-s"},
                   {"empty place",
                    [&] {
                        // The second click is at x = 350, to the right of the columns, and hits no
                        // row. It removes the selection, but the focus stays on item 0.
                        click(0), desktop.click(log.list, {350, 200});
                    },
                    "3-f 0+s+f 0-s"},
               });
}

// Both clicks hold Shift. The second range starts where the first one did, not at the item that
// was clicked last: with the focus on 3, clicks on 1 and 5 select 1 to 3 and then 3 to 5.
TEST(ListView, ARangeBeginsWhereTheFocusIsOrAtTheFirstRow) {
    MemoryHost& desktop = memoryHost();
    const auto selected = [](const ListLog& log) {
        std::string all;
        // The search starts after the given item, so -1 begins at the first one, and a result of
        // -1 ends the loop.
        for (int i = -1; (i = int(SendMessage(log.list, LVM_GETNEXTITEM, WPARAM(i), LVNI_SELECTED))) >= 0;)
            all += std::to_string(i);
        return all;
    };
    const struct {
        // A focus of -1 means that none is set; the range then begins at item 0.
        int focus, clicked, clickedNext;
        const char *selected, *selectedNext;
    } cases[] = {{-1, 2, 1, "012", "01"}, {3, 1, 5, "123", "345"}};
    for (const auto& each : cases) {
        ListLog log;
        for (int i = 0; i < 7; ++i)
            log.addItem("tree", 0); // files may come before those that are there
        if (each.focus >= 0) log.setState(each.focus, LVIS_FOCUSED, LVIS_FOCUSED);
        desktop.click(log.list, log.at(each.clicked), 1, MK_SHIFT);
        EXPECT_EQ(selected(log), each.selected);
        desktop.click(log.list, log.at(each.clickedNext), 1, MK_SHIFT);
        EXPECT_EQ(selected(log), each.selectedNext);
    }
}

TEST(ListView, AllSelectedItemsAreDraggedWhateverKeyIsHeld) {
    for (const unsigned keys : {0u, unsigned(MK_CONTROL), unsigned(MK_SHIFT)}) {
        ListLog log;
        for (const char* name : {"ash", "birch", "cedar"})
            log.addItem(name);
        // The index -1 applies the state to all items.
        log.setState(-1, LVIS_SELECTED, LVIS_SELECTED);
        // The press is on a selected item. Had it changed the selection at once, Control would
        // have removed item 1 and Shift would have made a new range, and fewer than three items
        // would be dragged.
        memoryHost().drag(log.list, log.at(1), {90, 200}, 1, keys);
        EXPECT_EQ(SendMessage(log.list, LVM_GETSELECTEDCOUNT), 3) << keys;
        EXPECT_NE(log.heard().find("drag1"), std::string::npos) << keys;
    }
}

// After the deletion, another item has the index 0. Moving on with the button held must neither
// drag nor select that one, and the mouse capture has to be given up.
TEST(ListView, AnItemThatGoesTakesItsPressAlong) {
    MemoryHost& desktop = memoryHost();
    for (const int button : {1, 2}) {
        ListLog log;
        for (const char* name : {"ash", "birch", "cedar"})
            log.addItem(name);
        desktop.moveTo(log.list, log.at(0));
        desktop.buttonDown(button);
        SendMessage(log.list, LVM_DELETEITEM, 0);
        // Discards what the press and the deletion caused; only what follows is tested.
        log.heard();
        desktop.moveTo(log.list, {90, 200});
        desktop.buttonUp(button);
        EXPECT_EQ(log.heard(), "");
        EXPECT_FALSE(GetCapture());
    }
}

TEST(ListView, AFrameSelectsTheItemsThatItTouches) {
    MemoryHost& desktop = memoryHost();
    // Item 0 is selected before each frame. It disappears from the result if the frame replaces
    // the selection, and stays with Control, as in "012". With LVS_SINGLESEL the frame selects
    // nothing, but item 0 is still deselected.
    const struct {
        DWORD style;
        int from, to; // items beside whose names the frame begins and ends
        unsigned keys;
        const char* selected;
    } cases[] = {
        {LVS_REPORT, 3, 1, 0, "123"},
        {LVS_LIST, 1, 2, 0, "12"},
        {LVS_SMALLICON, 0, 0, 0, "0"},
        {LVS_LIST, 1, 2, MK_CONTROL, "012"},
        {LVS_REPORT, 3, 3, 0, "3"},
        {LVS_ICON, 2, 1, 0, "12"},
        {LVS_LIST | LVS_SINGLESEL, 1, 2, 0, ""},
    };
    for (const auto& each : cases) {
        ListLog log(each.style);
        for (const char* name : {"ash", "birch", "cedar", "elm"})
            log.addItem(name);
        log.setState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        desktop.pump();
        // The comparison is exact because the report cases in the table have no other style bits.
        const bool isReport = each.style == LVS_REPORT;
        const RECT first = log.rect(each.from), last = log.rect(each.to, LVIR_LABEL);
        // The frame must begin where no item is hit: right of the columns in report mode,
        // otherwise in the cell but beside the name. It ends inside the name of the last item, so
        // touching it is enough.
        const POINT from{isReport ? 350 : first.right - 2, first.bottom - 3}, to{last.left + 3, last.top + 3};
        desktop.drag(log.list, from, to, 1, each.keys);
        std::string selected;
        for (int i = -1; (i = int(SendMessage(log.list, LVM_GETNEXTITEM, WPARAM(i), LVNI_SELECTED))) >= 0;)
            selected += std::to_string(i);
        EXPECT_EQ(selected, each.selected) << each.style;
        // A drag notification would mean that the press was taken as one on an item.
        EXPECT_EQ(log.heard().find("drag"), std::string::npos) << each.style;
        EXPECT_FALSE(GetCapture());
    }
}

// Rows 30 to 39 are in sight while item 0, still selected because of Control, is far above. The
// focus must go to 36, where the frame ends, and not to the first selected item.
TEST(ListView, AFrameMovesTheFocusToAnItemInSight) {
    ListLog log;
    for (int i = 0; i < 40; ++i)
        log.addItem("tree");
    log.setState(0, LVIS_SELECTED, LVIS_SELECTED);
    SendMessage(log.list, LVM_ENSUREVISIBLE, 39);
    memoryHost().drag(log.list, {350, log.at(39).y}, log.at(36), 1, MK_CONTROL);
    EXPECT_EQ(SendMessage(log.list, LVM_GETNEXTITEM, WPARAM(-1), LVNI_FOCUSED), 36) << "though item 0 is selected, too";
}

TEST(ListView, AnItemThatIsCutOffIsDraggedThoughItScrollsIntoSight) {
    ListLog log;
    for (int i = 0; i < 40; ++i)
        log.addItem("tree");
    // The window is 8 pixels shorter than ten rows, so the last one in sight, item 9, shows only
    // 14 of its 22 pixels.
    MoveWindow(log.list, 0, 0, 400, 24 + 10 * 22 - 8, true);
    log.heard();
    // The press on the row that is cut off gives it the focus, which scrolls it up. The drag must
    // still belong to item 9, although another position is now under the mouse.
    memoryHost().drag(log.list, {log.at(9).x, GetClientRect(log.list).bottom - 3}, {90, 40});
    EXPECT_EQ(log.heard(), "9+s+f drag9");
}

TEST(ListView, RowsAreAskedForWhenShown) {
    ListLog log;
    // Sets the texts of the whole row when the first column is requested.
    log.answerText = [&](NMLVDISPINFO& question) {
        LVITEM& item = question.item;
        item.pszText = "item " + std::to_string(item.lParam);
        // Asks the list to store the answer, so the same text isn't requested again.
        item.mask |= LVIF_DI_SETITEM;
        LVITEM size;
        size.mask = LVIF_TEXT;
        size.iItem = item.iItem;
        size.iSubItem = 1;
        size.pszText = "7 kB";
        // Fills the second column while the first is being answered. The list therefore doesn't
        // have to ask for it, which is why the counts below are one per row.
        SendMessage(log.list, LVM_SETITEM, 0, LPARAM(&size));
    };
    constexpr int many = 100'000;
    SendMessage(log.list, LVM_SETITEMCOUNT, many);
    for (int i = 0; i < many; ++i)
        log.addItem(LPSTR_TEXTCALLBACK);
    log.heard();
    // Ten rows are in sight, so ten of the 100,000 are requested.
    EXPECT_EQ(log.asked, 10);
    // One notch of the wheel brings three new rows into sight, so the count goes from 10 to 13.
    memoryHost().wheel(log.list, {50, 50}, -120);
    EXPECT_EQ(log.asked, 13) << "rows that were seen are kept";
    // The ten last rows haven't been seen yet, so ten more requests make 23.
    SendMessage(log.list, LVM_ENSUREVISIBLE, many - 1);
    log.heard();
    EXPECT_EQ(log.asked, 23);
    EXPECT_EQ(log.text(many - 1), "item 100000");
    EXPECT_EQ(log.text(many - 1, 1), "7 kB");
    // The last row ends exactly at the lower edge of the window when the list is scrolled to its
    // end.
    EXPECT_EQ(log.rect(many - 1).bottom, 24 + 10 * 22);
}

TEST(ListView, ItemsAreFreedSortedAndMovedTogether) {
    ListLog log;
    // Their lParams are 1, 2 and 3; "first" gets 4 later although it is inserted at the top.
    for (const char* name : {"b", "c", "a"})
        log.addItem(name);
    log.setState(0, LVIS_FOCUSED | LVIS_SELECTED, 3);
    log.addItem("first", 0);
    EXPECT_EQ(SendMessage(log.list, LVM_GETNEXTITEM, WPARAM(-1), LVNI_FOCUSED), 1) << "later rows shift";
    // The comparison gets the lParams of two items and the value passed with the message. With -1
    // the order is descending: 4, 3, 2, 1, which reads "first", "a", "c", "b".
    PFNLVCOMPARE backwards = [](LPARAM a, LPARAM b, LPARAM sign) { return int((a - b) * sign); };
    SendMessage(log.list, LVM_SORTITEMS, WPARAM(-1), LPARAM(backwards));
    EXPECT_EQ(log.text(0) + log.text(1) + log.text(2) + log.text(3), "firstacb");
    log.heard();
    memoryHost().press(VK_TAB);
    SendMessage(log.list, LVM_DELETEITEM, 1);
    // Item 1 is now "a" with lParam 3. The focus and the selection are on "b", so no change of
    // state is heard.
    EXPECT_EQ(log.heard(), "x3");
    DestroyWindow(log.list);
    // Destroying the window reports each remaining item once, in the order in which they stand.
    EXPECT_EQ(log.heard(), "x4 x2 x1");
}

// Covers a name that is given up, one that the parent refuses and one that it accepts. The
// parent's answer to the end of editing decides whether the text is taken.
TEST(ListView, NamesAreEditedInPlace) {
    ListLog log;
    MemoryHost& desktop = memoryHost();
    log.addItem("old");
    desktop.click(log.list, log.at(0));
    check(log, {
                   {"escape",
                    [&] {
                        SendMessage(log.list, LVM_EDITLABEL, 0);
                        desktop.type("x");
                        desktop.press(VK_ESCAPE);
                    },
                    "kept"},
                   {"refused",
                    [&] {
                        SendMessage(log.list, LVM_EDITLABEL, 0);
                        desktop.type("bad");
                        desktop.press(VK_RETURN);
                    },
                    "named:bad"},
               });
    EXPECT_EQ(log.text(0), "old");
    // The answer 0 lets editing begin; it becomes 1 before the editor closes, because there 1
    // accepts the new name.
    log.answers[WM_NOTIFY] = 0;
    // Replaces the recording function of ListLog, so the last part of the test checks only the
    // results.
    log.also = [&](UINT, WPARAM, LPARAM) {};
    desktop.click(log.list, log.at(0)); // the second click is slow, so it isn't a double click
    EXPECT_FALSE(SendMessage(log.list, LVM_GETEDITCONTROL));
    // A click on the name of the chosen item starts editing only after the time for a double click
    // has passed, so there is no editor before this step.
    desktop.advance(int(GetDoubleClickTime()) + 1);
    ASSERT_TRUE(SendMessage(log.list, LVM_GETEDITCONTROL));
    desktop.type("new");
    log.answers[WM_NOTIFY] = 1;
    // Losing the focus ends the editing like Return does and keeps the text.
    PostMessage(HWND(SendMessage(log.list, LVM_GETEDITCONTROL)), WM_KILLFOCUS);
    desktop.pump();
    EXPECT_EQ(log.text(0), "new");
    EXPECT_EQ(GetFocus(), log.list);
}

TEST(ListView, PaintsInStagesAndKeepsTheClip) {
    ListLog log;
    for (const char* name : {"one", "two"})
        log.addItem(name);
    std::string stages;
    constexpr COLORREF ground = RGB(200, 0, 0), kept = RGB(0, 200, 0);
    log.also = [&](UINT message, WPARAM, LPARAM lParam) {
        auto* draw = reinterpret_cast<NMLVCUSTOMDRAW*>(lParam);
        if (message != WM_NOTIFY || draw->nmcd.hdr.code != NM_CUSTOMDRAW) return;
        // Writes the stage as 1 for before and 2 for after painting, with "i" for an item.
        stages += std::to_string(draw->nmcd.dwDrawStage & 0xFF) + (draw->nmcd.dwDrawStage & CDDS_ITEM ? "i " : " ");
        log.answers[WM_NOTIFY] = CDRF_NOTIFYITEMDRAW | CDRF_NOTIFYPOSTPAINT;
        if (draw->nmcd.dwDrawStage != CDDS_ITEMPREPAINT) return;
        RECT corner{0, draw->nmcd.rc.top, 20, draw->nmcd.rc.bottom};
        FillSolidRect(draw->nmcd.hdc, corner, kept);
        // Takes the corner out of the clip region after filling it, so the list's own ground can't
        // paint over it.
        ExcludeClipRect(draw->nmcd.hdc, corner.left, corner.top, corner.right, corner.bottom);
        draw->clrTextBk = ground;
        // Replaces the answer set above for this stage. It asks neither for columns nor for the
        // end of the item, so no "2i" appears in the expected text.
        log.answers[WM_NOTIFY] = CDRF_NEWFONT;
    };
    InvalidateRect(log.list);
    memoryHost().pump();
    EXPECT_EQ(stages, "1 1i 1i 2 ");
    for (int row : {0, 1}) {
        // x = 10 lies in the corner that the parent filled, x = 140 in the rest of the row, beyond
        // the short name. Both rows are tested because the clip of one must not affect the other.
        EXPECT_EQ(memoryHost().pixel(log.list, {10, 24 + row * 22 + 10}), kept);
        EXPECT_EQ(memoryHost().pixel(log.list, {140, 24 + row * 22 + 10}), ground);
    }
}

TEST(ListView, ChecksAndStylesChangeAtAnyTime) {
    ListLog log;
    for (int i = 0; i < 30; ++i)
        log.addItem("item");
    SendMessage(log.list, LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_CHECKBOXES, LVS_EX_CHECKBOXES);
    memoryHost().pump();
    log.heard();
    // The middle of row 1, at the left edge where the check box is.
    memoryHost().click(log.list, {8, 24 + 22 + 11});
    EXPECT_EQ(log.heard(), "1=2") << "a click on the box chooses nothing";
    const struct {
        DWORD mode;
        POINT second;
    } modes[] = {{LVS_REPORT, {0, 46}}, {LVS_LIST, {0, 22}}, {LVS_SMALLICON, {190, 0}}};
    for (const auto& [mode, second] : modes) {
        // The style is changed directly, so the next LVM_GETITEMRECT has to notice the new mode by
        // itself.
        SetWindowLong(log.list, GWL_STYLE, (GetWindowLong(log.list, GWL_STYLE) & ~LVS_TYPEMASK) | mode);
        // Outside report mode, this sets the common width of the cells, which the expected x of
        // 190 relies on.
        if (mode == LVS_SMALLICON) SendMessage(log.list, LVM_SETCOLUMNWIDTH, 0, 190);
        EXPECT_EQ(log.rect(1).left, second.x) << mode;
        EXPECT_EQ(log.rect(1).top, second.y) << mode;
    }
    // Clearing the type bits leaves icon mode, whose value is 0.
    SetWindowLong(log.list, GWL_STYLE, GetWindowLong(log.list, GWL_STYLE) & ~LVS_TYPEMASK);
    SendMessage(log.list, LVM_SETICONSPACING, 0, MAKELPARAM(100, 80));
    // Four cells of 100 would fit into 400, but the vertical scroll bar leaves room for only
    // three, so item 3 starts the second line at y = 80.
    EXPECT_EQ(log.rect(3).left, 0) << "the scroll bar takes room";
    EXPECT_EQ(log.rect(3).top, 80);
}

TEST(ListView, ColumnsMoveSizeAndSort) {
    ListLog log;
    MemoryHost& desktop = memoryHost();
    log.addItem("name");
    LVITEM size;
    size.iSubItem = 1;
    size.pszText = "size";
    SendMessage(log.list, LVM_SETITEMTEXT, 0, LPARAM(&size));
    // The mask is 0, so the given value replaces all extended styles.
    SendMessage(log.list, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_HEADERDRAGDROP);
    HWND header = HWND(SendMessage(log.list, LVM_GETHEADER));
    auto width = [&](int column) { return int(SendMessage(log.list, LVM_GETCOLUMNWIDTH, WPARAM(column))); };
    auto order = [&] {
        int places[2];
        SendMessage(log.list, LVM_GETCOLUMNORDERARRAY, 2, LPARAM(places));
        return std::to_string(places[0]) + std::to_string(places[1]);
    };
    check(log, {{"click",
                 [&] {
                     desktop.click(header, {200, 10});
                 },
                 "column1"},
                {"divider",
                 [&] {
                     // The divider is at the right edge of the first column, at 150; moving it by
                     // 20 gives a width of 170.
                     desktop.drag(header, {149, 10}, {169, 10});
                 },
                 ""}});
    EXPECT_EQ(width(0), 170);
    // Squeezes the second column as far as it goes. The next drag moves its divider by 142 and
    // ends at a width of 150, so 8 pixels were left and the divider could still be gripped.
    desktop.drag(header, {319, 10}, {50, 10});
    desktop.drag(header, {177, 10}, {319, 10});
    EXPECT_EQ(width(1), 150) << "the narrowest column can be widened again";
    // Moves the first caption behind the second. Columns keep their numbers and only the order
    // changes, to "10".
    desktop.drag(header, {50, 10}, {300, 10});
    EXPECT_EQ(order(), "10");
    int swapped[] = {0, 1}, wrong[] = {0, 0};
    // An order that names a column twice is refused, so the list keeps the former one.
    EXPECT_FALSE(SendMessage(log.list, LVM_SETCOLUMNORDERARRAY, 2, LPARAM(wrong)));
    EXPECT_TRUE(SendMessage(log.list, LVM_SETCOLUMNORDERARRAY, 2, LPARAM(swapped)));
    EXPECT_EQ(order(), "01");

    // The columns now end at 170 and 320. The divider can be hit slightly beyond its column: 171
    // still belongs to column 0, while 190 is on the caption of column 1.
    const struct {
        POINT point;
        UINT flags;
        int item;
    } hits[] = {{{20, 5}, HHT_ONHEADER, 0},
                {{171, 5}, HHT_ONDIVIDER, 0},
                {{190, 5}, HHT_ONHEADER, 1},
                {{350, 5}, HHT_NOWHERE, -1},
                {{20, -1}, HHT_ABOVE, -1}};
    for (const auto& [point, flags, item] : hits) {
        HDHITTESTINFO info{point};
        EXPECT_EQ(SendMessage(header, HDM_HITTEST, 0, LPARAM(&info)), item) << point.x;
        EXPECT_EQ(info.flags, flags) << point.x;
    }
    // The new column takes number 1, so the text that belonged to 1 must move to 2, and back again
    // when the column is deleted.
    LVCOLUMN between;
    SendMessage(log.list, LVM_INSERTCOLUMN, 1, LPARAM(&between));
    EXPECT_EQ(log.text(0, 2), "size") << "texts stay under their captions";
    SendMessage(log.list, LVM_DELETECOLUMN, 1);
    EXPECT_EQ(log.text(0, 1), "size");
}
