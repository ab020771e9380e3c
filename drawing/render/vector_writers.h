// Exports pages as outlines for plotters and drawing programs.
#pragma once

#include <string>

#include "drawing/render/page_painter.h"

struct VectorPage {
    PagePass pass;
    RECT source; // the exported area
};

std::string toPlotter(VectorPage page);  // HPGL: outlines
std::string toExchange(VectorPage page); // DXF: outlines
