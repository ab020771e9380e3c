/*
 * Drives docked and floating galleries through simulated mouse, keys and window messages, then
 * checks layout, focus and window places. The fixture builds a main frame and a GallerySite and
 * opens a browser, so that tests begin with "1/2 | 4". They act on the site, pump the desktop
 * where messages were posted, and compare the text from describe(). The test panes report through
 * the shared record asked, whose mayClose also decides how editors answer. Settings outlive a call
 * of start(), and this is how tests save a layout and load it into a new site.
 */
#include <gtest/gtest.h>

#include "photo_browser/base/app_context.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_panes.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/docking/gallery_site.h"
#include "photo_browser/docking/placement_memory.h"
#include "platform/classes/device_contexts.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/text.h"
#include "platform/windows/test_window.h"

namespace {

// Members are destroyed in reverse order, so the site with its galleries goes before the home
// window and the context that it refers to.
struct Galleries : testing::Test {
    AskedOfPanes& asked = askedOfPanes();
    Galleries() {
        // The record is reached by reference and is not part of the fixture, so counts and answers
        // of an earlier test have to be cleared.
        asked = {};
        SettingsDeleteKeyTree("Windows");
        // Has to come before start(): CreateBar() creates the viewer, and CGalleryView::Create()
        // asks for the pane of its kind right then.
        RegisterPane(PaneKind::Viewer,
                     [](HWND parent, CAppContext&) { return std::make_unique<TestViewerPane>(parent); });
        RegisterPane(PaneKind::Editor,
                     [](HWND parent, CAppContext&) { return std::make_unique<TestEditorPane>(parent); });
        start();
        site->ShowDefaultLayout();
        browser = open(GalleryKind::Browser);
        desktop.pump();
        // The digits are the values of GalleryKind: 1 is the tree, 2 the viewer, 4 a browser and 8
        // an editor. A slash joins panes stacked in one row of the layout, and a bar separates
        // rows, which stand side by side.
        EXPECT_EQ(describe(), "1/2 | 4");
    }

    // Replaces the frame and the site but keeps the context and the settings, so a second call
    // acts as a restart of the program.
    void start() {
        // The old site destroys its galleries while their main frame still exists; replacing home
        // first would take the windows away beneath it.
        site.reset();
        home = std::make_unique<CWnd>();
        home->Create(nullptr, 0, {0, 0, 1280, 760}, WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN);
        site = std::make_unique<GallerySite>(context);
        site->SetHome(*home);
        EXPECT_TRUE(site->CreateBar({0, 0, 1280, 760}));
    }
    // NewGallery() returns a hidden gallery without a place; Insert() with a default place puts it
    // in a row of its own at the right end. The width of 1040 is the 1280 of the bar less the 240
    // of the tree.
    CGalleryView* open(GalleryKind kind) {
        CGalleryView* gallery = site->NewGallery(kind);
        gallery->size = {1040, 400};
        EXPECT_TRUE(site->bar.Insert(*gallery, {}));
        return gallery;
    }

    // Returns the kinds of the docked galleries by rows, followed by the floating ones in brackets.
    std::string describe() const {
        // With a docked tree and a floating editor the result is "1 (8)"; with nothing open it is
        // empty. The front pane of a row is recognized by its address, since two editors in one
        // row have the same kind.
        std::string text;
        for (const DockLayout::Row& row : site->bar.GetLayout().GetRows()) {
            text += text.empty() ? "" : " | ";
            for (const DockPane* pane : row.panes)
                text += (pane == row.panes.front() ? "" : "/") + std::to_string(int(pane->kind));
        }
        for (const CGallery* gallery : site->floating.GetGalleries())
            text += " (" + std::to_string(int(gallery->kind)) + ")";
        return text;
    }
    // Grabs a caption 30 to the right of the gallery's left edge. The height is fixed at 12 from
    // the top of the bar, so the caption that is hit belongs to the gallery at the top of that
    // row.
    void drag(const CGallery& gallery, POINT to) {
        desktop.drag(site->bar, {site->bar.GetLayout().GetPlace(gallery).left + 30, 12}, to);
    }

    MemoryHost& desktop = memoryHost();
    TestProgram program;
    CAppContext context;
    std::unique_ptr<CWnd> home;
    std::unique_ptr<GallerySite> site;
    CGalleryView* browser = nullptr;
};

} // namespace

TEST_F(Galleries, ReturnToTheirPlace) {
    site->viewer.Close();
    EXPECT_EQ(describe(), "1 | 4");
    site->tree.Close();
    EXPECT_EQ(describe(), "4");
    // Closing hides the viewer, and SetShown(false) passes one pause to its pane. Showing it again
    // has to take back exactly that one, hence the 0 further down.
    EXPECT_EQ(asked.viewerPauses, 1);
    site->tree.RecalcDocking(); // recreates its row in front of the other one
    EXPECT_EQ(describe(), "1 | 4");
    SendMessage(*browser, WM_COMMAND, ToggleDockCommand);
    // The viewer is closed and the browser floats, so the tree is alone in the bar.
    EXPECT_EQ(describe(), "1 (4)");
    site->viewer.RecalcDocking();
    EXPECT_EQ(describe(), "1/2 (4)");
    EXPECT_EQ(asked.viewerPauses, 0);
    SendMessage(*browser, WM_COMMAND, ToggleDockCommand);
    EXPECT_EQ(describe(), "1/2 | 4");
    // The width must survive, although the tree's row was removed and, for a while, was the only
    // one in the bar.
    EXPECT_EQ(site->tree.size.cx, 240);
}

TEST_F(Galleries, ReturnInTheirOrderHoweverTheyWereClosed) {
    const RECT tree = GetWindowRect(site->tree), viewer = GetWindowRect(site->viewer);
    site->viewer.SaveState(); // stores its height beside the tree
    CGalleryView* both[]{&site->tree, &site->viewer};
    // Bit 0 of turn picks the gallery that is closed first, bit 1 the one that returns first. Turn
    // 2, for example, closes the tree and then the viewer, but brings back the viewer before the
    // tree.
    for (const int turn : {0, 1, 2, 3}) {
        both[turn & 1]->Close();
        both[!(turn & 1)]->Close();
        EXPECT_EQ(describe(), "4");
        both[turn >> 1]->RecalcDocking();
        both[!(turn >> 1)]->RecalcDocking();
        EXPECT_EQ(describe(), "1/2 | 4") << turn;
        EXPECT_EQ(GetWindowRect(site->tree), tree) << turn;
        EXPECT_EQ(GetWindowRect(site->viewer), viewer) << turn;
    }
}

TEST_F(Galleries, ClosedOnesGoAndTheTreeStays) {
    // Both handles are kept because the browser's gallery is destroyed by closing, after which the
    // pointer must not be used.
    const HWND window = *browser, tree = site->tree;
    PostMessage(window, WM_COMMAND, CloseCommand);
    PostMessage(tree, WM_CLOSE);
    desktop.pump();
    EXPECT_FALSE(IsWindow(window));
    EXPECT_TRUE(IsWindow(tree));
    // OnDestroy() has taken the browser out of the context, so no pointer to its destroyed pane is
    // left in the list.
    EXPECT_TRUE(context.GetBrowserList().empty());
    EXPECT_EQ(describe(), "2");
    {
        // Marks the viewer's pane as having an open dialog, which makes CanClose() return false.
        // The mark ends with the block, so the next Close() succeeds.
        const ModalScope dialog(site->viewer.GetContent()->PaneWindow());
        EXPECT_FALSE(site->viewer.Close());
    }
    EXPECT_TRUE(site->viewer.Close());
    EXPECT_EQ(describe(), "");
}

TEST_F(Galleries, FullScreenAndBack) {
    CGalleryView* editor = open(GalleryKind::Editor);
    EXPECT_EQ(describe(), "1/2 | 4 | 8");
    editor->ToggleFullScreen();
    desktop.pump();
    // In full screen a gallery counts as floating, even if it was docked before and will return to
    // its row.
    EXPECT_EQ(describe(), "1/2 | 4 (8)");
    // The screen is 1280 by 800, thus 40 higher than the main frame. The pane itself must cover
    // it, without a caption above.
    EXPECT_EQ(GetWindowRect(editor->GetContent()->PaneWindow()), (RECT{0, 0, 1280, 800}));
    EXPECT_TRUE(asked.fullScreen);
    editor->Close(); // only leaves full screen
    EXPECT_EQ(describe(), "1/2 | 4 | 8");
    EXPECT_FALSE(asked.fullScreen);
    // Both leave full screen while the main frame is minimized. The editor's return has to restore
    // the frame, whereas the viewer's leaves it minimized.
    for (CGalleryView* gallery : {editor, &site->viewer}) {
        gallery->ToggleFullScreen();
        ShowWindow(*home, SW_MINIMIZE);
        gallery->ToggleFullScreen();
        EXPECT_EQ(IsIconic(*home), gallery != editor)
            << "the picture would vanish, but a floating browser may be enough";
    }

    editor->Float();
    const RECT floating = GetWindowRect(*editor);
    editor->ToggleFullScreen();
    editor->ToggleFullScreen();
    EXPECT_EQ(GetWindowRect(*editor), floating);
    ShowWindow(*editor->GetFrame(), SW_SHOWMAXIMIZED); // already as large as the screen
    editor->ToggleFullScreen();
    // The maximized frame had the size of the screen before, yet its pane shared that room with
    // the caption; now the pane has to take all of it.
    EXPECT_EQ(GetWindowRect(editor->GetContent()->PaneWindow()), (RECT{0, 0, 1280, 800}));
}

TEST_F(Galleries, AnEditorMayRefuse) {
    CGalleryView* editor = open(GalleryKind::Editor);
    editor->Float();
    asked.mayClose = false;
    EXPECT_FALSE(site->CloseAll());
    EXPECT_FALSE(site->CanEnd());
    // The docked galleries are still there, so the editor was asked before any of them was closed.
    EXPECT_EQ(describe(), "1/2 | 4 (8)");
    // One question comes from CloseAll() and one from CanEnd(). The successful CloseAll() below
    // adds the third.
    EXPECT_EQ(asked.closes, 2);
    asked.mayClose = true;
    EXPECT_TRUE(site->CloseAll());
    EXPECT_EQ(describe(), "");
    EXPECT_EQ(asked.closes, 3); // no editor is asked twice
}

TEST_F(Galleries, AnEditorThatLeavesFullScreenIsStillAsked) {
    // The case with enough room has to run first, because the other one shrinks the bar and
    // nothing enlarges it again.
    for (const bool hasRoom : {true, false}) {
        CGalleryView* editor = open(GalleryKind::Editor);
        editor->ToggleFullScreen();
        if (!hasRoom) MoveWindow(site->bar, 0, 0, 300, 150, true); // not enough room for docking, so it will float
        asked = {.mayClose = false};
        EXPECT_FALSE(site->CanEnd());
        // The editor is asked once, although it first leaves full screen and then counts as docked
        // or floating.
        EXPECT_EQ(asked.closes, 1);
        EXPECT_EQ(describe(), hasRoom ? "1/2 | 4 | 8" : "1/2 | 4 (8)");
        asked.mayClose = true;
        EXPECT_TRUE(site->CanEnd());
        // CanEnd() closes floating editors only. An editor that found room is docked again and
        // stays; the one that had to float is gone.
        EXPECT_EQ(describe(), hasRoom ? "1/2 | 4 | 8" : "1/2 | 4");
        if (hasRoom) editor->Close();
    }
}

TEST_F(Galleries, AreDraggedByTheirCaption) {
    // With a tree 240 wide, the caption is grabbed near x 270 and y 12, so the pointer moves by a
    // few pixels.
    drag(*browser, {273, 15}); // not far enough to start a drag
    EXPECT_EQ(describe(), "1/2 | 4");
    // A drop at the left edge makes a new row there, in front of the tree and the viewer.
    drag(*browser, {5, 300});
    EXPECT_EQ(describe(), "4 | 1/2");
    // The browser now begins at the left edge, so x 300 lies within its row, and y 700 near its
    // lower end puts the tree beneath it.
    drag(site->tree, {300, 700});
    EXPECT_EQ(describe(), "4/1 | 2");
    drag(site->tree, {300, 2000}); // outside of the window
    EXPECT_EQ(describe(), "4/1 | 2");

    // Escape cancels the drag while the button is still pressed.
    const auto holdAndEscape = [&](POINT from, POINT to) {
        desktop.moveTo(site->bar, from);
        desktop.buttonDown();
        // Moves 20 in both directions first, enough to start the drag, so that Escape finds one in
        // progress. The button is released after Escape, when this must no longer drop anything.
        desktop.moveTo(site->bar, {from.x + 20, from.y + 20});
        desktop.moveTo(site->bar, to);
        desktop.press(VK_ESCAPE);
        desktop.buttonUp();
    };
    const int treeLeft = site->bar.GetLayout().GetPlace(site->tree).left;
    holdAndEscape({treeLeft + 30, 12}, {1275, 300});
    EXPECT_EQ(describe(), "4/1 | 2");

    // Drags the splitter between them.
    const int edge = site->bar.GetLayout().GetPlace(site->viewer).left;
    // The pointer goes from edge + 1 to edge - 99, which is 100 to the left. Both the layout and
    // the real window must have followed.
    desktop.drag(site->bar, {edge + 1, 300}, {edge - 99, 300});
    EXPECT_EQ(site->bar.GetLayout().GetPlace(site->viewer).left, edge - 100);
    EXPECT_EQ(GetWindowRect(site->viewer).left, edge - 100);
    // Begins where the finished drag ended. Escape must restore that position, not the one from
    // before the first drag.
    holdAndEscape({edge - 99, 300}, {edge - 300, 300});
    EXPECT_EQ(GetWindowRect(site->viewer).left, edge - 100);
}

TEST_F(Galleries, EscapeLeadsFromALargeViewerBackToTheBrowser) {
    const HWND folder = browser->GetContent()->PaneWindow();
    // Without an active browser, leadThroughFolder() returns false and Escape would have nowhere
    // to lead.
    context.SetActiveBrowser(dynamic_cast<BrowserPane*>(browser->GetContent()), nullptr);
    site->viewer.Float();
    ShowWindow(*site->viewer.GetFrame(), SW_SHOWMAXIMIZED);
    ShowWindow(*home, SW_MINIMIZE);
    MSG escape;
    escape.hwnd = site->viewer.GetContent()->PaneWindow();
    escape.message = WM_KEYDOWN;
    escape.wParam = VK_ESCAPE;
    // Bit 30 of a key message says that the key was already down. Such a repeat is swallowed
    // without an effect, so the viewer stays maximized until the fresh press with 0.
    escape.lParam = 1 << 30;
    EXPECT_TRUE(site->viewer.PreTranslateMessage(escape));
    EXPECT_TRUE(IsZoomed(*site->viewer.GetFrame())) << "held since before the viewer was opened";
    escape.lParam = 0;
    EXPECT_TRUE(site->viewer.PreTranslateMessage(escape));
    EXPECT_EQ(GetFocus(), folder);
    EXPECT_FALSE(IsZoomed(*site->viewer.GetFrame())) << "keys would reach a browser that nobody sees";
}

TEST_F(Galleries, TheBrowsersShortcutsApplyToThePictureInAFloatingViewer) {
    // Takes the place of the browser's window. passToBrowser() finds it through its handle and
    // calls this method, which records the key and takes the focus, so that the test can see
    // whether the viewer gets it back.
    struct Folder : CWnd {
        bool PreTranslateMessage(MSG& message) override {
            keys.push_back(int(message.wParam));
            SetFocus(*this); // as after a question
            return message.wParam == VK_DELETE;
        }
        std::vector<int> keys;
    } folder;
    folder.Create(*home, 0, {0, 0, 100, 100}, WS_CHILD | WS_VISIBLE);
    // Treats keys as shortcuts except X, Ctrl and Caps Lock, and records whether SelectShown() was
    // told to select the shown picture alone.
    struct FolderPane : TestBrowserPane {
        FolderPane(HWND parent, HWND window)
            : TestBrowserPane(parent)
            , window(window) {}
        HWND PaneWindow() const override { return window; }
        bool IsShortcut(const MSG& message) const override {
            return message.wParam != 'X' && message.wParam != VK_CONTROL && message.wParam != VK_CAPITAL;
        }
        void SelectShown(bool alone) override { isAlone = alone; }
        HWND window;
        bool isAlone = false;
    } pane(*home, folder);
    context.AddBrowser(&pane);
    context.SetActiveBrowser(&pane, nullptr);
    // A floating viewer that is not maximized leaves the browser visible. This matters below, as
    // the shown picture is then selected alone just for turning.
    site->viewer.Float();
    const HWND picture = site->viewer.GetContent()->PaneWindow();
    // Calls PreTranslateMessage() directly and returns whether the viewer has consumed the key. A
    // value of 1 << 30 for details makes it a repeat.
    const auto press = [&](HWND window, int key, LPARAM details = 0) {
        MSG message;
        message.hwnd = window;
        message.message = WM_KEYDOWN;
        message.wParam = WPARAM(key);
        message.lParam = details;
        return site->viewer.PreTranslateMessage(message);
    };
    EXPECT_TRUE(press(picture, VK_DELETE));
    EXPECT_EQ(GetFocus(), picture) << "the next key steps on";
    EXPECT_FALSE(press(picture, 'X'));
    EXPECT_FALSE(press(picture, VK_CONTROL)) << "held for a click in the browser";
    // The message goes to the gallery's own window instead of the pane that shows the picture, so
    // it isn't passed on.
    EXPECT_FALSE(press(site->viewer, VK_DELETE)) << "its list of details has keys of its own";
    EnableWindow(*home, false);
    EXPECT_FALSE(press(picture, VK_DELETE)) << "a question is open";
    EnableWindow(*home, true);
    // The refused keys must not have reached the folder at all; returning false alone would not
    // prove this.
    EXPECT_EQ(folder.keys, std::vector<int>{VK_DELETE});
    EXPECT_FALSE(pane.isAlone) << "the question tells how many pictures there are";
    // The result isn't checked, because the folder consumes nothing but Delete. What counts is the
    // selection made before the key is passed on.
    press(picture, 'R');
    EXPECT_TRUE(pane.isAlone) << "others would be turned without a question";
    pane.isAlone = false;
    EXPECT_TRUE(press(picture, 'R', 1 << 30));
    EXPECT_FALSE(pane.isAlone) << "a held key leaves alone what its press has selected";
    ShowWindow(*site->viewer.GetFrame(), SW_SHOWMAXIMIZED);
    press(picture, VK_CAPITAL);
    EXPECT_FALSE(pane.isAlone) << "no shortcut";
    press(picture, VK_DELETE);
    EXPECT_TRUE(pane.isAlone) << "other selected pictures can't be seen";
    press(picture, VK_F2);
    EXPECT_FALSE(IsZoomed(*site->viewer.GetFrame())) << "would cover the name that is edited";
    // The three keys that lead to editing a name must end full screen and restore the main frame,
    // even though the folder here doesn't consume them.
    for (const int key : {VK_F2, VK_F6, VK_F7}) {
        site->viewer.SetFullScreen(true);
        ShowWindow(*home, SW_MINIMIZE);
        press(picture, key);
        EXPECT_FALSE(site->viewer.IsFullScreen()) << "would cover the name that is edited";
        EXPECT_FALSE(IsIconic(*home)) << "would hide it";
    }
    // The context holds a pointer to the local pane, which has to be removed before the pane goes
    // out of scope.
    context.RemoveBrowser(&pane);
}

TEST_F(Galleries, TheMenuOfAPaneGivesItTheKeysAndItsButtonsDont) {
    const HWND folders = site->tree.GetContent()->PaneWindow(), pane = browser->GetContent()->PaneWindow();
    const RECT place = GetWindowRect(*browser);
    const CClientDC dc(nullptr);
    const Selected font(dc, GetInterfaceFont());
    SIZE name;
    GetTextExtentPoint(dc, GetKindCaption(GalleryKind::Browser), &name);
    // A point 5 to the right of the gallery's name, where a click opens the menu. The name is
    // measured in the interface font, as its width depends on it.
    const int besideName =
        GetSkinElement(SkinCaptionTextOffsetX) + GetSkinElement(SkinGalleryMenuOffset) + int(name.cx) + 5;
    const auto click = [&](int x) { desktop.click(site->bar, {place.left + x, GetSkinElement(SkinGalleryTop) / 2}); };
    SetFocus(folders);
    bool hadKeys = false;
    // The open menu holds up click() until it is closed, so the check of the focus and the Escape
    // are queued beforehand to run in the meantime.
    desktop.later([&] {
        hadKeys = GetFocus() == pane;
        desktop.press(VK_ESCAPE);
    });
    click(besideName);
    EXPECT_TRUE(hadKeys);
    EXPECT_EQ(GetFocus(), pane);

    SetFocus(folders);
    SendMessage(*browser, WM_COMMAND, ToggleDockCommand);
    desktop.pump();
    EXPECT_EQ(describe(), "1/2 (4)");
    EXPECT_EQ(GetFocus(), folders);
    const std::vector<uint64_t> pile = desktop.pile();
    // Later entries of the pile lie further up, so the floating frame has to come after the main
    // frame.
    EXPECT_GT(std::ranges::find(pile, uint64_t(HWND(*browser->GetFrame()))),
              std::ranges::find(pile, uint64_t(HWND(*home))))
        << "it would be hidden";

    const CGalleryFloatBar& frame = *browser->GetFrame();
    SetForegroundWindow(frame);
    const LONG closeButton = GetClientRect(frame).right - GetSkinElement(SkinGalleryCloseOffsetX) - 5;
    desktop.moveTo(frame, {closeButton, GetSkinElement(SkinGalleryTop) / 2});
    // The highlighted close button has captured the mouse to notice when the pointer leaves. The
    // change of focus below must release it.
    EXPECT_EQ(GetCapture(), HWND(*browser));
    SetFocus(folders);
    EXPECT_EQ(GetCapture(), nullptr) << "the highlighted button would take the next click";

    SendMessage(*browser, WM_COMMAND, ToggleDockCommand);
    EXPECT_EQ(GetFocus(), folders);
    // The browser is back in its old place, so the rectangle taken at the start still gives the
    // position of its close button.
    click(place.width() - GetSkinElement(SkinGalleryCloseOffsetX) - 5);
    EXPECT_EQ(describe(), "1/2");
    EXPECT_EQ(GetFocus(), folders);
}

TEST_F(Galleries, FoldersAndViewerLeaveTheKeysWhereTheyAre) {
    CGalleryView* const editor = open(GalleryKind::Editor);
    const auto paneIn = [](const CGalleryView& gallery) { return gallery.GetContent()->PaneWindow(); };
    CCaptionButton button;
    // Adds up the room that the float and close buttons take at the right end of the caption. A
    // point 15 further left hits the menu.
    int buttons = GetSkinElement(SkinGalleryCloseOffsetX);
    for (const int type : {FloatButton, GalleryCloseButton}) {
        button.SetType(type);
        buttons += int(button.GetImageSize().cx);
    }
    for (const CGalleryView* gallery : {&site->tree, &site->viewer}) {
        // A negative x counts from the right edge. The place is looked up at each call, since the
        // moves below change the layout.
        const auto inCaption = [&](int x) {
            const RECT place = site->bar.GetLayout().GetPlace(*gallery);
            return POINT{x < 0 ? place.right + x : place.left + x, place.top + GetSkinElement(SkinGalleryTop) / 2};
        };
        const std::pair<const char*, std::function<void()>> moves[] = {
            {"title", [&] { desktop.click(site->bar, inCaption(30)); }},
            {"menu",
             [&] {
                 desktop.later([&] { desktop.press(VK_ESCAPE); });
                 desktop.click(site->bar, inCaption(-buttons - 15));
                 // The queued Escape has run, which shows that the click opened a menu and didn't
                 // just hit the bare caption.
                 EXPECT_FALSE(desktop.stepsLeft()) << "the menu was open";
             }},
            {"to the left",
             [&] {
                 desktop.drag(site->bar, inCaption(30), {5, 300});
             }},
            {"and to the right",
             [&] {
                 desktop.drag(site->bar, inCaption(30), {1275, 300});
             }},
        };
        // The tree is also tried as owner of the keys, so the moves include those of the very
        // gallery that has the focus.
        for (CGalleryView* owner : {browser, editor, &site->tree})
            for (const auto& [name, move] : moves) {
                SetFocus(paneIn(*owner));
                move();
                EXPECT_EQ(GetFocus(), paneIn(*owner))
                    << name << " of " << int(gallery->kind) << ", keys in " << int(owner->kind);
            }
    }
    SetFocus(paneIn(*editor));
    SendMessage(site->tree, WM_COMMAND, ToggleDockCommand);
    // Activating the floating frame does give the tree the keys. Docking it again has to return
    // them to the editor, which had them before.
    SetForegroundWindow(*site->tree.GetFrame());
    EXPECT_EQ(GetFocus(), paneIn(site->tree));
    SendMessage(site->tree, WM_COMMAND, ToggleDockCommand);
    EXPECT_TRUE(site->tree.IsDocked());
    EXPECT_EQ(GetFocus(), paneIn(*editor));

    SetFocus(paneIn(site->tree));
    // In contrast to the tree and the viewer, a browser that is dragged by its caption takes the
    // keys.
    drag(*browser, {1275, 300});
    EXPECT_EQ(GetFocus(), paneIn(*browser));

    // A field for a new name closes when it loses the focus.
    for (const CGallery* dragged : {static_cast<const CGallery*>(nullptr), static_cast<const CGallery*>(&site->tree)}) {
        TestWindow field("field", {0, 0, 50, 20}, {.style = WS_CHILD | WS_VISIBLE, .parent = paneIn(*browser)});
        field.answer = [&](UINT message, WPARAM, LPARAM) {
            if (message == WM_KILLFOCUS) DestroyWindow(field);
            return std::optional<LRESULT>();
        };
        SetFocus(field);
        const int edge = site->bar.GetLayout().GetPlace(*browser).left - 1;
        dragged ? drag(*dragged, {273, 15}) : desktop.drag(site->bar, {edge, 300}, {edge - 50, 300});
        // The field has destroyed itself by now, so the focus can't return to it and has to go to
        // the pane that contained it.
        EXPECT_EQ(GetFocus(), paneIn(*browser)) << (dragged ? "title" : "splitter");
    }
}

TEST_F(Galleries, SurviveARestart) {
    CGalleryView* second = open(GalleryKind::Browser);
    second->Float();
    // A position of 300, 200 with a size of 640 by 480 gives the rectangle {300, 200, 940, 680}
    // that is expected after the restart.
    MoveWindow(*second->GetFrame(), 300, 200, 640, 480, true);
    second->onTop = true;
    site->viewer.Float();
    ShowWindow(*site->viewer.GetFrame(), SW_SHOWMAXIMIZED);
    const RECT tree = GetWindowRect(site->tree);
    // This floating editor is there to be left out: LoadFloating() restores none, so no 8 appears
    // below.
    open(GalleryKind::Editor)->Float();
    site->Save("Layout");
    site->DestroyAll();

    start();
    site->LoadDocked("Layout");
    site->bar.FitWindow();
    site->LoadFloating("Layout");
    desktop.pump();
    EXPECT_EQ(describe(), "1 | 4 (4) (2)");
    EXPECT_EQ(GetWindowRect(site->tree), tree);
    const CGallery& floating = *site->floating.GetGalleries()[0];
    EXPECT_EQ(GetWindowRect(floating), (RECT{300, 200, 940, 680}));
    EXPECT_TRUE(floating.onTop);
    EXPECT_TRUE(IsZoomed(*site->viewer.GetFrame()));
    // A new viewer starts with one pause from Create(). Loading it as a floating gallery must have
    // shown it and ended that pause.
    EXPECT_EQ(asked.viewerPauses, 0);

    // Loading twice adds the floating browser again, as there may be several, but not the viewer,
    // which exists once.
    site->LoadFloating("Layout"); // skips the viewer, which is already shown
    EXPECT_EQ(describe(), "1 | 4 (4) (2) (4)");
}

TEST_F(Galleries, AStartBringsBackOnlyOneEditor) {
    open(GalleryKind::Editor);
    open(GalleryKind::Editor);
    // Row 1 is the browser's, counted from 0, so this editor goes beneath the browser and becomes
    // the first one in the layout, although it was created last.
    ASSERT_TRUE(site->bar.Insert(*site->NewGallery(GalleryKind::Editor), {1, DockPlace::atEnd}));
    ASSERT_EQ(describe(), "1/2 | 4/8 | 8 | 8");
    site->Save("Layout");
    using enum GallerySite::DockedEditors;
    // FirstOnly keeps the editor beneath the browser and drops the two that had rows of their own.
    // Both rounds read the same saved layout.
    for (const auto& [editors, shown] : {std::pair(All, "1/2 | 4/8 | 8 | 8"), std::pair(FirstOnly, "1/2 | 4/8")}) {
        site->DestroyAll();
        start();
        site->LoadDocked("Layout", editors);
        site->bar.FitWindow();
        EXPECT_EQ(describe(), shown);
        const DockLayout& layout = site->bar.GetLayout();
        // The right edge of the last pane must be that of the bar, so the remaining rows have
        // taken over the room of the editors left out.
        EXPECT_EQ(layout.GetPlace(*layout.GetPanes().back()).right, 1280) << "no room is left empty";
    }
}

TEST_F(Galleries, EditorsThatShareAColumnDontMakeTheNextOneLow) {
    CGalleryView *const first = site->NewGallery(GalleryKind::Editor), *const second = site->NewGallery(first->kind);
    ASSERT_TRUE(first->Dock());
    ASSERT_EQ(describe(), "1/2 | 4/8");
    // The height while the browser and one editor share the row. The second editor makes the first
    // one lower, but this is the height to be remembered.
    const auto height = first->size.cy;
    ASSERT_TRUE(second->Dock());
    ASSERT_EQ(describe(), "1/2 | 4/8/8");
    // Makes sure that the first editor has really shrunk; otherwise the last check would hold even
    // if the current height were stored.
    ASSERT_LT(first->size.cy, height);
    first->Close();
    EXPECT_EQ(ReadDockedPlace(GalleryKind::Editor).size.cy, height);
}
