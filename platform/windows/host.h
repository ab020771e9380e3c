// The interface between the windows and what displays them: the real desktop, or memory for tests. The window layer
// handles the pixels, input routing, capture, modality, double clicks and focus. A host copies changed rectangles to
// the screen and reports the user's input. This file contains only interfaces and plain records, so that a host can be
// a plug-in that is loaded with the first window. All functions are called on the main thread, except Host::wake().
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

// 32 bits in the order blue, green, red, unused; top row first. Valid until the next call for the same surface.
struct HostBuffer {
    const uint8_t* pixels = nullptr;
    size_t rowBytes = 0;
    int width = 0, height = 0;
};

enum class SurfaceKind { Normal, Dialog, Popup, Tooltip };
enum class SurfaceState { Normal, Minimized, Maximized, FullScreen };

struct HostSurfaceOptions {
    SurfaceKind kind = SurfaceKind::Normal;
    uint64_t owner = 0; // surface number; 0 = none
    RECT place;
    bool topMost = false, noActivate = false;
    COLORREF ground = 0; // displayed briefly while a growing window has no pixels yet
    std::string title;
};

struct HostKey {
    int virtualKey = 0; // VK_ code
    int scanCode = 0;
    bool down = false, repeat = false, extended = false;
    bool shift = false, control = false, alt = false;
    std::string text; // the text that the key produces, UTF-8
    uint32_t time = 0;
};

enum class PointerAction { Move, Down, Up, Wheel, Leave };

struct HostPointer {
    PointerAction action = PointerAction::Move;
    POINT screen;
    int button = 0;    // 1 left, 2 right, 3 middle
    int wheel = 0;     // 120 per notch, positive away from the user
    unsigned keys = 0; // MK_ flags
    uint32_t time = 0;
};

// The data that another program or one of our windows offers on the clipboard or in a drag. Formats are MIME types.
struct HostData {
    virtual ~HostData() = default;
    virtual std::vector<std::string> formats() const = 0;
    virtual std::vector<uint8_t> data(const std::string& format) const = 0; // created on request
};

enum DropAction : unsigned { DropNone = 0, DropCopy = 1, DropMove = 2, DropLink = 4 };

struct HostDrag {
    enum Step { Enter, Over, Leave, Drop } step = Enter;
    POINT screen;
    unsigned allowed = DropNone, keys = 0;
    std::shared_ptr<HostData> data;
};

// Implemented by the window layer. Its functions only translate and queue the events, except for those marked "at
// once", whose result the host needs immediately.
struct HostClient {
    virtual ~HostClient() = default;
    virtual HostBuffer buffer(uint64_t surface) = 0;                         // at once
    virtual void exposed(uint64_t surface, std::span<const RECT> parts) = 0; // these parts must be presented again
    virtual void pointer(uint64_t surface, const HostPointer& event) = 0;
    virtual void key(uint64_t surface, const HostKey& event) = 0;
    virtual void inputText(uint64_t surface, const std::string& text) = 0; // composed by an input method
    virtual void composing(const std::string& text) { (void)text; }        // not finished yet; empty at the end
    virtual RECT caret() { return {}; } // at once; on the screen, for the list of an input method
    virtual void placed(uint64_t surface, const RECT& place) = 0; // the actual place after a move or resize
    virtual void stateChanged(uint64_t surface, SurfaceState state) = 0;
    virtual void activated(uint64_t surface, bool active) = 0;
    virtual void closeAsked(uint64_t surface) = 0;
    virtual unsigned drag(uint64_t surface, const HostDrag& event) = 0; // at once; returns a DropAction
    // The session or a signal ends the program. isGone: the display is gone, so unsaved data must be saved without any
    // question.
    virtual void endAsked(bool isGone) { (void)isGone; }
    virtual void clipboardChanged() = 0;
    virtual void inputLanguageChanged() {} // called at the latest when a key of the new layout is pressed
    virtual void trayClicked(uint64_t icon, int button, bool twice, POINT screen) = 0;
};

struct HostScreen {
    RECT screen, workArea;
    int dpi = 96;
};

class Host {
public:
    virtual ~Host() = default;
    virtual const char* name() const = 0; // "desktop", "memory"

    virtual bool createSurface(uint64_t surface, const HostSurfaceOptions& options) = 0;
    virtual void destroySurface(uint64_t surface) = 0;
    virtual void show(uint64_t surface, bool visible, bool activate) = 0;
    virtual void waitUntilShown(uint64_t) {} // waits briefly and handles events meanwhile
    virtual void waitUntilUncovered() {}     // the same for windows that were below surfaces that are now hidden
    virtual void place(uint64_t surface, const RECT& place) = 0;
    virtual void setState(uint64_t surface, SurfaceState state) = 0;
    virtual void setTopMost(uint64_t surface, bool on) = 0;
    virtual void setTitle(uint64_t surface, const std::string& title) = 0;
    virtual void setIcon(uint64_t surface, const HostBuffer& icon) = 0;       // here the fourth byte is alpha
    virtual void setShape(uint64_t surface, std::span<const RECT> shape) = 0; // empty: the whole rectangle
    virtual void raise(uint64_t surface, bool activate) = 0;
    // Also if the user's last click was in another program, where desktops may refuse what raise() asks for.
    virtual void takeFront(uint64_t) {}
    // Whether another program is in front now. HostClient::activated() may be called only a moment later.
    virtual bool isOtherInFront() = 0;
    virtual void lower(uint64_t surface) = 0;
    virtual void present(uint64_t surface, std::span<const RECT> dirty) = 0;
    virtual bool startMove(uint64_t surface) = 0; // false: the window layer moves the window itself
    virtual bool startResize(uint64_t surface, int hitTest) = 0;
    virtual void setSizeLimits(uint64_t surface, SIZE least, SIZE most) = 0; // for resizing by the user

    virtual HostScreen screen(POINT near) = 0;
    virtual POINT pointer() = 0;
    virtual void setPointer(POINT screen) = 0;
    virtual bool keyDown(int virtualKey) = 0;                      // the current state
    virtual int doubleClickTime() { return 0; }                    // the desktop's setting in milliseconds
    virtual void setCursor(uint64_t surface, int stockCursor) = 0; // a StockCursor as a number; -1 hides the pointer
    virtual void setCursor(uint64_t surface, const HostBuffer& picture, POINT hotSpot) = 0;
    // For menus: all clicks on the screen are reported to this program.
    virtual bool grab(uint64_t surface, bool on) = 0;
    virtual std::vector<uint8_t> screenPixels(const RECT& place) = 0; // 32 bits, rows from the top
    virtual void beep() = 0;

    virtual void setClipboard(std::shared_ptr<HostData> data) = 0; // null clears it
    virtual std::shared_ptr<HostData> clipboard() = 0;
    virtual void keepClipboard() {} // asks the desktop to keep our data after the program has ended
    virtual unsigned dragOut(uint64_t surface, std::shared_ptr<HostData> data, unsigned allowed,
                             const HostBuffer& picture,
                             // Returns when the data are dropped; if idle() returns false, the drag is cancelled.
                             const std::function<bool()>& idle) = 0;

    // Returns 0 if the desktop has no tray.
    virtual uint64_t addTrayIcon(const HostBuffer& icon, const std::string& tip) = 0;
    virtual void changeTrayIcon(uint64_t icon, const HostBuffer& picture, const std::string& tip) = 0;
    virtual void removeTrayIcon(uint64_t icon) = 0;

    // The clock for timers and double clicks.
    virtual uint64_t milliseconds() = 0;
    // The only place where the main thread waits: handles pending events. If there are none, it blocks until one
    // arrives or the time is up (-1: no limit). The functions of HostClient are called from here.
    virtual void wait(int milliseconds) = 0;
    virtual void wake() = 0; // may be called from any thread
};

// The type of the function "createHost", which a host plug-in exports. It returns null if there is no display.
using CreateHostFunction = Host* (*)(HostClient& client, double* scale);

#pragma GCC visibility push(default)

// To be called before the first window is created. Otherwise the first window loads the desktop's host.
void useHost(std::unique_ptr<Host> host);
Host& host();
bool hasHost(); // false: no window was created yet, so the program may not need a desktop
HostClient& hostClient();

// GetForegroundWindow() as it is now: the desktop reports only after a moment that another program has come to the
// front.
HWND AskWhoIsInFront();

// The number of a surface is the handle of its top-level window.
uint64_t surfaceOf(HWND window);
inline HWND windowOfSurface(uint64_t surface) { return reinterpret_cast<HWND>(surface); }

// Events that the window layer passes on to the clipboard, drag and drop, and the tray icon.
struct HostListeners {
    std::function<unsigned(HWND topLevel, const HostDrag&)> drag;
    std::function<void()> clipboardChanged, inputLanguageChanged;
    std::function<void(uint64_t icon, int button, bool twice, POINT screen)> trayClicked;
};
HostListeners& hostListeners();

#pragma GCC visibility pop
