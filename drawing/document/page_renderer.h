// The interface for painting pages. A higher folder implements it and sets it when the library starts; if it is null,
// nothing is painted.
#pragma once

#include <functional>

#include "common/drawing/printing.h"
#include "drawing/document/document_data.h"

struct PageDrawing {
    CKWDoc& document;
    int page;
    RECT source;
    DrawDevice device;
    bool onlySelected, onlyPrintable;
    const CColor* background;       // may be null
    std::function<bool()> onObject; // called after each drawn object; false cancels
};

class IPageRenderer {
public:
    virtual HRESULT drawToDC(const PageDrawing& drawing, HDC dc, const RECT& target) = 0;
    virtual HRESULT drawToBitmaps(const PageDrawing& drawing, HBITMAP image, HBITMAP mask, const RECT& target) = 0;
    virtual HRESULT drawToMetafile(const PageDrawing& drawing, HMETAFILE* out, SIZE* drawn) = 0; // in document units
    virtual HRESULT drawToEnhMetafile(const PageDrawing& drawing, HENHMETAFILE* out) = 0;
    virtual HRESULT print(CKWDoc& document, HDC printer, const PrintRequest& request) = 0;
    virtual HRESULT writePdf(CKWDoc& document, const char* path, const PdfSettings& settings) = 0;
    virtual SheetGrid sheetGrid(CKWDoc& document, HDC printer) = 0;

protected:
    ~IPageRenderer() = default;
};
inline IPageRenderer* pageRenderer = nullptr;
