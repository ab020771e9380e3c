// Applies settings of a document to the display flags of all its views.
#pragma once

#include "drawing/document/document_settings.h"

class IVnxDocumentViews;

// Each function sets or clears its group of flags.
void ApplyGridViewBits(const tagVNXGRIDSETTINGS& grid, IVnxDocumentViews& views);
void ApplyGuidelineViewBits(const tagVNXDOCSETTINGS& settings, IVnxDocumentViews& views);
// Geometry, master page and page marks.
void ApplyLayerViewBits(const tagVNXDOCSETTINGS& settings, IVnxDocumentViews& views);

uint32_t displayElementBits(uint32_t marks); // converts PageMark flags into display flags
uint32_t shownPageMarks(uint32_t state);     // the inverse
