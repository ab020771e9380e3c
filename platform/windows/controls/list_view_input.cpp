// How the user selects, checks, drags and renames items of a list view.
#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/in_place_edit.h"
#include "platform/windows/controls/list_view_control.h"

// Doesn't scroll: after a click on an item that is cut off, a double-click would hit the next one.
void ListView::choose(int index, Reach reach) {
    if (!at(index)) return;
    // With single selection a toggle or a range becomes a plain choice, but the focus can still
    // move alone.
    if (reach == Reach::Toggle && hasStyle(LVS_SINGLESEL)) reach = Reach::One;
    if (reach == Reach::Range && hasStyle(LVS_SINGLESEL)) reach = Reach::One;
    if (reach == Reach::FocusOnly || reach == Reach::Toggle) {
        // Toggling flips the selected bit: 2 becomes 0, and 0 becomes 2. FocusOnly passes the
        // present bit on unchanged, so one call can set both states.
        UINT bits = reach == Reach::Toggle ? ~at(index)->state & LVIS_SELECTED : at(index)->state & LVIS_SELECTED;
        anchorItem = index;
        setState(index, bits | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    } else {
        // A range works in both directions: with the anchor at 5 and the index 2, items 2 to 5 end
        // up selected. A plain choice is a range of one item.
        const int begin = reach == Reach::One ? index : std::max(anchorItem, 0);
        // Each setState() notifies the parent, which may insert or delete rows. The anchor is
        // therefore remembered as a row and looked up again at the end; it becomes -1 if the row
        // has gone.
        const Row* anchor = at(begin);
        auto [first, last] = std::minmax(begin, index);
        // Deselects other items first, so that a parent that counts the selection never gets too many.
        for (int i = 0; i < count(); ++i)
            if ((i < first || i > last) && at(i)->state & LVIS_SELECTED) setState(i, 0, LVIS_SELECTED);
        for (int i = first; i <= last && i < count(); ++i)
            if (i != index) setState(i, LVIS_SELECTED, LVIS_SELECTED);
        // The chosen item comes last and gets selection and focus together, when the rest of the
        // range is already selected.
        setState(index, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        if (alive()) anchorItem = indexOf(anchor);
    }
}

void ListView::chooseByKey(int index, Reach reach) {
    choose(index, reach);
    // The parent may have destroyed the list or deleted the item while it was notified.
    if (alive() && at(index)) show(index);
}

void ListView::toggleCheck(int index) {
    if (!at(index)) return;
    // Image 2 means checked, and anything else counts as unchecked: 0x2000 becomes 0x1000, while
    // 0x1000 and 0 become 0x2000.
    bool on = (at(index)->state & LVIS_STATEIMAGEMASK) == INDEXTOSTATEIMAGEMASK(2);
    setState(index, INDEXTOSTATEIMAGEMASK(on ? 1 : 2), LVIS_STATEIMAGEMASK);
}

void ListView::focusChanged(bool got) {
    NMHDR notice;
    notify(got ? NM_SETFOCUS : NM_KILLFOCUS, notice);
}

// ---- the pointer ------------------------------------------------------------------------------------------------

void ListView::pressed(POINT point, unsigned keys, bool twice) {
    // Has to be read before SetFocus(), which would make it true for every click. A click that
    // merely brings the focus to the list mustn't begin renaming.
    const bool hadFocus = hadKeys();
    SetFocus(window);
    if (!alive()) return;
    LVHITTESTINFO hit{point};
    int index = hitTest(hit);
    // Remembered as a row, not as an index, since rows may be moved or deleted before the button
    // is released.
    pressedRow = at(index);
    pressedReach.reset();
    pressedToEdit = false;
    if (index < 0) {
        // With Ctrl or Shift the selection stays, and a frame adds to it.
        if (!(keys & (MK_CONTROL | MK_SHIFT)))
            for (int i = 0; i < count(); ++i)
                setState(i, 0, LVIS_SELECTED);
        if (alive()) tell(twice ? NM_DBLCLK : NM_CLICK, -1, 0, point);
        if (alive() && !twice) startFrame(point);
        return;
    }
    // A click on the check box changes neither selection nor focus, and it can't begin a drag.
    if (hit.flags == LVHT_ONITEMSTATEICON) {
        toggleCheck(index);
        return;
    }
    const Reach reach = keys & MK_SHIFT ? Reach::Range : keys & MK_CONTROL ? Reach::Toggle : Reach::One;
    if (at(index)->state & LVIS_SELECTED && !twice) { // the press may begin a drag of all selected items
        // released() applies this if no drag has begun. With five items selected, a plain press on
        // one of them keeps all five for dragging, and the release then leaves just that one.
        pressedReach = reach;
        bool onName = !hit.iSubItem && hit.flags == LVHT_ONITEMLABEL;
        // Renaming needs a plain click on the name in the first column, of the item that already
        // had the focus in a list that already had it.
        pressedToEdit = reach == Reach::One && hadFocus && focusItem == index && onName;
        if (reach == Reach::One) setState(index, LVIS_FOCUSED, LVIS_FOCUSED);
    } else
        choose(index, reach);
    if (!alive()) return;
    if (twice)
        tell(NM_DBLCLK, index, hit.iSubItem, point);
    else
        waitForDrag(1, point);
}

void ListView::released(POINT point, unsigned keys) {
    // Losing the capture leads to captureLost(), which ends the frame.
    if (frameStart) ReleaseCapture();
    // Asked before the base class handles the release, because it tells a click from the end of a
    // drag.
    bool clicked = dragWaits();
    ItemView::released(point, keys);
    int index = indexOf(pressedRow);
    if (!clicked || index < 0) return;
    LVHITTESTINFO hit{point};
    hitTest(hit); // for the column
    if (const auto reach = std::exchange(pressedReach, {})) {
        // The second search begins behind the first selected item, so it finds nothing if that is
        // the only one. With items 3 and 7 selected it finds 7, and the click selects a single
        // item instead of renaming.
        if (pressedToEdit && hasStyle(LVS_EDITLABELS) && next(next(-1, LVNI_SELECTED), LVNI_SELECTED) < 0)
            waitForEdit();
        else
            choose(index, *reach);
    }
    if (alive()) tell(NM_CLICK, index, hit.iSubItem, point);
}

void ListView::moved(POINT point, unsigned keys) {
    if (frameStart) {
        frameEnd = point;
        return selectInFrame();
    }
    ItemView::moved(point, keys);
    // The base class may begin a drag, during which the parent can destroy the list. While a press
    // may still become a drag, no tip is shown.
    if (!alive() || dragWaits()) return;
    int index = indexAt(point);
    // The tip is about the name, so in report mode just the first column counts, not the whole
    // row.
    RECT place = index < 0 ? RECT{} : mode() == LVS_REPORT ? columnRect(index, 0) : boundsOf(index);
    bool over = place.contains(point);
    // 0 means no item, so the number is the index plus one; tipText() subtracts it again.
    tip.over(window, over ? uintptr_t(index + 1) : 0, place);
}

// The tip of a name that is cut off is the whole name.
void ListView::tipText(NMTTDISPINFO& question) {
    int index = int(question.hdr.idFrom) - 1;
    if (!at(index)) return;
    std::string name = ask(index, 0);
    RECT label = partsOf(index).label;
    // The label includes some space around the text, which is taken off. A text that fits its
    // label is still cut off if the label reaches beyond the window. Otherwise no text is set.
    int room = label.width() - px(mode() == LVS_REPORT ? 6 : 8);
    if (textSize(font(), name).cx > room || label.left + room > client().right) question.lpszText = std::move(name);
}

void ListView::rightPressed(POINT point) {
    LVHITTESTINFO hit{point};
    int index = hitTest(hit);
    // A right press on a selected item keeps the whole selection, so that a menu can apply to all
    // of it. On another item it selects that one alone, and on empty space nothing.
    pressedRow = at(index);
    if (index < 0)
        for (int i = 0; i < count(); ++i)
            setState(i, 0, LVIS_SELECTED);
    else if (!(at(index)->state & LVIS_SELECTED))
        choose(index, Reach::One);
    else
        setState(index, LVIS_FOCUSED, LVIS_FOCUSED);
}

bool ListView::rightClicked(POINT point) {
    LVHITTESTINFO hit{point};
    hitTest(hit); // for the column
    // Reports the item that was pressed, or -1 if there was none or it has gone; the column comes
    // from the place of the release.
    return tell(NM_RCLICK, indexOf(pressedRow), hit.iSubItem, point);
}

void ListView::dragStarts(int button, POINT place) {
    const int index = indexOf(pressedRow);
    if (index >= 0) tell(button == 1 ? LVN_BEGINDRAG : LVN_BEGINRDRAG, index, 0, place);
}

// ---- a frame around items ---------------------------------------------------------------------------------------

namespace {
constexpr uintptr_t frameTimer = 43;
// In milliseconds: the time between two scrolling steps while the pointer is outside.
constexpr UINT scrollEvery = 80;
} // namespace

void ListView::startFrame(POINT point) {
    if (hasStyle(LVS_SINGLESEL)) return;
    left();
    // selectInFrame() compares with this state, so an item that the frame leaves again gets back
    // what it had before.
    for (const auto& row : rows)
        row->wasSelected = row->state & LVIS_SELECTED;
    const POINT by = scrolledBy();
    // Stored relative to the content: a press at 50 in a list scrolled by 200 gives 250, and after
    // scrolling on to 300 the corner is at -50.
    frameStart = {point.x + by.x, point.y + by.y};
    frameEnd = point;
    SetCapture(window);
    SetTimer(window, frameTimer, scrollEvery);
}

POINT ListView::scrolledBy() const {
    // In report mode the vertical position counts rows, not pixels: position 3 with rows of 20
    // pixels means 60.
    return {across.position(), down.position() * (mode() == LVS_REPORT ? rowHeight : 1)};
}

RECT ListView::frameRect() const {
    const POINT by = scrolledBy();
    // The braces matter: this form of std::minmax returns values, whereas the one with two
    // arguments would return references to temporaries.
    const auto [left, right] = std::minmax({frameStart->x - by.x, frameEnd.x});
    const auto [top, bottom] = std::minmax({frameStart->y - by.y, frameEnd.y});
    // Right and bottom are exclusive, so the added pixel keeps the frame from being empty when
    // both corners coincide.
    return {left, top, right + 1, bottom + 1};
}

void ListView::selectInFrame() {
    const RECT frame = frameRect();
    const auto isTouched = [&](const RECT& part) { return !intersection(frame, part).empty(); };
    // Both conditions are checked again for each item, since the parent is notified inside the
    // loop and may delete items or the list.
    for (int i = 0; alive() && i < count(); ++i) {
        bool isChosen = at(i)->wasSelected;
        // The bounds are tested first because partsOf() may have to request the text from the
        // parent. The empty part of a row doesn't count as touched.
        if (!isChosen && isTouched(boundsOf(i))) {
            const Parts parts = partsOf(i);
            isChosen = isTouched(parts.icon) || isTouched(parts.label);
        }
        setState(i, isChosen ? UINT(LVIS_SELECTED) : 0, LVIS_SELECTED);
    }
    if (alive()) repaint();
}

// Scrolls as long as the pointer is outside.
void ListView::timer(uintptr_t id) {
    if (id != frameTimer) return ItemView::timer(id);
    RECT area = client();
    // The header counts as outside, so the list scrolls up while the pointer is above the rows.
    area.top += headerHeight;
    if (!frameStart || area.contains(frameEnd)) return;
    const bool isAbove = frameEnd.y < area.top, isLeft = frameEnd.x < area.left;
    if (isAbove || frameEnd.y >= area.bottom) SendMessage(window, WM_VSCROLL, isAbove ? SB_LINEUP : SB_LINEDOWN);
    if (isLeft || frameEnd.x >= area.right) SendMessage(window, WM_HSCROLL, isLeft ? SB_LINEUP : SB_LINEDOWN);
    // The frame is compared with the places of the items, which must match the new scroll
    // position.
    settle();
    selectInFrame();
}

void ListView::captureLost() {
    ItemView::captureLost();
    if (!frameStart) return;
    frameStart.reset();
    KillTimer(window, frameTimer);
    repaint();
    // Nothing to do if the focused item is itself selected.
    if (next(-1, LVNI_SELECTED | LVNI_FOCUSED) >= 0) return;
    // Keys continue from a selected item. It should be in sight, since the parent may scroll to the focused item.
    RECT area = client();
    area.top += headerHeight;
    int chosen = next(-1, LVNI_SELECTED);
    // Takes the first selected item whose full height is in sight, or else the first selected one.
    for (int i = chosen; i >= 0; i = next(i, LVNI_SELECTED))
        if (intersection(boundsOf(i), area).height() == boundsOf(i).height()) {
            chosen = i;
            break;
        }
    if (chosen < 0) return;
    anchorItem = chosen;
    setState(chosen, LVIS_FOCUSED, LVIS_FOCUSED);
}

// ---- keys -------------------------------------------------------------------------------------------------------

int ListView::neighbour(int index, int key) const {
    bool report = mode() == LVS_REPORT, list = mode() == LVS_LIST;
    // In list mode items run down and then continue in the next column, so with 10 per column the
    // right key goes from 3 to 13. With icons they run sideways, so with 4 per line the down key
    // goes from 3 to 7. The result may be out of range; keyDown() ignores it then.
    int side = report ? 0 : list ? perLine : 1, line = report || list ? 1 : perLine;
    // A page in report mode is one row short, so that a row stays in sight for orientation. The
    // minimum of 1 lets the keys work in a tiny window, and also prevents a division by 0.
    int page = report ? std::max(1, down.pageSize() - 1)
               : list ? perLine * std::max<int>(1, client().width() / std::max<int>(cell.cx, 1))
                      : perLine * std::max<int>(1, client().height() / std::max<int>(cell.cy, 1));
    switch (key) {
    case VK_LEFT: return index - side;
    case VK_RIGHT: return index + side;
    case VK_UP: return index - line;
    case VK_DOWN: return index + line;
    case VK_PRIOR: return std::max(0, index - page);
    case VK_NEXT: return std::min(count() - 1, index + page);
    case VK_HOME: return 0;
    default: return count() - 1;
    }
}

bool ListView::keyDown(int key) {
    cancelEdit();
    // neighbour() depends on the page size and the items per line, which must be current.
    settle();
    bool control = GetKeyState(VK_CONTROL) < 0, shift = GetKeyState(VK_SHIFT) < 0;
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        if (mode() == LVS_REPORT) {
            SendMessage(window, WM_HSCROLL, key == VK_LEFT ? SB_LINEUP : SB_LINEDOWN);
            return true;
        }
        break;
    case VK_UP:
    case VK_DOWN:
    case VK_PRIOR:
    case VK_NEXT:
    case VK_HOME:
    case VK_END: break;
    case VK_RETURN: tell(NM_RETURN, focusItem); return true;
    default: return false;
    }
    // Without a focused item the keys begin at the first one, except End, which goes to the last.
    int index = focusItem < 0 && key != VK_END ? 0 : neighbour(focusItem, key);
    if (at(index)) chooseByKey(index, shift ? Reach::Range : control ? Reach::FocusOnly : Reach::One);
    return true;
}

bool ListView::character(char32_t character) {
    if (character < ' ') return false;
    bool control = GetKeyState(VK_CONTROL) < 0;
    // Ctrl+Space toggles the selection, and Space alone the check box. In a list without check
    // boxes, Space belongs to the typed text.
    if (character == ' ' && (control || hasChecks())) {
        control ? chooseByKey(focusItem, Reach::Toggle) : toggleCheck(focusItem);
        return true;
    }
    auto [start, behindCurrent] = typeAhead.add(character);
    LVFINDINFO wanted;
    wanted.flags = LVFI_STRING | LVFI_PARTIAL | LVFI_WRAP;
    wanted.psz = start;
    // find() begins behind the given index. With the focus on 5, passing 5 searches from 6, while
    // passing 4 lets item 5 match again as the typed text grows.
    int found = find(behindCurrent ? focusItem : focusItem - 1, wanted);
    if (found >= 0) chooseByKey(found, Reach::One);
    return true;
}

// ---- renaming ---------------------------------------------------------------------------------------------------

void ListView::editByClick() { editLabel(focusItem); }

HWND ListView::editLabel(int index) {
    if (!hasStyle(LVS_EDITLABELS) || !at(index)) return nullptr;
    // Ends a field that is still open, before `edited` is set to another row.
    if (editor) SendMessage(editor, WM_KILLFOCUS);
    show(index);
    NMLVDISPINFO notice;
    notice.item.iItem = index;
    notice.item.lParam = at(index)->param;
    notice.item.pszText = ask(index, 0);
    std::string before = notice.item.pszText;
    // The parent can refuse by its answer, or delete the item while it is asked.
    if (notify(LVN_BEGINLABELEDIT, notice.hdr) || !at(index)) return nullptr;
    // Must be set before editorPlace(), which looks for this row.
    edited = at(index);
    InPlaceEdit options;
    options.place = *editorPlace();
    options.place.right = std::min<int>(options.place.right, client().right);
    editor = editInPlace(window, before, options, [this](bool accepted, const std::string& text) {
        editor = nullptr;
        const Row* row = std::exchange(edited, nullptr);
        // The pointer may be stale, so it is just compared until the index proves that the row
        // still exists.
        const int place = indexOf(row); // the parent may have moved or deleted the row meanwhile
        if (!alive() || place < 0) return;
        NMLVDISPINFO end;
        end.item.iItem = place;
        end.item.lParam = row->param;
        if (accepted) end.item.mask = LVIF_TEXT;
        if (accepted) end.item.pszText = text;
        // The name is stored if the parent agrees and the same row is still at this index after
        // the notice.
        if (notify(LVN_ENDLABELEDIT, end.hdr) && accepted && at(place) == row) textIn(*at(place), 0) = text;
        if (alive()) repaint();
    });
    return editor;
}

std::optional<RECT> ListView::editorPlace() {
    const int index = indexOf(edited);
    // Without the row there is no place for the field.
    if (index < 0) return {};
    RECT place = partsOf(index).label;
    place.left -= mode() == LVS_REPORT ? px(5) : px(1);
    if (mode() == LVS_REPORT && index < down.position()) { // out of sight, so the field mustn't cover the header
        place.top -= headerHeight;
        place.bottom -= headerHeight;
    }
    return place;
}
