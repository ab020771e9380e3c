// Pointer events become messages: who gets them, in which coordinates, and what is sent before.
#include <cstdlib>

#include "platform/windows/focus.h"
#include "platform/windows/frame.h"
#include "platform/windows/hit_test.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/window_tree.h"

namespace {

struct Messages {
    UINT client, frame;
};
// Moves, then for each button down, up and twice.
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

int keyOfButton(int button) { return button == 3 ? VK_MBUTTON : button; }

} // namespace

bool InputQueue::isDoubleClick(const HostPointer& pointer, HWND target) const {
    return lastPress.window == target && lastPress.button == pointer.button &&
           pointer.time - lastPress.time <= GetDoubleClickTime() &&
           std::abs(pointer.screen.x - lastPress.screen.x) * 2 <= GetSystemMetrics(SM_CXDOUBLECLK) &&
           std::abs(pointer.screen.y - lastPress.screen.y) * 2 <= GetSystemMetrics(SM_CYDOUBLECLK);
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

    lastPointer = pointer;
    lastSurface = event.surface;
    pointerInside = pointer.action != PointerAction::Leave;
    Focus& focus = Focus::instance();
    if (!pointerInside) {
        if (!focus.captured()) {
            enter(nullptr);
            hoverFrame(nullptr, HTNOWHERE);
        }
        return Outcome::Nothing;
    }

    Hit hit;
    WindowPointer capturing = findWindow(focus.captured());
    if (capturing)
        hit = {capturing, HTCLIENT};
    else
        hit = hitTest(event.surface, pointer.screen);
    bool down = pointer.action == PointerAction::Down;
    if (!hit.window || hit.disabled || hit.code == HTNOWHERE || hit.code == HTTRANSPARENT) {
        enter(nullptr);
        if (hit.disabled)
            SendMessage(hit.window->handle, WM_SETCURSOR, WPARAM(hit.window->handle),
                        MAKELPARAM(HTERROR, int(messagesFor(pointer, false).client)));
        return Outcome::Nothing;
    }
    HWND target = hit.window->handle;
    if (pointer.action == PointerAction::Wheel) return wheelMessage(pointer, *hit.window, filter, remove, message);

    bool inClient = hit.code == HTCLIENT;
    bool twice = down && isDoubleClick(pointer, target) && (!inClient || hit.window->windowClass->style & CS_DBLCLKS);
    Messages codes = messagesFor(pointer, twice);
    POINT place = pointer.screen;
    if (inClient) ScreenToClient(target, &place);
    message = {target,
               inClient ? codes.client : codes.frame,
               inClient ? WPARAM(pointer.keys & ~unsigned(MK_ALT)) : WPARAM(hit.code),
               MAKELPARAM(place.x, place.y),
               pointer.time,
               pointer.screen};
    if (!filter.matches(message)) return Outcome::Later;
    if (!remove) return Outcome::Message;

    enter(target);
    if (!capturing) hoverFrame(target, hit.code);
    pointerStale = false;
    if (pointer.action != PointerAction::Move) setKeyState(keyOfButton(pointer.button), down);
    if (down) {
        // The third press of a row begins anew.
        lastPress = {twice ? nullptr : target, pointer.button, pointer.screen, pointer.time};
        HWND top = WindowTree::topLevel(*hit.window).handle;
        if (!capturing && top != focus.active()) {
            int answer =
                int(SendMessage(target, WM_MOUSEACTIVATE, WPARAM(top), MAKELPARAM(hit.code, int(codes.client))));
            if (answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT) focus.activate(top, Focus::By::Click);
            if (answer == MA_ACTIVATEANDEAT || answer == MA_NOACTIVATEANDEAT) return Outcome::Nothing;
        }
    }
    if (!capturing) SendMessage(target, WM_SETCURSOR, WPARAM(target), MAKELPARAM(hit.code, int(message.message)));
    return IsWindow(target) ? Outcome::Message : Outcome::Nothing;
}
