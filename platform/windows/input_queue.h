// What the user and the desktop do, in the order in which it happened, made into messages when a loop asks for them:
// only then is it known which window lies under the pointer and which has the focus.
#pragma once

#include <deque>
#include <functional>
#include <string>
#include <variant>

#include "platform/base/message_queue.h"
#include "platform/windows/hit_test.h"
#include "platform/windows/host.h"
#include "platform/windows/window_object.h"

class InputQueue : public MessageSource {
public:
    static InputQueue& instance();

    // From the host.
    void add(uint64_t surface, const HostPointer& event);
    void add(uint64_t surface, const HostKey& event);
    void addText(uint64_t surface, const std::string& text);
    void addAction(std::function<void()> action); // something that is no message, in its turn
    void addActivation(uint64_t surface, bool active);

    bool next(const MessageFilter& filter, bool remove, MSG& message) override;
    int timeUntilNext() override { return events.empty() && !pointerStale ? waitForever : 0; }

    // Windows have moved under the pointer: whoever lies there now hears of it.
    void refreshPointer() { pointerStale = true; }
    void forget(HWND window); // it is destroyed
    void putBackPointer();    // the last pointer event was for somebody else: it is given out again

    HWND windowUnderPointer() const { return entered; }
    POINT pressedAt() const { return lastPress.screen; }

    int keyState(int key) const { return keyStates[key & 0xFF]; }
    void setKeyState(int key, bool down);
    // The text that the key wrote whose message was taken; each is given out once.
    std::string takeText(const MSG& message);

private:
    struct Activation {
        bool active;
    };
    struct Event {
        uint64_t order = 0, surface = 0;
        std::variant<HostPointer, HostKey, char32_t, std::function<void()>, Activation> what;
    };
    enum class Outcome { Message, Later, Nothing };

    void push(uint64_t surface, decltype(Event::what) what);
    void drop(uint64_t order);
    Outcome makeMessage(const Event& event, const MessageFilter& filter, bool remove, MSG& message);

    Outcome pointerMessage(const Event& event, const MessageFilter& filter, bool remove, MSG& message);
    Outcome wheelMessage(const HostPointer& pointer, Window& target, const MessageFilter& filter, bool remove,
                         MSG& message);
    bool pressWaits(const Event& release) const;
    void leaveAll();
    Hit pointerTarget(uint64_t surface, const HostPointer& pointer);
    bool takePointer(const HostPointer& pointer, const Hit& hit, bool twice, const MSG& message);
    bool isDoubleClick(const HostPointer& pointer, HWND target) const;
    void enter(HWND window);

    Outcome keyMessage(const Event& event, const MessageFilter& filter, bool remove, MSG& message);
    Outcome characterMessage(const Event& event, const MessageFilter& filter, MSG& message);

    std::deque<Event> events;
    uint64_t nextOrder = uint64_t(1) << 32; // with room for events that are put back

    // Pointer
    bool pointerStale = false, pointerInside = false;
    HostPointer lastPointer;
    uint64_t lastSurface = 0;
    HWND entered = nullptr; // hears WM_MOUSELEAVE
    struct {
        HWND window = nullptr;
        int button = 0;
        POINT screen;
        uint32_t time = 0;
    } lastPress;
    int wheelRest = 0;
    HWND wheelWindow = nullptr;

    // Keys: bit 15 down, bit 0 toggled, as GetKeyState gives them.
    int16_t keyStates[256] = {};
    struct Written {
        WPARAM key;
        LPARAM details;
        uint32_t time;
        std::string text;
    };
    std::deque<Written> written;
};
