// Prints the pages of a document, each on a sheet, spread over several or as plates.
#pragma once

#include "common/drawing/printing.h"
#include "drawing/document/document_data.h"

HRESULT printPages(CKWDoc& document, HDC printer, const PrintRequest& request);
// Of the request only pages and selection count. The pages have the paper's colour, which paper brings itself.
HRESULT writePdf(CKWDoc& document, const std::string& path, const PdfSettings& settings, PrintRequest which);

DrawDevice withTextsOf(CKWDoc& document, DrawDevice device); // letters or curves, as its views say
