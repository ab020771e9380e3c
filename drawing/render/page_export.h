// Exports pages to files of other programs. If there is an owner window, each exporter asks the user for its options.
// An existing file is replaced only after the new one is complete.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "drawing/document/document_data.h"
#include "drawing/files/document_file.h"
#include "platform/base/result.h"

struct PageExport {
    IVnxDocument& document;
    CKWDoc& data;
    std::string path;
    ExportRequest request;
    RECT source;     // the exported area, on each page
    bool wholePages; // exports all pages if the format supports several

    DrawRequest drawing(int page, int pictureResolution = enoughForPaper) const {
        return {.page = page,
                .source = source,
                .device = {.pictureResolution = pictureResolution},
                .onlySelected = request.onlySelected,
                .onlyPrintable = true,
                .showProgress = !request.progress};
    }
};

constexpr int exportGivenUp = 61; // error code: the user has cancelled
inline Error gaveUp() { return {exportGivenUp, {}}; }
inline Error errorOf(HRESULT result) { return result == S_FALSE || result == E_ABORT ? gaveUp() : Error(); }

Result<void> exportWithFilters(const PageExport& wanted); // PostScript, Illustrator, TIFF
Result<void> exportMetafile(const PageExport& wanted);
Result<void> exportPicture(const PageExport& wanted);
