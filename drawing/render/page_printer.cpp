/*
 * Prints pages through a device context, or writes them as PDF by the same steps on a PDF printer.
 * The constructor of Printing first works out the whole list of sheets from copies, pages, plates
 * and parts of a spread page; run then opens the job, draws one sheet after the other and closes
 * or aborts it. Each sheet gets a pass, which says what is painted, and a place, which maps
 * document units to pixels. Progress adds up over all sheets. A cancel ends the job with E_ABORT,
 * a refusal by the printer with E_FAIL.
 */
#include "drawing/render/page_printer.h"

#include <algorithm>
#include <limits>

#include "common/drawing/layers.h"
#include "common/drawing/progress.h"
#include "drawing/document/document_settings.h"
#include "drawing/document/view_list.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/page_marks.h"
#include "drawing/painting/sheet_spread.h"
#include "drawing/render/page_painter.h"
#include "drawing/services/color.h"
#include "platform/base/numbers.h"
#include "platform/graphics/printing.h"

// Only adds the flag, so a device that already asks for curves keeps them whatever the views want.
DrawDevice withTextsOf(CKWDoc& document, DrawDevice device) {
    if (document.views()->wantsTextAsCurves()) device.output |= DrawDevice::textAsCurves;
    return device;
}

namespace {
constexpr double unitsPerMillimetre = 1000;

struct Sheet {
    int page;
    int32_t plate;
    SheetPlace part; // for pages that are spread over several sheets
};

// Border and marks around the pages, according to the document's settings.
struct Surroundings {
    // The shift comes before the &: it brings the marks meant for paper down to the bits that
    // allPageMarks covers.
    explicit Surroundings(const tagVNXDOCSETTINGS& settings)
        : hasEdge(settings.flags & tagVNXDOCSETTINGS::geometryPrintable)
        , marks(settings.flags & tagVNXDOCSETTINGS::displayPrintable
                    ? settings.displayElements >> marksOnPaper & allPageMarks
                    : 0) {}
    bool hasEdge;
    uint32_t marks; // PageMark flags
};

enum class Paper { real, painted };

class Printing {
public:
    // The fields are initialised in the order of their declaration: paperColor must stay ahead of
    // isPaperPainted, and page ahead of spread, which read them. The document's comment becomes
    // the title only if the request has none and the comment isn't null. The request is kept by
    // reference and must outlive run.
    Printing(CKWDoc& document, HDC printer, const PrintRequest& request, Paper paper)
        : document(document)
        , printer(printer)
        , request(request)
        , page(*document.GetPageRect())
        , paperColor(CColor(document.GetPaperColor()).GetRGB())
        , isPaperPainted(paper == Paper::painted && paperColor != RGB(255, 255, 255))
        , around(document.GetSettings())
        , spread(printer, {page.width(), page.height()})
        , title(!request.title.empty() || !document.GetComment() ? request.title : document.GetComment())
        , date(currentDateText()) {
        const int last = std::min(request.lastPage, document.GetPageCount());
        // Copies repeat the whole range: two copies of pages 1 to 2 come out as 1, 2, 1, 2. Fewer
        // than one copy counts as one.
        for (int copy = 0; copy < std::max(request.copies, 1); ++copy)
            for (int number = std::max(request.firstPage, 1); number <= last; ++number)
                addPage(number);
    }

    // The request, the list of sheets and the pictures are checked before StartDoc, so that none
    // of these failures leaves a begun job behind. S_FALSE means that there was nothing to print.
    HRESULT run() {
        if (request.firstPage > document.GetPageCount() || request.firstPage > request.lastPage) return E_INVALIDARG;
        if (sheets.empty()) return S_FALSE;
        if (!hasAllPictures(document)) return E_FAIL;
        if (!takes(StartDoc(printer, title))) return E_FAIL;
        for (const Sheet& sheet : sheets) {
            // draw gives false only if it was cancelled, hence E_ABORT for a page that was started
            // but not drawn. If StartPage or EndPage fails, the result is E_FAIL.
            const bool started = takes(StartPage(printer)), drawn = started && draw(sheet);
            if (drawn && takes(EndPage(printer))) continue;
            AbortDoc(printer);
            return started && !drawn ? E_ABORT : E_FAIL;
        }
        bool isCancelled = false;
        const auto goesOn = [&] {
            // Once set, the flag stays, even if a later call of SetPos no longer reports a cancel.
            isCancelled |= request.progress && request.progress->SetPos(nullptr, nullptr) == IVnxProgress::cancelled;
            return !isCancelled;
        };
        const auto ended = EndDoc(printer, goesOn);
        if (isCancelled) return E_ABORT; // no reason is told to somebody who has cancelled
        return takes(ended) ? S_OK : E_FAIL;
    }

private:
    bool takes(const Result<void>& answer) const {
        if (!answer && request.refusal) *request.refusal = answer.error().text;
        return bool(answer);
    }
    void addPage(int number) {
        // Fitting and centring need bounds to work with, and a selection may have nothing on this
        // page. A page without painted objects then gets no sheet. A spread page is neither fitted
        // nor centred, so there only the selection matters.
        const bool needsObjects = request.onlySelected || (!request.spread && (request.fitToSheet || request.centered));
        if (needsObjects && !paintedBounds(passFor({number, ColorPlate::all, {}}))) return;
        const std::vector<int32_t> inColours = {ColorPlate::all};
        // All parts of one plate come before the next plate: two plates and three parts give six
        // sheets.
        for (const int32_t plate : request.plates.empty() ? inColours : request.plates)
            for (const SheetPlace& part : partsOfPage())
                sheets.push_back({number, plate, part});
    }
    std::vector<SheetPlace> partsOfPage() const {
        // One default part makes addPage add a single sheet; an empty list would drop the page.
        if (!request.spread) return {{}};
        std::vector<SheetPlace> parts;
        for (int row = 1; row <= spread.rows(); ++row)
            for (int column = 1; column <= spread.columns(); ++column)
                if (isChosen(column, row)) parts.push_back({column, row});
        return parts;
    }
    bool isChosen(int column, int row) const {
        const auto isThis = [=](const SheetPlace& one) { return one.column == column && one.row == row; };
        return request.sheets.empty() || std::ranges::any_of(request.sheets, isThis);
    }

    PagePass passFor(const Sheet& sheet) const {
        DrawDevice device{DrawDevice::onPrinter, sheet.plate, request.quality};
        if (request.textAsCurves) device.output |= DrawDevice::textAsCurves;
        device.pictureResolution = request.pictureResolution;
        device.resampling = request.resampling;
        PagePass pass{document, sheet.page, withTextsOf(document, device)};
        pass.onlySelected = request.onlySelected;
        pass.onlyPrintable = true;
        constexpr int finest = 600; // dots per inch of usual printers; the device context is coarser
        pass.resolution = request.resolution > 0 ? request.resolution : finest;
        return pass;
    }

    bool draw(const Sheet& sheet) {
        PagePass pass = passFor(sheet);
        const int objects = document.CountPageObjects(sheet.page) + document.CountPageObjects(0);
        // With 4 objects and 2 sheets each step is 1/8. The maximum keeps a page without objects
        // from dividing by zero; sheets can't be empty while one of them is drawn.
        const float step = 1.0f / (float(std::max(objects, 1)) * float(sheets.size()));
        pass.onObject = [&] {
            done += step;
            return !request.progress || request.progress->SetPos(&done, nullptr) != IVnxProgress::cancelled;
        };
        const PagePlace place = placeOf(sheet, pass);
        const RECT onSheet = {placed(page.left, place.documentOrigin.x, place.viewOrigin.x, place.zoom),
                              placed(page.top, place.documentOrigin.y, place.viewOrigin.y, place.zoom),
                              placed(page.right, place.documentOrigin.x, place.viewOrigin.x, place.zoom),
                              placed(page.bottom, place.documentOrigin.y, place.viewOrigin.y, place.zoom)};
        const RECT area = request.spread ? spread.frame() : wholeSheet();
        // Paper and edge must come before the objects, as both fill the page and would cover them.
        if (isPaperPainted) FillSolidRect(printer, onSheet, paperColor);
        if (around.hasEdge) drawEdge(onSheet, area, sheet.plate);
        if (!paintPage(pass, printer, place, area)) return false;
        if (request.spread)
            spread.drawMarks(printer, sheet.part, request.cutMarks, sheet.plate);
        else
            drawPageMarks(printer, onSheet, place.zoom * unitsPerMillimetre,
                          {around.marks, title, sheet.page, document.GetPageCount(), date, sheet.plate});
        return true;
    }

    // Calculates in double and makes a pixel of the sum only at the end: 10000 with the origins 0
    // and 50 and a zoom of 0.02 gives 250.
    static int placed(int value, int documentOrigin, int viewOrigin, double zoom) {
        return cutHalf((double(value) - documentOrigin) * zoom + viewOrigin);
    }
    RECT printable() const { return {0, 0, GetDeviceCaps(printer, HORZRES), GetDeviceCaps(printer, VERTRES)}; }

    // Includes the margins that the printer can't reach, as it clips them itself. Some printers reach the edges of
    // photo paper, although they report margins.
    RECT wholeSheet() const {
        // The origin of the context is the corner of the printable area. With an offset of 100 and
        // a physical width of 4960 pixels the sheet therefore reaches from -100 to 4860.
        const int left = -GetDeviceCaps(printer, PHYSICALOFFSETX), top = -GetDeviceCaps(printer, PHYSICALOFFSETY);
        return {left, top, left + GetDeviceCaps(printer, PHYSICALWIDTH), top + GetDeviceCaps(printer, PHYSICALHEIGHT)};
    }

    // Also fills the page with the paper colour, which is white on most pages.
    void drawEdge(const RECT& onSheet, const RECT& area, int32_t plate) const {
        const KeptClip kept(printer);
        IntersectClipRect(printer, area.left, area.top, area.right, area.bottom);
        // A pen of width 0 is one pixel wide at any resolution.
        const SelectedTools tools(printer, CreatePen(PS_SOLID, 0, 0),
                                  CreateSolidBrush(CColor(document.GetPaperColor()).GetRGB(plate)));
        Rectangle(printer, onSheet.left, onSheet.top, onSheet.right, onSheet.bottom);
    }

    PagePlace placeOf(const Sheet& sheet, const PagePass& pass) const {
        // Pixels per document unit at true size. Spreading wins over fitPage and that over
        // fitToSheet; scale and centring count only without these three.
        const double unscaled = GetDeviceCaps(printer, LOGPIXELSX) / SheetSpread::unitsPerInch;
        if (request.spread) return {unscaled, spread.origin(sheet.part), {page.left, page.top}};
        if (request.fitPage) return PagePlace::fit(withPageMarks(page, unitsPerMillimetre, around.marks), printable());
        if (request.fitToSheet) return PagePlace::fit(shownPart(pass), printable());

        constexpr double percent = 100;
        PagePlace place{unscaled * (request.scale > 0 ? request.scale / percent : 1)};
        const POINT sheetCorner = {-GetDeviceCaps(printer, PHYSICALOFFSETX), -GetDeviceCaps(printer, PHYSICALOFFSETY)};
        place.documentOrigin = {page.left, page.top};
        place.viewOrigin = sheetCorner;
        if (!request.centered && !around.marks) return place;
        // Marks need room on all sides of the page. A page that is larger than the sheet stays in the corner, unless
        // the user wants it in the middle.
        const RECT part = request.centered ? shownPart(pass) : page;
        // On a sheet of 1000 pixels a part of 800 gets 100 before it. A part of 1200 would get
        // -100, which stays if centring is wanted and otherwise becomes 0.
        const auto before = [&](int sheet, int extent) {
            const int half = cutHalf((sheet - extent * place.zoom) / 2);
            return request.centered ? half : std::max(half, 0);
        };
        place.documentOrigin = {part.left, part.top};
        place.viewOrigin = {sheetCorner.x + before(GetDeviceCaps(printer, PHYSICALWIDTH), part.width()),
                            sheetCorner.y + before(GetDeviceCaps(printer, PHYSICALHEIGHT), part.height())};
        return place;
    }
    // The area to be fitted and centred: the objects and, if there are a border or marks, the page with these. What
    // reaches beyond the page on purpose, so that no edge stays white, doesn't make the page smaller.
    RECT shownPart(const PagePass& pass) const {
        // A photograph from -3000 to 213000 in both directions on a page from 0 to 210000 counts
        // as 0 to 210000. Without painted objects the page itself is taken.
        const RECT objects = isPageCovered(pass) ? page : paintedBounds(pass).value_or(page);
        if (!around.hasEdge && !around.marks) return objects;
        const RECT whole = withPageMarks(page, unitsPerMillimetre, around.marks);
        return {std::min(objects.left, whole.left), std::min(objects.top, whole.top),
                std::max(objects.right, whole.right), std::max(objects.bottom, whole.bottom)};
    }

    CKWDoc& document;
    const HDC printer;
    const PrintRequest& request;
    const RECT page;
    const COLORREF paperColor;
    const bool isPaperPainted;
    const Surroundings around;
    const SheetSpread spread;
    const std::string title, date;
    // Complete when the constructor ends; draw relies on this when it divides the progress by the
    // number of sheets.
    std::vector<Sheet> sheets;
    float done = 0;
};
} // namespace

HRESULT printPages(CKWDoc& document, HDC printer, const PrintRequest& request) {
    return Printing(document, printer, request, Paper::real).run();
}

// The request is a copy, so the settings can overwrite its fields. If their title is empty,
// Printing falls back on the document's comment.
HRESULT writePdf(CKWDoc& document, const std::string& path, const PdfSettings& settings, PrintRequest request) {
    constexpr int unitsPerTenth = 100; // tenths of a millimetre
    const RECT& page = *document.GetPageRect();
    PrinterSettings printer;
    printer.paperWidth = cutHalf(double(page.width()) / unitsPerTenth);
    printer.paperHeight = cutHalf(double(page.height()) / unitsPerTenth);
    printer.outputFile = path;
    printer.pdf = settings;
    const HDC dc = CreatePrinterDC(printer);
    if (!dc) return E_FAIL;
    request.title = settings.title;
    request.textAsCurves = settings.textAsCurves;
    request.resolution = settings.resolution;
    // For a printer, 0 means that pictures needn't be finer than it prints. Here they stay as they are, unless they are
    // packed without loss: a single page could have gigabytes.
    const bool isUnlimited = settings.pictureResolution <= 0 && settings.photographs == PdfSettings::Packing::jpeg;
    request.pictureResolution = isUnlimited ? std::numeric_limits<int>::max() : settings.pictureResolution;
    request.resampling = settings.resampling;
    request.progress = settings.progress;
    // The temporary Printing is gone before the context that it draws on is deleted.
    const HRESULT result = Printing(document, dc, request, Paper::painted).run();
    DeleteDC(dc);
    return result;
}
