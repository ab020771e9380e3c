// Prints the pages of old drawings, each on a sheet, as plates, or as posters over several sheets.
#pragma once

#include <functional>

#include "common/drawing/printing.h"
#include "v3_engine/document/document_data.h"

struct V3PrintJob {
    // Pages count from 0, the master page. The scale counts in whole percent. Pages on which nothing would be printed
    // are left out when they are to be fitted or centred.
    PrintRequest request;
    bool hasFrame = false;                     // the page's border, and its shadow
    uint32_t marks = 0;                        // PageMark; posters have those for cutting instead
    bool isPartOfAnother = false;              // the caller starts and ends the printer's job
    std::function<bool(double done)> progress; // from 0 to 1, after each object; false: stop. May be empty
};

// E_ABORT: it was stopped. Nothing comes out of a job that failed.
HRESULT printPages(const CV3DocData& document, HDC printer, const V3PrintJob& job);
int64_t countSheets(const CV3DocData& document, HDC printer, const V3PrintJob& job);
SheetGrid posterSheets(const CV3DocData& document, HDC printer);
