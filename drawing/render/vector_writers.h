// Pages as text for printers, plotters and drawing programs.
#pragma once

#include <string>

#include "drawing/render/page_painter.h"

struct VectorPage {
    PagePass pass;
    RECT source; // what of the document is written
};

// Encapsulated PostScript. Curves of clips stay curves, everything else is flattened finely.
std::string toPostScript(VectorPage page);
std::string toPlotter(VectorPage page);  // HPGL: outlines
std::string toExchange(VectorPage page); // DXF: outlines
