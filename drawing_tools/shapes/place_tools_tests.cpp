// Placing pictures by clicking or dragging, and cancelling that.
#include "Platform_common_dialogs_ids.h"
#include "common/drawing/layers.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/base/tool_classes.h"
#include "drawing_tools/shapes/place_bitmap_tool.h"
#include "imaging/core/formats.h"
#include "imaging/core/saving.h"
#include "platform/base/message_queue.h"
#include "platform/base/test_folder.h"
#include "platform/base/thread.h"
#include "platform/windows/dialogs/dialog.h"
#include <fstream>

namespace {
// The proportions of 3 to 2 matter: the expected rectangles below, such as 90 by 60 pixels, follow
// from them.
OwnedImage image() { return OwnedImage(KBLCreateImage(300, 200, 24)); }

// Chooses the file in the dialog that the tool opens.
void startPlacingFile(const TestPage& page, const std::string& path) {
    // This must be queued before the tool starts, because StartTool() opens the dialog and the
    // call has to run while that is the active window.
    memoryHost().later([path] {
        SetDlgItemText(GetActiveWindow(), Platform_ids::FileName, path);
        memoryHost().press(VK_RETURN);
    });
    const auto tool = createTool(CLSID_PlacePictureTool);
    page.tools->StartTool(tool.get(), {}, nullptr, {}, nullptr);
}
void startPlacing(const TestPage& page, const std::string& name = "a.jpg") {
    // The folder goes out of scope on return, before a test drags or clicks. The tests therefore
    // rely on the file being read when the tool starts.
    const TestFolder folder;
    const std::string path = folder.path + "/" + name;
    // If the image can't be saved under this name, as with a.txt, a text file takes its place.
    // That gives a file which exists but can't be imported.
    if (!KBLSaveImage(image().get(), path.c_str(), KBLGetFormatFileNDA(path.c_str()), 0, 80, nullptr))
        std::ofstream(path) << "no picture";
    startPlacingFile(page, path);
}

const MarkedTool picture("PlacePicture", [](TestPage& page) { startPlacing(page); });
const MarkedTool bitmap("PlaceBitmap", [](TestPage& page) {
    page.tools->StartTool(Holder<IVnxTool>::take(new CPlaceBitmapTool(image())).get(), {}, nullptr, {}, nullptr);
});

// GoogleTest builds a new fixture for each test, so objects and undo steps don't carry over from
// one test to the next.
class Placing : public testing::Test {
protected:
    void expectCorners(const RECT& pixels) const {
        const RECT expected = page.at(pixels);
        // The first corner must be the upper left one, whatever the direction of the drag, so a
        // mirrored picture fails here.
        const auto [from, to] = page.selectedCorners();
        constexpr int near = 4;
        EXPECT_NEAR(from.x, expected.left, near);
        EXPECT_NEAR(from.y, expected.top, near);
        EXPECT_NEAR(to.x, expected.right, near);
        EXPECT_NEAR(to.y, expected.bottom, near);
    }
    TestPage page;
};

TEST_F(Placing, FitsPicturesIntoADraggedRectangle) {
    // In the last case, the end lies (102, 42) from the start. The nearest point on the diagonal
    // is (102 * 3 + 42 * 2) / 13 = 30 times (3, 2), which is (90, 60), so the picture gets the
    // same place as in the other cases.
    const struct {
        POINT from, to;
        RECT placed;
    } cases[] = {{{20, 30}, {110, 90}, {20, 30, 110, 90}},
                 {{110, 90}, {20, 30}, {20, 30, 110, 90}},
                 {{20, 90}, {110, 30}, {20, 30, 110, 90}},
                 {{20, 30}, {122, 72}, {20, 30, 110, 90}}}; // a bit beside the diagonal, which keeps the proportions
    for (const auto& each : cases) {
        startPlacing(page);
        memoryHost().drag(page.window, each.from, each.to);
        EXPECT_EQ(page.objects(), 1u);
        expectCorners(each.placed);
        const auto corners = page.selectedCorners();
        EXPECT_EQ(page.undo->Undo(), S_OK);
        EXPECT_EQ(page.objects(), 0u);
        EXPECT_EQ(page.undo->Undo(), S_FALSE) << "import and placement are one step";
        page.undo->Redo();
        // Selects the picture explicitly, so that the comparison doesn't depend on what Redo()
        // selects.
        page.selection->SelectAll(1);
        EXPECT_EQ(page.selectedCorners(), corners);
        // The next case expects to find an empty page.
        page.undo->Undo();
    }
}

TEST_F(Placing, KeepsTheShapeOfPicturesOnTheGrid) {
    Holder<IVnxVirtualLayers> layers;
    // That is 10 pixels of the test page, where a pixel measures 500 units.
    constexpr int step = 5000;
    const int ids[] = {IVnxVirtualLayers::visible, IVnxVirtualLayers::snap, IVnxVirtualLayers::gridStepX,
                       IVnxVirtualLayers::gridStepY};
    intptr_t values[] = {1, 1, step, step};
    page.document->GetVirtualLayers(layers.out());
    layers->AccessLayerProperties(true, IVnxVirtualLayers::grid, ids, values, 4);
    startPlacing(page);
    memoryHost().drag(page.window, {21, 32}, {117, 93});
    const auto [from, to] = page.selectedCorners();
    const SIZE size = {to.x - from.x, to.y - from.y};
    EXPECT_NEAR(double(size.cx) / size.cy, 1.5, 0.001);
    // One side on the grid is enough, since the proportions rarely allow both: a width of 100
    // pixels would need a height of 66.7.
    EXPECT_TRUE(size.cx % step == 0 || size.cy % step == 0) << size.cx << " x " << size.cy;
}

TEST_F(Placing, PutsAnUpperLeftCornerWhereTheUserClicks) {
    startPlacing(page);
    memoryHost().click(page.window, {30, 40});
    const auto [from, to] = page.selectedCorners();
    // Only one coordinate matters here. The other fields just fill the rectangle that at()
    // expects.
    EXPECT_NEAR(from.x, page.at({30, 0, 0, 0}).left, 4);
    EXPECT_NEAR(from.y, page.at({0, 40, 0, 0}).top, 4);
    EXPECT_GT(to.x, from.x);
    // Since the width is positive, a quotient of 1.5 also proves that the height is, so the
    // picture extends to the right and down from the click.
    EXPECT_NEAR(double(to.x - from.x) / (to.y - from.y), 1.5, 0.01);
}

TEST_F(Placing, TakesAllThatADrawingHolds) {
    const TestFolder folder;
    // The same two rectangles are expected as one object from the drawing, but as two from the
    // file with pages.
    for (const auto& [name, objects] : {std::pair("/drawing.kmf", 1u), {"/pages.kmp", 2u}}) {
        const std::string path = folder.path + name;
        page.addRectangle({50, 50, 80, 80});
        page.addRectangle({100, 80, 110, 90});
        ASSERT_EQ(Holder<IVnxDocumentFile>::query(page.document.get())->SaveFile(path.c_str(), false), S_OK);
        // The originals go after saving, so that what is counted and measured later comes from the
        // file.
        page.selection->SelectAll(1);
        page.selection->DeleteSelected();
        startPlacingFile(page, path);
        // Both rectangles together span 60 by 40 pixels and the drag 120 by 80. The proportions
        // agree, so the right edge lands exactly at 130.
        memoryHost().drag(page.window, {10, 10}, {130, 90}); // twice as large as the drawing
        const tagSELECTIONINFO* info = nullptr;
        ASSERT_EQ(page.selection->GetInfo(&info), S_OK);
        EXPECT_EQ(info->objects, objects) << "a drawing stays whole in the next drag " << name;
        EXPECT_NEAR(info->bounds.left, page.at({10, 0, 0, 0}).left, 4);
        EXPECT_NEAR(info->bounds.right, page.at({130, 0, 0, 0}).left, 4);
        page.undo->Undo();
        EXPECT_EQ(page.objects(), 0u);
    }
}

TEST_F(Placing, FollowsTheUserToAnotherPage) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.png";
    ASSERT_TRUE(KBLSaveImage(image().get(), path.c_str(), pngFormat, 0, 0, nullptr));
    page.document->AddPage(1);
    page.view->SetCurrentPage(1);
    startPlacingFile(page, path);
    // The import took place while page 1 was shown. The picture has to end up on page 2, and one
    // undo must still remove both the import and the placement.
    page.view->SetCurrentPage(2);
    memoryHost().drag(page.window, {20, 30}, {110, 90});
    const tagSELECTIONINFO* info = nullptr;
    ASSERT_EQ(page.selection->GetInfo(&info), S_OK);
    EXPECT_EQ(info->page, 2);
    EXPECT_EQ(page.objects(), 1u);
    page.undo->Undo();
    EXPECT_EQ(page.objects(), 0u);
}

TEST_F(Placing, LeavesNothingWhenItEnds) {
    const auto nothing = [](TestPage&) {};
    const struct {
        const char* name;
        void (*between)(TestPage& page);
        void (*end)(TestPage& page);
        uint32_t left; // number of remaining rectangles
    } cases[] = {
        {"Esc", nothing, [](TestPage&) { memoryHost().press(VK_ESCAPE); }, 1},
        {"undo", nothing, [](TestPage& page) { page.undo->Undo(); }, 1},
        {"another tool", nothing, [](TestPage& page) { page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr); },
         1},
        {"saving", nothing, [](TestPage& page) { page.document->RefreshTools(); }, 1},
        {"Esc after other changes",
         [](TestPage& page) {
             // This step is newer than the import. Escape must take back the picture and yet keep
             // this rectangle, so 2 remain.
             page.addRectangle({50, 50, 60, 60});
         },
         [](TestPage&) { memoryHost().press(VK_ESCAPE); }, 2},
        {"undo after other changes",
         [](TestPage& page) {
             // Here the undo that ends the tool takes back this newest step. The picture has to go
             // as well, which leaves the first rectangle.
             page.addRectangle({50, 50, 60, 60});
         },
         [](TestPage& page) { page.undo->Undo(); }, 1},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        page.selection->SelectAll(1);
        page.selection->DeleteSelected();
        // Without old steps, the loops at the end walk through the changes of this case alone.
        page.undo->Flush(false);
        page.addRectangle({10, 10, 30, 30});
        page.document->SetModified(false);
        startPlacing(page);
        // The rectangle and the imported picture, which is already an object of the document while
        // it waits.
        EXPECT_EQ(page.objects(), 2u);
        each.between(page);
        each.end(page);
        EXPECT_EQ(page.objects(), each.left);
        // If the tool were still active, this drag would place the picture.
        memoryHost().drag(page.window, {100, 100}, {150, 150});
        EXPECT_EQ(page.objects(), each.left) << "the tool has gone";
        while (page.undo->Undo() == S_OK)
            EXPECT_LE(page.objects(), each.left);
        // Redo may bring back the second rectangle, so the limit is 2 here even for cases that end
        // with one.
        while (page.undo->Redo() == S_OK)
            EXPECT_LE(page.objects(), 2u) << "the picture never comes back";
    }
}

TEST_F(Placing, KeepsTheSelectionThatIsCopiedMeanwhile) {
    page.addRectangle({10, 10, 30, 30});
    startPlacing(page);
    page.selection->SelectAll(1);
    const auto corners = page.selectedCorners();
    // This ends the tool, as the saving case above shows, and takes the picture back. The user's
    // selection must survive that.
    page.document->RefreshTools();
    EXPECT_EQ(page.selectedCorners(), corners);
}

TEST_F(Placing, TellsWhenAFileCannotBeRead) {
    bool isTold = false;
    page.addRectangle({10, 10, 30, 30});
    // The order of the queue matters. This outer call is queued ahead of the one in
    // startPlacing(), and its inner call behind it. So the inner one runs after the file name is
    // confirmed, when the message is open.
    memoryHost().later([&] {
        memoryHost().later([&] {
            isTold = GetActiveWindow() != page.window;
            // Closes the message, since startPlacing() can't return before that.
            memoryHost().press(VK_RETURN);
        });
    });
    startPlacing(page, "a.txt");
    EXPECT_TRUE(isTold);
    EXPECT_EQ(page.objects(), 1u);
    EXPECT_EQ(page.undo->Undo(), S_OK);
    EXPECT_EQ(page.objects(), 0u) << "that was the rectangle's step";
}

TEST_F(Placing, MayBeGivenUpWhileAProgramRuns) {
    const TestFolder folder;
    // The program repeats an empty procedure forever, so the import can't finish by itself.
    std::ofstream(folder.path + "/endless.ps") << "%!PS\n{} loop\n";
    const auto giveUp = [] {
        const HWND front = GetActiveWindow();
        // The calls may also arrive while the file dialog is in front, hence the check of the
        // class.
        if (GetClassName(front) == "PlacedPictureProgress") SendMessage(front, WM_CLOSE);
    };
    // The queue is captured here, on the test's thread. The calls must run there, because
    // GetActiveWindow() sees just the windows of its own thread.
    const Thread user("user", [&queue = MessageQueue::current(), giveUp](const std::stop_token& hasSeenEnough) {
        for (; !hasSeenEnough.stop_requested(); Sleep(20))
            queue.postCall(giveUp);
    });
    startPlacingFile(page, folder.path + "/endless.ps");
    EXPECT_EQ(page.objects(), 0u);
}

TEST_F(Placing, LeavesAnUntouchedDrawingUntouched) {
    int isModified = 0;
    // The second argument carries the address of isModified through the callback.
    page.document->UpdateDocument([](int modified, intptr_t to) { *reinterpret_cast<int*>(to) = modified; },
                                  reinterpret_cast<intptr_t>(&isModified));
    page.document->SetModified(false);
    startPlacing(page);
    // Importing already changes the document, and Escape has to restore the unmodified state along
    // with the objects.
    EXPECT_TRUE(isModified);
    memoryHost().press(VK_ESCAPE);
    EXPECT_FALSE(isModified);
    // isModified ends with this function, but the page lives on in the fixture and might still
    // call back when it closes.
    page.document->UpdateDocument(nullptr, 0);
    startPlacing(page); // the document is closed while the tool is active
}

TEST_F(Placing, PutsImagesFromMemoryOntoThePage) {
    const auto start = [&] {
        const auto tool = Holder<IVnxTool>::take(new CPlaceBitmapTool(image()));
        page.tools->StartTool(tool.get(), {}, nullptr, {}, nullptr);
    };
    start();
    memoryHost().drag(page.window, {110, 90}, {20, 30});
    expectCorners({20, 30, 110, 90});
    start();
    memoryHost().click(page.window, {30, 40});
    // A third of the side is two thirds of its half, so this is again 3 to 2.
    expectCorners({30, 40, 30 + TestPage::side / 2, 40 + TestPage::side / 3});
    page.undo->Undo();
    EXPECT_EQ(page.objects(), 1u);
}
} // namespace
