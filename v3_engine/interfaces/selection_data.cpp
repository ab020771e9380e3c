/*
 * Builds a data object from the current selection with two formats: a compound file in global
 * memory and a bitmap. The drawing is added first, and the bitmap only if that succeeded. Both
 * handles are given to the StoredData object, which frees them later. The caller receives it only
 * if no step failed.
 */
#include "v3_engine/interfaces/selection_data.h"

#include <algorithm>

#include "platform/base/exported.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/pixels.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/stored_data.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/editing/selection_summary.h"
#include "v3_engine/interfaces/document_storage.h"
#include "v3_engine/painting/page_painter.h"

namespace {
HRESULT addDrawing(CV3Document& document, StoredData& data) {
    Holder<ILockBytes> bytes;
    Holder<IStorage> storage;
    // With null, a new block is allocated. With false, it survives the release of the lock bytes,
    // so it can be handed on.
    HRESULT result = CreateILockBytesOnHGlobal(nullptr, false, bytes.out());
    if (SUCCEEDED(result))
        result = StgCreateDocfileOnILockBytes(bytes.get(), STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE,
                                              storage.out());
    if (SUCCEEDED(result)) result = saveSelection(document, *storage);
    // The block holds the complete file only after the commit, so its handle is fetched
    // afterwards.
    if (SUCCEEDED(result)) result = storage->Commit(0);
    FORMATETC format;
    format.cfFormat = WORD(RegisterClipboardFormat(V3Formats::metafile));
    STGMEDIUM medium;
    medium.tymed = TYMED_HGLOBAL;
    if (SUCCEEDED(result)) result = GetHGlobalFromILockBytes(bytes.get(), &medium.hGlobal);
    return SUCCEEDED(result) ? data.SetData(&format, &medium, true) : result;
}

HRESULT addPicture(const CV3DocData& document, StoredData& data) {
    const CV3Bounds box = V3SelectionSummary(document.selection).bounds;
    constexpr double unitsPerPixel = 25400.0 / 96;
    constexpr int largest = 4000;
    // Normally 96 pixels per inch: 210000 units give 793 pixels. A box 2000000 units wide would
    // exceed the limit, so the scale becomes 500 units per pixel and the width 4000. The larger
    // scale applies to both directions and keeps the proportions.
    const double scale = std::max({unitsPerPixel, double(box.Width()) / largest, double(box.Height()) / largest});
    // A flat line may have no height, but a bitmap needs at least one pixel.
    const SIZE size{std::max(int(box.Width() / scale), 1), std::max(int(box.Height() / scale), 1)};
    const Pixels pixels = createPixels({size.cx, size.cy, 32, true});
    if (!pixels) return E_OUTOFMEMORY;
    Owned<HBITMAP> bitmap(bitmapFromPixels(pixels));
    V3PagePass pass{document, *document.selection.GetPage(), {.output = DrawDevice::inBitmap}};
    pass.device.quality = DrawDevice::smooth;
    pass.onlySelected = true;
    pass.withMaster = false;
    pass.onlyPrintable = false;
    pass.paper = CV3Color(0xFFFFFF);
    const RECT source{box.left, box.top, box.right, box.bottom};
    const HRESULT result = drawPage(pass, source, bitmap, nullptr, {0, 0, size.cx, size.cy});
    if (result != S_OK) return result;
    FORMATETC format;
    format.cfFormat = CF_BITMAP;
    format.tymed = TYMED_GDI;
    STGMEDIUM medium;
    medium.tymed = TYMED_GDI;
    // Ends the ownership here; on the earlier returns the bitmap is freed by its owner.
    medium.hBitmap = bitmap.release();
    return data.SetData(&format, &medium, true);
}
} // namespace

HRESULT createSelectionData(CV3Document& document, IDataObject** out) {
    *out = nullptr;
    const CV3DocData* data = document.GetData();
    if (!data || data->selection.IsEmpty()) return S_FALSE;
    // Exceptions don't leave the function but become E_OUTOFMEMORY.
    return exported(
        [&] {
            const auto stored = Holder<StoredData>::take(new StoredData);
            HRESULT result = addDrawing(document, *stored);
            if (SUCCEEDED(result)) result = addPicture(*data, *stored);
            // Takes a reference of its own for the caller, since stored gives up its reference at
            // the end of the block.
            if (SUCCEEDED(result)) *out = Holder<IDataObject>(stored.get()).release();
            return result;
        },
        E_OUTOFMEMORY);
}
