#include "v3_engine/editing/line_maker.h"

#include "v3_engine/document/change.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/objects/polyline.h"

namespace {
constexpr int closingReach = 5; // pixels

// Each link is an undo step of its own, so that one can be drawn again without the whole line.
class LineMaker final : public V3Editor {
public:
    using V3Editor::V3Editor;

    bool Press(const V3Mouse& mouse) override {
        const CV3Polyline* drawn = line();
        pressed = mouse.pixel;
        isFirst = !drawn && !begun;
        start = drawn ? drawn->GetNodes().back().point : begun ? *begun : aimedPoint(document, view, mouse);
        isDragging = true;
        follow(mouse);
        return true;
    }
    bool DoublePress(const V3Mouse&) override { return isEnding = true; }

    void Move(const V3Mouse& mouse) override {
        if (isDragging) follow(mouse);
    }

    void Release(const V3Mouse& mouse) override {
        if (isEnding) return finishLine();
        follow(mouse);
        Drop();
        if (end != start)
            addLink();
        else if (!line())
            begun = start;
        document.ShowMarks();
    }

    void Drop() override {
        isDragging = isEnding = false;
        hidePointing(document);
        document.ShowMarks();
    }

    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override {
        if (!isDragging && !begun) return;
        const V3DottedLines lines(dc);
        const POINT from = mapper.DocToDevicePoint(isDragging ? start : *begun);
        const POINT to = isDragging ? mapper.DocToDevicePoint(end) : from;
        MoveToEx(dc, from.x, from.y);
        LineTo(dc, to.x, to.y);
        drawNodeMark(dc, from, V3NodeMark::filled);
        if (to != from) drawNodeMark(dc, to, V3NodeMark::filled);
    }

    StockCursor GetCursor(const V3Mouse&) const override { return StockCursor::Cross; }
    bool IsOver() const override { return isDone; }
    void Finish() override { finishLine(); }

private:
    // Null before it has its first link, and again when that was taken back.
    CV3Polyline* line() const {
        const bool stands = place.object && place.object->GetList();
        return stands ? dynamic_cast<CV3Polyline*>(place.object->object.get()) : nullptr;
    }

    void follow(const V3Mouse& mouse) {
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

    void addLink() {
        CV3Polyline* drawn = line();
        NodePath path;
        if (drawn)
            path.nodes = drawn->GetNodes();
        else
            path.moveTo(start);
        const bool closes = drawn && drawn->CanClose();
        path.lineTo(end);
        CV3UndoStep step(document, view.GetPage(), drawn ? drawn->GetBounds() : CV3Bounds());
        if (drawn) {
            drawn->SetNodes(std::move(path.nodes), closes, &place);
        } else {
            const auto made = std::make_shared<CV3Polyline>();
            made->SetNodes(std::move(path.nodes), false, nullptr);
            place = insertDrawn(document, view, made);
            drawn = made.get();
            begun.reset();
        }
        step.area.AddRect(drawn->GetBounds());
        if (drawn->IsClosedShape()) finishLine();
    }

    void finishLine() {
        isDone = true;
        if (line()) document.selection.Select(place, CV3Selection::Others::leave);
    }

    CV3Place place;
    std::optional<POINT> begun; // by a click, while there is no link yet
    POINT start = {}, end = {}; // of the link that is being drawn
    POINT pressed = {};         // pixels
    bool isDragging = false, isFirst = false, isEnding = false, isDone = false;
};
} // namespace

std::shared_ptr<V3Editor> makeLine(CV3DocData& document, V3EditView& view) {
    return std::make_shared<LineMaker>(document, view);
}
