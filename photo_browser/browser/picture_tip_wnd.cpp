/*
 * Shows the preview of the picture under the pointer in a child window of the list. Track() takes
 * over an item, requests its preview and starts a timer. OnTimer() shows the window once the
 * pointer has rested and the preview is there, and hides it when the pointer leaves the list. The
 * members folder, item and waited carry the state between these calls, and a layout must have been
 * set before anything is placed or painted. The list's own tool tip is docked to the window
 * whenever that is shown or moved.
 */
#include "photo_browser/browser/picture_tip_wnd.h"

#include "browser_core/library.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"

namespace {
// The waiting time must exceed rest, so the tip appears at the 11th tick at the earliest: 11 * 50
// = 550 ms.
constexpr int tick = 50, rest = 500, longestWait = 100; // milliseconds
constexpr int gapAbovePointer = 15;
} // namespace

const MessageMap& CPictureTipWnd::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_TIMER>(&CPictureTipWnd::OnTimer),
        on<WM_PAINT>(&CPictureTipWnd::OnPaint),
        on<WM_NCHITTEST>(&CPictureTipWnd::OnNcHitTest),
    };
    return map;
}

bool CPictureTipWnd::Create(HWND list) { return CWnd::Create(list, 1, {}, WS_CHILD, "PictureTip"); }

void CPictureTipWnd::SetCellLayout(std::unique_ptr<CellLayout> newLayout) {
    // A null layout keeps the previous one.
    if (!newLayout || !IsWindow(*this)) return;
    layout = std::move(newLayout);
    SetWindowPos(*this, nullptr, 0, 0, layout->metrics.width, layout->metrics.height,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

bool CPictureTipWnd::isShowing() const { return item && IsWindowVisible(*this); }

bool CPictureTipWnd::hasPreview() const {
    KpxItemInfo info;
    return KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && info.preview;
}

// ---- when it appears --------------------------------------------------------------------------------------------

// While the tip is hidden, each movement restarts the waiting time, so it appears only when the pointer rests.
void CPictureTipWnd::Track(KpxFolder newFolder, KpxItem newItem) {
    if (!IsWindow(*this)) return;
    const bool wasShowing = isShowing();
    // Messages handled further down could include a timer tick, which mustn't show the window
    // while the item is being exchanged.
    waited = notWaiting;
    if (!newFolder || !newItem) {
        ReleaseItem();
        ShowWindow(*this, SW_HIDE);
        return;
    }
    // The same item again: the tip only follows the pointer.
    if (wasShowing && newItem == item && newFolder == folder) return place();

    ReleaseItem();
    folder = newFolder;
    item = newItem;
    // A timer with the same ID is replaced, so repeated calls don't add up.
    SetTimer(*this, 0, tick);
    // ReleaseItem() takes this back.
    KpxFolderSetItemVisible(folder, item, 1);
    KpxCheckForEvents(longestWait); // stored previews arrive immediately; this may also remove the item
    if (!item) return;
    // Between neighboring pictures, a visible tip changes at once, without a new waiting time.
    if (wasShowing && hasPreview()) {
        InvalidateRect(*this, nullptr, false);
        return place();
    }
    ShowWindow(*this, SW_HIDE);
    place();
    // Set last, so the waiting time begins only when everything is in place.
    waited = 0;
}

void CPictureTipWnd::ReleaseItem() {
    const BrowserItem* record = GetBrowserItem(folder, item);
    const bool isThumbnail = record && record->cell; // the thumbnail view still needs the preview
    if (folder && item && !isThumbnail) KpxFolderSetItemVisible(folder, item, 0);
    folder = nullptr;
    item = nullptr;
}

void CPictureTipWnd::OnItemRemoved(KpxItem gone) {
    if (item && item == gone) Hide();
}

void CPictureTipWnd::OnTimer() {
    // A visible tip checks the pointer itself at each tick, so it also disappears if the list gets
    // no further mouse message.
    if (IsWindowVisible(*this)) {
        POINT pointer;
        GetCursorPos(&pointer);
        const bool isBelowDialog = !IsWindowEnabled(GetTopLevel(*this)); // a dialog can be opened with the keyboard
        if (isBelowDialog || !GetWindowRect(GetParent(*this)).contains(pointer)) Hide();
    } else if (item && waited != notWaiting && (waited += tick) > rest && hasPreview()) {
        waited = notWaiting;
        ShowWindow(*this, SW_SHOWNA);
        dockToolTip();
    } else if (!item) {
        KillTimer(*this, 0); // an idle program shouldn't be woken by timers
    }
}

// ---- position ---------------------------------------------------------------------------------------------------

// Places the tip to the lower right of the pointer, or on the opposite sides if there isn't enough room. It is never
// moved beyond the left edge.
void CPictureTipWnd::place() {
    if (!layout) return;
    const HWND list = GetParent(*this);
    const RECT client = GetClientRect(list);
    POINT pointer;
    GetCursorPos(&pointer);
    ScreenToClient(list, &pointer);
    const int width = layout->metrics.width, height = layout->metrics.height;
    const int below = pointer.y + GetSystemMetrics(SM_CYCURSOR);
    // With a client width of 1000, a tip width of 300 and the pointer at 800, 1100 > 1000 puts the
    // tip to the left, at 500. dockToolTip() uses both flags later.
    isLeftOfPointer = pointer.x + width > client.right;
    isAbovePointer = below + height > client.bottom;
    MoveWindow(*this, isLeftOfPointer ? std::max(pointer.x - width, 0) : pointer.x,
               isAbovePointer ? pointer.y - px(gapAbovePointer) - height : below, width, height, true);
    UpdateWindow(*this);
    dockToolTip();
}

void CPictureTipWnd::SetListToolTip(HWND toolTip) {
    listToolTip = toolTip;
    dockToolTip();
}

void CPictureTipWnd::dockToolTip() {
    if (!listToolTip || !IsWindowVisible(*this)) return;
    const RECT own = GetWindowRect(*this), tip = GetWindowRect(listToolTip);
    // Aligns the tool tip with the edge of the tip next to the pointer, and puts it on the far
    // side vertically, so it covers neither the picture nor the pointer.
    SetWindowPos(listToolTip, nullptr, isLeftOfPointer ? own.right - int(tip.width()) : own.left,
                 isAbovePointer ? own.top - int(tip.height()) : own.bottom, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void CPictureTipWnd::OnPaint() {
    // Created before the early return, since it is what validates the window. Otherwise WM_PAINT
    // would be sent again and again.
    const CPaintDC dc(*this);
    KpxItemInfo info;
    if (!layout || !KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) return;
    const RECT cell{0, 0, layout->metrics.width, layout->metrics.height};
    // Frame and preview are put together in memory and copied in one go, which avoids flicker.
    const CMemoryDC picture(dc, {cell.right, cell.bottom});
    layout->DrawFrame(picture, cell, false);
    if (info.preview) DrawPreview(picture, layout->GetPictureRect(cell), info.preview);
    BitBlt(dc, 0, 0, cell.right, cell.bottom, picture, 0, 0, SRCCOPY);
}
