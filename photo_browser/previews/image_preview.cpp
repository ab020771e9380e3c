/*
 * Paints a picture at a zoom and an offset and lets the mouse drag it. Zoom 0 fits the picture
 * into the window; other values are scales. GetView turns size, scale and offset into a position,
 * and zooming, scrolling and painting build on it. Changes go through changeView, which asks
 * onViewChange first: if that returns true, the present view stays until SetImageWithPart brings a
 * new part; otherwise the part is marked as stale and painted anew.
 */
#include "photo_browser/previews/image_preview.h"

#include <algorithm>
#include <cmath>

#include "KPX5Res_columns_ids.h"
#include "KPX5Res_viewer_ids.h"
#include "interface/geometry.h"
#include "interface/lines_and_frames.h"
#include "photo_browser/base/application.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

namespace {
constexpr float leastZoom = 0.125F, mostZoom = 16, sameZoom = 0.01F;
constexpr int textLeft = 6;

// Meant for values from 0. Negative ones are cut towards 0, so -1.6 gives -1; for offsets this
// doesn't matter, as GetView limits them to 0.
int rounded(float value) { return int(value + 0.5F); }

int textLineHeight() {
    const CClientDC dc(nullptr);
    // Uses the screen, because the height is needed before the preview has a window.
    const SavedState saved(dc);
    SelectObject(dc, GetInterfaceFont());
    TEXTMETRIC measures;
    GetTextMetrics(dc, &measures);
    return measures.tmHeight + measures.tmExternalLeading;
}
} // namespace

const MessageMap& CImagePreview::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&CImagePreview::OnPaint),
        on<WM_SIZE>(&CImagePreview::OnSize),
        on<WM_LBUTTONDOWN>(&CImagePreview::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CImagePreview::OnLButtonDown),
        on<WM_MOUSEMOVE>(&CImagePreview::OnMouseMove),
        on<WM_LBUTTONUP>(&CImagePreview::OnLButtonUp),
        on<WM_SETCURSOR>(&CImagePreview::OnSetCursor),
    };
    return map;
}

bool CImagePreview::Create(HWND parent, const RECT& place, Info lines) {
    // Both values are set before the window exists, because messages during its creation can
    // already ask for the view area, which depends on them.
    info = lines;
    lineHeight = textLineHeight();
    return CWnd::Create(parent, 0, place, WS_CHILD | WS_VISIBLE | WS_BORDER, "ImagePreview");
}

void CImagePreview::SetImage(HIMAGE next, SIZE size) {
    // The same image can be passed again to change its size alone; resetting to it could free it.
    // A given size may differ from that of the bitmap, as for a reduced result that stands for a
    // larger picture.
    if (next != image.get()) image.reset(next);
    picture = size.cx > 0 ? size : SIZE{KBLWidth(next), KBLHeight(next)};
    changeView();
}

void CImagePreview::SetSizeText(const std::string& text) {
    sizeText = text;
    if (*this) InvalidateRect(*this, nullptr, false);
}

// ---- position of the picture ----------------------------------------------------------------------------------------

int CImagePreview::barHeight() const {
    return info == Info::None ? 0 : info == Info::Both ? 2 * lineHeight + px(8) : lineHeight + px(6);
}

RECT CImagePreview::viewArea() const {
    RECT area = GetClientRect(*this);
    area.bottom = std::max<int>(area.bottom - barHeight(), 0);
    return area;
}

ZoomedView CImagePreview::GetView(SIZE size, float scale) const {
    const RECT area = viewArea();
    ZoomedView view{.display = area, .area = area, .ground = GetSysColor(COLOR_WINDOW)};
    if (scale == 0) {
        FitSizeInRect(view.display, size.cx, size.cy);
        return view;
    }
    // Centres a picture that fits and otherwise limits the offset so that no empty margin appears.
    // In a room of 198, a length of 100 starts at 49; a length of 2000 starts at -901 for an
    // offset of 901, and at -1802 for one of 1900.
    const auto place = [](int start, int room, int length) {
        return length <= room ? (room - length) / 2 : -std::clamp(start, 0, length - room);
    };
    // At least 1 pixel, so that a very narrow picture doesn't vanish when it is reduced.
    const int width = std::max(rounded(float(size.cx) * scale), 1),
              height = std::max(rounded(float(size.cy) * scale), 1);
    const int left = place(offset.x, area.width(), width), top = place(offset.y, area.height(), height);
    view.display = {left, top, left + width, top + height};
    return view;
}

float CImagePreview::fitFactor() const {
    const RECT area = viewArea();
    // Small pictures count as shown in their own size, not enlarged.
    if (picture.cx <= area.width() && picture.cy <= area.height()) return 1;
    return std::min(float(area.width()) / float(picture.cx), float(area.height()) / float(picture.cy));
}

bool CImagePreview::isLargerThanView() const {
    const ZoomedView view = GetView(picture, zoom);
    return zoom != 0 && (view.display.width() > view.area.width() || view.display.height() > view.area.height());
}

// ---- zooming and scrolling ------------------------------------------------------------------------------------------

void CImagePreview::SetZoom(float next) {
    // Values close to 0 mean fitting; the others are limited. Halving 0.125 thus gives 0.125
    // again, and the next line ends the call without a repaint.
    next = std::abs(next) < sameZoom ? 0 : std::clamp(next, leastZoom, mostZoom);
    if (std::abs(next - zoom) < sameZoom) return;
    const ZoomedView before = GetView(picture, zoom);
    // Keeps the middle of the picture in place.
    const auto moved = [&](int start, int shownLength, int room, int length) {
        const float middle = float(room) / 2;
        // The share of the picture that lies left of or above the middle of the pane. With room
        // 198, start -401 and shown length 2000, it is (99 + 401) / 2000 = 0.25; at zoom 2 a
        // length of 2000 then gets the offset 0.25 * 2000 * 2 - 99 = 901. A picture that fits, as
        // at zoom 0, counts from its centre.
        const float part = shownLength <= room ? 0.5F : (middle - float(start)) / float(shownLength);
        return rounded(part * float(length) * next - middle);
    };
    offset = {moved(before.display.left, before.display.width(), before.area.width(), picture.cx),
              moved(before.display.top, before.display.height(), before.area.height(), picture.cy)};
    zoom = next;
    changeView();
}

void CImagePreview::ZoomIn() {
    if (zoom != 0) return SetZoom(zoom * 2);
    const float fit = fitFactor();
    // The next step above the fitted scale: 0.3 leads to 0.5, and 0.5 to 1.
    SetZoom(fit >= 1 ? 2 : fit >= 0.5F ? 1 : fit >= 0.25F ? 0.5F : 0.25F);
}

void CImagePreview::ZoomOut() {
    if (zoom != 0) return SetZoom(zoom / 2);
    const float fit = fitFactor();
    // If the fitted scale is below the smallest step, that step would enlarge the picture, so it
    // stays fitted.
    if (fit >= leastZoom) SetZoom(fit > 0.5F ? 0.5F : fit > 0.25F ? 0.25F : leastZoom);
}

void CImagePreview::ScrollTo(POINT next) {
    offset = next;
    const ZoomedView view = GetView(picture, zoom);
    // Takes the offset back from the limited position. Otherwise it could grow beyond the edge,
    // and dragging back would seem to have no effect at first.
    offset = {std::max<int>(-view.display.left, 0), std::max<int>(-view.display.top, 0)};
    changeView();
}

void CImagePreview::OnLButtonDown(UINT, POINT point) {
    if (!isLargerThanView()) return;
    SetCapture(*this);
    dragPoint = point;
}

void CImagePreview::OnMouseMove(UINT, POINT point) {
    if (GetCapture() != *this) return;
    const POINT before = offset;
    ScrollTo({offset.x + dragPoint.x - point.x, offset.y + dragPoint.y - point.y});
    // Moves on even at the edge, so the picture follows at once when the pointer turns round.
    dragPoint = point;
    // Only dragging reports a scroll. ScrollTo itself doesn't, so an owner can use it to move a
    // second preview without being called back.
    if (offset != before && onScroll) onScroll();
}

void CImagePreview::OnLButtonUp() {
    if (GetCapture() == *this) ReleaseCapture();
}

Answer CImagePreview::OnSetCursor(HWND, int hit) {
    if (hit != HTCLIENT) return {};
    SetCursor(LoadCursor(isLargerThanView() ? StockCursor::SizeAll : StockCursor::Arrow));
    return 1;
}

// ---- painting -------------------------------------------------------------------------------------------------------

void CImagePreview::changeView() {
    if (!*this || (onViewChange && onViewChange())) return;
    // The old part stays in place until the next painting, which sees the mark and works out a new
    // position.
    shown.stale = true;
    InvalidateRect(*this, nullptr, false);
}

void CImagePreview::OnSize() { changeView(); }

// The part comes with the view it was made for. Both are stored together, as the part would appear
// in the wrong place with another view.
void CImagePreview::SetImageWithPart(HIMAGE next, ZoomedPart part, const ZoomedView& view) {
    image.reset(next);
    picture = {KBLWidth(next), KBLHeight(next)};
    shown = std::move(part);
    shownView = view;
    InvalidateRect(*this, nullptr, false);
}

void CImagePreview::OnPaint() {
    const CPaintDC dc(*this);
    // A part that isn't stale keeps its own view, even if zoom or offset have changed since; that
    // is how the old picture stays visible while a new part is being made.
    if (shown.stale) shownView = GetView(picture, zoom);
    // The area is read again in both cases, since the window may have another size than when the
    // part was made.
    shownView.area = viewArea();
    PaintZoomedBitmap(dc, image.get(), shownView, shown);
    // A missing image alone is no failure: a filtered part can be shown without a whole picture.
    if (!image && !shown.image)
        Style::text(dc, viewArea(), GetAppText(KPX5Res_ids::FileCantBeShown), GetSysColor(COLOR_WINDOWTEXT), DT_CENTER);
    if (info != Info::None) drawBar(dc);
}

void CImagePreview::drawBar(HDC dc) const {
    RECT bar = GetClientRect(*this);
    bar.top = viewArea().bottom;
    FillSolidRect(dc, bar, GetSysColor(COLOR_INFOBK));
    DrawSolidLine(dc, bar.left, bar.top, bar.right, bar.top, GetSysColor(COLOR_BTNSHADOW));

    const SavedState saved(dc);
    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(COLOR_INFOTEXT));
    const std::string missing = "---";
    // Until a conversion has its preview, its pane shows the original.
    const bool isKnown = image && (info != Info::Both || !sizeText.empty());
    const std::string pixels = isKnown ? std::to_string(picture.cx) + " x " + std::to_string(picture.cy) : missing;
    int y = bar.top + px(3);
    for (const auto& [line, name, value] : {std::tuple(Info::Pixels, KPX5Res_ids::PixelsColumn, pixels),
                                            std::tuple(Info::FileSize, KPX5Res_ids::SizeColumn, sizeText)}) {
        // With Info::Both the two lines appear one below the other; otherwise the one that
        // matches.
        if (info != line && info != Info::Both) continue;
        std::string text = GetAppText(name) + ": " + (value.empty() ? missing : value);
        // Shortens the text to the width of the bar less a margin on both sides.
        DrawTextEllipsis(dc, text, bar.width() - 2 * px(textLeft));
        TextOut(dc, bar.left + px(textLeft), y, text);
        y += lineHeight;
    }
}
