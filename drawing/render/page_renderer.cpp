// Implements IPageRenderer: draws pages on devices, and into bitmaps and metafiles.
#include <algorithm>

#include "drawing/painting/metafile_pages.h"
#include "drawing/painting/sheet_spread.h"
#include "drawing/render/page_painter.h"
#include "drawing/render/page_printer.h"
#include "drawing/render/upward_calls.h"
#include "drawing/services/color.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
PagePass passOf(const PageDrawing& drawing) {
    PagePass pass{drawing.document, drawing.page, withTextsOf(drawing.document, drawing.device)};
    pass.onlySelected = drawing.onlySelected;
    pass.onlyPrintable = drawing.onlyPrintable;
    pass.onObject = drawing.onObject;
    return pass;
}

// A cancelled pass gives S_FALSE, which SUCCEEDED takes for success, so whoever needs a finished
// picture must compare with S_OK.
HRESULT paint(const PagePass& pass, HDC dc, const PagePlace& place, const RECT& area) {
    return exported([&] { return paintPage(pass, dc, place, area) ? S_OK : S_FALSE; }, E_OUTOFMEMORY);
}

// The background must come first, or it would cover the objects. The target is both the space that
// the source is fitted into and the clip.
HRESULT draw(const PageDrawing& drawing, const PagePass& pass, HDC dc, const RECT& target) {
    if (drawing.background) FillSolidRect(dc, target, drawing.background->GetRGB(drawing.device.plate));
    return paint(pass, dc, PagePlace::fit(drawing.source, target), target);
}

// The pass is copied into the function, which may therefore outlive the caller's. The document and
// the replacement colour are only referred to and must live on.
PaintPlaced painterOf(const PagePass& pass) {
    return [pass](HDC dc, const PagePlace& place, const RECT& area) { return paintPage(pass, dc, place, area); };
}

// The old bitmap goes back before the context is deleted, which frees the caller's bitmap: Windows
// allows a bitmap in only one context at a time. dc must be declared before old, whose initialiser
// uses it.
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
    // old is null if either the context or the selection failed, so this one test covers both.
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
        // Without the :: the name would find this method instead of the function.
        return ::writePdf(document, path, settings, {.lastPage = document.GetPageCount()});
    }
    SheetGrid sheetGrid(CKWDoc& document, HDC printer) override {
        // Made from the same page size as in Printing, so the grid matches the sheets that this
        // printer gets.
        const SheetSpread spread(printer, {document.GetPageRect()->width(), document.GetPageRect()->height()});
        return {spread.columns(), spread.rows(), spread.shown()};
    }
};

HRESULT PageRenderer::drawToBitmaps(const PageDrawing& drawing, HBITMAP image, HBITMAP mask, const RECT& target) {
    if (image) {
        const BitmapDC dc(image);
        if (!dc) return E_OUTOFMEMORY;
        // S_FALSE ends the method too, so a cancel here leaves the mask untouched.
        if (const HRESULT result = draw(drawing, passOf(drawing), dc, target); result != S_OK) return result;
    }
    if (!mask) return S_OK;
    const BitmapDC dc(mask);
    if (!dc) return E_OUTOFMEMORY;
    // The mask is black where the page is opaque.
    FillSolidRect(dc, target, RGB(255, 255, 255));
    const CColor black;
    // The second run paints the same objects in one colour and calls onObject for them again, so
    // with both bitmaps a progress counts them twice. The drawing's background is left out and
    // stays white in the mask.
    PagePass pass = passOf(drawing);
    pass.replacement = &black;
    pass.state.quality = DrawDevice::normal;
    return paint(pass, dc, PagePlace::fit(drawing.source, target), target);
}

HRESULT PageRenderer::drawToMetafile(const PageDrawing& drawing, HMETAFILE* out, SIZE* drawn) {
    return RecordMetafile(drawing.source, painterOf(passOf(drawing)), out, drawn);
}

HRESULT PageRenderer::drawToEnhMetafile(const PageDrawing& drawing, HENHMETAFILE* out) {
    PagePass pass = passOf(drawing);
    // If the metafile supports it, wide lines are recorded as lines and curves as curves.
    if (pass.state.outputKind() == DrawDevice::inEnhMetafile) pass.state.output |= DrawDevice::widePens;
    const PaintPlaced paintObjects = painterOf(pass);
    // Refers to the drawing and to a local function, so it may be called only until this method
    // returns.
    const PaintPlaced paintAll = [&](HDC dc, const PagePlace& place, const RECT& area) {
        if (drawing.background) FillSolidRect(dc, area, drawing.background->GetRGB(drawing.device.plate));
        return paintObjects(dc, place, area);
    };
    return RecordEnhMetafile(drawing.source, paintAll, out);
}

// Has no fields, so callers share no state through it.
PageRenderer renderer;
} // namespace

IPageRenderer& libraryRenderer() { return renderer; }
