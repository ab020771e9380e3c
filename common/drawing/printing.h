// Options for printing a drawing and for exporting it to PDF, used by IVnxDocument::PrintPages() and
// IVnxDocumentFile::ExportPdf().
//
// The document itself stores some options as properties of its special layers (layers.h). The edge of the page is
// printed if documentGeometry is printable, and marks around the page if pageDisplay is; displayElements determines
// which marks.
#pragma once

#include <string>
#include <vector>

#include "common/drawing/draw_device.h"
#include "platform/base/types.h"
#include "platform/graphics/printing.h"

class IVnxProgress; // defined in progress.h

// Bits of displayElements. The lowest five apply to views; the same bits for paper are shifted: mark << marksOnPaper.
enum PageMark : uint32_t {
    registrationMarks = 0x1,
    cropMarks = 0x2,
    pageInformation = 0x4, // name and number
    dateAndTime = 0x8,
    colorBars = 0x10,
    allPageMarks = 0x1F,
};
constexpr int marksOnPaper = 5;

// A large page can be divided among several sheets, which are then put together.
struct SheetPlace {
    int column = 1, row = 1;
};
struct SheetGrid {
    int columns = 0, rows = 0;
    SIZE sheet; // the area of a single sheet, in document units
};

struct PrintRequest {
    std::string title;               // name of the print job
    int firstPage = 1, lastPage = 1; // lastPage may be higher than the number of pages
    bool onlySelected = false;
    int copies = 1; // copies that the printer doesn't make itself

    // ---- size ----
    double scale = 100;      // percent
    bool fitToSheet = false; // scales the content of the page to the sheet; overrides `scale`
    bool fitPage = false;    // scales the whole page to the sheet, so that all pages have the same scale
    bool centered = false;   // centres the content of the page on the sheet

    // ---- over several sheets: always at the page's own size ----
    bool spread = false;
    std::vector<SheetPlace> sheets; // prints only these sheets of each page; empty: all
    enum class CutMarks { corners, crosses } cutMarks = CutMarks::corners;

    // ColorPlate values, each printed on a separate sheet; empty: one sheet with all colours.
    std::vector<int32_t> plates;

    // ---- how it is drawn ----
    int quality = DrawDevice::normal; // DrawDevice::Quality
    bool textAsCurves = false;
    int resolution = 300; // in dots per inch, for areas that must be drawn as pixels; 0: the printer's resolution
    int pictureResolution = 300; // maximum resolution of pictures; 0: unlimited
    int resampling = 3;          // how pictures are reduced: an interpolation of IPLResize

    IVnxProgress* progress = nullptr; // gets the progress and can cancel; may be null
    std::string* refusal = nullptr;   // receives the print service's message if it refuses the job; may be null
};

// In document units: the limit of the PDF format.
constexpr int longestPdfSide = longestPaper * 100;

// All pages of a document are written to one file.
struct PdfSettings : PdfOptions {
    PdfSettings() { photographs = Packing::jpeg; }
    std::string title;
    bool textAsCurves = false;
    int resolution = 150;        // in dots per inch, for areas that must be drawn as pixels
    int pictureResolution = 150; // the same as above, like the next one
    int resampling = 3;
    IVnxProgress* progress = nullptr;
};
