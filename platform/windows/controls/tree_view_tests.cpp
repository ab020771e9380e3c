// The notifications of tree views: selections, opened branches and deleted items.
#include <gtest/gtest.h>

#include "platform/windows/controls/test_notices.h"
#include "platform/windows/controls/tree_view.h"

namespace {
// Items are named by one letter, which is also their lParam. "open:b": b is about to open, "=c": c was selected, "x": x
// was deleted.
struct TreeLog : NoticeLog {
    // The default styles give even the items of level 0 an arrow. The tree is 300 wide and 220
    // high, which the tests for scrolling rely on.
    explicit TreeLog(DWORD style = TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_EDITLABELS) {
        tree = add("TreeView", style, {0, 0, 300, 220}, 5);
        also = [this](UINT message, WPARAM, LPARAM lParam) {
            // What hear returns becomes the parent's answer, so a test can refuse a change through
            // opening.
            if (message == WM_NOTIFY) answers[WM_NOTIFY] = hear(*reinterpret_cast<NMTREEVIEW*>(lParam));
        };
    }
    HTREEITEM addItem(char name, HTREEITEM parent = TVI_ROOT, int children = 0, HTREEITEM after = TVI_LAST) {
        TVINSERTSTRUCT given;
        given.hParent = parent;
        given.hInsertAfter = after;
        // The children are only announced by cChildren, which lets a branch without any be opened
        // and then filled by the parent.
        given.item.mask = TVIF_TEXT | TVIF_PARAM | TVIF_CHILDREN;
        given.item.pszText = std::string(1, name);
        given.item.lParam = name;
        given.item.cChildren = children;
        return HTREEITEM(SendMessage(tree, TVM_INSERTITEM, 0, LPARAM(&given)));
    }
    HTREEITEM next(UINT which, HTREEITEM item = nullptr) {
        return HTREEITEM(SendMessage(tree, TVM_GETNEXTITEM, which, LPARAM(item)));
    }
    // '-' stands for a handle that the tree doesn't know, such as that of a deleted item.
    char name(HTREEITEM item) {
        TVITEM out;
        out.mask = TVIF_PARAM;
        out.hItem = item;
        return SendMessage(tree, TVM_GETITEM, 0, LPARAM(&out)) ? char(out.lParam) : '-';
    }
    bool choose(HTREEITEM item) { return SendMessage(tree, TVM_SELECTITEM, TVGN_CARET, LPARAM(item)); }
    // A point a little inside of the name, so that clicks hit the label and not the arrow.
    POINT at(HTREEITEM item) {
        TVITEMRECT place{item};
        SendMessage(tree, TVM_GETITEMRECT, TVIR_LABEL, LPARAM(&place));
        return {place.rect.left + 5, place.rect.top + 9};
    }
    // Lists the items in open branches from top to bottom, whether or not they are scrolled into
    // sight. Each gives one letter, so the length is also the number of rows.
    std::string rows() {
        std::string all;
        for (HTREEITEM item = next(TVGN_ROOT); item; item = next(TVGN_NEXTVISIBLE, item))
            all += name(item);
        return all;
    }
    std::string heard() {
        // Pending messages are handled first, so that their notifications are in the line. The
        // exchange then empties it for the next step.
        memoryHost().pump();
        return std::string(trimText(std::exchange(line, {})));
    }

    HWND tree;
    std::string line;
    std::function<LRESULT(NMTREEVIEW&)> opening;

private:
    LRESULT hear(NMTREEVIEW& notice) {
        // The codes of tree views count downwards from TVN_SELCHANGING, and the general NM_ codes
        // lie above it. Notifications for the text or the editing of a name carry another
        // structure, so itemNew isn't read for them.
        bool isItem = notice.hdr.code <= TVN_SELCHANGING && notice.hdr.code != TVN_GETDISPINFO;
        char item = isItem && notice.hdr.code > TVN_BEGINLABELEDIT ? char(notice.itemNew.lParam) : 0;
        switch (notice.hdr.code) {
        case TVN_SELCHANGED: line += std::string("=") + (item ? item : '-') + " "; break;
        case TVN_ITEMEXPANDING:
            line += (notice.action == TVE_EXPAND ? "open:" : "close:") + std::string(1, item) + " ";
            if (opening && notice.action == TVE_EXPAND) return opening(notice);
            break;
        case TVN_DELETEITEM: line += std::string("x") + char(notice.itemOld.lParam) + " "; break;
        case TVN_BEGINDRAG: line += std::string("drag:") + item + " "; break;
        // Reads the drop mark, which shows which item the right button marked while the parent is
        // told.
        case NM_RCLICK: line += std::string("menu:") + name(next(TVGN_DROPHILITE)) + " "; break;
        case TVN_ENDLABELEDIT: {
            const TVITEM& edited = reinterpret_cast<NMTVDISPINFO&>(reinterpret_cast<NMHDR&>(notice)).item;
            line += edited.mask & TVIF_TEXT ? "named:" + edited.pszText + " " : "kept ";
            // The tree stores the typed name only if the answer is nonzero.
            return true;
        }
        }
        return 0;
    }
};
// One action with the notifications and rows expected after it. The steps of a test work on the
// same tree, so each starts from what the previous ones left.
struct Step {
    const char* name;
    std::function<void()> act;
    const char *heard, *rows;
};
} // namespace

TEST(TreeView, BranchesAreFilledWhenTheyOpenFirst) {
    TreeLog log;
    MemoryHost& desktop = memoryHost();
    HTREEITEM a = log.addItem('a', TVI_ROOT, 1), b = log.addItem('b', TVI_ROOT, 1), c = log.addItem('c', TVI_ROOT, 1);
    log.opening = [&](NMTREEVIEW& notice) -> LRESULT {
        // The branch is filled once. TVE_COLLAPSERESET clears this state, so the last step gets
        // new children.
        if (notice.itemNew.state & TVIS_EXPANDEDONCE) return 0;
        if (notice.itemNew.hItem == a)
            for (char name : {'d', 'e'})
                log.addItem(name, a);
        return notice.itemNew.hItem == b; // the parent refuses the selection
    };
    HTREEITEM d = nullptr;
    // Closing a while d is selected gives "close:a =a", because expand selects the branch before
    // it hides the child. c announced a child but gets none, so its first opening is told and
    // changes no rows, and the second isn't even told.
    const Step steps[] = {
        {"choose", [&] { desktop.click(log.tree, log.at(a)); }, "=a", "abc"},
        {"right opens", [&] { desktop.press(VK_RIGHT); }, "open:a", "adebc"},
        {"right again goes in", [&] { desktop.press(VK_RIGHT), d = log.next(TVGN_CARET); }, "=d", "adebc"},
        {"closing keeps the choice in sight", [&] { SendMessage(log.tree, TVM_EXPAND, TVE_COLLAPSE, LPARAM(a)); },
         "close:a =a", "abc"},
        {"the arrow",
         [&] {
             // The arrow of a: its middle is at 4 + 18 - 10 = 12.
             desktop.click(log.tree, {12, 11});
         },
         "open:a", "adebc"},
        {"refused", [&] { SendMessage(log.tree, TVM_EXPAND, TVE_EXPAND, LPARAM(b)); }, "open:b", "adebc"},
        {"nothing in it", [&] { SendMessage(log.tree, TVM_EXPAND, TVE_EXPAND, LPARAM(c)); }, "open:c", "adebc"},
        {"no arrow any more", [&] { SendMessage(log.tree, TVM_EXPAND, TVE_EXPAND, LPARAM(c)); }, "", "adebc"},
        {"closed and emptied", [&] { SendMessage(log.tree, TVM_EXPAND, TVE_COLLAPSE | TVE_COLLAPSERESET, LPARAM(a)); },
         "close:a xd xe", "abc"},
        {"filled anew", [&] { SendMessage(log.tree, TVM_EXPAND, TVE_EXPAND, LPARAM(a)); }, "open:a", "adebc"},
    };
    // Drops what was heard while the tree was filled, so that the first step compares only its own
    // notifications.
    log.heard();
    for (const Step& step : steps) {
        step.act();
        EXPECT_EQ(log.heard(), step.heard) << step.name;
        EXPECT_EQ(log.rows(), step.rows) << step.name;
    }
    // a has been emptied and filled again, and the new d must not answer to the old handle.
    EXPECT_EQ(log.name(d), '-') << "the handle of an item that is gone";
}

TEST(TreeView, TellsEachChoiceAndEachItemThatGoes) {
    TreeLog log;
    MemoryHost& desktop = memoryHost();
    HTREEITEM a = log.addItem('a'), b = log.addItem('b'), c = log.addItem('c', b), d = log.addItem('d', c);
    // e goes in front of c inside b, and f directly behind a. With all branches open the rows are
    // therefore a, f, b, e, c, d.
    log.addItem('e', b, 0, TVI_FIRST);
    HTREEITEM f = log.addItem('f', TVI_ROOT, 0, a);
    // Deleting b, which holds the selected d, first moves the selection to f, the item in front of
    // b. Then the deleted items are told, children before their parents: d before c, and e and c
    // before b.
    const Step steps[] = {
        {"by code, deep inside", [&] { log.choose(d); }, "open:b open:c =d", "afbecd"},
        {"the same", [&] { log.choose(d); }, "", "afbecd"},
        {"right button marks", [&] { desktop.click(log.tree, log.at(a), 2); }, "menu:a", "afbecd"},
        {"a drag leaves the choice",
         [&] {
             desktop.drag(log.tree, log.at(a), {100, 200});
         },
         "drag:a", "afbecd"},
        {"a click that slips onto the next row",
         [&] {
             const POINT from = log.at(a);
             // The press is 19 below the top of the row of a and the release 28 below it. So short
             // a way counts as a click on the item where it began, not as a drag or as a choice of
             // the next row.
             desktop.drag(log.tree, {from.x, from.y + 10}, {from.x, from.y + 19});
         },
         "=a", "afbecd"},
        {"back", [&] { log.choose(d); }, "=d", "afbecd"},
        {"above the choice", [&] { SendMessage(log.tree, TVM_DELETEITEM, 0, LPARAM(b)); }, "=f xd xe xc xb", "af"},
        {"typed", [&] { SetFocus(log.tree), desktop.type("a"); }, "=a", "af"},
        {"renamed",
         [&] {
             SendMessage(log.tree, TVM_EDITLABEL, 0, LPARAM(f));
             desktop.type("new");
             desktop.press(VK_RETURN);
         },
         "named:new", "af"},
        {"all", [&] { SendMessage(log.tree, TVM_DELETEITEM, 0, LPARAM(TVI_ROOT)); }, "xa xf", ""},
    };
    log.heard();
    for (const Step& step : steps) {
        step.act();
        EXPECT_EQ(log.heard(), step.heard) << step.name;
        EXPECT_EQ(log.rows(), step.rows) << step.name;
    }
    EXPECT_EQ(SendMessage(log.tree, TVM_GETCOUNT), 0);
    log.addItem('z');
    // Destroying the window must tell the parent about the remaining items, too, so that it can
    // free what belongs to them.
    DestroyWindow(log.tree);
    EXPECT_EQ(log.heard(), "xz");
}

TEST(TreeView, WhatIsChosenIsInSightAndStaysThere) {
    TreeLog log;
    // The child is added before its parent is told to open, because a branch without children
    // doesn't stay open.
    const auto addOpen = [&](char name, HTREEITEM parent) {
        const HTREEITEM item = log.addItem(name, parent, 1);
        SendMessage(log.tree, TVM_EXPAND, TVE_EXPAND, LPARAM(parent));
        return item;
    };
    const HTREEITEM first = log.addItem('a', TVI_ROOT, 1);
    HTREEITEM deepest = first;
    // Makes a chain of 26 items down to level 25. With an indent of 18 the last name begins beyond
    // 25 * 18 = 450, so it has to be scrolled to in both directions.
    for (char name = 'b'; name <= 'z'; ++name)
        deepest = addOpen(name, deepest);
    const auto nameOf = [&](HTREEITEM item) {
        TVITEMRECT place{item};
        SendMessage(log.tree, TVM_GETITEMRECT, TVIR_LABEL, LPARAM(&place));
        return place.rect;
    };
    const auto isInSight = [&](HTREEITEM item) {
        const RECT name = nameOf(item), view = GetClientRect(log.tree);
        return name.left >= 0 && name.right <= view.right && name.top >= 0 && name.bottom <= view.bottom;
    };
    log.choose(deepest);
    log.heard();
    EXPECT_TRUE(isInSight(deepest));

    // Five rows come in above the visible ones. keepTop moves the position by the same five, so
    // the name keeps its place in the window.
    const RECT before = nameOf(deepest);
    for (int i = 0; i < 5; ++i)
        log.addItem('0', TVI_ROOT, 0, TVI_FIRST); // above all visible rows
    log.heard();
    EXPECT_EQ(nameOf(deepest), before);

    log.choose(first);
    log.heard();
    EXPECT_TRUE(isInSight(first));
    TVINSERTSTRUCT given;
    given.hParent = TVI_ROOT;
    given.item.mask = TVIF_TEXT;
    // Far wider than the tree, but at level 0, so its beginning is visible and showAcross leaves
    // the sideways position alone.
    given.item.pszText = std::string(500, 'w');
    const auto widest = HTREEITEM(SendMessage(log.tree, TVM_INSERTITEM, 0, LPARAM(&given)));
    const int left = nameOf(first).left;
    log.choose(widest);
    EXPECT_EQ(nameOf(first).left, left) << "its beginning was in sight";
    SendMessage(log.tree, TVM_DELETEITEM, 0, LPARAM(widest));
    // Closing sets the known width to 0. The next arrangement measures just the short names that
    // are left, and the scroll bar goes.
    SendMessage(log.tree, TVM_EXPAND, TVE_COLLAPSE, LPARAM(first));
    log.heard();
    EXPECT_FALSE(GetWindowLong(log.tree, GWL_STYLE) & WS_HSCROLL) << "nothing is wider than the tree now";

    HTREEITEM lowest = first;
    // Fills the window exactly, so that the selected item is in the last row that fits.
    while (int(log.rows().size()) < SendMessage(log.tree, TVM_GETVISIBLECOUNT))
        lowest = log.addItem('1');
    log.choose(lowest);
    log.heard();
    TVITEM renamed = given.item;
    renamed.hItem = first;
    // Painting discovers the long name and asks for a scroll bar, which leaves room for fewer
    // rows. keepChosen then has to bring the lowest item back into sight.
    SendMessage(log.tree, TVM_SETITEM, 0, LPARAM(&renamed));
    log.heard();
    EXPECT_TRUE(GetWindowLong(log.tree, GWL_STYLE) & WS_HSCROLL);
    EXPECT_TRUE(isInSight(lowest)) << "the scroll bar took its room";
}

TEST(TreeView, ABlankBelongsToTheNameThatIsTyped) {
    // The blank in "2019 Sea" must extend the search, or it couldn't tell b from "2019 Alps". The
    // blank in front of "Sea" must not keep c from being found.
    for (const auto& [typed, found] : {std::pair("2019 Sea", 'b'), {" Sea", 'c'}}) {
        TreeLog log;
        for (const auto& [letter, name] :
             {std::pair('h', "Home"), {'a', "2019 Alps"}, {'b', "2019 Sea"}, {'c', "Sea"}}) {
            // Changes the text alone. The letter stays in lParam, so the item found can still be
            // told by it.
            TVITEM named{TVIF_TEXT, log.addItem(letter)};
            named.pszText = name;
            SendMessage(log.tree, TVM_SETITEM, 0, LPARAM(&named));
        }
        SetFocus(log.tree);
        memoryHost().type(typed);
        EXPECT_EQ(log.name(log.next(TVGN_CARET)), found) << typed;
    }
}

TEST(TreeView, TheSelectionIsHighlightedAgainAfterTheMenuOfAnotherItem) {
    TreeLog log;
    MemoryHost& desktop = memoryHost();
    const HTREEITEM other = log.addItem('a');
    log.addItem('b');
    log.choose(log.addItem('c'));
    SetFocus(log.tree);
    // Pumps first, so that pending painting is done before the pixels are copied.
    const auto picture = [&] {
        desktop.pump();
        const Pixels now = desktop.picture(log.tree);
        return std::vector(now->bits, now->bits + now->byteCount());
    };
    const auto before = picture();
    // Replaces the handler that fills the line, so this test hears nothing but the right click.
    log.also = [&](UINT message, WPARAM, LPARAM lParam) {
        if (message != WM_NOTIFY || reinterpret_cast<NMHDR*>(lParam)->code != NM_RCLICK) return;
        InvalidateRect(log.tree); // as when the menu has covered it
        // While the parent handles the click, a is the drop target and c has lost its highlight.
        EXPECT_FALSE(picture() == before);
    };
    desktop.click(log.tree, log.at(other), 2);
    // Passes only if the row of c is painted again once the mark on a is gone.
    EXPECT_TRUE(picture() == before);
}

TEST(TreeView, TheFieldForANameStaysWithItsItem) {
    TreeLog log;
    MemoryHost& desktop = memoryHost();
    const HTREEITEM first = log.addItem('a'), second = log.addItem('b'), edited = log.addItem('c');
    // Enough rows that the wheel can scroll the edited item out of sight.
    for (char name = 'd'; name <= 'z'; ++name)
        log.addItem(name);
    const HWND field = HWND(SendMessage(log.tree, TVM_EDITLABEL, 0, LPARAM(edited)));
    desktop.type("new");
    // The height between a point in the name and the top of the field, both on the screen. It
    // stays the same as long as the field moves with its item.
    const auto distance = [&] {
        desktop.pump();
        POINT name = log.at(edited);
        ClientToScreen(log.tree, &name);
        return name.y - GetWindowRect(field).top;
    };
    const int usual = distance();
    // The first two changes move the edited item by a row, one down and one up. The wheel then
    // turns two notches of 120 each way.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"one comes", [&] { log.addItem('1', TVI_ROOT, 0, second); }},
        {"one goes", [&] { SendMessage(log.tree, TVM_DELETEITEM, 0, LPARAM(first)); }},
        {"out of sight",
         [&] {
             desktop.wheel(log.tree, {50, 50}, -240);
         }},
        {"and back",
         [&] {
             desktop.wheel(log.tree, {50, 50}, 240);
         }},
    };
    for (const auto& [what, change] : changes) {
        change();
        EXPECT_EQ(distance(), usual) << what;
    }
    // Moving the field must neither end the editing nor lose what was typed.
    EXPECT_EQ(GetWindowText(field), "new");
    // Without its item the field has nothing to name, so it has to go, too.
    SendMessage(log.tree, TVM_DELETEITEM, 0, LPARAM(edited));
    desktop.pump();
    EXPECT_FALSE(IsWindow(field));
}

TEST(TreeView, ManyItemsOpenAndSort) {
    TreeLog log;
    HTREEITEM top = log.addItem('t');
    constexpr int many = 100'000;
    int asked = 0;
    for (int i = 0; i < many; ++i) {
        TVINSERTSTRUCT given;
        given.hParent = top;
        given.item.mask = TVIF_TEXT | TVIF_PARAM;
        // The tree has to ask the parent for each such name, which makes it countable how many it
        // needs.
        given.item.pszText = LPSTR_TEXTCALLBACK;
        given.item.lParam = i + 1;
        SendMessage(log.tree, TVM_INSERTITEM, 0, LPARAM(&given));
    }
    // Set after the items were added, so that only the requests from sorting, opening and painting
    // count.
    log.also = [&](UINT message, WPARAM, LPARAM lParam) {
        asked += message == WM_NOTIFY && reinterpret_cast<NMHDR*>(lParam)->code == TVN_GETDISPINFO;
    };
    // The new handler no longer writes an answer, so the last one from hear is replaced by 0.
    log.answers[WM_NOTIFY] = 0;
    TVSORTCB order;
    order.hParent = top;
    // Larger values come first, so the item added last, with lParam 100,000, becomes the first
    // child.
    order.lpfnCompare = [](LPARAM a, LPARAM b, LPARAM) { return int(b - a); };
    SendMessage(log.tree, TVM_SORTCHILDRENCB, 0, LPARAM(&order));
    SendMessage(log.tree, TVM_EXPAND, TVE_EXPAND, LPARAM(top));
    log.heard();
    // Sorting and opening must not fetch the names of all 100,000 items; at most 30 requests are
    // allowed.
    EXPECT_LE(asked, 3 * 10) << "only what can be seen";
    TVITEM first;
    first.mask = TVIF_PARAM;
    first.hItem = log.next(TVGN_CHILD, top);
    SendMessage(log.tree, TVM_GETITEM, 0, LPARAM(&first));
    EXPECT_EQ(first.lParam, many);
    SetFocus(log.tree);
    memoryHost().press(VK_END);
    // Nothing follows the selected item, so End has reached the last row. The next check shows
    // that the tree has scrolled there.
    EXPECT_EQ(log.next(TVGN_NEXTVISIBLE, log.next(TVGN_CARET)), nullptr);
    EXPECT_NE(log.next(TVGN_FIRSTVISIBLE), top);
}
