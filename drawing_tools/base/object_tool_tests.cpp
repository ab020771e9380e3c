// Tools that edit one object: which object, how it is changed, and when it is read again.
#include "common/drawing/layers.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/object_tool.h"
#include "drawing_tools/base/test_marks.h"

namespace {
// Drags the third corner of a rectangle.
class CornerTool final : public CObjectTool {
public:
    // Holds the corners in document units; index 2 is the corner that is dragged, and index 0
    // stays fixed.
    ObjectFrame frame;
    int reloads = 0;

private:
    // The base class must come first, since it finds the object that ReloadObject() reads.
    HRESULT OnAttach(HWND mainFrame) override {
        const HRESULT result = CObjectTool::OnAttach(mainFrame);
        return result == S_OK ? ReloadObject(false) : result;
    }
    HRESULT ReloadObject(bool redraw) override {
        ++reloads;
        const auto read = [this] { object->GetFrame(frame.data()); };
        // Marks already on the screen must be changed through changeMarks(); on attaching, the
        // frame is simply read.
        redraw ? changeMarks(read) : read();
        return S_OK;
    }
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override {
        POINT corner;
        mapper.TransformPoints(&frame[2], &corner, 1);
        if (isOnPage(view)) DrawHandle(dc, corner, HandleStyle::filledOrangeSquare);
    }
    // Shows the diagonal from the fixed corner to the pointer. The points are converted in place,
    // from document units to those of the view.
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT, POINT current) override {
        POINT points[] = {frame[0], current};
        mapper.TransformPoints(points, points, 2);
        Polyline(dc, points);
    }
    HRESULT Commit(IVnxMapper&, POINT start, POINT end) override {
        // A click without movement reports S_FALSE, which OnDragEnded() turns into a message to
        // other tools.
        if (start == end) return S_FALSE;
        const ObjectFrame changed = frameAround({frame[0].x, frame[0].y, end.x, end.y});
        auto record = makeShapeRecord(recordRectangle, changed, RectangleBody(), {});
        // Stays open until the function returns, so that the write belongs to one step that can be
        // undone.
        const UndoStep step(document, "Corner");
        const HRESULT result = ApplyObjectData(record.header(), true);
        // The tool's own write causes no reload, so the frame must be brought up to date here.
        frame = changed;
        return result;
    }
};

const MarkedTool corner("Corner", [](TestPage& page) {
    page.selection->SelectAll(1);
    page.start<CornerTool>();
});

class Objects : public testing::Test {
protected:
    Objects() { page.addRectangle({20, 30, 100, 80}); }
    TestPage page;
};

// The press at (100, 80) hits the third corner of the rectangle from the fixture. The one reload
// is that of OnAttach(). Undoing comes from outside the tool, so it must cause another read, which
// brings back the old corner.
TEST_F(Objects, ChangeInOneStepAndAreReadAgainAfterOthersChangedThem) {
    const auto before = page.selectedCorners();
    const auto tool = page.start<CornerTool>();
    memoryHost().drag(page.window, {100, 80}, {150, 120});
    const auto after = page.selectedCorners();
    EXPECT_EQ(after.second, tool->frame[2]);
    // Two units are allowed for rounding between pixels and document units.
    EXPECT_NEAR(after.second.x, page.at({0, 0, 150, 0}).right, 2);
    EXPECT_EQ(tool->reloads, 1) << "not for its own change";
    EXPECT_EQ(page.undo->Undo(), S_OK);
    EXPECT_EQ(page.selectedCorners(), before);
    EXPECT_EQ(tool->frame[2], before.second);
}

TEST_F(Objects, AreTheSelectedOrTheNamedOne) {
    tagOBJECTDATA first;
    page.selection->GetObjectDataAt(page.selection->GetFirstPosition(), &first);
    // The new rectangle becomes the selected one, so the tool can edit the first one only because
    // it is named.
    page.addRectangle({120, 120, 140, 140});
    const auto tool = Holder<CornerTool>::take(new CornerTool);
    EditedObject named{.document = page.document.get()};
    // The record names a document but no valid object yet, so bind() fails and the tool stays
    // without an object.
    EXPECT_EQ(tool->OnEvent(nullptr, ToolMessage::editObject, &named), E_FAIL);
    named.object = first;
    EXPECT_EQ(tool->OnEvent(nullptr, ToolMessage::editObject, &named), S_OK);
    // The object must be named before this call, because attaching takes the first selected object
    // if there is none.
    EXPECT_EQ(page.tools->StartTool(tool.get(), {}, nullptr, {}, nullptr), S_OK);
    memoryHost().drag(page.window, {100, 80}, {110, 90});
    EXPECT_NEAR(tool->frame[2].x, page.at({0, 0, 110, 0}).right, 2);
    EXPECT_EQ(page.selectedCorners().second.x, page.at({0, 0, 140, 0}).right) << "the other one stays as it is";

    page.selection->DeselectAll();
    const auto without = Holder<CornerTool>::take(new CornerTool);
    // Neither a name nor a selection provides an object here, so attaching fails, and with it the
    // start.
    EXPECT_EQ(page.tools->StartTool(without.get(), {}, nullptr, {}, nullptr), E_UNEXPECTED);
}

TEST_F(Objects, GoWithTheirToolWhenTheyAreDeleted) {
    Holder<IVnxUIManager> commands;
    int state = -1;
    page.view->GetViewUIManager(commands.out(), true);
    commands->RegisterState(&UIStates::view, 40, nullptr, false, &state);
    // The items are enabled so that InvokeItem() passes them on to the tool.
    for (const int item : {ViewCommands::selectAll, ViewCommands::deleteObjects})
        commands->SetItemBits(state, item, IVnxUIManager::enabled, false);
    const auto tool = page.start<CornerTool>();
    // Without an active view the tool wouldn't recognize these as commands of its view.
    ViewEvent active{.view = page.view.get()};
    tool->OnEvent(nullptr, ToolEvent::viewActivated, &active);
    // The tool answers S_OK but does nothing, which keeps the selection on the edited object.
    EXPECT_EQ(commands->InvokeItem(state, ViewCommands::selectAll), S_OK);
    EXPECT_EQ(page.objects(), 1u);
    EXPECT_EQ(commands->InvokeItem(state, ViewCommands::deleteObjects), S_OK);
    EXPECT_EQ(page.objects(), 0u);
    ToolPosition position = nullptr;
    // The tool has left the list of running tools, although `tool` still keeps it in memory.
    EXPECT_EQ(page.tools->FindTool(tool.get(), &position), E_INVALIDARG);
}

const CLSID cornerTool = {0x7E57, 1, 2, {}};
const ServedClass served(toolServer(), cornerTool, makeTool<CornerTool>);
extern "C" HRESULT DllGetClassObject(const CLSID* id, const IID* interfaceId, void** out);
extern "C" HRESULT DllCanUnloadNow();

// Follows the life of the module: factories and tools count as users, and unloading is allowed
// once they have all been released.
TEST(ToolServer, MakesToolsAndStaysWhileThereAreSome) {
    EXPECT_EQ(DllCanUnloadNow(), S_OK);
    Holder<IClassFactory> factory, unknown;
    void* out = nullptr;
    // The class is known, but a request for IUnknown instead of the factory interface is refused.
    EXPECT_EQ(DllGetClassObject(&cornerTool, &IUnknown::iid, &out), E_FAIL);
    ASSERT_EQ(DllGetClassObject(&cornerTool, &IClassFactory::iid, factory.outVoid()), S_OK);
    // A factory is handed out even for an unknown class; the error appears when it is asked to
    // create something.
    ASSERT_EQ(DllGetClassObject(&IUnknown::iid, &IClassFactory::iid, unknown.outVoid()), S_OK);
    Holder<IVnxTool> tool;
    EXPECT_EQ(unknown->CreateInstance(nullptr, IVnxTool::iid, tool.outVoid()), E_FAIL);
    // An outer object is passed, and aggregation isn't supported.
    EXPECT_EQ(factory->CreateInstance(factory.get(), IUnknown::iid, tool.outVoid()), E_FAIL);
    // The tool exists but lacks this interface. An instance left over from this failure would keep
    // the last check below from returning S_OK.
    EXPECT_EQ(factory->CreateInstance(nullptr, IVnxToolHost::iid, &out), E_NOINTERFACE);
    EXPECT_EQ(factory->CreateInstance(nullptr, IVnxTool::iid, tool.outVoid()), S_OK);
    factory.reset();
    unknown.reset();
    // Both factories are gone, so the tool alone must hold the module.
    EXPECT_EQ(DllCanUnloadNow(), S_FALSE);
    tool.reset();
    EXPECT_EQ(DllCanUnloadNow(), S_OK);
    // The same class is also available without going through a factory in the test.
    EXPECT_TRUE(createTool(cornerTool));
}
} // namespace
