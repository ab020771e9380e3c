/*
 * Drags one guide line and stores its new position when the button is released. grabGuide() picks
 * the line and makes the editor; from then on the drag changes only the editor's own `position`,
 * which DrawMarks() shows on a copy of the line. Release() alone writes it to the document,
 * through moveGuide() inside an undo step, so a dropped drag leaves nothing to restore.
 */
#include "v3_engine/editing/guide_drag.h"

#include "v3_engine/document/change.h"
#include "v3_engine/editing/pointing.h"

namespace {
// The undo record calls this function again with the former position, so that call leaves a record
// of its own if the document is recording then. The record shares ownership of the guide, which
// therefore stays alive even if it is removed from the page.
void moveGuide(CV3DocData& document, const std::shared_ptr<V3GuideDrag::GuideNode>& guide, LONG to) {
    auto& line = static_cast<CV3GuideLine&>(*guide->object);
    if (document.IsRecordingUndo())
        document.AddUndoRecord(
            {{}, [&document, guide, before = line.position] { moveGuide(document, guide, before); }});
    line.position = to;
}
} // namespace

V3GuideDrag::V3GuideDrag(CV3DocData& document, V3EditView& view, std::shared_ptr<GuideNode> guide)
    : V3Editor(document, view)
    , guide(std::move(guide))
    , position(line().position) {}

bool V3GuideDrag::Press(const V3Mouse& mouse) {
    pressed = mouse.pixel;
    return true;
}

void V3GuideDrag::Move(const V3Mouse& mouse) {
    if (!pressed || isNearPixel(mouse.pixel, *pressed)) return;
    position = line().isHorizontal ? mouse.point.y : mouse.point.x;
    document.ShowMarks();
}

void V3GuideDrag::Release(const V3Mouse& mouse) {
    Move(mouse);
    // Set before the early return, since a click without a drag must end the editing too.
    isDone = true;
    if (position == line().position) return;
    // The area is empty, since views redraw all guide lines anyway.
    const CV3UndoStep step(document, view.GetPage(), CV3Bounds());
    moveGuide(document, guide, position);
}

void V3GuideDrag::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (position == line().position) return;
    CV3GuideLine dragged = line();
    dragged.position = position;
    dragged.Draw(dc, mapper, mapper.DeviceToDocRect(mapper.GetDeviceRect()), true);
}

StockCursor V3GuideDrag::GetCursor(const V3Mouse&) const {
    return line().isHorizontal ? StockCursor::SizeNS : StockCursor::SizeWE;
}

std::shared_ptr<V3Editor> grabGuide(CV3DocData& document, V3EditView& view, POINT point) {
    std::shared_ptr<V3GuideDrag::GuideNode> nearest;
    LONG distance = 0;
    for (const CV3PageNode* page : {view.GetPage().get(), &document.GetMasterPage()})
        for (const auto& guide : (*page)->guides) {
            const auto* line = dynamic_cast<const CV3GuideLine*>(guide->object.get());
            const std::optional<LONG> away = line ? line->HitDistance(point, view.GetMapper()) : std::nullopt;
            // At equal distances the first one stays, so the page's own guide lines win over those
            // of the master page.
            if (!away || (nearest && *away >= distance)) continue;
            nearest = guide;
            distance = *away;
        }
    return nearest ? std::make_shared<V3GuideDrag>(document, view, nearest) : nullptr;
}
