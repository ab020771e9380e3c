// Draws the frame with its handles, and the outlines of dragged objects.
#include "drawing_tools/selecting/select_tool.h"

namespace {
constexpr COLORREF blue = RGB(0, 0, 255), lightGray = RGB(0xC0, 0xC0, 0xC0);
constexpr auto draggedHandle = HandleStyle::largeFilledSquare;

void drawClosed(HDC dc, IVnxMapper& mapper, const Quadrilateral& corners) {
    POINT pixels[5];
    mapper.TransformPoints(corners.data(), pixels, 4);
    // Polyline() doesn't close a figure by itself, so the first corner is repeated as the fifth
    // point.
    pixels[4] = pixels[0];
    Polyline(dc, pixels);
}
POINT inView(IVnxMapper& mapper, POINT point) {
    mapper.TransformPoints(&point, &point, 1);
    return point;
}
void drawBetween(HDC dc, POINT from, POINT to, COLORREF color) {
    // A pen of width 0 is one pixel wide at any scale of the device context.
    const CPen pen = CreatePen(PS_SOLID, 0, color);
    const Selected line(dc, pen);
    const POINT ends[] = {from, to};
    Polyline(dc, ends);
}
} // namespace

void CSelectTool::hideFrame(Hiding reason) {
    // Each reason is a bit and counts once, so a repeated call changes nothing and every
    // HideFeedback() is matched by one ShowFeedback(). If both reasons are set (1 | 2 = 3), ending
    // the selecting leaves 2, and OnPaint() still draws nothing.
    if (hidings & reason) return;
    HideFeedback();
    changeMarks([&] { hidings |= reason; });
}
void CSelectTool::showFrame(Hiding reason) {
    if (!(hidings & reason)) return;
    changeMarks([&] { hidings &= ~reason; });
    ShowFeedback();
}

void CSelectTool::OnPaint(IVnxView& over, IVnxMapper& mapper, HDC dc) {
    int page = 0;
    if (hidings || FAILED(over.GetCurrentPage(&page))) return;
    // Comes before the test of frame.page, because the taken shapes have a page of their own and
    // stay visible when nothing is selected.
    if (mode == Mode::scale && taken.page == page) {
        const CPen pen = CreatePen(PS_SOLID, 0, blue);
        const Selected line(dc, pen);
        taken.draw(dc, mapper);
    }
    // With an empty selection frame.page is -1, and the remaining members of the frame may be
    // outdated.
    if (frame.page != page) return;
    RECT pixels;
    mapper.TransformRects(&frame.bounds, &pixels, 1);
    switch (mode) {
    case Mode::editObject: break;
    case Mode::rotate: DrawRotateMarks(dc, pixels, inView(mapper, frame.center)); break;
    case Mode::distort: {
        {
            // The inner block limits the dotted pen to the outline, so that the handles are drawn
            // without it.
            const Selected line(dc, feedbackPen);
            drawClosed(dc, mapper, frame.distorted);
        }
        for (const POINT& corner : frame.distorted)
            DrawHandle(dc, inView(mapper, corner), HandleStyle::largeSquare);
        break;
    }
    case Mode::scale:
        // A line is changed by its two ends, so it gets no handles around its bounds.
        if (frame.isLine) {
            const Selected brush(dc, GetStockBrush(StockBrush::LightGray));
            for (const POINT& end : frame.line)
                drawSquare(dc, inView(mapper, end), 3);
            break;
        }
        DrawScaleHandles(dc, pixels);
        for (const POINT& node : frame.nodes)
            drawSquare(dc, inView(mapper, node), 1);
    }
}

// ---- the drag -------------------------------------------------------------------------------------------------------

void CSelectTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT, POINT) {
    if (!isMoving) return;
    const POINT from = gesture.start, to = gesture.current;
    switch (gesture.kind) {
    case Kind::rubberBand: return drawClosed(dc, mapper, frameAround({from.x, from.y, to.x, to.y}));
    case Kind::distort: {
        // Corners have the odd handles: 1, 3, 5 and 7 give the indexes 0 to 3. For handle 5 the
        // corner is 2 and its neighbours are 1 and 3. Adding 3 instead of subtracting 1 keeps the
        // index of the previous corner from becoming negative. The two sides that meet in the
        // dragged corner are drawn, as the others stay in place.
        const int corner = (gesture.handle - 1) / 2;
        const POINT sides[] = {inView(mapper, dragged[(corner + 3) % 4]), inView(mapper, dragged[corner]),
                               inView(mapper, dragged[(corner + 1) % 4])};
        Polyline(dc, sides);
        return DrawHandle(dc, sides[1], draggedHandle);
    }
    case Kind::pivot: {
        const CPen solid = CreatePen(PS_SOLID, 0, blue);
        const Selected pen(dc, solid);
        return drawPivot(dc, inView(mapper, to));
    }
    default: drawTransformed(dc, mapper);
    }
    // These two kinds take the pressed point as the centre or as the start of the axis, whereas an
    // ordinary turn uses gesture.center. The gray line joins that point with the pointer.
    const bool isAboutStart = gesture.kind == Kind::turnAround || gesture.kind == Kind::mirror;
    if (!isAboutStart && gesture.kind != Kind::turn) return;
    const POINT ends[] = {inView(mapper, isAboutStart ? from : gesture.center), inView(mapper, to)};
    drawBetween(dc, ends[0], ends[1], lightGray);
    if (isAboutStart) DrawHandle(dc, ends[0], draggedHandle);
    DrawHandle(dc, ends[1], draggedHandle);
}

void CSelectTool::drawTransformed(HDC dc, IVnxMapper& mapper) const {
    // A gesture without a valid matrix is drawn with the default one.
    const tagTRANSFORMMATRIX2D matrix = gesture.matrix().value_or(tagTRANSFORMMATRIX2D());
    if (frame.isLine) {
        POINT ends[2];
        mtTransformPoint(gesture.line.data(), ends, 2, &matrix);
        mapper.TransformPoints(ends, ends, 2);
        drawBetween(dc, ends[0], ends[1], blue);
        // When one end is dragged, just that end gets a handle; when the whole line is
        // transformed, both do.
        if (gesture.kind != Kind::lineEnd) DrawHandle(dc, ends[0], draggedHandle);
        if (gesture.kind != Kind::lineStart) DrawHandle(dc, ends[1], draggedHandle);
        return;
    }
    drawClosed(dc, mapper, gesture.transformedFrame());
    // Solid, since the outline of a rectangle is identical to the dotted frame and would remove it by inverting.
    const CPen solid = CreatePen(PS_SOLID, 0, blue);
    const Selected pen(dc, solid);
    selection->DrawSelection(&matrix, nullptr, dc, &mapper);
}
