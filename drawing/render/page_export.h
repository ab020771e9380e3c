// Pages on their way into files of other programs. Each way asks the user how he wants the file, if there is an owner
// to ask him in, and leaves an old file as it was until all of the new one is there.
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
    RECT source;     // of each page
    bool wholePages; // and all of them, where the format holds several

    DrawRequest drawing(int page, int pictureResolution = enoughForPaper) const {
        return {.page = page,
                .source = source,
                .device = {.pictureResolution = pictureResolution},
                .onlySelected = request.onlySelected,
                .showProgress = !request.progress};
    }
};

constexpr int exportGivenUp = 61; // code of the error when the user didn't want to go on
inline Error gaveUp() { return {exportGivenUp, {}}; }
inline Error errorOf(HRESULT result) { return result == S_FALSE || result == E_ABORT ? gaveUp() : Error(); }

Result<void> exportWithFilters(const PageExport& wanted); // PostScript, Illustrator, TIFF
Result<void> exportMetafile(const PageExport& wanted);
Result<void> exportPicture(const PageExport& wanted);
