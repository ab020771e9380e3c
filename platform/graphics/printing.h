// Printers. Pages are recorded as drawing operations, converted to PDF and sent to the print service or written to a
// file.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"
#include "platform/geometry/real_point.h"
#include "platform/graphics/pixels.h"

#pragma GCC visibility push(default)

struct PrinterInfo {
    std::string name, status, kind, place;
    bool isDefault = false;
};
std::vector<PrinterInfo> ListPrinters(); // may be empty

// How a PDF file is made.
struct PdfOptions {
    std::string author, subject, keywords, creator;
    enum class Packing { none, deflate, jpeg };
    Packing photographs = Packing::deflate;   // of pictures that are passed as pixels; JPEG data stay as they are
    Packing otherPictures = Packing::deflate; // of pictures with few colours
    int jpegQuality = 80;
    int deflateLevel = 6;       // 1 to 9
    bool smoothPictures = true; // a hint that some viewers ignore
    bool packPages = true, packFonts = true;
};

constexpr int longestPaper = 50'800; // in tenths of a millimetre: the limit of PDF files, 200 inches

struct PrinterSettings {
    std::string printer; // empty: the default printer
    int copies = 1;
    bool landscape = false;
    int paperWidth = 2100, paperHeight = 2970; // tenths of a millimetre
    bool isPaperForPages = false;              // else the pages of drawings propose their own
    int resolution = 300;
    std::string outputFile; // write a PDF file instead of printing
    PdfOptions pdf = {};
};
HDC CreatePrinterDC(const PrinterSettings& settings);

Result<void> StartDoc(HDC dc, const std::string& title);
Result<void> StartPage(HDC dc);
Result<void> EndPage(HDC dc);
// An error if the file or the print service didn't accept everything. Completing a large file takes seconds: `goesOn`
// is asked again and again, and false cancels it.
Result<void> EndDoc(HDC dc, const std::function<bool()>& goesOn = {});
void AbortDoc(HDC dc);

// A picture in full resolution, turned or slanted as given by its corners. A JPEG file is inserted without decoding it.
struct PrintedPicture {
    Pixels pixels; // 32 bits, premultiplied; null: use the photograph or unpack()
    std::shared_ptr<const std::vector<uint8_t>> photograph; // a JPEG file that is shown as a whole
    SIZE size;                                              // of the photograph
    std::function<Pixels()> unpack;             // returns the pixels, which needn't be kept until the page is written
    RealPoint upperLeft, upperRight, lowerLeft; // in pixels of the printer
    bool isSharp = false;                       // enlarged pixels keep their edges, for patterns
};
bool PrintPicture(HDC dc, const PrintedPicture& picture); // false if the context isn't that of a printer

#pragma GCC visibility pop
