// Pages as pictures of every kind, for documents that are asked for them.
#include "drawing/document/page_renderer.h"

#include <algorithm>

#include "drawing/painting/sheet_spread.h"
#include "drawing/render/page_painter.h"
#include "drawing/render/page_printer.h"
#include "drawing/services/color.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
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
    HRESULT print(CKWDoc& document, HDC printer, const PrintRequest& request) override {
        return printPages(document, printer, request);
    }
    HRESULT writePdf(CKWDoc& document, const char* path, const PdfSettings& settings) override {
        return ::writePdf(document, path, settings, {.lastPage = document.GetPageCount()});
    }
    SheetGrid sheetGrid(CKWDoc& document, HDC printer) override {
        const SheetSpread spread(printer, {document.GetPageRect()->width(), document.GetPageRect()->height()});
        return {spread.columns(), spread.rows(), spread.shown()};
    }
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

PageRenderer renderer;
[[maybe_unused]] const bool renders = (pageRenderer = &renderer);
} // namespace
