/*
 * Keeps a picture of the page in memory, lets a work queue renew its outdated parts, and copies
 * the result to the window with the marks on top. A change goes through drawAgain, which collects
 * areas in `dirty`, and then request, which starts drawNext if nothing is being drawn; draw runs
 * on the queue, and take copies its canvas into `picture`, notes it in `news` and requests the
 * next part. Document changes are bracketed by pause and resume, which close and open the gate
 * that draw has to pass. Call drawAgain before request, which ignores an empty `dirty`.
 */
#include "v3_engine/views/view.h"

#include <algorithm>

#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/base/time.h"
#include "platform/classes/gdi_objects.h"
#include "platform/geometry/plane.h"
#include "platform/windows/window.h"
#include "v3_engine/views/view_scene.h"

namespace {
template <typename Value>
HRESULT give(Value* out, const Value& value) {
    if (!out) return E_INVALIDARG;
    *out = value;
    return S_OK;
}

// SetDrawState and GetDrawState both use these pairs. Flags without a pair, such as masterGuides
// and handles, keep their value in SetDrawState.
constexpr std::pair<int32_t V3DrawState::*, uint32_t> switches[] = {
    {&V3DrawState::selection, V3Draw::selection},
    {&V3DrawState::frame, V3Draw::frame},
    {&V3DrawState::registration, V3Draw::registrationMarks},
    {&V3DrawState::crop, V3Draw::cropMarks},
    {&V3DrawState::information, V3Draw::pageInformation},
    {&V3DrawState::date, V3Draw::dateAndTime},
    {&V3DrawState::dots, V3Draw::gridDots},
    {&V3DrawState::guides, V3Draw::guides},
    {&V3DrawState::colors, V3Draw::colorBars}};

// Marks are drawn over the picture, which doesn't change with them.
constexpr uint32_t marks =
    V3Draw::gridDots | V3Draw::guides | V3Draw::masterGuides | V3Draw::selection | V3Draw::handles;

uint32_t gridFlags(uint32_t style) { // for the grid style of the document
    return (style & CV3DocumentSettings::gridDots ? V3Draw::gridDots : 0u) |
           (style & CV3DocumentSettings::gridLines ? V3Draw::gridLines : 0u);
}

constexpr uint32_t longestWait = 500; // milliseconds without an update of the window while new parts are drawn
} // namespace

// `owner` is initialised first and holds the document while `data` refers into it. `input` is
// declared before `mapper`, so it receives a view whose mapper isn't constructed yet.
CV3View::CV3View(CV3Document& document, std::vector<CV3View*>& views, HWND window)
    : owner(Holder<IUnknown>::query(&document))
    , views(views)
    , data(*document.GetData())
    , window(window)
    , input(data, *this)
    , mapper(data.GetMeasure(), CV3Unit::Of(int32_t(data.settings.page.unit))) {
    if (data.settings.showsGrid) flags |= gridFlags(data.settings.gridStyle);
    mapper.SetRulerOrigin(data.settings.rulerOrigin);
    data.AddListener(*this);
    mapper.FitPage();
    views.push_back(this);
    const RECT client = GetClientRect(window);
    SetClient(&client);
}

CV3View::~CV3View() {
    // No change of the document may reach the view while it is taken apart. The queue is stopped
    // last, since its task refers to this view and its gate.
    data.RemoveListener(*this);
    stopOwnEditing();
    std::erase(views, this);
    latest.drop();
    queue.stop();
}

HRESULT CV3View::QueryInterface(const IID& id, void** out) {
    return Component::QueryInterface(id == secondIid ? iid : id, out);
}

// ---- the document changes -------------------------------------------------------------------------------------------

void CV3View::pause() {
    // Pauses nest, and the outermost one closes the gate. If the client calls PauseDrawing and the
    // document then changes, the count goes 1, 2, 1, and drawing stays paused until the client
    // resumes.
    if (++pauses > 1) return;
    gate.close();
    tell(&IV3ViewSink::OnThreadPaused);
}
void CV3View::resume() {
    if (pauses == 0 || --pauses > 0) return;
    gate.open();
    tell(&IV3ViewSink::OnThreadResumed);
    request();
}

HRESULT CV3View::PauseDrawing(int kind, int reserved) {
    if (reserved != 0 || (kind != IV3View::pause && kind != IV3View::resume)) return E_INVALIDARG;
    const Holder<IV3View> self(this); // keeps the view alive, since the sink may release it
    tell(kind == IV3View::pause ? &IV3ViewSink::OnPauseRequested : &IV3ViewSink::OnResumeRequested);
    kind == IV3View::pause ? pause() : resume();
    return S_OK;
}

void CV3View::OnChanging() {
    const Holder<IV3View> self(this);
    isAway = true;
    // Remembered while the page is still in the list, since stayOnPages needs the index after a
    // removal.
    if (page && page->GetList()) pageIndex = data.pages.IndexOf(*page);
    pause();
}

void CV3View::OnChanged(const CV3PageNode* changed, const CV3Bounds& area) {
    // Without OnChanging there was no pause to undo, and going on to resume would take back one
    // that the client asked for.
    if (!std::exchange(isAway, false)) return; // the view was created during the change
    const Holder<IV3View> self(this);
    stayOnPages();
    if (!changed) {
        mapper.SetRulerOrigin(data.settings.rulerOrigin);
        drawAgain(mapper.GetDeviceRect());
    } else if (area.valid && (changed == page.get() || changed == &data.GetMasterPage())) {
        drawAgain(toPixels({area.left, area.top, area.right, area.bottom}));
    }
    resume();
    Update(nullptr, nullptr); // the selection may have changed
}

void CV3View::OnGridShown(bool shown, uint32_t style) {
    SetDrawFlags(shown ? flags | gridFlags(style) : flags & ~gridFlags(style));
}

void CV3View::stopOwnEditing() {
    if (data.editor && &data.editor->view == this) stopEditing(data);
}

// If the page was removed, it shows the next one, or the last one.
void CV3View::stayOnPages() {
    if (!page || page->GetList()) return;
    // After the removal of page 2 the following page has index 2, so the same index finds it. If
    // page 2 was the last, GetAt gives null and the new last page is shown.
    CV3PageNode* next = data.pages.GetAt(pageIndex);
    page = (next ? next : data.pages.GetLast())->shared_from_this();
}

// ---- state ----------------------------------------------------------------------------------------------------------

HRESULT CV3View::SetCurrentPage(int number) {
    CV3PageNode* next = number < 0 ? nullptr : data.pages.GetAt(size_t(number));
    if (!next) return E_INVALIDARG;
    if (next == page.get()) return S_OK;
    stopOwnEditing();
    page = next->shared_from_this();
    // The part being drawn belongs to the former page and must not get into the new picture.
    // Passing no former place to makePicture leaves an empty sheet instead of the old page
    // stretched.
    latest.drop();
    makePicture(nullptr, {});
    drawAgain(mapper.GetDeviceRect());
    request();
    return S_OK;
}

HRESULT CV3View::GetCurrentPage(int* number) {
    stayOnPages();
    return give(number, page ? int(data.pages.IndexOf(*page)) : -1);
}

HRESULT CV3View::GetDrawFlags(uint32_t* out) { return give(out, flags); }
HRESULT CV3View::GetDrawFlagsMask(uint32_t* out) { return give(out, flagsMask); }
HRESULT CV3View::GetDeviceParams(DrawDevice* out) { return give(out, device); }

HRESULT CV3View::SetDrawFlagsMask(uint32_t mask) {
    flagsMask = mask;
    return S_OK;
}

HRESULT CV3View::SetDrawFlags(uint32_t to) {
    // Bits outside the mask keep their value: with flags 0101, mask 0011 and `to` 0010 the result
    // is 0110, and `changed` is 0011.
    const uint32_t next = (flags & ~flagsMask) | (to & flagsMask);
    const uint32_t changed = std::exchange(flags, next) ^ next;
    if (changed & ~marks) {
        drawAgain(mapper.GetDeviceRect());
        request();
    }
    return changed & marks ? Update(nullptr, nullptr) : S_OK;
}

HRESULT CV3View::SetDrawState(const V3DrawState* state) {
    if (!state) return E_INVALIDARG;
    uint32_t next = flags;
    for (const auto& [field, flag] : switches)
        next = state->*field ? next | flag : next & ~flag;
    return SetDrawFlags(next);
}

HRESULT CV3View::GetDrawState(V3DrawState* state) {
    if (!state) return E_INVALIDARG;
    // Stores the bit itself, so a field that is on is nonzero but not necessarily 1. SetDrawState
    // accepts that.
    for (const auto& [field, flag] : switches)
        state->*field = int32_t(flags & flag);
    return S_OK;
}

HRESULT CV3View::SetDeviceParams(const DrawDevice* record) {
    if (!record) return E_INVALIDARG;
    device = *record;
    drawAgain(mapper.GetDeviceRect());
    request();
    return S_OK;
}

HRESULT CV3View::Advise(IV3ViewSink* to, uint32_t* cookie) {
    if (!to || !cookie) return E_INVALIDARG;
    if (sink) return E_FAIL;
    *cookie = 0;
    sink = to;
    return S_OK;
}

HRESULT CV3View::Unadvise(uint32_t cookie) {
    if (cookie != 0) return E_INVALIDARG;
    if (!sink) return E_FAIL;
    sink.reset();
    return S_OK;
}

// Chooses the arguments by the event's signature: an event without parameters is called plainly,
// another gets `area` as a region that exists until the call returns.
template <typename... Values>
void CV3View::tell(void (IV3ViewSink::*event)(Values...), const RECT& area) const {
    const Holder<IV3ViewSink> told = sink; // keeps the sink alive, since the call may remove it
    if (!told) return;
    if constexpr (sizeof...(Values) == 0) {
        (told.get()->*event)();
    } else {
        const CRgn region = CreateRectRgn(area.left, area.top, area.right, area.bottom);
        (told.get()->*event)(region);
    }
}

// ---- drawing --------------------------------------------------------------------------------------------------------

V3ViewScene CV3View::scene() const { return {data, page, device, flags, place}; }

RECT CV3View::toPixels(const RECT& area) const {
    constexpr int reach = 3;
    const RECT pixels = mapper.DocToDeviceRect(area);
    return grown(pixels, reach);
}

void CV3View::drawAgain(const RECT& part) {
    const RECT seen = intersection(part, mapper.GetDeviceRect());
    if (seen.empty()) return;
    if (seen == mapper.GetDeviceRect()) dirty.clear();
    // The first request of a pass starts the clock, so take waits `longestWait` before it shows an
    // incomplete result. This has to be tested before `pass` grows.
    if (pass.empty()) lastShown = GetTickCount();
    pass = boxAround(pass, seen);
    // The part underway may have been drawn from the old state, so it has to be drawn once more,
    // and the sink is told so.
    const bool isUnderway = latest.isWaiting() && !intersection(underway, seen).empty();
    dirty.add(seen);
    tell(isUnderway ? &IV3ViewSink::OnAreaRequeued : &IV3ViewSink::OnAreaQueued, seen);
}

void CV3View::request() {
    // take calls request again after a part and resume after a pause, so nothing is lost if it
    // does nothing now.
    if (pauses == 0 && !latest.isWaiting() && !dirty.empty()) exported([this] { drawNext(); });
}

// Draws one part at a time. Changes that come meanwhile are drawn with the next part.
void CV3View::drawNext() {
    underway = dirty.take(mostRows);
    latest.ask([scene = std::make_shared<V3ViewScene>(scene()), part = underway,
                this](const std::stop_token& stop) { return draw(*scene, part, gate, stop); },
               [this](const Result<Drawn>& drawn) { take(drawn); });
}

void CV3View::stopDrawing() {
    // Has to come before the drop, after which nothing is waiting any more and the part would be
    // missing in the picture.
    if (latest.isWaiting()) dirty.add(underway);
    latest.drop();
}

CV3View::Drawn CV3View::draw(const V3ViewScene& scene, const RECT& part, DatabaseGate& gate,
                             const std::stop_token& stop) {
    // Held until the function returns, so that the document is read inside the visit. With a
    // closed gate the result has no canvas, as after an interruption, and take queues the part
    // again.
    const DatabaseGate::Visit visit(gate);
    if (!visit) return {};
    const uint32_t start = GetTickCount();
    auto canvas = std::make_shared<Canvas>(part.width(), part.height());
    if (!*canvas) throw std::bad_alloc();
    const bool isDone = scene.draw(canvas->dc(), part, [&] { return !gate.hasToLeave() && !stop.stop_requested(); });
    return {isDone ? canvas : nullptr, GetTickCount() - start};
}

// Chooses the size of the next part: smaller if the drawing was interrupted by a change of the document, or took long.
void CV3View::take(const Result<Drawn>& drawn) {
    constexpr int fewestRows = 16, allRows = 1 << 20;
    constexpr uint32_t usualTime = longestWait / 2;
    const Holder<IV3View> self(this); // keeps the view alive, since the sink may release it
    if (drawn && !drawn->canvas) {
        dirty.add(underway);
        mostRows = std::max(underway.height() / 2, fewestRows);
    } else if (drawn) { // after an error the part isn't drawn again, since the error would be repeated
        // Aims at 250 ms for a part: 128 rows that took 500 ms give 64 rows next, and 128 rows in
        // 10 ms give 3200. A time of 0 counts as 1, which avoids a division by zero.
        mostRows = int(std::clamp<int64_t>(int64_t(underway.height()) * usualTime / std::max(drawn->time, 1u),
                                           fewestRows, allRows));
        const RECT& area = mapper.GetDeviceRect();
        if (picture) {
            BitBlt(picture->dc(), underway.left - area.left, underway.top - area.top, underway.width(),
                   underway.height(), drawn->canvas->dc(), 0, 0, SRCCOPY);
            news.add(underway);
        }
    }
    if (dirty.empty() || GetTickCount() - lastShown >= longestWait) showNews();
    // `pass` is emptied before the sink is called, so what the sink requests there begins a new
    // pass.
    if (dirty.empty()) tell(&IV3ViewSink::OnDrawingDone, std::exchange(pass, {}));
    request();
}

void CV3View::showNews() {
    lastShown = GetTickCount();
    while (!news.empty()) {
        const RECT part = news.take(INT32_MAX);
        tell(&IV3ViewSink::OnBeginFlush, part);
        exported([&] { show(part, nullptr); });
        tell(&IV3ViewSink::OnEndFlush, part);
    }
}

// Marks are drawn on a copy of the picture, so that all of them appear at once.
void CV3View::show(const RECT& part, HRGN region) const {
    const RECT& area = mapper.GetDeviceRect();
    const RECT seen = intersection(part, area);
    if (seen.empty() || !picture) return;
    const Canvas marked(seen.width(), seen.height());
    if (!marked) return;
    BitBlt(marked.dc(), 0, 0, seen.width(), seen.height(), picture->dc(), seen.left - area.left, seen.top - area.top,
           SRCCOPY);
    // Lets the marks be drawn in client pixels: the pixel at seen.left, seen.top falls on 0, 0 of
    // the canvas. The shift stays in force for the copy to the window, which therefore reads from
    // seen.left, seen.top.
    SetViewportOrgEx(marked.dc(), -seen.left, -seen.top);
    if (page && !isAway) drawViewMarks(marked.dc(), mapper, data, *page, flags);
    const HDC dc = GetDC(window);
    if (!dc) return;
    if (region) SelectClipRgn(dc, region);
    BitBlt(dc, seen.left, seen.top, seen.width(), seen.height(), marked.dc(), seen.left, seen.top, SRCCOPY);
    // A window with its own device context would keep the clipping after ReleaseDC.
    if (region) SelectClipRgn(dc, nullptr);
    ReleaseDC(window, dc);
}

// Shows the picture as it is, without drawing the page again, which is enough for changed marks. A
// null part means the whole client area.
HRESULT CV3View::Update(const RECT* part, HRGN region) {
    const Holder<IV3View> self(this);
    const RECT shown = part ? *part : mapper.GetDeviceRect();
    tell(&IV3ViewSink::OnBeginQuickFlush, shown);
    exported([&] { show(shown, region); });
    tell(&IV3ViewSink::OnEndQuickFlush, shown);
    return S_OK;
}

HRESULT CV3View::UpdateAll(const RECT* part, HRGN region) {
    const Holder<IV3View> self(this);
    drawAgain(part ? *part : mapper.GetDeviceRect());
    request();
    return Update(part, region);
}

HRESULT CV3View::Redraw(const CV3Mapper* unit, const RulerRect* rect, HRGN region) {
    if (rect && !unit) return E_INVALIDARG;
    const Holder<IV3View> self(this);
    RECT part = rect ? toPixels(unit->FromRulerRect(*rect)) : mapper.GetDeviceRect();
    RECT box;
    // Just the box of the region counts here. An empty region gives an empty box, so nothing is
    // drawn; if GetRgnBox fails, the region is ignored.
    if (region && GetRgnBox(region, &box)) part = intersection(part, box);
    drawAgain(part);
    request();
    return S_OK;
}

HRESULT CV3View::InvalidateWindow(const CV3Mapper* unit, const RulerRect* rect, Invalidation how) {
    if (rect && !unit) return E_INVALIDARG;
    const Holder<IV3View> self(this);
    const RECT part = rect ? toPixels(unit->FromRulerRect(*rect)) : mapper.GetDeviceRect();
    if (how.redraw) {
        drawAgain(part);
        request();
    }
    InvalidateRect(window, rect ? &part : nullptr, how.erase);
    if (how.update) UpdateWindow(window);
    return S_OK;
}

HRESULT CV3View::InvalidateSelection(bool onlySelection, Invalidation how) {
    if (!onlySelection) return InvalidateWindow(nullptr, nullptr, how);
    if (!page || data.selection.GetPage() != page) return S_OK;
    // InvalidateWindow takes ruler units, so the box is converted with the view's own mapper,
    // which also converts it back.
    const CV3Bounds box = data.GetContentBounds(*page, {.ownOnly = true, .selectedOnly = true});
    const RulerRect rect = {mapper.ToRulerX(box.left), mapper.ToRulerX(box.right), mapper.ToRulerY(box.top),
                            mapper.ToRulerY(box.bottom)};
    return InvalidateWindow(&mapper, &rect, how);
}
