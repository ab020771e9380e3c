// Which objects get commands, how commands are displayed, and which windows get keys first.
#include "platform/classes/basic_controls.h"
#include "platform/classes/cmd_ui.h"
#include "platform/classes/frame_wnd.h"
#include "platform/classes/test_objects.h"
#include "platform/classes/win_app.h"

namespace {

// Handles the ids from `first` to `last` and enables the even ones.
template <typename Base>
struct Handler : Base {
    Handler(std::string name, UINT first, UINT last)
        : name(std::move(name))
        , first(first)
        , last(last) {}
    // Records the name only when a command is run, so that queries leave no trace. Run and Ask
    // count as handled, while Update is refused; ids outside the range go to the base class.
    bool HandleCommand(const CommandRequest& request) override {
        if (request.id < first || request.id > last) return Base::HandleCommand(request);
        if (request.purpose == CommandRequest::Run) hear(name);
        return request.purpose != CommandRequest::Update;
    }
    bool PreTranslateMessage(MSG& message) override {
        // The key is recorded before it is decided whether it is eaten, so the list also names the
        // window that stopped it.
        if (message.message == WM_KEYDOWN) hear(name + "-key");
        return message.message == WM_KEYDOWN && message.wParam == eats;
    }
    std::string name;
    UINT first, last;
    WPARAM eats = 0;
};

// The window inner lies in pane, which lies in frame; other is next to pane. Their ranges of ids
// overlap on purpose: several could handle id 1, so the recorded name tells who was asked first.
struct Commands : testing::Test {
    Commands() {
        memoryHost();
        frame.Create({.cx = 300, .cy = 200, .style = WS_VISIBLE});
        pane.Create(frame, 1, {0, 0, 100, 100});
        inner.Create(pane, 2, {0, 0, 50, 50});
        other.Create(frame, 3, {100, 0, 200, 100});
        program.mainWindow = &frame;
        // Discards what was recorded while the windows were created.
        takeHeard();
    }
    // Otherwise destroying the window would end the other tests, too.
    ~Commands() override { program.mainWindow = nullptr; }
    struct Program : CWinApp {
        bool HandleCommand(const CommandRequest& request) override {
            // Only id 4 is handled here, which the frame doesn't take. Thus "program" is heard
            // only if the windows before it have passed the command on.
            if (request.id != 4) return false;
            if (request.purpose == CommandRequest::Run) hear("program");
            return true;
        }
        const MessageMap& GetMessageMap() const override {
            static const MessageMap map{CWinApp::GetMessageMap(), on<WM_USER + 1>(&Program::OnPosted)};
            return map;
        }
        void OnPosted(WPARAM number) { hear("posted-" + std::to_string(number)); }
    } program;
    Handler<CFrameWnd> frame{"frame", 1, 3};
    Handler<CWnd> pane{"pane", 1, 2}, inner{"inner", 1, 1}, other{"other", 1, 4};
};

} // namespace

TEST_F(Commands, TheFocusedPaneComesFirstThenTheFrameThenTheProgram) {
    struct Case {
        HWND focus;
        UINT id;
        const char* heard;
    };
    // With the focus in inner, ids 1 to 4 each get one step further out, and nobody takes 5. The
    // window other handles 4 itself, before the program.
    for (const Case& each :
         {Case{inner, 1, "inner"}, Case{inner, 2, "pane"}, Case{inner, 3, "frame"}, Case{inner, 4, "program"},
          Case{inner, 5, ""}, Case{pane, 1, "pane"}, Case{other, 4, "other"}, Case{frame, 1, "frame"}}) {
        SetFocus(each.focus);
        SendMessage(frame, WM_COMMAND, each.id);
        EXPECT_EQ(takeHeard(), each.heard) << each.id;
        // The high word is 1 for a shortcut and 0 for a menu, and the route must be the same.
        SendMessage(frame, WM_COMMAND, MAKEWPARAM(int(each.id), 1)); // like a shortcut
        EXPECT_EQ(takeHeard(), each.heard) << each.id;
    }
}

TEST_F(Commands, KeysGoFromTheFocusUpToTheFrame) {
    MemoryHost& desktop = memoryHost();
    desktop.translate = [&](MSG& message) { return program.PreTranslateMessage(message); };
    SetFocus(inner);
    desktop.press(VK_F5);
    EXPECT_EQ(takeHeard(), "inner-key pane-key frame-key");
    // The pane now stops the key, so the frame must no longer hear of it.
    pane.eats = VK_F5;
    desktop.press(VK_F5);
    EXPECT_EQ(takeHeard(), "inner-key pane-key");
    // The message belongs to no window, so it can only be handled by the program's own message
    // map.
    PostMessage(nullptr, WM_USER + 1, 5);
    desktop.pump();
    EXPECT_EQ(takeHeard(), "posted-5");
    frame.accelerators = CreateAcceleratorTable(std::array{ACCEL{ACCEL::Virtual | ACCEL::Control, 'P', 2}});
    frame.eats = 0;
    takeHeard();
    desktop.press('P', MK_CONTROL);
    // Only the frame's part is looked for, since the windows below it hear the key as well.
    EXPECT_NE(takeHeard().find("frame-key"), std::string::npos);
    // The function refers to this test's program, which is gone after the test, so it must not
    // stay in the host.
    desktop.translate = {};
}

namespace {

// The ids cover the combinations: 10 has only a command handler, 11 to 15 have both kinds, 16 has
// only an update handler, and 17 has none.
struct Looks : CWnd {
    int selected = 0;
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{
            CWnd::GetMessageMap(),
            command(10, &Looks::OnCommandAny),
            command(11, &Looks::OnCommandAny, &Looks::OnUpdateCheck),
            command(12, &Looks::OnCommandAny, &Looks::OnUpdateText),
            command(13, &Looks::OnCommandAny, &Looks::OnUpdateWithSelection),
            commands(14, 15, &Looks::OnCommandAny, &Looks::OnUpdateRadio),
            update(16, &Looks::OnUpdateCheck),
        };
        return map;
    }
    void OnCommandAny(UINT id) { hear(std::to_string(id)); }
    // It doesn't call Enable, so whether the element is enabled depends on whether there is a
    // command handler: yes for 11, no for 16.
    void OnUpdateCheck(CCmdUI& ui) { ui.SetCheck(); }
    void OnUpdateText(CCmdUI& ui) { ui.SetText("Twelve"); }
    void OnUpdateWithSelection(CCmdUI& ui) { ui.Enable(selected > 0); }
    void OnUpdateRadio(CCmdUI& ui) { ui.SetRadio(ui.id == 15); }
};

} // namespace

TEST_F(Commands, MenusAndButtonsShowWhatHoldsNow) {
    Looks target;
    CMenu menu = CreatePopupMenu();
    HMENU sub = CreatePopupMenu();
    // All items start greyed, so an enabled one proves that the update did it. Those from 14 on
    // are in the sub-menu, which UpdateMenu must enter by itself.
    for (UINT id = 10; id <= 17; ++id)
        AppendMenu(id < 14 ? HMENU(menu) : sub, MF_STRING | MF_GRAYED, id, "item");
    AppendMenu(menu, MF_POPUP, uintptr_t(sub), "more");
    struct Case {
        UINT id, state;
        const char* text = "item";
    };
    constexpr UINT dot = MF_RADIOCHECK;
    auto check = [&](std::initializer_list<Case> cases) {
        UpdateMenu(menu, target);
        for (const Case& each : cases) {
            // Looking up by command also finds items in sub-menus, so both menus can be checked
            // through the outer one.
            UINT state = GetMenuState(menu, each.id, MF_BYCOMMAND) & (MF_GRAYED | MF_CHECKED | dot);
            EXPECT_EQ(state, each.state) << each.id;
            EXPECT_EQ(GetMenuString(menu, each.id, MF_BYCOMMAND), each.text);
        }
    };
    check({{10, 0},
           {11, MF_CHECKED},
           {12, 0, "Twelve"},
           {13, MF_GRAYED},
           {14, dot},
           {15, dot | MF_CHECKED},
           {16, MF_CHECKED | MF_GRAYED}, // the state is set, but the item is disabled, since there is no handler
           {17, MF_GRAYED}});
    // Only the target's state changes here; the item follows at the next UpdateMenu.
    target.selected = 1;
    check({{13, 0}});

    CButton known, unknown;
    // The check box has a handler, which also sets its check mark. The button with id 17 has none
    // and is a plain push button, so it gets disabled.
    known.Create(frame, 11, {}, WS_CHILD | BS_AUTOCHECKBOX);
    unknown.Create(frame, 17);
    UpdateDialogControls(frame, target);
    EXPECT_TRUE(IsWindowEnabled(known));
    EXPECT_EQ(known.GetCheck(), BST_CHECKED);
    EXPECT_FALSE(IsWindowEnabled(unknown));
}
