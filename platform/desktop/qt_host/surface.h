// One top-level window on the desktop. It copies the window layer's buffer to the screen and passes on what happens.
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
    void setGround(bool on); // without one, what is uncovered shows the old pixels until it has been drawn
    void setPlace(const RECT& place);
    void setState(SurfaceState state);
    void present(std::span<const RECT> dirty);
    bool startMove(); // once for each press of a button
    bool startResize(int hitTest);
    void inputBrokeOff(); // after a drag: no release will come
    // Tells of a changed place or state, once for everything that came together.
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
    void composed(const QInputMethodEvent& event);
    void focusLeft();
    void endLoan();
    unsigned drag(HostDrag::Step step, const QDropEvent& event);
    bool handToManager(const std::function<bool()>& start);
    void setStateWithoutManager(SurfaceState state);

    HostClient& client;
    Keyboard& keyboard;
    QBackingStore store;
    const HostSurfaceOptions options;
    QRect truth; // what the display said last; geometry() answers wishes
    std::optional<SurfaceState> newState;
    SurfaceState state = SurfaceState::Normal;
    QRect normalPlace; // to come back to where no window manager keeps it
    bool placeChanged = false;
    bool inManagersHands = false; // the window manager moves or sizes it since the last press
    bool focusOnLoan = false;
    int wheelRest = 0; // steps smaller than a notch
    std::shared_ptr<HostData> dragged;
    POINT dragPoint;
};
