// How messages reach the handlers of window objects, and how objects and windows are destroyed.
#include "platform/classes/basic_controls.h"
#include "platform/classes/data_exchange.h"
#include "platform/classes/test_objects.h"
#include "platform/classes/tool_tip_ctrl.h"
#include "platform/classes/wait_cursor.h"
#include "platform/windows/dialogs/dialog.h"

namespace {

// Making the host before any window exists lets every test run on the desktop in memory. Taking
// what was heard empties the record, so calls left over from an earlier test can't mix into the
// first expectation.
struct Windows : testing::Test {
    Windows() {
        memoryHost();
        takeHeard();
    }
};

// ---- the way of a message ---------------------------------------------------------------------------------------

struct Base : CWnd {
    // The map is built once, at the first call, and starts with the map of the base class. A
    // message without an entry here can so still find one further down.
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{CWnd::GetMessageMap(), on<WM_USER>(&Base::OnUser),
                                    on<WM_SETTEXT>(&Base::OnSetText)};
        return map;
    }
    // The answer depends on the argument, so a test can tell it from the constants of the other
    // handlers: 10 gives 11.
    LRESULT OnUser(WPARAM first) {
        hear("base");
        return LRESULT(first) + 1;
    }
    // An empty answer means that the message isn't finished. It goes on to the window's procedure,
    // which stores the text.
    Answer OnSetText() {
        hear("base-text");
        return {};
    }
};
struct Derived : Base {
    // Selects how OnUser ends: with its own answer, with none, or after asking the base class or
    // the window's old procedure itself.
    enum class Way { Answer, PassOn, AskBase, AskProcedure } way = Way::Answer;
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{Base::GetMessageMap(), on<WM_USER>(&Derived::OnUser)};
        return map;
    }
    Answer OnUser() {
        hear("derived");
        switch (way) {
        case Way::Answer: return 7;
        case Way::PassOn: return {};
        // Default() runs the handler of the next class down and returns its answer here, so it can
        // be changed: 10 becomes 11 in Base, then 1100.
        case Way::AskBase: return Default() * 100;
        // This skips Base altogether; only the procedure that the window had before Attach() is
        // heard, and its 3 is the answer.
        case Way::AskProcedure: return DefaultProcedure();
        }
        return {};
    }
};

// Stands for a window class that knows nothing of objects. It answers WM_USER with 3, which no
// handler returns, and leaves the rest to DefWindowProc, so that SetWindowText still works.
LRESULT oldProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_USER || message == WM_SETTEXT) hear("procedure");
    return message == WM_USER ? 3 : DefWindowProc(window, message, wParam, lParam);
}

// Each handler takes parameters of a different form. They say what they got as numbers, which
// shows how wParam and lParam were taken apart.
struct Arguments : CWnd {
    const MessageMap& GetMessageMap() const override {
        // The last entry gets its number as an argument and not as a template parameter, because
        // RegisterWindowMessage determines it only at run time.
        static const MessageMap map{
            CWnd::GetMessageMap(),
            on<WM_MOUSEMOVE>(&Arguments::OnMouseMove),
            on<WM_MOUSEWHEEL>(&Arguments::OnMouseWheel),
            on<WM_VSCROLL>(&Arguments::OnVScroll),
            on<WM_SETCURSOR>(&Arguments::OnSetCursor),
            on<WM_CTLCOLOR>(&Arguments::OnCtlColor),
            on(RegisterWindowMessage("arguments"), &Arguments::OnRegistered),
        };
        return map;
    }
    void OnMouseMove(UINT keys, POINT point) { say({int(keys), int(point.x), int(point.y)}); }
    void OnMouseWheel(UINT keys, int amount) { say({int(keys), amount}); }
    void OnVScroll(int code, int position) { say({code, position}); }
    // The bool becomes the answer of the message: true arrives at the sender as 1.
    bool OnSetCursor(HWND, int hit) {
        say({hit});
        return true;
    }
    // One entry for WM_CTLCOLOR also takes the message for edit controls, so the handler is told
    // which message it was. The brush is returned to the sender as a number.
    HBRUSH OnCtlColor(HDC, HWND, UINT message) {
        say({int(message)});
        return GetStockBrush(StockBrush::Gray);
    }
    void OnRegistered(WPARAM first, LPARAM second) { say({int(first), int(second)}); }
    static void say(std::initializer_list<int> values) {
        for (int value : values)
            hear(std::to_string(value));
    }
};

} // namespace

TEST_F(Windows, MessagesGoFromTheDerivedClassDownToTheProcedure) {
    RegisterClass({0, oldProcedure, nullptr, nullptr, "OldProcedure"});
    HWND window = CreateWindowEx(0, "OldProcedure", "", 0, 0, 0, 10, 10, nullptr, 0, nullptr);
    Derived object;
    ASSERT_TRUE(object.Attach(window));
    // The temporary object is refused. Its end must also leave the window and the first object
    // connected, because the cases below still use both.
    EXPECT_FALSE(Derived().Attach(window)) << "a window has one object";
    struct Case {
        Derived::Way way;
        LRESULT answer;
        const char* heard;
    };
    // All cases send 10. Answer stops at 7, PassOn reaches Base with 10 + 1 = 11, AskBase
    // multiplies that by 100, and AskProcedure gets 3 without Base.
    for (const Case& each : {Case{Derived::Way::Answer, 7, "derived"}, Case{Derived::Way::PassOn, 11, "derived base"},
                             Case{Derived::Way::AskBase, 1100, "derived base"},
                             Case{Derived::Way::AskProcedure, 3, "derived procedure"}}) {
        object.way = each.way;
        EXPECT_EQ(SendMessage(window, WM_USER, 10), each.answer) << each.heard;
        EXPECT_EQ(takeHeard(), each.heard);
    }
    // Derived has no entry for this text message, so it is found in the map of Base, whose empty
    // answer then lets the procedure store the text.
    SetWindowText(window, "new");
    EXPECT_EQ(takeHeard(), "base-text procedure");
    EXPECT_EQ(GetWindowText(window), "new");

    // Detach() returns the window and takes the object out of the way of its messages. The window
    // lives on, so the test destroys it itself.
    EXPECT_EQ(object.Detach(), window);
    EXPECT_EQ(SendMessage(window, WM_USER), 3);
    EXPECT_EQ(takeHeard(), "procedure");
    DestroyWindow(window);
}

TEST_F(Windows, HandlersGetWhatTheMessageMeans) {
    Arguments window;
    window.Create({.cx = 100, .cy = 100});
    // Drops whatever the handlers said while the window was created.
    takeHeard();
    struct Case {
        UINT message;
        WPARAM wParam;
        LPARAM lParam;
        const char* heard;
        // Handlers that return nothing give 0, so only the cases with a result name one.
        LRESULT answer = 0;
    };
    // Halves of a parameter are 16 bits wide and read with their sign: 40000 becomes 40000 - 65536
    // = -25536, and -120 in the upper half of wParam stays -120. The cursor message carries the
    // hit code in the lower half, and HTNOWHERE is 0.
    for (const Case& each : {Case{WM_MOUSEMOVE, MK_SHIFT, MAKELPARAM(-3, 40000), "4 -3 -25536"},
                             Case{WM_MOUSEWHEEL, MAKEWPARAM(MK_CONTROL, -120), 0, "8 -120"},
                             Case{WM_VSCROLL, MAKEWPARAM(SB_THUMBTRACK, -5), 0, "5 -5"},
                             Case{WM_SETCURSOR, 0, MAKELPARAM(HTNOWHERE, WM_MOUSEMOVE), "0", 1},
                             Case{WM_CTLCOLOREDIT, 0, 0, "307", LRESULT(GetStockBrush(StockBrush::Gray))},
                             Case{RegisterWindowMessage("arguments"), 1, 2, "1 2"}}) {
        EXPECT_EQ(SendMessage(window, each.message, each.wParam, each.lParam), each.answer);
        EXPECT_EQ(takeHeard(), each.heard);
    }
}

// ---- reflection -------------------------------------------------------------------------------------------------

namespace {

// A control that handles its own notifications before the parent does. The switch passOn decides
// for all handlers whether the parent hears them as well.
struct Reflecting : CWnd {
    bool passOn = false;
    Answer answer(const char* what) {
        hear(what);
        // Answer(1) ends the message with 1, and an empty answer lets it go on to the parent's
        // handler.
        return passOn ? Answer() : Answer(1);
    }
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{
            CWnd::GetMessageMap(),
            reflectedNotice(EN_CHANGE, &Reflecting::OnChange),
            reflectedNotify(UDN_DELTAPOS, &Reflecting::OnNotifySelf),
            reflected<WM_CTLCOLOR>(&Reflecting::OnColor),
            reflected<WM_HSCROLL>(&Reflecting::OnScroll),
            reflected<WM_DRAWITEM>(&Reflecting::OnDraw),
            reflected<WM_MEASUREITEM>(&Reflecting::OnMeasure),
        };
        return map;
    }
    Answer OnChange() { return answer("own-notice"); }
    // The value 5 comes from the record that the test sends, so this also proves that the right
    // record arrives with its type.
    Answer OnNotifySelf(NMUPDOWN& notice) { return answer(notice.iDelta == 5 ? "own-notify" : "wrong record"); }
    Answer OnColor() { return answer("own-color"); }
    Answer OnScroll() { return answer("own-scroll"); }
    Answer OnDraw() { return answer("own-draw"); }
    Answer OnMeasure() { return answer("own-measure"); }
};

// Has an ordinary handler for each message that Reflecting takes first. The entries for notice and
// notify apply only to the control with the number 5.
struct Parent : Ground {
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{
            Ground::GetMessageMap(),
            notice(EN_CHANGE, 5, &Parent::OnChange),
            notify(UDN_DELTAPOS, 5, &Parent::OnDelta),
            on<WM_CTLCOLORSTATIC>(&Parent::OnColor),
            on<WM_HSCROLL>(&Parent::OnScroll),
            on<WM_DRAWITEM>(&Parent::OnDraw),
            on<WM_MEASUREITEM>(&Parent::OnMeasure),
        };
        return map;
    }
    void OnChange() { hear("notice"); }
    void OnDelta(NMHDR&) { hear("notify"); }
    HBRUSH OnColor() {
        hear("color");
        return nullptr;
    }
    void OnScroll() { hear("scroll"); }
    void OnDraw() { hear("draw"); }
    void OnMeasure() { hear("measure"); }
};

} // namespace

TEST_F(Windows, ControlsHearFirstWhatTheySayToTheirParent) {
    Parent parent;
    Reflecting control;
    control.Create(parent, 5);
    // The first 5 is the control's number and the last one iDelta, which OnNotifySelf checks.
    NMUPDOWN delta{{control, 5, UDN_DELTAPOS}, 0, 5};
    DRAWITEMSTRUCT draw;
    draw.hwndItem = control;
    // This record has no window handle, so the control can be found only by its number, 5. The
    // record for drawing names it through hwndItem.
    MEASUREITEMSTRUCT measure{ODT_BUTTON, 5};
    struct Case {
        UINT message;
        WPARAM wParam;
        LPARAM lParam;
        const char* name;
    };
    for (const Case& each :
         {Case{WM_COMMAND, MAKEWPARAM(5, EN_CHANGE), LPARAM(HWND(control)), "notice"},
          Case{WM_NOTIFY, 5, LPARAM(&delta), "notify"}, Case{WM_CTLCOLORSTATIC, 0, LPARAM(HWND(control)), "color"},
          Case{WM_HSCROLL, 0, LPARAM(HWND(control)), "scroll"}, Case{WM_DRAWITEM, 5, LPARAM(&draw), "draw"},
          Case{WM_MEASUREITEM, 5, LPARAM(&measure), "measure"}}) {
        // Each message is sent twice. First the control answers with 1 and the parent's handler
        // must stay silent; then the control passes it on, and the parent must be heard after it.
        control.passOn = false;
        takeHeard();
        EXPECT_EQ(SendMessage(parent, each.message, each.wParam, each.lParam), 1);
        EXPECT_EQ(takeHeard(), std::string("own-") + each.name);
        control.passOn = true;
        SendMessage(parent, each.message, each.wParam, each.lParam);
        EXPECT_EQ(takeHeard(), std::string("own-") + each.name + " " + each.name);
    }
}

// ---- the end ----------------------------------------------------------------------------------------------------

namespace {

// Reports its own destruction, so the tests can see whether the object ends before or after the
// handler that caused it.
struct Mortal : CWnd {
    ~Mortal() override { hear("gone"); }
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{CWnd::GetMessageMap(), on<WM_USER>(&Mortal::OnUser),
                                    on<WM_DESTROY>(&Mortal::OnDestroy), command(1, &Mortal::OnClose),
                                    reflectedNotice(BN_SETFOCUS, &Mortal::OnFocus)};
        return map;
    }
    Answer OnUser(WPARAM way) {
        if (way == 0) {
            // WM_DESTROY is handled inside this call, so "destroy" is heard first. The next line
            // uses the object again and needs it to be alive still.
            DestroyWindow(*this);
            hear("still-here");
        } else {
            // From here on no member may be used. The return below touches none.
            delete this;
        }
        return {};
    }
    void OnDestroy() { hear("destroy"); }
    // Reaches the same code through a command, without a window message being handled around it.
    void OnClose() { OnUser(0); }
    Answer OnFocus() {
        // The control's window goes with its parent, while both are still in the middle of
        // handling this notification.
        DestroyWindow(GetParent(*this));
        return {};
    }
};

} // namespace

TEST_F(Windows, ObjectsMayEndInTheirOwnHandlers) {
    auto own = std::make_unique<Mortal>();
    own->Create({.cx = 10, .cy = 10});
    // The handle must be read before the move, which leaves `own` empty.
    HWND window = *own;
    CWnd::LiveWithWindow(std::move(own));
    SendMessage(window, WM_USER, 0);
    // The object now belongs to its window, but "gone" comes last: it is deleted only after the
    // handler has returned.
    EXPECT_EQ(takeHeard(), "destroy still-here gone");

    own = std::make_unique<Mortal>();
    own->Create({.cx = 10, .cy = 10});
    // The pointer stays usable after the move because the object itself stays in place. After
    // RouteCommand() it must not be used any more, since the object is deleted by then.
    Mortal* pane = own.get();
    CWnd::LiveWithWindow(std::move(own));
    pane->RouteCommand({1}); // not while handling a message of its own
    EXPECT_EQ(takeHeard(), "destroy still-here gone");

    auto* deleted = new Mortal;
    deleted->Create({.cx = 10, .cy = 10});
    window = *deleted;
    SendMessage(window, WM_USER, 1);
    // No "destroy" is heard: the window is destroyed as part of the object's end, when the
    // handlers of Mortal can no longer be called.
    EXPECT_EQ(takeHeard(), "gone");
    EXPECT_FALSE(IsWindow(window));

    // The parent's window is destroyed while it handles the control's notification.
    Parent parent;
    Mortal control;
    control.Create(parent, 5);
    SendMessage(parent, WM_COMMAND, MAKEWPARAM(5, BN_SETFOCUS), LPARAM(HWND(control)));
    // Here "gone" is missing because the control is a local variable and ends with the test. Both
    // objects must have forgotten their windows, as the next lines check.
    EXPECT_EQ(takeHeard(), "destroy");
    EXPECT_EQ(HWND(parent), nullptr);
    EXPECT_EQ(HWND(control), nullptr);
}

TEST_F(Windows, AttachedControlsOutliveTheirObject) {
    Ground ground;
    HWND edit = CreateWindowEx(0, "Edit", "text", WS_CHILD, 0, 0, 50, 20, ground, 1, nullptr);
    {
        // The object only borrows the window. Its end at the closing brace must leave the edit
        // control and its text alone.
        CEdit object;
        object.Attach(edit);
        object.SetSel(1, 3);
        EXPECT_EQ(object.GetSel(), (CEdit::Selection{1, 3}));
    }
    EXPECT_TRUE(IsWindow(edit));
    EXPECT_EQ(GetWindowText(edit), "text");
    // A procedure that was installed later keeps getting the messages, also after another object was attached.
    static WNDPROC below;
    {
        Derived object;
        object.Attach(edit);
        // Keeps the procedure that Attach() left in place, so that the new one can call it. It is
        // static because a lambda with captures can't be converted to a WNDPROC.
        below = reinterpret_cast<WNDPROC>(GetWindowLong(edit, GWL_WNDPROC));
        SetWindowLong(edit, GWL_WNDPROC, intptr_t(WNDPROC([](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
                          if (message == WM_USER) hear("above");
                          return CallWindowProc(below, window, message, wParam, lParam);
                      })));
        SendMessage(edit, WM_USER);
        EXPECT_EQ(takeHeard(), "above derived");
    }
    // The object has ended, but the later procedure is still installed and still calls `below`,
    // which must therefore keep working without an object.
    SendMessage(edit, WM_USER);
    EXPECT_EQ(takeHeard(), "above");
    EXPECT_EQ(GetWindowText(edit), "text");
    Derived next;
    // Attaching again must neither remove the later procedure nor put the object above it, so the
    // order is the same as with the first object.
    EXPECT_TRUE(next.Attach(edit));
    SendMessage(edit, WM_USER);
    EXPECT_EQ(takeHeard(), "above derived");

    CEdit created;
    created.Create(ground, 2, {0, 0, 50, 20}, WS_CHILD, "own");
    EXPECT_EQ(GetClassName(created), "Edit");
    HWND window = created;
    // Destroying the parent destroys its children too, and an object whose window goes this way
    // must drop its handle.
    DestroyWindow(ground);
    EXPECT_FALSE(IsWindow(window));
    EXPECT_EQ(HWND(created), nullptr);
}

// ---- failures ---------------------------------------------------------------------------------------------------

namespace {

// Throws from three places that the window code calls: creation, painting and an ordinary message.
// In each case the exception has to end there and be shown to the user.
struct Failing : CWnd {
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{CWnd::GetMessageMap(), on<WM_CREATE>(&Failing::OnCreate),
                                    on<WM_PAINT>(&Failing::OnPaint), on<WM_USER>(&Failing::OnUser)};
        return map;
    }
    void OnCreate() {
        if (failAtBirth) throw std::runtime_error("no window today");
    }
    void OnPaint() {
        hear("paint");
        throw std::runtime_error("no picture");
    }
    void OnUser() {
        // Nothing here ends the wait cursor, as the exception leaves the handler first. The test
        // expects the count to be back at 0 nevertheless.
        BeginWaitCursor();
        throw std::runtime_error("no answer");
    }
    bool failAtBirth = false;
};

} // namespace

TEST_F(Windows, FailuresAreToldOnceAndGoNoFurther) {
    MemoryHost& desktop = memoryHost();
    // Must be called before the failing action. The message box waits in a loop of its own, and
    // only a step queued earlier can run there, check the text and close the box.
    auto closeMessage = [&](const char* expected) {
        // The text pointer is copied, because the step runs after this function has returned.
        desktop.later([&desktop, expected] {
            std::string texts;
            EnumChildWindows(GetActiveWindow(), [&](HWND child) {
                texts += GetWindowText(child) + "|";
                return true;
            });
            EXPECT_NE(texts.find(expected), std::string::npos) << texts;
            desktop.press(VK_RETURN);
        });
    };
    Failing unborn;
    unborn.failAtBirth = true;
    closeMessage("no window today");
    // An exception in WM_CREATE makes the creation fail instead of reaching the caller.
    EXPECT_FALSE(unborn.Create({.cx = 10, .cy = 10}));

    closeMessage("no picture");
    Failing window;
    window.Create({.cx = 100, .cy = 100, .style = WS_VISIBLE});
    // "paint" must be heard only once: a failed painting isn't tried again and again, which would
    // open one box after another.
    desktop.pump();
    EXPECT_EQ(takeHeard(), "paint");

    closeMessage("no answer");
    EXPECT_EQ(SendMessage(window, WM_USER), 0);
    EXPECT_EQ(waitCursors(), 0);
    // Nothing pumps messages after SendMessage, so without a box the last step would still be in
    // the queue.
    EXPECT_FALSE(desktop.stepsLeft());
}
