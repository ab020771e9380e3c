/*
 * Reads a colour where the user presses the mouse and passes it to the host as command data. The
 * start of the drag stores the view, and Commit() then reads either the painted pixel or a style
 * colour of the object hit there, depending on `part`. If no colour is found, nothing is sent.
 */
#include "drawing_tools/standard/eyedropper_tool.h"

#include "KVect5Res_standard_ids.h"
#include "drawing/document/draw_object.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/services/color.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/angles.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/tool_commands.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

CEyedropperTool::CEyedropperTool(uint32_t part)
    : part(part) {
    leavesOnRequest = true;
    isForOneDrag = true;
    asksOthers = false;
}

HRESULT CEyedropperTool::OnSetCursor(IVnxView&) {
    SetCursor(LoadCursor(KmfGetResourceInstExt(), KVect5Res_ids::PickColorCursor));
    return S_OK;
}

void CEyedropperTool::OnDetach() {
    // Otherwise the picker's cursor could stay until the mouse moves.
    RefreshCursorAtPointer();
    CPointerTool::OnDetach();
}

// Gives way when another colour picker starts. S_FALSE lets others hear the event too.
HRESULT CEyedropperTool::OnOtherEvent(IVnxTool*, uint32_t code, void*) {
    if (code == ToolMessage::colorPickerStarts) leave();
    return S_FALSE;
}

// Only the start point counts, so a drag picks the same colour as a click.
HRESULT CEyedropperTool::Commit(IVnxMapper& mapper, POINT start, POINT) {
    const auto color = part == 0 ? seenAt(mapper, start) : ownColorAt(mapper, start);
    Holder<IVnxUIManager> commands;
    document->GetUIManager(commands.out());
    if (color) putCommandData(commands.get(), UIStates::document, ObjectCommands::pickedColor, intptr_t(*color));
    return S_OK;
}

std::optional<COLORREF> CEyedropperTool::seenAt(IVnxMapper& mapper, POINT point) const {
    HDC dc = nullptr;
    if (FAILED(picked->GetDeviceDC(&dc))) return {};
    mapper.TransformPoints(&point, &point, 1);
    const COLORREF color = SuckColorHard(dc, point);
    picked->ReleaseDeviceDC(dc);
    if (color == CLR_INVALID) return {};
    return color;
}

std::optional<COLORREF> CEyedropperTool::ownColorAt(IVnxMapper& mapper, POINT point) const {
    constexpr int reach = 4; // pixels
    HitPlace place{.point = point, .flags = notOnLockedLayers | notOnHiddenLayers | notLocked};
    // For these two roles a hit inside a group yields the group and not its member.
    if (part == shadowRole || part == transparencyRole) place.flags |= wholeGroups;
    // Converted from pixels, so that the reach looks the same at every zoom.
    place.tolerance = inDocument(mapper, reach);
    picked->GetCurrentPage(&place.page);
    tagOBJECTDATA hit;
    Holder<IUnknown> object;
    tagCOLORDATALITE color;
    if (document->HitTest(place, &hit, nullptr) != S_OK ||
        FAILED(document->GetObjectImplementation(&hit, object.out())))
        return {};
    const auto shape = Holder<IVnxDrawObject>::query(object.get());
    if (!shape || shape->GetColor(part, &color) != S_OK) return {};
    return CColor(&color).GetRGB();
}
