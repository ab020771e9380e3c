// A movement of the mouse while 1,000 selected shapes are dragged, compared with painting them once.
#include <benchmark/benchmark.h>

#include "common/components/component_calls.h"
#include "common/drawing/document.h"
#include "common/drawing/selection.h"
#include "common/drawing/views.h"
#include "drawing/document/object_records.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/services/library.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/selecting/select_tool.h"
#include "platform/desktop/memory_host.h"
#include "platform/windows/window.h"

namespace {
// Size of a shape's cell in pixels and in document units.
constexpr int columns = 40, rows = 25, pixels = 25, step = 5000;

// Colours alternate by 2 and kinds by 3, so six combinations repeat: number 0 is a black
// rectangle, 1 a white ellipse, 2 a black triangle, 3 a white rectangle.
RecordBlock shape(int number, int x, int y) {
    // 4000 of the 5000 units of a cell, which leaves a gap of 1000 between neighbours.
    constexpr int size = step * 4 / 5;
    const auto styles = ShapeStyles{.fill = number % 2 ? whiteFill : blackFill, .pen = thinPen}.references();
    const ObjectFrame frame = frameAround({x, y, x + size, y + size});
    if (number % 3 == 0) return makeShapeRecord(recordRectangle, frame, RectangleBody(), styles);
    if (number % 3 == 1) return makeShapeRecord(recordEllipse, frame, EllipseBody(), styles);
    Path triangle;
    for (const POINT& corner : {frame[0], frame[2], frame[3]})
        triangle.add(corner, nodeLine);
    // The first corner is added again to close the triangle.
    triangle.add(frame[0], nodeEnd);
    return *makeCurveRecord(*toOutline(triangle), styles);
}

// A window with a document of 40 x 25 selected shapes and a running select tool. The window has
// 1000 x 625 pixels and shows 200000 x 125000 units, so a cell of 5000 units covers 25 pixels.
class DraggedShapes {
public:
    DraggedShapes() {
        KmfInit(0, 0, nullptr);
        KceCreateInstance(CLSID_VnxDocument, nullptr, 1, IVnxDocument::iid, document.outVoid());
        document->InitNew(1, true, true, nullptr, nullptr);
        RECT page;
        document->GetPageRect(&page);
        {
            // The inner block ends the import before a view is created.
            const ShapeImport import(*document);
            for (int i = 0; i < columns * rows; ++i)
                import.add(1, shape(i, page.left + i % columns * step, page.top + i / columns * step).header());
        }
        Holder<IVnxDocumentViews>::query(document.get())->CreateView(view.out(), window, 0);
        RECT shown = {page.left, page.top, page.left + columns * step, page.top + rows * step};
        view->Zoom(IVnxView::zoomToRectangle, &shown);
        Holder<IVnxSelection> selection;
        document->GetSelection(selection.out());
        selection->SelectAll(1);
        tools = Holder<IVnxToolHost>::query(document.get());
        tools->SendEvent(nullptr, ToolEvent::showMarks, nullptr);
        tools->StartTool(Holder<IVnxTool>::take(new CSelectTool).get(), {}, nullptr, {}, nullptr);
        view->Synchronize();
    }
    ~DraggedShapes() {
        // Released by hand, because the members' own destructors would run only after KmfDone()
        // and DestroyWindow().
        tools.reset();
        view.reset();
        document.reset();
        KmfDone(0);
        DestroyWindow(window);
    }
    void send(uint32_t code, POINT at) const {
        PointerEvent event{.view = view.get(), .at = at};
        tools->SendEvent(nullptr, code, &event);
    }

    Holder<IVnxView> view;

private:
    static HWND makeWindow() {
        memoryHost();
        RegisterClass({0, DefWindowProc, nullptr, nullptr, "Page"});
        return CreateWindowEx(0, "Page", "", WS_VISIBLE | WS_POPUP, 0, 0, columns * pixels, rows * pixels, nullptr, 0,
                              nullptr);
    }
    // Initialized before the constructor's body runs, so the window exists when the view is
    // created in it.
    const HWND window = makeWindow();
    Holder<IVnxDocument> document;
    Holder<IVnxToolHost> tools;
};

void painted(benchmark::State& state) {
    const DraggedShapes shapes;
    for (auto _ : state) {
        shapes.view->DrawDocument(nullptr);
        shapes.view->Synchronize();
    }
}

void moved(benchmark::State& state) {
    const DraggedShapes shapes;
    // Pixel (12, 12) lies within shape 0, which covers about 20 pixels each way.
    const POINT start = {pixels / 2, pixels / 2};
    int way = 10;
    shapes.send(ToolEvent::leftDown, start);
    // The press and the first movement come before the loop, so starting the drag is not measured.
    shapes.send(ToolEvent::mouseMove, {start.x + way, start.y});
    // The offset runs 20, 30 up to 100, then 10 again, so each event moves the pointer and none
    // repeats the position before it.
    for (auto _ : state)
        shapes.send(ToolEvent::mouseMove, {start.x + (way = way % 100 + 10), start.y});
    // Released where it was pressed, outside the measured loop.
    shapes.send(ToolEvent::leftUp, start);
}
BENCHMARK(painted)->Name("1,000 shapes painted")->Unit(benchmark::kMillisecond);
BENCHMARK(moved)->Name("1,000 dragged shapes follow a movement, limit 1")->Unit(benchmark::kMillisecond);
} // namespace
