// Toolbars and status bars display the state of their owner's commands.
#include "platform/classes/bars.h"

#include "Platform_texts_ids.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/frame_wnd.h"
#include "platform/classes/test_objects.h"
#include "platform/classes/win_app.h"
#include "platform/windows/style.h"

namespace ids = Platform_ids;

namespace {

// Stands for a window that owns the bars: it handles some commands, reports their state, and notes
// each call with hear() so that a test can compare the calls. Cut has a handler but no update
// handler, and 77 is the id of a status pane, not a command.
struct Pane : CWnd {
    bool canUndo = false;
    int lines = 3;
    const MessageMap& GetMessageMap() const override {
        // Built at the first call and shared by all panes. It names the base class's map first, so
        // inherited handlers stay reachable.
        static const MessageMap map{
            CWnd::GetMessageMap(),
            command(ids::EditUndo, &Pane::OnAny, &Pane::OnUpdateUndo),
            command(ids::EditCopy, &Pane::OnAny, &Pane::OnUpdateCopy),
            command(ids::EditCut, &Pane::OnAny),
            update(77, &Pane::OnUpdateLines),
            notice(CBN_SELCHANGE, 9, &Pane::OnZoom),
        };
        return map;
    }
    // Notes the distance from the first command, so undo is heard as "0".
    void OnAny(UINT id) { hear(std::to_string(id - ids::EditUndo)); }
    void OnUpdateUndo(CCmdUI& ui) { ui.Enable(canUndo); }
    void OnUpdateCopy(CCmdUI& ui) { ui.SetCheck(); }
    void OnUpdateLines(CCmdUI& ui) { ui.SetText(std::to_string(lines) + " lines"); }
    void OnZoom() { hear("zoom"); }
};

// Gives each test a visible frame with a pane in it. Members are destroyed in reverse order, so
// the pane goes before its frame, and the frame before the program.
struct Bars : testing::Test {
    Bars() {
        // LoadToolBar looks here for its menu when it gets no module.
        SetResourceModule(platformResources());
        frame.Create({.cx = 500, .cy = 300, .style = WS_VISIBLE});
        pane.Create(frame, 1, {0, 0, 500, 300});
        program.mainWindow = &frame;
        // Forgets what was noted during the setup, so that tests see only their own calls.
        takeHeard();
    }
    ~Bars() override {
        // This runs before the members are destroyed, so the program doesn't keep a pointer to a
        // destroyed frame.
        program.mainWindow = nullptr;
        SetResourceModule(nullptr);
    }
    MemoryHost& desktop = memoryHost();
    CWinApp program;
    CFrameWnd frame;
    Pane pane;
};

} // namespace

TEST_F(Bars, ButtonsShowTheCommandsOfAPane) {
    CReBarCtrl bands;
    CToolBar bar;
    ASSERT_TRUE(bands.Create(pane, 2, {0, 0, 500, 30}));
    ASSERT_TRUE(bar.Create(bands, 3, {0, 0, 400, 24}));
    // The parent of the toolbar is the rebar, which would count as the owner without this call.
    bar.SetOwner(pane);
    ASSERT_TRUE(bar.LoadToolBar(ids::EditMenu)); // undo, a separator, cut, copy, paste...
    EXPECT_FALSE(bar.LoadToolBar(123456));
    bands.InsertBand(-1, {.fMask = RBBIM_CHILD | RBBIM_CHILDSIZE | RBBIM_SIZE | RBBIM_ID,
                          .hwndChild = bar,
                          .cxMinChild = 300,
                          .cyMinChild = 24,
                          .cx = 400,
                          .wID = 1});
    auto state = [&](UINT id) { return int(bar.GetButton(bar.CommandToIndex(id)).fsState); };
    desktop.pump();
    // Undo was enabled when it was loaded; the idle update has cleared that, since canUndo is
    // false.
    EXPECT_EQ(state(ids::EditUndo), 0);
    EXPECT_EQ(state(ids::EditCopy), TBSTATE_ENABLED | TBSTATE_CHECKED);
    EXPECT_EQ(state(ids::EditPaste), 0) << "nobody handles it";
    pane.canUndo = true;
    PostMessage(pane, WM_NULL); // idle work follows any message
    desktop.pump();
    EXPECT_EQ(state(ids::EditUndo), TBSTATE_ENABLED);

    RECT button = bar.GetItemRect(bar.CommandToIndex(ids::EditUndo));
    desktop.click(bar, {button.left + 5, button.top + 5});
    // The click went through the rebar back to the toolbar, which passed the command on to the
    // pane.
    EXPECT_EQ(takeHeard(), "0");
    NMTTDISPINFO tip{{nullptr, ids::EditUndo, TTN_NEEDTEXT}, {}};
    SendMessage(bar, WM_NOTIFY, ids::EditUndo, LPARAM(&tip));
    EXPECT_EQ(tip.lpszText, "Undo (Ctrl+Z)");

    // A control on a toolbar sends its notifications to the toolbar's owner.
    CComboBox zoom;
    zoom.Create(bar, 9, {200, 0, 280, 100}, WS_CHILD | WS_VISIBLE | CBS_DROPDOWNLIST);
    // Sends by hand what a combo box reports: its id 9 in the low word and the notification in the
    // high word.
    SendMessage(bar, WM_COMMAND, MAKEWPARAM(9, CBN_SELCHANGE), LPARAM(HWND(zoom)));
    EXPECT_EQ(takeHeard(), "zoom");
}

TEST_F(Bars, StatusPanesFollowTheirHandlers) {
    CStatusBar bar;
    bar.Create(pane, 4);
    // The middle pane starts without text and gets it from the update handler for 77. The others
    // have id 0, so no handler changes them.
    bar.SetPanes({{0, 0, "Ready"}, {77, 100, "", false}, {0, 60, "end"}});
    auto shown = [&](int pane) {
        std::string text;
        SendMessage(bar, SB_GETTEXT, WPARAM(pane), LPARAM(&text));
        return text;
    };
    auto right = [&](int pane) {
        RECT rect;
        SendMessage(bar, SB_GETRECT, WPARAM(pane), LPARAM(&rect));
        return rect.right;
    };
    PostMessage(pane, WM_NULL);
    desktop.pump();
    EXPECT_EQ(shown(1), "3 lines");
    bar.EnablePane(2, false);
    EXPECT_EQ(shown(2), "");
    LONG before = right(0);
    MoveWindow(pane, 0, 0, 400, 300, true);
    SendMessage(bar, WM_SIZE); // the surrounding window passes on WM_SIZE
    // The fixed widths are 100 and 60, so in a bar 500 wide the first pane ends at 340, and at 240
    // once the bar is 400 wide.
    EXPECT_EQ(right(0), before - 100);
}
