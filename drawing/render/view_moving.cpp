// Scrolls and zooms a view.
#include <algorithm>

#include "drawing/document/document_mapper.h"
#include "drawing/document/view_bits.h"
#include "drawing/render/view.h"
#include "drawing/render/view_scene.h"
#include "drawing/services/tool_events.h"
#include "platform/base/exported.h"
#include "platform/geometry/plane.h"
#include "platform/windows/window.h"

// Has to follow each change of `view`, because toView() and the mappers given to tools depend on
// `mapper`.
void CPaint::mapPlace() {
    const PagePlace& place = view.place();
    mapper->SetMapping(place.zoom, place.viewOrigin, place.documentOrigin);
}

// Tools are held while the old place is still valid. updateScrollBars() needs the new mapping. The
// part underway belongs to the old place and is dropped without being put back, as drawAgain()
// marks everything.
void CPaint::moveTo(const ViewPlace& next) {
    holdTools(ToolEvent::viewMoves);
    view = next;
    mapPlace();
    updateScrollBars();
    latest.drop();
    drawAgain(nullptr);
}

RECT CPaint::boundsOf(int walkFlags) const {
    // Remains RECT() if the document can't tell the bounds, which Zoom() treats like a page
    // without objects.
    RECT bounds;
    const auto shown = Holder<IVnxDocument>::query(owner.get());
    if (shown) shown->GetPageBounds(page, uint32_t(walkFlags), nullptr, nullptr, &bounds);
    return bounds;
}

HRESULT CPaint::Zoom(int mode, void* data) {
    constexpr double step = 2;
    const auto* at = static_cast<const POINT*>(data);
    RECT sheet = *document.GetPageRect();
    if (drawState & showGeometry) { // includes the border of the page
        // A fiftieth of the longer side: a sheet of 21000 by 29700 gets 594 units on each side.
        const int edge = std::max(sheet.width(), sheet.height()) / 50;
        sheet = grown(sheet, edge);
    }
    // The modes change a copy, so returning early leaves the view where it was.
    ViewPlace next = view;
    const double wholeZoom = PagePlace::fit(sheet, next.client()).zoom;
    // Goes to the given multiple of the zoom that fits the sheet, or back to the whole sheet if it
    // is already reached. With wholeZoom 0.1 and factor 4, the limit is 0.396 instead of 0.4, so
    // that rounding doesn't prevent the way back. It dereferences `at`, so it may only be called
    // once `data` is known not to be null.
    auto toggle = [&](double factor) {
        if (next.place().zoom >= wholeZoom * factor * 0.99)
            next.show(sheet);
        else
            next.center(*at, wholeZoom * factor);
    };
    switch (mode) {
    case wholeSheet:
    case wholePage: next.show(sheet); break;
    case allObjects:
    case pageContents:
    case selectedObjects: {
        const RECT bounds = boundsOf(mode == selectedObjects ? int(onlySelected) : 0);
        // An empty selection changes nothing, whereas a page without objects is shown as a whole
        // sheet.
        if (bounds == RECT() && mode == selectedObjects) return S_FALSE;
        next.show(bounds == RECT() ? sheet : bounds);
        break;
    }
    case zoomIn: next.scale(step, nullptr); break;
    case zoomOut: next.scale(1 / step, nullptr); break;
    case previousZoom:
        if (!next.goBack()) return S_FALSE;
        break;
    default:
        // The modes above ignore `data`; those below read it as a point, a rectangle or a state,
        // depending on the mode.
        if (!data) return E_INVALIDARG;
        switch (mode) {
        case zoomInAt: next.scale(step, at); break;
        case zoomOutAt: next.scale(1 / step, at); break;
        case zoomToRectangle: next.show(*static_cast<const RECT*>(data)); break;
        case zoomToState: next.show(static_cast<const tagVNXZOOMSTATE*>(data)->shown); break;
        case fourTimesAt: toggle(4); break;
        case twiceAt: toggle(2); break;
        default: return E_INVALIDARG;
        }
    }
    moveTo(next);
    return S_OK;
}

HRESULT CPaint::GetZoomState(tagVNXZOOMSTATE* state) {
    if (!state) return E_INVALIDARG;
    *state = {0, view.shown()};
    return S_OK;
}

HRESULT CPaint::ScrollBy(const SIZE* pixels, uint32_t) {
    if (!pixels) return E_INVALIDARG;
    if (pixels->cx == 0 && pixels->cy == 0) return S_OK;
    const SIZE way = *pixels;
    holdTools(ToolEvent::viewMoves);
    // Has to be asked before drop(). If parts were outstanding, their places in `dirty` would be
    // wrong after the move, so everything is drawn again.
    const bool wasWhole = dirty.empty() && !latest.isWaiting();
    latest.drop();
    view.scroll(way);
    mapPlace();
    // Moves the part that remains visible at once. The rest is drawn later.
    const bool hasMoved = exported([&] { return scrollPicture(way); });
    const RECT& area = view.client();
    if (hasMoved && wasWhole) {
        // Of each opposite pair at most one strip has an area: with a width of 800 and way.cx 30,
        // the right one covers 770 to 800 and the left one ends before it begins. If the way is
        // longer than the window, the intersection limits the strip to the whole area.
        for (const RECT& strip : {RECT{area.left, area.top, area.left - way.cx, area.bottom},
                                  RECT{area.right - way.cx, area.top, area.right, area.bottom},
                                  RECT{area.left, area.top, area.right, area.top - way.cy},
                                  RECT{area.left, area.bottom - way.cy, area.right, area.bottom}})
            dirty.add(intersection(strip, area));
    } else {
        dirty.clear();
        dirty.add(area);
    }
    // Inside an update, for example while objects are dragged, drawing would be delayed until its end, so it is done
    // now.
    if (updates > 0 && !isAway) exported([this] { return drawAtOnce(); }, E_OUTOFMEMORY);
    // The next line shows the whole client area, even inside an update, so single parts needn't be
    // shown again.
    news.clear();
    Update(nullptr, nullptr);
    request();
    return S_OK;
}

// Expects `view` to be scrolled already, since the paper is drawn for the new place. A positive
// distance moves the picture left or up, and the uncovered strip shows paper until it is drawn.
bool CPaint::scrollPicture(const SIZE& pixels) {
    if (!picture) return false;
    auto moved = std::make_unique<Canvas>(picture->width, picture->height);
    if (!*moved) return false;
    ViewScene(document, page, device, drawState, view.place()).drawPaper(moved->dc(), view.client());
    BitBlt(moved->dc(), -pixels.cx, -pixels.cy, picture->width, picture->height, picture->dc(), 0, 0, SRCCOPY);
    picture = std::move(moved);
    return true;
}

// ScrollBy() doesn't adjust the bars, so their range stays fixed while the thumb is dragged and is
// brought up to date here.
HRESULT CPaint::ScrollEnd() {
    updateScrollBars();
    return S_OK;
}

HRESULT CPaint::EnableScroll(HWND horizontal, int horizontalBar, HWND vertical, int verticalBar) {
    bars[0] = {horizontal, horizontalBar};
    bars[1] = {vertical, verticalBar};
    updateScrollBars();
    return S_OK;
}

// Allows scrolling half a window beyond the page.
void CPaint::updateScrollBars() {
    const RECT sheet = toView(*document.GetPageRect()), &area = view.client();
    auto set = [](const ScrollBar& bar, int from, int to, int start, int end) {
        if (!bar.window) return;
        // For a sheet from 100 to 500 in a window from 0 to 800, room is 400, first -300 and last
        // 900. The bar gets the range 0 to 1200, a page of 800 and the position 300. Including
        // start and end keeps the position valid if the view is farther away.
        const int room = (end - start) / 2, first = std::min(from - room, start), last = std::max(to + room, end);
        SetScrollInfo(bar.window, bar.bar,
                      {SIF_RANGE | SIF_PAGE | SIF_POS, 0, last - first, end - start, start - first}, true);
    };
    set(bars[0], sheet.left, sheet.right, area.left, area.right);
    set(bars[1], sheet.top, sheet.bottom, area.top, area.bottom);
}

HRESULT CPaint::scrollTo(const ScrollBar& bar, bool isVertical, int request) {
    SCROLLINFO info{SIF_ALL};
    if (!bar.window || !GetScrollInfo(bar.window, bar.bar, &info)) return S_FALSE;
    const int line = std::max(info.nPage / 10, 1);
    int way = 0;
    switch (request) {
    case SB_LINEUP: way = -line; break;
    case SB_LINEDOWN: way = line; break;
    case SB_PAGEUP: way = -info.nPage; break;
    case SB_PAGEDOWN: way = info.nPage; break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: way = info.nTrackPos - info.nPos; break;
    case SB_TOP: way = -info.nPos; break;
    case SB_BOTTOM: way = info.nMax - info.nPage - info.nPos; break;
    // SB_ENDSCROLL arrives here when the user lets go of the bar.
    default: return ScrollEnd();
    }
    // SetScrollInfo() returns the position after limiting it, so the view moves only as far as the
    // bar did. With position 300, range 1200 and page 800, the limit is 401, and SB_PAGEDOWN
    // scrolls 101 pixels.
    way = SetScrollInfo(bar.window, bar.bar, {.fMask = SIF_POS, .nPos = info.nPos + way}, true) - info.nPos;
    const SIZE pixels = isVertical ? SIZE{0, way} : SIZE{way, 0};
    return ScrollBy(&pixels, 0);
}

HRESULT CPaint::GetDefaultMapper(IVnxMapper** out) { return CreateViewMapper(out, true); }
HRESULT CPaint::CreateViewMapper(IVnxMapper** out, bool follows) {
    if (!out) return E_INVALIDARG;
    return exported(
        [&] {
            *out = mapper->CreateViewMapper(follows, false).release();
            return S_OK;
        },
        E_OUTOFMEMORY);
}

RECT CPaint::toView(const RECT& area) const {
    RECT pixels;
    mapper->GetVnxMapper()->TransformRects(&area, &pixels, 1);
    return pixels;
}
