/*
 * Turns the host's event codes into calls of virtual methods, which a tool overrides as needed.
 * OnEvent() checks the data and passes the event to hear(), which sends input on to hearInput()
 * and from there mouse buttons to hearButton(). The document and host are set from attach() until
 * forget(), and the active view comes and goes in between through attachView() and detachView().
 * Marks are drawn by inverting pixels, so painting the same marks again removes them.
 */
#include "drawing_tools/base/tool_base.h"

#include <algorithm>

#include "drawing/document/notifications.h"
#include "drawing_tools/base/tool_server.h"
#include "platform/base/exported.h"
#include "platform/graphics/saved_state.h"

CToolBase::CToolBase() { toolServer().count(true); }
CToolBase::~CToolBase() { toolServer().count(false); }

// ---- events ---------------------------------------------------------------------------------------------------------

namespace {
// Relies on the order of the event codes. A code within these ranges that hearInput() doesn't name
// is taken for a mouse button there, so a new kind of input needs its own case.
bool isInput(uint32_t code) {
    return (code >= ToolEvent::leftDown && code <= ToolEvent::setCursor) ||
           (code >= ToolEvent::modifierDown && code <= ToolEvent::deadCharacter) ||
           (code >= ToolEvent::leftDoubleClick && code <= ToolEvent::middleDoubleClick);
}

// Lists the codes whose data hear() dereferences. A new case there that uses recordIn() must be
// added here as well, or an event without data would read from a null pointer.
bool needsRecord(uint32_t code) {
    switch (code) {
    case ToolEvent::drawMarks:
    case ToolEvent::coverPage:
    case ToolEvent::attach:
    case ToolEvent::viewCreated:
    case ToolEvent::viewClosed:
    case ToolEvent::viewAttached:
    case ToolEvent::viewDetached:
    case ToolEvent::timer:
    case ToolEvent::invokeItem:
    case ToolEvent::viewActivated:
    case ToolEvent::viewDeactivated:
    case CoreNotify::selectionPreChange:
    case CoreNotify::selectionPostChange: return true;
    default: return isInput(code);
    }
}

// Clips to the view's client area, since the rest of the window isn't painted again when the page scrolls.
class InvertingState : SavedState {
public:
    InvertingState(IVnxView& view, HDC dc)
        : SavedState(dc) {
        RECT client;
        if (SUCCEEDED(view.GetClient(&client)))
            IntersectClipRect(dc, client.left, client.top, client.right, client.bottom);
        // With a black pen, this mode inverts the pixels under a line, and drawing the line a
        // second time restores them. The null brush keeps the inside of shapes untouched.
        SetROP2(dc, R2_NOTXORPEN);
        SelectObject(dc, GetStockPen(StockPen::Black));
        SelectObject(dc, GetStockBrush(StockBrush::Null));
    }
};

template <typename Record>
const Record& recordIn(const void* data) {
    return *static_cast<const Record*>(data);
}
} // namespace

HRESULT CToolBase::OnEvent(IVnxTool* sender, uint32_t code, void* data) {
    if (!data && needsRecord(code)) return E_INVALIDARG;
    const Holder<IVnxTool> self(this); // keeps the tool alive if it removes itself
    return exported([&] { return hear(sender, code, data); }, E_FAIL);
}

HRESULT CToolBase::hear(IVnxTool* sender, uint32_t code, void* data) {
    // PreEvent() also sees the input that a suspended tool doesn't handle. Such input skips
    // hearInput() and ends below in OnOtherEvent() or OnNotify(), depending on its code.
    if (code != ToolMessage::leave) PreEvent(sender, code, data);
    if (isInput(code) && !isSuspended) return hearInput(code, data);

    const auto viewIn = [data]() -> IVnxView& { return *recordIn<ViewEvent>(data).view; };
    switch (code) {
    case ToolEvent::attach: return attach(recordIn<AttachEvent>(data));
    case ToolEvent::startData: OnInitData(data); return S_OK;
    case ToolEvent::detach:
        // The document and host are still set during OnDetach(); CPointerTool needs the document
        // there to start the default tool.
        OnDetach();
        forget();
        return S_FALSE;
    case ToolMessage::suspend:
        isSuspended = true;
        OnSuspend();
        return S_OK;
    case ToolMessage::resume:
        isSuspended = false;
        OnResume();
        return S_OK;

    case ToolEvent::viewActivated: return attachView(&viewIn());
    case ToolEvent::viewDeactivated: return detachView(&viewIn());
    case ToolEvent::viewCreated: OnViewCreated(viewIn()); return S_FALSE;
    case ToolEvent::viewAttached: OnViewAdded(viewIn()); return S_FALSE;
    case ToolEvent::viewClosed:
        // The result is ignored, since the closed view may be another one than the tool's own. The
        // tool's own view is deactivated before it hears that the view is destroyed.
        detachView(&viewIn());
        OnViewDestroyed(viewIn());
        return S_FALSE;
    case ToolEvent::viewDetached:
        detachView(&viewIn());
        OnViewRemoved(viewIn());
        return S_FALSE;

    case ToolEvent::drawMarks: {
        const auto& marks = recordIn<MarksEvent>(data);
        if (!marks.view || !marks.mapper || !marks.dc) return E_INVALIDARG;
        {
            // Lasting marks and feedback each get a state of their own, so what OnPaint() selects
            // into the DC doesn't affect PaintFeedback().
            const InvertingState lasting(*marks.view, marks.dc);
            OnPaint(*marks.view, *marks.mapper, marks.dc);
        }
        const InvertingState passing(*marks.view, marks.dc);
        PaintFeedback(*marks.view, *marks.mapper, marks.dc);
        return S_FALSE;
    }
    case ToolEvent::coverPage: {
        const auto& marks = recordIn<MarksEvent>(data);
        if (!marks.view || !marks.mapper || !marks.dc) return E_INVALIDARG;
        const SavedState before(marks.dc);
        OnCover(*marks.view, *marks.mapper, marks.dc);
        return S_FALSE;
    }
    case ToolEvent::showMarks: ShowFeedback(); return S_FALSE;
    case ToolEvent::hideMarks: HideFeedback(); return S_FALSE;

    case ToolEvent::timer: return OnTimer(*recordIn<TimerEvent>(data).view, recordIn<TimerEvent>(data).timer);
    case ToolEvent::invokeItem: return OnCommand(recordIn<InvokedItem>(data));
    case ToolEvent::finishWork: OnDocumentNotify(); return S_FALSE;
    case ToolMessage::leave: OnRemoveRequest(); return S_FALSE;
    case ToolMessage::finishEdits: OnFinishRequest(); return S_FALSE;
    case ToolEvent::activateDocument: OnDocumentActivated(); return S_FALSE;
    case ToolEvent::deactivateDocument: OnDocumentDeactivated(); return S_FALSE;
    case CoreNotify::selectionPreChange:
        OnSelectionChanging(recordIn<CoreNotify::Selection>(data).hasObjects);
        return S_FALSE;
    case CoreNotify::selectionPostChange:
        OnSelectionChanged(recordIn<CoreNotify::Selection>(data).hasObjects);
        return S_FALSE;
    // A request, although its code is in the range of notifications.
    case ToolMessage::defaultStyle: return OnOtherEvent(sender, code, data);
    default: break;
    }
    // Answers to notifications are dropped and S_FALSE is returned, while the result of other
    // events goes back to the sender.
    if (code < ToolEvent::firstNotification || code > ToolEvent::lastNotification)
        return OnOtherEvent(sender, code, data);
    OnNotify(sender, code, data);
    return S_FALSE;
}

HRESULT CToolBase::hearInput(uint32_t code, void* data) {
    switch (code) {
    case ToolEvent::wheel: {
        const auto& event = recordIn<WheelEvent>(data);
        return OnMouseWheel(*event.view, event.at, event.delta);
    }
    case ToolEvent::mouseMove: return OnMouseMove(*recordIn<PointerEvent>(data).view, recordIn<PointerEvent>(data).at);
    case ToolEvent::setCursor: return OnSetCursor(*recordIn<ViewEvent>(data).view);
    case ToolEvent::modifierDown: return OnModifierDown(recordIn<ValueEvent>(data).value);
    case ToolEvent::modifierUp: return OnModifierUp(recordIn<ValueEvent>(data).value);
    case ToolEvent::key: return OnKey(recordIn<ValueEvent>(data).value);
    case ToolEvent::character: return OnChar(recordIn<ValueEvent>(data).value);
    case ToolEvent::deadCharacter: return OnDeadChar(recordIn<ValueEvent>(data).value);
    default: return hearButton(code, recordIn<PointerEvent>(data));
    }
}

HRESULT CToolBase::hearButton(uint32_t code, const PointerEvent& event) {
    struct Button {
        HRESULT (CToolBase::*down)(IVnxView&, POINT);
        HRESULT (CToolBase::*up)(IVnxView&, POINT);
        HRESULT (CToolBase::*twice)(IVnxView&, POINT);
    };
    // The rows must follow the order of the codes, since the distance from the left button's code
    // is the index. The right button has distance 1, hence row 1 and bit 2.
    constexpr Button buttons[] = {
        {&CToolBase::OnLButtonDown, &CToolBase::OnLButtonUp, &CToolBase::OnLButtonDblClk},
        {&CToolBase::OnRButtonDown, &CToolBase::OnRButtonUp, &CToolBase::OnRButtonDblClk},
        {&CToolBase::OnMButtonDown, &CToolBase::OnMButtonUp, &CToolBase::OnMButtonDblClk},
    };
    const bool isTwice = code >= ToolEvent::leftDoubleClick;
    const bool isUp = code >= ToolEvent::leftUp && code <= ToolEvent::middleUp;
    const uint32_t first = isTwice ? ToolEvent::leftDoubleClick : isUp ? ToolEvent::leftUp : ToolEvent::leftDown;
    const Button& button = buttons[code - first];
    const uint32_t bit = 1u << (code - first);

    const bool endsDoubleClick = doubleClicked & bit;
    doubleClicked &= ~bit; // also if the release went to another window
    // The release that ends a double click repeats the double click's answer, and the tool doesn't
    // hear of it. Down, up, double click, up thus reach it as OnLButtonDown(), OnLButtonUp() and
    // OnLButtonDblClk().
    if (isUp) return endsDoubleClick ? doubleClickAnswer : (this->*button.up)(*event.view, event.at);
    // For a tool that doesn't want double clicks, the second press is an ordinary one, and its
    // release arrives as usual.
    if (!isTwice || !wantsDoubleClicks) return (this->*button.down)(*event.view, event.at);
    doubleClicked |= bit;
    return doubleClickAnswer = (this->*button.twice)(*event.view, event.at);
}

// ---- start and end --------------------------------------------------------------------------------------------------

HRESULT CToolBase::attach(const AttachEvent& event) {
    // A tool can't be attached a second time until a detach has cleared its document.
    if (document) return E_UNEXPECTED;
    // No reference is kept: the document owns the host, which owns this tool.
    document = Holder<IVnxDocument>::query(event.document).get();
    host = event.host;
    category = event.id;
    view = event.view;
    const HRESULT result = document && host ? OnAttach(event.mainFrame) : E_INVALIDARG;
    // S_FALSE from OnAttach() counts as a refusal too. OnViewActivated() comes only after success,
    // so overrides can rely on what OnAttach() has set up.
    if (result != S_OK)
        forget();
    else if (view)
        OnViewActivated(*Holder(view));
    return result;
}

void CToolBase::forget() {
    document = nullptr;
    host = nullptr;
    view.reset();
}

HRESULT CToolBase::attachView(IVnxView* active) {
    // The old view must be detached before another one can become active.
    if (view) return view.get() == active ? S_FALSE : E_UNEXPECTED;
    view = active;
    OnViewActivated(*Holder(view));
    return S_FALSE;
}

HRESULT CToolBase::detachView(const IVnxView* inactive) {
    // OnViewDeactivated() may cause another detach event. The flag makes the nested call return at
    // once, so the tool is told a single time, while `view` is still set.
    if (!view || isLeavingView) return S_FALSE;
    if (view.get() != inactive) return E_UNEXPECTED;
    isLeavingView = true;
    // The temporary holder keeps the view alive during the call, even if the member is reset
    // meanwhile.
    OnViewDeactivated(*Holder(view));
    view.reset();
    isLeavingView = false;
    return S_FALSE;
}

void CToolBase::leave() {
    // Does nothing before attach() or after forget(). When it returns, the document, host and view
    // may be gone, so callers must fetch what they still need beforehand.
    if (host) host->RemoveToolByPointer(this);
}
void CToolBase::OnRemoveRequest() {
    if (leavesOnRequest) leave();
}

// ---- drawing --------------------------------------------------------------------------------------------------------

void CToolBase::paintOver(IVnxView& view, const Painter& paint) {
    uint32_t state = 0;
    Holder<IVnxMapper> mapper;
    HDC dc = nullptr;
    // Where marks are hidden, inverting would make them appear instead of removing them.
    if (FAILED(view.GetDrawState(&state)) || !(state & showToolMarks)) return;
    if (FAILED(view.GetDefaultMapper(mapper.out())) || FAILED(view.GetDeviceDC(&dc))) return;
    // The block ends the inverting state before the DC is released.
    exported([&] {
        const InvertingState inverting(view, dc);
        paint(*mapper, dc);
    });
    view.ReleaseDeviceDC(dc);
}

void CToolBase::scrollTo(IVnxView& view, const RECT& area) {
    constexpr int room = 20;
    RECT client;
    if (FAILED(view.GetClient(&client))) return;
    // In a client area from 0 to 200, an area from 190 to 230 scrolls by min(50, 190) = 50, which
    // leaves 20 pixels of room. One from 10 to 230 scrolls by only 10, so that its start stays
    // visible. If both ends stick out, the start wins: from -15 the result is -35.
    const auto way = [](int from, int to, int start, int end) {
        return from < start ? from - start - room : to > end ? std::min(to - end + room, from - start) : 0;
    };
    const SIZE pixels = {way(area.left, area.right, client.left, client.right),
                         way(area.top, area.bottom, client.top, client.bottom)};
    if (pixels != SIZE()) view.ScrollBy(&pixels, 0);
}

// Whatever the marks are drawn from should change inside `change`. Inverted marks vanish only if
// they are painted again exactly as before, so a change made earlier would leave remains on the
// page.
void CToolBase::changeMarks(const std::function<void()>& change) {
    HideFeedback(); // otherwise the host would treat the outline of a drag as permanent marks
    if (host) host->RefreshFeedback(nullptr, this);
    change();
    if (host) host->DrawFeedback(nullptr, this);
    ShowFeedback();
}

// Since paintOver() inverts, a second call with unchanged marks removes what the first has drawn.
// Views that hide tool marks are skipped there.
void CToolBase::RepaintAllViews() {
    const auto views = Holder<IVnxDocumentViews>::query(document);
    uint32_t position = 0;
    Holder<IVnxView> next;
    if (!views) return;
    for (HRESULT more = views->GetFirstView(&position, next.out()); more == S_OK && next;
         more = views->GetNextView(&position, next.out()))
        paintOver(*next, [&](IVnxMapper& mapper, HDC dc) { PaintInView(*next, mapper, dc); });
}
