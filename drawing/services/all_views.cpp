// Settings for the views of all documents.
#include <atomic>

#include "common/components/component_calls.h"
#include "common/drawing/layers.h"
#include "common/drawing/views.h"
#include "drawing/services/library_state.h"
#include "drawing/services/open_documents.h"
#include "platform/base/exported.h"

// Visits the open documents one after the other and skips those that don't offer
// IVnxDocumentViews.
template <typename Action>
static void forViews(Action action) {
    exported([&] {
        for (const auto& document : openDocuments())
            if (const auto views = Holder<IVnxDocumentViews>::query(document.get())) action(*views);
    });
}

void KmfSetRedrawQuality(int quality) {
    // Stores the new value and gets the old one in a single step, so of several threads that set
    // the same quality only one goes on to the views.
    if (libraryState().redrawQuality.exchange(quality) == quality) return;
    forViews([&](IVnxDocumentViews& views) { views.SetViewsRedrawQuality(quality); });
}
int KmfGetRedrawQuality() { return libraryState().redrawQuality; }

void KmfSetView_TextAsCurves(int asCurves) {
    const int command = asCurves ? IVnxView::drawTextAsCurves : IVnxView::drawTextAsText;
    forViews([&](IVnxDocumentViews& views) { views.SendCommand(nullptr, command, nullptr); });
}

// Returns 1 if the layer is visible and not locked, otherwise 0, or a negative HRESULT on failure.
// Callers must test for errors first, as those aren't 0 either.
int KmfIsActiveLayerAccessible(IVnxVirtualLayers** layers) {
    enum LayerProperty { visible = 1, locked = 3 };
    if (!layers || !*layers) return E_INVALIDARG;
    const int ids[] = {visible, locked};
    intptr_t values[2] = {};
    int layer = -1;
    HRESULT result = (*layers)->GetActiveLayer(&layer);
    if (SUCCEEDED(result)) result = (*layers)->AccessLayerProperties(false, layer, ids, values, 2);
    return FAILED(result) ? result : values[0] != 0 && values[1] != 1;
}

void KmfProcessIncomingCalls() {
    exported([] { KceProcessCalls(0); });
}
