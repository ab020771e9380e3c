/*
 * Passes calls on to the views of a document, and creates, finds and lists those views. The list
 * is fetched anew in each operation, and while there is none the result is E_UNEXPECTED. Views
 * returned to a caller are released from their holder, so the caller owns that reference. Changes
 * of the draw state are also remembered, so that views created later start with them.
 */
#include "drawing/document/document_views.h"

#include <algorithm>

#include "drawing/services/open_documents.h"
#include "drawing/services/tool_events.h"

HRESULT XVnxDocumentViews::GetFirstView(uint32_t* position, IVnxView** view) {
    uint32_t start = 0;
    // Without a position from the caller, a local one starts at 0, and only the first view can be
    // had.
    return GetNextView(position ? &(*position = 0) : &start, view);
}

HRESULT XVnxDocumentViews::GetNextView(uint32_t* position, IVnxView** view) {
    if (view) *view = nullptr;
    if (!position) return E_INVALIDARG;
    CPaintServer* views = list();
    if (!views) return E_UNEXPECTED;
    // If the caller wants no view, the holder drops the reference again.
    auto next = views->next(*position);
    if (!next) return S_FALSE;
    if (view) *view = next.release();
    return S_OK;
}

HRESULT XVnxDocumentViews::FindViewByWindow(HWND window, IVnxView** view) {
    if (!view) return E_INVALIDARG;
    *view = nullptr;
    if (!window) return E_INVALIDARG;
    CPaintServer* views = list();
    if (!views) return E_UNEXPECTED;
    *view = views->findByWindow(window).release();
    return *view ? S_OK : S_FALSE;
}

HRESULT XVnxDocumentViews::SendCommand(IVnxView* skip, int command, void* data) {
    CPaintServer* views = list();
    if (!views) return E_UNEXPECTED;
    views->SendCommand(skip, command, data);
    return S_OK;
}

HRESULT XVnxDocumentViews::CreateView(IVnxView** view, HWND window, int flags) {
    CPaintServer* views = list();
    if (!views) return E_UNEXPECTED;
    if (!view) return E_INVALIDARG;
    *view = nullptr;
    if (!window) return E_INVALIDARG;
    auto made = views->AddPaintOnHWND(window, flags, nullptr);
    if (!made) return E_OUTOFMEMORY;
    // Quality and draw state are set before the event goes out, so that its receivers meet a
    // finished view. The event only borrows the pointer; made holds the reference until the end.
    made->SetRedrawQuality(KmfGetRedrawQuality());
    made->SetDrawState(newViewsDrawState);
    ViewEvent record{.view = made.get()};
    KmfToolSendEventToDocument(&component, nullptr, ToolEvent::viewCreated, &record);
    *view = made.release();
    return S_OK;
}

HRESULT XVnxDocumentViews::changeDrawState(uint32_t set, uint32_t clear) {
    const HRESULT result = forViews([&](IVnxView& view) {
        // All bits count as followed unless the view says otherwise. With state 1, set 6 and
        // followed 2, the view gets 3.
        uint32_t state = newViewsDrawState, followed = ~0u;
        view.GetDrawState(&state);
        view.GetDrawStateBitsCtrlFilter(&followed);
        view.SetDrawState((state | (set & followed)) & ~(clear & followed));
    });
    // The filters of single views don't matter here: in the same example views created later get
    // both bits of 6.
    if (SUCCEEDED(result)) newViewsDrawState = (newViewsDrawState | set) & ~clear;
    return result;
}

HRESULT XVnxDocumentViews::SetViewsRedrawQuality(int quality) {
    return forViews([&](IVnxView& view) {
        view.SetRedrawQuality(quality);
        view.DrawDocument(nullptr);
    });
}

HRESULT XVnxDocumentViews::UpdatePage(int page, const RECT* area) {
    // Filled only if there is an area. Swapped edges are put in order: left 300 and right 100
    // become 100 and 300.
    RECT normal;
    if (area)
        normal = {std::min(area->left, area->right), std::min(area->top, area->bottom),
                  std::max(area->left, area->right), std::max(area->top, area->bottom)};
    return forViews([&](IVnxView& view) {
        int shown = -1;
        view.GetCurrentPage(&shown);
        // Page -1 stands for all pages, and a null area is passed on as null.
        if (page == -1 || shown == page) view.DrawDocument(area ? &normal : nullptr);
    });
}

HRESULT XVnxDocumentViews::BroadcastCoreNotify(uint32_t code, const void* record) {
    return forViews([&](IVnxView& view) { view.OnCoreNotify(code, record); });
}
