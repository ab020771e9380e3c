// Pages as pictures: on devices, in bitmaps, in metafiles and on paper.
#include <cmath>

#include "drawing/document/document.h"
#include "drawing/document/page_renderer.h"
#include "drawing/services/progress.h"
#include "platform/base/exported.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
enum DeviceKind { anyDevice = -1, bitmapDevice = 2, metafileDevice = 4, enhMetafileDevice = 5 };
constexpr uint32_t selectedObjects = 1;

tagDEVICETYPE deviceOf(const tagVNXDEVICERECORD& record, int kind) {
    tagDEVICETYPE device;
    std::copy(std::begin(record.values), std::end(record.values), device.values);
    if (kind != anyDevice) device.values[0] = (device.values[0] & ~0xFF) | kind;
    return device;
}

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
double objectCount(const CDocUnknown& document, int page, uint32_t objectFlags) {
    if (objectFlags & selectedObjects) return selectedCount(document);
    const CKWDoc& data = *document.data();
    return data.CountPageObjects(page) + (page != 0 ? data.CountPageObjects(0) : 0);
}

struct Request {
    int page;
    const RECT* source;
    const RECT* sheet;
    intptr_t extra;
    const tagVNXDEVICERECORD* device;
    uint32_t drawFlags, objectFlags;
    const tagCOLORDATALITE* background;
    bool hasReserved, showsProgress;
};

template <typename Draw>
HRESULT draw(const CDocUnknown& document, const Request& request, int deviceKind, bool hasTarget, Draw work) {
    if (!document.data()) return E_UNEXPECTED;
    if (!hasTarget || !request.source || !request.device) return E_INVALIDARG;
    if (request.hasReserved) return E_NOTIMPL;
    if (!document.data()->GetPage(request.page)) return E_INVALIDARG;
    if (!pageRenderer) return E_NOTIMPL;
    return exported(
        [&] {
            const CColor background = request.background ? CColor(request.background) : CColor();
            DrawingProgress progress(request.showsProgress, objectCount(document, request.page, request.objectFlags));
            return work(PageDrawing{*document.data(), request.page, *request.source, request.sheet, request.extra,
                                    deviceOf(*request.device, deviceKind), request.drawFlags, request.objectFlags,
                                    request.background ? &background : nullptr, progress.callback()});
        },
        E_OUTOFMEMORY);
}
} // namespace

HRESULT XVnxDocument::DrawPage(HDC dc, int reserved, const RECT* target, int page, const RECT* source,
                               const RECT* sheet, intptr_t extra, const tagVNXDEVICERECORD* device, uint32_t drawFlags,
                               uint32_t objectFlags, const tagCOLORDATALITE* background, int reserved2,
                               bool showProgress) {
    const bool hasReserved = reserved || reserved2;
    return draw(document,
                {page, source, sheet, extra, device, drawFlags, objectFlags, background, hasReserved, showProgress},
                anyDevice, dc && target,
                [&](const PageDrawing& drawing) { return pageRenderer->drawToDC(drawing, dc, *target); });
}

HRESULT XVnxDocument::DrawPageToBitmaps(HBITMAP image, HBITMAP mask, const RECT* target, int page, const RECT* source,
                                        const RECT* sheet, intptr_t extra, const tagVNXDEVICERECORD* device,
                                        uint32_t drawFlags, uint32_t objectFlags, const tagCOLORDATALITE* background,
                                        int reserved, bool showProgress) {
    return draw(document,
                {page, source, sheet, extra, device, drawFlags, objectFlags, background, reserved != 0, showProgress},
                bitmapDevice, (image || mask) && target,
                [&](const PageDrawing& drawing) { return pageRenderer->drawToBitmaps(drawing, image, mask, *target); });
}

HRESULT XVnxDocument::GetPageMetafile(METAFILEPICT* out, int page, const RECT* source, const RECT* sheet,
                                      intptr_t extra, const tagVNXDEVICERECORD* device, uint32_t drawFlags,
                                      uint32_t objectFlags, int reserved, bool showProgress) {
    if (out) *out = {0, 0, 0, nullptr};
    return draw(document,
                {page, source, sheet, extra, device, drawFlags, objectFlags, nullptr, reserved != 0, showProgress},
                metafileDevice, out, [&](const PageDrawing& drawing) {
                    constexpr int anisotropic = 8;
                    SIZE drawn;
                    HMETAFILE metafile = nullptr;
                    const HRESULT result = pageRenderer->drawToMetafile(drawing, &metafile, &drawn);
                    auto hundredths = [](int length) { return int(std::lround(length * 0.1)); }; // of a millimetre
                    if (SUCCEEDED(result)) *out = {anisotropic, hundredths(drawn.cx), hundredths(drawn.cy), metafile};
                    return result;
                });
}

HRESULT XVnxDocument::GetPageEnhMetafile(HENHMETAFILE* out, int page, const RECT* source, const RECT* sheet,
                                         intptr_t extra, const tagVNXDEVICERECORD* device, uint32_t drawFlags,
                                         uint32_t objectFlags, int reserved, bool showProgress) {
    if (out) *out = nullptr;
    return draw(document,
                {page, source, sheet, extra, device, drawFlags, objectFlags, nullptr, reserved != 0, showProgress},
                enhMetafileDevice, out,
                [&](const PageDrawing& drawing) { return pageRenderer->drawToEnhMetafile(drawing, out); });
}

HRESULT XVnxDocument::PrintPages(HDC printer, const tagVNXDEVICERECORD* device, tagVNXPRINTREQUEST* request,
                                 intptr_t owner, bool showProgress) {
    CKWDoc* const data = document.data();
    if (!data) return E_UNEXPECTED;
    if (!printer || !request) return E_INVALIDARG;
    if (!pageRenderer) return E_NOTIMPL;
    tagDEVICETYPE type = deviceOf(device ? *device : tagVNXDEVICERECORD(), anyDevice);
    if (request->extra != 0) type.values[3] = request->extra;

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
                total += objectCount(document, page, 0);
        }
        total *= measuring.answers[0];
    }
    DrawingProgress progress(showProgress, total);
    return pageRenderer->print(*data, printer, type, *request, owner, progress.callback());
}
