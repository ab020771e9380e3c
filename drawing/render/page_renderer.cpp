// Pages as pictures of every kind, for documents that are asked for them.
#include "drawing/document/page_renderer.h"

#include <algorithm>

#include "drawing/document/view_list.h"
#include "drawing/render/page_painter.h"
#include "drawing/services/color.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/printing.h"

namespace {
DrawDevice withTextsOf(CKWDoc& document, DrawDevice device) {
    if (document.views()->wantsTextAsCurves()) device.output |= DrawDevice::textAsCurves;
    return device;
}

PagePass passOf(const PageDrawing& drawing) {
    PagePass pass{drawing.document, drawing.page, withTextsOf(drawing.document, drawing.device)};
    pass.onlySelected = drawing.onlySelected;
    pass.withMaster = !pass.onlySelected && drawing.document.GetMPVisible();
    pass.onObject = drawing.onObject;
    return pass;
}

HRESULT paint(const PagePass& pass, HDC dc, const PagePlace& place, const RECT& area) {
    return exported([&] { return paintPage(pass, dc, place, area) ? S_OK : S_FALSE; }, E_OUTOFMEMORY);
}

HRESULT draw(const PageDrawing& drawing, const PagePass& pass, HDC dc, const RECT& target) {
    if (drawing.background) FillSolidRect(dc, target, drawing.background->GetRGB(drawing.device.plate));
    return paint(pass, dc, PagePlace::fit(drawing.source, target), target);
}

class BitmapDC {
public:
    explicit BitmapDC(HBITMAP bitmap)
        : dc(CreateCompatibleDC(nullptr))
        , old(dc ? SelectObject(dc, bitmap) : nullptr) {}
    ~BitmapDC() {
        if (old) SelectObject(dc, old);
        if (dc) DeleteDC(dc);
    }
    BitmapDC(const BitmapDC&) = delete;
    BitmapDC& operator=(const BitmapDC&) = delete;
    explicit operator bool() const { return old; }
    operator HDC() const { return dc; }

private:
    const HDC dc;
    const HBITMAP old;
};

class PageRenderer final : public IPageRenderer {
public:
    HRESULT drawToDC(const PageDrawing& drawing, HDC dc, const RECT& target) override {
        return draw(drawing, passOf(drawing), dc, target);
    }
    HRESULT drawToBitmaps(const PageDrawing& drawing, HBITMAP image, HBITMAP mask, const RECT& target) override;
    HRESULT drawToMetafile(const PageDrawing& drawing, HMETAFILE* out, SIZE* drawn) override;
    HRESULT drawToEnhMetafile(const PageDrawing& drawing, HENHMETAFILE* out) override;
    HRESULT print(CKWDoc& document, HDC printer, const DrawDevice& device, tagVNXPRINTREQUEST& request, intptr_t owner,
                  const std::function<bool()>& onObject) override;
};

HRESULT PageRenderer::drawToBitmaps(const PageDrawing& drawing, HBITMAP image, HBITMAP mask, const RECT& target) {
    if (image) {
        const BitmapDC dc(image);
        if (!dc) return E_OUTOFMEMORY;
        if (const HRESULT result = draw(drawing, passOf(drawing), dc, target); result != S_OK) return result;
    }
    if (!mask) return S_OK;
    const BitmapDC dc(mask);
    if (!dc) return E_OUTOFMEMORY;
    // Black where the page covers the picture.
    FillSolidRect(dc, target, RGB(255, 255, 255));
    const CColor black;
    PagePass pass = passOf(drawing);
    pass.replacement = &black;
    pass.state.quality = DrawDevice::normal;
    return paint(pass, dc, PagePlace::fit(drawing.source, target), target);
}

// The size of what is shown, in document units.
struct Extent {
    explicit Extent(const RECT& source)
        : width(std::max(std::abs(double(source.right) - source.left), 1.0))
        , height(std::max(std::abs(double(source.bottom) - source.top), 1.0)) {}
    double width, height;
};

// Everything in units that the metafile keeps, so that shapes stay exact at any size.
HRESULT record(const PageDrawing& drawing, HDC dc, int mostUnits) {
    const Extent extent(drawing.source);
    const double scale = std::min(1.0, mostUnits / std::max(extent.width, extent.height));
    const RECT target = {0, 0, cutHalf(extent.width * scale), cutHalf(extent.height * scale)};
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowOrgEx(dc, 0, 0);
    SetWindowExtEx(dc, std::max(target.right, 1), std::max(target.bottom, 1));
    PagePlace place;
    place.zoom = scale;
    place.documentOrigin = {std::min(drawing.source.left, drawing.source.right),
                            std::min(drawing.source.top, drawing.source.bottom)};
    PagePass pass = passOf(drawing);
    // Wide lines stay lines where there are pens for them, and curves stay curves.
    if (pass.state.outputKind() == DrawDevice::inEnhMetafile) pass.state.output |= DrawDevice::widePens;
    const HRESULT result = paint(pass, dc, place, target);
    return result == S_FALSE ? E_ABORT : result;
}

HRESULT PageRenderer::drawToMetafile(const PageDrawing& drawing, HMETAFILE* out, SIZE* drawn) {
    constexpr int mostUnits = 32000; // its numbers have 16 bits
    const HDC dc = CreateMetaFile();
    if (!dc) return E_OUTOFMEMORY;
    const HRESULT result = record(drawing, dc, mostUnits);
    const HMETAFILE made = CloseMetaFile(dc);
    if (FAILED(result) || !made) {
        if (made) DeleteMetaFile(made);
        return made ? result : E_OUTOFMEMORY;
    }
    const Extent extent(drawing.source);
    *out = made;
    *drawn = {cut(extent.width), cut(extent.height)};
    return S_OK;
}

HRESULT PageRenderer::drawToEnhMetafile(const PageDrawing& drawing, HENHMETAFILE* out) {
    constexpr int mostUnits = 1 << 20;
    constexpr double unitsPerHundredth = 10; // of a millimetre
    const Extent extent(drawing.source);
    const RECT frame = {0, 0, std::max(cutHalf(extent.width / unitsPerHundredth), 1),
                        std::max(cutHalf(extent.height / unitsPerHundredth), 1)};
    const HDC dc = CreateEnhMetaFile(nullptr, &frame);
    if (!dc) return E_OUTOFMEMORY;
    SetMapMode(dc, MM_ANISOTROPIC);
    constexpr double hundredthsPerInch = 2540;
    SetViewportExtEx(dc, std::max(cutHalf(frame.right * GetDeviceCaps(dc, LOGPIXELSX) / hundredthsPerInch), 1),
                     std::max(cutHalf(frame.bottom * GetDeviceCaps(dc, LOGPIXELSY) / hundredthsPerInch), 1));
    const HRESULT result = record(drawing, dc, mostUnits);
    const HENHMETAFILE made = CloseEnhMetaFile(dc);
    if (SUCCEEDED(result) && made) *out = made;
    if (FAILED(result) && made) DeleteEnhMetaFile(made);
    return made ? result : E_OUTOFMEMORY;
}

// ---- paper ----------------------------------------------------------------------------------------------------------

// Pages at their size or a part of it, from the corner of the sheet on.
HRESULT printPage(const PagePass& pass, HDC printer, float scale) {
    const RECT& page = *pass.document.GetPageRect();
    constexpr double unitsPerInch = 25400, percent = 100;
    PagePlace place;
    place.zoom = GetDeviceCaps(printer, LOGPIXELSX) / unitsPerInch * scale / percent;
    place.documentOrigin = {page.left, page.top};
    place.viewOrigin = {-GetDeviceCaps(printer, PHYSICALOFFSETX), -GetDeviceCaps(printer, PHYSICALOFFSETY)};
    const RECT area = {0, 0, GetDeviceCaps(printer, HORZRES), GetDeviceCaps(printer, VERTRES)};
    return paint(pass, printer, place, area);
}

HRESULT PageRenderer::print(CKWDoc& document, HDC printer, const DrawDevice& device, tagVNXPRINTREQUEST& request,
                            intptr_t, const std::function<bool()>& onObject) {
    if ((request.flags & tagVNXPRINTREQUEST::measure) == tagVNXPRINTREQUEST::measure) {
        request.answers[0] = 1;
        return S_OK;
    }
    if (!(request.scale > 0)) return E_INVALIDARG;
    const int first = std::max(request.firstPage, 1), last = std::min(request.lastPage, document.GetPageCount());
    if (first > last) return E_INVALIDARG;
    if (!StartDoc(printer, document.GetComment() ? document.GetComment() : "")) return E_FAIL;
    PagePass pass{document, first, withTextsOf(document, device.as(DrawDevice::onPrinter))};
    pass.onlySelected = request.flags & tagVNXPRINTREQUEST::onlySelected;
    pass.withMaster = !pass.onlySelected && document.GetMPPrintable();
    pass.onlyPrintable = true;
    pass.onObject = onObject;
    for (; pass.page <= last; ++pass.page) {
        const bool done = StartPage(printer) && printPage(pass, printer, request.scale) == S_OK && EndPage(printer);
        if (done) continue;
        AbortDoc(printer);
        return E_ABORT;
    }
    return EndDoc(printer) ? S_OK : E_FAIL;
}

PageRenderer renderer;
[[maybe_unused]] const bool renders = (pageRenderer = &renderer);
} // namespace
