// Painting of the thumbnail view.
#include "browser_core/library.h"
#include "browser_core/previews.h"
#include "browser_core/shell_commands.h"
#include "interface/geometry.h"
#include "interface/lines_and_frames.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/browser/thumbnail_frames.h"
#include "photo_browser/browser/thumbnail_label.h"
#include "photo_browser/browser/thumbnail_marks.h"
#include "platform/graphics/text.h"
#include "platform/windows/style.h"

// Paints the thumbnail cells, either those in the invalid area from OnPaint or single ones through
// RepaintItem and FlushRepaints; both ways end in DrawCell. Updates that arrive while OnPaint
// polls for events just invalidate their cell, which isPainting tells OnItemUpdated. QueueRepaint
// collects items for a later FlushRepaints, and their isQueued flag keeps out duplicates. The
// frames are made with the first cell drawn and dropped when the skin changes. OnIdle decides
// whether selected cells look focused or quiet.
void CKpxPrvListCtrl::OnSkinChanged() {
    frames.reset();
    InvalidateRect(*this, nullptr, false);
}

void CKpxPrvListCtrl::OnPaint() {
    if (folder && KpxFolderIsRescanInProgress(folder)) return; // the area stays invalid and is painted later
    // Must be set before the events are delivered, since OnItemUpdated then invalidates instead of
    // drawing. That happens ahead of CPaintDC, which fixes the area to paint.
    isPainting = true;
    KpxCheckForEvents(0); // delivers loaded previews, so that they are painted now
    KpxThreadPause(1);
    {
        // The inner block ends the painting before the pause is lifted.
        const CPaintDC dc(*this);
        PaintCells(dc);
    }
    KpxThreadPause(0);
    isPainting = false;
}

// Needs no buffer against flicker, since all windows are drawn into one.
void CKpxPrvListCtrl::PaintCells(HDC dc) {
    RECT area;
    // While painting, this is the invalid part of the window, so the background outside it stays
    // untouched.
    GetClipBox(dc, &area);
    FillSolidRect(dc, area.left, area.top, area.right, area.bottom, GetSysColor(COLOR_WINDOW));
    if (folder && !cells.GetFirst()) drawReason(dc);
    for (const auto* node = cells.GetFirst(); node; node = cells.GetNext(node))
        if (RectVisible(dc, node->item.place)) DrawCell(dc, node->item);
    // Comes last, so that no cell covers it.
    FillSolidRect(dc, gap, GetSysColor(COLOR_HIGHLIGHT));
}

// The window's text tells why no items are visible.
void CKpxPrvListCtrl::drawReason(HDC dc) const {
    Style::text(dc, GetClientRect(*this), GetWindowText(*this), GetSysColor(COLOR_WINDOWTEXT), DT_CENTER | DT_NOPREFIX);
}

void CKpxPrvListCtrl::DrawCell(HDC dc, const ThumbnailCell& cell) {
    KpxItemInfo info;
    const uint32_t mask = KpxSkipOpenIcon | KpxSkipSelectedIcon | KpxSkipFourthIcon;
    // Indicators are left out during scrolling; isScrolling is reset when SB_ENDSCROLL arrives,
    // for the wheel through its timer.
    if (!KpxFolderGetItemInfo(folder, cell.item, &info, isScrolling ? mask : mask | KpxReadIndicators)) return;
    if (!*info.displayName) return;
    // Made here because it needs a device context and the layout; later cells reuse it.
    if (!frames) frames = std::make_unique<Frames>(dc, *layout);
    const bool selected = owner->IsSelected(cell.item);
    frames->draw(dc, cell.place, selected);
    using Selection = Style::Selection;
    const Selection look = !selected ? Selection::None : keysAreForFolder ? Selection::Quiet : Selection::Focused;
    if (layout->metrics.hasNames)
        DrawLabel(dc, layout->GetLabelRect(cell.place), info.displayName,
                  {look, cell.item == owner->GetFocusedItem(), layout->GetTextColor()});
    const RECT place = layout->GetPictureRect(cell.place);
    drawPicture(dc, place, info);
    // Follows the picture, so that the marks lie on top of it.
    for (const ThumbnailMark& mark : GetMarkSlots(info, place))
        GetAppSkin()->DrawImage(dc, mark.place.left, mark.place.top, GetAppSkin()->GetMark(mark.kind));
}

// A preview takes precedence over the icon, and a negative icon index leaves the place empty.
void CKpxPrvListCtrl::drawPicture(HDC dc, const RECT& place, const KpxItemInfo& info) const {
    if (info.preview) return DrawPreview(dc, place, info.preview);
    if (info.icon < 0) return;
    const bool isFolder = info.kind == KpxItemInfo::folder || info.kind == KpxItemInfo::virtualFolder;
    HIMAGELIST icons = nullptr;
    int width = 0, height = 0;
    // Tries the larger lists first, and list 2 for folders only. If its icons were 48 wide, a
    // place of 90 would be too narrow, as 2 * 48 is 96, and list 1 would be tried with its plain
    // size. If none fits, list 0 remains chosen.
    for (int size = isFolder ? 2 : 1; size >= 0; --size) {
        icons = KpxFolderGetImageList(size);
        ImageList_GetIconSize(icons, &width, &height);
        const int room = size == 2 ? 2 : 1; // the largest icons only if the cell is at least twice as large
        if (room * width <= place.width() && room * height <= place.height()) break;
    }
    RECT fitted = place;
    FitSizeInRect(fitted, width, height);
    ImageList_Draw(icons, info.icon, dc, fitted.left, fitted.top, ILD_TRANSPARENT);
}

// Delete would take the folder then, so the selected pictures mustn't look as if it were meant for them. A dialog that
// asks about the folder changes nothing.
void CKpxPrvListCtrl::OnIdle() {
    const TreePane* const tree = owner ? owner->GetContext().GetTree() : nullptr;
    const bool isTreeUsed = tree && !tree->keysAreForPictures;
    // Once set, the state lasts while neither the tree nor this view has the focus, as with an
    // open dialog. It ends when this view gets the focus or the tree's keys are meant for
    // pictures.
    const bool now = isTreeUsed && (tree->HasKeys() || (keysAreForFolder && GetFocus() != *this));
    if (std::exchange(keysAreForFolder, now) != now) InvalidateRect(*this, nullptr, false);
}

// ---- single cells ---------------------------------------------------------------------------------------------------

void CKpxPrvListCtrl::RepaintItem(KpxItem item) {
    const BrowserItem* record = GetBrowserItem(folder, item);
    if (record && record->cell) DrawCell(CClientDC(*this), record->cell->item);
}

void CKpxPrvListCtrl::OnItemUpdated(KpxItem item) {
    // Outside OnPaint the cell is drawn at once.
    if (!isPainting) return RepaintItem(item);
    const BrowserItem* record = GetBrowserItem(folder, item);
    if (record && record->cell)
        InvalidateRect(*this, &record->cell->item.place, false); // included in the current painting
}

void CKpxPrvListCtrl::QueueRepaint(KpxItem item) {
    BrowserItem* record = GetBrowserItem(folder, item);
    // An item reported three times before the next flush is listed and drawn once.
    if (record && !std::exchange(record->isQueued, true)) repaints.push_back(item);
}

void CKpxPrvListCtrl::FlushRepaints() {
    const CClientDC dc(*this);
    // Takes the list away first, so that items queued during the loop go into a new one and don't
    // disturb this iteration.
    for (const KpxItem item : std::exchange(repaints, {})) {
        BrowserItem* record = GetBrowserItem(folder, item);
        // The item may have left the folder since it was queued.
        if (!record) continue;
        // Reset even if the item has no cell now, or it could not be queued again.
        record->isQueued = false;
        if (record->cell) DrawCell(dc, record->cell->item);
    }
}
