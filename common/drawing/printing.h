// How the pages of a drawing come to paper and into PDF files. IVnxDocument::PrintPages and IVnxDocumentFile::ExportPdf
// read these records.
//
// The document keeps some choices itself, as properties of its special layers (layers.h). Its pages are printed with
// their edge when documentGeometry is printable, and with marks around them when pageDisplay is; displayElements tells
// which marks.
#pragma once

#include <string>
#include <vector>

#include "common/drawing/draw_device.h"
#include "platform/base/types.h"
#include "platform/graphics/printing.h"

class IVnxProgress; // progress.h

// Bits of displayElements. The lowest five are for views; the same ones for paper follow: mark << marksOnPaper.
enum PageMark : uint32_t {
    registrationMarks = 0x1,
    cropMarks = 0x2,
    pageInformation = 0x4, // name and number
    dateAndTime = 0x8,
    colorBars = 0x10,
    allPageMarks = 0x1F,
};
constexpr int marksOnPaper = 5;

// A large page is spread over several sheets, which are then laid together.
struct SheetPlace {
    int column = 1, row = 1;
};
struct SheetGrid {
    int columns = 0, rows = 0;
    SIZE sheet; // what one of them shows, in document units
};

struct PrintRequest {
    std::string title;               // of the job
    int firstPage = 1, lastPage = 1; // behind the last one: up to that
    bool onlySelected = false;
    int copies = 1; // that the printer doesn't make by itself

    // ---- size ----
    double scale = 100;      // percent
    bool fitToSheet = false; // what stands on the page, as large as the sheet takes it; in place of the scale
    bool fitPage = false;    // the same with all of the page, so that all pages keep the same scale
    bool centered = false;   // what stands on the page, in the middle of the sheet

    // ---- over several sheets: always at the page's own size ----
    bool spread = false;
    std::vector<SheetPlace> sheets; // only these of each page; empty: all
    enum class CutMarks { corners, crosses } cutMarks = CutMarks::corners;

    std::vector<int32_t> plates; // ColorPlate: a sheet for each of them; empty: one in all colours

    // ---- how it is drawn ----
    int quality = DrawDevice::normal; // DrawDevice::Quality
    bool textAsCurves = false;
    int resolution = 300;        // dots per inch of what has to be mixed in pixels; 0: the printer's
    int pictureResolution = 300; // pictures get no finer than that; 0: they stay as they are
    int resampling = 3;          // how they are reduced: an interpolation of IPLResize

    IVnxProgress* progress = nullptr; // told how far it is, and asked whether to go on; null: nobody
    std::string* refusal = nullptr;   // gets the printer's own words where it takes no pages; may be null
};

// In document units: the format knows no longer page.
constexpr int longestPdfSide = longestPaper * 100;

// All pages of a document become one file.
struct PdfSettings : PdfOptions {
    PdfSettings() { photographs = Packing::jpeg; }
    std::string title;
    bool textAsCurves = false;
    int resolution = 150;        // dots per inch of what has to be mixed in pixels
    int pictureResolution = 150; // as above, as what follows
    int resampling = 3;
    IVnxProgress* progress = nullptr;
};
