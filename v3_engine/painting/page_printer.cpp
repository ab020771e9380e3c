/*
 * Works out the list of sheets for one copy, then prints that list once for each copy. The
 * constructor of Printing builds the list from pages, plates and poster parts, so counting and
 * printing rely on the same sheets. run() checks the request and brackets the print job, print()
 * brackets one sheet, and draw() sets up a V3PagePass and has paintPage() paint it where placeOf()
 * says. A failure or a stop on one sheet ends the loop.
 */
#include "v3_engine/painting/page_printer.h"

#include <algorithm>
#include <cmath>

#include "drawing/painting/device_tools.h"
#include "drawing/painting/sheet_spread.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/graphics/shape_listener.h"
#include "v3_engine/painting/page_painter.h"

namespace {
constexpr double unitsPerMillimetre = 1000;

// One side to be printed: `page` is an index into the document's pages, with 0 for the master
// page, and `part` stays empty unless a poster is printed.
struct Sheet {
    int page;
    int32_t plate;
    SheetPlace part; // of a poster
};

SheetSpread spreadOf(const CV3DocData& document, HDC printer) {
    const RECT& page = document.GetMeasure().page;
    return {printer, {page.width(), page.height()}};
}

// Holds references to the document and the job, so it must not outlive the call that made it.
class Printing {
public:
    Printing(const CV3DocData& document, HDC printer, const V3PrintJob& job)
        : document(document)
        , printer(printer)
        , job(job)
        , request(job.request)
        , page(document.GetMeasure().page)
        , printable{0, 0, GetDeviceCaps(printer, HORZRES), GetDeviceCaps(printer, VERTRES)}
        , spread(spreadOf(document, printer))
        , date(currentDateText()) {
        // The range is cut to the existing pages: for a document with 4 pages, a request from -3
        // to 99 gives the pages 0 to 4.
        const int last = std::min(request.lastPage, int(document.GetPageCount()));
        for (int number = std::max(request.firstPage, 0); number <= last; ++number)
            addPage(number);
    }

    // Computed in 64 bits, since the number of copies times the number of sheets may exceed 32
    // bits.
    int64_t count() const { return copies() * int64_t(sheets.size()); }

    HRESULT run() {
        if (request.firstPage > request.lastPage || request.firstPage > int(document.GetPageCount()) || !isScaleSound())
            return E_INVALIDARG;
        // Returns before StartDoc(), so that no empty print job is created.
        if (sheets.empty()) return S_OK;
        if (!job.isPartOfAnother && !StartDoc(printer, request.title)) return E_FAIL;
        HRESULT result = S_OK;
        // The remainder repeats the whole list for each copy, which keeps copies together: 3
        // sheets and 2 copies give 0, 1, 2, 0, 1, 2.
        for (int64_t i = 0; i < count() && SUCCEEDED(result); ++i)
            result = print(sheets[size_t(i) % sheets.size()], i);
        // The caller's job is neither ended nor cancelled here; the caller learns of an error from
        // the result.
        if (job.isPartOfAnother) return result;
        if (SUCCEEDED(result)) return EndDoc(printer) ? S_OK : E_FAIL;
        AbortDoc(printer);
        return result;
    }

private:
    int64_t copies() const { return std::max(request.copies, 1); }
    // The scale matters only if the sheet is neither a poster nor fitted. It must be at least 1
    // because placeOf() rounds it down to whole percent, and 0.9 would give a zoom of 0.
    bool isScaleSound() const {
        constexpr double largest = 100'000;
        return request.spread || request.fitToSheet || (request.scale >= 1 && request.scale <= largest);
    }
    void addPage(int number) {
        // Fitting and centring are derived from the bounds of the objects, so a page without valid
        // bounds has no place on the sheet.
        const bool needsObjects = !request.spread && (request.fitToSheet || request.centered);
        if (needsObjects && !boundsOf(number).valid) return;
        // Without a list of plates, each page is printed once with all colours together.
        const std::vector<int32_t> inColours = {ColorPlate::all};
        for (const int32_t plate : request.plates.empty() ? inColours : request.plates)
            if (request.spread)
                addPoster(number, plate);
            else
                sheets.push_back({number, plate, {}});
    }
    // Rows and columns count from 1. The sheets follow the order of the grid, not that of the
    // request; a sheet requested twice is added once, and one outside of the grid is ignored. An
    // empty request means all sheets.
    void addPoster(int number, int32_t plate) {
        for (int row = 1; row <= spread.rows(); ++row)
            for (int column = 1; column <= spread.columns(); ++column) {
                const auto isThis = [=](const SheetPlace& one) { return one.column == column && one.row == row; };
                if (request.sheets.empty() || std::ranges::any_of(request.sheets, isThis))
                    sheets.push_back({number, plate, {column, row}});
            }
    }
    bool withMaster() const { return document.settings.printsVisibleOnly; }
    // Uses the same choice of master page, selection and printable layers as draw(), so that the
    // placement fits what is painted.
    CV3Bounds boundsOf(int number) const {
        return document.GetContentBounds(
            *document.pages.GetAt(size_t(number)),
            {.ownOnly = !withMaster(), .selectedOnly = request.onlySelected, .printableOnly = true});
    }

    // EndPage() is called also after an error, since the page may belong to the caller's print job.
    HRESULT print(const Sheet& sheet, int64_t before) const {
        if (!StartPage(printer)) return E_FAIL;
        // A stop becomes E_ABORT, which counts as a failure and thus also ends the loop in run().
        const HRESULT drawn = exported([&] { return draw(sheet, before) ? S_OK : E_ABORT; }, E_OUTOFMEMORY);
        const bool ended = bool(EndPage(printer));
        // An error in drawing takes precedence; E_FAIL is returned only if the drawing succeeded
        // but the page couldn't be ended.
        return FAILED(drawn) || ended ? drawn : E_FAIL;
    }

    bool draw(const Sheet& sheet, int64_t before) const {
        V3PagePass pass{document, *document.pages.GetAt(size_t(sheet.page)), {DrawDevice::onPrinter, sheet.plate}};
        pass.device.quality = request.quality;
        if (request.textAsCurves) pass.device.output |= DrawDevice::textAsCurves;
        pass.device.pictureResolution = request.pictureResolution;
        pass.device.resampling = request.resampling;
        pass.resolution = request.resolution > 0 ? request.resolution : GetDeviceCaps(printer, LOGPIXELSX);
        pass.withMaster = withMaster();
        pass.onlySelected = request.onlySelected;
        pass.hasFrame = job.hasFrame;
        // The objects are counted after the filters above are set, since these decide which
        // objects the scene contains.
        const size_t objects = job.progress ? sceneOf(pass)->size() : 0;
        size_t painted = 0;
        if (job.progress)
            pass.onObject = [&] {
                // `before` is the number of finished sheets. On the second of 4 sheets, after 5 of
                // 10 objects, this is (1 + 0.5) / 4 = 0.375. Without objects it isn't called, so
                // there is no division by zero.
                return job.progress((double(before) + double(++painted) / double(objects)) / double(count()));
            };
        if (!request.spread)
            pass.marks = {job.marks, request.title, sheet.page, int(document.GetPageCount()), date, sheet.plate};

        writeBanner();
        const RECT& area = request.spread ? spread.frame() : printable;
        {
            // The block limits the clip to the page itself, so that the cut marks below aren't cut
            // off at the frame.
            const KeptClip kept(printer);
            IntersectClipRect(printer, area.left, area.top, area.right, area.bottom);
            if (!paintPage(pass, printer, placeOf(sheet), area)) return false;
        }
        if (request.spread) spread.drawMarks(printer, sheet.part, request.cutMarks, sheet.plate);
        return true;
    }

    // Tells PostScript printers the source of the document.
    void writeBanner() const {
        if (PassPostScript(printer, "\n%%Creator: KPX5\n"))
            PassPostScript(printer, "%%Copyright: the drawing belongs to its author\n");
    }

    PagePlace placeOf(const Sheet& sheet) const {
        // Pixels per document unit at full size; the horizontal resolution serves both axes. With
        // 600 dots and 25,400 units per inch it is about 0.0236.
        const double unscaled = GetDeviceCaps(printer, LOGPIXELSX) / SheetSpread::unitsPerInch;
        if (request.spread) return {unscaled, spread.origin(sheet.part), {page.left, page.top}};
        if (request.fitToSheet) return PagePlace::fit(fittedPart(sheet.page), printable);

        constexpr double percent = 100;
        const double zoom = unscaled * std::floor(request.scale) / percent;
        const POINT margin = {GetDeviceCaps(printer, PHYSICALOFFSETX), GetDeviceCaps(printer, PHYSICALOFFSETY)};
        // The unprintable margin of the sheet covers that part of the page, whatever the scale is.
        if (!request.centered)
            return {zoom, {}, {page.left + cut(margin.x / unscaled), page.top + cut(margin.y / unscaled)}};
        const CV3Bounds objects = boundsOf(sheet.page);
        // Half of the paper that the objects leave free, in pixels: 4960 pixels of paper and
        // objects of 2960 pixels give 1000. The margin is then subtracted because pixels count
        // from the printable area, not from the edge of the paper.
        const auto middle = [zoom](int paper, int from, int to) { return cutHalf((paper - (to - from) * zoom) / 2); };
        return {zoom,
                {middle(GetDeviceCaps(printer, PHYSICALWIDTH), objects.left, objects.right) - margin.x,
                 middle(GetDeviceCaps(printer, PHYSICALHEIGHT), objects.top, objects.bottom) - margin.y},
                {objects.left, objects.top}};
    }
    // The area of the objects with a small margin, and of everything that is printed around the page.
    RECT fittedPart(int number) const {
        // One millimetre on each side.
        constexpr int air = 1000;
        CV3Bounds part = boundsOf(number);
        part.Inflate(air);
        if (job.hasFrame || job.marks) {
            // Passing the document units per millimetre instead of pixels gives the marks' extent
            // in document units, which can be joined with the bounds of the objects.
            const RECT around = withPageMarks(page, unitsPerMillimetre, job.marks);
            part.AddRect({around.left, around.top, around.right, around.bottom, true});
        }
        return {part.left, part.top, part.right, part.bottom};
    }

    const CV3DocData& document;
    const HDC printer;
    const V3PrintJob& job;
    const PrintRequest& request;
    const RECT page, printable;
    const SheetSpread spread;
    const std::string date;
    std::vector<Sheet> sheets; // for one copy
};
} // namespace

HRESULT printPages(const CV3DocData& document, HDC printer, const V3PrintJob& job) {
    return exported([&] { return Printing(document, printer, job).run(); }, E_OUTOFMEMORY);
}

// Prints nothing and doesn't check the scale or the page range as run() does.
int64_t countSheets(const CV3DocData& document, HDC printer, const V3PrintJob& job) {
    return Printing(document, printer, job).count();
}

SheetGrid posterSheets(const CV3DocData& document, HDC printer) {
    const SheetSpread spread = spreadOf(document, printer);
    return {spread.columns(), spread.rows(), spread.shown()};
}
