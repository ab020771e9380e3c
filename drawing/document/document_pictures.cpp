// Draws pages on devices, into bitmaps and metafiles, and on paper.
#include <cmath>

#include "drawing/document/document.h"
#include "drawing/document/page_renderer.h"
#include "drawing/services/progress.h"
#include "platform/base/exported.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
// Reports how many objects have been drawn.
class DrawingProgress {
public:
    // A control given by the caller takes precedence over a new one. If none can be created,
    // drawing goes on without it. Each object moves the bar by 1 / total, so four objects give
    // steps of 0.25. A total of 0 gives a step of 0 instead of a division by zero.
    DrawingProgress(const DrawRequest& request, double total)
        : step(total > 0 ? float(1 / total) : 0)
        , control(request.progress) {
        if (!control && request.showProgress && SUCCEEDED(KmfCreateProgressControl(control.out(), nullptr)))
            control->Show(true);
    }
    // The function refers to this object, which must therefore outlive the drawing. It returns
    // false when the user has cancelled; without a control it returns true each time.
    std::function<bool()> callback() {
        if (!control) return [] { return true; };
        return [this] {
            position += step;
            return control->SetPos(&position, nullptr) != IVnxProgress::cancelled;
        };
    }

private:
    const float step;
    float position = 0;
    Holder<IVnxProgress> control;
};

// Without a selection the total is 0, and the progress then stands still.
double selectedCount(const CDocUnknown& document) {
    const tagSELECTIONINFO* info = nullptr;
    return document.selection && document.selection->GetInfo(&info) == S_OK ? info->objects : 0;
}
// The objects of the master page count too, but just once if that page itself is drawn. Three
// objects on the page and two on the master page make 5.
double objectCount(const CDocUnknown& document, int page) {
    const CKWDoc& data = *document.data();
    return data.CountPageObjects(page) + (page != 0 ? data.CountPageObjects(0) : 0);
}

template <typename Draw>
HRESULT draw(const CDocUnknown& document, const DrawRequest& request, const DrawDevice& device, bool hasTarget,
             Draw work) {
    // The order decides which error callers see: a missing page is reported as such even when no
    // renderer is installed.
    if (!document.data()) return E_UNEXPECTED;
    if (!hasTarget || !document.data()->GetPage(request.page)) return E_INVALIDARG;
    if (!pageRenderer) return E_NOTIMPL;
    return exported(
        [&] {
            // The drawing gets a pointer to this local colour, or null if no background was
            // requested. Both the colour and the progress object live until `work` returns.
            const CColor background = request.background ? CColor(request.background) : CColor();
            const double total = request.onlySelected ? selectedCount(document) : objectCount(document, request.page);
            DrawingProgress progress(request, total);
            return work(PageDrawing{*document.data(), request.page, request.source, device, request.onlySelected,
                                    request.onlyPrintable, request.background ? &background : nullptr,
                                    progress.callback()});
        },
        E_OUTOFMEMORY);
}
} // namespace

HRESULT XVnxDocument::DrawPage(HDC dc, const RECT& target, const DrawRequest& request) {
    return draw(document, request, request.device, dc,
                [&](const PageDrawing& drawing) { return pageRenderer->drawToDC(drawing, dc, target); });
}

HRESULT XVnxDocument::DrawPageToBitmaps(HBITMAP image, HBITMAP mask, const RECT& target, const DrawRequest& request) {
    // Either bitmap is enough, so callers may ask for the image or the mask alone.
    return draw(document, request, request.device.as(DrawDevice::inBitmap), image || mask,
                [&](const PageDrawing& drawing) { return pageRenderer->drawToBitmaps(drawing, image, mask, target); });
}

HRESULT XVnxDocument::GetPageMetafile(METAFILEPICT* out, const DrawRequest& request) {
    // Cleared first, so that a failed call doesn't leave an old handle in the structure. A null
    // `out` is refused by draw() before the function below writes to it.
    if (out) *out = {0, 0, 0, nullptr};
    return draw(document, request, request.device.as(DrawDevice::inMetafile), out, [&](const PageDrawing& drawing) {
        constexpr int anisotropic = 8;
        SIZE drawn;
        HMETAFILE metafile = nullptr;
        const HRESULT result = pageRenderer->drawToMetafile(drawing, &metafile, &drawn);
        // Divides by ten and rounds to the nearest: 1234 becomes 123 and 1235 becomes 124.
        auto hundredths = [](int length) { return int(std::lround(length * 0.1)); }; // hundredths of a millimetre
        // The size is read only on success, as it has no value before the renderer sets it.
        if (SUCCEEDED(result)) *out = {anisotropic, hundredths(drawn.cx), hundredths(drawn.cy), metafile};
        return result;
    });
}

HRESULT XVnxDocument::GetPageEnhMetafile(HENHMETAFILE* out, const DrawRequest& request) {
    if (out) *out = nullptr;
    return draw(document, request, request.device.as(DrawDevice::inEnhMetafile), out,
                [&](const PageDrawing& drawing) { return pageRenderer->drawToEnhMetafile(drawing, out); });
}

// Has its own checks because draw() handles one page of a DrawRequest. The renderer's result is
// returned as it is.
HRESULT XVnxDocument::PrintPages(HDC printer, const PrintRequest& request) {
    if (!document.data()) return E_UNEXPECTED;
    if (!printer) return E_INVALIDARG;
    if (!pageRenderer) return E_NOTIMPL;
    return exported([&] { return pageRenderer->print(*document.data(), printer, request); }, E_OUTOFMEMORY);
}

HRESULT XVnxDocument::GetSheetGrid(HDC printer, SheetGrid* grid) {
    // The grid is written only after these checks, so it keeps its old contents on an error.
    if (!document.data()) return E_UNEXPECTED;
    if (!printer || !grid) return E_INVALIDARG;
    if (!pageRenderer) return E_NOTIMPL;
    *grid = pageRenderer->sheetGrid(*document.data(), printer);
    return S_OK;
}
