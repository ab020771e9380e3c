/*
 * Shows a text of one or more lines in a child window that is just large enough for it. SetText
 * and SetEdge both lead to place, which measures the lines and moves the window along the parent's
 * upper or lower edge; OnPaint then draws the same lines. Measuring and painting must use the same
 * font and margins, or text would be cut off.
 */
#include "photo_browser/slides/slide_caption.h"

#include <algorithm>

#include "interface/lines_and_frames.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"

namespace {
int widthOf(HDC dc, const std::string& text) {
    SIZE size;
    GetTextExtentPoint(dc, text, &size);
    return size.cx;
}

int lineHeight(HDC dc) {
    TEXTMETRIC metrics;
    GetTextMetrics(dc, &metrics);
    return metrics.tmHeight + metrics.tmExternalLeading;
}

// Keeps empty lines, also a last one: "a\r\nb\n" gives "a", "b" and "". An empty text gives no
// lines at all.
std::vector<std::string> splitLines(const std::string& text) {
    std::vector<std::string> lines;
    for (size_t start = 0; !text.empty() && start <= text.size();) {
        const size_t end = std::min(text.find('\n', start), text.size());
        lines.push_back(text.substr(start, end - start));
        if (lines.back().ends_with('\r')) lines.back().pop_back();
        // Skips the line break. After the last line this is size + 1, which ends the loop.
        start = end + 1;
    }
    return lines;
}
} // namespace

const MessageMap& CSlideCaption::GetMessageMap() const {
    using Caption = CSlideCaption;
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&Caption::OnPaint),
        on<WM_NCHITTEST>(&Caption::OnNcHitTest),
    };
    return map;
}

// Doesn't measure or move anything, so a new look affects size and place only with the next
// SetText or SetEdge.
void CSlideCaption::SetLook(const SlideCaptionParams& params) {
    look = params;
    font = CreateFontIndirect(look.font);
}

void CSlideCaption::SetText(const std::string& text) {
    // The picture doesn't contain the data for the text.
    const bool isBlank = text.find_first_not_of(" \t\r\n") == std::string::npos;
    // Text of white space only leaves no lines, and place then shrinks the window to nothing.
    lines = isBlank ? std::vector<std::string>{} : splitLines(text);
    SetWindowText(*this, text);
    place();
}

void CSlideCaption::SetEdge(int newPosition) {
    position = newPosition;
    place();
}

void CSlideCaption::place() {
    int width = 0, height = 0;
    if (!lines.empty()) {
        const CClientDC dc(*this);
        const Selected selected(dc, font ? HFONT(font) : GetInterfaceFont());
        for (const std::string& line : lines)
            width = std::max(width, widthOf(dc, line));
        // Room for the margins of px(5) that OnPaint leaves beside the text, and a little more. In
        // the height, px(7) covers the px(3) above the first line and the space below the last.
        width += px(13);
        height = int(lines.size()) * lineHeight(dc) + px(7);
    }
    // Depends on the parent's present width, so the caption must be placed again after the parent
    // was resized.
    const int room = GetClientRect(GetParent(*this)).right;
    const int left = look.place == SlideSide::Left    ? 0
                     : look.place == SlideSide::Right ? room - width
                                                      : (room - width) / 2;
    // At the upper edge the position is the top of the window, otherwise its bottom: position 500
    // and height 40 give a top of 460.
    MoveWindow(*this, left, edge == Edge::Upper ? position : position - height, width, height, true);
    InvalidateRect(*this);
}

void CSlideCaption::OnPaint() {
    const CPaintDC dc(*this);
    const RECT area = GetClientRect(*this);
    FillSolidRect(dc, area, look.ground);
    const Selected selected(dc, font ? HFONT(font) : GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.color);
    int y = px(3);
    for (const std::string& line : lines) {
        // Each line is aligned by itself within the window, independently of the side on which the
        // window stands. With a width of 300 and a line of 200, 100 are free, and a centred line
        // starts at 50.
        const int free = area.right - widthOf(dc, line);
        const int x = look.alignment == SlideSide::Left    ? px(5)
                      : look.alignment == SlideSide::Right ? free - px(5)
                                                           : free / 2;
        TextOut(dc, x, y, line);
        y += lineHeight(dc);
    }
    // Drawn last, so that neither the ground nor the text covers the frame.
    DrawRectOutline(dc, 0, 0, area.right, area.bottom, PS_SOLID, 1, RGB(0, 0, 0));
}
