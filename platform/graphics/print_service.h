// The interface of the printing plug-in, which links the libraries for PDF and printing. It doesn't use contexts: pages
// are passed as outlines, pictures and letters, in pixels of the printer from the upper left corner of the printable
// area.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"
#include "platform/geometry/outline.h"
#include "platform/graphics/printing.h"

struct PageArea {
    Outline outline;
    bool winding = false; // the fill rule; false: even-odd
};

// 32 bits, blue first, top row first; the fourth byte is either the alpha of premultiplied colours or ignored.
struct PagePicture {
    std::shared_ptr<const uint8_t> pixels;
    int width = 0, height = 0;
    size_t rowBytes = 0;
    bool hasAlpha = false;
    // A JPEG file of the same size, to be used instead of the pixels.
    std::shared_ptr<const std::vector<uint8_t>> photograph = {};
    bool isSharp = false; // enlarged pixels keep their edges
};
struct PageCorners {
    RealPoint upperLeft, upperRight, lowerLeft;
};

struct PagePaint {
    COLORREF color = 0;
    PagePicture tile; // if it has pixels, it is repeated from the origin
    RealPoint origin;
    double tileScale = 1;
};

struct PagePen {
    enum class Cap { Round, Square, Flat };
    enum class Join { Round, Bevel, Miter };
    double width = 1;
    Cap cap = Cap::Round;
    Join join = Join::Round;
    double miterLimit = 10;
    std::vector<double> dashes; // lengths of dashes and gaps in turn
    COLORREF color = 0;
};

struct PageLetter {
    uint32_t glyph = 0;
    RealPoint origin;     // on the baseline
    size_t textBytes = 0; // length of the text that this glyph stands for
};

struct PageText {
    std::string fontFile;
    int fontIndex = 0;
    Matrix letter; // transforms from em units with y upwards to pixels with y downwards
    bool thickened = false;
    std::string text;
    std::vector<PageLetter> letters;
    COLORREF color = 0;
};

class PageDocument {
public:
    virtual ~PageDocument() = default;
    virtual void startPage() = 0;
    virtual void endPage() = 0;
    virtual Result<void> finish() = 0; // also returns an error of earlier calls

    virtual void clip(const std::vector<PageArea>& areas) = 0; // visible is what lies within all areas
    virtual void fill(const PageArea& area, const PagePaint& paint) = 0;
    virtual void stroke(const Outline& outline, const PagePen& pen) = 0;
    virtual void picture(const PagePicture& picture, const PageCorners& to, double opacity) = 0;
    virtual void text(const PageText& text) = 0;
};

struct PageShape {
    SIZE pixels;  // the whole sheet
    POINT offset; // the upper left corner of the printable area
    int resolution = 300;
    std::string title;
    PdfOptions pdf;
};

struct PrintJob {
    std::string printer, title, file;
    int copies = 1;
    int paperWidth = 2100, paperHeight = 2970; // in tenths of a millimetre, in portrait orientation
};

struct PrintMargins {
    int left = 0, top = 0, right = 0, bottom = 0; // in hundredths of a millimetre
};

class PrintService {
public:
    virtual ~PrintService() = default;
    virtual std::vector<PrinterInfo> printers() = 0;
    virtual PrintMargins margins(const std::string& printer) = 0;
    virtual Result<void> send(const PrintJob& job) = 0;
    // The document calls the writer with its bytes as they are produced. The writer returns false if they can't be
    // stored.
    virtual std::unique_ptr<PageDocument> createDocument(const PageShape& shape,
                                                         std::function<bool(const uint8_t*, size_t)> writer) = 0;
};

// The type of the function "printService", which the plug-in exports. The service exists as long as the process.
using GetPrintService = PrintService*();
