// What a view shows: the paper, grid and guidelines as the view wants them, and the page.
#pragma once

#include <functional>

#include "drawing/document/document_data.h"
#include "drawing/painting/page_marks.h"
#include "drawing/render/page_painter.h"

struct ViewScene {
    // On the document's thread; everything but the pages is copied.
    ViewScene(CKWDoc& document, int page, const DrawDevice& device, uint32_t shown, const PagePlace& place);

    // On any thread while the document may be read. Draws that part of the view with its corner at 0, 0. False:
    // stopped.
    bool draw(HDC dc, const RECT& part, const std::function<bool()>& goesOn) const;
    void drawPaper(HDC dc, const RECT& part) const; // reads nothing of the document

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
    const bool withMaster;
    const PageMarks marks;
};
