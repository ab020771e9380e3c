/*
 * Plays drags on an in-memory desktop and compares the calls that arrive with a shared log. SetUp
 * creates a window with two halves and registers targets for the window and its left half, but not
 * for the right one. Each target writes its calls to the log and reduces the offered effect to
 * what it accepts. Drags from outside are sent step by step or as one drop. Own drags run inside
 * DoDragDrop, where the source's callback plays the user's next action, so the pointer must be
 * placed and the button pressed before that call.
 */
#include "platform/objects/drag_drop.h"

#include <gmock/gmock.h>

#include "platform/base/memory_block.h"
#include "platform/desktop/memory_host.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/component.h"
#include "platform/objects/exchange_formats.h"
#include "platform/objects/stored_data.h"

using testing::ElementsAre;

namespace {

// Targets and the callbacks of sources both append here, so the order of entries is the order of
// events. Clear it before each phase that compares it.
std::vector<std::string> log;

struct Target : Component<IDropTarget> {
    const std::string name;
    const DWORD answer;
    Target(std::string name, DWORD answer)
        : name(std::move(name))
        , answer(answer) {}
    // The effect arrives as what is allowed and leaves as the choice: 3 (copy and move) & 1 (copy)
    // gives 1, and 2 (move) & 1 gives 0, which refuses the drop.
    HRESULT tell(const char* what, DWORD* effect) {
        log.push_back(name + " " + what);
        *effect &= answer;
        return S_OK;
    }
    HRESULT DragEnter(IDataObject* data, DWORD, POINT, DWORD* effect) override {
        const FORMATETC files = formatFor(CF_HDROP);
        return tell(data->QueryGetData(&files) == S_OK ? "enter with files" : "enter", effect);
    }
    HRESULT DragOver(DWORD, POINT, DWORD* effect) override { return tell("over", effect); }
    HRESULT DragLeave() override {
        log.push_back(name + " leave");
        return S_OK;
    }
    HRESULT Drop(IDataObject* data, DWORD, POINT, DWORD* effect) override {
        STGMEDIUM medium;
        // This entry precedes "drop" in the log and shows that a private format can still be read
        // at that moment.
        const FORMATETC own = formatFor(RegisterClipboardFormat("own drag"));
        if (data->GetData(&own, &medium) == S_OK) log.push_back("own drag");
        ReleaseStgMedium(&medium);
        return tell("drop", effect);
    }
};

// The list of types is enough for "enter with files". No test here reads the files, so the data
// can stay empty.
struct Files : HostData {
    std::vector<std::string> formats() const override { return {"text/uri-list"}; }
    std::vector<uint8_t> data(const std::string&) const override { return {}; }
};

struct DragDropTest : testing::Test {
    MemoryHost& desktop = memoryHost();
    HWND top = nullptr, left = nullptr, right = nullptr;
    void SetUp() override {
        WNDCLASS description;
        description.lpfnWndProc = DefWindowProc;
        description.lpszClassName = "drop test";
        RegisterClass(description);
        // On the screen, the left half covers x from 100 to 199 and the right half from 200 to
        // 299, both with y from 100 to 199. The x values in the tests depend on this.
        top = CreateWindowEx(0, "drop test", "", WS_POPUP | WS_VISIBLE, 100, 100, 200, 100, nullptr, 0, nullptr);
        left = CreateWindowEx(0, "drop test", "", WS_CHILD | WS_VISIBLE, 0, 0, 100, 100, top, 0, nullptr);
        right = CreateWindowEx(0, "drop test", "", WS_CHILD | WS_VISIBLE, 100, 0, 100, 100, top, 0, nullptr);
        add(top, "top", DROPEFFECT_COPY);
        add(left, "left", DROPEFFECT_MOVE | DROPEFFECT_COPY);
        desktop.pump(); // windows are displayed when they were painted for the first time
        log.clear();
    }
    void TearDown() override {
        RevokeDragDrop(top);
        RevokeDragDrop(left);
        DestroyWindow(top);
    }
    static void add(HWND window, const char* name, DWORD answer) {
        // The holder ends with this function. From then on, the registration's reference keeps the
        // target alive until TearDown revokes it.
        auto target = Holder<IDropTarget>::take(new Target(name, answer));
        EXPECT_EQ(S_OK, RegisterDragDrop(window, target.get()));
        EXPECT_EQ(DRAGDROP_E_ALREADYREGISTERED, RegisterDragDrop(window, target.get()));
    }
};

TEST_F(DragDropTest, passesFromTargetToTarget) {
    const auto files = std::make_shared<Files>();
    HostClient& windows = hostClient();
    const uint64_t surface = surfaceOf(top);
    auto send = [&](HostDrag::Step step, LONG x) {
        return windows.drag(surface, {step, {x, 150}, DropCopy | DropMove, 0, files});
    };
    // The left target accepts both effects, so nothing is removed.
    EXPECT_EQ(unsigned(DropCopy | DropMove), send(HostDrag::Enter, 150));
    send(HostDrag::Over, 160);
    // One Over step that crosses into another target becomes DragLeave for the old one and
    // DragEnter for the new one. That is why the log has no "top over", and the effect returned is
    // the one from DragEnter.
    EXPECT_EQ(unsigned(DropCopy), send(HostDrag::Over, 250)); // the right window has no target, but its parent has one
    send(HostDrag::Leave, 250);
    EXPECT_THAT(log,
                ElementsAre("left enter with files", "left over", "left leave", "top enter with files", "top leave"));

    log.clear();
    // A single drop() produces the enter, over and drop calls.
    EXPECT_EQ(unsigned(DropCopy), desktop.drop(right, {10, 10}, files, DropCopy));
    EXPECT_THAT(log, ElementsAre("top enter with files", "top over", "top drop"));

    log.clear();
    // Move & copy leaves no effect, so the target gets DragLeave instead of Drop.
    EXPECT_EQ(0u, desktop.drop(right, {10, 10}, files, DropMove)); // the target accepts copies only
    EXPECT_THAT(log, ElementsAre("top enter with files", "top over", "top leave"));
    EnableWindow(top, false);
    EXPECT_EQ(0u, desktop.drop(left, {10, 10}, files, DropCopy)); // the window is disabled by a modal dialog
    EnableWindow(top, true);
}

// The callback runs in the middle of DoDragDrop, which lets a test act while the drag is going on.
struct Source : Component<IDropSource> {
    std::function<HRESULT()> step;
    HRESULT QueryContinueDrag(bool, DWORD) override { return step(); }
    HRESULT GiveFeedback(DWORD) override { return DRAGDROP_S_USEDEFAULTCURSORS; }
};

TEST_F(DragDropTest, ownDragsKeepTheirPrivateFormatsAndTellWhatWasDone) {
    auto data = Holder<StoredData>::take(new StoredData);
    const FORMATETC own = formatFor(RegisterClipboardFormat("own drag"));
    STGMEDIUM medium;
    medium.tymed = TYMED_HGLOBAL;
    medium.hGlobal = GlobalAlloc(GMEM_MOVEABLE, 4);
    // With true, the data object takes over the memory block, so the test doesn't free it.
    data->SetData(&own, &medium, true);
    auto source = Holder<Source>::take(new Source);
    SetActiveWindow(top);
    desktop.moveTo(left, {10, 10});
    desktop.buttonDown();
    // Captured on purpose: the callback checks that DoDragDrop has released the mouse before it
    // asks the source.
    SetCapture(left);

    source->step = [&] {
        EXPECT_EQ(nullptr, GetCapture());
        desktop.drop(left, {10, 10}, desktop.dragged, DropMove | DropCopy);
        return DRAGDROP_S_DROP;
    };
    DWORD effect = 0;
    // The source allows move and link, the desktop move and copy, the target move and copy. Move
    // is the only effect in all three.
    EXPECT_EQ(DRAGDROP_S_DROP, DoDragDrop(data.get(), source.get(), DROPEFFECT_MOVE | DROPEFFECT_LINK, &effect));
    EXPECT_EQ(DWORD(DROPEFFECT_MOVE), effect);
    EXPECT_THAT(log, ElementsAre("left enter", "left over", "own drag", "left drop"));

    source->step = [&] {
        log.push_back("asked");
        return DRAGDROP_S_CANCEL;
    };
    EXPECT_EQ(DRAGDROP_S_CANCEL, DoDragDrop(data.get(), source.get(), DROPEFFECT_COPY, &effect));
    EXPECT_EQ(0u, effect);

    log.clear();
    // Without a pressed button the drag is cancelled before the source is asked, so "asked" must
    // not appear in the log.
    desktop.buttonUp(); // as after a quick drag while the program was busy
    EXPECT_EQ(DRAGDROP_S_CANCEL, DoDragDrop(data.get(), source.get(), DROPEFFECT_COPY, &effect));
    EXPECT_THAT(log, ElementsAre()) << "nothing hangs on the pointer until the next click";
}

// Otherwise a context menu would open at the end of a drag with the right button.
TEST_F(DragDropTest, theButtonThatEndsADragIsNoClick) {
    const auto data = Holder<StoredData>::take(new StoredData);
    const auto source = Holder<Source>::take(new Source);
    int releases = 0;
    // Counts messages only when they are removed from the queue, as one that is merely peeked at
    // would be seen again later.
    const HHOOK hook = SetGetMessageHook(
        [&](const MSG& event, bool removed) { releases += removed && event.message == WM_RBUTTONUP; });
    desktop.moveTo(left, {10, 10});
    const std::function<HRESULT()> cancel = [] { return DRAGDROP_S_CANCEL; };
    const std::function<HRESULT()> dropBeforeTheRelease = [&] {
        desktop.drop(left, {10, 10}, desktop.dragged, DropCopy);
        desktop.buttonUp(2);
        return DRAGDROP_S_DROP;
    };
    // The empty function stands for no drag at all. It proves that the hook does count a plain
    // click: the total stays 0 through both drags, then becomes 1.
    for (const auto& step : {cancel, dropBeforeTheRelease, {}}) {
        desktop.buttonDown(2);
        source->step = step;
        DWORD effect = 0;
        if (step) DoDragDrop(data.get(), source.get(), DROPEFFECT_COPY, &effect);
        desktop.buttonUp(2);
        EXPECT_EQ(releases, step ? 0 : 1);
    }
    UnhookWindowsHook(hook);
}

} // namespace
