// Calls all views of a document at once.
#pragma once

#include <functional>

#include "drawing/document/document_part.h"
#include "drawing/document/view_list.h"

// Keeps a function that finds the list rather than the list itself, so the object can exist before
// the document has data.
class XVnxDocumentViews final : public DocumentPart<IVnxDocumentViews> {
public:
    using List = std::function<CPaintServer*()>; // null until the document has data
    XVnxDocumentViews(IUnknown& component, List list)
        : DocumentPart(component)
        , component(component)
        , list(std::move(list)) {}

    HRESULT GetFirstView(uint32_t* position, IVnxView** view) override;
    HRESULT GetNextView(uint32_t* position, IVnxView** view) override;
    HRESULT FindViewByWindow(HWND window, IVnxView** view) override;
    HRESULT SendCommand(IVnxView* skip, int command, void* data) override;
    HRESULT CreateView(IVnxView** view, HWND window, int flags) override;
    HRESULT SetDrawStateBits(uint32_t bits) override { return changeDrawState(bits, 0); }
    HRESULT ClearDrawStateBits(uint32_t bits) override { return changeDrawState(0, bits); }
    HRESULT SetViewsRedrawQuality(int quality) override;
    HRESULT UpdatePage(int page, const RECT* area) override;
    HRESULT UpdateAllViews() override { return UpdatePage(-1, nullptr); }
    HRESULT BroadcastCoreNotify(uint32_t code, const void* record) override;

private:
    HRESULT changeDrawState(uint32_t set, uint32_t clear);
    // Runs the action on each view. S_OK means only that there was a list, even an empty one:
    // results of calls on single views are not collected.
    template <typename Action>
    HRESULT forViews(Action action) {
        CPaintServer* views = list();
        if (!views) return E_UNEXPECTED;
        views->forEach(action);
        return S_OK;
    }

    // Not counted as a reference, so the component must outlive this object. It is the sender of
    // the event about a new view.
    IUnknown& component;
    const List list;
    // Given to each view on creation, and changed together with the existing views by setting or
    // clearing bits.
    uint32_t newViewsDrawState = usualDrawState;
};
