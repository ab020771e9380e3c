/*
 * Keeps what a view shows as a zoom and a pair of points that coincide, one in pixels and one in
 * document units. set() changes zoom and centre together by putting the wanted centre at the
 * middle pixel of the client area, whereas scroll() moves just the pixel of the pair. show(),
 * scale() and center() first save zoom and centre in a list, and goBack() takes them off its end
 * again.
 */
#include "drawing/render/view_place.h"

#include <algorithm>
#include <cmath>

#include "platform/base/numbers.h"

namespace {
constexpr double smallestZoom = 1e-6, largestZoom = 20; // in pixels per document unit
constexpr size_t mostOldPlaces = 20;
} // namespace

RealPoint ViewPlace::middle() const {
    return {now.documentOrigin.x + (area.left + area.width() / 2.0 - now.viewOrigin.x) / now.zoom,
            now.documentOrigin.y + (area.top + area.height() / 2.0 - now.viewOrigin.y) / now.zoom};
}

void ViewPlace::set(double zoom, RealPoint at) {
    now.zoom = std::clamp(zoom, smallestZoom, largestZoom);
    now.documentOrigin = {roundHalfAway(at.x), roundHalfAway(at.y)};
    now.viewOrigin = {area.left + area.width() / 2, area.top + area.height() / 2};
}

RECT ViewPlace::shown() const {
    auto back = [this](int pixel, int viewOrigin, int documentOrigin) {
        return roundHalfAway(documentOrigin + (pixel - viewOrigin) / now.zoom);
    };
    return {back(area.left, now.viewOrigin.x, now.documentOrigin.x),
            back(area.top, now.viewOrigin.y, now.documentOrigin.y),
            back(area.right, now.viewOrigin.x, now.documentOrigin.x),
            back(area.bottom, now.viewOrigin.y, now.documentOrigin.y)};
}

void ViewPlace::setClient(const RECT& client) {
    // Must be read before the area changes, since middle() computes with it.
    const RealPoint at = middle();
    area = client;
    set(now.zoom, at);
}

void ViewPlace::remember() {
    before.push_back({now.zoom, middle()});
    if (before.size() > mostOldPlaces) before.erase(before.begin());
}

void ViewPlace::show(const RECT& rect) {
    remember();
    const PagePlace fitting = PagePlace::fit(rect, area);
    set(fitting.zoom, {(double(rect.left) + rect.right) / 2, (double(rect.top) + rect.bottom) / 2});
}

void ViewPlace::scale(double factor, const POINT* at) {
    remember();
    // Limited here as in set(), so that `change` belongs to the zoom that is really used. From
    // zoom 1 to 2, with the still point at 100 and the centre at 300, the new centre is 100 + 200
    // * 0.5 = 200: the point stays 200 pixels left of the centre.
    const double zoom = std::clamp(now.zoom * factor, smallestZoom, largestZoom), change = now.zoom / zoom;
    const RealPoint from = middle(), still = at ? RealPoint{double(at->x), double(at->y)} : from;
    set(zoom, {still.x + (from.x - still.x) * change, still.y + (from.y - still.y) * change});
}

void ViewPlace::center(const POINT& at, double zoom) {
    remember();
    set(zoom, {double(at.x), double(at.y)});
}

void ViewPlace::scroll(const SIZE& pixels) {
    now.viewOrigin = {cut(double(now.viewOrigin.x) - pixels.cx), cut(double(now.viewOrigin.y) - pixels.cy)};
}

bool ViewPlace::goBack() {
    if (before.empty()) return false;
    const Old old = before.back();
    before.pop_back();
    set(old.zoom, old.middle);
    return true;
}
