// A top-level window on the desktop. It copies the window layer's buffer to the screen and reports events.
#pragma once

#include <QBackingStore>
#include <QWindow>

#include <optional>
#include <span>

#include "platform/desktop/qt_host/keyboard.h"
#include "platform/windows/host.h"

class Surface : public QWindow {
public:
    Surface(HostClient& client, Keyboard& keyboard, uint64_t number, const HostSurfaceOptions& options, QWindow* owner);

    void appear(bool activate);
    void setGround(bool on); // without a background, uncovered areas show the old pixels until they are painted
    void setPlace(const RECT& place);
    void setState(SurfaceState state);
    void present(std::span<const RECT> dirty);
    bool startMove(); // works once for each press of a button
    bool startResize(int hitTest);
    void inputBrokeOff(); // called after a drag, since the release of the button isn't reported
    // Reports changes of place and state, once for all that happened together.
    void reportChanges();

    const uint64_t number;

protected:
    bool event(QEvent* event) override;

private:
    void prepareStore();
    void present(const QRegion& region);
    void reportExposed(const QRegion& region);
    void pointer(const QMouseEvent& event, PointerAction action);
    void wheel(const QWheelEvent& event);
    void key(const QKeyEvent& event);
    void finishText();
    void insert(const QString& text);
    void focusLeft();
    void endLoan();
    unsigned drag(HostDrag::Step step, const QDropEvent& event);
    bool handToManager(const std::function<bool()>& start);
    void setStateWithoutManager(SurfaceState state);

    HostClient& client;
    Keyboard& keyboard;
    QBackingStore store;
    const HostSurfaceOptions options;
    QRect truth; // the place that the X server has reported last; geometry() also contains requested changes
    std::optional<SurfaceState> newState, askedState;
    SurfaceState state = SurfaceState::Normal;
    QRect normalPlace; // for restoring the window if there is no window manager
    bool placeChanged = false;
    // GNOME and Plasma put a window that is shown without the keys below the active one. It can be raised only when it
    // is on the screen.
    bool isToBeRaised = false;
    // The window was shown without the keys, and the owner may lie behind another program. Xfce leaves it there when
    // this window is clicked, but later gives the keys to that program.
    bool isOwnerBehind = false;
    bool inManagersHands = false; // since the last press, the window manager has been moving or resizing the window
    bool focusOnLoan = false;
    int wheelRest = 0; // the sum of wheel steps smaller than a notch
    std::shared_ptr<HostData> dragged;
    POINT dragPoint;
};
