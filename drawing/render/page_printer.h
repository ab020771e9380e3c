// Prints the pages of a document: one page on each sheet, spread over several sheets, or as separations.
#pragma once

#include "common/drawing/printing.h"
#include "drawing/document/document_data.h"

HRESULT printPages(CKWDoc& document, HDC printer, const PrintRequest& request);
// Uses only the pages and the selection of the request. Unlike on paper, the pages are filled with the paper colour.
HRESULT writePdf(CKWDoc& document, const std::string& path, const PdfSettings& settings, PrintRequest which);

// Selects letters or curves, as set for the document's views.
DrawDevice withTextsOf(CKWDoc& document, DrawDevice device);
