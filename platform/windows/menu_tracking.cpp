// The message loop while menus are open.
#include <algorithm>
#include <cstdlib>
#include <utility>

#include "platform/base/text.h"
#include "platform/graphics/scale.h"
#include "platform/windows/focus.h"
#include "platform/windows/host.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/item_drag.h"
#include "platform/windows/menu_popup.h"
#include "platform/windows/modal_loop.h"

namespace {

// Runs one menu with its sub-menus until something is chosen or it is closed. The loop in run()
// passes messages to handle(), which sorts them into pointer, key, letter and timer methods; these
// change the levels and their selection, and end the loop by setting closed. The object lives on
// the stack of TrackPopupMenu(), and EndMenu() reaches it through the global pointer.
class MenuTracker {
public:
    MenuTracker(HWND owner, UINT flags, const RECT* exclude)
        : owner(owner)
        , flags(flags)
        , exclude(exclude ? *exclude : RECT{}) {}

    bool run(HMENU menu, POINT at);
    const MenuItem& result() const { return chosen; }
    void close();

private:
    // One timer on the root's window does two jobs: once the pointer has rested for 200 ms,
    // sub-menus open or close, and at an edge with more rows it scrolls every 50 ms, about 20
    // times a second.
    static constexpr uintptr_t hoverTimer = 0x4D55;
    static constexpr UINT hoverTime = 200, scrollTime = 50;

    bool open(HMENU menu, const std::function<RECT(SIZE)>& placeFor, int position);
    void openSubMenu(bool selectFirst);
    void closeBelow(size_t count);
    void select(size_t level, int index);
    void execute();

    bool handle(MSG& message);
    void pointerMoved(POINT screen);
    void pressed(POINT screen);
    void released(POINT screen, bool rightButton);
    void hovered();
    bool key(int code);
    void character(char32_t typed);
    bool answered(LRESULT answer);

    MenuPopup& last() { return *levels.back(); }
    size_t levelAt(POINT screen) const; // returns levels.size() if there is none
    RECT rootPlace(SIZE size, POINT at) const;
    RECT subPlace(SIZE size) const;

    const HWND owner;
    const UINT flags;
    const RECT exclude;
    // From the root at the front to the innermost sub-menu at the back, which gets the keys. It
    // isn't empty while the loop runs, since closeBelow() is called with at least 1; handle() and
    // last() rely on that.
    std::vector<std::unique_ptr<MenuPopup>> levels;
    POINT openedAt;
    bool wasMoved = false, wasPressed = false; // the pointer, since the menu opened
    bool closed = false;
    // Access keys are underlined once a key was pressed, including the one that has opened the menu.
    bool byKeys = GetKeyState(VK_F10) < 0 || GetKeyState(VK_MENU) < 0 || GetKeyState(VK_APPS) < 0;
    // A copy, because run() destroys the popups before the result is read.
    MenuItem chosen;
};

// EndMenu() clears this at once, but the owner below stays until TrackPopupMenu() returns. In
// between, another menu can open from within the loop that is ending.
MenuTracker* tracking = nullptr;
HWND trackingOwner = nullptr;

// Moves a menu onto the screen. The height is cut if necessary, as rows can be scrolled, but the
// width is kept: a menu that is too wide starts at the left edge. std::clamp() needs low <= high,
// hence std::max for x; for y, the limited height ensures it.
RECT fitted(RECT place, const RECT& screen) {
    int height = std::min<int>(place.height(), screen.height());
    int x = std::clamp<int>(place.left, screen.left, std::max<int>(screen.left, screen.right - place.width()));
    int y = std::clamp<int>(place.top, screen.top, screen.bottom - height);
    return {x, y, x + place.width(), y + height};
}

RECT MenuTracker::rootPlace(SIZE size, POINT at) const {
    RECT screen = host().screen(at).workArea;
    int x = at.x - (flags & TPM_RIGHTALIGN ? size.cx : flags & TPM_CENTERALIGN ? size.cx / 2 : 0);
    int y = at.y - (flags & TPM_BOTTOMALIGN ? size.cy : flags & TPM_VCENTERALIGN ? size.cy / 2 : 0);
    RECT place{x, y, x + size.cx, y + size.cy};
    if (exclude.empty()) {
        // If there isn't enough space below the point, the menu opens above it.
        if (place.bottom > screen.bottom && at.y - size.cy >= screen.top)
            place = {x, at.y - size.cy, x + size.cx, at.y};
        return fitted(place, screen);
    }
    // Fitting can push the menu over the excluded rectangle. With a button from 760 to 780, a
    // point at 780 and a screen ending at 800, the menu would cover the button; with TPM_VERTICAL
    // it then goes above and ends at 760, without it to one side.
    place = fitted(place, screen);
    RECT covered{std::max(place.left, exclude.left), std::max(place.top, exclude.top),
                 std::min(place.right, exclude.right), std::min(place.bottom, exclude.bottom)};
    if (covered.empty()) return place;
    if (flags & TPM_VERTICAL)
        y = exclude.bottom + size.cy <= screen.bottom ? exclude.bottom : exclude.top - size.cy;
    else
        x = exclude.right + size.cx <= screen.right ? exclude.right : exclude.left - size.cx;
    return fitted({x, y, x + size.cx, y + size.cy}, screen);
}

// Beside its row; on the other side if there isn't enough space.
RECT MenuTracker::subPlace(SIZE size) const {
    // The new sub-menu isn't in levels yet, so the last one is its parent.
    const MenuPopup& parent = *levels.back();
    RECT row = parent.rowOnScreen(parent.selected()), frame;
    GetWindowRect(parent.window(), &frame);
    RECT screen = host().screen({frame.left, frame.top}).workArea;
    // The frames overlap by one unit, and the 4 make up for the space above the first row, so that
    // this row is level with the parent's.
    int x = frame.right - px(1), y = row.top - px(4);
    if (x + size.cx > screen.right && frame.left + px(1) - size.cx >= screen.left) x = frame.left + px(1) - size.cx;
    return fitted({x, y, x + size.cx, y + size.cy}, screen);
}

// Returns false if the menu has no items. The owner is told first, as it may fill or change the
// menu in answer, and both the count and the popup's size depend on that. The place must be found
// before the level is added, because subPlace() takes the last level for the parent.
bool MenuTracker::open(HMENU menu, const std::function<RECT(SIZE)>& placeFor, int position) {
    // With TPM_NONOTIFY, the owner isn't asked: it would disable items whose ids aren't its own commands.
    if (!(flags & TPM_NONOTIFY)) SendMessage(owner, WM_INITMENUPOPUP, WPARAM(menu), MAKELPARAM(position, 0));
    if (GetMenuItemCount(menu) <= 0) return false;
    auto popup = std::make_unique<MenuPopup>(menu, owner);
    popup->show(placeFor(popup->size()));
    popup->showMnemonics(byKeys);
    levels.push_back(std::move(popup));
    return true;
}

// Acts on the selected row of the innermost menu and does nothing if that is disabled or has no
// sub-menu. Once open() has succeeded, last() is the new menu, whose first row is selected for the
// keyboard but not for the pointer.
void MenuTracker::openSubMenu(bool selectFirst) {
    const MenuItem* item = last().item(last().selected());
    if (!item || !item->subMenu || !canChoose(*item)) return;
    if (open(
            item->subMenu, [this](SIZE size) { return subPlace(size); }, last().selected()) &&
        selectFirst)
        select(levels.size() - 1, last().next(-1, 1));
}

// Keeps the outer count menus and destroys the others from the inside out. Callers use level + 1
// to make a level the innermost, since openSubMenu() and execute() act on last().
void MenuTracker::closeBelow(size_t count) {
    while (levels.size() > count)
        levels.pop_back();
}

void MenuTracker::select(size_t level, int index) {
    MenuPopup& popup = *levels[level];
    // Without this, the owner would hear WM_MENUSELECT again for an unchanged row.
    if (popup.selected() == index) return;
    popup.select(index);
    const MenuItem* item = popup.item(index);
    if (!item) {
        SendMessage(owner, WM_MENUSELECT, 0, LPARAM(popup.menu()));
        return;
    }
    // Rows with a sub-menu are reported by position, others by id: for a sub-menu in row 4 the low
    // word is 4, and MF_POPUP tells the owner how to read it.
    int name = item->subMenu ? index : int(item->id);
    SendMessage(owner, WM_MENUSELECT, MAKEWPARAM(name, int(item->flags | (item->subMenu ? MF_POPUP : 0u) | MF_HILITE)),
                LPARAM(popup.menu()));
}

// Does nothing without a selection or on a row that can't be chosen, so the menu stays open.
void MenuTracker::execute() {
    const MenuItem* item = last().item(last().selected());
    if (!item || !canChoose(*item)) return;
    if (item->subMenu) {
        openSubMenu(true);
        return;
    }
    chosen = *item;
    closed = true;
}

size_t MenuTracker::levelAt(POINT screen) const {
    // Begins with the innermost, which lies on top where a sub-menu overlaps its parent.
    for (size_t i = levels.size(); i-- > 0;)
        if (levels[i]->contains(screen)) return i;
    return levels.size();
}

void MenuTracker::pointerMoved(POINT screen) {
    if (std::abs(screen.x - openedAt.x) > px(4) || std::abs(screen.y - openedAt.y) > px(4)) wasMoved = true;
    size_t level = levelAt(screen);
    if (level == levels.size()) {
        // Outside the menus the selection is dropped, except on a row with a sub-menu.
        const MenuItem* item = last().item(last().selected());
        if (!item || !item->subMenu) select(levels.size() - 1, -1);
        return;
    }
    int row = levels[level]->rowAt(screen);
    if (row == levels[level]->selected()) return;
    // A separator in an outer menu doesn't clear the selection there, so the row whose sub-menu is
    // open stays marked.
    if (row >= 0 || level + 1 == levels.size()) select(level, row);
    // A sub-menu stays open for a moment, so that the pointer can cross other rows on the way to it.
    SetTimer(levels.front()->window(), hoverTimer, hoverTime);
}

void MenuTracker::hovered() {
    POINT screen;
    GetCursorPos(&screen);
    size_t level = levelAt(screen);
    HWND root = levels.front()->window();
    if (level == levels.size()) {
        KillTimer(root, hoverTimer);
        return;
    }
    if (levels[level]->scrollAt(screen)) {
        // The rows have moved under a resting pointer, so a different one may be below it now.
        select(level, levels[level]->rowAt(screen));
        SetTimer(root, hoverTimer, scrollTime);
        return;
    }
    KillTimer(root, hoverTimer);
    const MenuItem* item = levels[level]->item(levels[level]->selected());
    // The sub-menu of this row is already open; closing and reopening it would lose the levels
    // inside it.
    if (level + 1 < levels.size() && item && item->subMenu == levels[level + 1]->menu()) return;
    closeBelow(level + 1);
    openSubMenu(false);
}

void MenuTracker::pressed(POINT screen) {
    size_t level = levelAt(screen);
    if (level == levels.size()) { // passes the click on to the window there, unless that has opened the menu
        closed = true;
        if (!exclude.contains(screen)) InputQueue::instance().putBackPointer();
        return;
    }
    wasPressed = true;
    int row = levels[level]->rowAt(screen);
    const MenuItem* item = levels[level]->item(row);
    // A press on the row of an open sub-menu changes nothing, so that sub-menu and its selection
    // are kept.
    bool isOpen = level + 1 < levels.size() && item && levels[level + 1]->menu() == item->subMenu;
    if (isOpen) return;
    closeBelow(level + 1);
    select(level, row);
    if (item && item->subMenu) openSubMenu(false);
}

// The release of the click that opened the menu must not choose a row. Without a press inside the
// menu, it therefore counts only after a movement of more than 4 units and if isOpeningClick()
// doesn't claim it. Rows with a sub-menu react to the press instead.
void MenuTracker::released(POINT screen, bool rightButton) {
    if (!wasPressed && (!wasMoved || isOpeningClick(screen))) return;
    if (rightButton && !(flags & TPM_RIGHTBUTTON)) return;
    size_t level = levelAt(screen);
    if (level == levels.size()) return;
    int row = levels[level]->rowAt(screen);
    const MenuItem* item = levels[level]->item(row);
    if (!item || item->subMenu) return;
    closeBelow(level + 1);
    select(level, row);
    execute();
}

// True means that the key is used up. On false, handle() has it translated, and it comes back as a
// letter for character().
bool MenuTracker::key(int code) {
    MenuPopup& popup = last();
    if (!std::exchange(byKeys, true))
        for (const auto& each : levels)
            each->showMnemonics(true);
    size_t level = levels.size() - 1;
    switch (code) {
    case VK_UP: select(level, popup.next(popup.selected(), -1)); return true;
    case VK_DOWN: select(level, popup.next(popup.selected(), 1)); return true;
    case VK_HOME: select(level, popup.next(-1, 1)); return true;
    case VK_END: select(level, popup.next(-1, -1)); return true;
    case VK_RIGHT: openSubMenu(true); return true;
    case VK_LEFT:
        // This destroys the innermost popup, to which the reference above refers, so it mustn't be
        // used afterwards.
        if (level > 0) closeBelow(level);
        return true;
    case VK_ESCAPE:
        if (level > 0)
            closeBelow(level);
        else
            closed = true;
        return true;
    case VK_RETURN: execute(); return true;
    case VK_MENU:
    case VK_F10: closed = true; return true;
    }
    return false;
}

// Handles the owner's answer to a letter that isn't an access key. True: it was handled.
bool MenuTracker::answered(LRESULT answer) {
    // The high word says what to do, the low word holds the row. MNC_IGNORE makes the caller beep.
    int what = HIWORD(uintptr_t(answer)), index = LOWORD(uintptr_t(answer));
    if (what == MNC_CLOSE) closed = true;
    if (what == MNC_EXECUTE || what == MNC_SELECT) select(levels.size() - 1, index);
    if (what == MNC_EXECUTE) execute();
    return what != MNC_IGNORE;
}

void MenuTracker::character(char32_t typed) {
    if (typed <= ' ') return;
    MenuPopup& popup = last();
    char32_t letter = foldCase(typed);
    std::vector<int> found;
    for (int i = 0; popup.item(i); ++i)
        if (mnemonicOf(*popup.item(i)) == letter) found.push_back(i);
    // Items without an access key are found by their first letter.
    for (int i = 0; found.empty() && popup.item(i); ++i) {
        size_t position = 0;
        const MenuItem& item = *popup.item(i);
        if (!mnemonicOf(item) && !(item.flags & (MF_SEPARATOR | MF_OWNERDRAW)) &&
            foldCase(nextCodePoint(item.text, position)) == letter)
            found.push_back(i);
    }
    if (found.empty()) {
        if (!answered(SendMessage(owner, WM_MENUCHAR, MAKEWPARAM(int(typed), MF_POPUP), LPARAM(popup.menu()))))
            MessageBeep();
        return;
    }
    // The indices are in ascending order, so this is the next match after the selection, or the
    // first one again: with rows 1 and 5, repeated typing gives 1, 5, 1.
    auto next = std::ranges::upper_bound(found, popup.selected());
    select(levels.size() - 1, next == found.end() ? found.front() : *next);
    // A single match is executed at once; with several, the user has to press Enter.
    if (found.size() == 1) execute();
}

// True keeps a message from being dispatched. Keys and pointer messages are used up even if they
// do nothing, so that they don't reach other windows, while painting and foreign timers pass.
bool MenuTracker::handle(MSG& message) {
    if (closed) return false;
    UINT code = message.message;
    if (code == WM_TIMER && message.hwnd == levels.front()->window() && message.wParam == hoverTimer) {
        hovered();
        return true;
    }
    if (code == WM_KEYDOWN || code == WM_SYSKEYDOWN) {
        if (!key(int(message.wParam))) TranslateMessage(message);
        return true;
    }
    if (code == WM_CHAR || code == WM_SYSCHAR) character(char32_t(message.wParam));
    if (code >= WM_KEYFIRST && code <= WM_KEYLAST) return true;
    if (code < WM_MOUSEFIRST || code > WM_MOUSELAST) return false;
    if (code == WM_MOUSEMOVE) pointerMoved(message.pt);
    // The cast keeps the sign of the wheel's movement, and multiplying before dividing keeps small
    // movements: with px(24) = 24, a delta of 40 gives -40 * 24 * 3 / 120 = -24.
    if (code == WM_MOUSEWHEEL) last().scroll(-int16_t(HIWORD(message.wParam)) * px(24) * 3 / 120);
    if (code == WM_LBUTTONUP || code == WM_RBUTTONUP) released(message.pt, code == WM_RBUTTONUP);
    constexpr UINT presses[] = {WM_LBUTTONDOWN,   WM_LBUTTONDBLCLK, WM_RBUTTONDOWN,
                                WM_RBUTTONDBLCLK, WM_MBUTTONDOWN,   WM_MBUTTONDBLCLK};
    if (std::ranges::find(presses, code) != std::end(presses)) pressed(message.pt);
    return true;
}

// Returns whether a menu was shown. The closing messages are sent even if it wasn't, so that the
// owner gets an exit for each enter.
bool MenuTracker::run(HMENU menu, POINT at) {
    GetCursorPos(&openedAt);
    SendMessage(owner, WM_ENTERMENULOOP, true, 0);
    SendMessage(owner, WM_INITMENU, WPARAM(menu), 0);
    bool shown = open(
        menu, [&](SIZE size) { return rootPlace(size, at); }, 0);
    if (shown) {
        HWND root = levels.front()->window();
        // With the capture, pointer messages arrive here even when the pointer is outside the
        // menus, which is how a click elsewhere closes them.
        SetCapture(root);
        host().grab(uint64_t(root), true);
        SetCursor(LoadCursor(StockCursor::Arrow));
        // Leaving the front ends the menu only if the program was there at the start; otherwise a
        // menu opened from the background would close immediately.
        bool inFront = Focus::instance().inFront();
        ModalLoop loop;
        loop.done = [&] {
            return closed || GetCapture() != root || !IsWindow(owner) || (inFront && !Focus::instance().inFront());
        };
        loop.translate = [this](MSG& message) { return handle(message); };
        loop.idleTarget = owner;
        loop.idleReason = MSGF_MENU;
        loop.idleSender = root;
        loop.run();
        // Needed for the loop's other ends too, such as a lost capture or a destroyed owner. After
        // EndMenu() it runs a second time, which does no harm.
        close();
        levels.clear();
    }
    SendMessage(owner, WM_MENUSELECT, MAKEWPARAM(0, 0xFFFF), 0);
    SendMessage(owner, WM_EXITMENULOOP, true, 0);
    return shown;
}

// Only hides the windows: run() may still need them, since it goes on until the loops above it have ended.
void MenuTracker::close() {
    closed = true;
    if (levels.empty()) return;
    HWND root = levels.front()->window();
    if (hasHost()) host().grab(uint64_t(root), false);
    // Another window may have taken the capture, and it must keep it.
    if (GetCapture() == root) ReleaseCapture();
    for (const auto& each : levels)
        ShowWindow(each->window(), SW_HIDE);
}

} // namespace

intptr_t TrackPopupMenu(HMENU menu, UINT flags, int x, int y, HWND owner, const RECT* exclude) {
    // Refuses a second menu while one is tracked.
    if (tracking || !IsMenu(menu) || !IsWindow(owner)) return 0;
    MenuTracker tracker(owner, flags, exclude);
    tracking = &tracker;
    // Saved and restored, because this call may run inside the loop of a menu that EndMenu() has
    // closed.
    const HWND below = std::exchange(trackingOwner, owner);
    bool shown = tracker.run(menu, {x, y});
    trackingOwner = below;
    tracking = nullptr;
    uintptr_t id = tracker.result().id;
    if (flags & TPM_RETURNCMD) return intptr_t(id);
    // Posted, so the owner handles the command after the menu's loop has ended. An id of 0 counts
    // as no choice.
    if (id && !(flags & TPM_NONOTIFY)) PostMessage(owner, WM_COMMAND, MAKEWPARAM(int(id), 0), 0);
    return shown;
}

bool EndMenu() {
    if (!tracking) return false;
    // Cleared before closing, so that a new menu can open although run() hasn't returned yet; a
    // second call returns false.
    std::exchange(tracking, nullptr)->close();
    PostMessage(nullptr, WM_NULL); // wakes the menu's message loop
    return true;
}

HWND ownerOfRunningMenu() { return trackingOwner; }
