// Mouse and keyboard input of the thumbnail view. The owner changes the selection accordingly.
#include <algorithm>

#include "KPX5Res_browser_ids.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/browser/thumbnail_frames.h"
#include "photo_browser/browser/thumbnail_marks.h"
#include "platform/base/text.h"
#include "platform/graphics/scale.h"
#include "platform/windows/item_drag.h"

namespace {
constexpr UINT typingPause = 1000; // milliseconds
constexpr int menuOffset = 30;

// The high bit of GetKeyState makes its result negative while the key is down. The low bit, which
// tells a toggle state, doesn't change the sign and so is ignored.
bool isDown(int key) { return GetKeyState(key) < 0; }
} // namespace

// Walks the whole list of laid out cells, so it finds just items that have a cell at present; null
// means that the point lies beside them.
const ThumbnailCell* CKpxPrvListCtrl::cellAt(POINT point) const {
    for (const auto* node = cells.GetFirst(); node; node = cells.GetNext(node))
        if (node->item.place.contains(point)) return &node->item;
    return nullptr;
}

// ---- mouse ----------------------------------------------------------------------------------------------------------

void CKpxPrvListCtrl::begin(int button, UINT keys, POINT point) {
    // A rename still waiting from the previous click must not start in the middle of this press.
    KillTimer(*this, RenameTimer);
    // Has to be read before SetFocus, which runs OnSetFocus at once and sets keysAreNew. A press
    // that follows soon after the view got the focus counts as one without focus, until KeysTimer
    // ends that state.
    const bool hadFocus = GetFocus() == *this && !keysAreNew;
    SetFocus(*this);
    SetCapture(*this);
    const ThumbnailCell* hit = cellAt(point);
    // Keeps a copy of the cell, not a pointer, since the layout may change before the button is
    // released. The selected state is also taken now, before a handler changes the selection.
    press = {button, keys, point, hit ? *hit : ThumbnailCell(), hit && owner->IsSelected(hit->item), hadFocus};
    // Outlives press, which release() empties; a double click needs the item of the first click.
    pressed = press.cell.item;
}

// Shows that more items may be added while a search runs.
Answer CKpxPrvListCtrl::OnSetCursor() {
    if (!owner || !owner->IsSearching()) return {};
    SetCursor(LoadCursor(StockCursor::AppStarting));
    return true;
}

// Empties press, so that its button is 0 and later moves and button releases are ignored until
// begin() fills it again. The capture is given back only if this window still holds it, as another
// may have taken it since.
CKpxPrvListCtrl::Press CKpxPrvListCtrl::release() {
    const Press ended = std::exchange(press, {});
    if (GetCapture() == *this) ReleaseCapture();
    return ended;
}

void CKpxPrvListCtrl::OnLButtonDown(UINT keys, POINT point) {
    begin(VK_LBUTTON, keys, point);
    if (press.cell.item) owner->GetContext().ExpectInEditor(folder, press.cell.item);
    // If the item is already selected or Ctrl is pressed, the selection changes only on release, since a drag of all
    // selected items may begin.
    if (press.cell.item && !press.wasSelected && !(keys & MK_CONTROL))
        owner->ClickItem(press.cell.item, keys & MK_SHIFT, false);
}

// A click on the name of the only selected item starts renaming, but not if the click has also focused the view. The
// timer waits for a double click.
void CKpxPrvListCtrl::OnLButtonUp(UINT, POINT point) {
    // Also skips the release after a drag or after a double click: in both cases press is already
    // empty.
    if (press.button != VK_LBUTTON) return;
    const Press ended = release();
    const KpxItem item = ended.cell.item;
    // Must be found out before ClickItem changes the selection. If A and B are selected and A is
    // clicked, B is found here, so no renaming follows.
    const bool wasAlone = ended.wasSelected && !owner->IsAnySelected([item](KpxItem each) { return each != item; });
    if (!item && ended.keys & (MK_SHIFT | MK_CONTROL)) return; // the click has just missed another item
    // The item may be null here: a plain click beside the items is passed on as well. An
    // unselected item clicked without Ctrl gets here after its first ClickItem on the press.
    owner->ClickItem(item, ended.keys & MK_SHIFT, ended.keys & MK_CONTROL);
    if (wasAlone && ended.hadFocus && owner->IsSelected(item) && layout->GetLabelRect(ended.cell.place).contains(point))
        SetTimer(*this, RenameTimer, GetDoubleClickTime());
}

void CKpxPrvListCtrl::OnMouseMove(UINT, POINT point) {
    if (!press.button || !press.cell.item) return;
    // A drag needs both: the pointer has left the pressed cell, and isItemDrag accepts the
    // distance.
    if (press.cell.place.contains(point) || !isItemDrag(press.point, point)) return;
    // Ends the press before the drag, so that further moves don't start a second one and the
    // button's release doesn't count as a click.
    const Press dragged = release();
    // This is the case of an unselected item pressed with Ctrl: the press left the selection
    // alone, so the item is added now, before the selection is dragged.
    if (dragged.button == VK_LBUTTON && !owner->IsSelected(dragged.cell.item))
        owner->ClickItem(dragged.cell.item, dragged.keys & MK_SHIFT, true);
    const Holder<CDropTargetBase> own = dropTarget; // the view may be destroyed during the drag
    owner->StartDrag(&own->dragIdentity);
}

// Windows sends this in place of the second button press, so begin() doesn't run and the release
// that follows finds an empty press.
void CKpxPrvListCtrl::OnLButtonDblClk(UINT keys, POINT point) {
    KillTimer(*this, RenameTimer);
    // The first click may have scrolled, to bring the item into sight.
    const BrowserItem* first = GetBrowserItem(folder, pressed);
    const ThumbnailCell* hit = first && first->cell ? &first->cell->item : cellAt(point);
    if (!hit) return;
    const KpxItem item = hit->item;
    KpxItemInfo info;
    if (KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons | KpxReadIndicators)) {
        // Uses the same slots and picture rectangle as DrawCell, so a mark is hit exactly where it
        // is painted.
        for (const ThumbnailMark& mark : GetMarkSlots(info, layout->GetPictureRect(hit->place))) {
            if (mark.kind == SkinMark::Shortcut || !mark.place.contains(point)) continue;
            const UINT command = mark.kind == SkinMark::Description  ? KPX5Res_ids::EditDescription
                                 : mark.kind == SkinMark::CameraData ? KPX5Res_ids::ShowCameraData
                                                                     : KPX5Res_ids::PlayAudioNote;
            // With its command disabled, the mark acts like the rest of the picture, and the item
            // is opened below.
            if (!IsCommandEnabled(GetParent(*this), command)) break;
            SendMessage(GetParent(*this), WM_COMMAND, command);
            return;
        }
    }
    owner->OpenItem(item, {.inPlace = !(keys & MK_CONTROL)});
}

// With Ctrl alone, a press on an item leaves the selection as it is. Otherwise a selected item
// keeps the others selected, so that the menu is for all of them, and an unselected one replaces
// them.
void CKpxPrvListCtrl::OnRButtonDown(UINT keys, POINT point) {
    begin(VK_RBUTTON, keys, point);
    if (!press.cell.item)
        owner->SetFocusItem(nullptr, ReportSelection | ClearSelection);
    else if (keys & MK_SHIFT || !(keys & MK_CONTROL))
        owner->SetFocusItem(press.cell.item, ReportSelection | MoveFocus | SelectFocused |
                                                 (press.wasSelected ? KeepSelection : ClearSelection));
}

Answer CKpxPrvListCtrl::OnRButtonUp(UINT, POINT point) {
    if (press.button != VK_RBUTTON) return {};
    // The mouse must be free before the menu opens, because the menu captures it itself.
    release();
    trackMenu(point);
    return 0;
}

// Takes a point in the view's client coordinates; the owner gets it in those of the parent window.
void CKpxPrvListCtrl::trackMenu(POINT point) {
    MapWindowPoints(*this, GetParent(*this), &point, 1);
    owner->TrackItemMenu(point);
}

void CKpxPrvListCtrl::OnContextMenu(HWND, POINT point) {
    // Windows passes -1, -1 if the menu was called with the keyboard. The place is then the middle
    // of the newest selected item, or a fixed offset from the corner if there is no such item or
    // it has no cell.
    if (point != POINT{-1, -1}) {
        ScreenToClient(*this, &point);
        return trackMenu(point);
    }
    point = {px(menuOffset), px(menuOffset)};
    if (const KpxItem item = owner->GetNewestSelected()) {
        // Scrolling lays out the cells again, so the cell is looked up only afterwards.
        EnsureVisible(item);
        if (const BrowserItem* record = GetBrowserItem(folder, item); record && record->cell) {
            const RECT& place = record->cell->item.place;
            point = {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
        }
    }
    trackMenu(point);
}

// ---- keys -----------------------------------------------------------------------------------------------------------

// Returns null if the key doesn't move the focus.
KpxItem CKpxPrvListCtrl::targetOf(int key) const {
    const KpxItem from = owner->GetFocusedItem();
    // The sign of count gives the direction. With 10 items in 4 columns and the focus at index 7,
    // Down passes 8 and 9, finds no next item and returns 7, so the focus stays in its column.
    // Page Down from there stops at 9 instead.
    const auto step = [&](int count, bool stopsAtEnd) {
        KpxItem item = from;
        for (; count != 0; count += count > 0 ? -1 : 1) {
            const KpxItem next = count > 0 ? KpxFolderGetNextItem(folder, item) : KpxFolderGetPrevItem(folder, item);
            if (!next) return stopsAtEnd ? item : from;
            item = next;
        }
        return item;
    };
    // Moves by whole rows, so that the column stays the same.
    const int page = std::max(1, int(grid.visibleRows())) * grid.columns();
    // Starting from null, the next item is the first of the folder and the previous one the last.
    const KpxItem first = KpxFolderGetNextItem(folder, nullptr), last = KpxFolderGetPrevItem(folder, nullptr);
    switch (key) {
    case VK_HOME: return first;
    case VK_END: return last;
    case VK_PRIOR: return from ? step(-page, true) : first;
    case VK_NEXT: return from ? step(page, true) : last;
    case VK_LEFT: return from ? step(-1, true) : first;
    case VK_RIGHT: return from ? step(1, true) : first;
    case VK_UP: return from ? step(-grid.columns(), false) : first;
    case VK_DOWN: return from ? step(grid.columns(), false) : first;
    default: return nullptr;
    }
}

Answer CKpxPrvListCtrl::OnKeyDown(int key) {
    KillTimer(*this, RenameTimer);
    const bool shift = isDown(VK_SHIFT), control = isDown(VK_CONTROL);
    if (key == VK_SPACE) {
        owner->NavigateTo(nullptr, shift, control, true);
    } else {
        const KpxItem target = targetOf(key);
        // Leaves before typed is cleared. Letters pass through here ahead of OnChar, and clearing
        // the text for them would cut each search to a single letter.
        if (!target) return {};
        const bool hasFocus = owner->GetFocusedItem();
        // Without a focused item there is nothing to extend or keep, so Shift and Ctrl are
        // ignored.
        owner->NavigateTo(target, shift && hasFocus, control && hasFocus, false);
    }
    typed.clear();
    return 0;
}

void CKpxPrvListCtrl::OnChar(char32_t character) {
    // Control characters and the space don't join the searched name; OnKeyDown handles the space
    // as a selection key.
    if (character <= ' ' || character == 127) return;
    appendCodePoint(typed, character);
    // Setting a running timer again restarts it, so the pause counts from the last character.
    SetTimer(*this, TypingTimer, typingPause); // after this pause, typing searches for a new name
    // After "i" and "m" the owner is asked for "im*".
    owner->TypeAhead(typed + "*");
}

void CKpxPrvListCtrl::OnSetFocus() {
    // Set before the click's own handling goes on; begin() and KeysTimer rely on it to tell a
    // click that merely focuses the view.
    keysAreNew = true;
    SetTimer(*this, KeysTimer, GetDoubleClickTime());
    Default();
    if (owner) owner->ActivateBrowser();
}
