// Printers. Pages are recorded as drawing calls, become PDF and go to the print service; or into a file.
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
std::vector<PrinterInfo> ListPrinters(); // none is a normal case

// How a PDF file is made.
struct PdfOptions {
    std::string author, subject, keywords, creator;
    enum class Packing { none, deflate, jpeg };
    Packing photographs = Packing::deflate;   // those that come as pixels; packed ones stay as they are
    Packing otherPictures = Packing::deflate; // with few colours
    int jpegQuality = 80;
    int deflateLevel = 6;       // 1 to 9
    bool smoothPictures = true; // in readers that can do it
    bool packPages = true, packFonts = true;
};

constexpr int longestPaper = 50'800; // tenths of a millimetre: PDF files know no page beyond 200 inches

struct PrinterSettings {
    std::string printer; // empty: the default one
    int copies = 1;
    bool landscape = false;
    int paperWidth = 2100, paperHeight = 2970; // tenths of a millimetre
    bool isPaperForPages = false;              // else the pages of drawings propose their own
    int resolution = 300;
    std::string outputFile; // a PDF file in place of a printer
    PdfOptions pdf = {};
};
HDC CreatePrinterDC(const PrinterSettings& settings);

Result<void> StartDoc(HDC dc, const std::string& title);
Result<void> StartPage(HDC dc);
Result<void> EndPage(HDC dc);
Result<void> EndDoc(HDC dc); // an error when the file or the print service didn't take everything
void AbortDoc(HDC dc);

// A picture with all its pixels, turned and leaning as its corners say; a photograph's file goes onto the page
// unpacked.
struct PrintedPicture {
    Pixels pixels; // 32 bits, colours multiplied by the fourth byte; null: the photograph
    std::shared_ptr<const std::vector<uint8_t>> photograph; // a JPEG file
    SIZE size;                                              // of the photograph
    std::function<Pixels()> unpack; // the photograph as pixels, for pages that have to be worked out in them
    RealPoint upperLeft, upperRight, lowerLeft; // in pixels of the printer
};
bool PrintPicture(HDC dc, const PrintedPicture& picture); // false: this is no printer

#pragma GCC visibility pop
