/*
 * Runs a change between a leaveDatabase and an enterDatabase command to the views, and can then
 * repaint the area that the selection covered before together with the area it covers now.
 */
#include "drawing_tools/base/selection_change.h"

#include "common/drawing/selection.h"
#include "common/drawing/views.h"
#include "platform/base/exported.h"
#include "platform/geometry/plane.h"

HRESULT changeSelected(IVnxDocument& document, Redraw redraw, const std::function<HRESULT()>& change) {
    const auto views = Holder<IVnxDocumentViews>::query(&document);
    Holder<IVnxSelection> selection;
    if (!views || FAILED(document.GetSelection(selection.out()))) return E_UNEXPECTED;
    const auto selected = [&] {
        const tagSELECTIONINFO* info = nullptr;
        return selection->GetInfo(&info) == S_OK ? *info : tagSELECTIONINFO();
    };
    // Read before the change, because objects that move or shrink must also vanish from their old
    // area.
    const RECT before = selected().visualBounds;
    views->SendCommand(nullptr, IVnxView::leaveDatabase, nullptr);
    const HRESULT result = exported(change, E_OUTOFMEMORY);
    views->SendCommand(nullptr, IVnxView::enterDatabase, nullptr);
    if (redraw == Redraw::selected) {
        const RECT both = boxAround(before, selected().visualBounds);
        views->UpdatePage(selected().page, &both);
    }
    return result;
}
