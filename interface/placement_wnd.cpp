/*
 * Draws a sheet of paper and lets the mouse move or resize a picture on it. The placement is kept
 * in window pixels; GetPlacement() turns it into paper units. page() works out the sheet anew from
 * the window and paper sizes, allowed() takes the caption's room off its printable part, and
 * dragged() limits a rectangle to the rest, for the mouse as well as for fit(). SetPaper() and
 * SetOptions() only store their values, so SetImage() has to follow them: it chooses a missing
 * place, limits it and repaints.
 */
#include "interface/placement_wnd.h"

#include <algorithm>

#include "imaging/effects/painting.h"
#include "imaging/effects/picture_tools.h"
#include "platform/classes/device_contexts.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/style.h"

namespace {
constexpr COLORREF sheetColor = RGB(255, 255, 255); // the paper is white in every skin
constexpr int aroundSheet = 5, gripSide = 9, frameGap = 2;
constexpr int captionWidth = 50, captionHeight = 10, captionRoom = 12, captionGap = 3;

RECT around(POINT middle) {
    const int half = px(gripSide) / 2;
    return {middle.x - half, middle.y - half, middle.x - half + px(gripSide), middle.y - half + px(gripSide)};
}
} // namespace

void CPlacementWnd::RegisterPlacementClass() { // does nothing if the class exists already
    RegisterClass({CS_GLOBALCLASS | CS_HREDRAW | CS_VREDRAW, CWnd::Procedure, LoadCursor(StockCursor::Arrow), nullptr,
                   ClassName});
}

const MessageMap& CPlacementWnd::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&CPlacementWnd::OnPaint),
        on<WM_LBUTTONDOWN>(&CPlacementWnd::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CPlacementWnd::OnLButtonDown),
        on<WM_MOUSEMOVE>(&CPlacementWnd::OnMouseMove),
        on<WM_LBUTTONUP>(&CPlacementWnd::OnLButtonUp),
        on<WM_CAPTURECHANGED>(&CPlacementWnd::OnCaptureChanged),
        on<WM_SETCURSOR>(&CPlacementWnd::OnSetCursor),
    };
    return map;
}

// ---- what is placed, and how ----------------------------------------------------------------------------------------

// Internally, both axes use the unit of the horizontal one.
void CPlacementWnd::SetPaper(const PaperSize& next) {
    paper = next;
    // The product is formed in 64 bits, as it may exceed a LONG. With resolutions of 100 and 200,
    // a bottom of 4000 becomes 2000.
    const auto sameUnit = [&](LONG& y) { y = LONG(int64_t(y) * paper.resolutionX / std::max(paper.resolutionY, 1)); };
    for (RECT* rect : {&paper.paper, &paper.printable}) {
        sameUnit(rect->top);
        sameUnit(rect->bottom);
    }
}

void CPlacementWnd::SetOptions(const PlacementOptions& next) { options = next; }

void CPlacementWnd::SetImage(HIMAGE next) {
    image = next;
    // OnPaint() compares the zoomed copy by size, not by picture, so without this a new picture of
    // the same size could appear as the old one.
    shown = {};
    propose();
    // The first step limits the right and bottom edges, the second the left and top ones.
    fit({BottomRight, TopLeft});
}

void CPlacementWnd::SetKeepProportions(bool on) {
    options.keepProportions = on;
    fit({BottomRight});
}

void CPlacementWnd::SetCaption(bool on) {
    options.captionOn = on;
    // Moving comes first, so that the picture gives way to the caption without shrinking if it
    // can. If it is too high for that, moving leaves the excess at the top, where TopRight cuts it
    // off.
    fit({Inside, BottomRight, TopRight});
}

void CPlacementWnd::SetCaptionBelow(bool on) {
    options.captionBelow = on;
    fit({Inside, BottomRight, TopRight});
}

void CPlacementWnd::SetCaptionAlign(int align) {
    options.captionAlign = align;
    InvalidateRect(*this, nullptr, false);
}

void CPlacementWnd::ResetPlacement() {
    options.placement = {};
    propose();
    fit({BottomRight, TopLeft});
    UpdateWindow(*this);
}

// ---- places ---------------------------------------------------------------------------------------------------------

CPlacementWnd::Page CPlacementWnd::page() const {
    const RECT client = GetClientRect(*this);
    const int paperWidth = std::max<int>(paper.paper.width(), 1), paperHeight = std::max<int>(paper.paper.height(), 1);
    int width = std::max<int>(client.right - 2 * px(aroundSheet), 1);
    int height = std::max<int>(client.bottom - 2 * px(aroundSheet), 1);
    // Reduces the free space to the paper's shape. A window of 210 x 210 pixels leaves 200 x 200,
    // so a paper of 2000 x 2000 units has 10 units per pixel.
    KBLNewSizeCalculateProp(paperWidth, paperHeight, &width, &height);
    const int left = (client.right - width) / 2, top = (client.bottom - height) / 2;
    Page page{.sheet = {left, top, left + width, top + height},
              .unitsX = double(paperWidth) / std::max(width, 1),
              .unitsY = double(paperHeight) / std::max(height, 1)};
    const RECT& area = paper.printable;
    page.printable = moved({int(area.left / page.unitsX), int(area.top / page.unitsY), int(area.right / page.unitsX),
                            int(area.bottom / page.unitsY)},
                           left, top);
    return page;
}

RECT CPlacementWnd::allowed() const {
    RECT area = page().printable;
    if (options.captionOn)
        (options.captionBelow ? area.bottom : area.top) += px(captionRoom) * (options.captionBelow ? -1 : 1);
    return area;
}

RECT CPlacementWnd::GetPlacement() const {
    const Page on = page();
    const RECT& place = options.placement;
    // Undoes the conversion by SetPaper(), which brought the vertical axis to the horizontal unit.
    const double ownUnit = double(paper.resolutionY) / std::max(paper.resolutionX, 1);
    const auto across = [&](LONG x) { return LONG((x - on.sheet.left) * on.unitsX); };
    const auto down = [&](LONG y) { return LONG((y - on.sheet.top) * on.unitsY * ownUnit); };
    return {across(place.left), down(place.top), across(place.right), down(place.bottom)};
}

void CPlacementWnd::propose() {
    if (!image || !options.placement.empty()) return;
    const RECT area = page().printable;
    int width = area.width() * 2 / 3, height = area.height() * 2 / 3;
    if (options.keepProportions) KBLNewSizeCalculateProp(KBLWidth(image), KBLHeight(image), &width, &height);
    const int left = area.left + (area.width() - width) / 2, top = area.top + (area.height() - height) / 2;
    options.placement = {left, top, left + width, top + height};
}

void CPlacementWnd::fit(std::initializer_list<Grip> steps) {
    // An empty placement has to stay empty for propose(); dragging a corner would make it at least
    // one pixel wide and high.
    if (!options.placement.empty())
        for (const Grip grip : steps)
            options.placement = dragged(options.placement, grip, 0, 0);
    InvalidateRect(*this, nullptr, false);
}

// Computes the new rectangle without storing it. The distance counts from the given rectangle, so
// a drag passes its start and the whole way since then.
RECT CPlacementWnd::dragged(RECT rect, Grip grip, int dx, int dy) const {
    const RECT area = allowed();
    if (grip == Inside) {
        rect = moved(rect, dx, dy);
        // The right and bottom limits are applied last and win if the picture is larger than the
        // area. With an area from 25 to 185, {60, 60, 120, 100} moved by (-100, 220) lies at {-40,
        // 280, 20, 320} and is pushed back to {25, 145, 85, 185}.
        rect = moved(rect, std::max(area.left - rect.left, 0), 0);
        rect = moved(rect, std::min(area.right - rect.right, 0), 0);
        rect = moved(rect, 0, std::max(area.top - rect.top, 0));
        return moved(rect, 0, std::min(area.bottom - rect.bottom, 0));
    }
    const bool left = grip == TopLeft || grip == BottomLeft, top = grip == TopLeft || grip == TopRight;
    // The inner limit is the area, the outer one keeps at least a pixel: a left edge of 60 dragged
    // by 142 stops at 119 if the right one is at 120.
    if (left)
        rect.left = std::min(std::max(rect.left + dx, area.left), rect.right - 1);
    else
        rect.right = std::max(std::min(rect.right + dx, area.right), rect.left + 1);
    if (top)
        rect.top = std::min(std::max(rect.top + dy, area.top), rect.bottom - 1);
    else
        rect.bottom = std::max(std::min(rect.bottom + dy, area.bottom), rect.top + 1);
    // The free rectangle is the space into which the picture's shape is fitted: 100 x 125 becomes
    // 100 x 50 for a picture twice as wide as high.
    int width = rect.width(), height = rect.height();
    if (!options.keepProportions || !KBLNewSizeCalculateProp(KBLWidth(image), KBLHeight(image), &width, &height))
        return rect;
    // The corner opposite to the dragged handle stays in place.
    width = std::max(width, 1), height = std::max(height, 1);
    (left ? rect.left : rect.right) = left ? rect.right - width : rect.left + width;
    (top ? rect.top : rect.bottom) = top ? rect.bottom - height : rect.top + height;
    return rect;
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

CPlacementWnd::Grip CPlacementWnd::gripAt(POINT point) const {
    if (options.placement.empty()) return Nothing;
    // The handles sit on the corners of this wider frame. OnPaint() draws them there, so both have
    // to use the same gap.
    const RECT frame = grown(options.placement, px(frameGap));
    const std::pair<Grip, POINT> corners[] = {{TopLeft, {frame.left, frame.top}},
                                              {TopRight, {frame.right, frame.top}},
                                              {BottomLeft, {frame.left, frame.bottom}},
                                              {BottomRight, {frame.right, frame.bottom}}};
    // The corners are tested before the inside, which they overlap. Where handles overlap on a
    // tiny picture, the first in the list wins.
    for (const auto& [grip, corner] : corners)
        if (around(corner).contains(point)) return grip;
    return frame.contains(point) ? Inside : Nothing;
}

void CPlacementWnd::OnLButtonDown(UINT, POINT point) {
    const Grip grip = gripAt(point);
    // Outside records a press beside the picture: later moves do not drag it, even if they pass
    // over it.
    drag = grip == Nothing ? Outside : grip;
    dragStart = point;
    dragRect = options.placement;
    SetCapture(*this);
}

void CPlacementWnd::OnMouseMove(UINT, POINT point) {
    if (drag == Nothing || drag == Outside) return;
    // Each move starts from dragRect again, so distance lost at a limit is regained when the mouse
    // returns.
    options.placement = dragged(dragRect, drag, point.x - dragStart.x, point.y - dragStart.y);
    InvalidateRect(*this, nullptr, false);
}

void CPlacementWnd::OnLButtonUp() {
    // The drag is cleared before the capture is released, which sends WM_CAPTURECHANGED. Without a
    // press seen here, the capture is left alone.
    if (std::exchange(drag, Nothing) != Nothing) ReleaseCapture();
}

Answer CPlacementWnd::OnSetCursor(HWND, int hit) {
    if (hit != HTCLIENT) return {};
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(*this, &point);
    switch (drag == Nothing ? gripAt(point) : drag) {
    case TopLeft:
    case BottomRight: SetCursor(LoadCursor(StockCursor::SizeNWSE)); break;
    case TopRight:
    case BottomLeft: SetCursor(LoadCursor(StockCursor::SizeNESW)); break;
    case Inside: SetCursor(LoadCursor(StockCursor::SizeAll)); break;
    default: SetCursor(LoadCursor(StockCursor::Arrow));
    }
    return 1;
}

// ---- painting -------------------------------------------------------------------------------------------------------

RECT CPlacementWnd::captionPlace() const {
    const RECT& place = options.placement;
    // Negative for a picture narrower than the caption, which then sticks out on both sides if it
    // is centred.
    const int room = place.width() - px(captionWidth);
    const int left = place.left + (options.captionAlign == 0 ? 0 : options.captionAlign == 1 ? room / 2 : room);
    const int top = options.captionBelow ? place.bottom + px(captionGap) : place.top - px(captionHeight + captionGap);
    return {left, top, left + px(captionWidth), top + px(captionHeight)};
}

void CPlacementWnd::OnPaint() {
    const CPaintDC dc(*this);
    const Page on = page();
    FillSolidRect(dc, GetClientRect(*this), GetSysColor(COLOR_WINDOW));
    FillSolidRect(dc, on.sheet, sheetColor);
    Style::frame(dc, on.printable, GetSysColor(COLOR_GRAYTEXT));
    const RECT& place = options.placement;
    if (!image || place.empty()) return;

    const RECT whole{0, 0, place.width(), place.height()};
    // Only the size counts, so a picture that is merely moved is not zoomed again.
    if (shown.stale || shown.place != whole) shown = MakeZoomedPart(image, {.display = whole, .area = whole});
    paintImage(dc, shown.image.get(), place);
    if (options.captionOn) FillSolidRect(dc, captionPlace(), GetSysColor(COLOR_GRAYTEXT));
    const COLORREF accent = GetSysColor(COLOR_HIGHLIGHT);
    const RECT frame = grown(place, px(frameGap));
    Style::frame(dc, frame, accent);
    for (const POINT corner : {POINT{frame.left, frame.top},
                               {frame.right, frame.top},
                               {frame.left, frame.bottom},
                               {frame.right, frame.bottom}}) {
        FillSolidRect(dc, around(corner), sheetColor);
        Style::frame(dc, around(corner), accent);
    }
}
