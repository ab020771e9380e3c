// Status bar, rulers, keys, layers, and styles for new shapes.
#include <bit>

#include "common/drawing/layers.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/style.h"
#include "drawing/document/transport_record.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/services/ui_manager.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/base/tool_base.h"
#include "drawing_tools/base/tool_commands.h"
#include "platform/windows/window.h"

// ---- status bar and rulers ------------------------------------------------------------------------------------------

void CToolBase::putReadout(IUnknown* source, int item, intptr_t value) {
    // A given source is asked for its own UI manager. The document's manager stands in only if
    // there is no source, and then only if the tool has a document.
    auto manager = Holder<IVnxUIManager>::query(source);
    if (!source && document) document->GetUIManager(manager.out());
    putCommandData(manager.get(), UIStates::document, item, value);
}

void CToolBase::ShowPositionReadout(POINT at, IUnknown* source) {
    // The value is the address of the parameter, so whoever receives it can read the point only
    // during this call.
    putReadout(source, ObjectCommands::position, intptr_t(&at));
}
void CToolBase::ShowSizeReadout(POINT size, IUnknown* source) {
    putReadout(source, ObjectCommands::size, intptr_t(&size));
}
// Zero takes the place of the address that ShowSizeReadout() passes, so it reads as a null
// pointer: there is no size.
void CToolBase::ClearSizeReadout(IUnknown* source) { putReadout(source, ObjectCommands::size, 0); }
void CToolBase::ShowAngleReadout(float degrees, IUnknown* source) {
    // The bits of the float travel unchanged, which keeps the fraction: 1.5 is passed as
    // 0x3FC00000 and not as 1.
    putReadout(source, ObjectCommands::angle, std::bit_cast<int32_t>(degrees));
}
void CToolBase::ShowLengthReadout(int length, IUnknown* source) { putReadout(source, ObjectCommands::length, length); }
void CToolBase::ShowSelectionReadout(IUnknown* source) { putReadout(source, ObjectCommands::selection, 1); }

void CToolBase::putMarker(int item, const POINT* at) {
    Holder<IVnxUIManager> manager;
    // Markers belong to the manager of the view, unlike the readouts, which go to that of the
    // document. A null position takes the marker away.
    if (view && SUCCEEDED(view->GetViewUIManager(manager.out(), true)))
        putCommandData(manager.get(), UIStates::view, item, intptr_t(at));
}
void CToolBase::ShowDrag(POINT start, POINT current) {
    ShowPositionReadout(current);
    // The size keeps its sign: a drag from 50,50 to 20,80 shows -30,30.
    ShowSizeReadout({current.x - start.x, current.y - start.y});
    SetRulerStartMarker(start);
    SetRulerEndMarker(current);
}
void CToolBase::SetRulerStartMarker(POINT at) { putMarker(ViewCommands::rulerStart, &at); }
void CToolBase::SetRulerEndMarker(POINT at) { putMarker(ViewCommands::rulerEnd, &at); }
void CToolBase::ClearRulerEndMarker() { putMarker(ViewCommands::rulerEnd, nullptr); }

// ---- keys, layers, styles -------------------------------------------------------------------------------------------

uint32_t CToolBase::heldKeys() const {
    // Without a host, no key counts as held.
    uint32_t held = 0;
    if (host) host->GetInputState(&held);
    return held;
}

// Bars also capture the mouse while it rests on one of their buttons.
bool CToolBase::isAnyDragOn() {
    // GetKeyState() is negative while a button is down, so capture alone isn't taken for a drag.
    return GetCapture() && (GetKeyState(VK_LBUTTON) < 0 || GetKeyState(VK_RBUTTON) < 0 || GetKeyState(VK_MBUTTON) < 0);
}

bool CToolBase::IsLayerEditable() const {
    Holder<IVnxVirtualLayers> layers;
    int layer = 0;
    if (!document || FAILED(document->GetVirtualLayers(layers.out())) || FAILED(layers->GetActiveLayer(&layer)))
        return false;
    // The answers come in the order of this list: values[0] is for visible, values[1] for locked.
    // If any call fails, the layer counts as not editable.
    constexpr int asked[] = {IVnxVirtualLayers::visible, IVnxVirtualLayers::locked};
    intptr_t values[2] = {};
    return SUCCEEDED(layers->AccessLayerProperties(false, layer, asked, values, 2)) && values[0] && !values[1];
}

int32_t CToolBase::askForStyle(uint32_t kind, const ShapeImport& import) {
    // The answer starts at -1 and stays so without a host or if nobody answers.
    DefaultStyleRequest request{.file = import.file(), .target = import.target(), .style = kind};
    // No sender, so that a listener can answer, too.
    if (host) host->SendEvent(nullptr, ToolMessage::defaultStyle, &request);
    return request.answer;
}

ShapeStyles CToolBase::defaultStyles(const ShapeImport& import) {
    ShapeStyles styles;
    styles.fill = askForStyle(recordFillStyle, import);
    styles.pen = askForStyle(recordPenStyle, import);
    // A shape with neither fill nor pen couldn't be seen, so it gets a thin pen. A fill alone is
    // enough to leave the pen out.
    const bool isSeen = styles.fill != IVnxStyleList::noStyle || styles.pen != IVnxStyleList::noStyle;
    if (!isSeen) styles.pen = thinPen;
    return styles;
}

int32_t CToolBase::GetDefaultStyle(uint32_t kind) {
    if (!document) return IVnxStyleList::noStyle;
    // Has to live until the question is answered, since the request carries its file and target.
    const ShapeImport import(*document);
    const int32_t style = askForStyle(kind, import);
    Holder<IVnxStyleList> styles;
    // The order matters: a reference is added only to a real style, and only if the table could be
    // had. An ID is returned only if its reference was added.
    const bool isKept = style != IVnxStyleList::noStyle && SUCCEEDED(document->GetStyleTable(styles.out())) &&
                        SUCCEEDED(styles->AddStyleRef(style));
    return isKept ? style : IVnxStyleList::noStyle;
}
