// Tests of functions for dialogs and their owners.
#include <gmock/gmock.h>

#include "interface/modal_state.h"
#include "interface/own_messages.h"
#include "photo_browser/base/anchor_layout.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "platform/windows/test_window.h"

TEST(AnchorLayout, ControlsKeepToTheirEdges) {
    const TestWindow parent("parent", {0, 0, 300, 200});
    const TestWindow stretched("stretched", {10, 10, 290, 30}, {.style = WS_CHILD | WS_VISIBLE, .parent = parent});
    const TestWindow corner("corner", {200, 170, 290, 190}, {.style = WS_CHILD | WS_VISIBLE, .parent = parent});
    const TestWindow middle("middle", {100, 50, 200, 80}, {.style = WS_CHILD | WS_VISIBLE, .parent = parent});
    using enum CAnchorLayout::Anchor;
    CAnchorLayout layout;
    // The anchors stand for left, top, right and bottom. Here only the right edge follows the
    // parent, so the control grows, while the next one moves with all its edges and keeps its
    // size.
    EXPECT_TRUE(layout.AddControl(stretched, Near, Near, Far, Near));
    EXPECT_TRUE(layout.AddControl(corner, Far, Far, Far, Far));
    EXPECT_TRUE(layout.AddControl(middle, Half, Near, Half, Near, CAnchorLayout::Invalidate));
    EXPECT_FALSE(layout.AddControl(nullptr, Near, Near, Near, Near));

    // The controls had to be added before this, since they move by the growth from then on: 101
    // pixels in width and 60 in height.
    MoveWindow(parent, 0, 0, 401, 260, true);
    layout.Reposition(parent);
    // Returns screen coordinates. They equal those within the parent because its corner lies at
    // the origin of the screen.
    const auto place = [&](HWND control) {
        RECT rect;
        GetWindowRect(control, &rect);
        return rect;
    };
    // The right edge moves from 290 to 290 + 101 = 391, the left one stays.
    EXPECT_EQ(place(stretched), (RECT{10, 10, 391, 30}));
    EXPECT_EQ(place(corner), (RECT{301, 230, 391, 250}));
    EXPECT_EQ(place(middle), (RECT{151, 50, 251, 80})); // half of 101 pixels, rounded up
    EXPECT_TRUE(layout.RemoveControl(corner));
    // The first call has already removed it, so there is nothing left to find.
    EXPECT_FALSE(layout.RemoveControl(corner));
}

TEST(Messages, LongNamesKeepTheirEnds) {
    const TestWindow dialog("dialog", {0, 0, 400, 200});
    constexpr int control = 7, twoLines = 36;
    CreateWindowEx(0, "Static", "", WS_CHILD | WS_VISIBLE, 0, 0, 300, twoLines, dialog, control, nullptr);
    // Sets the pattern anew for each name, since CompleteText replaces the text of the control.
    const auto shown = [&](const std::string& name) {
        SetDlgItemText(dialog, control, "There already is a file named %s.");
        CompleteText(dialog, control, name);
        return GetDlgItemText(dialog, control);
    };
    EXPECT_EQ(shown("a.jpg"), "There already is a file named a.jpg.");
    // The name is far too long for two lines of 300 pixels. The middle of the path has to give
    // way, so that both the start of the sentence and the file name with its ending remain.
    const std::string text = shown("/home/" + std::string(200, 'x') + "/Gr\u00fc\u00dfe 17.jpg");
    EXPECT_THAT(text, testing::StartsWith("There already is a file named /home/x"));
    EXPECT_THAT(text, testing::EndsWith("x/Gr\u00fc\u00dfe 17.jpg."));
    EXPECT_LT(text.size(), 150u);
}

TEST(WindowPlacement, AStoredOneAlwaysShowsTheWindow) {
    const TestWindow window("window", {0, 0, 300, 200});
    // 0 hides a window, 2 and 6 minimize it, and 77 is no show command at all.
    for (const int state : {0, 2, 6, 77}) {
        SettingsWriteInt("Test\\Main", "Show state", state);
        // Without this the window would still be visible from the round before, and the check
        // would prove nothing.
        ShowWindow(window, SW_HIDE);
        RestoreWindowPlacement("Test", "Main", window);
        EXPECT_TRUE(IsWindowVisible(window) && !IsIconic(window)) << state;
    }
    SettingsWriteInt("Test\\Main", "Show state", SW_SHOWNORMAL);
    for (const char* edge : {"Left", "Right"})
        // On a screen that isn't connected any more.
        SettingsWriteInt("Test\\Main", std::string("Normal Position ") + edge, 9000);
    RestoreWindowPlacement("Test", "Main", window);
    // Equal left and right edges make an empty rectangle, which is replaced by the usual one, a
    // tenth of the screen from the left.
    EXPECT_LT(GetWindowRect(window).left, GetWorkArea().right);
}

TEST(ModalState, TheOutermostWindowCountsAndTheFocusReturns) {
    // Declared before the windows, whose answers refer to them, so that they are destroyed after
    // these.
    ModalState outer, inner;
    const auto answerWith = [](ModalState& state) {
        return [&state](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
            // The sender passes the address of its pointer in wParam. An empty result means that
            // the message isn't answered here.
            if (message != MSG_QUERY_MODAL_STATE) return {};
            *reinterpret_cast<ModalState**>(wParam) = &state;
            return LRESULT(wParam);
        };
    };
    const TestWindow frame("frame", {0, 0, 300, 200}, {.answer = answerWith(outer)});
    const TestWindow pane("pane", {0, 0, 100, 100},
                          {.style = WS_CHILD | WS_VISIBLE, .parent = frame, .answer = answerWith(inner)});
    const TestWindow field("field", {0, 0, 50, 20}, {.style = WS_CHILD | WS_VISIBLE, .parent = pane});
    SetFocus(field);
    {
        // The scope is opened for the pane, but the frame around it must be the one that counts,
        // so the depth of the inner state stays 0.
        const ModalScope scope(pane);
        EXPECT_TRUE(HasModalState(field));
        EXPECT_EQ(inner.depth, 0);
        // Moves the focus away, so that the end of the scope has to bring it back to the field.
        SetFocus(frame);
    }
    EXPECT_FALSE(HasModalState(field));
    EXPECT_EQ(GetFocus(), HWND(field));
    {
        const ModalScope scope(pane);
        SetFocus(frame); // the handler of a button may keep the focus where it has put it
        // A pending focus tells the scope to leave the focus alone. The scope uses it up, so the
        // count is 0 again afterwards.
        ++outer.pendingFocus;
    }
    EXPECT_EQ(GetFocus(), HWND(frame));
    EXPECT_EQ(outer.pendingFocus, 0);
    {
        const ModalScope scope(pane);
        // The scope outlives its own window here and must still release the frame when it ends.
        DestroyWindow(pane);
        EXPECT_TRUE(HasModalState(frame));
    }
    EXPECT_FALSE(HasModalState(frame)) << "the frame could never be closed again";
}
