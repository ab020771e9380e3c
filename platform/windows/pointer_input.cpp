// Converts pointer events to messages: determines the window, the coordinates, and the messages that precede them.
#include <algorithm>
#include <cstdlib>

#include "platform/windows/focus.h"
#include "platform/windows/frame.h"
#include "platform/windows/hit_test.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/modal_loop.h"
#include "platform/windows/window_tree.h"

namespace {

struct Messages {
    UINT client, frame;
};
// The messages for moves, then for press, release and double click of each button.
constexpr Messages moveMessages{WM_MOUSEMOVE, WM_NCMOUSEMOVE};
constexpr Messages downMessages[] = {
    {WM_LBUTTONDOWN, WM_NCLBUTTONDOWN}, {WM_RBUTTONDOWN, WM_NCRBUTTONDOWN}, {WM_MBUTTONDOWN, WM_NCMBUTTONDOWN}};

Messages messagesFor(const HostPointer& pointer, bool twice) {
    if (pointer.action == PointerAction::Move) return moveMessages;
    Messages down = downMessages[std::clamp(pointer.button, 1, 3) - 1];
    UINT step = pointer.action == PointerAction::Up ? 1 : twice ? 2 : 0;
    return {down.client + step, down.frame + step};
}

bool overlaps(const MessageFilter& filter, UINT first, UINT last) {
    return (!filter.first && !filter.last) || (filter.first <= last && filter.last >= first);
}

MSG messageAt(const HostPointer& pointer, const Hit& hit, bool twice) {
    const HWND target = hit.window->handle;
    const bool inClient = hit.code == HTCLIENT;
    const Messages codes = messagesFor(pointer, twice);
    POINT place = pointer.screen;
    if (inClient) ScreenToClient(target, &place);
    return {target,
            inClient ? codes.client : codes.frame,
            inClient ? WPARAM(pointer.keys & ~unsigned(MK_ALT)) : WPARAM(hit.code),
            MAKELPARAM(place.x, place.y),
            pointer.time,
            pointer.screen};
}

// False: the window is activated, but doesn't get the click.
bool activateByClick(Window& target, int code, UINT message) {
    Focus& focus = Focus::instance();
    const HWND top = WindowTree::topLevel(target).handle;
    if (top == focus.active()) return true;
    const int answer = int(SendMessage(target.handle, WM_MOUSEACTIVATE, WPARAM(top), MAKELPARAM(code, int(message))));
    if (answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT) focus.activate(top, Focus::By::Click);
    return answer != MA_ACTIVATEANDEAT && answer != MA_NOACTIVATEANDEAT;
}

Press pressOf(const HostPointer& pointer) {
    return pointer.keys & (MK_SHIFT | MK_CONTROL) ? Press::MarkingClick : Press::PlainClick;
}

int keyOfButton(int button) { return button == 3 ? VK_MBUTTON : button; }

} // namespace

bool InputQueue::repeatsLastPress(const HostPointer& pointer) const {
    return pointer.action == PointerAction::Down && lastPress.button == pointer.button &&
           pointer.time - lastPress.time <= GetDoubleClickTime() &&
           std::abs(pointer.screen.x - lastPress.screen.x) * 2 <= GetSystemMetrics(SM_CXDOUBLECLK) &&
           std::abs(pointer.screen.y - lastPress.screen.y) * 2 <= GetSystemMetrics(SM_CYDOUBLECLK);
}

bool InputQueue::isDoubleClick(const HostPointer& pointer, HWND target) const {
    return (lastPress.window == target || lastPress.under == target) && repeatsLastPress(pointer);
}

// Only called for the first press of a double click, so that the third one doesn't count as another.
void InputQueue::noteWindows(Window& target, const WindowPointer& pressed) {
    lastPress.window = target.handle;
    if (!pressed) return;
    lastPress.pressed = pressed->handle;
    if (&WindowTree::topLevel(*pressed) == &WindowTree::topLevel(target)) lastPress.under = pressed->handle;
}

bool InputQueue::isPressedWindowGone() const {
    const HWND pressed = lastPress.pressed;
    return pressed && (!IsWindowVisible(pressed) || IsIconic(GetTopLevel(pressed)) ||
                       !GetWindowRect(pressed).contains(lastPress.screen));
}

void InputQueue::enter(HWND window) {
    HWND before = std::exchange(entered, window);
    if (before && before != window) PostMessage(before, WM_MOUSELEAVE, 0, 0);
}

InputQueue::Outcome InputQueue::wheelMessage(const HostPointer& pointer, Window& target, const MessageFilter& filter,
                                             bool remove, MSG& message) {
    int rest = wheelWindow == target.handle && (wheelRest < 0) == (pointer.wheel < 0) ? wheelRest : 0;
    int sum = rest + pointer.wheel, notches = sum / 120;
    message = {target.handle,
               WM_MOUSEWHEEL,
               MAKEWPARAM(int(pointer.keys), notches * 120),
               MAKELPARAM(pointer.screen.x, pointer.screen.y),
               pointer.time,
               pointer.screen};
    if (notches != 0 && !filter.matches(message)) return Outcome::Later;
    if (remove || notches == 0) {
        wheelRest = sum % 120;
        wheelWindow = target.handle;
    }
    return notches == 0 ? Outcome::Nothing : Outcome::Message;
}

InputQueue::Outcome InputQueue::pointerMessage(const Event& event, const MessageFilter& filter, bool remove,
                                               MSG& message) {
    const HostPointer& pointer = std::get<HostPointer>(event.what);
    if (filter.threadOnly ||
        !(overlaps(filter, WM_MOUSEFIRST, WM_MOUSELAST) || overlaps(filter, WM_NCMOUSEMOVE, WM_NCMBUTTONDBLCLK)))
        return Outcome::Later;

    // During a drag the press was handled already, but some desktops still report the release.
    if (pointer.action == PointerAction::Up && keyState(keyOfButton(pointer.button)) >= 0 && !pressWaits(event))
        return Outcome::Nothing;

    lastPointer = pointer;
    lastSurface = event.surface;
    pointerInside = pointer.action != PointerAction::Leave;
    if (!pointerInside) {
        leaveAll();
        return Outcome::Nothing;
    }
    const Hit hit = pointerTarget(event.surface, pointer);
    if (!hit.window) {
        // No window gets the release, but GetKeyState() must know of it.
        if (pointer.action == PointerAction::Up) setKeyState(keyOfButton(pointer.button), false);
        return Outcome::Nothing;
    }
    if (pointer.action == PointerAction::Wheel) return wheelMessage(pointer, *hit.window, filter, remove, message);

    const HWND target = hit.window->handle, top = WindowTree::topLevel(*hit.window).handle;
    // The second press of a double click on what was there before.
    if (!lastPress.wasKeyHit && repeatsLastPress(pointer) && (top == lastPress.dialog || isPressedWindowGone()))
        return Outcome::Nothing;
    const bool twice =
        isDoubleClick(pointer, target) && (hit.code != HTCLIENT || hit.window->windowClass->style & CS_DBLCLKS);
    message = messageAt(pointer, hit, twice);
    if (!filter.matches(message)) return Outcome::Later;
    if (pointer.action == PointerAction::Down && isIgnored(event, target)) return Outcome::Nothing;
    if (!remove) return Outcome::Message;
    return takePointer(pointer, hit, twice, message) ? Outcome::Message : Outcome::Nothing;
}

bool InputQueue::isIgnored(const Event& press, HWND target) {
    const HostPointer& pointer = std::get<HostPointer>(press.what);
    // The window with the keys lists the items. Elsewhere the click still means what is there, for example a folder.
    const bool isOnMovedItems = press.order < firstAfterMove && target == Focus::instance().focused();
    if (!isOnMovedItems) return lostPresses.ignores(target, pressOf(pointer), pointer.time);
    lostPresses.add(pointer.time);
    return true;
}

// Whether the press that belongs to this release is still in the queue, because a caller only peeks behind it.
bool InputQueue::pressWaits(const Event& release) const {
    return std::ranges::any_of(events, [&](const Event& event) {
        const auto* pointer = std::get_if<HostPointer>(&event.what);
        return pointer && event.order < release.order && pointer->action == PointerAction::Down &&
               pointer->button == std::get<HostPointer>(release.what).button;
    });
}

void InputQueue::leaveAll() {
    if (Focus::instance().captured()) return;
    enter(nullptr);
    hoverFrame(nullptr, HTNOWHERE);
}

// The window that has captured the pointer, or else the window under it. If there is none, the event is dropped; a
// disabled window only notifies its dialog.
Hit InputQueue::pointerTarget(uint64_t surface, const HostPointer& pointer) {
    if (const WindowPointer capturing = findWindow(Focus::instance().captured())) return {capturing, HTCLIENT};
    const Hit hit = hitTest(surface, pointer.screen);
    if (hit.window && !hit.disabled && hit.code != HTNOWHERE && hit.code != HTTRANSPARENT) return hit;
    enter(nullptr);
    if (hit.disabled) {
        if (pointer.action == PointerAction::Down && RunningWork()) lostPresses.add(pointer.time);
        SendMessage(hit.window->handle, WM_SETCURSOR, WPARAM(hit.window->handle),
                    MAKELPARAM(HTERROR, int(messagesFor(pointer, false).client)));
    }
    return {};
}

// The side effects of taking a pointer message from the queue. False: no window gets the message any more.
bool InputQueue::takePointer(const HostPointer& pointer, const Hit& hit, bool twice, const MSG& message) {
    const HWND target = message.hwnd;
    const bool isCaptured = Focus::instance().captured(), isDown = pointer.action == PointerAction::Down;
    enter(target);
    if (!isCaptured) hoverFrame(target, hit.code);
    pointerStale = false;
    if (pointer.action != PointerAction::Move) {
        setKeyState(keyOfButton(pointer.button), isDown);
        followModifiers(pointer.keys & MK_SHIFT, pointer.keys & MK_CONTROL);
    }
    if (isDown) {
        lastPress = {.button = pointer.button, .screen = pointer.screen, .time = pointer.time};
        if (!twice) noteWindows(*hit.window, isCaptured ? hitTest(lastSurface, pointer.screen).window : hit.window);
        if (!isCaptured && !activateByClick(*hit.window, hit.code, messagesFor(pointer, twice).client)) return false;
    }
    if (!isCaptured) SendMessage(target, WM_SETCURSOR, WPARAM(target), MAKELPARAM(hit.code, int(message.message)));
    return IsWindow(target);
}
