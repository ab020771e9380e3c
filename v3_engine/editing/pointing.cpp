/*
 * Serves editors from the pointer to the finished change: points are snapped, compared in pixels
 * and shown in the status line, then objects are inserted or changed. An editor asks canDraw
 * before it draws and calls insertDrawn within an undo step of its own, while changeObject opens
 * the step itself.
 */
#include "v3_engine/editing/pointing.h"

#include <cstdlib>

#include "v3_engine/document/change.h"
#include "v3_engine/editing/snapping.h"
#include "v3_engine/editing/status_texts.h"

POINT aimedPoint(const CV3DocData& document, const V3EditView& view, const V3Mouse& mouse,
                 std::optional<POINT> around) {
    const auto snap = [&](POINT point) {
        return snapPoint(document, *view.GetPage(), view.GetMapper(), point, RulerSteps::used).point;
    };
    // Without a point to measure from, Ctrl has no effect. The snapping is handed on, so that it
    // can be combined with the fixed direction.
    return mouse.control && around ? constrainToAngle(*around, mouse.point, snap) : snap(mouse.point);
}

bool isNearPixel(POINT a, POINT b, int reach) {
    // 64 bits keep the difference of two distant coordinates from overflowing. The reach is a
    // square: with 3, an offset of 3 by 3 is near, one of 4 by 0 isn't.
    return std::abs(int64_t(a.x) - b.x) <= reach && std::abs(int64_t(a.y) - b.y) <= reach;
}
bool isNearPixel(const CV3Mapper& mapper, POINT a, POINT b, int reach) {
    return isNearPixel(mapper.DocToDevicePoint(a), mapper.DocToDevicePoint(b), reach);
}

void showPointing(const CV3DocData& document, const V3EditView& view, POINT at, POINT from) {
    const CV3Mapper& mapper = view.GetMapper();
    document.ShowStatus(V3StatusPane::position, positionText(at, &mapper));
    document.ShowStatus(V3StatusPane::distance, distanceText(POINT{at.x - from.x, at.y - from.y}, &mapper));
    document.ShowStatus(V3StatusPane::angle, angleText(float(pointAngle(from, at))));
}
void hidePointing(const CV3DocData& document, const V3EditView& view) {
    document.ShowStatus(V3StatusPane::position, positionText(std::nullopt, &view.GetMapper()));
    document.ShowStatus(V3StatusPane::distance, distanceText(std::nullopt, &view.GetMapper()));
    document.ShowStatus(V3StatusPane::angle, angleText(std::nullopt));
}

CV3Bounds seenBounds(const CV3Object& object) {
    CV3Bounds bounds = object.GetBounds();
    for (auto group = object.GetOwner(); group; group = (*group)->GetOwner())
        bounds.AddRect((*group)->GetBounds());
    return bounds;
}

void changeObject(CV3DocData& document, const CV3Place& place, const std::function<void()>& change) {
    // The area of the step has to cover the old and the new place, so the bounds are taken before
    // and after the change.
    CV3UndoStep step(document, place.page, seenBounds(*place.object->object));
    change();
    step.area.AddRect(seenBounds(*place.object->object));
}

bool canDraw(const CV3DocData& document, const CV3PageNode& page) {
    const CV3LayerNode* layer = page->FindLayer(document.GetCurrentLayer());
    return page.GetList() && layer && (*layer)->settings.IsOpen();
}

CV3Place insertDrawn(CV3DocData& document, const V3EditView& view, std::shared_ptr<CV3Object> object) {
    CV3Pen outline;
    outline.style = 0;
    outline.width = view.GetMapper().FromUnitsX(0.25, &CV3Unit::Of(CV3Unit::millimetres));
    object->SetPen(outline, nullptr);
    const std::shared_ptr<CV3PageNode>& page = view.GetPage();
    // The layer is used without a test for null, so canDraw must have been true.
    CV3Place place{page, (*page)->FindLayer(document.GetCurrentLayer())->shared_from_this(), nullptr};
    place.object = document.InsertObject(place, std::move(object), nullptr, false).shared_from_this();
    return place;
}
