// Paints the objects of a page: those of the master page first, then its own, from the lowest layer up.
#pragma once

#include "drawing/document/document_data.h"
#include "drawing/painting/scene_painter.h"

struct PagePass {
    CKWDoc& document;
    int page;
    DrawDevice state;
    bool withMaster = true;
    bool onlySelected = false;
    bool onlyPrintable = false;
    const CColor* replacement = nullptr; // everything in this colour
    int resolution = 300;                // on paper: dots per inch of what has to be mixed in pixels
    std::function<bool()> onObject;      // on the calling thread, once for each; false: stop. May be empty
    std::function<bool()> goesOn;        // asked on all threads before each object; may be empty
};

// Photographs wait on the disk. Where it has lost any, a window shows crosses, but nothing may be made of the drawing.
bool hasAllPictures(const CKWDoc& document);

// What the objects of a pass cover together, in document units; nothing when there are none.
std::optional<RECT> paintedBounds(const PagePass& pass);

// False when it was stopped. The area is in pixels; nothing is painted outside of it.
bool paintPage(const PagePass& pass, HDC dc, const PagePlace& place, const RECT& area);
