/*
 * Draws the slide thumbnails and reports clicks on them. Painting drives the loading: a visible
 * cell without a picture requests its preview, MSG_PREVIEW_LIST leads to OnPreview(), and the
 * strip keeps a resized copy. `entries` and `columns` share their indexes, so a slide must be
 * removed from both. Changes end in showChanged(), which repaints, renews the tool tips and frees
 * distant thumbnails. Until the first Show() there is no loader and no entry, and Select() only
 * stores the index.
 */
#include "photo_browser/slides/slide_strip.h"

#include <algorithm>

#include "KPX5Res_slide_show_ids.h"
#include "imaging/core/images.h"
#include "imaging/effects/painting.h"
#include "interface/lines_and_frames.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/viewer/picture_painting.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"

namespace {
constexpr int firstWidth = 100;       // of a column whose picture hasn't come
constexpr int margin = 3, beside = 5; // above and below a picture; beside it
constexpr int meanOfArea = 3;
constexpr COLORREF ground = RGB(0, 0, 0), text = RGB(200, 200, 200);
constexpr COLORREF frameLight = RGB(239, 239, 239), frameDark = RGB(70, 70, 70);
} // namespace

CSlideStrip::~CSlideStrip() {
    for (const Entry& entry : entries)
        KBLDeleteImage(entry.image);
}

const MessageMap& CSlideStrip::GetMessageMap() const {
    using Strip = CSlideStrip;
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_SIZE>(&Strip::OnSize),
        on<WM_PAINT>(&Strip::OnPaint),
        on<WM_LBUTTONDOWN>(&Strip::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&Strip::OnLButtonDown),
        on<MSG_PREVIEW_LIST>(&Strip::OnPreview),
    };
    return map;
}

// ---- functions for the slide show -----------------------------------------------------------------------------------

void CSlideStrip::Show(const SlideList& slides) {
    // Only the first call reads the list. Later calls reuse entries and columns, so slides removed
    // in between must be passed to Remove().
    if (!loader) {
        loader = std::make_unique<CPreviewLoader>(GetApplicationState().cache, *this);
        for (const SlideList::Node* node = slides.GetFirst(); node; node = slides.GetNext(node))
            entries.push_back({node->item.path});
        columns.Reset(int(entries.size()), px(firstWidth));
    }
    loader->SetRunning(true);
    // The window must be visible before showChanged(), which returns at once for a hidden one.
    ShowWindow(*this, SW_SHOWNA);
    showChanged();
}

void CSlideStrip::Hide() {
    if (loader) loader->SetRunning(false);
    ShowWindow(*this, SW_HIDE);
}

// When stepping forward, a slide in the right half is scrolled to the middle, so that the following ones are visible.
// When stepping back, the same is done for a slide in the left half.
void CSlideStrip::Select(int index) {
    // Selecting the same index again counts as forward. In a window 800 wide, going forward to a
    // column at 500 scrolls by 100, which puts its left edge at 400. One at 300 stays where it is.
    const bool forward = index >= selected;
    selected = index;
    if (index < 0 || index >= columns.GetCount()) return;
    const int left = columns.GetLeft(index), distance = left - int(GetClientRect(*this).right) / 2;
    const bool isHiddenLeft = left + columns.GetWidth(index) <= 0;
    if (forward ? distance > 0 || isHiddenLeft : distance < 0) columns.ScrollBy(distance);
    toolTip.Pop();
    showChanged();
}

void CSlideStrip::Remove(int index) {
    if (index < 0 || index >= columns.GetCount()) return;
    KBLDeleteImage(entries[size_t(index)].image);
    entries.erase(entries.begin() + index);
    columns.Remove(index);
    // The index stays, so the slide after a removed selected one becomes selected. Behind the end
    // it moves to the last slide, and in an empty strip it becomes -1.
    selected = std::min(selected, columns.GetCount() - 1);
    showChanged();
}

bool CSlideStrip::PreTranslateMessage(MSG& message) {
    if (toolTip) toolTip.RelayEvent(message);
    return false;
}

// ---- previews -------------------------------------------------------------------------------------------------------

LRESULT CSlideStrip::OnPreview(WPARAM parameter) {
    const std::string& path = *reinterpret_cast<const std::string*>(parameter);
    const HIMAGE preview = loader->Lookup(path);
    if (preview) {
        // The same file can occur several times, and each entry needs its own copy, because each
        // deletes its image separately. The copies are made before the loader forgets the preview.
        for (size_t i = 0; i < entries.size(); ++i)
            if (entries[i].path == path) takePreview(int(i), preview);
        loader->Forget(path);
    }
    showChanged();
    return 0;
}

void CSlideStrip::takePreview(int index, HIMAGE preview) {
    Entry& entry = entries[size_t(index)];
    const int room = int(GetClientRect(*this).bottom) - 2 * px(margin);
    const int width = KBLWidth(preview), height = KBLHeight(preview);
    // Pictures are only made smaller. With 94 pixels of room, a 160 x 120 preview becomes 125 x
    // 94.
    const int shownHeight = std::min(height, room), shownWidth = std::max(1, width * shownHeight / std::max(1, height));
    KBLDeleteImage(entry.image);
    entry.image = ResizedPicture(preview, {shownWidth, shownHeight}, meanOfArea);
    // Determined before the width changes, since that can push the selected column out of view. If
    // it is visible, it keeps its place, and the last line scrolls on if its right edge now lies
    // outside the window.
    const bool isSelectedSeen = selected >= columns.GetFirst() && selected < columns.GetEnd();
    columns.SetWidth(index, shownWidth + 2 * px(beside), isSelectedSeen ? selected : columns.GetFirst());
    if (isSelectedSeen) columns.ScrollBy(std::max<int>(0, cellOf(selected).right - GetClientRect(*this).right));
}

// Frees thumbnails that are far from the visible part. Their columns keep their widths.
void CSlideStrip::dropHidden() {
    // One view's worth of columns is kept on either side: with 10 to 15 visible, 4 to 21 keep
    // their pictures. The others get the handle 0, so that drawCell() requests them again.
    const int first = columns.GetFirst(), end = columns.GetEnd(), near = end - first;
    for (int i = 0; i < columns.GetCount(); ++i)
        if (i < first - near || i >= end + near) KBLDeleteImage(std::exchange(entries[size_t(i)].image, HIMAGE(0)));
}

// ---- the window -----------------------------------------------------------------------------------------------------

void CSlideStrip::OnSize() {
    columns.SetViewWidth(GetClientRect(*this).right);
    showChanged();
}

void CSlideStrip::showChanged() {
    if (!IsShown()) return;
    InvalidateRect(*this, nullptr, false);
    if (!toolTip) toolTip.Create(*this, TTS_ALWAYSTIP);
    // Tools have the numbers 1 to toolCount. They are removed and added anew, since scrolling
    // moves the cells.
    for (; toolCount > 0; --toolCount)
        toolTip.DelTool(*this, uintptr_t(toolCount));
    for (int i = std::max(0, columns.GetFirst()); i < columns.GetEnd(); ++i)
        toolTip.AddTool(*this, cellOf(i), uintptr_t(++toolCount), entries[size_t(i)].path);
    dropHidden();
}

void CSlideStrip::OnLButtonDown(UINT, POINT point) {
    if (const int index = columns.HitTest(point.x); index >= 0) choose(index);
}

RECT CSlideStrip::cellOf(int index) const {
    const int left = columns.GetLeft(index);
    return {left, 0, left + columns.GetWidth(index), GetClientRect(*this).bottom};
}

void CSlideStrip::OnPaint() {
    const CPaintDC dc(*this);
    FillSolidRect(dc, GetClientRect(*this), ground);
    // From right to left, since the thumbnail that is requested last is loaded first.
    for (int i = columns.GetEnd() - 1; i >= std::max(0, columns.GetFirst()); --i)
        drawCell(dc, i);
}

void CSlideStrip::drawCell(HDC dc, int index) {
    const Entry& entry = entries[size_t(index)];
    const RECT cell = cellOf(index);
    if (index == selected) {
        DrawRectOutline(dc, cell.left + 2, 2, cell.right - 1, cell.bottom - 1, PS_SOLID, 1, frameDark);
        DrawRectOutline(dc, cell.left + 1, 1, cell.right - 2, cell.bottom - 2, PS_SOLID, 1, frameLight);
    }
    if (entry.image) {
        const int width = KBLWidth(entry.image), height = KBLHeight(entry.image);
        const int x = cell.left + (cell.width() - width) / 2, y = (cell.height() - height) / 2;
        KBLBitBlt(dc, x, y, x + width, y + height, entry.image, x, y, x + width, y + height, 2, SRCCOPY, 0);
    } else {
        DrawMessage(dc, cell, GetAppText(KPX5Res_ids::NoPreview), text);
        // Without this check, a file that failed would be requested again at every repaint.
        if (!loader->HasFailed(entry.path)) loader->GetOrRequest(entry.path);
    }
}
