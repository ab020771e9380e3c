// Scrolling of the thumbnail view.
#include <algorithm>

#include "photo_browser/browser/thumbnail_frames.h"
#include "platform/graphics/scale.h"

namespace {
constexpr UINT wheelRestTime = 200; // milliseconds
constexpr int lineStep = 75, notch = 120;
} // namespace

// While a pane is moved to another place, it has no size for a moment; the layout is kept then.
void CKpxPrvListCtrl::OnSize() {
    if (!GetClientRect(*this).empty()) LayoutCells(Previews::All);
}

void CKpxPrvListCtrl::UpdateScrollBar() {
    scrollPosition = std::clamp(scrollPosition, 0, grid.items ? grid.lastPosition() : 0);
    const bool needed = grid.items && grid.needsScrolling();
    // A page larger than the range disables the scroll bar.
    const int height = needed ? grid.height() : 1, page = needed ? grid.page() : 2;
    SetScrollInfo(*this, SB_VERT, {SIF_ALL | SIF_DISABLENOSCROLL, 0, height, page, scrollPosition}, true);
}

void CKpxPrvListCtrl::ScrollTo(int position, Previews previews) {
    position = std::clamp(position, 0, grid.lastPosition());
    if (position == scrollPosition && previews == Previews::Kept) return;
    scrollPosition = position;
    topItem = grid.firstVisible(position);
    LayoutCells(previews);
}

// Keeps the visible items in view when the number of columns or the height of the window changes.
void CKpxPrvListCtrl::keepPlace(const ThumbnailGrid& old, bool focusWasShown) {
    const bool hasOtherRows = old.columns() != grid.columns() || old.rowPitch() != grid.rowPitch();
    if (hasOtherRows) scrollPosition = topItem / grid.columns() * grid.rowPitch();
    const bool isSized = hasOtherRows || old.window.cy != grid.window.cy;
    const int focus = isSized && focusWasShown ? indexOf(owner->GetFocusedItem()) : -1;
    if (focus >= 0) scrollPosition = grid.positionFor(focus, scrollPosition);
}

int CKpxPrvListCtrl::indexOf(KpxItem item) const {
    int index = 0;
    for (KpxItem each = nullptr; (each = KpxFolderGetNextItem(folder, each)); ++index)
        if (each == item) return index;
    return -1;
}

void CKpxPrvListCtrl::OnVScroll(int code) {
    if (!folder || !grid.needsScrolling()) return;
    if (code != SB_ENDSCROLL) KillTimer(*this, RenameTimer); // the wheel's end may come after the next click
    const int line = px(lineStep), page = std::max(grid.page() - line, line);
    int position = scrollPosition;
    switch (code) {
    case SB_LINEUP: position -= line; break;
    case SB_LINEDOWN: position += line; break;
    case SB_PAGEUP: position -= page; break;
    case SB_PAGEDOWN: position += page; break;
    case SB_TOP: position = 0; break;
    case SB_BOTTOM: position = grid.lastPosition(); break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK: {
        SCROLLINFO info{SIF_TRACKPOS};
        GetScrollInfo(*this, SB_VERT, &info);
        position = info.nTrackPos;
        break;
    }
    }
    isScrolling = code != SB_ENDSCROLL;
    ScrollTo(position, isScrolling ? Previews::Kept : Previews::All);
}

// One notch scrolls by one line. Touch pads send many small fractions of a notch.
void CKpxPrvListCtrl::OnMouseWheel(UINT, int delta) {
    if (!folder || !grid.needsScrolling()) return;
    KillTimer(*this, RenameTimer);
    wheelRest += delta * px(lineStep);
    const int way = wheelRest / notch;
    wheelRest %= notch;
    SetTimer(*this, WheelTimer, wheelRestTime); // restarted with each movement
    isScrolling = true;
    ScrollTo(scrollPosition - way, Previews::Kept);
}

void CKpxPrvListCtrl::OnTimer(uintptr_t id) {
    KillTimer(*this, id);
    if (id == WheelTimer) OnVScroll(SB_ENDSCROLL);
    if (id == TypingTimer) typed.clear();
    if (id == KeysTimer) keysAreNew = false;
    // After the click, the user may have opened the picture, a dialog or a menu, which holds the mouse.
    if (id == RenameTimer && GetFocus() == *this && !GetCapture()) BeginRename(owner->GetFocusedItem());
}

bool CKpxPrvListCtrl::EnsureVisible(KpxItem item) {
    if (!folder || !item || !layout) return false;
    const int index = indexOf(item);
    if (index < 0) return false;
    const int position = std::clamp(grid.positionFor(index, scrollPosition), 0, grid.lastPosition());
    if (position == scrollPosition) return false;
    ScrollTo(position, Previews::All);
    return true;
}
