// Handles the user's input in list boxes.
#include <algorithm>

#include "look_tokens.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/list_box.h"
#include "platform/windows/controls/list_box_control.h"
#include "platform/windows/item_drag.h"

// Notices that a combo box or a list with check boxes depends on bypass this test and call
// notify() directly.
void ListBox::tell(int notice) const {
    if (hasStyle(LBS_NOTIFY)) notify(notice);
}

// Doesn't scroll: after a click on an item that is cut off, a double-click would hit the next one.
void ListBox::choose(int index, Reach reach) {
    if (!list.has(index)) return;
    focusItem = index;
    repaint();
    if (hasStyle(LBS_NOSEL)) return;
    if (!many()) {
        // In a single-selection list, `reach` has no effect, and choosing the selected item again
        // sends no notice.
        if (current == index) return;
        current = index;
        if (!hotTrack) tell(LBN_SELCHANGE);
        return;
    }
    if (reach == Reach::Toggle) {
        list.items[size_t(index)].selected ^= true;
    } else {
        // Moving the anchor first makes the range below a single item, so all others lose their
        // selection. With Reach::Range, anchor 5 and index 2 select items 2 to 5.
        if (reach == Reach::One) anchorItem = index;
        auto [first, last] = std::minmax(anchorItem, index);
        for (int i = 0; i < list.count(); ++i)
            list.items[size_t(i)].selected = i >= first && i <= last;
    }
    // A range keeps its anchor, so the next one starts from the same item and can shrink or turn
    // round.
    if (reach != Reach::Range) anchorItem = index;
    tell(LBN_SELCHANGE);
}

void ListBox::toggleCheck(int index) {
    if (!list.has(index)) return;
    int& check = list.items[size_t(index)].check;
    // Any state other than 0 becomes 0, and 0 becomes 1.
    check = !check;
    repaint();
    notify(CLBN_CHKCHANGE);
}

// ---- the open list of a combo box -------------------------------------------------------------------------------

void ListBox::holdPointer(bool on) {
    // Set before the capture changes: releasing it can lead to captureLost(), which would report a
    // cancelled list if hotTrack were still on.
    hotTrack = on;
    wasPressed = false;
    if (on)
        SetCapture(window);
    else if (GetCapture() == window)
        ReleaseCapture();
}

void ListBox::captureLost() {
    dragging = false;
    // While the scroll bar is in use, the list loses the capture without being closed; `scrolling`
    // marks that time.
    if (hotTrack && !scrolling) notify(LBN_SELCANCEL);
}

bool ListBox::pressedOutside(POINT point) {
    if (client().contains(point)) return false;
    RECT whole;
    POINT screen = point;
    ClientToScreen(window, &screen);
    GetWindowRect(window, &whole);
    if (!whole.contains(screen)) {
        notify(LBN_SELCANCEL);
        return true;
    }
    // While the pointer is captured, the frame gets no messages, so its scroll bar is handled here.
    scrolling = true;
    // Handles the scroll bar until the call returns, with the hit test telling which part of the
    // frame was pressed.
    SendMessage(window, WM_NCLBUTTONDOWN, WPARAM(SendMessage(window, WM_NCHITTEST, 0, MAKELPARAM(screen.x, screen.y))),
                MAKELPARAM(screen.x, screen.y));
    scrolling = false;
    // The scroll bar may have taken the capture, so it is set again, unless the window or the
    // tracking has ended meanwhile.
    if (alive() && hotTrack) SetCapture(window);
    return true;
}

// ---- the pointer and keys ---------------------------------------------------------------------------------------

void ListBox::pressed(POINT point, unsigned keys, bool twice) {
    if (hotTrack) {
        wasPressed = true;
        pressedOutside(point);
        return;
    }
    SetFocus(window);
    int index = indexAt(point);
    // Taking the focus notifies the parent, which may destroy the window.
    if (!alive() || index < 0) return;
    if (hasChecks() && point.x < px(look::check + look::spaceInline)) {
        choose(index, Reach::One);
        // choose() may notify the parent as well, hence the second test.
        if (alive()) toggleCheck(index);
        return;
    }
    bool control = keys & MK_CONTROL, shift = keys & MK_SHIFT;
    dragging = true;
    SetCapture(window);
    // With LBS_MULTIPLESEL every click toggles, whatever keys are down. Otherwise Ctrl takes
    // precedence over Shift.
    choose(index, hasStyle(LBS_MULTIPLESEL) || control ? Reach::Toggle : shift ? Reach::Range : Reach::One);
    if (twice && alive()) tell(LBN_DBLCLK);
}

void ListBox::moved(POINT point, unsigned) {
    int index = indexAt(point);
    if (hotTrack) {
        if (index >= 0 && index != current && client().contains(point)) {
            current = focusItem = index; // only highlighted: the item isn't selected before the click
            repaint();
        }
        return;
    }
    if (!dragging || hasStyle(LBS_MULTIPLESEL)) return;
    // Above the list, the item before the first visible one is meant, so that dragging scrolls up
    // step by step; at the very top, -1 is clamped to 0. Below the items, it is the last one.
    if (index < 0) index = point.y < 0 ? down.position() - 1 : list.count() - 1;
    if (index != focusItem) chooseAndShow(std::clamp(index, 0, list.count() - 1), Reach::Range);
}

void ListBox::released(POINT point, unsigned) {
    POINT screen = point;
    ClientToScreen(window, &screen);
    // A release without a press since the capture began may belong to the click that opened the
    // list; isOpeningClick() decides that.
    const bool isPick = hotTrack && (wasPressed || !isOpeningClick(screen));
    if (isPick && client().contains(point) && indexAt(point) >= 0) notify(LBN_PICKED);
    if (!dragging) return;
    dragging = false;
    ReleaseCapture();
}

bool ListBox::keyDown(int key) {
    // One item less than a page, so that one stays visible for orientation: a page of 10 moves by
    // 9.
    int next = focusItem, page = std::max(1, down.pageSize() - 1);
    switch (key) {
    case VK_UP:
    case VK_LEFT: next -= 1; break;
    case VK_DOWN:
    // As long as nothing is selected, the first press selects the focused item itself instead of
    // skipping it.
    case VK_RIGHT: next += current < 0 && !many() ? 0 : 1; break;
    case VK_PRIOR: next -= page; break;
    case VK_NEXT: next += page; break;
    case VK_HOME: next = 0; break;
    case VK_END: next = list.count() - 1; break;
    default: return false;
    }
    bool shift = GetKeyState(VK_SHIFT) < 0;
    // In an empty list this gives 0, which choose() ignores.
    chooseAndShow(std::clamp(next, 0, std::max(0, list.count() - 1)), shift && many() ? Reach::Range : Reach::One);
    return true;
}

bool ListBox::character(char32_t character) {
    if (character == ' ' && hasChecks()) {
        toggleCheck(focusItem);
        return true;
    }
    if (character == ' ' && hasStyle(LBS_MULTIPLESEL)) {
        chooseAndShow(focusItem, Reach::Toggle);
        return true;
    }
    if (character < ' ' || !hasTexts()) return false;
    auto [start, behindCurrent] = typeAhead.add(character);
    // The search starts behind the given item. With the focus on 4 it begins at 5 if behindCurrent
    // is set, otherwise at 4, so that the focused item may match again.
    int found = list.findStart(start, behindCurrent ? focusItem : focusItem - 1);
    if (found >= 0) chooseAndShow(found, Reach::One);
    return true;
}

void ListBox::focusChanged(bool got) { tell(got ? LBN_SETFOCUS : LBN_KILLFOCUS); }
