// Tests for mouse and keyboard input in a view, as the tools of its document receive it.
#include "common/drawing/views.h"
#include "drawing/plugins/tool_input.h"

#include "drawing/document/test_document.h"
#include "platform/windows/host.h"
#include "platform/windows/test_window.h"

namespace {
class NotingTool final : public Component<IVnxTool> {
public:
    HRESULT OnEvent(IVnxTool*, uint32_t code, void* data) override {
        using namespace ToolEvent;
        if (code == attach) return S_OK;
        const auto add = [&](auto... parts) { ((notes += parts + std::string(" ")), ...); };
        auto number = [](auto value) { return std::to_string(value); };
        if (code <= mouseMove || (code >= leftDoubleClick && code <= middleDoubleClick)) {
            const POINT at = static_cast<PointerEvent*>(data)->at;
            add(number(code) + "@" + number(at.x) + "," + number(at.y));
        } else if (code == ToolEvent::wheel) {
            add("wheel" + number(static_cast<WheelEvent*>(data)->delta));
        } else if (code >= modifierDown && code <= deadCharacter) {
            add(number(code) + ":" + number(static_cast<ValueEvent*>(data)->value));
        } else if (code == ToolEvent::timer) {
            add("timer" + number(static_cast<TimerEvent*>(data)->timer));
        } else if (code == inputLanguageChanged) {
            add(number(code));
        }
        return code == mouseMove ? S_OK : S_FALSE;
    }
    std::string take() { return std::exchange(notes, {}); }

private:
    std::string notes;
};

class ToolInputTest : public DocumentTest {
protected:
    void SetUp() override {
        memoryHost();
        DocumentTest::SetUp();
        test.emplace();
        host = Holder<IVnxToolHost>::query(test->document.get());
        host->StartTool(tool.get(), {}, nullptr, {}, nullptr);
        window.emplace(
            "view", RECT{0, 0, 200, 100},
            TestWindowOptions{.style = WS_VISIBLE | WS_POPUP,
                              .answer = [this](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
                                  const MSG heard{window->handle, message, wParam, lParam};
                                  if (!view || view->ProcessMessage(&heard) != S_OK) return {};
                                  return 0;
                              }});
        Holder<IVnxDocumentViews>::query(test->document.get())->CreateView(view.out(), *window, 0);
        test->document->Activate();
        SetFocus(*window);
        memoryHost().pump();
        tool->take();
    }
    void TearDown() override {
        view.reset();
        window.reset();
        host.reset();
        test->document->Deactivate();
        test.reset();
        DocumentTest::TearDown();
    }

    const Holder<NotingTool> tool = Holder<NotingTool>::take(new NotingTool);
    std::optional<TestDocument> test;
    std::optional<TestWindow> window;
    Holder<IVnxToolHost> host;
    Holder<IVnxView> view;
};

TEST_F(ToolInputTest, TellsOfMouseAndKeys) {
    MemoryHost& desktop = memoryHost();
    desktop.moveTo(*window, {10, 20});
    desktop.buttonDown();
    uint32_t held = 0;
    host->GetInputState(&held);
    EXPECT_EQ(held, uint32_t(leftButton));
    desktop.buttonUp();
    EXPECT_EQ(tool->take(), "7@10,20 1@10,20 4@10,20 ");
    desktop.doubleClick(*window, {30, 20}, 2);
    EXPECT_EQ(tool->take(), "7@30,20 2@30,20 5@30,20 31@30,20 5@30,20 ");
    desktop.wheel(*window, {30, 20}, 120);
    EXPECT_EQ(tool->take(), "7@30,20 wheel120 ");

    // Of several waiting movements only the last one is sent.
    for (int x = 40; x < 45; ++x)
        PostMessage(*window, WM_MOUSEMOVE, 0, LPARAM(50 << 16 | x));
    EXPECT_TRUE(IsMouseInputPending());
    desktop.pump();
    EXPECT_FALSE(IsMouseInputPending());
    EXPECT_EQ(tool->take(), "7@44,50 ");

    desktop.press(VK_DELETE);
    desktop.press(VK_F12);
    EXPECT_EQ(tool->take(), "23:10 23:26 ");
    desktop.type("aé");
    EXPECT_EQ(tool->take(), "24:97 24:233 ");
    hostClient().inputLanguageChanged();
    EXPECT_EQ(tool->take(), "415 ");
}

TEST_F(ToolInputTest, KeepsModifierKeysRightWhateverHasTheKeyboard) {
    MemoryHost& desktop = memoryHost();
    desktop.holdKey(VK_SHIFT);
    EXPECT_EQ(tool->take(), "21:1 ");
    EXPECT_EQ(heldModifiers(), uint32_t(shiftKey));
    desktop.releaseKey(VK_SHIFT);
    EXPECT_EQ(tool->take(), "22:1 ");

    // Another program gets the focus and receives the key's release.
    desktop.holdKey(VK_SHIFT);
    desktop.activateOther();
    EXPECT_EQ(tool->take(), "21:1 22:1 ");
    desktop.activateOther(false);
    desktop.releaseKey(VK_SHIFT);
    tool->take();

    // A click updates the modifier keys that are really pressed.
    PostMessage(*window, WM_KEYDOWN, VK_CONTROL, 1 << 24);
    desktop.pump();
    EXPECT_EQ(tool->take(), "21:32 ");
    desktop.click(*window, {5, 5});
    EXPECT_EQ(tool->take(), "22:32 7@5,5 1@5,5 4@5,5 ");

    // Another document becomes active.
    desktop.holdKey(VK_CONTROL);
    TestDocument other;
    other.document->Activate();
    EXPECT_EQ(tool->take(), "21:2 22:2 ");
    desktop.releaseKey(VK_CONTROL);
    EXPECT_EQ(tool->take(), "");
    other.document->Deactivate();
}
} // namespace
