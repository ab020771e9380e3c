/*
 * Turns changes of a page into pixels in two steps, with a set of rectangles before each. What has
 * to be drawn collects in `dirty`; request() gives one part at a time to the worker thread, and
 * the callback copies the result into `picture` and notes the part in `news`. showNews() then
 * copies it to the window, where show() may add the marks of tools. While updates or leaveDatabase
 * hold this path back, both sets keep what is outstanding. Tools are told before drawing begins
 * and again when both sets are empty and no part is underway.
 */
#include "drawing/render/view.h"

#include <algorithm>

#include "common/drawing/layers.h"
#include "drawing/document/document_mapper.h"
#include "drawing/document/guidelines.h"
#include "drawing/document/notifications.h"
#include "drawing/document/view_bits.h"
#include "drawing/painting/make_draw_context.h"
#include "drawing/plugins/tool_input.h"
#include "drawing/render/upward_calls.h"
#include "drawing/render/view_scene.h"
#include "drawing/services/class_table.h"
#include "drawing/services/library.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/tool_events.h"
#include "drawing/services/ui_manager.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "platform/windows/window.h"

namespace {
template <typename Value>
HRESULT give(Value* out, const Value& value) {
    if (!out) return E_INVALIDARG;
    *out = value;
    return S_OK;
}

constexpr int everyUnit = 1;

IUnknown* componentOf(const CKWDoc& document) { return document.GetKWDocIUnknown(); }

// draw() also runs on the document's thread, from drawAtOnce(), so the pair surrounds a single
// call and not the life of the thread. It is declared first there and so ends last, after the
// visit to the document.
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
    mapper->SetRounding(everyUnit, document.GetOrigin());
    const RECT client = area ? *area : GetClientRect(window);
    view.setClient(client);
    view.show(*document.GetPageRect());
    // Needs `owner` and `page`. mapPlace() has to follow show(), because it copies the place
    // chosen there into the mapper.
    activatePage(true);
    mapPlace();
    dirty.add(client);
    if (!dirty.empty()) drawNext(); // not request(), which sends events: no tool knows this view yet
}

// The task on the thread uses `gate` and the callback uses the view, so both have to end before
// the members are destroyed.
CPaint::~CPaint() {
    latest.drop();
    queue.stop();
    activatePage(false);
}

// Works on the current value of `page`, so SetCurrentPage() calls it with false before it changes
// the number and with true afterwards.
void CPaint::activatePage(bool on) {
    Holder<IVnxPageActivation> pages;
    const auto shown = Holder<IVnxDocument>::query(owner.get());
    if (!shown || FAILED(shown->GetPageActivation(pages.out())) || !pages) return;
    on ? pages->ActivatePage(page) : pages->DeactivatePage(page);
}

// If `left` is 0, the view is already destroyed, so that is tested before isLeaving is touched.
// isLeaving stops a second pass when tools release their references during tellClosed(). `list`
// has its own reference because remove() may destroy the document, and the result is a local for
// the same reason.
uint32_t CPaint::Release() {
    const Holder<CPaintServer> list(document.views());
    const uint32_t left = Component::Release();
    // 1: only the document's list holds the view. remove() releases the last reference, which may also destroy the
    // document.
    if (left != 1 || !list || std::exchange(isLeaving, true)) return left;
    tellClosed();
    list->remove(this);
    return left;
}

void CPaint::tell(uint32_t code) {
    ViewEvent record{.view = this};
    KmfToolSendEventToDocument(owner.get(), nullptr, code, &record);
}

// Tools keep a reference to their view until they receive viewClosed.
void CPaint::tellClosed() {
    // Release() and WM_DESTROY both lead here, and the first one counts. isClosed is set before
    // the events, so that a tool's reaction can't start drawing or a new hold. A hold that is
    // still open is ended before viewClosed.
    if (std::exchange(isClosed, true)) return;
    latest.drop();
    if (std::exchange(holdsTools, false)) tell(ToolEvent::viewIsShown);
    tell(ToolEvent::viewClosed);
}

// Sends only one event until viewIsShown, even if there are several changes.
void CPaint::holdTools(uint32_t code) {
    if (!isClosed && !std::exchange(holdsTools, true)) tell(code);
}

// ---- state ----------------------------------------------------------------------------------------------------------

HRESULT CPaint::Command(int code, void*) {
    switch (code) {
    case beginUpdate: ++updates; return S_OK;
    case endUpdate:
        if (updates == 0) return E_UNEXPECTED;
        // Only the outermost endUpdate goes on: after two beginUpdate, the first endUpdate leaves
        // 1 and returns here.
        if (--updates > 0) return S_OK;
        // Comes before request(), which sends viewIsShown only if `news` is empty.
        showNews();
        request();
        return S_OK;
    case leaveDatabase:
        // A part that is being drawn notices the closed gate and returns without a canvas. The
        // callback puts it back into `dirty`, and isAway keeps it there until enterDatabase calls
        // request(). For this reason isAway is set before the gate closes and cleared after it
        // opens.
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
    return give(out, Holder<IVnxDocument>::query(owner.get()).release());
}
HRESULT CPaint::GetHWND(HWND* out) { return give(out, window); }
HRESULT CPaint::GetDeviceType(DrawDevice* out) { return give(out, device); }
HRESULT CPaint::GetDrawState(uint32_t* out) { return give(out, drawState); }
HRESULT CPaint::GetDrawStateBitsCtrlFilter(uint32_t* out) { return give(out, settingsBits); }
HRESULT CPaint::GetCurrentPage(int* out) { return give(out, page); }
HRESULT CPaint::GetClient(RECT* out) { return give(out, view.client()); }

HRESULT CPaint::SetDeviceType(const DrawDevice* record) {
    if (!record) return E_INVALIDARG;
    device = *record;
    return DrawDocument(nullptr);
}

HRESULT CPaint::SetDrawState(uint32_t state) {
    // The exclusive or leaves the bits that differ: 0101 and 0110 give 0011. Marks of tools aren't
    // part of `picture`, so a change of showToolMarks alone needs no drawing and takes effect when
    // the window is next updated.
    const uint32_t changed = std::exchange(drawState, state) ^ state;
    return changed & ~showToolMarks ? DrawDocument(nullptr) : S_OK;
}

HRESULT CPaint::SetDrawStateBitsCtrlFilter(uint32_t bits) {
    settingsBits = bits;
    return S_OK;
}

HRESULT CPaint::SetRedrawQuality(int quality) {
    if (quality < DrawDevice::onlyOutlines || quality > DrawDevice::smooth) return E_INVALIDARG;
    if (quality == device.quality) return S_OK;
    device.quality = quality;
    return DrawDocument(nullptr);
}

HRESULT CPaint::SetCurrentPage(int number) {
    // Tested before anything changes, so a wrong number leaves the old page active.
    if (!document.GetPage(number)) return E_INVALIDARG;
    if (number == page) return S_OK;
    activatePage(false);
    page = number;
    activatePage(true);
    // Sent when `page` is already the new number, so that a tool that calls GetCurrentPage() in
    // response gets this page.
    CoreNotify::View record(this, page);
    KmfToolSendEventToDocument(owner.get(), nullptr, CoreNotify::viewPageChange, &record);
    return DrawDocument(nullptr);
}

HRESULT CPaint::SetClient(const RECT* client) {
    if (!client) return E_INVALIDARG;
    if (*client == view.client()) return S_OK;
    // `picture` keeps its old size for now. take() replaces it when the first part for the new
    // area is complete.
    ViewPlace next = view;
    next.setClient(*client);
    moveTo(next);
    return S_OK;
}

HRESULT CPaint::SetOrigin(const POINT* origin) {
    if (!origin) return E_INVALIDARG;
    mapper->SetRounding(everyUnit, *origin); // points snap to the visible grid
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

// ---- drawing --------------------------------------------------------------------------------------------------------

HRESULT CPaint::DrawDocument(const RECT* area) {
    if (!area) {
        drawAgain(nullptr);
        return S_OK;
    }
    constexpr int reach = 3; // includes rounding and the width of hairlines
    // `area` is in document units, whereas `dirty` holds pixels of the window.
    const RECT pixels = toView(*area);
    const RECT larger = grown(pixels, reach);
    drawAgain(&larger);
    return S_OK;
}

void CPaint::drawAgain(const RECT* part) {
    // The whole client area covers the older parts, so they needn't be kept.
    if (!part) dirty.clear();
    dirty.add(part ? intersection(*part, view.client()) : view.client());
    request();
}

// Draws one part at a time; parts that change meanwhile are drawn afterwards, so that frequent changes can't prevent
// drawing. If the document changes too often to finish a large part, smaller parts are drawn.
void CPaint::request() {
    const Holder<IVnxView> self(this); // a tool may release the view
    exported([this] {
        // canDraw() is asked again after the event, because a tool may begin an update or close
        // the view in response.
        if (canDraw()) holdTools(ToolEvent::viewDraws);
        if (canDraw()) drawNext();
    });
    const bool isShown = dirty.empty() && news.empty() && !latest.isWaiting();
    // The flag is cleared before the event, so that a tool that changes the view in response
    // starts a new hold with its own viewIsShown.
    if (isShown && std::exchange(holdsTools, false)) tell(ToolEvent::viewIsShown);
}

// isWaiting() limits the thread to one part at a time, so one `underway` is enough.
bool CPaint::canDraw() const { return updates == 0 && !isAway && !isClosed && !latest.isWaiting() && !dirty.empty(); }

void CPaint::drawNext() {
    underway = dirty.take(mostRows);
    // Clearing the lowest bit rounds down, also below zero: 13 becomes 12 and -3 becomes -4. The
    // part can therefore grow by a pixel, but never loses one.
    underway.left &= ~1; // even coordinates, so that dotted lines continue without a gap
    underway.top &= ~1;
    // The scene is made here, on the document's thread, and takes the settings of this moment. The
    // task gets a copy of `underway`, because that member belongs to the document's thread.
    latest.ask([scene = std::make_shared<ViewScene>(document, page, device, drawState, view.place()), part = underway,
                this](const std::stop_token& stop) { return draw(*scene, part, gate, stop); },
               [this](const Result<Drawn>& drawn) {
                   const bool isDone = drawn && drawn->canvas;
                   constexpr int fewestRows = 16;
                   // Halves the height of the failed part and not mostRows, which starts far above
                   // the height of a window, so that the first failure already helps. A cancelled
                   // part of 600 rows is followed by parts of at most 300, then 150, but the limit
                   // doesn't fall below 16. Each success doubles it again, up to allRows.
                   mostRows = isDone ? std::min(mostRows * 2, allRows) : std::max(underway.height() / 2, fewestRows);
                   if (!isDone) dirty.add(underway);
                   // Inside an update the part stays in `news` until the last endUpdate.
                   if (isDone && take(*drawn) && updates == 0) showNews();
                   request();
               });
}

void CPaint::stopDrawing() {
    // Has to be asked before drop(), after which nothing is waiting and the part would be lost.
    if (latest.isWaiting()) dirty.add(underway);
    latest.drop();
}

// Draws on the caller's thread with a stop token that never requests a stop, so only the gate can
// interrupt it. Callers make sure that isAway is false.
HRESULT CPaint::drawAtOnce() {
    stopDrawing();
    if (dirty.empty()) return S_OK;
    const ViewScene scene(document, page, device, drawState, view.place());
    while (!dirty.empty()) {
        const RECT part = dirty.take(allRows);
        const Drawn drawn = draw(scene, {part.left & ~1, part.top & ~1, part.right, part.bottom}, gate, {});
        if (drawn.canvas && take(drawn)) continue;
        // Puts the part back and gives up. Continuing the loop would take the same part again
        // without end.
        dirty.add(part);
        return E_OUTOFMEMORY;
    }
    return S_OK;
}

// Static, because it runs on the worker thread and mustn't touch members that the document's
// thread changes. The visit has to begin before the scene reads the document. The scene asks the
// function given to it whether to continue, and a null canvas in the result means that the part
// still has to be drawn.
CPaint::Drawn CPaint::draw(const ViewScene& scene, const RECT& part, DatabaseGate& gate, const std::stop_token& stop) {
    const LibraryThread thread;
    const DatabaseGate::Visit visit(gate);
    auto canvas = std::make_shared<Canvas>(part.width(), part.height());
    if (!visit || !*canvas) return {nullptr, part};
    const bool done = scene.draw(canvas->dc(), part, [&] { return !gate.hasToLeave() && !stop.stop_requested(); });
    return {done ? canvas : nullptr, part};
}

bool CPaint::take(const Drawn& drawn) {
    const RECT& area = view.client();
    // After a change of size a new bitmap starts with empty paper, which is seen wherever parts
    // aren't drawn yet. The old one is kept if there is no memory for it.
    if (!picture || picture->width != area.width() || picture->height != area.height()) {
        auto fresh = std::make_unique<Canvas>(area.width(), area.height());
        if (!*fresh) return false;
        ViewScene(document, page, device, drawState, view.place()).drawPaper(fresh->dc(), area);
        picture = std::move(fresh);
    }
    // Parts are in window coordinates and the bitmap starts at the corner of the client area: with
    // area.left 100, a part at 140 goes to column 40.
    BitBlt(picture->dc(), drawn.part.left - area.left, drawn.part.top - area.top, drawn.part.width(),
           drawn.part.height(), drawn.canvas->dc(), 0, 0, SRCCOPY);
    news.add(drawn.part);
    return true;
}

void CPaint::showNews() {
    // A part leaves `news` even if Update() fails, so the loop ends.
    while (!news.empty()) {
        const RECT part = news.take(allRows);
        Update(&part, nullptr);
    }
}

// Marks of tools are drawn on a copy, so that all of them appear at once.
void CPaint::show(HDC dc, const RECT& part) {
    const RECT& area = view.client();
    const RECT seen = intersection(part, area);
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
    // From here on, window coordinates are valid on the copy: with seen.left 50, x = 50 is its
    // first column. Tools can draw as if on the window, and the last BitBlt() has to name
    // seen.left and seen.top as its source, while the copy above still used 0, 0.
    SetViewportOrgEx(marked.dc(), -seen.left, -seen.top);
    drawFeedback(marked.dc());
    BitBlt(dc, seen.left, seen.top, seen.width(), seen.height(), marked.dc(), seen.left, seen.top, SRCCOPY);
}

void CPaint::drawFeedback(HDC dc) {
    Holder<IVnxMapper> places;
    GetDefaultMapper(places.out());
    MarksEvent record{.view = this, .mapper = places.get(), .dc = dc};
    // The order matters: what tools draw for coverPage lies beneath their marks.
    for (const uint32_t code : {ToolEvent::coverPage, ToolEvent::drawMarks})
        KmfToolSendEventToDocument(owner.get(), nullptr, code, &record);
}

HRESULT CPaint::Update(const RECT* area, HRGN region) {
    const HDC dc = GetDC(window);
    if (!dc) return E_FAIL;
    // GDI uses a copy of the region, so the caller keeps it. The clipping is removed again below,
    // because a window with a DC of its own would keep it for later drawing.
    if (region) SelectClipRgn(dc, region);
    exported([&] { show(dc, area ? *area : view.client()); });
    if (region) SelectClipRgn(dc, nullptr);
    ReleaseDC(window, dc);
    return S_OK;
}

// Unlike request(), this draws and shows even inside an update. request() at the end reports
// viewIsShown to the tools if nothing is left.
HRESULT CPaint::Synchronize() {
    if (isAway) return E_UNEXPECTED;
    if (!dirty.empty()) holdTools(ToolEvent::viewDraws);
    const HRESULT result = exported([this] { return drawAtOnce(); }, E_OUTOFMEMORY);
    showNews();
    request();
    return result;
}

HRESULT CPaint::GetDeviceDC(HDC* dc) { return give(dc, GetDC(window)); }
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

// Every import changes userValue, which isn't visible.
static bool isSeen(const CoreNotify::LayerChange* change) {
    // Without a record the change counts as visible. An empty list doesn't, and one other id
    // beside userValue is enough.
    return !change || std::any_of(change->ids, change->ids + change->count,
                                  [](int id) { return id != IVnxVirtualLayers::userValue; });
}

HRESULT CPaint::OnCoreNotify(uint32_t code, const void* record) {
    using namespace CoreNotify;
    switch (code) {
    case pagePostAdd:
    case pagePostDelete: {
        // The view continues to show the same page if pages are added or deleted before it.
        const int changed = record ? static_cast<const Page*>(record)->index : page + 1;
        // Without a record, `changed` is page + 1, so the view stays as it is.
        if (changed > page) return S_OK;
        // With page 3 shown, adding a page at 2 or 3 makes it 4, and deleting page 2 makes it 2.
        // If page 3 itself is deleted, the number stays and shows the following page, unless it
        // was the last: then it becomes 2. Only a document without pages gives 0.
        if (code == pagePostAdd)
            ++page;
        else if (changed < page || page > document.GetPageCount())
            page = std::max(page - 1, std::min(document.GetPageCount(), 1));
        return DrawDocument(nullptr);
    }
    case layerChange: return isSeen(static_cast<const LayerChange*>(record)) ? DrawDocument(nullptr) : S_OK;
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
    // The view handles WM_SIZE even if a tool has taken it, since its client area would otherwise
    // keep the old size.
    if (isTaken && message->message != WM_SIZE) return S_OK;
    switch (message->message) {
    case WM_PAINT: {
        PAINTSTRUCT paint;
        // BeginPaint() also validates the window's update region. Without it, Windows would send
        // WM_PAINT again and again.
        if (const HDC dc = BeginPaint(window, &paint)) exported([&] { show(dc, paint.rcPaint); });
        EndPaint(window, paint);
        return S_OK;
    }
    case WM_SIZE: {
        const RECT client = GetClientRect(window);
        return SetClient(&client);
    }
    case WM_DESTROY: tellClosed(); return S_FALSE;
    // The low word is the kind of request. The high word holds only 16 bits of the thumb's
    // position, so scrollTo() reads that from the scroll bar.
    case WM_HSCROLL: return scrollTo(bars[0], false, int(message->wParam & 0xFFFF));
    case WM_VSCROLL: return scrollTo(bars[1], true, int(message->wParam & 0xFFFF));
    default: return S_FALSE;
    }
}

// ---- creating views -------------------------------------------------------------------------------------------------

Holder<IVnxView> makeViewOn(CKWDoc* document, HWND window, int, const RECT* area) {
    if (!document || !window) return {};
    // Release() expects the document's list to hold a reference. Neither the constructor nor this
    // function enters the view there, so that is left to the caller.
    return exported([&] { return Holder<IVnxView>::take(new CPaint(*document, window, area)); });
}
