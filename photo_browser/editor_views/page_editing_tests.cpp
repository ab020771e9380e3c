/*
 * Checks which layer becomes active when the editing of a page begins, with a single test on a
 * fresh document whose layers are locked step by step.
 */
#include "photo_browser/editor_views/page_editing.h"

#include "common/components/component_calls.h"
#include "common/drawing/layers.h"
#include "drawing/document/undo.h"
#include "drawing/services/library.h"
#include "platform/windows/test_window.h"

namespace {
// Users can't draw in locked layers, nor unlock them, since the editor has no list of layers.
TEST(PageEditing, SparesLockedLayers) {
    const TestWindow window{"page", {0, 0, 200, 200}, {.style = WS_VISIBLE | WS_POPUP}};
    ASSERT_GE(KmfInit(0, 0, nullptr), 0);
    {
        // These holders go out of scope before KmfDone, while the library is still there to
        // release their objects.
        Holder<IVnxDocument> document;
        Holder<IVnxVirtualLayers> layers;
        Holder<IVnxView> view;
        KceCreateInstance(CLSID_VnxDocument, nullptr, 1, IVnxDocument::iid, document.outVoid());
        ASSERT_EQ(document->InitNew(1, true, false, nullptr, nullptr), S_OK);
        document->GetVirtualLayers(layers.out());
        const int ids[] = {IVnxVirtualLayers::visible, IVnxVirtualLayers::locked};
        intptr_t open[] = {true, false}, locked[] = {true, true};
        // The document already has a layer 0, so the open layer becomes 1 and the locked one above
        // it 2.
        layers->AddLayer(0, nullptr, ids, open, 2);
        layers->AddLayer(1, nullptr, ids, locked, 2);
        Holder<IVnxDocumentViews>::query(document.get())->CreateView(view.out(), window, 0);
        // The layer is chosen as an editing begins, so each call begins and ends one of its own.
        const auto layerToEdit = [&] {
            const PageEditing editing(document, view, [](int) {});
            int active = 0;
            layers->GetActiveLayer(&active);
            return active;
        };
        EXPECT_EQ(layerToEdit(), 1);
        for (const int layer : {0, 1})
            layers->AccessLayerProperties(true, layer, ids, locked, 2);
        Holder<IVnxUndoManager> steps;
        document->GetUndoManager(steps.out());
        // Forgets the earlier steps, so that Undo below could only find one left by the second
        // editing.
        steps->Flush(false);
        EXPECT_EQ(layerToEdit(), 3) << "a new one above all";
        EXPECT_EQ(steps->Undo(), S_FALSE);
    }
    KmfDone(0);
}
} // namespace
