// The frames of selected and unselected cells. They are drawn once and then copied.
#pragma once

#include "photo_browser/browser/kpx_prv_list_ctrl.h"
#include "platform/classes/device_contexts.h"

// One bitmap holds both frames, the unselected one from x = 0 and the selected one from x = width,
// so draw() chooses between them by the source offset alone.
struct CKpxPrvListCtrl::Frames {
    Frames(HDC like, const CellLayout& layout)
        : width(layout.metrics.width)
        , height(layout.metrics.height)
        , dc(like, {2 * width, height}) {
        layout.DrawFrame(dc, {width, 0, 2 * width, height}, true);
        // The clip has to come after the selected frame is drawn, since it covers only the left
        // half. It keeps the unselected frame from reaching into the right one.
        const SavedState saved(dc);
        IntersectClipRect(dc, 0, 0, width, height);
        layout.DrawFrame(dc, {0, 0, width, height}, false);
    }
    void draw(HDC target, const RECT& cell, bool selected) const {
        BitBlt(target, cell.left, cell.top, width, height, dc, selected ? width : 0, 0, SRCCOPY);
    }

private:
    // Must stay declared before dc: members are initialised in this order, and the size of dc is
    // computed from these two.
    const int width, height;
    const CMemoryDC dc;
};
