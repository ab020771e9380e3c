// Draws the contents of a view: the sheet with its grid, the page, and the marks above both.
#pragma once

#include <functional>

#include "drawing/painting/page_marks.h"
#include "v3_engine/painting/page_painter.h"

class V3ViewScene {
public:
    // Must be called on the document's thread. It copies everything except the pages. Without a page, no objects are
    // drawn.
    V3ViewScene(const CV3DocData& document, std::shared_ptr<CV3PageNode> page, const DrawDevice& device, uint32_t flags,
                const PagePlace& place);

    // These draw a part of the view, whose upper left corner is at 0, 0 of the device context. draw() can be called on
    // any thread while the document isn't being changed. It returns false if it was stopped.
    bool draw(HDC dc, const RECT& part, const std::function<bool()>& goesOn) const;
    void drawSheet(HDC dc, const RECT& part) const; // doesn't access the document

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
    const POINT origin; // origin of the grid
    const SIZE grid;
    const PageMarks marks;
};

// Must be called on the document's thread. Draws the dots of the grid, guide lines, the selection, and the marks of the
// editor, which its own view shows even without V3Draw::handles.
void drawViewMarks(HDC dc, const CV3Mapper& mapper, const CV3DocData& document, const CV3PageNode& page,
                   uint32_t flags);
