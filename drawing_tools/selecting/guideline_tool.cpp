/*
 * Adds, moves and deletes guidelines by dragging and moves the document's origin in the same way.
 * `work` tells which of these is going on and is none between drags. A press on a guideline starts
 * a move in OnPress(), whereas a command goes through begin(), which sets `work` and then
 * simulates the press. During the drag points are snapped; SetEndPoint() finds out whether the
 * line ends inside the window, Commit() stores the result and end() returns to the idle state.
 * OnOtherEvent() answers other tools that ask before they start a drag of their own.
 */
#include "drawing_tools/selecting/guideline_tool.h"

#include "common/drawing/layers.h"
#include "drawing/document/guidelines.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/tool_classes.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/base/tool_server.h"
#include "platform/windows/window.h"

using Layers = IVnxVirtualLayers;

namespace {
const ServedClass served(toolServer(), CLSID_GuidelineTool, makeTool<CGuidelineTool>);

// A cursor for the guidelines of a page.
class PageGuidelines {
public:
    PageGuidelines(IVnxGuidelines& lines, int page)
        : lines(lines) {
        // A failed call leaves a null cursor, which users can test through the conversion and
        // which the destructor does not close.
        if (FAILED(lines.OpenPageCursor(page, &cursor))) cursor = nullptr;
    }
    ~PageGuidelines() {
        if (cursor) lines.CloseCursor(cursor);
    }
    // A copy would close the same cursor a second time.
    PageGuidelines(const PageGuidelines&) = delete;
    operator GuidelineCursor*() const { return cursor; }

private:
    IVnxGuidelines& lines;
    GuidelineCursor* cursor = nullptr;
};
} // namespace

CGuidelineTool::CGuidelineTool() {
    asksOthers = false; // other tools ask this one before they start a drag
    // A pen of width 0 is one pixel wide at any scale.
    feedbackPen = CreatePen(PS_SOLID, 0, RGB(0xC0, 0xC0, 0xC0));
}

HRESULT CGuidelineTool::OnAttach(HWND) {
    Holder<IVnxGuidelines> lines;
    Holder<IVnxVirtualLayers> allLayers;
    HRESULT result = document->GetGuidelines(lines.out());
    if (SUCCEEDED(result)) result = document->GetVirtualLayers(allLayers.out());
    guidelines = lines.get();
    layers = allLayers.get();
    return result;
}
void CGuidelineTool::OnDetach() {
    CPointerTool::OnDetach();
    guidelines = nullptr;
    layers = nullptr;
}

// ---- presses on guidelines ------------------------------------------------------------------------------------------

bool CGuidelineTool::canEdit(int page) const {
    // `values` is filled in this order: [0] is locked, [1] is visible.
    constexpr int asked[] = {Layers::locked, Layers::visible};
    intptr_t values[2] = {};
    // Page 0 has its guidelines on the master layer. If the properties cannot be read, the layer
    // counts as not editable.
    const int layer = page == 0 ? Layers::masterGuidelines : Layers::pageGuidelines;
    return SUCCEEDED(layers->AccessLayerProperties(false, layer, asked, values, 2)) && !values[0] && values[1];
}

Holder<CStdNode> CGuidelineTool::lineAt(IVnxMapper& mapper, int page, POINT point) const {
    constexpr int reach = 2; // pixels
    CStdNode* found = nullptr;
    const PageGuidelines lines(*guidelines, page);
    // The reach is converted to document units, so a line can be grabbed from the same distance in
    // pixels at any zoom.
    if (!canEdit(page) || !lines || guidelines->FindGuideline(lines, &point, inDocument(mapper, reach), &found) != S_OK)
        return {};
    return found;
}

HRESULT CGuidelineTool::OnOtherEvent(IVnxTool*, uint32_t code, void* record) {
    if (code != ToolMessage::dragBegins || !record) return S_FALSE;
    // S_OK claims the press for this tool, here because its own work is still going on; S_FALSE
    // leaves it to the tool that asks.
    if (work != Work::none) return S_OK;
    const auto& press = *static_cast<const PointerEvent*>(record);
    Holder<IVnxUIManager> commands;
    Holder<IVnxMapper> mapper;
    int page = 1;
    if (!press.view || FAILED(document->GetUIManager(commands.out()))) return S_FALSE;
    // Guidelines can be grabbed only while the default tool is the current one.
    if (commandData(commands.get(), UIStates::document, ObjectCommands::currentTool) != ObjectCommands::defaultTool)
        return S_FALSE;
    press.view->GetCurrentPage(&page);
    if (const HRESULT result = press.view->GetDefaultMapper(mapper.out()); FAILED(result)) return result;
    return lineAt(*mapper, page, toDocument(*mapper, press.at)) ? S_OK : S_FALSE;
}

HRESULT CGuidelineTool::OnLButtonDown(IVnxView& over, POINT at) {
    if (isDragging()) return S_OK; // started by a command, without a button: this click ends the drag
    // Must precede the base class's handling, since OnPress() looks for a line on `dragPage`.
    over.GetCurrentPage(&dragPage);
    return CPointerTool::OnLButtonDown(over, at);
}

HRESULT CGuidelineTool::OnPress(POINT inWindow, IVnxMapper& mapper) {
    // If begin() has already set `work`, no line is looked for: the simulated press is far from
    // all of them.
    if (work == Work::none) {
        line = lineAt(mapper, dragPage, toDocument(mapper, inWindow));
        if (!line) return S_FALSE;
        isHorizontal = guidelineOf(line.get())->horizontal;
        // Both coordinates get the position, as drawLines() uses only y for a horizontal line and
        // only x for a vertical one.
        before.x = before.y = guidelineOf(line.get())->position;
        // For a move the message is sent here, for commands in begin(); end() sends its
        // counterpart.
        host->SendEvent(nullptr, ToolMessage::panningBegan, nullptr);
        work = Work::move;
    }
    // Keeps the old origin for DrawFeedback().
    if (work == Work::moveOrigin) mapper.GetSheetUnit(&before);
    showCursor();
    return S_OK;
}

// ---- commands -------------------------------------------------------------------------------------------------------

HRESULT CGuidelineTool::OnCommand(const InvokedItem& command) {
    Holder<IVnxUIManager> ofView;
    int page = 1;
    if (!view || isDragging() || FAILED(view->GetViewUIManager(ofView.out(), false))) return S_FALSE;
    if (!isOf(command, ofView.get(), UIStates::view)) return S_FALSE;
    view->GetCurrentPage(&page);
    switch (command.item) {
    // Adding needs an unlocked and visible layer; moving the origin does not.
    case ViewCommands::newVerticalGuideline: return canEdit(page) ? begin(Work::add, false) : S_FALSE;
    case ViewCommands::newHorizontalGuideline: return canEdit(page) ? begin(Work::add, true) : S_FALSE;
    case ViewCommands::moveOrigin: return begin(Work::moveOrigin, false);
    default: return S_FALSE;
    }
}

// Starts a drag by a simulated press, since the command may come while the mouse button is held on a ruler. All tools
// receive this press, so its position is far from any handle and no other tool starts a drag.
HRESULT CGuidelineTool::begin(Work next, bool horizontal) {
    constexpr POINT awayFromHandles = {-30000, -30000};
    host->SendEvent(nullptr, ToolMessage::panningBegan, nullptr);
    // Set before the press is sent, or OnPress() would search for a line and refuse.
    work = next;
    isHorizontal = horizontal;
    PointerEvent press{.view = view.get(), .at = awayFromHandles};
    host->SendEvent(nullptr, ToolEvent::leftDown, &press);
    // If the press has started no drag, `work` must not stay set, and panningBegan still needs its
    // panningEnded.
    if (!isDragging()) end();
    return S_OK;
}

void CGuidelineTool::end() {
    // Makes a repeated call harmless: panningEnded is sent once for each piece of work.
    if (work == Work::none) return;
    work = Work::none;
    line.reset();
    if (host) host->SendEvent(nullptr, ToolMessage::panningEnded, nullptr);
}

// ---- the drag -------------------------------------------------------------------------------------------------------

void CGuidelineTool::showCursor() const {
    // A horizontal line moves up and down, a vertical one sideways.
    const StockCursor across = isHorizontal ? StockCursor::SizeNS : StockCursor::SizeWE;
    SetCursor(LoadCursor(work == Work::moveOrigin ? StockCursor::SizeAll : across));
}
HRESULT CGuidelineTool::OnSetCursor(IVnxView&) {
    if (!isDragging()) return S_FALSE;
    showCursor();
    return S_OK;
}

// Snaps to everything except guidelines, since the dragged one would snap to its own previous position.
POINT CGuidelineTool::snapped(POINT point) const {
    POINT result = point;
    const SnapRules rules = {&dragMapper(), dragPage, IVnxDocument::notToGuidelines};
    // Without a snap the given point is returned unchanged.
    return document->SnapPoint(rules, &point, &result, nullptr) == S_OK ? result : point;
}

void CGuidelineTool::TrackPoint(POINT& current) {
    current = snapped(current);
    ShowPositionReadout(current);
    SetRulerStartMarker(current);
}

void CGuidelineTool::SetEndPoint(POINT& end) {
    RECT client;
    POINT pixel;
    end = snapped(end);
    dragMapper().TransformPoints(&end, &pixel, 1);
    dragView().GetClient(&client);
    const bool isInWidth = pixel.x > client.left && pixel.x < client.right;
    const bool isInHeight = pixel.y > client.top && pixel.y < client.bottom;
    // Only the direction in which the line moves matters. In a client area 600 pixels high, a
    // horizontal line dropped at y = -20 is outside, whatever its x; a point exactly on the edge
    // is outside too.
    isInside = isHorizontal ? isInHeight : isInWidth;
}

void CGuidelineTool::drawLines(HDC dc, IVnxMapper& mapper, POINT at) const {
    RECT client;
    // `at` is a copy, so it can be turned into window pixels in place.
    mapper.TransformPoints(&at, &at, 1);
    dragView().GetClient(&client);
    const POINT across[] = {{client.left, at.y}, {client.right, at.y}},
                down[] = {{at.x, client.top}, {at.x, client.bottom}};
    if (work == Work::moveOrigin || isHorizontal) Polyline(dc, across);
    if (work == Work::moveOrigin || !isHorizontal) Polyline(dc, down);
}

void CGuidelineTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT, POINT current) {
    drawLines(dc, mapper, current);
    // A new guideline has no earlier position to show, and `before` is not set for it.
    if (work == Work::add) return;
    const CPen green = CreatePen(PS_SOLID, 0, RGB(0, 255, 0));
    // Declared after `green`, so it is destroyed first: GDI does not delete a pen that is still
    // selected.
    const Selected pen(dc, green);
    drawLines(dc, mapper, before);
}

HRESULT CGuidelineTool::Commit(IVnxMapper&, POINT, POINT at) {
    // Must come before end(), which clears `work` and `line`.
    const HRESULT result = store(at);
    end();
    return result;
}

HRESULT CGuidelineTool::store(POINT at) const {
    if (work == Work::moveOrigin) {
        constexpr int origin = Layers::absoluteOrigin;
        // The property takes the address of the point, which is valid only during this call.
        intptr_t value = reinterpret_cast<intptr_t>(&at);
        return layers->AccessLayerProperties(true, Layers::documentGeometry, &origin, &value, 1);
    }
    const PageGuidelines lines(*guidelines, dragPage);
    const int position = isHorizontal ? at.y : at.x;
    // A new line dropped outside is not added, and S_FALSE reports that nothing was stored.
    if (work == Work::add) return isInside ? guidelines->AddGuideline(lines, isHorizontal, position, nullptr) : S_FALSE;
    // Dropping an existing line outside the window deletes it.
    return isInside ? guidelines->ChangeGuideline(lines, line.get(), isHorizontal, position)
                    : guidelines->DeleteGuideline(lines, line.get());
}
