/*
 * Runs the tools of a document: it keeps them in an ordered list and offers them events until one
 * gives an answer other than S_FALSE. SendEvent() is the main path: prepare() updates the state of
 * buttons, marks and active view and may stop the event, Broadcast() passes it to the tools, and
 * the library services hear of some events afterwards. Tools may add or remove tools while they
 * handle an event, so code that calls them must expect the list to change. The rest captures the
 * mouse, runs timers and draws the tools' marks over views.
 */
#include "drawing/document/tool_host.h"

#include "common/drawing/document.h"
#include "common/drawing/library.h"
#include "common/drawing/mapper.h"
#include "common/drawing/selection.h"
#include "drawing/document/view_bits.h"
#include "drawing/plugins/tool_input.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing/services/class_table.h"
#include "drawing/services/host.h"
#include "drawing/services/stock_objects.h"
#include "platform/graphics/gdi.h"
#include "platform/objects/component.h"
#include "platform/windows/window.h"

// ---- views ----------------------------------------------------------------------------------------------------------

template <typename Action>
void CToolHost::forViews(Action action) const {
    // Asks the component each time. Without views, as in a host without a document, the action
    // isn't called.
    const auto views = Holder<IVnxDocumentViews>::query(&component);
    uint32_t position = 0;
    Holder<IVnxView> view;
    if (!views) return;
    for (HRESULT more = views->GetFirstView(&position, view.out()); more == S_OK && view;
         more = views->GetNextView(&position, view.out()))
        action(view);
}

// The wanted pointer is compared but not used, so it may belong to a view that has been closed
// meanwhile. The result is then empty.
Holder<IVnxView> CToolHost::find(const IVnxView* wanted) const {
    Holder<IVnxView> found;
    if (wanted)
        forViews([&](const Holder<IVnxView>& view) {
            if (view.get() == wanted) found = view;
        });
    return found;
}

template <typename Action>
void CToolHost::forMarkedViews(IVnxView* wanted, Action action) const {
    forViews([&](const Holder<IVnxView>& view) {
        uint32_t state = 0;
        // Null stands for all views that show marks.
        if (wanted && view.get() != wanted) return;
        if (SUCCEEDED(view->GetDrawState(&state)) && state & showToolMarks) action(*view, state);
    });
}

void CToolHost::tellView(IVnxTool& tool, uint32_t code, IVnxView* view) const {
    ViewEvent record{.view = view};
    tool.OnEvent(nullptr, code, &record);
}

// ---- adding and removing tools --------------------------------------------------------------------------------------

CToolHost::Tools::Node* CToolHost::nodeAt(ToolPosition position) const {
    // Searches the list instead of converting the position to a node, so a position whose tool is
    // gone gives null rather than a freed node.
    Tools::Node* node = tools.GetFirst();
    while (node && positionOf(node) != position)
        node = tools.GetNext(node);
    return node;
}

// The tool enters the list before it is attached, so that its position is already valid while it
// handles the attach event. Any result but S_OK, even S_FALSE, takes it out again and is returned.
HRESULT CToolHost::StartTool(IVnxTool* tool, const GUID& id, void* startData, const ToolPlace& place,
                             ToolPosition* started) {
    if (started) *started = nullptr;
    Tools::Node* const reference = nodeAt(place.position);
    if (!Holder<IVnxDocument>::query(&component)) return E_UNEXPECTED;
    if (!tool || (place.position && !reference)) return E_INVALIDARG;
    const Tools::Walk walk(tools); // protects the node, as the tool may remove itself while it starts
    Tools::Node* const node = tools.InsertAt(reference, place.after, {tool});
    if (started) *started = positionOf(node);
    const HRESULT result = attach(*node, id, startData);
    if (result == S_OK) return S_OK;
    remove(node);
    if (started) *started = nullptr;
    return result;
}

HRESULT CToolHost::attach(const Tools::Node& node, const GUID& id, void* startData) {
    // Keeps the tool alive even if it removes itself in one of the events below.
    const Holder<IVnxTool> tool = node.item.tool;
    const Holder<IVnxView> active = find(activeView);
    AttachEvent record{.document = &component, .host = this, .view = active.get(), .id = id};
    record.mainFrame = KmfGetMainframeHwndExt();
    if (const HRESULT result = tool->OnEvent(nullptr, ToolEvent::attach, &record); result != S_OK) return result;
    // From now on Broadcast() includes the tool, and remove() will send it the detach event.
    const_cast<Tools::Node&>(node).item.isStarted = true;
    auto tell = [&](uint32_t code, void* data) {
        // If the tool has removed itself, it has already got its detach event, and nothing may
        // follow that.
        if (!node.removed) tool->OnEvent(nullptr, code, data);
    };
    if (startData) tell(ToolEvent::startData, startData);
    forViews([&](const Holder<IVnxView>& view) {
        ViewEvent shown{.view = view.get()};
        tell(ToolEvent::viewAttached, &shown);
    });
    ViewEvent shown{.view = active.get()};
    if (active) tell(ToolEvent::viewActivated, &shown);
    // While marks are hidden, the tool gets this event later with the others, when the last hiding
    // ends.
    if (hidings == 0) tell(ToolEvent::showMarks, nullptr);
    return S_OK;
}

// The tool is notified immediately. Its node is freed after all running enumerations have passed it.
void CToolHost::remove(Tools::Node* node) {
    // A tool may call this again while it is being detached.
    if (node->removed) return;
    // The copy holds the tool until the last event below is sent.
    const Attached attached = node->item;
    // Must happen before the node leaves the list, as its predecessor is needed.
    if (positionOf(node) == standardTool) standardTool = positionOf(tools.GetPrevious(node));
    tools.remove(node);
    // A tool that refused to attach doesn't hear of detaching.
    if (!attached.isStarted) return;
    // The reverse of attach(): first the views, then the tool itself.
    forViews([&](const Holder<IVnxView>& view) { tellView(*attached.tool, ToolEvent::viewDetached, view.get()); });
    attached.tool->OnEvent(nullptr, ToolEvent::detach, nullptr);
}

HRESULT CToolHost::FindTool(IVnxTool* tool, ToolPosition* position) {
    if (!tool || !position) return E_INVALIDARG;
    Tools::Node* node = tools.GetFirst();
    while (node && node->item.tool.get() != tool)
        node = tools.GetNext(node);
    *position = positionOf(node);
    return node ? S_OK : E_INVALIDARG;
}

HRESULT CToolHost::RemoveTool(ToolPosition position) {
    Tools::Node* node = position ? nodeAt(position) : nullptr;
    if (!node) return E_INVALIDARG;
    remove(node);
    return S_OK;
}
HRESULT CToolHost::RemoveToolByPointer(IVnxTool* tool) {
    ToolPosition position = nullptr;
    const HRESULT result = FindTool(tool, &position);
    return FAILED(result) ? result : RemoveTool(position);
}

void CToolHost::RemoveAllTools() {
    // Begins at the front each time, because a tool may remove others when it is detached.
    while (Tools::Node* node = tools.GetFirst())
        remove(node);
}

HRESULT CToolHost::LoadProviderTools() {
    ToolPosition position = nullptr;
    // The providers share one position, and the value left by the last one becomes the standard
    // tool. After a failure the tools loaded so far stay, but the standard tool doesn't change.
    for (const auto& provider : toolProviders())
        if (const HRESULT result = provider->LoadTools(this, &position); FAILED(result)) return result;
    standardTool = position;
    return KmfToolSendEvent(this, nullptr, ToolEvent::showMarks, nullptr);
}
HRESULT CToolHost::GetProviderValue(ToolPosition* position) {
    if (!position) return E_INVALIDARG;
    *position = standardTool;
    return S_OK;
}

// ---- events ---------------------------------------------------------------------------------------------------------

HRESULT CToolHost::Broadcast(IVnxTool* sender, uint32_t code, void* data) {
    // Keeps the current node usable if its tool is removed during the event.
    const Tools::Walk walk(tools);
    HRESULT result = S_FALSE;
    // S_FALSE means that the tool leaves the event to the next one; success and errors both end
    // the loop. The sender is skipped, so it doesn't receive its own event.
    for (Tools::Node* node = tools.GetFirst(); node && result == S_FALSE; node = tools.GetNext(node))
        if (node->item.isStarted && node->item.tool.get() != sender)
            result = node->item.tool->OnEvent(sender, code, data);
    return result;
}

// Indexed by the distance from the first code of a group, so the codes for pressing, double clicks
// and releasing must each be in the order left, right, middle.
constexpr uint32_t held[] = {leftButton, rightButton, middleButton};

// Any result other than S_OK ends SendEvent() before a tool sees the event.
HRESULT CToolHost::prepare(uint32_t code, void* data) {
    if (code >= ToolEvent::leftDown && code <= ToolEvent::middleDown) buttons |= held[code - ToolEvent::leftDown];
    // The second press of a double click arrives under its own code and has to mark the button as
    // held too.
    if (code >= ToolEvent::leftDoubleClick && code <= ToolEvent::middleDoubleClick)
        buttons |= held[code - ToolEvent::leftDoubleClick];
    switch (code) {
    // Hidings can be nested. Starting from 0, the sequence hide, hide, show, show counts 1, 2, 1,
    // 0, and just the first and the last event reach the tools.
    case ToolEvent::hideMarks: return hidings++ == 0 ? S_OK : S_FALSE;
    case ToolEvent::showMarks: return --hidings == 0 ? S_OK : S_FALSE;
    case ToolEvent::viewClosed:
        if (data && static_cast<const ViewEvent*>(data)->view == activeView) activeView = nullptr;
        return S_OK;
    case ToolEvent::viewActivated:
    case ToolEvent::viewDeactivated:
        return data ? changeActiveView(code, static_cast<const ViewEvent*>(data)->view) : E_INVALIDARG;
    default: return S_OK;
    }
}

HRESULT CToolHost::changeActiveView(uint32_t code, const IVnxView* view) {
    const bool activates = code == ToolEvent::viewActivated;
    // A view that has disappeared without notice must not block the activation of another.
    if (!find(activeView)) activeView = nullptr;
    // The active view has to be deactivated before another one is activated.
    if (activeView && activeView != view) return E_UNEXPECTED;
    // Nothing changes if the active view is activated again or if none is active to be
    // deactivated. Tools don't hear of that.
    if (activates == (activeView != nullptr)) return S_FALSE;
    activeView = activates ? view : nullptr;
    return S_OK;
}

HRESULT CToolHost::SendEvent(IVnxTool* sender, uint32_t code, void* data) {
    HRESULT result = prepare(code, data);
    if (result != S_OK) return result;

    auto* marks = code == ToolEvent::drawMarks ? static_cast<MarksEvent*>(data) : nullptr;
    // A caller may leave the device context empty. It is then borrowed from the view for this
    // event and returned below, after the services have been notified, so that they can draw into
    // it as well.
    const bool lendsDevice = marks && marks->view && !marks->dc && SUCCEEDED(marks->view->GetDeviceDC(&marks->dc));
    if (lendsDevice && marks->clip) SelectClipRgn(marks->dc, marks->clip);

    result = Broadcast(sender, code, data);
    // Released after the event is handled: a tool that is started by a click still finds the button pressed.
    if (code >= ToolEvent::leftUp && code <= ToolEvent::middleUp) buttons &= ~held[code - ToolEvent::leftUp];
    const bool isForAll = code >= ToolEvent::firstNotification && code <= ToolEvent::lastNotification;
    const auto services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
    // The services are told even if a tool has ended the broadcast with S_OK, but not after an
    // error.
    if (services && SUCCEEDED(result) && (isForAll || code == ToolEvent::drawMarks))
        services->Notify(&component, code, data);

    if (lendsDevice) {
        if (marks->clip) SelectClipRgn(marks->dc, nullptr);
        // Clears the field too, so that the caller's record doesn't keep a released device
        // context.
        marks->view->ReleaseDeviceDC(std::exchange(marks->dc, nullptr));
    }
    // An invoked item that no tool wanted goes to the selected objects.
    const bool isForObjects = code == ToolEvent::invokeItem && result == S_FALSE && data;
    return isForObjects ? editObjects(*static_cast<const InvokedItem*>(data)) : result;
}

HRESULT CToolHost::editObjects(const InvokedItem& item) const {
    Holder<IVnxSelection> selection;
    const auto document = Holder<IVnxDocument>::query(&component);
    if (!document || FAILED(document->GetSelection(selection.out()))) return S_FALSE;
    // A view takes precedence over a context if the item has both.
    const int source = item.view      ? IVnxSelection::fromView
                       : item.context ? IVnxSelection::fromDocument
                                      : IVnxSelection::fromHost;
    return selection->EditObjects(source, item.view, item.manager, item.state, item.item);
}

// ---- mouse and timers -----------------------------------------------------------------------------------------------

HRESULT CToolHost::CaptureMouse(IVnxView* view) {
    if (!view) return E_INVALIDARG;
    // Captures of a view that no longer exists are forgotten, so another view can start at 0.
    if (!find(capturingView)) captures = 0;
    if (captures > 0 && capturingView != view) return E_UNEXPECTED;
    capturingView = view;
    HWND window = nullptr;
    // Captures are counted. After two calls for a view, the first ReleaseMouse() returns S_FALSE,
    // and the second frees the mouse.
    if (captures++ == 0 && SUCCEEDED(view->GetHWND(&window))) SetCapture(window);
    return S_OK;
}

HRESULT CToolHost::ReleaseMouse(IVnxView* view) {
    if (!view) return E_INVALIDARG;
    if (captures == 0 || capturingView != view) return E_UNEXPECTED;
    if (--captures > 0) return S_FALSE;
    capturingView = nullptr;
    ReleaseCapture();
    return S_OK;
}

HRESULT CToolHost::StartTimer(IVnxView* view, uint32_t milliseconds, uint32_t* timer) {
    if (!view || !timer) return E_INVALIDARG;
    *timer = nextTimer++;
    HWND window = nullptr;
    // The number is used up and stored for the caller even if the timer can't be started.
    return SUCCEEDED(view->GetHWND(&window)) && SetTimer(window, *timer, milliseconds) ? S_OK : E_FAIL;
}
HRESULT CToolHost::StopTimer(IVnxView* view, uint32_t timer) {
    if (!view) return E_INVALIDARG;
    HWND window = nullptr;
    if (SUCCEEDED(view->GetHWND(&window))) KillTimer(window, timer);
    return S_OK;
}

// Buttons come from the events that passed through SendEvent(), while the modifier keys are
// queried at the time of the call.
HRESULT CToolHost::GetInputState(uint32_t* held) {
    if (!held) return E_INVALIDARG;
    *held = heldModifiers() | buttons;
    return S_OK;
}

// ---- marks of tools over views --------------------------------------------------------------------------------------

void CToolHost::drawMarks(IVnxView& view, IVnxTool* tool) {
    MarksEvent record{.view = &view};
    Holder<IVnxMapper> mapper;
    view.GetDefaultMapper(mapper.out());
    record.mapper = mapper.get();
    if (FAILED(view.GetDeviceDC(&record.dc))) return;
    // Kept apart from the record, which tools can change, because the same device context must be
    // restored and released.
    const HDC dc = record.dc;
    const int saved = SaveDC(dc);
    // A single tool draws alone unless feedback is suspended. Otherwise the event goes to all
    // started tools, and SendEvent() uses the device context that is already in the record.
    if (tool && suspensions == 0)
        Holder(tool)->OnEvent(nullptr, ToolEvent::drawMarks, &record);
    else
        SendEvent(nullptr, ToolEvent::drawMarks, &record);
    RestoreDC(dc, saved);
    view.ReleaseDeviceDC(dc);
}

HRESULT CToolHost::DrawFeedback(IVnxView* wanted, IVnxTool* tool) {
    forMarkedViews(wanted, [&](IVnxView& view, uint32_t) { drawMarks(view, tool); });
    return S_OK;
}

HRESULT CToolHost::RefreshFeedback(IVnxView* wanted, IVnxTool* tool) {
    forMarkedViews(wanted, [&](IVnxView& view, uint32_t state) {
        if (suspensions == 0) return drawMarks(view, tool);
        // The view is updated without marks and then gets its old state back. That state contains
        // the bit, as forMarkedViews() skips other views.
        view.SetDrawState(state & ~showToolMarks);
        view.Update(nullptr, nullptr);
        view.SetDrawState(state);
    });
    return S_OK;
}

HRESULT CToolHost::SuspendFeedback(bool suspend) {
    // Calls must be paired: the count has to return to exactly 0 before single tools draw again.
    suspensions += suspend ? 1 : -1;
    return S_OK;
}

// ---- tool host without a document -----------------------------------------------------------------------------------

namespace {
// A tool host without a document. Tools can't be started in it.
class CFreeToolHost final : public Component<IUnknown> {
public:
    // The host is a member without a lifetime of its own, so references to its interfaces count
    // for this component. The pointer is converted to the requested interface before it is stored
    // as void.
    HRESULT QueryInterface(const IID& id, void** out) override {
        if (!out) return E_POINTER;
        if (id != IVnxToolHost::iid && id != IVnxTool::iid) return Component::QueryInterface(id, out);
        *out = id == IVnxTool::iid ? static_cast<void*>(&host.asTool()) : static_cast<IVnxToolHost*>(&host);
        AddRef();
        return S_OK;
    }

private:
    // The component passed here offers no document, which makes StartTool() return E_UNEXPECTED.
    CToolHost host{*this};
};

const LibraryClasses classes{{CLSID_VnxToolHost, makeComponent<CFreeToolHost>}};
} // namespace
