// Pages as pictures: on devices, in bitmaps, in metafiles and on paper.
#include <cmath>

#include "drawing/document/document.h"
#include "drawing/document/page_renderer.h"
#include "drawing/services/progress.h"
#include "platform/base/exported.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
// Tells how many of the objects have been drawn.
class DrawingProgress {
public:
    DrawingProgress(bool isShown, double total)
        : step(total > 0 ? float(1 / total) : 0) {
        if (isShown && SUCCEEDED(KmfCreateProgressControl(control.out(), nullptr))) control->Show(true);
    }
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

double selectedCount(const CDocUnknown& document) {
    const tagSELECTIONINFO* info = nullptr;
    return document.selection && document.selection->GetInfo(&info) == S_OK ? info->objects : 0;
}
double objectCount(const CDocUnknown& document, int page) {
    const CKWDoc& data = *document.data();
    return data.CountPageObjects(page) + (page != 0 ? data.CountPageObjects(0) : 0);
}

template <typename Draw>
HRESULT draw(const CDocUnknown& document, const DrawRequest& request, const DrawDevice& device, bool hasTarget,
             Draw work) {
    if (!document.data()) return E_UNEXPECTED;
    if (!hasTarget || !document.data()->GetPage(request.page)) return E_INVALIDARG;
    if (!pageRenderer) return E_NOTIMPL;
    return exported(
        [&] {
            const CColor background = request.background ? CColor(request.background) : CColor();
            const double total = request.onlySelected ? selectedCount(document) : objectCount(document, request.page);
            DrawingProgress progress(request.showProgress, total);
            return work(PageDrawing{*document.data(), request.page, request.source, device, request.onlySelected,
                                    request.background ? &background : nullptr, progress.callback()});
        },
        E_OUTOFMEMORY);
}
} // namespace

HRESULT XVnxDocument::DrawPage(HDC dc, const RECT& target, const DrawRequest& request) {
    return draw(document, request, request.device, dc,
                [&](const PageDrawing& drawing) { return pageRenderer->drawToDC(drawing, dc, target); });
}

HRESULT XVnxDocument::DrawPageToBitmaps(HBITMAP image, HBITMAP mask, const RECT& target, const DrawRequest& request) {
    return draw(document, request, request.device.as(DrawDevice::inBitmap), image || mask,
                [&](const PageDrawing& drawing) { return pageRenderer->drawToBitmaps(drawing, image, mask, target); });
}

HRESULT XVnxDocument::GetPageMetafile(METAFILEPICT* out, const DrawRequest& request) {
    if (out) *out = {0, 0, 0, nullptr};
    return draw(document, request, request.device.as(DrawDevice::inMetafile), out, [&](const PageDrawing& drawing) {
        constexpr int anisotropic = 8;
        SIZE drawn;
        HMETAFILE metafile = nullptr;
        const HRESULT result = pageRenderer->drawToMetafile(drawing, &metafile, &drawn);
        auto hundredths = [](int length) { return int(std::lround(length * 0.1)); }; // of a millimetre
        if (SUCCEEDED(result)) *out = {anisotropic, hundredths(drawn.cx), hundredths(drawn.cy), metafile};
        return result;
    });
}

HRESULT XVnxDocument::GetPageEnhMetafile(HENHMETAFILE* out, const DrawRequest& request) {
    if (out) *out = nullptr;
    return draw(document, request, request.device.as(DrawDevice::inEnhMetafile), out,
                [&](const PageDrawing& drawing) { return pageRenderer->drawToEnhMetafile(drawing, out); });
}

HRESULT XVnxDocument::PrintPages(HDC printer, const DrawDevice* device, tagVNXPRINTREQUEST* request, intptr_t owner,
                                 bool showProgress) {
    CKWDoc* const data = document.data();
    if (!data) return E_UNEXPECTED;
    if (!printer || !request) return E_INVALIDARG;
    if (!pageRenderer) return E_NOTIMPL;
    DrawDevice type = device ? *device : DrawDevice();
    if (request->finer != 0) type.finer = request->finer;

    double total = 0;
    if (showProgress) {
        tagVNXPRINTREQUEST measuring = *request;
        measuring.flags |= tagVNXPRINTREQUEST::measure;
        const HRESULT result = pageRenderer->print(*data, printer, type, measuring, owner, [] { return true; });
        if (FAILED(result)) return result;
        if (request->flags & tagVNXPRINTREQUEST::onlySelected) {
            total = selectedCount(document);
        } else {
            const int last = std::min(request->lastPage, data->GetPageCount());
            for (int page = std::max(request->firstPage, 1); page <= last; ++page)
                total += objectCount(document, page);
        }
        total *= measuring.answers[0];
    }
    DrawingProgress progress(showProgress, total);
    return pageRenderer->print(*data, printer, type, *request, owner, progress.callback());
}
