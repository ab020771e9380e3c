/*
 * Saves only a document's selection into a storage, and takes a drawing's objects into a layer of
 * another document as one undo step, leaving them as the new selection.
 */
#include "v3_engine/interfaces/document_storage.h"

#include "v3_engine/document/change.h"

HRESULT makeMemoryStorage(Holder<IStorage>& storage) {
    return StgCreateDocfile("", STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE | STGM_DELETEONRELEASE,
                            storage.out());
}

HRESULT saveSelection(CV3Document& document, IStorage& to) {
    // The flag belongs to the document, so it is cleared again even after a failed save; otherwise
    // later saves would leave out objects.
    document.context.selectedOnly = true;
    const HRESULT result = document.Save(&to, false);
    document.context.selectedOnly = false;
    return result;
}

void takeDrawing(CV3DocData& drawing, CV3DocData& document, const CV3Place& layer) {
    const CV3UndoStep step(document);
    CV3List<CV3Object>& objects = (*layer.layer)->objects;
    // Nodes from this index on are the new ones: with 3 objects before and 2 taken, nodes 3 and 4
    // get selected.
    const size_t before = objects.GetCount();
    document.TakeObjects(drawing, *drawing.pages.GetAt(1), *layer.page, layer.layer.get());
    document.selection.Clear();
    const auto nodes = objects.GetNodes();
    for (size_t i = before; i < nodes.size(); ++i)
        document.selection.Select({layer.page, layer.layer, nodes[i]});
}
