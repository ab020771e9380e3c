#include "drawing/render/view.h"

#include <algorithm>

#include "drawing/document/document_mapper.h"
#include "drawing/document/guidelines.h"
#include "drawing/document/notifications.h"
#include "drawing/document/view_bits.h"
#include "drawing/painting/make_draw_context.h"
#include "drawing/plugins/tool_input.h"
#include "drawing/render/view_scene.h"
#include "drawing/services/class_table.h"
#include "drawing/services/library.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/tool_events.h"
#include "drawing/services/ui_manager.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/windows/window.h"

namespace {
template <typename Value>
HRESULT tell(Value* out, const Value& value) {
    if (!out) return E_INVALIDARG;
    *out = value;
    return S_OK;
}

IUnknown* componentOf(const CKWDoc& document) { return document.GetKWDocIUnknown(); }

struct LibraryThread {
    LibraryThread() { KmfThreadInit(0); }
    ~LibraryThread() { KmfThreadDone(0); }
};
} // namespace

CPaint::CPaint(CKWDoc& document, HWND window, const RECT* area)
    : document(document)
    , owner(Holder<IUnknown>::take(componentOf(document)))
    , window(window)
    , mapper(std::make_unique<CMapper>()) {
    device.quality = KmfGetRedrawQuality();
    mapper->OInit(document.GetSheetUnit(), document.GetUserUnit(), {});
    const RECT client = area ? *area : GetClientRect(window);
    view.setClient(client);
    view.show(*document.GetPageRect());
    activatePage(true);
    placeChanged();
}

CPaint::~CPaint() {
    latest.drop();
    queue.stop();
    activatePage(false);
}

void CPaint::activatePage(bool on) {
    Holder<IVnxPageActivation> pages;
    const auto shown = Holder<IVnxDocument>::query(owner.get());
    if (!shown || FAILED(shown->GetPageActivation(pages.out())) || !pages) return;
    on ? pages->ActivatePage(page) : pages->DeactivatePage(page);
}

uint32_t CPaint::Release() {
    const Holder<CPaintServer> list(document.views());
    const uint32_t left = Component::Release();
    // Only the list knows it still, and gives the last reference back now. The document may go with it.
    if (left != 1 || !list || std::exchange(isLeaving, true)) return left;
    tellClosed();
    list->remove(this);
    return left;
}

// Tools hold the view that they work in until they hear of this.
void CPaint::tellClosed() {
    if (std::exchange(isClosed, true)) return;
    ViewEvent record{.view = this};
    KmfToolSendEventToDocument(owner.get(), nullptr, ToolEvent::viewClosed, &record);
}

// ---- state ----------------------------------------------------------------------------------------------------------

HRESULT CPaint::Command(int code, void*) {
    switch (code) {
    case beginUpdate: ++updates; return S_OK;
    case endUpdate:
        if (updates == 0) return E_UNEXPECTED;
        if (--updates == 0) request();
        return S_OK;
    case leaveDatabase:
        isAway = true;
        gate.close();
        return S_OK;
    case enterDatabase:
        gate.open();
        isAway = false;
        request();
        return S_OK;
    default: return S_FALSE;
    }
}

HRESULT CPaint::GetDocument(IVnxDocument** out) {
    return tell(out, Holder<IVnxDocument>::query(owner.get()).release());
}
HRESULT CPaint::GetHWND(HWND* out) { return tell(out, window); }
HRESULT CPaint::GetDeviceType(DrawDevice* out) { return tell(out, device); }
HRESULT CPaint::GetDrawState(uint32_t* out) { return tell(out, drawState); }
HRESULT CPaint::GetCurrentPage(int* out) { return tell(out, page); }
HRESULT CPaint::GetClient(RECT* out) { return tell(out, view.client()); }

HRESULT CPaint::SetDeviceType(const DrawDevice* record) {
    if (!record) return E_INVALIDARG;
    device = *record;
    return DrawDocument(nullptr);
}

HRESULT CPaint::SetDrawState(uint32_t state) {
    const uint32_t changed = std::exchange(drawState, state) ^ state;
    return changed & ~showToolMarks ? DrawDocument(nullptr) : S_OK;
}

HRESULT CPaint::SetRedrawQuality(int quality) {
    if (quality < DrawDevice::onlyOutlines || quality > DrawDevice::smooth) return E_INVALIDARG;
    if (quality == device.quality) return S_OK;
    device.quality = quality;
    return DrawDocument(nullptr);
}

HRESULT CPaint::SetCurrentPage(int number) {
    if (!document.GetPage(number)) return E_INVALIDARG;
    if (number == page) return S_OK;
    activatePage(false);
    page = number;
    activatePage(true);
    struct {
        uint32_t size = sizeof(*this);
        int32_t kind = 1;
        IVnxView* view;
    } record{.view = this};
    KmfToolSendEventToDocument(owner.get(), nullptr, CoreNotify::viewPageChange, &record);
    return DrawDocument(nullptr);
}

HRESULT CPaint::SetClient(const RECT* client) {
    if (!client) return E_INVALIDARG;
    if (*client == view.client()) return S_OK;
    view.setClient(*client);
    placeChanged();
    return S_OK;
}

HRESULT CPaint::SetOrigin(const POINT* origin) {
    if (!origin) return E_INVALIDARG;
    return drawState & (showDots | showLines) ? DrawDocument(nullptr) : S_OK;
}

HRESULT CPaint::GetViewUIManager(IVnxUIManager** out, bool create) {
    if (!out) return E_INVALIDARG;
    if (!manager && create) {
        manager = createObject<IVnxUIManager>(CLSID_VnxUIManager);
        const auto tools = Holder<IVnxToolHost>::query(owner.get());
        if (manager) manager->SetContext(0, this, tools.get());
    }
    *out = Holder(manager).release();
    return *out ? S_OK : S_FALSE;
}

// ---- place ----------------------------------------------------------------------------------------------------------

void CPaint::placeChanged() {
    const PagePlace& place = view.place();
    mapper->SetMapping(place.zoom, place.viewOrigin, place.documentOrigin);
    updateScrollBars();
    latest.drop();
    drawAgain(nullptr);
}

RECT CPaint::boundsOf(int walkFlags) const {
    RECT bounds;
    const auto shown = Holder<IVnxDocument>::query(owner.get());
    if (shown) shown->GetPageBounds(page, uint32_t(walkFlags), nullptr, nullptr, &bounds);
    return bounds;
}

HRESULT CPaint::Zoom(int mode, void* data) {
    constexpr double step = 2;
    const auto* at = static_cast<const POINT*>(data);
    RECT sheet = *document.GetPageRect();
    if (drawState & showGeometry) { // its edges are to be seen
        const int edge = std::max(sheet.width(), sheet.height()) / 50;
        sheet = {sheet.left - edge, sheet.top - edge, sheet.right + edge, sheet.bottom + edge};
    }
    const double wholeZoom = PagePlace::fit(sheet, view.client()).zoom;
    auto toggle = [&](double factor) {
        if (view.place().zoom >= wholeZoom * factor * 0.99)
            view.show(sheet);
        else
            view.center(*at, wholeZoom * factor);
    };
    switch (mode) {
    case wholeSheet:
    case wholePage: view.show(sheet); break;
    case allObjects:
    case pageContents:
    case selectedObjects: {
        const RECT bounds = boundsOf(mode == selectedObjects ? int(onlySelected) : 0);
        if (bounds == RECT() && mode == selectedObjects) return S_FALSE;
        view.show(bounds == RECT() ? sheet : bounds);
        break;
    }
    case zoomIn: view.scale(step, nullptr); break;
    case zoomOut: view.scale(1 / step, nullptr); break;
    case previousZoom:
        if (!view.goBack()) return S_FALSE;
        break;
    default:
        if (!data) return E_INVALIDARG;
        switch (mode) {
        case zoomInAt: view.scale(step, at); break;
        case zoomOutAt: view.scale(1 / step, at); break;
        case zoomToRectangle: view.show(*static_cast<const RECT*>(data)); break;
        case zoomToState: view.show(static_cast<const tagVNXZOOMSTATE*>(data)->shown); break;
        case fourTimesAt: toggle(4); break;
        case twiceAt: toggle(2); break;
        default: return E_INVALIDARG;
        }
    }
    placeChanged();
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
    const bool isComplete = dirty.empty() && !latest.isWaiting();
    view.scroll(*pixels);
    const PagePlace& place = view.place();
    mapper->SetMapping(place.zoom, place.viewOrigin, place.documentOrigin);
    latest.drop();
    if (!picture) return S_OK;
    // What stays in sight moves at once; the rest follows when it is drawn.
    const RECT& area = view.client();
    const ViewScene scene(document, page, device, drawState, place);
    auto moved = std::make_unique<Canvas>(picture->width, picture->height);
    if (*moved) {
        scene.drawPaper(moved->dc(), area);
        BitBlt(moved->dc(), -pixels->cx, -pixels->cy, picture->width, picture->height, picture->dc(), 0, 0, SRCCOPY);
        picture = std::move(moved);
        Update(nullptr, nullptr);
    }
    const RECT left = {area.left, area.top, area.left - pixels->cx, area.bottom};
    const RECT right = {area.right - pixels->cx, area.top, area.right, area.bottom};
    const RECT top = {area.left, area.top, area.right, area.top - pixels->cy};
    const RECT bottom = {area.left, area.bottom - pixels->cy, area.right, area.bottom};
    const RECT strips = boxAroundBoth(boxAroundBoth(left, right), boxAroundBoth(top, bottom));
    drawAgain(isComplete ? &strips : nullptr);
    return S_OK;
}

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

// Half a window of free room around the page.
void CPaint::updateScrollBars() {
    const RECT sheet = toView(*document.GetPageRect()), &area = view.client();
    auto set = [](const ScrollBar& bar, int from, int to, int start, int end) {
        if (!bar.window) return;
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
    default: return ScrollEnd();
    }
    way = SetScrollInfo(bar.window, bar.bar, {.fMask = SIF_POS, .nPos = info.nPos + way}, true) - info.nPos;
    const SIZE pixels = isVertical ? SIZE{0, way} : SIZE{way, 0};
    return ScrollBy(&pixels, 0);
}

HRESULT CPaint::GetDefaultMapper(IVnxMapper** out) { return CreateViewMapper(out, true); }
HRESULT CPaint::CreateViewMapper(IVnxMapper** out, bool follows) {
    if (!out) return E_INVALIDARG;
    return exported([&] { return tell<IVnxMapper*>(out, mapper->CreateViewMapper(follows, false).release()); },
                    E_OUTOFMEMORY);
}

RECT CPaint::toView(const RECT& area) const {
    RECT pixels;
    mapper->GetVnxMapper()->TransformRects(&area, &pixels, 1);
    return pixels;
}

// ---- drawing --------------------------------------------------------------------------------------------------------

HRESULT CPaint::DrawDocument(const RECT* area) {
    if (!area) {
        drawAgain(nullptr);
        return S_OK;
    }
    constexpr int reach = 3; // edges are rounded, and hairlines have a width
    const RECT pixels = toView(*area);
    const RECT larger = {pixels.left - reach, pixels.top - reach, pixels.right + reach, pixels.bottom + reach};
    drawAgain(&larger);
    return S_OK;
}

void CPaint::drawAgain(const RECT* part) {
    if (!part) dirty.clear();
    dirty.add(part ? commonPart(*part, view.client()) : view.client());
    request();
}

// One drawing at a time: what changes meanwhile waits for its turn, so that fast changes don't starve each other. Where
// the document doesn't rest long enough for a large part, smaller ones are drawn.
void CPaint::request() {
    exported([this] { requestNext(); });
}

void CPaint::requestNext() {
    if (updates > 0 || isAway || latest.isWaiting() || dirty.empty()) return;
    RECT part = commonPart(dirty.take(mostRows), view.client());
    if (part.empty()) return requestNext();
    part.left &= ~1; // dotted lines go on where they were
    part.top &= ~1;
    latest.ask([scene = std::make_shared<ViewScene>(document, page, device, drawState, view.place()), part,
                this](const std::stop_token& stop) { return draw(*scene, part, gate, stop); },
               [this, part](const Result<Drawn>& drawn) {
                   const bool isDone = drawn && drawn->canvas;
                   constexpr int fewestRows = 16;
                   mostRows = isDone ? std::min(mostRows * 2, allRows) : std::max(part.height() / 2, fewestRows);
                   if (isDone)
                       take(*drawn);
                   else
                       dirty.add(part);
                   request();
               });
}

CPaint::Drawn CPaint::draw(const ViewScene& scene, const RECT& part, DatabaseGate& gate, const std::stop_token& stop) {
    const LibraryThread thread;
    const DatabaseGate::Visit visit(gate);
    auto canvas = std::make_shared<Canvas>(part.width(), part.height());
    if (!visit || !*canvas) return {nullptr, part};
    const bool done = scene.draw(canvas->dc(), part, [&] { return !gate.hasToLeave() && !stop.stop_requested(); });
    return {done ? canvas : nullptr, part};
}

void CPaint::take(const Drawn& drawn) {
    const RECT& area = view.client();
    if (!picture || picture->width != area.width() || picture->height != area.height()) {
        auto fresh = std::make_unique<Canvas>(area.width(), area.height());
        if (!*fresh) return;
        picture = std::move(fresh);
    }
    BitBlt(picture->dc(), drawn.part.left - area.left, drawn.part.top - area.top, drawn.part.width(),
           drawn.part.height(), drawn.canvas->dc(), 0, 0, SRCCOPY);
    Update(&drawn.part, nullptr);
}

// Marks of tools come onto a copy, so that none is seen without the others.
void CPaint::show(HDC dc, const RECT& part) {
    const RECT& area = view.client();
    const RECT seen = commonPart(part, area);
    if (seen.empty()) return;
    if (!picture) {
        const Canvas empty(seen.width(), seen.height());
        ViewScene(document, page, device, drawState, view.place()).drawPaper(empty.dc(), seen);
        BitBlt(dc, seen.left, seen.top, seen.width(), seen.height(), empty.dc(), 0, 0, SRCCOPY);
        return;
    }
    const int x = seen.left - area.left, y = seen.top - area.top;
    if (!(drawState & showToolMarks))
        return void(BitBlt(dc, seen.left, seen.top, seen.width(), seen.height(), picture->dc(), x, y, SRCCOPY));
    const Canvas marked(seen.width(), seen.height());
    if (!marked) return;
    BitBlt(marked.dc(), 0, 0, seen.width(), seen.height(), picture->dc(), x, y, SRCCOPY);
    SetViewportOrgEx(marked.dc(), -seen.left, -seen.top);
    drawFeedback(marked.dc());
    BitBlt(dc, seen.left, seen.top, seen.width(), seen.height(), marked.dc(), seen.left, seen.top, SRCCOPY);
}

void CPaint::drawFeedback(HDC dc) {
    Holder<IVnxMapper> places;
    GetDefaultMapper(places.out());
    MarksEvent record{.view = this, .mapper = places.get(), .dc = dc};
    KmfToolSendEventToDocument(owner.get(), nullptr, ToolEvent::drawMarks, &record);
}

HRESULT CPaint::Update(const RECT* area, HRGN region) {
    const HDC dc = GetDC(window);
    if (!dc) return E_FAIL;
    if (region) SelectClipRgn(dc, region);
    exported([&] { show(dc, area ? *area : view.client()); });
    if (region) SelectClipRgn(dc, nullptr);
    ReleaseDC(window, dc);
    return S_OK;
}

HRESULT CPaint::Synchronize() {
    if (isAway) return E_UNEXPECTED;
    const bool wasWaiting = latest.isWaiting();
    latest.drop();
    if (!wasWaiting && dirty.empty()) return S_OK;
    dirty.clear();
    return exported(
        [&] {
            const ViewScene scene(document, page, device, drawState, view.place());
            const Drawn drawn = draw(scene, view.client(), gate, {});
            if (!drawn.canvas) return E_OUTOFMEMORY;
            take(drawn);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CPaint::GetDeviceDC(HDC* dc) { return tell(dc, GetDC(window)); }
HRESULT CPaint::ReleaseDeviceDC(HDC dc) { return ReleaseDC(window, dc) ? S_OK : E_INVALIDARG; }

HRESULT CPaint::GetDrawContext(IVnxDrawContext** out, uint32_t, HDC dc) {
    if (!out || !dc) return E_INVALIDARG;
    Holder<IVnxMapper> places;
    if (const HRESULT result = GetDefaultMapper(places.out()); FAILED(result)) return result;
    return KmfCreateDrawContext(out, dc, places.get(), nullptr, &device);
}
HRESULT CPaint::ReleaseDrawContext(IVnxDrawContext* context) {
    if (!context) return E_INVALIDARG;
    context->Release();
    return S_OK;
}

// ---- messages -------------------------------------------------------------------------------------------------------

HRESULT CPaint::OnCoreNotify(uint32_t code, const void* record) {
    using namespace CoreNotify;
    switch (code) {
    case pagePostAdd:
    case pagePostDelete: {
        // The view stays with its page while others come and go.
        const int changed = record ? static_cast<const Page*>(record)->index : page + 1;
        if (changed > page) return S_OK;
        if (code == pagePostAdd)
            ++page;
        else if (changed < page || page > document.GetPageCount())
            page = std::max(page - 1, std::min(document.GetPageCount(), 1));
        return DrawDocument(nullptr);
    }
    case layerChange:
    case layerPostDelete:
    case layerPostMove:
    case guidelinePostAdd:
    case guidelinePostChange: return DrawDocument(nullptr);
    default: return S_FALSE;
    }
}

HRESULT CPaint::ProcessMessage(const MSG* message) {
    if (!message) return E_INVALIDARG;
    const auto tools = Holder<IVnxToolHost>::query(owner.get());
    const bool isTaken = ProcessToolMessage(this, tools.get(), *message) == S_OK;
    if (isTaken && message->message != WM_SIZE) return S_OK;
    switch (message->message) {
    case WM_PAINT: {
        PAINTSTRUCT paint;
        if (const HDC dc = BeginPaint(window, &paint)) exported([&] { show(dc, paint.rcPaint); });
        EndPaint(window, paint);
        return S_OK;
    }
    case WM_SIZE: {
        const RECT client = GetClientRect(window);
        return SetClient(&client);
    }
    case WM_DESTROY: tellClosed(); return S_FALSE;
    case WM_HSCROLL: return scrollTo(bars[0], false, int(message->wParam & 0xFFFF));
    case WM_VSCROLL: return scrollTo(bars[1], true, int(message->wParam & 0xFFFF));
    default: return S_FALSE;
    }
}

// ---- for documents --------------------------------------------------------------------------------------------------

namespace {
Holder<IVnxView> makeViewOn(CKWDoc* document, HWND window, int, const RECT* area) {
    if (!document || !window) return {};
    return exported([&] { return Holder<IVnxView>::take(new CPaint(*document, window, area)); });
}
[[maybe_unused]] const bool makesViews = (makeView = makeViewOn);
} // namespace
