// The scripted user of the desktop in memory.
#include <cctype>

#include "platform/base/message_queue.h"
#include "platform/base/text.h"
#include "platform/desktop/memory_host.h"
#include "platform/windows/timers.h"

void MemoryHost::settle() {
    if (!inStep) pump();
}

void MemoryHost::later(std::function<void()> step) { steps.push_back(std::move(step)); }

void MemoryHost::pump() {
    MSG message;
    for (int idle = 0;;) {
        if (!PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
            if (!RunIdleHook(idle++) && !MessageQueue::current().hasMessage()) break;
            continue;
        }
        if (message.message == WM_QUIT) {
            PostQuitMessage(int(message.wParam));
            break;
        }
        if (translate && translate(message)) continue;
        TranslateMessage(message);
        DispatchMessage(message);
    }
}

void MemoryHost::advance(int milliseconds) {
    for (uint64_t end = clock + uint64_t(milliseconds); clock < end;) {
        int next = Timers::instance().timeUntilNext();
        clock = next < 0 || clock + uint64_t(next) > end ? end : clock + uint64_t(std::max(next, 1));
        pump();
    }
}

void MemoryHost::pointerEvent(PointerAction action, int button, int wheel, unsigned keys) {
    if (keyDown(VK_SHIFT)) keys |= MK_SHIFT;
    if (keyDown(VK_CONTROL)) keys |= MK_CONTROL;
    uint64_t surface = pressedOn ? pressedOn : surfaceAt(pointerPlace);
    client.pointer(surface, {action, pointerPlace, button, wheel, buttons | keys, uint32_t(clock)});
}

void MemoryHost::moveTo(HWND window, POINT point, unsigned keys) {
    if (window) ClientToScreen(window, &point);
    pointerPlace = point;
    pointerEvent(PointerAction::Move, 0, 0, keys);
    settle();
}

namespace {
constexpr unsigned flagOf(int button) { return button == 1 ? MK_LBUTTON : button == 2 ? MK_RBUTTON : MK_MBUTTON; }
} // namespace

// As on a real desktop, the surface that was pressed gets everything until the release, and a press activates it.
void MemoryHost::buttonDown(int button, unsigned keys) {
    if (!pressedOn) pressedOn = surfaceAt(pointerPlace);
    buttons |= flagOf(button);
    if (Surface* pressed = find(pressedOn); pressed && !pressed->options.noActivate) raise(pressedOn, true);
    pointerEvent(PointerAction::Down, button, 0, keys);
    settle();
}

void MemoryHost::buttonUp(int button, unsigned keys) {
    buttons &= ~flagOf(button);
    pointerEvent(PointerAction::Up, button, 0, keys);
    if (!buttons) pressedOn = 0;
    settle();
}

void MemoryHost::click(HWND window, POINT point, int button, unsigned keys) {
    clock += 1000; // no double click by accident
    moveTo(window, point, keys);
    buttonDown(button, keys);
    buttonUp(button, keys);
}

void MemoryHost::doubleClick(HWND window, POINT point, int button) {
    click(window, point, button);
    buttonDown(button);
    buttonUp(button);
}

void MemoryHost::drag(HWND window, POINT from, POINT to, int button, unsigned keys) {
    clock += 1000;
    if (window) {
        ClientToScreen(window, &from); // the window may move along
        ClientToScreen(window, &to);
    }
    moveTo(nullptr, from, keys);
    constexpr int steps = 4;
    // What the press starts may run until the release, so all that follows is there when it asks.
    for (int i = 1; i <= steps; ++i)
        later([=, this] {
            moveTo(nullptr, {from.x + (to.x - from.x) * i / steps, from.y + (to.y - from.y) * i / steps}, keys);
        });
    later([=, this] { buttonUp(button, keys); });
    buttonDown(button, keys);
    if (inStep) return;
    while (buttons & flagOf(button) && !this->steps.empty()) { // no loop of its own: the steps follow here
        auto step = std::move(this->steps.front());
        this->steps.pop_front();
        step();
    }
}

void MemoryHost::wheel(HWND window, POINT point, int amount, unsigned keys) {
    moveTo(window, point, keys);
    pointerEvent(PointerAction::Wheel, 0, amount, keys);
    settle();
}

namespace {

HostKey keyEvent(int key, bool down, const std::map<int, bool>& held) {
    auto isHeld = [&](int each) { return held.contains(each) && held.at(each); };
    HostKey event;
    event.virtualKey = key;
    event.scanCode = key;
    event.down = down;
    event.shift = isHeld(VK_SHIFT);
    event.control = isHeld(VK_CONTROL);
    event.alt = isHeld(VK_MENU);
    bool letter = key >= 'A' && key <= 'Z';
    if (down && (letter || (key >= '0' && key <= '9')) && !event.control)
        event.text = char(letter && !event.shift ? std::tolower(key) : key);
    event.extended = (key >= VK_PRIOR && key <= VK_DOWN) || key == VK_INSERT || key == VK_DELETE;
    return event;
}

} // namespace

void MemoryHost::holdKey(int key) {
    bool repeat = keyDown(key);
    keys[key] = true;
    HostKey event = keyEvent(key, true, keys);
    event.repeat = repeat;
    event.time = uint32_t(clock);
    client.key(active, event);
    settle();
}

void MemoryHost::releaseKey(int key) {
    keys[key] = false;
    HostKey event = keyEvent(key, false, keys);
    event.time = uint32_t(clock);
    client.key(active, event);
    settle();
}

void MemoryHost::press(int key, unsigned modifiers) {
    static constexpr struct {
        unsigned flag;
        int key;
    } all[] = {{MK_CONTROL, VK_CONTROL}, {MK_ALT, VK_MENU}, {MK_SHIFT, VK_SHIFT}};
    for (auto each : all)
        if (modifiers & each.flag) holdKey(each.key);
    holdKey(key);
    releaseKey(key);
    for (auto each : all)
        if (modifiers & each.flag) releaseKey(each.key);
}

void MemoryHost::type(std::string_view text) {
    for (size_t position = 0; position < text.size();) {
        size_t start = position;
        char32_t character = nextCodePoint(text, position);
        HostKey event;
        bool plain = character < 0x80 && std::isalnum(int(character));
        event.virtualKey = plain               ? std::toupper(int(character))
                           : character == ' '  ? VK_SPACE
                           : character == '\n' ? VK_RETURN
                                               : 0xE7;
        event.text = character == '\n' ? "\r" : std::string(text.substr(start, position - start));
        event.time = uint32_t(clock);
        event.down = true;
        client.key(active, event);
        event.down = false;
        event.text.clear();
        client.key(active, event);
        settle();
    }
}

unsigned MemoryHost::drop(HWND window, POINT point, std::shared_ptr<HostData> data, unsigned allowed) {
    if (window) ClientToScreen(window, &point);
    uint64_t surface = surfaceAt(point);
    client.drag(surface, {HostDrag::Enter, point, allowed, 0, data});
    unsigned answer = client.drag(surface, {HostDrag::Over, point, allowed, 0, data});
    answer = client.drag(surface, {answer ? HostDrag::Drop : HostDrag::Leave, point, allowed, 0, data});
    settle();
    return answer;
}

void MemoryHost::close(HWND window) {
    client.closeAsked(surfaceOf(window));
    settle();
}

void MemoryHost::activateOther(bool other) {
    if (other && active) {
        lastActive = active;
        activate(0);
    } else if (!other && !active)
        activate(lastActive);
    settle();
}
