/*
 * Shows a drawing sheet in a window of its own and runs the message loop until that window is
 * destroyed. The window procedure finds its SheetWindow through the user data of the window and
 * offers each message to the view first. What the view declines goes to the window's own cases,
 * then to the default procedure. If a ball is wanted, a timer moves it by one step at a time and
 * repaints only the part of the page that it touched.
 */
#include "tools/drawing_sheet/sheet_window.h"

#include "common/drawing/views.h"
#include "drawing/geometry/matrix.h"
#include "drawing/render/test_sheet.h"
#include "platform/graphics/scale.h"
#include "platform/windows/window.h"
#include "tools/drawing_sheet/selecting_tool.h"

namespace {
constexpr uintptr_t ballTimer = 1;

class SheetWindow {
public:
    SheetWindow(const TestSheet& sheet, bool withBall)
        : sheet(sheet)
        , views(Holder<IVnxDocumentViews>::query(sheet.document.get())) {
        RegisterClass({0, procedure, LoadCursor(StockCursor::Arrow), nullptr, "DrawingSheet"});
        window = CreateWindowEx(0, "DrawingSheet", "Drawing", WS_OVERLAPPEDWINDOW | WS_HSCROLL | WS_VSCROLL, 60, 40,
                                px(900), px(760), nullptr, 0, this);
        SetWindowLong(window, GWL_USERDATA, reinterpret_cast<intptr_t>(this));
        views->CreateView(view.out(), window, 0);
        view->EnableScroll(window, SB_HORZ, window, SB_VERT);
        view->Zoom(IVnxView::wholePage, nullptr);
        const auto tools = Holder<IVnxToolHost>::query(sheet.document.get());
        tools->StartTool(makeSelectingTool().get(), {}, nullptr, {}, nullptr);
        sheet.document->Activate(); // its tools hear of modifier keys
        if (withBall) addBall();
        ShowWindow(window, SW_SHOW);
        SetTimer(window, ballTimer, 20);
    }

private:
    // Messages that arrive while CreateWindowEx still runs find no user data, and those before
    // CreateView find no view. Both get the default treatment, as do messages after WM_DESTROY has
    // released the view.
    static LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        auto* self = reinterpret_cast<SheetWindow*>(GetWindowLong(window, GWL_USERDATA));
        if (message == WM_DESTROY) PostQuitMessage(0);
        return self && self->view && self->handle({window, message, wParam, lParam})
                   ? 0
                   : DefWindowProc(window, message, wParam, lParam);
    }

    bool handle(const MSG& message) {
        if (view->ProcessMessage(&message) == S_OK) return true;
        switch (message.message) {
        case WM_TIMER: moveBall(); return true;
        case WM_MOUSEWHEEL:
            // The high word of wParam is the signed turn of the wheel. Without the cast to 16
            // bits, a turn back of 0xFF88 would count as 65416 and not as -120, and the wheel
            // could only zoom in.
            view->Zoom(int16_t(message.wParam >> 16) > 0 ? IVnxView::zoomIn : IVnxView::zoomOut, nullptr);
            return true;
        case WM_DESTROY: view.reset(); return false;
        default: return false;
        }
    }

    void addBall() {
        const RECT area = sheet.area();
        const int size = 15'000;
        const auto shape = createObject<IVnxDrawObject>(CLSID_VnxEllipse);
        shape->Init(sheet.document.get());
        const POINT at = {area.left, area.top};
        const POINT frame[] = {at, {at.x + size, at.y}, {at.x + size, at.y + size}, {at.x, at.y + size}};
        shape->SetFrame(frame);
        shape->SetStyle(
            fillRole,
            sheet.gradient(
                {tagVNXFILLSTYLEDATA::radial, {{{0, 0x804000, 0}, 0}, {{0, 0xFFFFFF, 0}, 1}}, 0, 0.35f, 0.3f}));
        sheet.document->InsertCustomObject(shape.get(), 1, 0, &ball);
        // A second hold on the node, so that moveBall can still ask whether it is attached after a
        // tool has deleted the ball.
        ballNode = ball.node;
    }

    void moveBall() {
        if (!ballNode || !ballNode->isAttached()) return;
        RECT before, after;
        const RECT area = sheet.area();
        sheet.document->GetObjectBounds(&ball, nullptr, nullptr, &before);
        // Turns round before a step would cross the edge, for each axis by itself. If right + 1700
        // lies beyond the area, way.x becomes -1700 and this same step already leads back.
        if (before.left + way.x < area.left || before.right + way.x > area.right) way.x = -way.x;
        if (before.top + way.y < area.top || before.bottom + way.y > area.bottom) way.y = -way.y;
        tagTRANSFORMMATRIX2D matrix;
        mtMakeOffsetMatrix(&matrix, nullptr, way.x, way.y);
        views->SendCommand(nullptr, IVnxView::leaveDatabase, nullptr);
        ball.object->Transform(matrix);
        views->SendCommand(nullptr, IVnxView::enterDatabase, nullptr);
        sheet.document->GetObjectBounds(&ball, nullptr, nullptr, &after);
        // Covers the old place and the new one. With the new one alone, a trail of old balls would
        // stay on the screen.
        const RECT both = {std::min(before.left, after.left), std::min(before.top, after.top),
                           std::max(before.right, after.right), std::max(before.bottom, after.bottom)};
        views->UpdatePage(1, &both);
    }

    // Only a reference, so the sheet must outlive the window.
    const TestSheet& sheet;
    const Holder<IVnxDocumentViews> views;
    Holder<IVnxView> view;
    HWND window = nullptr;
    tagOBJECTDATA ball;
    Holder<CStdNode> ballNode; // others may delete it
    POINT way = {1700, 2300};
};
} // namespace

int showInWindow(const TestSheet& sheet, bool withBall) {
    // Looks unused, but the window procedure works on this object through a raw pointer, so it
    // must live as long as the loop.
    const SheetWindow window(sheet, withBall);
    MSG message;
    while (GetMessage(&message)) {
        TranslateMessage(message);
        DispatchMessage(message);
    }
    return 0;
}
