/*
 * Keeps the select tool in step with the document's selection and switches between its modes:
 * scaling, rotating, distorting and editing a single object with that object's own tool. A change
 * of the selection hides the frame, is read into the frame's stored copy, may end the current
 * mode, and then shows the frame again. Painting relies on this copy, so it must be renewed before
 * the frame reappears. An armed drag and the distorting exclude each other, and starting one
 * switches off the other's command in the view. Object tools are started through the host and told
 * to leave before the selection moves on to another object.
 */
#include "drawing_tools/selecting/select_tool.h"

#include "drawing/document/notifications.h"
#include "drawing_tools/base/angles.h"
#include "drawing_tools/base/tool_classes.h"
#include "drawing_tools/base/tool_server.h"

CSelectTool::CSelectTool() {
    wantsDoubleClicks = true;
    // Windows draws dotted lines just with thin pens, so the width must not exceed one pixel.
    feedbackPen = CreatePen(PS_DOT, 0, RGB(0, 0, 255));
}

HRESULT CSelectTool::OnAttach(HWND) {
    if (const HRESULT result = document->GetUIManager(commands.out()); FAILED(result)) return result;
    const HRESULT result = document->GetSelection(selection.out());
    // Objects may already be selected when the tool starts, and no notification would come for
    // them.
    if (SUCCEEDED(result)) readSelection();
    return result;
}

void CSelectTool::OnDetach() {
    taken.drop();
    selection.reset();
    commands.reset();
}

tagSELECTIONINFO CSelectTool::info() const {
    const tagSELECTIONINFO* info = nullptr;
    // Requires S_OK, so that a mere success code such as S_FALSE counts as no selection. The
    // caller gets a copy, or an empty record when the tool is detached.
    return selection && selection->GetInfo(&info) == S_OK ? *info : tagSELECTIONINFO();
}

int CSelectTool::pageOf(IVnxView& shown) {
    // Page 1 is the answer if the view can't tell its page.
    int page = 1;
    shown.GetCurrentPage(&page);
    return page;
}
// The 4 pixels are converted by the mapper, so the distance in the document depends on the zoom.
int CSelectTool::reach(IVnxMapper& mapper) { return inDocument(mapper, reachInPixels); }

void CSelectTool::finishEdits() {
    if (host) host->SendEvent(this, ToolMessage::finishEdits, nullptr);
}

// ---- the selection --------------------------------------------------------------------------------------------------

void CSelectTool::readSelection() {
    constexpr uint32_t mostNodes = 50; // more nodes would hide the drawing
    const tagSELECTIONINFO now = info();
    // The page alone marks an empty selection; the other members then keep their old values and
    // mustn't be used.
    frame.page = now.entries > 0 ? now.page : -1;
    if (now.entries == 0) return;
    frame.bounds = now.bounds;
    frame.isLine = now.isLine;
    frame.line = {now.lineStart, now.lineEnd};
    // For 50 entries the buffer has room for 50 points; for 51 it is empty, count stays 0 and no
    // nodes are shown. The second resize() cuts the buffer to the points received.
    frame.nodes.resize(now.entries <= mostNodes ? mostNodes : 0);
    uint32_t count = 0;
    if (!frame.nodes.empty()) selection->GetObjectPoints(frame.nodes.data(), mostNodes, &count);
    frame.nodes.resize(count);
}

// The frame is hidden before the objects change, while it still holds the bounds with which it was
// drawn.
void CSelectTool::OnSelectionChanging(bool) { hideFrame(whileSelecting); }

void CSelectTool::OnSelectionChanged(bool hasObjects) {
    hideFrame(whileSelecting); // another tool may have changed the selection again since OnSelectionChanging()
    // Read before the event and the command below, since these let other code run that could
    // change the selection again.
    const uint32_t change = info().lastChange;
    if (mode == Mode::editObject && !hasObjects) { // for example because its layer was locked or hidden
        host->SendEvent(this, ToolMessage::leave, nullptr);
        putCommandData(commands.get(), UIStates::document, ObjectCommands::editObject, intptr_t(EditMode::none));
    }
    readSelection();
    if (mode == Mode::distort && change != SelectionCode::distort) returnToScaling();
    // Rotating survives its own transformations, but ends when objects are selected in another
    // way. The mode is set directly because the frame is hidden at this point.
    if (mode == Mode::rotate && hasObjects && change != SelectionCode::transform) mode = Mode::scale;
    // A centre moved by the user must outlast each rotation, so it is reset just outside the
    // rotating mode.
    if (mode != Mode::rotate) frame.center = GetHandlePoint(frameAround(frame.bounds), center);
    showFrame(whileSelecting);
}

void CSelectTool::OnNotify(IVnxTool*, uint32_t code, void*) {
    const bool isUndone = code == CoreNotify::postUndo;
    // The object's tool has to leave before the undo, which may replace or remove the object it
    // works on. After the undo a tool is started again if a single object is selected that has
    // one.
    if (code == CoreNotify::preUndo && mode == Mode::editObject && info().objects == 1)
        host->SendEvent(this, ToolMessage::leave, nullptr);
    if (!isUndone) return;
    const bool hasObjects = info().objects > 0;
    if (mode == Mode::editObject) {
        if (startObjectTool()) return;
        putCommandData(commands.get(), UIStates::document, ObjectCommands::editObject, 0);
        if (hasObjects) selection->DeselectAll();
    } else if (mode == Mode::distort && hasObjects) {
        // The corners are stored apart from the bounds, so they have to be set again from the
        // restored objects.
        changeMarks([this] { frame.distorted = frameAround(frame.bounds); });
    } else if (!hasObjects && (mode == Mode::distort || armed)) {
        returnToScaling();
    }
}

HRESULT CSelectTool::OnOtherEvent(IVnxTool*, uint32_t code, void* record) {
    switch (code) {
    case ToolMessage::scaleSelection: returnToScaling(); return S_OK;
    case ToolMessage::pathBegan: hideFrame(whileDrawing); return S_OK;
    case ToolMessage::pathEnded: showFrame(whileDrawing); return S_OK;
    // The tool of an object reports a press without effect. The press may have been meant for
    // another object, which is then opened in its place.
    case ToolMessage::dragChangedNothing: {
        const auto& event = *static_cast<const PointerEvent*>(record);
        Holder<IVnxMapper> mapper;
        if (mode == Mode::editObject && event.view && SUCCEEDED(event.view->GetDefaultMapper(mapper.out())))
            editObjectAt(*mapper, pageOf(*event.view), toDocument(*mapper, event.at));
        return S_OK;
    }
    default: return S_FALSE;
    }
}

// ---- modes ----------------------------------------------------------------------------------------------------------

void CSelectTool::setMode(Mode next) {
    if (mode != next) changeMarks([&] { mode = next; });
}
void CSelectTool::leaveRotating() {
    if (mode == Mode::rotate) setMode(Mode::scale);
}

void CSelectTool::switchItem(int item, bool on) const {
    Holder<IVnxUIManager> ofView;
    int state = -1;
    if (!view || FAILED(view->GetViewUIManager(ofView.out(), true)) ||
        FAILED(ofView->FindState(&UIStates::view, &state)))
        return;
    constexpr int pressed = 1, either = 3;
    // Both bits are cleared first, so switching off leaves neither set and switching on leaves
    // just the pressed one.
    ofView->ClearItemBits(state, item, either, true);
    if (on) ofView->SetItemBits(state, item, pressed, true);
}

void CSelectTool::arm(Kind next) {
    if (armed == next) return;
    // Releases the previous command first, so that mirroring and turning never both appear to be
    // on.
    if (armed) switchItem(armed == Kind::mirror ? ViewCommands::mirror : ViewCommands::turnAround, false);
    armed = next;
    if (!next) return;
    if (mode == Mode::distort) switchItem(ViewCommands::distort, false);
    setMode(Mode::scale);
    switchItem(next == Kind::mirror ? ViewCommands::mirror : ViewCommands::turnAround, true);
}

void CSelectTool::returnToScaling() {
    arm(Kind::none);
    // Has to come before setMode(), after which the mode would no longer tell that the command is
    // on.
    if (mode == Mode::distort) switchItem(ViewCommands::distort, false);
    // Rotating is kept, in spite of the function's name.
    if (mode != Mode::rotate) setMode(Mode::scale);
}

void CSelectTool::distortFrame() {
    arm(Kind::none);
    switchItem(ViewCommands::distort, true);
    // Mode and corners change in one step, so that OnPaint() can't draw the distorted frame with
    // old corners.
    changeMarks([this] {
        mode = Mode::distort;
        frame.distorted = frameAround(frame.bounds);
    });
}

// ---- objects with their own handles ---------------------------------------------------------------------------------

bool CSelectTool::startObjectTool() const {
    Holder<IUnknown> object;
    CLSID id;
    if (info().objects != 1 || FAILED(selection->GetObjectAt(selection->GetFirstPosition(), object.out())))
        return false;
    const auto drawn = Holder<IVnxDrawObject>::query(object.get());
    // Here, too, S_FALSE isn't enough: it counts as an object without a tool of its own.
    if (!drawn || drawn->GetToolCLSID(&id) != S_OK) return false;
    const auto tool = createTool(id);
    ToolPlace place{.after = true};
    host->GetProviderValue(&place.position);
    return tool && host->StartTool(tool.get(), {}, nullptr, place, nullptr) == S_OK;
}

void CSelectTool::openObject() const {
    // Without a tool for the object the mode stays on, and the command's data tells that nothing
    // is being edited.
    if (!startObjectTool())
        putCommandData(commands.get(), UIStates::document, ObjectCommands::editObject, intptr_t(EditMode::none));
}

void CSelectTool::editObjects() {
    if (mode == Mode::editObject) return;
    host->SendEvent(this, ToolMessage::leave, nullptr);
    // Just one object can be opened. A single selected one is kept and opened at once.
    if (info().objects > 1) selection->DeselectAll();
    // Must precede setMode(), as it would replace the editing mode by scaling.
    returnToScaling();
    setMode(Mode::editObject);
    openObject();
}

void CSelectTool::editObjectAt(IVnxMapper& mapper, int page, POINT point) {
    tagOBJECTDATA hit;
    // A miss, or a hit on the object that is already open, leaves its tool running.
    if (!hitTest(mapper, page, point, hit) || selection->IsSelected(&hit) == S_OK) return;
    if (info().objects > 0) host->SendEvent(this, ToolMessage::leave, nullptr);
    selectAt(mapper, page, point);
    openObject();
}

// The constructor of this static object registers the class while the module is loaded.
static const ServedClass served(toolServer(), CLSID_SelectTool, makeTool<CSelectTool>);
