/*
 * A tool for a drawing view that selects, moves and edits objects with the mouse and the keyboard.
 * All events arrive in OnEvent, which passes them on by their code. The attach event has to come
 * first, since it supplies the document, the host and the selection that the other methods use
 * without a check. A press notes the starting point, moves show marks of the shifted selection,
 * and the release moves the objects in a single step, so the document stays unchanged during a
 * drag.
 */
#include "tools/drawing_sheet/selecting_tool.h"

#include <cstdio>
#include <cstdlib>

#include "common/drawing/document.h"
#include "common/drawing/mapper.h"
#include "common/drawing/selection.h"
#include "common/drawing/views.h"
#include "drawing/document/notifications.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/matrix.h"
#include "drawing/plugins/tool_input.h"
#include "platform/graphics/gdi.h"
#include "platform/objects/component.h"

namespace {
class SelectingTool final : public Component<IVnxTool> {
public:
    HRESULT OnEvent(IVnxTool*, uint32_t code, void* data) override {
        // The variable is looked up once, at the first event; setting it later has no effect.
        static const bool prints = std::getenv("SHOW_EVENTS");
        if (prints && code != ToolEvent::drawMarks && code != CoreNotify::objectsChange) {
            std::printf("%u ", code);
            // No line break is written, so without this the numbers could stay in the buffer.
            std::fflush(stdout);
        }
        // The code decides what `data` points to, so a new case needs the cast that belongs to its
        // event.
        switch (code) {
        case ToolEvent::attach: return attach(*static_cast<AttachEvent*>(data));
        case ToolEvent::drawMarks: return drawFrame(*static_cast<MarksEvent*>(data));
        case ToolEvent::leftDown: return press(*static_cast<PointerEvent*>(data));
        case ToolEvent::mouseMove: return drag(*static_cast<PointerEvent*>(data));
        case ToolEvent::leftUp: return drop(*static_cast<PointerEvent*>(data));
        case ToolEvent::key: return command(static_cast<ValueEvent*>(data)->value);
        case ToolEvent::character: return command(static_cast<ValueEvent*>(data)->value + letters);
        // The frame is drawn from the bounds the selection has at that moment. The host is
        // therefore called once while the old bounds still hold and again when the new ones do.
        case CoreNotify::selectionPreChange: host->RefreshFeedback(nullptr, this); return S_FALSE;
        case CoreNotify::selectionPostChange: host->DrawFeedback(nullptr, this); return S_FALSE;
        default: return S_FALSE;
        }
    }

private:
    // Moves characters out of the range of the key codes, as both end up in one switch: 'a' is 97
    // and becomes 1097.
    static constexpr uint32_t letters = 1000;

    HRESULT attach(const AttachEvent& event) {
        document = Holder<IVnxDocument>::query(event.document).get(); // it outlives its tools
        host = event.host;
        // The holder gives its reference back at the end of the method; the plain pointer relies
        // on the document keeping its selection.
        Holder<IVnxSelection> held;
        document->GetSelection(held.out());
        selection = held.get();
        return S_OK;
    }

    // The mapper is fetched anew for each event, so a point is right for the current scroll
    // position and zoom of the view.
    static POINT inDocument(const PointerEvent& event) {
        Holder<IVnxMapper> mapper;
        POINT point;
        event.view->GetDefaultMapper(mapper.out());
        mapper->TransformPoints(&event.at, &point, 1, {IVnxMapper::toDocument});
        return point;
    }

    HRESULT press(const PointerEvent& event) {
        constexpr int tolerance = 500;
        uint32_t held = 0;
        int page = 1;
        host->GetInputState(&held);
        event.view->GetCurrentPage(&page);
        start = inDocument(event);
        // A press on the selection without Shift leaves it as it is; otherwise several selected
        // objects could not be dragged together. With Shift the point is always passed on, even if
        // it hits the selection.
        if (held & shiftKey || selection->HitTestSelection(&start, tolerance) != S_OK)
            selection->SelectAtPoint(page, &start, tolerance, held & shiftKey);
        // Moves and the release then arrive even when the pointer leaves the view.
        host->CaptureMouse(event.view);
        isDragging = true;
        return S_OK;
    }
    // Measured from the start of the drag, not from the last move, so nothing adds up. From 1000,
    // 2000 to 4000, 1500 the offset is 3000, -500.
    tagTRANSFORMMATRIX2D way(const PointerEvent& event) const {
        const POINT end = inDocument(event);
        tagTRANSFORMMATRIX2D matrix;
        mtMakeOffsetMatrix(&matrix, nullptr, end.x - start.x, end.y - start.y);
        return matrix;
    }
    // Drawing the same marks a second time removes them. That works only while `shown` still has
    // the value they were drawn with.
    void drawMarks(const PointerEvent& event) { // or removes them
        Holder<IVnxMapper> mapper;
        HDC dc = nullptr;
        event.view->GetDefaultMapper(mapper.out());
        if (FAILED(event.view->GetDeviceDC(&dc))) return;
        selection->DrawSelection(&shown, nullptr, dc, mapper.get());
        event.view->ReleaseDeviceDC(dc);
    }
    HRESULT drag(const PointerEvent& event) {
        if (!isDragging) return S_FALSE;
        // The old marks have to go before `shown` changes, or they would stay on the screen.
        if (hasMarks) drawMarks(event);
        shown = way(event);
        drawMarks(event);
        hasMarks = true;
        return S_OK;
    }
    HRESULT drop(const PointerEvent& event) {
        if (!isDragging) return S_FALSE;
        // Clears the flag and removes the last marks in one step, before the objects move below
        // them.
        if (std::exchange(hasMarks, false)) drawMarks(event);
        isDragging = false;
        host->ReleaseMouse(event.view);
        const tagTRANSFORMMATRIX2D matrix = way(event);
        // A click without movement gives an offset of 0, 0, which equals the default matrix, so
        // the objects are left alone.
        if (matrix != tagTRANSFORMMATRIX2D()) selection->Transform(&matrix);
        return S_OK;
    }

    HRESULT command(uint32_t code) {
        auto move = [&](int x, int y) {
            tagTRANSFORMMATRIX2D matrix;
            // One key press moves by 1000 document units; y grows downwards, so the up key gives
            // -1000.
            mtMakeOffsetMatrix(&matrix, nullptr, x * 1000, y * 1000);
            return selection->Transform(&matrix);
        };
        Holder<IVnxUndoManager> undo;
        document->GetUndoManager(undo.out());
        switch (code) {
        case deleteKey: return selection->DeleteSelected();
        case leftKey: return move(-1, 0);
        case rightKey: return move(1, 0);
        case upKey: return move(0, -1);
        case downKey: return move(0, 1);
        case letters + 'a': return selection->SelectAll(1);
        case letters + 'b': return selection->Blend(8, 0);
        case letters + 'c': return selection->Combine();
        // Passes the offset last shown in a drag, which is kept after the release. Before the
        // first drag it is the default matrix.
        case letters + 'd': return selection->Duplicate(&shown);
        case letters + 'f': return selection->BringToFront();
        case letters + 'g': return selection->Group();
        case letters + 'u': return selection->Ungroup();
        case letters + 'w': return selection->ShapeOperation(IVnxSelection::unite, false, nullptr, 0);
        case letters + 'z': return undo->Undo();
        case letters + 'y': return undo->Redo();
        default: return S_FALSE;
        }
    }

    HRESULT drawFrame(const MarksEvent& event) const {
        const tagSELECTIONINFO* info = nullptr;
        // Without information about a selection there is nothing to frame.
        if (selection->GetInfo(&info) != S_OK) return S_FALSE;
        RECT frame;
        event.mapper->TransformRects(&info->bounds, &frame, 1);
        const int middleX = (frame.left + frame.right) / 2, middleY = (frame.top + frame.bottom) / 2;
        for (const int x : {frame.left, middleX, frame.right})
            for (const int y : {frame.top, middleY, frame.bottom})
                if (x != middleX || y != middleY) PatBlt(event.dc, x - 3, y - 3, 7, 7, DSTINVERT);
        return S_FALSE;
    }

    // These three are borrowed, not owned, and null until the tool is attached.
    IVnxDocument* document = nullptr;
    IVnxToolHost* host = nullptr;
    IVnxSelection* selection = nullptr;
    // In document coordinates, like the offset in `shown`.
    POINT start;
    tagTRANSFORMMATRIX2D shown;
    // hasMarks becomes true with the first move, not with the press, so a plain click has no marks
    // to remove.
    bool isDragging = false, hasMarks = false;
};
} // namespace

Holder<IVnxTool> makeSelectingTool() { return Holder<IVnxTool>::take(new SelectingTool); }
