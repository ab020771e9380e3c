/*
 * Carries out the window layer's requests with Qt windows and passes events back to the client.
 * The window layer knows surfaces by number only; find() turns a number into a window or null,
 * which has to be tested, since a surface may vanish while events are handled. wait() drives
 * everything: it lets Qt deliver events, deletes destroyed surfaces and then reports the changes
 * of place and state that the surfaces have collected. The waiting functions are built on it,
 * while a drag runs its own event loop.
 */
#include "platform/desktop/qt_host/qt_host.h"

#include <QAbstractEventDispatcher>
#include <QClipboard>
#include <QDrag>
#include <QIcon>
#include <QInputMethod>
#include <QScreen>
#include <QTimer>
#include <chrono>
#include <vector>

#include "platform/desktop/qt_host/clipboard_manager.h"
#include "platform/desktop/qt_host/drop_data.h"
#include "platform/desktop/qt_host/offered_data.h"
#include "platform/desktop/qt_host/x11.h"
#include "platform/windows/messages.h"

// Needs an existing QApplication. The connections capture this and are never cut, so the host has
// to stay alive as long as Qt delivers signals.
QtHost::QtHost(HostClient& client)
    : client(client)
    , cursors(*new Cursors)
    , tray(*new TrayIcons(client))
    , dragRequests(*new DragRequests) {
    qApp->installNativeEventFilter(&dragRequests);
    // Counts before the client is told, so that objects from earlier clipboard() calls are already
    // invalid when it reacts. Within the lambdas, client alone would mean the constructor's
    // parameter, which isn't captured.
    QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, [this] {
        ++clipboardChanges;
        this->client.clipboardChanged();
    });
    QObject::connect(QGuiApplication::inputMethod(), &QInputMethod::localeChanged,
                     [this] { this->client.inputLanguageChanged(); });
}

Surface* QtHost::find(uint64_t surface) const {
    auto found = surfaces.find(surface);
    return found == surfaces.end() ? nullptr : found->second;
}

// ---- surfaces ---------------------------------------------------------------------------------------------------

bool QtHost::createSurface(uint64_t surface, const HostSurfaceOptions& options) {
    // Tested before emplace(), whose arguments are evaluated first: for a number in use, the new
    // window would be created and then lost.
    if (surfaces.contains(surface)) return false;
    // An unknown owner becomes null, and the surface gets no transient parent.
    surfaces.emplace(surface, new Surface(client, keyboard, surface, options, find(options.owner)));
    return true;
}

void QtHost::destroySurface(uint64_t surface) {
    // Must precede the removal from the map, since grab() looks the surface up.
    if (grabbing == surface) grab(surface, false);
    auto found = surfaces.extract(surface);
    // Deleted later, since it may be destroyed from within one of its own events.
    if (found) {
        // The window is no longer in the map, so neither the loop over the backgrounds nor its
        // delayed repetition can reach it after its deletion.
        hide(*found.mapped());
        found.mapped()->deleteLater();
    }
}

void QtHost::show(uint64_t surface, bool visible, bool activate) {
    Surface* window = find(surface);
    if (window && visible) window->appear(activate);
    if (window && !visible) hide(*window);
}

// The windows below are repainted a little later. Their backgrounds are removed first, since they would flash until
// then.
void QtHost::hide(Surface& window) {
    // Milliseconds until the windows below should have painted themselves and get their
    // backgrounds back.
    constexpr int untilDrawn = 300;
    // Goes through the map anew whenever it is called, so the delayed call finds the surfaces that
    // exist by then.
    const auto setGrounds = [this](bool on) {
        for (const auto& [number, each] : surfaces)
            each->setGround(on);
    };
    // Hiding a hidden window must neither touch the backgrounds nor restart the time that
    // waitUntilUncovered() measures.
    if (!window.isVisible()) return;
    setGrounds(false);
    window.setVisible(false);
    lastHidden = milliseconds();
    QTimer::singleShot(untilDrawn, [setGrounds] { setGrounds(true); });
}

void QtHost::waitUntilShown(uint64_t surface) {
    // Milliseconds: the window may have been moved to another virtual desktop, where it is never exposed.
    constexpr uint64_t patience = 100;
    // Looks the surface up each time, since it may be destroyed or hidden during wait(). Either
    // ends the waiting.
    const auto isComing = [&] {
        const Surface* window = find(surface);
        return window && window->isVisible() && !window->isExposed();
    };
    // The clock is read once per round and compared before the subtraction, so wait() gets 1 to
    // 100: after 30 ms it is 70. A negative number would wait without a limit.
    for (uint64_t now, end = milliseconds() + patience; isComing() && (now = milliseconds()) < end;)
        wait(int(end - now));
    x11::flush();
}

// The window manager removes the frame first. Only then the windows below are asked to repaint.
void QtHost::waitUntilUncovered() {
    constexpr uint64_t patience = 80;
    // Counts from the last hiding, not from this call: 30 ms after it, 50 ms are left, and after
    // 80 ms nothing is waited for. Events may hide another window meanwhile, which extends the
    // time.
    for (uint64_t now; (now = milliseconds()) < lastHidden + patience;)
        wait(int(lastHidden + patience - now));
    x11::flush();
}

void QtHost::place(uint64_t surface, const RECT& place) {
    if (Surface* window = find(surface)) window->setPlace(place);
}

void QtHost::setState(uint64_t surface, SurfaceState state) {
    if (Surface* window = find(surface)) window->setState(state);
}

void QtHost::setTopMost(uint64_t surface, bool on) {
    if (Surface* window = find(surface)) window->setFlag(Qt::WindowStaysOnTopHint, on);
}

void QtHost::setTitle(uint64_t surface, const std::string& title) {
    if (Surface* window = find(surface)) window->setTitle(QString::fromStdString(title));
}

void QtHost::setIcon(uint64_t surface, const HostBuffer& icon) {
    if (Surface* window = find(surface)) window->setIcon(QIcon(QPixmap::fromImage(imageWithAlpha(icon))));
}

void QtHost::setShape(uint64_t surface, std::span<const RECT> shape) {
    Surface* window = find(surface);
    if (!window) return;
    // The union of all rectangles. If there are none, the region is empty, which removes the mask
    // and makes the whole window visible again.
    QRegion region;
    for (const RECT& rect : shape)
        region += QRect(rect.left, rect.top, rect.width(), rect.height());
    window->setMask(region);
}

void QtHost::raise(uint64_t surface, bool activate) {
    Surface* window = find(surface);
    if (!window) return;
    window->raise();
    if (activate) window->requestActivate();
}

void QtHost::takeFront(uint64_t surface) {
    if (Surface* window = find(surface)) x11::takeFront(*window);
}

bool QtHost::isOtherInFront() { return x11::isOtherInFront(); }

void QtHost::lower(uint64_t surface) {
    if (Surface* window = find(surface)) window->lower();
}

void QtHost::present(uint64_t surface, std::span<const RECT> dirty) {
    if (Surface* window = find(surface)) window->present(dirty);
}

bool QtHost::startMove(uint64_t surface) {
    Surface* window = find(surface);
    return window && window->startMove();
}

bool QtHost::startResize(uint64_t surface, int hitTest) {
    Surface* window = find(surface);
    return window && window->startResize(hitTest);
}

void QtHost::setSizeLimits(uint64_t surface, SIZE least, SIZE most) {
    if (Surface* window = find(surface)) {
        window->setMinimumSize({least.cx, least.cy});
        window->setMaximumSize({most.cx, most.cy});
    }
}

// ---- screen, pointer, keys --------------------------------------------------------------------------------------

HostScreen QtHost::screen(POINT near) {
    // A point outside of all screens gets the primary screen. Without any screen, the result is
    // empty.
    QScreen* found = QGuiApplication::screenAt({near.x, near.y});
    if (!found) found = QGuiApplication::primaryScreen();
    if (!found) return {};
    // RECT excludes its right and bottom edges, but QRect::right() is the last column inside: a
    // screen at 0 with a width of 1920 must give 1920, not 1919.
    auto rect = [](const QRect& r) { return RECT{r.left(), r.top(), r.left() + r.width(), r.top() + r.height()}; };
    // Adding 0.5 rounds to the nearest number: 95.6 becomes 96.
    return {rect(found->geometry()), rect(found->availableGeometry()), int(found->logicalDotsPerInch() + 0.5)};
}

POINT QtHost::pointer() {
    const QPoint at = QCursor::pos();
    return {at.x(), at.y()};
}

void QtHost::setPointer(POINT screen) { QCursor::setPos(screen.x, screen.y); }

// Buttons and keys are known from the events handled so far, so a loop that polls this must call
// wait() in between.
bool QtHost::keyDown(int virtualKey) {
    switch (virtualKey) {
    case VK_LBUTTON: return QGuiApplication::mouseButtons().testFlag(Qt::LeftButton);
    case VK_RBUTTON: return QGuiApplication::mouseButtons().testFlag(Qt::RightButton);
    case VK_MBUTTON: return QGuiApplication::mouseButtons().testFlag(Qt::MiddleButton);
    default: return keyboard.isDown(virtualKey);
    }
}

// Without a grab, the second number is 0 and finds no window.
void QtHost::setCursor(uint64_t surface, const QCursor& cursor) {
    // While a window has captured the pointer, its cursor is displayed everywhere.
    for (uint64_t number : {surface, grabbing})
        if (Surface* window = find(number)) window->setCursor(cursor);
}

void QtHost::setCursor(uint64_t surface, int stockCursor) { setCursor(surface, Cursors::stock(stockCursor)); }

void QtHost::setCursor(uint64_t surface, const HostBuffer& picture, POINT hotSpot) {
    // A picture without pixels leaves the cursor as it is.
    if (picture.pixels) setCursor(surface, cursors.picture(picture, hotSpot));
}

bool QtHost::grab(uint64_t surface, bool on) {
    Surface* window = find(surface);
    if (!window) return false;
    if (on) {
        if (!window->setMouseGrabEnabled(true)) return false;
        // Success is reported only if the X server confirms the grab. Otherwise Qt's grab is
        // undone, so that both agree again.
        if (!x11::holdsPointer(*window)) {
            window->setMouseGrabEnabled(false);
            return false;
        }
        grabbing = surface;
        return true;
    }
    window->setMouseGrabEnabled(false);
    // Releasing a surface that isn't the recorded one must not forget the grab of another.
    if (grabbing == surface) grabbing = 0;
    return true;
}

std::vector<uint8_t> QtHost::screenPixels(const RECT& place) { return x11::screenPixels(place); }

void QtHost::beep() { QApplication::beep(); }

// ---- clipboard and drags ----------------------------------------------------------------------------------------

void QtHost::setClipboard(std::shared_ptr<HostData> data) {
    if (data)
        QGuiApplication::clipboard()->setMimeData(new OfferedData(std::move(data), clipboardLimit));
    else
        QGuiApplication::clipboard()->clear();
}

std::shared_ptr<HostData> QtHost::clipboard() {
    // The contents are looked up on demand. The counter is captured by value: if it was 4 and the
    // clipboard changes, 5 no longer matches and the old object gets null instead of foreign data.
    return hostData([this, change = clipboardChanges]() -> const QMimeData* {
        return change == clipboardChanges ? QGuiApplication::clipboard()->mimeData() : nullptr;
    });
}

void QtHost::keepClipboard() {
    // Contents of other programs aren't this program's to hand over.
    if (QGuiApplication::clipboard()->ownsClipboard()) handOverClipboard();
}

unsigned QtHost::dragOut(uint64_t surface, std::shared_ptr<HostData> data, unsigned allowed, const HostBuffer& picture,
                         const std::function<bool()>& idle) {
    Surface* window = find(surface);
    if (!window || !data) return DropNone;
    auto* drag = new QDrag(window); // deletes itself when the receiver has read all data
    // Must come before the next line, which moves the pointer away.
    dragRequests.offer(data);
    drag->setMimeData(new OfferedData(std::move(data), dragLimit));
    if (picture.pixels) drag->setPixmap(QPixmap::fromImage(imageWithAlpha(picture)));
    // Calls the idle function regularly, since the window layer's own message loop doesn't run meanwhile.
    QTimer ticks;
    constexpr int tickMilliseconds = 10;
    // Captures by reference, which is possible because the timer is local and exec() returns
    // before it ends. If there is no idle function, nothing is cancelled here.
    QObject::connect(&ticks, &QTimer::timeout, [&] {
        if (idle && !idle()) QDrag::cancel();
    });
    ticks.start(tickMilliseconds);
    // Blocks until the drag ends and handles events meanwhile. The second argument is the action
    // that is preferred among the allowed ones.
    const Qt::DropAction done = drag->exec(toDropActions(allowed), toDropAction(allowed));
    // Each surface forgets a move or resize by the window manager; otherwise it would go on
    // ignoring mouse moves.
    for (auto& [number, each] : surfaces)
        each->inputBrokeOff();
    return fromDropActions(done);
}

// ---- waiting ----------------------------------------------------------------------------------------------------

// The clock of the X server's timestamps.
uint64_t QtHost::milliseconds() {
    using namespace std::chrono;
    // The type is qualified in full, since milliseconds alone would name this method.
    return uint64_t(duration_cast<std::chrono::milliseconds>(steady_clock::now().time_since_epoch()).count());
}

void QtHost::reportChanges() {
    // Copied first, since handling the reports may create and destroy surfaces.
    std::vector<uint64_t> numbers;
    for (const auto& [number, each] : surfaces)
        numbers.push_back(number);
    // Surfaces that an earlier report has destroyed are no longer found and are skipped.
    for (uint64_t number : numbers)
        if (Surface* window = find(number)) window->reportChanges();
}

// Zero handles only what is pending, a positive number limits the waiting, and a negative one
// waits until something happens. Events may end it early, so callers that need a certain time have
// to loop.
void QtHost::wait(int milliseconds) {
    // Buffered requests must reach the server before this process sleeps, or their answers would
    // never come.
    x11::flush();
    if (milliseconds == 0) {
        QCoreApplication::processEvents();
    } else {
        // A plain object that ignores the timer's event; the event only has to end the waiting. It
        // is declared before the timer and so outlives it.
        QObject alarm;
        QBasicTimer timer;
        if (milliseconds > 0) timer.start(milliseconds, Qt::PreciseTimer, &alarm);
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    // processEvents() leaves deferred deletions alone, so without this call destroyed surfaces
    // would pile up.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    // Comes last, so that several moves in one round give a single report with the final place.
    reportChanges();
}

void QtHost::wake() {
    // Uses the dispatcher of the main thread, not of the caller's, so another thread can interrupt
    // a wait().
    if (auto* dispatcher = QAbstractEventDispatcher::instance(qApp->thread())) dispatcher->wakeUp();
}
