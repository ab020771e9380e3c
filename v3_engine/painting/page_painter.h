// Pages of old drawings on any device, and as pictures.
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
    bool onlyPrintable = true, onlyVisible = false; // layers
    std::optional<CV3Color> paper;                  // nothing: what is there shines through
    bool hasFrame = false;                          // the page's border with its shadow, and the drawing's own paper
    PageMarks marks;                                // outside of the page
    int resolution = 300;                           // on paper: dots per inch of what has to be mixed in pixels
    std::optional<RECT> clip;                       // document units; nothing is painted outside of it
    HRGN clipRegion = nullptr;                      // nor outside of this, in pixels
    std::function<bool()> onObject;                 // on the calling thread, once for each; false: stop. May be empty
    std::function<bool()> goesOn;                   // asked on all threads before each object; may be empty
};

// The page's border with its shadow. Something may be drawn on the paper before the border comes.
void drawPageFrame(HDC dc, const RECT& page, COLORREF paper, const std::function<void()>& onPaper = {});

// The layers of the master page and of the page take turns, the lowest first.
std::unique_ptr<PaintedScene> sceneOf(const V3PagePass& pass);

// False when it was stopped. The area is in pixels; nothing is painted outside of it.
bool paintPage(const V3PagePass& pass, HDC dc, const PagePlace& place, const RECT& area);

// The source is in document units; it comes to the middle of the target, as large as it fits. S_FALSE: it was stopped.
HRESULT drawPage(const V3PagePass& pass, const RECT& source, HDC dc, const RECT& target);
// The mask, which may be null, gets black where objects are, and white elsewhere.
HRESULT drawPage(const V3PagePass& pass, const RECT& source, HBITMAP picture, HBITMAP mask, const RECT& target);
// These are the caller's; "drawn" is in document units.
HRESULT drawPage(const V3PagePass& pass, const RECT& source, HMETAFILE* metafile, SIZE* drawn);
HRESULT drawPage(const V3PagePass& pass, const RECT& source, HENHMETAFILE* metafile);

// The small picture that a drawing's file holds: the first page as a BMP file, empty when nothing is on it.
std::vector<uint8_t> paintPreview(const CV3DocData& document);
