// Copies the selected objects to the clipboard: as a drawing in the native format, and as pictures for other programs.
#include <algorithm>
#include <cmath>

#include "KVect5Res_files_ids.h"
#include "drawing/files/document_file.h"
#include "drawing/files/drawing_data.h"
#include "drawing/services/global_ui.h"
#include "drawing/services/host.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "platform/base/exported.h"
#include "platform/base/memory_block.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/objects/clipboard.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
// The data object takes over the handle. On failure the handle is freed.
HRESULT give(IDataObject& data, UINT format, DWORD kind, void* handle) {
    // Callers may pass the result of an allocation unchecked, since a null handle is reported
    // here.
    if (!handle) return E_OUTOFMEMORY;
    FORMATETC described;
    described.cfFormat = WORD(format);
    described.tymed = kind;
    STGMEDIUM medium;
    medium.tymed = kind;
    medium.handle = handle;
    const HRESULT result = data.SetData(&described, &medium, true);
    // Ownership only passes on when SetData succeeds, so after a failure the handle is still ours.
    if (FAILED(result)) ReleaseStgMedium(&medium);
    return result;
}

// Shared by both kinds of metafile, so that they show the same objects with the same device
// settings.
DrawRequest metafileRequest(int page, const RECT& source, const tagVNXCOPYOPTIONS& options) {
    const int32_t abilities = options.metafileWidePens ? DrawDevice::widePens : 0;
    return {.page = page,
            .source = source,
            .device = {.output = abilities | DrawDevice::forOfficePrograms, .pictureResolution = enoughForPaper},
            .onlySelected = true};
}
} // namespace

HRESULT CDocFileIO::CopyToClipboard(const tagVNXCOPYOPTIONS* options) {
    Holder<IDataObject> data;
    const HRESULT result = CreateDataObject(data.out(), options);
    // The clipboard holds its own reference, so the local holder may let go of the object
    // afterwards.
    return FAILED(result) ? result : exported([&] { return OleSetClipboard(data.get()); }, E_FAIL);
}

// The caller must initialise *out: null asks for a new data object, while an existing one receives
// the formats in addition. A new object is handed out only on success. An existing one may keep
// formats that were added before a later one failed.
HRESULT CDocFileIO::CreateDataObject(IDataObject** out, const tagVNXCOPYOPTIONS* given) {
    tagVNXCOPYOPTIONS options;
    if (!out || (given && given->size != sizeof *given)) return E_INVALIDARG;
    if (given)
        options = *given;
    else
        KmfInitDialogData(&options);
    if (const HRESULT result = document.part.RefreshTools(); FAILED(result)) return result;
    const tagSELECTIONINFO* info = nullptr;
    if (!document.selection || document.selection->GetInfo(&info) != S_OK) return E_FAIL; // nothing is selected
    const int page = info->page;

    Holder<IDataObject> data(*out);
    if (!data)
        if (const HRESULT result = KmfCreateDataObject(data.out()); FAILED(result)) return result;
    // The pictures share this rectangle, which encloses the selected objects outside hidden
    // layers.
    RECT source;
    document.part.GetPageBounds(page, onlySelected | notOnHiddenLayers, nullptr, nullptr, &source);
    // Set only by S_OK. A declined bitmap (S_FALSE) or a lacking renderer doesn't count, and if no
    // format was added at all the result is E_FAIL.
    bool any = false;
    const HRESULT result = exported(
        [&]() -> HRESULT {
            if (options.native) {
                const HRESULT copied = copyNative(*data, page);
                if (FAILED(copied)) return copied; // photographs are missing, and would be in the pictures too
                any = copied == S_OK;
            }
            // Pairs an option with the method that serves it. They run in the order of the list,
            // and a real failure ends the loop.
            struct Form {
                int32_t wanted;
                HRESULT (CDocFileIO::*copy)(IDataObject&, int, const RECT&, const tagVNXCOPYOPTIONS&);
            };
            for (const Form& form : {Form{options.metafile, &CDocFileIO::copyMetafile},
                                     {options.bitmap, &CDocFileIO::copyBitmap},
                                     {options.enhancedMetafile, &CDocFileIO::copyEnhMetafile}}) {
                if (!form.wanted) continue;
                const HRESULT copied = (this->*form.copy)(*data, page, source, options);
                if (FAILED(copied) && copied != E_NOTIMPL) return copied; // E_NOTIMPL: there is no renderer
                any |= copied == S_OK;
            }
            return any ? S_OK : E_FAIL;
        },
        E_OUTOFMEMORY);
    if (SUCCEEDED(result) && !*out) *out = data.release();
    return result;
}

HRESULT CDocFileIO::copyMetafile(IDataObject& data, int page, const RECT& source, const tagVNXCOPYOPTIONS& options) {
    METAFILEPICT picture;
    const HRESULT result = document.part.GetPageMetafile(&picture, metafileRequest(page, source, options));
    if (FAILED(result)) return result;
    // The clipboard format wants a block that contains the METAFILEPICT, not the metafile handle
    // itself. Without a block nobody would own the metafile, so it is deleted and give() reports
    // the lack of memory.
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, sizeof picture);
    if (BlockLock<METAFILEPICT> place(block); place)
        *place.get() = picture;
    else
        DeleteMetaFile(picture.hMF);
    return give(data, CF_METAFILEPICT, TYMED_MFPICT, block);
}

HRESULT CDocFileIO::copyEnhMetafile(IDataObject& data, int page, const RECT& source, const tagVNXCOPYOPTIONS& options) {
    HENHMETAFILE picture = nullptr;
    const HRESULT result = document.part.GetPageEnhMetafile(&picture, metafileRequest(page, source, options));
    return FAILED(result) ? result : give(data, CF_ENHMETAFILE, TYMED_ENHMF, picture);
}

HRESULT CDocFileIO::copyBitmap(IDataObject& data, int page, const RECT& source, const tagVNXCOPYOPTIONS& options) {
    constexpr int64_t unitsPerInch = 25400, largestSide = 32767;
    constexpr int64_t usualBytes = 100'000'000; // more than an A0 sheet needs
    // Subtracts in 64 bits because the difference of two LONG values can overflow. 12700 units at
    // 96 dots per inch give 12700 * 96 / 25400 = 48 pixels.
    auto pixels = [&](LONG from, LONG to) { return std::abs(int64_t(to) - from) * options.bitmapDpi / unitsPerInch; };
    const int64_t width = pixels(source.left, source.right), height = pixels(source.top, source.bottom);
    // A negative resolution makes the sides negative and is caught here. The upper limit leaves
    // room for the pixel that is added below.
    if (width < 0 || height < 0 || width >= largestSide || height >= largestSide) return E_INVALIDARG;
    // Close to the largest side the product exceeds 3 billion, which needs the 64 bits too. A no
    // isn't an error: S_FALSE lets the other formats go on.
    if (width * height * 3 > usualBytes &&
        KmfMessageBox(KVect5Res_ids::LargeBitmap, MB_YESNO | MB_ICONQUESTION, 0) == IDNO)
        return S_FALSE;
    // One pixel more in both directions, so the image has room for the last column and row, and a
    // line without width still gets an image.
    const OwnedImage image(KBLCreateImage(int(width) + 1, int(height) + 1, 24));
    if (!image) return E_OUTOFMEMORY;
    // Makes the paper white, as only the selected objects are drawn over it.
    std::fill_n(KBLGetBits(image.get()), KBLSizeImage(image.get()), uint8_t(0xFF));
    const DrawRequest request = {
        .page = page, .source = source, .device = {.quality = DrawDevice::smooth}, .onlySelected = true};
    const HRESULT result =
        document.part.DrawPageToBitmaps(KBLGetBitmap(image.get()), nullptr, {0, 0, LONG(width), LONG(height)}, request);
    return FAILED(result) ? result : give(data, CF_DIB, TYMED_HGLOBAL, KBLGetGlobalBlock(image.get()));
}
