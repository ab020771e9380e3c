// Prints pages of old drawings, each on one sheet, as plates, or as a poster on several sheets.
#pragma once

#include <functional>

#include "common/drawing/printing.h"
#include "v3_engine/document/document_data.h"

struct V3PrintJob {
    // Page 0 is the master page. The scale is truncated to whole percent. If pages are to be fitted or centred, those
    // without printable objects are left out.
    PrintRequest request;
    bool hasFrame = false;        // the border of the page, with a shadow
    uint32_t marks = 0;           // PageMark; ignored for posters, which have cut marks instead
    bool isPartOfAnother = false; // the caller starts and ends the print job
    // Called after each object with the completed part, from 0 to 1; false: stop. May be empty.
    std::function<bool(double done)> progress;
};

// E_ABORT: it was stopped. After an error the print job is cancelled.
HRESULT printPages(const CV3DocData& document, HDC printer, const V3PrintJob& job);
int64_t countSheets(const CV3DocData& document, HDC printer, const V3PrintJob& job);
SheetGrid posterSheets(const CV3DocData& document, HDC printer);
