// What views show besides the objects: it follows from the document's settings and is switched in all views at once.
#pragma once

#include "drawing/document/document_settings.h"

enum DrawStateBit : uint32_t {
    showGeometry = 0x10,
    showDisplayElement0 = 0x20, // the next three follow
    showDots = 0x200,
    showLines = 0x400,
    showGuidelines = 0x800,
    showMasterGuidelines = 0x1000,
    showDisplayElement4 = 0x2000,
    showMasterPage = 0x10000,
    showToolMarks = 0x20000, // of each view alone
};

// Sets those bits of a group that belong to the settings, and clears its others.
void ApplyGridViewBits(const tagVNXGRIDSETTINGS& grid, IVnxDocumentViews& views);
void ApplyGuidelineViewBits(const tagVNXDOCSETTINGS& settings, IVnxDocumentViews& views);
void ApplyLayerViewBits(const tagVNXDOCSETTINGS& settings, IVnxDocumentViews& views); // pages, their display

uint32_t displayElementBits(uint32_t elements);
