// A desktop in memory for tests: it takes scripted input and returns pictures. Windows behave as on a real desktop, but
// immediately and always in the same way. The screen has 1280 x 800 pixels, and the clock advances only when something
// waits for it.
//
//     MemoryHost& desktop = memoryHost();          // before the first window
//     desktop.click(button, {10, 10});             // also handles all messages that follow
//     desktop.later([&] { desktop.press(VK_RETURN); });
//     MessageBox(...);                             // the step runs when the box waits for input
//     desktop.savePicture(window, "/tmp/window.png");
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>

#include "platform/graphics/pixels.h"
#include "platform/windows/host.h"
#include "platform/windows/messages.h"
#include "platform/windows/window.h"

#pragma GCC visibility push(default)

class MemoryHost : public Host {
public:
    explicit MemoryHost(HostClient& client);

    // ---- the script -------------------------------------------------------------------------------------------
    // Points are in client coordinates of the window; without a window they are on the screen. Except in steps of
    // later(), each call also handles all messages that follow from it.

    void moveTo(HWND window, POINT point, unsigned keys = 0);
    void buttonDown(int button = 1, unsigned keys = 0); // 1 left, 2 right, 3 middle; at the position of the pointer
    void buttonUp(int button = 1, unsigned keys = 0);
    void click(HWND window, POINT point, int button = 1, unsigned keys = 0);
    void doubleClick(HWND window, POINT point, int button = 1);
    void drag(HWND window, POINT from, POINT to, int button = 1, unsigned keys = 0); // in a few moves
    void wheel(HWND window, POINT point, int amount, unsigned keys = 0); // 120 per notch, positive away from the user
    void holdKey(int key);
    void releaseKey(int key);
    void press(int key, unsigned modifiers = 0); // modifiers: MK_SHIFT, MK_CONTROL and MK_ALT
    void type(std::string_view text);            // presses a key for each character
    unsigned drop(HWND window, POINT point, std::shared_ptr<HostData> data, unsigned allowed = DropCopy);
    void close(HWND window);               // as if the window manager's close button was clicked
    void activateOther(bool other = true); // brings another program to the front, or removes it
    void activateOtherUnnoticed();         // the same in the moment before the desktop reports it
    bool keepsOtherInFront = false;        // no window of this program gets the keys

    // Queues a step. Steps run one by one, whenever the program waits and has nothing else to do. So they can control
    // dialogs, menus and drags that are open at that time.
    void later(std::function<void()> step);
    bool stepsLeft() const { return !steps.empty(); }

    // Handles messages, paints, due timers and idle work until nothing is left.
    void pump();
    void advance(int milliseconds); // including all timer messages in this time
    // Advances the clock as if the program had been busy.
    void pass(int milliseconds) { clock += uint64_t(milliseconds); }
    // Gets each message before it is translated, like in a program's main loop; returns true if it has handled it.
    std::function<bool(MSG&)> translate;

    // ---- pictures ---------------------------------------------------------------------------------------------

    Pixels picture(HWND window); // of a top-level or a child, as it is on the screen
    Pixels screenPicture();
    COLORREF pixel(HWND window, POINT point); // in client coordinates
    bool savePicture(HWND window, const std::string& path);
    bool saveScreen(const std::string& path);

    // ---- the state of the desktop -------------------------------------------------------------------------------

    struct Surface {
        HostSurfaceOptions options;
        RECT place;
        bool visible = false;
        SurfaceState state = SurfaceState::Normal;
        std::vector<RECT> shape;
        std::string title;
        SIZE icon;
        Pixels shown; // the presented pixels
        size_t presented = 0, presentedPixels = 0;
    };
    const Surface* surface(HWND window) const;           // that of the window's top-level
    std::vector<uint64_t> pile() const { return order; } // including hidden ones, from bottom to top
    int cursor = 0;                                      // a StockCursor as a number, -1 hidden, -2 a custom picture
    int beeps = 0;
    unsigned dropAnswer = DropCopy; // the result of dragOut()
    std::shared_ptr<HostData> dragged;
    std::function<void()> whileDragging; // the user's actions before the drop, for example drop() on a window
    HostScreen screens{{0, 0, 1280, 800}, {0, 0, 1280, 800}, 96};
    HostScreen secondScreen; // none if empty

    // ---- Host -------------------------------------------------------------------------------------------------

    const char* name() const override { return "memory"; }
    bool createSurface(uint64_t surface, const HostSurfaceOptions& options) override;
    void destroySurface(uint64_t surface) override;
    void show(uint64_t surface, bool visible, bool activate) override;
    void place(uint64_t surface, const RECT& place) override;
    void setState(uint64_t surface, SurfaceState state) override;
    void setTopMost(uint64_t surface, bool on) override;
    void setTitle(uint64_t surface, const std::string& title) override;
    void setIcon(uint64_t surface, const HostBuffer& icon) override;
    void setShape(uint64_t surface, std::span<const RECT> shape) override;
    void raise(uint64_t surface, bool activate) override;
    bool isOtherInFront() override { return otherInFront; }
    void lower(uint64_t surface) override;
    void present(uint64_t surface, std::span<const RECT> dirty) override;
    bool startMove(uint64_t) override { return false; }
    bool startResize(uint64_t, int) override { return false; }
    void setSizeLimits(uint64_t, SIZE, SIZE) override {}
    HostScreen screen(POINT at) override { return secondScreen.screen.contains(at) ? secondScreen : screens; }
    POINT pointer() override { return pointerPlace; }
    void setPointer(POINT screen) override;
    bool keyDown(int virtualKey) override;
    void setCursor(uint64_t, int stockCursor) override { cursor = stockCursor; }
    void setCursor(uint64_t, const HostBuffer&, POINT) override { cursor = -2; }
    bool grab(uint64_t, bool) override { return true; }
    std::vector<uint8_t> screenPixels(const RECT& place) override;
    void beep() override { ++beeps; }
    void setClipboard(std::shared_ptr<HostData> data) override;
    std::shared_ptr<HostData> clipboard() override { return clipboardData; }
    unsigned dragOut(uint64_t surface, std::shared_ptr<HostData> data, unsigned allowed, const HostBuffer& picture,
                     const std::function<bool()>& idle) override;
    uint64_t addTrayIcon(const HostBuffer&, const std::string&) override { return ++trayIcons; }
    void changeTrayIcon(uint64_t, const HostBuffer&, const std::string&) override {}
    void removeTrayIcon(uint64_t) override {}
    uint64_t milliseconds() override { return clock; }
    void wait(int milliseconds) override;
    void wake() override;

private:
    Surface* find(uint64_t surface);
    uint64_t surfaceAt(POINT screen) const;
    void activate(uint64_t surface);
    void pointerEvent(PointerAction action, int button, int wheel, unsigned keys);
    void movePointer(POINT screen, unsigned keys);
    void pressButton(int button, unsigned keys);
    void releaseButton(int button, unsigned keys);
    void keyChanged(int key, bool down);
    void act(std::function<void()> input); // queues the input behind earlier ones
    bool nextInput();
    void settle(); // handles messages, except while a step is running

    HostClient& client;
    std::map<uint64_t, Surface> surfaces;
    std::vector<uint64_t> order;
    uint64_t active = 0, lastActive = 0, pressedOn = 0;
    bool otherInFront = false;
    POINT pointerPlace{640, 400};
    unsigned buttons = 0;
    std::map<int, bool> keys;
    std::shared_ptr<HostData> clipboardData;
    const std::function<bool()>* dragTick = nullptr;
    uint64_t trayIcons = 0;
    uint64_t clock = 1'000'000;

    // `inputs`: input that hasn't been sent yet. It is sent when everything before it has been handled.
    std::deque<std::function<void()>> inputs, steps;
    bool inStep = false;

    std::mutex wakeLock;
    std::condition_variable woken;
    bool wakeAsked = false;
};

// The first call makes it the host of the process.
MemoryHost& memoryHost();

#pragma GCC visibility pop
