/*
 * Pulls a point to guide lines first, then to the grid or else to ruler steps, and searches a page
 * for the free end of a line near the pointer. Guides are tried per axis, and the later stages
 * move just the axes that no guide has caught. Tolerances for guides are converted from pixels to
 * document units, while ends of lines are compared in pixels.
 */
#include "v3_engine/editing/snapping.h"

#include <climits>
#include <cmath>
#include <cstdlib>
#include <ranges>

#include "platform/base/numbers.h"
#include "v3_engine/objects/polyline.h"

namespace {
// The distance of an axis that no guide has caught yet; snapPoint() compares with it after the
// guides.
constexpr LONG nowhere = INT_MAX;

// The guides share one distance, and each is tested with the original point, not with one that an
// earlier guide has moved. A horizontal guide acts on y and therefore takes the vertical
// tolerance.
bool snapToGuides(const CV3Page& page, POINT point, POINT tolerance, V3Snap& snap, POINT& distance) {
    bool isSnapped = false;
    for (const auto& guide : page.guides)
        if (const auto* line = dynamic_cast<const CV3GuideLine*>(guide->object.get()))
            isSnapped |= line->SnapTest(point, snap.point, distance, line->isHorizontal ? tolerance.y : tolerance.x);
    return isSnapped;
}

// In the middle between two lines, it returns the one that is farther from the origin.
LONG nearestLine(LONG at, LONG origin, LONG spacing) {
    // In 64 bits, because the difference of two LONGs may not fit into one.
    const int64_t away = int64_t(at) - origin;
    // With the origin 0 and a spacing of 10, -15 gives (15 + 5) / 10 = 2 lines, and so -20. The
    // spacing must not be 0.
    const int64_t lines = (std::abs(away) + spacing / 2) / spacing;
    return cut(double(origin) + double((away < 0 ? -lines : lines) * spacing));
}
} // namespace

V3Snap snapPoint(const CV3DocData& document, const CV3PageNode& page, const CV3Mapper& mapper, POINT point,
                 RulerSteps steps) {
    const CV3DocumentSettings& settings = document.settings;
    V3Snap snap{point};
    POINT distance = {nowhere, nowhere};
    if (settings.snaps) {
        const POINT tolerance = {mapper.DeviceToDocLengthX(settings.snapDistance),
                                 mapper.DeviceToDocLengthY(settings.snapDistance)};
        const CV3PageNode& master = document.GetMasterPage();
        if (settings.snapsToGuides) snap.isSnapped |= snapToGuides(*master.object, point, tolerance, snap, distance);
        // On the master page itself, its guides have been tested already.
        if (settings.snapsToObjects && &page != &master)
            snap.isSnapped |= snapToGuides(*page.object, point, tolerance, snap, distance);
    }
    // If a vertical guide has caught x, the grid still moves y.
    const bool isFreeX = distance.x == nowhere, isFreeY = distance.y == nowhere;
    if (settings.HasGrid() && settings.snapsToGrid) {
        const POINT origin = mapper.GetRulerOrigin();
        if (isFreeX) snap.point.x = nearestLine(point.x, origin.x, settings.gridX);
        if (isFreeY) snap.point.y = nearestLine(point.y, origin.y, settings.gridY);
        snap.isSnapped = true;
    } else if (steps == RulerSteps::used) {
        snap.isSnapped |= mapper.SnapToStep(snap.point, isFreeX, isFreeY);
    }
    return snap;
}

std::optional<V3LineEnd> findLineEnd(const std::shared_ptr<CV3PageNode>& page, const CV3Mapper& mapper, POINT point,
                                     const CV3ObjectNode* except) {
    constexpr double reach = 5; // pixels
    const POINT pointer = mapper.DocToDevicePoint(point);
    const auto isNear = [&](const PathNode& node) {
        const POINT at = mapper.DocToDevicePoint(node.point);
        // Measured in pixels, so the reach is the same at each zoom: 3 across and 4 down is just
        // near enough.
        return std::hypot(double(at.x) - pointer.x, double(at.y) - pointer.y) <= reach;
    };
    for (const auto& layer : (*page)->layers | std::views::reverse) {
        if (!(*layer)->settings.IsOpen()) continue;
        for (const auto& object : (*layer)->objects | std::views::reverse) {
            if (object.get() == except || (*object)->GetOwner()) continue;
            // Texts on paths are derived from CV3Polyline too.
            if ((*object)->GetTypeCode() != CV3Polyline::typeCode) continue;
            const auto& line = static_cast<const CV3Polyline&>(*object->object);
            // A closed line has no end to continue, and front() needs at least one node.
            if (line.GetNodes().empty() || line.EndsMeet()) continue;
            if (isNear(line.GetNodes().front())) return V3LineEnd{{page, layer, object}, PathEnd::start};
            if (isNear(line.GetNodes().back())) return V3LineEnd{{page, layer, object}, PathEnd::end};
        }
    }
    return std::nullopt;
}
