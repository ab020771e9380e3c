// The layout, scrolling and painting of edit fields.
#include <algorithm>

#include "look_tokens.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/edit_control.h"

namespace {
constexpr uintptr_t caretTimer = 0xCA2E;
// Milliseconds between two changes of the caret; a full blink takes two of them, 1060.
constexpr UINT caretPeriod = 530;
constexpr int besideText = 8, aboveText = 4;
} // namespace

// Multi-line fields use the left margin on both sides. In single-line fields a margin that was set
// comes first, then the narrow gap to a joined partner, then the default of the frame.
RECT Edit::textArea() const {
    RECT area = client();
    if (multiLine()) {
        int beside = leftMargin < 0 ? px(besideText - 2) : leftMargin;
        return {area.left + beside, area.top + px(aboveText), area.right - beside, area.bottom - px(aboveText)};
    }
    int edge = framed() ? px(besideText) : 0;
    area.left += leftMargin < 0 ? edge : leftMargin;
    area.right -= rightMargin >= 0 ? rightMargin : joined ? px(1) : edge;
    // Centres the only line: in a field 30 pixels high, a line of 16 starts at 7. A line higher
    // than the field starts at 0.
    int above = std::max(0, int(area.height() - lines.lineHeight()) / 2);
    return {area.left, area.top + above, std::max(area.left, area.right), area.top + above + lines.lineHeight()};
}

void Edit::layOut() {
    // A field that can scroll sideways doesn't wrap. Otherwise the width is at least 1, since 0
    // would turn wrapping off.
    bool wraps = multiLine() && !(style() & (ES_AUTOHSCROLL | WS_HSCROLL));
    lines.layOut(content.text, font(), multiLine(), wraps ? std::max(int(textArea().width()), 1) : 0,
                 passwordCharacter);
    updateScrollers();
    repaint();
}

void Edit::resized() {
    layOut();
    if (!content.hasSelection()) scrollToCaret();
}

void Edit::updateScrollers() {
    RECT area = textArea();
    int widest = 0;
    // Measuring each line takes time, so it is done only where the text can scroll sideways. The
    // added pixel leaves room for the caret behind the last letter.
    for (size_t i = 0; i < lines.all().size() && (!multiLine() || hasStyle(WS_HSCROLL)); ++i)
        widest = std::max(widest, lines.width(i) + px(1));
    down.setRange(int(lines.all().size()), int(area.height()) / std::max(lines.lineHeight(), 1));
    across.setRange(widest, int(area.width()));
}

void Edit::scrolled(bool vertically, bool sideways) {
    if (!vertically && !sideways) return;
    repaint();
    if (!multiLine()) return;
    if (vertically) notify(EN_VSCROLL);
    // The parent may have destroyed the window while it handled the first notification, hence the
    // question whether it is still alive.
    if (sideways && alive()) notify(EN_HSCROLL);
}

void Edit::scrollToCaret() {
    size_t line = lines.lineOf(content.caret);
    bool vertically = multiLine() && down.show(int(line));
    // When the caret moves to the left, some text before it is kept visible.
    int x = lines.x(content.caret), beside = across.pageSize() / 4;
    // With a page of 200 pixels at position 300, a caret at 280 asks for position 230, a quarter
    // page before it.
    bool sideways = x < across.position() ? across.scrollTo(x - beside) : across.show(x);
    scrolled(vertically, sideways);
}

// ---- places -----------------------------------------------------------------------------------------------------

int Edit::lineLeft(size_t line) const {
    RECT area = textArea();
    int spare = int(area.width()) - lines.width(line) - px(1);
    // Alignment matters only while the line and its caret fit into the area; a longer line starts
    // at the left and follows the scroller.
    if (spare > 0 && hasStyle(ES_RIGHT)) return area.left + spare;
    if (spare > 0 && hasStyle(ES_CENTER)) return area.left + spare / 2;
    return area.left - across.position();
}

int Edit::lineTop(size_t line) const { return textArea().top + (int(line) - down.position()) * lines.lineHeight(); }

POINT Edit::pointOf(size_t position) const {
    size_t line = lines.lineOf(position);
    return {lineLeft(line) + lines.x(position), lineTop(line)};
}

size_t Edit::positionAt(POINT point) const {
    int row = point.y - textArea().top;
    // Division rounds towards zero, so a point just above the area would count as the first
    // visible line. The -1 yields the line before it, and dragging upwards can reach text that is
    // scrolled out.
    int line = multiLine() ? down.position() + (row < 0 ? -1 : row / std::max(lines.lineHeight(), 1)) : 0;
    auto index = size_t(std::clamp(line, 0, int(lines.all().size()) - 1));
    return lines.positionAt(index, point.x - lineLeft(index));
}

// ---- the caret --------------------------------------------------------------------------------------------------

RECT Edit::caretRect() const {
    POINT point = pointOf(content.caret);
    return {point.x, point.y, point.x + px(1), point.y + lines.lineHeight()};
}

// Setting a timer with the same id again restarts its period, so the caret stays visible for a
// whole period after each call.
void Edit::restartCaret() {
    caretOn = focused();
    if (caretOn)
        SetTimer(window, caretTimer, caretPeriod);
    else
        KillTimer(window, caretTimer);
}

void Edit::timer(uintptr_t id) {
    if (id != caretTimer) return;
    caretOn = !caretOn;
    RECT rect = caretRect();
    repaint(&rect);
}

// ---- painting ---------------------------------------------------------------------------------------------------

LookState Edit::fieldState() const {
    LookState state = look();
    state.error = refused;
    return state;
}

void Edit::paintFrame(HDC dc, const RECT& area, HBRUSH ground) const {
    if (!framed()) {
        FillRect(dc, area, ground ? ground : themeBrush(enabled() ? Color::Field : Color::Face));
        return;
    }
    RECT frame = area;
    // Widening the frame moves its right end out of this window, where it isn't visible.
    if (joined) frame.right += px(besideText); // the partner draws the right end of the frame
    FillRect(dc, area, themeBrush(Color::Face));
    Style::field(dc, frame, fieldState());
    // The parent's brush leaves 2 pixels at the edges for the frame, except at the right of a
    // joined field, where there is no edge.
    if (ground) FillRect(dc, {area.left + 2, area.top + 2, area.right - (joined ? 0 : 2), area.bottom - 2}, ground);
}

void Edit::paintLine(HDC dc, size_t index, COLORREF color) const {
    const EditLines::Line& line = lines.all()[index];
    int left = lineLeft(index), top = lineTop(index);
    SetTextColor(dc, color);
    TextOut(dc, left, top, lines.shown(line.start, line.end));
    size_t from = std::max(content.start(), line.start), to = std::min(content.end(), line.end);
    if (from >= to || !(focused() || hasStyle(ES_NOHIDESEL))) return;
    // The selected part is drawn by drawing the whole line again with other colours and a clip, so that no letter
    // moves.
    for (const auto& [begin, end] : lines.spans(index, from, to)) {
        RECT chosen{left + begin, top, left + end, top + lines.lineHeight()};
        // Saved for each span, since clips only get narrower and the next span would otherwise be
        // cut by this one.
        int state = SaveDC(dc);
        IntersectClipRect(dc, chosen.left, chosen.top, chosen.right, chosen.bottom);
        FillSolidRect(dc, chosen, themeColor(focused() ? Color::Highlight : Color::SelectionQuiet));
        SetTextColor(dc, themeColor(focused() ? Color::HighlightText : Color::WindowText));
        TextOut(dc, left, top, lines.shown(line.start, line.end));
        RestoreDC(dc, state);
    }
}

void Edit::paintUnfinished(HDC dc, COLORREF color) const {
    const RECT text = textArea();
    RECT place = caretRect();
    const int width = textSize(font(), unfinished).cx;
    // Starts at the caret but moves to the left if it would pass the right edge: with the caret at
    // 180, a width of 50 and the edge at 200, it starts at 150. Text wider than the area begins at
    // its left edge.
    place.left = std::max(text.left, std::min(place.left, text.right - width));
    place.right = place.left + width;
    FillSolidRect(dc, place, themeColor(Color::Field));
    SetTextColor(dc, color);
    TextOut(dc, place.left, place.top, unfinished);
    FillSolidRect(dc, {place.left, place.bottom - px(1), place.right, place.bottom}, color);
}

void Edit::paint(HDC dc, const RECT& area) {
    // The colours are set before the parent is asked, so that it can replace them while it handles
    // the message; the text colour is read back afterwards.
    SetTextColor(dc, Style::fieldText(fieldState()));
    SetBkColor(dc, themeColor(Color::Field));
    // Like the edit fields of Windows, a disabled or read-only field asks for the colours of
    // static text.
    UINT colorMessage = enabled() && !hasStyle(ES_READONLY) ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC;
    auto ground = HBRUSH(SendMessage(parent(), colorMessage, WPARAM(dc), LPARAM(window)));
    COLORREF color = GetTextColor(dc);
    paintFrame(dc, area, ground);
    RECT shown = textArea();
    // The last line may be visible in part; it is cut off at the edge of the window.
    if (multiLine()) shown.bottom = area.bottom;
    int state = SaveDC(dc);
    IntersectClipRect(dc, shown.left, shown.top, shown.right, shown.bottom);
    // Keeps TextOut from filling a box behind the letters, which would cover the ground and the
    // selection.
    SetBkMode(dc, TRANSPARENT);
    for (size_t i = size_t(down.position()); i < lines.all().size() && lineTop(i) < shown.bottom; ++i)
        paintLine(dc, i, color);
    if (caretOn && focused()) FillSolidRect(dc, caretRect(), color);
    // Drawn last, since it covers the text and the caret at its place. Password fields leave it
    // out, as it would be readable.
    if (!unfinished.empty() && !readOnly() && !passwordCharacter) paintUnfinished(dc, color);
    RestoreDC(dc, state);
}
