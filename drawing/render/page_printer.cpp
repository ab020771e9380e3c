#include "drawing/render/page_printer.h"

#include <algorithm>

#include "common/drawing/progress.h"
#include "drawing/document/view_list.h"
#include "drawing/painting/sheet_spread.h"
#include "drawing/render/page_painter.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/printing.h"

DrawDevice withTextsOf(CKWDoc& document, DrawDevice device) {
    if (document.views()->wantsTextAsCurves()) device.output |= DrawDevice::textAsCurves;
    return device;
}

namespace {
struct Sheet {
    int page;
    int32_t plate = ColorPlate::all;
    SheetPlace place = {};
};

class Printing {
public:
    Printing(CKWDoc& document, HDC printer, const PrintRequest& request)
        : document(document)
        , printer(printer)
        , request(request)
        , spread(printer, {document.GetPageRect()->width(), document.GetPageRect()->height()}) {
        const int last = std::min(request.lastPage, document.GetPageCount());
        for (int copy = 0; copy < std::max(request.copies, 1); ++copy)
            for (int page = std::max(request.firstPage, 1); page <= last; ++page)
                addPage(page);
    }

    HRESULT run() {
        if (sheets.empty()) return E_INVALIDARG;
        if (!StartDoc(printer, request.title)) return E_FAIL;
        for (const Sheet& sheet : sheets) {
            const bool started = bool(StartPage(printer));
            const bool drawn = started && draw(sheet);
            if (drawn && EndPage(printer)) continue;
            AbortDoc(printer);
            return started && !drawn ? E_ABORT : E_FAIL;
        }
        return EndDoc(printer) ? S_OK : E_FAIL;
    }

private:
    void addPage(int page) {
        const std::vector<int32_t> inColours = {ColorPlate::all};
        for (const int32_t plate : request.plates.empty() ? inColours : request.plates)
            for (const SheetPlace& place : placesOnPage())
                sheets.push_back({page, plate, place});
    }
    std::vector<SheetPlace> placesOnPage() const {
        if (!request.spread) return {{}};
        std::vector<SheetPlace> places;
        for (int row = 1; row <= spread.rows(); ++row)
            for (int column = 1; column <= spread.columns(); ++column)
                if (isChosen(column, row)) places.push_back({column, row});
        return places;
    }
    bool isChosen(int column, int row) const {
        return request.sheets.empty() || std::ranges::any_of(request.sheets, [=](const SheetPlace& one) {
                   return one.column == column && one.row == row;
               });
    }

    bool draw(const Sheet& sheet) {
        DrawDevice device{DrawDevice::onPrinter, sheet.plate, request.quality};
        if (request.textAsCurves) device.output |= DrawDevice::textAsCurves;
        PagePass pass{document, sheet.page, withTextsOf(document, device)};
        pass.onlySelected = request.onlySelected;
        pass.withMaster = !pass.onlySelected && document.GetMPPrintable();
        pass.onlyPrintable = true;
        const int objects = document.CountPageObjects(sheet.page) + document.CountPageObjects(0);
        const float step = 1.0f / float(std::max(objects, 1) * int(sheets.size()));
        pass.onObject = [&] {
            done += step;
            return !request.progress || request.progress->SetPos(&done, nullptr) != IVnxProgress::cancelled;
        };
        PagePlace place = placeOf(sheet);
        const RECT all = {0, 0, GetDeviceCaps(printer, HORZRES), GetDeviceCaps(printer, VERTRES)};
        return paintPage(pass, printer, place, request.spread ? spread.frame() : all);
    }
    PagePlace placeOf(const Sheet& sheet) const {
        const RECT& page = *document.GetPageRect();
        constexpr double percent = 100;
        PagePlace place;
        place.documentOrigin = {page.left, page.top};
        place.zoom = GetDeviceCaps(printer, LOGPIXELSX) / SheetSpread::unitsPerInch;
        if (request.spread) {
            place.viewOrigin = spread.origin(sheet.place);
            return place;
        }
        place.zoom *= request.scale > 0 ? request.scale / percent : 1;
        place.viewOrigin = {-GetDeviceCaps(printer, PHYSICALOFFSETX), -GetDeviceCaps(printer, PHYSICALOFFSETY)};
        return place;
    }

    CKWDoc& document;
    const HDC printer;
    const PrintRequest& request;
    const SheetSpread spread;
    std::vector<Sheet> sheets;
    float done = 0;
};
} // namespace

HRESULT printPages(CKWDoc& document, HDC printer, const PrintRequest& request) {
    return Printing(document, printer, request).run();
}

HRESULT writePdf(CKWDoc& document, const std::string& path, const PdfSettings& settings) {
    constexpr int unitsPerTenth = 100; // of a millimetre
    const RECT& page = *document.GetPageRect();
    const HDC printer = CreatePrinterDC(
        {.paperWidth = page.width() / unitsPerTenth, .paperHeight = page.height() / unitsPerTenth, .outputFile = path});
    if (!printer) return E_FAIL;
    PrintRequest request;
    request.title = settings.title;
    request.lastPage = document.GetPageCount();
    request.textAsCurves = settings.textAsCurves;
    request.resolution = settings.resolution;
    request.pictureResolution = settings.pictureResolution;
    request.progress = settings.progress;
    const HRESULT result = printPages(document, printer, request);
    DeleteDC(printer);
    return result;
}
