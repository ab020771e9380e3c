// Ordinary steps in each view, each followed by a click and a double-click. These must do the same as without the step
// before: a click marks what lies under the pointer, a double-click opens it, and nothing else happens.
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/test_panes.h"
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "photo_browser/browser/test_browser.h"
#include "platform/base/path.h"
#include "platform/geometry/plane.h"

namespace {
using testing::ElementsAre;

// Opens all pictures in the same editor.
struct OneEditor : MainFrameServices {
    // Registers itself as the main frame only at the end, when all members exist. The editor's
    // window is hidden, so that it doesn't lie over the views that are clicked.
    OneEditor(HWND frame, CAppContext& context)
        : frame(frame)
        , context(context)
        , editor(frame) {
        ShowWindow(editor.PaneWindow(), SW_HIDE);
        RegisterPane(PaneKind::Editor,
                     [](HWND parent, CAppContext&) { return std::make_unique<TestEditorPane>(parent); });
        SetMainFrame(this);
    }
    // Runs before the editor is destroyed, so no one can reach it through the main frame any more.
    ~OneEditor() { SetMainFrame(nullptr); }
    HWND FrameWindow() const override { return frame; }
    CAppContext& GetContext() override { return context; }
    BrowserPane* NewBrowser(KpxFolder, bool) override { return nullptr; }
    // Both ways to get an editor lead to the same one, so a second picture doesn't create a new
    // pane.
    EditorPane* OpenGallery(const std::string&, IDataObject*, bool) override { return &editor; }
    EditorPane* FindGallery(const std::string&, IDataObject*) override { return &editor; }
    void BrowsePath(const std::string&) override {}
    bool IsLayoutDeferred() const override { return false; }
    bool IsCreatingEditor() const override { return false; }
    std::optional<StartPath> TakeStartPath() override { return {}; }
    void BuildBrowsersMenu(HMENU) override {}
    void BuildEditorsMenu(HMENU) override {}
    void BuildWorkspacesMenu(HMENU) override {}

    const HWND frame;
    CAppContext& context;
    TestEditorPane editor;
};

// One below the first list mode, so that a single range of numbers covers the tree and all modes.
constexpr int TreeView = -1; // beside the ListModes

// Runs the same steps in the tree and in each mode of the browser. view(), home(), marked() and
// isEditing() hide the difference. spots() finds what can be clicked, another() picks one of
// these, and expectSoundClicks() checks a click and a double-click on them.
struct EverydaySteps : Browser, testing::WithParamInterface<int> {
    // Points are in the coordinates of the view. They hold only until it scrolls or its items
    // change, so a spot is fetched shortly before its use.
    struct Spot {
        std::string name;
        POINT point, edge; // on its name; edge: just above what lies below the item
        bool isWhole;
    };

    EverydaySteps() {
        // Thirty folders, f10 to f39, are more than the tree can show at once. Each has a folder
        // inside, since a branch without one couldn't be opened by a double-click. Two digits keep
        // the order by text and by number the same.
        for (int i = 10; i < 40; ++i)
            std::filesystem::create_directories(place + "/inside/f" + std::to_string(i) + "/below " +
                                                std::to_string(i));
        MoveWindow(frame, 0, 0, 900, 500, true);
        MoveWindow(browser, 250, 0, isList() ? 450 : 650, isList() ? 250 : 500, true); // so that all views can scroll
        desktop.dragged = nullptr;                                                     // by another test
        context.SetMyPicturesFolder(place);
        context.ClearChanges();
        EXPECT_TRUE(tree.Create(frame, 0, {0, 0, 250, 300}) && tree.Attach(core.cache, context));
        context.SetTreeAndViewer(&tree, nullptr);
        EXPECT_TRUE(tree.SetNavigatorMode(PictureFolders));
        // The folders that are clicked lie in this branch, so they are in sight only when it is
        // open.
        tree.Expand(tree.FindItemByPath(place + "/inside"), TVE_EXPAND);
        if (!isTree()) browser.SetListMode(GetParam());
        desktop.pump();
        // Comes last, since the keys of the steps go to the window with the focus.
        SetFocus(view());
    }
    // Destroys the window while the services and the context still exist. Members are destroyed
    // only after this, and `services` before `tree`.
    ~EverydaySteps() override { DestroyWindow(tree); }

    bool isTree() const { return GetParam() == TreeView; }
    bool isList() const { return !isTree() && GetParam() != ThumbnailMode; }
    HWND view() {
        return isTree() ? HWND(tree) : isList() ? HWND(browser.GetItemList()) : HWND(browser.GetThumbnails());
    }
    std::string home() const { return isTree() ? place + "/inside" : place; } // of the items that are clicked
    std::string nameFor(const std::string& name) const { return isTree() ? name : name + ".jpg"; }
    // A new folder gets one inside, like those of the constructor, so that it can be opened and
    // closed as well.
    void create(const std::string& name) const {
        if (isTree())
            std::filesystem::create_directories(home() + "/" + name + "/below " + name);
        else
            savePicture(home() + "/" + nameFor(name), RGB(1, 200, 3), 60, 40);
    }

    // The items in sight that can be opened.
    std::vector<Spot> spots() {
        std::vector<Spot> all;
        const RECT client = GetClientRect(view());
        const auto add = [&](const std::string& name, const RECT& item, const RECT& part) {
            // The point lies near the top of the name and the edge near its bottom. For a row from
            // 40 to 60, these are 43 and 57, so a slip by 9 from the edge ends at 66, in the next
            // row.
            const POINT point{part.left + 5, part.top + 3};
            const bool isWhole = intersection(item, client) == item;
            // Leaves out "inside" and "pictures", whose branches contain the clicked folders and
            // would hide them all when closed, and the folders called "below", which have nothing
            // to open.
            if (client.contains(point) && name != "inside" && name != "pictures" && !name.starts_with("below"))
                all.push_back({name, point, {point.x, part.bottom - 3}, isWhole});
        };
        if (isTree()) {
            // The number of items limits the walk, which otherwise ends at the last visible row.
            const int last = tree.GetCount();
            HTREEITEM item = tree.GetNextItem(nullptr, TVGN_FIRSTVISIBLE);
            for (int i = 0; item && i < last; ++i, item = tree.GetNextItem(item, TVGN_NEXTVISIBLE)) {
                const RECT name = tree.GetItemRect(item, TVIR_LABEL);
                add(tree.GetItemText(item), name, name);
            }
        } else if (isList()) {
            CKpxItemListCtrl& list = browser.GetItemList();
            // The header covers the top of the client area in this mode. Rows that are scrolled
            // behind it would pass as visible, but a click there would hit the header.
            const int top = GetParam() == ReportMode ? int(GetClientRect(list.GetHeader()).height()) : 0;
            for (int i = 0; i < list.GetItemCount(); ++i)
                if (list.GetItemRect(i).top >= top)
                    add(list.GetItemText(i, 0), list.GetItemRect(i), list.GetItemRect(i, LVIR_LABEL));
        } else {
            const auto& cells = browser.GetThumbnails().GetCells();
            // The whole cell is used as the name's area. The edge is thus just above the cell's
            // bottom, where the name is.
            for (const auto* cell = cells.GetFirst(); cell; cell = cells.GetNext(cell))
                add(nameOf(cell->item.item), cell->item.place, cell->item.place);
        }
        return all;
    }
    // The tree has a single selected item, while the other views may have several or none.
    std::vector<std::string> marked() {
        return isTree() ? std::vector{tree.GetItemText(tree.GetSelectedItem())} : selection();
    }
    // An item that is wholly in sight and not marked.
    Spot another(size_t which = 0) {
        // Marked items are left out, because a click on one of them may begin to rename it instead
        // of selecting it. The index wraps around: 7 of 5 items gives the one at index 2. If there
        // is none, the test fails but gets an empty spot to go on with.
        std::vector<Spot> all = spots();
        const std::vector<std::string> now = marked();
        std::erase_if(all, [&](const Spot& each) { return !each.isWhole || std::ranges::count(now, each.name); });
        EXPECT_FALSE(all.empty());
        return all.empty() ? Spot() : all[which % all.size()];
    }
    // Both bars are read, since the plain list scrolls sideways and the other views scroll down.
    std::pair<int, int> position() { return {GetScrollPos(view(), SB_HORZ), GetScrollPos(view(), SB_VERT)}; }
    std::vector<std::string> files() const {
        std::vector<std::string> all;
        for (const auto& each : std::filesystem::recursive_directory_iterator(place))
            all.push_back(each.path());
        // The order of a directory iterator is unspecified, so two lists can be compared only when
        // sorted.
        std::ranges::sort(all);
        return all;
    }
    bool isEditing() { return isTree() ? tree.IsEditingLabel() : browser.IsEditingLabel(); }
    bool isBranchOpen(const std::string& name) {
        const HTREEITEM item = tree.FindItemByPath(home() + "/" + name);
        return tree.GetItemState(item, TVIS_EXPANDED) & TVIS_EXPANDED;
    }

    void click(const Spot& spot) { desktop.click(view(), spot.point); }
    // Leaves the field open with the new name in it. Each caller decides how the field is left, as
    // this is what the steps are about.
    void rename(const std::string& name) {
        desktop.press(VK_F2);
        EXPECT_TRUE(isEditing()) << name;
        desktop.type(name);
    }
    void await(const std::string& name) {
        // The view learns of the new name with a delay, so events are handled until the item
        // appears.
        EXPECT_TRUE(pumpUntil([&] {
            desktop.pump();
            return isTree() ? tree.FindItemByPath(home() + "/" + name) != nullptr
                            : browser.FindItemByDisplayName(nameFor(name)) != nullptr;
        })) << name;
    }

    // Sends a raw event and doesn't handle what it causes until the next pump. Several events can
    // so pile up, as they do when the program is busy. The time is that of the event, not of its
    // handling.
    void event(PointerAction action, POINT point, uint32_t time = 0) {
        ClientToScreen(view(), &point);
        hostClient().pointer(surfaceOf(view()), {action, point, action == PointerAction::Move ? 0 : 1, 0, 0, time});
    }
    // Like a tap on a touchpad that becomes a swipe.
    void slipFar(const Spot& spot) {
        // Far enough for a drag, but the button is up again 250 milliseconds after the press. This
        // must count as a click: no data is dragged, and the item where the press began is marked.
        const POINT end{spot.point.x + 150, spot.point.y + 150};
        const auto time = uint32_t(desktop.milliseconds());
        desktop.moveTo(view(), spot.point);
        desktop.buttonDown();
        event(PointerAction::Move, end, time + 250);
        event(PointerAction::Up, end, time + 250);
        desktop.pump();
        desktop.buttonUp(); // was pressed until now, since no drag begins without a button
        EXPECT_FALSE(desktop.dragged);
        EXPECT_THAT(marked(), ElementsAre(spot.name));
    }
    // A double-click opens the picture, or the branch of the tree.
    void expectOpened(const Spot& spot, const std::string& after) {
        // Cleared so that a file opened by an earlier step can't pass as the result of this one.
        askedOfPanes().openedFile.clear();
        // A double-click opens a closed branch and closes an open one, so only the change tells
        // whether it worked.
        const bool wasOpen = isTree() && isBranchOpen(spot.name);
        // Not desktop.doubleClick(): a renaming that the first press ends waits for the disk, and the clock advances.
        desktop.advance(1000);
        // The clock has moved on by a second, so the first press isn't paired with an earlier
        // click. Both clicks then get the same time and place, which makes them a double-click
        // however long their handling takes.
        const auto time = uint32_t(desktop.milliseconds());
        event(PointerAction::Move, spot.point, time);
        for (int i = 0; i < 2; ++i) {
            event(PointerAction::Down, spot.point, time);
            event(PointerAction::Up, spot.point, time);
            desktop.pump();
        }
        const bool isOpened =
            isTree() ? isBranchOpen(spot.name) != wasOpen : path::fileName(askedOfPanes().openedFile) == spot.name;
        EXPECT_TRUE(isOpened) << after << ": " << spot.name << " instead of " << askedOfPanes().openedFile;
        EXPECT_THAT(marked(), ElementsAre(spot.name)) << after;
    }

    // The time lets delayed actions, such as the opening of a field for a name, take place before
    // the checks. After that, neither a field nor a queued step may be left.
    void expectSoundClicks(const std::string& after, size_t which) {
        desktop.advance(2000);
        EXPECT_FALSE(isEditing()) << after;
        EXPECT_FALSE(desktop.stepsLeft()) << after;
        const std::vector<std::string> before = files();
        // The number of the step selects the item, so the steps don't all click the same one.
        const Spot clicked = another(which);
        std::pair<int, int> rest = position();
        click(clicked);
        EXPECT_THAT(marked(), ElementsAre(clicked.name)) << after;
        // The item was wholly in sight, so there was no reason to scroll.
        EXPECT_EQ(position(), rest) << after;
        // A pointer that is still captured would now begin a drag or a frame.
        desktop.moveTo(view(), {clicked.point.x + 90, clicked.point.y + 90});
        EXPECT_FALSE(GetCapture()) << after;
        EXPECT_THAT(marked(), ElementsAre(clicked.name)) << after;

        // An item that is cut off comes into sight in thumbnails and the tree, but not in lists.
        const std::vector<Spot> inSight = spots();
        ASSERT_FALSE(inSight.empty()) << after;
        // Odd steps open an item that is wholly in sight. Even steps take the last one, which may
        // be cut off at the border, so that both cases occur.
        const Spot opened = which % 2 ? another(which + 3) : inSight.back();
        rest = position();
        // Must be asked before the double-click, which changes the state.
        const bool closes = isTree() && isBranchOpen(opened.name);
        expectOpened(opened, after);
        const bool mayScroll = closes || (!isList() && !opened.isWhole);
        EXPECT_TRUE(mayScroll || position() == rest) << after; // a branch that closes may leave too few rows
        EXPECT_FALSE(GetCapture()) << after;
        EXPECT_FALSE(desktop.dragged) << after;
        // Clicking and opening must not rename, move or delete a file.
        EXPECT_EQ(files(), before) << after;
        desktop.advance(2000);
    }

    CKpxTreeCtrl tree;
    // Uses the frame and the context of the base class, which are ready before any member is made.
    OneEditor services{frame, context};
};

// Runs the steps one after another on the same windows and files, and checks the clicks after
// each. The order matters: the file that goes is the one that has arrived in the step before, and
// names given earlier remain.
TEST_P(EverydaySteps, AClickDoesWhatWasClicked) {
    // A notch is 120, and negative amounts scroll down. So down(2) sends -240, and down(-1)
    // scrolls up by one notch.
    const auto down = [&](int notches) {
        desktop.wheel(view(), {60, 60}, -120 * notches);
        desktop.advance(400);
    };
    // Must be called before the action that shows the message, since this doesn't return until the
    // message is closed.
    const auto closeMessage = [&] { desktop.later([&] { desktop.press(VK_RETURN); }); };
    // An open menu captures the mouse, which tells that Escape will reach it. Until then the
    // function queues itself again, for which it needs a name and a type of its own.
    const std::function<void()> closeMenu = [&] {
        // Renaming may wait for the disk before the menu opens.
        GetCapture() ? desktop.press(VK_ESCAPE) : desktop.later(closeMenu);
    };
    // Two seconds between the clicks keep them from being a double-click. The second one hits a
    // name that is already marked and so prepares to rename it after a delay, which later steps
    // interrupt.
    const auto clickTwice = [&] { // slowly, as for renaming
        const Spot spot = another();
        click(spot);
        desktop.advance(2000);
        desktop.click(view(), spot.edge);
    };
    const std::pair<const char*, std::function<void()>> steps[] = {
        {"opening", [] {}},
        {"scrolling", [&] { down(2); }},
        {"scrolling on", [&] { down(3); }},
        {"the scroll bar",
         [&] {
             // The plain list has its bar at the bottom, the others at the side.
             SendMessage(view(), GetParam() == PlainListMode ? WM_HSCROLL : WM_VSCROLL, SB_LINEUP);
             SendMessage(view(), GetParam() == PlainListMode ? WM_HSCROLL : WM_VSCROLL, SB_ENDSCROLL);
         }},
        {"renaming",
         [&] {
             rename("fp1");
             desktop.press(VK_RETURN);
             await("fp1");
         }},
        {"a name that is left with Escape",
         [&] {
             rename("q2");
             desktop.press(VK_ESCAPE);
         }},
        {"a name that is left by a click",
         [&] {
             rename("fp3");
             click(another());
             await("fp3");
         }},
        {"a name that is left by a tap",
         [&] {
             rename("fp4");
             // Found before the tap, whose events follow each other without a pause for the
             // program.
             const POINT point = another().point;
             event(PointerAction::Move, point);
             event(PointerAction::Down, point);
             event(PointerAction::Up, point);
             desktop.pump();
             await("fp4");
         }},
        {"a name that is left by the right button",
         [&] {
             rename("fp5");
             // Queued before the click, because the menu keeps control until it is closed.
             desktop.later(closeMenu);
             desktop.click(view(), another().point, 2);
             await("fp5");
         }},
        {"a tap on the scroll bar while a name is edited",
         [&] {
             rename("fp8");
             const RECT client = GetClientRect(view());
             // The bars lie outside the client area. If that is 400 x 200, the plain list is
             // tapped at 380, 205 and the others at 405, 180.
             const POINT bar = GetParam() == PlainListMode ? POINT{client.right - 20, client.bottom + 5}
                                                           : POINT{client.right + 5, client.bottom - 20};
             for (const PointerAction action : {PointerAction::Move, PointerAction::Down, PointerAction::Up})
                 event(action, bar);
             desktop.pump();
             EXPECT_FALSE(GetCapture());
             if (isEditing()) desktop.press(VK_RETURN); // only thumbnails accept the name at once
             await("fp8");
         }},
        {"a name that is left by a click after the menu of its field",
         [&] {
             rename("fp6");
             desktop.later(closeMenu);
             desktop.click(GetFocus(), {5, 5}, 2);
             click(another());
             await("fp6");
         }},
        {"a name that is left by a double-click",
         [&] {
             rename("fp7");
             expectOpened(another(), "renaming");
             await("fp7");
         }},
        {"an address that is left by a double-click",
         [&] {
             CFolderCombo* address = nullptr;
             // The callback returns false at the first address field, which ends the search.
             EnumChildWindows(browser, [&](HWND child) { return !(address = objectOf<CFolderCombo>(child)); });
             ASSERT_TRUE(address);
             desktop.click(*address, {60, 10});
             EXPECT_TRUE(browser.IsEditingLabel());
             expectOpened(another(), "typing an address");
         }},
        {"scrolling while a name is edited",
         [&] {
             rename("q8");
             const auto rest = position();
             // Scrolls back if the view isn't at its start, and on otherwise, so there is room to
             // move in either case.
             down(rest.first + rest.second > 0 ? -1 : 1);
             EXPECT_NE(position(), rest);
             desktop.press(VK_ESCAPE);
         }},
        {"a refused name",
         [&] {
             // The name of another item without its ending is already taken, so Enter brings up a
             // message. The field stays open after it and is left with Escape.
             rename(path::baseName(another().name));
             closeMessage();
             desktop.press(VK_RETURN);
             desktop.pump();
             desktop.press(VK_ESCAPE);
         }},
        {"a refused name that is left by a click",
         [&] {
             // The refused name keeps its field, so the click must not move the mark to another
             // file. The tree is exempt from this check.
             const std::vector<std::string> before = marked();
             rename(path::baseName(another().name));
             closeMessage();
             click(another());
             desktop.pump();
             EXPECT_TRUE(isTree() || marked() == before) << "its field would be on another file";
             desktop.press(VK_ESCAPE);
         }},
        {"another view",
         [&] {
             const int mode = browser.GetListMode();
             // Ends with the mode from before, as the remaining steps rely on it.
             for (const int other : {int(ReportMode), int(ThumbnailMode), int(IconMode), mode})
                 browser.SetListMode(other);
         }},
        {"another order",
         [&] {
             // A negative value reverses the order. The second call restores the usual one.
             browser.SetSortOrder(-KpxSortName);
             desktop.pump();
             browser.SetSortOrder(KpxSortName);
         }},
        {"a file that arrives",
         [&] {
             create("a0");
             await("a0");
         }},
        {"a file that goes",
         [&] {
             // Needs the file that the step before has made.
             std::filesystem::remove_all(home() + "/" + nameFor("a0"));
             EXPECT_TRUE(pumpUntil([&] {
                 desktop.pump();
                 // "a0" sorts before the other folders, so it was the first child, and looking at
                 // that one is enough.
                 return isTree() ? tree.GetItemText(tree.GetChildItem(tree.FindItemByPath(home()))) != "a0"
                                 : !browser.FindItemByDisplayName("a0.jpg");
             }));
         }},
        {"a menu that is left with Escape",
         [&] {
             desktop.later(closeMenu);
             desktop.click(view(), another().point, 2);
         }},
        {"minimising the window",
         [&] {
             ShowWindow(frame, SW_MINIMIZE);
             desktop.pump();
             ShowWindow(frame, SW_RESTORE);
         }},
        {"another program, and a click on the name that is marked",
         [&] {
             const Spot spot = another();
             click(spot);
             // The click that brings the program back must not count as the second one on the
             // name. No field may open, which expectSoundClicks() checks.
             desktop.activateOther();
             desktop.click(view(), spot.edge);
         }},
        {"a second click on a name, and scrolling",
         [&] {
             clickTwice();
             // Scrolling has to cancel the prepared renaming, or the field would open over another
             // item.
             const auto rest = position();
             down(rest.first + rest.second > 0 ? -1 : 1);
             EXPECT_NE(position(), rest);
         }},
        {"a second click on a name, and a menu",
         [&] {
             clickTwice();
             // Runs while the menu below is open, since TrackPopupMenu() returns only after it has
             // closed. The delay for renaming passes in this time, and no field may take the keys
             // of the menu.
             desktop.later([&] {
                 desktop.advance(2000);
                 EXPECT_FALSE(isEditing());
                 desktop.press(VK_ESCAPE);
             });
             const CMenu menu = CreatePopupMenu();
             AppendMenu(menu, MF_STRING, 1, "Picture");
             TrackPopupMenu(menu, TPM_RETURNCMD, 0, 0, frame);
         }},
        {"a second click on a name, and another pane",
         [&] {
             clickTwice();
             // Another window gets the focus before the delay is over, so the renaming must be
             // given up.
             SetFocus(frame);
             desktop.advance(2000);
             EXPECT_FALSE(isEditing());
         }},
        {"the wheel, and at once a second click on a name",
         [&] {
             const Spot spot = another();
             click(spot);
             desktop.advance(2000);
             // One notch down and one up leave the view where it was, so the edge is on the same
             // name again.
             for (const int amount : {-120, 120})
                 desktop.wheel(view(), spot.edge, amount);
             event(PointerAction::Down, spot.edge); // desktop.click() would let the clock advance
             event(PointerAction::Up, spot.edge);
             desktop.pump();
             desktop.advance(2000);
             // Passes if exactly one of the two is true: a field opens in the browser's views, but
             // not in the tree.
             EXPECT_NE(isEditing(), isTree()) << "what is typed next would rename a folder of the tree";
             desktop.press(VK_ESCAPE);
         }},
        {"a name that was deleted up to its ending",
         [&] {
             // The files must stay as they are, since nothing is left of the name itself.
             const std::vector<std::string> before = files();
             desktop.press(VK_F2);
             EXPECT_TRUE(isEditing());
             desktop.press(VK_DELETE);
             desktop.press(VK_RETURN);
             EXPECT_EQ(files(), before);
         }},
        {"a click on a name while all are marked",
         [&] {
             // Found before everything is selected, because another() looks only for items that
             // aren't marked. The tree can't select all and leaves here.
             const POINT name = another().edge;
             if (isTree()) return;
             browser.SelectAll();
             desktop.click(view(), name); // a field that opens now would take the next Delete
         }},
        {"a click that slips onto the next item",
         [&] {
             const Spot spot = another();
             desktop.drag(view(), spot.edge, {spot.edge.x, spot.edge.y + 9});
             EXPECT_THAT(marked(), ElementsAre(spot.name));
         }},
        {"the same with the right button",
         [&] {
             const Spot spot = another();
             desktop.later(closeMenu);
             // The item under the press is the one that counts for the menu, not the one under the
             // release.
             desktop.drag(view(), spot.edge, {spot.edge.x, spot.edge.y + 9}, 2);
             EXPECT_TRUE(isTree() || marked() == std::vector{spot.name});
         }},
        {"a quick click that slips far", [&] { slipFar(another()); }},
        {"a name that is left by such a click",
         [&] {
             rename("fp9");
             slipFar(another());
             await("fp9");
         }},
        {"a cancelled drag",
         [&] {
             // The target refuses the data, as when Escape is pressed during a drag.
             desktop.dropAnswer = DropNone;
             const Spot spot = another();
             desktop.drag(view(), spot.point, {spot.point.x + 150, spot.point.y + 150});
             // Checks that the drag did begin, and takes its data away, as later checks expect
             // none.
             EXPECT_TRUE(std::exchange(desktop.dragged, nullptr));
         }},
        {"a drag that ends while the program is busy",
         [&] {
             constexpr uint32_t held = 400;
             // All four events wait together, so the button is already up when the program gets to
             // the movement. Although it was held for 400 milliseconds, no drag may start now, as
             // nothing would end it.
             const POINT point = another().point;
             event(PointerAction::Move, point);
             event(PointerAction::Down, point);
             event(PointerAction::Move, {point.x + 150, point.y + 150}, held);
             event(PointerAction::Up, {point.x + 150, point.y + 150}, held);
             desktop.pump();
         }},
        {"keys", [&] { desktop.press(VK_END), desktop.press(VK_UP), desktop.press(VK_UP, MK_SHIFT); }},
        {"another size", [&] { MoveWindow(view(), 0, 70, isTree() ? 220 : 420, isList() ? 150 : 340, true); }},
    };
    size_t which = 0;
    for (const auto& [step, act] : steps) {
        act();
        // Thumbnails need more than the waiting events to come to rest, so they get a wait of
        // their own.
        GetParam() == ThumbnailMode ? settle(step) : desktop.pump();
        expectSoundClicks(step, which++);
        // A failed step leaves the views in an unknown state, so the failures of later ones would
        // mislead.
        if (HasFailure()) break;
    }
}

std::string nameOfView(const testing::TestParamInfo<int>& view) {
    // Must be in the order of the modes, with the tree in front: TreeView is -1 and gives index 0.
    constexpr const char* names[] = {"Tree", "Icons", "SmallIcons", "List", "Details", "Thumbnails"};
    return names[view.param + 1];
}
// The end of a range isn't part of it, hence the + 1 for the thumbnails.
INSTANTIATE_TEST_SUITE_P(, EverydaySteps, testing::Range(TreeView, ThumbnailMode + 1), nameOfView);
} // namespace
