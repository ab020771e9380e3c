// Scrolls, zooms and resizes views.
#include <algorithm>

#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "platform/windows/messages.h"
#include "platform/windows/window.h"
#include "v3_engine/views/view.h"
#include "v3_engine/views/view_scene.h"

namespace {
// The page's corner is on a whole pixel, so that the page looks the same at any position, and the same as in pictures.
PagePlace placeOf(const CV3Mapper& mapper) {
    // `zoom` is the number of pixels per document unit, and it holds for both axes. With zoom 0.1,
    // device.left 0, page.left 0 and shown.left -500 the page's left edge is at pixel 50, so
    // viewOrigin 50 and documentOrigin 0 name the same spot.
    const RECT &device = mapper.GetDeviceRect(), &shown = mapper.GetShownRect(), &page = mapper.GetMeasure().page;
    const double scale = double(mapper.GetScaleNumerator()) / mapper.GetScaleDenominator();
    const double zoom = scale / mapper.GetMeasure().unitsPerInchX;
    return {zoom,
            {cutHalf(device.left + (double(page.left) - shown.left) * zoom),
             cutHalf(device.top + (double(page.top) - shown.top) * zoom)},
            {page.left, page.top}};
}

// Views have a minimum size, even if the window is smaller.
RECT soundClient(RECT client) {
    // Limits the corner first, so that the size is measured from it: {0, 0, -5, 300} becomes {0,
    // 0, 10, 300}, and {20, 0, 15, 300} becomes {20, 0, 30, 300}.
    constexpr LONG least = 10;
    client = {std::max<LONG>(client.left, 0), std::max<LONG>(client.top, 0), client.right < 0 ? least : client.right,
              client.bottom < 0 ? least : client.bottom};
    if (client.right <= client.left) client.right = client.left + least;
    if (client.bottom <= client.top) client.bottom = client.top + least;
    return client;
}

RECT rectOf(const CV3Bounds& bounds) { return {bounds.left, bounds.top, bounds.right, bounds.bottom}; }
} // namespace

// Common path of zooming and resizing. `move` changes the mapper, and the rest brings place,
// picture, scroll bars and editing in line with it. The state before the move is taken first,
// since makePicture needs the former place to stretch the old picture and zoomBack needs the
// former view.
template <typename Move>
void CV3View::moveTo(const Move& move, Before before) {
    const CV3Mapper::ViewState state = mapper.GetViewState();
    const PagePlace former = place;
    const RECT formerArea = mapper.GetDeviceRect();
    move();
    // The place puts the page's corner on a whole pixel, so the mapper has to follow it, or the
    // two would differ by a fraction of a pixel.
    place = placeOf(mapper);
    followPlace();
    if (before == Before::keep) {
        // Set after `move` has run, since the move of zoomBack reads the older value. So zoomBack
        // called twice returns to where it began.
        saved = state;
        if (const auto [view, fitted] = mapper.GetViewState(); page)
            data.settings.StorePageZoom(uint32_t(data.pages.IndexOf(*page)), {view, fitted});
    }
    // The running drawing and the parts in `news` refer to the former place, so both are given up,
    // and the whole area is requested.
    latest.drop();
    exported([&] { makePicture(&former, formerArea); });
    news.clear();
    drawAgain(mapper.GetDeviceRect());
    request();
    updateScrollBars();
    Update(nullptr, nullptr);
    input.OnViewMoved();
}

void CV3View::followPlace() {
    const RECT &area = mapper.GetDeviceRect(), &shown = mapper.GetShownRect();
    const auto unitAt = [&](LONG pixel, LONG POINT::*axis) {
        // Computed from `place` and not from the previous scroll, so that rounding doesn't add up.
        // For pixel 0 with viewOrigin 50, documentOrigin 0 and zoom 0.1 it gives -500.
        return place.documentOrigin.*axis + cut((double(pixel) - place.viewOrigin.*axis) / place.zoom);
    };
    mapper.Scroll(unitAt(area.left, &POINT::x) - shown.left, unitAt(area.top, &POINT::y) - shown.top);
}

// Until the page is drawn in its new size, the old picture is shown stretched.
void CV3View::makePicture(const PagePlace* former, const RECT& formerArea) {
    constexpr double most = 64; // largest and smallest scale of the old picture
    const RECT& area = mapper.GetDeviceRect();
    auto fresh = std::make_unique<Canvas>(area.width(), area.height());
    if (*fresh) scene().drawSheet(fresh->dc(), area);
    const double growth = former && former->zoom > 0 ? place.zoom / former->zoom : 0;
    if (*fresh && picture && growth > 1 / most && growth < most) {
        const auto at = [&](LONG pixel, LONG POINT::*axis) {
            // Goes from the old pixel to the document and on to the new pixel. From zoom 0.1 and
            // viewOrigin 50 to zoom 0.2 and viewOrigin 20, with documentOrigin 0, pixel 150 is
            // unit 1000 and lands at 220.
            const double unit =
                (double(pixel) - former->viewOrigin.*axis) / former->zoom + former->documentOrigin.*axis;
            return cutHalf((unit - place.documentOrigin.*axis) * place.zoom + place.viewOrigin.*axis);
        };
        const LONG left = at(formerArea.left, &POINT::x), top = at(formerArea.top, &POINT::y);
        StretchBlt(fresh->dc(), left - area.left, top - area.top, at(formerArea.right, &POINT::x) - left,
                   at(formerArea.bottom, &POINT::y) - top, picture->dc(), 0, 0, picture->width, picture->height,
                   SRCCOPY);
    }
    // Without memory for the canvas the view has no picture: show and take then skip the copying,
    // and SetClient returns E_FAIL.
    picture = *fresh ? std::move(fresh) : nullptr;
}

HRESULT CV3View::SetClient(const RECT* client) {
    if (!client) return E_INVALIDARG;
    const RECT next = soundClient(*client);
    if (next == mapper.GetDeviceRect() && picture) return S_OK;
    const Holder<IV3View> self(this);
    // A new size is not a zoom command, so zoomBack and the stored zoom of the page keep their
    // values.
    moveTo([&] { mapper.SetDeviceRect(next); }, Before::forget);
    return picture ? S_OK : E_FAIL;
}

HRESULT CV3View::SetMargins(const RECT& to, bool apply) {
    // Kept also without `apply`, since WM_SIZE uses them later.
    margins = to;
    if (!apply) return S_OK;
    const RECT client = GetClientRect(window);
    const RECT inner = {client.left + margins.left, client.top + margins.top, client.right - margins.right,
                        client.bottom - margins.bottom};
    return SetClient(&inner);
}

// ---- zoom -----------------------------------------------------------------------------------------------------------

HRESULT CV3View::Zoom(int code, const V3ZoomPlace* at) {
    if (code > zoomBack) return E_NOTIMPL;
    V3ZoomRecord record;
    if (at) record.place = *at;
    return ZoomCommand(code, at ? &record : nullptr);
}

HRESULT CV3View::ZoomCommand(int code, const V3ZoomRecord* record) {
    using Margin = CV3Mapper::Margin;
    // The cases that use `record` read it without a test, so a code that needs it has to be listed
    // here.
    constexpr int needRecord[] = {zoomInAt, zoomOutAt, zoomRectWithEdge, zoomRect, zoomRulerRect, zoomIn4At};
    if (!record && std::ranges::find(needRecord, code) != std::end(needRecord)) return E_INVALIDARG;
    const Holder<IV3View> self(this);
    stayOnPages();
    const auto showBounds = [&](const CV3Bounds& bounds) {
        // If the bounds aren't valid, the view stays as it is, and the command still returns S_OK.
        if (bounds.valid) moveTo([&] { mapper.SetView(rectOf(bounds), Margin::wide); });
    };
    const auto point = [&] { return mapper.DeviceToDocPoint(record->place.point); };
    const auto rect = [&] { return mapper.DeviceToDocRect(record->place.rect); };
    switch (code) {
    case zoomAll: moveTo([&] { mapper.FitAll(); }); break;
    case zoomPage: moveTo([&] { mapper.FitPage(); }); break;
    case zoomPageObjects:
        if (page) showBounds(data.GetContentBounds(*page));
        break;
    case zoomSelection:
        if (page && data.selection.GetPage() == page)
            showBounds(data.GetContentBounds(*page, {.ownOnly = true, .selectedOnly = true}));
        break;
    case zoomIn: moveTo([&] { mapper.ZoomIn(); }); break;
    case zoomInAt: moveTo([&] { mapper.ZoomInAt(point()); }); break;
    case zoomOut: moveTo([&] { mapper.ZoomOut(); }); break;
    case zoomOutAt: moveTo([&] { mapper.ZoomOut(); }); return E_NOTIMPL;
    case zoomRectWithEdge: moveTo([&] { mapper.SetView(rect(), Margin::wide); }); break;
    case zoomRect: moveTo([&] { mapper.SetView(rect(), Margin::none); }); break;
    case zoomBack:
        if (!saved) return S_FALSE;
        moveTo([&] { mapper.SetViewState(*saved); });
        break;
    case zoomRulerRect:
        moveTo([&] { mapper.SetView(mapper.FromRulerRect(record->ruler, &CV3Unit::Of(record->unit)), Margin::none); });
        break;
    case zoomIn4At:
        moveTo([&] {
            // Converted once, since after the first step the same pixel may show another point of
            // the document. Both steps are in one move, so zoomBack undoes them together.
            const POINT at = point();
            mapper.ZoomInAt(at);
            mapper.ZoomInAt(at);
        });
        break;
    case zoomPageOnce:
        moveTo([&] {
            mapper.FitPage();
            mapper.SetView(mapper.GetMeasure().page, Margin::wide);
        });
        break;
    default: return E_NOTIMPL;
    }
    return S_OK;
}

// ---- scrolling ------------------------------------------------------------------------------------------------------

HRESULT CV3View::GetScrollData(V3ScrollData* scroll) {
    if (!scroll) return E_INVALIDARG;
    const CV3Measure& measure = mapper.GetMeasure();
    const RECT &device = mapper.GetDeviceRect(), &shown = mapper.GetShownRect();
    const auto fill = [](V3ScrollData::Axis& axis, int32_t length, int pixels, V3ScrollData::Steps steps,
                         const auto& toUnits) {
        const auto step = [&](int given, int percent) {
            // A step of 0 pixels means a share of the visible length: for 1000 pixels a page step
            // is 800 and a line step 100, and at 0.1 pixels per unit that is 8000 and 1000 units.
            // The minimum of 1 unit keeps a step from doing nothing at high zoom.
            return std::max(toUnits(given != 0 ? given : pixels * percent / 100), 1);
        };
        axis = {0, length, step(steps.page, 80), step(steps.line, 10), std::max(toUnits(pixels), 1)};
        return int32_t(toUnits(pixels) < length);
    };
    scroll->scrollsHorizontally = fill(scroll->horizontal, measure.width, device.width(), scroll->horizontalPixels,
                                       [this](int pixels) { return mapper.DeviceToDocLengthX(pixels); });
    scroll->scrollsVertically = fill(scroll->vertical, measure.height, device.height(), scroll->verticalPixels,
                                     [this](int pixels) { return mapper.DeviceToDocLengthY(pixels); });
    scroll->position = {shown.left, shown.top};
    return S_OK;
}

HRESULT CV3View::ScrollBy(const SIZE* way, bool inDocumentUnits) {
    if (!way) return E_INVALIDARG;
    const Holder<IV3View> self(this);
    V3ScrollData scroll;
    GetScrollData(&scroll);
    const CV3Measure& measure = mapper.GetMeasure();
    const RECT& shown = mapper.GetShownRect();
    // The distance in whole pixels, limited to the area of the document.
    const auto pixels = [&](LONG length, bool isScrolled, LONG low, LONG high, LONG most) {
        // An axis with a scroll bar doesn't move if its whole length is visible; without a bar
        // just the limits below apply.
        if (!isScrolled) return 0;
        const double units = inDocumentUnits ? length : length / place.zoom;
        // Keeps the visible part between 0 and `most`: if it ends at 9500 of 10000, a way of 1000
        // units is cut to 500, or 50 pixels at zoom 0.1. The lower limit is applied last, so it
        // wins if the visible part is longer than the document.
        return roundHalfAway(std::max(std::min(units, double(most) - high), -double(low)) * place.zoom);
    };
    const SIZE seen = {
        pixels(way->cx, !bars[0].window || scroll.scrollsHorizontally, shown.left, shown.right, measure.width),
        pixels(way->cy, !bars[1].window || scroll.scrollsVertically, shown.top, shown.bottom, measure.height)};
    if (seen.cx == 0 && seen.cy == 0) return S_OK;
    exported([&] { scrollPixels(seen); });
    updateScrollBars();
    return S_OK;
}

// Moves the visible part of the picture at once. The other parts follow when they are drawn.
void CV3View::scrollPixels(const SIZE& way) {
    // Puts the part underway back into `dirty`, from where it is moved along with the others
    // below. That needs the coordinates from before the scroll.
    stopDrawing();
    place.viewOrigin = {place.viewOrigin.x - way.cx, place.viewOrigin.y - way.cy};
    followPlace();
    const RECT& area = mapper.GetDeviceRect();
    auto moved = std::make_unique<Canvas>(area.width(), area.height());
    if (!*moved || !picture) return drawAgain(area);
    scene().drawSheet(moved->dc(), area);
    BitBlt(moved->dc(), -way.cx, -way.cy, picture->width, picture->height, picture->dc(), 0, 0, SRCCOPY);
    picture = std::move(moved);

    // The strips that the moved picture doesn't cover. For a width of 800 and way.cx 30 the right
    // strip is 770 to 800, and the left one runs from 0 to -30, which is empty and drops out.
    std::vector<RECT> bared = {{area.left, area.top, area.left - way.cx, area.bottom},
                               {area.right - way.cx, area.top, area.right, area.bottom},
                               {area.left, area.top, area.right, area.top - way.cy},
                               {area.left, area.bottom - way.cy, area.right, area.bottom}};
    while (!dirty.empty()) {
        const RECT part = dirty.take(INT32_MAX);
        bared.push_back({part.left - way.cx, part.top - way.cy, part.right - way.cx, part.bottom - way.cy});
    }
    int64_t size = 0;
    for (RECT& part : bared) {
        part = intersection(part, area);
        if (!part.empty()) size += int64_t(part.width()) * part.height();
    }
    // The parts overlap, so drawing everything is faster.
    if (size > int64_t(area.width()) * area.height()) bared = {area};
    for (const RECT& part : bared)
        drawAgain(part);
    news.clear();
    Update(nullptr, nullptr);
    request();
    input.OnViewMoved();
}

HRESULT CV3View::ScrollEnd() {
    // ScrollBy leaves the bars alone if nothing moves, so the thumb may be elsewhere when the user
    // lets it go; this sets it to the real position.
    updateScrollBars();
    return S_OK;
}

HRESULT CV3View::SetScrollBars(HWND horizontal, int horizontalBar, HWND vertical, int verticalBar) {
    bars[0] = {horizontal, horizontalBar};
    bars[1] = {vertical, verticalBar};
    updateScrollBars();
    return S_OK;
}

void CV3View::updateScrollBars() {
    V3ScrollData scroll;
    GetScrollData(&scroll);
    const auto set = [](const ScrollBar& bar, const V3ScrollData::Axis& axis, LONG position) {
        if (!bar.window) return;
        // SIF_DISABLENOSCROLL disables a bar that isn't needed instead of hiding it, since hiding
        // a window's own bar would change its client area.
        SetScrollInfo(
            bar.window, bar.bar,
            {SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL, axis.first, axis.last, axis.visible, position},
            true);
    };
    set(bars[0], scroll.horizontal, scroll.position.x);
    set(bars[1], scroll.vertical, scroll.position.y);
}

void CV3View::scrollTo(bool isVertical, int request) {
    const ScrollBar& bar = bars[isVertical];
    V3ScrollData scroll;
    GetScrollData(&scroll);
    SCROLLINFO info{SIF_ALL};
    const bool isScrolled = isVertical ? scroll.scrollsVertically : scroll.scrollsHorizontally;
    if (!bar.window || !isScrolled || !GetScrollInfo(bar.window, bar.bar, &info)) return;
    const V3ScrollData::Axis& axis = isVertical ? scroll.vertical : scroll.horizontal;
    const LONG now = isVertical ? scroll.position.y : scroll.position.x;
    double next = now;
    switch (request) {
    case SB_LINEUP: next -= axis.line; break;
    case SB_LINEDOWN: next += axis.line; break;
    case SB_PAGEUP: next -= axis.page; break;
    case SB_PAGEDOWN: next += axis.page; break;
    case SB_THUMBPOSITION:
    // Read from the scroll bar, since the message has just 16 bits for the position and document
    // units can exceed that.
    case SB_THUMBTRACK: next = info.nTrackPos; break;
    case SB_TOP: next = axis.first; break;
    // Further than the view can go; ScrollBy limits it. With 10000 units, 2000 of them visible
    // from 3000, the way is 7000, cut to 5000, and the view ends at 8000 to 10000.
    case SB_BOTTOM: next = axis.last; break;
    case SB_ENDSCROLL: ScrollEnd(); return;
    default: return;
    }
    const LONG way = cut(next - now);
    const SIZE units = isVertical ? SIZE{0, way} : SIZE{way, 0};
    ScrollBy(&units, true);
}

HRESULT CV3View::ProcessMessage(const MSG* message) {
    if (!message) return E_INVALIDARG;
    if (message->hwnd != window) return S_FALSE;
    const Holder<IV3View> self(this);
    if (exported([&] { return input.Process(*message); })) return S_OK;
    const int request = int(message->wParam & 0xFFFF);
    switch (message->message) {
    // The size is read from the window, not from the message, and the kept margins are taken off
    // again.
    case WM_SIZE: SetMargins(margins, true); return S_OK;
    case WM_HSCROLL: scrollTo(false, request); return S_FALSE;
    case WM_VSCROLL: scrollTo(true, request); return S_FALSE;
    default: return S_FALSE;
    }
}

// ---- rulers ---------------------------------------------------------------------------------------------------------

HRESULT CV3View::MapRulerPoint(POINT* pixel, double (*point)[2], const CV3Mapper* unit, bool toRuler) {
    if (!pixel || !point || !unit) return E_INVALIDARG;
    auto& [x, y] = *point;
    if (toRuler) {
        // Two mappers take part: the view's own goes between pixels and the document, and `unit`
        // between the document and the ruler with its own origin and unit.
        const POINT place = mapper.DeviceToDocPoint(*pixel);
        x = unit->ToRulerX(place.x);
        y = unit->ToRulerY(place.y);
    } else {
        *pixel = mapper.DocToDevicePoint({unit->FromRulerX(x), unit->FromRulerY(y)});
    }
    return S_OK;
}

HRESULT CV3View::MapRulerRect(RECT* pixels, RulerRect* rect, const CV3Mapper* unit, bool toRuler) {
    if (!pixels || !rect || !unit) return E_INVALIDARG;
    if (toRuler) {
        // RulerRect holds left, right, top, bottom, unlike RECT, so the order matters here.
        const RECT place = mapper.DeviceToDocRect(*pixels);
        *rect = {unit->ToRulerX(place.left), unit->ToRulerX(place.right), unit->ToRulerY(place.top),
                 unit->ToRulerY(place.bottom)};
    } else {
        *pixels = mapper.DocToDeviceRect(unit->FromRulerRect(*rect));
    }
    return S_OK;
}

HRESULT CV3View::MapUnitPoint(SIZE* pixels, double (*size)[2], const CV3Mapper* unit, bool toUnits) {
    if (!pixels || !size || !unit) return E_INVALIDARG;
    auto& [x, y] = *size;
    if (toUnits) {
        // Converts lengths, not positions, so neither the scroll position nor the ruler's origin
        // has an effect.
        const SIZE length = mapper.DeviceToDocSize(*pixels);
        x = unit->ToUnitsX(length.cx);
        y = unit->ToUnitsY(length.cy);
    } else {
        *pixels = mapper.DocToDeviceSize({unit->FromUnitsX(x), unit->FromUnitsY(y)});
    }
    return S_OK;
}
