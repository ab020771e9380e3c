// The border to the printing plug-in, which brings the libraries for PDF and for the system's print service. It knows
// nothing of contexts: pages arrive as outlines, pictures and letters, all in pixels of the printer from the upper left
// corner of the area that it can print on.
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
    bool winding = false; // fill rule: else even and odd
};

// 32 bits, blue first, top row first; colours multiplied by alpha, or the fourth byte doesn't count.
struct PagePicture {
    std::shared_ptr<const uint8_t> pixels;
    int width = 0, height = 0;
    size_t rowBytes = 0;
    bool hasAlpha = false;
    std::shared_ptr<const std::vector<uint8_t>> photograph = {}; // a JPEG file of that size, in place of the pixels
};
struct PageCorners {
    RealPoint upperLeft, upperRight, lowerLeft;
};

struct PagePaint {
    COLORREF color = 0;
    PagePicture tile; // repeated from the origin when it has pixels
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
    std::vector<double> dashes; // dashes and gaps in turn
    COLORREF color = 0;
};

struct PageLetter {
    uint32_t glyph = 0;
    RealPoint origin;     // on the baseline
    size_t textBytes = 0; // of the text that it stands for
};

struct PageText {
    std::string fontFile;
    int fontIndex = 0;
    Matrix letter; // from the em, y up, to pixels, y down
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
    virtual Result<void> finish() = 0; // an error when anything before failed, too

    virtual void clip(const std::vector<PageArea>& areas) = 0; // seen is what lies within all of them
    virtual void fill(const PageArea& area, const PagePaint& paint) = 0;
    virtual void stroke(const Outline& outline, const PagePen& pen) = 0;
    virtual void picture(const PagePicture& picture, const PageCorners& to, double opacity) = 0;
    virtual void text(const PageText& text) = 0;
};

struct PageShape {
    SIZE pixels;  // the whole sheet
    POINT offset; // where the printable area starts
    int resolution = 300;
    std::string title;
    PdfOptions pdf;
};

struct PrintJob {
    std::string printer, title, file;
    int copies = 1;
    int paperWidth = 2100, paperHeight = 2970; // tenths of a millimetre, upright
};

struct PrintMargins {
    int left = 0, top = 0, right = 0, bottom = 0; // hundredths of a millimetre
};

class PrintService {
public:
    virtual ~PrintService() = default;
    virtual std::vector<PrinterInfo> printers() = 0;
    virtual PrintMargins margins(const std::string& printer) = 0;
    virtual Result<void> send(const PrintJob& job) = 0;
    // Bytes go to the writer as they come; it answers false when they can't be kept.
    virtual std::unique_ptr<PageDocument> createDocument(const PageShape& shape,
                                                         std::function<bool(const uint8_t*, size_t)> writer) = 0;
};

// What the plug-in exports, under the name "printService". It lives as long as the process.
using GetPrintService = PrintService*();
