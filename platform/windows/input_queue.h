// Input events of the user and the desktop in the order of their arrival. They are converted to messages only when a
// message loop asks for them, since only then it is known which window is under the pointer and which has the focus.
#pragma once

#include <deque>
#include <functional>
#include <string>
#include <variant>

#include "platform/base/message_queue.h"
#include "platform/windows/hit_test.h"
#include "platform/windows/host.h"
#include "platform/windows/lost_presses.h"
#include "platform/windows/window_object.h"

class InputQueue : public MessageSource {
public:
    static InputQueue& instance();

    // Called by the host.
    void add(uint64_t surface, const HostPointer& event);
    void add(uint64_t surface, const HostKey& event);
    void addText(uint64_t surface, const std::string& text);
    void addAction(std::function<void()> action); // runs the action when all earlier events were handled
    void addActivation(uint64_t surface, bool active);

    bool next(const MessageFilter& filter, bool remove, MSG& message) override;
    int timeUntilNext() override { return events.empty() && !pointerStale ? waitForever : 0; }

    // Called when windows have moved: the window that is now under the pointer gets a mouse message.
    void refreshPointer() { pointerStale = true; }
    void forget(HWND window); // called when the window is destroyed
    void putBackPointer();    // queues the last pointer event again, since it was meant for another window

    HWND windowUnderPointer() const { return entered; }
    POINT pressedAt() const { return lastPress.screen; }
    uint32_t pressTime() const { return lastPress.time; } // on the clock of GetMessageTime()
    // To be called when a modal dialog comes up. If that happens during a double click, the dialog doesn't get the
    // second press. Otherwise it would answer a question that the user hasn't seen yet.
    void noteDialog(HWND dialog) {
        lastPress.dialog = dialog;
        lostPresses.forget();
    }
    // To be called when files were deleted or put back. Clicks on the window with the keys that arrive before messages
    // are handled again get lost, since other pictures have taken the places there.
    void noteMovedItems() { haveItemsMoved = true; }

    int keyState(int key) const { return keyStates[key & 0xFF]; }
    void setKeyState(int key, bool down);
    // The text produced by the key of this message. Each text is returned only once.
    std::string takeText(const MSG& message);

private:
    struct Activation {
        bool active;
    };
    struct Composed {
        char32_t character;
        uint32_t time;
    };
    struct Event {
        uint64_t order = 0, surface = 0;
        std::variant<HostPointer, HostKey, Composed, std::function<void()>, Activation> what;
    };
    enum class Outcome { Message, Later, Nothing };

    void push(uint64_t surface, decltype(Event::what) what);
    void drop(uint64_t order);
    Outcome makeMessage(const Event& event, const MessageFilter& filter, bool remove, MSG& message);

    Outcome pointerMessage(const Event& event, const MessageFilter& filter, bool remove, MSG& message);
    Outcome wheelMessage(const HostPointer& pointer, Window& target, const MessageFilter& filter, bool remove,
                         MSG& message);
    bool isIgnored(const Event& press, HWND target);
    bool pressWaits(const Event& release) const;
    void leaveAll();
    Hit pointerTarget(uint64_t surface, const HostPointer& pointer);
    bool takePointer(const HostPointer& pointer, const Hit& hit, bool twice, const MSG& message);
    bool repeatsLastPress(const HostPointer& pointer) const;
    bool isDoubleClick(const HostPointer& pointer, HWND target) const;
    void noteWindows(Window& target, const WindowPointer& pressed);
    bool isPressedWindowGone() const;
    void enter(HWND window);

    Outcome keyMessage(const Event& event, const MessageFilter& filter, bool remove, MSG& message);
    void followModifiers(bool shift, bool control);
    Outcome characterMessage(const Event& event, const MessageFilter& filter, MSG& message);

    std::deque<Event> events;
    uint64_t nextOrder = uint64_t(1) << 32; // large, since events that are put back get lower numbers

    // Pointer
    bool pointerStale = false, pointerInside = false;
    HostPointer lastPointer;
    uint64_t lastSurface = 0;
    HWND entered = nullptr; // gets WM_MOUSELEAVE when the pointer leaves it
    struct {
        HWND window = nullptr;
        // The window below the pointer if another one in the same top-level window had captured it. A name field passes
        // the press on to that window, which may then get the second one of a double click.
        HWND under = nullptr;
        // The window at the pointer, whichever got the press: open lists and menus also get those beside them. If it is
        // closed, hidden or moved away since, the second press of a double click isn't meant for what is there now.
        HWND pressed = nullptr;
        int button = 0;
        POINT screen;
        uint32_t time = 0;
        HWND dialog = nullptr; // the modal dialog that has come up since
        // Whether a key was pressed since. Then the next press begins another click: the user may press Delete and
        // answer its question with a click, again and again.
        bool wasKeyHit = false;
    } lastPress;
    LostPresses lostPresses;
    bool haveItemsMoved = false;
    uint64_t firstAfterMove = 0; // clicks before this number may mean what was there before
    int wheelRest = 0;
    HWND wheelWindow = nullptr;

    // Keys: bit 15 = pressed, bit 0 = toggled, as GetKeyState() returns them.
    int16_t keyStates[256] = {};
    struct Written {
        WPARAM key;
        LPARAM details;
        uint32_t time;
        std::string text;
    };
    std::deque<Written> written;
};
