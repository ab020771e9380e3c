// Printers. Pages are recorded as drawing calls, become PDF and go to the print service; or into a file.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

struct PrinterInfo {
    std::string name, status, kind, place;
    bool isDefault = false;
};
std::vector<PrinterInfo> ListPrinters(); // none is a normal case

struct PrinterSettings {
    std::string printer; // empty: the default one
    int copies = 1;
    bool landscape = false;
    int paperWidth = 2100, paperHeight = 2970; // tenths of a millimetre
    int resolution = 300;
    std::string outputFile; // a PDF file in place of a printer
};
HDC CreatePrinterDC(const PrinterSettings& settings);

Result<void> StartDoc(HDC dc, const std::string& title);
Result<void> StartPage(HDC dc);
Result<void> EndPage(HDC dc);
Result<void> EndDoc(HDC dc); // an error when the file or the print service didn't take everything
void AbortDoc(HDC dc);

#pragma GCC visibility pop
