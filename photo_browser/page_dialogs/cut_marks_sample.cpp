/*
 * Draws the outline of a sheet with cut marks at its four corners. Show stores the kind of marks
 * and invalidates the window; OnPaint then draws everything anew from that field and the client
 * width.
 */
#include "photo_browser/page_dialogs/cut_marks_sample.h"

#include <algorithm>

#include "interface/lines_and_frames.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"

const MessageMap& CCutMarksSample::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<WM_PAINT>(&CCutMarksSample::OnPaint)};
    return map;
}

void CCutMarksSample::Show(PrintRequest::CutMarks newMarks) {
    marks = newMarks;
    InvalidateRect(*this);
}

void CCutMarksSample::OnPaint() {
    const CPaintDC dc(*this);
    const RECT whole = GetClientRect(*this);
    FillSolidRect(dc, whole, GetSysColor(COLOR_WINDOW));
    const int from = px(16), to = int(whole.right) - 1 - from, arm = px(7);
    const int inwards = marks == PrintRequest::CutMarks::crosses ? arm : 0;
    DrawRectOutline(dc, from, from, to + 1, to + 1, PS_SOLID, 1, GetSysColor(COLOR_BTNHILIGHT));
    const COLORREF ink = GetSysColor(COLOR_WINDOWTEXT);
    for (const int x : {from, to})
        for (const int y : {from, to}) {
            const int outX = x == from ? -1 : 1, outY = y == from ? -1 : 1;
            // Each arm points away from the sheet, and with crosses also into it. Unscaled, the
            // left arms run from 9 to 16 for corners and from 9 to 23 for crosses. On the left the
            // outer end is the smaller number, hence the sorting.
            const auto [left, right] = std::minmax({x - outX * inwards, x + outX * arm});
            const auto [upper, lower] = std::minmax({y - outY * inwards, y + outY * arm});
            DrawSolidLine(dc, left, y, right + 1, y, ink);
            DrawSolidLine(dc, x, upper, x, lower + 1, ink);
        }
}
