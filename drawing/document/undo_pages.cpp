// Undo records for adding and deleting layers and pages.
#include "common/drawing/layers.h"
#include "drawing/document/document_settings.h"
#include "drawing/document/undo_records.h"

namespace {
// A page or layer that is either in the document or owned by this record.
template <typename Removal>
class CUndoAddDel : public CSwapRecord {
public:
    // Pass true for added if the item is already in the document, false if the record is to take
    // it out itself.
    CUndoAddDel(IUnknown* document, int index, bool added)
        : document(document)
        , index(index)
        , added(added) {}

    // After an addition there is nothing left to do. A deletion is carried out here, and remove()
    // stores in removed what is needed to put the item back.
    HRESULT perform(IUnknown*) final { return added ? S_OK : remove(UndoAccess(document)); }
    // Clearing removed once the item is back keeps the destructor from freeing something that the
    // document owns again. If restoring fails, the record stays the owner.
    void abandon(IUnknown*) final {
        if (removed && SUCCEEDED(restore(UndoAccess(document)))) removed = nullptr;
    }

protected:
    virtual HRESULT remove(const UndoAccess& access) = 0;
    virtual HRESULT restore(const UndoAccess& access) = 0;
    virtual void refreshArea(RECT&, const UndoAccess&) {}

    IUnknown* const document; // the document owns its history and lives longer
    const int index;
    Removal* removed = nullptr; // null while it is in the document

private:
    // Whether removed is set decides the direction, so the same code serves undo and redo of both
    // additions and deletions. A failed restore keeps removed, and the next call tries again.
    void swap(RECT& refresh, const UndoAccess& access) final {
        refreshArea(refresh, access);
        if (!removed)
            remove(access);
        else if (SUCCEEDED(restore(access)))
            removed = nullptr;
    }
    const bool added;
};

Holder<IVnxVirtualLayers> layersOf(const UndoAccess& access) {
    Holder<IVnxVirtualLayers> layers;
    if (access.document) access.document->GetVirtualLayers(layers.out());
    return layers;
}

class CUndoAddDelLayer final : public CUndoAddDel<LayerRemoval> {
public:
    using CUndoAddDel::CUndoAddDel;
    // Frees the layer only if it is out of the document when this record ends.
    ~CUndoAddDelLayer() override {
        if (removed) layersOf(UndoAccess(document))->FreeLayerRecord(removed);
    }

private:
    HRESULT remove(const UndoAccess& access) override {
        const tagSELECTIONINFO* info = nullptr;
        // The selection has to let go of the layer while it is still there. The page comes from
        // the selection, as the record knows only the layer's index.
        if (access.selection && access.selection->GetInfo(&info) == S_OK && info)
            access.selection->DeselectLayer(info->page, index);
        return layersOf(access)->RemoveLayer(index, &removed);
    }
    HRESULT restore(const UndoAccess& access) override {
        const auto layers = layersOf(access);
        const HRESULT result = layers->RestoreLayer(removed);
        // Done only once the layer is back, so a failed restore leaves the active layer alone.
        if (SUCCEEDED(result)) layers->SetActiveLayer(index);
        return result;
    }
    void refreshArea(RECT& refresh, const UndoAccess& access) override {
        tagVNXDOCSETTINGS settings;
        if (SUCCEEDED(layersOf(access)->GetSettings(&settings))) addRect(refresh, settings.desktop);
    }
};

class CUndoAddDelPage final : public CUndoAddDel<PageRemoval> {
public:
    using CUndoAddDel::CUndoAddDel;
    ~CUndoAddDelPage() override {
        if (removed) UndoAccess(document).document->FreePageRecord(removed);
    }

private:
    HRESULT remove(const UndoAccess& access) override { return access.document->RemovePage(index, &removed); }
    HRESULT restore(const UndoAccess& access) override { return access.document->RestorePage(removed); }
};
} // namespace

HRESULT KmfUndoRecord_AddDelLayer(IUnknown* document, int layer, int added) {
    return record(document, [&] { return new CUndoAddDelLayer(document, layer, added != 0); });
}
HRESULT KmfUndoRecord_AddDelPage(IUnknown* document, uint32_t page, int added) {
    return record(document, [&] { return new CUndoAddDelPage(document, int(page), added != 0); });
}
