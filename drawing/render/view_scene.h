// The contents of a view: paper, grid, guidelines and marks according to its settings, and the page.
#pragma once

#include <functional>

#include "drawing/document/document_data.h"
#include "drawing/painting/page_marks.h"
#include "drawing/render/page_painter.h"

struct ViewScene {
    // To be called on the document's thread. Copies everything except for the pages.
    ViewScene(CKWDoc& document, int page, const DrawDevice& device, uint32_t shown, const PagePlace& place);

    // May be called on any thread while the document may be read. Draws that part of the view at 0, 0. Returns false if
    // it was cancelled.
    bool draw(HDC dc, const RECT& part, const std::function<bool()>& goesOn) const;
    void drawPaper(HDC dc, const RECT& part) const; // doesn't access the document

private:
    void drawGrid(HDC dc, const RECT& part) const;
    void drawMarks(HDC dc, const RECT& part) const;
    void drawGuidelines(HDC dc, const RECT& part) const;
    RECT onView(const RECT& area, const RECT& part) const;

    CKWDoc& document;
    const int page;
    const DrawDevice device;
    const uint32_t shown; // DrawStateBit
    const PagePlace place;
    const uint32_t paper;
    const RECT pageRect;
    const tagVNXGRIDSETTINGS grid;
    const POINT origin;
    const PageMarks marks;
};
