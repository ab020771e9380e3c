// Tests for tools in a document: which events they receive, and adding and removing tools during an event.
#include <functional>

#include "common/drawing/views.h"
#include "drawing/document/test_document.h"
#include "drawing/services/tool_events.h"
#include "platform/windows/test_window.h"

namespace {
// Records the events that it receives, and returns what the test has set.
class NotingTool final : public Component<IVnxTool> {
public:
    // The tool keeps a reference to the string, so the string must outlive it: even the destructor
    // still writes there.
    explicit NotingTool(std::string& notes, char name = 'a')
        : notes(notes)
        , name(name) {}
    // Shows when the last reference goes. For a tool named a, the note is "a! ".
    ~NotingTool() override { notes += std::string(1, name) + "! "; }
    HRESULT OnEvent(IVnxTool*, uint32_t code, void* data) override {
        // Ignores these events, since views paint at any time.
        const bool isPainting = (code >= ToolEvent::viewMoves && code <= ToolEvent::viewIsShown) ||
                                code == ToolEvent::drawMarks || code == ToolEvent::coverPage;
        // Code 14 sent to tool a is noted as "a14 ", so an expected string lists both the
        // receivers and their order.
        if (!isPainting) notes += name + std::to_string(code) + " ";
        // Without an answer, the tool accepts being attached and returns S_FALSE for the rest,
        // which lets the event go on to the next tool.
        return answer ? answer(code, data) : code == ToolEvent::attach ? S_OK : S_FALSE;
    }
    // Runs after the event is noted, so events that it causes itself appear later in the notes.
    std::function<HRESULT(uint32_t code, void* data)> answer;

private:
    std::string& notes;
    const char name;
};

// Gives each test a document with its tool host and views. The tools write into one shared string,
// so the order of events across several tools can be compared.
class ToolHostTest : public OneDocumentTest {
protected:
    void SetUp() override {
        OneDocumentTest::SetUp();
        host = Holder<IVnxToolHost>::query(test->document.get());
        views = Holder<IVnxDocumentViews>::query(test->document.get());
    }
    void TearDown() override {
        // These references into the document are given up before the base class takes down its
        // part.
        host.reset();
        views.reset();
        OneDocumentTest::TearDown();
    }
    // Starts a tool that must be accepted. The caller's reference is a second one beside the
    // host's, so the tool is destroyed only when both are gone.
    Holder<NotingTool> start(char name = 'a', ToolPosition* position = nullptr, bool after = false) {
        auto tool = Holder<NotingTool>::take(new NotingTool(notes, name));
        EXPECT_EQ(host->StartTool(tool.get(), {}, nullptr, {.after = after}, position), S_OK);
        return tool;
    }
    // The null sender matches no tool, so none is left out of the delivery.
    HRESULT send(uint32_t code, void* data = nullptr) { return host->SendEvent(nullptr, code, data); }
    // Empties the notes as it returns them, so each check sees only what came since the previous
    // call.
    std::string heard() { return std::exchange(notes, {}); }

    std::string notes;
    Holder<IVnxToolHost> host;
    Holder<IVnxDocumentViews> views;
    TestWindow window{"view", {0, 0, 200, 100}, {.style = WS_VISIBLE | WS_POPUP}};
};

TEST_F(ToolHostTest, IsAToolToOtherHosts) {
    const auto tool = start();
    heard();
    EXPECT_EQ(Holder<IVnxTool>::query(host.get())->OnEvent(nullptr, ToolEvent::finishWork, nullptr), S_FALSE);
    EXPECT_EQ(heard(), "a14 ");

    // A host created by its class alone belongs to no document: it refuses to start tools, and an
    // event sent to it reaches nobody.
    const auto alone = createObject<IVnxToolHost>(CLSID_VnxToolHost);
    ASSERT_TRUE(alone);
    EXPECT_TRUE(Holder<IVnxTool>::query(alone.get()));
    EXPECT_EQ(alone->StartTool(tool.get(), {}, nullptr, {}, nullptr), E_UNEXPECTED);
    EXPECT_EQ(alone->SendEvent(nullptr, ToolEvent::finishWork, nullptr), S_FALSE);
    EXPECT_EQ(heard(), "");
}

TEST_F(ToolHostTest, TellsToolsWhereTheyAreFromTheFirstToTheLastMoment) {
    const TestWindow otherWindow{"other", {300, 0, 400, 100}, {.style = WS_VISIBLE | WS_POPUP}};
    Holder<IVnxView> one, two;
    views->CreateView(one.out(), window, 0);
    views->CreateView(two.out(), otherWindow, 0);
    // The view is made active before the tool starts, so the tool can learn of it only from the
    // attach event and from what the host repeats during the start.
    ViewEvent active{.view = one.get()};
    EXPECT_EQ(send(ToolEvent::viewActivated, &active), S_FALSE);

    auto tool = Holder<NotingTool>::take(new NotingTool(notes));
    tagEVUSERINITTOOLDATA data{.value = 7};
    tool->answer = [&](uint32_t code, void* record) {
        EXPECT_TRUE(code != ToolEvent::attach || static_cast<AttachEvent*>(record)->view == one.get());
        EXPECT_TRUE(code != ToolEvent::startData || record == &data);
        return S_OK;
    };
    EXPECT_EQ(host->StartTool(tool.get(), {}, &data, {}, nullptr), S_OK);
    // Attach (13) comes first, then the start data (19), one 17 for each of the two open views,
    // and finally 421 for the active view.
    EXPECT_EQ(heard(), "a13 a19 a17 a17 a421 ");
    EXPECT_EQ(host->RemoveToolByPointer(tool.get()), S_OK);
    // Leaving mirrors the start: one 18 for each view, then 33 as the last event.
    EXPECT_EQ(heard(), "a18 a18 a33 ");
    EXPECT_EQ(host->RemoveToolByPointer(tool.get()), E_INVALIDARG);

    tool->answer = [](uint32_t, void*) { return E_FAIL; };
    ToolPosition position = nullptr;
    EXPECT_EQ(host->StartTool(tool.get(), {}, nullptr, {}, &position), E_FAIL);
    EXPECT_EQ(heard(), "a13 ") << "who refuses hears nothing more";
    EXPECT_EQ(host->FindTool(tool.get(), &position), E_INVALIDARG);

    // A tool may keep a reference to its view until the view is closed.
    Holder<IVnxView> held(two);
    tool->answer = [&](uint32_t code, void* record) {
        // Gives up the tool's own reference while the event is still being handled.
        if (code == ToolEvent::viewClosed && static_cast<ViewEvent*>(record)->view == held.get()) held.reset();
        return code == ToolEvent::attach ? S_OK : S_FALSE;
    };
    host->StartTool(tool.get(), {}, nullptr, {}, nullptr);
    heard();
    // The view first gets the destroy message and then loses the test's reference. The tool must
    // hear of the closing only once, not for both.
    const MSG closing{otherWindow.handle, WM_DESTROY};
    two->ProcessMessage(&closing);
    two.reset();
    EXPECT_EQ(heard(), "a16 ") << "once";
    EXPECT_EQ(views->FindViewByWindow(otherWindow, held.out()), S_FALSE);
    host->RemoveToolByPointer(tool.get());

    // Closing the document removes its tools.
    tool->answer = nullptr;
    host->StartTool(tool.get(), {}, nullptr, {}, nullptr);
    // Leaves the host with the last reference, so "a! " below proves that closing the document
    // releases the tool.
    tool.reset();
    heard();
    host.reset();
    views.reset();
    one.reset();
    two.reset();
    test.reset();
    EXPECT_EQ(heard(), "a16 a33 a! ");
}

constexpr CLSID toolClass = {0x7E57, 0x7E57, 0x7E57, {}};
// Global because the class's creation function takes no arguments and can't reach the fixture's
// notes.
std::string createdNotes;
const LibraryClasses classes{{toolClass, []() -> IUnknown* { return new NotingTool(createdNotes); }}};

TEST_F(ToolHostTest, StartsToolsByTheirClass) {
    start('b');
    tagEVUSERINITTOOLDATA data;
    EXPECT_EQ(KmfToolCreate(toolClass, {}, nullptr, nullptr, 0), E_INVALIDARG);
    // A class id that isn't registered gives a failure code, hence the comparison with zero.
    EXPECT_LT(KmfToolCreate({1}, {}, test->document.get(), nullptr, 0), 0);
    EXPECT_EQ(KmfToolCreate(toolClass, {}, test->document.get(), &data, 0), S_OK);
    EXPECT_EQ(createdNotes, "a13 a19 ");
    heard();
    send(ToolEvent::finishWork);
    // createdNotes is never emptied, so it still begins with the two start events; b's event comes
    // from the fixture's notes.
    EXPECT_EQ(createdNotes + heard(), "a13 a19 a14 b14 ");
}

TEST_F(ToolHostTest, LetsToolsLeaveWhileTheyAreTold) {
    ToolPosition first = nullptr;
    auto one = start('a', &first), two = start('b'), three = start('c');
    heard();
    one->answer = [&](uint32_t, void*) {
        // Removing the tool sends it 33, which calls this function again. By then `one` is empty,
        // so the nested call skips the block. Meanwhile `self` keeps the tool alive.
        if (const auto self = std::exchange(one, {})) {
            EXPECT_EQ(host->RemoveTool(first), S_OK);
            // A position that has been used up is recognized and refused.
            EXPECT_EQ(host->RemoveTool(first), E_INVALIDARG);
            EXPECT_EQ(host->RemoveToolByPointer(three.get()), S_OK);
        }
        return S_FALSE;
    };
    EXPECT_EQ(send(ToolEvent::finishWork), S_FALSE);
    // c is removed before its turn, so it hears 33 but not 14, while b still gets the event. a is
    // destroyed only after the delivery, and c survives because `three` holds it.
    EXPECT_EQ(heard(), "a14 a33 c33 b14 a! ");

    // A tool that handles an event ends the delivery. A sender doesn't receive its own events.
    auto four = start('d', nullptr, true);
    heard();
    four->answer = [](uint32_t, void*) { return S_OK; };
    EXPECT_EQ(send(ToolEvent::key), S_OK);
    EXPECT_EQ(heard(), "d23 ");
    EXPECT_EQ(host->SendEvent(four.get(), ToolEvent::key, nullptr), S_FALSE);
    EXPECT_EQ(heard(), "b23 ");
    four->answer = [](uint32_t, void*) { return E_FAIL; };
    // A failure ends the delivery just as S_OK does, and is returned to the sender: b hears
    // nothing.
    EXPECT_EQ(send(ToolEvent::key), E_FAIL);
    EXPECT_EQ(heard(), "d23 ");

    // A tool may remove itself while it is started.
    auto five = Holder<NotingTool>::take(new NotingTool(notes, 'e'));
    five->answer = [&](uint32_t code, void*) {
        if (code == ToolEvent::startData) host->RemoveToolByPointer(five.get());
        return S_OK;
    };
    tagEVUSERINITTOOLDATA data;
    Holder<IVnxView> view;
    views->CreateView(view.out(), window, 0);
    heard();
    EXPECT_EQ(host->StartTool(five.get(), {}, &data, {}, nullptr), S_OK);
    // Once the tool has left, the start stops: no 17 follows. It still gets 18 for the open view,
    // so a tool must cope with an 18 that had no 17 before it. StartTool reports success all the
    // same.
    EXPECT_EQ(heard(), "e13 e19 e18 e33 ");
}

TEST_F(ToolHostTest, CountsWhoHidesHoldsAndWaits) {
    const auto tool = start();
    heard();
    // The host's count starts at 1. This makes it 2, the next event brings it back to 1, and only
    // the second showMarks reaches 0 and is passed on as 11.
    send(ToolEvent::hideMarks);
    send(ToolEvent::showMarks);
    EXPECT_EQ(heard(), "") << "they are hidden from the beginning";
    send(ToolEvent::showMarks);
    EXPECT_EQ(heard(), "a11 ");

    const TestWindow otherWindow{"other", {300, 0, 400, 100}, {.style = WS_VISIBLE | WS_POPUP}};
    Holder<IVnxView> one, two;
    views->CreateView(one.out(), window, 0);
    views->CreateView(two.out(), otherWindow, 0);
    EXPECT_EQ(host->CaptureMouse(one.get()), S_OK);
    // Captures by the same view are counted: after two, the first release returns S_FALSE and only
    // the second frees the mouse. Another view can neither capture nor release in between.
    EXPECT_EQ(host->CaptureMouse(one.get()), S_OK);
    EXPECT_EQ(GetCapture(), window.handle);
    EXPECT_EQ(host->CaptureMouse(two.get()), E_UNEXPECTED);
    EXPECT_EQ(host->ReleaseMouse(two.get()), E_UNEXPECTED);
    EXPECT_EQ(host->ReleaseMouse(one.get()), S_FALSE);
    EXPECT_EQ(host->ReleaseMouse(one.get()), S_OK);
    EXPECT_EQ(GetCapture(), nullptr);
    host->CaptureMouse(one.get());

    ViewEvent oneActive{.view = one.get()}, twoActive{.view = two.get()};
    heard();
    send(ToolEvent::viewActivated, &oneActive);
    // Activating the view that is already active isn't passed on, so 421 is heard once.
    send(ToolEvent::viewActivated, &oneActive);
    EXPECT_EQ(heard(), "a421 ");
    // The active view can't change while another view holds the mouse.
    EXPECT_EQ(send(ToolEvent::viewActivated, &twoActive), E_UNEXPECTED);
    one.reset(); // the view is closed while it has captured the mouse
    EXPECT_EQ(send(ToolEvent::viewActivated, &twoActive), S_FALSE);
    EXPECT_EQ(host->CaptureMouse(two.get()), S_OK);
    EXPECT_EQ(host->ReleaseMouse(two.get()), S_OK);

    // Numbers start at 100 and aren't reused, even though each timer is stopped before the next
    // one starts.
    for (const uint32_t expected : {100u, 101u, 102u}) {
        uint32_t timer = 0;
        EXPECT_EQ(host->StartTimer(two.get(), 10, &timer), S_OK);
        EXPECT_EQ(timer, expected);
        EXPECT_EQ(host->StopTimer(two.get(), timer), S_OK);
    }
}

// The tool inverts the pixels of a square.
TEST_F(ToolHostTest, ErasesWhatToolsHaveDrawnByDrawingItAgain) {
    Holder<IVnxView> view;
    views->CreateView(view.out(), window, 0);
    // Without this state the view would be passed over when marks are drawn.
    view->SetDrawState(showToolMarks);
    view->Synchronize();
    const auto tool = start();
    tool->answer = [](uint32_t code, void* data) {
        if (code != ToolEvent::drawMarks) return code == ToolEvent::attach ? S_OK : S_FALSE;
        // Inverting twice restores the pixels, so the same call both draws and erases.
        PatBlt(static_cast<MarksEvent*>(data)->dc, 0, 0, 10, 10, DSTINVERT);
        return S_FALSE;
    };
    auto pixel = [&] {
        // Reads the screen at (5, 5), inside the 10 by 10 square that the tool inverts.
        const HDC dc = GetDC(window);
        const COLORREF color = GetPixel(dc, 5, 5);
        ReleaseDC(window, dc);
        return color;
    };
    const COLORREF ground = pixel();
    host->DrawFeedback(nullptr, tool.get());
    // All 24 colour bits are flipped: white, 0xFFFFFF, would become 0.
    EXPECT_EQ(pixel(), ground ^ 0xFFFFFF);
    host->RefreshFeedback(view.get(), tool.get());
    EXPECT_EQ(pixel(), ground);
    host->DrawFeedback(view.get(), nullptr);
    host->SuspendFeedback(true);
    host->RefreshFeedback(nullptr, nullptr);
    EXPECT_EQ(pixel(), ground) << "the view is shown without marks";
    host->SuspendFeedback(false);
    view->SetDrawState(0);
    host->DrawFeedback(nullptr, tool.get());
    EXPECT_EQ(pixel(), ground) << "this one shows none";
}
} // namespace
