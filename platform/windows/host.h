// Between the windows and whatever shows them: the real desktop, or memory for tests. The window layer owns the
// pixels, input routing, capture, modality, double clicks and focus; a host copies dirty rectangles to the screen and
// tells what the user did. Only pure interfaces and plain records stand here, so a host can be a plug-in that is opened
// with the first window. All calls are on the main thread except Host::wake().
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

struct HostBuffer { // 32 bits, top row first, blue-green-red-unused; stays until the next call for the same surface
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
    COLORREF ground = 0; // shown for a moment while a growing window has no pixels yet
    std::string title;
};

struct HostKey {
    int virtualKey = 0; // VK_ code
    int scanCode = 0;
    bool down = false, repeat = false, extended = false;
    bool shift = false, control = false, alt = false;
    std::string text; // what the key writes, UTF-8
    uint32_t time = 0;
};

enum class PointerAction { Move, Down, Up, Wheel, Leave };

struct HostPointer {
    PointerAction action = PointerAction::Move;
    POINT screen;
    int button = 0;    // 1 left, 2 right, 3 middle
    int wheel = 0;     // 120 a notch, positive away from the user
    unsigned keys = 0; // MK_ flags
    uint32_t time = 0;
};

// What other programs or our own windows offer by clipboard or drag: formats are MIME types.
struct HostData {
    virtual ~HostData() = default;
    virtual std::vector<std::string> formats() const = 0;
    virtual std::vector<uint8_t> data(const std::string& format) const = 0; // rendered when asked for
};

enum DropAction : unsigned { DropNone = 0, DropCopy = 1, DropMove = 2, DropLink = 4 };

struct HostDrag {
    enum Step { Enter, Over, Leave, Drop } step = Enter;
    POINT screen;
    unsigned allowed = DropNone, keys = 0;
    std::shared_ptr<HostData> data;
};

// The window layer implements this. Handlers only translate and queue, but those marked "at once" answer in place.
struct HostClient {
    virtual ~HostClient() = default;
    virtual HostBuffer buffer(uint64_t surface) = 0;                         // at once
    virtual void exposed(uint64_t surface, std::span<const RECT> parts) = 0; // are to be presented again
    virtual void pointer(uint64_t surface, const HostPointer& event) = 0;
    virtual void key(uint64_t surface, const HostKey& event) = 0;
    virtual void inputText(uint64_t surface, const std::string& text) = 0; // composed characters
    virtual void placed(uint64_t surface, const RECT& place) = 0;          // the truth after a move or resize
    virtual void stateChanged(uint64_t surface, SurfaceState state) = 0;
    virtual void activated(uint64_t surface, bool active) = 0;
    virtual void closeAsked(uint64_t surface) = 0;
    virtual unsigned drag(uint64_t surface, const HostDrag& event) = 0; // at once: one DropAction
    // Somebody ends the program from outside. Gone: there is no display any more, so it saves what it has at once.
    virtual void endAsked(bool isGone) { (void)isGone; }
    virtual void clipboardChanged() = 0;
    virtual void inputLanguageChanged() {} // told with the first key of another layout at the latest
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
    virtual void waitUntilShown(uint64_t) {} // for a moment at most; handles what comes meanwhile
    virtual void waitUntilUncovered() {}     // the same for what lay below hidden surfaces
    virtual void place(uint64_t surface, const RECT& place) = 0;
    virtual void setState(uint64_t surface, SurfaceState state) = 0;
    virtual void setTopMost(uint64_t surface, bool on) = 0;
    virtual void setTitle(uint64_t surface, const std::string& title) = 0;
    virtual void setIcon(uint64_t surface, const HostBuffer& icon) = 0;       // the fourth byte is alpha here
    virtual void setShape(uint64_t surface, std::span<const RECT> shape) = 0; // empty: the whole rectangle
    virtual void raise(uint64_t surface, bool activate) = 0;
    virtual void lower(uint64_t surface) = 0;
    virtual void present(uint64_t surface, std::span<const RECT> dirty) = 0;
    virtual bool startMove(uint64_t surface) = 0; // false: the window layer moves it itself
    virtual bool startResize(uint64_t surface, int hitTest) = 0;
    virtual void setSizeLimits(uint64_t surface, SIZE least, SIZE most) = 0; // for the user's drags

    virtual HostScreen screen(POINT near) = 0;
    virtual POINT pointer() = 0;
    virtual void setPointer(POINT screen) = 0;
    virtual bool keyDown(int virtualKey) = 0;                      // now
    virtual void setCursor(uint64_t surface, int stockCursor) = 0; // StockCursor as a number, -1 hides it
    virtual void setCursor(uint64_t surface, const HostBuffer& picture, POINT hotSpot) = 0;
    virtual bool grab(uint64_t surface, bool on) = 0;                 // for menus: all clicks come to us
    virtual std::vector<uint8_t> screenPixels(const RECT& place) = 0; // 32 bits, rows from the top
    virtual void beep() = 0;

    virtual void setClipboard(std::shared_ptr<HostData> data) = 0; // null empties it
    virtual std::shared_ptr<HostData> clipboard() = 0;
    virtual void keepClipboard() {} // asks the desktop to keep our content when the program ends
    virtual unsigned dragOut(uint64_t surface, std::shared_ptr<HostData> data, unsigned allowed,
                             const HostBuffer& picture,
                             const std::function<bool()>& idle) = 0; // runs until the drop; false gives up

    virtual uint64_t addTrayIcon(const HostBuffer& icon, const std::string& tip) = 0; // 0: there is no tray
    virtual void changeTrayIcon(uint64_t icon, const HostBuffer& picture, const std::string& tip) = 0;
    virtual void removeTrayIcon(uint64_t icon) = 0;

    // The clock of timers and double clicks.
    virtual uint64_t milliseconds() = 0;
    // The main thread's only wait point: handles what has come and blocks up to the time limit (-1: without one) when
    // nothing has. Client functions are called from inside.
    virtual void wait(int milliseconds) = 0;
    virtual void wake() = 0; // from any thread
};

// A host plug-in exports this with the name "createHost"; null when there is no display.
using CreateHostFunction = Host* (*)(HostClient& client, double* scale);

#pragma GCC visibility push(default)

// Chooses the host before the first window; without a call the first window opens the desktop's.
void useHost(std::unique_ptr<Host> host);
Host& host();
bool hasHost(); // false: no window has been made yet, and a program may do without a desktop
HostClient& hostClient();

// A surface's number is its top-level's handle.
uint64_t surfaceOf(HWND window);
inline HWND windowOfSurface(uint64_t surface) { return reinterpret_cast<HWND>(surface); }

// What the window layer passes on to those who know clipboard, drags and tray icons.
struct HostListeners {
    std::function<unsigned(HWND topLevel, const HostDrag&)> drag;
    std::function<void()> clipboardChanged, inputLanguageChanged;
    std::function<void(uint64_t icon, int button, bool twice, POINT screen)> trayClicked;
};
HostListeners& hostListeners();

#pragma GCC visibility pop
