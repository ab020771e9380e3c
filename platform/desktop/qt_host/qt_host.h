// Implements the host with Qt. For the main thread only, except for wake().
#pragma once

#include <QApplication>
#include <QBasicTimer>

#include <map>
#include <memory>

#include "platform/desktop/qt_host/cursors.h"
#include "platform/desktop/qt_host/drag_requests.h"
#include "platform/desktop/qt_host/keyboard.h"
#include "platform/desktop/qt_host/surface.h"
#include "platform/desktop/qt_host/tray_icons.h"
#include "platform/windows/host.h"

// Connects the numbers that the window layer uses with the Qt windows behind them, and keeps what
// these windows share: keyboard, cursors, pointer grab and clipboard state.
class QtHost : public Host {
public:
    // The client is kept by reference and must outlive the host.
    explicit QtHost(HostClient& client);
    const char* name() const override { return "desktop"; }

    // False if the number is already in use.
    bool createSurface(uint64_t surface, const HostSurfaceOptions& options) override;
    void destroySurface(uint64_t surface) override;
    void show(uint64_t surface, bool visible, bool activate) override;
    // Handles events while it waits, so the client may be called, and the surface may even be gone
    // afterwards.
    void waitUntilShown(uint64_t surface) override;
    void waitUntilUncovered() override;
    void place(uint64_t surface, const RECT& place) override;
    void setState(uint64_t surface, SurfaceState state) override;
    void setTopMost(uint64_t surface, bool on) override;
    void setTitle(uint64_t surface, const std::string& title) override;
    void setIcon(uint64_t surface, const HostBuffer& icon) override;
    void setShape(uint64_t surface, std::span<const RECT> shape) override;
    void raise(uint64_t surface, bool activate) override;
    void takeFront(uint64_t surface) override;
    bool isOtherInFront() override;
    void lower(uint64_t surface) override;
    void present(uint64_t surface, std::span<const RECT> dirty) override;
    // True also if the window manager already has the window in its hands; false if no mouse
    // button is pressed.
    bool startMove(uint64_t surface) override;
    bool startResize(uint64_t surface, int hitTest) override;
    void setSizeLimits(uint64_t surface, SIZE least, SIZE most) override;

    HostScreen screen(POINT near) override;
    POINT pointer() override;
    void setPointer(POINT screen) override;
    bool keyDown(int virtualKey) override;
    int doubleClickTime() override { return QApplication::doubleClickInterval(); }
    void setCursor(uint64_t surface, int stockCursor) override;
    void setCursor(uint64_t surface, const HostBuffer& picture, POINT hotSpot) override;
    // Switching off succeeds for each existing surface, even if it had no grab.
    bool grab(uint64_t surface, bool on) override;
    std::vector<uint8_t> screenPixels(const RECT& place) override;
    void beep() override;

    void setClipboard(std::shared_ptr<HostData> data) override;
    // The returned object is valid for the present contents only and gives no data after the next
    // change.
    std::shared_ptr<HostData> clipboard() override;
    void keepClipboard() override;
    // Returns only when the drag is over. The idle function is called about every 10 ms and
    // cancels the drag by returning false.
    unsigned dragOut(uint64_t surface, std::shared_ptr<HostData> data, unsigned allowed, const HostBuffer& picture,
                     const std::function<bool()>& idle) override;

    uint64_t addTrayIcon(const HostBuffer& icon, const std::string& tip) override { return tray.add(icon, tip); }
    void changeTrayIcon(uint64_t icon, const HostBuffer& picture, const std::string& tip) override {
        tray.change(icon, picture, tip);
    }
    void removeTrayIcon(uint64_t icon) override { tray.remove(icon); }

    uint64_t milliseconds() override;
    void wait(int milliseconds) override;
    void wake() override;

private:
    // Null for unknown numbers. Don't keep the pointer across wait() or calls of the client, which
    // may destroy the surface.
    Surface* find(uint64_t surface) const;
    void hide(Surface& window);
    // Also sets the cursor of the surface that has captured the pointer.
    void setCursor(uint64_t surface, const QCursor& cursor);
    void reportChanges();

    HostClient& client;
    // One for all surfaces, which get a reference to it: pressed keys and unfinished text belong
    // to the focus, not to a window.
    Keyboard keyboard;
    // By reference: Qt objects are never destroyed, since the host ends with the process, when Qt's static objects
    // don't exist any more.
    Cursors& cursors;
    TrayIcons& tray;
    DragRequests& dragRequests;
    // Holds the live surfaces only: destroySurface() takes them out before their deletion is
    // scheduled.
    std::map<uint64_t, Surface*> surfaces;
    // In the time of milliseconds(), set by hide(). The initial 0 lies long in the past, so
    // nothing is waited for.
    uint64_t lastHidden = 0;
    // 0 if there is none, so no surface may have this number.
    uint64_t grabbing = 0; // the surface that has captured the pointer
    // Only compared for equality, so an overflow does no harm.
    unsigned clipboardChanges = 0;
};
