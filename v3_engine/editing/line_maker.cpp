/*
 * Builds a polyline link by link. Press fixes the start of a link, follow() aims its end, and
 * Release passes it to addLink(), which creates the object or extends it. Between links, `begun`
 * holds a first click without an object and `place` holds the drawn line. Finish() clears both, so
 * that the next press starts afresh.
 */
#include "v3_engine/editing/line_maker.h"

#include "v3_engine/document/change.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/objects/polyline.h"

bool V3LineMaker::Press(const V3Mouse& mouse) {
    if (!canDraw(document, *view.GetPage())) return false;
    const CV3Polyline* drawn = line();
    pressed = mouse.pixel;
    isFirst = !drawn && !begun;
    start = drawn ? drawn->GetNodes().back().point : begun ? *begun : aimedPoint(document, view, mouse);
    isDragging = true;
    follow(mouse);
    return true;
}

void V3LineMaker::Move(const V3Mouse& mouse) {
    if (isDragging) follow(mouse);
}

void V3LineMaker::Release(const V3Mouse& mouse) {
    // The second press of a double click doesn't set isDragging, so its release arrives here and
    // ends the line.
    if (!isDragging) return Finish();
    follow(mouse);
    // This keeps `start` and `end`, which are still needed below.
    Drop();
    if (end != start)
        addLink();
    else if (!line())
        begun = start;
    document.ShowMarks();
}

void V3LineMaker::Drop() {
    isDragging = false;
    hidePointing(document, view);
    document.ShowMarks();
}

void V3LineMaker::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (!isDragging && !begun) return;
    const V3DottedLines lines(dc);
    const POINT from = mapper.DocToDevicePoint(isDragging ? start : *begun);
    const POINT to = isDragging ? mapper.DocToDevicePoint(end) : from;
    MoveToEx(dc, from.x, from.y);
    LineTo(dc, to.x, to.y);
    drawNodeMark(dc, from, V3NodeMark::filled);
    if (to != from) drawNodeMark(dc, to, V3NodeMark::filled);
}

// Completes the line, so that the next click begins another one.
void V3LineMaker::Finish() {
    if (line()) document.selection.Select(place, CV3Selection::Others::leave);
    place = {};
    begun.reset();
    document.ShowMarks();
}

CV3Polyline* V3LineMaker::line() const {
    // After an undo, `place` can still hold the object, but the object is then in no list.
    const bool stands = place.object && place.object->GetList();
    return stands ? dynamic_cast<CV3Polyline*>(place.object->object.get()) : nullptr;
}

void V3LineMaker::follow(const V3Mouse& mouse) {
    // Later links start at the last node instead of the pressed pixel, so even a click without
    // movement has to aim their end.
    const bool isClick = isFirst && isNearPixel(mouse.pixel, pressed);
    end = isClick ? start : aimedPoint(document, view, mouse, start);
    const CV3Polyline* drawn = line();
    if (drawn && drawn->CanClose()) {
        const POINT first = drawn->GetNodes().front().point;
        if (isNearPixel(view.GetMapper(), first, end, closingReach)) end = first;
    }
    showPointing(document, view, end, start);
    document.ShowMarks();
}

void V3LineMaker::addLink() {
    CV3Polyline* drawn = line();
    NodePath path;
    if (drawn)
        path.nodes = drawn->GetNodes();
    else
        path.moveTo(start);
    const bool closes = drawn && drawn->CanClose();
    path.lineTo(end);
    // The area begins with the old bounds and gets the new ones below, so it covers the line
    // before and after the link.
    CV3UndoStep step(document, view.GetPage(), drawn ? drawn->GetBounds() : CV3Bounds());
    if (drawn) {
        // `closes` merely allows closing: it is also true when the end is elsewhere, so
        // IsClosedShape() is asked afterwards.
        drawn->SetNodes(std::move(path.nodes), closes, &place);
    } else {
        const auto made = std::make_shared<CV3Polyline>();
        made->SetNodes(std::move(path.nodes), false, nullptr);
        place = insertDrawn(document, view, made);
        drawn = made.get();
        begun.reset();
    }
    step.area.AddRect(drawn->GetBounds());
    if (drawn->IsClosedShape()) Finish();
}
