// Paints the objects of a page from the lowest layer to the highest: in each layer first those of the master page, then
// those of the page.
#pragma once

#include "drawing/document/document_data.h"
#include "drawing/painting/scene_painter.h"

struct PagePass {
    CKWDoc& document;
    int page;
    DrawDevice state;
    bool onlySelected = false;           // without the master page
    bool onlyPrintable = false;          // as on paper: leaves out layers that aren't to be printed
    const CColor* replacement = nullptr; // draws everything in this colour
    int resolution = 300;                // dots per inch for transparent parts on paper
    std::function<bool()> onObject;      // called after each object on the calling thread; false cancels; may be empty
    std::function<bool()> goesOn;        // called on all threads before each object; false cancels; may be empty
};

// Whether the temporary files of all photographs exist. If some are lost, windows show crosses instead, but printing
// and exporting must fail.
bool hasAllPictures(const CKWDoc& document);

// The bounds of all objects that the pass paints, in document units. Empty if there are none.
std::optional<RECT> paintedBounds(const PagePass& pass);
// Whether a single object reaches all edges of the page, as a photograph does that is to have no white edges.
bool isPageCovered(const PagePass& pass);

// Returns false if it was cancelled. The area is in pixels; everything outside of it is clipped.
bool paintPage(const PagePass& pass, HDC dc, const PagePlace& place, const RECT& area);
