// A drawing in a window, for tests of tools. Input events reach the tools in the same way as a user's.
#pragma once

#include <gtest/gtest.h>

#include "common/components/component_calls.h"
#include "common/drawing/document.h"
#include "common/drawing/selection.h"
#include "common/drawing/views.h"
#include "drawing/document/object_record.h"
#include "drawing/document/object_records.h"
#include "drawing/document/undo.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/services/library.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/base/tool_server.h"
#include "platform/windows/test_window.h"

// Owns a document, one view and a real window to show it in. A test adds rectangles, starts a
// tool, sends input through the window and then compares pixels or reads the selected object. The
// window is created before the constructor's body runs, so the body can hand it to CreateView().
class TestPage {
public:
    static constexpr int side = 240; // size in pixels, each of 500 document units

    TestPage() {
        memoryHost();
        EXPECT_GE(KmfInit(0, 0, nullptr), 0);
        KceCreateInstance(CLSID_VnxDocument, nullptr, 1, IVnxDocument::iid, document.outVoid());
        EXPECT_EQ(document->InitNew(1, true, false, nullptr, nullptr), S_OK);
        document->GetSelection(selection.out());
        document->GetUndoManager(undo.out());
        tools = Holder<IVnxToolHost>::query(document.get());
        views = Holder<IVnxDocumentViews>::query(document.get());
        views->CreateView(view.out(), window, 0);
        document->GetPageRect(&page);
        // The view is zoomed to the part of the page that makes one pixel 500 units wide: 240
        // pixels are 120000 units.
        RECT shown = at({0, 0, side, side});
        view->Zoom(IVnxView::zoomToRectangle, &shown);
        tools->SendEvent(nullptr, ToolEvent::showMarks, nullptr);
        document->Activate();
        SetFocus(window);
        settle();
    }
    ~TestPage() {
        // The interfaces must be released here, before KmfDone(). The members' own destructors run
        // only after this body.
        document->Deactivate();
        view.reset();
        forget();
        KmfDone(0);
    }

    // Converts pixels at the initial zoom to document units.
    RECT at(const RECT& r) const {
        // With the page's left edge at 1000, pixel 30 becomes 1000 + 30 * 500 = 16000. After
        // scrolling or zooming, the result no longer matches the pixels on the screen.
        constexpr int units = 500;
        return {page.left + r.left * units, page.top + r.top * units, page.left + r.right * units,
                page.top + r.bottom * units};
    }
    void addRectangle(const RECT& pixels, int32_t fill = blackFill) const {
        const ShapeStyles styles = {.fill = fill, .pen = thinPen};
        // ShapeImport::add() deselects the other objects and selects the new one, so a test that
        // needs an empty selection must call DeselectAll() afterwards.
        auto record = makeShapeRecord(recordRectangle, frameAround(at(pixels)), RectangleBody(), styles.references());
        EXPECT_EQ(ShapeImport(*document).add(1, record.header()), S_OK);
    }
    template <typename Tool>
    Holder<Tool> start() const {
        auto tool = Holder<Tool>::take(new Tool);
        EXPECT_EQ(tools->StartTool(tool.get(), {}, nullptr, {}, nullptr), S_OK);
        return tool;
    }

    void settle() const { // waits until everything is drawn
        view->Synchronize();
        memoryHost().pump();
    }
    // Row by row from the top: the pixel (x, y) is at index y * side + x. Two results can be
    // compared directly, since they have the same size.
    std::vector<uint32_t> pixels() const {
        std::vector<uint32_t> all;
        const HDC dc = GetDC(window);
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x)
                all.push_back(GetPixel(dc, x, y));
        ReleaseDC(window, dc);
        return all;
    }
    uint32_t objects() const {
        tagVNXDOCSTATISTICS statistics;
        document->GetStatistics(&statistics);
        uint32_t sum = 0;
        for (const int32_t count : statistics.objects)
            sum += uint32_t(count);
        return sum;
    }
    // Checks that a complete update doesn't change the window's content.
    void expectWhole(const char* when) const {
        // Painting that is still pending would otherwise count as a difference. `shown` is what
        // step-by-step painting has left in the window, and the update then paints it afresh.
        settle();
        const auto shown = pixels();
        view->Update(nullptr, nullptr);
        EXPECT_TRUE(shown == pixels()) << when;
    }

    // The first selected object; empty if nothing is selected.
    Holder<IVnxDrawObject> selectedObject() const {
        Holder<IUnknown> object;
        if (CStdNode* first = selection->GetFirstPosition()) selection->GetObjectAt(first, object.out());
        return Holder<IVnxDrawObject>::query(object.get());
    }
    // Needs a selected object whose record can be read, since both results are dereferenced.
    RecordBlock selectedRecord(uint32_t kind = 0, uint32_t flags = 0) const {
        std::optional<RecordBlock> record;
        EXPECT_EQ(readObject(*selectedObject(), kind, flags, record), S_OK);
        return *record;
    }
    using Corners = std::pair<POINT, POINT>;
    // Both points are (0, 0) if nothing is selected or the object has no frame.
    Corners selectedCorners() const { // the first and the third corner
        ObjectFrame frame;
        const auto shape = selectedObject();
        if (!shape || shape->GetFrame(frame.data()) != S_OK) return {};
        return {frame[0], frame[2]};
    }

    Holder<IVnxDocument> document;
    Holder<IVnxSelection> selection;
    Holder<IVnxUndoManager> undo;
    Holder<IVnxToolHost> tools;
    Holder<IVnxDocumentViews> views;
    Holder<IVnxView> view;
    RECT page;
    // Declared after `view`, which the answer tests: messages that arrive while the window is
    // created then find an empty holder. The same test covers the messages after the destructor
    // has reset the view.
    TestWindow window{"page",
                      {0, 0, side, side},
                      {.style = WS_VISIBLE | WS_POPUP,
                       .answer = [this](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
                           // Gives the view the message first. The window answers 0 only if the
                           // view returns S_OK; otherwise the empty result leaves the message
                           // unanswered here.
                           const MSG heard{window.handle, message, wParam, lParam};
                           if (!view || view->ProcessMessage(&heard) != S_OK) return {};
                           return 0;
                       }}};

private:
    void forget() {
        views.reset();
        tools.reset();
        undo.reset();
        selection.reset();
        document.reset();
    }
};

// A tool that has no view yet takes this one. One that already has it returns S_FALSE and isn't
// activated again.
inline void activateView(const TestPage& page) { // as a frame window does when it is activated
    ViewEvent active{.view = page.view.get()};
    page.tools->SendEvent(nullptr, ToolEvent::viewActivated, &active);
}
