// Converts keys to messages for the focused window, and their texts to character messages.
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/windows/focus.h"
#include "platform/windows/input_queue.h"

namespace {

constexpr LPARAM extendedKey = 1 << 24, altDown = 1 << 29, wasDown = 1 << 30, goesUp = LPARAM(1) << 31;

// Keys with Alt are meant for menus. AltGr produces characters and doesn't count as Alt.
bool isSystemKey(const HostKey& key) {
    if (key.virtualKey == VK_F10) return !key.control && !key.shift;
    return (key.alt || key.virtualKey == VK_MENU) && !key.control;
}

std::string textOf(const HostKey& key) {
    if (!key.text.empty()) return key.text;
    static constexpr struct {
        int key;
        char text;
    } plain[] = {{VK_BACK, 8}, {VK_TAB, 9}, {VK_RETURN, 13}, {VK_ESCAPE, 27}, {VK_SPACE, ' '}};
    for (auto each : plain)
        if (each.key == key.virtualKey) return {each.text};
    if (key.control && !key.alt && key.virtualKey >= 'A' && key.virtualKey <= 'Z') return {char(key.virtualKey - '@')};
    return {};
}

Press pressOf(int key) {
    const bool isModifier = key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU;
    if (isModifier || key == VK_ESCAPE || key == VK_TAB) return Press::Other;
    return key >= VK_PRIOR && key <= VK_DOWN ? Press::Arrow : Press::Key;
}

} // namespace

void InputQueue::setKeyState(int key, bool down) {
    int16_t& state = keyStates[key & 0xFF];
    if (down && state >= 0) state ^= 1;
    state = int16_t((state & 1) | (down ? 0x8000 : 0));
}

// The desktop doesn't report the press of a modifier that was held before our window got the keys, nor the release of
// one that was used for a shortcut of the window manager.
void InputQueue::followModifiers(bool shift, bool control) {
    setKeyState(VK_SHIFT, shift);
    setKeyState(VK_CONTROL, control);
}

InputQueue::Outcome InputQueue::keyMessage(const Event& event, const MessageFilter& filter, bool remove, MSG& message) {
    const HostKey& key = std::get<HostKey>(event.what);
    Focus& focus = Focus::instance();
    bool system = isSystemKey(key) || !focus.focused();
    HWND target = focus.focused() ? focus.focused() : focus.active();
    LPARAM details = 1 | LPARAM(key.scanCode & 0xFF) << 16 | (key.extended ? extendedKey : 0) |
                     (key.alt && !key.control ? altDown : 0) | (key.repeat || !key.down ? wasDown : 0) |
                     (key.down ? 0 : goesUp);
    UINT code = key.down ? (system ? WM_SYSKEYDOWN : WM_KEYDOWN) : (system ? WM_SYSKEYUP : WM_KEYUP);
    message = {target, code, WPARAM(key.virtualKey), details, key.time ? key.time : GetTickCount(), lastPointer.screen};
    if (target && !filter.matches(message)) return Outcome::Later;
    if (lostPresses.ignores(target, key.down && !key.repeat ? pressOf(key.virtualKey) : Press::Other, message.time) ||
        !target) {
        setKeyState(key.virtualKey, key.down);
        return Outcome::Nothing;
    }
    if (remove) {
        setKeyState(key.virtualKey, key.down);
        if (key.down) {
            lastPress.wasKeyHit |= !key.repeat;
            followModifiers(key.shift, key.control);
            // Never set here: mouse buttons don't report Alt, so nothing would release it before the next key.
            if (!key.alt) setKeyState(VK_MENU, false);
            written.push_back({message.wParam, details, message.time, textOf(key)});
            if (written.size() > 16) written.pop_front();
        }
    }
    return Outcome::Message;
}

// Characters from an input method have no key; each is queued as a separate event.
InputQueue::Outcome InputQueue::characterMessage(const Event& event, const MessageFilter& filter, MSG& message) {
    HWND target = Focus::instance().focused();
    const Composed& text = std::get<Composed>(event.what);
    message = {target, WM_CHAR, WPARAM(text.character), 1, text.time, lastPointer.screen};
    if (target && !filter.matches(message)) return Outcome::Later;
    return lostPresses.ignores(target, Press::Key, text.time) || !target ? Outcome::Nothing : Outcome::Message;
}

std::string InputQueue::takeText(const MSG& message) {
    for (auto each = written.begin(); each != written.end(); ++each)
        if (each->key == message.wParam && each->details == message.lParam && each->time == message.time) {
            std::string text = std::move(each->text);
            written.erase(each);
            return text;
        }
    return {};
}

bool TranslateMessage(const MSG& message) {
    if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN) return false;
    std::string text = InputQueue::instance().takeText(message);
    UINT code = message.message == WM_KEYDOWN ? WM_CHAR : WM_SYSCHAR;
    for (size_t position = 0; position < text.size();)
        PostMessage(message.hwnd, code, nextCodePoint(text, position), message.lParam);
    return true;
}

int GetKeyState(int key) { return InputQueue::instance().keyState(key); }
int GetAsyncKeyState(int key) { return hasHost() && host().keyDown(key) ? -32768 : 0; }
