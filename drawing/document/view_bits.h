// Switches in all views what follows from the settings of their document.
#pragma once

#include "drawing/document/document_settings.h"

class IVnxDocumentViews;

// Sets those bits of a group that belong to the settings, and clears its others.
void ApplyGridViewBits(const tagVNXGRIDSETTINGS& grid, IVnxDocumentViews& views);
void ApplyGuidelineViewBits(const tagVNXDOCSETTINGS& settings, IVnxDocumentViews& views);
void ApplyLayerViewBits(const tagVNXDOCSETTINGS& settings, IVnxDocumentViews& views); // pages, their display

uint32_t displayElementBits(uint32_t marks); // PageMark
uint32_t shownPageMarks(uint32_t state);     // and back
