// What a view shows: the sheet with its grid, the page, and the marks that lie over both.
#pragma once

#include <functional>

#include "drawing/painting/page_marks.h"
#include "v3_engine/painting/page_painter.h"

class V3ViewScene {
public:
    // On the document's thread; everything but the pages is copied. Without a page there are no objects.
    V3ViewScene(const CV3DocData& document, std::shared_ptr<CV3PageNode> page, const DrawDevice& device, uint32_t flags,
                const PagePlace& place);

    // All draw a part of the view, with its corner at 0, 0.
    // On any thread while the document may be read. False: stopped.
    bool draw(HDC dc, const RECT& part, const std::function<bool()>& goesOn) const;
    void drawSheet(HDC dc, const RECT& part) const; // reads nothing of the document

private:
    RECT placed(const RECT& area, const RECT& part) const;
    void drawGridLines(HDC dc, const RECT& part) const;

    const CV3DocData& document;
    const std::shared_ptr<CV3PageNode> page;
    const DrawDevice device;
    const uint32_t flags; // V3Draw::Flag
    const PagePlace place;
    const CV3Measure measure;
    const COLORREF paper;
    const POINT origin; // of the grid
    const SIZE grid;
    const PageMarks marks;
};

// In the view's own pixels, on the document's thread: the grid's dots, guides, the selection, and
// what is edited by hand, which its own view always shows.
void drawViewMarks(HDC dc, const CV3Mapper& mapper, const CV3DocData& document, const CV3PageNode& page,
                   uint32_t flags);
