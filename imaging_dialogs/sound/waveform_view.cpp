/*
 * Shows a waveform that was drawn beforehand, with a marker one pixel wide above it. Show() draws
 * the clip, the edge and the text into a bitmap and keeps that. OnDrawItem() copies the bitmap and
 * inverts the marker's column on the screen, so the bitmap stays free of the marker and
 * SetMarker() needs to repaint just two columns.
 */
#include "imaging_dialogs/sound/waveform_view.h"

#include "imaging_dialogs/sound/sound_clip.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/text.h"
#include "platform/windows/style.h"

const MessageMap& CWaveformView::GetMessageMap() const {
    static const MessageMap map{CStatic::GetMessageMap(), reflected<WM_DRAWITEM>(&CWaveformView::OnDrawItem)};
    return map;
}

void CWaveformView::Show(const CSoundClip* clip, const std::string& text) {
    RECT area = GetClientRect(*this);
    CMemoryDC dc(nullptr, {area.right, area.bottom});
    FillSolidRect(dc, area, RGB(0, 0, 0));
    if (clip) clip->DrawWaveform(dc, area.right, area.bottom);
    Style::edge(dc, area, false);
    SelectObject(dc, GetInterfaceFont());
    SetTextColor(dc, RGB(255, 255, 255));
    SetBkMode(dc, TRANSPARENT);
    DrawText(dc, text, &area, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    picture = std::move(dc.bitmap);
    // No erasing is needed, since OnDrawItem() covers the area with the bitmap.
    InvalidateRect(*this, nullptr, false);
}

RECT CWaveformView::column(double place) const {
    const RECT area = GetClientRect(*this);
    const int x = int(place * area.right);
    // In an area 200 wide, 0.5 gives the column from 100 to 101. At 1 the column begins at the
    // right edge, so nothing of it is visible.
    return place > 0 ? RECT{x, 0, x + 1, area.bottom} : RECT{};
}

void CWaveformView::SetMarker(double percent) {
    const double next = percent / 100;
    // With the marker at 0.4, 30 percent is ignored. 0 and 100 pass in any case, so 0 can reset
    // the marker for another note.
    if (percent > 0 && percent < 100 && next < marker) return;
    // The list is evaluated from left to right: the old place comes first, while marker already
    // takes the new value. Both columns must be repainted, one to remove the marker and one to
    // show it.
    for (const double place : {std::exchange(marker, next), next})
        if (const RECT changed = column(place); !changed.empty()) InvalidateRect(*this, &changed, false);
}

void CWaveformView::OnDrawItem(const DRAWITEMSTRUCT& item) const {
    const RECT& area = item.rcItem;
    const CMemoryDC source(item.hDC);
    SelectObject(source, picture);
    BitBlt(item.hDC, area.left, area.top, area.width(), area.height(), source, 0, 0, SRCCOPY);
    if (const RECT now = column(marker); !now.empty()) InvertRect(item.hDC, now);
}
