// Common functions of all tools: the order of events, drags while the page scrolls, and the end of a tool.
#include "common/drawing/layers.h"
#include "drawing/document/notifications.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/base/track_tool.h"

namespace {
class BoxTool final : public CTrackTool {
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override {
        // The drag's ends arrive in document units, so both are mapped to device pixels in place
        // before GDI draws them.
        POINT corners[] = {start, current};
        mapper.TransformPoints(corners, corners, 2);
        // Rectangle() leaves out its right and bottom edge, hence the + 1: ends mapped to (20, 30)
        // and (100, 80) give Rectangle(20, 30, 101, 81), whose last column and row are 100 and 80.
        Rectangle(dc, corners[0].x, corners[0].y, corners[1].x + 1, corners[1].y + 1);
    }
    HRESULT Commit(IVnxMapper&, POINT a, POINT b) override {
        const ShapeImport import(*document);
        const ObjectFrame frame = frameAround({a.x, a.y, b.x, b.y});
        auto box = makeShapeRecord(recordRectangle, frame, RectangleBody(), defaultStyles(import).references());
        return import.add(dragPage, box.header());
    }
};

const MarkedTool box("Box", [](TestPage& page) { page.start<BoxTool>(); });

TEST(TrackTool, DrawsABoxAlsoWhileThePageScrolls) {
    TestPage page;
    page.start<BoxTool>();
    const auto expectBox = [&](const RECT& pixels) {
        const RECT expected = page.at(pixels);
        const auto [from, to] = page.selectedCorners();
        // Tolerance, since points snap to pixels.
        const auto isNear = [](LONG a, LONG b) { return std::abs(a - b) <= 2; };
        EXPECT_TRUE(isNear(from.x, expected.left) && isNear(from.y, expected.top));
        EXPECT_TRUE(isNear(to.x, expected.right) && isNear(to.y, expected.bottom));
    };
    memoryHost().drag(page.window, {20, 30}, {100, 80});
    EXPECT_EQ(page.objects(), 1u);
    expectBox({20, 30, 100, 80});

    memoryHost().moveTo(page.window, {20, 30});
    memoryHost().buttonDown();
    memoryHost().moveTo(page.window, {50, 60});
    // The page scrolls in mid-drag, while the button is down. The start must stay where it was
    // pressed on the page, not in the window.
    const SIZE way = {40, 20};
    page.view->ScrollBy(&way, 0);
    memoryHost().moveTo(page.window, {100, 80});
    memoryHost().buttonUp();
    EXPECT_EQ(page.objects(), 2u);
    // The start is still at (20, 30). The release at (100, 80) is now further along the page by
    // the scrolled way: 100 + 40 = 140 and 80 + 20 = 100.
    expectBox({20, 30, 140, 100});
    // One undo step takes back one whole drag, so the first box remains.
    EXPECT_EQ(page.undo->Undo(), S_OK);
    EXPECT_EQ(page.objects(), 1u);
}

// Records the status values that tools send to the host.
class Readouts final : public Component<IVnxUIListener> {
public:
    HRESULT OnChange(int, int, int) override { return S_OK; }
    HRESULT GetData(int, int, void*) override { return E_NOTIMPL; }
    // The state index is ignored and both managers write into one map. This works because the four
    // items that the test listens to have different numbers: 109 and 110 for the document, 31 and
    // 32 for the view.
    HRESULT PutData(int, int item, intptr_t data) override {
        const auto* point = reinterpret_cast<const POINT*>(data);
        // The point is copied, because the sender's pointer needn't outlive the call. Null means
        // that the value is no longer shown and is stored as nullopt, which is also what an item
        // reads as if nothing was ever sent.
        points[item] = point ? std::optional(*point) : std::nullopt;
        return S_OK;
    }
    void listen(IVnxUIManager& manager, const GUID& id, std::initializer_list<int> items) {
        int state = -1;
        EXPECT_EQ(manager.RegisterState(&id, 140, nullptr, false, &state), S_OK);
        for (const int item : items)
            manager.SetListener(state, uint32_t(item), this);
    }
    std::map<int, std::optional<POINT>> points;
};

TEST(TrackTool, TellsWhereItIs) {
    using namespace ObjectCommands;
    using namespace ViewCommands;
    TestPage page;
    const auto heard = Holder<Readouts>::take(new Readouts);
    Holder<IVnxUIManager> ofDocument, ofView;
    page.document->GetUIManager(ofDocument.out());
    page.view->GetViewUIManager(ofView.out(), true);
    heard->listen(*ofDocument, UIStates::document, {position, size});
    heard->listen(*ofView, UIStates::view, {rulerStart, rulerEnd});
    const auto tool = page.start<BoxTool>();
    // The tool learns its active view from this event. It is sent by hand here, before the first
    // mouse move whose ruler markers are checked.
    ViewEvent active{.view = page.view.get()};
    tool->OnEvent(nullptr, ToolEvent::viewActivated, &active);

    memoryHost().moveTo(page.window, {40, 30});
    const POINT start = *heard->points[position];
    EXPECT_NEAR(start.x, page.at({40, 0, 0, 0}).left, 2);
    // Before the press there is only a position: the start marker follows the pointer and the end
    // marker is empty.
    EXPECT_EQ(heard->points[rulerStart], start);
    EXPECT_FALSE(heard->points[rulerEnd]);
    memoryHost().buttonDown();
    memoryHost().moveTo(page.window, {90, 130});
    const POINT end = *heard->points[position];
    // The size is the way from the press to the pointer, here 130 - 30 = 100 pixels in height,
    // converted to document units. Position and end marker both follow the pointer.
    EXPECT_NEAR(heard->points[size]->y, end.y - start.y, 2);
    EXPECT_EQ(heard->points[rulerEnd], end);
    memoryHost().buttonUp();
    EXPECT_FALSE(heard->points[rulerEnd]);
    tool->OnEvent(nullptr, ToolEvent::viewDeactivated, &active);
}

// Records which of its handlers are called, and returns what the test has set.
class NotingTool final : public CTrackTool {
public:
    // Without wantsDoubleClicks the tool would get a second press instead of OnLButtonDblClk().
    NotingTool() {
        wantsDoubleClicks = true;
        leavesOnRequest = true;
    }
    using CPointerTool::isForOneDrag;
    using CPointerTool::staysOnce;
    using CToolBase::document;
    using CToolBase::leave;
    // Empties the log as it returns it, so a check sees just what happened since the previous
    // take().
    std::string take() { return std::exchange(notes, {}); }
    HRESULT answer = S_OK;
    std::function<void()> onCommit, onCancel;

private:
    // The comma operator comes last in precedence: the note is appended first, then `answer` is
    // returned.
    HRESULT OnLButtonDblClk(IVnxView&, POINT) override { return notes += "double ", answer; }
    HRESULT OnRButtonDown(IVnxView&, POINT) override { return notes += "right ", answer; }
    HRESULT OnRButtonUp(IVnxView&, POINT) override { return notes += "right-up ", answer; }
    HRESULT OnOtherEvent(IVnxTool*, uint32_t code, void*) override {
        return notes += std::to_string(code) + " ", answer;
    }
    // Tells whether the document pointer is still set at this moment, as the base class promises;
    // "too late " in a log means that it was cleared before OnDetach().
    void OnDetach() override { notes += document ? "detached " : "too late "; }
    void OnCancel() override {
        notes += "cancelled ";
        if (onCancel) onCancel();
    }
    HRESULT Commit(IVnxMapper&, POINT, POINT) override {
        notes += "done ";
        // The callback may remove the tool and give up the test's reference. `answer` is read
        // after that, so the tool must stay alive until the event has returned.
        if (onCommit) onCommit();
        return answer;
    }
    std::string notes;
};

class Tools : public testing::Test {
protected:
    // Calls the tool directly, bypassing window and host, with the same pointer record for
    // whichever code is sent.
    HRESULT tell(uint32_t code) { return tool->OnEvent(nullptr, code, &event); }
    // The order of these members matters: tool and event are initialized from the page, and the
    // tool's reference is released before the page is destroyed.
    TestPage page;
    Holder<NotingTool> tool = page.start<NotingTool>();
    PointerEvent event{.view = page.view.get(), .at = {50, 50}};
};

TEST_F(Tools, RepeatTheAnswerOfADoubleClickForItsRelease) {
    tool->answer = E_FAIL;
    EXPECT_EQ(tell(ToolEvent::leftDoubleClick), E_FAIL);
    tool->answer = S_OK;
    // The release repeats the stored E_FAIL although `answer` is S_OK by now, and it reaches no
    // handler: the log has just "double ".
    EXPECT_EQ(tell(ToolEvent::leftUp), E_FAIL);
    EXPECT_EQ(tool->take(), "double ");
    // The release after a double click can go to another window. The next drag must end nevertheless.
    tell(ToolEvent::leftDoubleClick);
    // A new press discards the wait for the lost release. Otherwise the next leftUp would be
    // swallowed as part of the double click, and the drag would never commit.
    tell(ToolEvent::leftDown);
    tell(ToolEvent::leftUp);
    EXPECT_EQ(tool->take(), "double done ");
}

TEST_F(Tools, HearNoInputWhileTheyAreSuspended) {
    tell(ToolMessage::suspend);
    tell(ToolEvent::rightDown);
    // The press arrives as a bare code in OnOtherEvent() instead of as "right ", which the same
    // press gives after the tool is resumed.
    EXPECT_EQ(tool->take(), "2 ");
    tell(ToolMessage::resume);
    tell(ToolEvent::rightDown);
    EXPECT_EQ(tool->take(), "right ");
    EXPECT_EQ(tool->OnEvent(nullptr, ToolEvent::leftDown, nullptr), E_INVALIDARG);
    // An unknown code goes to OnOtherEvent() and is noted. A CoreNotify goes to OnNotify(), which
    // this tool doesn't override, so it leaves no trace.
    tell(350);
    tell(CoreNotify::objectsChange);
    EXPECT_EQ(tool->take(), "350 ");
}

TEST_F(Tools, BelongToOneDocumentAndOneActiveView) {
    AttachEvent again{.document = page.document.get(), .host = page.tools.get()};
    EXPECT_EQ(tool->OnEvent(nullptr, ToolEvent::attach, &again), E_UNEXPECTED);
    const TestWindow otherWindow{"other", {300, 0, 400, 100}, {.style = WS_VISIBLE | WS_POPUP}};
    Holder<IVnxView> other;
    page.views->CreateView(other.out(), otherWindow, 0);
    ViewEvent one{.view = page.view.get()}, two{.view = other.get()};
    tool->OnEvent(nullptr, ToolEvent::viewActivated, &one);
    // A second view is refused until the first is deactivated, and a view that isn't the active
    // one can't be deactivated.
    EXPECT_EQ(tool->OnEvent(nullptr, ToolEvent::viewActivated, &two), E_UNEXPECTED);
    EXPECT_EQ(tool->OnEvent(nullptr, ToolEvent::viewDeactivated, &two), E_UNEXPECTED);

    tell(ToolEvent::leftDown);
    tool->OnEvent(nullptr, ToolEvent::viewDeactivated, &one);
    EXPECT_EQ(tool->take(), "cancelled ") << "the drag ends with its view";
    EXPECT_EQ(tool->OnEvent(nullptr, ToolEvent::viewDeactivated, &one), S_FALSE);
    tell(ToolEvent::leftDown);
    tool->leave();
    // leave() cancels the running drag first and detaches then, while the document is still set.
    // The pointer is null afterwards.
    EXPECT_EQ(tool->take(), "cancelled detached ");
    EXPECT_EQ(tool->document, nullptr);
}

// Refuses all drags.
class Refusing final : public Component<IVnxTool> {
    HRESULT OnEvent(IVnxTool*, uint32_t code, void*) override {
        // S_OK to attach lets the tool start; S_OK to dragBegins is the refusal, since the tool
        // that asks needs S_FALSE to go on.
        return code == ToolEvent::attach || code == ToolMessage::dragBegins ? S_OK : S_FALSE;
    }
};

TEST_F(Tools, LeaveAfterOneDragUnlessTheyStayOnce) {
    tool->isForOneDrag = tool->staysOnce = true;
    const auto refusing = Holder<IVnxTool>::take(new Refusing);
    page.tools->StartTool(refusing.get(), {}, nullptr, {}, nullptr);
    tool->take();
    // A refused press gives away the whole gesture: move and release are passed on too, so that
    // another tool can handle them.
    EXPECT_EQ(tell(ToolEvent::leftDown), S_FALSE);
    EXPECT_EQ(tell(ToolEvent::mouseMove), S_FALSE);
    EXPECT_EQ(tell(ToolEvent::leftUp), S_FALSE);
    EXPECT_EQ(tell(ToolEvent::mouseMove), S_OK) << "it follows the mouse again";
    page.tools->RemoveToolByPointer(refusing.get());

    // The first drag uses up staysOnce and the tool remains; the second one ends with "detached ".
    // The fixture's reference keeps the object valid for the checks.
    for (const char* expected : {"done ", "done detached "}) {
        tell(ToolEvent::leftDown);
        EXPECT_EQ(tell(ToolEvent::leftUp), S_OK);
        EXPECT_EQ(tool->take(), expected);
    }
}

TEST_F(Tools, MayGoInsideOfTheirOwnEvents) {
    auto* const going = tool.get();
    tool->onCommit = [&] {
        // The request comes from inside Commit(), when the drag isn't finished yet, so it is also
        // reported as cancelled.
        page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr);
        EXPECT_EQ(tool->take(), "done cancelled detached ");
        tool.reset(); // releases the last reference
    };
    memoryHost().moveTo(page.window, {50, 50});
    memoryHost().buttonDown();
    memoryHost().moveTo(page.window, {70, 50});
    memoryHost().buttonUp();
    ToolPosition position = nullptr;
    // `going` may dangle here. It serves only as a value to search for and must not be
    // dereferenced.
    EXPECT_EQ(page.tools->FindTool(going, &position), E_INVALIDARG);
}

TEST_F(Tools, MayGoWhileTheNextPressEndsTheirDrag) {
    tell(ToolEvent::leftDown);
    tool->onCancel = [&] { tool->leave(); };
    // The second press first cancels the drag whose release never came. The tool leaves during
    // that, so no new drag may begin and the press is passed on. "cancelled " appears once,
    // although leave() also cancels a running drag.
    EXPECT_EQ(tell(ToolEvent::leftDown), S_FALSE);
    EXPECT_EQ(tool->take(), "cancelled detached ");
}

TEST_F(Tools, DrawNothingOnLockedLayers) {
    Holder<IVnxVirtualLayers> layers;
    int layer = 0;
    page.document->GetVirtualLayers(layers.out());
    layers->GetActiveLayer(&layer);
    constexpr int locked = IVnxVirtualLayers::locked;
    intptr_t yes = 1;
    // Property and value are passed as parallel arrays, here of length 1.
    layers->AccessLayerProperties(true, layer, &locked, &yes, 1);
    EXPECT_EQ(tell(ToolEvent::leftDown), S_FALSE);
    EXPECT_EQ(tell(ToolEvent::leftUp), S_FALSE);
    EXPECT_EQ(tool->take(), "");
}
} // namespace
