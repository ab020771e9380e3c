// Paints pages of old drawings on any device, and as pictures and metafiles.
#pragma once

#include <memory>
#include <optional>

#include "drawing/painting/page_marks.h"
#include "drawing/painting/scene_painter.h"
#include "v3_engine/document/document_data.h"

struct V3PagePass {
    const CV3DocData& document;
    const CV3PageNode& page;
    DrawDevice device;
    bool withMaster = true;
    bool onlySelected = false;
    bool onlyPrintable = true, onlyVisible = false; // settings of the layers
    std::optional<CV3Color> paper;                  // nullopt: the background isn't painted
    bool hasFrame = false;                          // paints the paper of the drawing, with a border and a shadow
    PageMarks marks;                                // around the page
    int resolution = 300;           // for printing: dots per inch of parts that must be painted as pixels
    std::optional<RECT> clip;       // document units; nothing is painted outside of it
    HRGN clipRegion = nullptr;      // in pixels; nothing is painted outside of it
    std::function<bool()> onObject; // called on the calling thread for each object; false: stop. May be empty
    std::function<bool()> goesOn;   // called on all threads before each object; false: stop. May be empty
};

// Paints the paper of the page, with a border and a shadow. `onPaper` can draw on the paper before the border is drawn.
void drawPageFrame(HDC dc, const RECT& page, COLORREF paper, const std::function<void()>& onPaper = {});

// The objects of the page in the order in which they are painted: for each layer, first those of the master page, then
// those of the page.
std::unique_ptr<PaintedScene> sceneOf(const V3PagePass& pass);

// Returns false if it was stopped. `area` is in pixels; nothing is painted outside of it.
bool paintPage(const V3PagePass& pass, HDC dc, const PagePlace& place, const RECT& area);

// Paints the part `source` (document units) as large as possible in the middle of the target. S_FALSE: it was stopped.
HRESULT drawPage(const V3PagePass& pass, const RECT& source, HDC dc, const RECT& target);
// `mask`, which may be null, becomes black where objects are, and white elsewhere.
HRESULT drawPage(const V3PagePass& pass, const RECT& source, HBITMAP picture, HBITMAP mask, const RECT& target);
// The caller owns the metafiles. `drawn` is in document units.
HRESULT drawPage(const V3PagePass& pass, const RECT& source, HMETAFILE* metafile, SIZE* drawn);
HRESULT drawPage(const V3PagePass& pass, const RECT& source, HENHMETAFILE* metafile);

// The preview for a drawing's file: the first page as a BMP file; empty if the page has no objects.
std::vector<uint8_t> paintPreview(const CV3DocData& document);
