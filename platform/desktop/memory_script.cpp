// The scripted input of the desktop in memory.
#include <cctype>

#include "platform/base/message_queue.h"
#include "platform/base/text.h"
#include "platform/desktop/memory_host.h"
#include "platform/windows/timers.h"

namespace {
constexpr unsigned flagOf(int button) { return button == 1 ? MK_LBUTTON : button == 2 ? MK_RBUTTON : MK_MBUTTON; }
} // namespace

// While inStep is set, nothing is handled here, and act() merely leaves its input in the queue.
void MemoryHost::settle() {
    if (!inStep) pump();
}

void MemoryHost::later(std::function<void()> step) { steps.push_back(std::move(step)); }

// The new input goes behind those already queued, so a queued press runs before the release that
// is passed to act().
void MemoryHost::act(std::function<void()> input) {
    inputs.push_back(std::move(input));
    settle();
}

bool MemoryHost::nextInput() {
    if (inputs.empty()) return false;
    // Taken out of the queue before it runs, since it may start a loop of its own that calls for
    // the next input.
    auto input = std::move(inputs.front());
    inputs.pop_front();
    input();
    return true;
}

void MemoryHost::pump() {
    MSG message;
    // The maximum number of rounds: a window may leave its area invalid while it waits for something, and would get
    // paint messages forever.
    constexpr int patience = 1000;
    for (int idle = 0, paints = 0; paints < patience;) {
        if (!PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
            // The order matters: idle work comes first and the next input only when there is none
            // left, so an input meets a program that has finished with the one before. The loop
            // ends if waiting for no time brings nothing either.
            if (!RunIdleHook(idle++) && !nextInput() &&
                MessageQueue::current().wait(0).result == MessageQueue::WaitResult::timeout)
                break;
            continue;
        }
        // Only paint messages in a row are counted; any other message starts the count anew.
        paints = message.message == WM_PAINT ? paints + 1 : 0;
        if (message.message == WM_QUIT) {
            // Posted again, because this loop has removed the message and a loop further out must
            // see it too.
            PostQuitMessage(int(message.wParam));
            break;
        }
        if (translate && translate(message)) continue;
        TranslateMessage(message);
        DispatchMessage(message);
    }
}

// Moves the clock from timer to timer, so that each one finds its own time. With a timer every 30
// ms, advance(100) stops at 30, 60, 90 and 100.
void MemoryHost::advance(int milliseconds) {
    for (uint64_t end = clock + uint64_t(milliseconds); clock < end;) {
        int next = Timers::instance().timeUntilNext();
        // A negative value means that no timer is waiting, so the clock jumps to the end. The step
        // is at least 1, or a timer that is already due could keep the loop from getting on.
        clock = next < 0 || clock + uint64_t(next) > end ? end : clock + uint64_t(std::max(next, 1));
        pump();
    }
}

void MemoryHost::pointerEvent(PointerAction action, int button, int wheel, unsigned keys) {
    if (keyDown(VK_SHIFT)) keys |= MK_SHIFT;
    if (keyDown(VK_CONTROL)) keys |= MK_CONTROL;
    // While a button is held, the surface that was pressed gets the event wherever the pointer is.
    uint64_t surface = pressedOn ? pressedOn : surfaceAt(pointerPlace);
    client.pointer(surface, {action, pointerPlace, button, wheel, buttons | keys, uint32_t(clock)});
}

void MemoryHost::movePointer(POINT screen, unsigned keys) {
    pointerPlace = screen;
    pointerEvent(PointerAction::Move, 0, 0, keys);
}

// As on a real desktop, a press activates the surface, which then gets all pointer events until the release.
void MemoryHost::pressButton(int button, unsigned keys) {
    // A second button that is pressed while the first is held stays with the same surface.
    if (!pressedOn) pressedOn = surfaceAt(pointerPlace);
    // Changed before the event is sent, so a press reports its own button as held, and a release
    // in releaseButton() doesn't.
    buttons |= flagOf(button);
    if (Surface* pressed = find(pressedOn); pressed && !pressed->options.noActivate) raise(pressedOn, true);
    pointerEvent(PointerAction::Down, button, 0, keys);
}

void MemoryHost::releaseButton(int button, unsigned keys) {
    buttons &= ~flagOf(button);
    pointerEvent(PointerAction::Up, button, 0, keys);
    // Cleared after the event, since the release still belongs to the pressed surface, and only
    // when the last button is up.
    if (!buttons) pressedOn = 0;
}

void MemoryHost::moveTo(HWND window, POINT point, unsigned keys) {
    act([=, this] {
        POINT screen = point;
        // Converted when the input runs, not when it is queued, so that earlier inputs may still
        // move the window.
        if (window) ClientToScreen(window, &screen);
        movePointer(screen, keys);
    });
}

void MemoryHost::buttonDown(int button, unsigned keys) {
    act([=, this] { pressButton(button, keys); });
}

void MemoryHost::buttonUp(int button, unsigned keys) {
    act([=, this] { releaseButton(button, keys); });
}

// The release is queued before the press is handled, since the press may start a loop that waits for the release: a
// scroll bar, a drag or a menu.
void MemoryHost::click(HWND window, POINT point, int button, unsigned keys) {
    clock += 1000; // so that two clicks don't become a double click
    moveTo(window, point, keys);
    inputs.push_back([=, this] { pressButton(button, keys); });
    buttonUp(button, keys);
}

void MemoryHost::doubleClick(HWND window, POINT point, int button) {
    click(window, point, button);
    // The clock isn't moved on before this press, unlike in click(), so it has the time and place
    // that make a double click.
    inputs.push_back([=, this] { pressButton(button, 0); });
    buttonUp(button);
}

void MemoryHost::drag(HWND window, POINT from, POINT to, int button, unsigned keys) {
    if (window) {
        ClientToScreen(window, &from); // converted once, since the window may move with the drag
        ClientToScreen(window, &to);
    }
    clock += 1000;
    moveTo(nullptr, from, keys);
    inputs.push_back([=, this] { pressButton(button, keys); });
    constexpr int held = 400, moves = 4; // a quicker movement is a click that slips
    inputs.push_back([this] { pass(held); });
    for (int i = 1; i <= moves; ++i)
        inputs.push_back([=, this] {
            // The last step reaches the target exactly, in spite of the integer division: from 0
            // to 10, the steps are 2, 5, 7 and 10.
            movePointer({from.x + (to.x - from.x) * i / moves, from.y + (to.y - from.y) * i / moves}, keys);
        });
    buttonUp(button, keys);
}

void MemoryHost::wheel(HWND window, POINT point, int amount, unsigned keys) {
    moveTo(window, point, keys);
    act([=, this] { pointerEvent(PointerAction::Wheel, 0, amount, keys); });
}

namespace {

// Expects the state of the keys after the change: the press of a modifier reports that modifier as
// held, its release doesn't.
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
    // Shift changes only letters here: key 'A' gives "a" or "A", but '1' gives "1" in both cases.
    // Releases and keys with Control have no text.
    if (down && (letter || (key >= '0' && key <= '9')) && !event.control)
        event.text = char(letter && !event.shift ? std::tolower(key) : key);
    event.extended = (key >= VK_PRIOR && key <= VK_DOWN) || key == VK_INSERT || key == VK_DELETE;
    return event;
}

} // namespace

void MemoryHost::keyChanged(int key, bool down) {
    // Must be read before the map is updated, or every press would look like a repeat.
    bool repeat = down && keyDown(key);
    keys[key] = down;
    HostKey event = keyEvent(key, down, keys);
    event.repeat = repeat;
    event.time = uint32_t(clock);
    client.key(active, event);
}

void MemoryHost::holdKey(int key) {
    act([=, this] { keyChanged(key, true); });
}
void MemoryHost::releaseKey(int key) {
    act([=, this] { keyChanged(key, false); });
}

void MemoryHost::press(int key, unsigned modifiers) {
    static constexpr struct {
        unsigned flag;
        int key;
    } all[] = {{MK_CONTROL, VK_CONTROL}, {MK_ALT, VK_MENU}, {MK_SHIFT, VK_SHIFT}};
    for (auto each : all)
        if (modifiers & each.flag) holdKey(each.key);
    inputs.push_back([=, this] { keyChanged(key, true); }); // not handled yet: it may open a dialog, as in click()
    releaseKey(key);
    for (auto each : all)
        if (modifiers & each.flag) releaseKey(each.key);
}

// Sends one press and one release for each code point, without changing the keys that count as
// held. 'a' and 'A' share key 65 and differ only in their text; characters that are no ASCII
// letter or digit, space or line break all get the same key.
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
        act([=, this]() mutable {
            // The time is read when the input runs, since the clock may have moved on since it was
            // queued.
            event.time = uint32_t(clock);
            event.down = true;
            client.key(active, event);
            event.down = false;
            event.text.clear();
            client.key(active, event);
        });
    }
}

// Goes through the steps of a drag without the input queue. The answer to Over decides whether the
// data are dropped or the drag leaves, and the result is the answer to that last step.
unsigned MemoryHost::drop(HWND window, POINT point, std::shared_ptr<HostData> data, unsigned allowed) {
    if (window) ClientToScreen(window, &point);
    uint64_t surface = surfaceAt(point);
    client.drag(surface, {HostDrag::Enter, point, allowed, buttons, data});
    unsigned answer = client.drag(surface, {HostDrag::Over, point, allowed, buttons, data});
    answer = client.drag(surface, {answer ? HostDrag::Drop : HostDrag::Leave, point, allowed, 0, data});
    settle();
    return answer;
}

void MemoryHost::close(HWND window) {
    client.closeAsked(surfaceOf(window));
    settle();
}

void MemoryHost::activateOther(bool other) {
    // If nothing is active already, lastActive is kept, so a second call doesn't forget which
    // surface to return to.
    if (other && active) {
        lastActive = active;
        activate(0);
    } else if (!other && !active)
        activate(lastActive);
    settle();
}

void MemoryHost::activateOtherUnnoticed() {
    // Sets the active surface directly and not through activate(), as activateOther() does.
    lastActive = std::exchange(active, 0);
    otherInFront = true;
}
